import { setViewShift } from '../../city/camera';
import { endMural, lookMural } from '../../city/murals/muralcam';
import { dayKey } from '../../core/calendar';
import { wallLevel } from '../../core/formulas/wall';
import { hasText, t } from '../../core/i18n';
import { decodeFace, faceKey, MURAL_PANELS, type MuralLikes } from '../../core/mural';
import { said } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { muralUnlocks } from '../../game/online/muralunlocks';
import { call } from '../../net/api';
import { type FaceMap, MuralStore } from '../../net/murals';
import { chosen, isOn } from '../../settings/switches';
import { closeModal, openModal } from '../../windows/dialogs/frame';
import type { Behind } from '../../windows/doors';
import type { MuralEditor, MuralHost } from '../../windows/murals/editor';
import { muralReportHtml, muralTopHtml } from '../../windows/murals/windows';
import { mayPay } from '../../windows/press';
import { putOnTop } from '../../windows/window';
import type { Shell } from '../context';
import { visitCity } from './kindness';

/** Brings the pictures of the city wall onto the screen, and carries likes and reports to the server. */

const RETRY_MS = 15_000;

/** Asks until the server answers: a page that is still building its city may miss the first answer. */
async function insist<T>(ask: () => Promise<T | null>, wanted: () => boolean = () => true): Promise<T | null> {
  while (wanted()) {
    const answer = await ask();
    if (answer) return answer;
    await new Promise((done) => setTimeout(done, RETRY_MS));
  }
  return null;
}

function tellRefusal({ ui }: Shell, err: string, unreachable: string): void {
  if (err === 'told') return;
  const known = [err, `net.err.${err}`].find(hasText) ?? 'mural.err.bad';
  ui.toast(t(err === 'net' ? unreachable : known), 'err');
}

/** The pictures of the walls on screen, and everything that shows them. */
class Walls {
  readonly world: 0 | 1;
  readonly store: MuralStore;
  faces: FaceMap = new Map();
  /** What others think of a watched city's walls. */
  likes: MuralLikes | null = null;
  editor: MuralEditor | null = null;
  #visit = 0;
  #fetching = false;

  constructor(readonly shell: Shell) {
    this.world = isRealm(shell.shownCity) ? 1 : 0;
    this.store = new MuralStore(`mp_${shell.name}`, true);
    if (shell.watchId === null) this.faces = this.store.local(this.world);
  }

  /** Hangs a face as others see it. */
  hangFace(key: number): void {
    const face = this.faces.get(key);
    const seen = face && !face.hide;
    this.shell.view.wall.mural?.setFace(key, seen ? decodeFace(face.d) : null, seen ? face.fr : '');
  }

  hang(now: FaceMap): void {
    const { view, ui } = this.shell;
    this.faces = now;
    if (this.editor?.isOpen) this.editor.repaintAll();
    else for (let key = 0; key < faceKey(MURAL_PANELS, 0); key++) this.hangFace(key);
    view.invalidate();
    ui.dirty = true;
  }

