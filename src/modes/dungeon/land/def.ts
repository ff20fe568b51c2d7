/**
 * A dungeon scene as data: ground, water, scenery, weather and camps. Building a scene never changes it.
 * Positions are metres from the map's middle, angles radians, colours 0xRRGGBB, times seconds.
 */

export type MapPoint = readonly [x: number, z: number];
export type Range = readonly [lo: number, hi: number];

export type AtmosphereName = 'gunduz' | 'gunBatimi' | 'gece';

interface MoteLook {
  readonly color: number;
  readonly power: number;
  readonly size: number;
  /** From steady (0) to fully blinking (1). */
  readonly blink: number;
}

export interface Atmosphere {
  readonly fog: number;
  readonly fogNear: number;
  readonly fogFar: number;
  readonly sky: number;
  readonly earth: number;
  readonly ambient: number;
  readonly sun: number;
  readonly sunPower: number;
  readonly sunDir: readonly [x: number, y: number, z: number];
  /** How strongly things shine by themselves. */
  readonly glow: number;
  readonly cloud: number;
  readonly blob: number;
  /** Glows on the ground under lamps, and the lamps themselves. */
  readonly pools: number;
  readonly lamps: number;
  readonly motes: MoteLook;
}

interface AtmosphereChange extends Partial<Omit<Atmosphere, 'motes'>> {
  readonly motes?: Partial<MoteLook>;
}

export type WeatherKind = 'kar' | 'tipi' | 'kul' | 'yagmur' | 'ciseleme' | 'toz';

export interface LiquidColors {
  readonly shallow?: number;
  readonly deep?: number;
  readonly foam?: number;
}

export type GroundTheme = 'kul' | 'kar' | 'magara' | 'yagmurOrmani';
export type GroundStyle = 'cim' | 'kul' | 'kar';

export type GroundColor =
  | 'grassA'
  | 'grassB'
  | 'grassC'
  | 'grassDry'
  | 'dirtA'
  | 'dirtB'
  | 'stoneA'
  | 'stoneB'
  | 'mortar'
  | 'sand'
  | 'bed'
  | 'edge';

/** A disc of radius `r`, or with `size` a rectangle with rounded corners. */
export interface PlazaDef {
  readonly at: MapPoint;
  readonly r?: number;
  readonly size?: readonly [width: number, depth: number];
  readonly rot?: number;
  readonly round?: number;
}

export type ZoneStyle = 'toprak' | 'buz' | 'lavTasi' | 'kaya';

/** A painted patch that fades out over its last `soft` metres. */
export interface ZoneDef {
  readonly at: MapPoint;
  readonly r?: number;
  readonly soft?: number;
  readonly color?: number;
  readonly strength?: number;
  readonly style?: ZoneStyle;
  readonly stretch?: readonly [x: number, z: number];
}

export interface RampDef {
  readonly x?: number;
  readonly width?: number;
  readonly run?: number;
}

/** A line across the map; the ground behind it, toward -z, lies higher. */
export interface StepDef {
  readonly z?: number;
  readonly points?: readonly MapPoint[];
  readonly rise?: number;
  readonly ramps?: readonly RampDef[];
}

export interface GroundDef {
  readonly theme?: GroundTheme;
  readonly style?: GroundStyle;
  readonly colors?: Readonly<Partial<Record<GroundColor, number>>>;
  readonly paths?: readonly { readonly points: readonly MapPoint[]; readonly width?: number }[];
  /** The first 8 count, as with zones. */
  readonly plazas?: readonly PlazaDef[];
  readonly zones?: readonly ZoneDef[];
  readonly tiers?: { readonly rise?: number; readonly edge?: number; readonly steps: readonly StepDef[] };
}

export interface StreamDef {
  readonly type: 'dere';
  readonly points: readonly MapPoint[];
  readonly width?: number;
  /** A dry bed until a surge runs down it; the first 4 can. */
  readonly surge?: boolean;
  readonly id?: string;
}

interface PondDef {
  readonly type: 'golet';
  readonly at: MapPoint;
  readonly r?: number;
  readonly wobble?: number;
  readonly stretch?: readonly [x: number, z: number];
}

export interface FallDef {
  readonly at: MapPoint;
  readonly width?: number;
  readonly height?: number;
  /** How far behind `at` its top runs, and how far before it the water lands. */
  readonly back?: number;
  readonly out?: number;
  readonly y?: number;
  readonly rot?: number;
  readonly kind?: 'su' | 'lav' | 'buz';
  readonly colors?: LiquidColors;
  readonly foot?: boolean;
  readonly mist?: boolean;
}

