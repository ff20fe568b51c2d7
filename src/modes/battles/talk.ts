import { lineList, pickWeighted } from '../../art/figures/chatterlines';
import { t } from '../../core/i18n';
import { chosen, isOn } from '../../settings/switches';
import { stands } from './fighters';
import type { BattleShow } from './show';
import type { ShowFighter, Side } from './types';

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

/** Nobody speaks while the picture stutters. */
const STALL = 0.2;
const BREATH = 1.2;
const SHOWN = 2.2;
const AGAIN = 4;
const REMEMBERED = 6;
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
  for (let tries = 0; tries < 4 && line !== undefined && show.said.includes(line); tries++) line = warLine(kind);
  return line;
}

/** Anybody of a side who can talk. */
export function anyHero(show: BattleShow, side: Side): ShowFighter | undefined {
  const able = show.f[side].filter((fighter) => fighter.nm && stands(fighter));
  return able[Math.floor(Math.random() * able.length)];
}

function mayTalk(show: BattleShow, fighter: ShowFighter, force: boolean): boolean {
  const { time, rdt } = show;
  const level = chosen('chat');
  if (!show.cap.talk || show.hush || show.duelCards || !fighter.nm || fighter.hide || rdt > STALL || level === 'off') {
    return false;
  }
  if (force) return true;
  show.sayOn = show.sayOn.filter((until) => until > time);
  const room = level === 'lots' ? 3 : 2;
  const last = show.saidAt.get(fighter) ?? Number.NEGATIVE_INFINITY;
  return show.sayOn.length < room && time >= show.sayT && time - last >= AGAIN;
}

export function say(show: BattleShow, fighter: ShowFighter | undefined, kind: WarCry, chance = 1, force = false): void {
  if (!fighter || !mayTalk(show, fighter, force) || Math.random() >= chance) return;
  const line = freshLine(show, kind);
  if (!line) return;
  const { time } = show;
  show.said = [...show.said, line].slice(-REMEMBERED);
  show.sayT = time + BREATH * (chosen('chat') === 'lots' ? 0.6 : 1);
  show.sayOn.push(time + SHOWN);
  show.saidAt.set(fighter, time);
  const { x, y, z } = fighter.g.position;
  const head = y + fighter.ly + 0.85 * fighter.hy;
  show.text([x, head + 1.7, z], line, fighter.side === 0 ? 'wsay' : 'wsay wsay2', SHOWN, 0.45);
}

/** The armies greet each other. */
export function openingCries(show: BattleShow): void {
  show.cry0 = true;
  const attacker = show.att;
  const defender: Side = attacker === 0 ? 1 : 0;
  const cry = (side: Side, kind: WarCry, delay = 0): void =>
    show.after(delay, () => say(show, anyHero(show, side), kind, 1, true));
  switch (show.ep?.kind) {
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
  const flag = show.banners?.at(k);
  const wave = show.ep?.waves?.[k];
  if (!flag || !wave || show.hush) return;
  show.text([flag.x, 4.4, flag.z], `🚩 ${wave.name}`, 'arena epwave', 1.7, 0.6, color);
  if (k > 0) show.sfx('horn', flag);
}

/** The losers' courage breaks. */
export function rout(show: BattleShow, told: boolean): void {
  if (show.routed || !show.mo) return;
  show.routed = true;
  const { lose } = show.mo;
  const where = { x: show.ax, z: show.az };
  if (!show.troops?.rout(lose, where) || !told) return;
  show.text([where.x, 3.2, where.z], t('war.epic.rout'), 'arena lose', 2.2, 0.7);
  show.after(0.7, () => say(show, anyHero(show, lose), 'flee', 1, true));
}

const COINS = 0xffd23a;

/** Gold glitters on those who won it. */
export function lootFx(show: BattleShow, dt: number): void {
  const { ep, res, gate, fx } = show;
  if (!show.cap.loot || !ep?.gold || !res || res.won !== (show.att === 0) || show.time - show.endT > 1.6) return;
  if (show.coinK === 0 && show.epCam && gate) fx.ring(gate[0], gate[1], COINS, 5, 1.2);
  show.coinT -= dt;
  if (show.coinT > 0) return;
  show.coinT = 0.13;
  const winners = show.f[show.att].filter((fighter) => stands(fighter) && !fighter.st);
  const lucky = winners[show.coinK++ % Math.max(1, winners.length)];
  if (!lucky) return;
  fx.sparkle(lucky.x, lucky.z, COINS, 7, 0.7, lucky.ly + 1.2);
  show.sfx('coin');
}
