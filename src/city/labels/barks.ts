import type { ChatterContext, ChatterScheduler, ChatterStage, Speaker } from '../../art/figures/chatter';
import { loadLaterTexts } from '../../core/i18n';
import type { City } from '../../core/types/city';
import type { CityView } from '../city';
import type { Bark, HeroFigure, Label } from '../types';
import { hang, makeLabel, proj, underHud } from './labelkit';

/** Speech bubbles: few at a time, each over its hero, and none where it couldn't be read. */

/** What the heroes say, and who speaks when. */
export class Speech {
  readonly barks = new Map<number, Bark>();
  barkCd = 0;
  readonly barkHeroCd = new Map<number, number>();
  /** Who of the heroes speaks when, where they speak, and what they speak of; in the first picture they are silent. */
  chat: ChatterScheduler | null = null;
  readonly stage: ChatterStage;
  chatCtx: ChatterContext | null = null;
  /** Plots by the time of their next sleep mark. */
  readonly zzAt = new Map<number, number>();

  constructor(view: CityView) {
    this.stage = chatterStage(view);
    void view.shown.then(() => this.#learn());
  }

  async #learn(): Promise<void> {
    try {
      // Its lines are read while it loads.
      await loadLaterTexts();
      const { ChatterScheduler } = await import('../../art/figures/chatter');
      this.chat = new ChatterScheduler();
    } catch {
      // They stay silent.
    }
  }
}

const HEARD_DIST = 80;
const MOST = { own: 3, forced: 5 } as const;
const PAUSE = 1.2;
const HERO_PAUSE = 25;
/** A bubble hangs where the hero's name does, and these pixels higher to leave it readable. */
const NAME = { y: 2.25, fallen: 1.6, px: 30 } as const;
/** Pixels between two bubbles, and between a bubble and the window's edge. */
const GAP = 4;
/** The city's figures stand along the window's top; a click passes through them, so they are kept clear by height. */
const TOP_ROW = 48;

const unseen = (hero: HeroFigure): boolean => hero.inside || hero.veil || hero.away;

/** Whether the camera is on him closely enough to hear him. */
function inEarshot({ cam: { target, dist } }: CityView, hero: HeroFigure): boolean {
  return !unseen(hero) && Math.hypot(hero.x - target.x, hero.z - target.z) <= 0.8 * dist;
}

function placeOver(view: CityView, el: Label, hero: HeroFigure): boolean {
  const { x, z, kx, kz, group, body, dead } = hero;
  const height = group.position.y + body.position.y + (dead ? NAME.fallen : NAME.y);
  const shown = proj(view, el, x + kx, height, z + kz);
  el.lc.wpy -= NAME.px;
  return shown;
}

const isFree = (view: CityView, x: number, y: number): boolean => {
  const top = document.elementFromPoint(x, y);
  return top === view.canvas || (top !== null && view.labelLayer.contains(top));
};

/** How far a bubble moves up to stand clear of those that opened before it. */
function liftOver(view: CityView, bark: Bark): number {
  const { wpx, wpy } = bark.el.lc;
  let y = wpy;
  for (const other of view.speech.barks.values()) {
    if (other.id === bark.id) break;
    const { lc } = other.el;
    if (!lc.vis || Math.abs(lc.wpx - wpx) > (other.w + bark.w) / 2 + GAP) continue;
    if (y > lc.wpy - other.h - GAP && y - bark.h - GAP < lc.wpy) y = lc.wpy - other.h - GAP;
  }
  return wpy - y;
}

/** A bubble that would open under a panel or outside the window isn't worth its words. */
function hasRoom(view: CityView, bark: Bark): boolean {
  const { wpx, wpy } = bark.el.lc;
  const y = wpy - liftOver(view, bark) - bark.h / 2;
  if (y - bark.h / 2 < TOP_ROW || underHud(view, bark.el.lc, { w: bark.w / 2, h: bark.h })) return false;
  return isFree(view, wpx - bark.w / 2, y) && isFree(view, wpx + bark.w / 2, y);
}

