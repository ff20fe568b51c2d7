/*
 * Checks the player's rules for loudness, bursts, crowding, loops, recordings and shared making,
 * without real audio or threads. A fake context supplies a clock that the tests move by hand, and
 * a fake Worker notes each id it is asked to make. Players with the same seed and quality share
 * one shelf of buffers, so state outlives a single test and is refilled before the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeContext } from './fakeaudio';
import { SFXPlayer } from './player';
import { SOUNDS } from './registry';

/** Sounds that the second thread was asked for. */
const asked = vi.hoisted(() => {
  const ids: string[] = [];
  class Thread {
    onmessage: ((event: { data: unknown }) => void) | null = null;
    postMessage({ id }: { id: string }): void {
      ids.push(id);
      // The answer comes after postMessage has returned, as with a real thread, and onmessage is
      // looked up only then.
      queueMicrotask(() => this.onmessage?.({ data: new Float32Array(9) }));
    }
    terminate(): void {}
  }
  // This has to run before player.ts loads, since that module opens its bakery at once; vi.hoisted
  // puts it ahead of the imports.
  Object.assign(globalThis, { Worker: Thread });
  return ids;
});

let clock: FakeContext;
let player: SFXPlayer;

beforeEach(() => {
  clock = new FakeContext();
  player = new SFXPlayer({ context: clock as unknown as AudioContext, maxVoices: 4, variants: 1 });
  const second = clock.createBuffer(1, 44100, 44100) as AudioBuffer;
  // Each id gets a buffer of one second, which also restores what an earlier test deleted or
  // replaced on the shared shelf.
  for (const id of Object.keys(SOUNDS)) player.buffers.set(id, [second]);
});

test('a sound fades with the distance and comes from its side', () => {
  const heard = (x: number): number => player.play('kilicVurus', { position: { x, z: 0 } })?.g ?? 0;
  const full = heard(8);
  expect(full).toBeCloseTo(SOUNDS['kilicVurus']?.gain ?? 0);
  // Moves past the 0.2 s for which starts are remembered, so the burst limit can't interfere.
  clock.currentTime += 1;
  // Halfway between 8 and 45 the nearness is 0.5, and squared 0.25. At 45 it is zero, so play
  // returns undefined.
  expect(heard(26.5)).toBeCloseTo(full / 4);
  expect(heard(45)).toBe(0);
});

test('one burst holds only so many of the same sound', () => {
  const limit = SOUNDS['savurma']?.limit ?? 0;
  for (let i = 0; i < limit; i++) expect(player.play('savurma')).toBeDefined();
  expect(player.play('savurma')).toBeUndefined();
  // 0.04 s lies just outside the burst window of 0.035 s.
  expect(player.play('savurma', { delay: 0.04 })).toBeDefined();
});

test('when it is crowded, the least important sound makes room, or the new one stays away', () => {
  const ids = ['okAtis', 'takla', 'fitil', 'yayGerme'] as const;
  const voices = ids.map((id, i) => player.play(id, { priority: 2, gain: 1 - i / 10 }));
  const weakest = voices.reduce((least, voice) => ((voice?.g ?? 9) < (least?.g ?? 9) ? voice : least));
  expect(player.play('okUcus', { priority: 1 })).toBeUndefined();
  expect(voices.some((voice) => voice?.stopped)).toBe(false);
  expect(player.play('okUcus', { priority: 3 })).toBeDefined();
  expect(voices.filter((voice) => voice?.stopped)).toEqual([weakest]);
  // A later sound doesn't compete with those that will have ended.
  expect(player.play('okIsabet', { delay: 1.2 })).toBeDefined();
});

test('what is stopped before its start is never heard, and a loop replaces itself', () => {
  player.play('okAtis', { delay: 0.5 })?.stop();
  expect(clock.started[0]?.stopsAt).toBe(clock.currentTime + 0.5);
  const first = player.startLoop('fitil', 'fuse');
  // By now the first loop has begun, and the second start falls outside its burst window.
  clock.currentTime += 0.1;
  player.startLoop('fitil', 'fuse');
  expect(first?.stopped).toBe(true);
  player.stopAll();
  player.muted = true;
  expect([player.voices.length, player.loops.size, player.play('okAtis')]).toEqual([0, 0, undefined]);
});

test('an unknown name stops the preparation and is skipped in play', async () => {
  expect(player.play('yok')).toBeUndefined();
  await expect(player.preload(['yok'])).rejects.toThrow('Bilinmeyen ses: yok');
});

test('a recorded sound takes the place of the made ones, and where its file is missing they stay', async () => {
  const recorded = clock.createBuffer(1, 22050, 44100);
  vi.stubGlobal('fetch', (url: string) =>
    Promise.resolve(url === '/ses/takla.wav' ? new Response('RIFF') : new Response('', { status: 404 })),
  );
  Object.assign(clock, { decodeAudioData: () => Promise.resolve(recorded) });
  const made = player.buffers.get('okUcus');
  await player.loadWavs('/ses/', ['takla', 'okUcus']);
  // Preparing afterwards must not add a made variant to the recorded one.
  await player.preload(['takla']);
  expect([player.buffers.get('takla'), player.buffers.get('okUcus')]).toEqual([[recorded], made]);
  vi.unstubAllGlobals();
});

test('a sound that is not ready is skipped and made once, for all players', async () => {
  // Same default seed, so both players use one shelf and one list of pending jobs.
  const other = new SFXPlayer({ context: clock as unknown as AudioContext, variants: 1 });
  player.buffers.delete('okAtis');
  expect([player.play('okAtis'), other.play('okAtis')]).toEqual([undefined, undefined]);
  await vi.waitFor(() => expect(player.play('okAtis')).toBeDefined(), 60_000);
  clock.currentTime += 1;
  expect(other.play('okAtis')).toBeDefined();
  // The list covers the whole file: two players and repeated tries led to one order, and the
  // earlier tests to none.
  expect(asked).toEqual(['okAtis']);
});
