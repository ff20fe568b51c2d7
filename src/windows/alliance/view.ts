import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type {
  AllianceMember,
  AllianceProfile,
  AllianceRecord,
  AllianceState,
  AllianceSummary,
} from '../../net/records/alliance';
import type { WarState } from '../../net/records/war';
import {
  asks,
  type ButtonOptions,
  cxDesc,
  cxHead,
  cxIconButton,
  cxLine,
  cxStat,
  data,
  leadsBack,
  type StatOptions,
  splitEmoji,
  statChip,
  sureLabel,
  tipped,
} from '../kit/kit';
import { allyBannerColor, stakeBadge } from '../kit/labels';

/** What the views of the alliance window see, and the pieces that both layouts share. */

export const ALLY_TABS = ['info', 'members', 'help', 'quests', 'hunt', 'grow', 'war', 'manage'] as const;
export type AllyTab = (typeof ALLY_TABS)[number];
export type TextBlock = 'rules' | 'about';

/** What the player has opened, chosen and armed in the window. */
export interface AllianceChoices {
  tab: AllyTab;
  huntView: 'hunt' | 'shop';
  /** The party for the Abyss is being chosen. */
  abyPick: boolean;
  editing: TextBlock | null;
  /** Alliances that can be joined; null until the server has told. */
  list: readonly AllianceSummary[] | null;
  listErr: boolean;
  /** An operation is under way. */
  busy: boolean;
  /** A button that waits for its second press: action and value. */
  armed: string;
  /** The lord of whom more is shown: an applicant, or a member and what can be done with him. */
  open: number;
  /** The founding of an alliance has been offered, and stays so. */
  offered: boolean;
  /** Where each member stands in the list. */
  readonly places: Map<number, number>;
}

export interface AllianceView extends Readonly<AllianceChoices> {
  readonly cards: boolean;
  /** Server time. */
  readonly now: number;
  /** The player himself; 0 before the server has told. */
  readonly me: number;
  readonly home: City;
  readonly state: AllianceState;
  readonly war: WarState | null;
  /** Members can be sent caravans. */
  readonly caravans: boolean;
  /** Requests that the player can still answer, and what calls him to the war. */
  readonly helps: number;
  readonly alarms: number;
}

/** The card of any alliance, while it is fetched, or when it can't be. */
export type ShownProfile = AllianceProfile | 'loading' | 'err';

// Buttons

interface AllyButtonOptions extends ButtonOptions {
  /** Further attributes, such as the name that goes with an id. */
  readonly more?: Readonly<Record<string, string | number>>;
}

type Pressed = Pick<AllianceView, 'cards' | 'busy' | 'armed'>;
type Value = string | number;

const isArmed = ({ armed }: Pressed, action: string, value: Value): boolean => armed === `${action}:${value}`;
const moreOf = (more: AllyButtonOptions['more'] = {}): string =>
  Object.entries(more)
    .map(([name, value]) => ` data-${name}="${esc(value)}"`)
    .join('');

function button(v: Pressed, cls: string, action: string, value: Value, label: string, o: AllyButtonOptions): string {
  return `<button class="${cls}" data-y="${action}" data-v="${esc(value)}"${data('cost', o.cost)}${asks(o.sure)}${leadsBack(o.back)}${moreOf(o.more)}${tipped(o.title, o.dis || v.busy)}>${label}</button>`;
}

/** With words on it. */
export function btn(v: Pressed, action: string, value: Value, label: string, o: AllyButtonOptions = {}): string {
  const armed = isArmed(v, action, value);
  const cls = `btn sm ${armed ? 'red' : (o.cls ?? '')}`.trim();
  return button(v, cls, action, value, armed ? sureLabel(t('ally.sure'), label) : label, { ...o, sure: armed });
}

/** With no more than a sign; what it does stands in its title. */
export function signBtn(
  v: Pressed,
  action: string,
  value: Value,
  icon: string,
  title: string,
  o: AllyButtonOptions = {},
): string {
  const armed = isArmed(v, action, value);
  const cls = `${v.cards ? 'cxib' : 'btn sm'} ${armed ? 'red' : (o.cls ?? '')}`.trim();
  return button(v, cls, action, value, armed ? '❓' : icon, {
    ...o,
    sure: armed,
    title: armed ? t('ally.sure') : title,
  });
}

/** A big one with a sign and a word. */
export function tileBtn(
  v: Pressed,
  action: string,
  value: Value,
  icon: string,
  caption: string,
  o: AllyButtonOptions & { readonly tag?: Value } = {},
): string {
  const { tag = '' } = o;
  if (!v.cards) return btn(v, action, value, `${icon} ${caption}${tag === '' ? '' : ` · ${tag}`}`, o);
  const armed = isArmed(v, action, value);
  const cls = armed ? 'red' : (o.cls ?? '');
  const look = { at: 'y', cls, tag, sure: armed, cost: o.cost, dis: o.dis || v.busy };
  return cxIconButton(action, value, armed ? '❓' : icon, armed ? t('ally.sure') : caption, o.title ?? '', look);
}

// What both layouts write their own way

/** The alliance's banner. */
export const clothHtml = ({ id, bn }: Pick<AllianceSummary, 'id' | 'bn'>, text = ''): string =>
  `<span class="cloth" style="--c:${allyBannerColor(bn, id)}">${esc(text)}</span>`;

export const LOADING = (): string => `<p class="muted">${t('ally.loading')}</p>`;

/** An explanation; cards fold it away. */
export const note = ({ cards }: Pick<AllianceView, 'cards'>, text: string): string =>
  cards ? cxDesc(text) : `<p class="wnote muted">${text}</p>`;

export const head = (title: string, right = ''): string => cxHead(title, right);
export const line = cxLine;

export const columns = ({ cards }: Pick<AllianceView, 'cards'>, ...parts: readonly string[]): string =>
  cards ? `<div class="cx2">${parts.map((part) => `<div>${part}</div>`).join('')}</div>` : parts.join('');

type Stat = readonly [icon: string, label: string, value: Value, options?: StatOptions];
export function stats({ cards }: Pick<AllianceView, 'cards'>, ...list: readonly Stat[]): string {
  if (cards) return `<div class="cxg">${list.map((stat) => cxStat(...stat)).join('')}</div>`;
  const chips = list.map(([icon, label, value, o]) => statChip(icon, label, value, o?.alert ? 'bad' : ''));
  return `<div class="ssts">${chips.join('')}</div>`;
}

// People

/** Those who have a city in the New Realm. */
export const realmsIn = ({ members }: Pick<AllianceRecord, 'members'>): number =>
  members.filter(({ realm }) => realm).length;

export const isStaff = (role: string): boolean => role === 'leader' || role === 'officer';
export const roleText = (role: string) => t(`ally.role.${role}`);
/** A plain member has no sign. */
export const roleIcon = (role: string): string => splitEmoji(roleText(role))[0];
const ROLES = ['leader', 'officer', 'member'];
export const byRole = (a: Pick<AllianceMember, 'role'>, b: Pick<AllianceMember, 'role'>): number =>
  ROLES.indexOf(a.role) - ROLES.indexOf(b.role);

export const nameHtml = ({ name, st }: { readonly name: string; readonly st?: number }): string =>
  esc(name) + stakeBadge(st);

/** A part of a whole in percent, as bars take it. */
export const percent = (part: number, whole: number): number =>
  Math.min(100, Math.max(0, Math.round((part / Math.max(1, whole)) * 100)));

/** A minute at the least: nothing is over that is still shown. */
export const leftText = (ms: number) => durationText(Math.max(MINUTE_MS, ms));
