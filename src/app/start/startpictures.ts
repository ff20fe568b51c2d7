import { mulberry32 } from '../../core/rand';

/** The pictures behind the start screen: a walled city by the river, painted by the page itself in a few milliseconds. */

const WIDTH = 1680;
const HEIGHT = 1050;
/** Pixels of one step on the ground. */
const UNIT = 70;
/** The castle stands left of the middle, beside the form. */
const MIDDLE = WIDTH * 0.3;
const LAND = { from: -20, to: 40 } as const;

type Rgb = readonly [red: number, green: number, blue: number];
type Point = readonly [x: number, y: number, z?: number];

interface Light {
  /** Tints every colour, and adds to it. */
  readonly tint: Rgb;
  readonly lift: Rgb;
  /** A great soft light from the upper left. */
  readonly sky: string;
  readonly windows: string;
  /** Windows that are lit shine on what is around them. */
  readonly lit: boolean;
}

const MORNING: Light = {
  tint: [1.06, 1, 0.9],
  lift: [0, 0, 0],
  sky: 'rgb(255 206 120 / 0.5)',
  windows: '#5a4630',
  lit: false,
};
const DUSK: Light = {
  tint: [0.92, 0.74, 0.64],
  lift: [10, 4, 14],
  sky: 'rgb(255 158 84 / 0.42)',
  windows: '#ffcf78',
  lit: true,
};
const NIGHT: Light = {
  tint: [0.36, 0.42, 0.5],
  lift: [6, 9, 22],
  sky: 'rgb(126 140 230 / 0.3)',
  windows: '#ffd27a',
  lit: true,
};

const GRASS: Rgb = [132, 166, 84];
const ROAD: Rgb = [206, 180, 134];
const WATER: Rgb = [86, 158, 178];
const FOAM: Rgb = [130, 194, 204];
const PLASTER: Rgb = [232, 212, 176];
const STONE: Rgb = [214, 202, 182];
const SLATE: Rgb = [92, 118, 150];
const TILES: Rgb = [196, 92, 62];
const ROOFS: readonly Rgb[] = [TILES, [176, 78, 58], SLATE, [206, 140, 70], [120, 96, 134]];
const BARK: Rgb = [120, 84, 54];
const NEEDLES: Rgb = [86, 138, 74];
const YOUNG_NEEDLES: Rgb = [104, 156, 82];

class Painter {
  readonly canvas = document.createElement('canvas');
  // Painted by the processor: the way back from the graphics card would hold up the form.
  readonly ink = this.canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  readonly random = mulberry32(7);
  /** What stands on the ground, painted from the back to the front. */
  readonly things: { depth: number; paint(): void }[] = [];

  constructor(readonly light: Light) {
    this.canvas.width = WIDTH;
    this.canvas.height = HEIGHT;
  }

  at([x, y, z = 0]: Point): readonly [number, number] {
    return [MIDDLE + (x - y) * UNIT * 0.62, HEIGHT * 0.1 + (x + y) * UNIT * 0.34 - z * UNIT * 0.62];
  }

  shade(colour: Rgb, share: number): string {
    const { tint, lift } = this.light;
    const part = (i: 0 | 1 | 2): number => Math.min(255, Math.round(colour[i] * share * tint[i] + lift[i]));
    return `rgb(${part(0)} ${part(1)} ${part(2)})`;
  }

  fill(points: readonly Point[], colour: string): void {
    const { ink } = this;
    const corners = points.map((point) => this.at(point));
    // Most of the land lies outside of the picture.
    const beyond = (side: 0 | 1, end: number): boolean =>
      corners.every((corner) => corner[side] < 0) || corners.every((corner) => corner[side] > end);
    if (beyond(0, WIDTH) || beyond(1, HEIGHT)) return;
    ink.fillStyle = ink.strokeStyle = colour;
    ink.beginPath();
    for (const corner of corners) ink.lineTo(...corner);
    ink.closePath();
    ink.fill();
    // Closes the hairline between two neighbours.
    ink.stroke();
  }

  stand(depth: number, paint: () => void): void {
    this.things.push({ depth, paint });
  }

  box(x: number, y: number, w: number, d: number, h: number, z: number, colour: Rgb): void {
    const top = z + h;
    this.fill([[x, y + d, z], [x + w, y + d, z], [x + w, y + d, top], [x, y + d, top]], this.shade(colour, 1.02)); // biome-ignore format: a face a line
    this.fill([[x + w, y, z], [x + w, y + d, z], [x + w, y + d, top], [x + w, y, top]], this.shade(colour, 0.72)); // biome-ignore format: a face a line
    this.fill([[x, y, top], [x + w, y, top], [x + w, y + d, top], [x, y + d, top]], this.shade(colour, 1.16)); // biome-ignore format: a face a line
  }

