import { esc } from '../../core/esc';
import { housingCap } from '../../core/formulas/cityrules';
import { fmtNum, fmtPct } from '../../core/i18n';
import { improvementSlots } from '../../core/map/hexres';
import { hallLevel } from '../../core/state/city';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { bountyStep, SCOUTS, upgradeBlock, zoneUnlockBlock } from '../../game/town/build';
import { bedsComing } from '../../windows/advice/goalplan';
import {
  bossFight,
  bountyPlaced,
  buildStep,
  control,
  firstZoneBoss,
  heroToTap,
  isSelected,
  NOWHERE,
  noteStep,
  reachedGoal,
  savesForGoal,
} from './steptools';
import type { StepContext, StepView, TutorialStep } from './types';

/** What the advisor teaches, in the order of importance: the first step that fits the moment is shown. */

const GOOD_TAX = 10;
const HIGH_TAX = 0.25;
const UNHAPPY = 40;

// Goals by their place in the chain
const MARKET = 3;
const HEROES6 = 4;
const FOREST = 6;
const HALL2 = 7;

const HERO_PANEL = control('#side.show.hw', '#selbar.show .hcard', '#left.show .hdet');
/** How high they are, and not the slider: whoever pressed into a ring around that would raise them. */
const TAX = control('#left #taxv');
const TAX_TAB = control('#left [data-act="mtab"][data-v="main"]');
const MANAGE = control('.hb[data-act="tab"][data-v="manage"]');
const CLOSE = control('#left.show [data-act="leftClose"]');
const MAP = control('.hb[data-act="navMenu"]', '#hxmore.show [data-act="navMenu"]', '.hb[data-act="hxMore"]');
const WORLD = control('.hb[data-act="world"]');
const UPGRADE = control('#selbar [data-act="upgrade"]', '#side [data-act="upgrade"]');
const PEOPLE = control('.hchip[data-act="tab"][data-v="heroes"]');

/** The goal card has the word: the advisor explains what it asks for, and never asks for something else. */
const fits = ({ doing }: StepContext, ...about: string[]): boolean =>
  doing === undefined || about.some((what) => doing.startsWith(what));

/** Leads to a goal, as the card does: only one of them does so. */
const inPlaceOfCard = (step: TutorialStep): TutorialStep => ({
  ...step,
  when: (ctx) => ctx.doing === undefined && step.when(ctx),
});

// The numbered course

/** Where the golden button of the goal's card leads. */
const LEADS = ['advShow', 'finishNow', 'focusMon', 'focusZone', 'focusPlot', 'upgrade'];
const isLed = ({ acts }: StepContext): boolean => LEADS.some((act) => acts.has(act));

/** To an empty plot that he has picked the camera flies by itself: that isn't looking around. */
const looks = ({ emptySel }: StepContext): boolean => !emptySel;

const lookAround: TutorialStep = {
  id: 'cam',
  kind: 'core',
  first: true,
  when: ({ placed }) => placed,
  done: (ctx) => looks(ctx) && ctx.since.pan >= 5,
  view: ({ touch }) => ({
    phase: '',
    text: touch ? 'tut.s.cam.touch' : 'tut.s.cam.mouse',
    anchor: NOWHERE,
    gesture: 'drag',
  }),
};

const zoom: TutorialStep = {
  id: 'zoom',
  kind: 'core',
  first: true,
  when: ({ placed }) => placed,
  done: (ctx) => looks(ctx) && (ctx.since.zoom >= 6 || ctx.since.rot >= 0.25),
  view: ({ touch }) => ({
    phase: '',
    text: touch ? 'tut.s.zoom.touch' : 'tut.s.zoom.mouse',
    anchor: NOWHERE,
    gesture: touch ? 'pinch' : 'wheel',
  }),
};

const meetGoal: TutorialStep = {
  ...noteStep(
    'goal',
    'core',
    (ctx) => reachedGoal(ctx, 1, 'b0') || savesForGoal(ctx),
    () => ({ text: 'tut.s.goal', anchor: control('#quest'), dim: true, mark: 'goal' }),
  ),
  first: true,
  // Who has pressed its button knows what it is for.
  done: isLed,
};

