/*
 * Opens a keep's live room from one of three sources: a `KeepFeed`, a `TapeSource` over a loaded
 * tape, or a battle computed by `keepDemo`. Each way ends in `openKeepLive` and differs in the
 * source, clock and flags handed to it. A replay needs the tape from `loadTape`, whose result may
 * be a text instead and has to be checked first. The tour is awaited once and then gives back the
 * function that opens it.
 */
import type { Room } from '../../art/drawing/room';
import { t } from '../../core/i18n';
import type { KeepId } from '../../core/tables/keep';
import { call } from '../../net/api';
import type { KeepOverview, KeepTape } from '../../net/records/keep';
import { pageClock } from '../../net/serverclock';
import { inSlices } from '../../settings/slices';
import { keepDemo } from './demo';
import { KeepFeed } from './feed';
import { type KeepRoom, openKeepLive } from './room';
import { TapeSource } from './tapesource';
import type { KeepViewOptions } from './view';

/** The ways into the war for a keep: as it happens, from its tape, and as a sample battle. */

/** What each of them gets from the shell. */
export type KeepShell = Pick<KeepViewOptions, 'host' | 'me' | 'ally' | 'makeFighter' | 'onClose' | 'panel'>;
type LiveOptions = Omit<KeepViewOptions, 'src' | 'replay' | 'demo'> & { readonly info: KeepOverview | null };

export const openKeepLiveNet = ({ info, ...options }: LiveOptions): Room =>
  openKeepLive({ ...options, src: new KeepFeed(options.k, info) });

/** A text says why there is none. */
export async function loadTape(week: string, keep: KeepId): Promise<KeepTape | 'live' | 'net' | 'keep'> {
  const tape = await call('keepTapeFetch', { week, keep });
  if (tape.err === undefined) return tape;
  // Two errors keep their own text; whatever else went wrong is told as `'keep'`, so callers have
  // three texts to handle.
  return tape.err === 'live' || tape.err === 'net' ? tape.err : 'keep';
}

export function openKeepReplay({ track, ...options }: KeepShell & { readonly track: KeepTape }): Room {
  const src = new TapeSource(track);
  // This clock stands still at the tape's start, so the hour at which the replay is watched
  // doesn't enter through it.
  return openKeepLive({ ...options, k: track.k, src, replay: { info: src.replay(), src }, now: () => track.from });
}

const SQUADS = ['Arda', 'Bora', 'Ceren', 'Deniz', 'Ece', 'Fırat'] as const;

/** Fights the sample battle first: its view opens at once. */
export async function loadKeepTour(): Promise<(options: KeepShell) => Room> {
  const name = (key: string) => t(`rira.kt.${key}`);
  const names = {
    a: name('a'),
    aTag: name('aTag'),
    b: name('b'),
    bTag: name('bTag'),
    c: name('c'),
    cTag: name('cTag'),
    guard: name('guard'),
    sq: SQUADS,
  };
  let room: KeepRoom | null = null;
  // The battle is computed before there is a room, so until the returned function sets `room` the
  // time comes from `pageClock`.
  const vt = (): number => room?.view.vt ?? pageClock();
  const crowds = { owned: true, cls: true, robot: true, mine: false };
  const { src } = await inSlices(keepDemo({ k: 0, gate: 3, n: 32, guards: 10, names, vt, ...crowds }));
  return (options) => {
    room = openKeepLive({ ...options, k: 0, src, demo: true, now: pageClock, tag: name('tag') });
    return room;
  };
}