  gable(x: number, y: number, w: number, d: number, z: number, h: number, colour: Rgb): void {
    const [left, right, back, front, ridge] = [x - 0.1, x + w + 0.1, y - 0.1, y + d + 0.1, y + d / 2];
    this.fill([[left, back, z], [right, back, z], [right, ridge, z + h], [left, ridge, z + h]], this.shade(colour, 0.8)); // biome-ignore format: a face a line
    this.fill([[right, back, z], [right, front, z], [right, ridge, z + h]], this.shade(colour, 0.6)); // biome-ignore format: a face a line
    this.fill([[left, front, z], [right, front, z], [right, ridge, z + h], [left, ridge, z + h]], this.shade(colour, 1.08)); // biome-ignore format: a face a line
  }

  spire(x: number, y: number, r: number, z: number, h: number, colour: Rgb): void {
    const tip: Point = [x, y, z + h];
    this.fill([[x - r, y + r, z], [x + r, y + r, z], tip], this.shade(colour, 1.05)); // biome-ignore format: a face a line
    this.fill([[x + r, y - r, z], [x + r, y + r, z], tip], this.shade(colour, 0.7)); // biome-ignore format: a face a line
  }

  shadow(x: number, y: number, w: number, d: number): void {
    const far = x + w + 0.7;
    this.fill([[x, y + d], [x + w, y + d], [far, y + d - 0.1], [far, y], [x + w, y]], 'rgb(30 40 30 / 0.25)'); // biome-ignore format: a face a line
  }

  window(x: number, y: number, z: number): void {
    const { ink, light } = this;
    const [left, top] = this.at([x, y, z]);
    if (light.lit) {
      const glow = ink.createRadialGradient(left, top, 0, left, top, UNIT * 0.42);
      glow.addColorStop(0, 'rgb(255 196 96 / 0.35)');
      glow.addColorStop(1, 'rgb(255 196 96 / 0)');
      ink.fillStyle = glow;
      ink.fillRect(left - UNIT * 0.42, top - UNIT * 0.42, UNIT * 0.84, UNIT * 0.84);
    }
    ink.fillStyle = light.windows;
    ink.fillRect(left - UNIT * 0.05, top - UNIT * 0.09, UNIT * 0.1, UNIT * 0.15);
  }
}

function ground(p: Painter): void {
  const strip = (points: readonly Point[], colour: Rgb, share = 1): void => p.fill(points, p.shade(colour, share));
  for (let x = LAND.from; x < LAND.to; x++) {
    for (let y = LAND.from; y < LAND.to; y++) {
      const field: Point[] = [[x, y], [x + 1, y], [x + 1, y + 1], [x, y + 1]]; // biome-ignore format: a field a line
      strip(field, GRASS, 0.9 + p.random() * 0.16);
    }
  }
  strip([[-20, 15.9], [40, 20.9], [40, 23.1], [-20, 18.3]], WATER); // biome-ignore format: a strip a line
  strip([[-20, 16.5], [40, 21.5], [40, 21.9], [-20, 17]], FOAM); // biome-ignore format: a strip a line
  strip([[9.4, -20], [10.6, -20], [10.6, 40], [9.4, 40]], ROAD); // biome-ignore format: a strip a line
  strip([[-20, 9.4], [40, 9.4], [40, 10.6], [-20, 10.6]], ROAD, 0.97); // biome-ignore format: a strip a line
  strip([[6.6, 6.6], [13.4, 6.6], [13.4, 13.4], [6.6, 13.4]], ROAD, 1.05); // biome-ignore format: a strip a line
}

function house(p: Painter, x: number, y: number): void {
  const w = 1.15 + p.random() * 0.5;
  const d = 1.05 + p.random() * 0.4;
  const h = 0.75 + p.random() * 0.6;
  const roof = ROOFS[Math.floor(p.random() * ROOFS.length)] ?? TILES;
  p.stand(x + y, () => {
    p.shadow(x, y, w, d);
    p.box(x, y, w, d, h, 0, PLASTER);
    p.gable(x, y, w, d, h, 0.7, roof);
    for (const share of [0.3, 0.7]) p.window(x + w * share, y + d, h * 0.5);
  });
}

function tree(p: Painter, x: number, y: number): void {
  const size = 0.7 + p.random() * 0.5;
  p.stand(x + y, () => {
    p.shadow(x - 0.2, y - 0.2, 0.4, 0.4);
    p.box(x - 0.06, y - 0.06, 0.12, 0.12, 0.3, 0, BARK);
    p.spire(x, y, 0.36 * size, 0.25, 0.9 * size, NEEDLES);
    p.spire(x, y, 0.28 * size, 0.65, 0.8 * size, YOUNG_NEEDLES);
  });
}

