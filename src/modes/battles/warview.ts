/*
 * Ties a battle's show to the ground it is played on and steps both once per frame. `raiseGround`
 * builds the ground bit by bit, and the view takes it over together with its stream of chance. The
 * constructor joins the effect engines, the loot, the siege engines and the storm to one scene;
 * `start` then plays a record, with or without a siege. In `update` the show goes first, and its
 * rate sets the pace for the rest. `stop` clears a battle away so that another can start, while
 * `dispose` ends the view.
 */
import { type PerspectiveCamera, type Scene, Vector3 } from 'three';
import { EffectsEngine } from '../../art/combat/engine';
import { soften } from '../../art/combat/gore';
import { HeroEffects } from '../../art/combat/hero';
import { LootDrops } from '../../art/combat/loot';
import { MonsterEffects } from '../../art/combat/monster';
import type { Ranks } from '../../art/drawing/ranks';
import { GROUND } from '../../art/figures/battleflags';
import { playCue } from '../../art/sound/mixer';
import { FIELD_TIER, FIELD_YAW, isSiegeTier, WAR_CENTER, WAR_YAW } from '../../city/battles/warground';
import type { FighterFactory, LairScene } from '../../city/types';
import { t } from '../../core/i18n';
import { mulberry32, type Random } from '../../core/rand';
import { keepName } from '../../core/tables/keep';
import { MAP_BOSSES, mapBossModel } from '../../core/tables/mapboss';
import type { BattleRecord } from '../../core/types/battlerecord';
import { type QualityRecord, touch } from '../../settings/gfx';
import { isOn } from '../../settings/switches';
import { between, emptyParts, pickOne, type SiegeLook } from './backdrop/kit';
import { WALL_DEPTH } from './backdrop/siegekit';
import { backdropOf, keepOfTier } from './backdrop/table';
import { BattleGround, planGround } from './battleground';
import { BattleShow } from './show';
import { SiegeEngines } from './siegeengines';
import { guardianLight, Storm } from './storm';

/** A battle away from the city: its ground, its weather, and the show that is played on it. */

const CENTER = new Vector3(WAR_CENTER.x, 0, WAR_CENTER.z);
/** By lair. */
const CHESTS = [2, 3, 4, 5, 6, 6] as const;
/**
 * Read by tier like the chests above; a tier past the sixth entry gives undefined, and `bossDown`
 * then falls back to 4 for a keep and 3 otherwise.
 */
const GRADES = [3, 3, 4, 4, 5, 5] as const;
const CHEST_DELAY = 1.2;
/** Seconds that the end lasts longer when there are chests to open. */
const CHEST_TIME = 5.5;

/**
 * The field is asked about first, so a place has no say there. A place counts only where the tier
 * has a keep: 'hall' gives 1.5, another named place 1.12.
 */
const yawOf = (tier: number, place: string): number => {
  if (tier === FIELD_TIER) return FIELD_YAW;
  if (!place || keepOfTier(tier) === null) return WAR_YAW;
  return place === 'hall' ? 1.5 : 1.12;
};

function titleOf(tier: number): string {
  // Compared with null, not tested for truth, so a falsy keep would still count as one. A tier
  // without a boss in the table ends with the dragon and no name.
  const keep = keepOfTier(tier);
  if (keep !== null) return `🏰 ${keepName(keep)}`;
  if (isSiegeTier(tier)) return `⚔️ ${t('war.fight.siegeLair')}`;
  if (tier === FIELD_TIER) return `⚔️ ${t('pvp.lair')}`;
  const boss = MAP_BOSSES[tier];
  return `${boss?.icon ?? '🐲'} ${boss?.lair ?? ''}`;
}

/**
 * The ground is the generator's return value, not one of its yields: the caller has to read it
 * from the last `next()`, as a for-of loop would drop it.
 */
export function* raiseGround(tier: number, place: string): Generator<void, BattleGround> {
  const model = mapBossModel(tier);
  // One stream of chance for the scenery, then for the weather: a place always looks the same.
  const random = mulberry32(97 + 13 * model);
  const theme = backdropOf(model, place);
  // The arguments are worked out first, so the plan has already drawn from the stream when the
  // ground receives it. Swapping these steps would change how the places look.
  return new BattleGround(theme, random, yield* planGround(theme, random));
}

/**
 * Takes over the ground it is given and disposes of it in the end, so a ground can't outlive its
 * view. The camera stays the host's.
 */
export class WarView implements LairScene {
  readonly tier: number;
  readonly yaw: number;
  title: string;
  readonly scene: Scene;
  readonly show: BattleShow;
  private readonly baseTitle: string;
  private readonly random: Random;
  private readonly engines: SiegeEngines;
  private readonly storm: Storm;
  private readonly layer = document.createElement('div');
  private readonly fx: EffectsEngine;
  private readonly monsterFx: MonsterEffects;
  private readonly heroFx: HeroEffects;
  private readonly loot: LootDrops;
  /** Draw fighters together, but not for the finishing passes of the ultra look. */
  private readonly ranks: Ranks | null;
  private ultra = false;
  /**
   * Details of the siege under way: `dress` reads them once, and the theme's events get them again
   * each time.
   */
  private look: SiegeLook = {};
  /** Seconds until the next small effect and the next shot over the field. */
  private ambientIn = 0;
  private eventIn = 0;
  private time = 0;

