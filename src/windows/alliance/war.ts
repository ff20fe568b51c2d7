/*
 * Builds the war tab's HTML and a shorter list of fights for the battles view. `warHtml` needs the
 * loaded war state and puts the sections in order of urgency, while `battlesAhead` picks the
 * player's own and joinable fights from the same state. Both draw rallies through `rallyRow` and
 * marches through `marchState`, so the wording agrees. Nothing is stored here: times are measured
 * against `v.now`, and buttons only carry an action and an id.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { durationText, strikeText } from '../../core/timefmt';
import { mayEnter } from '../../game/online/entry';
import { foeName } from '../../game/online/foes';
import { NEST_LORDS } from '../../game/online/season';
import type { AllianceRecord } from '../../net/records/alliance';
import type { WarMarch, WarRally, WarState } from '../../net/records/war';
import { cxLines, muted } from '../kit/kit';
import { raidPartLabel, warErrText } from '../kit/labels';
import { alliesText, helpersOf, incomingMarches, partyName } from '../selection/siegecard';
import { alliesLeft, joinFault, joinLeft, openRallies, recallable, squadsText } from '../war/war';
import { feudHtml } from './feud';
import { rnightHtml } from './raidnight';
import { type AllianceView, btn, columns, head, LOADING, line, note, realmsIn, signBtn } from './view';

/** Where the members fight: their rallies, the raids on them, and those who stand by them. */

/** Battles list rallies, too. */
type MarchView = Pick<AllianceView, 'cards' | 'busy' | 'armed' | 'now' | 'me'>;

function rallyRow(v: MarchView, rally: WarRally, war: WarState): string {
  // `arrive` and `heroes` may be absent and then count as 0; the arrival is read only once the
  // rally has stopped gathering.
  const { id, state, by, byName, toName, part, nest, end, arrive = 0, players, heroes = 0, mine, shield } = rally;
  const gathers = state === 'gather';
  const where = part && !nest ? ` · ${raidPartLabel(part)}` : '';
  const time = gathers
    ? t('ally.rally.gather', { time: durationText(end - v.now) })
    : t('ally.rally.out', { time: durationText(arrive - v.now) });
  // Leading counts as taking part, even where `mine` isn't set.
  const inIt = mine || by === v.me;
  const fault = joinFault(rally, war, v.now);
  // An outsider looking at a gathering rally reads why he can't join or how long he still can; in
  // the other cases the text of `alliesLeft` stands here.
  const no = gathers && !inIt ? ` · ${fault ? warErrText(fault) : joinLeft(rally, v.now)}` : alliesLeft(rally, v.now);
  const names = squadsText(rally);
  // The shield is left unsaid when a fault and a closing text are both there, so that the row
  // doesn't give two reasons at once.
  const shut = shield && !(no && fault) ? ` · ${t('ally.rally.shield')}` : '';
  const last = gathers && inIt && !shield ? `, ${t('ally.rally.then')}` : '';
  const facts = `${time}${last}${shut} · ${t('ally.rally.n', { p: players, h: heroes })}${names && ` (${names})`}${nest ? ` · ${t('nest.map.desc', { n: NEST_LORDS })}` : ''}${no}`;
  const join = fault ? '' : btn(v, 'joinRally', id, t('ally.rally.join'), { cls: 'gold' });
  // Without a party to call home, a participant gets plain words in place of the button, chosen by
  // whether the rally still gathers.
  const party = recallable(rally, war);
  // When its leader goes home, so do all.
  const [leave, label] = by === v.me ? ['callOff', 'ally.rally.off'] : ['recall', 'ally.rally.recall'];
  const home = party ? btn(v, leave, party.id, t(label)) : t(gathers ? 'ally.rally.in' : 'ally.rally.gone');
  const right = inIt ? home : join;
  return line('📯', `${esc(byName)} → ${esc(toName)}${where}`, facts, right, mine ? 'on' : '');
}

function ralliesHtml(v: AllianceView, war: WarState): string {
  const { rallies = [] } = war;
  const list = rallies.length ? cxLines(rallies.map((rally) => rallyRow(v, rally, war))) : muted(t('ally.rally.none'));
  return `${head(t('ally.rallies'))}${list}${note(v, t('ally.rally.hint'))}`;
}

/** Raids on members; a rally against one of them counts once. */
export function raidsOnAllies({ allyIn = [] }: WarState): NonNullable<WarState['allyIn']> {
  // Marches with rally ids none, 4, 4, none yield three entries: the second 4 is dropped, while
  // raids without an id all stay, since they can't be told to belong together.
  const rallies = new Set<number>();
  return allyIn.filter(({ rally }) => {
    if (rally === undefined) return true;
    if (rallies.has(rally)) return false;
    rallies.add(rally);
    return true;
  });
}

