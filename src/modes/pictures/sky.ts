import {
  BackSide,
  type Camera,
  CanvasTexture,
  CylinderGeometry,
  Mesh,
  MeshBasicMaterial,
  RepeatWrapping,
  SRGBColorSpace,
} from 'three';
import { makeCanvas } from './image';
import { aspectOf, HORIZON, hazeOf } from './pictures';

/** The sky: a picture on the inside of a wide ring that goes wherever the camera does. */

const RADIUS = 1500;
const PLAIN_REPEAT = 8;

function plainPicture(): HTMLCanvasElement {
  const [canvas, pen] = makeCanvas(64, 256);
  const blue = pen.createLinearGradient(0, 0, 0, 256);
  blue.addColorStop(0, '#4f8fdc');
  blue.addColorStop(0.72, '#bcd8f0');
  blue.addColorStop(0.75, '#cfe2f0');
  pen.fillStyle = blue;
  pen.fillRect(0, 0, 64, 256);
  return canvas;
}

export class Sky {
  readonly mesh: Mesh;
  private readonly material = new MeshBasicMaterial({ side: BackSide, depthWrite: false, fog: false });
  private skyH = 1;
  /** The share of the picture below its horizon. */
  private skyHz = HORIZON;

  constructor() {
    this.mesh = new Mesh(new CylinderGeometry(RADIUS, RADIUS, 1, 64, 1, true), this.material);
    this.mesh.renderOrder = -2;
    this.mesh.frustumCulled = false;
  }

  /** Gives the colour of the haze that goes with the picture. */
  setSky(picture: HTMLCanvasElement, panorama: boolean, horizon = HORIZON): string {
    const around = 2 * Math.PI * RADIUS;
    const aspect = aspectOf(picture);
    const times = panorama ? Math.max(1, Math.round((2 * Math.PI) / aspect)) : PLAIN_REPEAT;
    this.skyH = panorama ? around / (aspect * times) : 2 * RADIUS;
    this.skyHz = horizon;
    const texture = new CanvasTexture(picture);
    texture.colorSpace = SRGBColorSpace;
    texture.wrapS = RepeatWrapping;
    // Seen from inside, it would be its own mirror image.
    texture.repeat.x = -times;
    this.material.map?.dispose();
    this.material.map = texture;
    this.material.needsUpdate = true;
    this.mesh.scale.y = this.skyH;
    return hazeOf(picture, horizon);
  }

  plainSky(): string {
    return this.setSky(plainPicture(), false);
  }

  /** Keeps the horizon at eye level. */
  follow({ position: { x, y, z } }: Camera): void {
    this.mesh.position.set(x, y + this.skyH * (0.5 - this.skyHz), z);
  }

  dispose(): void {
    this.material.map?.dispose();
  }
}
