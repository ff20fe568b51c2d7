/*
 * Turns the buttons of the keep panel into changes of the panel, requests to the server or calls
 * through war.doors. An action is found by name in KEEP_ACTIONS and gets the panel and the
 * button's value, a string that it parses itself. The order being written lives in war.draft:
 * openings set it, edits replace it by way of write, and ksend posts it and clears it once the
 * answer is truthy. Drafts are replaced and not changed in place, which send relies on to notice
 * an edit made while it waited.
 */
import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { DELVE, isKeepFocus, KEEP_UPGRADES, type KeepId } from '../../core/tables/keep';
import { isPvpTactic } from '../../game/online/pvp';
import { call } from '../../net/api';
import type { KeepOverview } from '../../net/records/keep';
import { costly } from '../action';
import { type KeepDraft, lockedGuards, OPENINGS, pickHero, pickStrongest, splitCode, turnToZone } from './draft';
import { keepErrorText, parseKeepZone } from './keeplabels';
import type { KeepWarPanel } from './panel';

/** What the buttons of the keep panel do. All of them begin with a "k". */

type Act = (war: KeepWarPanel, value: string) => unknown;

/**
 * Whatever is not exactly "1" counts as keep 0, an empty value too, so callers that must refuse
 * bad input have to check it first.
 */
const keepOf = (value: string): KeepId => (value === '1' ? 1 : 0);

/** Whoever has left the city since he was posted, or named for a plan, can't be seen on the sheet, nor sent. */
function write(war: KeepWarPanel, draft: KeepDraft | null): void {
  // Without a realm the comparison yields false for each id, so the draft stays open but loses all
  // its heroes.
  const lives = (id: number): boolean =>
    war.realm?.heroes.some((hero) => hero.id === id && hero.state !== 'gone') === true;
  // Null closes the order. Otherwise the spread makes a new object even if no hero drops out, so
  // an edited draft never equals the one that send remembered.
  war.draft = draft && { ...draft, ids: draft.ids.filter(lives) };
}

/** Changes the open order. */
const edit =
  (change: (draft: KeepDraft, value: string, info: KeepOverview, war: KeepWarPanel) => KeepDraft): Act =>
  (war, value) => {
    // With no open draft, or before the overview has loaded, the press does nothing.
    const { draft, info } = war;
    if (draft && info) write(war, change(draft, value, info, war));
  };

const opening =
  (open: (typeof OPENINGS)[string]): Act =>
  (war, value) => {
    // An opening may return null, which closes the sheet: that is how a second press on the same
    // button works.
    if (war.info) write(war, open(war, war.info, value));
  };

// Sending

/** The wave that an order has set off is shown at once. */
async function fight(war: KeepWarPanel, asked: Promise<{ readonly id?: number | undefined } | null>): Promise<unknown> {
  // A null answer or one without an id opens nothing, yet it is still handed back, because send
  // judges success by it.
  const answer = await asked;
  if (answer?.id !== undefined) war.doors.onWave(answer.id);
  return answer;
}

/**
 * Picks the request for the draft's mode. Null means that the order isn't complete; send then
 * keeps the sheet open. The modes inside the switch don't use the single hero, so they are settled
 * before the check for one.
 */
function sent(war: KeepWarPanel, draft: KeepDraft): Promise<unknown> | null {
  const { mode, keep, gate, zone, tac, focus, ids: heroes, at, id } = draft;
  const [hero] = heroes;
  const saved = t('keep.toast.saved');
  switch (mode) {
    case 'plan':
      return war.order('atk', { keep, gate, tac, focus, at }, saved);
    case 'join':
      return war.order('join', { keep, heroes }, t('keep.toast.joined'));
    case 'def':
      return war.order('def', { keep, zone, tac, focus }, saved);
    case 'order':
      return war.order('order', { keep, tac, focus }, saved);
    case 'sq':
      return war.order('sq', { id, tac, focus }, saved);
    case 'delve':
      return heroes.length === DELVE.n ? delve(war, draft) : null;
  }
  // From here on at least one hero is needed. An empty guard order is therefore not sent; taking
  // guards away is the work of kungd.
  if (hero === undefined) return null;
  if (mode === 'boss') {
    return fight(war, war.order('boss', { keep, heroes, tac, focus }, t('keep.toast.boss')));
  }
  // This request takes one id and not a list; pickHero keeps at most one hero in this mode.
  if (mode === 'stamp') return war.order('stamp', { hero }, t('keep.toast.stamp'));
  if (mode === 'guard') return war.order('guard', { keep, zone, heroes }, t('keep.toast.guard'));
  return war.order('go', { keep, gate, heroes, tac, focus }, t('keep.toast.sent'));
}

