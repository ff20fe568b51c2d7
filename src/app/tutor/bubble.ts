import { t } from '../../core/i18n';
import { textButton } from '../../windows/kit/kit';
import { partOf } from '../../windows/kit/part';

/** The elements of the advisor's bubble, the ring and the hand. */

export interface BubbleDom {
  readonly root: HTMLElement;
  readonly ring: HTMLElement;
  readonly hand: HTMLElement;
  readonly finger: HTMLElement;
  readonly bubble: HTMLElement;
  readonly arrow: HTMLElement;
  readonly page: HTMLElement;
  readonly close: HTMLElement;
  readonly text: HTMLElement;
  readonly acts: HTMLElement;
  readonly show: HTMLElement;
  readonly ok: HTMLElement;
  readonly confirm: HTMLElement;
}

const button = (act: string, label: string, cls: string, hidden = false): string =>
  textButton('tut', act, '', label, { cls: `sm ${cls}`, attrs: hidden ? ' hidden' : '' });

const markup = (): string => `
<div class="tut-ring" hidden></div>
<div class="tut-hand" hidden><i></i><b></b><b></b></div>
<div class="tut-bub">
  <div class="tut-arr"></div>
  <div class="tut-head"><span class="tut-av">💡</span><b class="tut-nm">${t('tut.name')}</b><span class="tut-pg"></span><button class="tut-x" data-tut="x" title="${t('tut.quit')}" aria-label="${t('tut.quit')}">✕</button></div>
  <div class="tut-tx" role="status"></div>
  <div class="tut-acts">${button('skip', t('tut.skip'), 'tut-skip')}<span class="tut-gap"></span>${button('show', t('tut.show'), 'tut-show', true)}${button('ok', t('tut.ok'), 'tut-ok gold', true)}</div>
  <div class="tut-acts tut-conf" hidden><span class="tut-gap"></span>${button('no', t('tut.quit.no'), 'gold')}${button('yes', t('tut.quit.yes'), '')}</div>
  <div class="tut-ch">${t('tut.cheer')}</div>
</div>`;

export function buildBubble(): BubbleDom {
  const root = document.createElement('div');
  root.id = 'tutor';
  root.className = 'tut-off';
  root.innerHTML = markup();
  document.body.append(root);
  const find = (selector: string): HTMLElement => partOf(root, selector);
  return {
    root,
    ring: find('.tut-ring'),
    hand: find('.tut-hand'),
    finger: find('.tut-hand i'),
    bubble: find('.tut-bub'),
    arrow: find('.tut-arr'),
    page: find('.tut-pg'),
    close: find('.tut-x'),
    text: find('.tut-tx'),
    acts: find('.tut-acts'),
    show: find('.tut-show'),
    ok: find('.tut-ok'),
    confirm: find('.tut-conf'),
  };
}
