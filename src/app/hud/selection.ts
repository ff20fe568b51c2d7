import { playCue } from '../../art/sound/mixer';
import { BAZAAR_SECTOR, PLOT_SLOTS, polarPoint } from '../../core/map/layout';
import { zoneCentre } from '../../core/map/zonegeo';
import { cityZones } from '../../core/tables/zones';
import type { Selection } from '../../core/types/selection';
import { cubeGateSpot } from '../../game/cube/record';
import { dungeonGatePoint } from '../../game/dungeon/talismans';
import { moveBlock } from '../../game/town/build';
import { openModal } from '../../windows/dialogs/frame';
import { swapHtml } from '../../windows/dialogs/swap';
import { renderSide } from '../../windows/selection/frame';
import type { GameUi } from '../gameui';
import { onPhone } from './places';

/** With a move pending, the plot that is picked next is where the building goes, but not one that a button leads to. */
function finishMove(ui: GameUi, picked: Selection | null, led: boolean): Selection | null {
  const from = ui.moveFrom;
  if (from < 0) return picked;
  ui.moveFrom = -1;
  ui.cache = new WeakMap();
  if (led || picked?.kind !== 'plot' || picked.id === from) return picked;
  if (ui.s.plots[picked.id]?.type && moveBlock(ui.s, from, picked.id) === undefined) {
    openModal(ui, swapHtml(ui.s, from, picked.id));
    return { kind: 'plot', id: from };
  }
  if (!ui.order('move', { from, to: picked.id })) return { kind: 'plot', id: from };
  playCue('build');
  return picked;
}

function clearPanels(ui: GameUi): void {
  ui.windows.side.fold();
  ui.side.classList.remove('sdesc');
  // The next panel starts at its top, however far the last one was scrolled.
  ui.side.querySelector('.body')?.scrollTo(0, 0);
  ui.cache.delete(ui.side);
  ui.cache.delete(ui.selbar);
}

/** Where the camera finds it. */
function placeOf({ s }: GameUi, { kind, id }: Selection): readonly [x: number, z: number] | undefined {
  switch (kind) {
    case 'hero':
    case 'monster': {
      const one = (kind === 'hero' ? s.heroes : s.monsters).find((each) => each.id === id);
      return one && [one.x, one.z];
    }
    case 'plot': {
      const slot = PLOT_SLOTS[id];
      return slot && polarPoint(slot.r, slot.a);
    }
    case 'zone': {
      const zone = cityZones(s)[id];
      return zone && zoneCentre(zone);
    }
    case 'bazaar': {
      const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
      return polarPoint((r0 + r1) / 2, (a0 + a1) / 2);
    }
    case 'kup': {
      const { x, z } = cubeGateSpot(s);
      return [x, z];
    }
    case 'tz':
      return dungeonGatePoint(s, id);
    default:
      return undefined;
  }
}

/** A dungeon's gate looks toward the city; from beside that line one sees into it. */
const gateSide = (x: number, z: number): number => Math.atan2(-x, -z) + 0.5;

export function selectThing(ui: GameUi, selection: Selection | null, focus: boolean): void {
  if (selection?.kind !== 'kup') ui.windows.cube.isOpen = false;
  const sel = finishMove(ui, selection, focus);
  if (!(sel?.kind === 'plot' && sel.id === ui.windows.side.advRec?.plot)) ui.windows.side.advRec = null;
  const at = focus && sel ? placeOf(ui, sel) : undefined;
  ui.view.selected = at && sel ? { ...sel, at } : sel;
  // The camera stays with a hero only while nothing else is looked at.
  if (sel?.kind !== 'hero' || sel.id !== ui.view.follow) ui.view.follow = null;
  clearPanels(ui);
  ui.dirty = true;
  if (!sel) {
    ui.side.classList.remove('show');
    ui.selbar.className = '';
    ui.root.classList.remove('selon', 'hsel');
    ui.onPanelUp?.();
    return;
  }
  // Its bar would lie over the last button of an event that is being read.
  if (onPhone()) ui.eventCard.evOpen = '';
  if (sel.kind === 'hero') ui.windows.heroes.heroPick = sel.id;
  playCue('click');
  if (at) ui.view.focus(...at, undefined, sel.kind === 'tz' ? gateSide(...at) : undefined);
  renderSide(ui);
  // While the panel was hidden it kept its place.
  ui.side.querySelector('.body')?.scrollTo(0, 0);
  ui.onPanelUp?.();
}

/** The selected hero or monster has left the city. */
export function selectionGone(ui: GameUi): boolean {
  const sel = ui.view.selected;
  if (sel?.kind === 'hero') return !ui.s.heroes.some((hero) => hero.id === sel.id);
  return sel?.kind === 'monster' && !ui.s.monsters.some((monster) => monster.id === sel.id);
}
