import { closeModal } from '../../windows/dialogs/frame';
import { enter, openDoor } from '../../windows/doors';
import { isGemItem } from '../../windows/gems/items';
import type { ActionTable } from '../action';

/** Buttons that lead to the windows of the online modes. Most belong to the lord alone: whoever watches another city is told. */
export const onlineActions: ActionTable = {
  ally: (ui) => enter(ui, 'social', (social) => social.openAlly()),
  chat: (ui) => enter(ui, 'chat', (chat) => chat.toggleChat()),
  pvp: (ui) => openDoor(ui, 'pvp'),
  kk: (ui) => openDoor(ui, 'kk'),
  friends: (ui) => openDoor(ui, 'friends'),
  xfer: (ui) => openDoor(ui, 'xfer'),
  gemShop: (ui) => openDoor(ui, 'gems'),
  race: (ui) => openDoor(ui, 'race'),
  axOpen: (ui) => {
    closeModal(ui);
    ui.windows.ax.open();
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
  allyHelp: (ui, value) => enter(ui, 'social', (social) => social.help(value)),
  calHills: (ui) => enter(ui, 'pvp', (pvp) => pvp.open('hills')),
  neigh: (ui) => {
    closeModal(ui);
    ui.windows.ranks.open('neigh', document.getElementById('world') !== null);
  },
};
