/*
 * Builds the side panel of a city's walls as one HTML string. wallPanel joins the parts, and its
 * helpers only read the city and return text or markup; a button merely carries an action name and
 * a value. Two conditions run through the whole: isRealm chooses between the rules of the two
 * kinds of city, and a watching that isn't null takes away the order buttons. Most rule functions
 * answer null where an order is allowed, and otherwise the reason, which then disables the button
 * and becomes its tooltip.
 */
import {
  EMBATTLED_PRICE,
  MOAT_MULS,
  SPIKE_DAMAGE,
  sectionHp,
  sectionMaxHp,
  sectionRepairCost,
  sectionRepairError,
  sectorOpen,
  WALL_ADDON_MAX,
  WALL_MAX_LEVEL,
  WALL_REPAIR_SHARE,
  type WallAddon,
  wallAddonCost,
  wallAddonError,
  wallAddonNeed,
  wallAssaultOn,
  wallHp,
  wallLevel,
  wallMaxHp,
  wallName,
  wallRaidDefense,
  wallRaidDefenseMax,
  wallRepairCost,
  wallRepairError,
  wallUnderAttack,
  wallUpgradeCost,
  wallUpgradeError,
} from '../../core/formulas/wall';
import { fmtNum, fmtPct, t, timesInWords } from '../../core/i18n';
import { isWallSlot, WALL_SECTIONS } from '../../core/map/layout';
import type { MuralLikes } from '../../core/mural';
import { MINUTE_MS } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { isTowerType } from '../../core/tables/tuning';
import { durationText, fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { FIRST_DEFENDERS } from '../../game/defence/raids';
import {
  ARCHER_CD,
  ARCHER_LEVEL,
  OIL_LEVEL,
  OIL_SHARE,
  WALL_ARCHER_SHARE,
  wallArchers,
} from '../../game/defence/walltowers';
import { BELL_MS } from '../../game/online/war';
import { barHtml, cxHead, statChip, statChips } from '../kit/kit';
import type { Ui } from '../ui';
import { button, desc, sideHead } from './parts';
import { gateText, oilButton, oilWait } from './walls';

/** The city's walls: how they stand, what they can do, and what makes them stronger. */

/** Below this share of its strength a wall is in danger. */
const LOW_SHARE = 0.35;

const percent = (share: number): number => Math.round(100 * share);

function oilText(city: City) {
  if (wallLevel(city) < OIL_LEVEL) return t('wall.needLv', { n: OIL_LEVEL });
  // The level is checked before the cooldown, so a wall too low for oil names the level it needs
  // and not a waiting time.
  const wait = oilWait(city);
  return wait > 0 ? t('wall.oilCd', { n: wait }) : t('wall.oilReady', { pct: fmtPct(percent(OIL_SHARE)) });
}

function archersText(level: number) {
  const n = wallArchers(level);
  if (n === 0) return t('wall.needLv', { n: ARCHER_LEVEL });
  return t('wall.archersVal', { n, sec: ARCHER_CD, pct: percent(WALL_ARCHER_SHARE) });
}

function addonsHtml(city: City): string {
  const { moat = 0, spike = 0 } = city.wall ?? {};
  // The table holds what is left of the speed, the text says what is lost: a multiplier of 0.8
  // reads as 20. A level without an entry counts as 1, which is no slowing at all.
  const slowed = percent(1 - (MOAT_MULS[moat] ?? 1));
  // Keeps one decimal, which percent would round away: a share of 0.015 gives 15 / 10 = 1.5, not
  // 2.
  const hurt = Math.round(1000 * (SPIKE_DAMAGE[spike] ?? 0)) / 10;
  const need = wallAddonNeed(1);
  // Stands in for either addition while it isn't built: the wall level still needed for the first
  // step, or simply that there is none.
  const none = wallLevel(city) < need ? t('wall.needLv', { n: need }) : t('def.addon.none');
  const towers = city.plots.filter(({ type }, plot) => isWallSlot(plot) && isTowerType(type)).length;
  const slots = city.plots.filter((_, plot) => isWallSlot(plot)).length;
  const chips = [
    statChip(
      '🌊',
      t('def.addon.moat'),
      moat ? t('def.addon.moatVal', { lv: moat, n: slowed }) : none,
      moat ? 'good' : '',
    ),
    statChip(
      '🪵',
      t('def.addon.spike'),
      spike ? t('def.addon.spikeVal', { lv: spike, n: hurt }) : none,
      spike ? 'good' : '',
    ),
    statChip('🎯', t('def.slots'), t('def.slotsVal', { n: towers, max: slots })),
  ];
  const { horde, time } = city;
  // A horde at the wall is shown with its size and section, counted from 1 for the reader.
  // Otherwise the chip counts down to the next one; city time is in seconds and durationText takes
  // milliseconds, hence the factor 1000. A moment already past shows as zero.
  if (horde?.on) {
    const { ids, sec } = horde.on;
    chips.push(statChip('🐺', t('def.horde'), t('def.horde.on', { n: ids.length, sec: sec + 1 }), 'bad'));
  } else if (horde) {
    const wait = durationText(1000 * Math.max(0, horde.next - time));
    chips.push(statChip('🐺', t('def.horde'), t('def.horde.next', { time: wait })));
  }
  return cxHead(t('def.addon.title')) + statChips(...chips);
}

function figures(city: City): string {
  const level = wallLevel(city);
  const max = wallMaxHp(level, isRealm(city));
  const hp = wallHp(city);
  const attacked = wallUnderAttack(city) || wallAssaultOn(city);
  // The missing share divided by the share mended each minute gives minutes. With half the
  // strength gone and a repair share of 0.05 that would be 0.5 / 0.05 = 10 minutes.
  const time = durationText(((1 - hp / max) / WALL_REPAIR_SHARE) * MINUTE_MS);
  const mends = hp < max ? t('wall.mendLeft', { time }) : t('wall.mendVal', { n: percent(WALL_REPAIR_SHARE) });
  // An attack or an assault outranks both other texts, so no remaining time is promised while the
  // mending stands still.
  const mend = attacked ? t('wall.mendStop') : mends;
  const raids = `${t(isRealm(city) ? 'rnight.title' : 'wall.pvp')} · ${t('wall.pvpMax', { n: percent(wallRaidDefenseMax(level)) })}`;
  return statChips(
    statChip('❤️', t('wall.hp'), `${fmtNum(hp)} / ${fmtNum(max)}`, hp / max < LOW_SHARE ? 'bad' : ''),
    statChip('🚪', t('wall.gates'), gateText(city)),
    statChip('🔧', t('wall.mend'), mend, attacked ? 'bad' : 'good'),
    statChip('🏹', t('wall.archers'), archersText(level)),
    statChip('🛢️', t('wall.oil'), oilText(city)),
    statChip('⚔️', raids, `+${fmtPct(percent(wallRaidDefense(city)))}`, 'good'),
  );
}

function upgradeButton(city: City): string {
  // Name, cost and limit all belong to the level to be built, not to the present one. At the
  // highest level there is no button.
  const next = wallLevel(city) + 1;
  if (next > WALL_MAX_LEVEL) return '';
  const block = wallUpgradeError(city);
  const label = t('wall.btn.up', { name: wallName(next), cost: fmtNum(wallUpgradeCost(next, isRealm(city))) });
  return button('wallUp', '', label, { cls: 'gold', title: block ?? t('wall.btn.upTitle'), dis: block !== null });
}

function repairButton(city: City): string {
  // The cost alone decides between the two labels, while wallRepairError alone decides whether the
  // button can be pressed.
  const whole = wallRepairCost(city) === 0;
  const block = wallRepairError(city);
  const label = whole ? t('wall.btn.fixed') : t('wall.btn.fix', { cost: fmtNum(wallRepairCost(city)) });
  return button('wallFix', '', label, {
    title: block ?? t('wall.btn.fixTitle', { times: timesInWords(EMBATTLED_PRICE) }),
    dis: block !== null,
  });
}

function addonButton(city: City, kind: WallAddon): string {
  // An addition that isn't there counts as level 0, so the first offer is level 1. The kind is
  // also part of the text keys and of the action name: moat gives def.btn.moat and moatUp, so a
  // new kind needs both.
  const lv = (city.wall?.[kind] ?? 0) + 1;
  if (lv > WALL_ADDON_MAX) return '';
  const block = wallAddonError(city, kind);
  const label = t(`def.btn.${kind}`, { lv, cost: fmtNum(wallAddonCost(kind, lv)) });
  return button(`${kind}Up`, '', label, { cls: 'sm', title: block ?? t(`def.btn.${kind}Title`), dis: block !== null });
}

function defenceButtons({ s, home, mp }: Ui): string {
  const bell = button('bell', '', t(home.bell ? 'war.bell.on' : 'war.bell.off'), {
    cls: home.bell ? 'sm on' : 'sm',
    title: t('war.bell.title', { n: BELL_MS / MINUTE_MS }),
  });
  const shut = s.wall?.shut === true;
  const gates = button('gates', '', t(shut ? 'wall.btn.auto' : 'wall.btn.shut'), {
    cls: shut ? 'sm on' : 'sm',
    title: t('wall.btn.gatesTitle'),
  });
  const realm = isRealm(s);
  // The bell is offered only in multiplayer and outside the New Realm, the moat and spikes only
  // inside it. An empty string leaves no gap in the row.
  return [
    upgradeButton(s),
    repairButton(s),
    mp && !realm ? bell : '',
    gates,
    oilButton(s),
    realm ? addonButton(s, 'moat') + addonButton(s, 'spike') : '',
  ].join('');
}

/** What the player may say of another lord's pictures on the wall. */
function guestButtons(likes: MuralLikes | null): string {
  // While the likes aren't known they count as not given, and the button stays active. Once given,
  // a like can't be pressed again here.
  const liked = likes?.me === true;
  const like = button('murLike', '', t(liked ? 'mural.like.done' : 'mural.like.btn'), {
    cls: liked ? 'sm on' : 'sm',
    title: t('mural.like.title'),
    dis: liked,
  });
  return like + button('murRep', '', t('mural.rep.btn'), { cls: 'sm', title: t('mural.rep.btnTitle') });
}

function muralButtons({ mp, watching, windows: { mural } }: Ui): string {
  const likes = mural?.likes() ?? null;
  const own = button('mural', '', t('mural.btn'), { cls: 'sm', title: t('mural.btnTitle') });
  const guest = mp ? guestButtons(likes) : '';
  const top = mp ? button('murTop', '', t('mural.top.btn'), { cls: 'sm', title: t('mural.top.title') }) : '';
  // The count needs at least one like, so neither a missing record nor a zero is shown.
  const count =
    mp && likes && likes.n > 0
      ? `<span class="mur-likes" title="${t('mural.like.title')}">${t('mural.like.count', { n: likes.n, wk: likes.wk })}</span>`
      : '';
  return (watching === null ? own : guest) + top + count;
}

function sectionRow({ s: city, watching }: Ui, section: number): string {
  // The full strength of a section follows from the wall's level alone, unlike that of the whole
  // wall, which also depends on isRealm.
  const share = sectionHp(city, section) / sectionMaxHp(wallLevel(city));
  // A gap outranks a horde at the same section, and both replace the percentage.
  const gap = sectorOpen(city.wall, section);
  let state = fmtPct(percent(share));
  if (gap) state = `<b class="bad">${t('def.sec.gap')}</b>`;
  else if (city.horde?.on?.sec === section) state = `<b class="bad">${t('def.sec.under')}</b>`;
  const block = sectionRepairError(city, section);
  const label = t('def.sec.fix', { cost: fmtNum(sectionRepairCost(city, section)) });
  // Compares the exact share, not the rounded one: at 0.996 the row reads 100% and can still be
  // repaired.
  const fix =
    share < 1 && watching === null
      ? button('secFix', section, label, {
          cls: 'sm',
          title: block ?? t('def.sec.fixTitle', { times: timesInWords(EMBATTLED_PRICE) }),
          dis: block !== null,
        })
      : '';
  const bar = barHtml(100 * share, gap || share < LOW_SHARE ? 'red' : '');
  return `<div class="row dfsec"><span>${t('def.sec.row', { n: section + 1 })}</span>${bar}<span>${state}</span>${fix}</div>`;
}

function sectionsHtml(ui: Ui): string {
  const rows = Array.from({ length: WALL_SECTIONS }, (_, section) => sectionRow(ui, section));
  return cxHead(t('def.sec.title')) + desc(t('def.sec.desc')) + rows.join('');
}

/** The clock of the next raid leads here: it comes first, above all that helps against it. */
function raidLine(city: City): string {
  const { raid, heroes } = city;
  // No clock in the New Realm, during a raid, or while the city has fewer heroes than
  // FIRST_DEFENDERS.
  if (isRealm(city) || raid.active || heroes.length < FIRST_DEFENDERS) return '';
  return `<br>⚔️ ${t('wall.raidIn', { time: fmtClock(raid.timer) })}`;
}

export function wallPanel(ui: Ui): string {
  const { s, watching } = ui;
  const level = wallLevel(s);
  const share = wallHp(s) / wallMaxHp(level, isRealm(s));
  const head = sideHead('🏰', t('wall.title'), t('wall.sub', { lv: level, name: wallName(level) }) + raidLine(s));
  const bar = barHtml(100 * share, share < LOW_SHARE ? 'red' : '');
  const look = button('cosm', '', t('cos.btn'), { cls: 'sm', title: t('cos.btnTitle') });
  const orders = watching === null ? `<div class="acts">${defenceButtons(ui)}</div>` : '';
  const pictures = `<div class="acts keep">${watching === null ? look : ''}${muralButtons(ui)}</div>`;
  const sections = isRealm(s) ? addonsHtml(s) + sectionsHtml(ui) : '';
  // Picks the pair of texts by number: the keys end in 1 for the New Realm and in 0 for the other
  // city.
  const w = isRealm(s) ? 1 : 0;
  const uses = `<p class="muted">${t(`wall.for.${w}`)} ${t(`wall.shut.${w}`)}</p>`;
  return head + bar + desc(t('wall.desc')) + figures(s) + uses + orders + pictures + sections;
}
