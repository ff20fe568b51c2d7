import { decodeFace, faceKey, isEmptyFace, isMuralFrame, MURAL_PANELS } from '../../src/core/mural';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../src/core/spans';
import { frameOpen, paintOpen } from '../../src/game/online/muralunlocks';
import type { RefusalOf } from '../../src/net/refusals';
import type { Database } from '../database';
import type { Account, Operation, Operations } from '../http';
import { allowed } from './attempts';
import { type MuralStore, openMuralStore } from './muralstore';
import type { Play } from './play';
import type { Ties } from './social/ties';

/** The pictures on the city walls, and what other lords think of them. */

const SAVES = { most: 60, within: MINUTE_MS } as const;
const REPORTS = { most: 10, within: DAY_MS } as const;
const REASONS: readonly unknown[] = ['lewd', 'hate', 'abuse', 'spam', 'other'];
/** So many lords' reports take a face from everybody's sight. Accounts that were only made to report don't count. */
const REPORTS_TO_HIDE = 3;
const REPORTER = { hall: 3, age: WEEK_MS } as const;

const isWorld = (v: unknown): v is 0 | 1 => v === 0 || v === 1;
const isLord = (v: unknown): v is number => Number.isSafeInteger(v);

/** The key of the face that a call is about; nothing when there is no such face. */
function keyOf({ panel, face }: { readonly panel?: unknown; readonly face?: unknown }): number | undefined {
  const sound = Number.isInteger(panel) && (panel as number) >= 0 && (panel as number) < MURAL_PANELS;
  return sound && (face === 0 || face === 1) ? faceKey(panel as number, face) : undefined;
}

interface MuralDesk {
  readonly play: Play;
  readonly ties: Ties;
  readonly murals: MuralStore;
  areFriends(one: number, other: number): boolean;
}

/** The same lord, an ally or a friend. */
function near({ ties, areFriends }: MuralDesk, one: number, other: number): boolean {
  const ally = ties.ally(one);
  return one === other || (ally > 0 && ally === ties.ally(other)) || areFriends(one, other);
}

const fetchMurals =
  (desk: MuralDesk): Operation<'fetchMurals'> =>
  (who, { world, city = who?.id, scope }) => {
    if (!who) return { err: 'auth' };
    if (!isWorld(world) || !isLord(city)) return { err: 'mural.err.bad' };
    const { murals } = desk;
    const faces = scope === 'ally' && !near(desk, who.id, city) ? [] : murals.facesFor(who.id, city, world);
    return { faces, lk: murals.likesOf(city, world, who.id) };
  };

// What a lord hangs on his wall

/**
 * Why he may not, going by the last save of his city. What hangs there may be changed with its own paints and frame: a New
 * Age closes them for a while.
 */
async function refusal(
  { play, murals }: MuralDesk,
  who: Account,
  { world, k, fr, cells }: { world: 0 | 1; k: number; fr: string; cells: Uint8Array },
): Promise<RefusalOf<'saveMural'> | undefined> {
  const wall = await play.look(who.id, { about: 'mural', w: world });
  if (!play.accounts.byId(who.id)) return 'auth';
  if (!wall || k >> 1 >= wall.panels) return 'mural.err.locked';
  const { unlocks } = wall;
  const old = murals.face(who.id, world, k);
  if (!isMuralFrame(fr) || !(frameOpen(unlocks, fr) || fr === old?.fr)) return 'mural.err.frame';
  const used = new Set(old && decodeFace(old.d));
  return cells.every((paint) => paintOpen(unlocks, paint) || used.has(paint)) ? undefined : 'mural.err.paint';
}

const hiddenAs = (face?: { readonly hide: number }) => (face?.hide ? ({ hide: face.hide === 2 ? 2 : 1 } as const) : {});

