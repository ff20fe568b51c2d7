import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { KEEP_ZONE_ICONS } from '../../core/tables/keep';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import type { Fighter, TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { arenaBattle } from '../../game/battles/arenabattle';
import { isColossus, maxOf } from '../../game/battles/battlefns';
import { SIEGE_ENGINES, WAR_MOVES } from '../../game/battles/moves';
import { addColossi, applyTimelineEvent, hurtsOwnSide } from '../../game/battles/replay';
import type { Actions } from '../action';
import type { Replay } from '../battles/fightrecord';
import { firstName, levelLabel } from '../kit/kit';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { openModal } from './frame';

/** A recorded fight, told blow by blow: both sides with their health, and a log that runs along. */

const SPEEDS = [1, 3, 10] as const;
const FIRST_SPEED = 3;
/** At this speed blows make no sound. */
const SILENT = 10;
const FLASH_MS = 90;
const TONES = ['own', 'foe'] as const;

// The dialog

const boxId = (side: number, i: number): string => `f${side}_${i}`;

/** Gate and stone of a Sky Keep are fought down like fighters. */
function structureIcon(mon = ''): string | undefined {
  if (mon.startsWith('kp:gate')) return KEEP_ZONE_ICONS.gate;
  return mon.startsWith('kp:stone') ? KEEP_ZONE_ICONS.hall : undefined;
}

const NUMBERED = /^(.+) \d+$/;

/** Of guards and towers he reads how many there are, though the list is longer than the screen. */
function listName(fighter: Fighter, all: readonly Fighter[]): string {
  const kind = fighter.heroId === undefined && NUMBERED.exec(fighter.name)?.[1];
  if (!kind) return firstName(fighter);
  const alike = all.filter(({ heroId, name }) => heroId === undefined && NUMBERED.exec(name)?.[1] === kind);
  return alike.length > 1 ? `${kind} ${alike.indexOf(fighter) + 1}/${alike.length}` : kind;
}

function fighterHtml(all: readonly Fighter[], fighter: Fighter, side: number, i: number, own: boolean): string {
  const { cls, level, hp, mk, mon, name } = fighter;
  const colossus = isColossus(fighter);
  const hero = `${CLASS_BY_ID[cls]?.icon ?? ''}${mk ? '🦾' : ''} ${esc(listName(fighter, all))} <small>${levelLabel(level)}</small>`;
  const beast = `${MAP_BOSSES.find((boss) => boss.mon === mon)?.icon ?? structureIcon(mon) ?? '👹'} ${esc(name)}`;
  const label = colossus
    ? `🤖 ${t('uzay.kolos.name')} <small>${levelLabel(level)}</small>`
    : mon !== undefined
      ? beast
      : hero;
  const width = colossus ? 100 : clamp((100 * hp) / Math.max(1, maxOf(fighter)), 0, 100);
  const bar = `<div class="bar${mon !== undefined && !colossus ? ' red' : ''}"><i style="width:${width}%"></i></div>`;
  return `<div class="ft${colossus ? ' kwait' : ''}${own ? ' own' : ''}" id="${boxId(side, i)}"><span>${label}</span>${bar}</div>`;
}

/** There was no fight: only what became of it. */
const quietHtml = ({ title, result = '' }: BattleRecord): string =>
  `<h2>${esc(title)}</h2><div class="fres">${result}</div><div class="acts"><button class="btn gold" data-act="closeModal">${t('ui.common.close')}</button></div>`;

function fightHtml(record: BattleRecord, sides: Replay['sides']): string {
  const column = (side: 0 | 1): string =>
    `<div class="fside">${sides[side].map((fighter, i) => fighterHtml(sides[side], fighter, side, i, side === 0 && record.own?.includes(i) === true)).join('')}</div>`;
  const speeds = SPEEDS.map(
    (speed) =>
      `<button class="btn sm${speed === FIRST_SPEED ? ' on' : ''}" data-act="replaySpeed" data-v="${speed}">${speed}×</button>`,
  );
  const title = esc(record.watchTitle ?? t('war.fight.watchTitle'));
  const watch = record.show
    ? `<button class="btn gold" data-act="watchFight" title="${title}">${record.watch ?? t('war.fight.watch')}</button>`
    : '';
  return `<h2>${esc(record.title)}</h2><div class="fres"></div><div class="fview">${column(0)}<b>VS</b>${column(1)}</div><div class="log flog"></div><div class="acts">${speeds.join('')}<button class="btn${record.show ? '' : ' gold'}" data-act="closeModal">${t('ui.common.close')}</button>${watch}</div>`;
}

// Blow by blow

const box = (ui: Ui, side: number, i: number): HTMLElement | null => ui.modalBox.querySelector(`#${boxId(side, i)}`);

/** In the colour of his side: both may have heroes of one name. */
function nameOf({ sides }: Replay, side: 0 | 1, i: number): string {
  const fighter = sides[side][i];
  if (!fighter) return '?';
  const name = fighter.mon === undefined ? firstName(fighter) : fighter.name;
  return `<span class="${TONES[side]}">${isColossus(fighter) ? t('uzay.kolos.name') : esc(name)}</span>`;
}

/** Brings a fighter's bar to his health; true when he has just fallen. */
function showHealth(ui: Ui, { sides, hp }: Replay, side: 0 | 1, i: number, hurt: boolean): boolean {
  const fighter = sides[side][i];
  const element = box(ui, side, i);
  if (!fighter || !element) return false;
  const left = hp[side][i] ?? 0;
  const bar = element.querySelector<HTMLElement>('.bar i');
  if (bar) bar.style.width = `${clamp((100 * left) / Math.max(1, maxOf(fighter)), 0, 100)}%`;
  if (hurt) {
    element.classList.add('hit');
    setTimeout(() => element.classList.remove('hit'), FLASH_MS);
  }
  const fell = left <= 0 && !element.classList.contains('dead');
  if (fell && hurt) element.classList.add('dead');
  return fell && hurt;
}

function tell(log: Element, side: 0 | 1, line: string): void {
  const row = document.createElement('div');
  row.className = TONES[side];
  row.innerHTML = line;
  log.append(row);
  log.scrollTop = log.scrollHeight;
}

function kolosStep(ui: Ui, replay: Replay, { side, b, p = [], ko }: TimelineEntry, log: Element): void {
  const merges = ko === 1;
  const colossus = box(ui, side, b);
  colossus?.classList.toggle('kwait', false);
  colossus?.classList.toggle('dead', !merges);
  for (const i of p) {
    box(ui, side, i)?.classList.toggle('inkolos', merges);
    if (!merges) showHealth(ui, replay, side, i, false);
  }
  showHealth(ui, replay, side, b, false);
  const names = p.map((i) => nameOf(replay, side, i)).join(', ');
  tell(log, side, t(merges ? 'uzay.kolos.merge' : 'uzay.kolos.break', { names }));
  if (replay.speed < SILENT) playCue(merges ? 'kill' : 'hit');
}

function moveStep(ui: Ui, replay: Replay, entry: TimelineEntry, log: Element): void {
  const { side, mv = '', en, p = [], h = [] } = entry;
  const hurts = hurtsOwnSide(entry);
  const struck = (hurts ? 1 - side : side) as 0 | 1;
  const fallen = p.filter((i) => showHealth(ui, replay, struck, i, hurts)).length;
  const sum = Math.round(h.reduce((all, amount) => all + amount, 0));
  const engine = en === undefined ? undefined : SIEGE_ENGINES[en];
  const name = engine ? `${engine.icon} ${t(`kk.eng.${en}`)}` : `${WAR_MOVES[mv]?.icon ?? ''} ${t(`war.mv.${mv}`)}`;
  const amount = sum > 0 ? `: <b${hurts ? '' : ' class="good"'}>${hurts ? '' : '✨ +'}${fmtNum(sum)}</b>` : '';
  tell(log, side, `${name}${amount} ${'💀'.repeat(Math.min(5, fallen))}`);
  if (replay.speed >= SILENT) return;
  const help = engine
    ? engine.fx === 'breach'
      ? 'explode'
      : 'shield'
    : WAR_MOVES[mv]?.fx === 'heal'
      ? 'heal'
      : 'shield';
  playCue(hurts ? 'hit' : help);
}

function blowStep(ui: Ui, replay: Replay, { side, a, b, dmg, crit, heal }: TimelineEntry, log: Element): void {
  const struck = (heal ? side : 1 - side) as 0 | 1;
  const fell = showHealth(ui, replay, struck, b, !heal);
  const amount = heal ? `<b class="good">✨ +${fmtNum(Math.round(dmg))}</b>` : `<b>${fmtNum(Math.round(dmg))}</b>`;
  const marks = `${crit ? ` <b class="goldc">${t('ui.replay.crit')}</b>` : ''}${fell ? ' 💀' : ''}`;
  tell(log, side, `${nameOf(replay, side, a)} → ${nameOf(replay, struck, b)}: ${amount}${marks}`);
  if (!heal && replay.speed < SILENT) playCue(crit ? 'kill' : 'hit');
}

export class FightWindow implements UiWindow {
  replay: Replay | null = null;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.actions = {
      replay: () => this.#openArena(),
      replaySpeed: (value) => {
        if (!this.replay) return;
        this.replay.speed = Number(value);
        for (const button of ui.modalBox.querySelectorAll<HTMLElement>('[data-act=replaySpeed]')) {
          button.classList.toggle('on', button.dataset.v === value);
        }
      },
      watchFight: () => {
        if (this.replay) ui.onWatchFight?.(this.replay.record);
      },
    };
  }

  open(record: BattleRecord): void {
    const { ui } = this;
    const sides = addColossi([[...record.ours], [...record.theirs]], record.timeline);
    const health = (side: readonly Fighter[]): number[] => side.map((one) => (isColossus(one) ? 0 : one.hp));
    if (!record.timeline.length) {
      openModal(ui, quietHtml(record));
      this.replay = null;
      return;
    }
    openModal(ui, fightHtml(record, sides));
    ui.modalBox.classList.add('fightbox');
    this.replay = {
      record,
      sides,
      hp: [health(sides[0]), health(sides[1])],
      t: 0,
      next: 0,
      speed: FIRST_SPEED,
      done: false,
    };
  }

  #openArena(): void {
    const { ui } = this;
    const { pending, last } = ui.s.arena;
    if (pending && ui.watching === null) ui.order('arenaSeen');
    if (last) this.open(arenaBattle(last));
  }

  update(dt: number): void {
    const { ui, replay } = this;
    if (!replay || replay.done) return;
    const log = ui.modalOpen ? ui.modalBox.querySelector('.flog') : null;
    if (!log) {
      this.replay = null;
      return;
    }
    replay.t += dt * replay.speed;
    const { timeline, won, result = '', epic } = replay.record;
    for (let entry = timeline[replay.next]; entry && entry.t <= replay.t; entry = timeline[++replay.next]) {
      applyTimelineEvent(replay.hp, entry);
      if (entry.ko) kolosStep(ui, replay, entry, log);
      else if (entry.mv !== undefined || entry.en !== undefined) moveStep(ui, replay, entry, log);
      else blowStep(ui, replay, entry, log);
    }
    if (replay.next < timeline.length) return;
    replay.done = true;
    const end = ui.modalBox.querySelector('.fres');
    if (end) end.innerHTML = result;
    end?.scrollIntoView({ block: 'nearest' });
    if (epic?.news) ui.heard(epic.news.k);
    playCue(won ? 'win' : 'lose');
  }
}
