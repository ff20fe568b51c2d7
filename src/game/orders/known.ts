import { citiesOf } from '../../core/state/city';
import { knownPhase } from '../../core/tables/moon';
import type { City } from '../../core/types/city';
import { cubeAllowed } from '../cube/record';
import { type OrderArgs, packOrder, type ServerOrderName } from './commands';

/**
 * What a city already knows of lasting things, such as the day or a title. For each order of the server that tells of one: the arguments
 * with which it would change nothing. The last ones may be missing. Null: the city hasn't been told yet.
 */
export type Known = Partial<Record<ServerOrderName, readonly unknown[]>>;

export function knownTo(root: City): Known {
  const { realm, site, terr, daily, live, bless, kup } = root;
  const both = (has: (city: City) => unknown): boolean => citiesOf(root).every((city) => has(city) === has(root));
  const known: Known = {
    _site: [site?.x ?? null, site?.y ?? null],
    _terr: [terr ?? null],
    _day: [(both((city) => city.bless) && daily?.day) || null, bless === 1],
    _live: [both((city) => city.live) ? (live ?? null) : null],
    _evzone: [knownPhase(root)],
    // Who may not go there yet would refuse to hear of it, time and again.
    ...((kup || cubeAllowed(root)) && { _kup: [kup?.hi ?? null] }),
  };
  if (!realm) return known;
  const { pvp, throne } = realm;
  const [great, sister] = pvp?.keep?.t ?? [0, 0];
  return {
    ...known,
    _hills: [pvp?.hill ?? 0],
    _due: [pvp?.night ?? 0, pvp?.due ?? {}],
    _keep: [great, sister, pvp?.keep?.b ?? 0],
    // The same title may be given again while it lasts; a city that heard of it from an older server can't tell until when.
    _title: throne && throne.end > realm.time ? [throne.id, ...(throne.until ? [throne.until] : [])] : [''],
  };
}

/** How something stands for a city, as the order that tells it. When it comes again it changes nothing. */
export interface Standing {
  readonly w: 0 | 1;
  readonly c: ServerOrderName;
  readonly a: readonly unknown[];
}

export const due = <N extends ServerOrderName>(w: 0 | 1, c: N, args: OrderArgs<N>): Standing => ({
  w,
  c,
  a: packOrder(c, args),
});
