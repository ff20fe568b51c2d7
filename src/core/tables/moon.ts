import { addCosmetic } from '../formulas/cosmrules';
import { MOON_HP, rootOf } from '../formulas/formulas';
import { t } from '../i18n';
import { isRecord } from '../outside';
import { rand } from '../rand';
import { called, counted, listed, said, type Words, words } from '../said';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../spans';
import { line, pushLog } from '../state/log';
import type { City, MoonRecord } from '../types/city';
import type { Monster } from '../types/monster';
import { RELIC_BY_ID, relicLevel } from './relics';
import { cityZones } from './zones';

/** The Crimson Moon: for fourteen days it stands over the best ground where a city's heroes hunt, then it is gone for as long. */

/** How often the ranking is counted anew. */
export const MOON_UPDATE_MS = 10 * MINUTE_MS;
/** Experience and gold of its monsters. */
export const MOON_LOOT = 1.5;
/** The first Lords of a period leave a Seal for sure, later ones sometimes. */
export const SURE_SEALS = 2;
export const MOON_SEAL_CHANCE = 0.15;

export const MOON_CREATURES: readonly string[] = ['bloodcrawler', 'crimsonwraith', 'moonhorror', 'moonseer'];
export const MOON_LORD = 'bloodmoon';
const isMoonKind = (type: string): boolean => type === MOON_LORD || MOON_CREATURES.includes(type);

/** For so many Lords slain; `look` is the one that comes with it. */
export const MOON_COSMETICS = [
  { id: 'cloak', boss: 5, look: 'hero.moon' },
  { id: 'halo', boss: 25, look: 'icon.moon' },
  { id: 'crown', boss: 75, look: 'keep.moon' },
] as const;
/** Master Weapon Chests for the first places when the moon sets. */
export const MOON_CHESTS = [5, 3, 2] as const;
export const moonCosmeticName = (id: string) => t(`evz.cos.${id}`);

/** Seconds from the moonrise to the first bolt with creatures, and to the Lord. */
const FIRST_BOLT = 6;
const FIRST_LORD = 90;

// The calendar

const FIRST_MOON = 334_800_000;
const MOON_MS = 14 * DAY_MS;
const PHASE_MAX = 100_000;

/** Rises and settings since the first moon: even while one shines, odd while there is none. */
export const moonPhase = (ms: number): number => Math.floor((ms - FIRST_MOON) / MOON_MS);

export function moonWindow(ms: number): { open: boolean; to: number; nextFrom: number } {
  const period = Math.floor(moonPhase(ms) / 2);
  const rise = FIRST_MOON + 2 * period * MOON_MS;
  return { open: ms < rise + MOON_MS, to: rise + MOON_MS, nextFrom: rise + 2 * MOON_MS };
}

// The record

export function normMoonRecord(record: unknown): MoonRecord {
  const from: Record<string, unknown> = isRecord(record) ? record : {};
  const whole = (key: keyof MoonRecord, least: number, missing = least): number => {
    const v = from[key];
    return Math.max(least, typeof v === 'number' && Number.isFinite(v) ? Math.trunc(v) : missing);
  };
  const earned: readonly unknown[] = Array.isArray(from.cos) ? from.cos : [];
  return {
    hi: Math.min(PHASE_MAX, whole('hi', -2)),
    p: whole('p', -1),
    kills: whole('kills', 0),
    boss: whole('boss', 0),
    seal: whole('seal', 0),
    cos: [...new Set(earned)].filter((id): id is string => MOON_COSMETICS.some((row) => row.id === id)),
    pn: whole('pn', -1),
    pk: whole('pk', 0),
  };
}

/** A new city of the New Realm joins the running moon with nothing slain yet. */
export function realmMoonRecord(root: City): MoonRecord {
  const { hi, p } = normMoonRecord(root.evz);
  return normMoonRecord({ hi, p });
}

