import { partsOf } from '../../panels/action';
import { closeModal } from '../../panels/dialogs/frame';
import { enter, openDoor } from '../../panels/doors';
import type { ActionTable } from '../action';
import type { GameUi } from '../gameui';

/** Buttons of the wallet, which its own service carries out. */
const WALLET = [
  'tokABuy',
  'tokBuy',
  'tokDonate',
  'tokList',
  'tokMBuy',
  'tokPortal',
  'tokPropArm',
  'tokPropose',
  'tokTerms',
  'tokUnlist',
  'tokVote',
  'tokWCancel',
  'tokWChangeCode',
  'tokWEdit',
  'tokWMail',
  'tokWResend',
  'tokWVerify',
] as const;

/**
 * Buttons that lead to the windows of the online modes: each answers also while its window isn't built. A window that has
 * an action of the same name takes it over.
 */
export const onlineActions: ActionTable = {
  ...Object.fromEntries(
    WALLET.map((name) => [
      name,
      (ui: GameUi, value: string, element: Element) => ui.windows.tok?.act?.(name, value, element),
    ]),
  ),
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
    openDoor(ui, 'ax');
  },

  gem: (ui, value) => {
    const [kind = '', ...details] = partsOf(value);
    enter(ui, 'gems', (gems) => gems.ask(String(kind), ...details));
  },
  hurry: (ui, value) => enter(ui, 'gems', (gems) => gems.hurry?.(value)),
  allyCallJoin: (ui, value) => ui.windows.social?.joinCall?.(value),
  allyCallNo: (ui, value) => ui.windows.social?.noCall?.(value),
  assistAsk: (ui, value) => ui.windows.assist?.ask(ui.w, Number(value)),
  assistInfo: (ui) => enter(ui, 'social', (social) => social.openAlly('help')),
  rallyJoin: (ui, value) => enter(ui, 'social', (social) => social.join(value)),
  allyHelp: (ui, value) => enter(ui, 'social', (social) => social.help(value)),
  calHills: (ui) => enter(ui, 'pvp', (pvp) => pvp.open('hills')),
  neigh: (ui) => {
    closeModal(ui);
    enter(ui, 'ranks', (ranks) => ranks.open('neigh', document.getElementById('world') !== null));
  },
};
