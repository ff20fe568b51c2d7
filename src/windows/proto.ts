import { t } from '../core/i18n';
import { readSetting, writeSetting } from '../settings/store';

/**
 * Most screens have a classic layout and the card layout. The card layout is on unless the page address carries
 * `?proto`, which also brings the switches that choose a layout for each screen.
 */

const PROTO_PANELS = [
  'hud',
  'manage',
  'zones',
  'edicts',
  'kahya',
  'projects',
  'last',
  'heroes',
  'missions',
  'arena',
  'log',
  'bld',
  'daily',
  'events',
  'offline',
  'stats',
  'ally',
  'pvp',
  'keep',
  'world',
  'age',
  'settings',
  'coll',
  'pick',
  'lords',
  'speed',
  'rank',
  'moon',
  'race',
  'friends',
  'gems',
  'reports',
  'sky',
] as const;

export type ProtoPanel = (typeof PROTO_PANELS)[number];

/** An open window above the interface: its height in the stack, the screen it shows, and how it draws itself anew. */
export interface StackWindow {
  readonly z: number;
  key(): ProtoPanel | null | undefined;
  re(): void;
}

export const windowStack = new Set<StackWindow>();

/** The screen that lies on top; of two at one height, the one that came first. */
export function topWindowKey(): ProtoPanel | null {
  let top: { readonly z: number; readonly key: ProtoPanel } | null = null;
  for (const open of windowStack) {
    const key = open.key();
    if (key && (!top || open.z > top.z)) top = { z: open.z, key };
  }
  return top?.key ?? null;
}

const STORE = 'vd_proto';

function readQuery(): string | null {
  try {
    return new URLSearchParams(location.search).get('proto');
  } catch {
    return null;
  }
}

function readSwitches(): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(readSetting(STORE) ?? '{}');
    return typeof stored === 'object' && !Array.isArray(stored) ? { ...stored } : {};
  } catch {
    return {};
  }
}

const query = readQuery();
const switches = readSwitches();

/** The page address carries the query: the switches are shown and count. */
export const protoForced = query !== null;

export const isProtoPanel = (name: string): name is ProtoPanel => (PROTO_PANELS as readonly string[]).includes(name);

/** Whether a screen uses the card layout. */
export function protoOn(panel: ProtoPanel): boolean {
  if (query === null || query === 'new') return true;
  return query !== 'old' && switches[panel] !== 0;
}

export function setProto(panel: ProtoPanel | 'all', on: boolean): void {
  for (const id of panel === 'all' ? PROTO_PANELS : [panel]) switches[id] = on ? 1 : 0;
  writeSetting(STORE, JSON.stringify(switches));
}

function pair(panel: ProtoPanel): string {
  const on = protoOn(panel);
  const button = (flag: 0 | 1, label: string): string =>
    `<button${on === (flag === 1) ? ' class="on"' : ''} data-act="proto" data-v="${panel}:${flag}">${t(label)}</button>`;
  return button(0, 'proto.old') + button(1, 'proto.new');
}

/** The switch of one screen, for the strip beside it. */
export const protoRow = (panel: ProtoPanel): string => `<span>🧪 ${t(`proto.k.${panel}`)}</span>${pair(panel)}`;

/** All switches, for the settings. */
export function protoListHtml(): string {
  const all = `<div class="pxall"><button class="btn sm" data-act="proto" data-v="all:0">${t('proto.allOld')}</button><button class="btn sm gold" data-act="proto" data-v="all:1">${t('proto.allNew')}</button></div>`;
  const rows = PROTO_PANELS.map(
    (id) => `<div class="pxrow"><span>${t(`proto.k.${id}`)}</span><div class="seg">${pair(id)}</div></div>`,
  );
  return `<div class="pxlist"><p class="snote">${t('proto.note')}</p>${all}${rows.join('')}</div>`;
}
