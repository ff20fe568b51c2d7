import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import {
  DELVE,
  isKeepFocus,
  isKeepUpgrade,
  KEEP_CAMPS,
  KEEP_FOCUS_ICONS,
  KEEP_NAME_TAGS,
  KEEP_PASS_ICON,
  KEEP_ROOM_BOSSES,
  KEEP_ROOMS,
  KEEP_UPGRADE_ICONS,
  KEEP_ZONE_ICONS,
  KEEP_ZONES,
  type KeepFocus,
  type KeepId,
  type KeepUpgrade,
  keepName,
  keepZoneCount,
} from '../../core/tables/keep';
import { isPvpTactic, PVP_TACTIC_ICONS } from '../../game/online/pvp';
import { POTIONS } from '../../game/vale/numbers';
import type { Health, KeepEvent } from '../../net/records/keep';
import { hillName } from '../kit/labels';
import { refusalText } from '../kit/refusals';

/** What things of the war for the Sky Keeps are called, in its panel, its live view and the reports. */

/** Milliseconds between two questions how the keeps stand, during a war and in peace. */
export const KEEP_POLL_ACTIVE = 3000;
export const KEEP_POLL_IDLE = 30_000;

export const keepErrorText = (code: string) => refusalText('keep', code);

export const focusLabel = (focus: KeepFocus): string => `${KEEP_FOCUS_ICONS[focus]} ${t(`keep.focus.${focus}`)}`;
export const upgradeLabel = (kind: KeepUpgrade): string => `${KEEP_UPGRADE_ICONS[kind]} ${t(`keep.upg.${kind}`)}`;

// Who fights

const roomBoss = (id: string) => KEEP_ROOM_BOSSES.flat().find((boss) => boss.id === id);
export function bossLabel(id: string): string {
  const boss = roomBoss(id);
  return boss ? `${boss.icon} ${t(`keep.boss.${id}`)}` : '?';
}

const BOSS = '#b:';
/** Nothing for an army that isn't a boss of the keep's rooms. */
export const bossIconOf = (army: string): string | undefined =>
  army.startsWith(BOSS) ? roomBoss(army.slice(BOSS.length))?.icon : undefined;

const ARMIES: ReadonlyMap<string, string> = new Map([
  [KEEP_NAME_TAGS.side, 'keep.ui.guards'],
  [KEEP_NAME_TAGS.warden, 'keep.ui.warden'],
  [KEEP_NAME_TAGS.npc, 'keep.ui.npc'],
  [KEEP_NAME_TAGS.gate, 'keep.ui.gate'],
  [KEEP_NAME_TAGS.stone, 'keep.ui.stone'],
  ['#ba', 'keep.ui.minion'],
]);

/** An army that is no player's has a text in place of its tag; names of players come back as they are, not as markup. */
export function armyLabel(id: string, hill = -1): string {
  if (id === '#ai') return t('pvp.aiArmy');
  if (id === '#g') return t('pvp.guard', { hill: hill >= 0 ? hillName(hill) : '' });
  const key = ARMIES.get(id);
  if (key) return t(key);
  if (id.startsWith(BOSS)) return t(`keep.boss.${id.slice(BOSS.length)}`);
  return id === '#kolos' ? t('uzay.kolos.name') : id;
}

// Zones and gates

/** The Hidden Passage comes after the last zone. */
export function zoneIcon(keep: KeepId, zone: number): string {
  if (zone === keepZoneCount(keep)) return KEEP_PASS_ICON;
  return KEEP_ZONE_ICONS[KEEP_ZONES[keep]?.[zone]?.kind ?? 'in'];
}

/** By its direction, north first. */
export const innerGateLabel = (dir: number) => t('keep.zone.igate', { dir: t(`keep.dir.${dir}`) });

/** Also of the camps before the gates and the boss rooms, which battles count among the zones. */
export function keepZoneName(keep: KeepId, zone: number) {
  const dir = (gate: number): { dir: string } => ({ dir: t(`keep.dir.${gate}`) });
  if (zone >= KEEP_ROOMS) {
    const boss = KEEP_ROOM_BOSSES[keep]?.[zone - KEEP_ROOMS];
    return boss ? t('keep.zone.room', { boss: bossLabel(boss.id) }) : '?';
  }
  if (zone >= KEEP_CAMPS) return t('keep.zone.camp', dir(zone - KEEP_CAMPS));
  if (zone === keepZoneCount(keep)) return t('keep.zone.pass');
  const { kind, gate = 0 } = KEEP_ZONES[keep]?.[zone] ?? {};
  return kind ? t(`keep.zone.${kind}`, kind === 'gate' ? dir(gate) : {}) : '?';
}

/** Adds to what the server tells of the war the words that a reader needs. */
export function keepEventText(args: Record<string, string | number>): void {
  const { kp, z, g, gold, tac, focus, u, b } = args;
  if (typeof kp !== 'number') return;
  const keep = kp === 1 ? 1 : 0;
  args['keep'] = keepName(keep);
  if (typeof z === 'number') {
    const inner = typeof g === 'number' && KEEP_ZONES[keep]?.[z]?.kind === 'in';
    args['zone'] = inner ? innerGateLabel(g) : keepZoneName(keep, z);
  }
  if (typeof gold === 'number') args['gold'] = fmtNum(gold);
  if (isPvpTactic(tac)) args['tac'] = `${PVP_TACTIC_ICONS[tac]} ${t(`pvp.tac.${tac}`)}`;
  if (isKeepFocus(focus)) args['focus'] = focusLabel(focus);
  if (isKeepUpgrade(u)) args['upg'] = upgradeLabel(u);
  if (typeof b === 'string') args['boss'] = bossLabel(b);
}

/** The text of an event. Of an older raid nobody knows who has won it. */
export function keepEventKey({ k, a }: KeepEvent): string {
  const won = k === 'raid' ? a?.['won'] : undefined;
  return `keep.ev.${won === undefined ? k : won ? 'raidWon' : 'raidHeld'}`;
}

/** How an attempt on the Hidden Passage goes, and what it is for. */
export const passageRules = () =>
  t('keep.ui.delveHint', { n: DELVE.n, m: DELVE.t / 60, pots: POTIONS.start, sab: Math.round(100 * DELVE.sab) });

/** How many inner gates still stand. */
export function innerGatesText({ ig }: { readonly ig?: readonly Health[] }): string {
  return ig?.length ? `🚪${ig.filter(([hp]) => hp > 0).length}/${ig.length}` : '';
}

export const nickHtml = ({ nick }: { readonly nick?: string }): string =>
  nick ? ` <i class="kp-nick">«${esc(nick)}»</i>` : '';

/** Reads "keep:zone", as buttons carry it. */
export function parseKeepZone(text: string): { keep: KeepId; z: number | null } {
  const [keep, zone = ''] = text.split(':');
  const z = Number(zone);
  return { keep: Number(keep) === 1 ? 1 : 0, z: zone.trim() && Number.isFinite(z) ? z : null };
}

/** True once on each device: how the war works is told to newcomers. */
export function keepHowOnce(): boolean {
  try {
    if (localStorage.getItem('vd_keephow')) return false;
    localStorage.setItem('vd_keephow', '1');
    return true;
  } catch {
    return false;
  }
}
