/*
 * Renders war panels from fixed sample data and returns them as HTML strings: a siege card, a
 * report list, a war plan, a scout report and muster banners. The exports hand that data to the
 * imported renderers, and two of them wrap the result in container elements. Apart from the card,
 * which has its own constants, they share one timestamp taken when the module loads.
 */
import { warPlanHtml } from '../net/panels/war/plan';
import { scoutReportHtml, warReportsHtml } from '../net/panels/war/reports';
import { siegeCardHtml } from './siegecard';
import type { ReportList } from '../net/panels/war/types';
const siege = { id: 'm7', key: 'm7', march: 7, foe: 'Lord Kara', part: 'treasury', n: 12, arrive: 0, left: 100000, p: 0.4 };
const look = { open: true, mustered: false, still: true, look: true };
export const oneHtml = (): string => `<div id="banners"><div id="sgslot">${siegeCardHtml(siege, { tac: { att: 'storm', def: 'gates' }, mv: { slots: 2, att: [], def: null } }, look)}</div></div>`;
const now = Date.now();
/**
 * The cast through unknown lets this partial object pass as a ReportList. Its entries lie one
 * minute, one hour and two hours before now.
 */
const data = { list: [
  { id: 1, time: now - 60000, side: 'def', foe: 'Lord Kara', foeId: 4, part: 'treasury', won: true, gold: 1200, deadAtt: 1, deadDef: 2, seen: false, rv: true },
  { id: 2, time: now - 3600000, side: 'att', foe: 'Mira the Bold', foeId: 5, part: 'bazaar', won: true, gold: 5200, deadAtt: 1, deadDef: 2, seen: true },
  { id: 3, time: now - 7200000, side: 'att', foe: 'Mira the Bold', foeId: 5, intel: true, seen: true },
  ], tac: { att: 'storm', def: 'gates' }, mv: { slots: 2, def: null }, nem: { name: 'Lord Kara', n: 3 }, sd: 1, wall: [] } as unknown as ReportList;
export const listHtml = (): string => warReportsHtml(data, now, true);
export const planHtml = (): string => warPlanHtml(data, now);
export const scoutHtml = (): string => scoutReportHtml({ id: 3, time: now, side: 'att', foe: 'Mira', defName: 'Mira', foeId: 5, seen: true, intel: { lv: 3, heroes: 12, wall: 3, tower: [2, 4], muster: 1, tac: 'oil', guards: 2, help: 1, treasury: 12000 } } as never, now);

import { musterBanner } from '../net/panels/war/banners';
import { newCity } from '../core/newcity';
/**
 * With me set to 1, the first march comes at the viewer and its copy leaves from the viewer, so
 * both directions reach musterBanner.
 */
export const notesHtml = (): string => { const m = { id: 7, kind: 'raid', state: 'out', from: 9, fromName: 'Lord Kara', to: 1, toName: 'x', n: 12, depart: now - 100000, arrive: now + 400000, part: 'treasury' }; const list = musterBanner({ me: 1, now, marches: [m, { ...m, id: 8, from: 1, to: 5, toName: 'Mira the Bold' }], tac: { att: 'storm', def: 'gates' } } as never, now, newCity(7)).map((n) => n.html).join(''); return `<div id="banners"><div id="bnr">${list}</div></div><div id="alerts" class="panel show" style="left:0;right:auto"><h3>x</h3>${list}</div>`; };
