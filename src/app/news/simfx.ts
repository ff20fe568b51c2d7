import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import { meleeLag, SALVO_GAP } from '../../city/heroes/attacks';
import { buildingSpot, CITY_RADII } from '../../core/map/layout';
import { called, said, type Words, words } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingCalled } from '../../core/tables/buildings';
import { ARTIFACT_BY_ID, LEGEND_ITEMS } from '../../core/tables/materials';
import { RNIGHT_WAVES } from '../../core/tables/raidnight';
import { RELIC_BY_ID } from '../../core/tables/relics';
import { SKILL_BY_ID } from '../../core/tables/skills';
import { MECH_MARK_NAMES } from '../../core/tables/tuning';
import type { EventKind, EventOf, ViewEvent } from '../../core/types/events';
import type { Hero } from '../../core/types/hero';
import type { ToldWay } from '../../core/types/news';
import type { Selection } from '../../core/types/selection';
import { lordOf } from '../../game/defence/lords';
import { missionCalled, missionKind } from '../../game/missions/missions';
import { HURT_WORDS } from '../../game/online/war';
import { reachOf } from '../../game/step/events';
import { armPromise } from '../../windows/dialogs/promise';
import type { Shell } from '../context';
import { hallUp } from '../hud/hallcard';
import { brokenGate } from '../hud/notes';
import { cubeFx } from './cubefx';
import { dungeonFx } from './dungeonfx';
import { missionEnd, tournamentEnd } from './ends';
import { lasting, minuteOf, type NewsSource, type Spot, say, sound, sourceOf, tell } from './source';

/** What the player hears and reads when something happens in the city. Positions sound only near the camera. */

type Effect<K extends EventKind = EventKind> = (source: NewsSource, event: EventOf<K>) => void;
/** Kinds that happen at a place. */
type SpotKind = { [K in EventKind]: EventOf<K> extends Spot ? K : never }[EventKind];
type Effects = { readonly [K in EventKind]?: Effect<K> };

const CLOSE_DIST = 90;
/** So far from the middle of the picture, as a share of the camera's distance, he looks at a thing. */
const LOOKS_AT = 0.3;
const FLAME_MS = 2500;
const SALVO_CUES = 3;
const MISSILE_FLIGHT_MS = 1400;
const ORBIT_FALL_MS = 400;

let flameAt = Number.NEGATIVE_INFINITY;

// Where, and who

/** A battle on its own ground is fought elsewhere. */
function near({ shell }: NewsSource, { x, z }: Spot, reach = 0.9): boolean {
  const { view } = shell;
  return !view.inLair && Math.hypot(x - view.cam.target.x, z - view.cam.target.z) < view.cam.dist * reach;
}

const close = (source: NewsSource, event: Spot): boolean =>
  source.shell.view.cam.dist <= CLOSE_DIST && near(source, event, 0.6);

const soon = (ms: number, cue: CueName, at?: Spot): void => void setTimeout(() => playCue(cue, at), ms);

const heroOf = ({ city }: NewsSource, { id }: { id: number }): Hero | undefined =>
  city.heroes.find((hero) => hero.id === id);

const nameOf = (source: NewsSource, event: { id: number }): Words =>
  heroOf(source, event)?.name ?? said('view.main.someHero');

const lookAt = (kind: Selection['kind'], id: number): ToldWay => ({
  label: said('view.main.show'),
  act: 'look',
  v: `${kind} ${id}`,
});
const showHero = ({ id }: { id: number }): ToldWay => lookAt('hero', id);
const showWall = ({ x, z }: Spot, distance: number): ToldWay => ({
  label: said('view.main.show'),
  act: 'lookWall',
  v: `${Math.round(x)} ${Math.round(z)} ${distance}`,
});

/** An attack; `k` is the name of the situation that begins in the attacked city. */
function warn(source: NewsSource, k: string, text: Words, go?: ToldWay): void {
  tell(source, { k, rank: 'alarm', text, bad: true, ...(go && { go }) });
}

/** A sound, at its place when the event is near enough. */
const heard =
  (cue: CueName, reach?: number): Effect<SpotKind> =>
  (source, event) => {
    if (near(source, event, reach)) sound(source, cue, event);
  };

/** Skills have sounds of their own; the cue stands in where those are switched off. */
const cast =
  (reach: number): Effect<SpotKind> =>
  (source, event) => {
    if (!source.shell.view.skfx.heard) heard('skill', reach)(source, event);
  };

