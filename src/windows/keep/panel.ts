import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { KEEP_IDS, type KeepId, keepWarWindow } from '../../core/tables/keep';
import type { City } from '../../core/types/city';
import type { RunSetup } from '../../game/vale/types';
import { call, callOp } from '../../net/api';
import type { Answered, OpAnswer, OpArgs } from '../../net/calls';
import type { KeepOps, KeepOverview, KeepTapeEntry, KeepWarEntry } from '../../net/records/keep';
import type { TokenState } from '../../net/records/token';
import { pageClock } from '../../net/serverclock';
import type { KeepTab, PvpPanel } from '../pvp/panel';
import { muted } from '../pvp/pieces';
import { KEEP_ACTIONS } from './actions';
import { keepCard, tabHtml } from './cards';
import { diggersOut } from './dig';
import type { KeepDraft, SheetTarget } from './draft';
import { KEEP_POLL_ACTIVE, KEEP_POLL_IDLE, keepErrorText, keepHowOnce } from './keeplabels';
import type { KeepPictures } from './map';
import { keepMinesMove } from './minecanvas';
import { areAllOut, attackBlock, gateOf, isOurs, isWarOn, mayGuard } from './pieces';
import { draftHtml, isHopeless } from './sheet';
import { warHorn } from './warhorn';
import { zonePanel } from './zone';

/** The lord's desk for the War of Dominion: how both keeps stand, what he orders, and who fights where. */

/** Ways out of the panel that the shell opens. */
interface KeepDoors {
  /** Shows a recorded wave. */
  onWave(id: number): void;
  /** The war as it happens, in 3D. */
  onLive(keep: KeepId, info: KeepOverview | null, zone?: number, card?: boolean): void;
  /** The whole of a war that is over; absent while there is nothing to show it. */
  readonly onReplay?: (week: string, keep: KeepId) => void;
  /** This device can show the war in 3D. */
  live3d(): boolean;
  /** A sample battle. */
  onTour(): void;
  onAlly(): void;
  onDelve(attempt: number, run: RunSetup, keep: KeepId): void;
  /** Posts a Dig Notice at that wage, or takes it down; a text is the refusal. */
  dig(wage: number | null): string | null;
  /** Thousandths of a Parvelite that the lord has. */
  tokens(): number;
  /** Whether he may earn any, else why not; nothing before the server has told. */
  earning(): TokenState['gate'] | undefined;
  onTokens(): void;
  /** Pictures of the keeps; null until they have been loaded. */
  pictures(): KeepPictures | null;
}

/** The live view, which shows parts of this panel beside the keep. */
interface LiveView {
  /** Something was ordered: it asks the server at once. */
  op(): void;
  render(): void;
}

export type RouteKind = 'on' | 'my' | 'plan' | 'foe';

const latest = ({ log }: KeepOverview): number => log.reduce((last, { t: time }) => Math.max(last, time), 0);

/** What a lord hears of the war while he looks at the panel. */
function warCue(before: KeepOverview, now: KeepOverview): void {
  if (now.state !== before.state && (now.state === 'muster' || now.state === 'war')) {
    warHorn('keepHorn');
    return;
  }
  const seen = latest(before);
  const news = new Set(now.log.filter((event) => event.t > seen).map(({ k }) => k));
  if (news.has('take')) playCue('keepStone');
  else if (news.has('gate')) warHorn('keepGate');
}

export class KeepWarPanel implements KeepTab {
  /** The last good answer. */
  info: KeepOverview | null = null;
  /** Local time of the last answer; 0 asks at once. */
  at = 0;
  asking = false;
  /** Something was ordered since it asked: the answer may not know of that yet. */
  #again = false;
  draft: KeepDraft | null = null;
  /** How the war works is explained; undecided until the panel is first seen. */
  how: boolean | undefined;
  tapesOn = false;
  /** Null while they are on their way. */
  tapes: readonly KeepTapeEntry[] | null = null;
  wars: readonly KeepWarEntry[] | null = null;
  /** What the player has picked on the map of the keeps. */
  keep: KeepId | null = null;
  zone: number | null = null;
  live: LiveView | null = null;
  #wantsLive = false;

  constructor(
    readonly pvp: PvpPanel,
    readonly doors: KeepDoors,
  ) {}

  get realm(): City | null {
    return this.pvp.realm;
  }

  now(): number {
    return this.pvp.host.now();
  }

  /** The keep that the map shows: the picked one, or where the lord has something at stake. */
  get shownKeep(): KeepId {
    const { info } = this;
    if (this.keep !== null || !info) return this.keep ?? 0;
    const own = info.keeps.find((keep) => isOurs(info, keep))?.id;
    const planned = KEEP_IDS.find((keep) => info.atk[keep]);
    return info.squads[0]?.keep ?? own ?? info.join?.keep ?? planned ?? 0;
  }

  /** The war that runs, or the next one. */
  window({ state, win }: KeepOverview): { readonly from: number; readonly to: number } {
    if (state === 'idle') return keepWarWindow(this.now());
    // What is being counted may have ended before its last bell.
    return state === 'settle' ? keepWarWindow(Math.max(this.now(), win.to)) : win;
  }

  // News of the war

  tick(): void {
    // The window may have come back by itself.
    if (this.pvp.isOpen) keepMinesMove();
    if (this.asking) return;
    const wait = this.info && this.info.state !== 'idle' ? KEEP_POLL_ACTIVE : KEEP_POLL_IDLE;
    if (pageClock() - this.at >= wait) void this.#ask();
  }

