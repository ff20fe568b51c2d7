import type { City } from '../core/types/city';
import type { EventKind, ViewEvent } from '../core/types/events';
import type { Gain } from '../core/types/news';
import type { Selection } from '../core/types/selection';
import { Turns } from '../game/news/turns';
import type { Agenda } from '../windows/advice/agenda';
import type { Note } from '../windows/kit/flag';
import { compactSel } from '../windows/selection/frame';
import { entered, leftBehind, type Place } from '../windows/stepback';
import { Ui } from '../windows/ui';
import type { CoachMark, ToastAction, ToastKind, UiView } from '../windows/uitypes';
import { agendaNow, NowBoard } from './hud/agenda';
import { Covering, coversCity, fitLeftColumn } from './hud/cover';
import { Dangers } from './hud/dangers';
import { escapeTop } from './hud/escape';
import { EventCard } from './hud/eventcard';
import { FightMark } from './hud/fightmark';
import { Flags } from './hud/flags';
import { GoalCard } from './hud/goalcard';
import { CastleCard } from './hud/hallcard';
import { writeLayout } from './hud/layout';
import { listenToPlayer } from './hud/listeners';
import { OnScreen, placeSpeakers } from './hud/onscreen';
import { RaidTale } from './hud/raidtale';
import type { KnownOutlook } from './hud/rallyodds';
import { nudgeWaits } from './hud/scene';
import { selectionGone, selectThing } from './hud/selection';
import { SiegeCard } from './hud/siegecard';
import { autoDaily, CalmMoments, overlayBusy, peaceLasts } from './hud/speak';
import { showToast } from './hud/toast';
import { Clocks, updateUi } from './hud/update';
import { SettingsMenu } from './menu/menu';
import { routeAction } from './router';

/** Events after which a panel may show something else than before. */
const PANEL_EVENTS: ReadonlySet<EventKind> = new Set([
  'arrive',
  'boss',
  'born',
  'build',
  'built',
  'cityEvent',
  'death',
  'horde',
  'lair',
  'level',
  'promote',
  'raid',
  'relic',
  'revive',
  'wed',
]);

const placeOfLeft = (ui: GameUi): Place => ({
  name: 'left',
  get isOpen() {
    return ui.leftOpen;
  },
  open: () => ui.openLeft(),
});

/**
 * The interface over the city: one object per page, made once the session is open. This class holds the fields of the
 * shell's own parts and the life cycle; what panels read and write stands in `Ui`, and what is done with it in functions
 * that take it first.
 */
export class GameUi extends Ui {
  hud!: Record<'tl' | 'lc' | 'tc' | 'tr' | 'bl' | 'br' | 'chat', HTMLElement>;

  // What the parts of the shell keep for themselves
  readonly calm = new CalmMoments();
  readonly castleCard = new CastleCard();
  readonly clocks = new Clocks();
  readonly covering = new Covering();
  readonly dangers = new Dangers();
  readonly eventCard = new EventCard();
  readonly fightMark = new FightMark();
  readonly flags = new Flags();
  readonly goal = new GoalCard();
  readonly now = new NowBoard();
  readonly settings = new SettingsMenu();
  readonly siegeCard = new SiegeCard();
  readonly tale = new RaidTale();
  readonly onScreen = new OnScreen();
  readonly turns = new Turns();
  /** What the purse held at the last look, how far off pay day was, and what it tells of: a sum, or the minute's wages. */
  readonly purse = { city: null as City | null, held: 0, payday: 0, sum: 0, due: 0, at: 0 };

  // Notes
  notes: Note[] = [];
  /** Since when he has had the list of them before him. */
  listedAt: number | null = null;

  /** HUD parts that have once had a reason to show. */
  readonly revealedKeys = new Set<string>();

  /** Others are in a keep of his alliance, until then by the server's clock. */
  readonly keepAttacks = new Map<0 | 1, { name: string; by: string; text: string; until: number }>();

  /** What his raids and rallies that are on their way will probably bring him, by their key. */
  readonly outlooks = new Map<string, KnownOutlook>();

  // Hooks of the shell
  /** Once a second, while the own city is played: plans the device's reminders. */
  onReminders?: (home: City) => void;
  /** Shows where the raid is fought. */
  onLookFight?: () => void;
  /** The tutorial's highlight. */
  onTutorMark?: (mark: CoachMark) => void;
  /** The answer to the welcome card: a led tour, or exploring alone. */
  onWelcome?: (mode: 'full' | 'short') => void;
  /** The player has taken a step that the coach hints lead to. */
  onCoachStep?: (step: 'adv' | 'manage' | 'map') => void;

