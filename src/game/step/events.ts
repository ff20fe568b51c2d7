import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { CubeNews, EventKind, EventOf, ViewEvent } from '../../core/types/events';

/** What the views and sounds still have to show; the shell empties it once a frame. */
export const viewEvents: ViewEvent[] = [];

/** Who hears of an event. */
type Reach =
  /** Whoever looks on, also a visitor; then it is gone with its moment. */
  | 'seen'
  /** The same, but a visitor only sees it. */
  | 'own'
  /** Its lord is told, also behind a window, in a room or when he comes back, if it is the city that he has chosen. */
  | 'here'
  /** He is told, whichever of his cities he looks at. */
  | 'everywhere';

const CUBE = {
  start: 'everywhere',
  end: 'everywhere',
  night: 'here',
  def: 'here',
  eye: 'here',
  rare: 'here',
  boss: 'everywhere',
  down: 'everywhere',
  goal: 'everywhere',
  hold: 'everywhere',
  day: 'own',
  fall: 'own',
  bridge: 'own',
  schema: 'own',
} as const satisfies Readonly<Record<CubeNews, Reach>>;
/** Those of which its lord is told. */
export type ToldCubeNews = { [K in CubeNews]: (typeof CUBE)[K] extends 'own' | 'seen' ? never : K }[CubeNews];

/** A row for each kind: without one it doesn't compile. Whatever is told must happen in `told.test.ts`, too. */
export const REACH: { readonly [K in EventKind]: Reach | ((event: EventOf<K>) => Reach) } = {
  abyss: 'everywhere',
  arena: ({ match }) => (match.grand ? 'everywhere' : 'here'),
  arrive: 'own',
  atk: 'seen',
  bark: 'own',
  born: 'own',
  boss: 'own',
  breach: 'everywhere',
  build: 'own',
  built: 'everywhere',
  buy: 'own',
  cityEvent: 'everywhere',
  coin: 'seen',
  combo: 'seen',
  comboP: 'seen',
  death: 'seen',
  def: 'seen',
  drop: ({ good }) => (good === 'ley' ? 'everywhere' : 'here'),
  epic: 'own',
  gap: 'everywhere',
  guard: 'own',
  heal: 'seen',
  help: 'here',
  hit: 'own',
  horde: 'everywhere',
  jackpot: ({ big }) => (big ? 'everywhere' : 'here'),
  kadim: 'everywhere',
  kill: 'seen',
  kkAd: 'own',
  kup: ({ k }) => CUBE[k],
  lair: 'own',
  level: 'seen',
  mech: ({ k }) => (k === 'buy' || k === 'up' ? 'here' : 'own'),
  merc: 'own',
  mission: 'everywhere',
  moonbolt: 'own',
  oil: 'seen',
  orbit: 'own',
  plus: 'own',
  promote: 'own',
  pvp: 'seen',
  raid: 'here',
  rare: 'everywhere',
  relic: 'everywhere',
  revive: 'seen',
  rnight: 'everywhere',
  siege: 'everywhere',
  skill: 'seen',
  skillW: 'seen',
  turtle: 'everywhere',
  tz: 'everywhere',
  vein: 'own',
  visitor: 'own',
  warp: 'here',
  wbBlast: 'own',
  wbCast: 'own',
  wbSkill: 'seen',
  wed: 'own',
};

export function reachOf<K extends EventKind>(event: EventOf<K>): Reach {
  const rows: { readonly [P in K]: Reach | ((event: EventOf<P>) => Reach) } = REACH;
  const reach = rows[event.t];
  return typeof reach === 'function' ? reach(event) : reach;
}

export function isNews(event: ViewEvent): boolean {
  const reach = reachOf(event);
  return reach === 'here' || reach === 'everywhere';
}

/** `news`: of a time that nobody watches, what its lord must hear of all the same. */
type Effects = boolean | 'news';

let effects: Effects = true;
/** The city that lives or obeys just now is that of the New Realm. */
let inRealm = false;

/** Takes the events that follow for those of a city. */
export function eventsFrom(city: City | null): void {
  inRealm = city !== null && isRealm(city);
}

export function pushEvent(event: ViewEvent): void {
  if (effects !== true) {
    if (effects !== 'news' || !isNews(event)) return;
    event.late = true;
  }
  pushAlways(event);
}

/** For what the views must know even of a time that nobody watched. */
export function pushAlways(event: ViewEvent): void {
  if (inRealm) event.realm = true;
  viewEvents.push(event);
}

export function effectsShown(): boolean {
  return effects === true;
}

/** `false` or `'news'` while the city catches up. What has waited to be told stays. */
export function setEffects(on: Effects): void {
  effects = on;
  let kept = 0;
  for (const event of viewEvents) if (isNews(event)) viewEvents[kept++] = event;
  viewEvents.length = kept;
}
