import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { listed, said, spoken, type Words } from '../../core/said';
import { MINUTE_MS, MINUTE_S } from '../../core/spans';
import { playedText } from '../../core/timefmt';
import type { Odds } from '../../game/online/odds';
import { TACTIC_EDGE } from '../../game/online/war';

/** What a lord reads in one look before he sends heroes out. It stands beside the button, which takes its colour. */

export interface Plan {
  /** Heroes who go. */
  readonly n: number;
  /** How it will probably end; nothing where nobody fights, and before anybody knows: `wait` says why. */
  readonly odds?: Odds | undefined;
  readonly wait?: string;
  /** What is left of the chance should the lord there call his heroes to the wall. */
  readonly called?: Odds | undefined;
  /** That allies stand by that lord. */
  readonly helped?: string | undefined;
  /** Whose tactic is known to prevail. */
  readonly tac?: 'us' | 'them' | undefined;
  /** Heroes of allies who are counted, too. */
  readonly mates?: number | undefined;
  /** How many of them will probably fall. */
  readonly fall?: number;
  /** At least and at most so many, where that isn't the same. */
  readonly falls?: readonly [few: number, most: number] | undefined;
  /** They fight to the death: `fall` is what a victory costs, a defeat costs them all. */
  readonly mortal?: boolean;
  /** What becomes of those who fall, where nobody dies: it is read in one breath with their number. */
  readonly spared?: string;
  /** Damage to a foe who outlives a fight. */
  readonly deals?: number;
  /** Where they set out from, for a lord of two cities: 1 is the New Realm. */
  readonly from?: 0 | 1 | undefined;
  /** Ms until they are there, and until they are home. */
  readonly there?: number | undefined;
  readonly home?: number | undefined;
  /** What it costs, and what it can bring. */
  readonly cost?: string;
  readonly gain?: string;
  /** More about the way, for a mouse. */
  readonly tip?: string;
  /** What else he should know, such as a shield that falls. */
  readonly notes?: readonly string[];
  /** Why it can't be done; it takes the place of all the rest. */
  readonly no?: string | undefined;
}

/** Nobody plans by the second. */
export const minutes = (ms: number) => playedText(MINUTE_S * Math.ceil(ms / MINUTE_MS));

export const ODDS_TONES = ['bad', 'warn', 'good'] as const;
const BUTTONS = ['red', 'gold', 'green'] as const;
export type PlanColour = (typeof BUTTONS)[number];

/** The colour of the button that carries the plan out. */
export const planColour = ({ odds = 1 }: Pick<Plan, 'odds'>): PlanColour => BUTTONS[odds];

/** The same party reads the same chance wherever it stands: in the plan, and once it has been sent. */
export function chanceWords(odds: Odds, { called, mates, tac }: Pick<Plan, 'called' | 'mates' | 'tac'>): Words {
  const chance = said(mates ? 'ally.rally.odds' : 'plan.chance', { word: said(`war.riv.win.${odds}`) });
  const why = [
    ...(called === undefined ? [] : [said(`plan.mayCall.${called}`)]),
    ...(tac ? [said(`plan.tac.${tac}`, { n: percent(TACTIC_EDGE) })] : []),
  ];
  return why.length ? listed([chance, ...why], ' · ') : chance;
}

/** How many will fall, as long as somebody may. */
export const fallText = ({ fall = 0, falls }: Pick<Plan, 'fall' | 'falls'>): string =>
  falls ? falls.join('–') : fall ? String(fall) : '';

function meaning({ odds, mortal, deals, n, ...plan }: Plan) {
  const fall = fallText(plan);
  const count = { fall, n };
  if (deals !== undefined) return t(fall ? 'plan.fall' : 'plan.none', count);
  const [some, nobody] = mortal ? ['death', 'spare'] : ['end', 'safe'];
  return t(`plan.${fall ? some : nobody}.${odds}`, count);
}

/** The chance in a word, and what it means. */
function endHtml(plan: Plan): string {
  const { odds, wait, deals, helped, spared } = plan;
  if (odds === undefined) return wait ? `<span class="muted">${wait}</span>` : '';
  const word =
    deals === undefined
      ? spoken(chanceWords(odds, plan))
      : t(odds === 2 ? 'plan.fells' : 'plan.blow', { dmg: fmtNum(deals) });
  return `<b class="${ODDS_TONES[odds]}">${word}${helped ? ` · ${helped}` : ''}</b><span>${meaning(plan)}</span>${spared ? `<small>${spared}</small>` : ''}`;
}

/** From this share of a party on its lord is asked whether he means it. */
const NEARLY_ALL = 0.8;

/** What he is told then: they will probably lose, and hardly anybody comes home. */
export const hopeless = (plan: Plan) =>
  plan.odds === 0 && (plan.mortal || (plan.fall ?? 0) >= NEARLY_ALL * plan.n) ? meaning(plan) : '';

export function planHtml(plan: Plan): string {
  const { n, odds, deals, from, there, home, cost, gain, tip, notes = [], no } = plan;
  if (no) return `<div class="plan bad">${no}</div>`;
  const way = [
    t('plan.go', { n }),
    from === undefined ? '' : t(`plan.from.${from}`),
    there === undefined ? '' : t('plan.there', { time: minutes(there) }),
    home === undefined ? '' : t('plan.home', { time: minutes(home) }),
  ];
  // A blow against a boss is paid for, whoever falls.
  const gains = odds === 0 && deals === undefined ? 'plan.ifWon' : 'plan.gain';
  const gold = [cost && t('plan.cost', { what: cost }), gain && t(gains, { what: gain })].filter(Boolean);
  const lines = [
    endHtml(plan),
    `<small${tip ? ` title="${esc(tip)}"` : ''}>${way.filter(Boolean).join(' · ')}</small>`,
    gold.length ? `<small>💰 ${gold.join(' · ')}</small>` : '',
    ...notes.map((note) => `<small>${note}</small>`),
  ];
  return `<div class="plan${odds === undefined ? '' : ` ${ODDS_TONES[odds]}`}">${lines.join('')}</div>`;
}

/** The plan and the buttons below it; both stay in sight while the form scrolls. */
export const planFoot = (plan: Plan, buttons: string): string =>
  `<div class="pfoot">${planHtml(plan)}<div class="acts">${buttons}</div></div>`;
