import { faceKey, isMuralFrame, type MuralFrame, type MuralLikes, type SavedFace } from '../core/mural';
import { isRecord } from '../core/outside';
import { readSetting } from '../settings/store';
import { call } from './api';
import { serverClock } from './serverclock';

/** Where the faces of the city wall are kept: on this device, and on the server for everybody to see. */

export type FaceMap = Map<number, SavedFace>;

/** A face as storage or server give it; null when it can't be shown. */
function readFace(value: unknown): SavedFace | null {
  if (!isRecord(value)) return null;
  const { d, fr, t, p, hide } = value;
  if (typeof d !== 'string' || !isMuralFrame(fr)) return null;
  return { d, fr, t: Number(t) || 0, ...(p === 1 && { p }), ...((hide === 1 || hide === 2) && { hide }) };
}

/** A list of faces by their keys. */
export function facesToMap(faces: unknown): FaceMap {
  const map: FaceMap = new Map();
  for (const entry of Array.isArray(faces) ? faces : []) {
    const face = readFace(entry);
    if (face) map.set(Number(entry.k), face);
  }
  return map;
}

function readLikes(value: unknown): MuralLikes | null {
  return isRecord(value) ? { me: value.me === true, n: Number(value.n) || 0, wk: Number(value.wk) || 0 } : null;
}

/** The server is out of reach, or its disk is full: the picture waits on the device. */
const waitsOn = (err: string | undefined): boolean => err === 'net' || err === 'server';
/** The text that says why a picture wasn't taken. */
const reason = (err: string): string => (err === 'auth' ? 'net.err.expired' : err);

export class MuralStore {
  /** What others think of the own walls, as of the last pull. */
  lk: MuralLikes | null = null;
  /** Why a face that had waited for the server wasn't taken at the last pull: it waits on. */
  refused: string | null = null;
  /** Faces saved by this page. */
  #saves = 0;
  /** What the device refused to keep, for as long as the page is open. */
  private readonly unkept = new Map<number, string>();

  constructor(
    private readonly scope: string,
    private readonly remote: boolean,
  ) {}

  key(world: number): string {
    return `vd_mural_${this.scope}_${world}`;
  }

  local(world: number): FaceMap {
    const map: FaceMap = new Map();
    try {
      const stored: unknown = JSON.parse(this.unkept.get(world) ?? readSetting(this.key(world)) ?? '{}');
      for (const [key, value] of Object.entries(isRecord(stored) ? stored : {})) {
        const face = readFace(value);
        if (face) map.set(Number(key), face);
      }
      return map;
    } catch {
      return new Map();
    }
  }

  keep(world: number, faces: FaceMap): void {
    const text = JSON.stringify(Object.fromEntries(faces));
    try {
      localStorage.setItem(this.key(world), text);
      this.unkept.delete(world);
    } catch {
      this.unkept.set(world, text);
    }
  }

  /** Sends what waits for the server; false when it is out of reach. Nothing newer is painted over. */
  async #sendWaiting(world: number): Promise<boolean> {
    const waiting = [...this.local(world)].filter(([, { p }]) => p).sort(([a], [b]) => a - b);
    for (const [key, { d, fr, t }] of waiting) {
      const { err } = await call('saveMural', { world, panel: key >> 1, face: key & 1, d, fr, t });
      if (waitsOn(err)) return false;
      if (err && err !== 'mural.err.bad') {
        this.refused = reason(err);
        continue;
      }
      const faces = this.local(world);
      // Its lord may have painted it anew meanwhile.
      if (faces.get(key)?.t !== t) continue;
      faces.set(key, { d, fr, t });
      this.keep(world, faces);
    }
    return true;
  }

  /** Sends what is still waiting, in both cities, and fetches the own faces; null when the server is out of reach. */
  async pull(world: number): Promise<FaceMap | null> {
    if (!this.remote) return this.local(world);
    this.refused = null;
    for (const each of [0, 1]) if (!(await this.#sendWaiting(each))) return null;
    const saves = this.#saves;
    const { err, faces, lk } = await call('fetchMurals', { world });
    // An answer that was long on its way doesn't know what has been painted since.
    if (err || saves !== this.#saves) return null;
    this.lk = readLikes(lk);
    const map = facesToMap(faces);
    const waiting = [...this.local(world)].filter(([, { p }]) => p);
    for (const [key, face] of waiting) map.set(key, face);
    this.keep(world, map);
    // One that has been painted in this very moment comes with the next try.
    return waiting.length > 0 && !this.refused ? null : map;
  }

  /** Null once the face is stored, else the key of a text that says why not. */
  async save(
    world: number,
    panel: number,
    face: number,
    d: string,
    fr: MuralFrame,
    empty = false,
  ): Promise<string | null> {
    const t = Math.round(serverClock());
    const { err, hide } = this.remote ? await call('saveMural', { world, panel, face, d, fr }) : {};
    const offline = waitsOn(err);
    if (err && !offline) return reason(err);
    this.#saves++;
    const faces = this.local(world);
    const key = faceKey(panel, face);
    // An emptied face has to wait like any other: the server still shows the old one.
    if (empty && fr === '' && !offline) faces.delete(key);
    else faces.set(key, { d, fr, t, ...(offline && { p: 1 }), ...(hide && { hide }) });
    this.keep(world, faces);
    return offline ? 'mural.err.net' : null;
  }

  /** Another city's faces; null when the server is out of reach. */
  static async of(
    city: number,
    world: number,
    scope?: 'ally',
  ): Promise<{ set: FaceMap; lk: MuralLikes | null } | null> {
    const { err, faces, lk } = await call('fetchMurals', { world, city, ...(scope && { scope }) });
    return err ? null : { set: facesToMap(faces), lk: readLikes(lk) };
  }
}
