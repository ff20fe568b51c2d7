/*
 * Battles are worked out in full the moment they begin and kept as a Wave, whose results touch the
 * war when its end comes. startWaves looks at the line before each zone, builds two parties and
 * has fight run the battle; endWaves takes the waves that are due, writes back health and deeds,
 * buries the fallen, then sends squads onward, back into line or to camp. Raids and room battles
 * share fight but are settled within one call and don't enter war.waves. In all of them refs[i]
 * ties fighter i of a side to his band, so the order of fighters must stay as it was built.
 */
import {
  KEEP_CAMPS,
  KEEP_NAME_TAGS,
  KEEP_RAID_REST,
  KEEP_ROOMS,
  type KeepId,
  WAVE_HEROES,
} from '../../../src/core/tables/keep';
import type { FieldBattleInput, FieldBattleResult, FieldFighter, FieldSide } from '../../../src/core/types/battle';
import { eachDamage } from '../../../src/game/battles/replay';
import { fightKeepWave, KEEP_BATTLE, type KeepWaveEnd, keepWaveEnd, ROOM_STANCE } from '../../../src/game/keep/wave';
import { onward, toCamp } from './road';
import { type Breaker, takeKeep } from './taking';
import {
  type Band,
  barrier,
  buryFallen,
  calledIn,
  deedOf,
  friends,
  isHeld,
  lineAt,
  lordIn,
  mightOf,
  note,
  OWN,
  postsAt,
  type Ref,
  type Siege,
  type Squad,
  STRUCTURE,
  type Stance,
  tallyOf,
  type War,
  type Wave,
  type WaveKind,
  zoneKind,
} from './war';

/** Battles for a zone: who meets whom, and what comes of it. They are fought out at once and take effect at their end. */

/** Milliseconds of the war for each second of a battle. */
export const WAVE_MS = 1500;
/** Those in line gather for a moment before they attack. */
const GATHER_MS = 10_000;
/**
 * Rest of a zone between two waves, counted from the moment endWave runs: a wave settled at 60000
 * lets the next begin at 65000.
 */
const PAUSE_MS = 5000;

// Sides

interface Party extends Stance {
  /**
   * Runs parallel to refs: the battle's results come back by index, and countDeeds finds the
   * soldier through the ref at the same place.
   */
  readonly f: readonly FieldFighter[];
  readonly refs: readonly Ref[];
  readonly ally: number;
  /**
   * Shown when ally is 0; an alliance goes by its own name and tag.
   */
  readonly name?: string;
}

/**
 * Fighters are copies scaled by their alliance's might, so the soldiers stay untouched until the
 * wave ends. With might 1.2, a hero with 500 of 1000 health and attack 100 enters with 600 of 1200
 * and attack 120. countDeeds divides by the same might.
 */
function ready(siege: Siege, { id: band, ally, heroes }: Band): { f: FieldFighter; ref: Ref }[] {
  const might = mightOf(siege, ally);
  return heroes.map(({ id, f, hp }) => ({
    f: { ...f, hp: Math.round(hp * might), max: Math.round(f.hp * might), atk: f.atk * might },
    ref: [band, id],
  }));
}

function partyOf(siege: Siege, squads: readonly Squad[]): Party {
  const all = squads.flatMap((squad) => ready(siege, squad));
  // Needs at least one squad, since reduce has no start value. On equal size the earlier squad
  // stays the largest. Its stance and alliance then stand for the whole side, even if squads of a
  // friendly alliance fight in it.
  const largest = squads.reduce((best, one) => (one.heroes.length > best.heroes.length ? one : best));
  const { tac, focus, ally } = largest;
  return { f: all.map(({ f }) => f), refs: all.map(({ ref }) => ref), tac, focus, ally };
}

function sideOf(war: War, { f, tac, focus, ally, name: own = KEEP_NAME_TAGS.side }: Party): FieldSide {
  const { name, tag } = ally ? calledIn(war, ally) : { name: own, tag: '' };
  return { f: [...f], tac, focus, name, ...(tag && { tag }) };
}

/** As many squads as there is room for, in the order in which they came. */
function crowd(squads: readonly Squad[]): Squad[] {
  let heroes = 0;
  // A squad that doesn't fit is passed over whole, but a smaller one behind it may still get in:
  // if there were room for 10, squads of 6, 5 and 4 would give 6 and 4.
  return squads.filter(({ heroes: { length } }) => {
    if (heroes + length > WAVE_HEROES) return false;
    heroes += length;
    return true;
  });
}

