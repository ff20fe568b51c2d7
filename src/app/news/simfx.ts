import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import { meleeLag, SALVO_GAP } from '../../city/heroes/attacks';
import { fmtNum, t } from '../../core/i18n';
import { CITY_RADII } from '../../core/map/layout';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import { ARTIFACT_BY_ID, LEGEND_ITEMS } from '../../core/tables/materials';
import { RNIGHT_WAVES } from '../../core/tables/raidnight';
import { RELIC_BY_ID } from '../../core/tables/relics';
import { SKILL_BY_ID } from '../../core/tables/skills';
import { MECH_MARK_NAMES } from '../../core/tables/tuning';
import type { EventKind, EventOf, ViewEvent } from '../../core/types/events';
import type { Hero } from '../../core/types/hero';
import type { Selection } from '../../core/types/selection';
import { arenaBattle } from '../../game/battles/arenabattle';
import { lordName } from '../../game/defence/lords';
import { missionKind, missionTitle } from '../../game/missions/missions';
import { armPromise } from '../../windows/dialogs/offline';
import type { ToastAction, ToastKind } from '../../windows/uitypes';
import type { Shell } from '../context';
import { hallUp } from '../hud/hallcard';
import { BROKEN_GATE } from '../hud/notes';
import { CUBE_FROM_AFAR, cubeFx } from './cubefx';
import { dungeonFx } from './dungeonfx';
import { missionEnd, tournamentEnd } from './ends';
import { ended, type Spot, say, sound, type Told, tellOf, warn } from './told';

/** What the player hears and reads when something happens in the city. Positions sound only near the camera. */

type Effect<K extends EventKind = EventKind> = (told: Told, event: EventOf<K>) => void;
/** Kinds that happen at a place. */
type SpotKind = { [K in EventKind]: EventOf<K> extends Spot ? K : never }[EventKind];
type Effects = { readonly [K in EventKind]?: Effect<K> };

/** A watcher hears the fights and is told nothing. */
const WATCHED: ReadonlySet<EventKind> = new Set([
  ...(['atk', 'kill', 'coin', 'level', 'death', 'revive', 'heal', 'oil', 'skill', 'skillW'] as const),
  ...(['combo', 'comboP', 'pvp', 'wbSkill', 'def'] as const),
]);

/** The lord hears of these also while he looks at his other city. */
const FROM_AFAR: ReadonlySet<EventKind> = new Set([
  ...(['built', 'siege', 'breach', 'gap', 'horde', 'rnight'] as const),
  ...(['mission', 'tz', 'rare', 'kadim', 'relic', 'cityEvent', 'abyss', 'turtle'] as const),
]);

function matters(event: ViewEvent): boolean {
  if (event.t === 'kup') return CUBE_FROM_AFAR.has(event.k);
  if (event.t === 'arena') return event.match.grand === true;
  if (event.t === 'jackpot') return event.big === true;
  return FROM_AFAR.has(event.t) || (event.t === 'drop' && event.good === 'ley');
}

const CLOSE_DIST = 90;
const FLAME_MS = 2500;
const SALVO_CUES = 3;
const MISSILE_FLIGHT_MS = 1400;
const ORBIT_FALL_MS = 400;

let flameAt = Number.NEGATIVE_INFINITY;

// Where, and who

/** A battle on its own ground is fought elsewhere. */
function near({ shell }: Told, { x, z }: Spot, reach = 0.9): boolean {
  const { view } = shell;
  return !view.inLair && Math.hypot(x - view.cam.target.x, z - view.cam.target.z) < view.cam.dist * reach;
}

const close = (told: Told, event: Spot): boolean => told.shell.view.cam.dist <= CLOSE_DIST && near(told, event, 0.6);

const soon = (ms: number, cue: CueName, at?: Spot): void => void setTimeout(() => playCue(cue, at), ms);

const heroOf = ({ city }: Told, { id }: { id: number }): Hero | undefined => city.heroes.find((hero) => hero.id === id);

const nameOf = (told: Told, event: { id: number }): string => heroOf(told, event)?.name ?? t('view.main.someHero');

