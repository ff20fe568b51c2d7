import { listed, said, type Words, words } from '../../core/said';
import { COSMETIC_BY_ID, cosmeticCalled } from '../../core/tables/cosmetics';
import type { Scene } from '../../game/news/turns';
import { isPleasure } from '../../windows/advice/steps';
import { pxLeft, renderLeft } from '../../windows/manage/frame';
import { isProtoPanel, protoForced, protoRow, topWindowKey } from '../../windows/proto';
import { renderSide } from '../../windows/selection/frame';
import type { GameUi } from '../gameui';
import { buttonNamed } from '../router';
import { adviceBox } from './advicebox';
import { agendaNow } from './agenda';
import { renderBanners } from './banners';
import { eventGivesWay } from './eventcard';
import { renderFeed } from './feed';
import { renderQuest } from './goalcard';
import { foreseeHallCard, tickHallCard } from './hallcard';
import { renderHud, shows } from './hud';
import { renderNav } from './nav';
import { onPhone } from './places';
import { sceneOf } from './scene';
import { speak } from './speak';

/** Seconds between two looks at the HUD and at the slower panels; any input draws both at once. */
const HUD_INTERVAL = 0.25;
const PANEL_INTERVAL = 1;

/** Seconds until the next look at each thing, and what the last one found. */
export class Clocks {
  advT = 0;
  remT = 0;
  hudT = 0;
  panelT = 0;
  /** How many things the advisor has to say. */
  advN = 0;
  /** Unlocked looks that the player has been told of. */
  cosmKnown: Set<string> | null = null;
}

/** So many new looks are named: after an update or a long absence there are dozens. */
const NAMED_LOOKS = 3;

function lookNames(names: readonly Words[]): Words {
  const rest = names.length - NAMED_LOOKS;
  // The word that there is one more takes as much room as its name.
  if (rest <= 1) return listed(names);
  return words`${listed(names.slice(0, NAMED_LOOKS))} ${said('ui.toast.more', { n: rest })}`;
}

/** Tells of the looks that the city has unlocked, once. */
export function noteCosm(ui: GameUi): void {
  const { clocks } = ui;
  const fresh = ui.home.cosm.new ?? [];
  if (ui.watching || !clocks.cosmKnown) {
    clocks.cosmKnown = new Set(fresh);
    return;
  }
  const names: Words[] = [];
  for (const id of fresh) {
    if (clocks.cosmKnown.has(id)) continue;
    clocks.cosmKnown.add(id);
    const { src, slot } = COSMETIC_BY_ID[id] ?? {};
    // Whoever has bought one was told where he paid.
    if (src !== 'shop' && src !== 'gold') names.push(words`${said(`cos.slot.${slot}`)} “${cosmeticCalled(id)}”`);
  }
  const text = said('cos.toast.new', { name: lookNames(names) });
  // Nothing that he must read over a window, or before what others do to him.
  if (names.length) ui.tell({ k: `looks ${fresh.join()}`, rank: 'word', w: ui.s.world === 1 ? 1 : 0, text });
}

function everySecond(ui: GameUi, dt: number): void {
  const { clocks } = ui;
  clocks.advT -= dt;
  if (clocks.advT <= 0) {
    clocks.advT = 1;
    const toDo = ui.watching ? 0 : agendaNow(ui).steps.filter((step) => !isPleasure(step)).length;
    clocks.advN = toDo + (!ui.watching && ui.windows.social?.callNow() ? 1 : 0);
    noteCosm(ui);
    foreseeHallCard(ui);
  }
  clocks.remT -= dt;
  if (clocks.remT <= 0) {
    clocks.remT = 1;
    if (!ui.watching) ui.onReminders?.(ui.home);
  }
}

/** The strip that switches the layout of the screen on top. */
function renderProto(ui: GameUi): void {
  if (!protoForced) return;
  const key = topWindowKey() ?? ui.pxModal?.k ?? (ui.leftOpen && pxLeft(ui)) ?? '';
  const panel = key || (ui.menu.classList.contains('show') ? 'settings' : 'hud');
  ui.set(ui.pxEl, isProtoPanel(panel) ? protoRow(panel) : '');
}

/** Names what is open for the style sheets. With :has() each new name over a hero would have the whole page styled anew. */
function tellOpen(ui: GameUi, { place }: Scene): void {
  const { root, side, nav, alerts, advice, hallCard, onScreen, tale, turns } = ui;
  root.classList.toggle('sideon', shows(side));
  root.classList.toggle('navon', shows(nav));
  root.classList.toggle('liston', shows(nav) || shows(alerts) || shows(advice));
  root.classList.toggle('advised', onScreen.bubble !== '');
  // An event hangs where flags do; on a phone the advisor and the castle's card stand there, too, and an unfolded danger needs the room.
  const crowded = (): boolean =>
    onScreen.bubble !== '' || shows(hallCard) || ui.banners.querySelector('.danger.open') !== null;
  const taken = tale.watched || turns.flag !== null || (onPhone() && crowded());
  root.classList.toggle('evwaits', eventGivesWay(ui, taken, place !== 'city'));
}

/** Whoever visits a city may read on its lord's desk, and leaves everything as it lies. */
function greyOrders(ui: GameUi): void {
  for (const field of ui.leftBody.querySelectorAll<HTMLButtonElement | HTMLInputElement>('[data-act], [type=range]')) {
    if (buttonNamed(ui, field.dataset['act'] ?? '')?.tells || field.type === 'range') field.disabled = true;
  }
}

/** The panels that the lord works in. */
export function renderPanels(ui: GameUi, full = true): void {
  if (ui.leftOpen && full) {
    renderLeft(ui);
    if (ui.watching !== null) greyOrders(ui);
  }
  renderSide(ui, full);
}

function renderAll(ui: GameUi, dt: number): void {
  const { clocks } = ui;
  clocks.panelT -= dt;
  clocks.hudT -= dt;
  if (!ui.dirty && clocks.hudT > 0) return;
  clocks.hudT = HUD_INTERVAL;
  const full = ui.dirty || clocks.panelT <= 0;
  if (full) clocks.panelT = PANEL_INTERVAL;
  renderPanels(ui, full);
  if (ui.advice.classList.contains('show')) ui.set(ui.advice, adviceBox(ui));
  const scene = sceneOf(ui);
  renderBanners(ui, scene);
  // The number beside the bell is that of what stands behind it now.
  renderHud(ui);
  renderFeed(ui, scene);
  renderQuest(ui, scene);
  renderNav(ui);
  renderProto(ui);
  tellOpen(ui, scene);
  ui.fitLc();
  ui.onScreen.cover(scene.place !== 'city');
  ui.dirty = false;
}

/** The interface's share of a frame; `dt` in seconds. */
export function updateUi(ui: GameUi, dt: number): void {
  everySecond(ui, dt);
  renderAll(ui, dt);
  for (const window of ui.clocked) window.update?.(dt);
  speak(ui, dt);
  if (ui.castleCard.hallCardLeft > 0) tickHallCard(ui, dt);
  ui.checkSelection();
}
