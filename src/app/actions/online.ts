import { takeBack } from '../../net/unanswered';
import { closeModal } from '../../windows/dialogs/frame';
import { enter, openDoor } from '../../windows/doors';
import { isGemItem } from '../../windows/gems/items';
import type { ActionTable } from '../action';
import { raiseShield } from '../hud/shield';
import { recall } from '../news/status';

/** Buttons that lead to the windows of the online modes. Most belong to the lord alone: whoever watches another city is told. */
export const onlineActions: ActionTable = {
  ally: (ui, tab) => enter(ui, 'social', (social) => social.openAlly(tab || undefined)),
  chat: { leaves: true, run: (ui) => enter(ui, 'chat', (chat) => chat.toggleChat()) },
  pvp: { waits: true, leaves: true, run: (ui, tab) => enter(ui, 'pvp', (pvp) => pvp.open(tab)) },
  kk: { waits: true, leaves: true, run: (ui) => openDoor(ui, 'kk') },
  friends: { leaves: true, run: (ui) => openDoor(ui, 'friends') },
  takeBack: { stays: true, run: (_ui, order) => takeBack(order) },
  shieldUp: { stays: true, run: (ui, danger) => void raiseShield(ui, danger) },
  xfer: { leaves: true, run: (ui) => openDoor(ui, 'xfer') },
  gemShop: { leaves: true, run: (ui) => openDoor(ui, 'gems') },
  race: (ui) => openDoor(ui, 'race'),
  axOpen: {
    waits: true,
    leaves: true,
    run: (ui) => {
      closeModal(ui);
      openDoor(ui, 'ax');
    },
  },

  gem: (ui, value) => {
    const [item = '', arg, price] = value.split(':');
    if (isGemItem(item)) enter(ui, 'gems', (gems) => gems.ask(item, Number(arg ?? 0), Number(price ?? 0)));
  },
  hurry: (ui, value) => enter(ui, 'gems', (gems) => gems.hurry(value)),
  allyCallJoin: (ui, value) => enter(ui, 'social', (social) => social.joinCall(value)),
  allyCallNo: (ui, value) => enter(ui, 'social', (social) => social.noCall(value)),
  assistAsk: (ui, value) => enter(ui, 'assist', (assist) => assist.ask(ui.w, Number(value))),
  assistInfo: (ui) => enter(ui, 'social', (social) => social.openAlly('help')),
  rallyJoin: (ui, value) => enter(ui, 'social', (social) => social.join(value)),
  rallyRecall: { stays: true, run: (ui, value) => void recall(ui, Number(value)) },
  allyHelp: (ui, value) => enter(ui, 'social', (social) => social.help(value)),
  arenaFight: (ui, fight) => enter(ui, 'pvp', (pvp) => pvp.film('arena', Number(fight))),
  fieldFight: (ui, fight) => enter(ui, 'pvp', (pvp) => pvp.watch(Number(fight))),
  keepFight: (ui, fight) => enter(ui, 'pvp', (pvp) => pvp.film('keep', Number(fight))),
  keepWatch: (ui, keep) => enter(ui, 'pvp', () => ui.windows.tours.keepLive?.(keep === '1' ? 1 : 0)),
  kkMend: (ui) => enter(ui, 'kk', (kk) => kk.openLayout()),
  kkAttack: (ui) => enter(ui, 'kk', (kk) => kk.openAttack()),
  // Its number, and what stands above the film.
  kkWatch: {
    waits: true,
    run: (ui, value) => {
      const [battle = ''] = value.split(' ', 1);
      enter(ui, 'kk', (kk) => kk.replay(Number(battle), value.slice(battle.length + 1)));
    },
  },
  calHills: (ui) => enter(ui, 'pvp', (pvp) => pvp.open('hills')),
  neigh: (ui) => {
    closeModal(ui);
    enter(ui, 'ranks', (ranks) => ranks.open('neigh', document.getElementById('world') !== null));
  },
};
