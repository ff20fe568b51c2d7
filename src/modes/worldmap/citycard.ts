import { lordHtml } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { noGold } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { regionAt, regionList } from '../../core/map/regions';
import { percent } from '../../core/math';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { tokenTitleIcon } from '../../core/tables/tuning';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { SCOUT_LEAST, SCOUT_MINUTES, SCOUT_VIEW_LEVEL, scoutCost, scoutSlots } from '../../game/online/assist';
import { BANNER_COLORS } from '../../game/online/pvp';
import {
  leastShield,
  RAID_HOUR_MUL,
  SHIELD_KINDS,
  type ShieldKind,
  SLEEP_AWAY_MS,
  SLEEP_GLANCE_MS,
  SLEEP_HALL,
  SLEEP_SHIELD_MS,
  shieldPrice,
} from '../../game/online/war';
import type { RivalRow, WorldCity } from '../../net/records/world';
import { cxStat, data, splitEmoji, tipped } from '../../windows/kit/kit';
import {
  incomeNote,
  leagueLabel,
  leagueOf,
  oldCityPays,
  spoilsRules,
  stakeBadge,
  titleName,
} from '../../windows/kit/labels';
import { minutes } from '../../windows/kit/plancard';
import { protoOn } from '../../windows/proto';
import { spoilsWallHtml } from '../../windows/war/war';
import { composeHtml } from './compose';
import { borderHtml, landRow, siteHtml } from './land';
import { neighbourBadgeHtml } from './neighbours';
import { scoutDear, scoutLate, strikes } from './parties';
import { roadTo, roadToAid, scoutRoad } from './plan';
import type { WorldMapWindow } from './window';

/** The card of a city. */

interface ButtonLook {
  readonly gold?: boolean;
  readonly small?: boolean;
  readonly off?: boolean;
  readonly title?: string;
  /** They stand on the button, too: gold, and ms on the road. */
  readonly cost?: number;
  /** Names the city that pays, where he looks at his other one. */
  readonly payer?: string;
  readonly road?: number | undefined;
}

function cardButton(
  action: string,
  id: number,
  label: string,
  { gold, small, off, title, cost, payer = '', road }: ButtonLook = {},
): string {
  const dis = off ? ' disabled' : '';
  const act = `data-w="${action}" data-v="${id}"${data('cost', cost)}`;
  const price = [
    cost === undefined ? '' : `💰${fmtNum(cost)}${payer && ` (${payer})`}`,
    road === undefined ? '' : `🐎\u00a0${minutes(road)}`,
  ]
    .filter(Boolean)
    .join(' ');
  if (!protoOn('world')) {
    const cls = `btn${gold ? ' gold' : ''}${small ? ' sm' : ''}`;
    return `<button class="${cls}" ${act}${title ? ` title="${esc(title)}"` : ''}${dis}>${label}${price && ` ${price}`}</button>`;
  }
  const [icon, text] = splitEmoji(label);
  return `<button class="hkt${gold ? ' up' : ''}" ${act} title="${esc(title ?? text)}"${dis}><i>${icon || '•'}</i><em>${text}</em>${price && `<b>${price}</b>`}</button>`;
}

interface Buttons {
  readonly main: string[];
  readonly social: string[];
}

/** Time on the road to a city, without the words. */
const roadMs = (map: WorldMapWindow, city: WorldCity): number =>
  map.mate(city) ? roadToAid(map, city) : roadTo(map, city, true);

/** A shield that still stands when he arrives hides everything else. */
const seesShield = (map: WorldMapWindow, city: WorldCity): boolean =>
  map.shieldOf(city) > map.now() + scoutRoad(map, city);

/** What a scout to a city would take. */
function scoutTerms(map: WorldMapWindow, home: City, city: WorldCity, dist: number | null): Record<string, string> {
  const time = dist === null ? '?' : durationText(scoutRoad(map, city));
  return { time, cost: fmtNum(scoutCost(home.realm ?? home)) };
}

/** What a raider asks of a scout, as far as one from his tower sees it. */
function scoutSees(home: City): string {
  const seen = (['heroes', 'tac', 'help', 'treasury'] as const).filter(
    (one) => scoutSlots(home) >= SCOUT_VIEW_LEVEL[one],
  );
  return t('scout.sees', { list: seen.map((one) => t(`scout.sees.${one}`)).join(', ') });
}

function raidBlock(map: WorldMapWindow, city: WorldCity) {
  if (!map.shieldOf(city)) return '';
  if (!map.asleep(city)) return t('war.map.shielded');
  return city.online ? t('war.map.waking', { min: SLEEP_GLANCE_MS / MINUTE_MS }) : t('war.map.sleeping');
}

function scoutBlock(map: WorldMapWindow, home: City) {
  if (scoutSlots(home) < 1) return t('scout.btnNo');
  return map.info()?.scouts?.length ? t('war.req.scoutMax') : '';
}