/** The home city's record, with what both cities have slain and won. */
export function lordsMoonRecord(city: City): MoonRecord {
  const root = rootOf(city);
  const all = normMoonRecord(root.evz);
  if (!root.realm) return all;
  const { kills, boss, cos, pn, pk } = normMoonRecord(root.realm.evz);
  all.kills += kills;
  all.boss += boss;
  all.cos = [...new Set([...all.cos, ...cos])];
  if (pn === all.pn) all.pk += pk;
  else if (pn > all.pn) Object.assign(all, { pn, pk });
  return all;
}

/** Creatures that a lord's cities have slain under the present moon. */
export function moonScore(city: City, now: number): number {
  const { pn, pk } = lordsMoonRecord(city);
  return pn === Math.floor(moonPhase(now) / 2) ? pk : 0;
}

// The zone

/** Share of a city's heroes without whom its creatures would stand about unslain. */
const HUNTED_SHARE = 0.25;

function huntersOf({ heroes }: City, zone: number, stay: readonly number[] = []): number {
  let n = 0;
  for (const { id, xz, state } of heroes) if (xz === zone && state !== 'gone' && !stay.includes(id)) n++;
  return n;
}

/** Only picked heroes enter this far ground while it shines, unless their lord has lifted that or said otherwise. */
const closes = ({ moonFree, zr }: City, zone: number): boolean => !moonFree && zr?.[zone]?.m === undefined;

/**
 * Where the moon rises: over the best ground where enough heroes hunt, so that more land takes nothing from its lord, but never
 * over the first one of the home land. Where they are scattered it takes the ground of most of them.
 */
function bestGround(city: City): number {
  const zones = cityZones(city);
  const least = city.world === 1 ? 0 : 1;
  let best = -1;
  let most = -1;
  // Where a ground is closed, or a far one closes, whoever hunts there comes back to the best of the others.
  let back = 0;
  for (let i = zones.length - 1; i >= least; i--) {
    const zone = zones[i];
    if (!city.zones[i]?.unlocked || !zone || zone.shared) continue;
    const { m, ids } = city.zr?.[i] ?? {};
    if (m === 2) {
      back += huntersOf(city, i);
      continue;
    }
    if (zone.front || zone.wild) {
      if (closes(city, i)) back += huntersOf(city, i, ids);
      continue;
    }
    const hunters = huntersOf(city, i) + back;
    back = 0;
    if (hunters > 0 && hunters >= HUNTED_SHARE * city.heroes.length) return i;
    if (hunters <= most) continue;
    best = i;
    most = hunters;
  }
  return best;
}

/** Where the moon stands, or will stand: it doesn't follow at once when a better ground opens. */
export function moonZone(city: City): number {
  const lit = city.zones.findIndex((zone) => zone.moon);
  return lit >= 0 ? lit : bestGround(city);
}

export const moonUp = (city: City): boolean => city.zones.some((zone) => zone.moon);

/** What its monsters pay, as a factor. */
export const moonStrength = (city: City, zone: number): number => (city.zones[zone]?.moon ? MOON_LOOT : 1);

function scaleHealth(monster: Monster, factor: number): void {
  monster.hp *= factor;
  monster.maxHp *= factor;
  if (monster.zh !== undefined) monster.zh *= factor;
}

/** Says which grounds only picked heroes enter while it shines. */
function farGrounds(city: City): Words {
  const far = cityZones(city).filter(
    ({ front, wild }, i) => (front ?? wild) && city.zones[i]?.unlocked && closes(city, i),
  );
  return far.length ? words` ${said('evz.log.far', { zones: listed(far.map(called)) })}` : '';
}

function openBloodMoon(city: City): void {
  const index = bestGround(city);
  const zone = city.zones[index];
  if (!zone || zone.moon) return;
  closeBloodMoon(city);
  zone.moon = true;
  zone.moonT = FIRST_BOLT;
  zone.moonBossT = FIRST_LORD;
  for (const monster of city.monsters) {
    if (monster.zone !== index || monster.hp <= 0 || monster.moon || isMoonKind(monster.type)) continue;
    scaleHealth(monster, MOON_HP);
    monster.moon = moonStrength(city, index);
  }
  const news = line('evz.log.opened', { zone: called(cityZones(city)[index]) }, farGrounds(city));
  pushLog(city, news, 'boss');
}

