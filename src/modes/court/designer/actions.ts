/*
 * Carries out what the buttons of the designer ask for. A press enters through act, which may
 * first ask for a second press, then looks the action up among the squad changes and after that
 * among all others. Orders to the game go through host.exec, where a string coming back is a
 * refusal and done shows it. Changes to the layout stay in the plan's draft until they are saved,
 * and searches and bonds wait for the server and report when it answers. The designer itself holds
 * the shared state: tab, plan, found rival, price due and armed button.
 */
import { capital, t } from '../../../core/i18n';
import { COURT_PRIORITIES, COURT_TOWER_ORDER, ENGINE_KINDS, isTower } from '../../../core/tables/courtgrid';
import type { City } from '../../../core/types/city';
import type { Court, CourtLayout, CourtTeam } from '../../../core/types/court';
import { squadEngines, workshopSlots } from '../../../game/court/court';
import { chosenTeam, courtTeam, teamCapacity } from '../../../game/court/courtarmy';
import { COURT_PLAN_MODES } from '../../../game/court/courtgen';
import { costly } from '../../../windows/action';
import { cxDescState } from '../../../windows/kit/kit';
import { dearerPrice, refusalText } from '../../../windows/kit/refusals';
import type { CourtDesigner } from './designer';
import { dropGuardPosts, isWallKind, layOut, removeItem, swapGuardPosts } from './edit';
import { type CourtPlan, EDIT_TOOLS, layoutCopy } from './plan';
import { fullTrial, startTrial, stopTrial } from './trial';

/** What the buttons of the designer do. */

export const DESIGNER_TABS = [
  { id: 'stone', icon: '🪨' },
  { id: 'edit', icon: '🧱' },
  { id: 'towers', icon: '🗼' },
  { id: 'guards', icon: '🛡️' },
  { id: 'team', icon: '👥' },
  { id: 'trial', icon: '🎯' },
  { id: 'attack', icon: '⚔️' },
  { id: 'rank', icon: '🏆' },
] as const;
/**
 * Derived from the list above, so a new entry there widens the type by itself.
 */
export type DesignerTab = (typeof DESIGNER_TABS)[number]['id'];

/** Tabs that show what the server knows, and ms for which that is fresh. */
const TOLD: readonly DesignerTab[] = ['attack', 'rank', 'stone'];
/**
 * An answer asked for 29,999 ms ago still counts as fresh, one of 30,000 ms doesn't.
 */
const FRESH_MS = 30_000;

const courtNetErrText = (code: string) => refusalText('court', code);

/**
 * Asks the server for news if the tab shows any and the last request is old enough; force skips
 * both conditions.
 */
export function refreshInfo(designer: CourtDesigner, force = false): void {
  const { host, infoAt, tab } = designer;
  const now = performance.now();
  if (!force && (!TOLD.includes(tab) || now - infoAt < FRESH_MS)) return;
  // Set before the answer is there, so that further presses meanwhile don't send the same request
  // again.
  designer.infoAt = now;
  void host.net.info().then((told) => {
    // A dearer search was named by an answer; what the server tells since then holds.
    if (told && told.search !== designer.info?.search) designer.due = 0;
    // Has to follow the comparison above, which needs the search price of the previous info.
    if (told) designer.info = told;
    // Whoever had no answer asks again with the next tab.
    else designer.infoAt = Number.NEGATIVE_INFINITY;
    designer.render();
  });
}

/**
 * Looks for a rival and shows him on the attack tab. The answer may come much later, so the tab is
 * noted before the wait and compared after it.
 */
async function findFoe(designer: CourtDesigner, wish: { next?: 1; foe?: number }): Promise<void> {
  // One search at a time: a second press while the first is under way does nothing.
  if (designer.busy) return;
  designer.busy = true;
  designer.render();
  const { tab } = designer;
  const answer = await designer.host.net.find(wish);
  designer.busy = false;
  // The press wasn't meant: the price that he was told still holds.
  if (answer.err === 'told') return designer.render();
  // An error may carry a new price for the search; any other outcome clears the one named before.
  designer.due = dearerPrice(answer.err ?? '');
  // That find has run out, and its price with it.
  if (designer.due) designer.found = null;
  if (answer.err !== undefined) return designer.say(courtNetErrText(answer.err), 'err');
  designer.found = answer;
  // Whoever has turned to his own court meanwhile finds the rival when he comes back.
  if (designer.tab !== tab) return designer.render();
  stopTrial(designer);
  // The tab comes before fitView, since scouted yields the rival only on the attack tab and the
  // view would otherwise be fitted to the player's own court.
  designer.tab = 'attack';
  designer.fitView();
  designer.render();
  designer.draw();
}

