/**
 * Turkish texts for Titanlar Vadisi, a trial without rewards for {n} heroes, one of them led by
 * the player: its card, its states and the message when it fails to open.
 */
export const axc: Readonly<Record<string, string>> = {
  'axc.card': 'Titanlar Vadisi',
  'axc.st.ok': 'Deneme · ödülsüz',
  'axc.st.few': 'En az {n} kahraman gerekli',
  'axc.st.on': 'Ekibin hâlâ orada, bıraktığın yerde bekliyor',
  'axc.goOn': 'Devam et',
  'axc.later': 'Şehre dönünce açılacak',
  'axc.fail': 'Titanlar Vadisi açılamadı. Bağlantını kontrol edip yeniden dene.',
  'axc.desc': '{n} kahraman seç, birini kendin yönet, titanları devir. Ödülsüz bir deneme.',
  'axc.play': 'Oyna',
};
