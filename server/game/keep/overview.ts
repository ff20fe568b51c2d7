import {
  CITIES_LEAST,
  KEEP_IDS,
  KEEP_UPGRADES,
  KEEP_ZONES,
  type KeepId,
  keepZoneCount,
} from '../../../src/core/tables/keep';
import { fieldPower } from '../../../src/game/battles/resolve';
import type { KeepLife, KeepOverview, KeepRecord, KeepSquad, KeepZone } from '../../../src/net/records/keep';
import { isStaff } from '../ally/members';
import { citiesOf, type KeepDesk, type KeepLord } from './desk';
import { roomSide } from './garrison';
import { openRoom, triesOf, upgradePrice } from './life';
import type { Mines } from './mine';
import { duesOf } from './treasury';
import { type Band, calledIn, lineAt, postsAt, type Squad, type War } from './war';

/** What the keep panel, the map and the live view are told in one answer. */

const RANKS = 30;
const HUNTERS = 10;

const sum = <T>(list: readonly T[], of: (one: T) => number): number => list.reduce((all, one) => all + of(one), 0);
const heroesIn = (bands: readonly Pick<Band, 'heroes'>[]): number => sum(bands, ({ heroes }) => heroes.length);
const healthOf = (bands: readonly Pick<Band, 'heroes'>[]): { n: number; hp: number; max: number } => {
  const heroes = bands.flatMap((band) => band.heroes);
  return { n: heroes.length, hp: sum(heroes, ({ hp }) => hp), max: sum(heroes, ({ f }) => f.hp) };
};

const allianceOf = (war: War, id: number) => (id ? { id, ...calledIn(war, id) } : null);

function zoneOf(war: War, k: KeepId, z: number, now: number): KeepZone {
  const place = war.keeps[k].zones[z];
  const { gate = null, ig = [], own = [], wave = 0, oil = 0, fix = 0 } = place ?? {};
  const line = lineAt(war, k, z, now);
  const [first] = line;
  const held = [...postsAt(war, k, z), { heroes: own }];
  return {
    ...healthOf(held),
    pw: fieldPower(held.flatMap(({ heroes }) => heroes.map(({ f, hp }) => ({ ...f, hp })))),
    q: heroesIn(line),
    ...(first && { qa: calledIn(war, first.ally).tag }),
    ...(wave && { w: wave }),
    ...(gate && { gate }),
    ...(ig.length && { ig, iq: ig.map((_, g) => heroesIn(line.filter((one) => one.gate === g))) }),
    ...(oil > now && { oil }),
    ...(fix > now && { fix }),
  };
}

function keepOf(desk: KeepDesk, k: KeepId, ally: number, now: number): KeepRecord {
  const war = desk.war();
  const keep = war.keeps[k];
  const { owner, since, treasury, lv, stone, seal, decree, nick } = keep;
  const lord = owner && desk.members.list(owner).find(({ role }) => role === 'leader');
  const alliance = allianceOf(war, owner);
  const passage = keepZoneCount(k);
  const ours = [...war.squads.filter(({ st }) => st !== 'march' && st !== 'home'), ...war.posts].filter(
    (band) => band.keep === k && band.ally === ally,
  );
  const inside = war.delves.filter((one) => one.keep === k).length;
  return {
    id: k,
    since,
    treasury,
    lv,
    stone: [stone[0], stone[1], seal > now ? seal : 0] as const,
    owner: alliance && { ...alliance, banner: (lord && desk.banner?.(lord.id)) || 0 },
    ...(lord && { lord: lord.name }),
    ...(decree && { decree }),
    ...(nick && { nick }),
    ...(war.state !== 'idle' && { zones: keep.zones.map((_, z) => zoneOf(war, k, z, now)) }),
    ...((war.state !== 'idle' || (ally !== 0 && owner === ally)) && {
      pass: { ...healthOf(postsAt(war, k, passage)), in: inside },
    }),
    ...(ally && {
      our: Array.from({ length: passage + 1 }, (_, z) =>
        sum(
          ours.filter(({ zone }) => zone === z),
          ({ heroes }) => heroes.length,
        ),
      ),
      way: war.squads
        .filter((squad) => squad.st === 'march' && squad.keep === k && squad.ally === ally)
        .map(({ gate, heroes, arr }) => ({ gate, n: heroes.length, at: arr })),
    }),
    ...(ally && owner === ally && { dues: duesOf(desk, k) }),
  };
}

function squadOf(squad: Squad): KeepSquad {
  const { id, keep, zone, st, arr, heroes, tac, focus, deep } = squad;
  return {
    id,
    keep,
    zone,
    st,
    at: arr,
    heroes: heroes.map((one) => one.id),
    ...healthOf([squad]),
    tac,
    focus,
    ...(deep && { deep }),
  };
}

function lifeOf(war: War, k: KeepId): KeepLife {
  const { rooms, hunters, decreeWeek, nickWeek } = war.keeps[k];
  const open = openRoom(war, k);
  const rows = new Map<number, { name: string; dmg: number; n: number }>();
  for (const { lord, name, dmg, n } of hunters) {
    const row = rows.get(lord) ?? { name, dmg: 0, n: 0 };
    rows.set(lord, { name, dmg: row.dmg + dmg, n: row.n + n });
  }
  return {
    keep: k,
    rooms: rooms.map(({ hp, max }, i) => ({
      i,
      st: hp <= 0 ? 'down' : i === open ? 'open' : 'shut',
      hp,
      max,
      ...(i === open && { foes: roomSide(war, k, i) }),
    })),
    rows: [...rows.values()].sort((a, b) => b.dmg - a.dmg).slice(0, HUNTERS),
    cost: KEEP_UPGRADES.map((upgrade) => upgradePrice(war, k, upgrade)),
    decreed: decreeWeek === war.week,
    nicked: nickWeek === war.week,
  };
}

