import { heroPicture } from '../../art/pictures/lord';
import { askPictures } from '../../art/pictures/pictures';
import { esc } from '../../core/esc';
import { rootOf } from '../../core/formulas/formulas';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { MINUTE_S } from '../../core/spans';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { DUNGEON_TANK_MUL } from '../../core/tables/tuning';
import { agoText, fmtClock } from '../../core/timefmt';
import type { City, Mission, MissionResult } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { lordName, lordPower } from '../../game/defence/lords';
import { heroOf } from '../../game/heroes/roster';
import { PRIZE_STEPS } from '../../game/missions/missioncmd';
import { DUNGEON_MEDALS } from '../../game/missions/missionend';
import {
  MISSION_TREASURY_CUT,
  type MissionKind,
  missionHeld,
  missionKind,
  missionMaxTeam,
  missionPrizeStep,
  missionSlots,
  missionTeamShare,
  missionTime,
  missionTitle,
  missionTreasuryShare,
  teamChance,
} from '../../game/missions/missions';
import { GATHER_TIME } from '../../game/missions/missionstep';
import { redoWaits } from '../../game/step/awaygold';
import { serverTime } from '../../game/step/clock';
import { fmtDuration } from '../../game/town/build';
import { BOARD_HALL, missionsOpen } from '../../game/town/opened';
import { bestMission } from '../advice/chores';
import { autoChance, chanceTone, dgComp, dgParty, SAFE_CHANCE, teamSizeText } from '../dialogs/crew';
import {
  barHtml,
  cxDesc,
  cxHead,
  cxIconButton,
  cxStat,
  firstName,
  type IconButtonOptions,
  plainText,
  splitEmoji,
  type Tone,
  textButton,
} from '../kit/kit';
import { calledText } from '../kit/missed';
import { protoOn } from '../proto';
import type { Ui } from '../ui';
import { closedPage } from './advice';

/** The Mission Board: what it offers, who goes, and how the last ones ended. */

/** Why nobody signs up just now. */
function callHtml(city: City): string {
  const call = calledText(city);
  return call && `<p class="warn">${call}</p>`;
}

const seconds = (s: number): string => fmtClock(Math.max(0, s));

const classIcon = ({ cls }: Hero): string => CLASS_BY_ID[cls]?.icon ?? '';
const facePicture = (hero: Hero): string => heroPicture(classIcon(hero), hero.cls, hero.name, hero.skin);

/** One chip for each hero: his class or his face, first name, level. */
const misChips = (heroes: readonly Hero[], sign: (hero: Hero) => string): string =>
  heroes
    .map(
      (hero) =>
        `<button class="chip" data-act="heroSheet" data-v="${hero.id}">${sign(hero)} ${esc(firstName(hero))} <b>${hero.level}</b></button>`,
    )
    .join('');

interface MissionView {
  mission: Mission;
  kind: MissionKind;
  title: string;
  team: Hero[];
  chance: number;
  /** What the city and the team get, and what the lord has added. */
  pay: readonly string[];
  backIn: number;
  /** Moments while the mission is on the board, in words. */
  waits: string[];
  /** Of all on the board, this one is worth sending a team to. */
  best: boolean;
  /** The lord has heard that even his strongest team would probably fail. */
  warned: boolean;
}

function viewOf(city: City, mission: Mission, best: boolean, warned: boolean): MissionView {
  const kind = missionKind(mission);
  const team = mission.heroes.map((id) => heroOf(city, id)).filter((hero) => hero !== undefined);
  const toCity = missionTreasuryShare(mission);
  // What the lord has added stands beside it.
  const toTeam = missionTeamShare(mission) - mission.prize;
  const pay = [t('mission.ui.toCity', { n: fmtNum(toCity) }), t('mission.ui.toCrew', { n: fmtNum(toTeam) })];
  if (mission.kind === 'dungeon') pay.push(t('mission.ui.dgNisan', { n: DUNGEON_MEDALS }));
  if (mission.prize > 0) pay.push(t('mission.ui.prizeIn', { n: mission.prize }));
  const waits: string[] = [];
  if (missionHeld(city, mission)) {
    const held = t('mission.ui.held', { time: seconds((mission.hold ?? 0) - city.time) });
    waits.push(`<b class="goldc">${held}</b>`);
  }
  waits.push(t('mission.ui.expires', { time: seconds(mission.expire - city.time) }));
  if (mission.ready !== undefined) {
    waits.push(t('mission.ui.gather', { time: seconds(mission.ready + GATHER_TIME - city.time) }));
  }
  return {
    mission,
    kind,
    title: esc(missionTitle(mission)),
    team,
    chance: teamChance(city, mission, team),
    pay,
    backIn: Math.max(0, (mission.end ?? city.time) - city.time),
    waits,
    best,
    warned,
  };
}

