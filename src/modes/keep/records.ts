import { KEEP_ZONES } from '../../core/tables/keep';
import { BANNER_COLORS } from '../../game/online/pvp';
import type {
  Health,
  KeepEvent,
  KeepIndex,
  KeepOverview,
  KeepState,
  KeepWarState,
  KeepWave,
  SquadState,
} from '../../net/records/keep';

/** One moment of a keep's war, whoever tells of it: the server, a tape or the tour. */

/** Side 1 of a battle holds these: the gate and the Dominion Stone. */
export const GATE = 1;
export const STONE = 2;

export interface KeepSceneZone {
  readonly id: number;
  readonly gate?: Health;
  /** Inner gates by their direction. */
  readonly ig?: readonly Health[];
  /** The wave that is being fought. */
  readonly wave?: number;
  /** Defenders who stand, attackers in line, and the tag of the first. */
  readonly n?: number;
  readonly q?: number;
  readonly qa?: string;
  readonly oil?: number;
  readonly fix?: number;
}

interface OwnSquad {
  readonly id: number;
  readonly zone: number;
  readonly st: SquadState;
  readonly n: number;
  readonly at: number;
}

export interface KeepScene {
  readonly k: KeepIndex;
  readonly owner: { readonly name: string; readonly tag: string; readonly color: number } | null;
  readonly stone: Health;
  readonly seal?: number;
  readonly zones: readonly KeepSceneZone[];
  readonly war: { readonly state: KeepWarState; readonly from: number; readonly to: number };
  /** Whether the inner ward has been reached; its gates stand open then. */
  readonly inner?: boolean;
  readonly mine: readonly OwnSquad[];
  /** With it every squad is known; without it only how many fight where. */
  readonly ks?: KeepState;
}

export type ShownWave = Omit<KeepWave, 'state'>;

export type MarkKind = 'war' | 'gate' | 'zone' | 'take' | 'clash' | 'delve' | 'raid';
export interface ReplayMark {
  readonly t: number;
  readonly k: MarkKind;
  readonly ev?: KeepEvent;
}
export interface KeepReplayInfo {
  readonly from: number;
  readonly to: number;
  readonly end: number;
  readonly marks: readonly ReplayMark[];
}

/** Where the view reads the war from. It asks in every frame; nothing here may wait. */
export interface KeepSource {
  scene(): KeepScene | null;
  /** Null while it isn't there; asking again goes on with loading it. */
  wave(id: number): ShownWave | null;
  tick?(): void;
  /** What has happened since the last question, oldest first. */
  events?(): readonly KeepEvent[];
  /** Something was ordered: ask the server soon. */
  poke?(): void;
  dispose?(): void;
}

/** A war that is over can be seen from any moment on. */
export interface ReplaySource extends KeepSource {
  /** `hard`: a leap, what lies between is not told. */
  seek(t: number, hard: boolean): void;
  /** The picture waits for this wave. */
  waiting(id: number): boolean;
}

export const concerns = (event: KeepEvent, keep: KeepIndex): boolean =>
  event.a?.kp === undefined || event.a.kp === keep;

// Colours

const hexOf = (index: number): number => Number.parseInt((BANNER_COLORS[index] ?? '#8a8a8a').slice(1), 16);

/** An alliance without a banner gets the colour of its tag, the same for everybody. */
export function tagColor(tag: string): number {
  let h = 0;
  for (const letter of tag) h = (h * 31 + letter.charCodeAt(0)) | 0;
  return hexOf(1 + (Math.abs(h) % 6));
}

export const ownerColor = (banner: number, tag: string): number => (banner ? hexOf(banner) : tagColor(tag));

// Scenes

interface WardZone {
  readonly gate?: Health;
  readonly w?: number;
  readonly n?: number;
  readonly q?: number;
}

/** The inner gates are shut only while there is war and nobody has come so far. */
export function innerOpen(state: KeepWarState, keep: KeepIndex, zones: readonly (WardZone | undefined)[]): boolean {
  if (state === 'idle' || state === 'settle' || zones.length === 0) return true;
  const table = KEEP_ZONES[keep] ?? [];
  const some = (kinds: string, test: (zone: WardZone) => boolean): boolean =>
    table.some(({ id, kind }) => kinds.includes(kind) && test(zones[id] ?? {}));
  if (some('in hall', ({ w, q }) => Boolean(w || q))) return true;
  const breached = some('gate', ({ gate }) => gate !== undefined && gate[0] <= 0);
  return breached && !some('out', ({ n, w }) => Boolean(n || w));
}

type StateZone = KeepState['zones'][number];
const standing = ({ d, n = 0, wn = 0 }: StateZone): number => d?.length ?? n + wn;

const given = <T extends object>(part: T): { [K in keyof T]?: Exclude<T[K], undefined> } =>
  Object.fromEntries(Object.entries(part).filter(([, value]) => value !== undefined && value !== 0)) as never;

function zoneFromState({ als, squads }: KeepState, id: number, zone: StateZone | undefined): KeepSceneZone {
  if (!zone) return { id };
  const queue = squads
    .filter((squad) => squad.zone === id && (squad.st === 'q' || squad.st === 'fight'))
    .sort((a, b) => a.arr - b.arr);
  const { gate, ig, oil, fix, w: wave } = zone;
  const qa = queue[0] && als[queue[0].al]?.tag;
  const q = queue.reduce((sum, { n }) => sum + n, 0);
  return { id, n: standing(zone), q, ...given({ gate, ig, oil, fix, wave, qa }) };
}

export function sceneFromState(k: KeepIndex, ks: KeepState): KeepScene {
  const owner = ks.als[ks.owner];
  const [hp, max, seal] = ks.stone;
  const zones = (KEEP_ZONES[k] ?? []).map(({ id }) => zoneFromState(ks, id, ks.zones[id]));
  const wards = ks.zones.map((zone, id) => ({ ...zone, n: standing(zone), q: zones[id]?.q ?? 0 }));
  return {
    k,
    owner: owner ? { name: owner.name, tag: owner.tag, color: tagColor(owner.tag) } : null,
    stone: [hp, max],
    ...(seal > 0 && { seal }),
    zones,
    war: ks.war,
    ...(k === 0 && { inner: innerOpen(ks.war.state, k, wards) }),
    mine: ks.squads
      .filter(({ id }) => ks.my.includes(id))
      .map(({ id, zone, st, n, arr }) => ({ id, zone, st, n, at: arr })),
    ks,
  };
}

export function sceneFromOverview(k: KeepIndex, info: KeepOverview): KeepScene {
  const keep = info.keeps[k];
  const { owner = null, stone, zones = [] } = keep ?? {};
  return {
    k,
    owner: owner && { name: owner.name, tag: owner.tag, color: ownerColor(owner.banner, owner.tag) },
    stone: stone ? [stone[0], stone[1]] : [1, 1],
    ...(stone && stone[2] > 0 && { seal: stone[2] }),
    zones: (KEEP_ZONES[k] ?? []).map(({ id }) => {
      const zone = zones[id];
      if (!zone) return { id };
      const { gate, ig, w: wave, n, q, qa, oil, fix } = zone;
      return { id, n, q, ...given({ gate, ig, wave, qa, oil, fix }) };
    }),
    war: { state: info.state, from: info.win.from, to: info.win.to },
    ...(k === 0 && { inner: innerOpen(info.state, k, zones) }),
    mine: info.squads.filter(({ keep: at }) => at === k).map(({ id, zone, st, n, at }) => ({ id, zone, st, n, at })),
  };
}