const always =
  (cue: CueName): Effect =>
  (source) =>
    sound(source, cue);

// Fights

const BLOWS: Readonly<Partial<Record<EventOf<'atk'>['kind'], CueName>>> = {
  ranged: 'shoot',
  tower: 'shoot',
  rocket: 'shoot',
  magic: 'shoot',
  heal: 'shoot',
  bolt: 'zap',
};

function blow(source: NewsSource, event: EventOf<'atk'>): void {
  if (!close(source, event)) return;
  const cue = BLOWS[event.kind];
  if (event.kind === 'melee') soon(1000 * meleeLag(source.shell.view), 'melee', event);
  else if (cue) playCue(cue, event);
}

function missile(event: EventOf<'def'>): void {
  const { j = 0, tx, tz } = event;
  if (j < SALVO_CUES) soon(1000 * SALVO_GAP * j, 'missile', event);
  if (j === 0) soon(MISSILE_FLIGHT_MS, 'explode', { x: tx, z: tz });
}

const TOWER_CUES = { ballista: 'shoot', catapult: 'explode', frosttower: 'zap' } as const;

function towerShot(source: NewsSource, event: EventOf<'def'>): void {
  if (!close(source, event)) return;
  if (event.k === 'missile') missile(event);
  else if (event.k !== 'flametower') playCue(TOWER_CUES[event.k], event);
  else if (performance.now() - flameAt >= FLAME_MS) {
    flameAt = performance.now();
    playCue('breath', event);
  }
}

// News of the city

function built(source: NewsSource, { plot, type, level }: EventOf<'built'>): void {
  const { shell, city, here } = source;
  sound(source, 'build');
  armPromise(shell.ui);
  if (here && plot === 0 && type === 'townhall' && hallUp(shell.ui, level)) return;
  // He has finished it himself, and looks at it.
  const [x, z] = buildingSpot(plot);
  if (shell.ui.windows.side.finished.delete(plot) && here && near(source, { x, z }, LOOKS_AT)) return;
  const names = { icon: BUILDINGS[type]?.icon ?? '', name: buildingCalled(type, isRealm(city)), level };
  const text = said(level > 1 ? 'view.main.builtUpgraded' : 'view.main.builtOpened', names);
  say(source, `built ${plot} ${type} ${level}`, text, true, lookAt('plot', plot));
}

function jackpot(source: NewsSource, event: EventOf<'jackpot'>): void {
  if (!event.big && !near(source, event)) return;
  sound(source, 'level');
  sound(source, 'coin');
  const hero = event.big && heroOf(source, event);
  if (!hero) return;
  const text = said('kumar.log.big', { name: hero.name, gold: event.amount });
  say(source, `jackpot ${event.id}`, text, true, showHero(event));
}

function mechBought(source: NewsSource, event: EventOf<'mech'>): void {
  const hero = heroOf(source, event);
  if (!hero?.mech || (event.k !== 'buy' && event.k !== 'up')) return;
  const text = said(`mech.toast.${event.k}`, { name: hero.name, mk: MECH_MARK_NAMES[hero.mech.mk] ?? '' });
  say(source, `mech ${event.id} ${event.k}`, text, true, showHero(event));
}

/** Missions whose end a lord waits for. */
const GREAT_MISSIONS: readonly string[] = ['dungeon', 'assault'];

function mission(source: NewsSource, { done, lord }: EventOf<'mission'>): void {
  const name = `mission ${done.names.join()}`;
  // Teams come and go all day: only great ventures and the fallen are worth a card.
  if (lord && (done.dead.length > 0 || GREAT_MISSIONS.includes(done.kind))) {
    const go = { label: said('daily.ui.redoBoard'), act: 'tab', v: 'missions' };
    tell(source, { ...missionEnd(done), k: `${name} ${minuteOf(source)}`, go });
    return;
  }
  sound(source, done.ok ? 'win' : 'death');
  const { icon } = missionKind(done);
  const names = { icon, title: missionCalled(done), gold: done.gold };
  const medals = done.ni ? said('mission.log.nisan', { n: done.ni }) : '';
  const dead = done.dead.length ? said('mission.toast.dead', { names: done.dead.join(', ') }) : '';
  const text = [said(done.ok ? 'mission.toast.ok' : 'mission.toast.fail', names), medals, dead];
  say(source, name, text, done.ok, { label: said('view.main.show'), act: 'tab', v: 'missions' });
}

