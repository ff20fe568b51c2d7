/*
 * Turns the events of a simulation step into what the player sees: attack motions, bursts, rings,
 * floating text and jolts of the camera. playEvents runs through the list twice, first for skills
 * and then for the rest, which it looks up in PLAYS by kind; a kind without an entry shows
 * nothing. Handlers mostly ask seen for a figure's place and stay quiet when it is out of range.
 * Places are kept in two shared records, so a handler must use them before they are filled again.
 * Campfires come in separately through fireFx.
 */
import { beam } from '../../../art/combat/beams';
import { explosion, ring, swing as swingFx } from '../../../art/combat/blows';
import { WHITE } from '../../../core/color';
import { fmtNum } from '../../../core/i18n';
import { CLASS_BY_ID } from '../../../core/tables/classes';
import { SKILL_BY_ID } from '../../../core/tables/skills';
import { itemIcon, itemOf, POTION, RARITY_COLORS } from '../../../game/vale/items';
import { currentLevel } from '../../../game/vale/layout';
import { STEP } from '../../../game/vale/numbers';
import { abilityColor, unitById } from '../../../game/vale/state';
import type { AreaShape, BuffKind, ProcKind, RunEvent, RunEventOf, TitanState, Unit } from '../../../game/vale/types';
import type { CheckpointRecord } from './fixtures';
import { monsterOf } from './foefigure';
import { inRange, playHit, STEEL } from './hits';
import { kindColor, skillColor } from './kindcolor';
import type { TitanView } from './scene';
import { type FigurePlace, isHeroLike } from './units';

/** What the run tells of a step, as one sees it. */

type Play<K extends RunEvent['k']> = (view: TitanView, run: TitanState, event: RunEventOf<K>) => void;

const GOLD = 0xffe066;
const LIFE = 0x7ef08a;
const HEART = 0xff6080;

/**
 * Scratch records, reused so that no event has to allocate one. This one belongs to seen, whose
 * next call overwrites it; a second figure in the same handler must go into other, or both would
 * end up in one place.
 */
const place: FigurePlace = { x: 0, y: 0, z: 0, top: 0, r: 0, vis: false };
const other: FigurePlace = { ...place };

/** Where a figure stands, if it is near enough to be seen. */
function seen(view: TitanView, id: number): FigurePlace | null {
  // The order matters: inRange reads the coordinates that units.pos has just written.
  return view.units.pos(id, place) && inRange(view, place.x, place.z) ? place : null;
}

/** For events that happen to one figure. */
const at =
  <E extends { id: number }>(play: (view: TitanView, spot: FigurePlace, run: TitanState, event: E) => void) =>
  (view: TitanView, run: TitanState, event: E): void => {
    const spot = seen(view, event.id);
    if (spot) play(view, spot, run, event);
  };

function itemColor(it: string): number {
  // An item that can't be found counts as rarity 0.
  return it === POTION ? 0xff4060 : (RARITY_COLORS[itemOf(it)?.r ?? 0] ?? RARITY_COLORS[0]);
}

/** Blades shine in the colour of what the hero has found. */
function weaponColor({ hero }: Unit): number {
  // An empty hand and an item of rarity 0 both give plain steel.
  const item = itemOf(hero?.eq[0] ?? '');
  return item && item.r > 0 ? (RARITY_COLORS[item.r] ?? STEEL) : STEEL;
}

function monsterColor(run: TitanState, id: number, none: number): number {
  return monsterOf(unitById(run, id)?.look ?? '')?.color ?? none;
}

// Fighting

const swing: Play<'swing'> = (view, run, { src, dst }) => {
  const unit = unitById(run, src);
  if (!unit) return;
  const hero = isHeroLike(unit);
  // The motion starts before the range check, so figures out of range are animated as well; only
  // the effects below need seen.
  if (hero) view.units.attack(unit, 'basic', unit.atkT, weaponColor(unit), view.time);
  else view.units.swingOf(src);
  const spot = seen(view, src);
  if (!spot) return;
  const cls = hero && Object.hasOwn(CLASS_BY_ID, unit.look) ? CLASS_BY_ID[unit.look] : undefined;
  // The target goes into other because spot still points at the record of seen. If the target has
  // no place, no beam is drawn.
  if (cls?.attack === 'bolt' && view.units.pos(dst, other)) {
    beam(view.fx, [spot.x, 1.1, spot.z], [other.x, 1.1, other.z]);
  } else if (unit.kind === 'boss') {
    // face counts from +z, as in blast; swingFx gets it less a quarter turn, just as in cleave.
    swingFx(view.fx, spot.x, spot.z, unit.face - Math.PI / 2, 1.4 * unit.r, 0xffd0b0);
  }
};

