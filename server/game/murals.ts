import { decodeFace, faceKey, isEmptyFace, isMuralFrame, MURAL_PANELS, type MuralLikes } from '../../src/core/mural';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../src/core/spans';
import { frameOpen, paintOpen } from '../../src/game/online/muralunlocks';
import type { Database } from '../database';
import type { Account, Operation, Operations } from '../http';
import { allowed } from './attempts';
import type { Play } from './play';
import type { Ties } from './social/ties';

/** The pictures on the city walls, and what other lords think of them. */

const SAVES = { most: 60, within: MINUTE_MS } as const;
const REPORTS = { most: 10, within: DAY_MS } as const;
const REASONS: readonly unknown[] = ['lewd', 'hate', 'abuse', 'spam', 'other'];
/** So many lords' reports take a face from everybody's sight. */
const REPORTS_TO_HIDE = 3;
const TOP = 20;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS murals (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    world INTEGER NOT NULL,
    k INTEGER NOT NULL,
    d TEXT NOT NULL,
    fr TEXT NOT NULL,
    t INTEGER NOT NULL,
    /* 1 after reports; whoever runs the server sets 2 to remove a face. */
    hide INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (account, world, k)
  );
  CREATE TABLE IF NOT EXISTS mural_reports (
    city INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    world INTEGER NOT NULL,
    k INTEGER NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    reason TEXT NOT NULL,
    PRIMARY KEY (city, world, k, account)
  );
  CREATE TABLE IF NOT EXISTS mural_likes (
    city INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    world INTEGER NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    t INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS mural_likes_of ON mural_likes (world, city, t);
`;

interface FaceRow {
  readonly k: number;
  readonly d: string;
  readonly fr: string;
  readonly t: number;
  readonly hide: number;
}

const isWorld = (v: unknown): v is 0 | 1 => v === 0 || v === 1;

/** The key of the face that a call is about; nothing when there is no such face. */
function keyOf({ panel, face }: { readonly panel?: unknown; readonly face?: unknown }): number | undefined {
  const sound = Number.isInteger(panel) && (panel as number) >= 0 && (panel as number) < MURAL_PANELS;
  return sound && (face === 0 || face === 1) ? faceKey(panel as number, face) : undefined;
}

export function openMurals(
  db: Database,
  play: Play,
  { ties, areFriends }: { readonly ties: Ties; readonly areFriends: (one: number, other: number) => boolean },
): Operations<'fetchMurals' | 'saveMural' | 'muralReport' | 'muralLike' | 'muralTop'> {
  db.exec(SCHEMA);
  const own = db.prepare('SELECT k, d, fr, t, hide FROM murals WHERE account = ? AND world = ? ORDER BY k');
  // Nobody sees again what he has reported.
  const shown = db.prepare(
    `SELECT k, d, fr, t, hide FROM murals AS m WHERE account = ? AND world = ? AND hide = 0 AND NOT EXISTS
       (SELECT 1 FROM mural_reports AS r WHERE r.city = m.account AND r.world = m.world AND r.k = m.k AND r.account = ?)
     ORDER BY k`,
  );
  const one = db.prepare('SELECT k, d, fr, t, hide FROM murals WHERE account = ? AND world = ? AND k = ?');
  const put = db.prepare('REPLACE INTO murals (account, world, k, d, fr, t) VALUES (?, ?, ?, ?, ?, ?)');
  const remove = db.prepare('DELETE FROM murals WHERE account = ? AND world = ? AND k = ?');
  const hide = db.prepare('UPDATE murals SET hide = 1 WHERE account = ? AND world = ? AND k = ?');

  const reporters = db.prepare('SELECT account FROM mural_reports WHERE city = ? AND world = ? AND k = ?');
  const report = db.prepare('INSERT INTO mural_reports (city, world, k, account, reason) VALUES (?, ?, ?, ?, ?)');
  const forgive = db.prepare('DELETE FROM mural_reports WHERE city = ? AND world = ? AND k = ?');

  const like = db.prepare('INSERT INTO mural_likes (city, world, account, t) VALUES (?, ?, ?, ?)');
  const count = db.prepare(
    `SELECT count(*) AS n, coalesce(sum(t > ?3), 0) AS wk, coalesce(sum(t > ?3 AND account = ?4), 0) AS me
     FROM mural_likes WHERE world = ?2 AND city = ?1`,
  );
  const best = db.prepare(
    `SELECT city FROM mural_likes WHERE world = ? AND t > ? GROUP BY city ORDER BY count(*) DESC, city LIMIT ${TOP}`,
  );

  function likesOf(city: number, world: 0 | 1, who: Account): MuralLikes {
    const { n, wk, me } = count.get(city, world, Date.now() - WEEK_MS, who.id) as Record<'n' | 'wk' | 'me', number>;
    return { n, wk, me: me > 0 };
  }
  const facesFor = (who: Account, city: number, world: 0 | 1): FaceRow[] =>
    (city === who.id ? own.all(city, world) : shown.all(city, world, who.id)) as FaceRow[];

  /** The same lord, an ally or a friend. */
  function near(one: number, other: number): boolean {
    const ally = ties.ally(one);
    return one === other || (ally > 0 && ally === ties.ally(other)) || areFriends(one, other);
  }

  const fetchMurals: Operation<'fetchMurals'> = (who, { world, city = who?.id, scope }) => {
    if (!who) return { err: 'auth' };
    if (!isWorld(world) || !Number.isSafeInteger(city)) return { err: 'mural.err.bad' };
    const lord = city as number;
    const faces = scope === 'ally' && !near(who.id, lord) ? [] : facesFor(who, lord, world);
    return { faces, lk: likesOf(lord, world, who) };
  };

  /** Why the lord may not hang this on his wall, going by the last save of his city. */
  async function refusal(
    who: Account,
    world: 0 | 1,
    panel: number,
    cells: Uint8Array,
    fr: unknown,
  ): Promise<string | undefined> {
    const wall = await play.look(who.id, { about: 'mural', w: world });
    if (!play.accounts.byId(who.id)) return 'auth';
    if (!wall || panel >= wall.panels) return 'mural.err.locked';
    const { unlocks } = wall;
    if (!isMuralFrame(fr) || !frameOpen(unlocks, fr)) return 'mural.err.frame';
    return cells.every((paint) => paintOpen(unlocks, paint)) ? undefined : 'mural.err.paint';
  }

  const saveMural: Operation<'saveMural'> = async (who, args) => {
    if (!who) return { err: 'auth' };
    const { world, panel, d, fr } = args;
    const k = keyOf(args);
    const cells = typeof d === 'string' ? decodeFace(d) : null;
    if (!isWorld(world) || k === undefined || !cells) return { err: 'mural.err.bad' };
    if (ties.muted(who.id)) return { err: 'mural.err.muted' };
    if (!allowed(`murals ${who.id}`, SAVES)) return { err: 'mural.err.rate' };
    const err = await refusal(who, world, panel as number, cells, fr);
    if (err) return { err };
    const before = one.get(who.id, world, k) as FaceRow | undefined;
    // A hidden face stays hidden until something about it changes.
    if (before?.d === d && before?.fr === fr) return {};
    db.transaction(() => {
      if (fr === '' && isEmptyFace(cells)) remove.run(who.id, world, k);
      else put.run(who.id, world, k, d, fr, Date.now());
      forgive.run(who.id, world, k);
    })();
    return {};
  };

  const muralReport: Operation<'muralReport'> = (who, args) => {
    if (!who) return { err: 'auth' };
    const { city, world, reason } = args;
    const k = keyOf(args);
    const sound = isWorld(world) && k !== undefined && Number.isSafeInteger(city) && REASONS.includes(reason);
    if (!sound || city === who.id) return { err: 'mural.err.bad' };
    const face = one.get(city, world, k) as FaceRow | undefined;
    if (!face || face.hide) return { err: 'mural.err.gone' };
    const others = reporters.all(city, world, k) as { account: number }[];
    if (others.some(({ account }) => account === who.id)) return { err: 'mural.err.dup' };
    if (!allowed(`mural reports ${who.id}`, REPORTS)) return { err: 'mural.err.rateRep' };
    report.run(city, world, k, who.id, reason);
    const hidden = others.length + 1 >= REPORTS_TO_HIDE;
    if (hidden) hide.run(city, world, k);
    return { hidden };
  };

  const muralLike: Operation<'muralLike'> = (who, { city, world }) => {
    if (!who) return { err: 'auth' };
    if (!isWorld(world) || !Number.isSafeInteger(city)) return { err: 'mural.err.bad' };
    const lord = city as number;
    const visits = [...play.towns.all()].some(
      ({ id, watchers }) => id === lord && [...watchers].some(({ account }) => account.id === who.id),
    );
    if (!visits || lord === who.id) return { err: 'mural.err.visit' };
    if (!facesFor(who, lord, world).length) return { err: 'mural.err.empty' };
    if (likesOf(lord, world, who).me) return { err: 'mural.err.liked' };
    like.run(lord, world, who.id, Date.now());
    return { lk: likesOf(lord, world, who) };
  };

  const muralTop: Operation<'muralTop'> = (who, { world }) => {
    if (!who) return { err: 'auth' };
    if (!isWorld(world)) return { err: 'mural.err.bad' };
    const cities = best.all(world, Date.now() - WEEK_MS) as { city: number }[];
    const list = cities.flatMap(({ city }) => {
      const faces = facesFor(who, city, world).filter((face) => !face.hide);
      const name = play.accounts.byId(city)?.name;
      if (!name || !faces.length) return [];
      const { n, wk } = likesOf(city, world, who);
      return [{ u: city, name, tag: ties.tag(city), n, wk, faces: faces.map(({ k, d, fr }) => ({ k, d, fr })) }];
    });
    const { n, wk } = likesOf(who.id, world, who);
    return { list, id: who.id, me: { n, wk } };
  };
  return { fetchMurals, saveMural, muralReport, muralLike, muralTop };
}
