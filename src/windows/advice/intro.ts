import { t } from '../../core/i18n';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { readSetting, writeSetting } from '../../settings/store';
import type { CoachMark } from '../uitypes';

/** How a new lord is introduced to the game: by the full guide, or by small hints beside the goals. */

type IntroMode = 'full' | 'short' | null;

interface IntroRecord {
  m: IntroMode;
  /** Steps already seen. */
  s: string[];
  /** Whose choice it is: `sp`, or `mp:` and the player's name. */
  o?: string;
  /** He has asked for the lessons anew while he was in another lord's city. */
  again?: boolean;
}

const STORE = 'vd_intro';
/** Among the lessons of a lord who finds his way alone. */
const ALONE = '-';

function readRecord(): IntroRecord {
  try {
    const { m, s, o, again } = JSON.parse(readSetting(STORE) ?? '{}') as Record<string, unknown>;
    return {
      m: m === 'full' || m === 'short' ? m : null,
      s: Array.isArray(s) ? s.filter((id): id is string => typeof id === 'string') : [],
      ...(typeof o === 'string' ? { o } : {}),
      ...(again === true && { again }),
    };
  } catch {
    return { m: null, s: [] };
  }
}

/** The choice and the steps seen, kept on the device. */
export class IntroStore {
  private record: IntroRecord | undefined;
  /** Hears of every change. */
  changed?: () => void;

  private get now(): IntroRecord {
    this.record ??= readRecord();
    return this.record;
  }

  private change(fields: Partial<IntroRecord>): void {
    this.record = { ...this.now, ...fields };
    writeSetting(STORE, JSON.stringify(this.record));
    this.changed?.();
  }

  mode(): IntroMode {
    return this.now.m;
  }

  setMode(m: IntroMode): void {
    this.change({ m });
  }

  owner(): string | undefined {
    return this.now.o;
  }

  setOwner(o: string): void {
    this.change({ o });
  }

  seen(id: string): boolean {
    return this.now.s.includes(id);
  }

  mark(id: string): void {
    if (!this.seen(id)) this.change({ s: [...this.now.s, id] });
  }

  unmark(id: string): void {
    if (this.seen(id)) this.change({ s: this.now.s.filter((one) => one !== id) });
  }

  clear(): void {
    this.change({ s: [] });
  }

  /** The choice and the lessons had so far, for the city to keep; nothing before he has chosen. */
  get taught(): string | undefined {
    const { m, s } = this.now;
    return m ? [...(m === 'short' ? [ALONE] : []), ...s].join(' ') : undefined;
  }

  /** Goes on where the lord has stopped, here or on another device. */
  goOn(taught: string): void {
    const all = new Set([...taught.split(' ').filter(Boolean), ...this.now.s]);
    if (this.now.again) this.change({ again: false });
    else this.change({ m: all.delete(ALONE) ? 'short' : 'full', s: [...all] });
  }

  /** Begins anew as soon as he is in his own city. */
  beginAtHome(): void {
    this.change({ m: 'full', s: ['welcome'], again: true });
  }

  reset(): void {
    this.record = { m: null, s: [] };
    this.change({});
  }
}

export const introStore = new IntroStore();

// Hints beside the goals

export interface CoachHint {
  id: string;
  mark: CoachMark;
  text: string;
  /** Stands beside the goal's own hint, not in its place. */
  once?: true;
}

export type CoachStep = 'adv' | 'manage' | 'map';

/** The first goals are led step by step. */
export const LED_GOALS = 3;
/** The goal that opens the second hunting ground. */
const COACH_MAP_GOAL = 6;

const onceKey = (step: CoachStep): string => `coach.${step}`;

/** The player has found what a hint pointed to: it has done its work. */
export const coachStepTaken = (step: CoachStep): void => introStore.mark(onceKey(step));

/** The building that the current goal asks for. */
export function tutorialBuilding(city: City): string | undefined {
  const id = TUTORIAL_QUESTS[city.tutorial]?.id;
  return id !== undefined && Object.hasOwn(BUILDINGS, id) ? id : undefined;
}

function ledHint(city: City, kind: string, plotPicked: boolean): CoachHint {
  const name = buildingName(kind);
  const g = city.tutorial;
  if (city.plots.some(({ type, build }) => type === kind && build)) {
    return { id: `wait${g}`, mark: '', text: t('ui.coach.wait', { name }) };
  }
  if (plotPicked) return { id: `bopt${g}`, mark: 'bopt', text: t('ui.coach.pick', { name }) };
  return { id: `plot${g}`, mark: 'plot', text: t('ui.coach.plot') };
}

/**
 * The hint of the moment for the home city. `plotPicked`: an empty building plot is selected;
 * `advisor`: the advisor can be called.
 */
export function coachHint(city: City, plotPicked: boolean, advisor: boolean): CoachHint | null {
  if (city.tutorial < LED_GOALS) {
    const kind = tutorialBuilding(city);
    return kind ? ledHint(city, kind, plotPicked) : null;
  }
  const due = (step: CoachStep): boolean => !introStore.seen(onceKey(step));
  const once = (step: CoachStep): CoachHint => ({ id: step, mark: step, text: t(`ui.coach.${step}`), once: true });
  if (advisor && due('adv')) return once('adv');
  if (due('manage')) return once('manage');
  return city.tutorial === COACH_MAP_GOAL && due('map') ? once('map') : null;
}

/** Offers the full guide or a first look on one's own. */
export function welcomeCardHtml(): string {
  const points = ['tut.w.b1', 'tut.w.b2', 'tut.w.b3'].map((key) => `<li>${t(key)}</li>`).join('');
  const hello = `<i class="tut-wel-av">💡</i><h2>${t('tut.w.title')}</h2><p>${t('tut.w.lead')}</p><p class="muted">🔭 ${t('tut.w.far')}</p>`;
  const choice = `<ul class="tut-wel-list">${points}</ul><p class="muted">⏱️ ${t('tut.w.time')}</p>`;
  const buttons = `<button class="btn gold" data-act="tutGo">${t('tut.w.go')}</button><button class="btn" data-act="tutShort">${t('tut.w.short')}</button>`;
  return `<div class="tut-wel"><div class="tut-wel-a">${hello}</div><div class="tut-wel-b">${choice}<div class="acts">${buttons}</div></div></div>`;
}
