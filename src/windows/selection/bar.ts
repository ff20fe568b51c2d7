/*
 * Turns the selected plot or hero into one HTML string: a title or hero card, then a row of tiles
 * that carry an action name and a value. plotBar and heroBar are the two ways in; they read the
 * city from ui.s and leave the rules and prices to the game modules. Whether a tile is waiting for
 * its second press is read from ui.windows.side, so a bar has to be drawn again after that state
 * changes. While ui.watching isn't null, the tiles that give orders to a building or a hero are
 * left out.
 */
import { esc } from '../../core/esc';
import { xpToNext } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { isFixedPlot } from '../../core/map/layout';
import { MINUTE_S } from '../../core/spans';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { BUILDINGS, buildingCost, buildingName } from '../../core/tables/buildings';
import { CLASS_BY_ID, classTitle } from '../../core/tables/classes';
import { RETIRE_LEVEL, TIER_NAMES, WARP_LEVEL } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City, Plot } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { ASSIST_ASK_LEAST, ASSIST_MAX, ASSIST_SHARE } from '../../game/online/assist';
import {
  buildDuration,
  cancelRefund,
  FREE_FINISH,
  fmtDuration,
  hallBossNeed,
  hallUpgradeBlock,
  moveCost,
  plotLevelCap,
  scrapValue,
  upgradeBlock,
} from '../../game/town/build';
import { stewardOpen } from '../../game/town/goods';
import {
  gearGiftPrice,
  gearGifts,
  giftPrice,
  issuableEdicts,
  PROJECT_HALL,
  realmFoundBlock,
} from '../../game/town/lord';
import { heroStatusText, LOW_HEALTH } from '../kit/herostatus';
import {
  barHtml,
  firstName,
  homeName,
  levelLabel,
  moodIcon,
  nameBadges,
  nameTags,
  selTile,
  splitEmoji,
  tierIcon,
} from '../kit/kit';
import { figureHtml } from '../kit/portrait';
import { newMatch } from '../manage/arena';
import type { Ui } from '../ui';
import { realmPlace } from './gate';
import { readyToCross } from './warp';

/** The bar of the selected building or hero: a title and the actions that are wanted most. */

const closeButton = (): string => `<button data-act="deselect" title="${t('ui.sel.close')}">✕</button>`;
const titleLine = (icon: string, name: string, level: string): string =>
  `<div class="ttl">${icon} ${name} <em>(${level})</em>${closeButton()}</div>`;
/**
 * Tiles are joined with nothing between them, so a helper may return an empty string for a tile
 * that doesn't apply and it leaves no gap in the row.
 */
const tileRow = (tiles: readonly string[]): string => `<div class="tiles">${tiles.join('')}</div>`;

const infoTile = ({ windows }: Ui, color: 'blue' | 'brown'): string =>
  selTile('sideInfo', undefined, 'ℹ️', t('ui.sel.info'), color, {
    on: windows.side.sideFull,
    title: t('ui.sel.infoTitle'),
  });

/** What the machine and its far end are there for: those who can be sent. */
const travellersTile = ({ windows, home }: Ui): string =>
  selTile('sideInfo', undefined, '🧙', t('ui.sel.travellers'), 'blue', {
    on: windows.side.sideFull,
    dot: readyToCross(home),
    title: t('ui.warp.how', { n: WARP_LEVEL }),
  });

// Buildings

/** Asks the alliance to lend a hand, or tells how many did. */
function assistTile(ui: Ui, index: number): string {
  // No tile at all without work on the plot or when the alliance can't be asked. After that an
  // open request goes first, so a plot whose call is running shows its count and not the asking
  // tile.
  const build = ui.s.plots[index]?.build;
  if (!build || !ui.windows.assist?.can()) return '';
  const { assist } = ui.windows;
  const request = assist.of(ui.w, index);
  if (request) {
    const title = t('assist.tileOpen', { n: request.n, max: ASSIST_MAX });
    return selTile('assistInfo', index, '🤝', `${request.n}/${ASSIST_MAX}`, 'green', { on: true, title });
  }
  const short = build.end - ui.s.time < ASSIST_ASK_LEAST;
  // Three things turn the tile off: the work's own mark in build.a, too little time left, and a
  // question that is still on its way. Only the first two have a title of their own, tested in
  // this same order; keep both in step.
  const off = Boolean(build.a) || short || assist.asking(ui.w, index);
  const title = build.a
    ? t('ally.err.dup')
    : short
      ? t('assist.tileShort', { min: ASSIST_ASK_LEAST / 60 })
      : t('assist.tileTitle', { pct: Math.round(ASSIST_SHARE * 100) });
  return selTile('assistAsk', index, '🤝', t('assist.tile'), 'green', { off, title });
}