  /** The own walls as the server has them, once it has been given what waits here: it is asked until it can be reached. */
  async fetchOwn(): Promise<void> {
    if (this.#fetching) return;
    this.#fetching = true;
    const own = await insist(() => this.store.pull(this.world));
    this.#fetching = false;
    if (own) this.hang(own);
    const { refused } = this.store;
    const { session, ui } = this.shell;
    const day = dayKey(session.serverNow());
    if (refused) ui.tell({ k: `mural ${refused} ${day}`, rank: 'word', text: said(refused), bad: true });
    for (const [key, { hide, t: painted }] of own ?? []) {
      const place = { n: (key >> 1) + 1, side: said(key & 1 ? 'mural.face.out' : 'mural.face.in') };
      const text = said(hide === 2 ? 'mural.takenOff' : 'mural.taken', place);
      if (hide) ui.tell({ k: `mural taken ${key} ${painted}`, rank: 'word', text, bad: true });
    }
  }

  /** The walls of a watched city, as far as the player wants to see what others paint. */
  async visit(city: number): Promise<void> {
    const turn = ++this.#visit;
    const wanted = chosen('otherMurals');
    const scope = wanted === 'ally' ? wanted : undefined;
    const current = (): boolean => turn === this.#visit;
    const walls = wanted === 'off' ? null : await insist(() => MuralStore.of(city, this.world, scope), current);
    // The player may have changed his mind meanwhile.
    if (!current()) return;
    this.likes = walls?.lk ?? null;
    this.hang(walls?.set ?? new Map());
  }

  show(): void {
    const { view, watchId } = this.shell;
    view.wall.mural?.show(isOn('murals') || this.editor?.isOpen === true);
    this.hang(this.faces);
    // He may have painted on another device since, and others have looked at it.
    void (watchId === null ? this.fetchOwn() : this.visit(watchId));
  }
}

// Painting

function editorHost(walls: Walls): MuralHost {
  const { shell, store, world } = walls;
  const { view, ui } = shell;
  return {
    wall: {
      setFace(key, cells, frame, guide) {
        view.wall.mural?.setFace(key, cells, frame, guide);
        view.invalidate();
      },
      setSaved: (key) => walls.hangFace(key),
      look: (panel, face) => lookMural(view, panel, face),
      shift: (pixels) => setViewShift(view, pixels),
      leave: () => endMural(view),
    },
    store,
    realm: () => world,
    wallLv: () => wallLevel(shell.shownCity),
    unlocks: () => muralUnlocks(shell.root),
    saved: () => walls.faces,
    onSaved(faces) {
      walls.hang(faces);
      if ([...faces.values()].some(({ p }) => p)) void walls.fetchOwn();
    },
    onOpen() {
      closeModal(ui);
      ui.closeLeft();
      ui.select(null);
      view.wall.mural?.show(true);
    },
    onClose: () => walls.show(),
  };
}

async function openEditor(walls: Walls): Promise<void> {
  const { shell } = walls;
  // The server goes by the last save when it looks whether a panel is open.
  void shell.session.flush();
  void walls.fetchOwn();
  const open = (painting: typeof import('../../windows/murals/editor')): void => {
    const editor = (walls.editor ??= new painting.MuralEditor(editorHost(walls)));
    editor.open();
    putOnTop({
      name: 'mural',
      get isOpen() {
        return editor.isOpen;
      },
      close: () => editor.close(),
      back: () => editor.back(),
    });
  };
  await shell.stage.fetch(import('../../windows/murals/editor'), open, 'mural.err.conn');
}

/** While the editor is open, taps on the city select nothing. */
function makeWay(walls: Walls): void {
  const { shell } = walls;
  const { view } = shell;
  const pick = view.onPick;
  view.onPick = (thing) => {
    if (!walls.editor?.isOpen) pick(thing);
  };
}

// What others think

async function sendReport(walls: Walls, city: number, key: number, reason: string): Promise<void> {
  const { shell, world } = walls;
  if (!mayPay()) return;
  closeModal(shell.ui);
  const { t: painted } = walls.faces.get(key) ?? {};
  const { err, hidden } = await call('muralReport', {
    city,
    world,
    panel: key >> 1,
    face: key & 1,
    reason,
    t: painted,
  });
  if (err) {
    tellRefusal(shell, err, 'mural.err.repNet');
    return;
  }
  shell.ui.toast(t(hidden ? 'mural.rep.hidden' : 'mural.rep.sent'), 'ok');
  // Another report may have been answered meanwhile.
  walls.hang(new Map([...walls.faces].filter(([other]) => other !== key)));
}

async function sendLike(walls: Walls, city: number): Promise<void> {
  const { shell, world } = walls;
  const { err, lk } = await call('muralLike', { city, world });
  if (err !== undefined) {
    tellRefusal(shell, err, 'mural.err.conn');
    return;
  }
  walls.likes = lk;
  shell.ui.dirty = true;
  shell.ui.toast(t('mural.like.sent'), 'ok');
}

async function showTop({ shell, world }: Walls): Promise<void> {
  const { ui } = shell;
  openModal(ui, muralTopHtml(null, world));
  const top = await call('muralTop', { world });
  if (!ui.modalOpen || !ui.modalBox.querySelector('.mur-topwin')) return;
  if (top.err === undefined) {
    openModal(ui, muralTopHtml(top, world));
    return;
  }
  closeModal(ui);
  tellRefusal(shell, top.err, 'mural.err.conn');
}

export function muralWalls(shell: Shell): Behind<'mural'> {
  const { ui, watchId } = shell;
  const walls = new Walls(shell);
  makeWay(walls);

  walls.show();
  return {
    show: () => walls.show(),
    likes: () => (watchId === null ? walls.store.lk : walls.likes),
    actions: {
      mural() {
        if (watchId === null) void openEditor(walls);
      },
      murLike() {
        if (watchId !== null) void sendLike(walls, watchId);
      },
      murRep(value) {
        if (watchId === null) return;
        const [key, reason] = value.split(':');
        if (key && reason) void sendReport(walls, watchId, Number(key), reason);
        else openModal(ui, muralReportHtml(walls.faces, key ? Number(key) : -1));
      },
      murTop: () => void showTop(walls),
      murWatch(value) {
        const city = Number(value);
        // The city behind the list is the one that he asks for.
        if (city === watchId) closeModal(ui);
        else if (Number.isInteger(city)) void visitCity(shell, city, walls.world);
      },
    },
  };
}