async function changeBond(designer: CourtDesigner, how: 'bond' | 'unbond', to: number): Promise<void> {
  // Written this way round it also turns away NaN, which to <= 0 would let through.
  if (!(to > 0)) return;
  const answer = await designer.host.net.bond(how, to);
  if (answer.err !== undefined) return designer.say(courtNetErrText(answer.err), 'err');
  // Only the bond is replaced, in a new object; without any info yet there is nothing to update.
  if (designer.info) designer.info = { ...designer.info, bond: answer.bond };
  designer.say(t(how === 'bond' ? 'kk.bond.okOn' : 'kk.bond.okOff'));
}

/** Shows a refusal; true when there was none. */
function done(designer: CourtDesigner, outcome: unknown, text = ''): boolean {
  if (typeof outcome === 'string') designer.say(outcome, 'err');
  else if (text) designer.say(text);
  return typeof outcome !== 'string';
}

// Guards

/** Places of those who have left the city for good, the last one first. */
function leftGuards(designer: CourtDesigner, ids: readonly number[]): number[] {
  // Without a city nobody counts as being here.
  const isHere = (id: number): boolean =>
    designer.city?.heroes.some((hero) => hero.id === id && hero.state !== 'gone') ?? false;
  // With ids 7, 8, 9, 10 and heroes 8 and 10 gone this gives 3, 1. Dropping place 3 first leaves
  // place 1 where it was; the other way round the second number would point at the wrong guard.
  return ids.flatMap((id, i) => (isHere(id) ? [] : i)).reverse();
}

/** Changes who guards. Posts follow first, and without them the guards stay as they are. */
function changeGuards(designer: CourtDesigner, ids: number[], repost: (layout: CourtLayout) => void): void {
  const { plan, host } = designer;
  if (!plan.court) return;
  // These places count in the new list, not in the one the court still has.
  const left = leftGuards(designer, ids);
  const guards = ids.filter((_, i) => !left.includes(i));
  const follow = (layout: CourtLayout): void => {
    // Comes first, because it brings the posts to the numbering of ids. From guards 5, 6, 7 with 7
    // gone, dropping the first gives ids 6, 7 and left 1: place 0 is taken out, and only then does
    // place 1 mean hero 7.
    repost(layout);
    for (const i of left) dropGuardPosts(layout, i);
  };
  // A copy, so that a refused order leaves the court's own layout untouched.
  const saved = layoutCopy(plan.court.L);
  follow(saved);
  if (!done(designer, host.exec('kkSet', { layout: saved }))) return;
  if (!done(designer, host.exec('kkGuards', { guards }))) return;
  // The draft and each undo step name guards by place as well. Without this, going back a step
  // would bring posts numbered for the old list.
  for (const layout of [plan.draft, ...plan.undo]) if (layout) follow(layout);
  // Keeps the chosen guard within the new list; when nobody is left it becomes 0 and not -1.
  plan.gsel = Math.max(0, Math.min(plan.gsel, guards.length - 1));
}

function addGuard(designer: CourtDesigner, id: number): void {
  const guards = [...(designer.plan.court?.g ?? []), id];
  // A guard added at the end moves no other place, so the posts need care only if somebody has
  // left.
  if (leftGuards(designer, guards).length > 0) changeGuards(designer, guards, () => {});
  else done(designer, designer.host.exec('kkGuards', { guards }));
}

function dropGuard(designer: CourtDesigner, i: number): void {
  const guards = designer.plan.court?.g ?? [];
  // Also stops a number that is no place in the list, such as NaN.
  if (guards[i] === undefined) return;
  const left = guards.filter((_, other) => other !== i);
  changeGuards(designer, left, (layout) => dropGuardPosts(layout, i));
}

