import { initAudio } from '../../art/sound/start';
import { enterLand, type Stand, setViewShift, standAgain, whereItStands } from '../../city/camera';
import type { CityView } from '../../city/city';
import { type CameraMove, cameraPose, poseAt, setCamera } from '../../city/flight';
import { raiseMonster } from '../../city/monsters/mongeo';
import { borrow } from '../../core/borrow';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { partOf } from '../../windows/kit/part';
import { spendPress } from '../../windows/press';
import { type IntroShot, introCrowd, introWorldBoss } from './filmshots';

/** Plays the opening film over the player's own city, which lives on underneath. */

interface IntroResult {
  /** The player skipped it. */
  readonly skip: boolean;
  /** The shot on screen when it ended, from 1. */
  readonly at: number;
  readonly of: number;
}

const DISSOLVE = 0.8;
const SKIP_FADE = 0.4;
const SKIP_END = 0.45;
const TEXT_IN = 0.6;
const TEXT_OUT = 0.5;
const BARS_OUT = 1.2;
const REMOVE_MS = 950;
/** The film waits so long for its cast, and looks so often whether it is there. */
const CAST_MS = 4000;
const LOOK_MS = 50;
const NOON = 0.25;
/** Share of the screen's height by which the picture of a great boss moves down. */
const HEADROOM = 0.28;

/** How a shot's text runs: when this shot begins in it, how long it is in all, and with which shot it ends. */
interface TextRun {
  readonly at: number;
  readonly len: number;
  readonly last: number;
}

function textRun(shots: readonly IntroShot[], i: number): TextRun {
  const runsOn = (n: number): boolean => shots[n]?.flow === true && shots[n]?.text === shots[n + 1]?.text;
  let first = i;
  while (runsOn(first - 1)) first--;
  let last = i;
  while (runsOn(last)) last++;
  const length = (list: readonly IntroShot[]): number => list.reduce((sum, { sec }) => sum + sec, 0);
  return { at: length(shots.slice(first, i)), len: length(shots.slice(first, last + 1)), last };
}

function buildScreen() {
  const root = document.createElement('div');
  root.id = 'intro';
  root.innerHTML = `<div class="ibar top"></div><div class="ibar bot"></div>
<div class="ititle"><h1>${t('intro.title')}</h1><p>${t('intro.tagline')}</p></div>
<div class="itext"><p></p></div><div class="ifade"></div>
<button class="iskip">${t('intro.skip')} ⏭\uFE0E</button><div class="ihint">${t('intro.hint')}</div>`;
  const find = (selector: string): HTMLElement => partOf(root, selector);
  return { root, title: find('.ititle'), text: find('.itext'), line: find('.itext p'), fade: find('.ifade') };
}

const fadeTo = (element: HTMLElement, opacity: number): void => {
  element.style.opacity = opacity.toFixed(3);
};

/** Who appears in the film beside those who live there. */
interface Cast {
  readonly crowd: readonly Monster[];
  readonly worldBoss: readonly Monster[];
}

const callCast = (city: City): Cast => ({ crowd: introCrowd(city), worldBoss: introWorldBoss(city) });
const greatOnes = ({ crowd, worldBoss }: Cast): Monster[] => [...crowd, ...worldBoss].filter(({ boss }) => boss);

/** Has the bodies of the bosses built beside the page. */
export async function raiseCast(view: CityView, city: City): Promise<void> {
  await Promise.all(greatOnes(callCast(city)).map(({ type }) => raiseMonster(view, type)));
}

/** Its body stands in the land, and the graphics card can draw it. */
function onStage(view: CityView, { id }: Monster): boolean {
  let seen = true;
  const figure = view.beasts.mons.get(id);
  figure?.mesh.traverse(({ layers }) => {
    seen &&= layers.mask !== 0;
  });
  return figure !== undefined && seen;
}

/** The bosses take their places before the camera flies there: a shot is too short to wait for them. */
async function takePlaces(view: CityView, cast: Cast): Promise<void> {
  const bosses = greatOnes(cast);
  view.beasts.extraMons = bosses;
  const end = performance.now() + CAST_MS;
  while (performance.now() < end && !bosses.every((boss) => onStage(view, boss))) {
    await new Promise((done) => setTimeout(done, LOOK_MS));
  }
}

/** Monsters of the film wander around their places. */
function wander(crowd: readonly Monster[], time: number): void {
  for (const monster of crowd) {
    if (monster.boss) continue;
    const turn = time * 0.35 + monster.id * 1.7;
    monster.x = monster.hx + Math.cos(turn) * 1.8;
    monster.z = monster.hz + Math.sin(turn) * 1.8;
    monster.face = -turn;
  }
}

class Film {
  private readonly screen = buildScreen();
  /** All that the film changes of the city's picture. */
  private readonly lent: readonly (() => void)[];
  private i = 0;
  private shot: IntroShot;
  private move: CameraMove;
  private run: TextRun = { at: 0, len: 0, last: 0 };
  /** Seconds of the shot, of the whole film, and since the player skipped it. */
  private v = 0;
  private total = 0;
  private ending = -1;