async function delve(war: KeepWarPanel, { keep, ids: heroes }: KeepDraft): Promise<unknown> {
  const answer = await war.order('delve', { keep, heroes });
  if (answer?.id !== undefined) war.doors.onDelve(answer.id, answer.run, keep);
  return answer;
}

async function send(war: KeepWarPanel): Promise<void> {
  const { draft } = war;
  // A falsy answer leaves the draft as it was, so the lord can press again without picking his
  // heroes anew.
  if (!draft || !(await sent(war, draft))) return;
  // Meanwhile another one may have been begun.
  if (war.draft === draft) war.draft = null;
  war.render();
}

/** Gates are keep and zone in two digits; inner gates lie from 1000 on: keep, zone and direction. */
function gateCode(value: string): { keep: KeepId; zone: number; g?: number } {
  // Two examples: 12 is keep 1, zone 2. 1123 loses its 1000, 123 divided by ten gives 12, so again
  // keep 1, zone 2, and the last digit makes g 3.
  const code = Number(value);
  if (code < 1000) {
    const { keep, z } = splitCode(code);
    return { keep, zone: z };
  }
  const { keep, z } = splitCode(Math.floor((code - 1000) / 10));
  return { keep, zone: z, g: code % 10 };
}

/** What the Sovereign has written goes out, and its field is free again. */
const proclaim =
  (op: 'decree' | 'nick', field: string): Act =>
  async (war, value) => {
    // The field's name ends in the keep's number, such as "kd1" for the decree of keep 1.
    const name = field + value;
    const text = war.pvp.chosen(name);
    // An empty text sends nothing, and the field is cleared after a truthy answer, so a refused
    // text isn't lost.
    if (text && (await war.order(op, { keep: keepOf(value), text }, t(`keep.toast.${op}`)))) war.pvp.clear(name);
  };

const pact =
  (op: 'pact' | 'pactOk' | 'pactNo'): Act =>
  (war, ally) =>
    war.order(op, { ally: Number(ally) }, t('keep.toast.pact'));

function postNotice(war: KeepWarPanel, wage: number | null): void {
  // The door returns the text of a refusal, or null if the change went through. A null wage takes
  // the notice down.
  const refusal = war.doors.dig(wage);
  if (refusal === null) playCue('click');
  war.pvp.host.toast(refusal ?? t(wage === null ? 'dig.toast.off' : 'dig.toast.on'), refusal ? 'err' : 'ok');
}

// Recordings

async function unfoldTapes(war: KeepWarPanel): Promise<void> {
  war.tapesOn = !war.tapesOn;
  if (!war.tapesOn) return;
  war.tapes = null;
  war.wars = null;
  // Both lists are fetched at once, the wars just where there is a door to replay them. Until both
  // are there the fields stay null, which keeps "not loaded" apart from the empty list.
  const [tapes, wars] = await Promise.all([
    call('fetchKeepTapes'),
    war.doors.onReplay ? call('fetchKeepWars') : undefined,
  ]);
  war.tapes = tapes.list ?? [];
  war.wars = wars?.list ?? [];
  war.render();
}

/**
 * The openings are spread first, so an entry below with the same name would replace one of them.
 */
