/*
 * Plays seconds of simulated frames to the governor and looks at what becomes of the picture. The
 * lengths matter: the first ten seconds aren't judged, a step down needs four heavy seconds among
 * the last five, and a changed picture brings three seconds of pause. Phones start with easing on
 * and desks with it off, so a desk can only lose the ultra look and be told.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type PacedPage, startOn } from './testdevice';

afterEach(() => vi.unstubAllGlobals());

/** Seconds of frames, each with so much work; one in so many is drawn. */
function draw({ governor, frame }: PacedPage, seconds: number, work: number, fps = 30, every = 1): void {
  for (let i = 0; i < seconds * fps; i++) {
    governor.governorSample(work, i % every === 0, 30);
    frame(1000 / fps);
  }
}

const phone = { touch: true, pixelRatio: 3, stored: { vd_gfxq: 'high' } };
/**
 * At 30 frames a second 80 percent of 33.3 ms may be used, about 26.7 ms: 30 is too much, while 4
 * leaves plenty of room.
 */
const HEAVY = 30;
const LIGHT = 4;

test('a struggling phone is eased step by step and gets the picture back when it has room', async () => {
  const page = await startOn(phone);
  const full = page.gfx.quality();
  // Nothing is judged in the first seconds.
  draw(page, 9, HEAVY);
  expect(page.gfx.quality()).toEqual(full);
  draw(page, 8, HEAVY);
  const eased = page.gfx.quality();
  // Neither the ultra look nor a middle resolution is in force, so easing them would change nothing.
  expect(eased).toMatchObject({ auto: 3, res: 'low', pixelRatio: 0.75, shadowDim: false });
  draw(page, 45, LIGHT);
  expect(page.gfx.quality()).toMatchObject({ res: full.res, pixelRatio: full.pixelRatio });
});

test('what nobody sees is not taken away', async () => {
  const page = await startOn(phone);
  page.governor.setGovernorScene(false, false);
  // Some 15 seconds in, the resolution falls at level 3. After the pause and five more seconds,
  // unseen shadows and rain are passed over and folk goes at level 6.
  draw(page, 28, HEAVY);
  expect(page.gfx.quality()).toMatchObject({ auto: 6, folk: false, fxScale: 1 });
});

test('a step up that proves too much is barred for some minutes', async () => {
  const page = await startOn(phone);
  const resAfter = (seconds: number, work: number): string => {
    draw(page, seconds, work);
    return page.gfx.quality().res;
  };
  expect([resAfter(17, HEAVY), resAfter(32, LIGHT), resAfter(12, HEAVY)]).toEqual(['low', 'mid', 'low']);
  // The relapse bars the step up for five minutes: 120 light seconds are too few, 360 are enough.
  expect([resAfter(120, LIGHT), resAfter(240, LIGHT)]).toEqual(['low', 'mid']);
});

test('a desk that cannot hold the ultra look loses it for days', async () => {
  const page = await startOn();
  expect(page.gfx.quality().ultra).toBe(true);
  draw(page, 20, HEAVY);
  expect(page.gfx.quality().ultra).toBe(false);
  expect(Number(localStorage.getItem('vd_gfxdn'))).toBeGreaterThan(0);
  // Also lets the player be told anew, so the next heavy seconds can take the look away again.
  page.gfx.setGfxQuality('ultra');
  draw(page, 20, HEAVY);
  expect(page.gfx.quality().ultra).toBe(false);
});

test('a desk that draws five frames a second is told of, and one that has little to draw is not', async () => {
  const page = await startOn();
  const told = vi.fn();
  page.gfx.onUltraDropped(told);
  // Five pictures a second of 4 ms each are too few to judge; five of 190 ms fill 950 ms and count
  // as heavy.
  draw(page, 30, LIGHT, 30, 6);
  expect([page.gfx.quality().ultra, told.mock.calls.length]).toEqual([true, 0]);
  draw(page, 10, 190, 5);
  expect([page.gfx.quality().ultra, told.mock.calls.length]).toEqual([false, 1]);
});

test.each([
  ['with the ultra look', 'ultra'],
  ['without it', 'high'],
])('a desk that draws one uneven frame a second hears of it once within a minute, %s', async (_look, vd_gfxq) => {
  const page = await startOn({ stored: { vd_gfxq } });
  const told = vi.fn();
  page.gfx.onUltraDropped(told);
  // The 3100 is longer than the governor's limit for stale windows, yet a page that keeps running
  // must not lose its history.
  const GAPS = [700, 1300, 3100, 900, 400, 1600, 1000];
  let calls = 0;
  for (let passed = 0, i = 0; passed < 180_000; i++) {
    const gap = GAPS[i % GAPS.length] ?? 0;
    // The graphics card is the slow part: the page itself has little to do, and now and then nothing to draw.
    page.governor.governorSample(40, i % 4 > 0);
    page.frame(gap);
    passed += gap;
    if (passed < 60_000) calls = told.mock.calls.length;
  }
  expect([calls, told.mock.calls.length]).toEqual([1, 1]);
});

test('frames that the renderer did not draw count for nothing', async () => {
  const page = await startOn(phone);
  // The first frame still counts as new, but it falls into the seconds that aren't judged.
  page.governor.setFrameSource(() => 7);
  draw(page, 30, HEAVY);
  expect(page.gfx.quality().auto).toBe(0);
});
