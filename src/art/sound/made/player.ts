import { openBakery } from './bakery';
import { SOUND_IDS } from './catalogue';
import { SAMPLE_RATE, type Samples, soundRandom } from './dsp';
import { SOUNDS, type SoundRecipe, variantSeed } from './registry';

/** Plays the effects' sounds: where they are, how many at once, and who has to fall silent for whom. */

/** A sound that lasts longer than this many seconds has no need of a second variant. */
const LONG = 1;
const SIDE = 0.75;
const FAINT = 0.015;
/** Seconds for which a start counts, and within which two starts are one burst. */
const REMEMBERED = 0.2;
const BURST = 0.035;
const LOOP_PRIORITY = 5;

interface PlayerOptions {
  readonly variants?: number;
  readonly maxVoices?: number;
  readonly volume?: number;
  readonly refDistance?: number;
  readonly maxDistance?: number;
  readonly panWidth?: number;
  readonly seed?: number;
  readonly context?: AudioContext;
  readonly lite?: boolean;
}

interface PlayOptions {
  readonly delay?: number;
  readonly gain?: number;
  readonly pan?: number;
  readonly position?: { readonly x: number; readonly z: number };
  readonly loop?: boolean;
  readonly rate?: number;
  readonly priority?: number;
}

interface SoundVoice {
  readonly id: string;
  readonly prio: number;
  readonly g: number;
  readonly start: number;
  end: number;
  stopped: boolean;
  stop(fade?: number): void;
}

/** What has been made so far: all players of a kind share it, so each sound is made once a visit. */
interface Shelf {
  readonly buffers: Map<string, AudioBuffer[]>;
  /** Sounds that are being made right now. */
  readonly making: Map<string, Promise<Samples | null>>;
  /** Those that come from a file: nothing is made in their place. */
  readonly recorded: Set<string>;
}
const shelves = new Map<string, Shelf>();
const bakery = openBakery(() => new Worker(new URL('./bake.worker.ts', import.meta.url), { type: 'module' }));

function shelfOf(kind: string): Shelf {
  const shelf = shelves.get(kind) ?? { buffers: new Map(), making: new Map(), recorded: new Set() };
  shelves.set(kind, shelf);
  return shelf;
}

type Event = readonly [time: number, change: 1 | -1];

/** When so many sound at once that one more would be too many. */
function crowdedTimes(voices: readonly SoundVoice[], from: number, to: number, most: number): number[] {
  const events = voices.flatMap(({ start, end }): Event[] => [
    [Math.max(start, from), 1],
    ...(end < to ? [[end, -1] as const] : []),
  ]);
  events.sort(([a, up], [b, down]) => a - b || up - down);
  let sum = 0;
  return events.filter(([, change]) => (sum += change) >= most && change > 0).map(([time]) => time);
}

const weaker = (a: SoundVoice, b: SoundVoice): boolean => a.prio < b.prio || (a.prio === b.prio && a.g < b.g);

export class SFXPlayer {
  readonly ctx: AudioContext;
  readonly lite: boolean;
  readonly variants: number;
  readonly maxVoices: number;
  readonly refDistance: number;
  readonly maxDistance: number;
  readonly panWidth: number;
  readonly seed: number;
  readonly buffers: Map<string, AudioBuffer[]>;
  voices: SoundVoice[] = [];
  readonly recent = new Map<string, number[]>();
  readonly loops = new Map<string, SoundVoice>();
  readonly listener = { x: 0, z: 0, rx: 1, rz: 0 };
  muted = false;
  private loud = 0;
  readonly compressor: DynamicsCompressorNode;
  readonly master: GainNode;
  private readonly making: Shelf['making'];
  private readonly recorded: Shelf['recorded'];