  constructor(
    tier: number,
    private readonly ground: BattleGround,
    private readonly camera: PerspectiveCamera,
    hostLayer: HTMLElement,
    makeFighter: FighterFactory,
    shake: (amount: number) => void,
    place = '',
    formRanks: (scene: Scene) => Ranks | null = () => null,
  ) {
    // The mapped tier is kept, not the argument; the heading, the title and the chest tables all
    // go by it.
    this.tier = mapBossModel(tier);
    this.yaw = yawOf(this.tier, place);
    this.title = this.baseTitle = titleOf(this.tier);
    // The same stream that the scenery drew from; the storm and the small things go on from where
    // it stopped.
    this.random = ground.random;
    this.scene = ground.scene;
    this.layer.className = 'lairfx';
    hostLayer.after(this.layer);
    const { scene } = this;
    this.fx = new EffectsEngine(scene, camera, this.layer);
    this.monsterFx = new MonsterEffects(scene, camera, this.fx);
    // Set afterwards because the two need each other: the monster effects take `fx` in their
    // constructor, and `fx` gets its way back to them here.
    this.fx.soft = (part) => soften(this.monsterFx, part);
    this.heroFx = new HeroEffects(scene, camera, { shake, follow: () => null }, 1, false);
    this.show = new BattleShow(scene, this.fx, makeFighter, () => true, shake);
    this.show.monsterFx = this.monsterFx;
    this.show.heroFx = this.heroFx;
    this.show.named = true;
    // The loot doesn't exist yet at this point; the arrow looks it up only when a boss falls, so
    // the order does no harm.
    this.show.onBossDown = (x, z, radius, heroes) => this.bossDown(x, z, radius, heroes);
    this.loot = new LootDrops(scene, {
      fx: this.fx,
      // The loot counts heroes from 1 and the show from 0. `bossDown` adds the 1 that is taken off
      // here, so both must change together.
      hero: (id, out) => this.show.heroAt(id - 1, out),
      sfx: (cue) => playCue(cue),
      shake,
    });
    this.ranks = formRanks(scene);
    // Ranks are filled from the scene's `prepare` hook and not from `update`, so they use the
    // camera's position at the time of that call.
    ground.scene.prepare = () => this.rank();
    this.engines = new SiegeEngines(this.ground);
    this.storm = new Storm(this.ground, this.fx, this.random);
  }

  /** Sets up what the first blows need, before anybody sees the ground. */
  *warm(): Generator<void> {
    // Hands control back before each of the two parts, so that the caller can spread them over
    // several frames.
    yield;
    this.heroFx.update(0);
    yield;
    this.monsterFx.warm();
  }

  // What the host sets

  get visible(): boolean {
    return !this.layer.hidden;
  }
  set visible(on: boolean) {
    this.layer.hidden = !on;
  }

  get loading(): boolean {
    return this.layer.classList.contains('loading');
  }
  set loading(on: boolean) {
    this.layer.classList.toggle('loading', on);
  }

  setShadows(on: boolean): void {
    this.ground.sun.castShadow = on;
  }
  setShadowVis(share: number): void {
    this.ground.sun.shadow.intensity = share;
  }
  setQuality(quality: QualityRecord, low: boolean): void {
    // Kept for `rank`, which looks at it each time it runs.
    this.ultra = quality.ultra;
    this.monsterFx.setQuality(quality, low);
    this.heroFx.setQuality(quality, low);
  }

  // A battle

  start(result: BattleRecord): void {
    const { x, z } = WAR_CENTER;
    this.storm.begin(guardianLight(result));
    this.loot.clear();
    if (!this.ground.theme.siege) {
      // Built from `baseTitle`, not from the current title, or a second battle would append its
      // place to that of the first.
      this.title = this.baseTitle + (result.where ? ` · ${result.where}` : '');
      this.show.start(result, x, z);
      return;
    }
    this.title = result.title;
    this.look = result.siege ?? {};
    // Needs `look` from the line above, which decides how the ground is dressed.
    this.dress();
    // Not waited for: the show starts in this same call, whether or not the engines are in place.
    void this.engines.place(this.look.eng ?? []);
    this.eventIn = 1.2;
    // The direction is a unit vector, made of the sine and cosine of one angle. Side 0 is the
    // attacker.
    this.show.start(result, x, z, {
      px: -Math.sin(WAR_YAW),
      pz: -Math.cos(WAR_YAW),
      att: 0,
      walk: 13,
      wall: WALL_DEPTH,
      sally: this.look.dtac === 'sortie',
      fire: (kind) => this.engines.fire(kind),
    });
  }

