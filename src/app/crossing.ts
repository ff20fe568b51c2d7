import { playCue } from '../art/sound/mixer';
import { initAudio } from '../art/sound/start';
import { inSameLand } from '../city/camera';
import type { CityView } from '../city/city';
import { type CameraMove, type CameraPose, cameraPose, poseAt, setCamera } from '../city/flight';
import { paintAhead } from '../city/ground/pictures';
import type { RealmIsle } from '../city/isle/isle';
import { borrow } from '../core/borrow';
import { t } from '../core/i18n';
import { placeName } from '../core/map/isles';
import { buildingSpot, PORTAL_PLOT } from '../core/map/layout';
import { clamp } from '../core/math';
import type { Selection } from '../core/types/selection';
import { holdGfxSampling } from '../settings/adapt';
import { bumpPace } from '../settings/pacer';
import { spendPress } from '../windows/press';
import type { Shell } from './context';

/**
 * The way between the two cities, through the portal of the Warp Machine. The page starts anew on it; the portal's light,
 * which the old page ends in and the new one begins with, is all that the player sees of that.
 */

const INTO_MS = 900;
/** How long the light takes to come and go for those who want nothing to move. */
const CALM_MS = 200;
/** Out over the isle's edge and down to the square; back home it is only a few steps from the gate. */
const LANDING_MS = { realm: 7000, home: 2200 } as const;
const SKIP_MS = 400;
const OPEN_MS = 1100;
const NEAR_GATE = 17;

const calm = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
const pause = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

// Flights by the clock: a device that draws slowly skips pictures, not time

/** Moves the camera for a while; `ended` comes with the last picture. */
function fly(view: CityView, move: CameraMove, ms: number, ended: () => void = () => {}): void {
  const start = performance.now();
  // The whole land at once says little about how the city will run.
  holdGfxSampling(ms);
  view.onFrame = () => {
    bumpPace('cine');
    const f = clamp((performance.now() - start) / ms, 0, 1);
    setCamera(view, poseAt(move, f));
    if (f < 1) return;
    view.onFrame = null;
    ended();
  };
}

// Leaving

/** Whoever looks at the portal may be about to go through it. */
export function expectCrossing({ root, shownCity, watchId }: Shell, pick: Selection | null): void {
  if (watchId !== null || pick?.kind !== 'plot' || pick.id !== PORTAL_PLOT || !root.realm) return;
  const { world = 0, sky = null } = shownCity === root ? root.realm : root;
  void paintAhead(world, sky);
}

/** Into the portal; settles when the next page can be asked for: its answer comes once the light fills the screen. */
export async function enterPortal({ view, session: { bestRtt } }: Pick<Shell, 'view' | 'session'>): Promise<void> {
  const light = document.createElement('div');
  light.className = 'portal into';
  document.body.append(light);
  playCue('warp');
  if (calm()) return pause(CALM_MS);
  const [x, z] = buildingSpot(PORTAL_PLOT);
  view.inputLocked = true;
  view.follow = null;
  // No flight leads through the rock, or across the sky.
  if (!inSameLand(view, x, z)) view.focus(x, z);
  const from = cameraPose(view);
  fly(view, { from, to: { ...from, x, z, dist: NEAR_GATE, pitch: 0.5 } }, INTO_MS);
  return pause(INTO_MS - (Number.isFinite(bestRtt) ? Math.min(bestRtt, INTO_MS) : 0));
}

// Arriving

/** The same direction, the shorter way round. */
const turnTo = (yaw: number, from: number): number => from + Math.atan2(Math.sin(yaw - from), Math.cos(yaw - from));

/** Far from any cliff: low over the woods toward the nearest Sky Keep, then up and down to the square. */
function overTheWoods({ keepAt }: RealmIsle, home: CameraPose): CameraMove {
  const a = keepAt?.a ?? 0;
  const [x, z] = [Math.cos(a), Math.sin(a)];
  const yaw = turnTo(Math.atan2(-x, -z), home.yaw);
  return {
    from: { x: 45 * x, z: 45 * z, dist: 235, yaw, pitch: 0.2 },
    via: { x: 0, z: 0, dist: 190, yaw: 0.6 * yaw + 0.4 * home.yaw, pitch: 0.7 },
    to: home,
  };
}