  constructor(options: PlayerOptions = {}) {
    this.ctx = options.context ?? new AudioContext();
    this.lite = options.lite ?? false;
    this.variants = this.lite ? 1 : (options.variants ?? 3);
    this.maxVoices = options.maxVoices ?? 28;
    this.refDistance = options.refDistance ?? 8;
    this.maxDistance = options.maxDistance ?? 45;
    this.panWidth = options.panWidth ?? 18;
    this.seed = options.seed ?? 1;
    const { buffers, making, recorded } = shelfOf(`${this.seed} ${this.lite}`);
    this.buffers = buffers;
    this.making = making;
    this.recorded = recorded;
    this.compressor = this.ctx.createDynamicsCompressor();
    const { threshold, knee, ratio, attack, release } = this.compressor;
    threshold.value = -14;
    knee.value = 8;
    ratio.value = 6;
    attack.value = 0.003;
    release.value = 0.2;
    this.master = this.ctx.createGain();
    this.volume = options.volume ?? 0.8;
    this.master.connect(this.compressor).connect(this.ctx.destination);
  }

  get volume(): number {
    return this.loud;
  }

  set volume(value: number) {
    this.loud = value;
    // It keeps fewer digits than it is told.
    this.master.gain.value = value;
  }

  /** Browsers let a page sound only after its first touch. */
  unlock(target: EventTarget = window): void {
    const touches = ['pointerdown', 'keydown', 'touchend'];
    const wake = (): void => {
      for (const touch of touches) target.removeEventListener(touch, wake);
      if (this.ctx.state !== 'running') void this.ctx.resume().catch(() => {});
      const source = this.ctx.createBufferSource();
      source.buffer = this.ctx.createBuffer(1, 1, SAMPLE_RATE);
      source.connect(this.ctx.destination);
      source.start();
    };
    for (const touch of touches) target.addEventListener(touch, wake);
  }

  // Making the sounds

  /** A small device keeps every second sample, after smoothing out what those can't hold. */
  private toBuffer(samples: Samples): AudioBuffer {
    let kept = samples;
    if (this.lite) {
      kept = new Float32Array(samples.length >> 1);
      for (let i = 0; i < kept.length; i++) {
        kept[i] = 0.25 * (samples[2 * i - 1] ?? 0) + 0.5 * (samples[2 * i] ?? 0) + 0.25 * (samples[2 * i + 1] ?? 0);
      }
    }
    const buffer = this.ctx.createBuffer(1, Math.max(1, kept.length), this.lite ? SAMPLE_RATE / 2 : SAMPLE_RATE);
    buffer.copyToChannel(kept, 0);
    return buffer;
  }

  private recipe(id: string): SoundRecipe {
    const recipe = SOUNDS[id];
    if (!recipe) throw new Error(`Bilinmeyen ses: ${id}`);
    return recipe;
  }

  private listOf(id: string): AudioBuffer[] {
    return this.buffers.get(id) ?? this.buffers.set(id, []).get(id) ?? [];
  }

  private complete(id: string, count: number): boolean {
    if (this.recorded.has(id)) return true;
    const [first, ...others] = this.buffers.get(id) ?? [];
    if (!first) return count <= 0;
    return others.length + 1 >= (this.recipe(id).loop ? 1 : count) || first.duration > LONG;
  }

  /** Makes the variants that are missing, here and now. */
  bake(id: string, count = this.variants): AudioBuffer[] {
    const { render } = this.recipe(id);
    const list = this.listOf(id);
    while (!this.complete(id, count)) {
      list.push(this.toBuffer(render(soundRandom(variantSeed(id, this.seed, list.length)))));
    }
    return list;
  }

  /** The samples of one variant, made on a thread of their own; whoever else wants them waits for the same. */
  private order(id: string, variant: number, urgent: boolean): Promise<Samples | null> {
    const key = `${id}:${variant}`;
    const known = this.making.get(key);
    if (known) {
      if (urgent) bakery.hurry((job) => job.id === id);
      return known;
    }
    const samples = bakery.ask({ id, seed: variantSeed(id, this.seed, variant) }, urgent);
    this.making.set(key, samples);
    void samples.then(() => this.making.delete(key));
    return samples;
  }

  /** Somebody would have heard it by now: it is made before all others. */
  private async hurry(id: string): Promise<void> {
    const samples = await this.order(id, 0, true);
    if (samples && !this.complete(id, 1)) this.listOf(id).push(this.toBuffer(samples));
  }

