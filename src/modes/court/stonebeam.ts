/*
 * Draws an additive sheet of light and a swirl of motes over the stone. The shape of the sheet is
 * fixed once in its vertex colours; `frame` then places the group, turns the sheet and moves the
 * motes. Brightness is read from the stone's glow material, which `structureFrame` sets, so that
 * should run first in a frame or the beam lags one behind.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  Group,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Points,
  PointsMaterial,
  type Vector3,
} from 'three';
import { glowSprite } from '../../city/ground/lamps';
import type { StructureView } from './structures';

/** The light that rises from the City Stone, as strong as its runes shine. */

const BEAM = { high: 13, wide: 3 } as const;
const MOTES = 22;
/** Metres a second, and how far out they circle. */
const RISE = 0.9;
const AWAY = 1.5;
const SHARE = 0.3;

/** A sheet that turns to the eye. What adds nothing isn't seen: its light fades to black on all sides. */
function beamShape(): BufferGeometry {
  // Raised so that its foot is at height 0. The inner vertices are needed because the fade is
  // stored per vertex.
  const shape = new PlaneGeometry(BEAM.wide, BEAM.high, 8, 4).translate(0, BEAM.high / 2, 0);
  const position = shape.getAttribute('position');
  const light = new Float32Array(3 * position.count);
  for (let i = 0; i < position.count; i++) {
    // Full light along the middle, none at x = ±1.5. Half way up, the factor below leaves about
    // 0.38 of it.
    const across = Math.cos((Math.PI * position.getX(i)) / BEAM.wide) ** 2;
    light.fill(across * (1 - position.getY(i) / BEAM.high) ** 1.4, 3 * i, 3 * i + 3);
  }
  return shape.setAttribute('color', new BufferAttribute(light, 3));
}

export class StoneBeam {
  readonly group = new Group();
  private readonly beam: Mesh<BufferGeometry, MeshBasicMaterial>;
  private readonly motes: Points<BufferGeometry, PointsMaterial>;
  private readonly ley: Color;
  private time = 0;

  constructor(ley: number) {
    this.ley = new Color(ley);
    const thin = { transparent: true, depthWrite: false, blending: AdditiveBlending, fog: false } as const;
    this.beam = new Mesh(beamShape(), new MeshBasicMaterial({ ...thin, vertexColors: true }));
    const places = new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(3 * MOTES), 3));
    this.motes = new Points(places, new PointsMaterial({ ...thin, map: glowSprite(), size: 0.42 }));
    // The motes move after the bounding sphere is worked out, so culling by it could hide them
    // while they are in view.
    this.motes.frustumCulled = false;
    this.group.add(this.beam, this.motes);
  }

  frame(stone: StructureView | undefined, eye: Vector3, dt: number): void {
    const { group, beam, motes, ley } = this;
    // While hidden, the clock stands still too, and the motes go on from where they were.
    group.visible = stone?.root.visible === true && !stone.dead;
    if (!stone || !group.visible) return;
    this.time += dt;
    group.position.copy(stone.root.position);
    // Turns about the upright axis alone, so the beam stays vertical when seen from above.
    beam.rotation.y = Math.atan2(eye.x - group.position.x, eye.z - group.position.z);
    // Without a glow the strength is 0, and additive black can't be seen.
    const strength = stone.glow?.material.color.r ?? 0;
    beam.material.color.copy(ley).multiplyScalar(SHARE * strength);
    motes.material.color.copy(ley).multiplyScalar(strength);
    const places = motes.geometry.getAttribute('position');
    for (let i = 0; i < MOTES; i++) {
      // Each mote starts 2.7 further along and wraps round at the height of the stone plus 3: with
      // a top of 2 it rises 5 and begins again after about 5.6 s.
      const risen = (this.time * RISE + 2.7 * i) % (stone.top + 3);
      const turn = 2.4 * i + 0.5 * this.time;
      // The circle narrows on the way up, from 1.5 to 0.6.
      const away = AWAY * (1 - (0.6 * risen) / (stone.top + 3));
      places.setXYZ(i, away * Math.cos(turn), 0.3 + risen, away * Math.sin(turn));
    }
    places.needsUpdate = true;
  }

  dispose(): void {
    for (const { geometry, material } of [this.beam, this.motes]) {
      geometry.dispose();
      material.dispose();
    }
  }
}