/** Why he can't be raided or scouted, and what a scout takes: fingers see no tooltips. */
function warLines(map: WorldMapWindow, city: WorldCity, dist: number | null): string {
  const home = map.opts.war?.home;
  if (!home || map.compose || map.mate(city)) return '';
  const raid = raidBlock(map, city);
  const shield = raid && `<div class="wnote">🛡️ ${raid}</div>`;
  if (raid && map.asleep(city)) return shield;
  const scout = scoutBlock(map, home);
  // What it takes is small print, why it can't be done isn't.
  if (scout) return `${shield}<div class="wnote">${scout}</div>`;
  const income = incomeNote(scoutCost(home.realm ?? home), SCOUT_MINUTES, SCOUT_LEAST);
  const payer = home.realm ? ` (${t('hud.realmNew')})` : '';
  const blind = dist !== null && seesShield(map, city) ? `<div class="wnote">${t('scout.shielded')}</div>` : '';
  const terms = t('scout.card', scoutTerms(map, home, city, dist));
  return `${shield}${blind}<div class="wnote muted">${terms}${payer} ${income}<br>${scoutSees(home)}</div>`;
}

function scoutButton(map: WorldMapWindow, city: WorldCity, dist: number | null, asleep: boolean): string {
  const home = map.opts.war?.home;
  if (!home) return '';
  const block = asleep ? raidBlock(map, city) : scoutBlock(map, home);
  const title = block || t('scout.btnT', scoutTerms(map, home, city, dist));
  const cost = scoutCost(home.realm ?? home);
  const road = dist === null ? undefined : scoutRoad(map, city);
  const payer = home.realm && home.active !== 1 ? t('hud.realmNew').replace(' ', '\u00a0') : '';
  return cardButton('scout', city.id, t('scout.btn'), { off: Boolean(block) || map.busy, title, cost, payer, road });
}

/** That a scout would come too late for what is under way there, or cost more than that can bring, is read before his button. */
function lateLine(map: WorldMapWindow, city: WorldCity, dist: number | null): string {
  const home = map.opts.war?.home;
  if (!home || dist === null || map.compose || map.mate(city) || scoutBlock(map, home)) return '';
  const late = scoutLate(map, city.id, map.now() + scoutRoad(map, city));
  const dear = !late && scoutDear(map, city.id, scoutCost(home.realm ?? home)) ? t('scout.dear') : '';
  return late || dear ? `<div class="wnote warn">${late || dear}</div>` : '';
}

function friendButton({ opts, befriended }: WorldMapWindow, id: number, name: string): string[] {
  if (!opts.friends) return [];
  if (befriended.has(id)) return [cardButton('friend', id, `👥 ${t('fr.card.asked')}`, { small: true, off: true })];
  const title = t('fr.card.addT', { name: esc(name) });
  return [cardButton('friend', id, `👥 ${t('fr.card.add')}`, { small: true, title })];
}

function socialButtons(map: WorldMapWindow, { id, name, ally }: WorldCity): string[] {
  const { opts } = map;
  const who = { name: esc(name) };
  const buttons: string[] = [];
  if (opts.ally)
    buttons.push(cardButton('dm', id, t('world.card.dm'), { small: true, title: t('world.card.dmT', who) }));
  buttons.push(...friendButton(map, id, name));
  if (opts.ally?.staff() && !ally) {
    const look = { small: true, off: map.busy, title: t('world.card.inviteT', who) };
    buttons.push(cardButton('invite', id, t('world.card.invite'), look));
  }
  return buttons;
}

function buttonsOf(map: WorldMapWindow, city: WorldCity, dist: number | null): Buttons {
  const { opts, data, compose } = map;
  const { id } = city;
  if (id === data?.me) {
    const main = [cardButton('back', id, t('world.card.home'), { gold: true })];
    if (opts.war) {
      const unread = map.info()?.unread;
      main.push(cardButton('reports', id, `${t('world.card.reports')}${unread ? ` (${unread})` : ''}`));
      main.push(cardButton('rivals', id, t('war.riv.btn')));
    }
    return { main, social: [] };
  }
  if (id === opts.watching) {
    const main = [cardButton('home', id, t('world.card.home'), { gold: true })];
    if (opts.friends) main.push(cardButton('like', id, `❤️ ${t('fr.like')}`, { title: t('fr.likeT') }));
    return { main, social: friendButton(map, id, city.name) };
  }
  const main = [cardButton('watch', id, t('world.card.watch'))];
  if (opts.war && !compose) {
    const block = raidBlock(map, city);
    if (map.mate(city)) main.push(cardButton('helpTo', id, t('world.card.help'), { gold: true }));
    else {
      const look = { gold: true, off: block !== '', ...(block && { title: block }) };
      main.push(cardButton('compose', id, t('world.card.raid'), look));
      main.push(scoutButton(map, city, dist, block !== '' && map.asleep(city)));
    }
  }
  return { main, social: socialButtons(map, city) };
}

