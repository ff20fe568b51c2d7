/*
 * Assembles the sheet of one hero as a single HTML string. `heroPanel` is the entry: it gathers
 * the buttons, then joins the sections in display order, and a section with nothing to say returns
 * an empty string and vanishes. The helpers only read the city and the hero; changes are left to
 * the actions named on the buttons. What the lord can do is offered only when `watching` is null,
 * while an onlooker gets the camera button and the facts. Widths are worked out in advance here,
 * both for the button row and for the badges under the name.
 */
import { esc } from '../../core/esc';
import { heroZoneOdds } from '../../core/formulas/cityrules';
import { effLevel, heroSkinTier, xpToNext } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { clamp, percent } from '../../core/math';
import { buildingLevel, isRealm } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { buildingName } from '../../core/tables/buildings';
import { CLASS_BY_ID, classTitle, PROMO_LEVELS, TRAITS } from '../../core/tables/classes';
import { tomePct } from '../../core/tables/goods';
import {
  FINE_TIER,
  FORGE_TIER_STEPS,
  forgeMats,
  forgeMaxTier,
  type GearKind,
  PARAGON_TIER,
} from '../../core/tables/materials';
import { heroSex } from '../../core/tables/names';
import {
  PARAGON_ARMOR_LEVEL,
  PARAGON_MATS,
  paragonDiscount,
  potionCap,
  RESTED,
  RETIRE_LEVEL,
  shopTierCap,
  staminaState,
  TIER_NAMES,
  TIRED,
  WEARY,
} from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { chestMaxTier } from '../../game/goals/daily';
import { bestPvpTitle, PVP_TITLE_BITS, PVP_TITLE_ICONS, PVP_TITLES } from '../../game/online/pvp';
import { happinessTarget } from '../../game/town/economy';
import { goodCount } from '../../game/town/goods';
import { giftPrice } from '../../game/town/lord';
import { TIER_PRICES } from '../../game/town/shopping';
import { heroStatusText, LOW_HEALTH } from '../kit/herostatus';
import { barHtml, cxStat, fmtDecimal, levelLabel, matsText, moodIcon, nameBadges } from '../kit/kit';
import { pvpTitleText } from '../kit/labels';
import { HudButton, heroSkinRow, promoRow, type SheetButton, TextWidthCache } from '../kit/panelbits';
import { figureHtml } from '../kit/portrait';
import type { Ui } from '../ui';
import { bonusLine, heroGear } from './gear';
import { lifeStory } from './life';
import { heroMechBar } from './mech';
import { warpParts } from './warp';

/** The sheet of one hero: what he is, what the lord can do for him, how he fares, what he carries, and his life. */

/** Room for the buttons of one row, in CSS pixels. */
const ROW_WIDTH = 520;

// What the lord can do

function followButton(ui: Ui, { id }: Hero, watch: boolean): SheetButton {
  // In the list of heroes the button sends a separate action and has no on state. On the map it is
  // a toggle, lit while the view follows this very hero.
  if (watch) {
    return HudButton(
      'heroWatch',
      id,
      '🎥',
      t('ui.sel.watch'),
      `${t('ui.heroes.watch')} · ${t('ui.heroes.watchTitle')}`,
      { cls: 'v' },
    );
  }
  const on = ui.view.follow === id;
  const label = t(on ? 'ui.sel.unfollow' : 'ui.sel.follow');
  return HudButton('follow', id, '🎥', label, t(on ? 'ui.hero.unfollow' : 'ui.hero.follow'), { on, cls: 'v' });
}

function itemButtons(ui: Ui, { id, level, weapon, state }: Hero): SheetButton[] {
  const { s, home } = ui;
  const buttons: SheetButton[] = [];
  const tomes = goodCount(s, 'tome');
  // The dead can't use a tome. The action takes one argument, so the kind of good and the hero's
  // id are packed together as `tome:id`.
  if (tomes > 0 && state !== 'dead') {
    const title = `${t('ui.hero.tome', { n: tomes })} · ${t('ui.hero.tomeTitle', { pct: fmtPct(tomePct(level)) })}`;
    buttons.push(HudButton('useGood', `tome:${id}`, '📘', t('ui.sel.tome'), title, { tag: tomes }));
  }
  const chests = home.daily?.inv?.chest ?? 0;
  // Chests come from the `home` record and not from the city. The button appears only while the
  // weapon is below the best tier a chest can reach; the title names the next tier up.
  if (chests > 0 && weapon < chestMaxTier(s)) {
    const next = t('daily.ui.openChest', { tier: TIER_NAMES[weapon + 1] ?? '', n: chests });
    const title = `${next} · ${t('daily.ui.chestTitle')}`;
    buttons.push(HudButton('openChest', id, '🧰', t('ui.sel.chest'), title, { tag: chests }));
  }
  return buttons;
}

