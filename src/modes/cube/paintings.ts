/*
 * Paints the pictures of the boss nights on canvases and wraps them in sprites and boxes of light.
 * paint makes a square canvas and turns it into a texture; the sprites and boxes start out
 * invisible, so the caller has to place and show them. They do not write depth, and a render order
 * of 3 or 4 puts them after see-through things of a lower order.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  CanvasTexture,
  Mesh,
  MeshBasicMaterial,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
} from 'three';
import { cubeRng } from './kit';

/** Pictures for the boss nights: the crack in the sky, the King's Eye, and a soft glow. */

function paint(size: number, draw: (pen: CanvasRenderingContext2D) => void): CanvasTexture {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = size;
  const pen = canvas.getContext('2d');
  // Without a 2D context the texture stays blank, but callers still get one.
  if (pen) draw(pen);
  const texture = new CanvasTexture(canvas);
  // The CSS colours are sRGB; without this mark three.js would take them for linear values and
  // show them too pale.
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

export const glowTexture = (): CanvasTexture =>
  paint(64, (pen) => {
    const glow = pen.createRadialGradient(32, 32, 0, 32, 32, 32);
    glow.addColorStop(0, 'rgba(255,255,255,1)');
    glow.addColorStop(0.35, 'rgba(255,255,255,0.45)');
    glow.addColorStop(1, 'rgba(255,255,255,0)');
    pen.fillStyle = glow;
    pen.fillRect(0, 0, 64, 64);
  });

/** One crack with its branches; the same numbers give the same crack. */
function crack(
  pen: CanvasRenderingContext2D,
  draw: () => number,
  from: readonly [x: number, y: number],
  angle: number,
  length: number,
  width: number,
  depth: number,
): void {
  let [x, y] = from;
  let a = angle;
  // Branches wait until the parent is stroked, for each begins a new path and sets its own line
  // width on the same pen.
  const branches: [at: [number, number], angle: number][] = [];
  pen.lineWidth = width;
  pen.beginPath();
  pen.moveTo(x, y);
  for (let i = 0; i < 6; i++) {
    // Bends by at most 0.45 radians per step if draw stays within 0 and 1; the bends add up, so
    // the crack wanders.
    a += (draw() - 0.5) * 0.9;
    x += (Math.cos(a) * length) / 6;
    y += (Math.sin(a) * length) / 6;
    pen.lineTo(x, y);
    // At depth 0 no number is drawn for a branch. Any change in the number of draws alters all
    // that is painted after it from the same seed.
    if (depth > 0 && draw() < 0.3) branches.push([[x, y], a + (draw() < 0.5 ? -0.8 : 0.8)]);
  }
  pen.stroke();
  // A branch has half the length and 0.6 of the width: 13.3 becomes 7.98, then 4.788. Depth falls
  // from 2 to 0, which ends the recursion.
  for (const [at, turn] of branches) crack(pen, draw, at, turn, length / 2, width * 0.6, depth - 1);
}

/**
 * Painted in this order, from the wide red haze to the thin pale core, so the bright line ends up
 * on top.
 */
const CRACK_PASSES = [
  { color: 'rgba(255,80,40,0.55)', blur: 18, width: 13.3 },
  { color: '#ffb050', blur: 6, width: 7.7 },
  { color: '#fff4d0', blur: 0, width: 3.15 },
] as const;

const crackTexture = (): CanvasTexture =>
  paint(256, (pen) => {
    pen.lineCap = pen.lineJoin = 'round';
    for (const { color, blur, width } of CRACK_PASSES) {
      // Seeded anew for each pass, so that all three follow the same lines; one shared generator
      // would put the core beside its haze.
      const draw = cubeRng(50348);
      pen.strokeStyle = pen.shadowColor = color;
      pen.shadowBlur = blur;
      for (let k = 0; k < 5; k++) {
        // Five main cracks, 72 degrees apart before the random shift, start from the middle of the
        // canvas.
        const angle = (k / 5) * 2 * Math.PI + 0.5 * draw();
        crack(pen, draw, [128, 128], angle, 70 + 40 * draw(), width, 2);
      }
    }
  });

const eyeTexture = (): CanvasTexture =>
  paint(128, (pen) => {
    const glow = pen.createRadialGradient(64, 64, 10, 64, 64, 64);
    glow.addColorStop(0, 'rgba(255,60,30,0.75)');
    glow.addColorStop(1, 'rgba(255,40,20,0)');
    pen.fillStyle = glow;
    pen.fillRect(0, 0, 128, 128);
    const lid = pen.createLinearGradient(0, 28, 0, 100);
    lid.addColorStop(0, '#ff7a4a');
    lid.addColorStop(1, '#b01414');
    pen.beginPath();
    pen.moveTo(12, 64);
    pen.lineTo(64, 28);
    pen.lineTo(116, 64);
    pen.lineTo(64, 100);
    pen.closePath();
    pen.fillStyle = lid;
    pen.fill();
    pen.lineWidth = 4;
    pen.strokeStyle = '#ffd0a0';
    pen.stroke();
    // The wide iris goes first and the narrow slit of the pupil over it.
    for (const [color, rx, ry] of [
      ['#ffe27a', 30, 15],
      ['#1a0505', 6, 14],
    ] as const) {
      pen.beginPath();
      pen.ellipse(64, 64, rx, ry, 0, 0, 2 * Math.PI);
      pen.fillStyle = color;
      pen.fill();
    }
  });

/** Drawn after the scene, for it hangs in the sky. */
export function crackSprite(): Sprite {
  const map = crackTexture();
  // Opacity starts at 0 as well, so showing the crack takes both visible and a raised opacity.
  const look = { map, blending: AdditiveBlending, transparent: true, depthWrite: false, fog: false, opacity: 0 };
  const sprite = new Sprite(new SpriteMaterial(look));
  sprite.renderOrder = 4;
  sprite.visible = false;
  return sprite;
}

export function eyeSprite(): Sprite {
  const sprite = new Sprite(
    new SpriteMaterial({ map: eyeTexture(), transparent: true, depthWrite: false, fog: false }),
  );
  sprite.renderOrder = 4;
  sprite.visible = false;
  return sprite;
}

function lightBox(color: number, opacity: number): Mesh<BoxGeometry, MeshBasicMaterial> {
  const look = { color, opacity, transparent: true, blending: AdditiveBlending, depthWrite: false, fog: false };
  const mesh = new Mesh(new BoxGeometry(1, 1, 1), new MeshBasicMaterial(look));
  mesh.renderOrder = 3;
  mesh.visible = false;
  return mesh;
}

/** A column of light over the tower that the Eye is on. */
export function eyePillar(): Mesh {
  const pillar = lightBox(0xff3a2a, 0.35);
  // The box is centred on its own place, so the column reaches 20 up and 20 down from there.
  pillar.scale.set(0.5, 40, 0.5);
  return pillar;
}

/** Runs along z from its own place. */
export function eyeBeamMesh(): Mesh {
  const beam = lightBox(0xff5a3a, 0.5);
  // Moves the box from -0.5..0.5 to 0..1 along z. A scale.z of 12 then makes a beam that starts at
  // its place and ends 12 further on.
  beam.geometry.translate(0, 0, 0.5);
  return beam;
}
