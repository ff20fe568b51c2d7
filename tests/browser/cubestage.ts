import { CUBE_WEEK_PHASES, cubePhaseStart, PHASE_MS } from '../../src/game/cube/record';
import { buildIsland } from '../../src/modes/cube/ground';
import { openKupView } from '../../src/modes/cube/open';
import { guidedTour } from '../../src/modes/cube/tourcity';
import type { CubeRealmView } from '../../src/modes/cube/view';
import { atOnce } from '../../src/settings/slices';
import { roomStage } from './rooms';

/** Runs in the page: the Cube Realm with an event clock that stands where the test sets it. */

const rooms = roomStage();

const FIRST = CUBE_WEEK_PHASES * 2900;
const begin = () => guidedTour(cubePhaseStart(FIRST), 2);
let tour = await begin();
let now = cubePhaseStart(FIRST + 2);

const stage = {
  ...rooms,
  /** From the event's first day again. */
  async again(): Promise<void> {
    tour = await begin();
  },
  get view(): CubeRealmView {
    if (!globalThis.__kupv) throw new Error('No tour is open.');
    return globalThis.__kupv;
  },
  get playing(): boolean {
    return rooms.playing;
  },
  /** Opens it at a share of one of the event's phases. */
  async open(phase: number, share = 0, demo = true): Promise<void> {
    stage.at(phase, share);
    tour.s(now);
    const built = atOnce(buildIsland());
    rooms.stage.show((host) => openKupView({ s: tour.s, now: () => now, rewind: tour.rewind, built, host, demo }));
    // The test leads, not the tour.
    if (globalThis.__kupv?.tour) globalThis.__kupv.tour.led = false;
    while (document.querySelector('#kupv.loading')) await new Promise((done) => setTimeout(done, 20));
  },
  at(phase: number, share = 0): void {
    now = cubePhaseStart(FIRST + phase) + share * PHASE_MS;
  },
  /** What is to be seen of each team, and what the rules have made of it. */
  teams() {
    const { view } = stage;
    const cur = view.run?.cur;
    return view.towers.map((tower) => ({
      team: tower.id,
      seen: {
        top: tower.top,
        cubes: tower.cubes.shown,
        base: tower.base,
        heroes: view.people.heroes.filter((fig) => fig.tower === tower).map(({ id }) => id),
        fallen: view.people.heroes.filter(({ tower: own, fallAt }) => own === tower && fallAt >= 0).map(({ id }) => id),
        bridge: view.bridges.shown.get(tower.id),
        chests: tower.chests.length,
        creatures: view.night.mobs.filter(({ tower: k }) => k === tower.place).length,
      },
      result: cur?.t.find(({ id }) => id === tower.id),
      crew: tower.team.h,
      partner: tower.team.br,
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
