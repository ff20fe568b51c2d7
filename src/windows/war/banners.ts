import { esc } from '../../core/esc';
import { capital, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { percent } from '../../core/math';
import { listed, spoken } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { clockText, durationText, fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { lordCalls, MUSTER_SPARE_S } from '../../game/defence/muster';
import { OWN_BATTLE_MS } from '../../game/news/turns';
import { foeName } from '../../game/online/foes';
import { MUSTER_MAX_S, RAID_HOUR_MUL, raidKey } from '../../game/online/war';
import { sentItems } from '../../game/town/newage';
import type { WarMarch, WarRally, WarState } from '../../net/records/war';
import type { Note } from '../kit/flag';
import { raidPartLabel, warErrText } from '../kit/labels';
import { SIEGE_WARN_MS } from '../selection/siegecard';
import { tacticPicker } from './plan';
import { caravanWords, enginesHtml, hurryButton, joinEnds, joinFault, joinLeft, recallable, squadsText } from './war';

/** What the war reports above the city: attacks on their way, and where the own parties are. */

/** So long before it is too late to join a rally a lord is called to it once more. */
const LAST_CALL_MS = 5 * MINUTE_MS;

type Kind = 'war-out' | 'war-ally';

/** Seconds for which the called heroes wait for an attack: until it is over. */
export const musterTime = (arrive: number, now: number): number =>
  Math.min(MUSTER_MAX_S, Math.ceil(Math.max(0, arrive - now) / 1000) + MUSTER_SPARE_S);

/**
 * Calls the heroes to the wall until the raid is over, or lets them go; `change` is what that makes of the raid. Whoever has been
 * called for an earlier one goes before this one comes. `called`: how that is said beside a clock of its own.
 */
export function musterButton(city: City, arrive: number, now: number, change = '', called = ''): string {
  const left = Math.max(0, arrive - now) / 1000;
  if (lordCalls(city, left)) {
    const label = called || t('war.muster.on', { time: fmtClock(left) });
    return `<button class="btn sm on" data-act="musterOff" title="${esc(t('war.muster.off'))}">${label}${change}</button>`;
  }
  const label = t(lordCalls(city) ? 'war.muster.longer' : 'war.muster.btn');
  return `<button class="btn sm gold" data-act="muster" data-v="${arrive}" title="${esc(t('war.muster.title'))}">${label}${change}</button>`;
}

const plain = (k: string, look: Kind, text: string, buttons = ''): Note => ({ k, kind: 'march', look, text, buttons });

function caravanBanner({ id, kind, state, toName, n, arrive, back = 0, won }: WarMarch, now: number): Note | null {
  const foe = esc(toName);
  const robs = kind === 'car';
  if (state === 'out') {
    const text = t(robs ? 'car.banner.rob' : 'car.banner.esc', { foe, n, time: durationText(arrive - now) });
    return plain(`c${id}`, robs ? 'war-out' : 'war-ally', text);
  }
  if (state === 'station') return plain(`cs${id}`, 'war-ally', t('car.banner.escOn', { foe, n }));
  if (n <= 0) return null;
  const key = robs && won ? 'car.banner.backWon' : 'car.banner.back';
  return plain(`cb${id}`, robs ? 'war-out' : 'war-ally', t(key, { foe, n, time: durationText(back - now) }));
}

/** His caravans on the road, and those that come to him: he has been told of them, and finds them in the list. */
const ownCaravans = (war: WarState, now: number): Note[] =>
  (war.caravans ?? []).flatMap(({ id, load, arrive }) => {
    if (arrive <= now) return [];
    const [caravan, list] = [capital(spoken(caravanWords(war, id))), spoken(listed(sentItems(load)))];
    const text = esc(t('car.banner.own', { caravan, list, at: clockText(arrive) }));
    const show = `<button class="btn sm" data-act="caravan" data-v="${id}">${t('ui.common.go')}</button>`;
    return [{ ...plain(`cv${id}`, 'war-ally', text, show), spot: 'bell' }];
  });

/** How a raid of his, or the rally that he is in, will probably end, and what it brings him. */
export type OddsOf = (march: WarMarch, rally?: WarRally, brief?: boolean) => string;

/** The flag of a party of his that is on its way. */
export const roadFlag = ({ id }: Pick<WarMarch, 'id'>): string => `o${id}`;
/** The same of allies who come to stand by him. */
export const helpFlag = ({ id }: Pick<WarMarch, 'id'>): string => `hi${id}`;

/** Who goes along with a rally. */
function companyHtml(rally: WarRally | undefined): string {
  const names = rally ? squadsText(rally) : '';
  return names && `<small>👥 ${names}</small>`;
}

function ownBanner(march: WarMarch, war: WarState, now: number, brief: boolean, odds: OddsOf): Note | null {
  const { id, kind, state, toName, n, part = 'treasury', arrive, back = 0, boss, nest, won, via, rally } = march;
  const foe = esc(boss === undefined ? toName : mapBoss(boss).name);
  const hurry = hurryButton(march, war.me, now);
  if (kind === 'help') {
    if (state === 'station') return null;
    const out = state === 'out';
    const time = durationText((out ? arrive : back) - now);
    const text = t(out ? 'ally.banner.helpOut' : 'ally.banner.helpBack', { foe, n, time });
    return plain(`${out ? 'ho' : 'hb'}${id}`, 'war-ally', text, hurry);
  }
  if (state === 'out') {
    const left = arrive - now;
    const time = durationText(left);
    const siege = left < SIEGE_WARN_MS;
    // A fight that no server answers for by then holds up nothing.
    const soon = Math.abs(left) < OWN_BATTLE_MS && { when: 'soon' as const };
    if (nest !== undefined)
      return { ...plain(roadFlag(march), 'war-out', t('nest.banner.out', { foe, n, time }), hurry), ...soon };
    if (boss !== undefined)
      return { ...plain(roadFlag(march), 'war-out', t('wb.banner.out', { foe, n, time }), hurry), ...soon };
    const common = war.rallies?.find((one) => one.id === rally);
    // Where no film opens by itself he reads that they fight, until the server says how it has ended.
    if (left <= 0 && left > -MINUTE_MS) {
      const text = t('war.banner.fights', { foe, n: common?.heroes ?? n });
      return { ...plain(`${roadFlag(march)}F`, 'war-out', text), kind: 'event', spot: 'line', ...soon };
    }
    const out = t('war.banner.out', { foe, part: raidPartLabel(part), n: common?.heroes ?? n, time });
    const end = brief ? '' : odds(march, common);
    const about = companyHtml(common) + (end && `<small>${end}</small>`);
    const text = (siege ? `${t('war.banner.siege')} ` : '') + out;
    const leads = !rally || via === war.me;
    const key = raidKey(march);
    const tactics = leads ? tacticPicker('att', march.atac, key, war.tac, march.sc, now) : '';
    // In the last minute nothing takes its place: the battle opens by itself.
    const stands = left > 0 && left < MINUTE_MS && { spot: 'line' as const, name: `⚔️ → ${foe}` };
    const buttons = brief ? '' : tactics + enginesHtml(march.eng ?? []) + hurry;
    const flag = { look: 'war-out', text, about, buttons };
    const kind = siege ? 'event' : 'march';
    const asks = tactics && { asks: true as const };
    return { k: roadFlag(march) + (siege ? 'S' : ''), kind, ...asks, ...stands, ...soon, ...flag };
  }
  if (state !== 'back' || n <= 0) return null;
  const home = won ? 'war.banner.backWon' : 'war.banner.back';
  const key = nest !== undefined ? 'nest.banner.back' : boss !== undefined ? 'wb.banner.back' : home;
  return plain(`b${id}`, 'war-out', t(key, { foe, n, time: durationText(back - now) }), hurry);
}

function marchBanner(march: WarMarch, war: WarState, now: number, brief: boolean, odds: OddsOf): Note | null {
  const { kind, state, from, fromName, to, n, arrive, shield } = march;
  // That they go there for nothing, and can be called back, stands among the dangers.
  if (shield) return null;
  if (from !== war.me) {
    if (kind !== 'help' || to !== war.me || state !== 'out') return null;
    const text = t('ally.banner.helpIn', { foe: esc(fromName), n, time: durationText(arrive - now) });
    return plain(helpFlag(march), 'war-ally', text);
  }
  return kind === 'car' || kind === 'esc' ? caravanBanner(march, now) : ownBanner(march, war, now, brief, odds);
}

function alliesBanners(war: WarState, now: number, brief: boolean, odds: OddsOf): Note[] {
  const { me, newbie = false, rallies = [], allyIn = [], robbers = [] } = war;
  const list: Note[] = [];
  for (const rally of rallies) {
    const { id, state, mine, by, byName, toName, part, players, end, shield } = rally;
    if (state !== 'gather') continue;
    const own = mine || by === me;
    const fault = joinFault(rally, war, now);
    // A flag has one clock: how long he can still act, where that is over before the rest.
    const text = t(own ? 'ally.banner.rallyMine' : 'ally.banner.rally', {
      by: esc(byName),
      foe: esc(toName),
      p: players,
      time: own || fault ? durationText(end - now) : joinLeft(rally, now),
    });
    const button = `<button class="btn sm gold" data-act="rallyJoin" data-v="${id}">${t('ally.rally.join')}</button>`;
    const join = fault ? '' : button;
    const go = own ? `<button class="btn sm" data-act="ally" data-v="war">${t('ui.common.go')}</button>` : join;
    const why = !own && fault ? ` · ${warErrText(fault)}` : '';
    const party = shield ? undefined : recallable(rally, war);
    const outlook = party ? odds(party, rally, brief) : '';
    // Over a window there is room for one of the two: he decides by the chance.
    const company = brief && outlook ? '' : companyHtml(rally);
    const about = company + (outlook && `<small>${outlook}</small>`);
    // A minute before they set out he can still call them off: it keeps its place until then. Before a shield another flag says so.
    const leaves = own && !shield && end - now < MINUTE_MS;
    // A newcomer would give up his shield for that raid: he reads of it in his city.
    const hot = !(newbie && part);
    const ends = joinEnds(rally) - now < LAST_CALL_MS;
    const last = join !== '' && hot && ends;
    // In its last minute nothing that can wait hides it.
    const closes = last && joinEnds(rally) - now < MINUTE_MS;
    list.push({
      ...plain(`r${id}${leaves || last ? '!' : ''}`, own ? 'war-out' : 'war-ally', text + why, go),
      about,
      ...((leaves || (join && hot)) && { kind: 'event' }),
      ...(last && { hang: LAST_CALL_MS, ends: joinEnds(rally) }),
      ...((closes || leaves) && { when: 'soon' }),
      // It needn't come once more for whoever can't join it any longer.
      ...(ends && !join && !own && { spot: 'bell' }),
    });
  }
  const told = new Set<string>();
  for (const { id, rally, to, toName, fromName = '?', arrive, way = 0 } of allyIn) {
    const key = raidKey({ id, rally });
    // Nobody is called who can't be there any more.
    if (told.has(key) || now + way >= arrive) continue;
    told.add(key);
    const text = t('ally.banner.allyIn', {
      by: esc(foeName(fromName)),
      foe: esc(toName),
      time: durationText(arrive - now),
    });
    const help = `<button class="btn sm gold" data-act="allyHelp" data-v="${to}">🤝 ${t('ally.help')}</button>`;
    list.push({ ...plain(`ai${key}`, 'war-ally', text, help), kind: 'ally', name: `🆘 ${esc(toName)}` });
  }
  for (const { id, car, byName, of, escort = 0 } of robbers) {
    if (!of || escort <= now) continue;
    const text = t('car.banner.ally', { foe: esc(byName), name: esc(of), time: durationText(escort - now) });
    const ride = `<button class="btn sm gold" data-act="caravan" data-v="${car}">${t('car.card.escort')}</button>`;
    list.push({ ...plain(`rob${id}`, 'war-ally', text, ride), kind: 'ally', name: `🐫 ${esc(of)}` });
  }
  return list;
}

/** It lasts for an hour, and waits until he is in his city. Nobody calls a newcomer out of his shield to go raiding. */
function hourBanner({ hour, newbie }: WarState, now: number): Note[] {
  if (!hour?.on || newbie) return [];
  const text = t('war.banner.hour', { time: durationText(hour.to - now), n: percent(RAID_HOUR_MUL - 1) });
  const go = `<button class="btn sm gold" data-act="rivals">${t('war.riv.btn')}</button>`;
  return [plain('hour', 'war-out', text, go)];
}

/** What else the war has to say, the most pressing first. `brief`: over a window all that a party can do would cover it. */
export function musterBanner(war: WarState, now: number, brief = false, odds: OddsOf = () => ''): Note[] {
  const scouts = (war.scouts ?? []).map(({ id, toName, arrive = 0 }) =>
    plain(`sc${id}`, 'war-out', t('scout.banner.out', { foe: esc(toName), time: durationText(arrive - now) })),
  );
  return [
    ...hourBanner(war, now),
    ...war.marches.flatMap((march) => marchBanner(march, war, now, brief, odds) ?? []),
    ...alliesBanners(war, now, brief, odds),
    ...scouts,
    ...ownCaravans(war, now),
  ];
}
