import { pickTitle } from '../../core/formulas/collection';
import { buyCosmeticGold, markCosmeticsSeen, selectCosmetic } from '../../core/formulas/cosmrules';
import { t } from '../../core/i18n';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { pickChampion } from '../battles/arena';
import { openDungeon } from '../dungeon/dungeongate';
import { chooseEventAnswer, lengthenCityEvent, setEventPick } from '../goals/cityevents';
import { dropParty, kickFromParty, leadParty, makeParty, upgradeHearth } from '../heroes/partycmd';
import { declareAssault, raiseMissionPrize, rushMission, sendMission } from '../missions/missioncmd';
import { announceGood, changeOffer, useStoredGood } from '../town/goods';
import { innAccept, innRecall, innRefuse } from '../town/inn';
import { buyProject, giveGift, issueEdict, meetHero, payGear, retireHero, setPrice, setTax } from '../town/lord';
import { awaitNewAge, buyAgeNode, startNewAge } from '../town/newage';
import { argFlag, argInt, argNum, argPos, argStr } from './args';
import { amount, free, ids, keyOf, many, maybe, order, read, text, wordOf } from './order';
import { countSpending } from './spending';

/** What the lord decides about his people: edicts, heroes, parties, missions, goods, guests. */
export const peopleOrders = {
  edict: order({ id: argStr }, (ctx, { id }) => countSpending(ctx, 'edict', issueEdict(ctx.s, id), id !== 'amnesty')),
  project: order({ id: argStr, branch: wordOf(['a', 'b']) }, ({ s }, { id, branch }) => buyProject(s, id, branch)),
  gift: many({ hero: argInt }, (ctx, { hero }) => countSpending(ctx, 'bounty', giveGift(ctx.s, hero))),
  gear: order({ hero: maybe(argInt), read }, (ctx, { hero, read: price }) =>
    countSpending(ctx, 'bounty', payGear(ctx.s, hero, price)),
  ),
  meet: free({ hero: argInt }, ({ s }, { hero }) => meetHero(s, hero)),
  retire: order({ hero: argInt }, ({ s }, { hero }) => retireHero(s, hero)),
  tax: free({ rate: argNum }, ({ s }, { rate }) => {
    if (!Number.isNaN(rate)) setTax(s, rate);
  }),
  price: free({ factor: argNum }, ({ s }, { factor }) => {
    if (!Number.isNaN(factor)) setPrice(s, factor);
  }),

  offer: free({ good: keyOf(GOOD_BY_ID), direction: argNum }, ({ s }, { good, direction }) =>
    changeOffer(s, good, Math.sign(direction) || 0),
  ),
  announce: order({ good: keyOf(GOOD_BY_ID) }, ({ s }, { good }) => announceGood(s, good)),
  useGood: many({ good: keyOf(GOOD_BY_ID), hero: maybe(argInt), n: maybe(amount) }, ({ s }, { good, hero, n }) =>
    useStoredGood(s, good, hero, n),
  ),

  pick: free({ hero: argInt }, ({ s }, { hero }) => pickChampion(s, hero)),
  arenaSeen: free({}, ({ s }) => {
    s.arena.pending = false;
  }),
  assault: order({ lord: argInt }, ({ s }, { lord }) => declareAssault(s, lord)),
  misSend: order({ mission: argInt, heroes: ids(12) }, ({ s }, { mission, heroes }) => sendMission(s, mission, heroes)),
  misRush: order({ mission: argInt }, ({ s }, { mission }) => rushMission(s, mission)),
  misPrize: order({ mission: argInt }, (ctx, { mission }) =>
    countSpending(ctx, 'bounty', raiseMissionPrize(ctx.s, mission)),
  ),
  tzOpen: order({ dungeon: argInt, prize: argNum }, (ctx, { dungeon, prize }) =>
    countSpending(ctx, 'bounty', openDungeon(ctx.s, dungeon, prize || 0)),
  ),
  // Given again in a city that has lived on by itself, it may find another event.
  evChoice: order({ choice: argInt, event: maybe(argStr) }, ({ s }, { choice, event = s.cityEvent?.id }) =>
    event === s.cityEvent?.id ? chooseEventAnswer(s, choice) : t('game.events.none'),
  ),
  evPick: free({ event: argStr, choice: maybe(argInt) }, ({ root, s }, { event, choice }) =>
    setEventPick(root, s, event, choice ?? null),
  ),
  evWait: free({ seconds: argPos }, ({ s }, { seconds }) => lengthenCityEvent(s, seconds)),
  taught: free({ lessons: maybe(text(600)) }, ({ root }, { lessons }) => {
    if (lessons === undefined) delete root.taught;
    else root.taught = lessons;
  }),

  // More than any party holds: too many are refused, and not cut off.
  ptMake: free({ heroes: ids(12) }, ({ s }, { heroes }) => makeParty(s, heroes)),
  ptUp: order({ upgrade: argStr }, ({ s }, { upgrade }) => upgradeHearth(s, upgrade)),
  ptDrop: order({ party: argInt }, ({ s }, { party }) => dropParty(s, party)),
  ptLead: free({ party: argInt, hero: argInt }, ({ s }, { party, hero }) => leadParty(s, party, hero)),
  ptKick: order({ party: argInt, hero: argInt }, ({ s }, { party, hero }) => kickFromParty(s, party, hero)),
  innOk: order({ guest: argInt, gift: argFlag }, ({ s }, { guest, gift }) => innAccept(s, guest, gift)),
  innNo: order({ guest: argInt }, ({ s }, { guest }) => innRefuse(s, guest)),
  innBack: free({ guest: argInt }, ({ s }, { guest }) => innRecall(s, guest)),

  newAge: order({ confirmed: argFlag }, ({ root }, { confirmed }) => startNewAge(root, confirmed)),
  ageWait: free({ on: argFlag, confirmed: argFlag }, ({ root }, { on, confirmed }) => awaitNewAge(root, on, confirmed)),
  ageBuy: order({ node: argStr, confirmed: argFlag }, ({ root }, { node, confirmed }) =>
    buyAgeNode(root, node, confirmed),
  ),
  title: free({ id: argStr }, ({ root }, { id }) => pickTitle(root, id)),
  cosmSel: free({ slot: argStr, id: argStr }, ({ root }, { slot, id }) => selectCosmetic(root, slot, id)),
  cosGold: order({ id: argStr }, ({ root, s }, { id }) => buyCosmeticGold(root, s, id)),
  cosmSeen: free({}, ({ root }) => markCosmeticsSeen(root)),
};
