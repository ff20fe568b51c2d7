import './battle.css';
import { t } from '../../core/i18n';
import type { CourtState } from '../../game/court/siege/types';
import { morphHtml } from '../../windows/kit/morph';
import { act } from './acts';
import { type BattlePhase, CourtBattle, type CourtBattleCfg, type CourtHost } from './battle';
import { cueOf } from './cues';
import { CourtEditView } from './editview';
import { fightFrame, go } from './fight';
import { hudHtml } from './hud';
import { listen } from './input';
import { adviseGroups, readPriorities, rebuildPlan } from './plan';
import { openFrame, openResult } from './result';
import { CourtScene } from './scene';

/** The 3D views of a Stone Court: a battle, or the model in its designer. One of them is open at a time. */

const SURVEY_SECONDS = 3;
const HUD_SECONDS = 0.25;

let battle: CourtBattle | null = null;
let editor: CourtEditView | null = null;

// Frames

const PHASES: Readonly<Record<BattlePhase, (battle: CourtBattle, dt: number) => void>> = {
  scout(one, dt) {
    one.prepT += dt;
    if (!one.live && one.phaseT >= SURVEY_SECONDS) act(one, 'deploy');
    else if (one.live && one.prepT >= one.cfg.planT) go(one);
  },
  plan(one, dt) {
    one.prepT += dt;
    if (one.prepT >= one.cfg.planT) go(one);
  },
  fight(one, dt) {
    if (fightFrame(one, dt)) openResult(one);
  },
  open: openFrame,
  result() {},
};

/** Lines from the engines in the field to what they aim at. */
function showAims({ scene, st }: CourtBattle): void {
  const aims = st.u.flatMap(({ spec, dep, out, aim, x, z }) =>
    spec.eng && dep && !out && st.b[aim]?.dead === false ? { x0: x, z0: z, b: aim } : [],
  );
  scene?.setAims(st, aims);
}

/** The court lies below the bar: its far strip is where many land. */
function clearBar({ scene, el, hud }: CourtBattle): void {
  const bar = hud.querySelector<HTMLElement>('.kkvtop');
  if (!scene || !bar) return;
  const { clientWidth: w, clientHeight } = el;
  const area = { x: 0, y: bar.offsetHeight, w, h: clientHeight - bar.offsetHeight };
  const { area: before } = scene.eye;
  if (before?.y !== area.y || before.w !== w || before.h !== area.h) scene.eye.setArea(area);
}

/** Buttons stay where they are: a finger may lie on one, or push the cards along. */
function showHud(one: CourtBattle): void {
  const still = one.phase === 'open' || one.phase === 'result';
  one.hudT = still ? Number.POSITIVE_INFINITY : HUD_SECONDS;
  if (one.phase === 'fight') showAims(one);
  const html = hudHtml(one);
  if (html !== one.shown) {
    one.shown = html;
    morphHtml(one.hud, html);
  }
  clearBar(one);
}

function frame(one: CourtBattle, dt: number): void {
  one.now += dt;
  one.phaseT += dt;
  PHASES[one.phase](one, dt);
  for (const fx of one.fxBuf) {
    const heard = cueOf(one.st, fx);
    if (heard) one.sfx(...heard);
    if (fx.k === 'down' && fx.b === one.st.stone) one.say(t('kk.v.cracked'));
  }
  const fighting = one.phase !== 'scout' && one.phase !== 'plan';
  one.scene?.frame(one.st, dt, one.fxBuf, one.sel, fighting, one.isFemale);
  one.fxBuf.length = 0;
  one.hudT -= dt;
  if (one.hudT <= 0) showHud(one);
  if (one.msgT > 0) {
    one.msgT -= dt;
    if (one.msgT <= 0) one.hush();
  }
}

// Opening and closing

function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    console.error('[kk]', error);
  }
}

function close(one: CourtBattle, entered = true): void {
  one.gone = true;
  if (battle === one) battle = null;
  one.off.abort();
  attempt(() => one.scene?.dispose());
  one.el.remove();
  if (entered) attempt(() => one.host.leave());
}

function leave(one: CourtBattle, again: boolean): void {
  if (one.gone) return;
  close(one);
  attempt(() => one.cfg.done(again));
}

/** What was fought until the fault still counts: the server waits for its end. */
function fail(one: CourtBattle, error: unknown): void {
  console.error('[kk]', error);
  if (one.gone) return;
  const { evs, st, su, outcome, asking, live } = one;
  if (live && !outcome && !asking) {
    one.cfg.finish([...evs, { k: 'end', t: st.tick }], st, su).catch((reason) => console.warn('[kk]', reason));
  }
  leave(one, false);
}

function start(one: CourtBattle): void {
  const { host, layer, st, cfg, el } = one;
  document.body.append(el);
  const safely = (step: () => void): void => {
    try {
      step();
    } catch (error) {
      fail(one, error);
    }
  };
  host.enter((dt) => {
    if (!one.gone) safely(() => frame(one, dt));
  });
  if (one.live) adviseGroups(one);
  else readPriorities(one);
  one.scene = new CourtScene(host.renderer, layer, st, cfg.trial, host.pal());
  one.scene.eye.scout(SURVEY_SECONDS);
  rebuildPlan(one);
  if (one.live) host.quiet(true);
  listen(one, (again) => leave(one, again), safely);
}

/** False when another view is open or this one couldn't start; its `done` is never called then. */
export function openKkBattle(host: CourtHost, cfg: CourtBattleCfg): boolean {
  if (battle || editor) return false;
  const one = new CourtBattle(host, cfg);
  battle = one;
  try {
    start(one);
    return true;
  } catch (error) {
    console.error('[kk]', error);
    close(one);
    return false;
  }
}

/** The court's model for its designer; nothing while another view is open. */
export function openKkEdit(host: CourtHost, state: CourtState): CourtEditView | null {
  if (battle || editor) return null;
  const view = new CourtEditView(host, state, () => {
    if (editor === view) editor = null;
  });
  editor = view;
  try {
    view.start();
  } catch (error) {
    view.close();
    throw error;
  }
  return view;
}
