/**
 * English labels for the setting of how much heroes chat, and how rudely.
 */
export const sozidle: Readonly<Record<string, string>> = {
  'soz.set.chat': 'Hero chatter',
  'soz.set.off': 'Off',
  'soz.set.norm': 'Normal',
  'soz.set.lots': 'Lots',
  'soz.set.rude': 'Salty language',
};