function tower(p: Painter, x: number, y: number, h: number, roof: Rgb): void {
  p.stand(x + y + 0.3, () => {
    p.shadow(x, y, 0.9, 0.9);
    p.box(x, y, 0.9, 0.9, h, 0, STONE);
    p.box(x - 0.1, y - 0.1, 1.1, 1.1, 0.22, h, STONE);
    p.spire(x + 0.45, y + 0.45, 0.5, h + 0.2, 1.4, roof);
    p.window(x + 0.45, y + 0.9, h * 0.7);
  });
}

/** Houses in rows around the market square, with the two roads left free. */
function quarters(p: Painter): void {
  const onRoad = (v: number): boolean => Math.abs(v - 9.4) < 1.6;
  const onSquare = (v: number): boolean => v > 5.5 && v < 13.6;
  for (let x = 1; x < 19; x += 2.1) {
    for (let y = 1; y < 15; y += 2.1) {
      if ((onSquare(x) && onSquare(y)) || onRoad(x) || onRoad(y)) continue;
      if (p.random() < 0.82) house(p, x + p.random() * 0.3, y + p.random() * 0.3);
      else {
        tree(p, x + 0.4, y + 0.5);
        tree(p, x + 1.2, y + 1);
      }
    }
  }
}

function woods(p: Painter): void {
  const span = LAND.to - LAND.from;
  for (let i = 0; i < 420; i++) {
    const x = LAND.from + p.random() * span;
    const y = LAND.from + p.random() * span;
    const inCity = x > -0.5 && x < 20.5 && y > -0.5 && y < 23;
    const onWay = Math.abs(x - 10) < 1 || Math.abs(y - 10) < 1 || (y > 15.5 && y < 23);
    if (!inCity && !onWay) tree(p, x, y);
  }
}

function castle(p: Painter): void {
  p.stand(18.6, () => {
    p.shadow(8, 8, 3.6, 3.2);
    p.box(8, 8, 3.6, 3.2, 1.7, 0, STONE);
    p.gable(8.3, 8.3, 3, 2.6, 1.7, 1.2, TILES);
    for (const x of [8.5, 9.3, 10.2, 11]) p.window(x, 11.2, 1);
  });
  tower(p, 7.6, 7.6, 3, SLATE);
  tower(p, 11.3, 7.6, 2.7, SLATE);
  tower(p, 7.6, 11, 2.7, SLATE);
  tower(p, 11.3, 11, 2.4, SLATE);
}

function wall(p: Painter): void {
  for (let i = 0; i < 20; i += 2) {
    p.stand(i + 15.6, () => p.box(i, 15.2, 2, 0.4, 0.8, 0, STONE));
    p.stand(i + 20.2, () => p.box(20, i * 0.77, 0.4, 1.56, 0.8, 0, STONE));
  }
  tower(p, -0.3, 15, 1.4, TILES);
  tower(p, 19.7, 15, 1.4, TILES);
  tower(p, 19.7, -0.3, 1.4, TILES);
}

function sky({ ink, light }: Painter): void {
  const glow = ink.createRadialGradient(WIDTH * 0.12, -HEIGHT * 0.2, 0, WIDTH * 0.12, -HEIGHT * 0.2, WIDTH);
  glow.addColorStop(0, light.sky);
  glow.addColorStop(1, 'transparent');
  ink.fillStyle = glow;
  ink.fillRect(0, 0, WIDTH, HEIGHT);
}

async function paint(light: Light): Promise<string> {
  // The form comes first.
  await new Promise((done) => setTimeout(done, 30));
  const painter = new Painter(light);
  ground(painter);
  quarters(painter);
  woods(painter);
  castle(painter);
  wall(painter);
  painter.things.sort((a, b) => a.depth - b.depth);
  for (const thing of painter.things) thing.paint();
  sky(painter);
  const picture = await new Promise<Blob | null>((done) => painter.canvas.toBlob(done, 'image/webp', 0.9));
  return picture ? URL.createObjectURL(picture) : '';
}

interface StartPicture {
  /** Key of its caption. */
  readonly cap: string;
  readonly light: Light;
}

export const START_PICTURES: readonly [StartPicture, ...StartPicture[]] = [
  { cap: 'intro.tagline', light: MORNING },
  { cap: 'intro.b7', light: DUSK },
  { cap: 'intro.b8', light: NIGHT },
];

const painted = new Map<StartPicture, Promise<string>>();

/** The picture's address; it is painted once. */
export function pictureAddress(picture: StartPicture): Promise<string> {
  let address = painted.get(picture);
  if (!address) {
    address = paint(picture.light);
    painted.set(picture, address);
  }
  return address;
}
