import { heroPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { spoken } from '../../core/said';
import { KEEP_CAMPS, KEEP_ROOMS } from '../../core/tables/keep';
import type { FieldBattleResult, FieldFighter } from '../../core/types/battle';
import { fieldPower, TACTIC_BEATS } from '../../game/battles/resolve';
import { keepWaveEnd } from '../../game/keep/wave';
import { HILLS, hillRegain } from '../../game/online/pvp';
import { armyLabel } from '../keep/keeplabels';
import { hillGain, hillName, regainWords } from '../kit/labels';
import type { FightRecord } from './show';

/** How a battle between lords ended, in a line. */

/** `good` for our side; `star`: the hero of the field is named too. */
interface Outcome {
  readonly text: string;
  readonly good: boolean;
  readonly star: boolean;
}

type Sides<T> = readonly [readonly T[], readonly T[]];

function keepOutcome(
  { zone = 0, clash }: FightRecord,
  side: 0 | 1,
  won: boolean,
  fighters: Sides<FieldFighter>,
  hp: Sides<number>,
): Outcome {
  const ours = won === (side === 0);
  const [boss] = fighters[1];
  if (zone >= KEEP_ROOMS && boss) {
    const left = hp[1][0] ?? 0;
    const n = fmtNum(Math.round(Math.max(0, boss.hp - left)));
    return { text: t(left <= 0 ? 'keep.w.bossDown' : 'keep.w.boss', { n }), good: side === 0, star: won };
  }
  if (zone >= KEEP_CAMPS) return { text: t(ours ? 'keep.w.raidWon' : 'keep.w.raidLost'), good: ours, star: true };
  if (clash) return { text: t(ours ? 'pvp.w.won' : 'pvp.w.lost'), good: ours, star: true };
  const stone = fighters[1].findIndex(({ st }) => st === 2);
  return { text: t(`keep.w.${keepWaveEnd(hp, stone)}`), good: ours, star: true };
}

/** Whoever of the winners has felled the most; nothing when nobody has felled anybody. */
function heroOfTheField(
  { kills, won }: FieldBattleResult,
  fighters: Sides<FieldFighter>,
  ownerOf: (side: 0 | 1, i: number) => string,
  hill: number,
): string {
  const winner = won ? 0 : 1;
  const n = Math.max(0, ...kills[winner]);
  const best = kills[winner].indexOf(n);
  if (n <= 0) return '';
  const hero = fighters[winner][best];
  const name = esc(armyLabel(hero?.name ?? '', hill));
  const face = hero && hero.mon === undefined && !hero.st ? heroPicture('', hero.cls, hero.name) : '';
  return `<div class="fwhero">${face}🎖️ ${t('pvp.w.mvp', { name, owner: ownerOf(winner, best), n })}</div>`;
}

/** What has decided a battle: who were more and stronger, whose tactic prevailed, and with whom luck was. */
function reasons({ input }: FightRecord, { luck }: FieldBattleResult, side: 0 | 1): string {
  const [us, them] = side === 0 ? [input.a, input.b] : [input.b, input.a];
  const ours = side === 0 ? luck : 1 / luck;
  const lucky = Math.max(ours, 1 / ours);
  const [up, down] = [percent(lucky - 1), percent(1 - 1 / lucky)];
  const [n, m] = [us.f.length, them.f.length];
  return [
    n !== m && t('pvp.w.sides', { n, m }),
    t('pvp.w.power', { n: percent(fieldPower(them.f) / Math.max(1, fieldPower(us.f))) }),
    TACTIC_BEATS[us.tac] === them.tac && t('pvp.w.tacUs'),
    TACTIC_BEATS[them.tac] === us.tac && t('pvp.w.tacThem'),
    up > 0 && t(ours > 1 ? 'pvp.w.luckUs' : 'pvp.w.luckThem', { up, down }),
  ]
    .filter(Boolean)
    .join(' ');
}

/** How a battle between alliances has ended, and what became of the hill that its first side wanted. */
function fieldText({ kind, hill }: FightRecord, side: 0 | 1, ours: boolean): string {
  const change = ours ? (side === 0 ? 'taken' : 'kept') : side === 1 && 'gone';
  if (kind === 'hill' && change) {
    const { tier } = HILLS.find(({ id }) => id === hill) ?? HILLS[0];
    return t(`pvp.w.${change}`, { hill: hillName(hill), gain: hillGain(tier) });
  }
  return t(ours ? 'pvp.w.won' : 'pvp.w.lost');
}

export function resultHtml(
  record: FightRecord,
  out: FieldBattleResult,
  side: 0 | 1,
  fighters: Sides<FieldFighter>,
  hp: Sides<number>,
  ownerOf: (side: 0 | 1, i: number) => string,
  own: ReadonlySet<number> = new Set(),
  now = 0,
): string {
  const ours = out.won === (side === 0);
  const { text, good, star } =
    record.kind === 'keep'
      ? keepOutcome(record, side, out.won, fighters, hp)
      : { text: fieldText(record, side, ours), good: ours, star: true };
  // Whoever had heroes there reads it with what the battle has brought him.
  const gone = record.kind === 'hill' && side === 1 && !ours && own.size === 0;
  const regain = gone && regainWords(hillRegain(record.at, record.at + out.end * record.ms), now);
  const next = regain ? `<div>${spoken(regain)}</div>` : '';
  const hero = star ? heroOfTheField(out, fighters, ownerOf, record.hill) : '';
  const why = record.kind === 'keep' ? '' : `<small class="muted">${reasons(record, out, side)}</small>`;
  // Who has fallen stands among the wounded. In the next battle he may need them all.
  const whole = record.kind !== 'keep' && own.size > 0 && [...own].every((i) => (out.hp[side][i] ?? 0) > 0);
  const standing = whole ? `<div>${t('pvp.w.whole')}</div>` : '';
  return `<b class="${good ? 'good' : 'bad'}">${text}</b>${next}${hero}${standing}${why}`;
}
