/*
 * Decides who may shout, picks the words and floats them over the speaker's head. Ordinary and
 * forced cries both go through say, which asks mayTalk, draws a line and then books it in the
 * show's Talk, so that later cries keep their distance. Opening cries and the cry of a rout are
 * delayed through show.after and choose their speaker only when due. The calls for waves, routs
 * and loot write or sparkle directly and share only some of that state.
 */
import { ring } from '../../art/combat/blows';
import { lineList, pickWeighted } from '../../art/figures/chatterlines';
import type { Point3 } from '../../art/models/kit';
import { t } from '../../core/i18n';
import type { Side } from '../../core/types/battle';
import { chosen, isOn } from '../../settings/switches';
import { stands } from './fighters';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/** What fighters shout, whose troops come next, and who runs. */

type WarCry =
  | 'att'
  | 'def'
  | 'keepAtt'
  | 'keepDef'
  | 'keepGate'
  | 'keepStone'
  | 'field'
  | 'boss'
  | 'bossDef'
  | 'bossBig'
  | 'bossDown'
  | 'move'
  | 'kill'
  | 'fall'
  | 'flee'
  | 'win';

export class Talk {
  /** Nobody begins to speak before; until when what is said stays; who spoke when; and the last lines. */
  nextAt = 0;
  shown: number[] = [];
  readonly spokeAt = new Map<ShowFighter, number>();
  lines: string[] = [];
  /**
   * Silences both what fighters say and the calls of new waves.
   */
  hushed = false;
  /** Seconds of the last frame. */
  frame = 0;

  /** The armies greet each other once. */
  constructor(public greeted = false) {}
}

/** Nobody speaks while the picture stutters. */
const STALL = 0.2;
/**
 * Seconds of the show: between any two cries, for which a cry stays, and until the same fighter
 * may speak again. The last of the four counts lines, not seconds.
 */
const BREATH = 1.2;
const SHOWN = 2.2;
const AGAIN = 4;
const REMEMBERED = 6;
/**
 * Weights of the plain and the rude lines; the other kinds have no rude ones.
 */
const RUDE = { kill: [3, 1.5], fall: [3, 2] } as const;

function warLine(kind: WarCry): string | undefined {
  const [plain, rude] = kind === 'kill' || kind === 'fall' ? RUDE[kind] : [1, 0];
  const coarse = rude && isOn('rude') ? lineList(`soz.war.${kind}Rude`) : [];
  return pickWeighted([
    [lineList(`soz.war.${kind}`), plain],
    [coarse, rude],
  ]);
}

function freshLine(show: BattleShow, kind: WarCry): string | undefined {
  let line = warLine(kind);
  // Draws up to four more times while the line was heard lately, then takes a repeat rather than
  // stay silent.
  for (let tries = 0; tries < 4 && line !== undefined && show.talk.lines.includes(line); tries++) line = warLine(kind);
  return line;
}

/** Where his words begin. */
function overHead({ root, groundY, hitY }: ShowFighter): Point3 {
  const { x, y, z } = root.position;
  return [x, y + groundY + 0.85 * hitY + 1.7, z];
}

const isHushed = ({ record }: BattleShow, fighter: ShowFighter): boolean =>
  record?.stage?.hushed?.(...overHead(fighter)) ?? false;

/** Anybody of a side who can talk. */
export function anyHero(show: BattleShow, side: Side): ShowFighter | undefined {
  // When nobody is able the pick below is undefined, which say accepts.
  const able = show.sides[side].filter((fighter) => fighter.speaker && stands(fighter) && !isHushed(show, fighter));
  return able[Math.floor(Math.random() * able.length)];
}

function mayTalk(show: BattleShow, fighter: ShowFighter, force: boolean): boolean {
  const { time } = show;
  const { frame } = show.talk;
  const level = chosen('chat');
  if (
    !show.caps.talk ||
    // Words would hide those who fight in pairs.
    (show.inPairs && !show.ended) ||
    show.talk.hushed ||
    show.duelCards ||
    !fighter.speaker ||
    fighter.hidden ||
    frame > STALL ||
    level === 'off' ||
    isHushed(show, fighter)
  ) {
    return false;
  }
  // A forced cry skips the limits on number and timing below, but none of the bars above: with
  // chat off it stays silent too.
  if (force) return true;
  show.talk.shown = show.talk.shown.filter((until) => until > time);
  const room = level === 'lots' ? 3 : 2;
  // Who has never spoken counts as having spoken infinitely long ago.
  const last = show.talk.spokeAt.get(fighter) ?? Number.NEGATIVE_INFINITY;
  return show.talk.shown.length < room && time >= show.talk.nextAt && time - last >= AGAIN;
}

