import { randomInt } from 'node:crypto';
import { dayKey } from '../../../src/core/calendar';
import { pickSite } from '../../../src/core/map/sites';
import { clamp, median } from '../../../src/core/math';
import { DAY_MS, HOUR_MS, WEEK_MS } from '../../../src/core/spans';
import type { Fighter } from '../../../src/core/types/battle';
import { nestSign } from '../../../src/game/online/foes';
import { HILLS } from '../../../src/game/online/pvp';
import {
  DARK_NESTS,
  NEST_FULL_PRIZES,
  NEST_LORDS,
  NEST_OPENER_BONUS,
  NEST_SPAN,
  NEST_STROKE,
  nestShare,
} from '../../../src/game/online/season';
import { HURT_MS } from '../../../src/game/online/war';
import type { NestEntry } from '../../../src/net/records/world';
import { moment } from '../moment';
import type { Give } from '../owed';
import { clash, deadOf } from './bossfights';
import { type Champion, hardest, heirOf } from './champions';
import type { WarDesk } from './desk';
import type { Fallen } from './fallen';
import { tollOf } from './might';
import { type Nest, type NestStore, openNestStore, type StoredNest } from './neststore';
import type { Parties } from './parties';
import { calledFor } from './raidend';
import { ownPart } from './shares';
import type { StoredTrip } from './trips';

/** Dark Nests: only rallies can fell them, and what they have lost they don't get back. */

const LIFE_MS = DAY_MS;
/** A new one comes so long after one has gone. */
const PAUSE_MS = HOUR_MS / 2;
const COUNT = { more: 2, least: 3, most: 12 } as const;
/** By stars: how often they come, how many rallies of as few lords as may go they last, and how hard they bite. */
const CHANCES = [30, 25, 20, 15, 10] as const;
const RALLIES = [0.8, 1.3, 1.8, 2.6, 3.5] as const;
const BITE = [3, 4, 5, 6, 7] as const;
/** Why there was no fight, as the cities are told. */
const GONE = 2;
const FEW = 3;

export interface Nests {
  /** One that still stands. */
  find(id: unknown): (StoredNest & { readonly name: string }) | null;
  live(account: number, now: number): NestEntry[];
  /** Too few lords have come to a rally: it breaks up. */
  few(squads: readonly StoredTrip[], star: number): void;
  /** `star` is that of the nest that they have set out for. */
  fight(squads: readonly StoredTrip[], star: number, over: () => void): void;
  tick(now: number): void;
}

interface NestDesk extends WarDesk {
  readonly parties: Parties;
  readonly hurt: Fallen;
  readonly nests: NestStore;
  readonly prize: Give<Striker>;
}

/** What one lord has done for the fall of a nest. */
interface Striker {
  readonly nest: number;
  readonly star: number;
  readonly day: string;
  /** Beside the mean of all. */
  readonly share: number;
  /** Whose rally it was, and whose blows were the hardest. */
  readonly leads: boolean;
  readonly best: boolean;
  /** He has had enough full prizes today. */
  readonly capped: boolean;
  readonly champion?: Champion | undefined;
}

const stands = ({ hp, until }: StoredNest, now: number): boolean => hp >= 1 && until > now;

function spawn({ play, world, lords, nests }: NestDesk, now: number): void {
  const place = pickSite([...world.sites(), ...HILLS, ...nests.all()], Math.random);
  if (!place) return;
  const here = lords.seenSince(lords.latest() - WEEK_MS).flatMap((id) => play.towns.card(id) ?? []);
  let roll = randomInt(CHANCES.reduce((sum, n) => sum + n, 0));
  const star = 1 + CHANCES.findIndex((chance) => (roll -= chance) < 0);
  const atk = Math.max(10, Math.round(median(here.map(({ body }) => body)) * (BITE[star - 1] ?? 1)));
  const usual = here.sort((a, b) => a.squad - b.squad)[here.length >> 1];
  const rally = usual ? tollOf(Array(NEST_LORDS).fill(usual), { ...NEST_STROKE, atk }) : 0;
  const max = Math.max(1000, Math.round(rally * (RALLIES[star - 1] ?? 1)));
  const nest: Nest = { x: place.x, y: place.y, star, hp: max, max, atk, hits: {} };
  nests.add(now + LIFE_MS, nest);
}

