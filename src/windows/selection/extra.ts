/*
 * Builds the extra HTML that a building's panel shows for its type. buildingExtra reads the plot,
 * looks the type up in EXTRAS and calls the function found there with the Ui, the level and the
 * plot number. That function answers with a BuildingExtra, whose optional strings are figures,
 * rows, buttons and a top block. The functions here assign nothing to the city: they read ui.s,
 * and buttons carry an action name and a value instead of a handler. A non-null ui.watching takes
 * away or disables the buttons that would act, while those that only lead to a view may stay.
 */
import { housingCap } from '../../core/formulas/cityrules';
import { lordFame } from '../../core/formulas/formulas';
import { capital, fmtNum, t } from '../../core/i18n';
import { COMMONS_PLOT, isHomeLot } from '../../core/map/layout';
import { buildingLevel, districtOpen, isRealm } from '../../core/state/city';
import type { BuildingId } from '../../core/tables/buildings';
import { BUILDINGS, buildingCost, buildingName, isBuilding } from '../../core/tables/buildings';
import { classSchool, SCHOOL_ICONS, SCHOOL_NAMES, type School } from '../../core/tables/classes';
import { WARP_LEY_COST } from '../../core/tables/goods';
import {
  REALM_HALL_LEVEL,
  TIER_COLORS,
  TIER_NAMES,
  WARP_LEVEL,
  WARP_LEY,
  warpCooldown,
} from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { raidGround, seesRaids } from '../../game/defence/raidside';
import { realmHeroes, WARP_FAME } from '../../game/heroes/warp';
import { activeBuilds, builderSlots, COMMONS_HALL, fmtDuration, plotBuildBlock } from '../../game/town/build';
import { WARPED_LEVELS_MAX } from '../../game/town/economy';
import { goodCount } from '../../game/town/goods';
import { homeLotsOpen, homelessHeroes } from '../../game/town/homes';
import { REALM_HALL, realmFoundBlock } from '../../game/town/lord';
import { bankDeposits, bankEarns } from '../../game/town/purse';
import { unfit } from '../advice/goalplan';
import { hallEnds, hallRoadHtml } from '../advice/horizon';
import { statChip } from '../kit/kit';
import type { Ui } from '../ui';
import { casinoRows } from './casino';
import { crystalSource } from './crystals';
import { chapelRows, hearthRows, homeRows } from './families';
import { lodgeRows } from './fellowship';
import { realmPlace } from './gate';
import {
  anvilExtra,
  bastionExtra,
  beaconExtra,
  epicExtra,
  mercExtra,
  motelExtra,
  schoolExtra,
  trainingExtra,
  warhallExtra,
  workshopExtra,
} from './halls';
import { mechworksRows, researchRows } from './mech';
import { miningRows, spaceTechRows } from './mine';
import { button, pair, present, wide } from './parts';
import { travellers } from './warp';

/** What each kind of building adds to its panel. */

export interface BuildingExtra {
  /** Figures. */
  c?: string;
  /** Pairs of label and value. */
  r?: string;
  /** Buttons. */
  a?: string;
  /** A block under the head. */
  top?: string;
}

// Castle

/** How the Outer District is doing. */
function districtName(city: City) {
  // A plot counts when it is a home lot, holds a home and that home has reached level 1, so a site
  // still at level 0 is left out.
  const homes = city.plots.filter(({ type, level }, plot) => isHomeLot(plot) && type === 'home' && level > 0).length;
  const homeless = homelessHeroes(city).length;
  const lv = city.plots[COMMONS_PLOT]?.level ?? 0;
  return t('ui.bx.districtOn', { lv, homes, lots: homeLotsOpen(city), homeless });
}

/** Leads to the Outer District, or opens it. */
function districtAct(ui: Ui): string {
  // Tests run from the most final to the least. Without the plot, or in the realm, there is
  // nothing to offer. Once the plot holds the commons, at whatever level, the button merely leads
  // there, so it is given even while watching. The build button comes last, after watching has
  // been ruled out.
  const { s, watching } = ui;
  const site = s.plots[COMMONS_PLOT];
  if (!site || isRealm(s)) return '';
  if (site.type === 'commons') return button('focusPlot', COMMONS_PLOT, t('ui.bx.districtLook'), { cls: 'sm' });
  if (watching !== null) return '';
  // Undefined means that building is allowed. Otherwise block is the reason, and it serves twice:
  // as the button's tooltip and as the sign to disable it.
  const block = plotBuildBlock(s, COMMONS_PLOT, 'commons');
  const label = t('ui.bx.openDistrict', { cost: fmtNum(buildingCost('commons', 1)) });
  const title = block ?? t('ui.bx.openDistrictTitle');
  const open = button('build', `${COMMONS_PLOT}:commons`, label, { cls: 'sm', title, dis: block !== undefined });
  // Tested apart from block, so the castle level needed is still spelled out when the tooltip
  // gives some other reason.
  const low = buildingLevel(s, 'townhall') < COMMONS_HALL;
  return open + (low ? `<small class="muted">${t('ui.bx.districtHall', { n: COMMONS_HALL })}</small>` : '');
}

