import { hallLevel } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { device, storeInstall } from '../start/device';
import { track, usageRuns } from './telemetry';

/** How far the player's city has come, each step once, and for how long nobody touched it. */

const FIRST_LOOK_MS = 3000;
const LOOK_EVERY_MS = 5000;

const IDLE_EVERY_MS = 10_000;
const IDLE_STEP_MAX_MS = 15_000;
const IDLE_MIN_S = 180;
const IDLE_MAX_S = 3600;
const IDLE_EVENTS = 5;

type Root = () => City;

const steps = (name: string, from: number, to: number): string[] =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, i) => `${name}${from + i}`);

function general(root: City): string[] {
  const sites = root.plots.slice(1).filter(({ type }) => type !== null);
  const reached: [name: string, on: boolean][] = [
    ['build_start', sites.length > 0],
    ['build_done', sites.some(({ level }) => level >= 1)],
    ['hero', root.totals.arrived > 0],
    ['boss', root.totals.bosses > 0],
  ];
  const names = reached.filter(([, on]) => on).map(([name]) => name);
  return [...names, ...steps('hall', 2, hallLevel(root)), ...(root.realm ? ['realm'] : [])];
}

function realmAndAge({ realm, age = 1 }: City): string[] {
  const mechs = realm?.heroes.map(({ mech, state }) => (state === 'gone' ? 0 : (mech?.mk ?? 0))) ?? [];
  const realmSteps = realm ? [...steps('ydhall', 2, hallLevel(realm)), ...steps('mech', 1, Math.max(0, ...mechs))] : [];
  return [...realmSteps, ...steps('age', 2, age)];
}

const quests = ({ tutorial }: City): string[] => steps('q', 0, Math.min(tutorial, TUTORIAL_QUESTS.length) - 1);

/** Which event tells of a numbered step, and the field for its number. */
const NUMBERED: Readonly<Record<string, readonly [event: string, field: string]>> = {
  hall: ['hall', 'lv'],
  ydhall: ['ydhall', 'lv'],
  mech: ['mech', 'mk'],
  age: ['age', 'n'],
  q: ['quest', 'n'],
};

function report(name: string, time: Readonly<Record<string, number>>): void {
  const [, word = name, number = ''] = /^([a-z_]+)(\d*)$/.exec(name) ?? [];
  const numbered = number && NUMBERED[word];
  if (numbered) track(numbered[0], { [numbered[1]]: Number(number), ...time });
  else track(name, time);
}

function mark(names: readonly string[]): void {
  for (const name of names) device.install.m[name] = 1;
}

/** What stood before anybody counted is no news. False when nothing is left to report this time. */
function takeBaselines(root: City, fresh: boolean): boolean {
  const { install } = device;
  if (!install.base) {
    install.base = install.yb = install.qb = true;
    if (!fresh) mark([...general(root), ...realmAndAge(root), ...quests(root)]);
    storeInstall();
    return fresh;
  }
  if (!install.yb) {
    install.yb = true;
    mark(realmAndAge(root));
    storeInstall();
  }
  if (!install.qb) {
    install.qb = true;
    mark(quests(root));
    storeInstall();
  }
  return true;
}

function lookAtCity(root: City, fresh: boolean): void {
  if (!takeBaselines(root, fresh)) return;
  const { install } = device;
  const news = [...general(root), ...realmAndAge(root), ...quests(root)].filter((name) => !install.m[name]);
  if (!news.length) return;
  const time = { gt: Math.round(root.time), rt: Math.round((Date.now() - install.at) / 1000) };
  for (const name of news) report(name, time);
  mark(news);
  storeInstall();
}

export function trackMilestones(root: Root, fresh: boolean): void {
  const look = (): void => {
    if (!usageRuns() || document.hidden) return;
    try {
      lookAtCity(root(), fresh);
    } catch {
      // Counting what players do must never disturb the game.
    }
  };
  setTimeout(() => {
    look();
    setInterval(look, LOOK_EVERY_MS);
  }, FIRST_LOOK_MS);
}

export function trackIdle(root: Root, lastInput: () => number): void {
  let idle = 0;
  let events = 0;
  let input = lastInput();
  let checked = performance.now();
  function end(): void {
    const seconds = Math.round(idle / 1000);
    idle = 0;
    if (!usageRuns() || seconds < IDLE_MIN_S || events >= IDLE_EVENTS || root().realm) return;
    events++;
    track('idle', { q: root().tutorial, sec: Math.min(IDLE_MAX_S, seconds) });
  }
  setInterval(() => {
    const now = performance.now();
    const passed = Math.min(IDLE_STEP_MAX_MS, now - checked);
    checked = now;
    const latest = lastInput();
    if (usageRuns() && !document.hidden && latest === input) {
      idle += passed;
      return;
    }
    input = latest;
    end();
  }, IDLE_EVERY_MS);
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) end();
  });
}
