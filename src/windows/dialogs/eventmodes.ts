import { cityLiveEvent, LIVE_EVENTS, liveEventAt } from '../../core/calendar';
import { capital, fmtNum, inWords, t } from '../../core/i18n';
import { hallLevel } from '../../core/state/city';
import { CITIES_LEAST, keepWarWindow } from '../../core/tables/keep';
import { nextRnightStart, RNIGHT_MEMBERS, RNIGHT_WAVES } from '../../core/tables/raidnight';
import { fmtLeft, fmtWhen, hoursText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { CubeRun } from '../../core/types/cube';
import { hasKeepBonus } from '../../game/court/court';
import { CUBE_KEEP_LEVEL, CUBE_MIN_HEROES, cubeAllowed, cubeBossDealt, cubeHeroesInside } from '../../game/cube/record';
import { liveEventText } from '../../game/goals/liveweek';
import { mayEnter } from '../../game/online/entry';
import { VALE_HALL } from '../../game/town/opened';
import { TITAN_BOSSES } from '../../game/vale/foes';
import { VALE_PARTY } from '../../game/vale/lineup';
import { valeFlag } from '../../net/flags';
import { leadsValeParty } from '../../settings/valeparty';
import { cubeStatus } from '../cube/words';
import { shareText } from '../kit/kit';
import { cityMark } from '../kit/labels';
import { button } from '../selection/parts';
import type { Ui } from '../ui';
import { type EventEntry, teaser } from './evententry';

/** Events that a whole week, an alliance or a realm of its own stands behind. */

// The event of the week

export function weekEntry(home: City, now: number): EventEntry | undefined {
  const { id, left, next } = liveEventAt(now);
  const event = LIVE_EVENTS.find((one) => one.id === id);
  const after = LIVE_EVENTS.find((one) => one.id === next.id);
  if (!event || !after) return undefined;
  const state = t(cityLiveEvent(home) === id ? 'live.ui.on2' : 'live.ui.on');
  const short = liveEventText(after.id, 'short');
  return {
    id: 'week',
    icon: event.icon,
    name: `${t('live.ui.title')} · ${event.name}`,
    group: 'on',
    status: `${state} · ${t('live.ui.left', { left: fmtLeft(left) })}`,
    about: [
      liveEventText(id, 'desc'),
      t('live.ui.next', { icon: after.icon, name: after.name, short, when: fmtWhen(next.from) }),
    ],
  };
}

// Alliances

export function raidNightEntry({ windows: { social }, home }: Ui, now: number): EventEntry | undefined {
  if (!social) return undefined;
  const night = social.rnight();
  const allied = social.inAlly();
  const locked = !home.realm && !allied;
  const noAlly = t('hud.ev.rnNoAlly');
  let status = noAlly;
  if (locked) status = teaser('rira.ev.rn', noAlly);
  else if (night?.on) status = t('hud.ev.rnOn', { k: night.on.wave, n: RNIGHT_WAVES });
  else if (allied && night?.ok && night.next)
    status = t('rnight.next', { at: fmtWhen(night.next), time: fmtLeft(night.next - now) });
  else if (allied) status = social.realms() ? t('rnight.few', { n: RNIGHT_MEMBERS }) : t('rnight.none');
  const entry: EventEntry = {
    id: 'rnight',
    icon: '🌑',
    name: t('rnight.title'),
    group: locked ? 'far' : night?.on ? 'on' : 'cal',
    status,
    about: [t('hud.ev.rnDesc', { ...hoursText({ from: nextRnightStart(now) }), n: RNIGHT_WAVES })],
  };
  if (locked) return entry;
  return { ...entry, control: button('evAlly', '', t('race.ev.open'), { cls: night?.on ? 'sm gold' : 'sm' }) };
}

/** Whether the hour of war is anything to him: his alliance has cities enough to attack, or holds a keep that others want. */
export const atKeepWar = ({ windows: { social }, home: { realm } }: Pick<Ui, 'windows' | 'home'>): boolean =>
  realm !== undefined && mayEnter('keep', social?.realms() ?? 0, hasKeepBonus(realm));

export function keepWarEntry(ui: Ui, now: number): EventEntry | undefined {
  const { pvp, social } = ui.windows;
  if (!pvp || !ui.home.realm) return undefined;
  const { muster, from, to } = keepWarWindow(now);
  const few = !atKeepWar(ui);
  const called = now >= muster && !few;
  let status = t('daily.ev.at', { clock: fmtWhen(from), left: fmtLeft(from - now) });
  const cities = social?.realms() ?? 0;
  // His own stands there: without any he has no alliance.
  if (few) status = cities ? t('keep.ui.few', { n: CITIES_LEAST, c: cities }) : t('keep.err.noally');
  else if (now >= from) status = `<span class="bad">🔴 ${t('keep.ui.war', { left: fmtLeft(to - now) })}</span>`;
  else if (called) status = t('keep.ui.muster', { left: fmtLeft(from - now) });
  return {
    id: 'keep',
    icon: '🏰',
    name: t('keep.ui.title'),
    group: called ? 'on' : 'cal',
    status,
    about: [capital(t('hud.ev.keepDesc', hoursText({ from, to })))],
    control: button('evKeep', '', t('race.ev.open'), { cls: called ? 'sm gold' : 'sm' }),
  };
}

// Other realms

export function valeEntry({ home }: Ui): EventEntry | undefined {
  if (!valeFlag()) return undefined;
  const alive = [home, home.realm].flatMap((city) => city?.heroes ?? []);
  const waits = leadsValeParty(0, home.heroes) || leadsValeParty(1, home.realm?.heroes);
  const ready = waits || alive.filter(({ state }) => state !== 'dead' && state !== 'gone').length >= VALE_PARTY;
  return {
    id: 'vale',
    icon: '🗿',
    name: t('axc.card'),
    // Without rewards it is nothing for a lord who has everything before him.
    group: hallLevel(home) < VALE_HALL ? 'far' : ready ? 'on' : 'cal',
    status: t(waits ? 'axc.st.on' : ready ? 'axc.st.ok' : 'axc.st.few', { n: VALE_PARTY }),
    about: [capital(t('axc.desc', { n: inWords(VALE_PARTY) }))],
    beasts: Object.values(TITAN_BOSSES).map(({ look }) => look),
    control: button('axOpen', '', t(waits ? 'axc.goOn' : 'axc.play'), {
      cls: ready ? 'sm gold' : 'sm',
      dis: !ready && t('axc.st.few', { n: VALE_PARTY }),
    }),
  };
}

/** What the heroes inside have done so far. */
function runFigures(home: City, run: CubeRun): string {
  const king = run.boss ? ` · 👑 ${shareText(cubeBossDealt(run))}` : '';
  return `${t('kup.pts')}: ⭐ ${fmtNum(run.pts)} · 👥 ${cubeHeroesInside(home).length}${king}`;
}

export const cubeHot = (home: City, now: number): boolean => cubeStatus(now).open && cubeAllowed(home);

export function cubeEntry({ home, s, watching }: Ui, now: number): EventEntry {
  const allowed = cubeAllowed(home);
  const { open, txt } = cubeStatus(now, home.kup?.run);
  const run = allowed && open ? home.kup?.run : undefined;
  const more = run ? runFigures(home, run) : allowed && !open && t('kup.st.lookIn');
  const entry: EventEntry = {
    id: 'kup',
    icon: '🧊',
    name: t('kup.name'),
    group: allowed ? (open ? 'on' : 'cal') : 'far',
    status: allowed ? txt : teaser('rira.ev.kup', t('kup.st.locked', { keep: CUBE_KEEP_LEVEL, n: CUBE_MIN_HEROES })),
    about: [t('kup.card.desc'), ...(more ? [more] : [])],
  };
  // The gate stands before the old city: whoever is in the other one reads that he would be led there.
  const way = cityMark(s, 0) + t('kup.card.open');
  if (allowed) return { ...entry, control: button('evKup', '', way, { cls: open ? 'sm gold' : 'sm' }) };
  return watching === null ? { ...entry, control: button('kupTour', '', t('kup.tour'), { cls: 'sm' }) } : entry;
}