/** The castle levels that lead to the New Realm, on one button. */
function roadButton({ s, watching }: Ui): string {
  // Neither a realm city nor a city that already has its realm needs the road any more.
  if (isRealm(s) || s.realm) return '';
  const title = `${t('rira.road.name')}: ${t('rira.road.yd', { lv: REALM_HALL })}`;
  // While watching, the button stays visible so the road can be read, but it gets no action and is
  // disabled.
  const action = watching === null ? ' data-act="rira" data-v="hall"' : ' disabled';
  return `<button class="ufk-roadbtn" title="${title}"${action}>${hallRoadHtml(s)}</button>`;
}

/** Old buildings that live on in the New Realm. */
const LEGACY = [
  'temple',
  'monument',
  'blacksmith',
  'armorer',
  'guild',
  'inn',
  'alchemist',
  'market',
  'tavern',
  'academy',
  'bank',
] as const;
/**
 * The distinct hall levels at which some realm building opens, lowest first. The comparator
 * matters, because a plain sort compares numbers as text and would put 10 before 2. Levels 10, 3,
 * 10 and 5 would give 3, 5, 10.
 */
const LADDER = [...new Set(Object.values(REALM_HALL_LEVEL))].sort((a, b) => a - b);

/** What the old city has left, and what each castle level opens here. */
function realmCastleRows(city: City, home: City): string {
  // Returning an empty array makes flatMap drop the kind, so buildings at level 0 leave no gap. If
  // none is left, the joined text is empty and the row shows a dash.
  const old = LEGACY.flatMap((kind) => {
    const level = buildingLevel(home, kind);
    return level > 0 ? `<span title="${buildingName(kind)}">${BUILDINGS[kind]?.icon}${level}</span>` : [];
  });
  const hall = buildingLevel(city, 'townhall');
  const steps = LADDER.map((step) => {
    // Turns the table round, from kind to level into level to kinds. LADDER comes from the same
    // table, so each step finds at least one kind.
    const kinds = Object.keys(REALM_HALL_LEVEL).filter((kind) => REALM_HALL_LEVEL[kind] === step);
    const icons = kinds.map(
      (kind) => `<span title="${buildingName(kind, true)}">${BUILDINGS[kind]?.icon ?? ''}</span>`,
    );
    // A step equal to the hall level is already reached. With the hall at 4, step 4 is shown
    // plainly and step 5 is muted.
    return `<span${hall < step ? ' class="muted"' : ''}>${step}: ${icons.join('')}</span>`;
  });
  return (
    pair(t('ui.bx.legacy'), old.join(' ') || '—', { title: t('ui.bx.legacyTitle'), folded: true }) +
    pair(t('ui.bx.ladder'), steps.join('<br>'), { title: t('ui.bx.ladderTitle'), folded: true })
  );
}

/**
 * Fame is read from ui.home, and so is the legacy list in a realm, while housing, builders and the
 * district come from ui.s. Keep the two cities apart when adding figures.
 */
function castle(ui: Ui): BuildingExtra {
  const { s } = ui;
  const open = districtOpen(s);
  const figures = [
    statChip('🏠', t('ui.bx.housing'), housingCap(s)),
    statChip('⭐', t('ui.arena.fame'), fmtNum(lordFame(ui.home))),
    statChip('🔨', t('ui.bx.builders'), `${activeBuilds(s)} / ${builderSlots(s)}`),
  ];
  const district = open ? `<span class="good">${districtName(s)}</span>` : t('ui.bx.districtOff');
  // Whoever raises it loses a protection: he reads so beside the button.
  const ends = hallEnds(buildingLevel(s, 'townhall') + 1);
  // The realm has no Outer District, so its castle shows the legacy and ladder rows instead.
  // Elsewhere an empty ends cuts the expression short and no blank row is added.
  const r = isRealm(s) ? realmCastleRows(s, ui.home) : pair(t('ui.bx.district'), district) + (ends && wide(ends));
  return { c: figures.join(''), r, a: districtAct(ui), top: roadButton(ui) };
}

// Warp Machine

