/**
 * English texts around the Revenge right: its button, the terms of the raid, its perks, the
 * nemesis and the hanging banner. Places such as {n}, {h} and {time} are filled by whoever asks,
 * and the Turkish table must use the same ones.
 */
export const rev: Readonly<Record<string, string>> = {
  'rev.btn': '⚔ Revenge',
  'rev.btnT': "Raid this city back: it does not pierce shields; if it succeeds you earn ×{n} fame and the target's new shield is half as long. The right is good for one raid.",
  'rev.perk.showdown': '🎯 Showdown +{n}',
  'rev.perk.retake': '🚩 You took your banner back',
  'rev.map.tag': "⚔ You have a Revenge right ({time}): it does not pierce shields; if it succeeds you earn ×{n} fame and the target's new shield is {h} h.",
  'rev.nem': 'Nemesis: {name} ({n} raids)',
  'rev.flagT': "{name}'s banner · falls in {time}",
};
