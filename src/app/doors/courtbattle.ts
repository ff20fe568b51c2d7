import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { SIEGE_PLAN_SECONDS } from '../../core/tables/courtgrid';
import { courtPotential, ENGINE_REPAIR_MS, SIEGE_HURT_MS, siegeLoot } from '../../game/court/court';
import type { CourtBattleCfg } from '../../modes/court/battle';
import type { CourtViews } from '../../modes/court/designer/host';
import { call, callOp } from '../../net/api';
import type { CourtFind, SiegeOrders } from '../../net/records/court';
import { refusalText } from '../../windows/kit/refusals';
import type { Shell } from '../context';
import { siegeName } from '../news/ends';
import type { Wish } from '../stage';
import { isUnheard, Untold } from './untold';

/** The ways into the battles for a Stone Court, whose 3D views load when somebody first wants to see one. */

/** A phone that changes its network is back after a moment. */
const GO = { tries: 3, pause: 3000 } as const;

const errText = (code: string) => refusalText('court', code);
const engineNames = (engines: readonly string[]): string[] => engines.map((kind) => t(`kk.eng.${kind}`));

/** Shows a battle; when there is none to be seen, `otherwise` runs once. What news calls its end waits until it has been seen. */
const show = ({ stage, ui }: Shell, load: () => Promise<CourtBattleCfg | null>, wish: Wish, end?: string) =>
  stage.open(
    async () => {
      const rooms = await import('../../modes/court/open');
      const cfg = await load();
      return cfg && { cfg, ...rooms };
    },
    ({ cfg, openKkBattle }, host) => {
      if (end) {
        const { lying } = ui.turns;
        lying.add(end);
        host.signal.addEventListener('abort', () => lying.delete(end));
      }
      return openKkBattle(host, cfg);
    },
    wish,
  );

/** What this device saw; nothing that counts hangs on it. */
const seenHere =
  (note: string, gold?: number): CourtBattleCfg['finish'] =>
  async (_evs, state, su) =>
    (await import('../../modes/court/localoutcome')).localOutcome(state, su, t(note), gold);

/** Minutes for which the fallen and lost engines can't go again. */
const REST = { hurtM: SIEGE_HURT_MS / MINUTE_MS, fixM: ENGINE_REPAIR_MS / MINUTE_MS } as const;

const FREE = { planT: SIEGE_PLAN_SECONDS, flagCost: 0 } as const;

const attackTab =
  ({ ui }: Shell) =>
  (): void =>
    ui.windows.kk?.openAttack();

// Attacks

const openSieges = (shell: Shell) =>
  new Untold(
    'vandrith_siege',
    shell,
    (end: SiegeOrders) => callOp('courtOp', 'end', end),
    (soFar) => callOp('courtOp', 'hold', soFar),
  );
type Sieges = ReturnType<typeof openSieges>;

/** Over before anybody has landed. */
const unfought = (id: number): SiegeOrders => ({ id, evs: [{ k: 'end', t: 0 }] });

/** It may have begun although the answer was lost: asked again, the server gives the same one. */
async function setOut(id: number): ReturnType<typeof callOp<'courtOp', 'go'>> {
  for (let left: number = GO.tries; ; left--) {
    const start = await callOp('courtOp', 'go', { id });
    if (!isUnheard(start) || left === 1) return start;
    await new Promise((done) => setTimeout(done, GO.pause));
  }
}

async function attackOn(shell: Shell, sieges: Sieges, { id, foe }: CourtFind): Promise<void> {
  const back = attackTab(shell);
  // Nothing is begun before it can be seen, or after the lord has gone elsewhere.
  if (!(await shell.stage.load(() => import('../../modes/court/open'), { otherwise: back }))) return;
  /** The server has begun it, or may have. */
  let begun = false;
  let gone = false;
  const home = (): void => {
    sieges.leave();
    back();
  };
  const load = async (): Promise<CourtBattleCfg | null> => {
    // Those set out whom the stored city knows as his squad.
    await shell.session.flush();
    sieges.begin(unfought(id));
    const start = await setOut(id);
    begun = start.err === undefined || isUnheard(start);
    if (!begun) sieges.forget();
    if (start.err !== undefined) {
      shell.ui.toast(errText(start.err), 'err');
      return null;
    }
    const { su, flagCost, est } = start;
    const title = `${foe.name} · ${t('ui.common.lvShort')} ${foe.lv}`;
    return {
      su,
      title,
      trial: false,
      planT: SIEGE_PLAN_SECONDS,
      flagCost,
      pot: { open: siegeLoot(est.open), max: est.st },
      canFlag: (n) => (shell.root.realm?.treasury ?? 0) >= n * flagCost,
      ordered: (evs, { grp, pri }) => sieges.note({ id, evs, grp, pri }),
      async finish(evs, _state, { grp, pri }) {
        const answer = await sieges.tell({ id, evs, grp, pri });
        if (isUnheard(answer)) throw new Error('The server is out of reach.');
        if (answer.err !== undefined) return errText(answer.err);
        if (!gone) shell.ui.heard(siegeName(id));
        return { ...answer, eng: engineNames(answer.eng), ...REST };
      },
      done(again) {
        gone = true;
        sieges.leave();
        if (again) watchSiege(shell, id, title, back);
        else back();
      },
    };
  };
  const otherwise = (): void => {
    // The next one mustn't wait for a siege that can't be shown.
    if (begun) void sieges.tell(unfought(id));
    home();
  };
  await show(shell, load, { begun: true, otherwise });
}

