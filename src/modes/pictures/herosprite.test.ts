import { expect, test } from 'vitest';
import { sheetAnatomy } from './anatomy';
import { HERO_SPRITES, type HeroDoll, layersOf, spriteDir } from './herosprite';
import type { SheetImage } from './pixels';

const PX = 100;
type Box = readonly [x: number, y: number, w: number, h: number, color: readonly [number, number, number]];
const SKIN = [240, 184, 136] as const;
const CLOTH = [150, 30, 30] as const;

function cell(boxes: readonly Box[]): SheetImage {
  const d = new Uint8ClampedArray(4 * PX * PX);
  for (const [x, y, w, h, color] of boxes) {
    for (let i = 0; i < w * h; i++) d.set([...color, 255], 4 * ((y + Math.floor(i / w)) * PX + x + (i % w)));
  }
  return { w: PX, h: PX, d };
}

/** A head, a body, and hands at their places: both from the front and from behind, one from the sides. */
const figure = (hands: readonly (readonly [x: number, y: number])[]): SheetImage =>
  cell([[40, 10, 20, 24, SKIN], [38, 34, 24, 56, CLOTH], ...hands.map(([x, y]): Box => [x - 4, y - 4, 8, 8, SKIN])]);

const WALK = [[[30, 58], [70, 58]], [[42, 58]], [[58, 58]], [[30, 58], [70, 58]]] as const; // biome-ignore format: rows
const cells = WALK.flatMap((hands) => [0, 1, 2, 3].map(() => figure(hands)));

test('hands are found where they are, and at the far end of a strike', () => {
  const walk = sheetAnatomy(cells);
  expect(walk.skin).toEqual([...SKIN]);
  expect(walk.cells[0]).toMatchObject({ top: 10, figH: 79, headW: 20 });
  const near = (i: number, x: number, y: number, of = walk): void => {
    const [hx = 0, hy = 0] = of.cells[i]?.hand ?? [];
    expect(Math.hypot(hx - x, hy - y)).toBeLessThan(4);
  };
  near(0, 30, 58);
  near(4, 42, 58);
  near(12, 70, 58);
  const raised = cells.map((plain, i) =>
    i === 10
      ? cell([
          [40, 10, 20, 24, SKIN],
          [38, 34, 24, 56, CLOTH],
          [62, 40, 28, 6, CLOTH],
          [86, 39, 8, 8, SKIN],
        ])
      : plain,
  );
  near(10, 90, 43, sheetAnatomy(raised, walk));
});

test('a doll wears its helmet on its head and holds its weapon by the grip, in its hand', () => {
  const def = HERO_SPRITES.get('berserker');
  if (!def) throw new Error('Nobody has drawn the berserker.');
  const rect = [0, 0, 1, 1] as const;
  const an = sheetAnatomy(cells).cells;
  const sheet = { rects: cells.map(() => rect), an, S: 2 };
  const hat = { w: 40, h: 40, rect };
  const axe = { w: 20, h: 80, rect, grip: [5, 60] as const };
  const doll: Omit<HeroDoll, 'tex' | 'crowd'> = {
    def,
    px: PX,
    sh: [sheet, sheet],
    helm: [[hat, hat, hat, hat]],
    wpn: [axe],
  };
  const pose = { row: 0, mode: 0, frame: 0, helm: 0, weapon: 9 } as const;
  const [body, helmet, weapon, ...rest] = layersOf(doll, pose);
  expect([body?.size, rest]).toEqual([[PX, PX], []]);
  expect(helmet?.offset[0]).toBeCloseTo(-0.5);
  expect(helmet?.offset[1]).toBeGreaterThan(60);
  expect(weapon?.offset[0]).toBeLessThan(-15);
  expect([weapon?.mirror, weapon?.pivot]).toEqual([true, [0.75, 0.25]]);
  expect(layersOf(doll, { ...pose, helm: -1, weapon: -1 })).toHaveLength(1);
});

test('from straight above a hero shows his side only when he faces more across the screen than along it', () => {
  const seen = (face: number, pitch: number): number => spriteDir(face, 1, 0, 0, -1, pitch);
  const above = Math.PI / 2;
  expect([0, 1, 2, 3].map((quarter) => seen(quarter * above, above))).toEqual([2, 3, 1, 0]);
  expect([seen(1.2, above), seen(1.2, 0)]).toEqual([3, 2]);
});
