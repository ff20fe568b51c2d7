import { expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { HOUR_MS } from '../../core/spans';
import { RACE_THEMES, raceSlot } from '../../game/online/race';
import type { RaceRecord } from '../../net/records/race';
import { RaceWindow } from './race';
import { raceEntry } from './racehtml';

vi.mock('../window', () => ({
  PanelWindow: class {
    el = { addEventListener() {} };
    render() {}
  },
}));

const slotOf = (theme: string): number => {
  for (let now = 0; now < 10 * 24 * HOUR_MS; now += HOUR_MS) if (raceSlot(now).theme === theme) return now;
  throw new Error(`There is no slot of ${theme}.`);
};

test.each([
  [{}, 'race.noAlly', ['ally']],
  [{ ally: 0 }, 'race.noRealm', []],
])('the race calls a lord with %o only to slots in which he can score, and says why not', (more, note, shut) => {
  const me = (): RaceRecord => ({ n: 0, pts: 0, got: 0, day: 0, kinds: {}, cfg: null, ...more });
  const entries = RACE_THEMES.map((theme) => raceEntry({ me, now: () => slotOf(theme), twoCities: () => false }));
  const dull = RACE_THEMES.filter((_, i) => !entries[i]?.control?.includes('gold'));
  expect(dull).toEqual(shut);
  expect(entries.some((entry) => entry?.about.includes(t(note)))).toBe(true);
});

test('the empty table of a lord without a region doesn’t stand for that of all lords', () => {
  const race = new RaceWindow({ region: () => -1, ask: () => true } as unknown as ConstructorParameters<
    typeof RaceWindow
  >[0]);
  race.onBoard({ sc: 'slot', reg: 'me', top: [], total: 0 });
  expect(race.board?.total).toBe(0);
  race.tab = 'all';
  expect(race.board).toBeUndefined();
});
