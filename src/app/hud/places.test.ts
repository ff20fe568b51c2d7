import { expect, test } from 'vitest';
import { type Box, EDGE, edgeMark, FLAG, flagPlace, GAP, markAbove, openPlace, type Place, slipPlace } from './places';

const box = (left: number, top: number, w: number, h: number): Box => ({ left, top, right: left + w, bottom: top + h });
const spread = ({ x, y, w }: Place, h = FLAG.h): Box => box(x, y, w, h);
const meet = (a: Box, b: Box): boolean => a.left < b.right && a.right > b.left && a.top < b.bottom && a.bottom > b.top;

/** The city's screen with its groups of buttons, and what else may lie on it. */
const PHONE = {
  screen: { w: 844, h: 390 },
  top: 44,
  held: [box(8, 50, 240, 50), box(8, 260, 250, 122), box(590, 260, 246, 122)],
};
const UPRIGHT = {
  screen: { w: 390, h: 844 },
  top: 90,
  held: [box(8, 104, 280, 46), box(8, 660, 180, 176), box(210, 660, 172, 176)],
};
const DESK = {
  screen: { w: 1440, h: 900 },
  top: 44,
  held: [box(8, 50, 320, 180), box(8, 760, 270, 132), box(1170, 760, 262, 132)],
};
const SIDE = box(553, 50, 285, 334);
const BOTTOM = box(6, 400, 378, 438);

test.each([
  ['a phone held sideways', PHONE, []],
  ['with a panel', PHONE, [SIDE]],
  ['with the advisor', PHONE, [box(290, 200, 270, 180)]],
  ['a phone held upright', UPRIGHT, []],
  ['with a panel', UPRIGHT, [BOTTOM]],
  ['a desk', DESK, []],
  ['with a panel and the bar of a selection', DESK, [box(1060, 50, 372, 560), box(470, 800, 500, 92)]],
])('flag and slip cover nothing: %s', (_name, { screen, top, held }, open) => {
  const all = [...held, ...open];
  const hung = flagPlace(all, screen, top + GAP);
  const flag = spread(hung);
  const slip = spread(slipPlace(all, screen, top + GAP, hung));
  for (const place of [flag, slip]) {
    expect(all.filter((one) => meet(one, place))).toEqual([]);
    expect(place.left >= EDGE && place.right <= screen.w - EDGE && place.bottom <= screen.h - EDGE).toBe(true);
    expect(place.right - place.left).toBeGreaterThanOrEqual(FLAG.least);
  }
  expect([flag.top < screen.h / 2, meet(flag, slip)]).toEqual([true, false]);
});

test('between the advisor and a panel a slip rather grows narrow than covers what he says', () => {
  const { screen, top } = UPRIGHT;
  const held = [box(8, 104, 150, 42), box(0, 310, 390, 534)];
  const advisor = box(52, 184, 286, 118);
  const slip = spread(slipPlace(held, screen, top + GAP, flagPlace(held, screen, top + GAP), [advisor]));
  expect([...held, advisor].filter((one) => meet(one, slip))).toEqual([]);
});

test.each([
  ['a window with buttons at its foot', [box(0, 338, 844, 44)]],
  ['a room', []],
])('how a raid has ended lies on no line of another that he has unfolded: %s', (_name, foot) => {
  const { screen, top } = PHONE;
  const h = 211;
  const open = openPlace([], screen, h);
  const slip = spread(slipPlace(foot, screen, top + GAP, { ...open, h }));
  expect([...foot, spread(open, h)].filter((one) => meet(one, slip))).toEqual([]);
});

test.each([
  ['in sight', { x: 400, y: 200 }, null],
  ['to the left', { x: -900, y: 200 }, 180],
  ['below, where the buttons stand', { x: 700, y: 2000 }, 90],
  ['under a panel', { x: 700, y: 100 }, -90],
])('a mark points to what is out of sight, and stands on nothing: %s', (_name, at, turn) => {
  const held = [...PHONE.held, box(560, 50, 280, 120)];
  const mark = edgeMark(held, PHONE.screen, PHONE.top, at);
  expect(mark === null).toBe(turn === null);
  if (!mark || turn === null) return;
  expect(held.filter((one) => meet(one, box(mark.x - 26, mark.y - 22, 52, 44)))).toEqual([]);
  expect(Math.cos(((mark.turn - turn) * Math.PI) / 180)).toBeGreaterThan(0.3);
});

test('above a far fight the mark hangs clear of every button, or not at all', () => {
  const at = { x: 400, y: 200 };
  const button = box(360, 110, 80, 50);
  const { screen } = PHONE;
  expect(markAbove([], screen, 40, at)).toMatchObject({ x: 400, turn: 90 });
  expect(markAbove([button], screen, 40, at)).toMatchObject({ x: 400, turn: -90 });
  // Below it the screen ends.
  expect(markAbove([box(360, 230, 80, 50)], screen, 40, { x: 400, y: 345 })).toMatchObject({ x: 336, turn: 0 });
  expect(markAbove([box(0, 0, 844, 390)], screen, 40, at)).toBeNull();
});

test('an unfolded flag is as wide on a full screen as beside a map’s card, and whole', () => {
  const screen = { w: 844, h: 390 };
  const card = { left: 0, top: 0, right: 290, bottom: 390 };
  const full = { left: 0, top: 0, right: 844, bottom: 390 };
  const places = [[card], [full]].map((held) => openPlace(held, screen, 211));
  expect(places.map(({ w, y }) => [w, y + 211])).toEqual([1, 2].map(() => [FLAG.w, screen.h - EDGE]));
  expect(places[0]?.x).toBeGreaterThan(card.right);
  // With all that can be done it is wider where there is room, and never lies on the map’s card.
  expect([[], [card]].map((held) => openPlace(held, screen, 211, true).w)).toEqual([640, FLAG.w]);
});
