/**
 * Lords whom the server leads, so that nobody plays alone. They stand where lords are compared and fought, take no rank and
 * no prize, and their numbers are negative.
 */
export const REALM_LORDS = [
  ...['Aldemar', 'Sunniva', 'Torvald', 'Ysolde', 'Kasimir', 'Brunhild'],
  ...['Osric', 'Melisende', 'Radomir', 'Thessaly', 'Leofwin', 'Ingrith'],
].map((name, i) => ({ id: -1 - i, name }));
