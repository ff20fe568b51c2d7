/*
 * Turns the action strings of the HUD's buttons into changes of a `CourtBattle`. `act` splits the
 * string, picks the table of actions for the phase, runs the entry and redraws. Actions of the
 * plan change the battle's fields at once, while orders in a fight are pushed onto `battle.queue`.
 * `stepBack` serves Escape and Back, and in a fight it goes through `act` as well.
 */
import { SIEGE_AIMS, SIEGE_GROUPS } from '../../core/tables/courtgrid';
import { costly } from '../../windows/action';
import type { CourtBattle } from './battle';
import { go, watch } from './fight';
import { clearPlan, rebuildPlan, takeAdvice, takeCard } from './plan';
import { askResult } from './result';
import { flagHint, selectUnit } from './taps';

/** What the buttons of the HUD do, by their names. */

const groupOf = (value: string): number => Math.min(SIEGE_GROUPS - 1, Math.max(0, Number(value) || 0));

/** From looking around to the plan, or straight into a recording. */
function deploy(battle: CourtBattle): void {
  if (battle.phase !== 'scout') return;
  if (!battle.live) {
    watch(battle);
    return;
  }
  battle.enterPhase('plan');
  battle.host.quiet(true);
  battle.scene?.eye.planView();
  battle.scene?.showStrip(true);
}

/** Everybody who still fights turns back. */
function retreat(battle: CourtBattle): void {
  const { st } = battle;
  // Nothing is queued unless at least one hero is afield and not yet on his way back; units from
  // `nHero` on don't count.
  if (!st.u.some(({ i, back }) => i < st.nHero && !back && battle.afield(i))) return;
  battle.queue.push({ k: 'retreat' });
  battle.sfx('click');
}

type Act = (battle: CourtBattle, value: string) => void;

type Acts = Readonly<Record<string, Act>>;

const PLAN: Acts = {
  unit(battle, value) {
    const card = Number(value);
    // A second press on the chosen card puts it down again: -1 means none.
    takeCard(battle, battle.sel === card ? -1 : card);
    battle.sfx('click', 0.05);
  },
  ai(battle) {
    takeAdvice(battle);
    battle.sel = -1;
    rebuildPlan(battle);
    battle.sfx('click');
  },
  clear(battle) {
    clearPlan(battle);
    takeCard(battle, 0);
    rebuildPlan(battle);
  },
  rm(battle) {
    // Takes away both the unit's place and its aim; `unaim` below leaves the place.
    battle.drops.delete(battle.sel);
    battle.aims.delete(battle.sel);
    rebuildPlan(battle);
  },
  unaim(battle) {
    battle.aims.delete(battle.sel);
    rebuildPlan(battle);
  },
  grp(battle, value) {
    // `groupOf` turns what isn't a number into 0 and keeps the rest between the first and the last
    // group.
    battle.selG = groupOf(value);
    const { su, sel } = battle;
    // With no hero chosen, `sel` finds no group here, and the press merely changes the current
    // group.
    if (su.grp[sel] === undefined) return;
    // Puts a new object with a new list in place instead of writing into the old one.
    battle.su = { ...su, grp: su.grp.map((group, hero) => (hero === sel ? battle.selG : group)) };
    rebuildPlan(battle);
  },
  pri(battle, value) {
    // The value is text from a button, so it must match one of the known aims before it is stored.
    const priority = SIEGE_AIMS.find((one) => one === value);
    if (!priority) return;
    battle.gpri[battle.selG] = priority;
    rebuildPlan(battle);
  },
  flag(battle) {
    battle.flagMode = !battle.flagMode;
    if (battle.flagMode) battle.say(flagHint());
  },
  go: costly(go),
};

const FIGHT: Acts = {
  g(battle, value) {
    battle.selG = groupOf(value);
  },
  flag: PLAN.flag ?? (() => {}),
  ult(battle, value) {
    const u = Number(value);
    if (!battle.hasUlt(u)) return;
    battle.queue.push({ k: 'ult', u });
    battle.sfx('skill');
  },
  backall: costly(retreat),
  end: costly((battle) => {
    // A trial ends right away. A siege first raises `quits` as a question, which `stay` takes back
    // and `endok` confirms.
    if (battle.cfg.trial) battle.queue.push({ k: 'end' });
    else battle.quits = true;
  }),
  stay(battle) {
    battle.quits = false;
  },
  endok(battle) {
    battle.quits = false;
    battle.queue.push({ k: 'end' });
  },
};

const WATCH: Acts = {
  unit: (battle, value) => selectUnit(battle, Number(value)),
  speed(battle) {
    const { speed, cfg } = battle;
    // Doubles from 1 to 2 to 4 and then starts again at 1; a live siege that is no trial keeps its
    // speed.
    if (cfg.trial || cfg.replay) battle.speed = speed === 4 ? 1 : speed * 2;
  },
};

const ACTS: Readonly<Record<CourtBattle['phase'], Acts>> = {
  scout: { deploy },
  plan: PLAN,
  fight: { ...FIGHT, ...WATCH },
  open: {},
  result: { retry: (battle) => void askResult(battle) },
};

/** Between the whole court and those who fight. */
function turnEye({ scene, phase }: CourtBattle): void {
  // In a fight, -1 in `follow` makes the button go to the fighters; in all other cases it leads
  // home.
  if (phase === 'fight' && scene?.eye.follow === -1) scene.eye.followFight();
  else scene?.eye.home();
}

/** Runs a button's action, `name` or `name:value`; one that doesn't belong to the moment does nothing. */
export function act(battle: CourtBattle, action: string): void {
  const [name = '', value = ''] = action.split(':');
  if (name === 'cam') turnEye(battle);
  // Somebody watching a recording gets no orders to give, just the choice of a unit and the speed.
  const acts = battle.phase === 'fight' && !battle.live ? WATCH : ACTS[battle.phase];
  // Asks for own entries, since a name such as `toString` would otherwise be found on the
  // prototype.
  if (Object.hasOwn(acts, name)) acts[name]?.(battle, value);
  battle.redraw();
}

/** Escape or Back: one step back inside the battle; false when it may close. */
export function stepBack(battle: CourtBattle): boolean {
  const { phase, live, cfg } = battle;
  // An open question or the flag mode takes up this step; the fight itself isn't touched until the
  // next one.
  if (battle.quits || battle.flagMode) {
    battle.quits = battle.flagMode = false;
    battle.redraw();
    return true;
  }
  // Nothing is lost with a trial that hasn't begun.
  if (!live || phase === 'result' || (cfg.trial && (phase === 'scout' || phase === 'plan'))) return false;
  // In a siege this raises the question, in a trial it queues the end. Either way the window stays
  // open.
  if (phase === 'fight') act(battle, 'end');
  return true;
}
