/*
 * Builds the HUD as strings of HTML and never touches the page itself. hudHtml joins the fixed
 * parts in one pass, with empty elements wherever a value of the run belongs, and leaves the panel
 * of the bag empty. bagHtml reads the run at the moment of the call, so its result is out of date
 * as soon as belt or gear change. The data-k marks tie the markup to TitanInput, which looks for
 * them under a pointer and reads a slot from their last character.
 */
import { esc } from '../../../core/esc';
import { t } from '../../../core/i18n';
import { CLASS_BY_ID } from '../../../core/tables/classes';
import { itemIcon, itemName, itemOf, itemStatLines, rarityColor } from '../../../game/vale/items';
import { POTIONS } from '../../../game/vale/numbers';
import { isHero } from '../../../game/vale/state';
import type { HeroUnit, TitanState } from '../../../game/vale/types';
import { passageRules } from '../../../windows/keep/keeplabels';
import { textButton } from '../../../windows/kit/kit';

/** The markup of the HUD: built once for a run, but for the bag. */

export const classIcon = (cls: string, none = '❔'): string =>
  (Object.hasOwn(CLASS_BY_ID, cls) && CLASS_BY_ID[cls]?.icon) || none;

/**
 * Counts from 0 to 3, so a part that ends its data-k in n gives the single digit that slotOf in
 * TitanInput can read.
 */
const four = (part: (n: number) => string): string => [0, 1, 2, 3].map(part).join('');

/**
 * A press on por2 asks for the hero in slot 2 of the run's units, so the portraits must keep the
 * order of those units.
 */
const portrait = (n: number): string =>
  `<div class="axh-por" data-k="por${n}"><div class="axh-pic"><i class="axh-ico"></i><i class="axh-rev"></i><i class="axh-dn">💀</i></div><div class="axh-pin"><div class="axh-pn"><b></b> <small></small></div><div class="axh-hp"><i></i></div><div class="axh-dots">${'<i></i>'.repeat(4)}</div></div></div>`;

/**
 * The place in this list is the number of the order: the third entry becomes cmd2, takes its title
 * from axh.cmd.2 and sends 2 as the command. The letter is only shown in the title; changing it
 * here binds no key.
 */
const ORDERS = [
  ['👣', 'Z'],
  ['✋', 'X'],
  ['🎯', 'C'],
] as const;

const order = ([icon, key]: (typeof ORDERS)[number], n: number): string =>
  `<button class="axh-btn" data-k="cmd${n}" title="${t(`axh.cmd.${n}`)} [${key}]">${icon}</button>`;

/**
 * Skills, dodge and potion share these two elements, so whatever draws a cooldown can treat the
 * three alike.
 */
const cooling = '<i class="axh-cdo"></i><b class="axh-cds"></b>';
const key = (name: string): string => `<kbd>${name}</kbd>`;

/**
 * Slots count from 0 but the keys shown count from 1: the button sk0 bears the label 1, sk3 the
 * label 4. Only the potion has an extra element for a number.
 */
const actions = (): string =>
  `<div class="axh-act"><button class="axh-atk" data-k="atk" title="${t('axh.atk')} [J]"><span></span>${key('J')}</button>${four((n) => `<button class="axh-sk" data-k="sk${n}"><span class="axh-ski"></span>${cooling}${key(String(n + 1))}</button>`)}<button class="axh-sk axh-dodge" data-k="dodge" title="${t('axh.dodge')} [Space]"><span class="axh-ski">💨</span>${cooling}${key('␣')}</button><button class="axh-sk axh-pot" data-k="pot" title="${t('axi.potT')}"><span class="axh-ski">🧪</span>${cooling}<b class="axh-potn"></b>${key('H')}</button></div>`;

/**
 * A plain constant, as it holds no words; the parts with words are functions, so that t runs when
 * the HUD is built and not when the module loads.
 */
const BOSS = `<div class="axh-boss"><div class="axh-bn"><b></b> <small></small><em class="axh-enr"></em></div><div class="axh-bhp"><i class="axh-btr"></i><i class="axh-bfl"></i><span class="axh-bticks"></span><span class="axh-bpct"></span></div><div class="axh-bstg"><i></i></div><div class="axh-cast"><i></i><span></span></div></div>`;

/**
 * Four marks and ten drop signs are made in advance, each empty, so their number on the screen is
 * bounded by this markup.
 */
const signs = (): string =>
  `<div class="axh-coach" role="status"></div><div class="axh-ban"><b></b><small></small></div><div class="axh-note"></div><div class="axh-say"><b></b><em></em></div><div class="axh-obj axh-pt"><i>➤</i><span></span></div>${four(() => '<div class="axh-dmk axh-pt"><i></i></div>')}<div class="axh-tgt axh-pt"><i>▼</i></div><div class="axh-aim axh-pt"><i></i></div>${'<div class="axh-drop axh-pt"><span></span></div>'.repeat(10)}<div class="axh-chp axh-pt"><div><span></span><div class="axh-chb"><i></i></div></div></div>`;

/** What the buttons of its menus do; each has its deed in the HUD. */
export type MenuAct = 'resume' | 'help' | 'home' | 'quit' | 'quitno' | 'quitok' | 'hintok' | 'bagclose';