/**
 * The structure, if it still stands, must come first: endOf and endSiege look at the first ref to
 * learn whether there was one. Posted guards follow, then the keep's own people.
 */
function defenders(siege: Siege, keep: KeepId, zone: number, entry: number): Party {
  const { war } = siege;
  const place = war.keeps[keep];
  const kind = zoneKind(keep, zone);
  const wall = barrier(place, keep, zone, entry);
  const gate = kind !== 'hall' && wall !== null && wall[0] > 0;
  const f: FieldFighter[] = [];
  const refs: Ref[] = [];
  if (wall && wall[0] > 0) {
    const name = kind === 'hall' ? KEEP_NAME_TAGS.stone : KEEP_NAME_TAGS.gate;
    const [hp, max] = wall;
    // The structure is a fighter without attack. The 2 marks the stone, and fight goes by it when
    // it decides whether to count damage to the stone.
    f.push({ name, cls: 'warrior', level: 1, hp, max, atk: 0, cd: 1, st: kind === 'hall' ? 2 : 1 });
    refs.push([STRUCTURE, 0]);
  }
  const behind = gate ? { bh: 1 } : {};
  for (const one of postsAt(war, keep, zone).flatMap((post) => ready(siege, post))) {
    f.push({ ...one.f, ...behind });
    refs.push(one.ref);
  }
  // The keep's own people get no might, and countDeeds accordingly divides their health by 1.
  for (const { id, f: own, hp } of place.zones[zone]?.own ?? []) {
    f.push({ ...own, hp, max: own.hp, ...behind });
    refs.push([OWN, id]);
  }
  // Where the owner has left no order for this zone, the defenders hold the wall.
  const order = war.plans[place.owner]?.def[keep]?.[zone];
  return { f, refs, ally: place.owner, tac: order?.tac ?? 'wall', focus: order?.focus ?? 'hold' };
}

// The battle

interface Place {
  readonly kind: WaveKind;
  readonly keep: KeepId;
  readonly zone: number;
  readonly entry: number;
}

/** Damage of each attacker to the stone, and who struck it last. */
function stoneDamage({ timeline }: FieldBattleResult, at: number, health: number, count: number) {
  const stone = Array.from({ length: count }, () => 0);
  let left = health;
  let last = -1;
  eachDamage(timeline, (entry, fighter, amount) => {
    // Leaves out healing, blows at others and whatever comes after the stone is down, so that last
    // stays with the one who broke it.
    if (entry.side !== 0 || entry.heal || entry.b !== at || left <= 0) return;
    // A blow counts for no more than the stone had left: with 100 left, blows of 70 and 50 are
    // credited as 70 and 30.
    const dealt = Math.min(left, amount);
    left -= dealt;
    stone[fighter] = (stone[fighter] ?? 0) + dealt;
    last = fighter;
  });
  return { stone, last };
}

function fight(siege: Siege, place: Place, a: Party, b: Party): Wave {
  const { war, now } = siege;
  const input: FieldBattleInput = {
    ...KEEP_BATTLE,
    seed: siege.seed(),
    a: sideOf(war, a),
    b: sideOf(war, b),
  };
  const result = fightKeepWave({ input, zone: place.zone, clash: place.kind === 'clash' });
  // Without a structure this is -1; before is then 0, and so is what the wave lost.
  const structure = b.refs.findIndex(([band]) => band === STRUCTURE);
  const before = b.f[structure]?.hp ?? 0;
  const isStone = b.f[structure]?.st === 2;
  const wave: Wave = {
    id: ++war.count,
    ...place,
    at: now,
    end: now + Math.round(WAVE_MS * result.end),
    ally: a.ally,
    foe: b.ally,
    refs: [a.refs, b.refs],
    hp: result.hp,
    kills: result.kills,
    won: result.won,
    ...(isStone ? stoneDamage(result, structure, before, a.f.length) : { stone: [], last: -1 }),
    lost: before - (result.hp[1][structure] ?? before),
  };
  siege.fought(wave, input);
  const ids = new Set(wave.refs.flat().map(([band]) => band));
  // Lords of both sides have had part from the start of the battle, not from its end. Bands are
  // looked up in the war's lists, so a squad must be in them when it fights.
  for (const { lord, keep, id } of [...war.squads, ...war.posts]) if (ids.has(id)) lordIn(war, lord).part[keep] = true;
  return wave;
}

// Who meets whom

