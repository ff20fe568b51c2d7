import { KEEP_TAPES_MS } from '../../../src/core/tables/keep';
import { writeRow } from '../../../src/net/keeptape';
import type { Operations } from '../../http';
import { allowed } from '../attempts';
import type { KeepDesk } from './desk';
import { keepOf } from './forms';
import { alliancesOf, fogged, WALK_MS } from './live';
import type { Mines } from './mine';
import { overviewFor } from './overview';
import type { Standing } from './standing';
import type { Called } from './war';
import { WAVE_MS } from './waves';

/** What lords look at: how the keeps stand, battles, and the wars of the last weeks. */

const LOOKS = { most: 60, within: 10_000 } as const;

type KeepLooks = Operations<
  'fetchKeepInfo' | 'keepStateFetch' | 'loadKeepFight' | 'keepTapeFetch' | 'fetchKeepTapes' | 'fetchKeepWars'
>;

const labelOf = ({ tag, name }: Called): string => (tag ? `[${tag}] ${name}` : name);

function liveLooks(
  { store, war, shown }: Standing,
  desk: KeepDesk,
  mines: Mines,
): Pick<KeepLooks, 'fetchKeepInfo' | 'keepStateFetch' | 'loadKeepFight'> {
  const { members, play } = desk;
  return {
    fetchKeepInfo(who) {
      if (!who) return { err: 'auth' };
      const me = members.of(who.id);
      const card = play.towns.card(who.id);
      return overviewFor(desk, mines, who.id, me && card ? { ...me, card } : null);
    },

    keepStateFetch(who, { keep, v }) {
      if (!who) return { err: 'auth' };
      const k = keepOf(keep);
      if (k === null) return { err: 'bad' };
      const now = Date.now();
      const own = war().squads.filter((one) => one.keep === k && one.lord === who.id);
      const my = own.map(({ id }) => id);
      const state = shown(k, members.of(who.id)?.ally ?? 0, now, v);
      return state ? { ...state, now, my } : { same: 1, now, my };
    },

    loadKeepFight(who, { id }) {
      if (!who) return { err: 'auth' };
      const wave = Number.isSafeInteger(id) ? store.wave(Number(id)) : null;
      if (!wave) return { err: 'gone' };
      const { keep, zone, entry, at, end, input, clash } = wave;
      // It was decided as it began.
      const running = war().waves.find((one) => one.id === wave.id);
      const won = running ? running.won : wave.won === null ? undefined : wave.won === 1;
      const own = Object.fromEntries(store.fighters(wave.id).map(({ id: lord, name: n, s, i }) => [lord, { s, i, n }]));
      const state = Date.now() < end ? 'live' : 'done';
      return {
        id: wave.id,
        keep,
        zone,
        entry,
        at,
        ms: WAVE_MS,
        input,
        own,
        state,
        ...(clash && { clash: true as const }),
        ...(won !== undefined && { won }),
      };
    },
  };
}

function pastLooks(
  { store, war }: Standing,
  { members }: KeepDesk,
): Pick<KeepLooks, 'keepTapeFetch' | 'fetchKeepTapes' | 'fetchKeepWars'> {
  return {
    keepTapeFetch(who, { week, keep }) {
      if (!who) return { err: 'auth' };
      const k = keepOf(keep);
      const found = store.wars().find((one) => one.week === week);
      if (k === null || !found) return { err: 'gone' };
      // Once it has been counted nothing more is written about it.
      if (war().week === week && war().state !== 'idle' && !war().paid) return { err: 'live' };
      if (!allowed(`tapes ${who.id}`, LOOKS)) return { err: 'cd' };
      const truth = store.rows(found.week, k);
      const seen = fogged(truth, members.of(who.id)?.ally ?? 0, who.name);
      const rows = seen.map(([time, row]) => [time, writeRow(row)] as const);
      const my = truth.flatMap(([, row]) => (row.kind === 'squad' && row.player === who.name ? [row.id] : []));
      const { start: from, end: to, last: end } = found;
      return { k, from, to, end, gw: WALK_MS, my, rows, als: alliancesOf(found) };
    },

    fetchKeepTapes(who) {
      if (!who) return { err: 'auth' };
      const now = Date.now();
      const list = store.wavesOf(who.id, now - KEEP_TAPES_MS).map(({ id, keep, zone, s, at, end, won, a, b }) => ({
        id,
        keep,
        zone,
        s,
        at,
        end,
        a: labelOf(a),
        b: labelOf(b),
        ...(won !== null && end <= now && { won: won === 1 }),
      }));
      return { list };
    },

    fetchKeepWars(who) {
      if (!who) return { err: 'auth' };
      const list = store.wars().flatMap(({ week, start: from, owners, took, als }) => {
        const called = (id: number) => (id ? { id, ...(als[id] ?? { tag: '', name: '' }) } : null);
        return owners && took ? [{ week, from, took, owners: owners.map(called) }] : [];
      });
      return { list };
    },
  };
}

export const keepLooks = (standing: Standing, desk: KeepDesk, mines: Mines): KeepLooks => ({
  ...liveLooks(standing, desk, mines),
  ...pastLooks(standing, desk),
});