  /** Makes sounds ahead of time: on a thread of their own, or else in slices between the frames. */
  async preload(
    ids: readonly string[] = SOUND_IDS,
    { onProgress, budgetMs = 8 }: { onProgress?: (part: number) => void; budgetMs?: number } = {},
  ): Promise<void> {
    let sliceStart = performance.now();
    for (const [i, id] of ids.entries()) {
      this.recipe(id);
      for (let k = 0; k < this.variants; k++) {
        if (this.complete(id, k + 1)) continue;
        const samples = await this.order(id, k, false);
        // Another player may have put it there in the meantime.
        if (this.complete(id, k + 1)) continue;
        if (samples) {
          this.listOf(id).push(this.toBuffer(samples));
          continue;
        }
        this.bake(id, k + 1);
        if (performance.now() - sliceStart <= budgetMs) continue;
        await new Promise((resolve) => setTimeout(resolve));
        sliceStart = performance.now();
      }
      onProgress?.((i + 1) / ids.length);
    }
  }

  /** Recorded sounds take the place of made ones, once for all players; where no file comes, the made one stays. */
  async loadWavs(base: string, ids: readonly string[] = SOUND_IDS): Promise<void> {
    const load = async (id: string): Promise<void> => {
      const answer = await fetch(`${base.replace(/\/$/, '')}/${id}.wav`);
      if (!answer.ok) return;
      this.buffers.set(id, [await this.ctx.decodeAudioData(await answer.arrayBuffer())]);
      this.recorded.add(id);
    };
    await Promise.allSettled(ids.filter((id) => !this.recorded.has(id)).map(load));
  }

  /** What all sounds take up that are there by now. */
  memoryMB(): number {
    let samples = 0;
    for (const list of this.buffers.values()) for (const { length } of list) samples += length;
    return (4 * samples) / 1048576;
  }

  // The listener

  setListener(x: number, z: number, rx = 1, rz = 0): void {
    const length = Math.hypot(rx, rz) || 1;
    Object.assign(this.listener, { x, z, rx: rx / length, rz: rz / length });
  }

  setListenerFromCamera(
    camera: { readonly matrixWorld: { readonly elements: ArrayLike<number> } },
    position: { readonly x: number; readonly z: number },
  ): void {
    const { elements } = camera.matrixWorld;
    this.setListener(position.x, position.z, elements[0], elements[2]);
  }

  /** How loud and from which side something is heard at a place. */
  private placed({ x, z }: { readonly x: number; readonly z: number }): { near: number; side: number } {
    const { listener, refDistance, maxDistance, panWidth } = this;
    const [dx, dz] = [x - listener.x, z - listener.z];
    const away = (Math.hypot(dx, dz) - refDistance) / (maxDistance - refDistance);
    const side = (dx * listener.rx + dz * listener.rz) / panWidth;
    return { near: Math.min(1, Math.max(0, 1 - away)) ** 2, side: SIDE * Math.min(1, Math.max(-1, side)) };
  }

  // Playing

  /** True when this sound has just started as often as it may. */
  private bursting(id: string, now: number, start: number, limit: number): boolean {
    const starts = (this.recent.get(id) ?? []).filter((at) => at >= now - REMEMBERED);
    this.recent.set(id, starts);
    return starts.filter((at) => Math.abs(at - start) < BURST).length >= limit;
  }

  /** Silences whoever is less important where it would get too loud; false when that is the new one. */
  private makeRoom(start: number, end: number, prio: number, gain: number): boolean {
    const now = this.ctx.currentTime;
    this.voices = this.voices.filter((voice) => !voice.stopped && voice.end > now);
    const to = end === Number.POSITIVE_INFINITY ? start + 1 : end;
    const others = this.voices.filter((voice) => voice.start < to && voice.end > start);
    if (others.length < this.maxVoices) return true;
    const victims = new Set<SoundVoice>();
    for (const time of crowdedTimes(others, start, to, this.maxVoices)) {
      const heard = others.filter((voice) => !victims.has(voice) && voice.start <= time && time < voice.end);
      if (heard.length < this.maxVoices) continue;
      const weakest = heard.reduce((least, voice) => (weaker(voice, least) ? voice : least));
      if (weakest.prio > prio || (weakest.prio === prio && weakest.g >= gain)) return false;
      victims.add(weakest);
    }
    for (const victim of victims) victim.stop(0.02);
    return true;
  }

