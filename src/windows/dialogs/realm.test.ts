/*
 * Plays the window code against two linked cities while the new one is on view, and checks which
 * city each action reaches. inRealm builds both cities afresh for each test and hands out a Ui
 * whose toasts, selections and city changes end up in lists. The tests run an action or a gem
 * result, then compare those lists or the heroes of both cities.
 */
import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import {
  dispatchCommand,
  type GivenArgs,
  type OrderOutcome,
  type PlayerOrderName,
  packOrder,
} from '../../game/orders/commands';
import { LATER_WINDOWS } from '../laterwindows';
import { Ui } from '../ui';
import type { UiView } from '../uitypes';
import { addWindows } from '../windows';
import { gemResult } from './reward';

/** The lord looks at his city of the New Realm while something waits in the old one. */

class RealmUi extends Ui {
  /**
   * Both act and select write here, so an empty list shows that neither was called.
   */
  readonly selected: unknown[] = [];
  readonly told: string[] = [];
  toast(text: string): void {
    this.told.push(text);
  }
  act(name: string, value = ''): void {
    this.selected.push([name, value]);
  }
  select(thing: unknown): void {
    this.selected.push(thing);
  }
  noteEvents(): void {}
  atPeace(): boolean {
    return true;
  }
}

const view: UiView = { selected: null, follow: null, inputLocked: false, focus() {}, invalidate() {} };
const modal = { dataset: {}, classList: { contains: () => false, remove() {} } } as unknown as HTMLElement;

function inRealm() {
  const home = newCity(3);
  const realm = newCity(4, 1);
  home.realm = realm;
  const ui = new RealmUi({} as HTMLElement, realm, view);
  addWindows(ui, LATER_WINDOWS);
  ui.modal = modal;
  ui.home = home;
  ui.exec = <N extends PlayerOrderName>(w: 0 | 1, name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(home, w, name, packOrder(name, args[0])) as OrderOutcome<N>;
  const went: string[] = [];
  // Only notes the call; the realm stays on view, so several events can be tried in a row.
  ui.onCity = (city, event) => went.push(`${city} ${event}`);
  return { ui, home, realm, went };
}

test('guests of the old city are let in there', () => {
  const { ui, home, realm } = inRealm();
  const guest = newHero(home, 5);
  home.innQ = [guest];
  ui.actions.get('innOk')?.run(String(guest.id), {} as Element);
  expect(home.heroes).toContain(guest);
  expect(realm.heroes).toEqual([]);
});

// Both turns wait in the queue until the loop runs them. Gold gets the mark of the paid city,
// while h1 alone is neither gold nor goods, so payeeMark returns an empty string and the second
// toast names no city.
test('what a turn of the wheel paid with gems brings names the old city, where it lies', () => {
  const { ui } = inRealm();
  for (const got of [{ gold: 600 }, { h1: 1 }]) gemResult(ui, 'spin', 0, { spin: { idx: 0, got } });
  for (const turn of ui.queued) turn();
  expect(ui.told).toEqual([expect.stringContaining('Old Realm: '), expect.not.stringContaining('Old Realm')]);
});

// The last two entries come from opening the cube and its shop, in that order.
test('events of the old city lead to it, not to a place or creature of this one', () => {
  const { ui, went } = inRealm();
  for (const place of ['wb', 'turtle', 'kup', 'party']) ui.actions.get('evGo')?.run(place, {} as Element);
  ui.windows.cube.open();
  ui.windows.cube.openShop();
  expect(went).toEqual(['0 wb', '0 turtle', '0 kup', '0 party', '0 kup', '0 kupShop']);
  expect(ui.selected).toEqual([]);
});

test('whoever has chosen a gate of the New Realm in the old city stands before it on arrival', () => {
  const { ui, went } = inRealm();
  ui.actions.get('evGo')?.run('tz 0', {} as Element);
  expect([ui.selected, went]).toEqual([[['focusDungeon', '0']], []]);
});