function workTiles(ui: Ui, index: number, build: NonNullable<Plot['build']>, type: string): string[] {
  const { s } = ui;
  const { cancelArm } = ui.windows.side;
  // The end may already lie behind the city's clock before the work is taken off the plot, so the
  // rest is held at zero and neither the clock nor the bar runs past its end.
  const left = Math.max(0, build.end - s.time);
  const gold = cancelRefund(s, index);
  // The arm holds one plot's index, so arming a second plot disarms the first. An armed tile asks
  // for the confirming press instead of naming the action.
  const armed = cancelArm === index;
  const time = fmtClock(left);
  // The length stored with the work counts first. Only work without one is measured by today's
  // formula, which would skew the bar if the city's building speed had changed since the start.
  const dur = build.dur ?? buildDuration(s, type, build.to);
  // Near the end the free finish takes the place of the paid hurry; the two are never shown
  // together. Otherwise the bar shows the part done: with dur 600 and 150 left it is (1 - 0.25) *
  // 100 = 75.
  const hurry =
    left <= FREE_FINISH
      ? selTile('finishNow', index, '⚡', t('ui.sel.finish'), 'gold', {
          title: t('daily.ui.finishTitle', { n: FREE_FINISH / MINUTE_S }),
        })
      : selTile('speedUp', index, '⏩', t('ui.sel.speedUp'), 'bld', {
          tag: `⏳ ${time}`,
          bar: Math.round((1 - left / dur) * 100),
          title: `${t('ui.plot.underConstruction', { n: build.to })} · ${t('ui.plot.remaining', { time })}`,
        });
  return [
    hurry,
    assistTile(ui, index),
    selTile('cancelBuild', index, '✖️', t(armed ? 'ui.sel.sure' : 'ui.sel.cancel'), 'grey', {
      on: armed,
      sure: armed,
      tag: `💰+${fmtNum(gold)}`,
      title: t('ui.plot.cancelTitle', { gold: fmtNum(gold) }),
    }),
  ];
}

/** What keeps a building from its next level that no gold buys: the castle for all others, and for the castle a boss. */
function lockOf(city: City, index: number, type: string, level: number): string {
  // The cap goes first. A building at level 4 under a cap of 4 names level 5 as the one the castle
  // must reach.
  if (level >= plotLevelCap(city, type)) return t('rira.sil.w', { lv: level + 1 });
  // Only plot 0 gets as far as the boss, and only when its next level is blocked and a boss is
  // needed for it. In every other case zone stays -1, finds no entry, and the empty string tells
  // upgradeTile that there is no lock.
  const [zone = -1] = (index === 0 && hallUpgradeBlock(city, level + 1) && hallBossNeed(city, level + 1)) || [];
  return cityZones(city)[zone]?.bossName ?? '';
}

function upgradeTile({ s, windows }: Ui, index: number, type: string, level: number): string {
  // This has to come before the prices below, which ask for level + 1. A type that the table
  // doesn't know counts as having a top level of 0 and so ends here too.
  if (level >= (BUILDINGS[type]?.maxLevel ?? 0)) {
    return selTile('upgrade', index, '⭐', t('ui.sel.max'), 'gold', { off: true, dis: true });
  }
  const block = upgradeBlock(s, index);
  const cost = fmtNum(buildingCost(type, level + 1));
  const time = fmtDuration(buildDuration(s, type, level + 1));
  // The share of the price already in the treasury: 300 of 1200 gives 0.25 and a bar of 25. The
  // bar is left out from 1 upwards, and also behind a lock, since more gold wouldn't open it.
  const saved = s.treasury / buildingCost(type, level + 1);
  const sure = windows.side.isAsked('upgrade', index);
  const lock = lockOf(s, index, type, level);
  // A lock replaces the price in the tag, while the title gives the full reason for any block. The
  // tile is off for every block, lack of gold included, but keeps its place in the row.
  return selTile('upgrade', index, '⬆️', t(sure ? 'ui.sel.sure' : 'ui.sel.upgrade'), 'gold', {
    on: sure,
    sure,
    ...(saved < 1 && !lock && { bar: 100 * saved }),
    tag: lock ? `🔒 ${lock}` : `💰${cost}`,
    off: block !== undefined,
    title: block ?? t('ui.plot.upgrade', { cost, time }),
  });
}

function castleTiles({ s }: Ui): string[] {
  return [
    selTile('mtab', 'edicts', '📜', t('ui.manage.edicts'), 'brown', { dot: issuableEdicts(s).length }),
    stewardOpen(s) ? selTile('mtab', 'kahya', '🧾', t('ui.sel.kahya'), 'green') : '',
    hallLevel(s) >= PROJECT_HALL ? selTile('mtab', 'projects', '🏗️', t('ui.sel.projects'), 'brown') : '',
    selTile('collection', undefined, '📖', t('col.btn'), 'blue'),
  ];
}