function lordButtons(ui: Ui, hero: Hero): SheetButton[] {
  const { s } = ui;
  const { id, level, state } = hero;
  const gift = giftPrice(level);
  const cost = fmtNum(gift);
  // The gift is always listed and merely disabled when the treasury is short, whereas the tome,
  // chest, arena and retirement buttons are left out when they don't apply.
  const buttons = [
    HudButton('gift', id, '🎁', t('ui.sel.gift'), `${t('ui.hero.gift', { n: cost })} · ${t('ui.hero.giftTitle')}`, {
      dis: s.treasury < gift,
      cost: `💰${cost}`,
    }),
    ...itemButtons(ui, hero),
  ];
  if (buildingLevel(s, 'arena') > 0) {
    // The same button picks and unpicks; the hero's presence in the arena's list decides its title
    // and its lit state.
    const on = s.arena.picks.includes(id);
    const title = on ? t('ui.hero.unpick') : `${t('ui.hero.pick')} · ${t('ui.hero.pickTitle')}`;
    buttons.push(HudButton('pick', id, '🏟️', t('ui.sel.pick'), title, { on }));
  }
  buttons.push(...warpParts(s, hero).tiles);
  if (level >= RETIRE_LEVEL && state !== 'dead') {
    const title = `${t('ui.hero.retire')} · ${t('ui.hero.retireTitle')}`;
    buttons.push(HudButton('retireAsk', id, '🎖️', t('ui.sel.retire'), title));
  }
  return buttons;
}

/** Many buttons give up their captions, so that the sheet doesn't begin with a wall of them. */
function buttonRow(buttons: readonly SheetButton[]): string {
  // The sum comes from the button objects, so the row can be made dense before anything is laid
  // out. Exactly ROW_WIDTH still counts as fitting.
  const width = buttons.reduce((sum, { w, lw }) => sum + w + lw, 0);
  return `<div class="hka hwbs${width > ROW_WIDTH ? ' dense' : ''}">${buttons.map(({ html }) => html).join('')}</div>`;
}

// Who he is

const BADGE_FONT = '800 11px';
/**
 * Pixels added to the measured text of a badge; `head` adds 4 more for each text. These must
 * follow the styling of the badges, or the computed width will be off.
 */
const BADGE_FRAME = 18;
const ICON_BADGE = 31;

function stars({ cls, rank = 0 }: Hero): string {
  if (rank === 0) return '';
  // The highest rank swaps the row of stars for a single one with its own class. If PROMO_LEVELS
  // had 5 entries, rank 2 would give two stars, rank 4 three because of the limit, and rank 5 the
  // single star.
  const top = rank >= PROMO_LEVELS.length;
  return `<b class="hkr${top ? ' g' : ''}" title="${esc(classTitle(cls, rank))}">${top ? '★' : '★'.repeat(Math.min(rank, 3))}</b>`;
}

/** A mark that tells more when it is touched. */
const mark = (icon: string, more: string): string =>
  `<span class="tip" tabindex="0">${icon}<span class="hqp">${more}</span></span>`;

/** What he has won in the battles between lords. */
function honours({ pt, glad = 0 }: Hero): string[] {
  const best = bestPvpTitle(pt);
  // `pt` is a bit mask, and PVP_TITLE_BITS runs parallel to PVP_TITLES, so the two must keep the
  // same order. With bits 1, 2 and 4, a value of 5 would list the first and third titles. The
  // badge shows the best title's icon, and its tip lists them all.
  const titles = PVP_TITLES.filter((_, i) => (pt ?? 0) & (PVP_TITLE_BITS[i] ?? 0)).map(
    ({ id, name }) => `<b>${PVP_TITLE_ICONS[id]} ${name}</b><span>${pvpTitleText(id)}</span>`,
  );
  // Empty entries have to go, because `head` reserves width for each mark in the list.
  return [
    best ? mark(PVP_TITLE_ICONS[best], titles.join('')) : '',
    glad ? mark('🛡️', `<b>${t('pvp.gladTier', { n: glad })}</b>`) : '',
  ].filter(Boolean);
}