  private dress(): void {
    const { tac = '', dtac = '' } = this.look;
    const parts = emptyParts();
    // A stream of its own, so that dressing takes nothing from the ground's. Only the lengths of
    // the two tactics enter the seed: with 3 and 6 letters it is 31 + 21 + 6 = 58. The same look
    // therefore dresses the same way again.
    this.ground.theme.dress?.(parts, mulberry32(31 + 7 * tac.length + dtac.length), this.look);
    this.ground.redress(parts);
  }

  /** Chests rain where a boss of the other side fell; tells how long the end waits for them. */
  private bossDown(x: number, z: number, radius: number, heroes: readonly number[]): number {
    // Without chests the end has nothing to wait for.
    if (!isOn('loot')) return 0;
    const keep = keepOfTier(this.tier) !== null;
    // At tier 5 the list says 6, which a touch device cuts to 4. Those 4 chests bring 10 + 12 = 22
    // coins, times 0.6 and rounded: 13.
    const count = Math.min(touch ? 4 : 6, CHESTS[this.tier] ?? (keep ? 4 : 3));
    const coins = Math.round((10 + 3 * count) * (touch ? 0.6 : 1));
    const { position } = this.camera;
    const [dx, dz] = [position.x - x, position.z - z];
    // With the camera straight above the spot the distance is 0; dividing by 1 instead gives the
    // direction (0, 0) and not NaN.
    const d = Math.hypot(dx, dz) || 1;
    const owners = heroes.map((slot) => slot + 1);
    const grade = GRADES[this.tier] ?? (keep ? 4 : 3);
    const items = Math.min(count, touch ? 3 : 6);
    // One step outside the boss's radius, but no further than 7.6, which a radius of 6.6 already
    // reaches.
    const far = Math.min(7.6, radius + 1);
    this.loot.bossChests(x, z, GROUND, grade, count, items, coins, owners, dx / d, dz / d, far, CHEST_DELAY);
    return CHEST_TIME;
  }

  update(real: number, width: number, height: number): void {
    this.show.update(real);
    // Read after the show's own update, so a change of pace holds for everything else in the same
    // frame. The show itself gets real seconds.
    const dt = real * this.show.rate;
    this.time += dt;
    this.engines.step(dt);
    this.storm.step(dt, this.time, this.show.active);
    this.smallThings(dt);
    this.ground.step(this.time, dt);
    this.monsterFx.update(dt);
    this.loot.update(dt);
    this.heroFx.update(dt, CENTER);
    // Last, so that whatever the storm, the small things or the loot have put into `fx` in this
    // frame is stepped along with the rest.
    this.fx.update(dt, width, height);
  }

  private rank(): void {
    const { ranks, show, camera } = this;
    // Without ranks there is nothing to gather.
    if (!ranks) return;
    // In a crowd simple shapes throw the shadows.
    ranks.castShadow = !show.sides.some((side) => side.some(({ shade }) => shade));
    ranks.begin(camera.position);
    // In the ultra look nobody is put in, but `begin` and `end` still frame the empty pass.
    if (!this.ultra) for (const side of show.sides) for (const { root } of side) ranks.putAll(root);
    ranks.end();
  }

  /** Embers and bubbles at the vents, and what flies over a besieged wall. */
  private smallThings(dt: number): void {
    const { fx, random, ground, show } = this;
    const { theme, vents } = ground;
    this.ambientIn -= dt;
    // Without vents the countdown just runs on below 0 and nothing comes of it.
    if (this.ambientIn <= 0 && vents.length) {
      this.ambientIn = between(random, 0.12, 0.37);
      // A vent lists its height last: x, z, y.
      const [x, z, y] = pickOne(random, vents);
      theme.ambient(fx, WAR_CENTER.x + x, WAR_CENTER.z + z, random, y);
    }
    // The countdown below stands still while no battle is active, so the 1.2 seconds set in
    // `start` are seconds of the show.
    if (!theme.event || !show.active) return;
    this.eventIn -= dt;
    if (this.eventIn > 0) return;
    // Before the fighting proper the shots come closer together, 0.4 to 0.9 seconds apart instead
    // of 1.2 to 3.5.
    const early = show.phase === 'intro' || show.phase === 'march';
    this.eventIn = early ? between(random, 0.4, 0.9) : between(random, 1.2, 3.5);
    theme.event(fx, random, WAR_CENTER.x, WAR_CENTER.z, this.look);
  }

  stop(): void {
    this.loot.clear();
    this.show.stop();
    // What is in the air lands at once, and then its dust settles too.
    for (let i = 0; i < 2; i++) this.fx.update(30, 1, 1);
    this.heroFx.update(30, CENTER, true);
  }

  /** For good: another place needs the room. */
  dispose(): void {
    // Stopping comes first, as it still steps the effects that are disposed of below.
    this.stop();
    this.show.dispose();
    this.ranks?.dispose();
    this.monsterFx.dispose();
    this.heroFx.dispose();
    this.ground.dispose();
    this.layer.remove();
  }
}
