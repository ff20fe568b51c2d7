import { UI_LANG } from '../../core/i18n';
import { type Lang, loadAllTexts } from '../../core/language';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { reword } from '../../core/wording';
import { viewEvents } from '../../game/step/events';
import type { MissedLine } from '../../net/ticks';
import { comeHome } from '../../windows/dialogs/offline';
import type { Result } from '../../windows/dialogs/result';
import type { Gift } from '../../windows/dialogs/reward';
import type { Shell } from '../context';
import { celebrate } from '../hud/feed';
import { hallUp } from '../hud/hallcard';
import type { AssaultKind } from '../hud/raidtale';
import type { Voice } from '../hud/voice';
import { logFate } from './logwords';
import { tellMissed } from './missed';
import { say, sourceOf } from './told';

/** A page may end before its lord has heard everything: the next one in its place goes on from there. */

const STORE = 'vd_untold';

interface Untold {
  readonly lord: string;
  /** In which all of this is written; an older page leaves none. */
  readonly lang?: Lang;
  /** How far he knows what the logs of his cities say, in their seconds. */
  readonly heard: readonly number[];
  /** What waited for its turn, without its buttons. */
  readonly words: readonly string[];
  readonly news: readonly Pick<Voice['news'][number], 'text' | 'kind' | 'gains'>[];
  readonly results: readonly Result[];
  /** An older page leaves none. */
  readonly gifts?: readonly Gift[];
  /** How fights have ended whose bill he hasn't read, and whether that was in the New Realm; an older page leaves none. */
  readonly ends?: readonly (readonly [AssaultKind, City['log'][number]])[];
  readonly realm?: boolean;
  /** The fall of his first boss, whose card still waits, and the castle's new level; an older page leaves neither. */
  readonly feat?: string | undefined;
  readonly castle?: number;
  /** The report of his time away that he has yet to read, or whose gold is still on offer, and its end. */
  readonly report: OfflineReport | null;
  readonly end: number;
}

const citiesOf = (root: City): City[] => (root.realm ? [root, root.realm] : [root]);

/** The line of the log that the card of his first boss tells of. */
const featOf = ({ autoQ, s }: Shell['ui']): string | undefined =>
  autoQ.some(({ k }) => k === 'triumph') ? s.log.filter((line) => logFate(s, line) === 'feat').at(-1)?.msg : undefined;

/** Also one that he has read, for its gold. */
const reportLeft = ({ autoQ, modalOpen, pxModal, windows }: Shell['ui']): boolean =>
  autoQ.some(({ k }) => k === 'offline') || (modalOpen && pxModal?.k === 'offline' && windows.offline.offRep !== null);

/** Without what only this page can do, and pictures that only it has drawn. */
const plain = ({ go: _, watch: _film, known: _seen, slip: _told, picture, ...result }: Result): Result => ({
  ...result,
  ...(picture && { picture: picture.replace(/ src="blob:[^"]*"/g, '') }),
});

function keep({ name, root, session, ui }: Shell): void {
  const { words, news } = ui.voice;
  const untold: Untold = {
    lord: name,
    lang: UI_LANG,
    heard: citiesOf(root).map(({ time }) => time),
    words: words.filter(({ rank }) => rank === 'triumph').map(({ text }) => text),
    news: news.filter(({ known }) => !known?.()).map(({ text, kind, gains }) => ({ text, kind, gains })),
    results: [...ui.moments.flat(), ...ui.results].filter(({ known }) => !known?.()).map(plain),
    gifts: ui.gifts,
    ends: [...ui.ends],
    realm: isRealm(ui.s),
    feat: featOf(ui),
    castle: ui.castleCard.hallCardLv,
    report: reportLeft(ui) ? session.offRep : null,
    end: ui.windows.offline.end,
  };
  try {
    sessionStorage.setItem(STORE, JSON.stringify(untold));
  } catch {
    // Without a store the log is all that is left of it.
  }
}

function take(lord: string): Untold | null {
  try {
    const untold = JSON.parse(sessionStorage.getItem(STORE) ?? 'null') as Untold | null;
    sessionStorage.removeItem(STORE);
    return untold?.lord === lord ? untold : null;
  } catch {
    return null;
  }
}

/** Calls back with how to say a text now: at once, unless the page before spoke another language. */
function inThisLanguage({ lang = UI_LANG }: Untold, tell: (word: (said: string) => string) => void): void {
  const asItWas = (said: string): string => said;
  if (lang === UI_LANG) tell(asItWas);
  else
    loadAllTexts(lang).then(
      (before) => tell((said) => reword(said, before)),
      () => tell(asItWas),
    );
}

function reworded(result: Result, word: (said: string) => string): Result {
  const { title, text, gains = [], rows = [] } = result;
  return {
    ...{ ...result, title: title && word(title), text: word(text) },
    gains: gains.map((gain) => ({ ...gain, text: word(gain.text) })),
    rows: rows.map(([label, value]) => [word(label), word(value)]),
  };
}

/** Tells what the page before has left, and keeps the same for the next one. True when there was one. */
export function carryNews(shell: Shell): boolean {
  const { name, root, session, shownCity, ui } = shell;
  const untold = take(name);
  addEventListener('pagehide', () => keep(shell));
  document.addEventListener('visibilitychange', () => document.hidden && keep(shell));
  ui.farLogT = (shownCity === root ? root.realm : root)?.time ?? 0;
  if (untold) {
    const before = sourceOf(shell, untold.realm === true);
    inThisLanguage(untold, (word) => {
      for (const text of untold.words.map(word)) {
        // What heroes of the city that he has left did for it would be a riddle here.
        if (before && !before.here && logFate(before.city, { msg: text }) === 'cheer') say(before, text, 'ok');
        else ui.triumph(text);
      }
      for (const { text, kind, gains } of untold.news) ui.news(word(text), kind, undefined, gains);
    });
    for (const gift of untold.gifts ?? []) ui.gift(gift);
    inThisLanguage(untold, (word) => {
      for (const result of untold.results) ui.result(reworded(result, word));
      for (const [fight, line] of untold.ends ?? []) {
        const msg = word(line.msg);
        if (before?.here) ui.ends.set(fight, { ...line, msg });
        else if (before) say(before, msg, line.kind === 'bad' ? 'err' : 'ok');
      }
      if (untold.feat) celebrate(ui, word(untold.feat));
    });
    if (untold.castle) hallUp(ui, untold.castle);
    const lines = citiesOf(root).flatMap((city, i): MissedLine[] =>
      city.log.filter(({ t }) => t > (untold.heard[i] ?? city.time)).map((line) => ({ ...line, realm: i === 1 })),
    );
    // The last minute has been lived through already, and its lines are among them.
    viewEvents.length = 0;
    if (!ui.windows.offline.due) {
      const [home, realm] = untold.heard;
      const [shown, far] = shownCity === root ? [home, realm] : [realm, home];
      ui.lastLogT = shown ?? ui.lastLogT;
      ui.farLogT = far ?? ui.farLogT;
    }
    inThisLanguage(untold, (word) =>
      tellMissed(
        shell,
        lines.map((line) => ({ ...line, msg: word(line.msg) })),
      ),
    );
    if (untold.report && !session.offRep) {
      session.offRep = untold.report;
      comeHome(ui, untold.report);
      ui.windows.offline.end = untold.end;
    }
  }
  return untold !== null;
}