function head(hero: Hero): string {
  const { cls, rank = 0, level, trait } = hero;
  const kind = CLASS_BY_ID[cls];
  const { icon, name, desc } = TRAITS[trait];
  // A title tells the class too.
  const calling = rank > 0 ? `🎓 ${classTitle(cls, rank)}` : `${kind?.icon ?? ''} ${kind?.name ?? ''}`;
  // The class icon stands in when no figure comes back.
  const figure = figureHtml(hero, t('ui.hero.figTurn')) || `<i>${kind?.icon ?? ''}</i>`;
  const texts = [levelLabel(level), calling];
  const marked = [mark(icon, `<b>${name}</b><span>${desc}</span>`), ...honours(hero)];
  // Each icon badge takes a fixed width, so only the two texts need measuring. Three marks give 31
  // × 3 + 2 = 95; texts of 40.5 and 60 pixels add 22 each on top of their own width, which makes
  // 239.5, and 240 once rounded up for the style variable.
  const icons = ICON_BADGE * marked.length + 2;
  const width = texts.reduce((sum, text) => sum + BADGE_FRAME + 4 + TextWidthCache(text, BADGE_FONT), icons);
  const gold = rank > 0 ? ' class="goldc"' : '';
  const badges = `<span>${texts[0]}</span><span${gold} title="${kind?.name ?? ''}">${calling}</span>`;
  const [sign, sex] = heroSex(hero) === 'f' ? ['♀', t('wed.ui.female')] : ['♂', t('wed.ui.male')];
  // The name ends up inside an attribute, so it is escaped like the hero's own name further down.
  const married = hero.sp ? ` title="${esc(t('wed.ui.married', { name: hero.sp }))}"` : '';
  const marks = `<span${married}>${nameBadges(hero)}</span>${stars(hero)} <small class="muted" title="${sex}">${sign}</small>`;
  return `<div class="hkh">${figure}<div><b class="nm">${esc(hero.name)} ${marks}</b><div class="hkb" style="--w:${Math.ceil(width)}px">${badges}${marked.join('')}</div></div></div>`;
}

// How he fares

function meter(icon: string, label: string, now: number, max: number, cls = '', title = ''): string {
  // An empty title makes the whole expression empty, and the attribute is left out.
  const tip = title && ` title="${esc(title)}"`;
  // `label` is a translation key and is translated here, while `title` arrives as finished text.
  // The lower bound of 1 prevents a division by zero when the maximum is 0.
  return `<div class="hkbar"${tip}><i>${icon}</i><em>${t(label)}</em>${barHtml((now / Math.max(1, max)) * 100, cls)}<span>${fmtNum(now)} / ${fmtNum(max)}</span></div>`;
}

function meters(city: City, hero: Hero): string {
  const { hp, xp, level } = hero;
  const max = heroMaxHp(city, hero);
  // A hero without a stamina value counts as fully rested, and values outside 0 to 100 are pulled
  // back into range.
  const stamina = clamp(hero.st ?? 100, 0, 100);
  // Below 30 is red, 30 up to just under 60 takes the middle tone, and from 60 the bar keeps its
  // normal color.
  const tone = stamina < 30 ? 'red' : stamina < 60 ? 'prog' : '';
  // Health below zero is displayed as 0, and the experience needed for the next level depends on
  // whether the city is a realm.
  return [
    meter('❤️', 'ui.common.hp', Math.max(0, hp), max, hp / max < LOW_HEALTH ? 'red' : ''),
    meter('📖', 'ui.hero.xp', xp, xpToNext(level, isRealm(city)), 'xp'),
    meter('💪', 'ui.hero.stamina', stamina, 100, tone, t('ui.hero.staminaTitle')),
    heroMechBar(city, hero),
  ].join('');
}

