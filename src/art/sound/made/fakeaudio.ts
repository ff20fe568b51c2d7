/** For tests: an audio graph that keeps what was started and makes no sound. Its clock moves only when it is told to. */

class FakeParam {
  value = 0;
  /**
   * The time is ignored: this change and the ramps below take effect at once.
   */
  setValueAtTime(value: number): void {
    this.value = value;
  }
  setTargetAtTime(value: number): void {
    this.value = value;
  }
  linearRampToValueAtTime(value: number): void {
    this.value = value;
  }
  cancelScheduledValues(): void {}
}

/**
 * Stands in for every kind of node, so it has the parameters of all of them at once.
 */
export class FakeNode {
  readonly gain = new FakeParam();
  readonly pan = new FakeParam();
  readonly playbackRate = new FakeParam();
  readonly threshold = new FakeParam();
  readonly knee = new FakeParam();
  readonly ratio = new FakeParam();
  readonly attack = new FakeParam();
  readonly release = new FakeParam();
  buffer: { duration: number } | null = null;
  loop = false;
  onended: (() => void) | null = null;
  stopsAt: number | null = null;

  constructor(
    readonly context: FakeContext,
    options: { gain?: number; pan?: number } = {},
  ) {
    this.gain.value = options.gain ?? 1;
    this.pan.value = options.pan ?? 0;
  }
  connect<T>(next: T): T {
    return next;
  }
  start(): void {
    // Kept in the order of the calls, so a test can see what was played.
    this.context.started.push(this);
  }
  stop(at: number): void {
    // Notes the time and nothing more; the node stays in `started`, and `onended` isn't called.
    this.stopsAt = at;
  }
}

export class FakeContext {
  currentTime = 10;
  state = 'running';
  sampleRate = 44100;
  readonly destination = {};
  readonly started: FakeNode[] = [];
  /**
   * Arrow functions keep `this` when they are passed on. The field must stand before the three
   * that reuse it, since fields are set from top to bottom.
   */
  readonly createGain = (): FakeNode => new FakeNode(this);
  readonly createBufferSource = this.createGain;
  readonly createStereoPanner = this.createGain;
  readonly createDynamicsCompressor = this.createGain;

  createBuffer(_channels: number, length: number, sampleRate: number): object {
    const samples = new Float32Array(length);
    return {
      length,
      sampleRate,
      duration: length / sampleRate,
      // The same array each time, so what is written through it can be read again.
      getChannelData: () => samples,
      copyToChannel: (from: Float32Array) => samples.set(from),
    };
  }
}