/** Chances that differ by no more than this are the same to a lord: then he takes the better pay. */
const ALIKE = 0.1;

/** The one to send a team to, by the chance that its button shows. */
function worthiest(city: City): Mission | undefined {
  const root = rootOf(city);
  // A team that brings the night's gold once more goes at any hour, if it can be back in time.
  const redo = redoWaits(root);
  if (!(redo && bestMission(city, redo.until - root.time - MINUTE_S)) && !bestMission(city)) return undefined;
  const open = city.missions.list
    .filter(({ out, kind }) => !out && kind !== 'dungeon')
    .map((mission) => ({ mission, chance: autoChance({ s: city }, mission.id) }));
  const safest = Math.max(...open.map(({ chance }) => chance));
  return open
    .filter(({ chance }) => chance >= safest - ALIKE)
    .map(({ mission }) => mission)
    .sort((a, b) => missionTreasuryShare(b) - missionTreasuryShare(a))[0];
}

/** All that hang on the board or are under way. */
function viewsOf({ s, windows }: Ui): MissionView[] {
  const best = worthiest(s);
  return s.missions.list.map((one) => viewOf(s, one, one === best, one.id === windows.crew.warned));
}

function facts(city: City, { mission, kind }: MissionView): string[] {
  const rows = [
    teamSizeText(kind.min, missionMaxTeam(city, mission)),
    t('mission.ui.dur', { time: fmtClock(missionTime(mission)) }),
  ];
  if (mission.foe !== undefined) {
    const pow = Math.round(lordPower(city, mission.foe) * 100);
    rows.push(t('mission.ui.foe', { lord: lordName(city, mission.foe), pow }));
  }
  return rows;
}

function dungeonLine(city: City, { mission, team }: MissionView): string {
  if (mission.kind !== 'dungeon') return '';
  const title = plainText(t('mission.ui.dgCompTitle', { tank: DUNGEON_TANK_MUL }));
  return `<div title="${title}">${mission.out ? `${dgParty(city, team)} ${dgComp(team)}` : t('mission.ui.dgHow')}</div>`;
}

const wayBar = ({ mission, backIn }: MissionView): string => barHtml((1 - backIn / missionTime(mission)) * 100, 'xp');

interface MissionButton {
  act: string;
  /** The classic layout names the button in full. */
  text: string;
  icon: string;
  caption: string;
  title: string;
  tag?: string;
  dis?: boolean;
  /** The one to press, if any. */
  gold?: boolean;
  /** It waits for its second press. */
  sure?: boolean;
}

function buttonsOf(city: City, { mission, kind, team, chance, best, warned }: MissionView): MissionButton[] {
  const step = missionPrizeStep(mission);
  const auto = autoChance({ s: city }, mission.id);
  // Those who have signed up may do it best.
  const ready = team.length >= kind.min && chance > auto;
  const pick = t(mission.kind === 'dungeon' ? 'mission.ui.dgPick' : 'mission.ui.pick');
  return [
    {
      act: 'misPick',
      text: pick,
      icon: splitEmoji(pick)[0] || '👥',
      caption: t('proto.mi.pick'),
      title: t('mission.ui.pickTitle'),
    },
    {
      act: 'misAutoSend',
      text: t(warned ? 'ui.sel.sure' : 'mission.ui.autoSend'),
      icon: '🪄',
      caption: t(warned ? 'ui.sel.sure' : 'proto.mi.auto'),
      title: t('mission.ui.autoSendTitle', { p: percent(SAFE_CHANCE) }),
      tag: auto > 0 ? fmtPct(Math.round(auto * 100)) : '',
      gold: best && !ready,
      sure: warned,
    },
    {
      act: 'misRush',
      text: t('mission.ui.rush'),
      icon: '▶️',
      caption: t('proto.mi.rush'),
      title: t('mission.ui.rushTitle'),
      dis: team.length < kind.min,
      gold: best && ready,
    },
    {
      act: 'misPrize',
      text: t('mission.ui.prize', { n: step }),
      icon: '🎁',
      caption: t('proto.mi.prize'),
      tag: `💰${fmtNum(step)}`,
      title: t(mission.kind === 'dungeon' ? 'mission.ui.prizeParty' : 'mission.ui.prizeTitle'),
      dis: mission.prize >= PRIZE_STEPS * step - 1 || city.treasury < step,
    },
  ];
}

/** Nobody sets out where nobody has signed up. */
const openButtons = (city: City, view: MissionView): MissionButton[] =>
  buttonsOf(city, view).filter(({ act, dis }) => act !== 'misRush' || !dis);

// Classic layout