function begin(siege: Siege, place: Place, a: readonly Squad[], b: Party, foes: readonly Squad[] = []): void {
  const { war } = siege;
  const wave = fight(siege, place, partyOf(siege, a), b);
  // Takes them out of lineAt, which wants squads in state 'q'; otherwise they could be drawn into
  // another wave.
  for (const squad of [...a, ...foes]) squad.st = 'fight';
  const zone = war.keeps[place.keep].zones[place.zone];
  if (zone) zone.wave = wave.id;
  war.waves.push(wave);
}

function startWave(siege: Siege, keep: KeepId, zone: number): void {
  const { war, now } = siege;
  const place = war.keeps[keep];
  const ground = place.zones[zone];
  const [first, ...others] = lineAt(war, keep, zone, now);
  // Nothing begins while a battle or its pause lasts, or before the first in line has gathered: if
  // he came at 100000, the wave starts at 110000 at the earliest.
  if (!ground || ground.wave || ground.next > now || !first || first.arr + GATHER_MS > now) return;
  const kind = zoneKind(keep, zone);
  const entry = first.gate;
  const comrades = [first, ...others.filter(({ ally }) => friends(war, first.ally, ally))];
  const rivals = others.filter((squad) => !comrades.includes(squad));
  const [rival] = rivals;
  // Past the outer gates, rivals in line fight each other before anyone attacks the keep. At an
  // outer gate they don't clash, and the squads that aren't friends of the first wait their turn.
  if (kind !== 'gate' && rival) {
    // The first rival and his friends make up the other side; a third party stays in line.
    const foes = crowd(rivals.filter(({ ally }) => friends(war, rival.ally, ally)));
    begin(siege, { kind: 'clash', keep, zone, entry }, crowd(comrades), partyOf(siege, foes), foes);
    return;
  }
  // Checked after the clash, so rivals may fight in the hall while the seal still keeps them from
  // the stone.
  if (kind === 'hall' && place.seal > now) return;
  const wall = barrier(place, keep, zone, entry);
  // With neither defenders nor a standing barrier there would be nobody to fight.
  if (!isHeld(war, keep, zone) && !(wall && wall[0] > 0)) return;
  // Each inner gate has its own health, chosen by the gate a squad came by, so comrades from the
  // other side can't strike at this one.
  const attackers = kind === 'in' ? comrades.filter(({ gate }) => gate === entry) : comrades;
  begin(siege, { kind: 'siege', keep, zone, entry }, crowd(attackers), defenders(siege, keep, zone, entry));
}

export function startWaves(siege: Siege): void {
  siege.war.keeps.forEach(({ zones }, k) => {
    for (let zone = 0; zone < zones.length; zone++) startWave(siege, k === 1 ? 1 : 0, zone);
  });
}

// What comes of it

function countDeeds(siege: Siege, wave: Wave): void {
  const { war } = siege;
  // Bands are looked up as they are now: a soldier no longer in his band is skipped, and so is the
  // structure, which has none. Must run before buryFallen, or the fallen would get no credit.
  const bands = new Map([...war.squads, ...war.posts].map((band) => [band.id, band]));
  const own = war.keeps[wave.keep].zones[wave.zone]?.own ?? [];
  wave.refs.forEach((refs, side) => {
    refs.forEach(([id, number], i) => {
      const band = bands.get(id);
      const soldier = (id === OWN ? own : band?.heroes)?.find((one) => one.id === number);
      if (!soldier) return;
      // Whoever stands at the end has something left.
      const left = (wave.hp[side]?.[i] ?? 0) / (band ? mightOf(siege, band.ally) : 1);
      // Health is brought back from might and rounded up: at might 1.2, 1 left gives 0.83 and so
      // 1. The minimum keeps rounding, or a loss suffered meanwhile, from healing him.
      soldier.hp = Math.min(soldier.hp, Math.ceil(left));
      if (!band) return;
      const deed = deedOf(war, band, soldier);
      const tally = tallyOf(war, band.ally, wave.keep);
      const kills = wave.kills[side]?.[i] ?? 0;
      const stone = side === 0 ? (wave.stone[i] ?? 0) : 0;
      deed.stone += stone;
      // A hero's own kills count when he defends in a siege; the alliance's tally takes those of
      // both sides in sieges, clashes and raids.
      if (side === 1 && wave.kind === 'siege') deed.kills += kills;
      if (wave.won === (side === 0)) deed.won++;
      tally.stone += stone;
      tally.kills += kills;
    });
  });
  // The set counts a wave once if both sides bear the same alliance, and 0, the Keep Guards, has
  // no tally.
  for (const ally of new Set([wave.ally, wave.foe])) if (ally) tallyOf(war, ally, wave.keep).waves++;
}

