/*
 * Turns the table of plot slots into groups placed and turned on the ground, and gives plots and
 * zones their labels. Plots are pushed in slot order and zone labels follow the order of the
 * zones.
 */
import { Group } from 'three';
import { isDistrictSlot, isDoublePlot, isRealmSlot, isWallSlot, PLOT_SLOTS, polarPoint } from '../core/layout';
import type { CityView } from './city';
import { makeLabel } from './labelkit';

/** What stands in the city and never moves. */

export function buildCity(view: CityView): void {
  PLOT_SLOTS.forEach((slot, id) => {
    const group = new Group();
    const [x, z] = polarPoint(slot.r, slot.a);
    group.position.set(x, 0, z);
    // Turns local +x toward the origin; plot 0 has a fixed quarter turn instead.
    group.rotation.y = id === 0 ? -Math.PI / 2 : Math.atan2(z, -x);
    group.userData.pick = { kind: 'plot', id };
    const later = isDistrictSlot(id) || isDoublePlot(id);
    // A group kept out of the scene is still pushed below, so later plots don't shift against
    // their slot ids.
    if (!later && (view.realm || !(isRealmSlot(id) || isWallSlot(id)))) view.scene.add(group);
    view.plots.push({ group, key: '', label: makeLabel(view, 'lbl bld'), top: 0 });
  });
}

export function buildZones(view: CityView): void {
  view.zoneLabels = view.zones.map(() => makeLabel(view, 'lbl zone'));
}
