import { beforeEach, expect, test, vi } from 'vitest';
import { entered, fromNowhere, leftBehind, notePlace, type Place, placeIn, showAgain } from './stepback';

class PlainElement {
  parentElement: PlainElement | null = null;
}
vi.stubGlobal('Element', PlainElement);

/** What lies over the city, the latest last. */
let open: string[] = [];

interface Part extends Place {
  readonly root: Element;
  enter(): void;
}

function part(name: string, comesBack = true): Part {
  const root = new PlainElement() as unknown as Element;
  const enter = (): void => {
    entered(place);
    open = open.filter((one) => one !== name);
    open.push(name);
  };
  const place: Part = {
    name,
    root,
    enter,
    get isOpen() {
      return open.includes(name);
    },
    ...(comesBack && { open: enter }),
  };
  placeIn(root, () => place);
  return place;
}

const map = part('map');
const reports = part('reports');
const neighbours = part('neighbours');
const news = part('news', false);

/** He presses a button there that opens another part, in its place. */
function goes(from: Part | null, to: Part, over = false): void {
  notePlace(from?.root ?? null);
  if (!over) open = [];
  to.enter();
}

/** All that he sees who leaves what lies on top, until he is in the city. */
function wayBack(): string[] {
  const seen: string[] = [];
  for (let top = open.pop(); top; top = open.pop()) {
    leftBehind([map, reports, neighbours, news].find(({ name }) => name === top) as Place);
    seen.push(open.at(-1) ?? 'city');
  }
  return seen;
}

beforeEach(() => {
  open = [];
  fromNowhere();
});

test.each<[string, () => void, readonly string[]]>([
  ['from the city', () => goes(null, map), ['city']],
  [
    'through several',
    () => {
      goes(null, map);
      goes(map, reports);
      goes(reports, neighbours);
    },
    ['reports', 'map', 'city'],
  ],
  [
    'over one that stays open',
    () => {
      goes(null, map);
      goes(map, neighbours, true);
    },
    ['map', 'city'],
  ],
  [
    'in a circle',
    () => {
      goes(null, map);
      goes(map, reports);
      goes(reports, map);
    },
    ['city'],
  ],
  [
    'past one that has nothing more to say',
    () => {
      goes(null, map);
      goes(map, news);
      goes(news, neighbours);
    },
    ['map', 'city'],
  ],
  [
    'by one question, and later by another',
    () => {
      goes(null, map);
      goes(map, news);
      goes(news, reports);
      goes(reports, news);
    },
    ['reports', 'map', 'city'],
  ],
  [
    'after a fight that it has led to, whatever he has pressed there',
    () => {
      goes(null, map);
      goes(map, reports);
      open = [];
      notePlace(null);
      showAgain(reports);
    },
    ['map', 'city'],
  ],
  [
    'by itself, while he is somewhere',
    () => {
      goes(null, map);
      goes(map, reports);
      open = [];
      fromNowhere();
      neighbours.enter();
    },
    ['city'],
  ],
  [
    'by itself, after he has closed another one',
    () => {
      goes(null, map);
      notePlace(map.root);
      wayBack();
      neighbours.enter();
    },
    ['city'],
  ],
])('what was opened %s leads back the same way', (_, going, back) => {
  going();
  expect(wayBack()).toEqual(back);
});