/** Each lord has fought one wave more, and the attackers have struck what stood in their way. */
function countForRace(siege: Siege, { refs, lost }: Wave): void {
  const { squads, posts } = siege.war;
  const lordsOf = (side: readonly Ref[]): Set<number> => {
    const ids = new Set(side.map(([band]) => band));
    // A lord with several bands in the wave counts once. Bands must still be in the lists, so this
    // too comes before buryFallen.
    return new Set([...squads, ...posts].flatMap(({ id, lord }) => (ids.has(id) ? lord : [])));
  };
  for (const account of lordsOf(refs.flat())) siege.deed(account, 'keep');
  if (lost > 0) for (const account of lordsOf(refs[0])) siege.deed(account, 'keepHit');
}

const squadsOf = (war: War, refs: readonly Ref[]): Squad[] =>
  war.squads.filter(({ id }) => refs.some(([band]) => band === id));

function endClash(siege: Siege, wave: Wave): void {
  const { war, now } = siege;
  const { keep, zone, won, refs, ally, foe } = wave;
  const [winners, losers] = won ? refs : [refs[1], refs[0]];
  // The winners stay in the zone but join the line anew: they gather again, and squads that were
  // waiting already now stand ahead of them.
  for (const squad of squadsOf(war, winners)) Object.assign(squad, { st: 'q', t0: now, arr: now });
  for (const squad of squadsOf(war, losers)) toCamp(squad, now);
  const [best, other] = won ? [ally, foe] : [foe, ally];
  note(siege, 'clash', { kp: keep, z: zone, tag: calledIn(war, best).tag, foe: calledIn(war, other).tag });
}

function tellBroken(siege: Siege, { keep, zone, entry, ally, foe }: Wave): void {
  const { tag } = calledIn(siege.war, ally);
  const inner: Record<string, number> = zoneKind(keep, zone) === 'in' ? { g: entry } : {};
  note(siege, 'gate', { kp: keep, z: zone, tag, ...inner });
  siege.say(ally, 'keep.sys.gateUs', { kp: keep, z: zone, ...inner });
  if (foe) siege.say(foe, 'keep.sys.gateThem', { kp: keep, tag, z: zone, ...inner });
}

/**
 * Moves the attackers on. For an outer gate the news ends there, as tellBroken is what reports a
 * broken gate.
 */
function clearZone(siege: Siege, { keep, zone, ally, foe }: Wave, attackers: readonly Squad[]): void {
  for (const squad of attackers) onward(squad, siege.now);
  if (zoneKind(keep, zone) === 'gate') return;
  const { tag } = calledIn(siege.war, ally);
  note(siege, 'zone', { kp: keep, z: zone, tag });
  if (foe) siege.say(foe, 'keep.sys.zoneLost', { kp: keep, tag, z: zone });
}

function endOf({ keep, zone, refs, hp }: Wave): KeepWaveEnd {
  const stone = zoneKind(keep, zone) === 'hall' && refs[1][0]?.[0] === STRUCTURE;
  // Tells keepWaveEnd where the stone stands among the defenders: first, or -1 if it took no part.
  return keepWaveEnd(hp, stone ? 0 : -1);
}

function endSiege(siege: Siege, wave: Wave, breaker: Breaker): void {
  const { war, now } = siege;
  const end = endOf(wave);
  const { keep, zone, refs, lost, ally } = wave;
  // This is the keep's own pair, not a copy: writing to it below changes the gate or the stone
  // itself.
  const wall = barrier(war.keeps[keep], keep, zone, wave.entry);
  const struck = refs[1][0]?.[0] === STRUCTURE;
  const fell = struck && (wave.hp[1][0] ?? 1) <= 0;
  // Those who come through the passage hurt the stone meanwhile, but only a wave breaks it.
  if (wall && struck) wall[0] = fell ? 0 : Math.max(1, wall[0] - lost);
  if (end === 'stone') {
    takeKeep(siege, keep, breaker);
    return;
  }
  // A gate may break while its guards hold out. The attackers then go back to camp, but the gate
  // stays at 0 and the next wave meets the guards without it.
  if (fell) tellBroken(siege, wave);
  const attackers = squadsOf(war, refs[0]);
  // Guards who were posted meanwhile took no part: they wait for the next wave.
  if (end === 'cleared') {
    clearZone(siege, wave, attackers);
    return;
  }
  for (const squad of attackers) toCamp(squad, now);
  note(siege, 'held', { kp: keep, z: zone, tag: calledIn(war, ally).tag });
}

