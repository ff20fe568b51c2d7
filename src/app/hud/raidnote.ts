import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import {
  EMBATTLED_PRICE,
  hasWall,
  wallLevel,
  wallRepairCost,
  wallRepairError,
  wallUpgradeCost,
  wallUpgradeError,
} from '../../core/formulas/wall';
import { fmtNum, fmtPct, t, timesInWords } from '../../core/i18n';
import { buildingLevel, isRealm } from '../../core/state/city';
import { firstName } from '../../core/tables/names';
import { bossDisplayName, WALLS } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { lordName } from '../../game/defence/lords';
import { musterOn } from '../../game/defence/muster';
import { beforeFirstRaid, FIRST_DEFENDERS, theftLoad, theftShare } from '../../game/defence/raids';
import { oilBlock, oilCost } from '../../game/defence/walltowers';
import { knows } from '../../game/news/desk';
import type { Scene } from '../../game/news/turns';
import type { Note } from '../../windows/kit/flag';
import { textButton } from '../../windows/kit/kit';
import { cityNamed, hurts } from '../../windows/kit/labels';
import { incomingMarches } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { agendaNow } from './agenda';
import { BILL_MS, BILL_S, billKey, huntersOut, isDefending, type RaidBill, wallShare } from './raidtale';

/** What the flag says of a raid or a siege: a word before it, the one thing that helps while it runs, and the bill. */

/** Seconds for which the called hunters stay at most. */
const CALL_S = 180;
/** Seconds before a raid in which there is still time to spend the gold. */
const SOON_S = 45;
/** With less than the first part of its strength the wall wants mending, with less than the second it is about to give way. */
const WALL_SOUND = 0.7;
const WALL_WEAK = 0.35;
/** A wall that was hardly scratched is no matter. */
const SCRATCHED = 0.95;
const NAMED = 3;
/** Nobody calls a lord for less than this part of his treasury. */
const TRIFLE = 0.001;
/** A smaller part of what was stolen, or of the treasury, goes without anybody asking where it went. */
const NOTICED = 0.02;

const button = (act: string, label: string, v = '', title = '', gold = false): string =>
  textButton('act', act, v, label, { cls: gold ? 'sm gold' : 'sm', title });

/** Over a battle of others he would take it for theirs. */
const whose = ({ home, s }: GameUi, place: Scene['place']): string =>
  place === 'city' ? '' : cityNamed(home, s.world ?? 0);

// What the lord can do

const mendButton = (city: City, gold = false): string =>
  button(
    'wallFix',
    t('ui.raid.fix', { cost: fmtNum(wallRepairCost(city)) }),
    '',
    t('wall.btn.fixTitle', { times: timesInWords(EMBATTLED_PRICE) }),
    gold,
  );

/** How many hunters come when they are called: "7+" where others come, too, once the boss whom they strike has fallen. */
function comers(city: City, now: number): string {
  const out = city.heroes.filter((hero) => hero.state === 'hunting' && hero.zone >= 0 && !isDefending(hero));
  return `${now}${out.length > now ? '+' : ''}`;
}

/** Of all that the lord can do, what helps most just now; nothing when his heroes have it in hand. */
function deedButton(city: City, wanted: number): string {
  const realm = isRealm(city);
  const oil = oilCost(realm);
  // It would be a poor bargain for less gold than they are after, as long as the wall holds.
  if (oilBlock(city) === null && (oil <= wanted || wallShare(city) < WALL_WEAK)) {
    return button('oil', t('ui.raid.oil', { cost: fmtNum(oil) }), '', '', true);
  }
  // While they strike it costs twice: it, too, must be worth its price.
  const wall = wallRepairCost(city) > wanted || wallRepairError(city) ? 1 : wallShare(city);
  // Only the home city's heroes hear the horn.
  const out = realm || musterOn(city) ? 0 : huntersOut(city);
  // Hands are worth more than stones, until the stones give way.
  if (out > 0 && wall > WALL_WEAK) {
    return button('raidCall', t('ui.raid.call', { n: comers(city, out) }), '', t('ui.raid.callTitle'), true);
  }
  return wall < WALL_SOUND ? mendButton(city, true) : '';
}

export function callHunters(ui: GameUi): void {
  if (ui.order('muster', { seconds: CALL_S, hunters: true })) playCue('horn');
}

/** The deed, and the way to the fight for whoever isn't there. */
function fightButtons(ui: GameUi): string {
  const { s, tale } = ui;
  const deed = deedButton(s, tale.running?.wanted ?? 0);
  // From a battle no way leads there.
  if (tale.watched || ui.view.inBattle) return deed;
  // What a raid is he sees before he does anything about it.
  const first = s.raid.active && beforeFirstRaid(s) && !ui.fightMark.cam.knows;
  const watch = button('focusCity', `👁 ${t('ui.banner.lookCity')}`, 'raid', '', first);
  return first ? watch : deed + watch;
}

