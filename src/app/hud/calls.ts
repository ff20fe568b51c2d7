import { HUNT_SLOT_MS, HUNT_TRIP } from '../../core/calendar';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { keepWarWindow } from '../../core/tables/keep';
import { durationText, fmtClock } from '../../core/timefmt';
import type { Situation } from '../../game/news/situations';
import { isRead, OWN_BATTLE_MS } from '../../game/news/turns';
import { signUpOpen } from '../../game/online/entry';
import { FIELD_LEAST, FIELD_SIDE, SIGN_UP_ENDS_MS } from '../../game/online/pvp';
import type { FieldEntry } from '../../net/records/pvp';
import { atKeepWar } from '../../windows/dialogs/eventmodes';
import type { Note } from '../../windows/kit/flag';
import { hillName } from '../../windows/kit/labels';
import { missing } from '../../windows/pvp/fit';
import {
  alliesOut,
  asKnown,
  comers,
  couldAdd,
  declaredText,
  isFew,
  oddsText,
  wantsHeroes,
  wantsMore,
} from '../../windows/pvp/odds';
import type { GameUi } from '../gameui';

/**
 * Calls a lord to events that begin at a fixed hour: battles for hills, the Boar Hunt, the war for the Sky Keeps, the Black Raid Night.
 * Nobody is called to where he is already.
 */

/** The call appears this long before the event. */
const AHEAD_MS = 5 * MINUTE_MS;
/** From a minute before the event until three minutes into it the call stays on screen, also over windows and rooms. */
const SOON_MS = MINUTE_MS;
const CALL_MS = 3 * MINUTE_MS;

interface Call {
  readonly k: string;
  readonly kind: Situation['kind'];
  readonly from: number;
  readonly begun: boolean;
  /** Whoever has read the call needn't have it before him any longer: it goes on for long, or he has done his part. */
  readonly long?: true;
  readonly text: string;
  /** Only when it begins, or how long he can still choose, for whoever has read the rest. */
  readonly brief?: string;
  /** Whom or what a battle is for that only waits for its hour. */
  readonly battle?: string;
  /** The button that leads to the event, or to what can be read of it. */
  readonly way?: readonly [label: string, act: string, v?: string | number];
}

/** What he has to do with a battle for a hill, and can still do about it. */
function partIn({ home, war, watching, account }: GameUi, entry: FieldEntry, now: number) {
  const { at, kind, state, my, mine, signed } = entry;
  const begun = state === 'live';
  const marches = war?.marches ?? [];
  // On a visit the city on the page isn't his: what the server knows of his heroes has to do.
  const abroad = watching !== null;
  const realm = abroad ? undefined : home.realm;
  const grown = abroad || realm !== undefined;
  const open = signUpOpen(at, now);
  const late = begun ? 0 : realm ? missing(realm, entry, marches, now).length : (entry.come?.mine ?? 0);
  const field = asKnown(entry, late);
  /** Others can still take their places. */
  const unfit = open ? late : 0;
  // Heroes of allies are missed: they can still send others, if somebody tells them.
  const missed = alliesOut(field) > 0 && (isFew(field) || comers(field, late) < FIELD_LEAST);
  const adds = missed || (realm !== undefined && couldAdd(field, realm, marches, now));
  const more = grown && open && adds;
  // Who is attacked and has given nobody fights with his best, if they can and there is room: when it is too late to choose, he hears
  // of that.
  const comes = entry.come?.lords?.some(([name]) => name === account) ?? true;
  const drafted = !begun && mine === 'b' && !my.length && comes && grown && !open;
  // He has done his part, but can still ask others.
  const asks = grown && open && wantsMore(field);
  const gives = !my.length || unfit > 0 || more;
  const signs = !begun && open && (gives || asks);
  // Others have taken all places, and he has none among them.
  const full = !my.length && !more && signed >= FIELD_SIDE;
  // Without heroes of his own there it concerns him all the same if his alliance has declared it, or may lose a hill by it.
  const own = my.length > 0 || drafted;
  const concerns = grown && (kind === 'hill' || (kind === 'war' && mine === 'a'));
  const called = signs ? grown && !full : begun || own || concerns;
  return { begun, abroad, late, field, unfit, gives, signs, own, called, from: signs ? at - SIGN_UP_ENDS_MS : at };
}

type Part = ReturnType<typeof partIn>;

