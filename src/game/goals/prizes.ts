import { hasText } from '../../core/i18n';
import { said, type Words, words } from '../../core/said';

/** What the server gives for a lord's deeds, or gives back, by the name under which it is given. */

interface Prize {
  readonly icon: string;
  /** Key of the name of what was won. */
  readonly of: string;
  /** Something that went on for hours or days is over with it. */
  readonly end?: true;
  /** Another card has told of it. */
  readonly told?: true;
  /** Shows what it was won in: a new lord takes part before he has heard of it. */
  readonly act?: string;
}

const PRIZES = {
  race: { icon: '🏁', of: 'race.title', act: 'race' },
  raceslot: { icon: '🏁', of: 'race.title', end: true, act: 'race' },
  raceday: { icon: '🏁', of: 'race.title', end: true, act: 'race' },
  raceweek: { icon: '🏆', of: 'race.title', end: true, act: 'race' },
  feud: { icon: '🩸', of: 'feud.title', end: true },
  night: { icon: '🌑', of: 'rnight.title', end: true },
  nightbest: { icon: '🌑', of: 'rnight.title', end: true },
  moon: { icon: '🌕', of: 'evz.name', end: true },
  hunt: { icon: '🐗', of: 'hunt.title', end: true },
  aby: { icon: '🕳️', of: 'aby.title', end: true },
  aq: { icon: '📦', of: 'aq.chest.title' },
  akce: { icon: '🤝', of: 'akce.shop' },
  keep: { icon: '🏰', of: 'keep.ui.title' },
  keepwar: { icon: '🏰', of: 'keep.ui.title', end: true },
  keepshare: { icon: '🏰', of: 'keep.ui.title' },
  keeproom: { icon: '🏰', of: 'keep.ui.title' },
  kk: { icon: '🪨', of: 'kk.btn', told: true },
  kkper: { icon: '🪨', of: 'kk.btn', end: true },
  war: { icon: '📜', of: 'pvp.title' },
  arena: { icon: '🏟️', of: 'pvp.title', end: true },
  lastcaravan: { icon: '🐫', of: 'car.card.title' },
  returned: { icon: '👥', of: 'fr.title' },
  field: { icon: '⚔️', of: 'pvp.title', end: true },
} as const satisfies Readonly<Record<string, Prize>>;

type PrizeName = keyof typeof PRIZES;
const isPrize = (name: string): name is PrizeName => Object.hasOwn(PRIZES, name);

/** Nothing for what is no prize: a gift of a friend or of the team. */
export const prizeOf = (name: string): Prize | undefined => (isPrize(name) ? PRIZES[name] : undefined);

export const prizeTitle = ({ icon, of }: Prize): Words => words`${icon} ${said(of)}`;
/** What it is given for; `place` is the one in a table, 0 where none was told. Some places have words of their own. */
export function prizeWords(name: string, place: number): Words {
  const own = `prize.${name}${place}`;
  return hasText(own) ? said(own) : said(`prize.${name}`, { n: place });
}
