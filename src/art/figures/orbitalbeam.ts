/*
 * Shows strikes of light with a small pool of shots, each a group of additive meshes that is built
 * on demand and then reused. Firing claims a shot, resets its clock and poses it; each update
 * advances the clock, runs the landing callback once the aim time is reached, and hides the group
 * when the strike is over. The visibility of a group is what marks its shot as busy, so the search
 * for an idle one, `live` and `update` all depend on it.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  RingGeometry,
  type Scene,
} from 'three';

/** A column of light from orbit: a ring closes in on the spot, then it strikes and fades. */

const CAP = 4;
const AIM_SECONDS = 0.4;
const STRIKE_SECONDS = 1.5;
const HIGH = 90;

type Part = Mesh<BufferGeometry, MeshBasicMaterial>;

interface Shot {
  readonly g: Group;
  readonly core: Part;
  readonly glow: Part;
  readonly aim: Part;
  readonly pool: Part;
  t: number;
  r: number;
  land: (() => void) | undefined;
}

export class OrbitalBeam {
  private readonly shots: Shot[] = [];
  private readonly column = new CylinderGeometry(1, 1, HIGH, 18, 1, true).translate(0, HIGH / 2, 0);
  private readonly ring = new RingGeometry(0.86, 1, 40).rotateX(-Math.PI / 2);
  private readonly disc = new CircleGeometry(1, 32).rotateX(-Math.PI / 2);

  constructor(private readonly scene: Scene) {}

  get live(): boolean {
    return this.shots.some(({ g }) => g.visible);
  }

  /** `land` is called once, when the column strikes. */
  fire(x: number, z: number, radius: number, land?: () => void): void {
    const shot = this.idleShot();
    // One that is taken over has struck, too.
    shot.land?.();
    // The old callback has to run before this overwrites it. An idle shot has none left, because
    // `update` clears it before it hides the group.
    Object.assign(shot, { t: 0, r: Math.max(2, radius), land });
    shot.g.position.set(x, 0, z);
    shot.g.visible = true;
    pose(shot);
  }

  update(dt: number): void {
    for (const shot of this.shots) {
      if (!shot.g.visible) continue;
      shot.t += dt;
      if (shot.t >= AIM_SECONDS) {
        const { land } = shot;
        // Cleared before the call, so that a callback which fires again and takes over this very
        // shot is not run twice.
        shot.land = undefined;
        land?.();
      }
      if (shot.t >= AIM_SECONDS + STRIKE_SECONDS) shot.g.visible = false;
      else pose(shot);
    }
  }

  private idleShot(): Shot {
    const idle = this.shots.find(({ g }) => !g.visible);
    if (idle) return idle;
    // With all places taken, the shot that has run longest is cut short and starts anew.
    if (this.shots.length >= CAP) return this.shots.reduce((oldest, one) => (one.t > oldest.t ? one : oldest));
    const g = new Group();
    const part = (shape: BufferGeometry, color: number, opacity: number, y = 0): Part => {
      const look = {
        color,
        opacity,
        transparent: true,
        blending: AdditiveBlending,
        depthWrite: false,
        side: DoubleSide,
      };
      const mesh = new Mesh(shape, new MeshBasicMaterial({ ...look, toneMapped: false }));
      mesh.position.y = y;
      mesh.frustumCulled = false;
      mesh.renderOrder = 5;
      mesh.raycast = () => {};
      g.add(mesh);
      return mesh;
    };
    const shot: Shot = {
      g,
      t: 0,
      r: 2,
      land: undefined,
      core: part(this.column, 0xfff6e0, 1),
      glow: part(this.column, 0xff8a30, 0.5),
      aim: part(this.ring, 0xff3a2a, 0.9, 0.15),
      pool: part(this.disc, 0xffa050, 0.6, 0.1),
    };
    this.scene.add(g);
    this.shots.push(shot);
    return shot;
  }
}

/**
 * Sets the look from `t` and `r` alone, so a reused shot needs nothing else reset.
 */
function pose({ core, glow, aim, pool, t, r }: Shot): void {
  const wide = 1.3 + 0.07 * r;
  const striking = t >= AIM_SECONDS;
  glow.visible = pool.visible = striking;
  if (!striking) {
    const n = t / AIM_SECONDS;
    core.scale.set(0.07, 1, 0.07);
    core.material.color.set(0xff5040);
    core.material.opacity = 0.4 + 0.6 * n;
    aim.visible = true;
    // With `r` at 4 the ring closes from 4.6 to 1.6 while `n` goes from 0 to 1.
    aim.scale.setScalar(r * (1 - 0.75 * n) + 0.6);
    aim.rotation.y = 4 * n;
    aim.material.opacity = 0.9;
    return;
  }
  const o = (t - AIM_SECONDS) / STRIKE_SECONDS;
  const left = 1 - o;
  // The beam snaps from half to full width in the first 0.12 seconds, then narrows with the root
  // of the time left: at `o` 0.75 it is half as wide again.
  const beam = wide * (o < 0.08 ? 0.5 + o / 0.16 : Math.sqrt(left));
  core.material.color.set(0xfff6e0);
  core.material.opacity = Math.min(1, 1.4 * left);
  core.scale.set(0.55 * beam, 1, 0.55 * beam);
  glow.scale.set(1.6 * beam, 1, 1.6 * beam);
  glow.material.opacity = 0.5 * left;
  aim.visible = o < 0.3;
  // The ring now bursts outwards: with `r` at 4 it grows from 0.6 to 5.1 by `o` 0.3, where its
  // opacity reaches 0.
  aim.scale.setScalar(0.6 + 3 * (r + 1) * o);
  aim.material.opacity = 0.9 * Math.max(0, 1 - o / 0.3);
  pool.scale.setScalar(1.8 * wide + 0.3 * r * o);
  pool.material.opacity = 0.65 * left * left;
}
