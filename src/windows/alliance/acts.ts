import { t } from '../../core/i18n';
import { writeDraft } from '../../net/drafts';
import type { AllianceOps } from '../../net/records/alliance';
import { costly } from '../action';
import { warErrText } from '../kit/labels';
import { takeOlder } from '../kit/typed';
import { abyssErrText, huntErrText } from './errors';
import { ALLY_TABS } from './view';
import type { AllianceWindow } from './window';

/** The buttons of the alliance window and of the cards. */

type Act = (win: AllianceWindow, value: string, button: HTMLElement) => unknown;

/** These harm somebody, and want a second press. */
const DANGEROUS = new Set(['kick', 'lead', 'leave', 'disband', 'callOff']);

const input = ({ win }: AllianceWindow, name: string): HTMLInputElement | null =>
  win.box.querySelector(`[name=${name}]`);
/** What a field of the window holds. */
const field = (win: AllianceWindow, name: string): string => input(win, name)?.value.trim() ?? '';

type UserOp = 'accept' | 'reject' | 'uninvite' | 'kick' | 'promote' | 'demote' | 'lead';
const aboutUser =
  (op: UserOp): Act =>
  (win, user) =>
    win.run(() => win.host.op(op, { user: Number(user) }));

type AllyOp = 'unapply' | 'join' | 'decline';
const aboutAlly =
  (op: AllyOp): Act =>
  (win, ally) =>
    win.run(() => win.host.op(op, { ally: Number(ally) }));

const fund =
  (op: 'chest' | 'banner'): Act =>
  (win, mins) =>
    win.run(() => win.host.op(op, { mins: Number(mins) }), t('wch.toast.sent'));

const donate =
  (args: (value: string) => AllianceOps['donate']): Act =>
  (win, value) =>
    win.run(() => win.host.op('donate', args(value)));

/** Leads out of the window. */
const outside =
  (go: Act): Act =>
  (win, value, button) => {
    win.win.close();
    win.card.close();
    go(win, value, button);
  };

/** What was typed there is saved, or dropped. */
const forgetTyped = ({ state }: AllianceWindow, block: string): void =>
  writeDraft(`${block}${state.ally?.id ?? 0}`, null);

async function save(win: AllianceWindow, block: string): Promise<void> {
  const { host, chosen } = win;
  const request =
    block === 'rules'
      ? () => host.op('rules', { rules: field(win, 'arules') })
      : () => host.op('profile', { about: field(win, 'aabout'), req: Number(field(win, 'areq')) || 0 });
  const saved = await win.run(request, t('ally.toast.saved'));
  if (saved) forgetTyped(win, block);
  if (!saved || chosen.editing !== block) return;
  chosen.editing = null;
  win.render();
}

/** They change no more than what is shown, and work while an operation is under way. */
const LOOKS: Readonly<Record<string, Act>> = {
  tab({ chosen }, tab) {
    chosen.tab = ALLY_TABS.find((id) => id === tab) ?? 'manage';
    chosen.editing = null;
    chosen.open = 0;
  },
  edit(win, block) {
    const { chosen } = win;
    if (!block && chosen.editing) forgetTyped(win, chosen.editing);
    chosen.editing = block === 'rules' || block === 'about' ? block : null;
  },
  draft({ state: { ally } }, block) {
    if (ally && (block === 'rules' || block === 'about')) takeOlder(`${block}${ally.id}`, ally[block]);
  },
  more({ chosen }, user) {
    chosen.open = chosen.open === Number(user) ? 0 : Number(user);
  },
  prof: (win, id) => win.openProfile(Number(id)),
  profClose: ({ card }) => card.close(),
};

/** The same for what leads elsewhere or asks anew, but one at a time. */
const ERRANDS: Readonly<Record<string, Act>> = {
  refresh(win) {
    win.chosen.list = null;
    win.chosen.listErr = false;
    win.render();
    return win.loadList();
  },
  huntView({ chosen }, view) {
    chosen.huntView = view === 'shop' ? 'shop' : 'hunt';
  },
  abyPick(win, open) {
    win.chosen.abyPick = open === '1';
    win.render();
    // The parties, or that there are none, come below the button, on a phone out of sight.
    const { box } = win.win;
    const party = box.querySelector('[data-y=abyGo]') ?? box.querySelector('[data-y=abyPick][data-v="0"]');
    party?.scrollIntoView({ block: 'center' });
  },
  dm(win, id, { dataset }) {
    win.card.close();
    win.host.dm(Number(id), dataset['n'] ?? '?');
  },
  help: outside(({ host }, city) => host.map(Number(city), 'help')),
  map: outside(({ host }, city) => host.map(Number(city))),
  car: outside(({ host }, id, { dataset }) => host.caravan?.(Number(id), dataset['n'] ?? '?')),
  joinRally: outside(({ host }, rally) => host.joinRally(Number(rally))),
  boss: outside(({ host }, tier) => host.boss(Number(tier))),
  pvp: outside(({ host }) => host.pvp()),
  party: outside(({ host }) => host.party()),
};