  constructor(
    private readonly view: CityView,
    private readonly cast: Cast,
    private readonly shots: readonly IntroShot[],
    first: IntroShot,
    private readonly stand: Stand,
    private readonly ended: (result: IntroResult) => void,
  ) {
    this.lent = [
      borrow(view, 'inputLocked', 'onFrame'),
      borrow(view.light, 'dayPhase'),
      borrow(view.weather, 'rainForce'),
      borrow(view.labels, 'hideLocks'),
    ];
    // It shows the land by its own light.
    enterLand(view, 0, 0);
    this.shot = first;
    this.move = first.move;
    view.inputLocked = view.labels.hideLocks = true;
    view.weather.rainForce = 0;
    view.follow = null;
    view.onFrame = (dt) => this.frame(dt);
    document.body.classList.add('cine');
    document.body.append(this.screen.root);
    requestAnimationFrame(() => this.screen.root.classList.add('on'));
    this.screen.root.addEventListener('pointerdown', this.onPress);
    addEventListener('keydown', this.onKey, true);
    this.enter(0);
  }

  private readonly onPress = ({ target }: PointerEvent): void => {
    initAudio();
    // The city's buttons may lie there as soon as the finger leaves.
    spendPress();
    if (target instanceof Element && target.closest('.iskip')) this.skip();
    else this.nextLine();
  };

  private readonly onKey = (event: KeyboardEvent): void => {
    const { key, ctrlKey, metaKey, altKey, repeat } = event;
    if (ctrlKey || metaKey || altKey || /^F\d+$/.test(key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (repeat) return;
    initAudio();
    if (key === 'Escape') this.skip();
    else if (key === ' ' || key === 'Enter' || key === 'ArrowRight') this.nextLine();
  };

  private skip(): void {
    if (this.ending < 0) this.ending = 0;
  }

  /** The line fades out at once, with all shots that it runs over. */
  private nextLine(): void {
    if (this.i < this.run.last) this.enter(this.run.last);
    this.v = Math.max(this.v, this.shot.sec - DISSOLVE);
  }

  private enter(i: number): void {
    const { view, shots, screen, cast } = this;
    const shot = shots[i];
    if (!shot) return;
    this.i = i;
    this.shot = shot;
    this.run = textRun(shots, i);
    this.move = shot.cont ? { ...shot.move, from: cameraPose(view) } : shot.move;
    setViewShift(view, shot.tall ? -HEADROOM * view.h : 0);
    view.beasts.extraMons = shot.noWb ? [...cast.crowd] : [...cast.crowd, ...cast.worldBoss];
    if (this.run.at === 0) {
      screen.line.innerHTML = shot.text;
      fadeTo(screen.text, 0);
    }
    fadeTo(screen.title, 0);
  }

  private frame(dt: number): void {
    const { view, screen } = this;
    this.total += dt;
    wander(this.cast.crowd, this.total);
    if (this.ending >= 0) {
      this.ending += dt;
      fadeTo(screen.fade, Math.min(1, this.ending / SKIP_FADE));
      if (this.ending >= SKIP_END) this.finish();
      return;
    }
    this.v += dt;
    if (this.v >= this.shot.sec) {
      this.v -= this.shot.sec;
      if (this.i + 1 >= this.shots.length) {
        this.finish();
        return;
      }
      this.enter(this.i + 1);
    }
    const { shot, v } = this;
    const f = clamp(v / shot.sec, 0, 1);
    setCamera(view, shot.live?.(f) ?? poseAt(this.move, f));
    view.light.dayPhase = shot.day ?? NOON;
    this.dissolve();
  }

  private dissolve(): void {
    const { shot, shots, i, v, run, screen } = this;
    const last = i === shots.length - 1;
    const out = shot.flow || last ? 0 : 1 - (shot.sec - v) / DISSOLVE;
    const into = shots[i - 1]?.flow ? 0 : 1 - v / DISSOLVE;
    fadeTo(screen.fade, Math.max(0, out, into));
    const at = run.at + v;
    const words = Math.min(
      1,
      Math.max(0, (at - 0.8 * DISSOLVE) / TEXT_IN),
      Math.max(0, (run.len - 1.2 * DISSOLVE - at) / TEXT_OUT),
    );
    fadeTo(shot.title ? screen.title : screen.text, words);
    if (last) screen.root.classList.toggle('on', v < shot.sec - BARS_OUT);
  }

  private finish(): void {
    const { view, screen } = this;
    removeEventListener('keydown', this.onKey, true);
    setViewShift(view, 0);
    for (const giveBack of this.lent) giveBack();
    standAgain(view, this.stand);
    view.invalidate(1000);
    document.body.classList.remove('cine');
    const { root, fade, text, title } = screen;
    root.classList.remove('on');
    root.style.pointerEvents = 'none';
    for (const layer of [fade, text, title]) fadeTo(layer, 0);
    setTimeout(() => root.remove(), REMOVE_MS);
    this.ended({ skip: this.ending >= 0, at: this.i + 1, of: this.shots.length });
  }
}

let playing = false;

/** Ends with nothing while another film plays, and when the city isn't `free` any more once its cast has come. */
export async function playIntro(
  view: CityView,
  city: City,
  shots: readonly IntroShot[],
  free: () => boolean,
): Promise<IntroResult | null> {
  const [first] = shots;
  if (playing || !first) return null;
  playing = true;
  initAudio();
  const stand = whereItStands(view);
  const castHome = borrow(view.beasts, 'extraMons');
  try {
    const cast = callCast(city);
    await takePlaces(view, cast);
    // Over a room it would stand still, and take every press.
    if (!free()) return null;
    return await new Promise((ended) => new Film(view, cast, shots, first, stand, ended));
  } finally {
    castHome();
    playing = false;
  }
}
