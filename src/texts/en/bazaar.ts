/**
 * Maps keys to the English texts of the Bazaar, from log lines to its panel; `{name}` or `{fee}`
 * wait for values, and `bazaar.view.label` carries markup.
 */
export const bazaar: Readonly<Record<string, string>> = {
  'bazaar.log.open': '🏪 {name} opened a stall at the Bazaar (treasury 💰{fee})',
  'bazaar.status.toStall': '🏪 Heading to their Bazaar stall',
  'bazaar.hero.stallNo': 'Bazaar, stall {n}',
  'bazaar.view.label': '<b>🏪 Bazaar</b><small>{n}/{max} stalls</small>',
  'bazaar.ui.name': 'Bazaar',
  'bazaar.ui.sub': "Heroes' own stalls · by the walls",
  'bazaar.ui.locked': '🏪 The Bazaar opens at Castle level {n}. Heroes will open their own stalls here and sell their spoils.',
  'bazaar.ui.fee': 'Rent (level {lv})',
};