function show({ shell }: Told, kind: Selection['kind'], id: number): ToastAction {
  return { label: t('view.main.show'), run: () => shell.ui.select({ kind, id }, true) };
}

const showHero = (told: Told, { id }: { id: number }): ToastAction => show(told, 'hero', id);

function showWall({ shell }: Told, { x, z }: Spot, distance: number): ToastAction {
  const { ui, view } = shell;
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
  (cue: CueName, reach?: number): Effect<SpotKind> =>
  (told, event) => {
    if (near(told, event, reach)) sound(told, cue, event);
  };

/** Skills have sounds of their own; the cue stands in where those are switched off. */
const cast =
  (reach: number): Effect<SpotKind> =>
  (told, event) => {
    if (!told.shell.view.skfx.heard) heard('skill', reach)(told, event);
  };

const always =
  (cue: CueName): Effect =>
  (told) =>
    sound(told, cue);

const okKind = (ok: boolean): ToastKind => (ok ? 'ok' : 'err');

// Fights

const BLOWS: Readonly<Partial<Record<EventOf<'atk'>['kind'], CueName>>> = {
  ranged: 'shoot',
  tower: 'shoot',
  rocket: 'shoot',
  magic: 'shoot',
  heal: 'shoot',
  bolt: 'zap',
};

function blow(told: Told, event: EventOf<'atk'>): void {
  if (!close(told, event)) return;
  const cue = BLOWS[event.kind];
  if (event.kind === 'melee') soon(1000 * meleeLag(told.shell.view), 'melee', event);
  else if (cue) playCue(cue, event);
}

function missile(event: EventOf<'def'>): void {
  const { j = 0, tx, tz } = event;
  if (j < SALVO_CUES) soon(1000 * SALVO_GAP * j, 'missile', event);
  if (j === 0) soon(MISSILE_FLIGHT_MS, 'explode', { x: tx, z: tz });
}

const TOWER_CUES = { ballista: 'shoot', catapult: 'explode', frosttower: 'zap' } as const;

function towerShot(told: Told, event: EventOf<'def'>): void {
  if (!close(told, event)) return;
  if (event.k === 'missile') missile(event);
  else if (event.k !== 'flametower') playCue(TOWER_CUES[event.k], event);
  else if (performance.now() - flameAt >= FLAME_MS) {
    flameAt = performance.now();
    playCue('breath', event);
  }
}

// News of the city

function built(told: Told, { plot, type, level }: EventOf<'built'>): void {
  const { shell, city, here } = told;
  sound(told, 'build');
  armPromise(shell.ui);
  if (here && plot === 0 && type === 'townhall' && hallUp(shell.ui, level)) return;
  const names = { icon: BUILDINGS[type]?.icon ?? '', name: buildingName(type, isRealm(city)), level };
  say(told, t(level > 1 ? 'view.main.builtUpgraded' : 'view.main.builtOpened', names), 'ok', show(told, 'plot', plot));
}

function jackpot(told: Told, event: EventOf<'jackpot'>): void {
  if (!event.big && !near(told, event)) return;
  sound(told, 'level');
  sound(told, 'coin');
  const hero = event.big && heroOf(told, event);
  if (!hero) return;
  say(told, t('kumar.log.big', { name: hero.name, gold: fmtNum(event.amount) }), 'ok', showHero(told, event));
}

function mechBought(told: Told, event: EventOf<'mech'>): void {
  const hero = heroOf(told, event);
  if (!hero?.mech || (event.k !== 'buy' && event.k !== 'up')) return;
  const text = t(`mech.toast.${event.k}`, { name: hero.name, mk: MECH_MARK_NAMES[hero.mech.mk] ?? '' });
  say(told, text, 'ok', showHero(told, event));
}

/** Missions whose end a lord waits for. */
const GREAT_MISSIONS: readonly string[] = ['dungeon', 'assault'];

function mission(told: Told, { done, lord }: EventOf<'mission'>): void {
  const run = (): void => told.shell.ui.showTab('missions');
  // Teams come and go all day: only great ventures and the fallen are worth a card.
  if (lord && (done.dead.length > 0 || GREAT_MISSIONS.includes(done.kind))) {
    ended(told, missionEnd(done), { label: t('daily.ui.redoBoard'), run });
    return;
  }
  sound(told, done.ok ? 'win' : 'death');
  const { icon } = missionKind(done);
  const names = { icon, title: missionTitle(done), gold: fmtNum(done.gold) };
  const medals = done.ni ? t('mission.log.nisan', { n: done.ni }) : '';
  const dead = done.dead.length ? t('mission.toast.dead', { names: done.dead.join(', ') }) : '';
  say(told, t(done.ok ? 'mission.toast.ok' : 'mission.toast.fail', names) + medals + dead, okKind(done.ok), {
    label: t('view.main.show'),
    run,
  });
}

function abyss(told: Told, { ok, k, d }: EventOf<'abyss'>): void {
  sound(told, ok ? 'win' : 'death');
  const text = t(ok ? 'aby.toast.ok' : 'aby.toast.fail', { k, d: fmtNum(d) });
  say(told, text, okKind(ok), {
    label: t('view.main.show'),
    run: () => told.shell.ui.windows.social?.openAlly('quests'),
  });
}

function relic(told: Told, { id }: EventOf<'relic'>): void {
  sound(told, 'level');
  const found = RELIC_BY_ID[id];
  if (!found) return;
  const desc = found.desc(told.city.relics[found.id] ?? 1);
  say(told, t('view.main.newRelic', { icon: found.icon, name: found.name, desc }), 'ok');
}

function rare(told: Told, event: EventOf<'rare'>): void {
  const legend = LEGEND_ITEMS.find((item) => item.id === event.art);
  const item = ARTIFACT_BY_ID[event.art] ?? legend;
  if (!item) return;
  sound(told, 'win');
  const names = { name: nameOf(told, event), icon: item.icon, item: item.name };
  say(told, t(legend ? 'view.main.legend' : 'view.main.ultraRare', names), 'ok', showHero(told, event));
}

function kadim(told: Told, event: EventOf<'kadim'>): void {
  const skill = SKILL_BY_ID[event.sk];
  if (!skill) return;
  sound(told, 'win');
  const names = { name: nameOf(told, event), icon: skill.icon, skill: skill.name };
  say(told, t('view.main.kadim', names), 'ok', showHero(told, event));
}

/** Both cities have news of it: the lord hears that of the one he looks at. */
function warp(told: Told, event: EventOf<'warp'>): void {
  if (!told.here) return;
  const { ui } = told.shell;
  const { name, out } = event;
  if (out) {
    say(told, t('view.main.warpOut', { name }), 'ok', { label: t('view.main.goRealm'), run: () => ui.onCity?.(1) });
    return;
  }
  sound(told, 'level');
  say(told, t('view.main.warpIn', { name }), 'ok', showHero(told, event));
}

function arena(told: Told, { match }: EventOf<'arena'>): void {
  const { ui } = told.shell;
  const { won, grand, reward, rival } = match;
  const watch = { label: t('view.main.watch'), run: () => ui.onWatchFight?.(arenaBattle(match)) };
  if (grand) {
    // Its card has the sound of it.
    ended(told, tournamentEnd(match), { ...watch, label: `🎥 ${t('proto.ar.watch')}` });
    return;
  }
  sound(told, won ? 'win' : 'lose');
  const text = won ? t('view.main.arenaWin', { reward: fmtNum(reward) }) : t('view.main.arenaLoss', { rival });
  say(told, text, won ? 'ok' : '', watch);
}

function drop(told: Told, event: EventOf<'drop'>): void {
  if (event.good === 'ley') {
    sound(told, 'level');
    say(told, t('view.main.leyCrystal', { name: nameOf(told, event) }), 'ok');
  } else if (near(told, event, 0.6)) sound(told, 'coin', event);
}

function blackRaid(told: Told, { held, wave }: EventOf<'rnight'>): void {
  sound(told, held ? 'horn' : 'raid');
  say(told, t(held ? 'rnight.toast.held' : 'rnight.toast.fell', { k: wave, n: RNIGHT_WAVES }), okKind(held));
}

const EFFECTS: Effects = {
  atk: blow,
  kill: (told, event) => {
    if (event.boss) sound(told, 'explode');
    else if (near(told, event, 0.6)) sound(told, 'kill', event);
  },
  coin: (told, event) => {
    // Who robs from outside still has to climb the wall: it jingles when he has it.
    const outside = event.kind === 'steal' && Math.hypot(event.x, event.z) > CITY_RADII.wallR;
    if (!outside) heard('coin', 0.7)(told, event);
  },
  level: heard('level'),
  death: heard('death'),
  revive: heard('heal'),
  heal: heard('heal', 0.5),
  buy: always('buy'),
  jackpot,
  mech: mechBought,
  built,
  boss: always('boss'),
  // A fight at the walls has a flag that says it, over a window, too. Of one that is over by now its end tells.
  raid: (told) => {
    if (told.city.raid.active) sound(told, 'raid');
  },
  oil: always('breath'),
  orbit: (told) => {
    sound(told, 'zap');
    soon(ORBIT_FALL_MS, 'mechBoom');
  },
  def: towerShot,
  horde: (told, event) => {
    if (!told.city.horde?.on) return;
    sound(told, 'roar');
    warn(told, t('def.toast.horde'), showWall(told, event, 50), `horde${told.city.horde?.wave}`);
  },
  gap: (told, event) => {
    if (!event.open) return;
    sound(told, 'explode');
    warn(told, t('def.toast.gap'), showWall(told, event, 40), `horde${told.city.horde?.wave}g`);
  },
  breach: (told) => {
    sound(told, 'explode');
    warn(told, t('wall.toast.breach'), undefined, BROKEN_GATE);
  },
  siege: (told, event) => {
    if (!told.city.siege?.active) return;
    sound(told, 'raid');
    if (!told.here) warn(told, t('view.main.siege', { lord: lordName(told.city, event.lord) }));
  },
  rnight: blackRaid,
  lair: always('roar'),
  turtle: (told) => {
    const { shell, city } = told;
    sound(told, 'horn');
    const go = { label: t('view.main.show'), run: () => shell.ui.onFocusTurtle() };
    say(told, t('view.main.turtleSeen'), '', go, () => (city.turtle?.id ?? -1) < 0);
  },
  drop,
  tz: dungeonFx,
  kup: cubeFx,
  mission,
  abyss,
  cityEvent: (told) => {
    sound(told, 'horn');
    // Its card waits until he comes.
    if (!told.here) say(told, t('ui.offline.taleCard'), '', undefined, () => !told.city.cityEvent);
  },
  promote: always('win'),
  wed: always('win'),
  born: (told, event) => {
    if (event.grown) sound(told, 'win');
  },
  wbSkill: (told, event) => {
    if (near(told, event, 1.2)) sound(told, event.mech === 'enrage' ? 'roar' : event.mech, event);
  },
  relic,
  skill: cast(0.6),
  combo: cast(1),
  pvp: (told, event) => {
    if (near(told, event, 1)) sound(told, event.win ? 'coin' : 'death', event);
  },
  help: (told, event) => {
    if (near(told, event, 1.2)) sound(told, 'horn', event);
    const hero = heroOf(told, event);
    const over = (): boolean => (told.city.zones[event.zone]?.help ?? 0) <= told.city.time;
    if (hero) say(told, t('view.main.helpCall', { name: hero.name }), '', showHero(told, event), over);
  },
  rare,
  kadim,
  warp,
  arena,
};

function play<K extends EventKind>(told: Told, event: EventOf<K>): void {
  const effects: { readonly [P in K]?: Effect<P> } = EFFECTS;
  effects[event.t]?.(told, event);
}

/**
 * What happens in the city on screen is heard and told; of the lord's other city only what matters, and by its name. `quiet`:
 * nobody sees or hears the city just now.
 */
export function simEventFx(shell: Shell, event: ViewEvent, quiet = false): void {
  if (shell.watchId !== null && !WATCHED.has(event.t)) return;
  const told = tellOf(shell, event.realm === true, quiet);
  if (told && (told.here || matters(event))) play(told, event);
}
