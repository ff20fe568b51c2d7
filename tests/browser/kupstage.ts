import { CUBE_WEEK_PHASES, cubePhaseStart, PHASE_MS } from '../../src/game/cube/record';
import { openKupView } from '../../src/modes/cube/kupview';
import { guidedTour } from '../../src/modes/cube/tourcity';
import type { CubeRealmView } from '../../src/modes/cube/types';
import { roomStage } from './rooms';

/** Runs in the page: the Cube Realm with an event clock that stands where the test sets it. */

const rooms = roomStage();

const FIRST = CUBE_WEEK_PHASES * 2900;
let tour = guidedTour(cubePhaseStart(FIRST));
let now = cubePhaseStart(FIRST + 2);

const stage = {
  ...rooms,
  /** From the event's first day again. */
  again(): void {
    tour = guidedTour(cubePhaseStart(FIRST));
  },
  get view(): CubeRealmView {
    if (!globalThis.__kupv) throw new Error('No tour is open.');
    return globalThis.__kupv;
  },
  get playing(): boolean {
    return rooms.playing;
  },
  /** Opens it at a share of one of the event's phases; answers the milliseconds that took. */
  open(phase: number, share = 0, demo = true): number {
    stage.at(phase, share);
    tour.s(now);
    const start = performance.now();
    rooms.stage.show((host) => openKupView({ s: tour.s, now: () => now, host, demo }));
    const spent = performance.now() - start;
    if (demo) stage.view.speed = 1;
    return spent;
  },
  at(phase: number, share = 0): void {
    now = cubePhaseStart(FIRST + phase) + share * PHASE_MS;
  },
  /** What is to be seen of each team, and what the rules have made of it. */
  teams() {
    const { view } = stage;
    const cur = view.run?.cur;
    return view.towers.map((tv) => ({
      team: tv.id,
      seen: {
        top: tv.top,
        cubes: tv.bd.shown,
        base: tv.b,
        heroes: view.heroes.filter((fig) => fig.tv === tv).map(({ id }) => id),
        fallen: view.heroes.filter(({ tv: own, fallU }) => own === tv && fallU >= 0).map(({ id }) => id),
        bridge: view.brShow.get(tv.id),
        chests: tv.ch.length,
        creatures: view.mobs.filter(({ k }) => k === tv.k).length,
      },
      result: cur?.t.find(({ id }) => id === tv.id),
      crew: tv.team.h,
      partner: tv.team.br,
    }));
  },
  /** Lives on for so many frames of a thirtieth of a second, while the event's clock runs alongside. */
  frames(count: number): number[] {
    return Array.from({ length: count }, () => {
      now += 1000 / 30;
      const start = performance.now();
      rooms.stage.frame(1 / 30);
      return performance.now() - start;
    });
  },
};

declare global {
  interface Window {
    kup: typeof stage;
  }
}
window.kup = stage;
