import { esc } from '../../../core/esc';
import { fmtNum, t } from '../../../core/i18n';
import { KEEP_CAMPS, KEEP_NAME_TAGS, KEEP_ROOMS, KEEP_ZONES, type KeepId, keepName } from '../../../core/keep';
import type { FieldFighter, FieldSide, TimelineEntry } from '../../../core/types/battle';
import type { BattleRecord } from '../../../core/types/battlerecord';
import { armyLabel, keepZoneName } from '../../../panels/keeplabels';
import { addColossi, applyTimelineEvent, seenFrom } from '../../../rules/field/replay';
import { resolveField } from '../../../rules/field/resolve';
import type { KeepWave } from '../../records/keep';

/** A wave of the war for the keeps as it is told blow by blow, and shown on the keep's own ground. */

/** The first keep's ground; the other one follows. */
const KEEP_LAIR = 7;

/** What a fighter who is no hero looks like. */
function figureOf({ st, name }: FieldFighter, keep: KeepId): string | undefined {
  if (st === 1) return `kp:gate${keep}`;
  if (st === 2) return `kp:stone${keep}`;
  if (name === KEEP_NAME_TAGS.warden) return 'kp:warden';
  return name.startsWith('#b:') ? `kp:${name.slice(3)}` : undefined;
}

function shown(fighter: FieldFighter, keep: KeepId): FieldFighter {
  const mon = figureOf(fighter, keep);
  const { name } = fighter;
  // Lists show the first word of a name, and a Keep Guard has no other.
  const called = name.startsWith('#') ? armyLabel(name).replaceAll(' ', '\u00a0') : name;
  return { ...fighter, name: called, ...(mon && { mon }) };
}

function placeOf(keep: KeepId, zone: number): string {
  if (zone >= KEEP_ROOMS) return 'hall';
  return zone >= KEEP_CAMPS ? 'camp' : (KEEP_ZONES[keep]?.[zone]?.kind ?? 'hall');
}

/** Health of both sides when the wave was over. */
function ending({ a, b }: KeepWave['input'], timeline: readonly TimelineEntry[]): [number[], number[]] {
  const sides = addColossi([[...a.f], [...b.f]], timeline);
  const hp: [number[], number[]] = [sides[0].map((one) => one.hp), sides[1].map((one) => one.hp)];
  for (const entry of timeline) applyTimelineEvent(hp, entry);
  return hp;
}

interface Ending {
  readonly text: string;
  /** The side for which it is good news. */
  readonly winner: 0 | 1;
}

function endOf({ zone, input }: KeepWave, hp: readonly [number[], number[]], won: boolean): Ending {
  const { f } = input.b;
  if (zone >= KEEP_ROOMS) {
    const [before, after] = [f[0]?.hp ?? 0, hp[1][0] ?? 0];
    const n = fmtNum(Math.round(Math.max(0, before - after)));
    return { text: t(after > 0 ? 'keep.w.boss' : 'keep.w.bossDown', { n }), winner: after > 0 ? 1 : 0 };
  }
  if (zone >= KEEP_CAMPS) return { text: t(won ? 'keep.w.raidWon' : 'keep.w.raidLost'), winner: won ? 0 : 1 };
  const stone = f.findIndex(({ st }) => st === 2);
  const stands = (side: 0 | 1): boolean => hp[side].some((left) => left > 0);
  if (stone >= 0 && (hp[1][stone] ?? 0) <= 0) return { text: t('keep.w.stone'), winner: 0 };
  if (!stands(0)) return { text: t('keep.w.held'), winner: 1 };
  return stands(1) ? { text: t('keep.w.timeout'), winner: 1 } : { text: t('keep.w.cleared'), winner: 0 };
}

/** `me` and `tag` say on whose side the viewer stands: with his heroes, else with his alliance, else with the attackers. */
export function keepFightView(wave: KeepWave, me: number, tag = ''): BattleRecord {
  const { keep, zone, input, own = {} } = wave;
  const side = own[String(me)]?.s ?? (tag && input.b.tag === tag ? 1 : 0);
  const { timeline, won, kills } = resolveField(input);
  const { text, winner } = endOf(wave, ending(input, timeline), won);
  const good = winner === side;
  const lists = [input.a.f, input.b.f].map((list) => list.map((one) => shown(one, keep)));
  const seen = seenFrom(side, [lists[0] ?? [], lists[1] ?? []], timeline, winner === 0);
  const nameOf = ({ tag: called, name = '' }: FieldSide): string => `${called ? `[${called}] ` : ''}${armyLabel(name)}`;
  const names = [nameOf(input.a), nameOf(input.b)] as const;
  const [ours, theirs] = side ? [names[1], names[0]] : names;

  const felled = kills[winner];
  const most = Math.max(0, ...felled);
  const best = felled.indexOf(most);
  const owner = Object.values(own).find(({ s, i }) => s === winner && i.includes(best))?.n ?? names[winner];
  const hero = lists[winner]?.[best]?.name ?? '';
  const mvp = most > 0 ? `<div>🎖️ ${t('pvp.w.mvp', { name: esc(hero), owner: esc(owner), n: most })}</div>` : '';
  return {
    title: `🏰 ${keepName(keep)} · ${keepZoneName(keep, zone)}`,
    ...seen,
    result: `<div class="${good ? 'good' : 'bad'}">${text}</div>${mvp}`,
    ...{ lair: KEEP_LAIR + keep, formation: true, flip: side === 0, place: placeOf(keep, zone) },
    ...{ where: keepZoneName(keep, zone), show: true, watchTitle: t('keep.w.3dTitle') },
    epic: { kind: zone >= KEEP_ROOMS ? 'boss' : 'keep', names: [ours, theirs], gold: 0, att: side },
  };
}