function warp(ui: Ui, level: number): BuildingExtra {
  const { s, watching } = ui;
  const { realm } = s;
  // This count feeds both bonuses named in the note below, and a city without the field starts
  // from 0.
  const warped = s.warped ?? 0;
  // Seconds until the machine is ready, zero or negative once it is. Rounding up keeps a last
  // fraction from reading as ready: warpReady 500 at time 437.6 leaves 62.4, shown as 63, and 0.2
  // still counts as 1.
  const wait = Math.ceil((s.warpReady ?? 0) - s.time);
  const able = realmHeroes(s);
  const held = able.filter(({ stay }) => stay).length;
  // The fame part grows with each one warped, while the level part stops at WARPED_LEVELS_MAX. If
  // that limit were 5, a count of 8 would give 8 times WARP_FAME but only 5 levels.
  const note = t('ui.bx.warpedNote', { fame: WARP_FAME * warped, lv: Math.min(WARPED_LEVELS_MAX, warped) });
  // The table is indexed by the level to be reached, hence the plus one. Undefined means it has no
  // price for a next level. The note about it is then left out, and crystalSource receives the
  // undefined as it is.
  const need = WARP_LEY_COST[level + 1];
  const next = need === undefined ? '' : t('ui.bx.leyNext', { lvl: level + 1, n: need });
  const machine = `${t('ui.bx.machine')} ${t('ui.bx.cooldown', { time: fmtDuration(warpCooldown(level)) })}`;
  const ready = wait > 0 ? t('ui.bx.readyIn', { time: fmtClock(wait) }) : t('ui.bx.ready');
  const heldNote = held > 0 ? ` <small class="muted">${t('ui.bx.held', { n: held })}</small>` : '';
  const figures = [
    statChip('🌀', `${t('ui.bx.warped')} ${note}`, warped),
    statChip('🧙', t('ui.bx.eligible', { n: WARP_LEVEL }), able.length + heldNote),
    statChip('⚙️', machine, ready, wait > 0 ? '' : 'good'),
    statChip('🔮', `${t('ui.bx.ley')} ${t('ui.bx.leyNote', { n: WARP_LEY, next })}`, goodCount(s, 'ley')),
  ];
  if (!realm) {
    // Two separate hindrances: block is why the realm can't be founded now, and alone is what
    // unfit says of the city. The default turns an undefined alone into an empty string. When both
    // exist only block is shown, yet neither hides the button; alone merely takes away its gold
    // look.
    const [block, alone = ''] = [realmFoundBlock(s), unfit(s)];
    return {
      top: crystalSource(ui, need),
      c: figures.join(''),
      r: block || alone ? wide(block ?? capital(alone), 'muted') : '',
      a: watching === null ? button('realmMap', '', t('ui.bx.refound'), { cls: alone ? '' : 'gold' }) : '',
    };
  }
  // From here on the realm exists, so its place, those present and its treasury replace the
  // founding text. The block of travellers is added in this case only.
  const there = `${realmPlace(realm)} · 👥 ${present(realm).length} · 💰 ${fmtNum(realm.treasury)}`;
  const map = realm.sky ? button('skyMap', '', t('sky.btn'), { cls: 'sm' }) : '';
  return {
    top: crystalSource(ui, need) + travellers(ui),
    c: figures.join(''),
    r: pair(t('ui.gate.realm'), there),
    a: button('city', 1, t('ui.top.toRealm'), { cls: 'sm' }) + map,
  };
}

// Services

function bank({ s }: Ui): BuildingExtra {
  const wealth = bankDeposits(s);
  // Rounded up, so 12.3 left on the timer reads as 13 and the count doesn't show 0 while time
  // remains.
  const when = t('ui.bx.nextInterest', { n: Math.ceil(s.minuteTimer) });
  return {
    c:
      statChip('🏦', t('ui.bx.wealth'), fmtNum(wealth), 'goldc') +
      statChip('⏳', when, `+${fmtNum(bankEarns(s))}`, 'good'),
  };
}

/**
 * Sets the order of the school buttons, and is also the list against which a plot's stored focus
 * is checked.
 */
const SCHOOLS: readonly School[] = ['melee', 'ranged', 'magic'];

