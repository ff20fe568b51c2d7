import { esc } from '../../core/esc';
import { said, spoken, type Words, words } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { clockText } from '../../core/timefmt';
import type { Odds } from '../../game/online/odds';
import { raidKey } from '../../game/online/war';
import { call } from '../../net/api';
import type { WarMarch, WarRally } from '../../net/records/war';
import type { RaidEstimate } from '../../net/records/world';
import { readSetting, writeSetting } from '../../settings/store';
import { costWords, movesPrice, oddsWords, outlookWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';

/** What a raid on its way, or a rally, will probably bring a lord: with each ally who joins, his part is another. */

/** Its lord calls his heroes, allies come to stand by him: what was asked so long ago is asked anew; sooner where nobody could tell. */
const FRESH_MS = MINUTE_MS;
const AGAIN_MS = 30_000;

export interface KnownOutlook {
  /** What stands until a newer answer is there; null when nobody could tell. */
  readonly est?: RaidEstimate | null | undefined;
  /** When it was asked for, who had joined by then and with which tactic, and whether they had set out. */
  readonly at: number;
  readonly squads: string;
  readonly state: WarMarch['state'];
}

/** By raid or rally the chance, and the cost, that a lord knows of: he may close the page meanwhile, and each way to another city loads it anew. */
const storeOf = ({ war }: GameUi): string => `vd_rallyodds_${war?.me ?? 0}`;

function readBefore(ui: GameUi): Readonly<Record<string, number | undefined>> {
  try {
    return JSON.parse(readSetting(storeOf(ui)) ?? '{}') as Record<string, number>;
  } catch {
    return {};
  }
}

/** Of those that are over nothing stays. */
function noteRead(ui: GameUi, key: string, read: number): void {
  const there = (ui.war?.marches ?? []).map((march) => `${raidKey(march)} `);
  const known = Object.entries({ ...readBefore(ui), [key]: read });
  const kept = known.filter(([name]) => there.some((march) => name.startsWith(march)));
  writeSetting(storeOf(ui), JSON.stringify(Object.fromEntries(kept)));
}

const ask = (to: number, part: string, which: { rally: number } | { trip: number }) =>
  call('fetchRaidEstimate', { to, part, ...which, ids: [], w: 0 });

/** What he reads of it, and that his moves cost more as long as he can call a rally off. */
function tellingOf({ home, war }: GameUi, foe: string, est: RaidEstimate, rally?: WarRally): Words {
  const outlook = outlookWords(est, foe);
  const moves = war && rally?.state === 'gather' ? movesPrice(home, war, rally, est) : null;
  return moves?.dear ? words`${outlook} · ${said('plan.dearMoves', { n: moves.price })}` : outlook;
}

/** As it stands now; nothing when a shield keeps them out, or when nobody can tell. */
export async function rallyOdds(ui: GameUi, rally: WarRally): Promise<Words> {
  const { id, to, part = '' } = rally;
  const est = await ask(to, part, { rally: id });
  return est.err !== undefined || est.no ? '' : tellingOf(ui, rally.toName, est, rally);
}

/** What he can still do about a battle that others will probably win. */
function wayOut(rally: WarRally | undefined, me: number): Words {
  if (!rally) return said('ally.rally.mayChoose');
  const { by, state, end } = rally;
  if (state === 'gather') return said(by === me ? 'ally.rally.mayOff' : 'ally.rally.mayLeave', { at: clockText(end) });
  return said(by === me ? 'ally.rally.mayChoose' : 'ally.rally.mayNot');
}

/** More defend the city than he has reckoned with: `what` that means, under the name `k`. */
function warn(ui: GameUi, march: WarMarch, rally: WarRally | undefined, k: string, what: Words, gold: number): void {
  const until = rally ? (rally.arrive ?? rally.end) : march.arrive;
  const text = words`${what} ${wayOut(rally, ui.war?.me ?? 0)}`;
  // On a visit the map knows nothing of his own parties.
  const go = ui.watching === null && { go: { label: said('view.main.show'), act: 'mapCity', v: String(march.to) } };
  // Among all that has gathered while he was away it stands by the loot that is at stake.
  ui.tell({ k, rank: 'word', bad: true, text, until, weight: Math.max(1, gold), ...go });
}

/** The same heroes as before have less of a chance. */
function tellWorse(ui: GameUi, march: WarMarch, rally: WarRally | undefined, was: Odds, est: RaidEstimate): void {
  const { win, helped, since = 0, gold } = est;
  const [old, word] = [was, win].map((odds) => said(`war.riv.win.${odds}`)) as [Words, Words];
  const fell = said(helped ? 'ally.rally.worseHelp' : 'ally.rally.worse', { foe: march.toName, old, word });
  warn(ui, march, rally, `odds ${raidKey(march)} ${since}`, fell, gold);
}

/**
 * He hears what allies beside the goal of his rally cost him, though the chance may keep its word, and again when there are more of them
 * than he has read of; `told`: that has just been said.
 */
function noteHelp(ui: GameUi, march: WarMarch, rally: WarRally, est: RaidEstimate, told: boolean): void {
  const name = `${raidKey(march)} help`;
  const known = readBefore(ui)[name];
  const cost = est.helped ? costWords(est) : null;
  const n = cost ? (est.helped ?? 0) : 0;
  if (known !== undefined && n <= known) return;
  noteRead(ui, name, n);
  if (known === undefined || told || !cost) return;
  warn(
    ui,
    march,
    rally,
    `help ${raidKey(march)} ${n}`,
    said('ally.rally.helped', { n, foe: march.toName, cost }),
    est.gold,
  );
}

/** What a raid of his, or the rally that he is in, will probably bring: one answer for flags, cards and lists. */
export function outlookOf(ui: GameUi, march: WarMarch, common?: WarRally): KnownOutlook['est'] {
  const { id, to, rally, state } = march;
  const part = common?.part ?? march.part;
  if (!part) return undefined;
  const { outlooks } = ui;
  const key = raidKey(march);
  // With another tactic it is another battle.
  const squads = [common?.squads ?? [], march.atac ?? []].flat().join();
  const known = outlooks.get(key);
  const at = Date.now();
  const same = known?.squads === squads && known.state === state;
  if (known && same && at - known.at < (known.est ? FRESH_MS : AGAIN_MS)) return known.est;
  outlooks.set(key, { est: known?.est, at, squads, state });
  void ask(to, part, rally === undefined ? { trip: id } : { rally }).then((answer) => {
    // Others have joined since: that has been asked for, too.
    const last = outlooks.get(key);
    if (last?.squads !== squads) return;
    const est = answer.err === undefined ? answer : (last.est ?? null);
    outlooks.set(key, { est, at, squads, state });
    // At a shield nobody fights.
    if (answer.err !== undefined || answer.no) return;
    // What a scout has told of tactics changes the chance, too, and no defense has grown by it.
    const name = `${key} ${squads}${answer.tac ?? ''}`;
    const was = readBefore(ui)[name] as Odds | undefined;
    if (was !== answer.win) noteRead(ui, name, answer.win);
    const fell = was !== undefined && answer.win < was;
    if (fell) tellWorse(ui, march, common, was, answer);
    if (common) noteHelp(ui, march, common, answer, fell);
  });
  return known?.est;
}

/** For its flag; `brief`: over a window only the chance, and what makes it worse. */
export function flagOdds(ui: GameUi, march: WarMarch, common?: WarRally, brief = false): string {
  const est = outlookOf(ui, march, common);
  if (!est || est.no) return '';
  return esc(spoken(brief ? oddsWords(est, march.toName) : tellingOf(ui, march.toName, est, common)));
}

/** Looks after his raids and the rallies that he is in, wherever he is: no flag may hang there. */
export function watchRallies(ui: GameUi): void {
  const { me, marches = [], rallies = [] } = ui.war ?? {};
  const now = ui.serverNow();
  for (const march of marches) {
    const { from, kind, state, rally, shield } = march;
    if (from !== me || kind === 'help' || (state !== 'out' && state !== 'gather')) continue;
    const common = rallies.find(({ id }) => id === rally);
    if (shield || common?.shield || (rally !== undefined && !common)) continue;
    const end = common ? (common.arrive ?? common.end) : march.arrive;
    if (now < end) outlookOf(ui, march, common);
  }
}
