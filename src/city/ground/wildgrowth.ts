import {
  AdditiveBlending,
  type BufferGeometry,
  type InstancedMesh,
  type Material,
  MeshLambertMaterial,
  PlaneGeometry,
  SubtractiveBlending,
  type Vector3,
} from 'three';
import { inLand, withGroundDetail } from '../../art/models/detail';
import { LandLook } from '../../art/models/landlook';
import { WORLD_BOSS_SPOT } from '../../core/map/layout';
import { zoneCentre, zoneOutline } from '../../core/map/zonegeo';
import { getLowGfx } from '../../settings/gfx';
import { inSlices } from '../../settings/slices';
import type { CityView } from '../city';
import { voidVeil } from '../gates/voidveil';
import { prepare } from '../hang';
import type { DecoItem } from '../types';
import { addDeco, decoMesh } from './deco';
import { type Planting, plantLand, plantPond } from './planting';
import { openToHeroes } from './sight';
import { type Pond, type Site, spotAt, wildLands, wildPonds, wildSites } from './wildlands';
import { BUSH_DIST, GRASS_DIST, HOME_CLEFTS, HOME_CRACKS, seenUpTo } from './wildplan';
import {
  cityForm,
  driftGeometry,
  fadingGeometry,
  joinForms,
  type Piece,
  paleForm,
  patchGeometry,
  softPatchGeometry,
} from './wildshapes';

/** Dresses the land outside the walls once the city stands: a little in each frame. */

type Catalogue = typeof import('../../art/models/objects/registry');

/** Corners of new shapes that a frame may take in; no shape of a place has more. */
const FRAME_CORNERS = 24_000;
/** Each form of a plant is a draw of its own. */
const FORMS = 2;
const COLD = 0x58e8e0;

/** Shapes that have grown already, by id and variant. */
class Nursery {
  private readonly forms = new Map<string, BufferGeometry>();

  constructor(private readonly catalogue: Catalogue) {}

  variants(id: string): number {
    return this.catalogue.objectType(id).variants;
  }

  /** In its own colours, or pale for a tint. */
  *form(id: string, variant: number, pale: boolean): Generator<void, BufferGeometry> {
    const key = `${id}/${variant % this.variants(id)}${pale ? ' pale' : ''}`;
    const known = this.forms.get(key);
    if (known) return known;
    const form = pale
      ? paleForm(yield* this.form(id, variant, false))
      : cityForm(yield* this.catalogue.buildObject(id, variant));
    this.forms.set(key, form);
    return form;
  }

  /** All things of a place in as few shapes as may be, around its middle. */
  *place({ place, cos, sin }: Site): Generator<void, BufferGeometry[]> {
    const groups: Piece[][] = [];
    let room = 0;
    for (const [id, variant, along, across, turn, size, tint] of place.things) {
      const stand = { x: along * cos - across * sin, z: along * sin + across * cos, size, tint };
      const form = yield* this.form(id, variant, tint !== undefined);
      const corners = form.getAttribute('position').count;
      if (corners > room) {
        groups.push([]);
        room = FRAME_CORNERS;
      }
      room -= corners;
      groups.at(-1)?.push([form, { ...stand, turn: turn - Math.atan2(sin, cos) }]);
      yield;
    }
    const shapes: BufferGeometry[] = [];
    for (const group of groups) {
      shapes.push(joinForms(group));
      yield;
    }
    return shapes;
  }
}

/** Hands a finished mesh to the scene, and waits for the next frame when this one has taken in enough. */
async function settle(view: CityView, mesh: InstancedMesh, upTo = Number.POSITIVE_INFINITY): Promise<void> {
  const { wilds } = view;
  const { patch } = mesh.geometry.userData;
  const look = [(mesh.material as Material).id, mesh.instanceColor !== null, patch !== undefined].join();
  if (!wilds.known.has(look)) await prepare(view, mesh);
  wilds.known.add(look);
  addDeco(view, mesh, true);
  wilds.meshes.push({ mesh, upTo, casts: mesh.castShadow });
  view.invalidate();
  wilds.fresh += mesh.geometry.getAttribute('position').count;
  if (wilds.fresh < FRAME_CORNERS) return;
  wilds.fresh = 0;
  await new Promise<void>((frame) => view.after(0, frame));
}

async function raisePlants(view: CityView, nursery: Nursery, { plants, drifts }: Planting): Promise<void> {
  for (const [id, items] of plants) {
    const forms = Math.min(FORMS, nursery.variants(id));
    const upTo = seenUpTo(id);
    for (const pale of [false, true]) {
      const tinted = items.filter(({ c }) => (c !== undefined) === pale);
      for (let v = 0; v < forms; v++) {
        const own = tinted.filter((_, i) => i % forms === v);
        if (!own.length) continue;
        const form = await inSlices(nursery.form(id, v, pale));
        // Whatever may hide a hero.
        if (upTo > BUSH_DIST) form.userData.patch = openToHeroes;
        // Bushes and whatever is lower throw no shadow that anybody would miss.
        await settle(view, decoMesh(view.lambert, form, own, upTo > BUSH_DIST), upTo);
      }
    }
  }
  const lie = ({ s }: DecoItem, scale: Vector3): void => {
    scale.set(s, 1, s);
  };
  if (drifts.length) await settle(view, decoMesh(view.lambert, driftGeometry(), drifts, false, lie), GRASS_DIST);
}

interface Patch extends DecoItem {
  readonly rz: number;
}

const FLAT = { transparent: true, depthWrite: false, polygonOffset: true, polygonOffsetUnits: -2 } as const;

