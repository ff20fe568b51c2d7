/*
 * Builds the geometries and materials of hero and foe figures and hands both to the figure makers.
 * Shapes go through one map with string keys, so a second figure with the same key shares the
 * geometry of the first. A look is resolved before that, with a fallback for unknown ones, and the
 * result decides the key. `raise` can fill a foe's key ahead of time, so that a later `foe` finds
 * the body there and builds nothing. Trails and ring materials are gathered as heroes are made,
 * because `dispose` has no other way to reach them.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  type Material,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type MeshLambertMaterialParameters,
  RingGeometry,
} from 'three';
import { raiseBody } from '../../../art/models/bosses/raise';
import { monsterGeometry } from '../../../art/models/bosses/registry';
import { withDetail } from '../../../art/models/detail';
import { buildHeroGeometry } from '../../../art/models/heroes/assembly';
import { weaponGeometry } from '../../../art/models/heroes/weapons';
import { paletteColor } from '../../../city/heroes/herogeo';
import { CLASS_BY_ID, type HeroClass } from '../../../core/tables/classes';
import type { HeroPalette } from '../../../core/tables/cosmetics';
import { trailMaterial, WeaponTrail } from './arcs';
import { type FoeFigure, makeFoeFigure, monsterOf } from './foefigure';
import { type HeroFigure, makeHeroFigure, reviveBase, selectionRing } from './herofigure';
import { sharedSolidMaterial } from './util';

/** What figures are made of: each shape and material is built once for a run. */

const GUARD_RING = 0xff3a3a;

const lit = (more: MeshLambertMaterialParameters): MeshLambertMaterial =>
  withDetail(new MeshLambertMaterial({ vertexColors: true, ...more }));

/**
 * Adds its light to what lies behind it and writes no depth, so it never hides what is drawn after
 * it.
 */
const glowing = (color: number, opacity: number): MeshBasicMaterial =>
  new MeshBasicMaterial({ color, opacity, transparent: true, blending: AdditiveBlending, depthWrite: false });

/**
 * `hasOwn` keeps a look such as `constructor` from finding something inherited; unknown looks
 * become the warrior.
 */
const classOf = (look: string): HeroClass =>
  ((Object.hasOwn(CLASS_BY_ID, look) && CLASS_BY_ID[look]) || CLASS_BY_ID.warrior) as HeroClass;

/**
 * An unknown look changes the kind too, not just the model, so all unknown looks share the key
 * `foe:troll`. A known monster without a model or colour gets the giant in grey.
 */
function bodyOf(look: string): { readonly kind: string; readonly model: string; readonly color: number } {
  const kind = monsterOf(look) ? look : 'troll';
  const { model = 'giant', color = 0x8a8a8a } = monsterOf(kind) ?? {};
  return { kind, model, color };
}

export class UnitLooks {
  readonly solid: Material = sharedSolidMaterial();
  readonly flash = lit({ emissive: 0xffffff, emissiveIntensity: 0.45 });
  /**
   * 0.4 is only the start: `setRage` moves it between 0.3 and 0.55, for all who wear this material
   * at once.
   */
  readonly rage = lit({ emissive: 0xff2010, emissiveIntensity: 0.4 });
  readonly down = lit({ color: 0x8a8a8a, opacity: 0.85, transparent: true });
  private readonly revive = glowing(0x7ef08a, 0.95);
  private readonly reviveUnder = new MeshBasicMaterial({ opacity: 0.3, transparent: true, depthWrite: false });
  private readonly eliteGlow = glowing(0xffc040, 0.6);
  private readonly trail = trailMaterial();
  private readonly shapes = new Map<string, BufferGeometry>();
  private readonly rings: Material[] = [];
  private readonly trails: WeaponTrail[] = [];

  constructor(private readonly palette: HeroPalette | undefined) {}

  /** Shapes built so far. */
  get built(): number {
    // The views compare this with its value at the start of a frame and let nobody new in once it
    // has grown.
    return this.shapes.size;
  }

  /**
   * `build` runs only for a new key, so the key must name everything that the shape depends on and
   * that can differ within one instance.
   */
  private shape(key: string, build: () => BufferGeometry): BufferGeometry {
    let geometry = this.shapes.get(key);
    if (!geometry) {
      geometry = build();
      this.shapes.set(key, geometry);
    }
    return geometry;
  }

  /**
   * The key holds the weapon, not the class, so classes with the same weapon share it. `welcome`
   * calls this alone, to have the weapon built a slice before the body.
   */
  weapon(look: string): BufferGeometry {
    const { weapon } = classOf(look);
    return this.shape(`weapon:${weapon}`, () => weaponGeometry(weapon));
  }

  hero(guard: boolean, look: string, female: boolean, skin: string | undefined): HeroFigure {
    const cls = classOf(look);
    const { id, color, body } = cls;
    const worn = this.palette ? paletteColor(color, this.palette) : color;
    const trail = new WeaponTrail(this.trail);
    this.trails.push(trail);
    // The body's key leaves out the palette, which is fixed for this instance. An id `a`, female,
    // with the skin `b` gives `a:f#b`.
    const figure = makeHeroFigure(guard ? 3 : 0, cls, {
      body: this.shape(`${id}${female ? ':f' : ''}${skin ? `#${skin}` : ''}`, () =>
        buildHeroGeometry(id, worn, body, female, skin),
      ),
      weapon: this.weapon(look),
      solid: this.solid,
      ring: this.shape('ring', selectionRing),
      ringColour: guard ? GUARD_RING : color,
      reviveBase: this.shape('revive', reviveBase),
      reviveMaterial: this.revive,
      reviveBaseMaterial: this.reviveUnder,
      trail,
    });
    // Counts on a single material on each object under the ring, the ring itself included.
    figure.ring.traverse((ring) => {
      this.rings.push((ring as typeof figure.ring).material);
    });
    return figure;
  }

  /** Has the body of a titan built beside the page. */
  async raise(look: string): Promise<void> {
    const { kind, model, color } = bodyOf(look);
    const body = await raiseBody(kind, model, color);
    // Must be the same key that `foe` asks for. If a body is already there, that one stays.
    this.shape(`foe:${kind}`, () => body);
  }

  foe(boss: boolean, look: string): FoeFigure {
    const { kind, model, color } = bodyOf(look);
    return makeFoeFigure(boss, kind, {
      geometry: this.shape(`foe:${kind}`, () => monsterGeometry(kind, model, color)),
      solid: this.solid,
      ring: this.shape('elite', () => new RingGeometry(0.9, 1.12, 32).rotateX(-Math.PI / 2)),
      ringMaterial: this.eliteGlow,
    });
  }

  dispose(): void {
    for (const geometry of this.shapes.values()) geometry.dispose();
    for (const trail of this.trails) trail.dispose();
    // `solid` is left out: it is one material for the whole module, and the next view uses it
    // again. `trail` is the material that the trails above had in common.
    const { flash, rage, down, revive, reviveUnder, eliteGlow, trail, rings } = this;
    for (const material of [flash, rage, down, revive, reviveUnder, eliteGlow, trail, ...rings]) material.dispose();
  }
}
