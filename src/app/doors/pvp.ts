import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { said, type Words } from '../../core/said';
import { keepCalled } from '../../core/tables/keep';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { ToldWay } from '../../core/types/news';
import { call } from '../../net/api';
import type { PvpPush } from '../../net/records/pvp';
import type { Behind } from '../../windows/doors';
import { pvpFightView } from '../../windows/pvp/log';
import { isPvpTab, PvpPanel } from '../../windows/pvp/panel';
import { aheadText, paidBy } from '../../windows/pvp/terms';
import { showAgain } from '../../windows/stepback';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { gainsAtTheirPlace } from '../hud/speak';
import { arenaName, fieldName } from '../news/ends';
import { seesKeepWar } from '../news/keepnews';
import { fieldFilm } from './fieldfilm';
import { awaited } from './fights';
import { openKeepWar } from './keepwar';
import { battlesAbroad } from './pvpabroad';

/** The battles between the lords of the New Realm, and the fights that are watched there. */
export function pvpBattles(shell: Shell): Behind<'pvp'> {
  const { session, ui, root, watchId } = shell;
  if (watchId !== null) return battlesAbroad(shell);
  const latest = () => session.news.last.pvp?.state ?? null;
  /** How an arena fight has ended shows once the fight itself does. */
  let shown = latest();
  let fought = false;
  const info = () => shown;
  const me = (): number => session.news.last.war?.me ?? 0;

  const missing = (): void => ui.toast(t('pvp.w.err'), 'err');
  const back = (): (() => void) | undefined => (panel.isOpen ? () => showAgain(panel.win) : undefined);
  /** The news of the fight that he is about to watch, and as soon as it has been loaded, what he watches. */
  let film: { readonly k: string; readonly record?: BattleRecord } = { k: '' };
  async function watchArena(id: number): Promise<void> {
    const k = arenaName(id);
    film = { k };
    const fight = await awaited(shell, call('loadArenaFight', { id }));
    if (fight.err !== undefined) {
      film = { k: '' };
      missing();
    } else {
      const news = ui.desk.list.find((one) => one.k === k);
      const record = pvpFightView(fight, me(), news && gainsAtTheirPlace(ui, news));
      film = { k, record };
      shell.fights?.tell(record, back());
    }
  }
  /** Nobody hears how a fight has ended while he still sees it fought, blow by blow or as a film. */
  function filmNews(): string {
    const { replay } = ui.windows.fight ?? {};
    const told = film.record && (replay?.record !== film.record || replay.done);
    // Battles that he watches later have news of their own.
    if (told && !shell.fights?.films) film = { k: '' };
    return film.k || field.news();
  }
  const field = fieldFilm(shell, { info, nameOf: fieldName, missing, back });
  function watchField(id: number): void {
    film = { k: '' };
    void field.watch(id);
  }

  const panel = new PvpPanel({
    root,
    me,
    ally: () => session.news.last.ally?.ally?.id ?? 0,
    realms: () => ui.windows.social?.realms() ?? 0,
    now: () => session.serverNow(),
    marches: () => session.news.last.war?.marches ?? [],
    war: () => session.news.last.war ?? null,
    info,
    setTeam: (heroes) => session.exec(1, 'pvpTeam', { heroes }) ?? null,
    setTactic: (tactic) => session.exec(1, 'pvpTac', { tactic }) ?? null,
    ask: (name, args) => call(name, args),
    toast: (text, kind) => ui.toast(text, kind),
    onArena: (id) => void watchArena(id),
    onField: watchField,
    onMap() {
      closeWindows();
      ui.windows.world.open();
    },
    onRally: (id) => ui.windows.world.join(id),
    recall: (march) => call('recallMarch', { march }),
    onWrite: (lord, name, line) => ui.windows.chat?.openDm(lord, name, line),
    onChat: (line) => ui.windows.chat?.openAllies(line),
  });

  const watchWave = openKeepWar(shell, panel);

  function tell({ k, id = 0, won = false, name = '', keep = 0 }: PvpPush): void {
    const word = (text: Words, good: boolean, go: Omit<ToldWay, 'v'>): boolean =>
      ui.tell({
        k: `${k} ${id}`,
        rank: 'word',
        text,
        go: { ...go, v: String(id) },
        ...(!good && { bad: true }),
      });
    if (k === 'fought') {
      void watchArena(id).finally(() => {
        fought = false;
        shown = latest();
        panel.fighting = 0;
        panel.render();
      });
    } else if (k === 'defended') {
      word(said(won ? 'pvp.toast.defWon' : 'pvp.toast.defLost', { foe: name }), won, {
        label: said('pvp.replay'),
        act: 'arenaFight',
      });
    } else if (k === 'keep' && !seesKeepWar(keep)) {
      const text = said(won ? 'keep.toast.squadWon' : 'keep.toast.squadLost', { keep: keepCalled(keep) });
      word(text, won, { label: said('keep.ui.watch'), act: 'keepFight' });
    } else if (k === 'field') playCue('horn');
  }

  session.listen('pvp', ({ event }) => {
    fought ||= event?.k === 'fought';
    if (!fought) shown = latest();
    panel.onPvp(event);
    if (event) tell(event);
    ui.dirty = true;
  });
  return {
    get tab() {
      return panel.isOpen ? panel.tab : '';
    },
    open(tab = '', live = false) {
      closeWindows();
      const [name = '', id] = tab.split(':');
      panel.open(isPvpTab(name) ? name : panel.calledTo(), live);
      if (id && name === 'hills') panel.showHill(Number(id));
      else if (id) panel.choose(Number(id));
    },
    keep(keep) {
      closeWindows();
      panel.keep?.act('kmk', String(keep));
      panel.open('keep', true);
    },
    dot: () => panel.dot(),
    watch: watchField,
    get news() {
      return filmNews();
    },
    fields: field.fields,
    about(battle) {
      const now = session.serverNow();
      const marches = session.news.last.war?.marches ?? [];
      return root.realm ? aheadText(battle, root.realm, paidBy(latest() ?? {}, battle.at, now), marches, now) : '';
    },
    film: (kind, fight) => (kind === 'arena' ? void watchArena(fight) : watchWave(fight)),
  };
}