export const KEEP_ACTIONS: Readonly<Record<string, Act>> = {
  ...Object.fromEntries(Object.entries(OPENINGS).map(([action, open]) => [action, opening(open)])),

  khow(war) {
    war.how = !war.how;
  },
  ktour: (war) => war.doors.onTour(),
  kally: (war) => war.doors.onAlly(),
  ktok: (war) => war.doors.onTokens(),
  kmk(war, value) {
    war.keep = keepOf(value);
    war.zone = null;
  },
  kmz(war, value) {
    // A bare number is a zone of the keep now shown, and pressing the chosen zone again clears it.
    // A value with a colon names its keep as well.
    if (!value.includes(':')) {
      const zone = Number(value);
      war.keep = war.shownKeep;
      war.zone = war.zone === zone ? null : zone;
      return;
    }
    const { keep, z } = parseKeepZone(value);
    // Outside the live view, where live3d allows it, the press opens that view and leaves the
    // panel's own selection alone.
    if (!war.live && war.doors.live3d()) return war.doors.onLive(keep, war.info, z ?? undefined, true);
    war.keep = keep;
    war.zone = z;
  },
  krefresh: (war) => war.refresh(),

  kat: edit((draft, at) => ({ ...draft, at: Number(at) })),
  kgate: edit((draft, gate) => ({ ...draft, gate: Number(gate) })),
  kzone: edit((draft, zone, info) => turnToZone(info, draft, Number(zone))),
  ktac: edit((draft, tac) => (isPvpTactic(tac) ? { ...draft, tac } : draft)),
  kfocus: edit((draft, focus) => (isKeepFocus(focus) ? { ...draft, focus } : draft)),
  kpick: edit((draft, id, info) => pickHero(info, draft, Number(id))),
  kauto: edit((draft, _, info, war) => pickStrongest(war, info, draft)),
  kclear: edit((draft, _, info) => ({ ...draft, ids: lockedGuards(info, draft) })),
  kcancel: (war) => war.cancel(),
  ksend: send,

  katoff: (war, value) => war.order('atkOff', { keep: keepOf(value) }, t('keep.toast.saved')),
  kunjoin: (war) => war.order('unjoin', {}, t('keep.toast.unjoined')),
  koil: (war, value) => war.order('oil', gateCode(value), t('keep.toast.oil')),
  kfix: (war, value) => war.order('repair', gateCode(value), t('keep.toast.repair')),
  kpact: pact('pact'),
  kpactok: pact('pactOk'),
  kpactno: pact('pactNo'),
  kupg: (war, value) => {
    // The last digit is the upgrade's place in KEEP_UPGRADES: 12 means keep 1 and the entry at
    // index 2. An index beyond the list sends nothing.
    const { keep, z } = splitCode(Number(value));
    const kind = KEEP_UPGRADES[z];
    return kind && war.order('upg', { keep, kind }, t('keep.toast.upg'));
  },
  kdecree: proclaim('decree', 'kd'),
  knick: proclaim('nick', 'kn'),
  kungd: (war, value) => {
    const { keep, z } = parseKeepZone(value);
    // Without a zone in the value the request names the keep alone.
    return war.order('unguard', { keep, ...(z !== null && { zone: z }) }, t('keep.toast.unguard'));
  },
  krecall: (war, id) => war.order('recall', { id: Number(id) }, t('keep.toast.recall')),
  kraid: (war, id) => fight(war, war.order('raid', { id: Number(id) }, t('keep.toast.raid'))),
  kdelvequit: costly((war, id) => war.order('delveEnd', { id: Number(id), inp: [] }, t('keep.toast.delveQuit'))),

  kdig: (war, wage) => postNotice(war, Number(wage)),
  kdigoff: (war) => postNotice(war, null),
  kdlim: async (war, value) => {
    // Reads "keep:user:n" as membersHtml writes it; parts that are absent become 0.
    const [keep = 0, user = 0, n = 0] = value.split(':').map(Number);
    if (await war.pvp.settle(call('setDigLimit', { keep, user, n }), t('dig.toast.lim'), keepErrorText)) war.refresh();
  },

  kwatch: (war, id) => war.doors.onWave(Number(id)),
  klive(war, value) {
    const { keep, z } = parseKeepZone(value);
    war.doors.onLive(keep, war.info, z ?? undefined);
  },
  ktapes: unfoldTapes,
  kfull(war, value) {
    const [week, keep] = value.split('|');
    // The keep is checked here because keepOf would turn a broken value into keep 0.
    if (week && (keep === '0' || keep === '1')) war.doors.onReplay?.(week, keepOf(keep));
  },
};