/** In peace: mend what is weak, or build it stronger where it was battered. */
function wallButton(city: City, battered: boolean): string {
  if (wallShare(city) < WALL_SOUND && !wallRepairError(city)) return mendButton(city);
  if (!battered || wallUpgradeError(city)) return '';
  const cost = fmtNum(wallUpgradeCost(wallLevel(city) + 1, isRealm(city)));
  return button('wallUp', t('ui.raid.raise', { cost }), '', t('wall.btn.upTitle'));
}

// Before

/** What the next thief can take, and whether it helps to spend the gold before he comes. */
function threat(city: City): { gold: number; spend: boolean } {
  const [share, load] = [theftShare(city) * Math.max(0, city.treasury), theftLoad(city)];
  return { gold: Math.round(Math.min(share, load)), spend: share <= load };
}

/** Whoever saves isn't told to spend: the list has to name something that he would buy. */
const worthBuying = (ui: GameUi): boolean => agendaNow(ui).steps.some(({ cost }) => cost > 0);

/** He comes with every raid: the lord hears of him while there is still something to be done about it. */
export function thiefNote(ui: GameUi, place: Scene['place'] = 'city'): Note | null {
  const { s, view } = ui;
  const { raid, siege, heroes } = s;
  const soon = !raid.active && raid.timer < SOON_S && heroes.length >= FIRST_DEFENDERS && !siege?.active;
  const { gold, spend: helps } = threat(s);
  if (!soon || !hasWall(s) || gold < Math.max(1, TRIFLE * s.treasury)) return null;
  const spend = helps && worthBuying(ui);
  const jokes = t('ui.raid.jokes').split('|');
  const joke = jokes[raid.wave % jokes.length] ?? '';
  const advice = t(spend ? 'ui.raid.spend' : 'ui.raid.load', { pct: fmtPct(100 * theftShare(s)), n: fmtNum(gold) });
  const text = `${whose(ui, place)}${t('ui.raid.soon', { time: fmtClock(raid.timer) })} ${joke}`;
  // From a battle no way leads to the list of what pays.
  const buttons = wallButton(s, false) || (spend && !view.inBattle ? button('advice', t('ui.raid.buy')) : '');
  // Each moment counts: neither good news nor a card comes before it.
  return { k: `thief${raid.wave}`, kind: 'raiders', look: 'lair', text, about: `<small>${advice}</small>`, buttons };
}

// Meanwhile

/** Who leads them, and how much of him is left. */
function leaderText(city: City): string {
  const boss = city.monsters.find(({ zone, boss: leads, hp }) => zone === WALLS && leads && hp > 0);
  if (!boss) return '';
  const pct = fmtPct(Math.min(100, Math.ceil((100 * boss.hp) / boss.maxHp)));
  return ` · ${t('ui.raid.boss', { name: esc(bossDisplayName(city, boss)), pct })}`;
}

/**
 * The fight that goes on, or whose thief still runs. How it goes is for whoever has the city before him: over another battle it would
 * be taken for that one's. There the alarm names the city, and the bill says what the thief has taken.
 */
function runningNote(ui: GameUi, place: Scene['place']): Note | null {
  const { s, tale } = ui;
  const { raid, siege } = s;
  const besieged = siege?.active === true;
  // A few coins that run off are no alarm.
  const petty = tale.thief === 'goes' && !hurts(s, tale.gold);
  const thief = place === 'city' && !petty ? tale.thief : '';
  if (!raid.active && !besieged && !thief) return null;
  const buttons = ui.watching === null && (raid.active || besieged) ? fightButtons(ui) : '';
  // Between other alarms it hangs until the bill comes.
  const note = (k: string, text: string): Note => ({
    k,
    kind: 'raiders',
    hang: Number.POSITIVE_INFINITY,
    look: 'raid',
    text,
    buttons,
  });
  // Nothing that he could do helps against the thief: the buttons are for the others.
  const others = buttons && ` ${t('ui.raid.others')}`;
  // Who he is has to be told once.
  if (thief === 'comes') return note('raidComes', t(raid.wave > 0 ? 'ui.raid.comesAgain' : 'ui.raid.comes') + others);
  if (thief === 'goes') {
    const news = { name: esc(tale.name), n: fmtNum(tale.gold), k: tale.thieves };
    return note('raidGoes', t(tale.thieves > 1 ? 'ui.raid.goMany' : 'ui.raid.goes', news) + others);
  }
  const n = s.monsters.filter(({ zone, hp }) => zone === WALLS && hp > 0).length;
  const gone = besieged ? siege.stolen : raid.stolen - tale.due;
  const stolen = gone > 0 ? t('ui.banner.stolen', { n: fmtNum(gone) }) : '';
  const k = besieged ? 'siege' : 'raid';
  if (place === 'city' && tale.counts && (tale.watched || besieged)) {
    const heroes = s.heroes.filter(isDefending).length;
    return note(k, t('ui.raid.score', { n, heroes }) + leaderText(s));
  }
  const alarm = besieged
    ? t('view.main.siege', { lord: lordName(s, siege.lord) })
    : t(ui.war && incomingMarches(ui.war).length > 0 ? 'ui.banner.assault' : 'ui.banner.raid', { n }) + leaderText(s);
  return note(k, whose(ui, place) + alarm + stolen);
}

