/*
 * Darkens the battleground while a guardian fights and brings it back afterwards. guardianLight
 * finds the colour in the record, begin takes it, and step then moves `mood` up or down each
 * frame. Everything seen follows from mood and the short `flash` of a bolt. Each frame is computed
 * afresh from the theme's values, not from the last frame, so the scene returns exactly to its
 * theme once mood is 0.
 */
import {
  AdditiveBlending,
  Color,
  CylinderGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Fog,
  Mesh,
  MeshBasicMaterial,
} from 'three';
import { thunder } from '../../art/combat/beams';
import type { EffectsEngine } from '../../art/combat/engine';
import { WAR_CENTER } from '../../city/battles/warground';
import type { Random } from '../../core/rand';
import type { BattleRecord } from '../../core/types/battlerecord';
import { anyTurn, between } from './backdrop/kit';
import { STORM_SKY } from './backdrop/siegekit';
import type { BattleGround } from './battleground';

/** While a keep's guardian fights, the sky darkens, lightning strikes and pillars of his light stand around. */

/** The light of each guardian; the warden brings no storm. */
const GUARDIAN_LIGHTS: Readonly<Record<string, number>> = {
  bronze: 0xffd08a,
  serpent: 0xbfe8ff,
  king: 0xfff0a0,
  mist: 0xd890ff,
  eagle: 0x9ae8ff,
};
const PILLARS = 4;
const PILLAR_HIGH = 24;
const OUT = 18;

/**
 * The first guardian with a light counts, ours before theirs; null means no storm.
 */
export function guardianLight({ ours, theirs }: BattleRecord): number | null {
  for (const { mon } of [...ours, ...theirs]) {
    const kind = mon?.startsWith('kp:') ? mon.slice(3) : '';
    if (Object.hasOwn(GUARDIAN_LIGHTS, kind)) return GUARDIAN_LIGHTS[kind] ?? null;
  }
  return null;
}

/** Bright at the foot, dark at the top. */
function pillarShape(): CylinderGeometry {
  // Open at both ends and moved up by half its height, so that it stands on y = 0. The six height
  // segments give the vertex colours rows in which to fade.
  const shape = new CylinderGeometry(0.55, 1, PILLAR_HIGH, 18, 6, true).translate(0, PILLAR_HIGH / 2, 0);
  const at = shape.getAttribute('position');
  // Brightness falls with the square of the height: 1 at the foot, 0.25 at 12, 0 at 24. The
  // material adds its light, so black at the top is invisible.
  const grey = Array.from({ length: at.count }, (_, i) => (1 - at.getY(i) / PILLAR_HIGH) ** 2);
  return shape.setAttribute(
    'color',
    new Float32BufferAttribute(
      grey.flatMap((v) => [v, v, v]),
      3,
    ),
  ) as CylinderGeometry;
}

export class Storm {
  /** A guardian fights. */
  boss = false;
  /** How much of it there is, 0 to 1. */
  mood = 0;
  private bolt = 2;
  private flash = 0;
  private readonly pillars: Mesh[];
  private readonly light = new MeshBasicMaterial({
    vertexColors: true,
    transparent: true,
    opacity: 0,
    blending: AdditiveBlending,
    side: DoubleSide,
    depthWrite: false,
    fog: false,
  });
  private readonly clear: Color;
  private readonly dark = new Color(STORM_SKY);

  constructor(
    private readonly ground: BattleGround,
    private readonly fx: EffectsEngine,
    private readonly random: Random,
  ) {
    this.clear = new Color(ground.theme.sky);
    const shape = pillarShape();
    // All four share one shape and one material, so a single change of colour or opacity reaches
    // them together. They stand at 45 degrees and each quarter turn on, the first near (12.7,
    // 12.7).
    this.pillars = Array.from({ length: PILLARS }, (_, k) => {
      const angle = Math.PI / 4 + (k * Math.PI) / 2;
      const pillar = new Mesh(shape, this.light);
      pillar.position.set(OUT * Math.cos(angle), 0, OUT * Math.sin(angle));
      pillar.renderOrder = 2;
      pillar.visible = false;
      ground.root.add(pillar);
      return pillar;
    });
  }

  /**
   * Null keeps the old colour and leaves mood alone, so a storm still in the sky fades out in its
   * own light.
   */
  begin(light: number | null): void {
    this.boss = light !== null;
    if (light !== null) this.light.color.set(light);
  }

  step(dt: number, time: number, fighting: boolean): void {
    const rises = this.boss && fighting;
    // In calm the scene is left untouched. The frame in which mood reaches 0 still gets to shade,
    // which restores the sky.
    if (!rises && this.mood === 0) return;
    // Two seconds to rise fully, one and a half to fade.
    this.mood = rises ? Math.min(1, this.mood + dt / 2) : Math.max(0, this.mood - dt / 1.5);
    // Below half mood no bolt falls. From there mood needs 0.75 seconds to reach 0 and a flash
    // only 0.25, so no flash is left over when step stops shading.
    if (this.mood > 0.5) this.strikes(dt);
    this.flash = Math.max(0, this.flash - dt / 0.25);
    this.shade(time);
  }

  private strikes(dt: number): void {
    this.bolt -= dt;
    if (this.bolt > 0) return;
    const { random } = this;
    this.bolt = between(random, 3, 7);
    const angle = anyTurn(random);
    const far = between(random, OUT, 30);
    thunder(this.fx, WAR_CENTER.x + far * Math.cos(angle), WAR_CENTER.z + far * Math.sin(angle), 34);
    this.flash = 1;
  }

  private shade(time: number): void {
    const { mood, flash, ground, light } = this;
    const { scene, hemi, sun, groundMat, theme } = ground;
    if (scene.background instanceof Color) {
      scene.background.copy(this.clear).lerp(this.dark, 0.8 * mood);
      if (scene.fog instanceof Fog) scene.fog.color.copy(scene.background);
    }
    // At full mood this light drops to 0.55 of the theme's; a fresh flash lifts it to 1.75.
    hemi.intensity = theme.hemi[2] * (1 - 0.45 * mood + 1.2 * flash);
    sun.intensity = theme.sun[1] * (1 - 0.5 * mood);
    // Swings between 1 and 1.7 at full mood and rests at 1 without a storm.
    if (theme.glow) groundMat.emissiveIntensity = 1 + mood * (0.35 + 0.35 * Math.sin(2.2 * time));
    light.opacity = 0.1 * mood * (0.85 + 0.15 * Math.sin(3 * time));
    for (const pillar of this.pillars) pillar.visible = mood > 0.01;
  }
}
