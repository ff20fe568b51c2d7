/*
 * Checks how ids and refusal codes turn into the texts that players read, and how a button's value
 * is read back, malformed input included.
 */
import { expect, test } from 'vitest';
import { allyErrText, huntErrText } from '../alliance/errors';
import { pvpErrorText, warErrText } from '../kit/labels';
import { armyLabel, keepErrorText, parseKeepZone } from './keeplabels';

test('armies that belong to no player have texts, and players keep their names', () => {
  const named = ['#b:king', '#g', '#kolos', '#ai', 'Ada <b>'].map((id) => armyLabel(id));
  // `#g` comes without a hill here, so its text must not show an unfilled placeholder.
  expect(named).toEqual(['Sky King', expect.not.stringContaining('{'), 'Colossus', 'Lords’ Army', 'Ada <b>']);
});

test.each([
  ['1:', 1, null],
  ['2:5', 0, 5],
  ['1:0', 1, 0],
  ['x:y', 0, null],
])('%j names a keep and perhaps a zone', (text, keep, z) => {
  expect(parseKeepZone(text)).toEqual({ keep, z });
});

test('only a lost line reads as one, whatever else the server refuses', () => {
  const unreached = /reach/;
  for (const tell of [keepErrorText, pvpErrorText, warErrText]) {
    expect(tell('net')).toMatch(unreached);
    // Plain objects inherit a `constructor`, so a careless lookup would find something for it. It
    // must read like any other unknown code.
    expect(tell('constructor')).toBe(tell('bad'));
    expect(tell('bad')).not.toMatch(unreached);
  }
});

test('refusals name their limits, and areas without a text borrow it', () => {
  expect(keepErrorText('passFull')).toContain('(max 4)');
  expect(warErrText('busy')).toContain('cannot raid');
  expect(warErrText('many')).toContain('12');
  expect(pvpErrorText('full')).toContain('50');
  expect(huntErrText('rate')).toBe(allyErrText('rate'));
});
