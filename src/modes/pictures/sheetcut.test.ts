import { expect, test } from 'vitest';
import type { SheetSpec } from './cutter';
import type { SheetImage } from './pixels';
import { cutHere, cutSheets } from './sheetcut';

const SIDE = 40;
const GROUND = [216, 200, 168, 255] as const;
const INK = [20, 20, 20, 255] as const;
const SOFT = [118, 110, 94, 255] as const;
const BODY = [170, 40, 30, 255] as const;
const FACE = [60, 250, 60, 255] as const;

interface Drawing {
  readonly ground?: readonly number[];
  readonly grid?: boolean;
  readonly without?: readonly (readonly [row: number, column: number])[];
  /** Looks to the other side than its row does. */
  readonly turned?: readonly [row: number, column: number];
}

/** Sixteen figures: a body 10 wide and 24 high with a bright face at the side it looks to, one pixel taller each step. */
function sheet({ ground = GROUND, grid = false, without = [], turned }: Drawing): SheetImage {
  const size = 4 * SIDE;
  const image: SheetImage = { w: size, h: size, d: new Uint8ClampedArray(4 * size * size) };
  const box = (x: number, y: number, w: number, h: number, color: readonly number[]): void => {
    for (let i = 0; i < w * h; i++) image.d.set(color, 4 * ((y + Math.floor(i / w)) * size + x + (i % w)));
  };
  box(0, 0, size, size, ground);
  for (let row = 0; row < 4; row++) {
    for (let column = 0; column < 4; column++) {
      if (without.some(([r, c]) => r === row && c === column)) continue;
      const [x, low] = [column * SIDE + 15, (row + 1) * SIDE - 6];
      box(x, low - 24 - column, 10, 24 + column, BODY);
      const wrong = turned?.[0] === row && turned[1] === column;
      const side = (row === 1 ? -1 : row === 2 ? 1 : 0) * (wrong ? -1 : 1);
      if (side) box(side < 0 ? x - 4 : x + 10, low - 20, 4, 6, FACE);
    }
  }
  for (let k = 1; grid && k < 4; k++) {
    // Drawn with a soft pen.
    for (const [at, color] of [
      [-1, SOFT],
      [1, SOFT],
      [0, INK],
    ] as const) {
      box(k * SIDE + at, 0, 1, size, color);
      box(0, k * SIDE + at, size, 1, color);
    }
  }
  return image;
}

const PX = 64;
const cut = (drawing: Drawing, spec: Partial<SheetSpec> = {}) =>
  cutSheets(
    [{ id: 'one', url: '', ...spec }],
    PX,
    cutHere(async () => sheet(drawing)),
  );

/** Alpha and colour of a cell's pixels, rows from above. */
function cellOf(atlas: Awaited<ReturnType<typeof cutSheets>>, row: number, column: number) {
  const { data, width, height } = atlas.tex.image as { data: Uint8Array; width: number; height: number };
  return (x: number, y: number): number[] => {
    const at = 4 * ((height - 1 - y) * width + (4 * row + column) * PX + x);
    return [...data.subarray(at, at + 4)];
  };
}

/** The sides of the middle at which the bright face shows, by cell. */
function faceSide(atlas: Awaited<ReturnType<typeof cutSheets>>, row: number, column: number): string {
  const at = cellOf(atlas, row, column);
  let side = '';
  for (let x = 0; x < PX; x++) {
    for (let y = 0; y < PX; y++) {
      const [, green = 0, , alpha = 0] = at(x, y);
      if (alpha > 200 && green > 200) side = x < PX / 2 ? 'left' : 'right';
    }
  }
  return side;
}

test('figures come off a gridded ground, stand on one line and keep their colours', async () => {
  const atlas = await cut({ grid: true });
  expect(atlas.sheets[0]).toMatchObject({ ok: true, notes: [], w: 160, h: 160 });
  for (const column of [0, 3]) {
    const at = cellOf(atlas, 0, column);
    const line = PX - Math.round(PX * atlas.foot);
    expect(at(32, line - 2)).toEqual([...BODY]);
    expect([at(32, line + 1)[3], at(2, 30)[3]]).toEqual([0, 0]);
  }
  // Twice as large is the most that a small figure grows.
  expect(atlas.sheets[0]?.cells[0]).toBeCloseTo((24 * 2) / PX);
  expect([faceSide(atlas, 1, 0), faceSide(atlas, 2, 0)]).toEqual(['left', 'right']);
});

const row = (r: number) => [0, 1, 2, 3].map((c) => [r, c] as const);
test.each<[what: string, Drawing, Partial<SheetSpec>, notes: unknown[], ok: boolean]>([
  ['a clear ground stays', { ground: [0, 0, 0, 0] }, {}, [], true],
  [
    'a missing side is mirrored',
    { without: row(1) },
    {},
    [{ k: 'rows' }, { k: 'cols', n: 1 }, { k: 'mirL' }, { k: 'empty', n: 4 }],
    true,
  ],
  ['a side is mirrored on demand', {}, { mirror: 'left' }, [{ k: 'mirL' }], true],
  ['a broken frame is dropped', {}, { drop: [[2, 0]] }, [{ k: 'drop', n: 1 }], true],
  ['a frame that looks back is turned', { turned: [2, 1] }, {}, [{ k: 'face', n: 1 }], true],
  ['an empty picture', { without: [0, 1, 2, 3].flatMap(row) }, {}, expect.arrayContaining([{ k: 'none' }]), false],
])('%s', async (_, drawing, spec, notes, ok) => {
  const atlas = await cut(drawing, spec);
  expect(atlas.sheets[0]).toMatchObject({ ok, notes });
  if (!ok) return;
  for (const column of [0, 1, 2, 3]) {
    expect([faceSide(atlas, 1, column), faceSide(atlas, 2, column)]).toEqual(['left', 'right']);
  }
});

test('a picture that fails to open stops no other', async () => {
  const load = async (url: string): Promise<SheetImage> => {
    if (url === 'gone') throw new Error(url);
    return sheet({});
  };
  const specs = [
    { id: 'a', url: 'gone' },
    { id: 'b', url: '' },
  ];
  const { sheets, rows } = await cutSheets(specs, PX, cutHere(load));
  expect(sheets.map(({ ok, notes }) => [ok, notes])).toEqual([
    [false, [{ k: 'open' }]],
    [true, []],
  ]);
  expect([rows, (await cutSheets([], PX)).rows]).toEqual([2, 1]);
});
