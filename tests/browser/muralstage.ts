import { decodeFace, emptyFace, encodeFace, type SavedFace } from '../../src/core/mural';
import { MuralEditor } from '../../src/windows/murals/editor';
import { pressTwice } from './hasty';

/** Runs in the page: the desk for painting walls, without the wall and the server behind it. */

const desk = {
  /** What hangs on the wall, by face. */
  wall: new Map<number, Uint8Array | null>(),
  saved: new Map<number, SavedFace>(),
  /** The server's next answers. */
  answers: [] as (string | null)[],
  open: false,
  pressTwice,
  saveElsewhere: (_key: number): void => {},
};

const hang = (key: number): void => {
  desk.wall.set(key, decodeFace(desk.saved.get(key)?.d ?? ''));
};

const editor = new MuralEditor({
  wall: {
    setFace: (key, cells) => void desk.wall.set(key, cells.slice()),
    setSaved: hang,
    look() {},
    shift() {},
    leave() {},
  },
  store: {
    async save(_world, panel, face, d, fr) {
      const error = desk.answers.shift() ?? null;
      if (!error) desk.saved.set(2 * panel + face, { d, fr, t: 0 });
      return error;
    },
    local: () => new Map(desk.saved),
  },
  realm: () => 0,
  wallLv: () => 1,
  unlocks: () => ({ paints: new Set(), frames: new Set() }),
  saved: () => desk.saved,
  onSaved() {},
  onOpen: () => void (desk.open = true),
  onClose: () => void (desk.open = false),
});

declare global {
  interface Window {
    desk: typeof desk;
  }
}

/** An empty picture in a frame. */
desk.saveElsewhere = (key) => {
  desk.saved.set(key, { d: encodeFace(emptyFace()), fr: 'wood', t: 1 });
  editor.repaintAll();
};

Object.assign(window, { desk });
editor.open();
