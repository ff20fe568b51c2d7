/*
 * Delays the display of a hit until the attacker's swing reaches its impact. A hit is either shown
 * at once or queued in the view's waiting list, which is counted down by the frame time and shown
 * when due. Both ways end in the same drawing step, which reuses two module-wide places, so their
 * values hold only until the next hit is drawn.
 */
import { ring } from '../../../art/combat/blows';
import { fmtNum } from '../../../core/i18n';
import { unitById } from '../../../game/vale/state';
import type { RunEventOf, TitanState } from '../../../game/vale/types';
import { skillColor, skillOfKind } from './kindcolor';
import type { TitanView } from './scene';
import type { FigurePlace } from './units';

/** Blows as one sees them: sparks, numbers and jolts, in the moment in which the blade lands. */

export const STEEL = 0xfff4d8;
const CRIT = 0xffd23a;
/** How far from what the camera looks at effects are played. */
const FX_RANGE = 75;
const HEAVY: readonly string[] = ['slam', 'chop', 'spin'];
/** With these no blade has to arrive. */
const AFAR: readonly string[] = ['shoot', 'cast'];

export interface WaitingHit {
  wait: number;
  readonly hit: RunEventOf<'hit'>;
  readonly swing: string;
  readonly colour: number;
}

const target: FigurePlace = { x: 0, y: 0, z: 0, top: 0, r: 0, vis: false };
const source: FigurePlace = { ...target };

export const inRange = ({ cam }: TitanView, x: number, z: number, more = 0): boolean =>
  Math.abs(x - cam.x) <= FX_RANGE + more && Math.abs(z - cam.z) <= FX_RANGE + more;

export function playHit(view: TitanView, run: TitanState, hit: RunEventOf<'hit'>): void {
  const skill = skillOfKind(hit.how);
  const swing = view.units.styleOf(hit.src);
  const blade = (hit.how === 'melee' || skill) && !AFAR.includes(swing);
  const wait = blade ? view.units.impactIn(hit.src) : 0;
  // The empty swing name matters: showHit then draws the weapon impact only for plain melee hits,
  // not for skills or shots.
  if (wait <= 0.01) showHit(view, run, { wait: 0, hit, swing: '', colour: STEEL });
  else {
    const colour = skill ? skillColor(skill, STEEL) : STEEL;
    view.waiting.push({ wait, hit, swing, colour });
  }
}

export function landBlows(view: TitanView, run: TitanState, dt: number): void {
  const { waiting } = view;
  for (let i = waiting.length - 1; i >= 0; i--) {
    const blow = waiting[i];
    if (!blow) continue;
    blow.wait -= dt;
    if (blow.wait > 0) continue;
    const last = waiting.pop();
    // The last entry fills the gap. Going backwards, it was already counted down in this pass:
    // with A, B, C and B due, C moves to slot 1 and the loop goes on with A.
    if (last && last !== blow) waiting[i] = last;
    showHit(view, run, blow);
  }
}

function showHit(view: TitanView, run: TitanState, { hit, swing, colour }: WaitingHit): void {
  const { units, fx } = view;
  const { src, dst, dmg, crit, how } = hit;
  units.hitOf(dst);
  if (!units.pos(dst, target) || !inRange(view, target.x, target.z)) return;
  const { x, y, z, top } = target;
  const by = unitById(run, src);
  const hurtsHero = unitById(run, dst)?.kind === 'hero';
  const chest = y + Math.max(1, 0.55 * top);
  fx.burst(x, z, hurtsHero ? 0xff5040 : crit ? CRIT : 0xfff0d0, crit ? 6 : 3, 3.5, 0.12, chest);
  if (by?.kind === 'hero' && (how === 'melee' || swing)) {
    const heavy = crit || HEAVY.includes(swing);
    const from = units.pos(src, source);
    // Zero looks along +z, so a target 3 to the +x side gives a quarter turn. Without a drawn
    // place for the attacker, its facing serves instead.
    const yaw = from ? Math.atan2(x - from.x, z - from.z) : by.face;
    units.slashes.impact(x, chest, z, yaw, crit ? CRIT : colour, heavy);
    fx.burst(x, z, crit ? 0xffe066 : 0xffffff, crit ? 10 : 5, 6, 0.1, chest);
    units.kickOf(dst, from?.x ?? by.x, from?.z ?? by.z, heavy ? 1 : 0.6);
    if (swing === 'chop' || swing === 'slam') {
      ring(fx, x, z, 0xd8c8a8, swing === 'slam' ? 2.4 : 1.4, 0.4);
      fx.burst(x, z, 0xb8a888, 6, 3, 0.18, 0.2);
    }
    if (crit) view.cam.jolt(0.18);
    else if (swing === 'slam') view.cam.jolt(0.25);
  }
  if (by?.kind !== 'hero' && !hurtsHero) return;
  const big = crit && by?.kind === 'hero' && !hurtsHero;
  // Small damage still shows as 1: 0.3 rounds to 0 and is raised.
  const number = fmtNum(Math.max(1, Math.round(dmg)));
  fx.text(x, y + top + 0.3, z, number, hurtsHero ? 'hurt' : big ? 'crit' : 'dmg', crit ? 1 : 0.8);
}
