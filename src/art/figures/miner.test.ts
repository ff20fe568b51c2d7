/*
 * Poses a digging figure without a renderer and measures where its pick and first hand end up. It
 * covers the three body kinds, with the pick at the moment of the strike and the hand through a
 * whole stroke.
 */
import { type Mesh, MeshBasicMaterial, Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { BodyKind } from './knock';
import { DIG_STRIKE, MinerFigure } from './miner';

const at = new Vector3();

/** How near any corner of the pick comes to a point. */
function miss({ group }: MinerFigure, point: Vector3): number {
  // Nothing renders here, so the world matrices have to be brought up to date by hand.
  group.updateMatrixWorld(true);
  // Relies on the order in which the figure adds its parts: the pick first, then the hands.
  const pick = group.children[0] as Mesh;
  const position = pick.geometry.getAttribute('position');
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < position.count; i++) {
    least = Math.min(least, at.fromBufferAttribute(position, i).applyMatrix4(pick.matrixWorld).distanceTo(point));
  }
  return least;
}

test.each<BodyKind>(['human', 'egg', 'ghost'])('a digging %s strikes the rock once a stroke, without jumps', (body) => {
  const rig = new MinerFigure(new MeshBasicMaterial(), body, { c: 0xffffff, s: 0xffffff });
  // The pick has no vertices until it gets a colour.
  rig.kit(0x9aa2ac);
  const rock = new Vector3(0.8, 0.4, 0);
  const out = { lean: 0, shock: 0 };
  rig.pose(DIG_STRIKE, rock.x, rock.y, out);
  expect(miss(rig, rock)).toBeLessThan(0.08);
  expect(out.shock).toBe(1);

  const hand = rig.group.children[1] as Mesh;
  const before = hand.position.clone();
  // Steps of 0.005 go once round the stroke, across the wrap from 1 to 0 and back to the strike.
  for (let i = 1; i <= 200; i++) {
    rig.pose((DIG_STRIKE + i / 200) % 1, rock.x, rock.y, out);
    expect(hand.position.distanceTo(before)).toBeLessThan(0.1);
    before.copy(hand.position);
  }
});
