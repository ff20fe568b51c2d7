import { esc } from '../../core/esc';
import { inWords, t } from '../../core/i18n';
import {
  decodeFace,
  isEmptyFace,
  isMuralFrame,
  MURAL_WEEK_MS,
  type MuralTop,
  type MuralTopEntry,
  type SavedFace,
} from '../../core/mural';
import { DAY_MS } from '../../core/spans';
import { cxRankLine } from '../kit/kit';
import { button, muted } from '../selection/parts';
import { muralThumb } from './picture';

/** What others may do with the pictures on a wall: report one, or look up who has the finest. */

const REPORT_REASONS = ['lewd', 'hate', 'abuse', 'spam', 'other'] as const;

const faceLabel = (key: number) =>
  t('mural.rep.face', { n: (key >> 1) + 1, face: t(key & 1 ? 'mural.face.out' : 'mural.face.in') });

function picture(key: number, d: string, frame: string, cls: string): string {
  const label = esc(faceLabel(key));
  return `<img class="${cls}" src="${muralThumb(d, frame)}" alt="${label}" title="${label}">`;
}

// Reports

function isShown({ d, fr, hide }: SavedFace): boolean {
  const cells = decodeFace(d);
  return !hide && (fr !== '' || (cells !== null && !isEmptyFace(cells)));
}

function reasonsHtml(key: number, { d, fr }: SavedFace): string {
  const reasons = REPORT_REASONS.map((reason) =>
    button('murRep', `${key}:${reason}`, t(`mural.why.${reason}`), { sure: true }),
  );
  return `<p>${t('mural.rep.why')}</p>
    <figure>${picture(key, d, fr, 'mur-rimg big')}<figcaption>${faceLabel(key)}</figcaption></figure>
    <div class="mur-why">${reasons.join('')}</div>
    ${button('murRep', '', t('mural.rep.back'), { cls: 'sm', back: true })}`;
}

function facesHtml(saved: ReadonlyMap<number, SavedFace>): string {
  const faces = [...saved].filter(([, face]) => isShown(face)).sort(([a], [b]) => a - b);
  if (!faces.length) return `<p class="muted">${t('mural.rep.none')}</p>`;
  const buttons = faces.map(
    ([key, { d, fr }]) =>
      `<button class="btn mur-rf" data-act="murRep" data-v="${key}">${picture(key, d, fr, 'mur-rimg')}${faceLabel(key)}</button>`,
  );
  return `<p>${t('mural.rep.pick')}</p><div class="mur-rlist">${buttons.join('')}</div>`;
}

/** The faces to choose from, or what may be wrong with the one chosen. */
export function muralReportHtml(saved: ReadonlyMap<number, SavedFace>, key = -1): string {
  const face = saved.get(key);
  const body = face ? reasonsHtml(key, face) : facesHtml(saved);
  return `<h2>${t('mural.rep.title')}</h2><div class="mur-rep">${body}<p>${muted(t('mural.rep.note'))}</p></div>`;
}

// Walls of the Week

function wallsHtml({ u, name, tag, n, wk, faces }: MuralTopEntry, place: number, own: boolean): string {
  const likes = `<b title="${esc(t('mural.like.count', { n, wk }))}">${t('mural.top.wk', { n: wk })}</b>`;
  const go = own ? `<b>${t('mural.top.you')}</b>` : button('murWatch', u, t('mural.top.watch'), { cls: 'sm' });
  const pictures = faces.map(({ k, d, fr }) => picture(k, d, isMuralFrame(fr) ? fr : '', 'mur-rimg'));
  const title = `${tag ? `[${esc(tag)}] ` : ''}${esc(name)}`;
  return `<div class="mur-trow${own ? ' me' : ''}">${cxRankLine(place, title, '', likes + go, own)}<div class="mur-tpics">${pictures.join('')}</div></div>`;
}

/** Without a list it is still on its way. */
export function muralTopHtml(top: MuralTop | null, world: 0 | 1): string {
  const rows = top?.list.map((entry, i) => wallsHtml(entry, i, entry.u === top.id)).join('');
  const empty = `<p class="muted">${t(top ? 'mural.top.none' : 'mural.top.loading')}</p>`;
  const footer = top ? `<p class="mur-mine">${t('mural.top.mine', { ...top.me })}</p>` : '';
  return `<h2>${t('mural.top.title')}</h2><div class="mur-topwin"><p>${muted(t('mural.top.sub', { realm: t(`col.world.${world}`), n: inWords(MURAL_WEEK_MS / DAY_MS) }))}</p>${rows || empty}${footer}</div>`;
}