function raiseGuard(designer: CourtDesigner, i: number): void {
  const guards = [...(designer.plan.court?.g ?? [])];
  const [before, guard] = [guards[i - 1], guards[i]];
  // The first guard has nobody before him, and a place past the end has no guard.
  if (before === undefined || guard === undefined) return;
  // With guards 5, 6, 7 and i = 2 this writes 7, 6 over places 1 and 2, which gives 5, 7, 6. The
  // posts swap the same two places.
  guards.splice(i - 1, 2, guard, before);
  changeGuards(designer, guards, (layout) => swapGuardPosts(layout, i - 1, i));
}

// Squad

/** The squad as chosen, or as the city would choose it now. */
function teamNow(city: City, court: Court, now: number): CourtTeam {
  // When nobody has been chosen, the first change starts from the heroes whom the city would send
  // now, and not from an empty squad.
  const h = chosenTeam(city);
  return {
    h: h.length > 0 ? h : courtTeam(city, now).map((soldier) => soldier.h.id),
    w: [...(court.tm?.w ?? [])],
    e: squadEngines(court, now),
  };
}

/**
 * Changes the team in place. A returned text is a refusal, and then nothing is sent.
 */
type TeamChange = (team: CourtTeam, value: string, court: Court) => string | undefined;

/**
 * The keys are the action names of the buttons; act looks here before it looks in ACTIONS.
 */
const TEAM_CHANGES = {
  tadd({ h }, value) {
    // Measured against the largest squad there can be, not against what one particular castle
    // sends. A full squad refuses before the check for duplicates.
    if (h.length >= teamCapacity(Number.POSITIVE_INFINITY)) return capital(t('kk.tm.noRoom'));
    if (!h.includes(Number(value))) h.push(Number(value));
    return undefined;
  },
  tdel(team, value) {
    const others = (id: number): boolean => id !== Number(value);
    team.h = team.h.filter(others);
    // Whoever leaves the squad leaves this list too, so that it doesn't name a hero outside h.
    team.w = team.w.filter(others);
    return undefined;
  },
  tmup({ h }, value) {
    const at = h.indexOf(Number(value));
    // The inner splice runs first and takes him out, then the outer one puts him back one place
    // earlier: 5, 6, 7 with 7 pressed becomes 5, 6 and then 5, 7, 6. The first hero, and an id
    // that isn't there, stay as they are.
    if (at > 0) h.splice(at - 1, 0, ...h.splice(at, 1));
    return undefined;
  },
  tmech(team, value) {
    const id = Number(value);
    team.w = team.w.includes(id) ? team.w.filter((other) => other !== id) : [...team.w, id];
    return undefined;
  },
  teng(team, value, court) {
    const slots = workshopSlots(court.ws ?? 0);
    const on = team.e.includes(value);
    // Only adding needs a free slot. An engine that is already on can be taken off even when the
    // slots are full.
    if (!on && team.e.length >= slots) return t('kk.tm.engFull', { n: slots });
    // Engines belong to a squad, and the city would choose one again.
    if (!team.h.length) return t('kk.ui.noTeam');
    // Built anew from the table, so engines keep the table's order whatever the order of the
    // presses.
    team.e = ENGINE_KINDS.filter((kind) => (kind === value ? !on : team.e.includes(kind)));
    return undefined;
  },
} as const satisfies Readonly<Record<string, TeamChange>>;

/**
 * Applies one change to the squad as it stands now and sends the whole result as one order.
 */
function editTeam(designer: CourtDesigner, change: TeamChange, value: string): void {
  const { plan, host } = designer;
  const { court } = plan;
  const city = plan.city();
  if (!city || !court) return;
  const team = teamNow(city, court, host.now());
  const refused = change(team, value, court);
  if (refused) {
    designer.say(refused, 'err');
    return;
  }
  // An empty squad goes out as null, the same order that tauto gives.
  done(designer, host.exec('kkTm', { team: team.h.length > 0 ? team : null }));
}

// Layout

function choosePriority(plan: CourtPlan, value: string): void {
  const { court, layout, sel } = plan;
  const pri = COURT_PRIORITIES.find((one) => one === value);
  if (!court || !pri || !isTower(layout?.items[sel]?.k ?? '')) return;
  // The change goes into the layout that snap hands out, so the item is looked up there again and
  // not taken from the one read above.
  const item = plan.snap(court).items[sel];
  if (item) item.pri = pri;
}