/** All that he reads of it, and `when` alone for whoever has read the rest; `none`: too few come, and there is no battle. */
function fieldWords(entry: FieldEntry, { begun, late, field, unfit, signs, own, from }: Part, now: number) {
  const { hill, kind, my, mine, a, b } = entry;
  const foe = mine === 'a' ? b : a;
  const names = { hill: hillName(hill), tag: foe?.tag ?? '', time: fmtClock(Math.max(0, from - now) / 1000) };
  const forHill = hill >= 0 && kind !== 'war';
  const battle = forHill ? names.hill : foe ? `[${foe.tag}]` : t('pvp.f.weekly');
  const left = unfit ? t('pvp.note.unfit', { what: battle, n: unfit, of: my.length, ...names }) : '';
  const coming = mine === 'a' ? comers(field, late) : my.length - late;
  const few = !begun && kind !== 'week' && (mine === 'a' || signs || own) && coming < FIELD_LEAST;
  // Who had declared it and doesn't come has no battle; of whoever is attacked the best are called up.
  const none = few && !signs && mine === 'a';
  const best = signs ? 'pvp.note.elseBest' : 'pvp.note.best';
  const otherwise = few && !none ? ` · ${t(mine === 'a' ? 'pvp.note.elseNone' : best)}` : '';
  const what = begun ? 'toast' : signs ? 'note.sign' : 'note';
  const fewer = late ? ` · ${t('pvp.note.fewer', { n: late, of: my.length })}` : '';
  const hillCall = mine === 'b' ? 'hillOnUs' : begun && foe ? 'holder' : 'hill';
  const about = forHill ? hillCall : foe ? 'war' : 'field';
  const odds = begun ? (my.length ? '' : t('pvp.note.noneOfYours')) : none ? '' : oddsText(field, signs, 'note');
  const points = entry.feud?.them;
  const price = t(`pvp.note.cost.${forHill ? 'hill' : points ? 'feud' : 'war'}`, { n: points ?? 0 });
  const cost = mine === 'b' && !begun && !signs ? ` · ${price}` : '';
  const when = t(`pvp.${what}.${about}`, names);
  const text = none ? t('pvp.note.none', { what: battle, n: FIELD_LEAST }) : when + fewer;
  const yet = signs && !my.length && !otherwise ? ` · ${t('pvp.note.noneYet')}` : '';
  return { text: (left || text) + (otherwise || yet) + (odds && ` · ${odds}`) + cost, when, battle, none };
}

/** A battle for a hill; it lasts for a minute or two. Who can still name heroes for it is called before that is over. */
function fieldCall(ui: GameUi, entry: FieldEntry, now: number): Call | null {
  const part = partIn(ui, entry, now);
  const { begun, abroad, gives, signs, own, from } = part;
  // One that no server has begun by then is no battle to wait for.
  const due = from - now < AHEAD_MS && now - from < CALL_MS;
  if (!part.called || (!begun && (!due || ui.windows.pvp?.tab === 'field'))) return null;
  const { id } = entry;
  const { text, when, battle, none } = fieldWords(entry, part, now);
  // The way home hangs above the flag on a visit: there it only leads to what he can still do about the battle.
  const deed = t(gives ? 'pvp.f.sign' : 'pvp.f.open');
  const label = abroad ? `🏰 ${deed}` : t('ui.common.go');
  // While he can only ask others for theirs he has done his part.
  const kind = (begun && own) || (signs && !gives) ? 'fight' : signs || own ? 'battle' : 'others';
  return {
    k: `field ${id}.${from}`,
    kind,
    from,
    begun,
    text,
    ...(!begun && !signs && { battle, ...(!none && { brief: when }) }),
    ...(signs && (gives ? { brief: when } : { long: true })),
    ...(begun && { way: [t('pvp.watch'), 'fieldFight', id] }),
    ...(!begun && !none && (signs || !abroad) && { way: [label, 'pvp', signs && gives ? `field:${id}` : 'field'] }),
  };
}

/** The Boar Hunt of his alliance: half an hour in which all members strike one boar. */
function huntCall({ windows }: GameUi, now: number): Call | null {
  const { open, next = 0 } = windows.social?.hunt() ?? {};
  const begun = open !== undefined;
  if (!begun && (next <= now || next - now >= AHEAD_MS)) return null;
  const from = begun ? open.end - HUNT_SLOT_MS : next;
  // A squad that sets out by then is there in time.
  const until = begun ? open.end - 1000 * HUNT_TRIP.most : next;
  if (until <= now) return null;
  const text = t(`hunt.note.${begun ? 'on' : 'soon'}`, { left: durationText(until - now) });
  return { k: `hunt ${from}`, kind: 'event', from, begun, long: true, text, way: [t('ui.common.go'), 'ally', 'hunt'] };
}

