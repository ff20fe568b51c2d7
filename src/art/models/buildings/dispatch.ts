/*
 * Looks up a building's builder by kind, runs it and joins its parts into one geometry that the
 * caller owns. The work is a generator, so it can be spread over several steps, while a second
 * entry takes the same arguments and returns the finished model. An unknown kind gives an empty
 * but complete mesh instead of an error. For kinds listed in BUILDING_VARIANTS a crystal wish is
 * applied after joining, because the tint and the place of the crystals depend on the bounds of
 * the whole model.
 */
import { type BufferAttribute, BufferGeometry, Color, Float32BufferAttribute } from 'three';
import type { BuildingId } from '../../../core/tables/buildings';
import { isBuilding } from '../../../core/tables/buildings';
import { BUILDING_VARIANTS } from '../../../core/tables/tuning';
import { atOnce } from '../../../settings/slices';
import { DETAIL_MAT } from '../detail';
import { joinParts, type Point3 } from '../kit';
import { academyGeometry } from './academy';
import { alchemistGeometry } from './alchemist';
import { anvilGeometry } from './anvil';
import { arenaGeometry } from './arena';
import { armorerGeometry, armorerRoofPoint } from './armorer';
import { ballistaGeometry } from './ballista';
import { bankGeometry, bankRoofPoint } from './bank';
import { bastionGeometry } from './bastion';
import { beaconGeometry } from './beacon';
import { blacksmithGeometry, blacksmithRoofPoint } from './blacksmith';
import { casinoGeometry } from './casino';
import { townhallGeometry } from './castle';
import { type CastleLook, DEFAULT_CASTLE_LOOK } from './castlelook';
import { catapultGeometry } from './catapult';
import { chapelGeometry } from './chapel';
import { commonsGeometry } from './commons';
import { epicGeometry } from './epic';
import { flameTowerGeometry } from './flametower';
import { frostTowerGeometry } from './frosttower';
import { guildGeometry, guildRoofPoint } from './guild';
import { guildColor } from './guildcolors';
import { gymGeometry } from './gym';
import { hearthGeometry } from './hearth';
import { homeGeometry } from './home';
import { houseGeometry, houseRoofPoint } from './house';
import { innGeometry, innRoofPoint } from './inn';
import { coneAt, drumAt } from './kit/forms';
import { lodgeGeometry } from './lodge';
import { lookoutGeometry } from './lookout';
import { marketGeometry, marketRoofPoint } from './market';
import { mechworksGeometry } from './mechworks';
import { mercGeometry } from './merc';
import { miningGeometry } from './mining';
import { missileTowerLit } from './missile';
import { monumentGeometry } from './monument';
import { motelGeometry } from './motel';
import { researchGeometry } from './research';
import { schoolGeometry } from './school';
import { spacetechGeometry } from './spacetech';
import { tavernGeometry, tavernRoofPoint } from './tavern';
import { templeGeometry, templeRoofPoint } from './temple';
import { towerGeometry, towerRoofPoint } from './tower';
import { trackGeometry } from './track';
import { raiseWarhall } from './warhall';
import { warpGeometry } from './warp';
import { workshopGeometry } from './workshop';

/** Every building's model, by kind and level: the one door for all who draw a building. */

interface Wish {
  /** A guild's discipline, a home's number. */
  readonly variant: string | undefined;
  /**
   * The alchemist's builder reads this itself; for the others it matters only in the overlay after
   * joining.
   */
  readonly crystal: boolean;
  /**
   * Read by the town hall alone.
   */
  readonly look: CastleLook;
}

interface Builder {
  /**
   * Either all parts at once or a generator that pauses between steps and returns the parts at its
   * end.
   */
  build(level: number, wish: Wish): BufferGeometry[] | Generator<void, BufferGeometry[]>;
  /** Where the crystal spire stands; on top of everything unless told. */
  roof?(level: number): Point3;
}