export function say(show: BattleShow, fighter: ShowFighter | undefined, kind: WarCry, chance = 1, force = false): void {
  // Random values stay below 1, so a chance of 1 passes each time.
  if (!fighter || !mayTalk(show, fighter, force) || Math.random() >= chance) return;
  const line = freshLine(show, kind);
  if (!line) return;
  const { time } = show;
  show.talk.lines = [...show.talk.lines, line].slice(-REMEMBERED);
  // With 'lots' the pause shrinks to 0.72 seconds. Forced cries set it as well, so ordinary ones
  // wait for them.
  show.talk.nextAt = time + BREATH * (chosen('chat') === 'lots' ? 0.6 : 1);
  show.talk.shown.push(time + SHOWN);
  show.talk.spokeAt.set(fighter, time);
  show.text(overHead(fighter), line, fighter.side === 0 ? 'wsay' : 'wsay wsay2', SHOWN, 0.45);
}

/** The armies greet each other. */
export function openingCries(show: BattleShow): void {
  show.talk.greeted = true;
  const attacker = show.attacker;
  const defender: Side = attacker === 0 ? 1 : 0;
  // The speaker is picked inside the delayed action, so whoever has fallen or been hidden by then
  // is not chosen.
  const cry = (side: Side, kind: WarCry, delay = 0): void =>
    show.after(delay, () => say(show, anyHero(show, side), kind, 1, true));
  switch (show.story?.kind) {
    case 'boss':
      cry(attacker, 'boss', 1.2);
      cry(defender, 'bossDef', 1.2);
      return;
    case 'keep':
      cry(attacker, 'keepAtt');
      cry(defender, 'keepDef', 1.4);
      return;
    case 'field':
      cry(attacker, 'field');
      cry(defender, 'field', 1.4);
      return;
    default:
      cry(attacker, 'att');
      cry(defender, 'def', 1.4);
  }
}

/** The next allied lord's troops set out. */
export function waveCall(show: BattleShow, k: number, color: string): void {
  const flag = show.crowds.banners?.at(k);
  // Without a banner or a lord for this wave nothing is told; the first wave is named but gets no
  // horn.
  const wave = show.story?.waves?.[k];
  if (!flag || !wave || show.talk.hushed) return;
  show.text([flag.x, 4.4, flag.z], `🚩 ${wave.name}`, 'arena epwave', 1.7, 0.6, color);
  if (k > 0) show.sfx('horn', flag);
}

/** The losers' courage breaks. */
export function rout(show: BattleShow, told: boolean): void {
  if (show.crowds.routed || !show.crowds.morale) return;
  // Set before the troops are asked, so a rout is tried once a battle even if there are no troops
  // to run.
  show.crowds.routed = true;
  const { lose } = show.crowds.morale;
  const where = { x: show.ax, z: show.az };
  if (!show.crowds.troops?.rout(lose, where) || !told) return;
  show.text([where.x, 3.2, where.z], t('war.epic.rout'), 'arena lose', 2.2, 0.7);
  show.after(0.7, () => say(show, anyHero(show, lose), 'flee', 1, true));
}

const COINS = 0xffd23a;

/** Gold glitters on those who won it. */
export function lootFx(show: BattleShow, dt: number): void {
  const { story, record, fx } = show;
  const { gate } = show.eye;
  // Gold shows only if the attackers won, in the first 1.6 seconds after the end. Whether the end
  // was reached is not tested here, so endedAt must be set before the call.
  if (
    !show.caps.loot ||
    !story?.gold ||
    !record ||
    record.won !== (show.attacker === 0) ||
    show.time - show.endedAt > 1.6
  )
    return;
  if (show.din.coins === 0 && show.eye.armies && gate) ring(fx, gate[0], gate[1], COINS, 5, 1.2);
  show.din.coinIn -= dt;
  if (show.din.coinIn > 0) return;
  // At most one coin a frame, about 12 in the whole time.
  show.din.coinIn = 0.13;
  const winners = show.sides[show.attacker].filter((fighter) => stands(fighter) && !fighter.structure);
  // Goes round the winners in turn: with three of them coins 0 to 3 go to places 0, 1, 2, 0. The 1
  // keeps the remainder from becoming NaN when nobody stands; the pick is then undefined and the
  // coin is dropped.
  const lucky = winners[show.din.coins++ % Math.max(1, winners.length)];
  if (!lucky) return;
  fx.sparkle(lucky.x, lucky.z, COINS, 7, 0.7, lucky.groundY + 1.2);
  show.sfx('coin');
}