  play(id: string, options: PlayOptions = {}): SoundVoice | undefined {
    const recipe = SOUNDS[id];
    if (this.muted || !recipe) return undefined;
    const now = this.ctx.currentTime;
    const start = now + Math.max(0, options.delay ?? 0);
    const place = options.position && this.placed(options.position);
    const gain = (options.gain ?? 1) * recipe.gain * (place?.near ?? 1);
    const pan = options.pan ?? place?.side ?? 0;
    if (gain < FAINT || this.bursting(id, now, start, recipe.limit)) return undefined;

    const list = this.buffers.get(id) ?? [];
    const buffer = list[Math.floor(Math.random() * list.length)];
    // Making it here would hold up the picture, and later it would come too late.
    if (!buffer) {
      void this.hurry(id);
      return undefined;
    }
    const loop = options.loop ?? recipe.loop;
    const rate = (options.rate ?? 1) * (1 + (2 * Math.random() - 1) * recipe.rate);
    const end = loop ? Number.POSITIVE_INFINITY : start + buffer.duration / rate;
    const prio = (options.priority ?? 0) + recipe.priority;
    if (!this.makeRoom(start, end, prio, gain)) return undefined;

    const voice = this.startVoice(buffer, { id, prio, g: gain, start, end, loop, rate, pan });
    this.voices.push(voice);
    this.recent.get(id)?.push(start);
    return voice;
  }

  private startVoice(
    buffer: AudioBuffer,
    how: Pick<SoundVoice, 'id' | 'prio' | 'g' | 'start' | 'end'> & { loop: boolean; rate: number; pan: number },
  ): SoundVoice {
    const { ctx } = this;
    const { id, prio, g, start, end, loop, rate, pan } = how;
    const source = ctx.createBufferSource();
    source.buffer = buffer;
    source.loop = loop;
    source.playbackRate.value = rate;
    const loud = ctx.createGain();
    loud.gain.value = g;
    source.connect(loud);
    if (pan !== 0 && typeof ctx.createStereoPanner === 'function') {
      const panner = ctx.createStereoPanner();
      panner.pan.value = pan;
      loud.connect(panner).connect(this.master);
    } else loud.connect(this.master);
    source.start(start);

    const halt = (at: number): void => {
      try {
        source.stop(at);
      } catch {
        // It has ended by itself.
      }
    };
    const voice: SoundVoice = {
      id,
      prio,
      g,
      start,
      end,
      stopped: false,
      stop(fade = 0.05) {
        voice.stopped = true;
        const now = ctx.currentTime;
        if (start > now) {
          halt(start);
          voice.end = start;
          return;
        }
        loud.gain.cancelScheduledValues(now);
        loud.gain.setValueAtTime(loud.gain.value, now);
        loud.gain.linearRampToValueAtTime(0, now + fade);
        halt(now + fade + 0.01);
        voice.end = now + fade;
      },
    };
    source.onended = () => {
      voice.end = 0;
    };
    return voice;
  }

  startLoop(id: string, key = id, options: PlayOptions = {}): SoundVoice | undefined {
    this.stopLoop(key);
    const voice = this.play(id, { ...options, loop: true, priority: LOOP_PRIORITY });
    if (!voice) return undefined;
    voice.end = Number.POSITIVE_INFINITY;
    this.loops.set(key, voice);
    return voice;
  }

  stopLoop(key: string, fade = 0.4): void {
    this.loops.get(key)?.stop(fade);
    this.loops.delete(key);
  }

  stopAll(fade = 0.05): void {
    for (const voice of this.voices) voice.stop(fade);
    this.voices = [];
    this.loops.clear();
  }
}