const looksAtHero = (ctx: StepContext): boolean =>
  isSelected(ctx, 'hero') || (ctx.left === 'heroes' && ctx.acts.has('heroPick'));

const meetHero: TutorialStep = {
  id: 'hero',
  kind: 'core',
  when: (ctx) =>
    ctx.placed && (reachedGoal(ctx, 1, 'b0') || savesForGoal(ctx)) && (heroToTap(ctx.s) || isSelected(ctx, 'hero')),
  // He has closed what he was told about.
  done: (ctx) => ctx.seen('hero') && !looksAtHero(ctx),
  view: (ctx) =>
    looksAtHero(ctx)
      ? { phase: 'info', text: 'tut.s.hero.info', anchor: HERO_PANEL, ok: true, learnt: true }
      : { phase: 'tap', text: 'tut.s.hero.tap', anchor: { k: 'hero' }, gesture: 'tap' },
};

/** The card has nothing for him to do in the city but to look on. */
const IDLE = ['watch', 'look', 'mood'];

/** City seconds for which the lesson about taxes waits for a lord who leaves the last building of the course unbuilt. */
const TAX_WAITS = 600;

/** To a lord with gold the card always offers something: only the last building of the course is worth waiting for. */
const hearsOfTax = (ctx: StepContext): boolean =>
  ctx.left === 'manage' || fits(ctx, ...IDLE) || ctx.s.tutorial !== MARKET || ctx.s.time > TAX_WAITS;

const setTax: TutorialStep = {
  id: 'tax',
  kind: 'core',
  when: (ctx) => ctx.placed && reachedGoal(ctx, MARKET, 'b2') && hearsOfTax(ctx),
  // He has been there.
  done: ({ was, taxes }) => was === 'rate' && !taxes,
  view: ({ left, taxes }) => {
    if (taxes)
      return { phase: 'rate', text: 'tut.s.tax.rate', params: { def: fmtPct(GOOD_TAX) }, anchor: TAX, ok: true };
    // The window opens where he has left it.
    if (left === 'manage') return { phase: 'tab', text: 'tut.s.tax.tab', anchor: TAX_TAB };
    return { phase: 'open', text: 'tut.s.tax.open', anchor: MANAGE, mark: 'manage' };
  },
};

const COURSE: readonly TutorialStep[] = [
  lookAround,
  zoom,
  buildStep('b0', 0, 'core', true),
  meetGoal,
  meetHero,
  buildStep('b1', 1, 'core', true, 'b0'),
  {
    ...noteStep(
      'money',
      'core',
      (ctx) => reachedGoal(ctx, 2, 'b1') || savesForGoal(ctx),
      () => ({ text: 'tut.s.money', anchor: control('#ui .hgold'), dim: true }),
    ),
    done: isLed,
  },
  buildStep('b2', 2, 'core', true, 'b1'),
  setTax,
];

export const LAST_LESSON = 'grad';

const farewell: TutorialStep = {
  id: LAST_LESSON,
  kind: 'core',
  when: ({ placed, left, seen }) => placed && (left === '' || left === 'manage') && COURSE.every(({ id }) => seen(id)),
  done: () => false,
  // It speaks of the whole city, not of the window in which the last step has ended.
  view: ({ left }) =>
    left
      ? { phase: 'close', text: 'tut.s.grad.close', anchor: CLOSE }
      : { phase: '', text: 'tut.s.grad', anchor: NOWHERE, ok: true },
};

// Hints for later moments

/** The city is founded on the world map before anything else. */
const place: TutorialStep = {
  id: 'place',
  kind: 'now',
  when: ({ placing, placed }) => placing && !placed,
  done: ({ placed }) => placed,
  view: ({ placeCand }) =>
    placeCand
      ? {
          phase: 'here',
          text: 'tut.s.place.here',
          anchor: control('#world .wplace [data-w="here"]:enabled'),
          world: true,
        }
      : { phase: 'rand', text: 'tut.s.place.rand', anchor: control('#world [data-w="random"]:enabled'), world: true },
};

const askAdvisor: TutorialStep = {
  id: 'adv',
  kind: 'tip',
  when: ({ placed, s, adv }) => placed && s.tutorial >= 3 && adv,
  done: ({ advice, acts }) => advice || acts.has('advice'),
  view: () => ({ phase: '', text: 'tut.s.adv', anchor: control('.hchip.adv[data-act="advice"]'), mark: 'adv' }),
};

