import { expect, test, vi } from 'vitest';

/** A phone that lets a page sound only once a touch has counted. */
const phone = { state: 'suspended', counts: false };
const context = {
  get state() {
    return phone.state;
  },
  resume: () => {
    // Never settles, so the code under test can't rely on an answer to a refused request.
    if (!phone.counts) return new Promise(() => {});
    phone.state = 'running';
    return Promise.resolve();
  },
};
/**
 * Hoisted because `vi.mock` is moved to the top of the file, above ordinary constants.
 */
const output = vi.hoisted((): { now: object | null } => ({ now: null }));
vi.mock('./output', () => ({ audioOutput: () => output.now, openOutput: () => (output.now = { context }) }));
vi.mock('./music', () => ({ startMusic() {} }));
vi.mock('./tracks', () => ({ primeTracks() {} }));
vi.mock('./madecues', () => ({ makeAllCues() {} }));
vi.mock('./samples', () => ({ async loadSoundIndex() {} }));

test('the first touch that counts brings the sound, and so does the next one after a call', async () => {
  const page = new EventTarget();
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  const { initAudio } = await import('./start');
  const states: string[] = [];
  const touch = (counts: boolean): void => {
    phone.counts = counts;
    for (const kind of ['pointerup', 'touchend', 'click']) page.dispatchEvent(new Event(kind));
    states.push(phone.state);
  };
  initAudio();
  // He drags the map.
  touch(false);
  touch(true);
  // As a call would leave it: only a later touch that counts may bring the sound back.
  phone.state = 'interrupted';
  touch(false);
  touch(true);
  expect(states).toEqual(['suspended', 'running', 'interrupted', 'running']);
});
