import { t } from '../../core/i18n';
import type { Behind } from '../../windows/doors';
import type { Shell } from '../context';
import { abroadName } from '../news/allylines';
import { fieldFilm } from './fieldfilm';

/** While a lord visits another city he watches the battles of his alliance there; whatever else he wants of them leads home. */
export function battlesAbroad(shell: Shell): Behind<'pvp'> {
  const { session, ui } = shell;
  const home = (act: string, v: string | number): void => ui.onHome?.(`${act}:${v}`);
  const film = fieldFilm(shell, {
    info: () => session.news.last.pvp?.state ?? null,
    nameOf: abroadName,
    missing: () => ui.toast(t('pvp.w.err'), 'err'),
  });
  session.listen('pvp', () => {
    ui.dirty = true;
  });
  return {
    tab: '',
    open: (tab = '') => home('pvp', tab),
    keep: (keep) => home('homeKeep', keep),
    dot: () => 0,
    watch: (battle) => void film.watch(battle),
    get news() {
      return film.news();
    },
    fields: film.fields,
    about: () => '',
    film: (kind, fight) => home(`${kind}Fight`, fight),
  };
}