const bounty: TutorialStep = {
  id: 'bounty',
  kind: 'tip',
  about: 'boss',
  when: (ctx) => {
    const { s } = ctx;
    const zone = s.zones[0];
    if (!ctx.placed || s.tutorial < 3 || !zone || !cityZones(s)[1]) return false;
    if (zone.bounty > 0 || bountyPlaced(ctx)) return true;
    // He stands there long before anybody dares: his lord meets him in the first quiet moment, at the latest when his goal waits
    // for the boss, whatever the card has him do meanwhile. And he ends what he has begun.
    const due = ctx.begun || (!bossFight(s) && (s.tutorial === FOREST || fits(ctx, 'boss:0', ...IDLE)));
    return due && firstZoneBoss(s) !== undefined && s.treasury >= bountyStep(s, 0);
  },
  // Who has beaten some knows what a boss is.
  done: ({ s }) => (s.zones[0]?.bossKills ?? 0) > 1,
  view: (ctx) => {
    const { s } = ctx;
    const [first, second] = cityZones(s);
    const boss = firstZoneBoss(s);
    if (!boss || (s.zones[0]?.bounty ?? 0) > 0) {
      // Once the boss has been beaten, the way to the next zone is no reason any more.
      const reason = boss ? 'tut.s.bounty.soon' : 'tut.s.bounty.info';
      const text = s.zones[0]?.bossKills ? 'ui.zp.bountyHint' : reason;
      return { phase: 'info', text, params: { forest: second?.name ?? '' }, anchor: NOWHERE, ok: true };
    }
    if (isSelected(ctx, 'monster', boss.id) || isSelected(ctx, 'zone', 0)) {
      const params = { n: fmtNum(bountyStep(s, 0)) };
      const anchor = control('#side [data-act="bounty"]');
      return { phase: 'put', text: 'tut.s.bounty.put', params, anchor, mark: 'bounty' };
    }
    const params = { boss: first?.bossName ?? '' };
    return { phase: 'sel', text: 'tut.s.bounty.sel', params, anchor: { k: 'mon', id: boss.id } };
  },
};

/** He falls within a minute of the first blow: his lord is called to see it. */
const seeBossFall: TutorialStep = {
  id: 'fight',
  kind: 'now',
  about: 'boss',
  when: ({ placed, s, begun, calm }) => placed && (begun || calm) && bossFight(s),
  done: ({ s, watches }) => watches === true || (s.zones[0]?.bossKills ?? 0) > 0,
  view: ({ s }) => {
    const params = { boss: cityZones(s)[0]?.bossName ?? '' };
    const boss = firstZoneBoss(s);
    return boss && { phase: '', text: 'tut.s.fight', params, anchor: { k: 'mon', id: boss.id }, looksOn: true };
  },
};

/** The locked second zone is selected: what it still takes. */
function exploreView(s: City): StepView {
  const [first, second] = cityZones(s);
  const cost = second?.unlockCost ?? 0;
  if (zoneUnlockBlock(s, 1) !== undefined) {
    const params = { boss: first?.bossName ?? '', heroes: SCOUTS, lv: second?.minL ?? 0 };
    const text = s.zones[0]?.bossKills ? 'tut.s.map.lv' : 'tut.s.map.req';
    return { phase: 'req', text, params, anchor: NOWHERE, ok: true };
  }
  if (s.treasury < cost) {
    return { phase: 'gold', text: 'tut.s.map.gold', params: { cost: fmtNum(cost) }, anchor: NOWHERE, ok: true };
  }
  return { phase: 'go', text: 'tut.s.map.go', anchor: control('#side [data-act="unlock"]') };
}

const explore: TutorialStep = {
  id: 'map',
  kind: 'tip',
  when: (ctx) => {
    const { placed, s } = ctx;
    if (ctx.doing !== undefined && !isSelected(ctx, 'zone', 1)) return false;
    return placed && s.tutorial === FOREST && s.zones[1]?.unlocked === false && cityZones(s)[1] !== undefined;
  },
  done: ({ s }) => s.zones[1]?.unlocked === true,
  view: (ctx) => {
    if (isSelected(ctx, 'zone', 1)) return exploreView(ctx.s);
    if (!ctx.nav) return { phase: 'nav', text: 'tut.s.map.nav', anchor: MAP, mark: 'map' };
    const params = { forest: cityZones(ctx.s)[1]?.name ?? '' };
    const anchor = control('#nav.show [data-act="focusZone"][data-v="1"]');
    return { phase: 'zone', text: 'tut.s.map.zone', params, anchor };
  },
};

