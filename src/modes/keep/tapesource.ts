/*
 * Feeds a replay from a tape. `seek` sets the moment, collects the events passed on the way,
 * brings the cursor along and starts loading coming waves; `scene`, `events` and `wave` then hand
 * out what is there for that moment. Waves are fetched by `load`, which checks the count in
 * flight, the retry times and the failures itself, so `wave` can be asked repeatedly without
 * piling up requests.
 */
import { KEEP_ZONES } from '../../core/tables/keep';
import { call } from '../../net/api';
import type { KeepEvent, KeepTape } from '../../net/records/keep';
import { pageClock } from '../../net/serverclock';
import { type KeepReplayInfo, type KeepScene, type ReplaySource, type ShownWave, sceneFromState } from './records';
import { firstWhere, TapeCursor, type TapeWave } from './tapecursor';

/** A war that is over, from its tape; the waves are loaded a little ahead of the picture. */

const AT_ONCE = 2;
const AHEAD = 4;
const KEPT = 48;
const RETRY = 3000;
const TRIES = 3;
/** A scene in which only time has passed is made anew this often. */
const REFRESH = 250;

export class TapeSource implements ReplaySource {
  private readonly cursor: TapeCursor;
  private time: number;
  private told: number;
  private fresh: KeepEvent[] = [];
  private held: { scene: KeepScene; version: number; time: number; made: number } | null = null;
  private readonly waves = new Map<number, ShownWave>();
  private readonly pending = new Map<number, number>();
  private readonly failures = new Map<number, number>();
  private flying = 0;
  private readonly order: readonly TapeWave[];
  private disposed = false;

  constructor(private readonly tape: KeepTape) {
    this.cursor = new TapeCursor(tape);
    this.time = this.told = tape.from;
    this.order = [...this.cursor.waves.values()].sort((a, b) => a.at - b.at);
    this.cursor.advance(this.time);
  }

  replay(): KeepReplayInfo {
    const { from, to, end } = this.tape;
    return { from, to, end, marks: this.cursor.marks };
  }

  scene(): KeepScene {
    const { held, cursor, time, tape } = this;
    const now = performance.now();
    // While the cursor's version stays the same the old object is returned, so after a mere step
    // in time the scene may lag by up to `REFRESH`.
    if (held && held.version === cursor.version && (held.time === time || now - held.made < REFRESH)) return held.scene;
    const scene = sceneFromState(tape.k, cursor.scene(time, tape.my));
    this.held = { scene, version: cursor.version, time, made: now };
    return scene;
  }

  events(): readonly KeepEvent[] {
    const { fresh } = this;
    if (fresh.length) this.fresh = [];
    return fresh;
  }

  seek(t: number, hard: boolean): void {
    // Leaps and steps back drop unread events too, so nothing from before the jump is told after
    // it.
    if (hard || t < this.told) this.fresh = [];
    else this.fresh.push(...this.cursor.events(this.told, t));
    this.told = this.time = t;
    if (hard) this.held = null;
    this.cursor.advance(t);
    this.loadAhead();
  }

  dispose(): void {
    this.disposed = true;
  }

  // Waves

  wave(id: number): ShownWave | null {
    const wave = this.waves.get(id);
    if (!wave) void this.load(id);
    return wave ?? null;
  }

  /**
   * False also once three tries have failed or when the tape has no such wave, so a caller that
   * waits isn't held up for good.
   */
  waiting(id: number): boolean {
    return !this.waves.has(id) && (this.failures.get(id) ?? 0) < TRIES && this.cursor.waves.has(id);
  }

  private async load(id: number): Promise<void> {
    const failed = this.failures.get(id) ?? 0;
    if (this.disposed || this.flying >= AT_ONCE || failed >= TRIES || pageClock() < (this.pending.get(id) ?? 0)) return;
    this.flying++;
    // Infinity blocks further requests for this wave until its answer is in; a failure then puts a
    // retry time in its place.
    this.pending.set(id, Number.POSITIVE_INFINITY);
    const wave = await call('loadKeepFight', { id });
    this.flying--;
    if (this.disposed) return;
    this.pending.delete(id);
    if (wave.err !== undefined) {
      this.failures.set(id, failed + 1);
      this.pending.set(id, pageClock() + RETRY);
      return;
    }
    const entry = KEEP_ZONES[this.tape.k]?.[wave.zone]?.gate ?? this.cursor.waves.get(id)?.entry ?? 0;
    this.waves.set(id, { ...wave, entry });
    this.trim();
  }

  private loadAhead(): void {
    // Looking ahead pauses while a request is in flight, which leaves a slot for a wave that is
    // asked for directly.
    if (this.flying > 0) return;
    // Waves of several zones overlap, but none lasts long: their ends come in nearly the same order.
    const first = firstWhere(this.order, ({ end }) => end > this.time);
    for (const { id } of this.order.slice(first, first + AHEAD)) {
      if (this.flying >= AT_ONCE) return;
      if (!this.waves.has(id)) void this.load(id);
    }
  }

  private trim(): void {
    const { waves, time, cursor } = this;
    if (waves.size <= KEPT) return;
    // Time between the current moment and the wave, 0 while it runs: a wave from 3000 to 9000 is
    // 2000 away at 1000, and 1000 away at 10,000.
    const away = (id: number): number => {
      const wave = cursor.waves.get(id);
      return wave ? Math.max(0, wave.at - time, time - wave.end) : Number.POSITIVE_INFINITY;
    };
    const farthest = [...waves.keys()].sort((a, b) => away(b) - away(a));
    // With 50 held and 48 kept, the two farthest go; `wave` loads them again if they are asked
    // for.
    for (const id of farthest.slice(0, waves.size - KEPT)) waves.delete(id);
  }
}
