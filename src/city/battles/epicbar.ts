/*
 * Builds the score bar of a long battle and keeps it in step with the running show. epicBar makes
 * the elements once; after that each syncEpicBar lets the show fill the one shared stat object and
 * writes to the page only when the rounded numbers have changed. The same sync puts up the result
 * card when the battle has been over long enough, and epicTold keeps it from coming twice. Once
 * the battle is gone, it lets go of the bar and removes the card.
 */
import { bannerColor } from '../../art/figures/banners';
import { askPictures } from '../../art/pictures/pictures';
import { fmtNum, t } from '../../core/i18n';
import { READ_MS } from '../../game/news/turns';
import type { CityView } from '../city';
import type { DuelCard, EpicStat, ShownBattle, ShownEpic } from '../types';
import { resultCard } from './resultcard';
import { shareImage } from './shareimage';

/** The score of a long battle, and the card with its result. */

const stat: EpicStat = { n: [0, 0], hp: [0, 0], mo: [-1, -1], loot: -1 };
/** Morale below which a side wavers. */
const LOW_MORALE = 0.25;
/** Seconds after the end at which the result shows; the loot is counted first. */
const CARD_AFTER = 1.1;
const CARD_AFTER_LOOT = 1.9;
const SHARE_REST = 2000;

function make(tag: string, cls = '', text = ''): HTMLElement {
  const element = document.createElement(tag);
  if (cls) element.className = cls;
  if (text) element.textContent = text;
  return element;
}

function nest(tag: string, cls: string, ...children: HTMLElement[]): HTMLElement {
  const element = make(tag, cls);
  element.append(...children);
  return element;
}

function button(cls: string, text: string, title: string, run: () => void): HTMLElement {
  const element = make('button', `btn sm ${cls}`, text);
  element.title = title;
  element.addEventListener('click', run);
  return element;
}

/**
 * A battle on its own ground goes before the one at the gate; null when neither is there.
 */
const activeShow = ({ shows }: CityView): ShownBattle | null => shows.lair?.show ?? shows.gate;

function toggleSpeed(view: CityView, fast: HTMLElement): void {
  const { shows } = view;
  shows.showRate = shows.showRate === 1 ? 2 : 1;
  fast.classList.toggle('on', shows.showRate === 2);
}

/** The bar of an epic battle; `leave` is what its last button does. */
export function epicBar(
  view: CityView,
  { names, live }: Pick<ShownEpic, 'names' | 'live'>,
  exit: string,
  title: string,
  leave: () => void,
): HTMLElement {
  const name = (side: 0 | 1): HTMLElement => {
    const element = make('span', 'epn', names[side]);
    element.title = names[side];
    return element;
  };
  const morale = nest('span', 'epmo', nest('b', '', make('i')), nest('b', '', make('i')));
  const bars = nest('span', 'epmw', nest('span', 'epm', make('i'), make('i')), morale);
  const score = nest('div', 'epvs', name(0), make('b', 'epc', '0'), bars, make('b', 'epc', '0'), name(1));
  const bar = nest('div', 'lairbar epbar', score, make('span', 'eploot'));
  // A live battle can't be hurried or skipped, so its bar gets only the way out.
  if (!live) {
    const fast = button('epfast', t('war.epic.fast'), t('war.epic.fastT'), () => toggleSpeed(view, fast));
    // The show is looked up at the click, not when the bar is built, so the button acts on
    // whatever battle is active then.
    const skip = button('epskip', t('war.epic.skip'), t('war.epic.skipT'), () => activeShow(view)?.skip());
    bar.append(fast, skip);
  }
  bar.append(button('epexit', exit, title, leave));
  view.shows.epicKey = '';
  return bar;
}

/** Who fights whom. */
function duelStrip(cards: readonly DuelCard[]): HTMLElement {
  const strip = make('div', 'epduel');
  cards.forEach(({ icon, name, lv }, i) => {
    if (i) strip.append(make('b', '', '⚔️'));
    const card = make('span');
    card.append(`${icon} ${name} `, make('small', '', t('ui.common.lv', { n: lv })));
    strip.append(card);
  });
  return strip;
}

function showWaves(bar: HTMLElement, { waves = [], att }: ShownEpic): void {
  // Flags are drawn once per bar, and a single wave needs none.
  if (waves.length < 2 || bar.querySelector('.epw')) return;
  const flags = waves.map((wave) => {
    const flag = make('i', 'pflag');
    flag.style.background = bannerColor(wave);
    flag.title = wave.name;
    return flag;
  });
  const names = bar.querySelectorAll('.epn');
  const strip = nest('span', 'epw', ...flags);
  // The flags stand on the inner side of the attacker's name: after the first name when att is 0,
  // otherwise before the second.
  if (att === 0) names[0]?.after(strip);
  else names[1]?.before(strip);
}

/**
 * Syncs call this again and again: the strip is built when cards appear, removed when they are
 * null, and otherwise left alone.
 */
function showDuel(bar: HTMLElement, cards: readonly DuelCard[] | null): void {
  const strip = bar.querySelector('.epduel');
  if (cards && !strip) bar.append(duelStrip(cards));
  else if (!cards) strip?.remove();
}

export function dropEpicCard(view: CityView): void {
  view.shows.epicCardEl?.remove();
  view.shows.epicCardEl = null;
}