/** In the New Realm the machine's far end stands: nothing to raise, but the ways from here. */
function gateBar(ui: Ui): string {
  // Both texts begin with their emoji. Split into icon and label, they are spread below into the
  // two arguments that selTile takes for them. The city tile's value 0 leads to the old city, as 1
  // in warpTile leads to the realm.
  const [home, map] = [splitEmoji(t('ui.top.toOldCity')), splitEmoji(t('sky.btn'))];
  const tiles = [
    travellersTile(ui),
    selTile('city', 0, ...home, 'green'),
    ui.s.sky ? selTile('skyMap', undefined, ...map, 'brown') : '',
  ];
  return titleLine('🌀', t('ui.gate.name'), splitEmoji(realmPlace(ui.s))[1]) + tileRow(tiles);
}

function warpTile({ s }: Ui): string {
  const label = t('ui.sel.realm');
  // With a realm founded the tile goes straight there. Before that it opens the map for founding
  // one, and the mark appears once nothing stands in the way, that is when realmFoundBlock gives
  // undefined.
  return s.realm
    ? selTile('city', 1, '🌍', label, 'green')
    : selTile('realmMap', undefined, '🌍', label, 'green', {
        dot: realmFoundBlock(s) === undefined ? '!' : 0,
        title: t('ui.bx.refound'),
      });
}

function kindTiles(ui: Ui, type: string): string[] {
  if (type === 'townhall') return castleTiles(ui);
  if (type === 'warp') return [warpTile(ui)];
  if (type !== 'arena') return [];
  const [, label] = splitEmoji(t('ui.tab.arena'));
  return [selTile('tab', 'arena', '🏟️', label, 'brown', { dot: newMatch(ui) ? '!' : 0 })];
}

function siteTiles(ui: Ui, index: number, { type, level, build }: Plot): string[] {
  // The castle, the machine and the commons can be neither moved nor torn down.
  if (index === 0 || type === 'warp' || type === 'commons') return [];
  // What doesn't stand yet is canceled, for all of its gold.
  if (build && level === 0) return [];
  const armed = ui.windows.side.demolishArm === index;
  const gold = fmtNum(scrapValue(ui.s, index));
  const moves = ui.windows.side.isAsked('moveStart', index);
  // Work under way rules out the move but not the demolition: a level 3 building on its way to 4
  // still gets the second tile. The move tile stays lit after the confirming press too, for as
  // long as ui.moveFrom names this plot.
  const move =
    build || isFixedPlot(index)
      ? ''
      : selTile('moveStart', index, '↔️', t(moves ? 'ui.sel.sure' : 'ui.sel.move'), 'brown', {
          tag: `💰${fmtNum(moveCost(ui.s, index))}`,
          on: moves || ui.moveFrom === index,
          sure: moves,
          title: t('ui.plot.moveTitle'),
        });
  return [
    move,
    selTile('demolish', index, '🧱', t(armed ? 'ui.sel.sure' : 'ui.sel.demolish'), 'red', {
      on: armed,
      sure: armed,
      tag: `💰+${gold}`,
      title: t('ui.plot.demolishTitle', { gold }),
    }),
  ];
}

/** Heroes look after their own houses: the lord may only look. */
function homeBar({ s }: Ui, index: number, levels: string, tiles: readonly string[]): string {
  // The house keeps only its owner's id. A hero who is gone may still be in the list, so his state
  // is checked, and then the tile that selects him is missing.
  const owner = s.heroes.find(({ id, state }) => id === s.homes?.[index]?.o && state !== 'gone');
  const ownerTile = owner ? selTile('selHero', owner.id, '👤', esc(firstName(owner)), 'blue') : '';
  return titleLine(BUILDINGS.home?.icon ?? '🏠', homeName(s, index), levels) + tileRow([...tiles, ownerTile]);
}

export function plotBar(ui: Ui, index: number): string {
  const { s } = ui;
  const plot = s.plots[index];
  if (!plot?.type) return '';
  const { type, level, build } = plot;
  // The order of the cases matters. In the realm the machine has a bar of its own, and a hero's
  // house returns before the building orders are added, so neither ever gets an upgrade or
  // demolish tile.
  if (type === 'warp' && isRealm(s)) return gateBar(ui);
  const tiles = [type === 'warp' && s.realm ? travellersTile(ui) : infoTile(ui, 'blue')];
  const levels = build ? `${levelLabel(level)} → ${build.to}` : levelLabel(level);
  if (type === 'home') return homeBar(ui, index, levels, tiles);
  if (ui.watching === null) {
    // Work and upgrade exclude each other: a plot under construction gets the tiles for hurrying,
    // help and canceling in place of the upgrade. The tiles of the kind and of the site follow in
    // both cases.
    tiles.push(
      ...(build ? workTiles(ui, index, build, type) : [upgradeTile(ui, index, type, level)]),
      ...kindTiles(ui, type),
      ...siteTiles(ui, index, plot),
    );
  }
  return titleLine(BUILDINGS[type]?.icon ?? '', buildingName(type, isRealm(s)), levels) + tileRow(tiles);
}