// Recordings

async function recording(shell: Shell, id: number, title: string, back: () => void): Promise<CourtBattleCfg | null> {
  const tape = await call('courtReplay', { id });
  if (tape.err !== undefined) {
    shell.ui.toast(errText(tape.err), 'err');
    return null;
  }
  let gone = false;
  let broken = false;
  // Of his own stone he may see it as it happens.
  const outcome = seenHere(tape.ours ? '' : 'kk.net.replayNote', tape.gold);
  return {
    ...FREE,
    su: tape.su,
    title,
    trial: false,
    replay: tape.evs,
    ours: tape.ours,
    canFlag: () => false,
    async finish(...end) {
      const seen = await outcome(...end);
      const { ui } = shell;
      const k = siegeName(id);
      // What came in for holding it only the news knows.
      const won = ui.desk.list.find((news) => news.k === k)?.gains?.find(({ lost }) => !lost);
      if (!gone) ui.heard(k);
      if (typeof seen === 'string') return seen;
      broken = tape.ours && Boolean(seen.stars || seen.loot?.gold);
      return tape.ours && won ? { ...seen, note: `${won.icon} ${won.text}` } : seen;
    },
    done(again) {
      gone = true;
      if (again) watchSiege(shell, id, title, back);
      else if (broken) shell.ui.windows.kk?.openLayout();
      else back();
    },
  };
}

function watchSiege(shell: Shell, id: number, title: string, back: () => void, wish: Wish = { otherwise: back }): void {
  void show(shell, () => recording(shell, id, title, back), wish, siegeName(id));
}

// Doors

/** The designer's ways out; every one of them leads back to it. */
function waysOut(shell: Shell, sieges: Sieges): Required<CourtViews> {
  const { ui } = shell;
  const home = (): void => ui.windows.kk?.open();
  return {
    trial(su) {
      const { realm } = shell.root;
      const pot = realm && courtPotential(realm);
      const cfg: CourtBattleCfg = {
        ...FREE,
        su,
        title: t('kk.v.trialTitle', { n: su.layout.lv }),
        trial: true,
        ...(pot && { pot }),
        canFlag: () => true,
        finish: seenHere('kk.v.trialNote'),
        done: (again) => (again ? ui.windows.kk?.fullTrial() : home()),
      };
      void show(shell, async () => cfg, { otherwise: home });
    },
    attack: (rival) => void attackOn(shell, sieges, rival),
    replay: (id, title) => watchSiege(shell, id, title, attackTab(shell)),
    async edit3d(state, signal, closed) {
      const { stage } = shell;
      // Another room still has the screen, or is on its way there.
      if (!stage.free) return null;
      const editor = await stage.open(
        () => import('../../modes/court/open'),
        ({ openKkEdit }, host) => openKkEdit(host, state, closed),
        { signal, unasked: true, trouble: 'kk.d3.fail', otherwise: () => closed(true) },
      );
      signal.addEventListener('abort', () => editor?.leave());
      return editor;
    },
  };
}

/** Sieges that the server tells of can be watched, and none stays without its end. */
export function wireSieges(shell: Shell): void {
  shell.courtReplay = (id, title, unasked = false) => {
    // Whoever didn't ask for it goes back to his city.
    const back = unasked ? () => {} : attackTab(shell);
    watchSiege(shell, id, title, back, { unasked });
  };
  if (shell.watchId !== null) return;
  Object.assign(shell.courtViews, waysOut(shell, openSieges(shell)));
}
