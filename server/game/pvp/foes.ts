import { randomInt } from 'node:crypto';
import { WEEK_MS } from '../../../src/core/spans';
import type { Fighter } from '../../../src/core/types/battle';
import { fieldPower } from '../../../src/game/battles/resolve';
import { ARENA_TEAM, PVP_TACTICS } from '../../../src/game/online/pvp';
import { answerOrNull } from '../faults';
import { REALM_LORDS } from '../realmlords';
import type { PvpDesk } from './desk';
import type { Foe } from './fights';
import { shadowsOf } from './shadows';

/** Whom a lord can meet in the arena: others of his rating, and Shadow Lords where there are too few. */

const FOES = 6;
/** Real lords among them, and how many are looked at for that. */
const REAL_FOES = 3;
const REAL_TRIES = 8;
/** Whoever hasn't been here for so long is left in peace. */
const ACTIVE_MS = WEEK_MS;
/** Shadow Lords from the weakest to the strongest, as shares of the own team, with what that does to their rating. */
const SHADOWS = [
  [0.75, -100],
  [0.85, -50],
  [0.95, 0],
  [1.02, 40],
  [1.1, 80],
] as const;

export const nameOf = ({ play }: PvpDesk, account: number): string => play.accounts.byId(account)?.name ?? '?';
export const tagOf = ({ members }: PvpDesk, account: number): string =>
  members.alliance(members.of(account)?.ally ?? 0)?.tag ?? '';

/** A lord with the team that he has at hand; null when nobody of it can fight. */
export async function realFoe(desk: PvpDesk, account: number): Promise<Foe | null> {
  const { play, lords } = desk;
  const fighters = play.look(account, { about: 'fighters', ids: 'team', at: Date.now(), most: ARENA_TEAM });
  const team = await answerOrNull(`The team of ${account}`, fighters);
  if (!team?.f.length) return null;
  const { rating, banner } = lords.get(account);
  const tag = tagOf(desk, account);
  const about = { id: account, ai: false, name: nameOf(desk, account), ...(tag && { tag }), banner, rating };
  return { ...about, power: fieldPower(team.f), n: team.f.length, ...team };
}

async function nearLords(desk: PvpDesk, account: number): Promise<Foe[]> {
  const { play, lords, seenSince } = desk;
  const { rating } = lords.get(account);
  const here = new Set(seenSince(Date.now() - ACTIVE_MS));
  const near = play.towns
    .cards()
    .filter(({ id, realm }) => id !== account && realm > 0 && here.has(id))
    .map(({ id }) => ({ id, far: Math.abs(lords.get(id).rating - rating), lot: randomInt(2 ** 32) }))
    // In a new season all are equals: else everybody would meet the same three.
    .sort((a, b) => a.far - b.far || a.lot - b.lot)
    .slice(0, REAL_TRIES);
  const found: Foe[] = [];
  for (const { id } of near) {
    const foe = found.length < REAL_FOES ? await realFoe(desk, id) : null;
    if (foe) found.push(foe);
  }
  return found;
}

function shadowFoes(team: readonly Fighter[], rating: number, count: number): Foe[] {
  const from = randomInt(REALM_LORDS.length);
  const power = fieldPower(team);
  return Array.from({ length: count }, (_, i) => {
    const step = Math.round((i * (SHADOWS.length - 1)) / Math.max(1, count - 1));
    const [share, more] = SHADOWS[step] ?? SHADOWS[2];
    const { id = -1, name = '?' } = REALM_LORDS[(from + i) % REALM_LORDS.length] ?? {};
    const f = shadowsOf(team, team.length, power * share);
    const tac = PVP_TACTICS[randomInt(PVP_TACTICS.length)] ?? 'charge';
    const about = { id, ai: true, name, banner: 0, rating: Math.max(0, rating + more) };
    return { ...about, power: fieldPower(f), n: f.length, f, tac };
  });
}

/** The weakest first; Shadow Lords need a team to be made after. */
export async function findFoes(desk: PvpDesk, account: number): Promise<Foe[]> {
  // Whom he has on his list may be others when he fights.
  const best = (at: number | null) => desk.play.look(account, { about: 'fighters', ids: 'best', at, most: ARENA_TEAM });
  const home = await best(Date.now());
  // While all are out or hurt, those whom he finds are for the time after that.
  const team = home?.f.length ? home : await best(null);
  if (!team?.f.length) return [];
  const real = await nearLords(desk, account);
  const shadows = shadowFoes(team.f, desk.lords.get(account).rating, FOES - real.length);
  return [...real, ...shadows].sort((a, b) => a.power - b.power);
}