function abyss(source: NewsSource, { ok, k, d }: EventOf<'abyss'>): void {
  sound(source, ok ? 'win' : 'death');
  const text = said(ok ? 'aby.toast.ok' : 'aby.toast.fail', { k, d, ...HURT_WORDS });
  say(source, `abyss ${k} ${d}`, text, ok, { label: said('view.main.show'), act: 'ally', v: 'quests' });
}

function relic(source: NewsSource, { id }: EventOf<'relic'>): void {
  sound(source, 'level');
  const found = RELIC_BY_ID[id];
  if (!found) return;
  // The card of the week's siege shows it.
  const { log } = source.city;
  const given = log.filter(({ k }) => k === 'game.arena.relic').at(-1);
  if (log.some(({ k, t }) => k === 'sim.log.lichDefeated' && t === given?.t)) return;
  const desc = found.descWords(source.city.relics[found.id] ?? 1);
  const text = said('view.main.newRelic', { icon: found.icon, name: called(found), desc });
  // It helps for good: no gold that came meanwhile stands before it.
  tell(source, { k: `relic ${id} ${minuteOf(source)}`, rank: 'word', text, weight: Number.MAX_SAFE_INTEGER });
}

function rare(source: NewsSource, event: EventOf<'rare'>): void {
  const legend = LEGEND_ITEMS.find((item) => item.id === event.art);
  const item = ARTIFACT_BY_ID[event.art] ?? legend;
  if (!item) return;
  sound(source, 'win');
  const names = { name: nameOf(source, event), icon: item.icon, item: called(item) };
  const text = said(legend ? 'view.main.legend' : 'view.main.ultraRare', names);
  say(source, `rare ${event.id} ${event.art}`, text, true, showHero(event));
}

function kadim(source: NewsSource, event: EventOf<'kadim'>): void {
  const skill = SKILL_BY_ID[event.sk];
  if (!skill) return;
  sound(source, 'win');
  const text = said('view.main.kadim', { name: nameOf(source, event), icon: skill.icon, skill: called(skill) });
  say(source, `kadim ${event.id} ${event.sk}`, text, true, showHero(event));
}

/** Both cities have news of it: the lord hears that of the one he looks at. */
function warp(source: NewsSource, event: EventOf<'warp'>): void {
  if (!source.here) return;
  const { id, name, out } = event;
  if (!out) sound(source, 'level');
  const go = out ? { label: said('view.main.goRealm'), act: 'city', v: '1' } : showHero(event);
  say(source, `warp ${id}`, said(out ? 'view.main.warpOut' : 'view.main.warpIn', { name }), true, go);
}

function arena(source: NewsSource, { match }: EventOf<'arena'>): void {
  const { won, grand, reward, rival } = match;
  const watch = { label: said('view.main.watch'), act: 'watchArena' };
  if (grand) {
    // Its card has the sound of it.
    const k = `tournament ${minuteOf(source)}`;
    tell(source, { ...tournamentEnd(match), k, watch: { ...watch, label: words`🎥 ${said('proto.ar.watch')}` } });
    return;
  }
  sound(source, won ? 'win' : 'lose');
  const text = said(won ? 'view.main.arenaWin' : 'view.main.arenaLoss', { rival, reward: reward });
  say(source, `arena ${rival}`, text, won, watch);
}

function drop(source: NewsSource, event: EventOf<'drop'>): void {
  if (event.good === 'ley') {
    sound(source, 'level');
    say(source, `ley ${event.id}`, said('view.main.leyCrystal', { name: nameOf(source, event) }));
  } else if (near(source, event, 0.6)) sound(source, 'coin', event);
}

function blackRaid(source: NewsSource, { held, wave }: EventOf<'rnight'>): void {
  sound(source, held ? 'horn' : 'raid');
  say(
    source,
    `rnight ${wave}`,
    said(held ? 'rnight.toast.held' : 'rnight.toast.fell', { k: wave, n: RNIGHT_WAVES }),
    held,
  );
}

