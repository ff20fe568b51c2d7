/*
 * Tests which slip `tellAfter` shows when a battle, a keep or a whole war is decided, and that
 * `shutAfter` closes it for good. Each test builds a bare view and a scene, then moves the clock
 * `vt` or the owner between calls. The calls build on each other, because the view's `after`
 * remembers the battle watched, the owner at that time and what has been closed. Changing their
 * order changes what is tested.
 */
import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { KEEP_ZONES, keepName } from '../../core/tables/keep';
import { keepZoneName } from '../../windows/keep/keeplabels';
import { shutAfter, tellAfter } from './after';
import type { KeepScene } from './records';
import { watchCrown } from './triumph';
import type { KeepLiveView } from './view';

const owner = { name: 'Sun', tag: 'SUN', color: 0 };
/**
 * Places in the zone table of keep 0, used both as indices and as zone ids.
 */
const [NORTH, OUT, HALL] = [0, 4, 6];

/** A view of the Great Keep whose last battle, 10 seconds long, was fought in `zone`; `left` is who stood at its end. */
function viewOf(zone: number, left: readonly [us: number, them: number, gate?: number], second: number) {
  const wave = {
    id: 7,
    keep: 0,
    zone,
    at: 0,
    ms: 1000,
    input: { a: { tag: 'WLF', f: [{}] }, b: { tag: 'SUN', f: [{}, { st: 1 }] } },
  };
  // One fighter attacks and two entries defend. The second defender, marked `st: 1`, takes the
  // gate's number, or the guards' when none is given. `[0, 1, 0]` thus becomes `[[0], [1, 0]]`:
  // attackers gone, guards standing, gate down. The battle is won once the guards are at 0,
  // whatever the gate says.
  const out = { end: 10, hp: [[left[0]], [left[1], left[2] ?? left[1]]], won: left[1] <= 0 };
  const after = { hidden: true, innerHTML: '' };
  const line = { hidden: false };
  const view = {
    cfg: { k: 0, ally: 'SUN', panel: { mayGuard: () => true, mayAttack: () => true } },
    hud: { after },
    world: { zones: KEEP_ZONES[0] },
    vt: 1000 * second,
    show: { active: false },
    fight: { zone, wave, out },
    after: { watched: null, over: false, shut: null, crown: null },
    triumph: { rockets: 0 },
    news: { lines: [{ key: 'wave:7', line }] },
  };
  return { view: view as unknown as KeepLiveView, after, line };
}

/**
 * Just one zone has a battle under way, wave 8 at `OUT`, so a slip that leads on to another battle
 * has to lead there.
 */
const scene = (more: Partial<KeepScene> = {}): KeepScene => ({
  k: 0,
  owner,
  stone: [1, 1],
  mine: [],
  war: { state: 'war', from: 0, to: 0 },
  zones: (KEEP_ZONES[0] ?? []).map(({ id }) => ({ id, ...(id === OUT && { wave: 8 }) })),
  ...more,
});

test.each([
  ['a gate that was broken', NORTH, [1, 0], t('klv.after.open', { zone: keepZoneName(0, OUT) })],
  ['a gate that held', NORTH, [1, 1], t('klv.after.held')],
  ['a gate before which nobody is left', NORTH, [0, 1], t('klv.after.routed')],
  ['a gate that fell, but not its guards', NORTH, [0, 1, 0], t('klv.after.breach')],
  ['the hall', HALL, [1, 0], t('klv.after.stone', { keep: keepName(0) })],
] as const)(
  'after the battle for %s one is told what comes of it, and where the next is fought',
  (_, zone, left, text) => {
    const { view, after, line } = viewOf(zone, left, 5);
    // At second 5 of 10 the battle is noted but not yet told, and its line in the news stays.
    tellAfter(view, scene());
    expect([after.hidden, line.hidden]).toEqual([true, false]);
    view.vt = 11_000;
    tellAfter(view, scene());
    expect(after).toMatchObject({ hidden: false, innerHTML: expect.stringContaining(text) });
    expect(after.innerHTML).toContain(`data-z="${OUT}"`);
    // The news beside it says the same.
    expect(line.hidden).toBe(true);
    // Closing notes the wave's id, so the next call keeps the slip hidden and gives the news line
    // back.
    shutAfter(view);
    tellAfter(view, scene());
    expect([after.hidden, line.hidden]).toEqual([true, false]);
  },
);