/**
 * The name is typed as MenuAct, so a button without a deed in the HUD does not compile. Of the
 * callers only quitok sets sure.
 */
const act = (name: MenuAct, text: string, cls = '', sure = false): string =>
  textButton('a', name, '', text, { cls, sure });

/**
 * In a passage the menu has no way home, asks about quitting in words of its own and gains an
 * empty paragraph, axh-left. The question with quitno and quitok is in the markup from the start,
 * beside the main buttons.
 */
function pauseMenu(passage: boolean): string {
  const quit = passage ? 'axk' : 'axh';
  const home = passage ? '' : act('home', `🏰 ${t('axh.home')}`);
  // The mark data-k="menu" makes TitanInput leave a pointer that goes down here alone, so it is
  // not captured for the run.
  return `<div class="axh-menu axh-pausem" data-k="menu"><div class="axh-panel panel"><h2>${t('axh.paused')}</h2>${passage ? '<p class="axh-left"></p>' : ''}<div class="axh-main">${act('resume', `▶ ${t('axh.resume')}`, 'gold')}${act('help', `🎮 ${t('axh.help')}`)}${home}${act('quit', `🏳️ ${t(`${quit}.quit`)}`, 'red')}</div><div class="axh-ask"><p>${t(`${quit}.quitAsk`)}</p>${act('quitno', t('axh.quitNo'))}${act('quitok', t('axh.quitYes'), 'red', true)}</div></div></div>`;
}

function help(touch: boolean, passage: boolean): string {
  const keys = touch
    ? ['axh.hint.t1', 'axh.hint.t2', 'axh.hint.t3', 'axh.hint.t4', 'axi.hint.t']
    : ['axh.hint.k1', 'axh.hint.k2', 'axh.hint.k3', 'axh.hint.k4', 'axi.hint.k'];
  // Below a keep there is one try, and something to win.
  const aim = passage ? passageRules() : t('axh.hint.t5');
  // The arrow around t matters: map would otherwise hand the index to t as its second argument,
  // where it takes values such as { n: level }. The aim is already finished text and joins after
  // the translation.
  const lines = [...keys.map((line) => t(line)), aim].map((line) => `<li>${line}</li>`).join('');
  return `<div class="axh-menu axh-hintp" data-k="menu"><div class="axh-panel panel"><h2>🎮 ${t('axh.hint.title')}</h2><ul>${lines}</ul>${act('hintok', t('axh.hint.ok'), 'gold')}</div></div>`;
}

export function hudHtml(touch: boolean, passage: boolean): string {
  const buttons = `${ORDERS.map(order).join('')}<button class="axh-btn" data-k="bag" title="${t('axi.bagT')}">🎒</button><button class="axh-btn axh-pz" data-k="pause" title="${t('axh.pause')} [Esc]">⏸</button>`;
  const bag = '<div class="axh-menu axh-bagp" data-k="menu"><div class="axh-panel panel"></div></div>';
  return `<div class="axh-party">${four(portrait)}</div>${BOSS}<div class="axh-tr"><div class="axh-row">${buttons}</div><div class="axh-time"></div></div><div class="axh-joy"><i class="axh-knob"></i></div><div class="axh-joyg"></div>${actions()}${signs()}${pauseMenu(passage)}${help(touch, passage)}${bag}`;
}

// The bag

function gearRow(id: string, slot: number): string {
  // An id that itemOf does not know gives the same row as an empty slot, still with the name of
  // its place, so each card keeps one row for each entry of hero.eq.
  const item = itemOf(id);
  const place = t(`axi.slot.${slot}`);
  if (!item) return `<div class="axh-it axh-none"><i>·</i><span>${t('axi.empty')}<small>${place}</small></span></div>`;
  const colour = rarityColor(item.r);
  const stats = itemStatLines(id).join(' · ');
  return `<div class="axh-it"><i style="border-color:${colour}">${itemIcon(id)}</i><span><b style="color:${colour}">${itemName(id)}</b><small>${t(`axi.r.${item.r}`)} · ${place}</small><small>${stats}</small></span></div>`;
}

function gearCard({ hero, look }: HeroUnit, led: boolean): string {
  const { name, level } = hero.spec;
  // The name is escaped because it goes into markup as it stands in the spec. The icon follows
  // look, not the class in the spec.
  const head = `<div class="axh-bhn"><i>${classIcon(look)}</i><b>${esc(name)}</b> <small>${t('axh.lv', { n: level })}</small></div>`;
  return `<div class="axh-bh${led ? ' axh-me' : ''}">${head}${hero.eq.map(gearRow).join('')}</div>`;
}

export function bagHtml(run: TitanState): string {
  // Units that are no heroes become empty strings instead of being filtered out first. With a gap
  // at slot 1, a filter would move the hero of slot 2 to 1, and the comparison with run.ctl would
  // mark the wrong card.
  const cards = run.units.slice(0, 4).map((unit, slot) => (isHero(unit) ? gearCard(unit, slot === run.ctl) : ''));
  const belt = t('axi.belt', { n: run.pots, max: POTIONS.max });
  return `<h2>🎒 ${t('axi.bag')}</h2><p class="muted">${t('axi.bagSub')}</p><div class="axh-bhs">${cards.join('')}</div><div class="axh-foot"><span>${belt}</span>${act('bagclose', t('axi.close'), 'gold')}</div>`;
}
