import type { ActionTable } from '../action';
import { goIn } from '../closeddoors';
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

function askForHelp(ui: GameUi, value: string): void {
  const plot = Number(value);
  const build = ui.s.plots[plot]?.build;
  if (build) ui.assist?.ask(ui.w, plot, build.end);
}

/** Alliance, battles, market and all else that other players take part in. */
export const onlineActions: ActionTable = {
  ...Object.fromEntries(
    WALLET.map((name) => [name, (ui: GameUi, value: string, element: Element) => ui.tok?.act?.(name, value, element)]),
  ),
  ally: (ui) => goIn(ui, ui.social, 'ally.btn', (social) => social.openAlly()),
  chat: (ui) => goIn(ui, ui.social, 'ally.chat.btn', (social) => social.toggleChat()),
  pvp: (ui) => goIn(ui, ui.pvp, 'pvp.btn', (pvp) => pvp.open()),
  kk: (ui) => goIn(ui, ui.kk, 'hud.x.kk', (court) => court.open()),
  friends: (ui) => goIn(ui, ui.friends, 'fr.btn', (friends) => friends.open()),
  xfer: (ui) => goIn(ui, ui.xfer, 'xf.ui.btn', (market) => market.open()),
  gemShop: (ui) => goIn(ui, ui.gems, 'hud.x.shop', (gems) => gems.open()),
  race: (ui) => goIn(ui, ui.race, 'race.title', (race) => race.open()),

  allyCallJoin: (ui, value) => ui.social?.joinCall?.(value),
  allyCallNo: (ui, value) => ui.social?.noCall?.(value),
  assistAsk: askForHelp,
  assistInfo: (ui) => goIn(ui, ui.social, 'ally.btn', (social) => social.openAlly('help')),
  rallyJoin: (ui, value) => goIn(ui, ui.social, 'ally.btn', (social) => social.join(value)),
  allyHelp: (ui, value) => goIn(ui, ui.social, 'ally.btn', (social) => social.help(value)),

  tactic: (ui, value) => {
    const [march = '', side = '', tactic = ''] = value.split('|');
    ui.onTactic?.(march, side, tactic);
  },
  tacticDef: (ui, value) => {
    const [side = '', tactic = ''] = value.split('|');
    ui.onTacticDef?.(side, tactic);
  },
  movesDef: (ui, value) => ui.onMovesDef?.(value === 'auto' ? undefined : value.split(',').filter(Boolean)),
  report: (ui, value) => ui.onReport?.(value),
  warPlan: (ui) => ui.onWarPlan?.(),
  scoutRaid: (ui, value) => ui.onScoutRaid?.(value),
  revenge: (ui, value) => ui.onRevenge?.(value),
  rivals: (ui) => ui.onRivals?.(),
  neigh: (ui) => ui.onNeigh?.(),
  calHills: (ui) => goIn(ui, ui.pvp, 'pvp.btn', (pvp) => pvp.open('hills')),
};