const saveMural =
  (desk: MuralDesk): Operation<'saveMural'> =>
  async (who, args) => {
    if (!who) return { err: 'auth' };
    const { world, d, fr, t } = args;
    const k = keyOf(args);
    if (!isWorld(world) || k === undefined || typeof d !== 'string' || typeof fr !== 'string')
      return { err: 'mural.err.bad' };
    const cells = decodeFace(d);
    if (!cells) return { err: 'mural.err.bad' };
    const { play, ties, murals } = desk;
    const bare = fr === '' && isEmptyFace(cells);
    // What he has painted he may always take down.
    if (ties.muted(who.id) && !bare) return { err: 'mural.err.muted' };
    if (!allowed(`murals ${who.id}`, SAVES)) return { err: 'mural.err.rate' };
    const err = await refusal(desk, who, { world, k, fr, cells });
    if (err) return { err };
    // A picture that had to wait for its page doesn't take the place of a newer one.
    if (typeof t === 'number' && murals.changed(who.id, world, k) > t) return {};
    const before = murals.face(who.id, world, k);
    if (before?.d === d && before?.fr === fr) return hiddenAs(before);
    play.together(() => {
      if (bare) murals.remove(who.id, world, k, Date.now());
      else murals.put(who.id, world, k, d, fr, Date.now());
      // A new frame makes no other picture.
      if (before?.d !== d) murals.forgive(who.id, world, k);
    });
    return hiddenAs(murals.face(who.id, world, k));
  };

// What others think of it

const muralReport =
  ({ play, murals }: MuralDesk): Operation<'muralReport'> =>
  (who, args) => {
    if (!who) return { err: 'auth' };
    const { city, world, reason } = args;
    const k = keyOf(args);
    const sound = REASONS.includes(reason) && city !== who.id;
    if (!isWorld(world) || k === undefined || !isLord(city) || !sound) return { err: 'mural.err.bad' };
    const face = murals.face(city, world, k);
    // Another picture may hang there by now.
    if (face?.hide !== 0 || (typeof args.t === 'number' && face.t !== args.t)) return { err: 'mural.err.gone' };
    if (murals.reporters(city, world, k).some(({ account }) => account === who.id)) return { err: 'mural.err.dup' };
    if (!allowed(`mural reports ${who.id}`, REPORTS)) return { err: 'mural.err.rateRep' };
    murals.report(city, world, k, who.id, reason);
    const since = Date.now() - REPORTER.age;
    const heard = murals
      .reporters(city, world, k)
      .filter(
        ({ account, made, heard }) => !heard && made < since && (play.towns.card(account)?.hall ?? 0) >= REPORTER.hall,
      );
    const hidden = heard.length >= REPORTS_TO_HIDE;
    if (hidden) murals.hide(city, world, k);
    return { hidden };
  };

const muralLike =
  ({ play, murals }: MuralDesk): Operation<'muralLike'> =>
  (who, { city, world }) => {
    if (!who) return { err: 'auth' };
    if (!isWorld(world) || !isLord(city)) return { err: 'mural.err.bad' };
    const visits = [...play.towns.all()].some(
      ({ id, watchers }) => id === city && [...watchers].some(({ account }) => account.id === who.id),
    );
    if (!visits || city === who.id) return { err: 'mural.err.visit' };
    if (!murals.facesFor(who.id, city, world).length) return { err: 'mural.err.empty' };
    if (murals.likesOf(city, world, who.id).me) return { err: 'mural.err.liked' };
    murals.like(city, world, who.id, Date.now());
    return { lk: murals.likesOf(city, world, who.id) };
  };

const muralTop =
  ({ play, ties, murals }: MuralDesk): Operation<'muralTop'> =>
  (who, { world }) => {
    if (!who) return { err: 'auth' };
    if (!isWorld(world)) return { err: 'mural.err.bad' };
    const list = murals.best(world).flatMap((city) => {
      const faces = murals.facesFor(who.id, city, world).filter((one) => !one.hide);
      const name = play.accounts.byId(city)?.name;
      if (!name || !faces.length) return [];
      const { n, wk } = murals.likesOf(city, world, who.id);
      return [{ u: city, name, tag: ties.tag(city), n, wk, faces: faces.map(({ k, d, fr }) => ({ k, d, fr })) }];
    });
    const { n, wk } = murals.likesOf(who.id, world, who.id);
    return { list, id: who.id, me: { n, wk } };
  };

export function openMurals(
  db: Database,
  needs: Omit<MuralDesk, 'murals'>,
): Operations<'fetchMurals' | 'saveMural' | 'muralReport' | 'muralLike' | 'muralTop'> {
  const desk: MuralDesk = { ...needs, murals: openMuralStore(db) };
  return {
    fetchMurals: fetchMurals(desk),
    saveMural: saveMural(desk),
    muralReport: muralReport(desk),
    muralLike: muralLike(desk),
    muralTop: muralTop(desk),
  };
}
