import { chosen } from '../../settings/switches';
import { type CityPart, cityPart, type Pictures, type Sent } from './pictureforms';

/** The ground of a home city takes a phone seconds to paint: a thread of its own does it while the page still loads. */

/** What the painter sends: the pictures, then the same as files to be kept. */
export type HomeGround = Pictures<Sent> | Pictures<Blob>;

/** Without a second thread there are no pictures. */
interface Coming {
  readonly seen: Promise<Pictures<Sent>>;
  readonly packed: Promise<Pictures<Blob>>;
}

/** From then on the page paints it itself. */
const PATIENCE_MS = 15_000;

function hire(part: CityPart): Coming {
  const orders: ((ground: HomeGround) => void)[] = [];
  const next = <T extends HomeGround>(): Promise<T> =>
    new Promise((done) => orders.push((ground) => done(ground as T)));
  const coming = { seen: next<Pictures<Sent>>(), packed: next<Pictures<Blob>>() };
  const fail = (): void => {
    for (const done of orders) done(new Map());
  };
  try {
    const painter = new Worker(new URL('./home.worker.ts', import.meta.url), { type: 'module', name: part });
    painter.onmessage = ({ data }: MessageEvent<HomeGround>) => orders.shift()?.(data);
    painter.onerror = fail;
    // Nobody waits for the files.
    setTimeout(() => orders.length > 1 && fail(), PATIENCE_MS);
  } catch {
    fail();
  }
  return coming;
}

let coming: Coming | null = null;

/** Begins before anybody needs it. `district`: the city's outer one is open. */
export function paintHome(district = false): Coming {
  coming ??= hire(cityPart(chosen('road'), district));
  return coming;
}

/** For the one who shows it: the pictures are too large to be held on to. */
export function takeHome(district: boolean): Coming {
  const ground = paintHome(district);
  coming = null;
  return ground;
}