/** The war for the Sky Keeps, from its muster to its end, for a lord who can fight there. */
function keepCall(ui: GameUi, now: number): Call | null {
  const { muster, from, to } = keepWarWindow(now);
  if (now < muster || !ui.windows.social?.allyTag() || !atKeepWar(ui) || ui.windows.pvp?.tab === 'keep') return null;
  const begun = now >= from;
  const text = t(`keep.note.${begun ? 'war' : 'muster'}`, { left: durationText((begun ? to : from) - now) });
  const way = [t('ui.common.go'), 'evKeep'] as const;
  return { k: `keep ${from}`, kind: 'event', from, begun, long: true, text: `🏰 ${text}`, way };
}

/** The Black Raid Night is about to come for his New Realm. Of its waves he reads elsewhere. */
function nightCall({ home }: GameUi, now: number): Call | null {
  const next = home.realm?.pvp?.night ?? 0;
  if (next <= now || next - now >= AHEAD_MS) return null;
  const text = t('rnight.note', { left: durationText(next - now) });
  const way = [t('ui.common.go'), 'ally', 'war'] as const;
  return { k: `night ${next}`, kind: 'event', from: next, begun: false, long: true, text, way };
}

function callNote(ui: GameUi, call: Call, now: number): Note {
  const { kind, from, begun, long, text, brief, way, battle } = call;
  const near = now >= from - SOON_MS && now < from + CALL_MS;
  const k = `${call.k} ${begun ? 'on' : near ? 'soon' : 'ahead'}`;
  const read = isRead(ui.turns, k);
  // Over another battle that he watches it is said once.
  const watches = Boolean(ui.windows.pvp?.news);
  const [label, act, v = ''] = way ?? [];
  const buttons = act ? `<button class="btn sm gold" data-act="${act}" data-v="${v}">${label}</button>` : '';
  const note = { k, kind, look: 'war-ally', text: esc(brief && !near && read ? brief : text), buttons };
  // The report of his absence begins with it.
  if (battle !== undefined && !near && ui.modalOpen && ui.pxModal?.k === 'offline') return { ...note, spot: 'bell' };
  const stays = near && !((long || watches) && read) && { spot: 'line' as const };
  // Over the city he sees the time run down to a battle, or in which he can still choose who fights, where nothing else has to be said.
  const hang = !begun && (kind === 'battle' || kind === 'others') && { hang: AHEAD_MS, ends: from };
  // A battle of a minute or two is over before whatever would take the place of its button.
  const fought = stays && begun && !long && !watches;
  const soon = kind === 'battle' && battle !== undefined && brief !== undefined && from - now < OWN_BATTLE_MS;
  return { ...note, ...hang, ...stays, ...(fought ? { when: 'now' } : soon && { when: 'soon' }) };
}

/** Several battles wait for their hour: whoever reads of a later one is told of the next one first. */
function inOrder(fields: readonly Call[], now: number): Call[] {
  const [next] = fields.filter(({ battle }) => battle).sort((one, other) => one.from - other.from);
  return fields.map((call) => {
    if (!next?.battle || call === next || !call.battle) return call;
    const first = t('pvp.note.first', { what: next.battle, time: fmtClock(Math.max(0, next.from - now) / 1000) });
    return { ...call, text: `${first} · ${call.text}` };
  });
}

/** Until he has given heroes to a declared battle, or to that of the week on its day, it stands in the list behind the bell. */
function waitingCall({ windows, home, watching }: GameUi, field: FieldEntry, now: number): Note[] {
  // On a visit there is no bell.
  if (watching !== null || !home.realm || !wantsHeroes(field, now)) return [];
  const { id } = field;
  const text = declaredText(field, now);
  const buttons = `<button class="btn sm gold" data-act="pvp" data-v="field:${id}">${t('pvp.f.sign')}</button>`;
  const about = windows.pvp?.about(field);
  const words = { look: 'war-ally', text: esc(about ? `${text} · ${about}` : text), buttons };
  return [{ k: `gives ${id}`, kind: 'calm', spot: 'bell', ...words }];
}

/** The shortest event first: it would be over before a longer one. */
export function callNotes(ui: GameUi): Note[] {
  const now = ui.serverNow();
  const battles = ui.windows.pvp?.fields() ?? [];
  const called = battles.map((field) => fieldCall(ui, field, now));
  const waiting = battles.flatMap((field, i) => (called[i] ? [] : waitingCall(ui, field, now)));
  const fields = called.filter((call) => call !== null);
  // To hunt, to hold a keep or to keep his heroes at home he has to be there.
  const modes = ui.watching === null ? [huntCall(ui, now), keepCall(ui, now), nightCall(ui, now)] : [];
  const calls = [...inOrder(fields, now), ...modes.filter((call) => call !== null)];
  return [...calls.map((call) => callNote(ui, call, now)), ...waiting];
}
