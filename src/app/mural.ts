import { isRealm } from '../core/city';
import { t } from '../core/i18n';
import { decodeFace, faceKey, MURAL_PANELS, type MuralLikes } from '../core/mural';
import { type Answer, call } from '../net/api';
import { closeModal } from '../panels/dialogs/frame';
import { notYet } from '../panels/notyet';
import { type FaceMap, MuralStore } from '../view/mural/store';
import { chosen, isOn } from '../view/pace/switches';
import type { Shell } from './context';
import { watchCity } from './restart';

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
  ui.toast(t(err === 'net' ? unreachable : err.startsWith('mural.') ? err : 'mural.err.bad'), 'err');
}

export function wireMurals(shell: Shell): void {
  const { ui, view, shownCity, watchId, name } = shell;
  const world = isRealm(shownCity) ? 1 : 0;
  const store = new MuralStore(`mp_${name}`, true);
  let faces: FaceMap = watchId === null ? store.local(world) : new Map();
  let watchedLikes: MuralLikes | null = null;
  let visit = 0;

  function hang(now: FaceMap): void {
    faces = now;
    for (let key = 0; key < faceKey(MURAL_PANELS, 0); key++) {
      const face = faces.get(key);
      if (face && !face.hide) view.mural?.setFace(key, decodeFace(face.d), face.fr);
      else view.mural?.setFace(key, null, '');
    }
    view.invalidate();
    ui.dirty = true;
  }

  /** The walls of a watched city, as far as the player wants to see what others paint. */
  async function visitWalls(city: number): Promise<void> {
    const turn = ++visit;
    const wanted = chosen('otherMurals');
    const scope = wanted === 'ally' ? wanted : undefined;
    const current = (): boolean => turn === visit;
    const walls = wanted === 'off' ? null : await insist(() => MuralStore.of(city, world, scope), current);
    // The player may have changed his mind meanwhile.
    if (!current()) return;
    watchedLikes = walls?.lk ?? null;
    hang(walls?.set ?? new Map());
  }

  function show(): void {
    view.mural?.show(isOn('murals'));
    hang(faces);
    if (watchId !== null) void visitWalls(watchId);
  }

  async function sendReport(city: number, key: number, reason: string): Promise<void> {
    closeModal(ui);
    const { err, hidden } = await call('muralReport', { city, world, panel: key >> 1, face: key & 1, reason });
    if (err) {
      tellRefusal(shell, err, 'mural.err.repNet');
      return;
    }
    ui.toast(t(hidden ? 'mural.rep.hidden' : 'mural.rep.sent'), 'ok');
    hang(new Map([...faces].filter(([other]) => other !== key)));
  }

  async function sendLike(city: number): Promise<void> {
    const { err, lk }: Answer = await call('muralLike', { city, world });
    if (err) {
      tellRefusal(shell, err, 'mural.err.conn');
      return;
    }
    watchedLikes = lk as MuralLikes;
    ui.dirty = true;
    ui.toast(t('mural.like.sent'), 'ok');
  }

  ui.mural = {
    // The editor, the choice of a face to report and the weekly list have no windows yet.
    open: () => {
      if (watchId === null) notYet(ui, t('mural.title'));
    },
    top: () => notYet(ui, t('mural.top.title')),
    show,
    likes: () => (watchId === null ? store.lk : watchedLikes),
    like: () => {
      if (watchId !== null) void sendLike(watchId);
    },
    report: (value = '') => {
      if (watchId === null) return;
      const [key, reason] = value.split(':');
      if (key && reason) void sendReport(watchId, Number(key), reason);
      else notYet(ui, t('mural.title'));
    },
    watch: (value) => {
      const city = Number(value);
      if (!Number.isInteger(city) || city === watchId) return;
      shell.leaving = true;
      void shell.session.flush().then(() => watchCity(city));
    },
  };

  show();
  if (watchId !== null) return;
  void insist(() => store.pull(world)).then((own) => {
    if (own) hang(own);
  });
}
