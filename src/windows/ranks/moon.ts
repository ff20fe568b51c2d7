/*
 * Keeps a ranking of kills during a moon event fresh and draws it in a classic or a card layout.
 * The window's tick calls fetch again and again, moonBoardDue decides whether the table is old
 * enough, and the answer replaces `board` before the window is drawn anew. Both layouts read that
 * one field, where null means that nothing has arrived yet. Times from the board are compared with
 * the host's clock, and the next moon is worked out locally by moonWindow.
 */
import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, inWords, t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { MOON_CHESTS, MOON_UPDATE_MS, moonWindow } from '../../core/tables/moon';
import { fmtLeft, fmtWhen, timeText } from '../../core/timefmt';
import type { MoonBoard } from '../../net/records/ranks';
import { cxChip, cxDesc, cxPodium, cxRankLine, cxWinTop, MEDALS, muted, plainText } from '../kit/kit';
import { protoOn } from '../proto';
import { PanelWindow } from '../window';

/** Who has slain most creatures under the Crimson Moon. */

/** A table that is older than this is asked for again; ten times as old once the moon has set. */
const MOON_ASK_GAP = 60_000;
/**
 * The least time between two requests in milliseconds, which holds for forced ones too.
 */
const ASK_MIN = 3000;
/** The server needs a moment for an update. */
const AFTER_UPDATE = 2000;

interface MoonHost {
  /** An online game session is connected. */
  readonly mp: boolean;
  /**
   * Must run on the same clock as the board's `at`, `next` and `end`, which are compared with it
   * or shown beside it.
   */
  now(): number;
  /** The city's own kills under this moon. */
  mine(): number;
  /**
   * Null means no new table: the last one is kept.
   */
  request(): Promise<MoonBoard | null>;
}

/** Soon after each update of the server, and now and then besides. */
export function moonBoardDue(board: MoonBoard | null, asked: number, now: number): boolean {
  if (!board) return true;
  const { open, next } = board;
  // Fires once for each update. With `next` at 100,000 and the last request at 90,000, it is due
  // from 102,000 on; after a request at 102,000, `asked` is no longer below `next`, so an answer
  // with the same `next` doesn't set it off again. A `next` of 0 turns the rule off.
  if (open && next > 0 && asked < next && now >= next + AFTER_UPDATE) return true;
  // The next moon has risen meanwhile.
  if (!open && moonWindow(now).open) return true;
  // So a table is kept for one minute under an open moon and for ten minutes after it.
  return now - asked > MOON_ASK_GAP * (open ? 1 : 10);
}

export class EventRankWindow {
  readonly win: PanelWindow;
  board: MoonBoard | null = null;
  /**
   * When the last request was sent, not answered, so a failed one has to wait ASK_MIN as well.
   */
  #asked = 0;
  #busy = false;

  constructor(readonly host: MoonHost) {
    this.win = new PanelWindow({
      id: 'moonwin',
      z: 36,
      key: 'moon',
      at: 'm',
      cards: () => host.mp && protoOn('moon'),
      // The host is asked at each drawing, so a lost connection leads to the offline text even if
      // a board is still held.
      html: (cards) => (host.mp ? (cards ? mpHtmlK(this) : mpHtml(this)) : offlineHtml()),
      act: () => {},
      tick: () => void this.fetch(),
    });
  }

  get isOpen(): boolean {
    return this.win.isOpen;
  }

  open(): void {
    // Not awaited: the window opens with the old board or the loading text, and fetch draws it
    // again when the answer is in. Forcing skips only the question whether the table is due.
    void this.fetch(true);
    this.win.open();
  }

  close(): void {
    this.win.close();
  }