const shot: Play<'shot'> = (view, run, { src, id }) => {
  const unit = unitById(run, src);
  if (!unit) return;
  if (isHeroLike(unit)) view.units.attack(unit, 'basic', unit.atkT, WHITE, view.time);
  else view.units.swingOf(src);
  // The shot may no longer be in the list, and then only the attack motion is shown.
  const flying = run.shots.find((one) => one.id === id);
  if (flying && seen(view, src)) {
    view.fx.sparkle(flying.x, flying.z, kindColor(flying.kind), 3, 0.3, Math.max(0.6, flying.y));
  }
};

const skill: Play<'skill'> = (view, run, { src, skill: id, x, z, r }) => {
  const unit = unitById(run, src);
  if (!unit) return;
  // A hero carries his own spec; for a foe it is looked up in run.gs. The index -1 finds nothing,
  // and a unit without a spec merely swings.
  const spec = unit.hero?.spec ?? run.gs[unit.foe?.g ?? -1]?.spec;
  const own = spec?.sk.find((one) => one.id === id);
  const colour = skillColor(id);
  // Whoever rushes at his foe strikes as he gets there.
  const rush = unit.dashT > 0 ? unit.dashT + 2 * STEP : 0;
  if (spec) view.units.attack(unit, own?.k === 'nova' ? 'nova' : 'strike', rush, colour, view.time);
  else view.units.swingOf(src);
  const known = Object.hasOwn(SKILL_BY_ID, id) ? SKILL_BY_ID[id] : undefined;
  // Judged by where the skill lands, not by where its caster stands; the caster's name tag has its
  // own check further down.
  if (inRange(view, x, z)) {
    let drawn = false;
    if (known && known.k !== 'volley') {
      // Holds the caster's id just while skfx.skill runs, and only if he is the hero being led. It
      // goes back to -1 right after, so that later effects aren't counted as part of his cast.
      view.casting = unit.hero?.slot === run.ctl ? src : -1;
      const female = spec?.sex === 'f';
      drawn = view.skfx.skill({ skill: known, id: src, cls: unit.look, female, x: unit.x, z: unit.z, tx: x, tz: z });
      view.casting = -1;
    }
    // The plain picture, for unknown skills, for volleys and for whatever skfx.skill didn't draw.
    // A radius of 0 counts as 2, and none is drawn smaller than 1.5.
    if (!drawn) {
      ring(view.fx, x, z, colour, Math.max(1.5, r || 2), 0.6);
      view.fx.burst(x, z, colour, 12, 5, 0.18, 0.8);
    }
  }
  const spot = seen(view, src);
  if (spot && own) view.fx.text(spot.x, spot.y + spot.top + 0.6, spot.z, `${own.icon} ${own.name}`, 'skill', 1.1, 1);
};