  async #ask(): Promise<void> {
    this.asking = true;
    const answer = await call('fetchKeepInfo');
    this.asking = false;
    this.at = this.#again ? 0 : pageClock();
    this.#again = false;
    if (answer.err === undefined) {
      if (this.info && !this.live) warCue(this.info, answer);
      if (this.info?.state === 'idle' && answer.state !== 'idle') this.how = false;
      this.info = answer;
    }
    this.render();
    if (this.#wantsLive) this.#begin();
  }

  /** He came to fight; when there is no war, his own keep wants guards. */
  #begin(): void {
    this.#wantsLive = false;
    const { info, shownKeep: keep } = this;
    if (!info || this.live) return;
    if (isWarOn(info)) {
      if (this.doors.live3d()) this.doors.onLive(keep, info);
    } else if (this.realm && this.isOurs(keep)) {
      // Those who have just taken it guard it already.
      if (mayGuard(info, keep)) this.act('kgd', `${keep}`);
      else this.pvp.host.toast(t('keep.ui.guardFull'), 'ok');
    }
    this.render();
  }

  refresh(): void {
    this.#again = this.asking;
    this.at = 0;
    this.tick();
    this.live?.op();
  }

  render(): void {
    this.pvp.render();
  }

  // The tab

  html(): string {
    if (!this.info) return muted(t('ally.loading'));
    // Who comes to a war needs the keep before his eyes; the guide opens on his first visit in peace.
    this.how ??= this.info.state === 'idle' && keepHowOnce();
    return tabHtml(this, this.info);
  }

  open(live: boolean): void {
    if (live) {
      this.#wantsLive = true;
      this.at = 0;
    }
    this.tick();
  }

  close(): void {
    this.draft = null;
    this.#wantsLive = false;
  }

  drawn(): void {
    this.live?.render();
    keepMinesMove();
  }

  act(action: string, value: string): boolean {
    if (!action.startsWith('k')) return false;
    KEEP_ACTIONS[action]?.(this, value);
    return true;
  }

  asksTwice(action: string): boolean {
    if (action === 'kdigoff') return diggersOut(this.realm) > 0;
    return action === 'ksend' && this.info !== null && isHopeless(this, this.info);
  }

  /** Does something on the server. What it refuses is told, and nothing comes back then. */
  async order<O extends keyof KeepOps>(
    op: O,
    args: OpArgs<KeepOps[O]>,
    done = '',
  ): Promise<Answered<OpAnswer<KeepOps[O]>> | null> {
    const refusal = (code: string) => (op === 'decree' && code === 'words' ? t('ally.err.words') : keepErrorText(code));
    const answer = await this.pvp.settle(callOp('keepOp', op, args), done, refusal);
    // Also after a refusal: others have changed something since he looked, such as a price.
    this.refresh();
    return answer;
  }

  // Beside the live view

  attach(live: LiveView | null): void {
    this.live = live;
  }

  /** A keep, or one of its zones. */
  panelHtml(keep: KeepId, zone: number | null): string {
    const { info } = this;
    const record = info?.keeps[keep];
    if (!info || !record) return muted(t('ally.loading'));
    return zone === null ? keepCard(this, info, record) : zonePanel(this, info, record, zone);
  }

  /** A button beside the live view does what it does in the window, and waits as it does there. */
  press(action: string, value: string): boolean {
    if (!action.startsWith('k')) return false;
    this.pvp.act(action, value);
    return true;
  }

  sheetHtml(): string {
    return this.info ? draftHtml(this, this.info) : '';
  }

  isOurs(keep: KeepId): boolean {
    const record = this.info?.keeps[keep];
    return Boolean(this.info && record && isOurs(this.info, record));
  }

  mayAttack(keep: KeepId): boolean {
    const { info, realm } = this;
    const record = info?.keeps[keep];
    if (!info || !record || !realm || attackBlock(info, record)) return false;
    return isWarOn(info) && !this.isOurs(keep) && !areAllOut(info);
  }

  mayGuard(keep: KeepId): boolean {
    return this.info === null || mayGuard(this.info, keep);
  }

  drafting(): boolean {
    return this.draft !== null;
  }

  cancel(): void {
    if (!this.draft) return;
    this.draft = null;
    this.render();
  }

  target(): SheetTarget | null {
    return this.draft;
  }

  /** The ways to mark on the ground; the first reason to mark a gate counts. */
  routesOf(keep: KeepId, zone: number | null): { readonly g: number; readonly c: RouteKind }[] {
    const { info, draft } = this;
    const record = info?.keeps[keep];
    if (!info || !record) return [];
    const routes = new Map<number, RouteKind>();
    const mark = (gate: number | undefined, kind: RouteKind): void => {
      if (gate !== undefined && !routes.has(gate)) routes.set(gate, kind);
    };
    const ours = isOurs(info, record);
    if (draft?.keep === keep && (draft.mode === 'go' || draft.mode === 'plan')) mark(draft.gate, 'on');
    if (!ours && zone !== null) mark(gateOf(keep, zone), 'on');
    for (const squad of info.squads) if (squad.keep === keep) mark(gateOf(keep, squad.zone), 'my');
    if (!ours) mark(info.atk[keep]?.gate, 'plan');
    else {
      for (const [z, { q, w }] of (record.zones ?? []).entries()) if (q || w) mark(gateOf(keep, z), 'foe');
    }
    return [...routes].map(([g, c]) => ({ g, c }));
  }
}
