/*
 * Checks painted wall pictures from their text form to the drawn image, the wall mesh and the
 * store. The first tests call the pure drawing and geometry helpers directly; the later ones run
 * MuralStore against a stubbed localStorage and fetch, with the replies taken from the shared
 * answers map, which is emptied after each test. Faces are keyed as twice the panel plus the side,
 * so key 3 is the outer face of panel 1.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FACE_WIDTH, muralWear, paintMuralImage } from '../../art/drawing/muralface';
import { PLOT_SLOTS, polarPoint } from '../../core/map/layout';
import { decodeFace, emptyFace, encodeFace } from '../../core/mural';
import { server } from '../../net/address';
import { MuralStore } from '../../net/murals';
import { memoryStorage } from '../../settings/memorystorage';
import { wallSegments } from '../buildings/wallpieces';
import { hidesMural } from './spots';
import { MuralWall } from './wall';

const red = emptyFace().fill(8);

test('a face survives its way through text, and nothing else passes for one', () => {
  // Zero runs of 300 are longer than one count byte can hold, so the encoder has to split them.
  const face = emptyFace().map((_, i) => (i % 700 < 300 ? 0 : i % 40));
  expect(decodeFace(encodeFace(face))).toEqual(face);
  const bytes = (...runs: number[]): string => btoa(String.fromCharCode(...runs));
  // Sixteen pairs of count and colour give 16 * 255 = 4080 cells; a last run of 16 makes exactly
  // 4096.
  const full = Array.from({ length: 16 }, () => [255, 1]).flat();
  expect(decodeFace(bytes(...full, 16, 1))).toHaveLength(4096);
  // Refused in turn: nothing, bad base64, 4080 cells, 4097 cells, colour 40, and a count without
  // its colour.
  for (const text of ['', '!', bytes(...full), bytes(...full, 17, 1), bytes(...full, 16, 40), bytes(...full, 16)]) {
    expect(decodeFace(text), text).toBeNull();
  }
});

test('of all houses only those before the wall hide a panel, and none its outer face', () => {
  const hiding = (panel: number, face: 0 | 1): number[] =>
    PLOT_SLOTS.flatMap(({ r, a }, plot) => {
      const [x, z] = polarPoint(r, a);
      return hidesMural(0, panel, face, { x, z }) ? plot : [];
    });
  // The numbers are indexes into PLOT_SLOTS. For the outer face only things beyond the wall count
  // as before it, and no plot stands there.
  expect([hiding(0, 0), hiding(5, 0), hiding(0, 1)]).toEqual([[23, 24, 25, 48, 49, 60, 61], [58], []]);
});

test('the guide shows only without a frame, and weather spares a whole wall', () => {
  const dots = (frame: string): number =>
    paintMuralImage(null, frame, true).reduce((sum, value, i) => sum + (i % 4 === 3 && value ? 1 : 0), 0);
  expect(dots('') / 324).toBeCloseTo(0.5, 1);
  // With a frame only its border is opaque: 5440 pixels less the 4096 of the picture, so the guide
  // adds none.
  expect(dots('wood')).toBe(136 * 40 - 128 * 32);
  const image = paintMuralImage(red, 'stone');
  // muralWear works on the array it is given, so each call gets a copy and the unworn image stays
  // fit for comparison.
  expect(muralWear(image.slice(), 3, 0)).toEqual(image);
  const old = muralWear(image.slice(), 3, 0.3);
  expect(old).not.toEqual(image);
  // The same key and wear must give the same damage, or a repaint would change the picture.
  expect(muralWear(image.slice(), 3, 0.3)).toEqual(old);
  const holes = (wear: number): number =>
    muralWear(image.slice(), 3, wear).filter((value, i) => i % 4 === 3 && !value).length;
  expect([holes(0.4), holes(0.6) > 0, holes(1) > holes(0.6)]).toEqual([0, true, true]);
  // The frame is 4 pixels wide, so row 4, column 4 is the picture's first pixel; this reads its
  // red byte.
  expect(image[4 * (4 * FACE_WIDTH + 4)]).toBe(0xd8);
});

test('open panels hang on both sides of the wall, but not on broken sections', () => {
  // World 1 judges each section by its own state and fraction; world 0 would ignore both and use
  // the shared health.
  const wall = new MuralWall(1);
  const segments = wallSegments(true);
  const build = (level: number, states: number[]): number => {
    wall.build(
      segments,
      level,
      1,
      states,
      states.map(() => 1),
      1,
    );
    const { position, normal } = wall.mesh.geometry.attributes;
    // A normal must point away from the centre exactly on the faces beyond radius 53, otherwise a
    // picture would be lit from the wrong side.
    for (let i = 0; i < (position?.count ?? 0); i++) {
      const [x, z] = [position?.getX(i) ?? 0, position?.getZ(i) ?? 0];
      const out = x * (normal?.getX(i) ?? 0) + z * (normal?.getZ(i) ?? 0);
      expect(Math.hypot(x, z) > 53).toBe(out > 0);
    }
    return wall.mesh.geometry.index?.count ?? 0;
  };
  const whole = [0, 0, 0, 0, 0, 0];
  const two = build(1, whole);
  expect(build(5, whole)).toBeGreaterThan(3 * two);
  // State 2 and above drops a section, so no panel gets a quad and the mesh hides itself.
  expect(build(5, [2, 2, 2, 2, 2, 2])).toBe(0);
  expect(wall.mesh.visible).toBe(false);

  build(1, whole);
  expect(wall.lookSpots).toEqual([]);
  wall.setFace(0, red, '');
  wall.setFace(3, red, '');
  // Panel 0 is painted inside and gives the one look spot; panel 1 is painted outside and sets bit
  // 1 << 1, which is 2.
  expect([wall.lookSpots.length, wall.outside]).toEqual([1, 2]);
  wall.show(false);
  expect([wall.lookSpots.length, wall.outside, wall.mesh.visible]).toEqual([0, 0, false]);
});

// The store

const answers = new Map<string, (args: Record<string, unknown>) => object | null>();

beforeEach(() => {
  vi.stubGlobal('localStorage', memoryStorage());
  server.base = 'http://game';
  // The last part of the address picks the answer. Without one the call throws a TypeError, as
  // fetch does when the network fails.
  vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
    const answer = answers.get(url.split('/').pop() ?? '')?.(JSON.parse(body));
    if (!answer) throw new TypeError('out of reach');
    return Response.json(await answer);
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  answers.clear();
});

const text = encodeFace(red);

test('a face that the server missed waits on the device, and is sent as old as it is before the next look', async () => {
  const store = new MuralStore('mp_Ayla', true);
  const before = Date.now();
  // The error is returned, yet the face is kept under key 3, with p set to 1 while it waits to be
  // sent.
  expect(await store.save(0, 1, 1, text, 'wood')).toBe('mural.err.net');
  const { t = 0 } = store.local(0).get(3) ?? {};
  expect(store.local(0).get(3)).toEqual({ d: text, fr: 'wood', t, p: 1 });
  expect(await store.pull(0)).toBeNull();

  // The list could be had, but the face still doesn't get through: it mustn't be lost.
  answers.set('fetchMurals', () => ({ faces: [{ k: 0, d: text, fr: '', t: 5 }], lk: { me: false, n: 2, wk: 1 } }));
  expect([await store.pull(0), store.local(0).get(3)?.p]).toEqual([null, 1]);
  // The wall that opens its panel may be stored a moment later.
  answers.set('saveMural', () => ({ err: 'mural.err.locked' }));
  // A refusal for a locked panel doesn't stop the pull: the waiting face stays in the list beside
  // the server's own.
  expect([[...((await store.pull(0))?.keys() ?? [])], store.refused]).toEqual([[0, 3], 'mural.err.locked']);
  const sent = vi.fn(() => ({}));
  answers.set('saveMural', sent);
  // Also from his other city.
  expect(await store.pull(1)).not.toBeNull();
  expect([...((await store.pull(0))?.keys() ?? [])]).toEqual([0]);
  // The pull for world 1 already sent it, with world 0 and its first time t, and the next pull
  // doesn't send it again.
  expect(sent).toHaveBeenCalledExactlyOnceWith({ world: 0, panel: 1, face: 1, d: text, fr: 'wood', t });
  expect(Math.abs(t - before)).toBeLessThan(5000);
  expect(store.lk).toEqual({ me: false, n: 2, wk: 1 });
});

test('a list that was long on its way doesn’t take the place of what has been painted since', async () => {
  const store = new MuralStore('mp_Ayla', true);
  let arrive = (_: object): void => {};
  answers.set('fetchMurals', () => new Promise<object>((done) => (arrive = done)));
  answers.set('saveMural', () => ({}));
  // Not awaited, so that the save falls between request and reply. The request must be out before
  // arrive is called, or the pull would never end.
  const pulled = store.pull(0);
  await store.save(0, 0, 0, text, 'wood');
  arrive({ faces: [], lk: null });
  expect([await pulled, store.local(0).get(0)?.fr]).toEqual([null, 'wood']);
});

test('a picture that nobody else may see is known as such as soon as it is saved again', async () => {
  const store = new MuralStore('mp_Ayla', true);
  answers.set('saveMural', () => ({ hide: 1 }));
  // Null means that the save went through; the hide mark comes from the server's reply and is
  // stored with the face.
  expect(await store.save(0, 0, 0, text, 'wood')).toBeNull();
  expect(store.local(0).get(0)).toMatchObject({ fr: 'wood', hide: 1 });
});

test('a refused face leaves the device as it was, an emptied one is forgotten, and rubbish is no face', async () => {
  const store = new MuralStore('mp_Ayla', true);
  answers.set('saveMural', () => ({}));
  expect(await store.save(1, 0, 0, text, '')).toBeNull();
  answers.set('saveMural', () => ({ err: 'mural.err.paint' }));
  expect(await store.save(1, 0, 0, encodeFace(emptyFace()), 'gold')).toBe('mural.err.paint');
  expect(store.local(1).get(0)).toMatchObject({ d: text, fr: '' });
  answers.set('saveMural', () => ({}));
  await store.save(1, 0, 0, encodeFace(emptyFace()), '', true);
  expect(store.local(1).size).toBe(0);

  // Only entry 4 is kept: lace is no known frame and null is no record, while a missing time does
  // no harm.
  localStorage.setItem(
    store.key(0),
    JSON.stringify({ 1: { d: text, fr: 'lace' }, 2: null, 4: { d: text, fr: 'iron' } }),
  );
  expect([...store.local(0).keys()]).toEqual([4]);
  // JSON that breaks off counts as an empty store and must not throw.
  localStorage.setItem(store.key(0), '{"1":');
  expect(store.local(0).size).toBe(0);
});