/** Ragged patches flat on the ground, as one mesh. */
async function layPatches(
  view: CityView,
  patches: readonly Patch[],
  form: BufferGeometry,
  look: Material,
  order: number,
): Promise<void> {
  if (!patches.length) return;
  const mesh = decoMesh(look, form, patches, false, ({ s, rz }, scale) => scale.set(s, 1, rz));
  mesh.position.y = 0.016;
  mesh.renderOrder = order;
  await settle(view, mesh);
}

/** From the sand of the shore to the deep, each smaller than the one below it. */
const POND_RINGS = [[1.16, 0xd8c48a], [1.06, 0xa89a66], [1, 0x3f8fb0], [0.86, 0x2a74a0], [0.6, 0x1f5f8e]] as const; // biome-ignore format: rings

async function layGround(view: CityView, sites: readonly Site[], ponds: readonly Pond[]): Promise<void> {
  const earth = sites.flatMap(({ place: { floor, room }, x, z }) =>
    floor === undefined ? [] : [{ x, z, s: 1.04 * room, rz: 0.96 * room, r: room, c: floor }],
  );
  // Around the altar the grass is dry, and burnt where it begins.
  const [x, z] = WORLD_BOSS_SPOT;
  if (!view.realm)
    earth.push({ x, z, s: 17.5, rz: 16, r: 1, c: 0x8a7440 }, { x, z, s: 13.6, rz: 14.6, r: 2.6, c: 0x2e231c });
  const bare = new MeshLambertMaterial({ ...FLAT, opacity: 0.62, vertexColors: true });
  await layPatches(view, earth, softPatchGeometry(), inLand(withGroundDetail(bare), view.land), -3);
  const water = ponds.flatMap(({ x, z, rx, rz, turn }) =>
    POND_RINGS.map(([grow, c]) => ({ x, z, s: grow * rx, rz: grow * rz, r: turn, c })),
  );
  await layPatches(view, water, patchGeometry(), new MeshLambertMaterial({ ...FLAT, opacity: 0.96 }), -2);
}

/** Metres over which cracks grow dim toward the edge of their ground. */
const CRACKS_END = 14;

/**
 * Cracks in the earth of some hunting grounds: those that shine are light over what is painted there, the others take some away.
 * Isles have their own.
 */
async function openCracks(view: CityView): Promise<void> {
  if (view.isle || getLowGfx()) return;
  for (const zone of view.zones) {
    const clefts = HOME_CLEFTS[zone.id];
    const cracks = clefts ?? HOME_CRACKS[zone.id];
    if (cracks === undefined) continue;
    const land = new LandLook();
    land.wear({ cracks, reach: 1e6 });
    const adds = { color: 0x100800, blending: AdditiveBlending } as const;
    const takes = { color: 0, blending: SubtractiveBlending, premultipliedAlpha: true } as const;
    const light = { ...FLAT, ...(clefts ? takes : adds), vertexColors: true, fog: false } as const;
    const look = inLand(withGroundDetail(new MeshLambertMaterial(light)), land);
    const form = fadingGeometry(zoneCentre(zone), zoneOutline(zone, -CRACKS_END), zoneOutline(zone));
    const mesh = decoMesh(look, form, [{ x: 0, z: 0, s: 1, r: 0 }], false);
    mesh.position.y = 0.014;
    mesh.renderOrder = -4;
    await settle(view, mesh);
  }
}

/** Light on the ground around fires and around what glows cold; it wakes with the street lamps. */
async function lightPlaces(view: CityView, sites: readonly Site[]): Promise<void> {
  const warm = view.town.lampPool;
  if (!warm) return;
  const cold = warm.clone();
  cold.color.set(COLD);
  view.wilds.coldLight = cold;
  for (const look of [warm, cold]) {
    const spots = sites.flatMap((site) => {
      const [along, across, s, isCold = false] = site.place.light ?? [];
      if (along === undefined || across === undefined || s === undefined || isCold !== (look === cold)) return [];
      return [{ ...spotAt(site, along, across), s, r: 0 }];
    });
    if (!spots.length) continue;
    const mesh = decoMesh(look, new PlaneGeometry(1, 1).rotateX(-Math.PI / 2), spots, false);
    mesh.position.y = 0.05;
    mesh.renderOrder = 1;
    await settle(view, mesh);
  }
}

/** The void in the arch of a giant gate, for places that have one. */
async function openVoid(view: CityView, site: Site): Promise<void> {
  const gate = site.place.intoVoid && site.place.things.find(([id]) => id === 'devKapi');
  if (!gate) return;
  const [, , along, across, turn, size] = gate;
  const { x, z } = spotAt(site, along, across);
  const veil = voidVeil(() => view.time);
  veil.position.set(x, 0, z);
  veil.rotation.y = turn - Math.atan2(site.sin, site.cos);
  veil.scale.setScalar(size);
  await prepare(view, veil);
  view.scene.add(veil);
  view.invalidate();
}

/** Ends once all of it stands. */
export async function growWilds(view: CityView, catalogue: Catalogue): Promise<void> {
  const nursery = new Nursery(catalogue);
  const sites = wildSites(view);
  const ponds = wildPonds(view);
  const planting: Planting = { plants: new Map(), drifts: [] };
  for (const land of wildLands(view, sites, ponds)) await inSlices(plantLand(land, planting));
  for (const pond of ponds) plantPond(pond, planting);
  await openCracks(view);
  await layGround(view, sites, ponds);
  await raisePlants(view, nursery, planting);
  for (const site of sites) {
    for (const shape of await inSlices(nursery.place(site))) {
      await settle(view, decoMesh(view.lambert, shape, [{ x: site.x, z: site.z, s: 1, r: 0 }], true));
    }
    await openVoid(view, site);
  }
  await lightPlaces(view, sites);
}