function save(designer: CourtDesigner): void {
  const { plan, host } = designer;
  // The draft goes only once the order was accepted; after a refusal it is still there to be
  // corrected.
  if (plan.draft && done(designer, host.exec('kkSet', { layout: plan.draft }), t('kk.ui.saved'))) plan.drop();
}

function savePlan(designer: CourtDesigner, slot: number): void {
  // The order names only a slot, so the draft wouldn't be part of what is stored.
  if (designer.plan.draft) {
    designer.say(t('kk.ui.saveFirst'), 'err');
    return;
  }
  done(designer, designer.host.exec('kkPlan', { slot, save: true }), t('kk.ui.planSaved', { n: slot + 1 }));
}

function loadPlan(designer: CourtDesigner, slot: number): void {
  const outcome = designer.host.exec('kkPlan', { slot, save: false });
  // A refused load keeps the draft.
  if (done(designer, outcome, t('kk.ui.planLoaded', { n: slot + 1 }))) designer.plan.drop();
}

type Act = (designer: CourtDesigner, value: string) => void;

/**
 * One entry for each action of a button, with the button's value as text. An entry needn't render
 * or draw, as act does both afterwards; those that wait for the server see to it themselves.
 */
const ACTIONS: Readonly<Record<string, Act>> = {
  close: (d) => d.leave(),
  cxDesc() {
    cxDescState.on = !cxDescState.on;
  },
  tab(d, value) {
    const tab = DESIGNER_TABS.find(({ id }) => id === value);
    if (!tab) return;
    if (tab.id !== 'trial') stopTrial(d);
    // Read before the tab changes, because scouted depends on it. If the board turns from one
    // court to another, the view has to be fitted anew.
    const before = d.scouted;
    d.tab = tab.id;
    d.letGo();
    if (d.scouted !== before) d.fitView();
    refreshInfo(d);
  },

  // Stone
  open: (d) => {
    if (done(d, d.host.exec('kkOpen'), t('kk.log.open'))) d.fitView();
  },
  up: (d) => {
    if (!done(d, d.host.exec('kkUp'))) return;
    d.plan.relevel();
    // Read after the order went through, so that the message names the level reached.
    d.say(t('kk.log.up', { n: d.plan.court?.lv ?? 1 }));
  },
  draw(d, value) {
    const gold = d.host.exec('kkDraw', { half: value === 'half' });
    // A number is the gold that was drawn, a string is a refusal, which done shows instead of the
    // text.
    done(d, gold, typeof gold === 'number' ? t('kk.log.draw', { gold }) : '');
  },
  rate: (d, value) => void done(d, d.host.exec('kkRate', { percent: Number(value) })),
  bond: (d, value) => void changeBond(d, 'bond', Number(value)),
  unbond: (d, value) => void changeBond(d, 'unbond', Number(value)),
  look: (d, value) => void done(d, d.host.exec('kkLook', { look: Number(value) })),
  lookBuy: (d, value) => d.host.net.buyLook(Number(value)),

  // Towers and workshop
  tup: (d, value) => {
    const kind = COURT_TOWER_ORDER.find((one) => one === value);
    if (kind && done(d, d.host.exec('kkTUp', { kind }))) d.plan.relevel();
  },
  wsup: (d) => {
    if (!done(d, d.host.exec('kkWs'))) return;
    const n = d.plan.court?.ws ?? 1;
    d.say(n === 1 ? t('kk.log.wsOpen') : t('kk.log.wsUp', { n }));
  },

  // Layout
  tool(d, value) {
    const tool = EDIT_TOOLS.find(({ id }) => id === value);
    if (!tool) return;
    d.plan.tool = tool.id;
    d.letGo();
    // Only the move tool works on a selected item, so the others clear the selection.
    if (tool.id !== 'move') d.plan.sel = -1;
  },
  pick(d, value) {
    Object.assign(d.plan, { pick: d.kindOf(value), tool: 'place', sel: -1 });
  },
  wallk({ plan }, value) {
    if (isWallKind(value)) Object.assign(plan, { wallK: value, tool: 'wall', sel: -1 });
  },
  away({ plan }, value) {
    const { court, layout } = plan;
    const item = layout?.items[Number(value)];
    // Here the item is known to exist and not to be the hq, so a press that removes nothing never
    // reaches snap.
    if (court && item && item.k !== 'hq') removeItem(plan, plan.snap(court), Number(value));
  },
  rings(d) {
    d.rings = !d.rings;
  },
  amb({ plan }) {
    plan.amb = !plan.amb;
  },
  gsel(d, value) {
    // A value that is no number selects the first guard.
    Object.assign(d.plan, { gsel: Number(value) || 0, tool: 'guard', sel: -1 });
    d.tab = 'edit';
  },
  tpri: ({ plan }, value) => choosePriority(plan, value),
  undo: ({ plan }) => plan.back(),
  revert: ({ plan }) => plan.drop(),
  older: ({ plan }) => plan.takeOlder(),
  save,
  preset(d, value) {
    layOut(d.plan, value);
    d.fitView();
  },
  auto(d) {
    layOut(d.plan, '');
    d.fitView();
  },
  psave: (d, value) => savePlan(d, Number(value)),
  pload: (d, value) => loadPlan(d, Number(value)),

  // Guards and squad
  gadd: (d, value) => addGuard(d, Number(value)),
  gdel: (d, value) => dropGuard(d, Number(value)),
  gup: (d, value) => raiseGuard(d, Number(value)),
  tauto: (d) => void done(d, d.host.exec('kkTm', { team: null })),

  // Sieges
  find: (d, value) => void findFoe(d, value === 'next' ? { next: 1 } : {}),
  rev: (d, value) => void findFoe(d, { foe: Number(value) }),
  kgo: costly((d) => {
    const { found, host } = d;
    if (!found) return;
    // Checked before the rival is let go, so that he stays on the page if there is no view to
    // attack in.
    if (!host.views.attack) return d.say(courtNetErrText('bad'), 'err');
    d.found = null;
    d.close();
    host.views.attack(found);
  }),
  // He has paid for this rival, and may have to pay for the next.
  kcancel: costly((d) => {
    d.found = null;
    d.fitView();
    // Asked for by force and only after the server has answered the cancelling, since news from
    // before it would count as fresh.
    void d.host.net.cancel().then(() => refreshInfo(d, true));
  }),
  watch(d, value) {
    const run = d.info?.runs.find(({ id }) => id === Number(value));
    if (!run) return;
    if (!d.host.views.replay) return d.say(courtNetErrText('bad'), 'err');
    d.close();
    d.host.views.replay(run.id, `${run.attName} → ${run.defName}`);
  },
  reload: (d) => refreshInfo(d, true),

  // Trials
  mode(d, value) {
    // An unknown mode leaves the present one.
    d.planMode = COURT_PLAN_MODES.find((mode) => mode === value) ?? d.planMode;
  },
  trial: startTrial,
  trial3d: fullTrial,
  tstop: stopTrial,
  tspd({ trial }, value) {
    // Zero or no number means normal speed, so the trial doesn't stand still.
    if (trial) trial.speed = Number(value) || 1;
  },
};

