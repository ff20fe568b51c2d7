import { esc } from '../../core/esc';
import { gateBroken } from '../../core/formulas/wall';
import { capital, fmtNum, t } from '../../core/i18n';
import { MONSTERS } from '../../core/tables/monsters';
import { LAIR_BURST } from '../../core/tables/tuning';
import { LICH_BOSS } from '../../core/tables/worldboss';
import { cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import type { News } from '../../core/types/news';
import { currentWorldBoss } from '../../game/defence/worldboss';
import { openGains } from '../../game/goals/daily';
import { lairBountyStep } from '../../game/hunt/lairs';
import { slipText } from '../../game/news/desk';
import { type Reason, spotOf, stands } from '../../game/news/situations';
import { byUrgency, isRead, type Scene } from '../../game/news/turns';
import { adLeft, adPrice, goodAdvertised, goodOffer } from '../../game/town/goods';
import { sparesLair } from '../../windows/advice/land';
import type { Flag, Note } from '../../windows/kit/flag';
import { classes, textButton } from '../../windows/kit/kit';
import { cityMark, cityNamed } from '../../windows/kit/labels';
import { hordeFlag, wallFlag } from '../../windows/selection/walls';
import { musterBanner, type OddsOf } from '../../windows/war/banners';
import type { GameUi } from '../gameui';
import { callNotes } from './calls';
import { isListed } from './dangerline';
import { dangerNotes, monstersWait } from './dangers';
import { shows } from './hud';
import { assaultNote } from './raidnote';
import { flagOdds } from './rallyodds';
import { siegeHold } from './scene';
import { atItsPlace, waitingNews } from './speak';

/** The situations that the city reports from above, each with a key that stays while it stays the same. */

const LAIR_URGENT = 60;
/** A gate that falls is news, however long the walls have been in danger. */
export const brokenGate = ({ world = 0 }: City): string => `wall!${world}`;

interface NoteButton {
  v?: string;
  cls?: string;
  title?: string;
  off?: boolean;
}

const button = (act: string, label: string, { v, cls, title, off }: NoteButton = {}): string =>
  textButton('act', act, v ?? '', label, { cls: classes('sm', cls), title, dis: off });

const health = (monster: Monster | undefined): number => (monster ? Math.round((100 * monster.hp) / monster.maxHp) : 0);

const monsterOf = ({ s }: Pick<GameUi, 's'>, id: number | undefined): Monster | undefined =>
  id === undefined || id < 0 ? undefined : s.monsters.find((one) => one.id === id);

function hordeNote({ s }: GameUi): Note | null {
  const flag = hordeFlag(s);
  if (!flag || !s.horde?.on) return null;
  const gap = ((s.wall?.gap ?? 0) >> s.horde.on.sec) & 1;
  return { k: `horde${s.horde.wave}${gap ? 'g' : ''}`, kind: 'monsters', ...flag };
}

/** He comes every Friday, and is news each time. */
export const lichName = ({ worldBoss }: City): string => `${LICH_BOSS.type} ${worldBoss.lich?.week}`;

/** The altar lies before the old city: whoever is in the other one hears of it there. */
function bossNote({ s, home }: GameUi): Note | null {
  const { worldBoss } = home;
  if (!worldBoss.active) return null;
  const { type, icon } = currentWorldBoss(home);
  const state = (worldBoss.shield > 0 ? t('ui.banner.shield') : '') + (worldBoss.enraged ? t('ui.banner.enraged') : '');
  const hp = t('ui.common.hpPct', { n: health(monsterOf({ s: home }, worldBoss.id)) });
  const text = `${cityMark(s, 0)}${icon} ${MONSTERS[type]?.name ?? ''} · ${hp}${state} · ${fmtClock(worldBoss.timer)}`;
  const k = type === LICH_BOSS.type ? lichName(home) : type;
  return { k, kind: 'calm', look: 'wb', text, buttons: button('focusWB', t('ui.common.go')) };
}

function lairNote(ui: GameUi): Note | null {
  const { lair, treasury } = ui.s;
  const monster = monsterOf(ui, lair.id);
  if (!monster) return null;
  const left = Math.max(0, LAIR_BURST - lair.grow);
  const urgent = left < LAIR_URGENT;
  const bounty = lair.bounty > 0 ? ` · 💰${fmtNum(lair.bounty)}` : '';
  const zone = cityZones(ui.s)[lair.zone]?.name ?? '';
  const text = t('ui.banner.lair', { zone, n: health(monster), time: fmtClock(left) }) + bounty;
  const cost = lairBountyStep(ui.s);
  const raise = button('lairBounty', t('ui.lair.addBounty', { n: fmtNum(cost) }), {
    cls: sparesLair(ui.s) ? 'gold' : '',
    title: t('ui.banner.lairBountyTitle'),
    off: treasury < cost,
  });
  const buttons = raise + button('focusLair', t('ui.common.go'));
  const kind = urgent ? 'monsters' : 'lair';
  return { k: `lair${monster.id}${urgent ? '!' : ''}`, kind, look: 'lair', text, buttons };
}

function innNote({ s }: GameUi): Note | null {
  const n = s.world === 1 ? 0 : (s.innQ?.length ?? 0);
  if (!n) return null;
  const buttons = button('innOpen', t('inn.see'), { cls: 'gold' });
  return { k: `inn${n}`, kind: 'calm', look: 'inn', text: t('inn.banner', { n }), buttons };
}

function turtleNote(ui: GameUi): Note | null {
  const { s } = ui;
  const turtle = s.world === 1 ? undefined : monsterOf(ui, s.turtle?.id);
  if (!turtle) return null;
  const leaves = turtle.target < 0 ? t('ui.banner.turtleLeaves', { time: fmtClock(turtle.life ?? 0) }) : '';
  const running = goodAdvertised(s, 'ley');
  const cost = adPrice(s, 'ley');
  const call = button(
    'announce',
    running ? `📣 ${fmtClock(adLeft(s, 'ley'))}` : t('ui.banner.turtleAd', { n: fmtNum(cost) }),
    {
      v: 'ley',
      cls: running ? 'on' : 'gold',
      title: t('ui.banner.turtleAdTitle'),
      off: running || goodOffer(s, 'ley') < 1 || s.treasury < cost,
    },
  );
  const text = t('ui.banner.turtle', { n: health(turtle) }) + leaves;
  const buttons = call + button('focusTurtle', t('ui.common.go'));
  return { k: `turtle${turtle.id}`, kind: 'calm', look: 'turtle', text, buttons };
}

/** What opens by itself before long isn't counted yet: whoever then looks for it would find nothing. */
const WAITS_MS = 10_000;

/** What he reads there of several things: that which has brought or cost most. */
function heaviestText(news: readonly News[]): string {
  const [first] = [...news].sort((a, b) => (b.weight ?? 0) - (a.weight ?? 0));
  if (!first) return '';
  const { title, text, gains = [] } = first;
  const gold = gains.find(({ icon }) => icon === '💰');
  const parts = [esc(title ?? text), gold && `<b>${esc(gold.text)} 💰</b>`];
  const more = news.length > 1 ? t('result.rest', { n: news.length - 1 }) : '';
  return `${parts.filter(Boolean).join(' ')}<small>${[title && esc(text), more].filter(Boolean).join(' ')}</small>`;
}

/** The gold for which a report that he has read was kept: whoever left it for another page finds it here. */
function doubling({ home }: GameUi, { rank, report }: News): string {
  const [old, realm] = report && rank === 'kept' ? openGains(home, report) : [0, 0];
  return old + realm > 0 ? t('daily.ui.double', { gold: fmtNum(Math.round(old + realm)) }) : '';
}

/** What has gathered waits until the lord's hands are free: here he finds it at once. */
function waitingNote(ui: GameUi): Note | null {
  const { turns, alerts } = ui;
  const news = waitingNews(ui).map((one) => atItsPlace(ui, one));
  const [first] = news;
  const now = performance.now();
  turns.waitsFrom = first ? Math.min(now, turns.waitsFrom) : Number.POSITIVE_INFINITY;
  if (!first || (now - turns.waitsFrom < WAITS_MS && !shows(alerts))) return null;
  const report = first.window === 'away';
  // The report doesn't stay open before a raid.
  const off = report && siegeHold(ui);
  const label = t(off ? 'hud.afterRaid' : 'ui.common.go');
  const text = report ? [t('ui.offline.title'), doubling(ui, first)].filter(Boolean).join(' · ') : heaviestText(news);
  const look = report ? '' : news.some(({ loss }) => loss) ? 'raid' : 'joy';
  // Gold wouldn't stand out from gold.
  const cls = look === 'joy' ? '' : 'gold';
  return { k: 'waits', kind: 'calm', spot: 'bell', look, text, buttons: button('waiting', label, { cls, off }) };
}

/** What has cost him something and he has only heard of in passing: here he reads it. */
const lossNotes = ({ desk, s }: GameUi): Note[] =>
  desk.losses.map(({ k, w, msg }) => {
    const city = w === undefined ? '' : cityMark(s, w);
    return { k, kind: 'calm', spot: 'bell', look: 'raid', text: esc(city + msg) };
  });

export function newsFlag(ui: GameUi, news: News): Flag {
  const shown = atItsPlace(ui, news);
  const { rank, watch, go = watch } = shown;
  const buttons = go
    ? `<button class="btn sm" data-act="${esc(go.act)}" data-v="${esc(go.v ?? '')}">${esc(capital(go.label))}</button>`
    : '';
  return { look: rank === 'alarm' ? 'raid' : 'joy', text: esc(slipText(shown)), buttons };
}

/** Alarms come from monsters alone, in his other city, too: they wait there like those who attack the one on screen. */
const alarmNotes = (ui: GameUi): Note[] =>
  ui.desk.list.flatMap((news) =>
    news.rank === 'alarm' ? { k: news.k, kind: 'monsters', spot: 'bell', ...newsFlag(ui, news) } : [],
  );

function wallNote(ui: GameUi, place: Scene['place']): Note | null {
  // Where his city isn't in sight it might be the gate of another one, or of a Sky Keep.
  const flag = wallFlag(ui.s, place !== 'city' ? cityNamed(ui.home, ui.s.world ?? 0) : '');
  if (!flag) return null;
  // As long as the gates hold the flag of the fight says enough: the list names the walls.
  if (!gateBroken(ui.s)) return { k: 'wall', kind: 'monsters', spot: 'bell', ...flag };
  return { k: brokenGate(ui.s), kind: 'gate', ...flag };
}

/** Why something gives up its place just now: over his city there is room, and elsewhere one place for all. */
function reasonsNow(ui: GameUi, place: Scene['place'], dangers: readonly Note[]): Readonly<Record<Reason, boolean>> {
  const away = place !== 'city';
  const near = away && dangers.some((one) => stands(one) && one.when !== 'far');
  const far = away && !near && dangers.some(stands);
  return { blow: monstersWait(ui, place), near, raid: away && ui.siege !== null, far };
}

function placed({ dangers, turns }: GameUi, note: Note, reasons: Readonly<Record<Reason, boolean>>): Note {
  const { k, kind, when = 'far' } = note;
  const spot = spotOf(note, (reason) => reasons[reason] && (reason !== 'far' || isRead(turns, k)));
  if (spot !== 'line' || note.spot === 'line') return { ...note, spot };
  // Beside his own danger it is only named, a fight at the walls once for all its stages, until he has read it there.
  return { ...note, k: kind === 'raiders' ? 'raid' : k, spot, when, open: isListed(dangers) };
}

/**
 * All that goes on, the most pressing first: who means him harm, what calls him, then monsters, each in its turn. Whoever visits
 * another city hears of his own only who marches on it, and what calls him from there.
 */
export function cityNotes(ui: GameUi, place: Scene['place'] = 'city'): Note[] {
  const { turns, watching } = ui;
  const dangers = dangerNotes(ui, place);
  const reasons = reasonsNow(ui, place, dangers);
  const inPlace = (notes: readonly (Note | null)[]): Note[] =>
    notes.flatMap((note) => (note ? placed(ui, note, reasons) : []));
  const calls = inPlace(callNotes(ui));
  // What still calls him once he has read it begins within a minute, or is soon over: before it a raid is worth a word only when new.
  const due = calls.filter((call) => stands(call) && isRead(turns, call.k));
  const later = calls.filter((call) => !due.includes(call));
  const alarms = reasons.blow ? alarmNotes(ui) : [];
  if (watching !== null) return [...byUrgency(turns, [...due, ...dangers, ...later]), ...alarms];
  const odds: OddsOf = (march, rally, brief) => flagOdds(ui, march, rally, brief);
  const war = ui.war ? musterBanner(ui.war, ui.serverNow(), place !== 'city', odds) : [];
  const others = [hordeNote(ui), waitingNote(ui), ...war, bossNote(ui), lairNote(ui), innNote(ui), turtleNote(ui)];
  const notes = [
    ...byUrgency(turns, [...due, ...dangers, ...later, ...inPlace([assaultNote(ui, place)])]),
    ...inPlace([wallNote(ui, place), ...others]),
  ];
  return [...notes, ...[...alarms, ...lossNotes(ui)].filter(({ k }) => !notes.some((note) => note.k === k))];
}