const rankOf = (war: War): KeepOverview['rank'] =>
  [...war.tally]
    .sort((a, b) => b.stone - a.stone || b.kills - a.kills || b.waves - a.waves)
    .slice(0, RANKS)
    .map(({ ally, keep, stone, kills, waves }) => {
      const { tag, name } = calledIn(war, ally);
      return { tag, name, kp: keep, stone: Math.round(stone), kills, waves };
    });

/** What an alliance has agreed and planned; nobody else sees it. */
function allianceView(desk: KeepDesk, me: KeepLord) {
  const war = desk.war();
  const { ally, id, role } = me;
  const plans = war.plans[ally];
  // Once it has set off, his squad stands among the others.
  const joined = plans?.joined.find(({ lord, gone }) => lord === id && !gone);
  const called = (other: number) => {
    const { tag = '', name = '' } = desk.members.alliance(other) ?? {};
    return { id: other, tag, name };
  };
  const ends = (list: typeof war.pacts): Set<number> => new Set(list.flatMap(({ from, to }) => [from, to]));
  const bound = ends(war.pacts.filter(({ ok, off }) => ok || off));
  /** With them it is for one side to answer. */
  const asked = ends(war.pacts.filter(({ off, from, to }) => !off && (from === ally || to === ally)));
  const size = new Map<number, number>();
  for (const lord of desk.realm()) size.set(lord.ally, (size.get(lord.ally) ?? 0) + 1);
  const able = [...size].filter(([other, n]) => other && other !== ally && n >= CITIES_LEAST);
  const foes = able.filter(([other]) => !bound.has(other) && !asked.has(other));
  const talks = isStaff(me) && war.state !== 'war' && war.state !== 'settle';
  return {
    ally: called(ally),
    role,
    ...(joined && { join: { keep: joined.keep, heroes: joined.heroes } }),
    atk: KEEP_IDS.map((k) => plans?.atk[k] ?? null),
    joined: KEEP_IDS.map((k) => plans?.joined.filter(({ keep }) => keep === k).length ?? 0),
    def: KEEP_IDS.map((k) => (KEEP_ZONES[k] ?? []).map((_, z) => plans?.def[k]?.[z] ?? null)),
    pacts: war.pacts
      .filter(({ off, from, to }) => !off && (from === ally || to === ally))
      .map(({ ok, from, to }) => ({ ally: called(from + to - ally), ok, mine: from === ally })),
    ...(talks && { foes: bound.has(ally) ? [] : foes.map(([other]) => called(other)) }),
    ...(able.some(([other]) => bound.has(other)) && { sworn: true as const }),
    life: KEEP_IDS.filter((k) => war.keeps[k].owner === ally).map((k) => lifeOf(war, k)),
  };
}

const NO_ALLIANCE = { atk: [null, null], joined: [0, 0], def: [[], []], pacts: [], life: [] } as const;

/** `me` is null for a lord without an alliance. */
export function overviewFor(desk: KeepDesk, mines: Mines, account: number, me: KeepLord | null): KeepOverview {
  const war = desk.war();
  const now = Date.now();
  const cities = me ? citiesOf(desk, me.ally) : 0;
  const ally = me?.ally ?? 0;
  const his = war.lords[account];
  const [great = 0, sister = 0, bonus = 0] = (desk.play.towns.card(account)?.known._keep ?? []).map(Number);
  const delve = war.delves.find(({ lord }) => lord === account);
  const { last } = war;
  return {
    now,
    state: war.state,
    win: { from: war.from, to: war.to },
    keeps: KEEP_IDS.map((k) => keepOf(desk, k, ally, now)),
    can: cities >= CITIES_LEAST,
    cities,
    bonus,
    tax: [great, sister] as const,
    akce: desk.coins.record(account).n,
    seals: his?.seals ?? 0,
    guards: war.posts
      .filter(({ lord }) => lord === account)
      .map(({ keep, zone, heroes }) => ({
        keep,
        zone,
        heroes: heroes.map(({ id }) => id),
        ...(war.state !== 'idle' && { free: heroes.flatMap(({ id, free }) => (free ? id : [])) }),
      })),
    squads: war.squads.filter(({ lord }) => lord === account).map(squadOf),
    fallen: his?.fallen ?? [],
    tries: triesOf(war, account, now),
    digOn: desk.tokens !== undefined,
    dig: me ? mines.records(me) : [],
    ...(me ? allianceView(desk, me) : NO_ALLIANCE),
    ...(delve && {
      delve: { keep: delve.keep, id: delve.id, dl: delve.dl, heroes: delve.heroes.map(({ id }) => id) },
    }),
    ...(his && his.delveAt > now && { delveAt: his.delveAt }),
    log: war.log,
    ...(last && { last: { owners: last.owners.map((id) => allianceOf(war, id)), took: last.took } }),
    rank: rankOf(war),
  };
}
