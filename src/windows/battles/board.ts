/*
 * Turns the state of a fight viewer into one HTML string: the title, the foe's head and rows, a
 * strip with clock and progress, our rows and head, the hint about tactics, then the buttons.
 * `boardHtml` joins what the helpers return. A side, 0 or 1, and a place in that side's list
 * identify a fighter throughout, and the tile ids are built from the same pair. The clock, the
 * progress bar and the log leave here empty, with ids by which they can be found later; buttons
 * carry `data-fw` or `data-act` values instead of handlers.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { isKeepFocus, keepName } from '../../core/tables/keep';
import type { FieldFighter, FieldSide } from '../../core/types/battle';
import { isColossus, other } from '../../game/battles/battlefns';
import { fieldLine, TACTIC_BEATS } from '../../game/battles/resolve';
import { BANNER_COLORS, isPvpTactic } from '../../game/online/pvp';
import { armyLabel, bossIconOf, focusLabel, keepZoneName } from '../keep/keeplabels';
import { levelLabel } from '../kit/kit';
import { hillName, pvpTacticLabel } from '../kit/labels';
import { armyName, type FightRecord } from './show';
import type { FightViewer } from './viewer';

/** The board on which two armies face each other: a tile for every fighter, front rows in the middle. */

/** Seconds of battle in one of the viewer's; the last button goes to the end. */
const SPEEDS = [1, 3, 10] as const;
/** Larger armies get smaller tiles, and small ones larger. */
const MANY = 24;
/**
 * This bound is inclusive and `MANY` is not: 12 fighters still get large tiles, 13 to 24 the plain
 * ones, 25 the small ones.
 */
const FEW = 12;

export const tileId = (side: 0 | 1, i: number): string => `ft${side}_${i}`;

/**
 * The kind is asked first because a wave of the keep has hill -1, as `keepFight` sets it, and
 * would otherwise end up with the title of the week's battles.
 */
function titleOf({ kind, hill, kp = 0, zone = 0 }: FightRecord): string {
  if (kind === 'keep') return `🏰 ${keepName(kp)} · ${keepZoneName(kp, zone)}`;
  if (hill >= 0) return `🚩 ${hillName(hill)}`;
  return kind === 'war' ? `📜 ${t('pvp.f.kind.war')}` : `⚔️ ${t('pvp.f.kind.week')}`;
}

function headHtml(army: FieldSide, side: 0 | 1, hill: number): string {
  const { banner, tac, focus, boost } = army;
  const color = BANNER_COLORS[Number(banner)];
  const flag = color ? `<i class="pflag" style="background:${color}"></i> ` : '';
  const facts = [
    isPvpTactic(tac) && `${t('pvp.f.tactic')}: ${pvpTacticLabel(tac)}`,
    isKeepFocus(focus) && focusLabel(focus),
  ].filter(Boolean);
  const drum = boost ? ' 🥁' : '';
  return `<div class="fwhead"><b>${flag}${esc(armyName(army, hill))}</b><small>${facts.join(' · ')}${drum}</small><span id="fwn${side}"></span></div>`;
}

/** Whose tactic is the better one, until the battle's end says more. */
function edgeHtml({ tac: ours }: FieldSide, { tac: theirs }: FieldSide): string {
  // Looked up from both ends, since neither tactic needs to beat the other: then the key stays
  // empty and so does the hint. With charge against wall the first test fails and the second
  // holds, so we read that we are countered.
  const key = TACTIC_BEATS[ours] === theirs ? 'counter' : TACTIC_BEATS[theirs] === ours ? 'countered' : '';
  return key && `<small class="muted">${t(`pvp.sys.${key}`)}</small>`;
}

function iconOf({ st, name, cls }: FieldFighter): string {
  if (st) return st === 1 ? '🚪' : '💠';
  return bossIconOf(name) ?? CLASS_BY_ID[cls]?.icon ?? '❔';
}

function tileHtml(viewer: FightViewer, side: 0 | 1, i: number): string {
  const fighter = viewer.f[side][i];
  if (!fighter) return '';
  const { name, st, level } = fighter;
  const giant = isColossus(fighter);
  const owner = viewer.ownerOf(side, i);
  const facts = [esc(armyLabel(name, viewer.r.hill)), st ? '' : levelLabel(level), owner].filter(Boolean);
  // `my` needs the side as well as the place, because the same place exists in both armies.
  const cls = [
    'ft',
    giant && 'kolos kwait',
    side !== viewer.side && 'foe',
    side === viewer.side && viewer.my.has(i) && 'my',
    st && 'kp-st',
  ];
  // A Colossus shows its own name and icon, not those of the fighter, his level or his owner.
  const title = giant ? esc(t('uzay.kolos.name')) : facts.join(' · ');
  return `<div class="${cls.filter(Boolean).join(' ')}" id="${tileId(side, i)}" title="${title}">${giant ? '🤖' : iconOf(fighter)}<i></i></div>`;
}

function rowsHtml(viewer: FightViewer, side: 0 | 1): string {
  const rows: [string, string] = ['', ''];
  viewer.f[side].forEach((fighter, i) => {
    rows[fieldLine(fighter.cls)] += tileHtml(viewer, side, i);
  });
  // Row 0 has to touch the middle. The foe stands above it, so his rows 0, 1 become 1, 0, while
  // ours below keep their order. The tiles have their ids by now, so each still stands for the
  // same fighter.
  if (side !== viewer.side) rows.reverse();
  return rows.map((row) => `<div class="fwrow">${row}</div>`).join('');
}

export function boardHtml(viewer: FightViewer): string {
  const { r, side, live, speed, f } = viewer;
  const { input, hill, kind } = r;
  const foe = other(side);
  const armies = [input.a, input.b] as const;
  const speeds = SPEEDS.map(
    (n) => `<button class="btn sm${n === speed ? ' on' : ''}" data-fw="${n}">${n}×</button>`,
  ).join('');
  const watch = esc(t(kind === 'keep' ? 'keep.w.3dTitle' : 'pvp.w.3dTitle'));
  // The larger army sets the size for both, so 5 against 30 gives small tiles on either side.
  const most = Math.max(f[0].length, f[1].length);
  const back = viewer.host.back ? `<button class="btn" data-fw="back">⚔️ ${t('pvp.btn')}</button>` : '';
  const size = most > MANY ? ' many' : most <= FEW ? ' few' : '';
  return `<h2>${titleOf(r)}</h2><div id="fwatch" class="fwatch${size}">
    <div class="fwboard">${headHtml(armies[foe], foe, hill)}${rowsHtml(viewer, foe)}
      <div class="fwmid"><span id="fwclock"></span><span class="bar"><i id="fwprog"></i></span><b id="fwlive">${live ? `🔴 ${t('pvp.live')}` : ''}</b></div>
      ${rowsHtml(viewer, side)}${headHtml(armies[side], side, hill)}</div>
    <div class="fwtell"><div id="fwres">${edgeHtml(armies[side], armies[foe])}</div><div id="fwlog"></div></div></div>
    <div class="acts">${live ? '' : `${speeds}<button class="btn sm" data-fw="end">⏭</button>`}<button class="btn" data-fw="3d" title="${watch}">🎥 ${t('pvp.w.3d')}</button>${back}<button class="btn gold" data-act="closeModal">${t('ui.common.close')}</button></div>`;
}
