import { t } from '../../core/i18n';
import { KEEP_NAME_TAGS, KEEP_ROOMS, KEEP_ZONES, type KeepId } from '../../core/tables/keep';
import { firstName } from '../../core/tables/names';
import type { FieldBattleInput, FieldBattleResult, FieldFighter, FieldSide } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { News } from '../../core/types/news';
import { other } from '../../game/battles/battlefns';
import { seenFrom } from '../../game/battles/replay';
import { resolveField } from '../../game/battles/resolve';
import { fightSummary } from '../../game/battles/tally';
import { fightKeepWave } from '../../game/keep/wave';
import { ARENA_WOUND_MS } from '../../game/online/pvp';
import { fmtDuration } from '../../game/town/build';
import type { KeepWave } from '../../net/records/keep';
import type { ArenaRecord, FieldRecord } from '../../net/records/pvp';
import { armyLabel, keepZoneName } from '../keep/keeplabels';
import { hillName, ratingText } from '../kit/labels';

/** Battles between lords as the 3D show plays them, and what the card at their end tells. */

type Side = 0 | 1;

/** A battle that the fight viewer plays: its result follows from the input. */
export interface FightRecord {
  readonly input: FieldBattleInput;
  /** By account: its side, the places of its fighters, its name. */
  readonly own: FieldRecord['own'];
  readonly state: string;
  /** Server time of second 0, and for each second of the battle. */
  readonly at: number;
  readonly ms: number;
  readonly kind: FieldRecord['kind'] | 'keep';
  readonly hill: number;
  /** The keep and its zone, of a wave of the keep war. */
  readonly kp?: KeepId;
  readonly zone?: number;
  /** Two rivals before that zone, and what the server has judged. */
  readonly clash?: boolean;
  readonly won?: boolean;
}

/** The same for all who show it. */
export const fightOut = ({ kind, zone = 0, ...fight }: FightRecord): FieldBattleResult =>
  kind === 'keep' ? fightKeepWave({ ...fight, zone }) : resolveField(fight.input);

export const keepFight = ({ own = {}, keep, ...wave }: KeepWave): FightRecord => ({
  ...wave,
  own,
  kind: 'keep',
  hill: -1,
  kp: keep,
});

const FIELD_LAIR = 6;
const KEEP_LAIR = 7;
const BOSS = '#b:';

/** How a fighter of the keep war looks: gates, stones, wardens and bosses have figures of their own. */
function keepShowFighter<T extends FieldFighter>(fighter: T, keep: number): T {
  const { name, st } = fighter;
  if (st === 1) return { ...fighter, mon: `kp:gate${keep}` };
  if (st === 2) return { ...fighter, mon: `kp:stone${keep}` };
  if (name === KEEP_NAME_TAGS.warden) return { ...fighter, mon: 'kp:warden' };
  return name.startsWith(BOSS) ? { ...fighter, mon: `kp:${name.slice(BOSS.length)}` } : fighter;
}

/** The part of the keep in which a zone is fought for. */
function keepShowPlace(keep: number, zone: number): string {
  const zones = KEEP_ZONES[keep === 1 ? 1 : 0] ?? [];
  if (zone === zones.length || zone >= KEEP_ROOMS) return 'hall';
  return zones[zone]?.kind ?? 'camp';
}

/** Who leads an army, with the tag of his alliance. */
export const armyName = ({ tag, name = '' }: FieldSide, hill: number): string =>
  `${tag ? `[${tag}] ` : ''}${armyLabel(name, hill)}`;

type Seen = Pick<BattleRecord, 'ours' | 'theirs' | 'timeline' | 'won'>;