const EFFECTS: Effects = {
  atk: blow,
  kill: (source, event) => {
    if (event.boss) sound(source, 'explode');
    else if (near(source, event, 0.6)) sound(source, 'kill', event);
  },
  coin: (source, event) => {
    // Who robs from outside still has to climb the wall: it jingles when he has it.
    const outside = event.kind === 'steal' && Math.hypot(event.x, event.z) > CITY_RADII.wallR;
    if (!outside) heard('coin', 0.7)(source, event);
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
  raid: (source) => {
    if (source.city.raid.active) sound(source, 'raid');
  },
  oil: always('breath'),
  orbit: (source) => {
    sound(source, 'zap');
    soon(ORBIT_FALL_MS, 'mechBoom');
  },
  def: towerShot,
  horde: (source, event) => {
    if (!source.city.horde?.on) return;
    sound(source, 'roar');
    warn(source, `horde${source.city.horde?.wave}`, said('def.toast.horde'), showWall(event, 50));
  },
  gap: (source, event) => {
    if (!event.open) return;
    sound(source, 'explode');
    warn(source, `horde${source.city.horde?.wave}g`, said('def.toast.gap'), showWall(event, 40));
  },
  breach: (source) => {
    sound(source, 'explode');
    warn(source, brokenGate(source.city), said('wall.toast.breach'));
  },
  siege: (source, event) => {
    if (!source.city.siege?.active) return;
    sound(source, 'raid');
    const text = said('view.main.siege', { lord: called(lordOf(event.lord)) });
    if (!source.here) warn(source, `siege${source.city.siege.wave}`, text);
  },
  rnight: blackRaid,
  lair: always('roar'),
  turtle: (source) => {
    sound(source, 'horn');
    const { turtle, monsters } = source.city;
    const life = monsters.find(({ id }) => id === turtle?.id)?.life ?? 0;
    const go = { label: said('view.main.show'), act: 'focusTurtle' };
    // Over its own city its flag says it.
    const k = `turtle${turtle?.id}`;
    tell(source, { k, rank: 'word', text: said('view.main.turtleSeen'), go, ...lasting(source, life) });
  },
  visitor: (source, event) => {
    const { visitor, time } = source.city;
    if (event.k !== 'come' || !visitor) return;
    const go = { label: said('view.main.show'), act: 'focusGuest' };
    const k = `guest ${minuteOf(source)}`;
    tell(source, { k, rank: 'word', text: said('view.main.guest'), go, ...lasting(source, visitor.end - time) });
  },
  drop,
  tz: dungeonFx,
  kup: cubeFx,
  mission,
  abyss,
  cityEvent: (source) => {
    sound(source, 'horn');
    // Its card waits until he comes.
    const { cityEvent, time } = source.city;
    if (source.here || !cityEvent) return;
    const k = `event ${cityEvent.id} ${minuteOf(source)}`;
    tell(source, { k, rank: 'word', text: said('ui.offline.taleCard'), ...lasting(source, cityEvent.until - time) });
  },
  promote: always('win'),
  wed: always('win'),
  born: (source, event) => {
    if (event.grown) sound(source, 'win');
  },
  wbSkill: (source, event) => {
    if (near(source, event, 1.2)) sound(source, event.mech === 'enrage' ? 'roar' : event.mech, event);
  },
  relic,
  skill: cast(0.6),
  combo: cast(1),
  pvp: (source, event) => {
    if (near(source, event, 1)) sound(source, event.win ? 'coin' : 'death', event);
  },
  help: (source, event) => {
    if (near(source, event, 1.2)) sound(source, 'horn', event);
    const hero = heroOf(source, event);
    const { zones, time } = source.city;
    const left = (zones[event.zone]?.help ?? 0) - time;
    if (!hero || left <= 0) return;
    const text = said('view.main.helpCall', { name: hero.name });
    const k = `help ${event.id} ${minuteOf(source)}`;
    tell(source, { k, rank: 'word', text, go: showHero(event), ...lasting(source, left) });
  },
  rare,
  kadim,
  warp,
  arena,
};

function play<K extends EventKind>(source: NewsSource, event: EventOf<K>): void {
  const effects: { readonly [P in K]?: Effect<P> } = EFFECTS;
  effects[event.t]?.(source, event);
}

/**
 * What happens in the city on screen is heard and told; of the lord's other city only what matters, and by its name. `quiet`:
 * nobody sees or hears the city just now.
 */
export function simEventFx(shell: Shell, event: ViewEvent, quiet = false): void {
  const reach = reachOf(event);
  if (shell.watchId !== null && reach !== 'seen') return;
  const source = sourceOf(shell, event.realm === true, quiet);
  if (source && (source.here || reach === 'everywhere')) play(source, event);
}
