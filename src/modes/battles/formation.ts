import type { FieldFighter } from '../../core/types/battle';
import { isColossus } from '../../game/battles/battlefns';
import { fieldLine } from '../../game/battles/resolve';

/** Where everybody stands when a battle begins, seen from its middle. */

export interface Standing {
  /** Away from the middle on the own side, across, and how much farther back a wave starts. */
  sep: number;
  off: number;
  back: number;
}

const STRUCTURE_SEP = 1.6;
const STRUCTURE_GAP = 6;
const FIRST_ROW = { plain: 2.2, behindGate: 4.4 } as const;
/** A row takes so many, and is no wider than this. */
const ROW_MOST = 13;
const ROW_WIDTH = 15.5;
const SMALL = 0.38;
/** Monsters from this radius on stand in a row of their own. */
const BIG = 1.2;
const WAVE_SEP = 1.3;

const place = (sep: number, off: number, back = 0): Standing => ({ sep, off, back });

/** Puts bodies side by side around the middle; tells the middle of each. */
function spreadRow(widths: readonly number[]): number[] {
  let at = -widths.reduce((sum, width) => sum + width, 0) / 2;
  return widths.map((width) => {
    at += width;
    return at - width / 2;
  });
}

function plainRow(fighters: readonly FieldFighter[], radii: readonly number[]): Standing[] {
  const radius = (i: number): number => radii[i] ?? SMALL;
  const offs = spreadRow(fighters.map((_, i) => Math.max(1.05, 2 * radius(i) + 0.15)));
  return fighters.map((fighter, i) => {
    const sep = fighter.mon && !isColossus(fighter) ? 3.84 : 1.6 + Math.max(0, radius(i) - 0.6);
    return place(sep, offs[i] ?? 0);
  });
}

interface Row {
  readonly members: number[];
  readonly widths: number[];
  readonly widest: number;
}

function cutRows(members: readonly number[], radius: (i: number) => number): Row[] {
  const rows: { members: number[]; widths: number[]; widest: number; sum: number }[] = [];
  for (const i of members) {
    const width = Math.max(1.15, 2 * radius(i) + 0.2);
    let row = rows.at(-1);
    if (!row || row.members.length >= ROW_MOST || row.sum + width > ROW_WIDTH) {
      row = { members: [], widths: [], widest: 0, sum: 0 };
      rows.push(row);
    }
    row.members.push(i);
    row.widths.push(width);
    row.sum += width;
    row.widest = Math.max(row.widest, radius(i));
  }
  return rows;
}

/** Beside the great beasts, one to each side in turn. */
function besideBeasts(widths: readonly number[], half: number): number[] {
  const reach = [half, half];
  return widths.map((width, k) => {
    const side = k % 2;
    const at = (reach[side] ?? half) + width / 2;
    reach[side] = (reach[side] ?? half) + width;
    return side === 0 ? at : -at;
  });
}

function battleRows(fighters: readonly FieldFighter[], radii: readonly number[]): Standing[] {
  const radius = (i: number): number => radii[i] ?? SMALL;
  const all = fighters.map((_, i) => i);
  const structures = all.filter((i) => fighters[i]?.st);
  const first = structures.length ? FIRST_ROW.behindGate : FIRST_ROW.plain;
  const standing = fighters.map(() => place(first, 0));
  structures.forEach((i, k) => {
    standing[i] = place(STRUCTURE_SEP, (k - (structures.length - 1) / 2) * STRUCTURE_GAP);
  });
  const free = all.filter((i) => !fighters[i]?.st && !isColossus(fighters[i]));
  const beasts = free.filter((i) => fighters[i]?.mon && radius(i) >= BIG);
  const beastWidths = beasts.map((i) => 2 * radius(i) + 0.6);
  const half = beastWidths.reduce((sum, width) => sum + width, 0) / 2;
  spreadRow(beastWidths).forEach((off, k) => {
    const i = beasts[k] ?? 0;
    standing[i] = place(first + radius(i) - 0.4, off);
  });

  let d = first;
  let before: number | null = null;
  let rowNumber = 0;
  for (const line of [0, 1]) {
    const members = free.filter((i) => !beasts.includes(i) && fieldLine(fighters[i]?.cls ?? '') === line);
    for (const { members: row, widths, widest } of cutRows(members, radius)) {
      d += before === null ? Math.max(0, widest - SMALL) : before + widest + 0.5;
      before = widest;
      const shift = !beasts.length && rowNumber % 2 === 1 && widest < 0.6 ? 0.35 : 0;
      const offs = beasts.length ? besideBeasts(widths, half) : spreadRow(widths);
      row.forEach((i, k) => {
        standing[i] = place(d, (offs[k] ?? 0) + shift);
      });
      rowNumber++;
    }
    if (members.length) d += 0.7;
  }
  return standing;
}

/** In one row, or in rows by battle line: structures first, fighters hand to hand, then those who shoot. */
export function lineFormation(
  fighters: readonly FieldFighter[],
  formation: boolean,
  radii: readonly number[],
): Standing[] {
  return formation ? battleRows(fighters, radii) : plainRow(fighters, radii);
}

/** Allied lords' troops, one behind the other. */
export function waveFormation(
  fighters: readonly FieldFighter[],
  radii: readonly number[],
  waves: readonly number[],
  count: number,
  spacing: number,
): Standing[] {
  const standing = fighters.map(() => place(1.6, 0));
  for (let wave = 0; wave < count; wave++) {
    const members = fighters.flatMap((_, i) => (Math.max(0, waves[i] ?? 0) === wave ? [i] : []));
    const rows = lineFormation(
      members.flatMap((i) => fighters[i] ?? []),
      false,
      members.map((i) => radii[i] ?? SMALL),
    );
    const back = (wave - (count - 1) / 2) * spacing - WAVE_SEP * wave;
    rows.forEach(({ sep, off }, k) => {
      standing[members[k] ?? 0] = place(sep + WAVE_SEP * wave, off, back);
    });
  }
  return standing;
}
