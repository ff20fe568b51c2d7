import { cosmeticName } from '../../core/cosmetics';
import { t } from '../../core/i18n';
import { ageFlag } from '../../net/flags';
import { showCollection } from '../../panels/dialogs/collection';
import { closeModal, openModal } from '../../panels/dialogs/frame';
import { showCosmetics } from '../../panels/dialogs/looks';
import { showGuide, showRules } from '../../panels/dialogs/pages';
import { showPartyPick } from '../../panels/dialogs/party';
import { showWardrobe } from '../../panels/dialogs/wardrobe';
import { showZonePick } from '../../panels/dialogs/zonepick';
import { ageAskHtml } from '../../panels/left/age';
import { ZONE_CAP_STEPS } from '../../rules/zonerules';
import { casinoPotCap, casinoStake } from '../../sim/casino';
import { type ActionTable, command, flip, redraw } from '../action';
import type { GameUi } from '../gameui';

/** Commands whose value is one or more whole numbers or ids. */
const COMMANDS = [
  'casFund',
  'kupBridge',
  'kupBuy',
  'kupGoal',
  'kupLook',
  'kupSchema',
  'kupSmith',
  'kupWard',
  'mechSub',
  'minePrim',
  'moatUp',
  'oil',
  'orbit',
  'ptDrop',
  'ptKick',
  'ptLead',
  'ptUp',
  'spikeUp',
  'tzOpen',
  'wallUp',
  'wonder',
] as const;

/** A click on a rule shows the next one in the row. */
function nextCap(ui: GameUi, value: string): void {
  const [w = 0, zone = 0] = value.split(':').map(Number);
  const rule = (w === 1 ? ui.home.realm : ui.home)?.zr?.[zone];
  const at = ZONE_CAP_STEPS.findIndex((step) => step === (rule?.cap ?? 0));
  setRule(ui, w, zone, rule?.m ?? 0, ZONE_CAP_STEPS[(at + 1) % ZONE_CAP_STEPS.length] ?? 0);
}

/** Open, picked, closed, and open again. */
const NEXT_MODE: Readonly<Record<number, number>> = { 0: 2, 2: 1, 1: 0 };

function nextMode(ui: GameUi, value: string): void {
  const [w = 0, zone = 0, shown = 0] = value.split(':').map(Number);
  const rule = (w === 1 ? ui.home.realm : ui.home)?.zr?.[zone];
  setRule(ui, w, zone, NEXT_MODE[shown] ?? 0, rule?.cap ?? 0);
}

/** Rules of both cities are set from one table, whichever city is on screen. */
function setRule(ui: GameUi, w: number, zone: number, mode: number, cap: number): void {
  const refusal = ui.exec(w === 1 ? 1 : 0, 'zRule', { zone, mode, cap });
  if (typeof refusal === 'string') ui.toast(refusal, 'err');
}

function savePicks(ui: GameUi): void {
  if (!ui.zrSel) return;
  const { w, zone, ids } = ui.zrSel;
  const refusal = ui.exec(w === 1 ? 1 : 0, 'zPick', { zone, heroes: ids });
  if (typeof refusal === 'string') {
    ui.toast(refusal, 'err');
    return;
  }
  ui.toast(t('zr.saved'), 'ok');
  closeModal(ui);
}

function startNewAge(ui: GameUi): void {
  const refusal = ui.onAge?.();
  if (refusal) ui.toast(refusal, 'err');
  else closeModal(ui);
}

/** The neighbour of an amount in the row 1, 2, 5, 10, 20, 50 and so on. */
export function stepAmount(amount: number, up: boolean): number {
  const power = 10 ** Math.floor(Math.log10(Math.max(1, amount)));
  const row = [power / 2, power, 2 * power, 5 * power, 10 * power].filter((step) => step >= 1);
  const next = up ? row.find((step) => step > amount) : row.reverse().find((step) => step < amount);
  return next ?? amount;
}

/** Entry fee or jackpot of the Gambling Hall: a step down or up, or left to follow the heroes' purses. */
function setCasino(ui: GameUi, field: 'f' | 'j', value: string): void {
  const now = { f: ui.s.cas?.f ?? null, j: ui.s.cas?.j ?? null };
  const current = field === 'f' ? casinoStake(ui.s) : casinoPotCap(ui.s);
  now[field] = value === 'auto' ? null : stepAmount(current, value === '1');
  ui.order('casino', { fee: now.f, pot: now.j });
}