function classicCard(city: City, view: MissionView): string {
  const { mission, kind, title, team, chance, pay, backIn, waits } = view;
  const { id, out, level } = mission;
  const state = out ? ` <b class="goldc">${t('mission.ui.onWay')}</b>` : '';
  const head = `<b>${kind.icon} ${title}</b> <small title="${kind.desc}">${kind.name} · ${t('mission.ui.lv', { n: level })}</small>${state}`;
  const about = `<p>${facts(city, view).join(' · ')}</p><p>${pay.join(' · ')}</p>${dungeonLine(city, view)}`;
  const odds = `<span class="${chanceTone(chance)}">${t('mission.ui.chance', { n: Math.round(chance * 100) })}</span>`;
  const crew =
    team.length > 0 ? `${misChips(team, classIcon)} ${odds}` : `<span class="muted">${t('mission.ui.noOne')}</span>`;
  if (out) {
    return `<div class="mcard out">${head}${about}<div class="acts">${t('mission.ui.crew')} ${crew}</div>${wayBar(view)}<small>${t('mission.ui.back', { time: fmtClock(backIn) })}</small></div>`;
  }
  const buttons = openButtons(city, view).map(({ act, text, title: hint, dis, gold, sure }) =>
    textButton('act', act, id, text, { cls: gold ? 'sm gold' : 'sm', title: hint, dis: Boolean(dis), sure }),
  );
  return `<div class="mcard">${head}${about}<div class="acts">${t('mission.ui.volunteers')} ${crew}</div><small>${waits.join(' · ')}</small><div class="acts">${buttons.join('')}</div></div>`;
}

/** Milliseconds since a team came home. */
const since = (city: City, { t: when, at }: MissionResult): number =>
  at === undefined ? 1000 * (city.time - when) : (serverTime(city) ?? at) - at;

function classicReport(city: City, report: MissionResult): string {
  const { ok, kind, names, good, ni, rz, dead } = report;
  const parts = reportPay(report);
  if (good) parts.push(GOOD_BY_ID[good]?.icon ?? '');
  if (ni) parts.push(t('mission.ui.repNisan', { n: ni }));
  if (rz) parts.push(t('mission.ui.repRaised', { name: esc(rz) }));
  if (dead.length > 0) {
    parts.push(`<span class="bad">${t('mission.ui.repDead', { names: esc(dead.join(', ')) })}</span>`);
  }
  const ago = t('mission.ui.ago', { time: fmtDuration(since(city, report) / 1000) });
  const head = `${ok ? '✅' : '❌'} ${missionKind({ kind }).icon} <b>${esc(missionTitle(report))}</b> <small>${ago}</small>`;
  return `<div class="mrep ${ok ? 'ok' : 'fail'}">${head}<br><small>${esc(names.join(', '))} · ${parts.join(' · ')}</small></div>`;
}

const reportPay = ({ ok, gold, share }: MissionResult): string[] => [
  t(ok ? 'mission.ui.repOk' : 'mission.ui.repFail', { city: fmtNum(gold), crew: fmtNum(share) }),
];

const howTo = (): string[] => [
  t('mission.ui.how1'),
  t('mission.ui.how2', { cut: Math.round(MISSION_TREASURY_CUT * 100) }),
  t('mission.ui.how3'),
];

/** When the next mission goes up; empty while the board is full. */
function nextTime(city: City): string {
  const { list, timer } = city.missions;
  return list.length < missionSlots(city) ? seconds(timer) : '';
}

function missionsHtml(ui: Ui): string {
  const { s } = ui;
  const { last, done, failed, gold, deaths } = s.missions;
  const next = nextTime(s);
  const total = done + failed;
  const stat = (label: string, value: string, cls: Tone = ''): string =>
    `<div><b class="${cls}">${value}</b><em>${t(label)}</em></div>`;
  const stats =
    total > 0
      ? `<div class="sumgrid mstats">${stat('mission.ui.statDone', `${done} / ${total}`)}${stat('mission.ui.statGold', `💰${fmtNum(gold)}`, 'goldc')}${stat('mission.ui.statDeaths', String(deaths), deaths > 0 ? 'bad' : '')}</div>`
      : '';
  const recent = stats || last.length > 0 ? `<h3>${t('mission.ui.recent')}</h3>` : '';
  const cards = viewsOf(ui)
    .map((view) => classicCard(s, view))
    .join('');
  return `<div class="howbox">${howTo().join('<br>')}</div><h3>${t('mission.ui.board')}</h3>${callHtml(s)}${cards || `<p class="muted">${t('mission.ui.empty')}</p>`}${next && `<p class="muted">${t('mission.ui.next', { time: next })}</p>`}${recent}${stats}${last.map((report) => classicReport(s, report)).join('')}`;
}

// Card layout

