import { type CueName, isCue } from '../audio/cues';
import { playCue } from '../audio/mixer';
import { BUILDINGS, buildingName } from '../core/buildings';
import { isRealm } from '../core/city';
import { fmtNum, t } from '../core/i18n';
import { ARTIFACT_BY_ID, LEGEND_ITEMS } from '../core/materials';
import { RELIC_BY_ID } from '../core/relics';
import { SKILL_BY_ID } from '../core/skills';
import { MECH_MARK_NAMES } from '../core/tuning';
import type { ViewEvent } from '../core/types/events';
import type { Hero } from '../core/types/hero';
import { armPromise } from '../panels/dialogs/offline';
import type { Selection, ToastAction, ToastKind } from '../panels/uitypes';
import { MISSION_KINDS, missionTitle } from '../rules/missions';
import { RIVAL_LORDS } from '../sim/lords';
import { meleeLag } from '../view/attacks';
import { watchArena } from '../view/fights';
import type { Shell } from './context';
import { cubeFx } from './cubefx';
import { dungeonFx } from './dungeonfx';
import { hallUp } from './hallcard';

/** What the player hears and reads when something happens in the city. Positions sound only near the camera. */

type Effect = (shell: Shell, event: ViewEvent) => void;

/** A watcher hears the fights and is told nothing. */
const WATCHED = new Set(
  'atk kill coin level death revive heal oil skill skillW combo comboP pvp wbSkill def'.split(' '),
);

const CLOSE_DIST = 90;
const FLAME_MS = 2500;
const SALVO_MS = 130;
const SALVO_CUES = 3;
const MISSILE_FLIGHT_MS = 1400;
const ORBIT_FALL_MS = 400;
const RNIGHT_LAST = 20;

let flameAt = Number.NEGATIVE_INFINITY;

// Where, and who

function near({ view }: Shell, { x = 0, z = 0 }: ViewEvent, reach = 0.9): boolean {
  return Math.hypot(x - view.target.x, z - view.target.z) < view.dist * reach;
}

const close = (shell: Shell, event: ViewEvent): boolean => shell.view.dist <= CLOSE_DIST && near(shell, event, 0.6);

const soon = (ms: number, cue: CueName, at?: ViewEvent): void => void setTimeout(() => playCue(cue, at), ms);

const heroOf = ({ shownCity }: Shell, { id }: ViewEvent): Hero | undefined =>
  shownCity.heroes.find((hero) => hero.id === id);

const nameOf = (shell: Shell, event: ViewEvent): string => heroOf(shell, event)?.name ?? t('view.main.someHero');

function show({ ui }: Shell, kind: Selection['kind'], id: unknown): ToastAction {
  return { label: t('view.main.show'), run: () => ui.select({ kind, id: Number(id) }, true) };
}

const showHero = (shell: Shell, { id }: ViewEvent): ToastAction => show(shell, 'hero', id);

function showWall({ ui, view }: Shell, { x = 0, z = 0 }: ViewEvent, distance: number): ToastAction {
  return {
    label: t('view.main.show'),
    run: () => {
      view.focus(x, z, distance);
      ui.select({ kind: 'wall', id: 0 });
    },
  };
}

/** A sound, at its place when the event is near enough. */
const heard =
  (cue: CueName, reach?: number): Effect =>
  (shell, event) => {
    if (near(shell, event, reach)) playCue(cue, event);
  };

const always =
  (cue: CueName): Effect =>
  () =>
    playCue(cue);

const okKind = (ok: unknown): ToastKind => (ok ? 'ok' : 'err');

// Fights

const BLOWS: Readonly<Record<string, CueName>> = {
  ranged: 'shoot',
  tower: 'shoot',
  rocket: 'shoot',
  magic: 'shoot',
  bolt: 'zap',
};

function blow(shell: Shell, event: ViewEvent): void {
  if (!close(shell, event)) return;
  const cue = BLOWS[event.kind ?? ''];
  if (event.kind === 'melee') soon(1000 * meleeLag(shell.view), 'melee', event);
  else if (cue) playCue(cue, event);
}

function missile(event: ViewEvent): void {
  const j = Number(event['j'] ?? 0);
  if (j < SALVO_CUES) soon(j * SALVO_MS, 'missile', event);
  if (j === 0) soon(MISSILE_FLIGHT_MS, 'explode', { t: 'def', x: event.tx ?? 0, z: event.tz ?? 0 });
}