/** A look picked or bought in the window of looks. */
function wearLook(ui: GameUi, news: string, id: string, worn: boolean): void {
  if (!worn) return;
  ui.toast(t(news, { name: cosmeticName(id) }), 'ok');
  redraw(ui);
}

/** Windows and panels of the city's buildings and modes. */
export const featureActions: ActionTable = {
  ...Object.fromEntries(COMMANDS.map((name) => [name, command(name)])),
  bell: (ui) => void ui.order('bell', { on: !ui.home.bell }),
  gates: (ui) => void ui.order('gates'),
  casFee: (ui, value) => setCasino(ui, 'f', value),
  casJack: (ui, value) => setCasino(ui, 'j', value),
  kupQ: command('kupQuota'),
  kupF: command('kupFocus'),
  mechSale: (ui, value) => void ui.order('mechSale', { on: value === '1' }),
  mechMat: (ui, value) => {
    ui.mechMat = ui.mechMat === value ? '' : value;
  },

  ageBuy: (ui, node) => void ui.order('ageBuy', { node, confirmed: ageFlag() }),
  ageAsk: (ui) => openModal(ui, ageAskHtml(ui.home)),
  ageGo: startNewAge,
  wrank: (ui) => {
    ui.wBoardOn = !ui.wBoardOn;
    if (!ui.wBoardOn) return;
    void ui.onWonderRank?.().then((board) => {
      ui.wBoard = board;
      ui.dirty = true;
    });
  },

  zrCap: nextCap,
  zrMode: nextMode,
  zrMoon: (ui, value) => {
    const city = value === '1' ? ui.home.realm : ui.home;
    const refusal = ui.exec(value === '1' ? 1 : 0, 'zMoon', { on: city?.moonFree === true });
    if (typeof refusal === 'string') ui.toast(refusal, 'err');
  },
  zrW: (ui, value) => {
    ui.zrTab = Number(value);
  },

  collection: (ui) => showCollection(ui),
  colTab: (ui, value) => {
    ui.colTab = value;
    redraw(ui);
  },
  colWorld: (ui, value) => {
    ui.colWorld = Number(value);
    redraw(ui);
  },
  colBeast: (ui, value) => {
    ui.colBeast = ui.colBeast === value ? '' : value;
    redraw(ui);
  },
  colTitle: (ui, value) => {
    ui.order('title', { id: value });
    redraw(ui);
  },
  cosm: showCosmetics,
  cosTab: (ui, value) => {
    ui.cosTab = value;
    redraw(ui);
  },
  cosPick: (ui, value) => {
    const [slot = '', id = ''] = value.split(':');
    wearLook(ui, 'cos.toast.pick', id, ui.order('cosmSel', { slot, id }));
  },
  cosGold: (ui, value) => wearLook(ui, 'cos.toast.gold', value, ui.order('cosGold', { id: value })),
  skins: showWardrobe,
  guide: (ui, value) => showGuide(ui, Number(value)),
  rules: showRules,

  kupSeen: (ui) => {
    ui.kupHide = true;
  },
  // Dialogs in which heroes are picked
  ptNew: showPartyPick,
  ptToggle: (ui, value) => {
    flip(ui.ptSel.ids, Number(value));
    redraw(ui);
  },
  ptCls: (ui, value) => {
    if (value) flip(ui.ptSel.cls, value);
    else ui.ptSel.cls = [];
    redraw(ui);
  },
  ptMake: (ui) => {
    if (!ui.order('ptMake', { heroes: ui.ptSel.ids })) return;
    ui.toast(t('party.ui.made'), 'ok');
    closeModal(ui);
  },
  zrPick: (ui, value) => {
    const [w = 0, zone = 0] = value.split(':').map(Number);
    showZonePick(ui, w, zone);
  },
  zrToggle: (ui, value) => {
    if (ui.zrSel) flip(ui.zrSel.ids, Number(value));
    redraw(ui);
  },
  zrSave: savePicks,
  hurry: (ui, value) => ui.onHurry?.(value),
};