/** The nest in a fight; what gets through its shield is `share` of each blow, so that it holds out for so much longer. */
const fighterOf = ({ star, hp, max, atk }: StoredNest, share: number): Fighter => ({
  name: nestSign(star),
  cls: 'warrior',
  level: 20 * star,
  atk,
  hp: Math.round(hp / share),
  max: Math.round(max / share),
  ...NEST_STROKE,
  mon: 'wb',
});

function find({ nests }: NestDesk, id: unknown): ReturnType<Nests['find']> {
  const now = moment();
  const nest = nests.all().find((one) => one.id === id && stands(one, now));
  return nest ? { ...nest, name: nestSign(nest.star) } : null;
}

/** What its fall brings a lord in gold. */
function goldOf({ play }: WarDesk, account: number, { star, share, leads, champion }: Striker): number {
  const minutes = (DARK_NESTS[star - 1]?.mins ?? 0) * share * (leads ? 1 + NEST_OPENER_BONUS : 1);
  return Math.round(minutes * heirOf(play, account, champion).income);
}

function pay(war: WarDesk, nests: NestStore, account: number, striker: Striker): void {
  const { play, allied } = war;
  const { nest, star, day, share, leads, best, capped, champion } = striker;
  const spoils = DARK_NESTS[star - 1];
  if (!spoils) return;
  const { w, hero } = heirOf(play, account, champion);
  nests.countPrize(account, day);
  play.order(account, w, '_nestPrize', {
    foe: nestSign(star),
    gold: goldOf(war, account, striker),
    mats: Object.fromEntries(Object.entries(spoils.mats).map(([id, n]) => [id, Math.max(1, Math.round(n * share))])),
    ley: capped ? 0 : spoils.ley,
    titan: !capped && best ? spoils.titan : 0,
    chests: !capped && leads ? spoils.chest : 0,
    hero,
    capped,
  });
  allied.earn(account, spoils.akce, `nest:${nest}`);
}

/** Everybody who has ever struck it gets his share; the day's first ones are full. */
function strikersOf({ play, nests }: NestDesk, fallen: StoredNest, opener: number): Map<number, Striker> {
  const hits = Object.entries(fallen.hits)
    .map(([id, dealt]) => [Number(id), dealt] as const)
    .filter(([id]) => play.accounts.byId(id));
  const mean = hits.reduce((sum, [, dealt]) => sum + dealt, 0) / hits.length;
  const most = Math.max(...hits.map(([, dealt]) => dealt));
  const about = { nest: fallen.id, star: fallen.star, day: dayKey(moment()) };
  return new Map(
    hits.map(([account, dealt]) => {
      const capped = nests.prizes(account, about.day) >= NEST_FULL_PRIZES;
      const share = clamp(dealt / Math.max(1, mean), ...NEST_SPAN) * (capped ? 0.5 : 1);
      const part = { share, leads: account === opener, best: dealt === most, capped };
      return [account, { ...about, ...part, champion: fallen.champions?.[account] }];
    }),
  );
}

/** Tells a squad how it went, and sends it home. */
function dismiss(
  desk: NestDesk,
  squads: readonly StoredTrip[],
  squad: StoredTrip,
  told: {
    readonly damage: number;
    readonly outcome: 0 | 1 | typeof GONE | typeof FEW;
    readonly split: boolean;
    readonly dead: readonly number[];
    readonly gold?: number;
    readonly more: object;
  },
): void {
  const { play, reports, nameOf, parties, hurt } = desk;
  const { damage, outcome, split, dead, gold, more } = told;
  const { account, w, id, foe, nest } = squad;
  const heroes = deadOf(squads, squad, dead);
  const until = heroes.length ? moment() + HURT_MS : 0;
  if (until) hurt.add(account, until);
  const met = outcome < GONE;
  const brief = { side: 'att', foe, nest, won: outcome === 1, deadAtt: heroes.length, rally: squads.length };
  const names = { attName: nameOf(account), defName: foe, dealt: damage, hurt: heroes.length };
  const news = {
    ...(gold && { gold }),
    ...(!met && { bounced: true }),
    ...(outcome === FEW && { apart: true }),
    ...(split && { split }),
  };
  reports.add(account, { ...brief, ...news }, { ...names, ...more });
  play.order(account, w, '_nestRep', { raid: id, heroes, hurt: until, damage, outcome, foe, split });
  // They have never left the city where they gathered.
  if (outcome === FEW) parties.recall(squad);
  else parties.turn(squad, { won: outcome === 1 });
}