  async fetch(force = false): Promise<void> {
    const now = this.host.now();
    if (
      !this.host.mp ||
      this.#busy ||
      now - this.#asked < ASK_MIN ||
      !(force || moonBoardDue(this.board, this.#asked, now))
    )
      return;
    // Both fields are set before the await, or the next tick could send a second request while
    // this one is under way.
    this.#asked = now;
    this.#busy = true;
    try {
      this.board = (await this.host.request()) ?? this.board;
    } finally {
      // In `finally`, because a request that throws would otherwise leave the flag set and block
      // all later ones.
      this.#busy = false;
      this.win.render();
    }
  }
}

// Parts of both layouts

const TITLE = (): string => `🌕 ${t('evz.rank.title')}`;
/**
 * Moons are numbered by even values of `n`: 0 gives 1, 2 gives 2 and 6 gives 4.
 */
const moonNumber = ({ n }: MoonBoard): number => n / 2 + 1;

/**
 * `place` counts from 0. Places past the end of the list win no chest and get an empty text.
 */
const chestText = (place: number) => {
  const n = MOON_CHESTS[place];
  return n ? t('evz.rank.chest', { n }) : '';
};

function aboutText(): string {
  const prizes = MOON_CHESTS.map((_, place) => `${MEDALS[place]} ${chestText(place)}`);
  const rule = t('evz.rank.desc', { n: inWords(MOON_CHESTS.length) });
  return [rule, prizes.join(' · '), t('ui.common.notAway')].join('<br>');
}

const updatedText = ({ at }: MoonBoard) => t('evz.rank.updated', { at: timeText(at), min: MOON_UPDATE_MS / MINUTE_MS });

/**
 * The score carries markup, so the card layout passes this through plainText before using it in a
 * chip's title.
 */
function ownText({ open, me }: MoonBoard) {
  if (me) return t('evz.rank.me', { rank: me.rank, score: `<b>${fmtNum(me.score)}</b>` });
  return t(open ? 'evz.rank.meNone' : 'evz.rank.meNoneFin');
}

/**
 * A negative `n` stands for no moon to report on, and must not reach moonNumber here.
 */
const resultText = (board: MoonBoard) =>
  board.n >= 0 ? t('evz.rank.finHead', { n: moonNumber(board) }) : t('evz.rank.none');

function nextMoonText(now: number) {
  const { nextFrom } = moonWindow(now);
  return t('evz.rank.nextMoon', { when: fmtWhen(nextFrom), left: fmtLeft(nextFrom - now) });
}

/**
 * Escaped after name and tag are joined, so that both are covered; the callers put the result into
 * HTML as it is.
 */
const nameOf = ({ name, tag }: MoonBoard['top'][number]): string => esc(tag ? `${name} [${tag}]` : name);

// Classic layout

const closeButton = (): string =>
  `<div class="acts"><button class="btn" data-m="close">${t('ui.common.close')}</button></div>`;

const offlineHtml = (): string => `<h2>${TITLE()}</h2><p>${t('evz.rank.offline')}</p>${closeButton()}`;

function headHtml(board: MoonBoard, now: number): string {
  const line = (strong: string, rest: string): string => `<p><b>${strong}</b> <span class="muted">${rest}</span></p>`;
  if (!board.open) return line(resultText(board), nextMoonText(now));
  const sets = t('evz.rank.left', { left: fmtLeft(board.end - now) });
  const next = t('evz.rank.next', { left: fmtLeft(board.next - now) });
  return line(t('evz.rank.head', { n: moonNumber(board) }), sets) + muted(`${updatedText(board)} · ${next}`);
}

function mpHtml({ host, board }: EventRankWindow): string {
  const title = `<h2>${TITLE()}</h2>`;
  const about = muted(aboutText());
  if (!board) return title + about + muted(t('season.loading')) + closeButton();
  const rows = board.top.map((entry, i) => {
    // Row `i` holds rank `i + 1`. A player ranked below the last row finds no row marked and reads
    // his rank in ownText alone.
    const own = board.me?.rank === i + 1 ? ' me' : '';
    return `<div class="row${own}"><i>${MEDALS[i] ?? `#${i + 1}`}</i><div><b>${nameOf(entry)}</b><small>${chestText(i)}</small></div><span>${fmtNum(entry.score)}</span></div>`;
  });
  const table = rows.length ? `<div>${rows.join('')}</div>` : muted(t('evz.rank.empty'));
  const total = `<span class="muted">${t('season.total', { n: fmtNum(board.total) })}</span>`;
  // The host's own count is shown beside the board's score, which is only as fresh as the last
  // table fetched.
  const live = board.open ? muted(t('evz.rank.live', { n: fmtNum(host.mine()) })) : '';
  return `${title}${headHtml(board, host.now())}${about}${table}<p>${ownText(board)} ${total}</p>${live}${closeButton()}`;
}

// Card layout

function topHtml(board: MoonBoard | null, now: number): string {
  if (!board) return cxWinTop(TITLE(), '', 'm');
  if (!board.open) {
    const title = `${resultText(board)} · ${nextMoonText(now)}`;
    // The chip counts down to the next moon, while the last result is kept in its title.
    return cxWinTop(TITLE(), cxChip('🌑', fmtLeft(moonWindow(now).nextFrom - now), title), 'm');
  }
  const n = moonNumber(board);
  const sets = fmtLeft(board.end - now);
  const next = fmtLeft(board.next - now);
  const chips = [
    cxChip('🌕', n, t('evz.rank.head', { n })),
    cxChip('⏳', sets, t('evz.rank.left', { left: sets })),
    cxChip('🔄', next, `${updatedText(board)} · ${t('evz.rank.next', { left: next })}`),
  ];
  return cxWinTop(TITLE(), chips.join(''), 'm');
}

function mpHtmlK({ host, board }: EventRankWindow): string {
  const head = topHtml(board, host.now()) + cxDesc(aboutText());
  if (!board) return head + muted(t('season.loading'));
  const { me, open, top, total } = board;
  const mine = fmtNum(host.mine());
  const live = `${t('proto.rk.mine')}: ${plainText(t('evz.rank.live', { n: mine }))}`;
  const own = `${t('proto.rk.me')}: ${plainText(ownText(board))}`;
  // The rank chip is there even without a rank, as a dash; the chip with the own kills goes when
  // the moon sets.
  const chips = [
    cxChip('🏅', me ? `#${me.rank}` : '—', own, me ? 'on' : ''),
    open ? cxChip('🌕', mine, live) : '',
    cxChip('👥', fmtNum(total), t('season.total', { n: fmtNum(total) })),
  ];
  const rows = top.map((entry, i) =>
    cxRankLine(i, nameOf(entry), chestText(i), fmtNum(entry.score), me?.rank === i + 1, '', (sign) =>
      lordPicture(entry.face, sign),
    ),
  );
  const table = rows.length ? cxPodium(rows) : muted(t('evz.rank.empty'));
  return `${head}<div class="cxdcs">${chips.join('')}</div>${table}`;
}