function figures(city: City, hero: Hero): string {
  const { gold, happiness } = hero;
  const mood = Math.round(happiness);
  const wish = `${t('ui.hero.happiness')} → ${Math.round(happinessTarget(city, hero))}`;
  // The tone uses the exact value, not the rounded one on display: 34.6 shows as 35 and is still
  // marked bad. From 35 up to 50 there is no tone.
  const tone = happiness < 35 ? 'bad' : happiness >= 50 ? 'good' : '';
  return `<div class="cxg">${[
    cxStat('⚡', t('ui.hero.powerShort'), fmtNum(heroPower(city, hero)), { title: t('ui.hero.power') }),
    cxStat('💰', t('ui.common.gold'), fmtNum(gold), { cls: 'goldc', title: t('ui.hero.purse') }),
    cxStat(moodIcon(happiness), t('ui.hero.happiness'), mood, { cls: tone, title: wish }),
  ].join('')}</div>`;
}

/** What weighs on him right now, and how he measures up to what he hunts. */
function stateBadges(city: City, hero: Hero): string {
  const { st = 100, rs = 0, tb = 0, state, zone } = hero;
  const badge = (cls: string, label: string, title: string): string =>
    `<span class="${cls}" title="${esc(title)}">${label}</span>`;
  const tired = staminaState(st);
  const badges: string[] = [];
  // The mild state gets a muted badge. Any other state that `staminaState` reports is bad, and
  // only the label tells spent from weary: both quote the WEARY figures.
  if (tired === 'tired')
    badges.push(badge('muted', t('ui.hero.tired'), t('ui.hero.tiredTitle', { st: TIRED.st, pct: percent(TIRED.atk) })));
  else if (tired) {
    badges.push(
      badge(
        'bad',
        t(tired === 'spent' ? 'ui.hero.exhausted' : 'ui.hero.weary'),
        t('ui.hero.wearyTitle', { st: WEARY.st, pct: percent(WEARY.atk) }),
      ),
    );
  }
  // `rs` and `tb` are time stamps on the city clock, and their badges disappear once it reaches
  // them. Time left is rounded up, so a running effect never shows 0; for `tb` it is in minutes,
  // and 61 seconds read as 2.
  if (rs > city.time) {
    badges.push(
      badge(
        'good',
        t('ui.hero.rested'),
        t('ui.hero.restedTitle', {
          n: Math.ceil(rs - city.time),
          xp: percent(RESTED.xp),
          atk: percent(RESTED.atk),
        }),
      ),
    );
  }
  if (tb > city.time) {
    badges.push(badge('good', t('kk.hero.bless'), t('kk.hero.blessTip', { m: Math.ceil((tb - city.time) / 60) })));
  }
  // The odds compare the hero with one zone, so they are worked out only while he hunts and has a
  // zone number of 0 or more.
  const odds =
    state === 'hunting' && zone >= 0
      ? ` ${t('ui.hero.powerRatio', { n: fmtDecimal(heroZoneOdds(city, hero, zone)) })}`
      : '';
  // Every badge brings its own separator because the result is appended directly to the status
  // text.
  return badges.map((text) => ` · ${text}`).join('') + odds;
}

function warning({ time }: City, { sale, unhappyTime }: Hero, own: boolean): string {
  // A sale takes precedence over the wish to leave. Within it, `go` outranks `o`, and the plain
  // sale text is the last resort. A missing `until` counts as now, which leaves zero on the clock.
  if (sale) {
    const note = sale.go ? 'xf.ui.card.go' : sale.o ? 'xf.ui.card.offer' : 'xf.ui.card.sale';
    const facts = { buyer: esc(sale.b), n: fmtNum(sale.ask ?? 0), time: fmtClock((sale.until ?? time) - time) };
    // Onlookers read the same words without the button that opens the transfer.
    if (!own) return `<div class="bad">${t(note, facts)}</div>`;
    return `<button class="btn sm bad hwy" data-act="xfer">${t(note, facts)}</button>`;
  }
  return unhappyTime > 0 ? `<div class="bad">${t('ui.hero.wantsLeave')}</div>` : '';
}