/** What it leaves out is drawn by chance or follows the ground. */
export interface ObjectPlacement {
  readonly type: string;
  readonly at: MapPoint;
  readonly rot?: number;
  readonly scale?: number;
  readonly variant?: number;
  readonly tint?: number;
  readonly y?: number;
  /** Stands on this terrace. */
  readonly level?: number;
  readonly stretch?: number;
}

/** Pieces laid edge to edge; a gap opens where a path crosses, unless `gate` is false. */
export interface LineDef {
  readonly type: string;
  readonly points: readonly MapPoint[];
  readonly close?: boolean;
  readonly gate?: boolean;
  readonly level?: number;
  readonly tint?: number;
  readonly variants?: readonly number[];
}

export type ScatterArea =
  | 'all'
  | 'border'
  | { readonly rect: readonly [x0: number, z0: number, x1: number, z1: number] }
  | { readonly circle: readonly [x: number, z: number, r: number] }
  | { readonly ring: readonly [x: number, z: number, r0: number, r1: number] };

export type GroundFeature = 'water' | 'path' | 'plaza';

export interface ScatterRule {
  /** One is drawn for each item; a repeated name weighs more. */
  readonly types?: readonly string[];
  readonly type?: string;
  readonly count: number;
  readonly area?: ScatterArea;
  /** False: also where the map keeps clear. */
  readonly clear?: boolean;
  readonly cluster?: readonly [most: number, r: number];
  readonly minDist?: number;
  /** Distances from an edge: negative is inside. */
  readonly near?: Readonly<Partial<Record<GroundFeature, Range>>>;
  readonly avoid?: Readonly<Partial<Record<GroundFeature, number>>>;
  /** Grows in patches: the share of the map that stays free of it. */
  readonly patch?: number;
  readonly patchScale?: number;
  readonly gap?: number;
  readonly scale?: Range;
  readonly tint?: number;
}

/** Creatures that live on the land, whoever comes. A run has rooms of its own, in the dungeon's table. */
export interface CampDef {
  readonly type: string;
  readonly at: MapPoint;
  readonly count: number;
  readonly radius: number;
  readonly name?: string;
  /** Where the path to it ends. */
  readonly entry?: MapPoint;
  readonly facing?: number;
  /** Points of its round; one that isn't closed is walked there and back. */
  readonly patrol?: readonly MapPoint[];
  readonly patrolMode?: 'gitgel';
  readonly patrolWait?: number;
  readonly giant?: boolean;
  readonly aggro?: number;
}

export interface LaneDef {
  readonly from: MapPoint;
  readonly to: MapPoint;
  readonly width: number;
}

/** Further numbers replace those of its type. */
export interface MapEventDef {
  readonly type: string;
  readonly id?: string;
  /** Pause between two runs; without it, it only runs when it is called. */
  readonly every?: Range;
  readonly first?: number;
  /** Scenery whose named places it may come from. */
  readonly from?: readonly string[];
  readonly channels?: readonly string[];
  readonly lanes?: readonly LaneDef[];
  readonly at?: MapPoint;
  readonly count?: number;
  readonly radius?: number;
  readonly damage?: number;
  readonly [more: string]: unknown;
}

export interface MapDefinition {
  readonly name?: string;
  /** The part that can be walked on, 60 × 60 m if nothing is said. */
  readonly size?: readonly [width: number, depth: number];
  readonly seed?: number;
  /** Ground around that part. */
  readonly margin?: number;
  readonly atmosphere?: AtmosphereName;
  readonly atmospheres?: Readonly<Partial<Record<AtmosphereName, AtmosphereChange>>>;
  readonly liquid?: 'su' | 'lav';
  readonly weather?: { readonly kind: WeatherKind; readonly amount?: number };
  readonly waterColors?: LiquidColors & { readonly glow?: number };
  readonly ground?: GroundDef;
  readonly water?: readonly (StreamDef | PondDef)[];
  readonly falls?: readonly FallDef[];
  readonly objects?: readonly ObjectPlacement[];
  readonly lines?: readonly LineDef[];
  /** Circles that scattered things keep out of. */
  readonly clear?: readonly (readonly [x: number, z: number, r: number])[];
  readonly scatter?: readonly ScatterRule[];
  readonly events?: readonly MapEventDef[];

  // Ready for whoever lets heroes live on a land between two runs

  /** Where they arrive. */
  readonly spawns?: readonly MapPoint[];
  readonly camps?: readonly CampDef[];
  /** Where the fallen come back. */
  readonly respawns?: readonly MapPoint[];
  readonly labels?: readonly { readonly text: string; readonly at: MapPoint }[];
  /** The landmark to look out from. */
  readonly vista?: { readonly anchor: string };
}
