import { said, type Words, words } from '../../core/said';
import { WEEK_MS } from '../../core/spans';
import { durationWords } from '../../core/timefmt';
import type { Told } from '../../core/types/news';
import { OUTCAST_MS } from '../../game/online/alliance';
import { ALLY_PLACE } from '../../net/credentials';
import type { AllianceRecord, AllianceState } from '../../net/records/alliance';
import { readSetting, writeSetting } from '../../settings/store';

/** Where a lord stands: in an alliance, or waiting at the doors of some. */
interface Place extends Pick<AllianceState, 'applied'> {
  /** When he may join one again: it changes only when he leaves one himself. */
  readonly cd?: number;
  /** When he stood there, if that isn't now. */
  readonly at?: number;
  readonly ally?: (Pick<AllianceRecord, 'id' | 'name' | 'role'> & Partial<Pick<AllianceRecord, 'members'>>) | null;
}

export type PlaceNews = Omit<Told, 'k'>;

/** His place when he was last here; null if that was on another device. */
export function lastPlace(me: number): Place | null {
  try {
    const [lord, place] = JSON.parse(readSetting(ALLY_PLACE) ?? '[]') as [number?, Place?];
    return lord === me && place ? place : null;
  } catch {
    return null;
  }
}

export function keepPlace(me: number, { ally, applied, cd }: Place, at: number): void {
  const own = ally && { id: ally.id, name: ally.name, role: ally.role };
  writeSetting(ALLY_PLACE, JSON.stringify([me, { ally: own, applied, cd, at }]));
}

const FIND = { label: said('ally.out.find'), act: 'ally' } as const;
const COINS = [words`🪙 ${said('ally.out.coins')}`, said('ally.out.stay')] as const;

/** Its leader has ended it for all: he reads what is gone with it, and what isn't. */
const disbanded = (name: string): PlaceNews => ({
  rank: 'moment',
  bad: true,
  loss: true,
  title: `🚪 ${name}`,
  text: said('ally.out.ended'),
  rows: [
    [words`🏰 ${said('ally.out.held')}`, said('ally.out.lost')],
    COINS,
    [words`🤝 ${said('ally.out.next')}`, said('ally.out.now')],
  ],
  go: FIND,
});

/** He reads who did it, what stays his, and from when on he may join another one; `ago`: maybe he was away then. */
function thrownOut(name: string, by: string, ago: number, wait: number): PlaceNews {
  const share = OUTCAST_MS - ago;
  return {
    rank: 'moment',
    bad: true,
    loss: true,
    title: `🚪 ${name}`,
    text: said('ally.out.by', { by }),
    rows: [
      COINS,
      ...(share > 0
        ? [[words`🎁 ${said('ally.out.prizes')}`, said('ally.out.share', { time: durationWords(share) })] as const]
        : []),
      [
        words`🤝 ${said('ally.out.next')}`,
        wait > 0 ? said('ally.out.wait', { time: durationWords(wait) }) : said('ally.out.now'),
      ],
    ],
    go: FIND,
  };
}

/** Others decide about a lord's place in an alliance, too, and he may be anywhere in the game when they do. */
export function placeNews(
  { ally: old, applied, cd: waited, at }: Place,
  { ally, out, cd }: Place & Partial<Pick<AllianceState, 'out'>>,
  now = 0,
): PlaceNews | null {
  const word = (text: Words): PlaceNews => ({ rank: 'word', text });
  if (!ally) {
    if (!old) return null;
    // After a week nobody knows any more who has thrown him out, and an older note doesn't say whether he has left by himself.
    const over = cd === waited && now - (at ?? now) < WEEK_MS;
    if (out?.ally !== old.id) return over ? disbanded(old.name) : word(said('ally.toast.out', { name: old.name }));
    return thrownOut(old.name, out.by, now - out.at, (cd ?? 0) - now);
  }
  const { id, name, role, members = [] } = ally;
  // Whoever founds one or accepts a call is told by what he has pressed.
  if (!old) return applied.includes(id) ? word(said('news.call.joined', { name })) : null;
  if (old.id !== id || old.role === role) return null;
  // Whom another one has followed while he was away hasn't been promoted.
  const heir = old.role === 'leader' && members.find((one) => one.role === 'leader');
  return word(heir ? said('ally.sys.lead', { name: heir.name }) : said(`ally.toast.${role}`, { name }));
}