test('of two rivals before a zone neither has defended it', () => {
  const { view, after } = viewOf(OUT, [1, 1], 11);
  // The clash is checked before the numbers; with `[1, 1]` the text would otherwise say that the
  // gate held.
  Object.assign(view.fight.wave ?? {}, { clash: true });
  tellAfter(view, scene({ zones: [] }));
  expect(after.innerHTML).toContain('[SUN] and [WLF] clashed');
  expect(after.innerHTML).toContain(t('klv.after.clash'));
});

test('a battle that was broken off as the keep fell has no end to tell of', () => {
  const { view, after } = viewOf(NORTH, [1, 0], 5);
  const fallen = scene({ owner: { ...owner, tag: 'OAK' } });
  tellAfter(view, fallen);
  Object.assign(view.fight, { wave: null, out: null });
  // The battle is dropped here, while the clock stands at 5, which is before 10 - 2 = 8. Without
  // this call the one at second 11 would find it past its end and show its slip.
  tellAfter(view, fallen);
  view.vt = 11_000;
  tellAfter(view, fallen);
  expect(after.hidden).toBe(true);
});

test('who has lost his keep is told who holds it, and may win it back', () => {
  const { view, after } = viewOf(HALL, [1, 0], 5);
  // Notes `SUN` as the owner during the battle. Were the first call made after the change, `OAK`
  // would be noted and no loss seen.
  tellAfter(view, scene());
  view.vt = 11_000;
  tellAfter(view, scene({ owner: { ...owner, tag: 'OAK' } }));
  expect(after.innerHTML).toContain(t('klv.after.fallen', { tag: 'OAK' }));
  expect(after.innerHTML).toContain('kgo');
});

test.each([
  ['lost', ['OAK'], t('klv.after.fallen', { tag: 'OAK' }), 'kgo'],
  ['lost and taken once more', ['OAK', 'ELM'], t('klv.after.fallen', { tag: 'ELM' }), 'kgo'],
  ['won', ['SUN'], t('klv.ours', { keep: keepName(0) }), 'kgd'],
] as const)('a keep that is %s while he looks elsewhere has a slip until he closes it', (_, tags, text, order) => {
  // No zone has the index -1, so the view does not count as looking into the hall, where a
  // battle's slip would tell the news instead.
  const { view, after } = viewOf(-1, [1, 1], 5);
  Object.assign(view.fight, { wave: null, out: null });
  Object.assign(view, { hud: { ...view.hud, ban: { classList: { add() {}, toggle() {} } } } });
  Object.assign(view.cfg, { host: { sfx() {} } });
  Object.assign(view.world, { P: { hallTop: 14 } });
  view.triumph.lord = tags[0] === 'SUN' ? 'OAK' : 'SUN';
  for (const tag of tags) watchCrown(view, scene({ owner: { ...owner, tag } }), false);
  const now = scene({ owner: { ...owner, tag: tags.at(-1) ?? '' } });
  // While `rockets` is above 0 the slip stays hidden.
  view.triumph.rockets = 0;
  tellAfter(view, now);
  expect(after).toMatchObject({ hidden: false, innerHTML: expect.stringContaining(text) });
  expect(after.innerHTML).toContain(order);
  shutAfter(view);
  tellAfter(view, now);
  expect(after.hidden).toBe(true);
});

test('when the war has ended its slip takes the place of the last battle, until it is closed', () => {
  const { view, after } = viewOf(HALL, [0, 1], 11);
  const ks = { log: [{ t: 0, k: 'end' }], squads: [], my: [] } as unknown as NonNullable<KeepScene['ks']>;
  tellAfter(view, scene());
  // Closes the slip of the battle, not that of the war: the end of the war clears what was closed,
  // so the next call shows a slip again.
  shutAfter(view);
  tellAfter(view, scene({ war: { state: 'settle', from: 0, to: 0 }, ks }));
  expect(after.innerHTML).toContain(t('keep.sys.won', { keep: keepName(0) }));
  expect(after.innerHTML).toContain('kgd');
  // Whoever has all his guards there already can only leave.
  Object.assign(view.cfg.panel ?? {}, { mayGuard: () => false });
  tellAfter(view, scene({ war: { state: 'settle', from: 0, to: 0 }, ks }));
  expect(after.innerHTML).toContain('data-leave');
  expect(after.innerHTML).not.toContain('kgd');
  shutAfter(view);
  // The next week has begun, and he is still there.
  tellAfter(view, scene({ war: { state: 'idle', from: 0, to: 0 } }));
  // Once over, the war stays over for this view even in state `idle`, so the closed slip does not
  // give way to the old battle.
  expect(after.hidden).toBe(true);
});
