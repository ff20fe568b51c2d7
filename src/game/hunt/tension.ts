import { SHARED_GROWTH } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { line, pushLog } from '../../core/state/log';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';

/** The sky front and the grounds shared with other lords grow harder while heroes win there, and milder when they fail. */

type TensionKind = 'sky' | 'pve' | 'pvp';
type TensionChange = 'up' | 'down' | 'idle' | 'starve' | 'cap';

interface TensionTerms {
  /** Growth of health, strikes and reward with each level. */
  readonly step: number;
  readonly hit: number;
  readonly loot: number;
  /** Kills in a window that raise it, and those below which it falls. */
  readonly kills: number;
  readonly starve: number;
  /** Holds even while none of our heroes is there. */
  readonly wall: boolean;
}
const SKY_BONUS: TensionTerms = { step: 1.5, hit: 1, loot: 1.5, kills: 12, starve: 3, wall: false };
export const TENURE_BONUS: TensionTerms = { ...SHARED_GROWTH, loot: 1.25, kills: 60, starve: 40, wall: true };

/** Seconds over which kills and deaths are counted, and after which an empty sky front calms down by a level. */
const WINDOW = 600;
const IDLE_TIME = 1800;
/** Heroes who must fall within a window before the tension gives way at once. */
const DEATHS_TO_FALL = 3;

/** Limits that the lord can set; 0 keeps the tension off. */
export const SKY_CAP_STEPS = [0, 3, 6, 10] as const;
const CAP_DEFAULT = 10;

export const tensionKind = (zone: Zone): TensionKind | undefined => (zone.front?.sky ? 'sky' : zone.shared);
const termsOf = (zone: Zone): TensionTerms => (zone.front?.sky ? SKY_BONUS : TENURE_BONUS);

export const zoneTension = (city: City, zone: number): number => city.zones[zone]?.sk ?? 0;
export const tensionCap = (city: City, zone: number): number => city.zones[zone]?.skC ?? CAP_DEFAULT;
export const skyFrontZone = (city: City): number => cityZones(city).findIndex((zone) => zone.front?.sky);

function growth(city: City, zone: number, level: number, of: 'step' | 'hit' | 'loot'): number {
  const row = cityZones(city)[zone];
  return row && tensionKind(row) ? termsOf(row)[of] ** level : 1;
}
const tensionHpMul = (city: City, zone: number, level: number): number => growth(city, zone, level, 'step');
export const tensionHitMul = (city: City, zone: number, level: number): number => growth(city, zone, level, 'hit');
export const tensionRewardMul = (city: City, zone: number, level: number): number => growth(city, zone, level, 'loot');
export const tensionShownMul = (city: City, zone: number, level: number): number =>
  Math.round(tensionHpMul(city, zone, level) * 10) / 10;

/** Brings a monster from the tension it was made at to another one. */
function retune(city: City, monster: Monster, level: number): void {
  const { zone } = monster;
  const was = monster.sk ?? 0;
  const hp = tensionHpMul(city, zone, level) / tensionHpMul(city, zone, was);
  monster.maxHp *= hp;
  monster.hp *= hp;
  if (monster.zh !== undefined) monster.zh *= hp;
  if (monster.wx !== undefined) {
    monster.wx *= tensionRewardMul(city, zone, level) / tensionRewardMul(city, zone, was);
  }
  const hit = tensionHitMul(city, zone, level) / tensionHitMul(city, zone, was);
  if (hit !== 1) monster.rx = (monster.rx ?? 1) * hit;
  if (level > 0) monster.sk = level;
  else monster.sk = undefined;
}

/** Gives a new monster the tension of its zone. */
export function applyZoneTier(city: City, zone: number, monster: Monster): void {
  const level = zoneTension(city, zone);
  if (level > 0) retune(city, monster, level);
}

