import { type BufferGeometry, Mesh } from 'three';
import { settle } from '../../art/drawing/quietscene';
import { moneySack } from '../../art/models/buildings/bankprops';
import { joinParts } from '../../art/models/kit';
import { fmtNum, t } from '../../core/i18n';
import { CITY_RADII, GATE_ANGLES, polarPoint } from '../../core/map/layout';
import { clamp, DEGREE, PI, wrapAngle } from '../../core/math';
import { WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { EventOf, ViewEvent } from '../../core/types/events';
import type { Monster } from '../../core/types/monster';
import { facePoint } from '../../game/step/facing';
import type { CityView } from '../city';
import { makeLabel, placeLabel, writeLabel } from '../labels/labelkit';
import type { HeroFigure, Label, MonsterFigure } from '../types';

/**
 * Whoever robs the city is out of the game at once, his gold with him. The player sees how: one raider leaves the others,
 * sneaks to the wall beside the gate, climbs over, comes back with a sack that jingles, and runs for the woods.
 */

const { wallR } = CITY_RADII;

/** What he does, in this order, and for how many seconds. Who robs the square itself only runs. */
const ACTS = ['sneak', 'in', 'rob', 'out', 'run'] as const;
type Act = (typeof ACTS)[number];
const SECONDS: Readonly<Record<Act, number>> = { sneak: 3.6, in: 1.1, rob: 1.6, out: 1.1, run: 4.5 };

const SPEED = 8.5;
/** Degrees from where the others fight to where he climbs: both in one picture. */
const ASIDE = 12;
/** Before the wall, behind it, and over its battlements. */
const FOOT = wallR + 1.8;
const YARD = wallR - 3.4;
const TOP = 3.9;
/** Of the way over: to climb, before he jumps down. */
const CLIMB = 0.6;
/** Of the way to the wall: he stands still and looks around. */
const HALT = { from: 0.4, to: 0.58, at: 0.55 } as const;

const SACK_SIZE = 3.6;
/** The sack hangs behind him, at this share of his height. */
const BACK = { out: -0.4, up: 0.6 } as const;
const COIN_EVERY = 0.25;
const GOLD = 0xffd050;
const SIGN_HEIGHT = 2.2;
const SACK_HEIGHT = 0.7;
const SIGNS: Readonly<Record<Act, string>> = { sneak: '🤫', in: '🧗', rob: '', out: '💰', run: '💰' };

/** Heroes this near shake their fists at him, so many of them. */
const ANGER = { reach: 34, heroes: 3, shakes: 4, every: 0.45 } as const;

export interface Thief {
  /** His record as it was, led on by the view. */
  readonly monster: Monster;
  readonly amount: number;
  act: Act;
  /** Seconds in that act. */
  s: number;
  /** Where he left the others, and the direction of the place where he climbs. */
  readonly x0: number;
  readonly z0: number;
  readonly angle: number;
  /** The way that he runs. */
  dx: number;
  dz: number;
  /** Height above the ground. */
  y: number;
  coin: number;
  laden: boolean;
  sign: Label | null;
}

const NOBODY: readonly Monster[] = [];
/** He keeps step with the fight, however fast the city lives or seldom it is drawn. */
const LONGEST_STEP = 1;
/** Whoever looks away for so many seconds has missed him. */
const MISSED = 10;
let sack: BufferGeometry | undefined;

/** He has the gold in his hands from the moment in which he is back on the wall. */
const hasIt = ({ act, s }: Thief): boolean => act === 'run' || (act === 'out' && s >= CLIMB * SECONDS.out);

/** Gold that the record has given up and no thief has yet: the player still sees it in his treasury. */
export function goldUnderWay({ beasts: { thieves } }: CityView): number {
  let sum = 0;
  for (const thief of thieves) if (!thief.laden) sum += thief.amount;
  return sum;
}

/** Whom the player should look at; nobody once he has had a good start. */
export function thiefToSee({ beasts: { thieves } }: CityView): Thief | undefined {
  return thieves.find(({ act, s }) => act !== 'run' || s < 0.6 * SECONDS.run);
}

/** Seconds before he climbs, in which a camera gets there, and after it. */
const SHOWN = { before: 1.2, after: 0.9 } as const;

/** Who climbs back over the wall with his sack. */
export const climber = ({ beasts: { thieves } }: CityView): Thief | undefined =>
  thieves.find(
    ({ act, s }) =>
      act === 'out' || (act === 'rob' && s > SECONDS.rob - SHOWN.before) || (act === 'run' && s < SHOWN.after),
  );

function shoulder(view: CityView, { mesh, sc }: MonsterFigure): void {
  const load = new Mesh((sack ??= joinParts(moneySack(SACK_SIZE))), view.lambert);
  load.castShadow = true;
  load.position.set(BACK.out, BACK.up, 0);
  load.scale.setScalar(1 / Math.max(0.4, sc));
  mesh.add(load);
}

type Theft = Pick<EventOf<'coin'>, 'x' | 'z' | 'amount'>;

/** The very raider whom the rules have taken; where nobody has drawn him yet, one like the others. */
function robber(view: CityView, city: City, { x, z }: Theft): Monster | undefined {
  for (const { who } of view.beasts.mons.values()) {
    if (who.hp <= 0 && who.x === x && who.z === z) return who;
  }
  const like = city.monsters.find(({ zone, boss }) => zone === WALLS && !boss);
  return like && { ...like, id: -1000 - view.frameNo, x, z };
}

const offGates = (angle: number): number =>
  Math.min(...GATE_ANGLES.map((gate) => Math.abs(wrapAngle((angle - gate) * DEGREE))));

/** Beside the gate that the others storm, on the side with more wall. */
function climbAngle(x: number, z: number): number {
  const angle = Math.atan2(z, x) / DEGREE;
  return offGates(angle + ASIDE) >= offGates(angle - ASIDE) ? angle + ASIDE : angle - ASIDE;
}

function begin(view: CityView, city: City, theft: Theft): void {
  const { x, z, amount } = theft;
  const who = robber(view, city, theft);
  if (!who) return;
  const far = Math.hypot(x, z) || 1;
  const act = far > wallR ? 'sneak' : 'run';
  view.beasts.thieves.push({
    monster: { ...who, hp: who.maxHp, target: -1 },
    amount,
    act,
    s: 0,
    x0: x,
    z0: z,
    angle: climbAngle(x, z),
    dx: x / far,
    dz: z / far,
    y: 0,
    coin: 0,
    laden: false,
    sign: null,
  });
}

// His ways

const smooth = (f: number): number => f * f * (3 - 2 * f);

function sneak({ monster, angle, x0, z0, s }: Thief): void {
  const f = s / SECONDS.sneak;
  const [x, z] = polarPoint(FOOT, angle);
  const looks = f > HALT.from && f < HALT.to;
  const way = looks
    ? HALT.at
    : f <= HALT.from
      ? HALT.at * smooth(f / HALT.from)
      : HALT.at + (1 - HALT.at) * smooth((f - HALT.to) / (1 - HALT.to));
  monster.x = x0 + (x - x0) * way;
  monster.z = z0 + (z - z0) * way;
  if (looks) monster.face += 0.12 * Math.sin(2 * PI * ((f - HALT.from) / (HALT.to - HALT.from)));
  else facePoint(monster, x, z);
}

/** Up one face of the wall and down from its top on the other side. */
function cross(thief: Thief, f: number, from: number, to: number): void {
  const { monster, angle } = thief;
  const jump = Math.max(0, (f - CLIMB) / (1 - CLIMB));
  const r = from + (to - from) * (f < CLIMB ? 0.18 * (f / CLIMB) : 0.18 + 0.82 * jump);
  [monster.x, monster.z] = polarPoint(r, angle);
  thief.y = f < CLIMB ? TOP * smooth(f / CLIMB) : TOP * (1 - jump * jump) + 1.2 * Math.sin(PI * jump);
  facePoint(monster, ...polarPoint(to, angle));
}

function run({ monster, dx, dz, s }: Thief, dt: number): void {
  // A full sack sways, and he with it.
  const sway = 0.35 * Math.sin(7 * s);
  const [x, z] = [dx - sway * dz, dz + sway * dx];
  facePoint(monster, monster.x + x, monster.z + z);
  monster.x += x * SPEED * dt;
  monster.z += z * SPEED * dt;
}

/** Whoever looks elsewhere, or watches another battle, doesn't hear his coins. */
function clink(view: CityView, { x, z }: Monster): void {
  if (view.inView(x, 1, z, 3)) view.onSfx('coin', [x, z]);
}

function jingle(view: CityView, thief: Thief, dt: number): void {
  thief.coin -= dt;
  if (thief.coin > 0) return;
  const { act, monster, dx, dz } = thief;
  if (act === 'rob') {
    thief.coin = 2 * COIN_EVERY;
    view.fx.sparkle(monster.x, monster.z, GOLD, view.fxLow ? 3 : 8, 0.9, 1);
    clink(view, monster);
  } else if (thief.laden) {
    thief.coin = COIN_EVERY;
    view.fx.sparkle(monster.x - dx, monster.z - dz, GOLD, 2, 0.3, 0.5 + thief.y);
  }
}

// The heroes

/** Those who see him go shake their fists, and two of them say what they think of it. */
function anger(view: CityView, { monster: { x, z } }: Thief): void {
  const near = [...view.people.heroes.values()]
    .filter((hero) => !hero.dead && !hero.inside && !hero.away && Math.hypot(hero.x - x, hero.z - z) < ANGER.reach)
    .sort((a, b) => Math.hypot(a.x - x, a.z - z) - Math.hypot(b.x - x, b.z - z));
  const cries = t('ui.raid.cries').split('|');
  let next = Math.floor(Math.random() * cries.length);
  let first: HeroFigure | undefined;
  const cry = (): void => {
    // Whoever has room for his words has them.
    const words = cries[next++ % cries.length] ?? '';
    first = near.find((hero) => hero !== first && view.speech.stage.bubble(hero.id, words, true));
  };
  cry();
  view.after(0.9, cry);
  for (const { id } of near.slice(0, ANGER.heroes)) {
    for (let n = 0; n < ANGER.shakes; n++) {
      view.after(ANGER.every * n, () => {
        const hero = view.people.heroes.get(id);
        if (!hero || hero.dead) return;
        hero.aimT = view.time;
        if (hero.mu === undefined) hero.swing = 1;
      });
    }
  }
}

/** He is back on the wall, and everybody sees with what. */
function lift(view: CityView, thief: Thief): void {
  thief.laden = true;
  const { monster, amount, y } = thief;
  const figure = view.beasts.mons.get(monster.id);
  if (figure) shoulder(view, figure);
  view.fx.text(monster.x, 2.6 + y, monster.z, `−${fmtNum(amount)} 🪙`, 'steal', 2, 1.4);
  view.fx.sparkle(monster.x, monster.z, GOLD, view.fxLow ? 6 : 16, 0.8, y);
  clink(view, monster);
  anger(view, thief);
}

// Each frame

function step(view: CityView, thief: Thief, dt: number): void {
  thief.s += dt;
  while (thief.act !== 'run' && thief.s >= SECONDS[thief.act]) {
    thief.s -= SECONDS[thief.act];
    thief.act = ACTS[ACTS.indexOf(thief.act) + 1] ?? 'run';
    if (thief.act !== 'run') continue;
    thief.y = 0;
    [thief.dx, thief.dz] = polarPoint(1, thief.angle);
  }
  const { act, s } = thief;
  if (act === 'sneak') sneak(thief);
  else if (act === 'in') cross(thief, s / SECONDS.in, FOOT, YARD);
  else if (act === 'out') cross(thief, s / SECONDS.out, YARD, FOOT);
  else if (act === 'run') run(thief, dt);
  if (!thief.laden && hasIt(thief)) lift(view, thief);
  jingle(view, thief, dt);
}

const isTheft = (event: ViewEvent): event is EventOf<'coin'> => event.t === 'coin' && event.kind === 'steal';

/** A page that stalls hears of nothing that happened meanwhile; the record knows of the theft, and he starts from the others. */
function beginUnheard(view: CityView, city: City, amount: number): void {
  const other = city.monsters.find(({ zone, hp }) => zone === WALLS && hp > 0);
  if (other) begin(view, city, { x: other.x, z: other.z, amount });
}

/** Takes up who has just stolen, and leads all of them through their great minute. */
export function runThieves(view: CityView, city: City, events: readonly ViewEvent[]): readonly Monster[] {
  const { beasts } = view;
  const passed = city.time - beasts.thievesAt;
  beasts.thievesAt = city.time;
  const taken = city.raid.active ? (city.raid.sk ?? 0) : 0;
  let heard = taken <= beasts.taken;
  beasts.taken = taken;
  for (const event of events) {
    if (!isTheft(event)) continue;
    begin(view, city, event);
    heard ||= event.amount === taken;
  }
  if (!heard) beginUnheard(view, city, taken);
  if (passed > MISSED) {
    for (const { sign } of beasts.thieves) sign?.remove();
    beasts.thieves.length = 0;
  }
  if (!beasts.thieves.length) return NOBODY;
  const dt = clamp(passed, 0, LONGEST_STEP);
  for (const thief of beasts.thieves) step(view, thief, dt);
  beasts.thieves = beasts.thieves.filter((thief) => {
    const stays = thief.act !== 'run' || thief.s < SECONDS.run;
    if (!stays) thief.sign?.remove();
    return stays;
  });
  view.drawing.act.anim = true;
  return beasts.thieves.map(({ monster }) => monster);
}

/** Once the figures stand where they belong: he may be on the wall, or out of sight behind it. */
export function poseThieves({ beasts }: CityView): void {
  for (const { monster, act, y } of beasts.thieves) {
    const figure = beasts.mons.get(monster.id);
    if (!figure?.mesh.visible) continue;
    // The red ring is for those who fight.
    figure.ring = null;
    if (act === 'rob') figure.mesh.visible = false;
    else if (y > 0) {
      figure.mesh.position.y = (figure.def?.fly ?? 0) + y;
      if (!figure.mesh.matrixWorldAutoUpdate) settle(figure.mesh);
    }
  }
}

/** A sign over his head tells him from the others at every distance. */
export function labelThieves(view: CityView): void {
  for (const thief of view.beasts.thieves) {
    const { monster, act, y, amount } = thief;
    const sign = SIGNS[act];
    if (!sign) continue;
    thief.sign ??= makeLabel(view, 'lbl thief', '<span></span>');
    writeLabel(thief.sign, thief.laden ? `${sign} ${fmtNum(amount)}` : sign);
    // Some of them fly.
    const height = (view.beasts.mons.get(monster.id)?.mesh.position.y ?? y) + SIGN_HEIGHT;
    placeLabel(view, thief.sign, monster.x, height + (thief.laden ? SACK_HEIGHT : 0), monster.z);
  }
}
