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
  ally: (ui) => ui.social?.openAlly(),
  chat: (ui) => ui.social?.toggleChat(),
  pvp: (ui) => ui.pvp?.open(),
  kk: (ui) => ui.kk?.open(),
  friends: (ui) => ui.friends?.open(),
  xfer: (ui) => ui.xfer?.open(),
  gemShop: (ui) => ui.gems?.open(),
  race: (ui) => ui.race?.open(),

  allyCallJoin: (ui, value) => ui.social?.joinCall?.(value),
  allyCallNo: (ui, value) => ui.social?.noCall?.(value),
  assistAsk: askForHelp,
  assistInfo: (ui) => ui.social?.openAlly('help'),
  rallyJoin: (ui, value) => ui.social?.join(value),
  allyHelp: (ui, value) => ui.social?.help(value),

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
  calHills: (ui) => ui.pvp?.open('hills'),
};