const TOWER_CUES: Readonly<Record<string, CueName>> = { catapult: 'explode', frosttower: 'zap' };

function towerShot(shell: Shell, event: ViewEvent): void {
  if (!close(shell, event)) return;
  if (event.k === 'missile') missile(event);
  else if (event.k !== 'flametower') playCue(TOWER_CUES[String(event.k)] ?? 'shoot', event);
  else if (performance.now() - flameAt >= FLAME_MS) {
    flameAt = performance.now();
    playCue('breath', event);
  }
}

// News of the city

function built(shell: Shell, { plot = -1 }: ViewEvent): void {
  const { ui, shownCity } = shell;
  const site = shownCity.plots[plot];
  if (!site?.type) return;
  playCue('build');
  armPromise(ui);
  const { type, level } = site;
  if (plot === 0 && type === 'townhall' && hallUp(ui, level)) return;
  const names = { icon: BUILDINGS[type]?.icon ?? '', name: buildingName(type, isRealm(shownCity)), level };
  const text = t(level > 1 ? 'view.main.builtUpgraded' : 'view.main.builtOpened', names);
  ui.toast(text, 'ok', show(shell, 'plot', plot));
}

function jackpot(shell: Shell, event: ViewEvent): void {
  const big = event['big'] === true;
  if (!big && !near(shell, event)) return;
  playCue('level');
  playCue('coin');
  const hero = big && heroOf(shell, event);
  if (!hero) return;
  const text = t('kumar.log.big', { name: hero.name, gold: fmtNum(event.amount ?? 0) });
  shell.ui.toast(text, 'ok', showHero(shell, event));
}

function mechBought(shell: Shell, event: ViewEvent): void {
  const hero = heroOf(shell, event);
  if (!hero?.mech || (event.k !== 'buy' && event.k !== 'up')) return;
  const text = t(`mech.toast.${event.k}`, { name: hero.name, mk: MECH_MARK_NAMES[hero.mech.mk] ?? '' });
  shell.ui.toast(text, 'ok', showHero(shell, event));
}

function mission(shell: Shell): void {
  const done = shell.shownCity.missions.last[0];
  if (!done) return;
  playCue(done.ok ? 'win' : 'death');
  const icon = Object.entries(MISSION_KINDS).find(([id]) => id === done.kind)?.[1].icon ?? '';
  const names = { icon, title: missionTitle(done), gold: fmtNum(done.gold) };
  const medals = done.ni ? t('mission.log.nisan', { n: done.ni }) : '';
  const dead = done.dead.length ? t('mission.toast.dead', { names: done.dead.join(', ') }) : '';
  shell.ui.toast(t(done.ok ? 'mission.toast.ok' : 'mission.toast.fail', names) + medals + dead, okKind(done.ok), {
    label: t('view.main.show'),
    run: () => shell.ui.showTab('missions'),
  });
}

function abyss({ ui }: Shell, event: ViewEvent): void {
  const ok = event['ok'] === true;
  playCue(ok ? 'win' : 'death');
  const text = t(ok ? 'aby.toast.ok' : 'aby.toast.fail', { k: event.k, d: fmtNum(Number(event['d']) || 0) });
  ui.toast(text, okKind(ok), { label: t('view.main.show'), run: () => ui.social?.openAlly('quests') });
}

function relic({ ui, shownCity }: Shell, { id }: ViewEvent): void {
  playCue('level');
  const found = RELIC_BY_ID[String(id)];
  if (!found) return;
  const desc = found.desc(shownCity.relics[found.id] ?? 1);
  ui.toast(t('view.main.newRelic', { icon: found.icon, name: found.name, desc }), 'ok');
}

function rare(shell: Shell, event: ViewEvent): void {
  const id = String(event['art']);
  const legend = LEGEND_ITEMS.find((item) => item.id === id);
  const item = ARTIFACT_BY_ID[id] ?? legend;
  if (!item) return;
  playCue('win');
  const text = t(legend ? 'view.main.legend' : 'view.main.ultraRare', {
    name: nameOf(shell, event),
    icon: item.icon,
    item: item.name,
  });
  shell.ui.toast(text, 'ok', showHero(shell, event));
}

function kadim(shell: Shell, event: ViewEvent): void {
  const skill = SKILL_BY_ID[String(event['sk'])];
  if (!skill) return;
  playCue('win');
  const text = t('view.main.kadim', { name: nameOf(shell, event), icon: skill.icon, skill: skill.name });
  shell.ui.toast(text, 'ok', showHero(shell, event));
}

