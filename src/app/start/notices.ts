import { NUM_LOCALE, t } from '../../core/i18n';
import { banRecord } from '../../net/credentials';
import { DOWNLOAD_URL } from './buildsettings';

/** Why the game can't go on: the same words on the start screen and over the running city. */

/** Plain text: the reason comes from the server as somebody typed it. */
export function banNotice(): string {
  const { until, why } = banRecord;
  const when = { dateStyle: 'medium', timeStyle: 'short' } as const;
  const notice = until
    ? t('net.err.banned', { until: new Date(until).toLocaleString(NUM_LOCALE, when) })
    : t('net.err.bannedPerm');
  return why ? `${notice} ${t('net.err.banWhy', { why })}` : notice;
}

/** A newer build is required; `attribute` is what its reload button does. */
export function updateNotice(attribute: string): { message: string; action: string } {
  if (!DOWNLOAD_URL) {
    return {
      message: t('net.err.update'),
      action: `<button class="btn gold" ${attribute}>${t('net.update.reload')}</button>`,
    };
  }
  return {
    message: `${t('net.err.update')}<br><small>${t('net.update.hint')}</small>`,
    action: `<a class="btn gold" href="${DOWNLOAD_URL}">${t('net.update.get')}</a>`,
  };
}