/** Why he is asked first: a stored plan, or the court as it stands, would be lost. */
function question({ plan }: CourtDesigner, action: string, value: string) {
  if (action === 'pload') return t('kk.ui.planSwap');
  // With a draft there is no question, as savePlan refuses then anyway.
  const taken = action === 'psave' && !plan.draft && plan.court?.P[Number(value)];
  return taken ? t('kk.ui.planOver', { n: Number(value) + 1 }) : '';
}

/**
 * Runs one press. For pload with value 1, the first press stores pload:1 in armed and shows the
 * question; the second finds it there, asks nothing and loads. Any other press in between replaces
 * armed, so the question comes again.
 */
export function act(designer: CourtDesigner, action: string, value: string): void {
  designer.hush();
  const pressed = `${action}:${value}`;
  const asks = designer.armed === pressed ? '' : question(designer, action, value);
  designer.armed = asks && pressed;
  if (asks) designer.say(asks, 'err');
  else if (Object.hasOwn(TEAM_CHANGES, action)) {
    // Looked up as an own key, so that an inherited name such as toString starts nothing.
    editTeam(designer, TEAM_CHANGES[action as keyof typeof TEAM_CHANGES], value);
  } else if (Object.hasOwn(ACTIONS, action)) ACTIONS[action]?.(designer, value);
  designer.render();
  designer.draw();
}
