import { hasText, t } from '../../core/i18n';
import type { CourtEvent } from '../../core/types/siege';
import { courtPotential } from '../../game/court/court';
import type { CourtBattleCfg } from '../../modes/court/battle';
import type { CourtViews } from '../../modes/court/designer/host';
import { call, callOp } from '../../net/api';
import type { CourtFind } from '../../net/records/court';
import type { Shell } from '../context';
import type { Wish } from '../stage';

/** The ways into the battles for a Stone Court, whose 3D views load when somebody first wants to see one. */

const PLAN_SECONDS = 120;
/** As long as the server repairs them. */
const ENGINE_REPAIR_MINUTES = 60;

const errText = (code: string): string => t(hasText(`kk.net.err.${code}`) ? `kk.net.err.${code}` : 'kk.net.err.bad');
const engineNames = (engines: readonly string[]): string[] => engines.map((kind) => t(`kk.eng.${kind}`));

/** Shows a battle; when there is none to be seen, `otherwise` runs once. */
const show = ({ stage }: Shell, load: () => Promise<CourtBattleCfg | null>, wish: Wish) =>
  stage.open(
    async () => {
      const cfg = await load();
      return cfg && { cfg, ...(await import('../../modes/court/open')) };
    },
    ({ cfg, openKkBattle }, host) => openKkBattle(host, cfg),
    wish,
  );

/** What this device saw; nothing that counts hangs on it. */
const seenHere =
  (note: string, gold?: number): CourtBattleCfg['finish'] =>
  async (_evs, state, su) =>
    (await import('../../modes/court/localoutcome')).localOutcome(state, su, t(note), gold);

const FREE = { planT: PLAN_SECONDS, flagCost: 0 } as const;

// Attacks

interface Fought {
  readonly id: number;
  readonly evs: readonly CourtEvent[];
  readonly grp: readonly number[];
  readonly pri: readonly string[];
}

/** A siege that the server hasn't heard the end of; it survives a lost connection and a closed page. */
const UNTOLD = 'vandrith_siege';
const RETRY_MS = 20_000;

function keepUntold(name: string, fought: Fought | null): void {
  try {
    if (fought) localStorage.setItem(UNTOLD, JSON.stringify({ name, fought }));
    else localStorage.removeItem(UNTOLD);
  } catch {
    // Without storage it can still be told while the page is open.
  }
}

function readUntold(name: string): Fought | null {
  try {
    const kept = JSON.parse(localStorage.getItem(UNTOLD) ?? 'null') as { name?: string; fought?: Fought } | null;
    return (kept?.name === name && kept.fought) || null;
  } catch {
    return null;
  }
}

async function tellEnd(name: string, fought: Fought) {
  keepUntold(name, fought);
  const answer = await callOp('courtOp', 'end', fought);
  if (answer.err !== 'net') keepUntold(name, null);
  return answer;
}

/** Tells what is still untold, as soon as the server can be reached. */
async function tellLater(shell: Shell): Promise<void> {
  const fought = shell.stage.free ? readUntold(shell.name) : null;
  if (fought) await tellEnd(shell.name, fought);
}

async function attackOn(shell: Shell, { id, foe }: CourtFind, back: () => void): Promise<void> {
  let begun: Fought | null = null;
  const load = async (): Promise<CourtBattleCfg | null> => {
    // Those set out whom the stored city knows as his squad.
    await shell.session.flush();
    const start = await callOp('courtOp', 'go', { id });
    if (start.err !== undefined) {
      shell.ui.toast(errText(start.err), 'err');
      return null;
    }
    const { su, flagCost } = start;
    begun = { id, evs: [{ k: 'end', t: 0 }], grp: su.grp, pri: su.pri };
    return {
      su,
      title: `${foe.name} · ${t('ui.common.lvShort')} ${foe.lv}`,
      ...{ trial: false, planT: PLAN_SECONDS, flagCost },
      pot: { open: foe.est.open, max: foe.est.st },
      canFlag: (n) => (shell.root.realm?.treasury ?? 0) >= n * flagCost,
      async finish(evs, _state, { grp, pri }) {
        const answer = await tellEnd(shell.name, { id, evs, grp, pri });
        if (answer.err === 'net') throw new Error('The server is out of reach.');
        if (answer.err !== undefined) return errText(answer.err);
        return { ...answer, eng: engineNames(answer.eng), fixM: ENGINE_REPAIR_MINUTES };
      },
      done: back,
    };
  };
  const otherwise = (): void => {
    // A siege that can't be shown is over before anybody has landed; the next one mustn't wait for it.
    if (begun) void tellEnd(shell.name, begun);
    back();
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
  return {
    ...{ ...FREE, su: tape.su, title, trial: false, replay: tape.evs },
    canFlag: () => false,
    finish: seenHere('kk.net.replayNote', tape.gold),
    done: (again) => (again ? watchSiege(shell, id, title, back) : back()),
  };
}

function watchSiege(shell: Shell, id: number, title: string, back: () => void): void {
  void show(shell, () => recording(shell, id, title, back), { otherwise: back });
}

// Doors

const attackTab =
  ({ ui }: Shell) =>
  (): void =>
    ui.windows.kk?.openAttack();

/** The designer's ways out; every one of them leads back to it. */
function waysOut(shell: Shell): Required<CourtViews> {
  const { ui } = shell;
  const home = (): void => ui.windows.kk?.open();
  return {
    trial(su) {
      const { realm } = shell.root;
      const pot = realm && courtPotential(realm);
      const cfg: CourtBattleCfg = {
        ...{ ...FREE, su, title: t('kk.v.trialTitle', { n: su.layout.lv }), trial: true, ...(pot && { pot }) },
        canFlag: () => true,
        finish: seenHere('kk.v.trialNote'),
        done: (again) => (again ? ui.windows.kk?.fullTrial() : home()),
      };
      void show(shell, async () => cfg, { otherwise: home });
    },
    attack: (rival) => void attackOn(shell, rival, attackTab(shell)),
    replay: (id, title) => watchSiege(shell, id, title, attackTab(shell)),
    async edit3d(state, closed) {
      const { stage } = shell;
      const rooms = await stage.load(() => import('../../modes/court/open'));
      return rooms && stage.show((host) => rooms.openKkEdit(host, state, closed));
    },
  };
}

/** Sieges that the server tells of can be watched, and none stays without its end. */
export function wireSieges(shell: Shell): void {
  // After it the besieged lord finds his revenge there.
  shell.courtReplay = (id, title) => watchSiege(shell, id, title, attackTab(shell));
  if (shell.watchId !== null) return;
  Object.assign(shell.courtViews, waysOut(shell));
  void tellLater(shell);
  setInterval(() => void tellLater(shell), RETRY_MS);
}