function warp(shell: Shell, event: ViewEvent): void {
  const { ui } = shell;
  const name = event['name'];
  if (event['out'] === true) {
    ui.toast(t('view.main.warpOut', { name }), 'ok', { label: t('view.main.goRealm'), run: () => ui.onCity?.(1) });
    return;
  }
  playCue('level');
  ui.toast(t('view.main.warpIn', { name }), 'ok', showHero(shell, event));
}

function arena({ ui, view, shownCity }: Shell): void {
  const { last } = shownCity.arena;
  playCue(last?.won ? 'win' : 'lose');
  if (!last) return;
  const text = last.won
    ? t('view.main.arenaWin', { reward: fmtNum(last.reward) })
    : t('view.main.arenaLoss', { rival: last.rival });
  ui.toast(text, last.won ? 'ok' : '', { label: t('view.main.watch'), run: () => watchArena(view, shownCity) });
}

function drop(shell: Shell, event: ViewEvent): void {
  if (event['good'] === 'ley') {
    playCue('level');
    shell.ui.toast(t('view.main.leyCrystal', { name: nameOf(shell, event) }), 'ok');
  } else if (near(shell, event, 0.6)) playCue('coin', event);
}

function blackRaid({ ui }: Shell, event: ViewEvent): void {
  const held = event['held'] === true;
  playCue(held ? 'horn' : 'raid');
  ui.toast(t(held ? 'rnight.toast.held' : 'rnight.toast.fell', { k: event['wave'], n: RNIGHT_LAST }), okKind(held));
}

const EFFECTS: Readonly<Record<string, Effect>> = {
  atk: blow,
  kill: (shell, event) => {
    if (event.boss) playCue('explode');
    else if (near(shell, event, 0.6)) playCue('kill', event);
  },
  coin: heard('coin', 0.7),
  level: heard('level'),
  death: heard('death'),
  revive: heard('heal'),
  heal: heard('heal', 0.5),
  buy: always('buy'),
  jackpot,
  mech: mechBought,
  built,
  boss: always('boss'),
  raid: always('raid'),
  oil: always('breath'),
  orbit: () => {
    playCue('zap');
    soon(ORBIT_FALL_MS, 'mechBoom');
  },
  def: towerShot,
  horde: (shell, event) => {
    playCue('roar');
    shell.ui.toast(t('def.toast.horde'), 'err', showWall(shell, event, 50));
  },
  gap: (shell, event) => {
    if (!event['open']) return;
    playCue('explode');
    shell.ui.toast(t('def.toast.gap'), 'err', showWall(shell, event, 40));
  },
  breach: ({ ui }) => {
    playCue('explode');
    ui.toast(t('wall.toast.breach'), 'err');
  },
  siege: ({ ui }, event) => {
    playCue('raid');
    ui.toast(t('view.main.siege', { lord: RIVAL_LORDS[Number(event['lord'])]?.name ?? '?' }), 'err');
  },
  rnight: blackRaid,
  lair: always('roar'),
  turtle: ({ ui }) => {
    playCue('horn');
    ui.toast(t('view.main.turtleSeen'), '', { label: t('view.main.show'), run: () => ui.onFocusTurtle() });
  },
  drop,
  tz: dungeonFx,
  kup: cubeFx,
  mission,
  abyss,
  cityEvent: always('horn'),
  promote: always('win'),
  wed: always('win'),
  born: (_shell, event) => {
    if (event['grown']) playCue('win');
  },
  wbSkill: (shell, event) => {
    const cue = event['mech'] === 'enrage' ? 'roar' : String(event['mech']);
    if (isCue(cue) && near(shell, event, 1.2)) playCue(cue, event);
  },
  relic,
  skill: heard('skill', 0.6),
  combo: heard('skill', 1),
  pvp: (shell, event) => {
    if (near(shell, event, 1)) playCue(event['win'] ? 'coin' : 'death', event);
  },
  help: (shell, event) => {
    if (near(shell, event, 1.2)) playCue('horn', event);
    const hero = heroOf(shell, event);
    if (hero) shell.ui.toast(t('view.main.helpCall', { name: hero.name }), '', showHero(shell, event));
  },
  rare,
  kadim,
  warp,
  arena,
};

export function simEventFx(shell: Shell, event: ViewEvent): void {
  if (shell.watchId !== null && !WATCHED.has(event.t)) return;
  if (Object.hasOwn(EFFECTS, event.t)) EFFECTS[event.t]?.(shell, event);
}