  constructor(root: HTMLElement, s: City, view: UiView) {
    super(root, s, view);
    writeLayout(this);
    root.append(this.fightMark.el, this.flags.over);
    listenToPlayer(this);
  }

  update(dt: number): void {
    updateUi(this, dt);
  }

  act(name: string, value = '', element: Element = this.root): void {
    routeAction(this, name, value, element);
  }

  select(selection: Selection | null, focus = false): void {
    selectThing(this, selection, focus);
  }

  toast(text: string, kind: ToastKind = '', action?: ToastAction, gains?: readonly Gain[]): void {
    // What a city has said itself isn't said twice.
    if (!text) return;
    const show = (): void => showToast(this, text, kind, action, gains);
    // Nobody reads a slip on a page out of sight, and it doesn't lie there for long.
    if (document.hidden) document.addEventListener('visibilitychange', show, { once: true });
    else show();
  }

  atPeace(): boolean {
    return peaceLasts(this);
  }

  /** As it stands on the golden button, which nobody has in a city that he visits. */
  override agenda(): Agenda {
    return this.watching === null ? agendaNow(this) : super.agenda();
  }

  /** Closes what lies on top; false when nothing was open. */
  escape(): boolean {
    return escapeTop(this);
  }

  covered(dt: number): boolean {
    return coversCity(this, dt);
  }

  fitLc(): void {
    fitLeftColumn(this);
  }

  noteEvents(events: readonly ViewEvent[]): void {
    if (events.some((event) => PANEL_EVENTS.has(event.t))) this.dirty = true;
  }

  /** Draws everything anew after another view gave the screen back. */
  redraw(): void {
    this.cache = new WeakMap();
    this.covering.fitKey = '';
    this.dirty = true;
    this.update(0);
    // The first picture of the city may take a while: nobody speaks meanwhile where the other view left him room.
    placeSpeakers(this, performance.now());
  }

  // What lies over the city

  /** Only the chat covers the city. */
  get chatOnly(): boolean {
    return this.covering.coverSet === 16;
  }

  /** A dialog or window lies over the city. */
  get overlaid(): boolean {
    return this.overlayBusy() || this.leftOpen || this.menu.classList.contains('show') || this.covering.cover;
  }

  overlayBusy(): boolean {
    return overlayBusy(this);
  }

  nudgeWaits(): boolean {
    return nudgeWaits(this);
  }

  autoDaily(): void {
    autoDaily(this);
  }

  /** The day's rewards want to be seen. */
  dailyNudge(): void {
    const day = this.home.daily?.day ?? 0;
    if (this.watching === null) this.tell({ k: `day ${day}`, of: 'day', rank: 'day', window: 'daily', text: '' });
  }

  questDone(): void {
    this.cache.delete(this.quest);
    this.dirty = true;
  }

  dayTurned(): void {
    this.dailyNudge();
    this.dirty = true;
  }

  /** The daily dialog waits until the operation has ended, well or badly. */
  hold(operation: Promise<unknown>): void {
    this.calm.holds++;
    const release = (): void => {
      this.calm.holds--;
    };
    operation.then(release, release);
  }

  // Small doors for shell, tutorial and keyboard

  compactSel(): boolean {
    return compactSel(this);
  }

  readonly leftPlace: Place = placeOfLeft(this);

  openLeft(): void {
    entered(this.leftPlace);
    this.leftOpen = true;
    this.left.classList.add('show');
    this.dirty = true;
  }

  closeLeft(): void {
    this.leftOpen = false;
    this.left.classList.remove('show');
    this.dirty = true;
  }

  /** He closes it himself. */
  leaveLeft(): void {
    this.closeLeft();
    leftBehind(this.leftPlace);
  }

  showTab(tab: string): void {
    this.act('tab', tab);
  }

  toggleMap(): void {
    this.act('navMenu');
  }

  onFocusTurtle(): void {
    this.act('focusTurtle');
  }

  coachMark(mark: CoachMark): void {
    if (mark === this.coachOn) return;
    this.coachOn = mark;
    this.root.dataset.coach = mark;
    this.dirty = true;
  }

  tutorMark(mark: CoachMark): void {
    this.onTutorMark?.(mark);
  }

  /** Drops a selection whose hero or monster is gone. */
  checkSelection(): void {
    if (selectionGone(this)) this.select(null);
  }
}