/** A fall weakens whoever is stronger than that at once; a rise is felt only by newcomers. */
export function setTension(city: City, index: number, level: number, reason: TensionChange): void {
  const state = city.zones[index];
  const zone = cityZones(city)[index];
  const was = zoneTension(city, index);
  if (!state || !zone || level === was) return;
  if (level > 0) state.sk = level;
  else delete state.sk;
  state.skW = 0;
  state.skK = 0;
  const rises = level > was;
  if (!rises) {
    for (const monster of city.monsters) {
      if (monster.zone === index && (monster.sk ?? 0) > level) retune(city, monster, level);
    }
  }
  const kind = tensionKind(zone);
  if (reason === 'cap' || !kind) return;
  const change = rises ? 'up' : reason;
  const news = { k: level, x: tensionShownMul(city, index, level) };
  const key = kind === 'sky' ? (`sim.log.sky.${change}` as const) : (`sim.log.ten.${kind}.${change}` as const);
  pushLog(city, line(key, news), rises ? 'boss' : 'info');
}

function anyHeroIn(city: City, zone: number): boolean {
  for (const hero of city.heroes) {
    if (hero.zone === zone && hero.state !== 'dead' && hero.state !== 'gone') return true;
  }
  return false;
}

export function tensionTick(city: City, index: number, dt: number): void {
  const state = city.zones[index];
  const zone = cityZones(city)[index];
  if (!state || !zone) return;
  const terms = termsOf(zone);
  const cap = tensionCap(city, index);
  const level = state.sk ?? 0;
  if (level > cap) {
    setTension(city, index, cap, 'cap');
    return;
  }
  if (!terms.wall && !anyHeroIn(city, index)) {
    state.skI = (state.skI ?? 0) + dt;
    if (state.skI < IDLE_TIME) return;
    state.skI = 0;
    if (level > 0) setTension(city, index, level - 1, 'idle');
    return;
  }
  if (state.skI !== undefined) delete state.skI;
  state.skW = (state.skW ?? 0) + dt;
  if (state.skW < WINDOW) return;
  closeWindow(city, index, terms, cap);
}

function closeWindow(city: City, index: number, terms: TensionTerms, cap: number): void {
  const state = city.zones[index];
  if (!state) return;
  const level = state.sk ?? 0;
  const kills = state.skK ?? 0;
  const deaths = state.skD?.filter((at) => at > city.time - WINDOW) ?? [];
  if (deaths.length) state.skD = deaths;
  else delete state.skD;
  state.skW = 0;
  state.skK = 0;
  if (kills >= terms.kills && deaths.length === 0 && level < cap) setTension(city, index, level + 1, 'up');
  else if (kills < terms.starve && level > 0) setTension(city, index, level - 1, 'starve');
}

/** Every kill there by our own heroes counts for the window. */
export function countTensionKill(city: City, index: number): void {
  const state = city.zones[index];
  const zone = cityZones(city)[index];
  if (state && zone && tensionKind(zone)) state.skK = (state.skK ?? 0) + 1;
}

/** A hero's death keeps the tension from rising, and too many of them bring it down at once. */
export function countTensionDeath(city: City, index: number): void {
  const state = city.zones[index];
  const zone = cityZones(city)[index];
  if (!state || !zone || !tensionKind(zone)) return;
  const recent = (state.skD ?? []).filter((at) => at > city.time - WINDOW);
  recent.push(city.time);
  state.skD = recent;
  if (recent.length < DEATHS_TO_FALL || zoneTension(city, index) === 0) return;
  delete state.skD;
  setTension(city, index, zoneTension(city, index) - 1, 'down');
}

/** The lord's limit on how hard a ground may grow. */
export function setTensionCap(city: City, index: number, cap: number): string | null {
  const state = city.zones[index];
  const zone = cityZones(city)[index];
  if (!state || !zone || !tensionKind(zone)) return t('zr.err.zone');
  if (!SKY_CAP_STEPS.some((step) => step === cap)) return t('zr.err.mode');
  if (cap === CAP_DEFAULT) delete state.skC;
  else state.skC = cap;
  return null;
}
