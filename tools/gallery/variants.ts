import { type BufferGeometry, Group, Mesh, MeshStandardMaterial, Object3D } from 'three';
import { joinParts } from '../../src/art/models/kit';
import { kindsOf, MODELS, type Param, type Showable } from './exports';

/** One thing on the stage. */
export interface Variant {
  readonly label: string;
  readonly model: Object3D;
}

const LEVEL = /^(level|lvl|lv|tier|stage|rank|stars?)$/i;
const COLOR = /(colou?r|tint|paint|foliage|rock|dark|light|cloth|skin|body|wood|stone|hue)$/i;
const LEVELS_TRIED = 40;
const MOST_SHOWN = 24;

const coloured = new MeshStandardMaterial({ vertexColors: true, roughness: 0.85 });
const plain = new MeshStandardMaterial({ color: 0xa9a294, roughness: 0.85 });

const isGeometry = (value: unknown): value is BufferGeometry =>
  (value as BufferGeometry | null)?.isBufferGeometry === true;

/** Whatever a model function answers, as one object: a geometry, parts, an object, or a record of these. */
function toObject(value: unknown): Object3D {
  if (value instanceof Object3D) return value;
  if (isGeometry(value)) return new Mesh(value, value.hasAttribute('color') ? coloured : plain);
  if (Array.isArray(value) && value.every(isGeometry)) return toObject(joinParts(value));
  const group = new Group();
  if (value && typeof value === 'object') {
    for (const part of Object.values(value)) {
      if (part instanceof Object3D || isGeometry(part) || (Array.isArray(part) && part.some(isGeometry))) {
        group.add(toObject(part));
      }
    }
  }
  if (!group.children.length) throw new Error('The function answered nothing that can be drawn.');
  return group;
}

function readValue(text: string): unknown {
  if (/^0x[\da-f]+$|^-?\d+(\.\d+)?$/i.test(text)) return Number(text);
  if (text === '_') return undefined;
  if (text === 'true' || text === 'false') return text === 'true';
  return text;
}

/** Given values stand in order; what is still missing is filled by what its name says. */
function argsFor(params: readonly Param[], given: readonly unknown[], level?: number): unknown[] {
  const levelAt = params.findIndex((param) => LEVEL.test(param.name));
  if (!params.length) return level === undefined ? [...given] : [level];
  return params.map((param, i) => {
    if (i === levelAt && level !== undefined) return level;
    if (given[i] !== undefined || param.optional) return given[i];
    return COLOR.test(param.name) ? 0xa8906c : 1;
  });
}

/** Tells levels apart that look apart. */
function fingerprint(object: Object3D): string {
  let text = '';
  object.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const points = part.geometry.getAttribute('position').array as ArrayLike<number>;
    let sum = 0;
    for (let i = 0; i < points.length; i++) sum += (points[i] as number) * ((i % 97) + 1);
    text += `${points.length}/${sum.toFixed(3)};`;
  });
  return text;
}

function evenly<T>(list: readonly T[], most: number): T[] {
  if (list.length <= most) return [...list];
  return Array.from({ length: most }, (_, i) => list[Math.round((i * (list.length - 1)) / (most - 1))] as T);
}

/** `wish`: nothing, `all`, a range `1-5`, or a list such as `1,4,9` or `giant+0x886644,bat`. */
export async function variantsOf(
  what: Showable,
  build: (...args: unknown[]) => unknown,
  wish: string,
): Promise<Variant[]> {
  const make = (label: string, args: unknown[]): Variant => ({ label, model: toObject(build(...args)) });
  const first = what.params[0];
  const levelled = !what.params.length || what.params.some((param) => LEVEL.test(param.name));
  const byKind = !levelled && first !== undefined && /(kind|id|type|name|cls|class)/i.test(first.name);

  if (wish === 'all' || (!wish && byKind)) {
    const kinds = byKind ? await kindsOf(MODELS, what) : [];
    if (kinds.length) return evenly(kinds, wish ? 48 : 1).map((kind) => make(kind, argsFor(what.params, [kind])));
  }
  if (wish === 'all' && levelled) {
    const found: Variant[] = [];
    let last = '';
    for (let level = 1; level <= LEVELS_TRIED; level++) {
      let next: Variant;
      try {
        next = make(`level ${level}`, argsFor(what.params, [], level));
      } catch (error) {
        if (!found.length) throw error;
        break;
      }
      const look = fingerprint(next.model);
      if (look !== last) found.push(next);
      last = look;
    }
    return evenly(found, MOST_SHOWN);
  }
  if (!wish || wish === 'all') return [make(what.name, argsFor(what.params, [], levelled ? 1 : undefined))];

  const range = /^(\d+)-(\d+)$/.exec(wish);
  const items = range
    ? Array.from({ length: Number(range[2]) - Number(range[1]) + 1 }, (_, i) => String(Number(range[1]) + i))
    : wish.split(',');
  return items.map((item) => {
    const values = item.split('+').map(readValue);
    const [only] = values;
    if (levelled && values.length === 1 && typeof only === 'number') {
      return make(`level ${only}`, argsFor(what.params, [], only));
    }
    return make(item, argsFor(what.params, values));
  });
}
