/*
 * Measures what one zone is worth to a realm by playing the same save twice, with the zone closed
 * and with it open. The save is caught by letting a lord play day after day until he orders the
 * unlocking. Each row then loads its own copy, runs the ticks with no lord's orders given, and
 * turns the sums into rates a minute or an hour.
 */
import { earnedIn } from '../../src/core/formulas/income';
import type { City } from '../../src/core/types/city';
import { loadCity } from '../../src/game/saves/migrate';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { table } from './chronicle';
import { liveThrough } from './life';
import { cityPair } from './pair';

/**
 * What the last ground of the New Realm brings a city that has just opened it, beside the same city without it, nobody ruling:
 * `npm run play -- voidgate [hours] [seeds]`.
 */

const VOID_GATE = 5;
const TICKS_A_MINUTE = 1200;
const LOOK_TICKS = 200;
const DAYS_MOST = 15;

/** The save of a lord's two cities on the day on which he opens it. */
function openedByItsLord(): string {
  const root = cityPair('coast');
  let save = '';
  for (let day = 1; day < DAYS_MOST && !save; day++) {
    const order = ({ command, args }: { command: string; args: readonly unknown[] }, city: City): void => {
      // The whole root is written down as text at the moment of the order, so later play can't
      // change it.
      if (city === root.realm && command === 'unlock' && args[0] === VOID_GATE) save = JSON.stringify(root);
    };
    liveThrough(day + 1, 7, { order }, { root, day });
  }
  if (!save) throw new Error(`The Void Gate is still closed after ${DAYS_MOST} days.`);
  return save;
}

interface Fortune {
  earned: number;
  minutes: number;
  /** Deaths while besiegers were there. */
  besieged: number;
  hunting: number;
  there: number;
}

/** One row: what a stretch of time did to the New Realm. */
function live(save: string, open: boolean, hours: number, seed: number): (string | number)[] {
  const root = loadCity(JSON.parse(save));
  const realm = root?.realm;
  const gate = realm?.zones[VOID_GATE];
  if (!root || !realm || !gate) throw new Error('The save was refused.');
  // Set for both rows, so it doesn't matter what the save itself says; with equal seeds this flag
  // is the one difference between them.
  gate.unlocked = open;
  realm.rng = seed;
  const { treasury, totals, siege } = realm;
  const before = { deaths: totals.deaths, wave: siege?.wave ?? 0, lost: siege?.lost ?? 0 };
  const fortune: Fortune = { earned: 0, minutes: 0, besieged: 0, hunting: 0, there: 0 };
  let book = realm.income;
  let fallen = totals.deaths;
  for (let i = 0; i < 60 * hours * TICKS_A_MINUTE; i++) {
    gameTick(root, i);
    // Deaths are taken as the growth since the last tick. The mark below must move on in peace,
    // too, or the first tick of a siege would be charged with all deaths before it.
    if (realm.siege?.active) fortune.besieged += totals.deaths - fallen;
    fallen = totals.deaths;
    // A new income object means that the minute's book is closed, so the old one is added up
    // whole. The book still open at the end is left out of both sum and count.
    if (realm.income !== book) {
      fortune.earned += earnedIn(book);
      fortune.minutes++;
      book = realm.income;
    }
    // One look in 200 ticks makes six a minute, at 1200 ticks each.
    if (i % LOOK_TICKS > 0) continue;
    for (const { state, zone } of realm.heroes) {
      if (state !== 'hunting' || zone < 0) continue;
      fortune.hunting++;
      if (zone === VOID_GATE) fortune.there++;
    }
  }
  return [
    open ? 'open' : 'closed',
    Math.round(fortune.earned / fortune.minutes),
    Math.round((realm.treasury - treasury) / fortune.minutes),
    Math.round((totals.deaths - before.deaths) / hours),
    Math.round(fortune.besieged / hours),
    `${(realm.siege?.lost ?? 0) - before.lost} of ${(realm.siege?.wave ?? 0) - before.wave}`,
    Math.round((100 * fortune.there) / Math.max(1, fortune.hunting)),
  ];
}

export function play([hours = '2', seeds = '1']: readonly string[] = []): void {
  const save = openedByItsLord();
  setEffects(false);
  const rows: (string | number)[][] = [];
  for (let seed = 1; seed <= Number(seeds); seed++) {
    // Closed and open stand next to each other under the same seed, so each pair of rows can be
    // compared directly.
    for (const open of [false, true]) rows.push(live(save, open, Number(hours), seed));
  }
  table(['Void Gate', 'earned/min', 'gain/min', 'deaths/h', 'in sieges', 'sieges lost', 'hunting there %'], rows);
}
