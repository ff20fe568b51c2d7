import { expect, test } from 'vitest';
import { type Box, dock, hostPanel, type Panel, pickSide, placeBeside, type Room } from './placing';

const W = 844;
const H = 390;
const bubble = { w: 300, h: 120 };
const room = (panels: readonly Panel[] = [], selbar = null as Room['selbar']): Room => ({
  wide: true,
  bubble,
  x0: 8,
  y0: 8,
  x1: W - 8 - bubble.w,
  y1: H - 8 - bubble.h,
  panels,
  selbar,
});
const target = (x: number, y: number, host: Box | null = null) => ({
  keep: { x: x - 25, y: y - 25, w: 50, h: 50 },
  cx: x,
  cy: y,
  host,
});

test('the bubble leaves its target and the panels free', () => {
  const side: Panel = { x: 520, y: 50, w: 316, h: 330, weight: 1 };
  const cases = [
    { at: target(300, 190), panels: [], expected: 'r' },
    { at: target(800, 190), panels: [], expected: 'l' },
    // In a panel: beside the whole of it.
    { at: target(600, 190, side), panels: [side], expected: 'l' },
  ];
  for (const { at, panels, expected } of cases) {
    const spot = pickSide(room(panels), at);
    const { x, over } = placeBeside(room(panels), at, spot);
    expect([spot.side, over]).toEqual([expected, 0]);
    if (panels.length) expect(x + bubble.w).toBeLessThanOrEqual(side.x);
  }
});

test('about a button in a corner it stands clear of the buttons around it', () => {
  const group: Panel = { x: 630, y: 262, w: 206, h: 120, weight: 0 };
  const menu: Panel = { x: 786, y: 262, w: 50, h: 52, weight: 0.35 };
  const beside: Panel = { x: 630, y: 330, w: 140, h: 52, weight: 0.35 };
  const chat: Panel = { x: 200, y: 330, w: 140, h: 52, weight: 0.35 };
  const panels = [group, menu, beside, chat];
  const at = target(808, 354, hostPanel(room(panels), 808, 354));
  const { x, y } = placeBeside(room(panels), at, pickSide(room(panels), at));
  for (const { x: left, y: top, w, h } of [menu, beside, chat]) {
    expect(x + bubble.w <= left || x >= left + w || y + bubble.h <= top || y >= top + h).toBe(true);
  }
});

test('about a button in a card it stands above the card, whatever buttons lie under that', () => {
  const group: Panel = { x: 0, y: 660, w: 135, h: 184, weight: 0 };
  const card: Panel = { x: 0, y: 488, w: 390, h: 356, weight: 1 };
  const tall: Room = { ...room([card, group]), wide: false, x1: 82, y1: 716 };
  const at = target(76, 740, hostPanel(tall, 76, 740));
  expect(placeBeside(tall, at, pickSide(tall, at)).y + bubble.h).toBeLessThanOrEqual(card.y);
});

test('about something at the upper edge it stands below it, where its tail reaches', () => {
  const below = { ...room(), y0: 50 };
  expect(pickSide(below, target(780, 20)).side).toBe('b');
  expect(pickSide(below, target(330, 20)).side).toBe('b');
});

test("about the heroes' number it leaves the goal's golden button free", () => {
  const cases = [
    // Upright the goal lies right below the number, on a desk left of it.
    { w: 433, h: 937, at: target(75, 70), goal: { x: 8, y: 116, w: 300, h: 84 }, between: true },
    { w: 1440, h: 900, at: target(640, 21), goal: { x: 8, y: 68, w: 300, h: 124 }, between: false },
  ];
  for (const { w, h, at, goal, between } of cases) {
    const strip: Panel = { x: 600, y: 62, w: 238, h: 44, weight: 1 };
    const panels = [{ ...goal, weight: 20 }, ...(w > h ? [strip] : [])];
    const place = { ...room(panels), wide: w > h, x1: w - 8 - bubble.w, y1: h - 8 - bubble.h };
    const { x, y, over, past } = placeBeside(place, at, pickSide(place, at));
    const beside = x >= goal.x + goal.w || y >= goal.y + goal.h || y + bubble.h <= goal.y;
    expect([beside, over, past]).toEqual([true, 0, between]);
  }
});

test('upright, about a button in a corner, it stands above the selection bar', () => {
  const group: Panel = { x: 300, y: 754, w: 82, h: 82, weight: 0 };
  const bar: Panel = { x: 30, y: 640, w: 330, h: 110, weight: 1 };
  const tall: Room = { ...room([group, bar], bar), wide: false, x1: 82, y1: 716 };
  const at = target(341, 795, hostPanel(tall, 341, 795));
  expect(placeBeside(tall, at, pickSide(tall, at)).y + bubble.h).toBeLessThanOrEqual(bar.y);
});

test('beside something near the lower edge it slides off the buttons there', () => {
  const buttons = [80, 140, 200].map((x): Panel => ({ x, y: 330, w: 50, h: 52, weight: 0.35 }));
  const at = target(400, 300);
  const { x, y } = placeBeside(room(buttons), at, { side: 'l', far: false });
  expect(x + bubble.w).toBeLessThan(at.keep.x);
  expect(y + bubble.h).toBeLessThanOrEqual(330);
  expect(y + bubble.h).toBeGreaterThan(at.cy);
});

test('without a target it stands at the lower edge, above the selection bar and beside what is there', () => {
  const desk = (panels: readonly Panel[] = [], selbar: Room['selbar'] = null): Room => ({
    ...room(panels, selbar),
    x1: 1440 - 8 - bubble.w,
    y1: 900 - 8 - bubble.h,
  });
  expect(dock(desk(), 1440)).toEqual({ x: 570, y: 772 });
  expect(dock(desk([], { x: 560, y: 780, w: 330, h: 110 }), 1440).y).toBe(652);
  const panel: Panel = { x: 550, y: 760, w: 120, h: 140, weight: 1 };
  expect(dock(desk([panel]), 1440)).toEqual({ x: 678, y: 772 });
});

test('on a phone it then stands beside the ribbon of the goal, under a flag, and leaves the middle free', () => {
  const ribbon: Panel = { x: 8, y: 58, w: 44, h: 46, weight: 1 };
  const flag: Panel = { x: 58, y: 50, w: 330, h: 60, weight: 20 };
  const low = (...panels: Panel[]): Room => ({ ...room(panels), y0: 52 });
  expect(dock(low(ribbon), W)).toEqual({ x: 60, y: 52 });
  expect(dock(low(ribbon, flag), W)).toEqual({ x: 8, y: 112 });
});