const recall =
  (done: string): Act =>
  (win, march) =>
    win.run(() => win.host.recall(Number(march)), t(done), warErrText);

const ORDERS: Readonly<Record<string, Act>> = {
  found: (win) => win.run(() => win.host.op('found', { name: field(win, 'aname'), tag: field(win, 'atag') })),
  apply(win, ally, { dataset }) {
    const name = dataset['n'];
    const sent = name ? t('ally.toast.waits', { name }) : t('ally.toast.applied');
    return win.run(() => win.host.op('apply', { ally: Number(ally) }), sent);
  },
  unapply: aboutAlly('unapply'),
  join: aboutAlly('join'),
  decline: aboutAlly('decline'),
  accept: aboutUser('accept'),
  reject: aboutUser('reject'),
  uninvite: aboutUser('uninvite'),
  promote: aboutUser('promote'),
  demote: aboutUser('demote'),
  lead: aboutUser('lead'),
  kick: aboutUser('kick'),
  leave: (win) => win.run(() => win.host.op('leave', {})),
  disband: (win) => win.run(() => win.host.op('disband', {})),
  async invite(win) {
    const name = field(win, 'ainv');
    if (!name) input(win, 'ainv')?.focus();
    if (!name || !(await win.run(() => win.host.op('invite', { name }), t('ally.toast.invited', { name })))) return;
    const filled = input(win, 'ainv');
    if (filled) filled.value = '';
  },
  save: (win, block) => save(win, block),
  unblock: (win, user) => win.run(() => win.host.unblock(Number(user))),

  assist: (win, id) => win.run(() => win.host.op('assistHelp', { id: Number(id) }), t('assist.toast.helped')),
  assistAll: (win) => win.run(() => win.host.op('assistAll', {}), t('assist.toast.helped')),
  donate: donate((mins) => ({ mins: Number(mins) })),
  mat: donate((mat) => ({ mat })),
  chest: fund('chest'),
  banner: fund('banner'),
  feud: (win) => win.run(() => win.host.op('feud', {})),
  hearth: (win, kind) => win.run(() => win.host.coins('hearth', { kind }), t('hearth.toast.lit'), huntErrText),
  akBuy: (win, item) => win.run(() => win.host.coins('buy', { item }), t('akce.toast.bought'), huntErrText),
  huntSave(win) {
    const times = [field(win, 'hs0'), field(win, 'hs1')].filter((time) => time !== '').map(Number);
    return win.run(() => win.host.huntTimes(times), t('hunt.toast.saved'), huntErrText);
  },
  abyGo: costly((win, pid) => {
    win.chosen.abyPick = false;
    return win.run(() => win.host.abyss({ pid: Number(pid) }), t('aby.toast.sent'), abyssErrText);
  }),
  recall: recall('ally.toast.recalled'),
  callOff: recall('ally.toast.off'),
};

/** The first press of a dangerous button only arms it; any other button takes the threat back. */
function holdsBack(win: AllianceWindow, action: string, value: string): boolean {
  const { chosen } = win;
  const name = `${action}:${value}`;
  const asks = DANGEROUS.has(action) && chosen.armed !== name;
  chosen.armed = asks ? name : '';
  return asks;
}

export async function actAlly(win: AllianceWindow, action: string, value: string, button: HTMLElement): Promise<void> {
  const looks = Object.hasOwn(LOOKS, action) ? LOOKS[action] : undefined;
  const act = looks ?? [ERRANDS, ORDERS].find((table) => Object.hasOwn(table, action))?.[action];
  if (!act || (win.chosen.busy && !looks)) return;
  if (!holdsBack(win, action, value)) await act(win, value, button);
  win.render();
}