function bubble(view: CityView, id: number, text: string | (() => string), forced = false): boolean {
  const { time } = view;
  const { barks, barkHeroCd } = view.speech;
  if (!view.labels.showHeroLabels || view.shows.lair || view.cam.dist > HEARD_DIST) return false;
  if (barks.size >= (forced ? MOST.forced : MOST.own) || (!forced && time < view.speech.barkCd)) return false;
  const hero = view.people.heroes.get(id);
  if (!hero || !inEarshot(view, hero)) return false;
  const before = barks.get(id);
  if (!forced && (before || time < (barkHeroCd.get(id) ?? 0))) return false;
  const words = typeof text === 'string' ? text : text();
  if (!words) return false;

  const el = makeLabel(view, 'lbl bark');
  // The coins and blows that fly by pass behind it.
  view.fxLayer.append(el);
  // Names of players and heroes stand in it: text, never markup.
  el.textContent = words;
  el.style.display = '';
  const until = time + 3.2 + Math.min(1.8, 0.025 * words.length);
  const bark: Bark = { id, el, until, w: el.offsetWidth, h: el.offsetHeight, up: -1 };
  if (!placeOver(view, el, hero) || !hasRoom(view, bark)) {
    el.remove();
    return false;
  }
  before?.el.remove();
  barks.delete(id);
  barks.set(id, bark);
  view.speech.barkCd = time + PAUSE;
  barkHeroCd.set(id, time + HERO_PAUSE);
  updateBarks(view);
  return true;
}

function chatterStage(view: CityView): ChatterStage {
  return {
    time: 0,
    bubble: (id, text, forced) => bubble(view, id, text, forced),
    near: ({ heroes }) => {
      const speakers: Speaker[] = [];
      for (const h of heroes) {
        const figure = view.people.heroes.get(h.id);
        if (figure?.group.visible && inEarshot(view, figure)) speakers.push({ h, x: figure.x, z: figure.z });
      }
      return speakers;
    },
  };
}

/** One record for all frames. */
export function chatContext(view: CityView, city: City): ChatterContext {
  const { speech } = view;
  speech.chatCtx ??= { s: city, far: false, rain: 0 };
  speech.chatCtx.s = city;
  // Rumours tell of what lies ahead: whoever has a second city needs none.
  speech.chatCtx.far = !view.realm && !city.realm;
  speech.chatCtx.rain = view.weather.rain;
  speech.stage.time = view.time;
  return speech.chatCtx;
}

/** Lets the heroes talk while they can be heard. */
export function chatter(view: CityView, city: City): void {
  if (!view.labels.showHeroLabels || view.cam.dist > HEARD_DIST) return;
  view.speech.chat?.tick(view.speech.stage, chatContext(view, city));
}

/** Keeps the speech bubbles over their heroes, in step with the names, and takes them away in time. */
export function updateBarks(view: CityView): void {
  const { speech } = view;
  if (!speech.barks.size) return;
  for (const bark of speech.barks.values()) {
    const { id, el, until, w, h } = bark;
    const hero = view.people.heroes.get(id);
    if (view.time >= until || !hero) {
      el.remove();
      speech.barks.delete(id);
      continue;
    }
    const heard = view.labels.showHeroLabels && view.cam.dist <= HEARD_DIST && !unseen(hero);
    let shown = heard && placeOver(view, el, hero);
    if (shown) {
      const edge = w / 2 + GAP;
      el.lc.wpx = Math.max(edge, Math.min(view.w - edge, el.lc.wpx));
      const up = liftOver(view, bark);
      bark.up = bark.up < 0 ? up : bark.up + (up - bark.up) * 0.4;
      el.lc.wpy -= bark.up;
      shown = !underHud(view, el.lc, { w: w / 2, h });
    }
    el.lc.vis = shown;
    el.style.display = shown ? '' : 'none';
    if (!shown) continue;
    el.classList.toggle('up', bark.up > 2);
    hang(el);
  }
}