function showEpicCard(view: CityView, show: ShownBattle, { sum, names, won, att, news: told }: ShownEpic): void {
  // Set before the check for a sum, so that a battle without one isn't tried again at every sync.
  view.shows.epicTold = true;
  // There is nothing left to skip.
  view.shows.epicEl?.classList.add('over');
  if (!sum) return;
  const attacking = att === 0;
  const news = told && view.newsNow(told);
  const card = resultCard(sum, names, won, attacking, news);
  // Whoever leaves the battle at the moment in which the card comes hasn't read it.
  const read = (): void => {
    if (news && card.isConnected) view.onTold(news.k);
  };
  setTimeout(read, READ_MS);
  show.keep(true);
  card.querySelector('.epclose')?.addEventListener('click', () => {
    // Must come before the card is dropped: read counts only while the card is still in the
    // document. For the same reason the timer does nothing after an earlier close.
    read();
    dropEpicCard(view);
    show.stop();
  });
  card.querySelector('.epgo')?.addEventListener('click', () => {
    read();
    if (news?.go) view.onWay(news.go);
  });
  const share = card.querySelector<HTMLButtonElement>('.epshare');
  share?.addEventListener('click', async () => {
    // Locked while the picture is made and for two seconds after, so that a second click can't
    // start another one.
    share.disabled = true;
    if (await shareImage(sum, names, won, attacking)) share.textContent = t('war.ep.saved');
    setTimeout(() => {
      share.disabled = false;
      share.textContent = t('war.ep.share');
    }, SHARE_REST);
  });
  document.body.append(card);
  askPictures(card);
  view.shows.epicCardEl = card;
  view.onSfx(won ? 'win' : 'lose');
}

/** The attacker has won, and there is gold to take. */
const plunders = ({ gold, won, att }: ShownEpic): boolean => Boolean(gold) && won === (att === 0);

/**
 * Rounds to steps of 1/300 for health, 1/60 for morale and 1/40 for loot, so tiny changes cost no
 * write: health of 0.500 and 0.501 both give 150. Troop counts go in as they are.
 */
function statKey({ n, hp, mo, loot }: EpicStat): string {
  const counted = loot < 0 ? -1 : Math.round(40 * loot);
  const shares = [...hp.map((v) => Math.round(300 * v)), ...mo.map((v) => Math.round(60 * v))];
  return [...n, ...shares, counted].join('|');
}

function writeSide(bar: HTMLElement, side: 0 | 1, name: string): void {
  // Relies on the order in which epicBar nests its elements: the first match belongs to side 0,
  // the second to side 1.
  const at = <T>(list: ArrayLike<T>): T | undefined => list[side];
  const count = at(bar.querySelectorAll<HTMLElement>('.epc'));
  const health = at(bar.querySelectorAll<HTMLElement>('.epm i'));
  const morale = at(bar.querySelectorAll<HTMLElement>('.epmo b'));
  const n = fmtNum(stat.n[side]);
  if (count) {
    count.textContent = n;
    count.title = t('war.epic.troops', { name, n });
  }
  // The width is a side's share of the health of both: 0.6 against 0.2 gives 75% and 25%. The tiny
  // minimum avoids dividing zero by zero when both are at 0.
  if (health) health.style.width = `${(100 * stat.hp[side]) / Math.max(1e-6, stat.hp[0] + stat.hp[1])}%`;
  at(bar.querySelectorAll('.epn'))?.classList.toggle('out', stat.n[side] === 0);
  const spirit = stat.mo[side];
  // Morale of -1 means that there is none, so it doesn't count as low, and its width below is held
  // at 0.
  morale?.classList.toggle('low', spirit >= 0 && spirit < LOW_MORALE);
  const level = morale?.querySelector('i');
  if (level) level.style.width = `${100 * Math.max(0, spirit)}%`;
}

function writeBar(bar: HTMLElement, { names, att, gold = 0 }: ShownEpic): void {
  writeSide(bar, 0, names[0]);
  writeSide(bar, 1, names[1]);
  const [a, b] = stat.mo;
  const dull = a === -1;
  bar.classList.toggle('nomo', dull);
  const morale = bar.querySelector<HTMLElement>('.epmo');
  const percent = { a: Math.round(100 * a), b: Math.round(100 * b) };
  if (morale) morale.title = dull ? '' : t('war.epic.morale', percent);
  const { loot } = stat;
  bar.classList.toggle('loot', loot >= 0);
  const text = bar.querySelector('.eploot');
  if (!text) return;
  // Counts fast at first and slows towards the end: with 1000 gold, loot of 0.5 already shows 875,
  // and 1 shows all. A negative loot gives a useless number here, but the next line then shows no
  // text.
  const counted = fmtNum(Math.round(gold * (1 - (1 - loot) ** 3)));
  text.textContent = loot < 0 ? '' : t(att === 0 ? 'war.epic.loot' : 'war.epic.lost', { gold: counted });
}

/** Keeps the score of a long battle up to date; it goes with its battle. */
export function syncEpicBar(view: CityView): void {
  const { shows } = view;
  const bar = shows.epicEl;
  if (!bar) return;
  const show = activeShow(view);
  const epic = show?.epic;
  if (!show || !epic) {
    // The bar of a battle ground is left in place, because leaveLair removes it; a bar at the gate
    // has nobody else to clear it here.
    if (bar !== shows.lairBar) bar.remove();
    shows.epicEl = null;
    dropEpicCard(view);
    return;
  }
  showWaves(bar, epic);
  // The attacker has won when att is 0 and won is true, or att is 1 and won is false; with gold to
  // take, the card waits 1.9 seconds instead of 1.1.
  const after = plunders(epic) ? CARD_AFTER_LOOT : CARD_AFTER;
  if (!shows.epicTold && show.endAge >= after) showEpicCard(view, show, epic);
  // Fills stat in place, so it must run before the key is made from it.
  show.epicStat(stat);
  showDuel(bar, show.duelCards);
  const key = statKey(stat);
  if (key === shows.epicKey) return;
  shows.epicKey = key;
  writeBar(bar, epic);
}
