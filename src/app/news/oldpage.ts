import { t } from '../../core/i18n';
import type { Gain, GiftNews, News, NewsDesk, NewsRow } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { newDesk, noteHeard } from '../../game/news/desk';
import { readSetting, readStored, writeStored } from '../../settings/store';

/** What a page from before there was a desk has left for the next one: what it still had to tell, and what it had told. */

const STORE = 'vd_untold';
/** The last Cube Realm that it has told of, as `Ada:12`, and the last look that was sold, as `7:1766900000000`. */
const TOLD = { vd_cubeend: 'cube', vd_toksold: 'sale' } as const;

interface Untold {
  readonly lord: string;
  readonly news?: readonly { readonly text: string; readonly kind?: string; readonly gains?: readonly Gain[] }[];
  readonly results?: readonly {
    readonly won: boolean;
    readonly title: string;
    readonly text: string;
    readonly gains?: readonly Gain[];
    readonly rows?: readonly NewsRow[];
    readonly weight?: number;
  }[];
  readonly gifts?: readonly GiftNews[];
  readonly report?: OfflineReport | null;
}

function leftBy(lord: string): Partial<Untold> {
  try {
    const untold = JSON.parse(readStored('sessionStorage', STORE) ?? 'null') as Untold | null;
    writeStored('sessionStorage', STORE, null);
    return untold?.lord === lord ? untold : {};
  } catch {
    return {};
  }
}

const badly = (bad: boolean) => bad && { bad: true as const };

export function oldPageDesk(lord: string, clock: number): NewsDesk {
  const { news = [], results = [], gifts = [], report = null } = leftBy(lord);
  const list: News[] = [
    ...(report
      ? [{ k: 'left report', of: 'report', rank: 'home', window: 'away', text: t('ui.offline.title'), report } as const]
      : []),
    ...results.map(({ won, title, text, gains, rows, weight }, i) => ({
      k: `left end ${i}`,
      rank: 'end' as const,
      title,
      text,
      ...badly(!won),
      ...(gains && { gains }),
      ...(rows && { rows }),
      ...(weight && { weight }),
    })),
    ...gifts.map((gift, i) => ({
      k: `left gift ${i}`,
      rank: 'end' as const,
      window: 'gifts' as const,
      title: `🎁 ${gift.from}`,
      text: gift.msg,
      gift,
    })),
    ...news.map(({ text, kind, gains }, i) => ({
      k: `left word ${i}`,
      rank: 'word' as const,
      text,
      ...badly(kind === 'err'),
      ...(gains && { gains }),
    })),
  ];
  const desk = { ...newDesk(), list };
  for (const [key, name] of Object.entries(TOLD)) {
    const told = readSetting(key)?.split(':').at(-1);
    if (told) noteHeard(desk, `${name} ${told}`, clock);
  }
  return desk;
}
