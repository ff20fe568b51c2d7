/**
 * Turkish texts for revenge raids, showdowns, the nemesis and the wall of captured banners. Where
 * a banner's owner is named, the ending sits on 'sancağı', so {name} can be filled in unchanged.
 */
export const rev: Readonly<Record<string, string>> = {
  'rev.btn': '⚔ İntikam',
  'rev.perk.rev': '⚔ İntikam akını',
  'rev.perk.showdown': '🎯 Hesaplaşma +{n}',
  'rev.perk.retake': '🚩 Sancağını geri aldın',
  'rev.map.tag': '⚔ İntikam hakkın var ({time}): kalkanı delmez; başarılı olursa şöhret ×{n}, hedefin yeni kalkanı {h} sa.',
  'rev.nem': 'Nemesis: {name} ({n} akın)',
  'rev.sd': 'Hesaplaşma: {n}',
  'rev.wall': '🚩 Ganimet duvarı',
  'rev.wallNone': 'Duvarında sancak yok.',
  'rev.flagT': '{name} sancağı · {time} sonra düşer',
  'rev.card.wall': '🚩 Ganimet duvarı',
};
