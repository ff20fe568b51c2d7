import { askPictures } from '../../art/pictures/pictures';
import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { clamp, percent } from '../../core/math';
import { firstName } from '../../core/tables/names';
import { fmtClock } from '../../core/timefmt';
import type { FieldBattleResult, FieldFighter, TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { maxOf, splitColossi } from '../../game/battles/battlefns';
import { addColossi, applyTimelineEvent } from '../../game/battles/replay';
import { fieldPower } from '../../game/battles/resolve';
import { halfDown } from '../../game/battles/tally';
import { armyLabel } from '../keep/keeplabels';
import { boardHtml, tileId } from './board';
import { resultHtml } from './result';
import { armyName, type FightRecord, fightOut, fightShow } from './show';

/** Plays a battle between lords on a board of tiles, live or as a recording. It is fought anew from what went into it. */

/** What the viewer asks of the game around it. */
interface FightHost {
  /** Shows markup as the dialog; gives its box. */
  open(html: string): HTMLElement;
  /** The dialog is still open. */
  shown(): boolean;
  /** Milliseconds of the server's clock. */
  now(): number;
  /** The player's id. */
  me(): number;
  /** Leaves the dialog for the 3D show. */
  watch3d(record: BattleRecord): void;
  /** Leads to all such battles; not on a visit, which that would end. */
  back?(): void;
  /** What it has brought him, as markup; empty until that is known. */
  brought(): string;
}

type Side = 0 | 1;

const USUAL_SPEED = 3;
/** The server settles a battle a moment after its last blow. */
const SETTLES_MS = 500;
/** At this speed nobody is heard falling. */
const SILENT = 10;
const FLASH_MS = 120;
const FIGHT_LOG_MAX = 200;
const LINES_AT_ONCE = 80;

export class FightViewer {
  /** The fighters by side; every merged Colossus has its place after them. */
  readonly f: readonly [FieldFighter[], FieldFighter[]];
  /** How many there are without the Colossi. */
  readonly n: readonly [number, number];
  readonly out: FieldBattleResult;
  readonly live: boolean;
  /** First names that several of them bear. */
  private readonly shared: ReadonlySet<string>;
  /** Places of the player's own fighters. */
  readonly my: ReadonlySet<number>;
  t = 0;
  speed = USUAL_SPEED;
  done = false;
  private readonly hp: readonly [number[], number[]];
  private readonly alive: [number, number];
  private readonly half: ReturnType<typeof halfDown>;
  private readonly halfSaid = [false, false];
  private readonly brokeSaid = [false, false];
  private readonly dirty = new Set<string>();
  private idx = 0;
  /** The first side's part of all strength that is left. */
  private share = 0.5;
  private last = 0;
  private el: HTMLElement | null = null;

  constructor(
    readonly r: FightRecord,
    readonly side: Side,
    readonly host: FightHost,
  ) {
    const { a, b } = r.input;
    this.out = fightOut(r);
    this.f = addColossi([[...a.f], [...b.f]], this.out.timeline);
    this.half = halfDown([a.f, b.f], this.out.timeline);
    this.n = [a.f.length, b.f.length];
    const names = [...a.f, ...b.f].map(({ name }) => firstName(name));
    this.shared = new Set(names.filter((name, i) => names.indexOf(name) !== i));
    this.alive = [...this.n];
    this.hp = [this.f[0].map(({ hp }) => hp), this.f[1].map(({ hp }) => hp)];
    const own = r.own[String(host.me())];
    this.my = new Set(own?.s === side ? own.i : []);
    this.live = r.state === 'live' && host.now() < r.at + this.out.end * r.ms;
    if (this.live) this.speed = 1000 / Math.max(1, r.ms);
  }

  /** Opens the dialog and lets the battle begin. */
  start(): void {
    const box = this.host.open(boardHtml(this));
    box.classList.add('fwbox');
    this.el = box.querySelector<HTMLElement>('#fwatch');
    if (!this.el) return;
    box.querySelector('.acts')?.addEventListener('click', ({ target }) => {
      const button = (target as Element).closest<HTMLElement>('[data-fw]');
      if (button) this.press(button, button.dataset['fw'] ?? '');
    });
    this.f.forEach((list, side) => {
      for (const i of list.keys()) this.dirty.add(tileId(side === 1 ? 1 : 0, i));
    });
    if (this.live) this.seek(this.liveTime(), true);
    this.paint();
    this.last = performance.now();
    requestAnimationFrame((now) => this.frame(now));
  }

  private press(button: HTMLElement, value: string): void {
    if (value === 'end') this.seek(this.out.end + 1);
    else if (value === '3d') this.host.watch3d(this.show());
    else if (value === 'back') this.host.back?.();
    else {
      this.speed = Number(value) || USUAL_SPEED;
      for (const one of button.parentElement?.querySelectorAll('[data-fw]') ?? []) {
        one.classList.toggle('on', one === button);
      }
    }
  }

  private liveTime(): number {
    return (this.host.now() - this.r.at) / Math.max(1, this.r.ms);
  }

  private frame(now: number): void {
    if (!this.el?.isConnected || !this.host.shown()) return;
    const dt = clamp((now - this.last) / 1000, 0, 1);
    this.last = now;
    this.seek(this.live ? this.liveTime() : this.t + dt * this.speed);
    if (!this.done) requestAnimationFrame((next) => this.frame(next));
  }

  /** The battle as the 3D show takes it up from here. */
  show(): BattleRecord {
    const { done, live, speed, t: t0 } = this;
    const how = { t0: done ? 0 : t0, speed: live ? speed : USUAL_SPEED, live: live && !done };
    const shown = fightShow(this.r, this.out, this.side, how);
    return { ...shown, ours: shown.ours.map((one, i) => (this.my.has(i) ? { ...one, mine: true } : one)) };
  }

  // Words

  name(side: Side): string {
    const { input, hill } = this.r;
    return esc(armyName(side === 0 ? input.a : input.b, hill));
  }

  /** The lord who sent a fighter. */
  ownerOf(side: Side, i: number): string {
    return esc(Object.values(this.r.own).find((one) => one.s === side && one.i.includes(i))?.n ?? '');
  }

  private tone(side: Side): string {
    return side === this.side ? 'own' : 'foe';
  }

  private shortName({ name }: FieldFighter): string {
    if (name.startsWith('#')) return armyLabel(name);
    const first = firstName(name);
    return this.shared.has(first) ? name : first;
  }

  private named(side: Side, i: number): string {
    const fighter = this.f[side][i];
    return fighter ? `<span class="${this.tone(side)}">${esc(this.shortName(fighter))}</span>` : '?';
  }

  /** A moment of the battle in the time that it really took: the same live and afterwards. */
  private clock(time: number): string {
    return fmtClock((time * this.r.ms) / 1000);
  }

  private narrate(key: string, side: Side, time: number): string {
    return `${this.clock(time)} ${t(key, { side: t(side === this.side ? 'pvp.us' : 'pvp.them') })}`;
  }

  private log(lines: readonly string[]): void {
    const log = this.el?.querySelector('#fwlog');
    if (!log || !lines.length) return;
    for (const line of lines.slice(-LINES_AT_ONCE)) {
      const row = document.createElement('div');
      row.innerHTML = line;
      log.append(row);
    }
    while (log.childElementCount > FIGHT_LOG_MAX) log.firstElementChild?.remove();
    log.scrollTop = log.scrollHeight;
  }

  // The battle

  private tile(side: Side, i: number): Element | null {
    return this.el?.querySelector(`#${tileId(side, i)}`) ?? null;
  }

  /** Plays on to a moment, never back; `quiet` without sounds and flashes. */
  seek(time: number, quiet = false): void {
    if (this.done) return;
    this.t = Math.max(this.t, time);
    const { timeline, broke, end } = this.out;
    const lines: string[] = [];
    const tellBroken = (until: number): void => {
      for (const side of [0, 1] as const) {
        const at = broke[side] ?? 0;
        if (this.brokeSaid[side] || at <= 0 || at > until) continue;
        this.brokeSaid[side] = true;
        lines.push(this.narrate('pvp.sys.broke', side, at));
      }
    };
    for (let entry = timeline[this.idx]; entry && entry.t <= this.t; entry = timeline[++this.idx]) {
      this.play(entry, lines, quiet);
      tellBroken(entry.t);
    }
    tellBroken(this.t);
    this.log(lines);
    if (this.idx >= timeline.length && this.t >= end) this.finish(quiet);
    this.paint();
  }

  private play(entry: TimelineEntry, lines: string[], quiet: boolean): void {
    const { s, was, now } = applyTimelineEvent(this.hp, entry);
    const { side, a, b, t: at } = entry;
    this.dirty.add(tileId(s, b));
    if (entry.ko) this.kolos(entry, lines);
    if (entry.ko || entry.heal) return;
    const tile = this.tile(s, b);
    if (!quiet && tile) {
      tile.classList.add('hit');
      setTimeout(() => tile.classList.remove('hit'), FLASH_MS);
    }
    if (was <= 0 || now > 0) return;
    this.alive[s]--;
    tile?.classList.add('dead');
    lines.push(`${this.clock(at)} ${this.named(side, a)} → ${this.named(s, b)} 💀`);
    if (!this.halfSaid[s] && at === this.half[s]) {
      this.halfSaid[s] = true;
      lines.push(this.narrate('pvp.sys.half', s, at));
    }
    if (!quiet && this.speed < SILENT) playCue(s === this.side ? 'hit' : 'kill');
  }

  /** Pilots merge into one, or stand on their own feet again. */
  private kolos({ side, b, p = [], ko, t: at }: TimelineEntry, lines: string[]): void {
    const merges = ko === 1;
    for (const i of p) {
      this.tile(side, i)?.classList.toggle('inkolos', merges);
      this.dirty.add(tileId(side, i));
    }
    const giant = this.tile(side, b);
    if (merges) giant?.classList.remove('kwait');
    else giant?.classList.add('dead');
    // The blow that broke it has counted it out already.
    this.alive[side] += merges ? 1 - p.length : p.length;
    const names = p.map((i) => this.named(side, i)).join(', ');
    lines.push(`${this.clock(at)} ${t(merges ? 'uzay.kolos.merge' : 'uzay.kolos.break', { names })}`);
  }

  private finish(quiet: boolean): void {
    this.done = true;
    const { r, out, side, f, hp, el } = this;
    const ownerOf = (of: Side, i: number): string => this.ownerOf(of, i) || this.name(of);
    const [result, live] = [el?.querySelector('#fwres'), el?.querySelector('#fwlive')];
    if (result) {
      result.innerHTML = resultHtml(r, out, side, f, hp, ownerOf, this.my, this.host.now());
      askPictures(result);
    }
    if (live) live.textContent = '';
    if (!quiet) playCue(out.won === (side === 0) ? 'win' : 'lose');
    if (this.my.size > 0) this.tellGain();
  }

  private tellGain(): void {
    const { el, host, live } = this;
    if (!el?.isConnected || !host.shown()) return;
    const gain = host.brought();
    // Why it has ended so comes last.
    if (gain) el.querySelector('#fwres > small')?.insertAdjacentHTML('beforebegin', gain);
    else if (live) setTimeout(() => this.tellGain(), SETTLES_MS);
  }

  /** How strong those are who still stand, reckoned as before the battle: those in a Colossus have their part of its health. */
  private left(side: Side): number {
    const [fighters, count] = [this.f[side], this.n[side]];
    const hp = [...this.hp[side]];
    splitColossi(fighters, count, hp);
    return fieldPower(fighters.slice(0, count).map((one, i) => ({ ...one, hp: hp[i] ?? 0 })));
  }

  private paint(): void {
    const { el, f, hp, dirty, n, alive, r } = this;
    if (!el) return;
    if (dirty.size > 0) {
      const [a, b] = [this.left(0), this.left(1)];
      this.share = a / Math.max(1, a + b);
    }
    const write = (id: string, text: string): void => {
      const element = el.querySelector(id);
      if (element) element.textContent = text;
    };
    for (const side of [0, 1] as const) {
      const standing = t('pvp.w.alive', { n: alive[side], max: n[side] });
      const left = t('pvp.w.left', { n: percent(side ? 1 - this.share : this.share) });
      // Before a keep's gate the strongest fall back when their time is up.
      write(`#fwn${side}`, r.kind === 'keep' ? standing : `${standing} · ${left}`);
      f[side].forEach((fighter, i) => {
        const id = tileId(side, i);
        const bar = dirty.has(id) ? el.querySelector<HTMLElement>(`#${id} i`) : null;
        if (bar) bar.style.width = `${Math.round((100 * (hp[side][i] ?? 0)) / Math.max(1, maxOf(fighter)))}%`;
      });
    }
    dirty.clear();
    const { end } = this.out;
    write('#fwclock', `${this.clock(Math.min(this.t, end))} / ${this.clock(end)}`);
    const progress = el.querySelector<HTMLElement>('#fwprog');
    if (progress) progress.style.width = `${Math.min(100, (100 * this.t) / Math.max(1, end))}%`;
  }
}