function breakerOf(war: War, { refs, last, ally }: Wave): Breaker {
  // If nobody struck the stone, last is -1 and no ref is found: the wave's alliance is named, with
  // no lord and no hero.
  const [id, number] = refs[0][last] ?? [0, 0];
  const band = war.squads.find((squad) => squad.id === id);
  const hero = band?.heroes.find((one) => one.id === number);
  return { ally: band?.ally ?? ally, lord: band?.name ?? '', hero: hero?.f.name ?? '' };
}

function endWave(siege: Siege, wave: Wave): void {
  const { war, now } = siege;
  war.waves = war.waves.filter((one) => one !== wave);
  const zone = war.keeps[wave.keep].zones[wave.zone];
  if (zone) Object.assign(zone, { wave: 0, next: now + PAUSE_MS });
  // Must be found before the fallen are buried, since whoever struck the last blow may have died
  // in the same wave.
  const breaker = breakerOf(war, wave);
  countDeeds(siege, wave);
  countForRace(siege, wave);
  buryFallen(siege, wave.keep);
  if (wave.kind === 'clash') endClash(siege, wave);
  else endSiege(siege, wave, breaker);
  siege.over(wave, wave.won);
}

export function endWaves(siege: Siege): void {
  const { war, now } = siege;
  // Waves that are due together take effect in the order of their ends, so an earlier one can take
  // the keep before a later one counts.
  for (const wave of war.waves.filter(({ end }) => end <= now).sort((a, b) => a.end - b.end)) {
    // A keep that fell a moment ago has broken off its other battles.
    if (war.waves.includes(wave)) endWave(siege, wave);
  }
}

// Raids on a rival's camp

/** The foe who is next in line at the squad's gate. */
export function raidable({ war, now }: Siege, squad: Squad): Squad | undefined {
  return lineAt(war, squad.keep, squad.gate, now).find(({ ally }) => !friends(war, ally, squad.ally));
}

/** Fought out on the spot. Gives the number of the battle. */
export function raid(siege: Siege, squad: Squad, foe: Squad): number {
  const { war, now } = siege;
  const { keep, gate, ally } = squad;
  const place = { kind: 'raid', keep, zone: KEEP_CAMPS + gate, entry: gate } as const;
  const wave = fight(siege, place, partyOf(siege, [squad]), partyOf(siege, [foe]));
  countDeeds(siege, wave);
  // Sizes are taken before the burial, and the difference gives the losses: 5 heroes before and 2
  // after make 3.
  const sizes = [foe.heroes.length, squad.heroes.length] as const;
  buryFallen(siege, keep);
  const [n, m] = [sizes[0] - foe.heroes.length, sizes[1] - squad.heroes.length];
  // The raider must rest whether he won or lost. The loser goes to camp, while the winner stays
  // where he is.
  squad.rest = now + KEEP_RAID_REST;
  toCamp(wave.won ? foe : squad, now);
  siege.over(wave, wave.won);
  const [us, them] = [calledIn(war, ally).tag, calledIn(war, foe.ally).tag];
  note(siege, 'raid', { tag: us, kp: keep, foe: them, n, m, won: wave.won ? 1 : 0 });
  siege.say(foe.ally, wave.won ? 'keep.sys.raidWon' : 'keep.sys.raidHeld', { kp: keep, tag: us, n, m });
  return wave.id;
}

/** Heroes against the boss of a room, who stands first among his people. */
export function fightRoom(siege: Siege, squad: Squad, room: number, people: readonly FieldFighter[]): Wave {
  const { war } = siege;
  // These refs name nobody in particular, which will do because countDeeds isn't called for a
  // room.
  const refs = people.map((): Ref => [OWN, 0]);
  const [boss] = people;
  const foes: Party = { f: people, refs, ally: 0, ...ROOM_STANCE, ...(boss && { name: boss.name }) };
  // They go for this one battle only.
  war.squads.push(squad);
  const place = { kind: 'raid', keep: squad.keep, zone: KEEP_ROOMS + room, entry: 0 } as const;
  const wave = fight(siege, place, partyOf(siege, [squad]), foes);
  // Neither health nor deaths are written to the squad here: what its heroes have left is in the
  // hp of the wave that is returned.
  war.squads = war.squads.filter((one) => one !== squad);
  siege.over(wave, wave.won);
  return wave;
}
