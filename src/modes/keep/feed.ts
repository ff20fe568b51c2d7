/*
 * Polls the server for the state of one keep and keeps the latest answer as a scene that can be
 * read without waiting. The caller drives it through `tick()`, which starts a request when the
 * wait is over and none is running. Answers pass through `takeState` or, until a state is there,
 * `takeOverview`; both rebuild the scene and feed the event log to `hear`. Battles are loaded one
 * by one on demand and cached by id.
 */
import { KEEP_ZONES } from '../../core/tables/keep';
import { call } from '../../net/api';
import type { KeepEvent, KeepIndex, KeepOverview, KeepState, KeepWave } from '../../net/records/keep';
import { pageClock } from '../../net/serverclock';
import {
  concerns,
  type KeepScene,
  type KeepSource,
  ownerColor,
  type ShownWave,
  sceneFromOverview,
  sceneFromState,
} from './records';

/** A war that is being fought: asks the server again and again how one keep stands. */

const POLL = { war: 2000, idle: 15_000 } as const;
const WAVE_RETRY = 4000;

export class KeepFeed implements KeepSource {
  private state: KeepState | null = null;
  private shown: KeepScene | null = null;
  /** Local time of the last answer; 0 asks at once. */
  private at = 0;
  private asking = false;
  private again = false;
  /** Time of the newest event known; what came before the first answer is history. */
  private seen = -1;
  private fresh: KeepEvent[] = [];
  private readonly waves = new Map<number, ShownWave>();
  /** When a wave may be asked for again. */
  private readonly pending = new Map<number, number>();
  private disposed = false;

  constructor(
    private readonly k: KeepIndex,
    private info: KeepOverview | null,
  ) {
    if (info) this.takeOverview(info);
  }

  scene(): KeepScene | null {
    return this.shown;
  }

  /**
   * Hands over the queue and starts a new one, so an event is delivered once; a second reader
   * would miss it.
   */
  events(): readonly KeepEvent[] {
    const { fresh } = this;
    if (fresh.length) this.fresh = [];
    return fresh;
  }

  /**
   * A running request may have been answered before the cause of the poke, so it is noted in
   * `again`, and `ask` then leaves `at` at 0 for the next tick.
   */
  poke(): void {
    if (this.asking) this.again = true;
    else this.at = 0;
  }

  dispose(): void {
    this.disposed = true;
  }

  // How the keep stands

  tick(): void {
    if (this.disposed || this.asking) return;
    const war = this.state?.war.state ?? this.info?.state;
    const wait = war === 'idle' ? POLL.idle : POLL.war;
    if (this.at && pageClock() - this.at < wait) return;
    void this.ask();
  }

  private async ask(): Promise<void> {
    this.asking = true;
    await this.askState();
    // It knows of no squads, but it will do until the state is there.
    if (!this.state && !this.disposed) await this.askOverview();
    this.asking = false;
    // The wait counts from the end of the request, and a failed one waits just as long.
    this.at = this.again ? 0 : pageClock();
    this.again = false;
  }

  private async askOverview(): Promise<void> {
    const info = await call('fetchKeepInfo');
    if (!this.disposed && info.err === undefined) this.takeOverview(info);
  }

  private async askState(): Promise<void> {
    // Sends the version held, 0 at first. An answer with `same` keeps the held state, and the
    // scene is rebuilt only if `my` differs.
    const answer = await call('keepStateFetch', { keep: this.k, v: this.state?.v ?? 0 });
    if (this.disposed || answer.err !== undefined) return;
    if (!('same' in answer)) this.takeState(answer);
    else if (this.state && answer.my.join() !== this.state.my.join()) {
      this.takeState({ ...this.state, now: answer.now, my: answer.my });
    }
  }

  private takeOverview(info: KeepOverview): void {
    this.info = info;
    if (this.state) return;
    this.shown = sceneFromOverview(this.k, info);
    this.hear(info.log);
  }

  private takeState(state: KeepState): void {
    this.state = state;
    const scene = sceneFromState(this.k, state);
    // Only the overview knows which banner the owner flies.
    const lord = this.info?.keeps[this.k]?.owner;
    // The overview may be older than the state: its banner counts only while both name the same
    // owner, else the scene keeps its own colour.
    const flown = scene.owner && lord && lord.id === state.als[state.owner]?.id;
    const owner = flown && { ...scene.owner, color: ownerColor(lord.banner, lord.tag) };
    this.shown = { ...scene, ...(owner && { owner }) };
    this.hear(state.log);
  }

  /**
   * The first log only sets `seen`, to 0 if it is empty. After times 100 and 200, a log that adds
   * 250 queues just that one.
   */
  private hear(log: readonly KeepEvent[]): void {
    const { seen, k } = this;
    if (seen >= 0) this.fresh.push(...log.filter((event) => event.t > seen && concerns(event, k)));
    this.seen = log.reduce((last, { t }) => Math.max(last, t), Math.max(0, seen));
  }

  // Waves

  wave(id: number): ShownWave | null {
    const wave = this.waves.get(id);
    if (wave) return wave;
    if (!this.disposed && pageClock() >= (this.pending.get(id) ?? 0)) void this.load(id);
    return null;
  }

  private async load(id: number): Promise<void> {
    // Infinity blocks a second request while this one runs. Success leaves it, as the cache
    // answers from then on; failure puts a retry time in its place.
    this.pending.set(id, Number.POSITIVE_INFINITY);
    const wave = await call('loadKeepFight', { id });
    if (this.disposed) return;
    if (wave.err === undefined) this.waves.set(id, { ...wave, entry: this.entryOf(wave) });
    else this.pending.set(id, pageClock() + WAVE_RETRY);
  }

  /** The gate through which a wave came. */
  private entryOf({ id, zone, entry, input }: KeepWave): number {
    const zones = KEEP_ZONES[this.k] ?? [];
    const gate = zones[zone]?.gate ?? this.state?.waves.find(([wave]) => wave === id)?.[4] ?? entry;
    if (gate !== undefined) return gate;
    const { tag = '' } = input.a;
    const log = this.state?.log ?? this.info?.log ?? [];
    // Copied first, because `reverse` works in place and would turn the held log around.
    const fell = [...log]
      .reverse()
      .find((one) => one.k === 'gate' && concerns(one, this.k) && (!tag || one.a?.tag === tag));
    const broken = this.info?.keeps[this.k]?.zones?.findIndex((one) => one.gate !== undefined && one.gate[0] <= 0);
    return zones[Number(fell?.a?.z)]?.gate ?? zones[broken ?? -1]?.gate ?? 0;
  }
}
