/**
 * Turkish messages for when the city can't be drawn, loaded or opened, or the device has taken the
 * graphics away. They tell the player what to try next where something can be done, and take no
 * values, so they can be shown as they stand.
 */
export const shell: Readonly<Record<string, string>> = {
  'shell.noGraphics':
    'Bu tarayıcı şehri çizemiyor: 3B grafikler (WebGL) kapalı ya da yok. Tarayıcı ayarlarından donanım hızlandırmayı aç ya da başka bir tarayıcıyla gir. Şehrin sunucuda güvende.',
  'shell.oldBrowser':
    'Bu tarayıcı oyun için çok eski. Tarayıcını ya da cihazının sistemini güncelle ya da başka bir tarayıcıyla gir. Şehrin sunucuda güvende.',
  'shell.noView': 'Bu görünüm şu anda gösterilemiyor. Bağlantını kontrol edip yeniden dene.',
  'shell.onWay': 'Hâlâ yükleniyor. Lütfen biraz bekle.',
  'shell.lost.title': '🖥️ Görüntü gitti',
  'shell.lost.text':
    'Cihazın, oyunun grafiklerini geri aldı. Şehrin güvende ve yaşamaya devam ediyor; görmek için yeniden yükle.',
  'shell.lost.again': 'Yeniden yükle',
  'shell.noCity': 'Şehir açılamadı. Sunucuda güvende duruyor; yeniden dene.',
};
