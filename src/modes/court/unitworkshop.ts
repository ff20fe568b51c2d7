/*
 * Builds and keeps the geometries and materials that the court's figures share. Materials and
 * small common shapes are made with the workshop; bodies, weapons and engine parts are built at
 * the first request and kept in one map by `once`. As several figures may hold the same object,
 * none of them may free it: `dispose` does that for all together.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  type Material,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type MeshLambertMaterialParameters,
  OctahedronGeometry,
} from 'three';
import { heroUnit } from '../../art/combat/settings';
import { withDetail } from '../../art/models/detail';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { weaponGeometry } from '../../art/models/heroes/weapons';
import { coloredMesh, joinParts, spherePrim } from '../../art/models/kit';
import { paletteColor } from '../../city/heroes/herogeo';
import type { HeroClass } from '../../core/tables/classes';
import type { HeroPalette } from '../../core/tables/cosmetics';
import type { CourtUnit } from '../../game/court/siege/types';
import type { RigGeometries } from './engines/rig';
import { HERO_H, mechHarness } from './figure';

/** What the figures of a court are made of: bodies, weapons and materials, each built once. */

/** An effect's unit is this share of a hero's height. */
const UNITS_TALL = 1.3;
const SOLDIER = 0x8a6a4a;

/**
 * `look` is spread last, so it can override the vertex colours as well as add to them.
 */
const lit = (look: MeshLambertMaterialParameters): MeshLambertMaterial =>
  withDetail(new MeshLambertMaterial({ vertexColors: true, ...look }), 3);

/** Three stars around a stunned head. */
const starRing = (): BufferGeometry =>
  joinParts(
    [0, 2.09, 4.18].map((a) =>
      coloredMesh(new OctahedronGeometry(0.075), 0xffffff, { x: 0.28 * Math.cos(a), z: 0.28 * Math.sin(a) }),
    ),
  );

export class UnitWorkshop {
  /** By how much every hero model is scaled: a warrior then stands 1.25 high. */
  readonly unit = HERO_H / Math.max(0.5, heroUnit() * UNITS_TALL);
  /**
   * Writes no depth, so a see-through body doesn't hide what is drawn behind it later.
   */
  readonly ghost = lit({ transparent: true, opacity: 0.45, depthWrite: false });
  readonly flash = lit({ emissive: 0xffffff, emissiveIntensity: 0.55 });
  readonly rage = lit({ emissive: 0xff2a10, emissiveIntensity: 0.35 });
  readonly frost = lit({ emissive: 0x3aa0ff, emissiveIntensity: 0.3 });
  readonly grey = lit({ color: 0x9a9a9a });
  readonly bubbleMat = new MeshBasicMaterial({
    color: 0x9fe0ff,
    transparent: true,
    opacity: 0.2,
    depthWrite: false,
    blending: AdditiveBlending,
  });
  readonly starMat = new MeshBasicMaterial({ color: 0xffe25a });
  readonly bubble = spherePrim(1, 18, 12);
  readonly stars = starRing();
  readonly harness = mechHarness();
  shadows = false;
  /**
   * One map holds all kinds, so keys of weapons and engine parts carry a prefix that keeps them
   * apart from bodies.
   */
  private readonly geo = new Map<string, BufferGeometry>();

  constructor(
    readonly mat: Material,
    private readonly palette: HeroPalette | undefined,
  ) {}

  /**
   * Runs `build` just for a key that isn't known yet. A later call with the same key gets the
   * first result, so the key must name everything that shapes the geometry.
   */
  private once(key: string, build: () => BufferGeometry): BufferGeometry {
    const known = this.geo.get(key) ?? build();
    this.geo.set(key, known);
    return known;
  }

  /**
   * An arrow function, so it can be handed on by itself and still reach this workshop's map.
   */
  readonly engineGeo: RigGeometries = (key, build) => this.once(`engine:${key}`, build);

  weaponGeo(weapon: string): BufferGeometry {
    return this.once(`weapon:${weapon}`, () => weaponGeometry(weapon));
  }

  bodyGeo({ npc, spec }: CourtUnit, cls: HeroClass | undefined, fem: boolean): BufferGeometry {
    // Units with `npc` share a single body, whatever their class, sex or skin.
    if (npc) return this.once('npc', () => buildHeroGeometry('warrior', SOLDIER));
    // A unit without a class gets a warrior's body.
    const { id = 'warrior', color = 0xffffff, body } = cls ?? {};
    // Nobody wears another class's skin.
    const skin = spec.skin?.startsWith(`${id}.`) ? spec.skin : undefined;
    // A female warrior with skin `warrior.x` has the key `warrior:f#warrior.x`. The palette isn't
    // in the key because it is fixed for the life of the workshop; another palette needs another
    // workshop.
    const key = `${id}${fem ? ':f' : ''}${skin ? `#${skin}` : ''}`;
    return this.once(key, () => buildHeroGeometry(id, paletteColor(color, this.palette ?? {}), body, fem, skin));
  }

  dispose(): void {
    const { ghost, flash, rage, frost, grey, bubbleMat, starMat, bubble, stars, harness } = this;
    // `mat` is missing from this list because it came from outside and isn't the workshop's to
    // free.
    for (const one of [ghost, flash, rage, frost, grey, bubbleMat, starMat, bubble, stars, harness]) one.dispose();
    for (const geometry of this.geo.values()) geometry.dispose();
    // Emptied so that a later request can't be answered with a freed geometry.
    this.geo.clear();
  }
}
