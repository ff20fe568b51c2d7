import {
  decodeFace,
  faceKey,
  isEmptyFace,
  isMuralFrame,
  type MuralFrame,
  type MuralLikes,
  type SavedFace,
} from '../core/mural';
import { isRecord } from '../core/outside';
import { readSetting } from '../settings/store';
import { call } from './api';

/** Where the faces of the city wall are kept: on this device, and on the server for everybody to see. */

export type FaceMap = Map<number, SavedFace>;

/** A face as storage or server give it; null when it can't be shown. */
function readFace(value: unknown): SavedFace | null {
  if (!isRecord(value)) return null;
  const { d, fr, t, p, hide } = value;
  if (typeof d !== 'string' || !isMuralFrame(fr)) return null;
  return { d, fr, t: Number(t) || 0, ...(p === 1 && { p }), ...((hide === 1 || hide === 2) && { hide }) };
}

/** The server's list of faces by their keys. */
function facesToMap(faces: unknown): FaceMap {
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

const isBare = ({ d, fr }: SavedFace): boolean => {
  const cells = fr === '' ? decodeFace(d) : null;
  return cells !== null && isEmptyFace(cells);
};

export class MuralStore {
  /** What others think of the own walls, as of the last pull. */
  lk: MuralLikes | null = null;
  /** Why a face that had waited for the server wasn't taken at the last pull: it waits on. */
  refused: string | null = null;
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

  /** Sends what is still waiting and fetches the own faces; null when the server is out of reach. */
  async pull(world: number): Promise<FaceMap | null> {
    if (!this.remote) return this.local(world);
    const waiting = [...this.local(world)].filter(([, { p }]) => p).sort(([a], [b]) => a - b);
    const unsent = new Set<number>();
    this.refused = null;
    for (const [key, face] of waiting) {
      const error = await this.save(world, key >> 1, key & 1, face.d, face.fr, isBare(face));
      if (error && error !== 'mural.err.bad') unsent.add(key);
      if (error && error !== 'mural.err.net') this.refused = error;
    }
    const { err, faces, lk } = await call('fetchMurals', { world });
    if (err) return null;
    this.lk = readLikes(lk);
    const map = facesToMap(faces);
    // The connection may have come back between a face and the list.
    for (const [key, face] of this.local(world)) if (unsent.has(key)) map.set(key, face);
    this.keep(world, map);
    return map;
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
    const answer = this.remote ? await call('saveMural', { world, panel, face, d, fr }) : {};
    const offline = answer.err === 'net';
    if (answer.err && !offline) return answer.err;
    const faces = this.local(world);
    const key = faceKey(panel, face);
    // An emptied face has to wait like any other: the server still shows the old one.
    if (empty && fr === '' && !offline) faces.delete(key);
    else faces.set(key, { d, fr, t: Date.now(), ...(offline && { p: 1 }) });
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