/** From beyond the cliff, where the isle shows what it hangs on and its waterfall, in over the land and down to the square. */
function overTheIsle(isle: RealmIsle, home: CameraPose): CameraMove {
  const { rim, fall } = isle;
  if (!rim) return overTheWoods(isle, home);
  const { nx, nz, d } = rim;
  const { x, z } = fall ?? { x: nx * d, z: nz * d };
  const yaw = turnTo(Math.atan2(nx, nz), home.yaw);
  return {
    from: { x, z, dist: 255, yaw: yaw + 0.7, pitch: 0.16 },
    via: { x: 0.55 * x, z: 0.55 * z, dist: 200, yaw, pitch: 1.4 },
    to: home,
  };
}

function landing({ view }: Shell): CameraMove {
  const home = cameraPose(view);
  if (view.isle) return overTheIsle(view.isle, home);
  const [x, z] = buildingSpot(PORTAL_PLOT);
  return { from: { ...home, x, z, dist: 30, pitch: 0.55 }, to: home };
}

function screenOf({ shownCity: { sky } }: Shell): HTMLElement {
  const screen = document.createElement('div');
  screen.id = 'intro';
  const place = sky && placeName(sky.x, sky.y);
  const title = place ? `<div class="ititle landing"><h1>${place}</h1><p>${t('ui.gate.realm')}</p></div>` : '';
  screen.innerHTML = `${title}<button class="iskip">${t('intro.skip')} ⏭\uFE0E</button>`;
  return screen;
}

/** Holds the camera where the flight ends; the answer begins it, once the city has been drawn from there. */
export function comeThrough(shell: Shell, arrived: () => void): () => void {
  const { view, ui } = shell;
  const light = document.getElementById('boot');
  // The touch that led here counts for this page too, where the browser allows it.
  initAudio();
  const openLight = (): void => {
    light?.classList.add('out');
    setTimeout(() => light?.remove(), OPEN_MS);
  };
  if (calm()) {
    return () => {
      openLight();
      arrived();
    };
  }

  const move = landing(shell);
  const screen = screenOf(shell);
  // The flight begins here already for all that waits for its end, such as the time that the city owes.
  view.onFrame = () => setCamera(view, move.to);
  // Both its ends are drawn once, whole, while the light still covers the page.
  view.drawing.whole = 2;
  const lent = [borrow(view, 'inputLocked'), borrow(view.labels, 'hideLocks')];
  view.inputLocked = view.labels.hideLocks = true;
  document.body.classList.add('cine');

  let landed = (): void => {};
  ui.hold(
    new Promise<void>((done) => {
      landed = done;
    }),
  );
  const end = (): void => {
    removeEventListener('keydown', skip, true);
    screen.remove();
    for (const giveBack of lent) giveBack();
    view.invalidate(1000);
    document.body.classList.remove('cine');
    if (view.isle) playCue('horn');
    // What there is to tell leaves him a moment with the city.
    ui.calm.playedAt = performance.now();
    landed();
    arrived();
  };
  const skip = (event: Event): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
    // The city's buttons may lie there as soon as the finger leaves.
    spendPress();
    fly(view, { from: cameraPose(view), to: move.to, ease: 'out' }, SKIP_MS, end);
  };
  const open = (): void => {
    openLight();
    playCue('warp');
    document.body.append(screen);
    requestAnimationFrame(() => screen.classList.add('on'));
    screen.addEventListener('pointerdown', skip, { once: true });
    addEventListener('keydown', skip, { capture: true, once: true });
    fly(view, move, view.isle ? LANDING_MS.realm : LANDING_MS.home, end);
  };
  return () => {
    view.onFrame = () => {
      setCamera(view, move.from);
      view.onFrame = open;
    };
  };
}