/** Its own creatures scatter, the others are what they were before. */
function darken(city: City, index: number): void {
  const zone = city.zones[index];
  if (!zone) return;
  delete zone.moon;
  delete zone.moonT;
  delete zone.moonBossT;
  for (const monster of city.monsters) {
    if (monster.zone !== index || !monster.moon) continue;
    if (isMoonKind(monster.type)) monster.hp = 0;
    else scaleHealth(monster, 1 / MOON_HP);
    monster.moon = undefined;
  }
}

function closeBloodMoon(city: City): void {
  for (let i = 0; i < city.zones.length; i++) {
    if (!city.zones[i]?.moon) continue;
    darken(city, i);
    pushLog(city, line('evz.log.closed', { zone: called(cityZones(city)[i]), w: counted(MOON_MS / WEEK_MS) }), 'info');
  }
}

/** A moon that has risen by older rules, with a Lord whom nobody could fell, rises once more by those of today. */
export function riseAnew(city: City): void {
  const lit = city.zones.findIndex((zone) => zone.moon);
  if (lit < 0) return;
  darken(city, lit);
  openBloodMoon(city);
}

function turnMoonOf(city: City, phase: number): void {
  const record = normMoonRecord(city.evz);
  city.evz = record;
  record.hi = phase;
  if (phase % 2 === 1) {
    record.p = -1;
    closeBloodMoon(city);
    return;
  }
  const period = phase / 2;
  const rises = record.p !== period;
  if (rises) record.seal = 0;
  record.p = period;
  // Until it sets it stays where it has risen.
  if (rises || !moonUp(city)) openBloodMoon(city);
}

/** The phase that both cities have come to; null when the moon has yet to rise over a ground that one of them has now. */
export function knownPhase(root: City): number | null {
  const { hi } = normMoonRecord(root.evz);
  const hasIt = (city: City): boolean => {
    const record = normMoonRecord(city.evz);
    return record.hi === hi && (record.p < 0 || moonUp(city) || bestGround(city) < 0);
  };
  return hasIt(root) && (!root.realm || hasIt(root.realm)) ? hi : null;
}

/** Brings both cities to a phase of the calendar, as `moonPhase` counts them. */
export function turnMoon(root: City, phase: number): string | null {
  if (!Number.isInteger(phase) || phase < 0 || phase > PHASE_MAX) return t('net.cmd.bad');
  if (phase < normMoonRecord(root.evz).hi) return t('evz.err.stale');
  turnMoonOf(root, phase);
  if (root.realm) turnMoonOf(root.realm, phase);
  return null;
}

// Kills

function gainSeal(city: City, record: MoonRecord): void {
  const relic = RELIC_BY_ID.moonseal;
  const level = relicLevel(city, 'moonseal');
  if (!relic || level >= relic.max) return;
  if (record.seal > SURE_SEALS && rand(city) >= MOON_SEAL_CHANCE) return;
  city.relics.moonseal = level + 1;
  pushLog(
    city,
    line('evz.log.seal', { icon: relic.icon, name: called(relic), desc: relic.descWords(level + 1) }),
    'good',
  );
}

/** Counts a kill that the moon had a part in. */
export function bloodMoonKill(city: City, monster: Monster): void {
  if (!monster.moon && !isMoonKind(monster.type)) return;
  city.evz ??= normMoonRecord(null);
  const record = city.evz;
  record.kills++;
  if (record.p >= 0) {
    if (record.pn !== record.p) {
      record.pn = record.p;
      record.pk = 0;
    }
    record.pk++;
  }
  if (monster.type !== MOON_LORD) return;
  record.boss++;
  record.seal++;
  gainSeal(city, record);
  const all = lordsMoonRecord(city);
  for (const { id, boss, look } of MOON_COSMETICS) {
    if (all.boss < boss || all.cos.includes(id)) continue;
    record.cos.push(id);
    addCosmetic(rootOf(city), look);
    pushLog(city, line('evz.log.cos', { name: said(`evz.cos.${id}`) }), 'good');
  }
}
