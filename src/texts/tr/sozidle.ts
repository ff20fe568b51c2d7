/**
 * Turkish labels for the amount of hero chat and for coarse language.
 */
export const sozidle: Readonly<Record<string, string>> = {
  'soz.set.chat': 'Kahraman sohbeti',
  'soz.set.off': 'Kapalı',
  'soz.set.norm': 'Normal',
  'soz.set.lots': 'Bol',
  'soz.set.rude': 'Argo sözler',
};
