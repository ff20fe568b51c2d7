import { closeGateBattle, leaveLair, readyFight } from '../../city/battles/fights';
import { FIELD_TIER } from '../../city/battles/warground';
import { t } from '../../core/i18n';
import type { BattleRecord } from '../../core/types/battlerecord';
import { call } from '../../net/api';
import type { ReportBrief, WarReport } from '../../net/records/reports';
import { FightViewer } from '../../windows/battles/viewer';
import { closeModal, openModal } from '../../windows/dialogs/frame';
import { enter } from '../../windows/doors';
import { fightFromReport, raidDefenceLog } from '../../windows/war/fights';
import { setWindowsAside } from '../../windows/window';
import type { FightDoor, Shell } from '../context';
import type { GameUi } from '../gameui';
import { mayShowFilm } from '../hud/scene';
import { otherCity, stillLeads } from '../hud/speak';

/** Ways to watch a fight, and the way back to where it was opened. */

export async function askReport(id: number): Promise<WarReport | null> {
  const answer = await call('fetchWarReport', { id });
  return answer.err === undefined ? answer : null;
}

/** What he had open doesn't come back over the fight that he has asked for. */
export const awaited = <T>({ fights }: Pick<Shell, 'fights'>, coming: Promise<T>): Promise<T> =>
  fights?.awaited(coming) ?? coming;

/** The newest of the lord's fights against a boss (`boss 3`), or with somebody who has raided him: `lost Ada`, or `held Ada`. */
export async function lastFight(fights: FightDoor | null, what: string): Promise<BattleRecord | null> {
  const cut = what.indexOf(' ');
  const [kind, whom] = [what.slice(0, cut), what.slice(cut + 1)];
  const isIt = ({ side, boss, foe, won, bounced, car }: ReportBrief): boolean =>
    kind === 'boss'
      ? side === 'att' && boss === Number(whom)
      : side === 'def' && foe === whom && won === (kind !== 'held') && !bounced && !car;
  const answer = await call('fetchWarReports');
  const own = answer.err === undefined && answer.list.find(isIt);
  return (own && (await fights?.report(own.id))) || null;
}

/** Before the gate stands the city that he looks at: a fight for his other one is seen in the open. */
function inSight({ home, s }: GameUi, fight: BattleRecord): BattleRecord {
  const { epic, lair } = fight;
  if (s === home || lair !== undefined || epic?.kind !== 'raid') return fight;
  return { ...fight, lair: FIELD_TIER, formation: true, epic: { ...epic, kind: 'field' } };
}

export function wireFights(shell: Shell): void {
  const { ui, view, session, stage } = shell;
  /** Brings back the window that a fight was opened from. */
  let goBack: (() => void) | null = null;
  /** Battles that he waits for, or that are about to take the screen: the last one asked for does. */
  let entering = 0;

  function comeBack(): void {
    // After whatever closes the dialog has opened what it leads to.
    setTimeout(() => {
      if (entering || view.inLair) return;
      const back = goBack;
      goBack = null;
      if (!ui.overlaid && !stage.room) back?.();
    });
  }

  /** The player is told when it can't be had. */
  async function ready(fight: BattleRecord): Promise<() => Promise<void>> {
    const show = await readyFight(view, fight);
    if (!show) throw new Error('A battle could not be made ready.');
    return show;
  }

  /** `k`: where the player came from. */
  async function watch(fight: BattleRecord, k: 'city' | 'live'): Promise<void> {
    if (stage.room) return;
    ui.track('replay', { k });
    entering++;
    closeModal(ui);
    if (ui.leftOpen) {
      const { tab } = ui;
      goBack ??= () => ui.act('tab', tab);
    }
    ui.closeLeft();
    let missed = false;
    const otherwise = (): void => {
      missed = true;
    };
    const show = await stage.load(() => ready(inSight(ui, fight)), { otherwise, unasked: k === 'live' });
    entering--;
    if (missed) return comeBack();
    // He may have turned to something else while it was made ready.
    const seen = k === 'live' && !mayShowFilm(ui) ? undefined : show?.();
    // A battle before the gate needs the city to be seen.
    if (!view.inLair && !entering) goBack = null;
    await seen;
  }

  const door: FightDoor = {
    get films() {
      return entering > 0 || view.inBattle;
    },
    async awaited(coming) {
      entering++;
      try {
        return await coming;
      } finally {
        entering--;
        // It couldn't be had.
        setTimeout(() => ui.modalOpen || comeBack());
      }
    },
    tell(fight, back) {
      const aside = setWindowsAside();
      goBack = back ?? aside ?? goBack;
      ui.windows.fight?.open(fight);
    },
    returnTo(back) {
      goBack = back;
    },
    board(fight, side, back, brought = () => '') {
      const aside = setWindowsAside();
      goBack = back ?? aside ?? goBack;
      const me = (): number => session.news.last.war?.me ?? 0;
      const host = {
        open(html: string): HTMLElement {
          openModal(ui, html);
          return ui.modalBox;
        },
        shown: () => ui.modalOpen,
        now: () => session.serverNow(),
        me,
        brought,
        watch3d: (record: BattleRecord) => void watch(record, 'city'),
        ...(shell.watchId === null && {
          back() {
            goBack = null;
            closeModal(ui);
            enter(ui, 'pvp', (pvp) => pvp.open(fight.kind === 'keep' ? 'keep' : 'field'));
          },
        }),
      };
      new FightViewer(fight, fight.own[String(me())]?.s ?? side, host).start();
    },
    watchAction: (load) => ({
      label: t('war.toast.watch'),
      async run() {
        const record = await load();
        if (record) door.tell(record);
      },
    }),
    async showLiveFight(fight, title, news) {
      if (!fight.show || !mayShowFilm(ui)) return;
      const { epic } = fight;
      const sum = epic?.sum && { ...epic.sum, gain: epic.sum.gain && otherCity(ui, news) + epic.sum.gain };
      await watch({ ...fight, title, ...(epic && { epic: { ...epic, ...(sum && { sum }), news } }) }, 'live');
    },
    defence: (result, foe, part, rally) =>
      raidDefenceLog(result, foe, shell.name, part || 'treasury', session.serverNow(), rally),
    async report(id, fee) {
      const report = await askReport(id);
      return report && fightFromReport(fee ? { ...report, fee } : report);
    },
  };

  shell.fights = door;
  ui.onWatchFight = (fight) => void watch(fight, 'city');
  ui.onModalClose = comeBack;
  ui.onAside = () => {
    const aside = setWindowsAside();
    const { selected } = view;
    // It would cover what the dialog has led him to in his city.
    const back = aside && (() => void ((!view.selected || view.selected === selected) && aside()));
    // An open dialog has its own way back.
    goBack = (ui.modalOpen && goBack) || (back ?? null);
  };
  // Whoever has watched it to its end needs no other word of it.
  view.onTold = (k) => ui.heard(k);
  view.newsNow = (news) => stillLeads(ui, news);
  view.onWay = ({ act, v }) => {
    if (!closeGateBattle(view)) leaveLair(view, false);
    ui.act(act, v);
  };
  view.onLeaveLair = (notify) => {
    if (notify) comeBack();
    else goBack = null;
  };
}
