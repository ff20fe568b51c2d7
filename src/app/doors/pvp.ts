import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { keepName } from '../../core/tables/keep';
import { call } from '../../net/api';
import type { PvpPush } from '../../net/records/pvp';
import type { Behind } from '../../windows/doors';
import { pvpFightView } from '../../windows/pvp/log';
import { isPvpTab, PvpPanel } from '../../windows/pvp/panel';
import type { ToastAction } from '../../windows/uitypes';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { dropSlip } from '../hud/voice';
import { seesKeepWar } from '../news/keepnews';
import { openKeepWar } from './keepwar';

/** The battles between the lords of the New Realm, and the fights that are watched there. */
export function pvpBattles(shell: Shell): Behind<'pvp'> | undefined {
  const { session, ui, root, watchId } = shell;
  if (watchId !== null) return;
  const info = () => session.news.last.pvp?.state ?? null;
  const me = (): number => session.news.last.war?.me ?? 0;

  const missing = (): void => ui.toast(t('pvp.w.err'), 'err');
  const back = (): (() => void) | undefined => (panel.isOpen ? () => panel.open() : undefined);
  async function watchArena(id: number): Promise<void> {
    const fight = await call('loadArenaFight', { id });
    if (fight.err !== undefined) missing();
    else shell.fights?.tell(pvpFightView(fight, me()), back());
  }
  async function watchField(id: number): Promise<void> {
    const battle = await call('loadFieldFight', { id });
    const entry = info()?.fields.find((field) => field.id === id);
    dropSlip(ui.voice, t('pvp.toast.field'));
    if (battle.err !== undefined) missing();
    else shell.fights?.board(battle, entry?.mine === 'b' ? 1 : 0, back());
  }

  const panel = new PvpPanel({
    root,
    me,
    ally: () => session.news.last.ally?.ally?.id ?? 0,
    now: () => session.serverNow(),
    info,
    setTeam: (heroes) => session.exec(1, 'pvpTeam', { heroes }) ?? null,
    setTactic: (tactic) => session.exec(1, 'pvpTac', { tactic }) ?? null,
    ask: (name, args) => call(name, args),
    toast: (text, kind) => ui.toast(text, kind),
    onArena: (id) => void watchArena(id),
    onField: (id) => void watchField(id),
    onMap() {
      closeWindows();
      ui.windows.world.open();
    },
  });

  const watchWave = openKeepWar(shell, panel);

  function tell(event: PvpPush): void {
    const { k, id = 0, won, name = '', keep = 0 } = event;
    const action = (key: string, run: () => Promise<void>): ToastAction => ({ label: t(key), run: () => void run() });
    if (k === 'fought') void watchArena(id);
    else if (k === 'defended') {
      const replay = action('pvp.replay', () => watchArena(id));
      ui.news(t(won ? 'pvp.toast.defWon' : 'pvp.toast.defLost', { foe: name }), won ? 'ok' : 'err', replay);
    } else if (k === 'keep' && !seesKeepWar(keep)) {
      const text = t(won ? 'keep.toast.squadWon' : 'keep.toast.squadLost', { keep: keepName(keep) });
      ui.news(text, won ? 'ok' : 'err', { label: t('keep.ui.watch'), run: () => watchWave(id) });
    } else if (k === 'field') {
      playCue('horn');
      ui.news(
        t('pvp.toast.field'),
        'ok',
        action('pvp.watch', () => watchField(id)),
      );
    }
  }

  session.listen('pvp', ({ event }) => {
    panel.onPvp(event);
    if (event) tell(event);
    ui.dirty = true;
  });
  return {
    open(tab = '', live = false, onward) {
      closeWindows();
      panel.open(isPvpTab(tab) ? tab : undefined, live, onward);
    },
    keep(keep) {
      closeWindows();
      panel.keep?.act('kmk', String(keep));
      panel.open('keep', true);
    },
    dot: () => panel.dot(),
    watch: (battle) => void watchField(battle),
  };
}
