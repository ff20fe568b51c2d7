/*
 * Asks in a dialog whether a broken-off run goes on or gives way to a new one. The run is only
 * read here: its time, felled titans and heroes become HTML, and the two buttons hand control to
 * the callbacks passed in. Whether the run belongs to the city at hand is a separate question,
 * answered from its heroes.
 */
import { askPictures } from '../../../art/pictures/pictures';
import type { CueName } from '../../../art/sound/cues';
import { t } from '../../../core/i18n';
import type { City } from '../../../core/types/city';
import { isHero } from '../../../game/vale/state';
import type { TitanState } from '../../../game/vale/types';
import { runTimeText } from '../records';
import { type SkinOf, wornBy } from '../worn';
import { healthRow, heroCard, resultButton } from './result';

/** A run that broke off waits for its lord. */

interface KeptHost {
  openModal(html: string): HTMLElement;
  sfx(cue: CueName): void;
  root(): City;
}

interface Ways {
  on(): void;
  anew(): void;
}

/** Several lords may play on one device. */
export const isOfLord = (run: TitanState, root: City): boolean =>
  run.units.some(({ hero }) => {
    // A spec of city 1 is looked up in the realm, any other in the root city. Id and name must
    // both match; one such hero is enough, and a unit without a hero matches nobody.
    const heroes = (hero?.spec.city === 1 ? root.realm : root)?.heroes;
    return heroes?.some(({ id, name }) => id === hero?.spec.id && name === hero.spec.name);
  });

export function openKept(host: KeptHost, run: TitanState, ways: Ways): void {
  const { diff, time, stats, units } = run;
  // A negative entry is a titan not beaten: [95, -1, -1] shows as 1/3.
  const felled = stats.bossT.filter((at) => at >= 0).length;
  const skin: SkinOf = (spec) => wornBy(host.root(), spec);
  const heroes = units.map((unit) => (isHero(unit) ? heroCard(unit, skin, healthRow(unit)) : ''));
  const sum = `<span>${t(`ax.diff.${diff}`)}</span><span>⏱ ${runTimeText(time)}</span><span>💀 ${felled}/${stats.bossT.length}</span>`;
  const acts = resultButton('anew', t('ax.kept.new')) + resultButton('on', `▶ ${t('ax.kept.go')}`, 'gold');
  const box = host.openModal(
    `<h2>🔥 ${t('ax.title')}</h2><p>${t('ax.kept')}</p><p class="axf-rsum">${sum}</p><div class="axf-heroes">${heroes.join('')}</div><div class="acts">${acts}</div>`,
  );
  askPictures(box);
  for (const [name, go] of [
    ['on', ways.on],
    ['anew', ways.anew],
  ] as const) {
    box.querySelector(`[data-axp="${name}"]`)?.addEventListener('click', () => {
      host.sfx('click');
      go();
    });
  }
}