function belongings(city: City, hero: Hero): string {
  const skin = heroSkinTier(hero);
  const cap = potionCap(effLevel(city, 'alchemist'));
  const fact = (icon: string, label: string, value: string): string =>
    `<span title="${t(label)}">${icon} ${t(label)} <b>${value}</b></span>`;
  const facts = [
    fact('🎒', 'ui.hero.bag', fmtNum(hero.bag)),
    fact('🧪', 'ui.hero.potions', `${hero.potions} / ${cap}`),
  ].join('');
  const worn = skin ? bonusLine('👘', t('ui.hero.skinStat'), skin.atk, skin.def, skin.hp) : '';
  return `<div class="hwk">${facts}</div>${worn}`;
}

// What better gear would take

function nextGear(city: City, hero: Hero, kind: GearKind): string {
  const next = hero[kind] + 1;
  // Tiers missing from the table cost 0 here; the checks below return before a price beyond the
  // paragon tier could be shown.
  const price = (TIER_PRICES[kind][next] ?? 0) * city.priceMul;
  // Up to FINE_TIER gear comes from a shop. The price is shown even if the shop's level is too
  // low, with the needed building added after it.
  if (next <= FINE_TIER) {
    const shop = kind === 'weapon' ? 'blacksmith' : 'armorer';
    const sold = next <= shopTierCap(effLevel(city, shop));
    const need = sold ? '' : t('ui.hero.needSmith', { name: buildingName(shop, isRealm(city)) });
    return t('ui.hero.nextCost', { n: fmtNum(price) }) + need;
  }
  // Outside a realm the ladder ends at FINE_TIER, and inside one at PARAGON_TIER.
  if (next > PARAGON_TIER || !isRealm(city)) return t('ui.hero.best');
  // The paragon tier has to be handled before the workshop check, since it depends on the epic
  // building and has its own materials and discount. A weapon needs level 1 there, armor
  // PARAGON_ARMOR_LEVEL.
  if (next === PARAGON_TIER) {
    const epic = buildingLevel(city, 'epic');
    if (epic < (kind === 'weapon' ? 1 : PARAGON_ARMOR_LEVEL))
      return kind === 'weapon' ? t('ui.hero.needEpic') : t('ui.hero.needEpic2', { n: PARAGON_ARMOR_LEVEL });
    const cost = fmtNum(price * paragonDiscount(epic));
    return t('ui.hero.forgeCost', { cost, mats: matsText(PARAGON_MATS[kind]) });
  }
  // The step index undoes the offset from FINE_TIER: if that were 4, tier 6 would read index 1,
  // the second forge step. The value found is the workshop level named to the player.
  if (next > forgeMaxTier(buildingLevel(city, 'workshop'))) {
    return t('ui.hero.needWorkshop', { n: FORGE_TIER_STEPS[next - FINE_TIER - 1] ?? 1 });
  }
  return t('ui.hero.forgeCost', { cost: fmtNum(price), mats: matsText(forgeMats(city, next, kind)) });
}

/** `watch` in the list of heroes, where the camera is elsewhere and there is room for the whole sheet. */
export function heroPanel(ui: Ui, hero: Hero, watch = false): string {
  const { s, watching } = ui;
  const { sideDesc } = ui.windows.side;
  // The camera button comes first and is there for everyone; the lord's buttons follow only in his
  // own city.
  const buttons = [followButton(ui, hero, watch), ...(watching === null ? lordButtons(ui, hero) : [])];
  // The list has room for the whole sheet, so it gets no button to unfold it, and the life story
  // further down loses the class `sdx` there.
  const more = watch
    ? ''
    : `<button class="hkmore${sideDesc ? ' on' : ''}" data-act="sideDesc">${t(sideDesc ? 'ui.hero.less' : 'ui.hero.more')}</button>`;
  return [
    head(hero),
    buttonRow(buttons),
    `<div class="muted">${heroStatusText(s, hero, ui.serverNow())}${stateBadges(s, hero)}</div>`,
    warning(s, hero, ui.watching === null),
    `<div class="hwv">${meters(s, hero)}</div>`,
    figures(s, hero),
    belongings(s, hero),
    heroGear(s, hero, nextGear(s, hero, 'weapon'), nextGear(s, hero, 'armor')),
    `<div class="hwz">${promoRow(s, hero)}${watching === null ? heroSkinRow(s, ui.home, hero) : ''}</div>`,
    `<div class="hkd${watch ? '' : ' sdx'}">${lifeStory(s, hero)}</div>`,
    more,
  ].join('');
}