function missionCard(city: City, view: MissionView): string {
  const { mission, kind, title, team, chance, pay, backIn, waits } = view;
  const { id, out, level } = mission;
  const odds = team.length > 0 ? `<b class="${chanceTone(chance)}">${fmtPct(Math.round(chance * 100))}</b>` : '';
  const about = `<small title="${kind.desc}">${kind.name} · ${t('mission.ui.lv', { n: level })} · ${facts(city, view).join(' · ')}</small>`;
  const money = pay.map((gain, i) => `<span class="${i === 0 ? 'goldc' : ''}">${gain}</span>`);
  const crew = team.length > 0 ? misChips(team, facePicture) + odds : `<small>✋ ${t('mission.ui.noOne')}</small>`;
  const head = `<i>${kind.icon}</i><div><b>${title}</b>${about}</div>`;
  const dungeon = dungeonLine(city, view);
  if (out) {
    const way = `<span class="cxmw">${t('mission.ui.back', { time: fmtClock(backIn) })}</span>`;
    return `<div class="cxm out">${head}${way}<div class="cxmc">${money.join('')}</div><div class="cxmc">${crew}</div>${dungeon}${wayBar(view)}</div>`;
  }
  const buttons = openButtons(city, view).map(({ act, icon, caption, title: hint, tag = '', dis, gold, sure }) => {
    const o: IconButtonOptions = { cls: gold ? 'sm up' : 'sm', dis: dis === true, tag, sure };
    return cxIconButton(act, id, icon, caption, hint, o);
  });
  const hint = mission.out ? dungeon : cxDesc(dungeon);
  return `<div class="cxm">${head}<div class="cxmc">${money.join('')}</div><div class="cxmc">${crew}</div><small>⏳ ${waits.join(' · ')}</small>${hint}<div class="hka">${buttons.join('')}</div></div>`;
}

function reportRow(city: City, report: MissionResult): string {
  const { ok, kind, names, gold, good, ni, rz, dead } = report;
  const marks = [
    ok ? `<span class="goldc">🏛️ ${fmtNum(gold)}</span>` : `<span class="bad">${t('proto.mi.hurt')}</span>`,
    good && (GOOD_BY_ID[good]?.icon ?? ''),
    // The row's hint names them.
    ni && `🎖 +${ni}`,
    rz && '✨',
    dead.length > 0 && `<span class="bad">⚰️ ${dead.length}</span>`,
  ].filter(Boolean);
  const all = [names.join(', '), ...reportPay(report)];
  if (ni) all.push(t('mission.ui.repNisan', { n: ni }));
  if (rz) all.push(t('mission.ui.repRaised', { name: rz }));
  if (dead.length > 0) all.push(t('mission.ui.repDead', { names: dead.join(', ') }));
  const title = esc(plainText(all.join(' · ')));
  return `<div class="cxln" title="${title}"><i>${ok ? '✅' : '❌'}</i><b>${missionKind({ kind }).icon} ${esc(missionTitle(report))}</b><small>${agoText(since(city, report))} · ${esc(names.join(', '))}</small><span>${marks.join(' ')}</span></div>`;
}

function missionsK(ui: Ui): string {
  const { s } = ui;
  const { list, last, done, failed, gold, deaths } = s.missions;
  const next = nextTime(s);
  const board = cxStat('📋', t('proto.mi.board'), `${list.length}/${missionSlots(s)}`, {
    sub: next && `⏳ ${next}`,
    title: next ? t('mission.ui.next', { time: next }) : t('mission.ui.board'),
  });
  const total = done + failed;
  const stats =
    total > 0
      ? cxStat('✅', t('proto.mi.done'), `${done}/${total}`) +
        cxStat('💰', t('proto.mi.gold'), fmtNum(gold), { cls: 'goldc' }) +
        cxStat('⚰️', t('proto.mi.dead'), deaths, { cls: deaths > 0 ? 'bad' : '' })
      : '';
  const cards = viewsOf(ui)
    .map((view) => missionCard(s, view))
    .join('');
  const reports = last.map((report) => reportRow(s, report)).join('');
  const recent = reports && `${cxHead(t('mission.ui.recent'))}<div class="cxrps cxlns">${reports}</div>`;
  return `<div class="cxg">${board}${stats}</div>${cxDesc(howTo().join('<br>'))}${callHtml(s)}${cards ? `<div class="cxmg">${cards}</div>` : `<p class="muted">${t('mission.ui.empty')}</p>`}${recent}`;
}

export function renderMissions(ui: Ui): void {
  ui.windows.manage.manageStatic = false;
  const view = protoOn('missions') ? missionsK : missionsHtml;
  const locked = (): string => closedPage(ui, t('mission.ui.locked', { n: BOARD_HALL }), howTo());
  ui.set(ui.leftBody, missionsOpen(ui.s) ? view(ui) : locked());
  askPictures(ui.leftBody);
}
