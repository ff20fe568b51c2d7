import { said, spoken, type Words, words } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { clockText } from '../../core/timefmt';
import type { Odds } from '../../game/online/odds';
import { raidKey } from '../../game/online/war';
import { call } from '../../net/api';
import type { WarMarch, WarRally } from '../../net/records/war';
import { readSetting, writeSetting } from '../../settings/store';
import { outlookWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';

/** What a raid on its way, or a rally, will probably bring a lord: with each ally who joins, his part is another. */

/** Its lord calls his heroes, allies come to stand by him: what was asked so long ago is asked anew; sooner where nobody could tell. */
const FRESH_MS = MINUTE_MS;
const AGAIN_MS = 30_000;

export interface KnownOutlook {
  readonly odds: string;
  /** When it was asked for, and whether they had set out by then. */
  readonly at: number;
  readonly state: WarMarch['state'];
  /** The chance that he knows of. */
  readonly read?: Odds | undefined;
}

/** By rally the chance that a lord knows of: he may close the page until it sets out, and each way to another city loads it anew. */
const storeOf = ({ war }: GameUi): string => `vd_rallyodds_${war?.me ?? 0}`;

function readBefore(ui: GameUi): Readonly<Record<string, Odds | undefined>> {
  try {
    return JSON.parse(readSetting(storeOf(ui)) ?? '{}') as Record<string, Odds>;
  } catch {
    return {};
  }
}

/** Of rallies that are over nothing stays. */
function noteRead(ui: GameUi, key: string, read: Odds): void {
  const there = (ui.war?.rallies ?? []).map(({ id }) => `${raidKey({ id, rally: id })} `);
  const known = Object.entries({ ...readBefore(ui), [key]: read });
  const kept = known.filter(([name]) => there.some((rally) => name.startsWith(rally)));
  writeSetting(storeOf(ui), JSON.stringify(Object.fromEntries(kept)));
}

const ask = (to: number, part: string, which: { rally: number } | { trip: number }) =>
  call('fetchRaidEstimate', { to, part, ...which, ids: [], w: 0 });

/** As it stands now; nothing when a shield keeps them out, or when nobody can tell. */
export async function rallyOdds({ id, to, part = '' }: WarRally): Promise<Words> {
  const est = await ask(to, part, { rally: id });
  return est.err !== undefined || est.no ? '' : outlookWords(est);
}

/** What he can still do about a rally that others will probably beat off. */
function wayOut({ by, state, end }: WarRally, me: number): Words {
  if (state === 'gather') return said(by === me ? 'ally.rally.mayOff' : 'ally.rally.mayLeave', { at: clockText(end) });
  return said(by === me ? 'ally.rally.mayChoose' : 'ally.rally.mayNot');
}

/** The same heroes as before have less of a chance: more defend the city. */
function tellWorse(ui: GameUi, rally: WarRally, was: Odds, now: Odds): void {
  const { id, to, toName: foe, heroes = 0, end, arrive = end } = rally;
  const [old, word] = [was, now].map((odds) => said(`war.riv.win.${odds}`)) as [Words, Words];
  const text = words`${said('ally.rally.worse', { foe, old, word })} ${wayOut(rally, ui.war?.me ?? 0)}`;
  // On a visit the map knows nothing of his own parties.
  const go = ui.watching === null && { go: { label: said('view.main.show'), act: 'mapCity', v: String(to) } };
  ui.tell({ k: `rally ${id} of ${heroes} odds ${now}`, rank: 'word', bad: true, text, until: arrive, ...go });
}

/** For its flag: what he has read stands until a newer answer is there. */
export function flagOdds(ui: GameUi, march: WarMarch, common?: WarRally): string {
  const { id, to, rally, state } = march;
  const part = common?.part ?? march.part;
  if (!part) return '';
  const { outlooks } = ui;
  const key = `${raidKey(march)} ${common?.squads ?? ''}`;
  const known = outlooks.get(key);
  const { odds = '' } = known ?? {};
  const at = Date.now();
  if (known && state === known.state && at - known.at < (odds ? FRESH_MS : AGAIN_MS)) return odds;
  outlooks.set(key, { ...known, odds, at, state });
  void ask(to, part, rally === undefined ? { trip: id } : { rally }).then((est) => {
    if (est.err !== undefined) return;
    const { no, win, nearly = win } = est;
    const before = readBefore(ui)[key];
    const was = known?.read ?? before ?? win;
    // What is only just worse may be as it was a minute later, and at a shield nobody fights.
    const read = no || (win < was && nearly >= was) ? was : win;
    outlooks.set(key, { odds: no ? '' : spoken(outlookWords(est)), at, state, read });
    if (!common) return;
    if (before !== read) noteRead(ui, key, read);
    if (read < was) tellWorse(ui, common, was, read);
  });
  return odds;
}

/** Looks after the rallies that he is in, wherever he is: no flag may hang there. */
export function watchRallies(ui: GameUi): void {
  const { me, marches = [], rallies = [] } = ui.war ?? {};
  const now = ui.serverNow();
  for (const rally of rallies) {
    const party = marches.find((march) => march.rally === rally.id && march.from === me && march.state !== 'back');
    if (party && !rally.shield && now < (rally.arrive ?? rally.end)) flagOdds(ui, party, rally);
  }
}