function guild({ s, watching }: Ui, level: number, plot: number): BuildingExtra {
  // A missing focus, or one outside SCHOOLS, falls back to melee, so exactly one button is marked.
  // Using find also gives now the School type that the icon and name tables need.
  const now = SCHOOLS.find((school) => school === s.plots[plot]?.focus) ?? 'melee';
  const wait = Math.ceil((s.cd.guild ?? 0) - s.time);
  const members = s.heroes.filter(({ cls }) => classSchool(cls) === now).length;
  // The current school stays enabled during the wait, since the cooldown bars only a change to
  // another one. Level 0 and watching disable all the buttons. The plot number is part of the
  // value because the focus belongs to a plot, not to the city.
  const buttons = SCHOOLS.map((school) =>
    button('focus', `${plot}:${school}`, `${SCHOOL_ICONS[school]} ${SCHOOL_NAMES[school]}`, {
      cls: school === now ? 'sm on' : 'sm',
      dis: level === 0 || watching !== null || (school !== now && wait > 0),
    }),
  );
  return {
    c:
      statChip(SCHOOL_ICONS[now], t('ui.bx.school'), SCHOOL_NAMES[now]) +
      statChip('👥', t('ui.bx.schoolHeroes'), `${members} / ${s.heroes.length}`),
    r: `<div class="acts">${buttons.join('')}</div>${wait > 0 ? wide(t('ui.bx.schoolCd', { n: wait }), 'muted') : ''}`,
  };
}

/** How many heroes carry gear of each tier. */
function smith(icon: string, of: 'weapon' | 'armor') {
  // Called once per smith while EXTRAS is built. The icon and the gear slot are fixed then, and
  // the returned function counts anew at each call.
  return ({ s }: Ui): BuildingExtra => {
    // The index in TIER_COLORS is the tier itself, so that list and TIER_NAMES must keep the same
    // order. Heroes whose gear is at tiers 0, 2 and 2 give a 1 in the first colour and a 2 in the
    // third, with nothing for tier 1.
    const counts = TIER_COLORS.map((color, tier) => {
      const n = s.heroes.filter((hero) => hero[of] === tier).length;
      return n > 0 ? `<i style="color:${color}" title="${TIER_NAMES[tier]}">${n}</i>` : '';
    });
    return { c: statChip(icon, t('ui.bx.gear'), counts.filter(Boolean).join(' ')) };
  };
}

/** Whether a watchtower has anything to shoot at there. */
export function towerSight(city: City, plot: number, level: number): string {
  const sees = seesRaids(city, plot, level);
  // Without a raid ground the sentence is still formed, with an empty zone name.
  const zone = raidGround(city)?.name ?? '';
  return `<span class="${sees ? 'good' : 'warn'}">👁 ${t(sees ? 'ui.build.sees' : 'ui.build.blind', { zone })}</span>`;
}

/**
 * The shape that each entry of EXTRAS must have. Entries may take fewer parameters when they have
 * no use for the level or the plot.
 */
type Extra = (ui: Ui, level: number, plot: number) => BuildingExtra;

/** Nothing to tell before the first level stands. */
const built =
  (rows: Extra): Extra =>
  (ui, level, plot) =>
    level > 0 ? rows(ui, level, plot) : {};

/**
 * Partial on purpose: a building type without an entry simply adds nothing to its panel. Entries
 * not wrapped in built are also called at level 0 and must cope with it.
 */
const EXTRAS: Readonly<Partial<Record<BuildingId, Extra>>> = {
  townhall: castle,
  home: ({ s }, _level, plot) => ({ r: homeRows(s, plot) }),
  chapel: ({ s }) => ({ r: chapelRows(s) }),
  hearth: ({ s }, level) => ({ r: hearthRows(s, level) }),
  lodge: (ui) => ({ r: lodgeRows(ui) }),
  warp,
  bank,
  guild,
  // Level 0 is passed as 1, so a tower that isn't standing yet is judged by what its first level
  // would see.
  tower: ({ s }, level, plot) => ({ r: wide(towerSight(s, plot, Math.max(1, level))) }),
  blacksmith: smith('⚔️', 'weapon'),
  armorer: smith('🛡️', 'armor'),
  school: schoolExtra,
  gym: trainingExtra('fs'),
  track: trainingExtra('fe'),
  workshop: workshopExtra,
  anvil: anvilExtra,
  epic: epicExtra,
  warhall: warhallExtra,
  bastion: bastionExtra,
  beacon: beaconExtra,
  merc: mercExtra,
  motel: motelExtra,
  casino: built(casinoRows),
  mining: built(miningRows),
  spacetech: built(spaceTechRows),
  research: built(({ s }, level) => researchRows(s, level)),
  mechworks: built(mechworksRows),
};

export function buildingExtra(ui: Ui, plot: number): BuildingExtra {
  const site = ui.s.plots[plot];
  // One fallback covers three cases: an empty plot, a type that isn't a building, and a building
  // without an entry. Callers therefore get an object each time and need to test only its fields.
  return (site?.type && isBuilding(site.type) && EXTRAS[site.type]?.(ui, site.level, plot)) || {};
}
