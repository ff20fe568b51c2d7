import { t } from '../../../core/i18n';
import { inShape } from '../../../game/vale/areas';
import { levelOf } from '../../../game/vale/layout';
import { heroAt, isActive } from '../../../game/vale/state';
import type { HeroUnit, TitanState } from '../../../game/vale/types';
import { readSetting, writeSetting } from '../../../settings/store';
import type { Signs } from './sign';

/** Tells a newcomer how to play while he plays: each line when it is needed, until he has done it or had time to read it. */

interface Lesson {
  /** Now it would help. */
  due(run: TitanState, led: HeroUnit): boolean;
  /** He has found out. */
  known?(run: TitanState, led: HeroUnit): boolean;
  /** The line's key for fingers, and the one for mouse and keys. */
  readonly line: readonly [touch: string, keys: string];
  /** Seconds that it stays at most. */
  readonly s: number;
}

const TAUGHT = 'vd_ax_hint';
const SHARED = 'vd_ax_share';
/** So far from the first fire somebody has learned to walk. */
const WALKED = 6;

const fallen = (run: TitanState): HeroUnit | undefined =>
  [0, 1, 2, 3].map((slot) => heroAt(run, slot)).find((hero) => hero?.hero.down);

function hasWalked(run: TitanState, { x, z }: HeroUnit): boolean {
  const fire = levelOf(run).cps[0];
  return fire === undefined || Math.hypot(x - fire.x, z - fire.z) > WALKED;
}

const REVIVE: Lesson = {
  due: (run, led) => isActive(led) && fallen(run) !== undefined,
  known: (run) => fallen(run) === undefined,
  line: ['axh.coach.fallen', 'axh.coach.fallen'],
  s: 8,
};

/** It is needed from the second titan on, when the others are long known. */
const SHARE: Lesson = {
  due: (run) => run.tele.some(({ soak }) => soak > 0),
  line: ['axh.coach.share', 'axh.coach.share'],
  s: 6,
};

const LESSONS: readonly Lesson[] = [
  { due: () => true, known: hasWalked, line: ['axh.hint.t1', 'axh.hint.k1'], s: 60 },
  {
    due: (run) => run.fight,
    known: (_, { hero }) => hero.skT.some((left) => left > 0),
    line: ['axh.hint.t2', 'axh.hint.k2'],
    s: 10,
  },
  {
    due: (run, led) => run.tele.some((tele) => tele.soak === 0 && inShape(tele, led.x, led.z, led.r)),
    line: ['axh.coach.mark', 'axh.coach.mark'],
    s: 5,
  },
  REVIVE,
  { due: (run) => !run.fight && run.encs.some(({ st }) => st === 3), line: ['axh.hint.t4', 'axh.hint.k3'], s: 8 },
];
/** Whoever has won a fight and heard this one needs nobody beside him in his next run. */
const LAST = LESSONS.at(-1);

const unheard = (key: string, ...lessons: readonly Lesson[]): readonly Lesson[] =>
  readSetting(key) === null ? lessons : [];

export class Coach {
  private readonly open = [...unheard(SHARED, SHARE), ...unheard(TAUGHT, ...LESSONS)];
  private now: Lesson | undefined;
  private left = 0;

  constructor(
    private readonly signs: Signs,
    private readonly touch: boolean,
  ) {}

  update(run: TitanState, dt: number): void {
    const led = heroAt(run, run.ctl);
    if (!led || (this.open.length === 0 && !this.now)) return;
    this.left -= dt;
    if (this.left <= 0 || this.now?.known?.(run, led)) this.now = undefined;
    if (!this.now) this.next(run, led);
    this.signs.get('.axh-coach').is('axh-on', this.now !== undefined);
  }

  private next(run: TitanState, led: HeroUnit): void {
    const lesson = this.open.find(({ due }) => due(run, led));
    if (!lesson) return;
    this.open.splice(this.open.indexOf(lesson), 1);
    if (lesson === LAST) writeSetting(TAUGHT, '1');
    if (lesson === SHARE) writeSetting(SHARED, '1');
    if (!lesson.known?.(run, led)) this.say(lesson);
  }

  /** Whoever calls on somebody who has fallen hears why he doesn't come, however often. */
  revive(): void {
    this.say(REVIVE);
  }

  private say(lesson: Lesson): void {
    this.now = lesson;
    this.left = lesson.s;
    this.signs.get('.axh-coach').text(t(lesson.line[this.touch ? 0 : 1]));
  }
}