/**
 * The key type demands an entry for each building id, so a new id does not compile without a
 * builder. Builders are called with the level and the wish; some entries wrap their function to
 * pass on only what it takes. A home without a usable number as its variant falls back to 0.
 */
const BUILDERS: Readonly<Record<BuildingId, Builder>> = {
  academy: { build: academyGeometry },
  alchemist: { build: (level, { crystal }) => alchemistGeometry(level, crystal) },
  arena: { build: arenaGeometry },
  armorer: { build: armorerGeometry, roof: armorerRoofPoint },
  ballista: { build: ballistaGeometry },
  bank: { build: bankGeometry, roof: bankRoofPoint },
  blacksmith: { build: blacksmithGeometry, roof: blacksmithRoofPoint },
  catapult: { build: catapultGeometry },
  flametower: { build: flameTowerGeometry },
  frosttower: { build: frostTowerGeometry },
  guild: {
    // The default applies only when no variant is given; any other text goes to the guild as it
    // is.
    build: (level, { variant = 'melee' }) => guildGeometry(level, guildColor(variant), variant),
    roof: guildRoofPoint,
  },
  home: { build: (level, { variant }) => homeGeometry(level, Math.trunc(Number(variant)) || 0) },
  house: { build: houseGeometry, roof: houseRoofPoint },
  inn: { build: innGeometry, roof: innRoofPoint },
  missile: { build: missileTowerLit },
  monument: { build: monumentGeometry },
  market: { build: marketGeometry, roof: marketRoofPoint },
  tavern: { build: tavernGeometry, roof: tavernRoofPoint },
  temple: { build: templeGeometry, roof: templeRoofPoint },
  tower: { build: towerGeometry, roof: towerRoofPoint },
  townhall: { build: (level, { look }) => townhallGeometry(level, look) },
  workshop: { build: workshopGeometry },
  mining: { build: miningGeometry },
  spacetech: { build: spacetechGeometry },
  casino: { build: casinoGeometry },
  chapel: { build: chapelGeometry },
  hearth: { build: hearthGeometry },
  lodge: { build: lodgeGeometry },
  lookout: { build: lookoutGeometry },
  merc: { build: mercGeometry },
  motel: { build: motelGeometry },
  track: { build: trackGeometry },
  epic: { build: epicGeometry },
  school: { build: schoolGeometry },
  gym: { build: gymGeometry },
  warhall: { build: raiseWarhall },
  bastion: { build: bastionGeometry },
  beacon: { build: beaconGeometry },
  research: { build: (level) => researchGeometry(level) },
  commons: { build: commonsGeometry },
  warp: { build: warpGeometry },
  anvil: { build: anvilGeometry },
  mechworks: { build: (level) => mechworksGeometry(level) },
};

/** Builds it step by step; the caller owns the geometry. */
export function* raiseBuilding(
  kind: string,
  level: number,
  variant?: string,
  crystal = false,
  look: CastleLook = DEFAULT_CASTLE_LOOK,
): Generator<void, BufferGeometry> {
  // Raises a level of 0 or less to 1, for the builder and the roof point alike; there is no upper
  // limit here.
  const grown = Math.max(1, level);
  if (!isBuilding(kind)) return emptyMesh();
  const builder: Builder = BUILDERS[kind];
  const built = builder.build(grown, { variant, crystal, look });
  // `yield*` passes the builder's pauses on to whoever runs this generator, and its value is the
  // list the builder returns.
  const parts = Array.isArray(built) ? built : yield* built;
  // One more pause, so that joining need not fall into the same step as the last of the building.
  yield;
  const model = joinParts(parts);
  // Without a roof point the overlay finds a place for the spire by itself.
  return crystal && Object.hasOwn(BUILDING_VARIANTS, kind) ? crystalOverlay(model, builder.roof?.(grown)) : model;
}

/**
 * Takes its parameters from raiseBuilding, so the two entries cannot drift apart.
 */