// After

/** What would have helped, by what hurt most. */
function tip(city: City, { looted, fallen, out, called, wall, thief, held, wave }: RaidBill) {
  if (looted > 0) return t('ui.banner.raidHint');
  if (fallen.length > 0 && out > 0 && !called && !isRealm(city)) return t('ui.raid.tip.call', { n: out });
  if (wall < WALL_SOUND) return t('ui.raid.tip.wall');
  // What a thief is has been said after the first raid.
  if (thief === 0 || wave > 1) return '';
  // He takes a share or some minutes of income, whichever is less: only one of the two can be helped.
  const share = theftShare(city);
  return share * held <= theftLoad(city)
    ? t('ui.raid.tip.spend', { pct: fmtPct(100 * share) })
    : t('ui.raid.tip.carry');
}

/** Three of them by their first names, and how many more. */
function namesOf(fallen: readonly string[]): string {
  const named = fallen.slice(0, NAMED).map((name) => esc(firstName(name)));
  return named.join(', ') + (fallen.length > NAMED ? ` +${fallen.length - NAMED}` : '');
}

function billTitle(city: City, { kind, thief, looted, count }: RaidBill) {
  if (kind === 'siege') {
    const { lord = 0, kills = 0 } = city.siege ?? {};
    const news = { lord: lordName(city, lord), gold: fmtNum(looted), kills, n: count };
    return t(looted > 0 ? 'sim.log.siegeLooted' : 'sim.log.siegeRepelled', news);
  }
  if (looted > 0) return t('ui.banner.raidLost', { n: fmtNum(thief + looted) });
  return thief > 0 ? t('ui.banner.raidSkim', { n: fmtNum(thief) }) : t('ui.raid.clean');
}

function billNote(city: City, bill: RaidBill): Note {
  const { kind, count, thief, looted, held, safe, wages, fallen, wall } = bill;
  const won = looted <= 0;
  const towers = buildingLevel(city, 'tower') + buildingLevel(city, 'bastion') > 0;
  const rows = [
    safe > 0 ? t(towers ? 'ui.raid.bill.towers' : 'ui.raid.bill.safe', { n: fmtNum(safe) }) : '',
    won && kind === 'raid' ? t('ui.raid.bill.beaten', { n: count - (thief > 0 ? 1 : 0), of: count }) : '',
    wall < SCRATCHED ? t('ui.raid.bill.wall', { pct: fmtPct(Math.round(100 * wall)) }) : '',
    fallen.length > 0 ? t('ui.raid.bill.fallen', { names: namesOf(fallen) }) : '',
    // It leaves the treasury in one sum, and would be taken for the thief's.
    wages > NOTICED * (thief + looted || held) ? t('ui.raid.bill.wages', { n: fmtNum(wages) }) : '',
  ];
  const list = rows
    .filter(Boolean)
    .map((row) => `<b>${row}</b>`)
    .join('');
  const hint = tip(city, bill);
  const clean = thief === 0 && fallen.length === 0;
  const look = won ? (clean ? 'joy bill' : 'raid won bill') : 'raid bill';
  const about = `<span class="rows">${list}</span>${hint && `<small>${hint}</small>`}`;
  const flag = { look, text: billTitle(city, bill), about, buttons: wallButton(city, wall < SCRATCHED) };
  // What it has cost him he hears wherever he is.
  return { k: billKey(city, bill), kind: won ? 'won' : 'lost', hang: BILL_MS, ...flag };
}

/** The fight at the walls, or how the last one ended. */
export function raidNote(ui: GameUi, place: Scene['place'] = 'city'): Note | null {
  const running = runningNote(ui, place);
  if (running) return running;
  const { s, tale } = ui;
  const { last } = s.raid;
  // A later raid may have come and gone unseen.
  const { bill } = tale;
  if (bill && s.time - bill.at < BILL_S && bill.at >= (last?.t ?? 0)) return billNote(s, bill);
  // The bill is being written.
  if (!last || tale.running || s.time - last.t >= BILL_S) return null;
  // The page before this one has shown its bill.
  if (knows(ui.desk, billKey(s, s.raid), ui.serverNow())) return null;
  // Nobody has seen it: what the record knows.
  const text = t(last.won ? 'ui.banner.raidSkim' : 'ui.banner.raidLost', { n: fmtNum(last.g) });
  const about = last.won ? '' : `<small>${t('ui.banner.raidHint')}</small>`;
  const flag = { look: last.won ? 'raid won' : 'raid', text, about };
  return { k: billKey(s, s.raid), kind: last.won ? 'won' : 'lost', ...flag };
}

/** What there is to say of raids: the fight, how it ended, or that the next one is near. */
export const assaultNote = (ui: GameUi, place: Scene['place']): Note | null =>
  raidNote(ui, place) ?? thiefNote(ui, place);