function fightEpic(
  { input, kind, hill, kp = 0, zone = 0, clash }: FightRecord,
  { ours, theirs, timeline, won }: Seen,
  side: Side,
  live: boolean,
): Pick<BattleRecord, 'epic' | 'ends'> {
  const [us, them] = side === 0 ? [input.a, input.b] : [input.b, input.a];
  const { sum, hp } = fightSummary([ours, theirs], timeline, '', won);
  const common = { names: [armyName(us, hill), armyName(them, hill)] as const, gold: 0, live };
  if (kind !== 'keep') {
    const place = hill >= 0 ? hillName(hill) : t('pvp.lair');
    const sub = t(won ? 'war.ep.subFieldWon' : 'war.ep.subFieldLost', { place });
    return { epic: { ...common, kind: 'field', sum: { ...sum, sub } } };
  }
  const boss = zone >= KEEP_ROOMS && side === 0 ? theirs.findIndex(({ name }) => name.startsWith(BOSS)) : -1;
  if (boss >= 0) {
    const down = (hp[1][boss] ?? 0) <= 0;
    const foe = armyLabel(theirs[boss]?.name ?? '');
    const sub = t(down ? 'war.ep.subBossDown' : 'war.ep.subBossStand', { foe });
    const epic = { ...common, kind: 'boss', att: 0 } as const;
    if (won || down) return { epic: { ...epic, sum: { ...sum, sub } } };
    return {
      epic: { ...epic, sum: { ...sum, sub, head: t('war.ep.bossHit') } },
      ends: [t('view.arenashow.victory'), t('view.arenashow.stands')],
    };
  }
  if (clash) {
    const sub = t(won ? 'war.ep.subFieldWon' : 'war.ep.subFieldLost', { place: keepZoneName(kp, zone) });
    return { epic: { ...common, kind: 'keep', att: side, sum: { ...sum, sub } } };
  }
  const attacked = won ? 'war.ep.subKeepTook' : 'war.ep.subKeepRepelled';
  const defended = won ? 'war.ep.subKeepHeld' : 'war.ep.subKeepLost';
  const sub = t(side === 0 ? attacked : defended, { zone: keepZoneName(kp, zone) });
  return { epic: { ...common, kind: 'keep', att: side, sum: { ...sum, sub } } };
}

/** `t0` is the second of battle at which the show begins, `speed` how many of them pass in one of ours. */
export function fightShow(
  record: FightRecord,
  { timeline, won }: FieldBattleResult,
  side: Side,
  how: { readonly t0: number; readonly speed: number; readonly live: boolean },
): BattleRecord {
  const { input, kind, hill, kp = 0, zone = 0 } = record;
  const seen = seenFrom(side, [input.a.f, input.b.f], timeline, won);
  const label = ({ name = '' }: FieldSide): string => armyLabel(name, hill);
  const [us, them] = side === 0 ? [input.a, input.b] : [input.b, input.a];
  const { t0, speed, live } = how;
  const show = { title: `${label(us)} ⚔️ ${label(them)}`, formation: true, t0, speed };
  const epic = fightEpic(record, seen, side, live);
  if (kind !== 'keep') return { ...seen, ...show, ...epic, lair: FIELD_LAIR };
  const figure = (one: FieldFighter): FieldFighter => keepShowFighter(one, kp);
  return {
    ...seen,
    ...show,
    ...epic,
    ours: seen.ours.map(figure),
    theirs: seen.theirs.map(figure),
    lair: KEEP_LAIR + kp,
    place: keepShowPlace(kp, zone),
    where: keepZoneName(kp, zone),
    flip: side === 0,
  };
}

/** The side on which a lord fought; whoever only watches stands with the first. */
export const arenaSide = ({ att, def }: ArenaRecord, me: number): Side => (def === me && att !== me ? 1 : 0);

/** What the 3D show needs of a fight of the arena, seen from one of its lords; `news` while he hasn't heard how it ended. */
export function arenaShow(fight: ArenaRecord, seen: Seen, me: number, news?: News) {
  const { input, ai, d } = fight;
  const side = arenaSide(fight, me);
  const names = [input.a.name ?? '', ai ? t('pvp.ai', { name: input.b.name ?? '' }) : (input.b.name ?? '')] as const;
  const change = (side === 1 ? -d : d) || 0;
  const brought = news?.gains?.map(({ icon, text }) => `${icon} ${text}`) ?? [];
  const gain = [ratingText(change), ...brought].join(' · ');
  const { sum, hp } = fightSummary([seen.ours, seen.theirs], seen.timeline, gain, change >= 0);
  // Whoever defends comes away unhurt.
  const fallen = fight.att === me ? seen.ours.filter((_, i) => (hp[0][i] ?? 0) <= 0) : [];
  const hurt = fallen.map(({ name }) => firstName(name)).join(', ');
  const [us, foe] = [names[side], names[other(side)]];
  const sub = t(seen.won ? 'war.ep.subArenaWon' : 'war.ep.subArenaLost', { foe });
  return {
    title: `🏟️ ${names[0]} ⚔️ ${names[1]}`,
    lair: FIELD_LAIR,
    place: 'arena',
    formation: true,
    show: true,
    epic: {
      kind: 'field',
      gold: 0,
      names: [us, foe],
      sum: { ...sum, sub, ...(hurt && { hurt: [fmtDuration(ARENA_WOUND_MS / 1000), hurt] as const }) },
      // Who is wounded stands there already.
      ...(news && { news: { ...news, rows: [] } }),
    },
  } as const;
}