export const buildBuildingMesh = (...wish: Parameters<typeof raiseBuilding>): BufferGeometry =>
  atOnce(raiseBuilding(...wish));

/** No vertices, but all attributes, so that it can be drawn and merged like any other. */
function emptyMesh(): BufferGeometry {
  // The sizes are the numbers per vertex: three for place, normal and colour, one for the
  // material.
  const mesh = new BufferGeometry();
  for (const [name, size] of [['position', 3], ['normal', 3], ['color', 3], ['mat', 1]] as const) // biome-ignore format: in a row
    mesh.setAttribute(name, new Float32BufferAttribute([], size));
  return mesh;
}

const TINT = new Color(0x6a7cff);
/**
 * Vertices with one of these materials count as roof at any height.
 */
const ROOFING: readonly number[] = [DETAIL_MAT.TILE, DETAIL_MAT.SLATE, DETAIL_MAT.THATCH];
/** How much of it a whole roof takes on: more toward its ridge would run over it in streaks. */
const ROOF_TINT = 0.45;

/** Colours roofs and the upper part toward blue, crowns the roof with a crystal and sets two pylons before the house. */
export function crystalOverlay(geometry: BufferGeometry, point?: Point3): BufferGeometry {
  // Recolours the geometry it is given and returns a new one with the crystals joined on, so pass
  // a model that nobody else is using. One without vertices comes back as it is.
  geometry.computeBoundingBox();
  const box = geometry.boundingBox;
  if (!box || box.isEmpty()) return geometry;
  const { min, max } = box;
  const top = max.y;
  const places = geometry.getAttribute('position');
  const colors = geometry.getAttribute('color') as BufferAttribute;
  const materials = geometry.getAttribute('mat');
  const color = new Color();
  for (let i = 0; i < places.count; i++) {
    const roof = ROOFING.includes(materials.getX(i));
    // 0 at 55 percent of the height and 1 at the top. For a top of 4, a wall vertex at 2.2 keeps
    // its colour, one at 3.1 is tinted by 0.45 and one at 4 by 0.6.
    const above = (places.getY(i) - 0.55 * top) / (0.45 * top);
    if (!roof && above <= 0) continue;
    color.fromBufferAttribute(colors, i).lerp(TINT, roof ? ROOF_TINT : Math.min(0.6, 0.3 + 0.3 * above));
    colors.setXYZ(i, color.r, color.g, color.b);
  }
  const [cx, cz] = [(min.x + max.x) / 2, (min.z + max.z) / 2];
  // On a given point the large crystal stands with its base exactly there. Otherwise it goes over
  // the middle of the bounds, sunk 0.05 below the highest point so that it does not hover.
  const spire = point
    ? [
        coneAt(0.32, 1.1, 5, 0x9fe8ff, point[0], point[1] + 0.55, point[2]),
        coneAt(0.18, 0.6, 5, 0xd0b0ff, point[0], point[1] + 0.3, point[2] + 0.28, { rx: 0.4 }),
      ]
    : [
        coneAt(0.32, 1.1, 5, 0x9fe8ff, cx, top + 0.5, cz),
        coneAt(0.18, 0.6, 5, 0xd0b0ff, cx + 0.3, top + 0.25, cz + 0.2, { rz: -0.4 }),
      ];
  // The pylons stand 0.35 before the front, near both ends, but limits hold them on the plot: a
  // front at 2 puts them at 2.35, one at 3 at 2.6, and z stays within 2.4 of the middle.
  const x = Math.min(2.6, max.x + 0.35);
  const pylons = [Math.max(-2.4, min.z + 0.1), Math.min(2.4, max.z - 0.1)].flatMap((z) => [
    drumAt(0.18, 0.24, 0.3, 6, 0x4a4a6a, x, 0.15, z),
    coneAt(0.16, 1, 5, 0x7ad8ff, x, 0.8, z),
  ]);
  // The building goes first, so its vertices keep their place at the start of the joined geometry.
  return joinParts([geometry, ...spire, ...pylons]);
}
