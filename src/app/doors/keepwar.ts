import { t } from '../../core/i18n';
import { listed, said } from '../../core/said';
import { DELVE, keepName } from '../../core/tables/keep';
import { call, callOp } from '../../net/api';
import type { DelveRecording } from '../../net/records/keep';
import { keepFight } from '../../windows/battles/show';
import { closeModal } from '../../windows/dialogs/frame';
import type { KeepPictures } from '../../windows/keep/map';
import { KeepWarPanel } from '../../windows/keep/panel';
import { passageWords } from '../../windows/keep/passageend';
import type { PvpPanel } from '../../windows/pvp/panel';
import type { Shell } from '../context';
import { awaited } from './fights';
import { keepLiveDoor } from './keeplive';
import { Untold } from './untold';
import { enterPassage } from './vale';

/** The war for the Sky Keeps: its tab among the battles, and all ways that lead there. */

/** The answer shows one of its battles. */
export function openKeepWar(shell: Shell, pvp: PvpPanel): (wave: number) => void {
  const { session, ui } = shell;
  const { tours } = ui.windows;
  const view = keepLiveDoor(shell, () => war);
  const back = (): void => pvp.open('keep');
  const passages = new Untold(
    'vandrith_passage',
    shell,
    (end: DelveRecording) => callOp('keepOp', 'delveEnd', end),
    (soFar) => callOp('keepOp', 'delveHold', soFar),
    ({ err, res }, { id }) => {
      if (err !== undefined && err !== 'bad') return;
      const text = res ? listed(passageWords(res), ' ') : said('axk.res.bad');
      ui.tell({ k: `passage ${id}`, rank: 'word', text, ...(!res?.win && { bad: true }) });
    },
  );

  let pictures: KeepPictures | null = null;
  let asked = false;
  async function loadPictures(): Promise<void> {
    asked = true;
    try {
      pictures = await import('../../modes/skymap/keepmap');
      pvp.render();
    } catch (error) {
      console.error(error);
      asked = false;
    }
  }

  async function watchWave(id: number): Promise<void> {
    const wave = await awaited(shell, call('loadKeepFight', { id }));
    if (wave.err !== undefined) return ui.toast(t('pvp.w.err'), 'err');
    view.close();
    const tag = session.news.last.ally?.ally?.tag;
    const side = tag && wave.input.b.tag === tag ? 1 : 0;
    shell.fights?.board(keepFight(wave), side, pvp.isOpen ? back : undefined);
  }

  const war = new KeepWarPanel(pvp, {
    onWave: (id) => void watchWave(id),
    onLive: (keep, info, zone, card) => view.live(keep, info, zone, back, card),
    onReplay: (week, keep) => view.replay(week, keep, back),
    live3d: () => view.ready(),
    onTour: () => view.tour(back),
    onAlly() {
      pvp.close();
      ui.act('ally');
    },
    onDelve(id, run, keep) {
      view.close();
      pvp.close();
      passages.begin({ id, inp: [] });
      const until = session.serverNow() + DELVE.ms;
      enterPassage(shell, {
        run,
        keep: keepName(keep),
        left: () => until - session.serverNow(),
        played: (inp) => passages.note({ id, inp }),
        end: (inp) => passages.tell({ id, inp }),
        back() {
          passages.leave();
          back();
        },
      });
    },
    dig(wage) {
      ui.track('dig_notice', { on: wage !== null });
      const refusal = wage === null ? session.exec(1, 'digCancel') : session.exec(1, 'digNotice', { wage });
      return refusal ?? null;
    },
    tokens: () => session.news.last.tok?.n ?? 0,
    earning: () => session.news.last.tok?.gate,
    onTokens() {
      pvp.close();
      ui.act('mtab', 'tok');
    },
    pictures() {
      if (!asked) void loadPictures();
      return pictures;
    },
  });

  pvp.keep = war;

  ui.onKeepTab = () => {
    closeModal(ui);
    ui.windows.pvp?.open('keep');
  };
  tours.keepTour = () => view.tour();
  tours.keepLive = (keep, info) => view.live(keep, info ?? null, undefined, () => {});
  return (id) => void watchWave(id);
}
