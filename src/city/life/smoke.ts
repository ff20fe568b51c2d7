/*
 * Keeps a fixed ring of puffs and moves them by their age. sync turns the city's plots into a list
 * of chimney tops, update lets these give off puffs at a steady rate, and puff writes them into
 * the ring. Position, size and opacity follow anew from start, age and seed in each frame. At
 * level 0, where it begins, no smoke rises.
 */
import type { Scene } from 'three';
import type { Point3 } from '../../art/models/kit';
import { isWallSlot, PLOT_SLOTS, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import type { City } from '../../core/types/city';
import { grownParts } from '../grown';
import { PointSprites } from './sprites';

/** Smoke over the chimneys: puffs rise, drift with the wind, grow and fade. */

const MOST_CHIMNEYS = 48;
const LIFE = 6.5;
/** By how rich the picture is: puffs at a time, and puffs a second from one chimney. */
const PUFFS = [0, 96, 240] as const;
const RATE = [0, 0.45, 0.8] as const;
/** Start, age, life (-1 while free) and seed of each puff. */
const FIELDS = 6;

export class ChimneySmoke {
  private readonly puffs = new PointSprites(PUFFS[2], false);
  private readonly slots = new Float32Array(PUFFS[2] * FIELDS);
  private chimneys: Point3[] = [];
  /** Each chimney's way to its next puff. */
  private readonly due = new Float32Array(MOST_CHIMNEYS);
  private plots = '';
  private next = 0;
  private level: 0 | 1 | 2 = 0;

  constructor(scene: Scene) {
    // Field 4 is the life; a zeroed slot would otherwise not carry the mark of a free one.
    for (let i = 4; i < this.slots.length; i += FIELDS) this.slots[i] = -1;
    scene.add(this.puffs);
  }

  setLevel(level: 0 | 1 | 2): void {
    this.level = level;
    this.puffs.visible = level > 0;
    // A lower level uses fewer slots, so the next one has to lie among those that update still
    // visits.
    this.next %= Math.max(1, PUFFS[level]);
  }

  hide(): void {
    this.puffs.flush(0);
  }

  /** Looks where houses smoke now. */
  sync(city: City): void {
    const parts = grownParts();
    if (!parts) return;
    const { findChimneys, hasChimney } = parts;
    let key = '';
    city.plots.forEach(({ type, level }, i) => {
      if (i > 0 && type && level > 0 && hasChimney(type) && !isWallSlot(i)) key += `${i}${type}${level} `;
    });
    // The key names plot, type and level of each house with a chimney, so the list is rebuilt just
    // when one of these changes.
    if (key === this.plots) return;
    this.plots = key;
    const before = this.chimneys.length;
    this.chimneys = [];
    city.plots.forEach(({ type, level }, i) => {
      const slot = PLOT_SLOTS[i];
      if (!slot || i === 0 || !type || level <= 0 || !hasChimney(type) || isWallSlot(i)) return;
      const [px, pz] = polarPoint(slot.r, slot.a);
      const turn = Math.atan2(pz, -px);
      const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
      for (const [x, y, z] of findChimneys(type, level)) {
        if (this.chimneys.length < MOST_CHIMNEYS)
          this.chimneys.push([px + x * cos + z * sin, y, pz - x * sin + z * cos]);
      }
    });
    // Random starts keep the chimneys from puffing in step.
    for (let i = 0; i < this.chimneys.length; i++) this.due[i] = Math.random();
    if (before === 0) this.grow();
  }

  /** The first smoke of a city has been rising for a while. */
  private grow(): void {
    // Both limits count: at level 2 a chimney gives about 5 puffs in a lifetime, and 48 chimneys
    // share 240 slots, again 5 each. At level 1 the slots allow 2 where the rate asks for 3.
    const count = Math.min(
      Math.floor(PUFFS[this.level] / Math.max(1, this.chimneys.length)),
      Math.round(RATE[this.level] * LIFE),
    );
    for (const chimney of this.chimneys) {
      // One puff falls in each equal slice of the lifetime: with 5, one in every 1.3 seconds.
      for (let i = 0; i < count; i++) this.puff(chimney, ((i + Math.random()) / count) * LIFE);
    }
  }

  private puff([x, y, z]: Point3, age: number): void {
    // Takes the next slot even if its puff is still rising, so the ring never overflows.
    const at = this.next * FIELDS;
    this.next = (this.next + 1) % Math.max(1, PUFFS[this.level]);
    const aside = (): number => (Math.random() - 0.5) * 0.08;
    this.slots.set([x + aside(), y, z + aside(), age, LIFE * (0.75 + 0.4 * Math.random()), Math.random()], at);
  }

  /** Answers whether any smoke rises. */
  update(time: number, dt: number, daylight: number, rain: number): boolean {
    const rate = RATE[this.level] * (1 - 0.5 * rain);
    this.chimneys.forEach((chimney, i) => {
      const due = (this.due[i] ?? 0) + rate * dt;
      // Keeps the fraction for the next frame. A long frame still gives one puff at most, as whole
      // steps beyond the first are dropped.
      this.due[i] = due % 1;
      if (due >= 1) this.puff(chimney, 0);
    });
    const { slots, puffs } = this;
    const wind = 1 + 0.25 * Math.sin(0.31 * time);
    const count = PUFFS[this.level];
    let alive = false;
    for (let i = 0; i < count; i++) {
      const at = i * FIELDS;
      const life = slots[at + 4] ?? -1;
      const age = (slots[at + 3] ?? 0) + dt;
      if (life < 0 || age >= life) {
        slots[at + 4] = -1;
        puffs.alphas[i] = 0;
        continue;
      }
      alive = true;
      slots[at + 3] = age;
      const seed = slots[at + 5] ?? 0;
      const drift = (0.07 * age * age + 0.1 * age) * wind;
      const x = slots[at] ?? 0;
      const y = slots[at + 1] ?? 0;
      const z = slots[at + 2] ?? 0;
      puffs.places[3 * i] = x + 0.34 * drift + 0.06 * age * Math.sin(0.9 * age + 6.3 * seed);
      puffs.places[3 * i + 1] = y + 0.4 * age - 0.011 * age * age;
      puffs.places[3 * i + 2] = z + 0.16 * drift + 0.05 * age * Math.cos(0.8 * age + 4.1 * seed);
      puffs.sizes[i] = 0.4 + 0.3 * age * (0.8 + 0.4 * seed);
      // Comes up to full within 0.7 seconds, then thins out: halfway through its life the second
      // factor is 0.35. It reaches 0 at the end, so a puff doesn't vanish with a jump.
      puffs.alphas[i] = 0.5 * clamp(age / 0.7, 0, 1) * (1 - age / life) ** 1.5;
    }
    const d = clamp((daylight - 0.1) / 0.6, 0, 1);
    puffs.color.setRGB(0.3 + 0.55 * d, 0.32 + 0.53 * d, 0.38 + 0.45 * d);
    // With no puff alive nothing is drawn; otherwise the whole range goes, and free slots in it
    // have an alpha of 0.
    puffs.flush(alive ? count : 0);
    return alive;
  }
}