/** A blast, in the shape that its warning had. */
function blast(view: TitanView, area: AreaShape, colour: number): void {
  const { fx } = view;
  const { shape, x, z, r, r0, w, ang, face } = area;
  // A point d metres from the centre, turned away from the facing. With face = 0, d = 4 lies at z
  // + 4; with a turn of a quarter circle it lies at x + 4.
  const ahead = (d: number, turn = 0): [number, number] => [
    x + Math.sin(face + turn) * d,
    z + Math.cos(face + turn) * d,
  ];
  if (shape === 'circle') {
    // The explosion stops growing at 10, but the ring keeps the true radius, so the reach of the
    // blast stays readable.
    explosion(fx, x, z, Math.min(10, 0.6 * r), colour);
    ring(fx, x, z, colour, r, 0.5);
  } else if (shape === 'donut') {
    // Bursts go round the middle of the band, leaving the hole free: r = 8 and r0 = 4 give four of
    // them at 6 metres, a quarter turn apart.
    const middle = (r + r0) / 2;
    ring(fx, x, z, colour, r, 0.6);
    ring(fx, x, z, colour, middle, 0.45);
    const n = Math.min(10, Math.ceil(r / 2));
    for (let i = 0; i < n; i++) fx.burst(...ahead(middle, (2 * Math.PI * i) / n), colour, 4, 4, 0.2, 0.3);
  } else if (shape === 'cone') {
    const n = Math.min(8, Math.ceil(r / 2.5));
    // The outer rows stand at 0.6 of ang to each side. With r = 10 there are four steps, at 2.25,
    // 4.5, 6.75 and 9 metres, with three bursts on each.
    const side = 0.6 * Math.min(Math.PI, ang);
    for (let i = 1; i <= n; i++) {
      for (const turn of [0, side, -side]) fx.burst(...ahead((0.9 * r * i) / n, turn), colour, 3, 4, 0.2, 0.3);
    }
    explosion(fx, ...ahead(0.4 * r), Math.min(6, 0.35 * r), colour);
  } else {
    // Counting starts at 0, so there is one burst more than n: r = 12 gives five, from the origin
    // to the far end, 3 metres apart.
    const n = Math.min(10, Math.ceil(r / 3));
    for (let i = 0; i <= n; i++) fx.burst(...ahead((r * i) / n), colour, 4, 3 + w, 0.2, 0.3);
    explosion(fx, ...ahead(0.5 * r), Math.min(5, 2 * w), colour);
  }
}

const boom: Play<'boom'> = (view, _run, event) => {
  const { x, z, r, kind } = event;
  if (!inRange(view, x, z, r)) return;
  blast(view, event, abilityColor(kind));
  // Measured from what the camera looks at. Strength runs from 0.35 at r = 5 to 0.7 from about r =
  // 17. Several blasts at once don't add up, as jolt keeps the strongest.
  if (r >= 5 && Math.hypot(x - view.cam.x, z - view.cam.z) <= 40) view.cam.jolt(Math.min(0.7, 0.2 + 0.03 * r));
};

/**
 * The Record type makes the compiler ask for a colour as soon as a new kind of buff is added.
 */
const BUFFS: Readonly<Record<BuffKind, number>> = {
  guard: 0x9ad0ff,
  rage: 0xff6040,
  haste: GOLD,
  taunt: 0xff3030,
  stun: 0xffff80,
  slow: 0x80c0ff,
};

// The effects of items, on whom they strike

const PROCS: Readonly<Record<ProcKind, (view: TitanView, spot: FigurePlace, src: number) => void>> = {
  // Half way up the figure, but at least 0.8 above its feet, so that small ones don't burn in the
  // ground.
  burn: ({ fx }, { x, y, z, top }) => fx.burst(x, z, 0xff7020, 5, 2.5, 0.14, y + Math.max(0.8, 0.5 * top)),
  frost: ({ fx }, { x, z, r }) => fx.sparkle(x, z, 0x9fe0ff, 6, Math.max(0.6, r), 0.3),
  cleave({ fx, units }, { x, z }, src) {
    // The spot passed in is the record of seen, so the attacker has to be read into other.
    if (!units.pos(src, other)) return;
    swingFx(fx, other.x, other.z, Math.atan2(x - other.x, z - other.z) - Math.PI / 2, 2.6, 0xffb060);
  },
  chain({ fx, units }, { x, y, z, top }, src) {
    // Both ends take the height of the one struck, which keeps the beam level.
    const height = y + Math.max(0.8, 0.5 * top);
    if (units.pos(src, other)) beam(fx, [other.x, height, other.z], [x, height, z]);
  },
  thorns: ({ fx }, { x, y, z, top }) => fx.burst(x, z, 0x80d060, 6, 3, 0.12, y + Math.max(0.8, 0.5 * top)),
  shield({ fx }, { x, z }) {
    ring(fx, x, z, 0x9ad0ff, 1.8, 0.7);
    fx.sparkle(x, z, 0xcfe8ff, 10, 0.8, 0.4);
  },
  nova({ fx }, { x, z }) {
    ring(fx, x, z, 0xc8f0ff, 4, 0.5);
    fx.burst(x, z, 0xc8f0ff, 14, 6, 0.16, 0.4);
  },
  phoenix({ fx, cam }, { x, z }) {
    explosion(fx, x, z, 2.4, 0xffa040);
    ring(fx, x, z, 0xffd060, 3, 1);
    fx.sparkle(x, z, 0xffe080, 20, 1.2, 0.3);
    cam.jolt(0.3);
  },
};

