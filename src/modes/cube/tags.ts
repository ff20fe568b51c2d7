import { Vector3 } from 'three';
import { cssColor } from '../../core/color';
import { esc } from '../../core/esc';
import { clamp } from '../../core/math';
import { CUBE_TIER_FLOORS } from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import { CUBE_SIZE, SKY_TIER_COLORS } from './kit';
import { loom } from './tower';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';
import { teamName } from './viewkit';

/** The name above each tower, with its way through the sky tier as a bar. */

const EDGE = 1.05;
/** Pixels between a tower's flag and its tag: seen from afar the top would lie behind it. */
const GAP = 12;
/** The top bar takes this much of the picture. */
const TOP_BAR = 64;
/** Where the bars end, without and with that of the Square King: a tag keeps below them. */
const BARS = { usual: 48, king: 96 } as const;
const CARAVAN_HEIGHT = 3.4 * 2.2;

const at = new Vector3();

/** Puts a tag's foot on the projected point `at`. */
function pin(tag: HTMLElement, shown: boolean, width: number, height: number): void {
  const display = shown ? '' : 'none';
  if (tag.style.display !== display) tag.style.display = display;
  if (!shown) return;
  const [x, y] = [((at.x + 1) / 2) * width, ((1 - at.y) / 2) * height];
  tag.style.transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px) translate(-50%, -100%)`;
}

// Names that would lie on each other

/** Pixels that a tag takes: its frame and floor, each letter of its name, and its height; and half a tower seen from afar. */
const ROOM = { frame: 40, letter: 6, high: 28, tower: 8 } as const;

interface Pinned {
  readonly tower: TowerView;
  readonly x: number;
  readonly y: number;
  readonly half: number;
  /** Where the tower itself ends. */
  readonly foot: number;
  /** How far away it is, with nothing before the chosen one. */
  readonly far: number;
}

function pinned(view: CubeRealmView, tower: TowerView, foot: number, width: number, height: number): Pinned {
  const half = (ROOM.frame + ROOM.letter * teamName(tower).length) / 2;
  const far = view.cam.chosen === tower.place ? -1 : at.z;
  return { tower, x: ((at.x + 1) / 2) * width, y: ((1 - at.y) / 2) * height, half, foot, far };
}

/** Pixels by which a tag moves aside, so that it doesn't hide a tower farther away; it goes no farther than the picture's edge. */
function aside({ x, y, half, far }: Pinned, tags: readonly Pinned[], width: number): number {
  for (const other of tags) {
    const over = half + ROOM.tower - Math.abs(other.x - x);
    if (other.far <= far || over <= 0 || other.y >= y || other.foot <= y - ROOM.high) continue;
    return clamp(other.x > x ? -over : over, Math.min(0, half - x), Math.max(0, width - half - x));
  }
  return 0;
}

/** A tag behind another one shows its floor only. */
function foldNames(tags: readonly Pinned[], width: number): void {
  for (const tag of tags) {
    const { tower, x, y, half, far } = tag;
    const hidden = tags.some(
      (other) => other.far < far && Math.abs(other.x - x) < other.half + half && Math.abs(other.y - y) < ROOM.high,
    );
    tower.tag.classList.toggle('few', hidden);
    const left = `${hidden ? 0 : Math.round(aside(tag, tags, width))}px`;
    if (tower.tag.style.marginLeft !== left) tower.tag.style.marginLeft = left;
  }
}

const inSight = (): boolean => at.z < 1 && Math.abs(at.x) < EDGE && at.y > -EDGE;

function fill(tower: TowerView, floor: number, chosen: boolean): void {
  const key = `${tower.place}:${floor}:${chosen}`;
  if (key === tower.tagKey) return;
  tower.tagKey = key;
  const tier = cubeSkyTier(floor);
  const first = CUBE_TIER_FLOORS[tier] ?? 0;
  const next = CUBE_TIER_FLOORS[tier + 1];
  const share = next === undefined ? 100 : Math.round((100 * (floor - first)) / (next - first));
  const color = cssColor(SKY_TIER_COLORS[tier] ?? SKY_TIER_COLORS[0]);
  tower.tag.classList.toggle('on', chosen);
  tower.tag.innerHTML = `<s>${esc(teamName(tower))}</s> <b>${floor}</b><i><u style="width:${share}%;background:${color}"></u></i>`;
}

export function stepTags(view: CubeRealmView, width: number, height: number): void {
  const { camera } = view;
  const { caravan, caravanTag } = view.rare;
  if (caravan && caravanTag) {
    at.copy(caravan.position).setY(caravan.position.y + CARAVAN_HEIGHT);
    at.project(camera);
    pin(caravanTag, caravan.visible && view.rare.near > 0.6 && inSight() && at.y < 0.95, width, height);
  }
  const tags: Pinned[] = [];
  const size = loom(view);
  const highest = 1 - (2 * ((view.run?.boss ? BARS.king : BARS.usual) + ROOM.high)) / height;
  for (const tower of view.towers) {
    const floor = Math.max(0, tower.floors);
    const foot = ((1 - at.set(tower.x, 0, tower.z).project(camera).y) / 2) * height;
    at.set(tower.x, size * floor * CUBE_SIZE + 3, tower.z).project(camera);
    const shown = inSight() && ((1 - at.y) / 2) * height > TOP_BAR;
    at.y = Math.min(at.y + (2 * GAP) / height, highest);
    if (shown) fill(tower, floor, view.cam.chosen === tower.place);
    pin(tower.tag, shown, width, height);
    if (shown) tags.push(pinned(view, tower, foot, width, height));
  }
  foldNames(tags, width);
}
