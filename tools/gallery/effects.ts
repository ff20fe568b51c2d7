import {
  Color,
  DirectionalLight,
  Group,
  HemisphereLight,
  Mesh,
  MeshLambertMaterial,
  PerspectiveCamera,
  PlaneGeometry,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import * as attacks from '../../src/art/combat/attacks';
import type { Gore } from '../../src/art/combat/bosskits';
import type { ComboRun } from '../../src/art/combat/combo';
import { EffectsEngine } from '../../src/art/combat/engine';
import { fireBreath, fireRing, meteorBlast, meteors, mouthFire, rearDust, spit } from '../../src/art/combat/firebosses';
import { death, hit, intro, rage } from '../../src/art/combat/gore';
import { HeroEffects } from '../../src/art/combat/hero';
import { MonsterEffects } from '../../src/art/combat/monster';
import { loadEffectModule } from '../../src/art/combat/settings';
import { CLASS_FX_STYLE, FX_ELEMENT_COLORS, type FxElement, RECIPE_OPTIONS } from '../../src/art/combat/tables';
import { ZoneEffects } from '../../src/art/combat/zones';
import { type EffectRole, SKILLS } from '../../src/art/effects/catalogue';
import { buildHeroGeometry } from '../../src/art/models/heroes/assembly';
import { monsterModel } from '../../src/art/models/monsters';
import { CLASS_BY_ID } from '../../src/core/tables/classes';
import { CLASS_KIT, COMBO_BY_ID, COMBOS, SKILL_BY_ID } from '../../src/core/tables/skills';
import { WORDS } from './effectwords';

/** Plays skills, named effects and boss moves on a meadow: as a strip of moments, or again and again at any speed. */

const FRAME = 1 / 60;
const LONGEST = 11;
const FROM = new Vector3(-4, 0, 0.5);
const TARGET = new Vector3(3.6, 0, -0.4);
const FOES = [TARGET, new Vector3(5, 0, 2.2), new Vector3(5.2, 0, -2.8)];
const FRIENDS = [new Vector3(-6, 0, 2.6), new Vector3(-5.8, 0, -2.2)];
const ELEMENT = /@(\w+)$/;

type BossMove = (boss: MonsterEffects, element: FxElement) => number;

const MOUTH = [-5, 3, 0] as const;
const around = (count: number, reach: number, pace: number) =>
  Array.from({ length: count }, (_, i) => {
    const angle = (2 * Math.PI * i) / count;
    return { x: 1.6 + Math.cos(angle) * reach, z: Math.sin(angle) * reach, t: 0.5 + pace * i };
  });
const ahead = Array.from({ length: 7 }, (_, i) => ({ x: -1.6 + 0.9 * i, z: 0.2 * Math.sin(3 * i), t: 0.09 * i }));

/** Starts a move and tells how long it lasts. */
const lasting =
  (seconds: number, start: (boss: MonsterEffects, element: FxElement) => void): BossMove =>
  (boss, element) => {
    start(boss, element);
    return seconds;
  };

const wound = { x: 0, y: 1.6, z: 0, dx: 1, dz: 0, strength: 2, crit: true };
const bleeding = (gore: Gore) => lasting(1.4, (boss, element) => hit(boss, wound, gore, element));

/** What bosses do; each answers how long it lasts. */
const BOSS_MOVES: Readonly<Record<string, BossMove>> = {
  gather: lasting(1.8, (boss, element) =>
    attacks.gather(boss, element, { mouth: MOUTH, x: 1.6, z: 0, radius: 2.5, seconds: 1.2 }),
  ),
  rain: lasting(2.4, (boss, element) => attacks.rain(boss, element, around(6, 1.8, 0.15), 1)),
  nova: lasting(1.2, (boss, element) => attacks.nova(boss, element, { x: 0, z: 0, radius: 3.5 })),
  spikes: lasting(1.8, (boss, element) => attacks.spikes(boss, element, ahead, 1.6)),
  breath: lasting(1.9, (boss, element) =>
    attacks.breath(boss, element, { mouth: MOUTH, angle: 0, reach: 7, half: 0.4, seconds: 1.2 }),
  ),
  impact: lasting(1.2, (boss, element) => attacks.impact(boss, element, { x: 1.6, z: 0, radius: 1.6 })),
  slash: lasting(0.5, (boss, element) =>
    attacks.slash(boss, element, [1, 1.4, 0], { angle: 0, size: 2.6, heavy: true }),
  ),
  blink: lasting(1.4, (boss, element) =>
    attacks.blink(boss, element, { from: { x: -4, z: 0 }, to: { x: 4, z: 0 }, top: 3, time: 0.6 }),
  ),
  pull: lasting(1.8, (boss, element) => attacks.pull(boss, element, { x: 0, z: 0, radius: 4, time: 1.2 })),
  tether: lasting(0.6, (boss, element) => {
    for (let i = 0; i < 8; i++) boss.later(0.05 * i, () => attacks.tether(boss, element, MOUTH, [4 - 0.4 * i, 1, 0]));
  }),
  lob: lasting(1.2, (boss, element) => {
    attacks.lob(boss, element, { from: MOUTH, to: { x: 4, z: 0 }, time: 0.8, size: 1.2 });
    boss.later(0.8, () => attacks.impact(boss, element, { x: 4, z: 0, radius: 1.6, scale: 1.4 }));
  }),
  streak: lasting(0.8, (boss, element) =>
    attacks.streak(boss, element, { from: { x: -6, z: 0 }, to: { x: 6, z: 0 }, height: 1.4, width: 1.6 }),
  ),
  intro: lasting(2.4, (boss, element) => intro(boss, 0, 0, 1.6, element)),
  rage: lasting(2, (boss, element) => rage(boss, 0, 0, 2.6, element, 3)),
  death: lasting(2.6, (boss, element) => death(boss, 0, 0, 1.6, element, 3)),
  blood: bleeding('blood'),
  ichor: bleeding('ichor'),
  dark: bleeding('dark'),
  spirit: bleeding('spirit'),
  stone: bleeding('stone'),
  bone: bleeding('bone'),
  metal: bleeding('metal'),
  ice: bleeding('ice'),
  crystal: bleeding('crystal'),
  roar: lasting(2.2, (boss) => {
    rearDust(boss, MOUTH[0], MOUTH[2], 2);
    for (let k = 0; k < 4; k++) boss.later(0.2 + 0.2 * k, () => mouthFire(boss, MOUTH, 1.2));
    boss.later(1, () => spit(boss, MOUTH, 0.5));
  }),
  meteors: lasting(3, (boss) => {
    const points = around(4, 2.4, 0.2);
    meteors(boss, points, 0.7);
    for (const { x, z, t } of points) meteorBlast(boss, x, z, 1.6, t);
  }),
  firebreath: lasting(3, (boss) => fireBreath(boss, MOUTH, { x: -5, z: 0, angle: 0, reach: 10, half: 0.4 }, 0.75)),
  firering: lasting(2, (boss) => fireRing(boss, 1, 0, 4, MOUTH)),
};

// Heroes besides their skills

const PLAIN = 'plain:';
const COMBO = 'combo:';

/** Two heroes of the classes that the combo asks for, on both sides of the middle. */
function comboRun(id: string): ComboRun | null {
  const c = COMBO_BY_ID[id];
  if (!c) return null;
  const side = (x: number, [cls = '']: readonly string[]) => ({ p: new Vector3(x, 1.1, 1), cls });
  return { c, ctr: new Vector3(), a: side(-2, c.a), b: side(2, c.b), tgt: FOES[0] ?? null, ang: 0 };
}

/** All that can be asked for, by group. */
export const playableEffects = (): Readonly<Record<string, readonly string[]>> => ({
  words: Object.keys(WORDS),
  skills: Object.keys(SKILL_BY_ID),
  effects: Object.keys(SKILLS),
  bosses: Object.keys(BOSS_MOVES).map((move) => `boss:${move}`),
  plain: Object.keys(CLASS_FX_STYLE).map((cls) => `${PLAIN}${cls}`),
  combos: COMBOS.map(({ id }) => `${COMBO}${id}`),
  moments: ['kill', 'greatkill', 'windup'],
});

/** Comma-separated names; a group's name or the start of some names with a `*` stands for all of them. */
function named(wish: string): string[] {
  const groups = playableEffects();
  const all = Object.values(groups).flat();
  return wish.split(',').flatMap((name) => {
    if (groups[name]) return groups[name];
    if (name.endsWith('*')) return all.filter((one) => one.startsWith(name.slice(0, -1)));
    if (!all.includes(name.replace(ELEMENT, ''))) throw new Error(`Nothing is called "${name}":\n${all.join(' ')}`);
    return [name];
  });
}

const cloth = new MeshLambertMaterial({ vertexColors: true });

class Meadow {
  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(30, 1, 0.1, 400);
  readonly heroes: HeroEffects;
  private readonly plain: EffectsEngine;
  private readonly bosses: MonsterEffects;
  private readonly zones: ZoneEffects;
  private readonly caster = new Group();

  constructor(night: boolean) {
    const { scene, camera } = this;
    scene.background = new Color(night ? 0x1c2740 : 0x9fc0d0);
    const sun = new DirectionalLight(night ? 0x8aa0d8 : 0xfff1dc, night ? 0.7 : 2.4);
    sun.position.set(-3, 8, 5);
    scene.add(sun, new HemisphereLight(0xdfeaf2, 0x8f866f, night ? 0.5 : 1.3));
    const grass = new Mesh(new PlaneGeometry(300, 300), new MeshLambertMaterial({ color: 0x6f9048 }));
    grass.rotation.x = -Math.PI / 2;
    this.caster.name = 'caster';
    scene.add(grass, this.caster);
    const foe = monsterModel('brute', 0x9a5a4a);
    for (const { x, z } of FOES) {
      const mesh = new Mesh(foe, cloth);
      mesh.position.set(x, 0, z);
      mesh.rotation.y = Math.PI;
      scene.add(mesh);
    }
    for (const place of FRIENDS) {
      const friend = new Mesh(buildHeroGeometry('medic', 0xe8e4d8), cloth);
      friend.position.copy(place);
      scene.add(friend);
    }
    const hooks = { shake: () => {}, follow: () => 1, allies: () => FRIENDS };
    this.heroes = new HeroEffects(scene, camera, hooks);
    this.heroes.setQuality({ ultra: true }, false);
    this.plain = new EffectsEngine(scene, camera, document.createElement('div'));
    this.bosses = new MonsterEffects(scene, camera, this.plain);
    this.bosses.setQuality({ ultra: true }, false);
    this.zones = new ZoneEffects(scene, () => TARGET);
  }

  /** Shows a width of so many metres around the middle. */
  frame(width: number, aspect: number): void {
    const { camera } = this;
    const distance = width / 2 / (Math.tan((camera.fov * Math.PI) / 360) * aspect);
    camera.aspect = aspect;
    camera.position.set(0, 0.62 * distance + 1.4, 0.8 * distance);
    camera.lookAt(0, 1.4, 0);
    camera.updateProjectionMatrix();
    camera.updateMatrixWorld();
  }

  private dress(cls: string): void {
    const hero = new Mesh(buildHeroGeometry(cls, CLASS_BY_ID[cls]?.color ?? 0xe04848), cloth);
    // Effects turn a caster who looks along +z.
    hero.rotation.y = -Math.PI / 2;
    this.caster.clear();
    this.caster.add(hero);
    this.caster.visible = true;
    this.caster.position.copy(FROM);
    this.caster.rotation.set(0, Math.atan2(TARGET.x - FROM.x, TARGET.z - FROM.z), 0);
  }

  /** Starts an effect after the last one is gone; answers how long it lasts, 0 when nothing is there to be shown. */
  play(name: string): number {
    const { heroes, bosses } = this;
    // Twice: what ends in the first step may still leave something.
    for (let i = 0; i < 2; i++) heroes.update(30);
    bosses.clear();
    this.zones.dispose();
    this.plain.update(30, 1, 1);
    heroes.lastKill = Number.NEGATIVE_INFINITY;
    heroes.lastFull.clear();
    const cls = classOf(name);
    this.dress(cls);
    const skill = SKILL_BY_ID[name] ?? (name === 'windup' ? SKILL_BY_ID.ma_meteor : undefined);
    const begin = heroes.vfx?.time ?? 0;
    const way = { x: FROM.x, z: FROM.z, tx: TARGET.x, tz: TARGET.z };
    if (name === 'windup' && skill) {
      heroes.wind({ ...way, skill, id: 1, cls, female: false }, 1.2);
      return 1.4;
    }
    if (name.startsWith(PLAIN)) return heroes.basic({ ...way, cls, high: 1.4, crit: true }) ? heroes.lastT + 0.4 : 0;
    if (name.endsWith('kill')) return heroes.kill(0, 0, 0x9a5a4a, name === 'greatkill', 2) ? 1.4 : 0;
    if (name.startsWith(COMBO)) return this.playCombo(name.slice(COMBO.length));
    if (skill) {
      const hits = FOES.map(({ x, z }) => ({ x, y: 1.2, z }));
      return heroes.skill({ ...way, skill, id: 1, cls, female: false, hits }) ? heroes.until - begin - 0.8 : 0;
    }
    const word = WORDS[name];
    if (word && heroes.vfx) {
      word(heroes.vfx);
      return 1;
    }
    const move = BOSS_MOVES[name.replace('boss:', '').replace(ELEMENT, '')];
    if (move) {
      const element = ELEMENT.exec(name)?.[1] ?? 'fire';
      return move(bosses, element in FX_ELEMENT_COLORS ? (element as FxElement) : 'fire');
    }
    const lane = [new Vector3(-7, 0, 0.8), new Vector3(0, 0, -0.8), new Vector3(7, 0, 0.8)] as const;
    const [effect = '', kind] = name.split('@');
    const nature = SKILLS[effect]?.role === 'doga';
    const result = heroes.vfx?.cast(effect, {
      from: nature ? lane[0] : FROM,
      to: lane[2],
      target: nature ? new Vector3() : TARGET,
      position: new Vector3(),
      path: lane,
      targets: FOES,
      allies: FRIENDS.map((position) => ({ position })),
      caster: this.caster,
      voice: 'Kalin',
      kind,
    });
    return (result?.duration ?? 0) + 0.3;
  }

  private playCombo(id: string): number {
    const run = comboRun(id);
    if (!run) return 0;
    const { first, every, pulses } = run.c;
    this.zones.start(id, 0, 0, { m: 1, tx: TARGET.x, tz: TARGET.z });
    this.heroes.comboStart(run, true);
    const struck = FOES.map(({ x, z }) => new Vector3(x, 1, z));
    for (let i = 0; i < pulses; i++) {
      this.bosses.later(first + every * i, () => this.heroes.comboPulse(run, i, struck, true));
    }
    return run.c.kind === 'heal' ? 0 : first + every * pulses + 0.5;
  }

  step(dt: number): void {
    this.zones.update(dt);
    this.heroes.update(dt);
    this.bosses.update(dt);
    this.plain.update(dt, 1, 1);
  }
}

const ROLE_CLASSES: Partial<Record<EffectRole, string>> = {
  okcu: 'ranger',
  suikastci: 'rogue',
  buyucu: 'mage',
  savasci: 'warrior',
  yayinci: 'streamer',
  tank: 'tank',
};

/** Who shows a skill or a named effect. */
function classOf(name: string): string {
  if (name.startsWith(PLAIN)) return name.slice(PLAIN.length);
  const [owner] = Object.entries(CLASS_KIT).find(([, kit]) => kit.includes(name)) ?? [];
  const role = SKILLS[name]?.role;
  return owner ?? (role && ROLE_CLASSES[role]) ?? 'warrior';
}

interface EffectWish {
  /** See `named`. */
  readonly names: string;
  readonly moments: number;
  /** Seconds at the last moment; 0: as long as the effect lasts. */
  readonly until: number;
  /** Metres from the left edge to the right. */
  readonly width: number;
  readonly night: boolean;
  readonly lite: boolean;
  /** Above 0 it plays at that speed, again and again, instead of standing as a strip. */
  readonly speed: number;
}

function caption(text: string, x: number, y: number): void {
  const label = document.createElement('div');
  label.className = 'shelf-label';
  label.style.left = `${x + 6}px`;
  label.style.top = `${y + 4}px`;
  label.textContent = text;
  document.body.append(label);
}

/** How many strips stand side by side, so that pictures are about as high as wide. */
function stripsAcross(count: number, moments: number): number {
  const shape = (across: number): number =>
    Math.abs(Math.log(innerWidth / moments / across / (innerHeight / Math.ceil(count / across))));
  let best = 1;
  for (let across = 2; across <= count; across++) if (shape(across) < shape(best)) best = across;
  return best;
}

function strip(meadow: Meadow, renderer: WebGLRenderer, names: readonly string[], wish: EffectWish): void {
  const { moments, until, width } = wish;
  const across = stripsAcross(names.length, moments);
  const wide = Math.floor(innerWidth / moments / across);
  const high = Math.floor(innerHeight / Math.ceil(names.length / across));
  renderer.setScissorTest(true);
  meadow.frame(width, wide / high);
  names.forEach((name, place) => {
    const lasts = meadow.play(name);
    const end = Math.min(LONGEST, until || lasts || 1);
    let time = 0;
    for (let column = 0; column < moments; column++) {
      // Most happens early.
      const moment = 0.05 + (end - 0.05) * (column / Math.max(1, moments - 1)) ** 1.25;
      while (time < moment - 1e-6) {
        const dt = Math.min(FRAME, moment - time);
        meadow.step(dt);
        time += dt;
      }
      const x = ((place % across) * moments + column) * wide;
      const y = Math.floor(place / across) * high;
      renderer.setViewport(x, innerHeight - y - high, wide, high);
      renderer.setScissor(x, innerHeight - y - high, wide - 1, high - 1);
      renderer.render(meadow.scene, meadow.camera);
      caption(`${column ? '' : `${name}${lasts ? '' : ' has no show'} `}${moment.toFixed(2)}`, x, y);
    }
  });
}

function loop(meadow: Meadow, renderer: WebGLRenderer, names: readonly string[], wish: EffectWish): void {
  meadow.frame(wish.width, innerWidth / innerHeight);
  caption(`${names.join(', ')} at speed ${wish.speed}`, 0, 0);
  let [left, next, last] = [0, 0, performance.now()];
  const frame = (now: number): void => {
    const dt = Math.max(0, Math.min(0.1, (now - last) / 1000)) * wish.speed;
    last = now;
    left -= dt;
    if (left <= 0) left = Math.max(1, meadow.play(names[next++ % names.length] ?? '')) + 0.4;
    meadow.step(dt);
    renderer.render(meadow.scene, meadow.camera);
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
}

export async function showEffects(wish: EffectWish): Promise<void> {
  const names = named(wish.names);
  RECIPE_OPTIONS.lite = wish.lite;
  if (!(await loadEffectModule())) throw new Error('The effects are switched off or failed to load.');
  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.setSize(innerWidth, innerHeight);
  document.body.className = 'shelf-stage';
  document.body.append(renderer.domElement);
  const meadow = new Meadow(wish.night);
  meadow.step(0);
  if (wish.speed > 0) loop(meadow, renderer, names, wish);
  else strip(meadow, renderer, names, wish);
}