/** Light of a chest that opens, by its tier. */
const CHEST_LIGHT = [0xffe0a0, 0x9fd0ff, 0xffc040, 0xff90ff] as const;

/**
 * Skills are missing here on purpose, since playEvents hands them to skill in its first pass.
 */
const PLAYS: { readonly [K in RunEvent['k']]?: Play<K> } = {
  hit: playHit,
  miss(view, _run, { dst }) {
    const spot = seen(view, dst);
    if (spot) view.fx.sparkle(spot.x, spot.z, WHITE, 4, 0.6, 0.8);
  },
  swing,
  shot,
  heal(view, _run, { dst, amt }) {
    // Healing below 1 shows nothing at all, so slow regeneration doesn't flood the screen with
    // numbers.
    const spot = amt >= 1 ? seen(view, dst) : null;
    if (!spot) return;
    view.fx.sparkle(spot.x, spot.z, LIFE, 5, 0.6, 0.3);
    view.fx.text(spot.x, spot.y + spot.top + 0.2, spot.z, `+${fmtNum(Math.round(amt))}`, 'heal', 0.8);
  },
  buff(view, _run, { dst, what }) {
    const spot = seen(view, dst);
    if (spot) view.fx.sparkle(spot.x, spot.z, BUFFS[what], 6, Math.max(0.6, spot.r), 0.4);
  },
  roll: at(({ fx }, { x, z }) => fx.burst(x, z, 0xc8b898, 5, 2.5, 0.16, 0.15)),
  down: at(({ fx, cam }, { x, z }) => {
    fx.burst(x, z, 0x9a9a9a, 8, 3, 0.18, 0.6);
    cam.jolt(0.25);
  }),
  revive: at(({ fx }, { x, z }) => {
    ring(fx, x, z, LIFE, 2.4, 0.9);
    fx.sparkle(x, z, 0xfff0a0, 14, 1, 0.2);
  }),
  die: at(({ fx }, { x, y, z, r }, run, { id }) => {
    // Side 0 gets no death burst here. A unit that can't be found passes this test and bursts in
    // grey.
    if (unitById(run, id)?.side === 0) return;
    fx.burst(x, z, monsterColor(run, id, 0xa0a0a0), 10, 4, 0.2, y + 0.6);
    fx.sparkle(x, z, WHITE, 4, r, 0.3);
  }),
  boom,
  cast: at<RunEventOf<'cast'>>(({ fx }, { x, z, r, top }, _run, { ab }) =>
    fx.sparkle(x, z, abilityColor(ab), 10, r, 0.6 * top),
  ),
  interrupt: at(({ fx, cam }, { x, z, r, top }) => {
    ring(fx, x, z, WHITE, 1.6 * r, 0.6);
    fx.burst(x, z, 0xffff80, 14, 6, 0.2, 0.6 * top);
    cam.jolt(0.35);
  }),
  phase: at(({ fx, cam }, { x, z, r }) => {
    ring(fx, x, z, 0xff8040, 2.4 * r, 1);
    cam.jolt(0.5);
  }),
  enrage: at(({ fx, cam }, { x, z, r, top }) => {
    ring(fx, x, z, 0xff2010, 2.8 * r, 1.2);
    fx.burst(x, z, 0xff3010, 20, 7, 0.25, 0.5 * top);
    cam.jolt(0.6);
  }),
  engage(view, _run, { id }) {
    // Comes before the range check, so the ground shakes even if the titan isn't in range yet.
    view.cam.jolt(0.9);
    const spot = seen(view, id);
    if (spot) ring(view.fx, spot.x, spot.z, 0xffe0a0, 3 * spot.r, 1.2);
  },
  bossdead: at(({ fx, cam }, { x, z, r }, run, { id }) => {
    const colour = monsterColor(run, id, 0xffa040);
    explosion(fx, x, z, 1.8 * r, 0xffd080);
    // Six bursts on a circle of radius r, 60 degrees apart, alternating between gold and the
    // monster's colour and climbing from 1 to 4 metres.
    for (let k = 0; k < 6; k++) {
      const a = (k * Math.PI) / 3;
      fx.burst(x + Math.cos(a) * r, z + Math.sin(a) * r, k % 2 ? colour : GOLD, 10, 6, 0.3, 1 + 0.6 * k);
    }
    ring(fx, x, z, GOLD, 3.2 * r, 1.6);
    ring(fx, x, z, colour, 2 * r, 1.1);
    cam.jolt(1.2);
  }),
  respawn({ fx }, run) {
    const fire = currentLevel().cps[run.cp];
    if (!fire) return;
    ring(fx, fire.x, fire.z, 0xffd070, 4, 1);
    fx.sparkle(fire.x, fire.z, 0xffe0a0, 16, 2, 0.2);
  },
  win(view, run) {
    const spot = seen(view, run.units[run.ctl]?.id ?? -1);
    if (spot) view.fx.sparkle(spot.x, spot.z, GOLD, 24, 3, 0.3);
  },
  chest(view, _run, { i, tier }) {
    // Must come before the range check: the loot view has to learn of every opened chest, even one
    // too far away for effects.
    view.loot.opened(i);
    const chest = currentLevel().chests[i];
    if (!chest || !inRange(view, chest.x, chest.z)) return;
    view.fx.burst(chest.x, chest.z, CHEST_LIGHT[tier] ?? WHITE, 14 + 6 * tier, 5, 0.2, 0.9);
    view.fx.sparkle(chest.x, chest.z, WHITE, 10 + 4 * tier, 1.2, 0.6);
    ring(view.fx, chest.x, chest.z, CHEST_LIGHT[tier] ?? WHITE, 2.2 + 0.6 * tier, 0.8);
    if (tier >= 2) view.cam.jolt(0.2);
  },
  loot(view, run, { id, it }) {
    // The event carries only an id, so the place comes from the drop itself; if that is gone,
    // nothing sparkles.
    const drop = run.drops.find((one) => one.id === id);
    if (drop && inRange(view, drop.fx, drop.fz)) view.fx.sparkle(drop.fx, drop.fz, itemColor(it), 6, 0.5, 0.8);
  },
  pickup: at<RunEventOf<'pickup'>>(({ fx }, { x, y, z, top }, _run, { it }) => {
    const rare = (itemOf(it)?.r ?? 0) >= 3;
    ring(fx, x, z, itemColor(it), rare ? 2.6 : 1.6, rare ? 1 : 0.6);
    fx.sparkle(x, z, itemColor(it), rare ? 22 : 10, 0.8, 0.3);
    if (it !== POTION) fx.text(x, y + top + 0.5, z, itemIcon(it), 'skill', 1, 1.2);
  }),
  pot: at<RunEventOf<'pot'>>(({ fx }, { x, y, z, top }, _run, { amt }) => {
    fx.sparkle(x, z, HEART, 12, 0.7, 0.3);
    ring(fx, x, z, HEART, 1.6, 0.6);
    // The sparkle and ring show for any potion, the number only from 1 upward.
    if (amt >= 1) fx.text(x, y + top + 0.2, z, `+${fmtNum(Math.round(amt))}`, 'heal', 0.9);
  }),
  proc(view, _run, { src, dst, fx }) {
    // The effect belongs to the one struck; if he can't be seen, nothing is shown, wherever the
    // attacker stands.
    const spot = seen(view, dst);
    if (spot) PROCS[fx](view, spot, src);
  },
};

export function playEvents(view: TitanView, run: TitanState, events: readonly RunEvent[]): void {
  // The weapon has to be on its way before what it strikes is shown.
  for (const event of events) if (event.k === 'skill') skill(view, run, event);
  for (const event of events) {
    // The compiler can't tell that the handler found under an event's kind takes just that event,
    // hence the casts. The keys of PLAYS guarantee it.
    if (event.k !== 'skill') (PLAYS[event.k] as Play<RunEvent['k']> | undefined)?.(view, run, event as never);
  }
}

/** Campfires that were lit since the last frame. */
export function fireFx({ fx }: TitanView, lit: readonly CheckpointRecord[]): void {
  // No range check here: each campfire passed in gets its effects.
  for (const { x, z } of lit) {
    fx.burst(x, z, 0xff9a30, 16, 4, 0.2, 0.6);
    ring(fx, x, z, 0xffb040, 3, 0.9);
  }
}
