import type { BufferGeometry } from 'three';
import { expect, it } from 'vitest';
import { outwardShare } from '../../art/models/outward';
import type { Point } from '../../core/types/hero';
import { type CurbPiece, curbGeometry, emptyPlotBed, riverRibbon } from './groundgeo';
import { lampPostGeometry } from './lamps';

function normalsY(geometry: BufferGeometry): number[] {
  const normal = geometry.getAttribute('normal');
  return Array.from({ length: normal.count }, (_, i) => normal.getY(i));
}

function area(geometry: BufferGeometry): number {
  const p = geometry.getAttribute('position');
  let sum = 0;
  for (let i = 0; i < p.count; i += 3) {
    const [ax, az] = [p.getX(i), p.getZ(i)];
    sum += (p.getZ(i + 1) - az) * (p.getX(i + 2) - ax) - (p.getX(i + 1) - ax) * (p.getZ(i + 2) - az);
  }
  return sum / 2;
}

it.each<[string, Point[], number]>([
  [
    'straight',
    [
      [0, 0],
      [10, 0],
    ],
    20,
  ],
  [
    'a right angle',
    [
      [0, 0],
      [10, 0],
      [10, 10],
    ],
    40,
  ],
  [
    'a closed square',
    [
      [0, 0],
      [10, 0],
      [10, 10],
      [0, 10],
      [0, 0],
    ],
    80,
  ],
  [
    'a sharp turn, rounded outside',
    [
      [0, 0],
      [10, 0],
      [5, 8.66],
    ],
    39.3,
  ],
])('the river faces up and covers its width: %s', (_name, line, expected) => {
  for (const points of [line, [...line].reverse()]) {
    const river = riverRibbon(points, 2);
    expect(Math.min(...normalsY(river))).toBeGreaterThanOrEqual(0);
    expect(Math.abs(area(river) - expected)).toBeLessThan(expected * 0.03);
  }
});

it('a single point is no river', () => {
  expect(riverRibbon([[1, 1]], 4).getAttribute('position')).toBeUndefined();
});

it('a curb has its top upward whichever way it is given', () => {
  const pieces: CurbPiece[] = [
    [0, 0, 2, 0, 0, 1, 0, 1],
    [0, 0, 2, 0, 0, -1, 0, -1],
    [2, 0, 0, 0, 0, 1, 0, 1],
  ];
  for (const piece of pieces) {
    const curb = curbGeometry([piece]);
    expect(Math.min(...normalsY(curb))).toBeGreaterThan(-1e-6);
    expect(Math.max(...normalsY(curb))).toBeCloseTo(1, 5);
  }
  expect(curbGeometry([]).getAttribute('position').count).toBe(0);
});

it('bed and lamp face outward', () => {
  for (const model of [emptyPlotBed(), emptyPlotBed(true), lampPostGeometry()]) {
    expect(outwardShare(model)).toBeGreaterThan(0.999);
  }
  expect(emptyPlotBed().getAttribute('position').array).toEqual(emptyPlotBed().getAttribute('position').array);
});
