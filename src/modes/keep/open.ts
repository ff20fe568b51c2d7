import { t } from '../../core/i18n';
import type { KeepId } from '../../core/tables/keep';
import { call } from '../../net/api';
import type { KeepOverview, KeepTape } from '../../net/records/keep';
import { inSlices } from '../../settings/slices';
import { keepDemo } from './demo';
import { KeepFeed } from './feed';
import { type KeepWindow, openKeepLive } from './keeplive';
import { TapeSource } from './tapesource';
import type { KeepViewOptions } from './view';

/** The ways into the war for a keep: as it happens, from its tape, and as a sample battle. */

type Shell = Pick<KeepViewOptions, 'host' | 'makeFighter' | 'onClose' | 'panel'>;
type LiveOptions = Omit<KeepViewOptions, 'src' | 'replay' | 'demo'> & { readonly info: KeepOverview | null };

export const openKeepLiveNet = ({ info, ...options }: LiveOptions): KeepWindow =>
  openKeepLive({ ...options, src: new KeepFeed(options.k, info) });

/** A text says why there is none. */
export async function loadTape(week: string, keep: KeepId): Promise<KeepTape | 'live' | 'net' | 'keep'> {
  const tape = await call('keepTapeFetch', { week, keep });
  if (tape.err === undefined) return tape;
  return tape.err === 'live' || tape.err === 'net' ? tape.err : 'keep';
}

export function openKeepReplay({ track, ...options }: Shell & { readonly track: KeepTape }): KeepWindow {
  const src = new TapeSource(track);
  return openKeepLive({ ...options, k: track.k, src, replay: { info: src.replay(), src }, now: () => track.from });
}

const SQUADS = ['Arda', 'Bora', 'Ceren', 'Deniz', 'Ece', 'Fırat'] as const;

export async function openKeepTour(options: Shell): Promise<KeepWindow> {
  const name = (key: string): string => t(`rira.kt.${key}`);
  const names = {
    ...{ a: name('a'), aTag: name('aTag'), b: name('b'), bTag: name('bTag'), c: name('c'), cTag: name('cTag') },
    ...{ guard: name('guard'), sq: SQUADS },
  };
  let window: KeepWindow | null = null;
  const vt = (): number => window?.view.vt ?? Date.now();
  const crowds = { owned: true, cls: true, robot: true, mine: false };
  const { src } = await inSlices(keepDemo({ k: 0, gate: 3, n: 32, guards: 10, names, vt, ...crowds }));
  window = openKeepLive({ ...options, k: 0, src, demo: true, now: Date.now, tag: name('tag') });
  return window;
}
