import { BoxGeometry, type BufferGeometry, MeshBasicMaterial, MeshLambertMaterial } from 'three';
import { MATERIAL_COLORS } from './kit';
import { voxelMaterial } from './voxels';

/** What everything on the island is made of. */
export class Look {
  /** The box that all instanced boxes share, and other shapes by key. */
  readonly box = new BoxGeometry(1, 1, 1);
  readonly shapes = new Map<string, BufferGeometry>();

  readonly lit = new MeshLambertMaterial({ vertexColors: true });
  /** How much the moon colours the land, 0 by day. */
  readonly moonlight = { value: 0 };
  /** And how much the sun does, 0 at night. */
  readonly sunlight = { value: 0 };
  /** Of the land, and of everything built from single cubes. */
  readonly ground = voxelMaterial({ vertexColors: true }, undefined, this.moonlight, this.sunlight);
  /** How brightly torches light the feet of what is built, 0 by day. */
  readonly torchlight = { value: 0 };
  readonly cubes = voxelMaterial({}, this.torchlight);
  /** Of the towers, which the sun makes brighter than the land. */
  readonly walls = voxelMaterial({}, this.torchlight);
  /** Shines in the colour of an instance, or of its vertices. */
  readonly glow = new MeshBasicMaterial();
  readonly shine = new MeshBasicMaterial({ vertexColors: true });
  /** Of lit windows, which are dark by day. */
  readonly windows = new MeshBasicMaterial();
  /** What heroes carry, by material of the rules. */
  readonly loads = MATERIAL_COLORS.map((color) => voxelMaterial({ color }));
}