/** Who raids him or his allies, and who helps. */
export function raidsHtml(v: AllianceView, war: WarState): string {
  const raids = raidsOnAllies(war);
  // Raids that land while his shield still holds are left out, and so is one landing at the very
  // moment it ends. Without a shield the limit is 0, and only the check against the present
  // counts.
  const own = incomingMarches(war).filter(({ march }) => march.arrive > v.now && march.arrive > (war.shield ?? 0));
  if (!raids.length && !own.length) return '';
  const mine = own.map(({ march, foe, lords, n }) => {
    const facts = t('ally.inc.sub', { n, time: strikeText(march.arrive - v.now) });
    // Alone in his alliance he has nobody to wait for.
    const who = (v.state.ally?.members.length ?? 0) > 1 ? ` · ${alliesText(war, march.arrive, v.now)}` : '';
    return line('⚔️', `${esc(partyName(foe, lords))} → ${t('world.card.you')}`, facts + who, '', 'bad');
  });
  const list = raids.map(({ to, toName, fromName = '?', n = 0, arrive, way = 0 }) => {
    const facts = t('ally.inc.sub', { n, time: strikeText(arrive - v.now) });
    // Help is offered only if it would be there strictly before the raid: with 10 minutes to go, a
    // way of 9 minutes shows the button and one of 10 doesn't. A missing `way` counts as no
    // distance.
    const help = v.now + way < arrive ? btn(v, 'help', to, `🤝 ${t('ally.help')}`, { cls: 'green' }) : '';
    return line('⚔️', `${esc(foeName(fromName))} → ${esc(toName)}`, facts, help, 'bad');
  });
  return head(t('ally.inc.title')) + cxLines([...mine, ...list]);
}

/**
 * A stationed march has no time to show. Any state other than `station` and `back` is read as
 * outbound and measured by its arrival.
 */
function marchState(v: MarchView, { state, arrive, back = 0 }: WarMarch) {
  if (state === 'station') return t('ally.state.station');
  return state === 'back'
    ? t('ally.state.back', { time: durationText(back - v.now) })
    : t('ally.state.out', { time: durationText(arrive - v.now) });
}

/** Whoever looks for them among his battles finds the rallies that he can join or is in, and his raids on their way. */
export function battlesAhead(v: MarchView, war: WarState): string {
  const { rallies = [], marches, me } = war;
  const open = openRallies(war, v.now);
  // A rally he leads or has joined stays listed after it can no longer be joined; those of others
  // appear only while they are open.
  const shown = rallies.filter((rally) => rally.mine || rally.by === me || open.includes(rally));
  // His march within a rally shown above is dropped, or the same fight would stand in both lists.
  // A march without a rally id matches none of them and stays.
  const raids = marches.filter(
    ({ from, state, kind, rally }) =>
      from === me && state === 'out' && kind !== 'help' && kind !== 'esc' && !shown.some(({ id }) => id === rally),
  );
  // An empty list loses its heading too, so with nothing ahead the result is an empty string.
  const under = (title: string, rows: readonly string[]): string => (rows.length ? head(title) + cxLines(rows) : '');
  const rallied = shown.map((rally) => rallyRow(v, rally, war));
  const alone = raids.map((raid) =>
    line('⚔️', `→ ${esc(raid.toName)}`, `${t('ally.helpN', { n: raid.n })} · ${marchState(v, raid)}`, '', 'on'),
  );
  return under(t('ally.rallies'), rallied) + under(t('ally.raids'), alone);
}

function helpersHtml(v: AllianceView, war: WarState): string {
  const { marches, me, help = 0 } = war;
  const helpers = marches.filter(({ kind }) => kind === 'help');
  // Serves both directions: the caller passes a name that is already escaped, and the label tells
  // whether he recalls his own troops or sends a guest's home. Both use the action `recall`.
  const row = (march: WarMarch, name: string, label: string): string => {
    const facts = `${t('ally.helpN', { n: march.n })} · ${marchState(v, march)}`;
    const home = v.cards ? signBtn(v, 'recall', march.id, '↩️', label) : btn(v, 'recall', march.id, label);
    // Troops already on their way back have nothing left to recall.
    return line('🤝', name, facts, march.state === 'back' ? '' : home);
  };
  const out = helpers
    .filter(({ from }) => from === me)
    .map((march) => row(march, `→ ${esc(march.toName)}`, t('ally.recall')));
  const here = helpersOf(war).map((march) => row(march, esc(march.fromName), t('ally.sendBack')));
  const listOf = (list: readonly string[]): string => (list.length ? cxLines(list) : muted(t('ally.helpNone')));
  return [
    head(t('ally.helpOut')) + listOf(out) + note(v, t('ally.helpHint')),
    head(t('ally.helpHere', { n: help })) + listOf(here),
  ].join('');
}

function fieldHtml(v: AllianceView, ally: AllianceRecord): string {
  const may = mayEnter('field', realmsIn(ally));
  // The button is there in both cases; too few members with a second city only take its gold away
  // and change the hint.
  const open = btn(v, 'pvp', '', t('pvp.f.open'), { cls: may ? 'gold' : '' });
  const hint = t(may ? 'pvp.f.allyHint' : 'pvp.err.nobody');
  if (v.cards) return cxLines([line('⚔️', t('pvp.f.title'), hint, open, 'on')]);
  return `${head(`⚔️ ${t('pvp.f.title')}`, open)}${muted(hint)}`;
}

export function warHtml(v: AllianceView, ally: AllianceRecord): string {
  const { war } = v;
  const { rnight } = ally;
  if (!war) return LOADING();
  // Built once and placed either first or last, depending on whether the night is on.
  const night = rnightHtml(v, ally);
  const marches = columns(v, ralliesHtml(v, war), helpersHtml(v, war));
  // What won't wait comes first.
  const urgent = Boolean(war.rallies?.length);
  // Exactly one of the two places for `marches` and for `night` is filled, so neither section can
  // appear twice. With a rally under way the marches move ahead of the feud and the field.
  return [
    rnight.on ? night : '',
    raidsHtml(v, war),
    urgent ? marches : '',
    feudHtml(v, ally),
    fieldHtml(v, ally),
    urgent ? '' : marches,
    rnight.on ? '' : night,
  ].join('');
}