// Heroes

function cardBar(label: string, now: number, max: number, cls = ''): string {
  // The floor of 1 keeps a maximum of zero from dividing by zero. 45 of 60 gives a bar of 75.
  return `<div class="hcb"><em>${t(label)}</em>${barHtml((now / Math.max(1, max)) * 100, cls)}</div>`;
}

function heroCard(ui: Ui, hero: Hero): string {
  const { s } = ui;
  const { cls, rank = 0, level, hp, gold, happiness } = hero;
  const max = heroMaxHp(s, hero);
  const kind = CLASS_BY_ID[cls];
  // A hero of rank 0, or with no rank stored, goes by the plain name of his class; from rank 1 on
  // the title of that rank is used.
  const title = rank > 0 ? classTitle(cls, rank) : (kind?.name ?? '');
  const who = `<b class="nm">${esc(hero.name)} ${nameBadges(hero)}${nameTags(s, hero)}</b><small>${title} · ${tierIcon(hero.weapon)} ${TIER_NAMES[hero.weapon] ?? ''}</small><small>${heroStatusText(s, hero, ui.serverNow(), true)}</small>`;
  const bars =
    cardBar('ui.card.hp', hp, max, hp / max < LOW_HEALTH ? 'red' : '') +
    cardBar('ui.card.xp', hero.xp, xpToNext(level, isRealm(s)), 'xp');
  // Without a tone the class attribute disappears altogether, because the empty string is what the
  // inner expression then yields.
  const figure = (icon: string, value: string, label: string, tone = ''): string =>
    `<span title="${t(label)}">${icon} <b${tone && ` class="${tone}"`}>${value}</b></span>`;
  const figures = [
    figure('⚡', fmtNum(heroPower(s, hero)), 'ui.card.power'),
    figure('❤️', fmtNum(max), 'ui.card.hp'),
    figure('💰', fmtNum(gold), 'ui.card.gold', 'goldc'),
    figure(moodIcon(happiness), String(Math.round(happiness)), 'ui.card.happy'),
  ];
  return `<div class="hcard panel"><i>${figureHtml(hero, '') || (kind?.icon ?? '')}<u>${level}</u></i><div class="hcn">${who}</div>${closeButton()}<div class="hcbs">${bars}</div><div class="hcf">${figures.join('')}</div></div>`;
}

function lordTiles({ s }: Ui, { id, level, state }: Hero): string[] {
  const gift = giftPrice(level);
  // The price depends on how many such gifts this hero has had. A price of 0 means there is none
  // to give, and the tile below is left out, whereas a lack of gold only turns it off.
  const gear = gearGiftPrice(gearGifts(s, id));
  const picked = s.arena.picks.includes(id);
  return [
    selTile('gift', id, '🎁', t('ui.sel.gift'), 'gold', {
      tag: `💰${fmtNum(gift)}`,
      off: s.treasury < gift,
      title: t('ui.hero.giftTitle'),
    }),
    gear > 0
      ? selTile('gear', id, '🗡️', t('ui.sel.gear'), 'gold', {
          tag: `💰${fmtNum(gear)}`,
          off: s.treasury < gear,
          title: t('ui.hero.gearGift'),
        })
      : '',
    buildingLevel(s, 'arena') > 0
      ? selTile('pick', id, '🏟️', t('ui.sel.pick'), 'brown', {
          on: picked,
          title: t(picked ? 'ui.hero.unpick' : 'ui.hero.pickTitle'),
        })
      : '',
    level >= RETIRE_LEVEL && state !== 'dead'
      ? selTile('retireAsk', id, '🎖️', t('ui.sel.retire'), 'grey', { title: t('ui.hero.retireTitle') })
      : '',
  ];
}

export function heroBar(ui: Ui, hero: Hero): string {
  // One tile serves both ways: it is lit and offers to stop while the view follows this very hero.
  // It stays when watching another city, as it gives the hero no order.
  const followed = ui.view.follow === hero.id;
  const tiles = [
    selTile('follow', hero.id, '🎥', t(followed ? 'ui.sel.unfollow' : 'ui.sel.follow'), 'blue', { on: followed }),
    infoTile(ui, 'brown'),
    ...(ui.watching === null ? lordTiles(ui, hero) : []),
  ];
  return heroCard(ui, hero) + tileRow(tiles);
}
