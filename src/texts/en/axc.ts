/**
 * Maps keys to the English texts of the Vale of Titans; `{n}` waits for a number, and
 * `{n#hero#heroes}` offers two word forms to go with it.
 */
export const axc: Readonly<Record<string, string>> = {
  'axc.card': 'Vale of Titans',
  'axc.st.ok': 'Test · no rewards',
  'axc.st.few': 'Needs at least {n} {n#hero#heroes}',
  'axc.st.on': 'Your team is still there, where you left it',
  'axc.goOn': 'Continue',
  'axc.later': 'Opens when you return to the city',
  'axc.fail': 'Could not open the Vale of Titans. Check your connection and try again.',
  'axc.desc': 'Pick {n} {n#hero#heroes}, lead one of them yourself and bring down the titans. A trial without rewards.',
  'axc.play': 'Play',
};
