import './court.css';
import type { Room, RoomHost } from '../../art/drawing/room';
import { askPictures } from '../../art/pictures/pictures';
import { t } from '../../core/i18n';
import { lerp } from '../../core/math';
import type { CourtState } from '../../game/court/siege/types';
import { morphHtml } from '../../windows/kit/morph';
import { act, stepBack } from './acts';
import { type BattlePhase, CourtBattle, type CourtBattleCfg } from './battle';
import { cueOf } from './cues';
import { CourtEditView } from './editview';
import { fightFrame, go } from './fight';
import { hudHtml } from './hud';
import { listen } from './input';
import { adviseGroups, readPriorities, rebuildPlan } from './plan';
import { openFrame, openResult } from './result';
import { openCourt } from './scene';

/** The 3D views of a Stone Court: a battle, or the model in its designer. */

const SURVEY_SECONDS = 3;
const HUD_SECONDS = 0.25;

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

/** By which share of the free height a fight stands below its middle, seen from high and from low. */
const ROOFS = { high: 0.08, low: 0.22 } as const;

/**
 * The court lies between the bar and the cards: people land on its far strip as on the near one. A fight, seen from near,
 * stands beside the orders, too.
 */
function clearBar({ scene, el, hud, phase }: CourtBattle): void {
  const bar = hud.querySelector<HTMLElement>('.kkvtop');
  if (!scene || !bar) return;
  const { clientWidth: w, clientHeight } = el;
  const y = bar.offsetHeight;
  const orders = hud.querySelector<HTMLElement>('.kkvbox');
  // Held upright, a phone has the orders across the page, above the cards.
  const upright = orders && orders.offsetWidth > w / 2;
  const across = upright ? orders : hud.querySelector<HTMLElement>('.kkvcards');
  const below = across?.offsetTop ?? clientHeight;
  const x = orders && !upright && phase === 'fight' ? orders.offsetLeft + orders.offsetWidth : 0;
  const h = below - y;
  // Houses and walls rise above those who fight at their feet.
  const lower = phase === 'fight' ? lerp(ROOFS.high, ROOFS.low, scene.eye.sunk) * h : 0;
  scene.eye.setArea({ x, y: y + lower, w: w - x, h });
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
    askPictures(one.hud);
  }
  clearBar(one);
}

function frame(one: CourtBattle, dt: number): void {
  if (!one.scene) return;
  one.now += dt;
  one.phaseT += dt;
  PHASES[one.phase](one, dt);
  for (const fx of one.fxBuf) {
    const heard = cueOf(one.st, fx);
    if (heard) one.sfx(...heard);
    if (fx.k === 'down' && fx.b === one.st.stone) one.say(t('kk.v.cracked'));
  }
  const fighting = one.phase !== 'scout' && one.phase !== 'plan';
  one.scene.frame(one.st, dt, one.fxBuf, one.sel, fighting, one.isFemale);
  one.fxBuf.length = 0;
  one.hudT -= dt;
  if (one.hudT <= 0) showHud(one);
  if (one.msgT > 0) {
    one.msgT -= dt;
    if (one.msgT <= 0) one.hush();
  }
}

// Opening and closing

class BattleRoom implements Room {
  readonly el: HTMLElement;

  constructor(private readonly battle: CourtBattle) {
    this.el = battle.el;
  }

  async start(): Promise<void> {
    const { battle } = this;
    const { host, layer, st, cfg } = battle;
    if (battle.live) adviseGroups(battle);
    else readPriorities(battle);
    const eyes = { showTraps: cfg.trial, palette: host.pal(), sexOf: battle.isFemale };
    battle.scene = await openCourt(host.renderer, layer, st, eyes, host.signal);
    battle.scene.eye.scout(SURVEY_SECONDS);
    rebuildPlan(battle);
    battle.el.classList.remove('loading');
    // Its first words take as long as a picture.
    showHud(battle);
    if (battle.live) host.quiet(true);
    listen(battle);
  }

  frame(dt: number): void {
    frame(this.battle, dt);
  }

  resize(): void {
    this.battle.scene?.eye.resize();
  }

  back(): boolean {
    return stepBack(this.battle);
  }

  close(): void {
    this.battle.scene?.dispose();
  }

  left(broken: boolean): void {
    const { evs, st, su, outcome, asking, live, cfg, again } = this.battle;
    // What was fought until the fault still counts: the server waits for its end.
    if (broken && live && !outcome && !asking) {
      cfg.finish([...evs, { k: 'end', t: st.tick }], st, su).catch((reason) => console.warn('[kk]', reason));
    }
    cfg.done(again);
  }
}

export const openKkBattle = (host: RoomHost, cfg: CourtBattleCfg): Room => new BattleRoom(new CourtBattle(host, cfg));

/** The court's model for its designer; `closed` runs however it ends. */
export const openKkEdit = (host: RoomHost, state: CourtState, closed: (broken: boolean) => void): CourtEditView =>
  new CourtEditView(host, state, closed);