const upgrade: TutorialStep = {
  id: 'upg',
  kind: 'tip',
  when: ({ placed, s }) => placed && s.tutorial === HALL2 && upgradeBlock(s, 0) === undefined,
  done: ({ s }) => s.plots[0]?.build !== undefined || hallLevel(s) >= 2,
  view: (ctx) =>
    isSelected(ctx, 'plot', 0)
      ? { phase: 'btn', text: 'tut.s.upg.btn', anchor: UPGRADE }
      : { phase: 'sel', text: 'tut.s.upg.sel', anchor: { k: 'bld', type: 'townhall' } },
};

function unhappy({ s }: StepContext): boolean {
  if (s.tutorial < 3 || !s.heroes.length) return false;
  const mood = s.heroes.reduce((sum, { happiness }) => sum + happiness, 0) / s.heroes.length;
  return s.taxRate > HIGH_TAX || mood < UNHAPPY;
}

const fallen = ({ heroes }: City) => heroes.find(({ state }) => state === 'dead');

/** Of the first raid he hears before it comes, and is led there; whoever has missed it is told what that was. */
const raid: TutorialStep = {
  id: 'raid',
  kind: 'now',
  when: ({ placed, s, firstRaid, left, emptySel, begun, calm, fought }) =>
    placed && (firstRaid ? !left && !emptySel : (fought || (begun && calm)) && !s.raid.active),
  done: ({ firstRaid, atRaid }) => firstRaid === true && atRaid === true,
  view: ({ s, firstRaid }) => {
    if (!firstRaid) return { phase: '', text: 'tut.s.raid', anchor: NOWHERE, ok: true };
    const phase = s.raid.active ? 'on' : 'soon';
    return { phase, text: `tut.s.raid.${phase}`, anchor: { k: 'raid' }, looksOn: true };
  },
};

const TIPS: readonly TutorialStep[] = [
  inPlaceOfCard(askAdvisor),
  bounty,
  ...Array.from({ length: 11 }, (_, i) => inPlaceOfCard(buildStep(`b${i + 3}`, i + 3, 'tip'))),
  noteStep(
    'wait6',
    'tip',
    ({ s }) => s.tutorial === HEROES6,
    () => ({ text: 'tut.s.wait6', anchor: PEOPLE }),
  ),
  noteStep(
    'full',
    'tip',
    (ctx) => {
      const full = ctx.s.heroes.length >= housingCap(ctx.s) && !bedsComing(ctx.s);
      return full && ctx.s.tutorial >= 1 && fits(ctx, 'build:house', 'raise:');
    },
    () => ({ text: 'tut.s.full', anchor: PEOPLE }),
  ),
  explore,
  inPlaceOfCard(upgrade),
  noteStep(
    'tes',
    'tip',
    (ctx) => {
      const { mp, s } = ctx;
      return mp && s.terr !== undefined && !s.tes?.length && improvementSlots(hallLevel(s)) > 0 && fits(ctx, 'land');
    },
    () => ({ text: 'tut.s.tes', anchor: WORLD }),
  ),
  noteStep(
    'sad',
    'tip',
    (ctx) => unhappy(ctx) && fits(ctx, 'mood'),
    () => ({ text: 'tut.s.sad', anchor: MANAGE }),
  ),
  noteStep(
    'death',
    'tip',
    ({ s }) => fallen(s) !== undefined,
    ({ s }) => {
      const hero = fallen(s);
      return {
        text: 'tut.s.death',
        params: { name: esc(hero?.name ?? '') },
        anchor: hero ? { k: 'hero', id: hero.id } : NOWHERE,
      };
    },
  ),
];

export const TUTORIAL_STEPS: readonly TutorialStep[] = [place, raid, seeBossFall, ...COURSE, farewell, ...TIPS];
