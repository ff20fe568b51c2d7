/**
 * Turkish texts for the bazaar where heroes open stalls of their own: log, status, map label and
 * panel. The label carries its own <b> and <small>, which are among the tags that the tests allow.
 */
export const bazaar: Readonly<Record<string, string>> = {
  'bazaar.log.open': "🏪 {name} Çarşı'da kendi tezgâhını açtı (hazineye 💰{fee})",
  'bazaar.status.toStall': "🏪 Çarşı'daki tezgâhına gidiyor",
  'bazaar.hero.stallNo': 'Çarşı, {n}. tezgâh',
  'bazaar.view.label': '<b>🏪 Çarşı</b><small>{n}/{max} tezgâh</small>',
  'bazaar.ui.name': 'Çarşı',
  'bazaar.ui.sub': 'Kahramanların kendi tezgâhları · sur dibi',
  'bazaar.ui.locked': '🏪 Çarşı Hisar {n}. seviyede açılır. Kahramanlar burada kendi tezgâhlarını açıp ganimetlerini satacak.',
  'bazaar.ui.fee': 'Kira (seviye {lv})',
};