function nameLine(map: WorldMapWindow, city: WorldCity): string {
  const { id, name, tag, ally, face, lg, rc, gt, gs, bn = 0, tt, online } = city;
  const own = id === map.data?.me;
  const mate = !own && map.mate(city);
  const colour = BANNER_COLORS[bn];
  const flag = colour ? `<i class="pflag" style="background:${colour}"></i>` : '🏰 ';
  const open = map.opts.ally && ally ? ` data-w="allyProf" data-v="${ally}" title="${t('ally.prof.open')}"` : '';
  const tagged = tag
    ? `<small class="${own || mate ? 'allyc' : 'muted'}${open && ' alink'}"${open}>[${esc(tag)}]</small> `
    : '';
  const badges = [
    lg === undefined ? '' : `<span title="${esc(leagueLabel(lg))}">${leagueOf(lg).icon}</span>`,
    rc ? `<span title="${t('race.champT')}">🏁</span>` : '',
    gt ? `<span title="${esc(t(`tok.ttl.${gt}`))}">${tokenTitleIcon(gt)}</span>` : '',
    stakeBadge(gs),
  ].filter(Boolean);
  const title = tt ? titleName(tt) : '';
  const rel = own
    ? ` <small class="goldc">(${t('world.card.you')})</small>`
    : mate
      ? ` <small class="allyc">(${t('ally.mate')})</small>`
      : '';
  const state = `<small class="wst ${online ? 'good' : 'muted'}">${t(online ? 'world.card.online' : 'world.card.offline')}</small>`;
  return `<div class="wname">${lordHtml(face, online || own ? '' : 'away')}<b>${flag}${tagged}${esc(name)} ${badges.join(' ')}</b>${title ? ` <small class="goldc wtt">${title}</small>` : ''}${rel} ${state}</div>`;
}

function stats(map: WorldMapWindow, { id, hall, realm, heroes, top, pw, fame, lk }: WorldCity): string {
  const cards = protoOn('world');
  const stat = (icon: string, label: string, value: number, text: string | number = value): string =>
    cards
      ? cxStat(icon, label, fmtNum(value))
      : `<span title="${esc(label)}"><b>${icon} ${text}</b> <small>${label}</small></span>`;
  const own = map.mine?.pw ?? 0;
  const beside = id !== map.data?.me && own > 0 && pw !== undefined;
  const power = beside ? t('war.riv.k', { n: Math.round((pw / own) * 100) }) : t('world.card.pw');
  const row = [
    stat('🏰', t('world.card.hall'), hall),
    realm ? stat('🌍', t('world.card.realm'), realm) : '',
    stat('👥', t('world.card.heroes'), heroes),
    stat('⭐', t('world.card.top'), top),
    pw === undefined ? '' : stat('💪', power, pw, fmtNum(pw)),
    stat('🏆', t('world.card.fame'), fame),
    lk ? stat('❤️', t('fr.card.likes'), lk) : '',
  ];
  return `<div class="${cards ? 'cxg wcxg' : 'wstats'}">${row.join('')}</div>`;
}

/** How little a squad brings home that is much stronger than those who await it. */
export const weakNote = ({ mul = 1 }: RivalRow): string =>
  percent(mul) < 100 ? `<span class="goldc">${t('war.riv.weak', { p: percent(mul) })}</span>` : '';

function location(map: WorldMapWindow, city: WorldCity, dist: number | null): string {
  const now = map.now();
  const region = regionList()[regionAt(city.x, city.y)]?.name ?? '?';
  const end = map.shieldOf(city, now);
  // The plan of a party has a chance of its own, and before a shield there is none.
  const foretold = map.compose || strikes(map, city.id) || end > 0;
  const rival = foretold || map.mate(city) || city.id === map.data?.me ? null : map.rivalOf(city.id);
  const asleep = map.asleep(city);
  const chips = [
    `<span title="${t('world.card.region')}">📍 ${region}</span>`,
    dist === null ? '' : `<span title="${t('world.card.dist')}">📏 ${t('world.card.km', { n: dist })}</span>`,
    dist === null ? '' : `<span title="${t('world.card.trip')}">🐎 ${durationText(roadMs(map, city))}</span>`,
    end
      ? `<span title="${t(asleep ? 'war.map.sleep' : 'war.map.shield')}">${asleep ? '💤 ' : ''}🛡️ ${durationText(end - now)}</span>`
      : '',
    rival
      ? `<span title="${esc(t('war.riv.winT'))}">${t('war.riv.best', { word: t(`war.riv.win.${rival.win}`) })}</span>`
      : '',
    rival ? weakNote(rival) : '',
  ].filter(Boolean);
  return `<div class="wloc">${chips.join('<i>·</i>')}</div>`;
}

