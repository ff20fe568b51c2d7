/*
 * Turns a list of trait ids into an HTML list, each row with the trait's icon and name, what it
 * gives and what it takes.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { type FxChange, fxText } from '../../core/map/sites';
import { SKY_SITE_TRAITS, skyTraitName } from '../../core/map/skysites';

function effect(sign: string, [key, value]: FxChange): string {
  const { text, good } = fxText(key, value);
  return `<span class="${good ? 'good' : 'bad'}">${sign} ${text}</span>`;
}

/** What places on the Sky Isles give a city, and what they take. */
export function skyTraitsHtml(traits: readonly string[]): string {
  const rows = traits.flatMap((id) => {
    // Ids without an entry in the table are skipped; if no row is left, the result is an empty
    // string and not an empty list.
    const trait = SKY_SITE_TRAITS[id];
    if (!trait) return [];
    const name = `<b>${trait.icon} ${skyTraitName(id)}</b>`;
    return `<li title="${esc(t(`sky.trait.${id}.d`))}">${name}${effect('▲', trait.plus)}${effect('▼', trait.minus)}</li>`;
  });
  return rows.length > 0 ? `<ul class="sktraits">${rows.join('')}</ul>` : '';
}
