// Shows the terms in one language: that of a link to a section, else the reader's last choice, else the browser's.
const KEY = 'vd-lang';
const TITLES = { tr: 'Parvelin Risk Bildirimi — Vandrith', en: 'Parvelite Risk Disclosure — Vandrith' };

function apply(lang) {
  for (const article of document.querySelectorAll('article[lang]')) article.hidden = article.lang !== lang;
  document.documentElement.lang = lang;
  document.title = TITLES[lang];
  for (const button of document.querySelectorAll('.lang button'))
    button.setAttribute('aria-pressed', String(button.dataset.lang === lang));
}

function stored() {
  try {
    return localStorage.getItem(KEY);
  } catch {
    return null;
  }
}

function store(lang) {
  try {
    localStorage.setItem(KEY, lang);
  } catch {
    // The choice then lasts until the page closes.
  }
}

const linked = /^#(en|tr)-/.exec(location.hash)?.[1];
const chosen = stored();
const browser = navigator.language.toLowerCase().startsWith('en') ? 'en' : 'tr';
apply(linked ?? (chosen === 'en' || chosen === 'tr' ? chosen : browser));
// The section was hidden when the browser looked for it.
if (linked) document.getElementById(location.hash.slice(1))?.scrollIntoView();

for (const button of document.querySelectorAll('.lang button')) {
  button.addEventListener('click', () => {
    apply(button.dataset.lang);
    store(button.dataset.lang);
  });
}