/** The own city's shield, and the ones to buy. */
function shieldHtml(map: WorldMapWindow): string {
  const info = map.info();
  const home = map.opts.war?.home;
  if (!info || !home) return '';
  const now = map.now();
  const { shield = 0, sleep, newbie, shieldCd = 0, sleepFree, hour } = info;
  const up = shield > now;
  const stay = { min: SLEEP_GLANCE_MS / MINUTE_MS };
  const key = sleep ? 'war.map.sleepOn' : newbie ? 'war.map.newbie' : 'war.map.shieldOn';
  const notes = [
    up
      ? `<div class="wnote">🛡️ ${t(key, { time: durationText(shield - now), ...stay })}</div>`
      : `<div class="wnote muted">${t('war.map.noShield')}</div>`,
  ];
  if (!up && sleepFree) {
    const times = { after: SLEEP_AWAY_MS / HOUR_MS, h: SLEEP_SHIELD_MS / HOUR_MS, hall: SLEEP_HALL, ...stay };
    notes.push(`<div class="wnote">💤 ${t('war.map.sleepFree', times)}</div>`);
  }
  const cooling = shieldCd > now;
  if (cooling) notes.push(`<div class="wnote">${t('war.map.cd', { time: durationText(shieldCd - now) })}</div>`);
  if (hour?.on) {
    const n = Math.round((RAID_HOUR_MUL - 1) * 100);
    notes.push(`<div class="wnote">${t('war.map.hour', { time: durationText(hour.to - now), n })}</div>`);
  }
  const buttons = (Object.keys(SHIELD_KINDS) as ShieldKind[]).map((kind) => {
    const price = shieldPrice(home, kind);
    const block = (cooling && t('war.req.cd')) || (hour?.on && t('war.req.hour'));
    const off = block || (home.treasury < price && noGold(price)) || map.busy;
    const text = t('war.map.buy', { h: SHIELD_KINDS[kind].ms / HOUR_MS, n: fmtNum(price) });
    return `<button class="btn sm" data-w="shield" data-v="${kind}"${tipped('', off)}>${text}</button>`;
  });
  const minutes = Object.values(SHIELD_KINDS).map(({ mins }) => mins);
  const income = incomeNote(shieldPrice(home, 's2'), SHIELD_KINDS.s2.mins, leastShield('s2'), minutes.join(' / '));
  // Fingers see no tooltips.
  return `<div class="wsec">${notes.join('')}<small>${t('war.map.shieldHint')}</small><div class="wparts">${buttons.join('')}</div>${income} <small class="muted">${oldCityPays(home)}</small></div>`;
}

/** `armies` are the parties that are headed there: on a phone all that lies below the city's figures is out of sight. */
export function cityCard(map: WorldMapWindow, city: WorldCity, armies: string): string {
  const { opts, data, mine } = map;
  const { id, x, y, sp } = city;
  if (map.compose && map.compose.to !== id) map.compose = null;
  const own = id === data?.me;
  if (map.siteFor !== id) {
    map.siteFor = id;
    map.siteOpen = own;
  }
  const dist = mine && !own ? Math.round(Math.hypot(x - mine.x, y - mine.y)) : null;
  const badge = own && opts.neigh ? `<div class="wnb">${neighbourBadgeHtml(opts.neigh.get())}</div>` : '';
  const flags = sp?.length ? spoilsWallHtml(sp, map.now()) : '';
  const spoils = flags
    ? `<div class="wnote wspoil" title="${esc(spoilsRules())}"><b>${t('rev.card.wall')}</b> ${flags}</div>`
    : '';
  const watching = id === opts.watching ? `<div class="wnote">👁 ${t('world.card.watching')}</div>` : '';
  const { main, social } = buttonsOf(map, city, dist);
  const buttons = protoOn('world')
    ? `<div class="hka wcxa">${[...main, ...social].join('')}</div>`
    : `<div class="acts">${main.join('')}</div>${social.length ? `<div class="acts wsoc">${social.join('')}</div>` : ''}`;
  const reasons = own || id === opts.watching ? '' : warLines(map, city, dist);
  // Why the main one is grey is read before it.
  const late = own || id === opts.watching ? '' : lateLine(map, city, dist);
  const deeds = late + (raidBlock(map, city) ? reasons + buttons : buttons + reasons);
  const war = opts.war ? (own ? shieldHtml(map) : map.compose ? composeHtml(map, city) : '') : '';
  return `${nameLine(map, city)}${armies}${stats(map, city)}${location(map, city, dist)}${badge}${spoils}${borderHtml(map, city)}
    ${siteHtml(x, y, map.siteOpen)}${landRow(map, city, own)}${watching}${deeds}${war}`;
}
