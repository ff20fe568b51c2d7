/** A cue's takes, recorded or made, and how many of them sound right now. */

export interface Bank {
  readonly buffers: AudioBuffer[];
  readonly gain: number;
  /** How far the pitch strays from play to play. */
  readonly stray: number;
  last: number;
}

let voices = 0;
export const soundingVoices = (): number => voices;

/** Plays one of the takes, never the same one twice in a row. */
export function playBank(context: AudioContext, bank: Bank, into: AudioNode): void {
  const { buffers, gain, stray } = bank;
  let pick = Math.floor(Math.random() * buffers.length);
  if (pick === bank.last && buffers.length > 1) pick = (pick + 1) % buffers.length;
  const buffer = buffers[pick];
  if (!buffer) return;
  bank.last = pick;
  const playbackRate = 1 + (2 * Math.random() - 1) * stray;
  const source = new AudioBufferSourceNode(context, { buffer, playbackRate });
  source.connect(new GainNode(context, { gain })).connect(into);
  source.onended = () => {
    voices--;
  };
  source.start();
  voices++;
}
