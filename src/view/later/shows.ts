/*
 * Builds the card with the result of a battle from plain DOM elements, and answers each request to
 * save a picture with false.
 */
import { t } from '../../core/i18n';
import type { BattleSummary } from '../../core/types/battlerecord';

/** What battles that are shown bring along along: the card of their result. */

const element = (tag: string, cls: string, text = ''): HTMLElement =>
  Object.assign(document.createElement(tag), { className: cls, textContent: text });

/**
 * Returns the card unattached and without listeners: the caller puts it into the page and wires up
 * `epshare` and `epclose`. Names are set as text content, so markup in them stays plain text.
 */
export function resultCard(
  _summary: BattleSummary,
  names: readonly [string, string],
  won: boolean,
  _attacked: boolean,
): HTMLElement {
  const card = element('div', `epres ${won ? 'won' : 'lost'}`);
  const buttons = element('div', 'epbtn');
  const share = element('button', 'btn sm epshare', t('war.ep.share'));
  share.title = t('war.ep.shareT');
  buttons.append(share, element('button', 'btn sm gold epclose', t('ui.common.close')));
  card.append(
    element('h2', 'ephd', t(won ? 'war.ep.won' : 'war.ep.lost')),
    element('div', 'epvsn', names.join(' ⚔ ')),
    buttons,
  );
  return card;
}

/** True when a picture was saved. */
export const shareImage = async (
  _summary: BattleSummary,
  _names: readonly [string, string],
  _won: boolean,
  _attacked: boolean,
): Promise<boolean> => false;
