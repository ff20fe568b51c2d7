/*
 * Makes the figures of a fight, from a given factory or from plain models built here. Gate and
 * stone come first in either case and get an empty body that carries just their measures. The
 * plain maker shares one material and a cache of geometries among its figures, so it has to
 * outlive them and be disposed of at the end.
 */
import { type BufferGeometry, Group, type Material, Mesh, MeshLambertMaterial } from 'three';
import { keepFigure } from '../../art/figures/giants';
import { mechFighter } from '../../art/figures/mech/statue';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { handHeight, weaponReach } from '../../art/models/heroes/poses';
import { weaponGeometry } from '../../art/models/heroes/weapons';
import type { Fighter3D, FighterFactory } from '../../city/types';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { touch } from '../../settings/gfx';

/** Who fights: the city's own figures where there is a city, else plainer ones. */

/** Gate and stone are part of the keep: only their size and the height of their bar count. */
const BUILT = { 'kp:gate': { rad: 2.6, barY: 9 }, 'kp:stone': { rad: 1.6, barY: 4.5 } } as const;

/**
 * Matches by prefix, since the keep is appended to the kind: `kp:gate3` finds `kp:gate`. Other
 * kinds give null and go on to the factory.
 */
function structure(kind: string): Fighter3D | null {
  const size = Object.entries(BUILT).find(([name]) => kind.startsWith(name))?.[1];
  if (!size) return null;
  const body = new Group();
  Object.assign(body.userData, size, { ghost: true });
  return { g: new Group().add(body), body };
}

export interface FigureMaker {
  readonly make: FighterFactory;
  dispose(): void;
}

export function figureMaker(cast: boolean, own?: FighterFactory): FigureMaker {
  const plain = own ? null : plainFigures(cast && !touch);
  return {
    make: (cls, kind, skin) => (kind && structure(kind)) || (own ?? plain?.make ?? nobody)(cls, kind, skin),
    // A factory passed in stays its owner's to dispose of; just the plain one is freed.
    dispose: () => plain?.dispose(),
  };
}

function nobody(): Fighter3D {
  const body = new Group();
  return { g: new Group().add(body), body };
}

function plainFigures(cast: boolean): FigureMaker {
  const shapes = new Map<string, BufferGeometry>();
  const paint: Material = new MeshLambertMaterial({ vertexColors: true });
  // Builds a geometry on first use and returns the same one afterwards, so altering it for one
  // figure would alter all that share the key.
  const shape = (key: string, build: () => BufferGeometry): BufferGeometry => {
    const known = shapes.get(key) ?? build();
    shapes.set(key, known);
    return known;
  };
  const solid = (geometry: BufferGeometry, casts = cast): Mesh => {
    const mesh = new Mesh(geometry, paint);
    mesh.castShadow = casts;
    return mesh;
  };
  const stand = (body: Fighter3D['body']): Fighter3D => ({ g: new Group().add(body), body });

  function make(id: string | undefined, kind?: string, mark?: number): Fighter3D {
    // `kp:warden` asks for `warden`; if nothing comes back, the figure of the class is used
    // instead.
    const figure = kind?.startsWith('kp:') ? keepFigure(kind.slice(3), paint) : null;
    if (figure) return stand(figure as Fighter3D['body']);
    // An unknown or absent id becomes a warrior before the cache is asked, so no key is made for
    // it.
    const cls = id !== undefined && CLASS_BY_ID[id] ? id : 'warrior';
    const { color = 0x8a8a8a, body: build, weapon = 'sword', attack = 'melee' } = CLASS_BY_ID[cls] ?? {};
    const body = solid(shape(cls, () => buildHeroGeometry(cls, color, build)));
    // A mark counts only without a kind, and such a fighter is handed over before a weapon is
    // added.
    if (!kind && mark) return mechFighter(cls, mark, body, paint, cast);
    // The colon keeps weapon keys apart from class ids in the shared cache.
    const held = solid(shape(`:${weapon}`, () => weaponGeometry(weapon)));
    held.position.set(0.25, handHeight(build), 0.45);
    held.scale.setScalar(weaponReach(weapon, attack));
    body.add(held);
    return stand(body);
  }

  return {
    make,
    dispose() {
      for (const geometry of shapes.values()) geometry.dispose();
      paint.dispose();
    },
  };
}