function none(desk: NestDesk, squads: readonly StoredTrip[], outcome: typeof GONE | typeof FEW): void {
  for (const squad of squads) dismiss(desk, squads, squad, { damage: 0, outcome, split: false, dead: [], more: {} });
}

function fight(desk: NestDesk, squads: readonly StoredTrip[], star: number, over: () => void): void {
  const { play, allied, race, nameOf, nests } = desk;
  const [lead] = squads;
  const nest = find(desk, lead?.nest);
  const ally = lead ? calledFor(desk, lead) : 0;
  const say = (key: string, args: Readonly<Record<string, number>>): void => {
    if (ally) allied.say(ally, `nest.sys.${key}`, args);
  };
  if (!lead || !nest) {
    play.together(() => {
      over();
      none(desk, squads, GONE);
      say('gone', { nest: star });
    });
    return;
  }
  const share = nestShare(
    nest.star,
    squads.flatMap(({ party }) => party.map(({ cls }) => cls)),
  );
  const foe = fighterOf(nest, share);
  const { fighters, timeline, damage: blows, dealt, dead, champion } = clash(squads, foe);
  const damage = Math.round(blows * share);
  const hits = { ...nest.hits };
  for (const [i, { account }] of squads.entries())
    hits[account] = (hits[account] ?? 0) + Math.round(damage * (dealt[i] ?? 0));
  const left = Math.max(0, nest.hp - damage);
  const killed = left < 1;
  /** Its shield has held, and kept it standing. */
  const split = share < 1 && !killed;
  const { name: _name, ...stored } = nest;
  const struck = { ...stored, hp: left, hits, champions: hardest(nest.champions, squads.map(champion)) };
  const after: StoredNest = { ...struck, ...(killed && { until: moment() }) };
  const who = squads.map(({ account }, i) => ({
    name: nameOf(account),
    dmg: Math.round(damage * (dealt[i] ?? 0)),
  }));
  const strikers = killed ? strikersOf(desk, after, lead.account) : new Map<number, Striker>();
  play.together(() => {
    over();
    nests.keep(after);
    for (const [i, squad] of squads.entries()) {
      const battle = { att: fighters, def: [foe], timeline, left, who, ...ownPart(squads, squad, dead) };
      const more = { ...battle, star: nest.star, attDead: dead.map((place) => fighters[place]?.name ?? '') };
      const striker = strikers.get(squad.account);
      const gold = striker ? goldOf(desk, squad.account, striker) : 0;
      dismiss(desk, squads, squad, { damage: who[i]?.dmg ?? 0, outcome: killed ? 1 : 0, split, dead, gold, more });
      race.score(squad.account, 'nest');
      race.score(squad.account, 'rally');
    }
    for (const [account, striker] of strikers) desk.prize(account, striker);
    if (killed) say('kill', { nest: star, dmg: damage });
    else say('hit', { nest: star, dmg: damage, pct: Math.max(1, Math.round((100 * left) / nest.max)) });
    if (split) say('split', { nest: star });
  });
}

export function openNests(war: WarDesk, { parties, hurt }: { parties: Parties; hurt: Fallen }): Nests {
  const nests = openNestStore(war.db);
  const prize = war.play.owed<Striker>('nest', (account, striker) => pay(war, nests, account, striker));
  const desk: NestDesk = { ...war, parties, hurt, nests, prize };
  const { world, allied } = desk;
  return {
    find: (id) => find(desk, id),
    live: (account, now) =>
      nests
        .all()
        .filter((nest) => stands(nest, now))
        .map(({ id, x, y, star, hp, max, atk, until, hits }) => ({
          id,
          x,
          y,
          star,
          hp: Math.round(hp),
          max,
          atk,
          until,
          players: Object.keys(hits).length,
          ...(hits[account] && { mine: Math.round(hits[account]) }),
        })),
    few(squads, star) {
      none(desk, squads, FEW);
      const ally = allied.of(squads[0]?.account ?? 0);
      const n = new Set(squads.map(({ account }) => account)).size;
      if (ally) allied.say(ally, 'nest.sys.few', { nest: star, n, min: NEST_LORDS });
    },
    fight: (squads, star, over) => fight(desk, squads, star, over),
    tick(now) {
      nests.forget(now - PAUSE_MS);
      const wanted = clamp(nests.alliances() + COUNT.more, COUNT.least, COUNT.most);
      if (world.sites().length && nests.all().length < wanted) spawn(desk, now);
    },
  };
}
