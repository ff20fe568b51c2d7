import type { BufferGeometry } from 'three';
import { monsterModel } from '../monsters';
import { heightRange } from '../vertexkit';
import { glyptodonModel, sabretoothModel, woollyrhinoModel } from './ancientbeasts';
import { recolorLights } from './bosskit';
import { crystalcolossusModel } from './crystalcolossus';
import { demonModel } from './demon';
import { worldbossModel } from './dragon';
import { elderwyrmModel } from './elderwyrm';
import { broodmotherModel } from './firebird';
import { wbFrostModel } from './frostgiant';
import { frostqueenModel } from './frostqueen';
import { AMBER, PALE_GOLD } from './furkit';
import { giantkingModel } from './giantking';
import { gluttonModel } from './glutton';
import { golemModel } from './golem';
import { leviathanModel } from './leviathan';
import { lichModel } from './lich';
import { queenModel } from './queen';
import { wbReaperModel } from './reaper';
import { starstagModel } from './starstag';
import { ageelderModel, agemammothModel, mastodonModel } from './trunkbeasts';
import { voidlordModel } from './voidlord';

/** Which kinds of monster have a great body of their own; the module loads after the city. */

type Builder = (color: number) => BufferGeometry;

/** Bosses of the New Realm. */
const REALM_BOSS_BUILDERS = {
  leviathan: leviathanModel,
  crystalcolossus: crystalcolossusModel,
  starstag: starstagModel,
  elderwyrm: elderwyrmModel,
  frostqueen: frostqueenModel,
  voidlord: voidlordModel,
} satisfies Record<string, Builder>;

/** Bosses of the land around the home city. */
const OLD_BOSS_BUILDERS = {
  glutton: gluttonModel,
  queen: queenModel,
  golem: golemModel,
  demon: demonModel,
  broodmother: broodmotherModel,
  lich: lichModel,
  giantking: giantkingModel,
} satisfies Record<string, Builder>;

const GLOW: readonly (readonly [from: number, to: number])[] = [
  [AMBER, 0x8fd8ff],
  [PALE_GOLD, 0xe4f6ff],
];

/** The same beast with the sky in its eyes. */
const sky =
  (build: Builder): Builder =>
  (color) =>
    recolorLights(build(color), GLOW);

/** Beasts of the Timeless Lands, and their kin on the Great Sky Isle. */
const ANCIENT_BUILDERS = {
  agemammoth: agemammothModel,
  mastodon: mastodonModel,
  woollyrhino: woollyrhinoModel,
  sabretooth: sabretoothModel,
  glyptodon: glyptodonModel,
  ageelder: ageelderModel,
  skymammoth: sky(agemammothModel),
  skymastodon: sky(mastodonModel),
  skyrhino: sky(woollyrhinoModel),
  skysabre: sky(sabretoothModel),
  skyglypto: sky(glyptodonModel),
  skyelder: sky(ageelderModel),
} satisfies Record<string, Builder>;

/** Bosses that march on the city. */
const WORLD_BOSS_BUILDERS = {
  worldboss: worldbossModel,
  wb_frost: wbFrostModel,
  wb_reaper: wbReaperModel,
  wb_lich: lichModel,
} satisfies Record<string, Builder>;

export const REALM_BOSS_TYPES: readonly string[] = Object.keys(REALM_BOSS_BUILDERS);
export const OLD_BOSS_TYPES: readonly string[] = Object.keys(OLD_BOSS_BUILDERS);
export const ANCIENT_TYPES: readonly string[] = Object.keys(ANCIENT_BUILDERS);
export const WB_BOSS_TYPES: readonly string[] = Object.keys(WORLD_BOSS_BUILDERS);

const BUILDERS = new Map<string, Builder>(
  Object.entries({ ...REALM_BOSS_BUILDERS, ...OLD_BOSS_BUILDERS, ...ANCIENT_BUILDERS, ...WORLD_BOSS_BUILDERS }),
);

/** Height of each body that was built. */
const tops = new Map<string, number>();
const LOWEST_TOP = 2.6;
const ROOM = 0.15;

export const hasBossModel = (type: string): boolean => BUILDERS.has(type);

/** Monsters that share a key share a geometry. */
export const monsterKey = (type: string, model: string, color: number): string =>
  hasBossModel(type) ? type : `${model}:${color}`;

export function monsterGeometry(type: string, model: string, color: number): BufferGeometry {
  const build = BUILDERS.get(type);
  if (!build) return monsterModel(model, color);
  const geometry = build(color);
  geometry.computeBoundingBox();
  return measureBody(type, geometry);
}

/** The box has room for raised wings; the name hangs above the resting body. */
export function measureBody(type: string, body: BufferGeometry): BufferGeometry {
  tops.set(type, heightRange(body)[1]);
  return body;
}

/** Where a boss's name and health hang. */
export const topAt = (type: string): number => Math.max(LOWEST_TOP, (tops.get(type) ?? 0) + ROOM);
