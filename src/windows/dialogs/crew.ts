import { heroPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { CLASS_BY_ID, type HeroRole } from '../../core/tables/classes';
import { DUNGEON_TANK_MUL } from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City, Mission, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { isTankClass, partyName } from '../../game/heroes/partyinfo';
import { heroAvailable, heroOf } from '../../game/heroes/roster';
import { teamSizeError } from '../../game/missions/missioncmd';
import { DUNGEON_MEDALS } from '../../game/missions/missionend';
import {
  freeFor,
  missionKind,
  missionMaxTeam,
  missionTeamShare,
  missionTime,
  missionTitle,
  missionTreasuryShare,
  teamChance,
  teamPower,
} from '../../game/missions/missions';
import { type Actions, commands, flip, ordering } from '../action';
import { freeCrew } from '../advice/chores';
import { heroStatusText } from '../kit/herostatus';
import { cxCard, cxChip, firstName, plainText, type Tone } from '../kit/kit';
import { pickDialogHtml } from '../kit/pickdialog';
import { protoOn } from '../proto';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { closeModal } from './frame';

/** Who goes on a mission: single heroes, or one whole party into a dungeon. */

/** The weakest crew with this chance is good enough. */
export const SAFE_CHANCE = 0.85;

export const chanceTone = (chance: number): Tone => (chance >= 0.75 ? 'good' : chance >= 0.45 ? '' : 'bad');
const percent = (chance: number): string => fmtPct(Math.round(chance * 100));
const findMission = ({ s }: Pick<Ui, 's'>, id: number): Mission | undefined =>
  s.missions.list.find((mission) => mission.id === id && !mission.out);

// Parties

const ROLES: readonly (readonly [label: string, role: HeroRole | 'tank'])[] = [
  ['mission.ui.dgHeal', 'heal'],
  ['mission.ui.dgTank', 'tank'],
  ['mission.ui.dgBard', 'buff'],
  ['mission.ui.dgShaman', 'ward'],
];

/** Which roles a party fills, and which it lacks. */
export const dgComp = (heroes: readonly Hero[]): string =>
  ROLES.map(([label, role]) => {
    const has = heroes.some((hero) => (role === 'tank' ? isTankClass(hero) : CLASS_BY_ID[hero.cls]?.role === role));
    return has ? `<small class="good">${t(label)}</small>` : `<small class="dglack">${t(label)}</small>`;
  }).join(' ');

/** The name of the party to which all of them belong. */
export function dgParty(city: Pick<City, 'parties'>, heroes: readonly Hero[]) {
  const id = heroes[0]?.party;
  const party = heroes.every((hero) => hero.party === id) ? city.parties?.find((one) => one.id === id) : undefined;
  return party ? t('mission.ui.dgParty', { name: esc(partyName(party)) }) : '';
}

const mayGo = (hero: Hero, mission: Mission): boolean => heroAvailable(hero) || hero.mis === mission.id;

/** The members who can go. */
const dgCrew = (city: City, mission: Mission, party: Party): Hero[] =>
  party.ids
    .map((id) => heroOf(city, id))
    .filter((hero) => hero !== undefined)
    .filter((hero) => mayGo(hero, mission));

function readyParties(city: City, mission: Mission): { party: Party; crew: Hero[] }[] {
  const { min } = missionKind(mission);
  return (city.parties ?? [])
    .map((party) => ({ party, crew: dgCrew(city, mission, party) }))
    .filter(({ crew }) => crew.length >= min);
}

// The automatic crew

function bestParty(city: City, mission: Mission): Hero[] {
  let best: Hero[] = [];
  let most = -1;
  for (const { crew } of readyParties(city, mission)) {
    const chance = teamChance(city, mission, crew);
    if (chance > most) [best, most] = [crew, chance];
  }
  return best;
}

/** The weakest crew that is likely to succeed, or the strongest there is; nobody while they are too few. As hero ids. */
function bestTeam(ui: Pick<Ui, 's'>, id: number): number[] {
  const { s } = ui;
  const mission = findMission(ui, id);
  if (!mission) return [];
  const ids = (heroes: readonly Hero[]): number[] => heroes.map((hero) => hero.id);
  if (mission.kind === 'dungeon') return ids(bestParty(s, mission));
  const free = freeCrew(s, mission)
    .map((hero) => ({ hero, power: teamPower(s, mission, [hero]) }))
    .sort((a, b) => a.power - b.power)
    .map(({ hero }) => hero);
  const { min } = missionKind(mission);
  if (free.length < min) return [];
  const most = missionMaxTeam(s, mission);
  for (let size = min; size <= most; size++) {
    for (let from = 0; from + size <= free.length; from++) {
      const crew = free.slice(from, from + size);
      if (teamChance(s, mission, crew) >= SAFE_CHANCE) return ids(crew);
    }
  }
  return ids(free.slice(-most));
}

/** Why nobody can be chosen for him: where some are free, how many it takes. */
function whyNoTeam({ s }: Ui, mission: Mission) {
  const { min } = missionKind(mission);
  if (mission.kind === 'dungeon') return t('mission.ui.dgNone', { min });
  if (freeFor(s, mission).length === 0) return t('mission.ui.autoNone');
  return teamSizeError(s, mission);
}

/** How likely the automatic crew is to succeed; 0 without one. */
export function autoChance(ui: Pick<Ui, 's'>, id: number): number {
  const mission = findMission(ui, id);
  const team = bestTeam(ui, id)
    .map((hero) => heroOf(ui.s, hero))
    .filter((hero) => hero !== undefined);
  return mission && team.length > 0 ? teamChance(ui.s, mission, team) : 0;
}

// The dialog

interface Choice {
  ui: Ui;
  mission: Mission;
  chosen: Hero[];
  chance: number;
  most: number;
  sendable: boolean;
}

function choiceOf(ui: Ui, mission: Mission, sel: readonly number[]): Choice {
  const { s } = ui;
  const chosen = sel.map((id) => heroOf(s, id)).filter((hero) => hero !== undefined);
  const most = missionMaxTeam(s, mission);
  const sendable = chosen.length >= missionKind(mission).min && chosen.length <= most;
  return { ui, mission, chosen, chance: teamChance(s, mission, chosen), most, sendable };
}

const heading = ({ mission }: Choice): string => `${missionKind(mission).icon} ${esc(missionTitle(mission))}`;

function chips({ mission, most }: Choice): string {
  const { min } = missionKind(mission);
  return cxChip('👥', min === most ? min : `${min}–${most}`) + cxChip('⏱️', fmtClock(missionTime(mission)));
}

function rewardText({ mission }: Choice): string {
  const reward = t('mission.ui.reward', {
    city: fmtNum(missionTreasuryShare(mission)),
    crew: fmtNum(missionTeamShare(mission)),
  });
  return mission.kind === 'dungeon' ? `${reward} · ${t('mission.ui.dgNisan', { n: DUNGEON_MEDALS })}` : reward;
}

/** How many heroes a mission takes. */
export const teamSizeText = (min: number, max: number) =>
  min === max ? t('mission.ui.size', { n: min }) : t('mission.ui.team', { min, max });

function factLine({ mission, most }: Choice): string {
  return `${teamSizeText(missionKind(mission).min, most)} · ${t('mission.ui.lv', { n: mission.level })} · ⏱️\u00a0${fmtClock(missionTime(mission))}`;
}

function summary({ chosen, chance, most, sendable }: Choice): string {
  const count = cxChip('☑️', `${chosen.length} / ${most}`, '', sendable ? '' : 'muted');
  return chosen.length > 0 ? count + cxChip('🎲', percent(chance), '', chanceTone(chance)) : count;
}

function buttons({ mission, chosen, sendable }: Choice): string {
  const auto =
    mission.kind === 'dungeon' ? '' : `<button class="btn" data-act="misAuto">${t('mission.ui.auto')}</button>`;
  return `<button class="btn" data-act="closeModal">${t('ui.sel.cancel')}</button>${auto}<button class="btn gold" data-act="misSend"${sendable ? '' : ' disabled'}>${t('mission.ui.send', { n: chosen.length })}</button>`;
}

const warning = ({ chosen, chance }: Choice): string =>
  chosen.length > 0 && chance < 0.45 ? ` <span class="bad">${t('mission.ui.deathWarn')}</span>` : '';

function classicDialog(choice: Choice, picked: string, table: string): string {
  const { desc } = missionKind(choice.mission);
  const { chosen, chance } = choice;
  const odds = `<b class="${chanceTone(chance)}">${t('mission.ui.chance', { n: Math.round(chance * 100) })}</b>`;
  return `<h2>${heading(choice)}</h2><p class="muted">${desc}</p><p>${factLine(choice)}<br>${rewardText(choice)}</p><p>${picked} ${chosen.length > 0 ? odds : ''}${warning(choice)}</p><div class="picklist">${table}</div><div class="acts">${buttons(choice)}</div>`;
}

function heroDialog(choice: Choice, candidates: readonly Hero[], card: boolean): string {
  const { ui, mission, chosen } = choice;
  const rows = candidates.map((hero) => {
    const solo = percent(teamChance(ui.s, mission, [hero]));
    const volunteer = hero.mis === mission.id ? ' <span class="goldc">✋</span>' : '';
    const name = esc(firstName(hero)) + volunteer;
    const status = heroStatusText(ui.s, hero, ui.serverNow());
    const on = chosen.includes(hero);
    const icon = CLASS_BY_ID[hero.cls]?.icon ?? '';
    if (card) {
      return cxCard('misToggle', hero.id, heroPicture(icon, hero.cls, hero.name, hero.skin), name, status, {
        on,
        sub: `${t('ui.common.lvShort')} ${hero.level}`,
        tag: solo,
        title: `${t('mission.ui.soloTitle')}: ${solo}`,
      });
    }
    return `<tr class="h${on ? ' sel' : ''}" role="button" tabindex="0" data-act="misToggle" data-v="${hero.id}"><td>${on ? '☑' : '☐'}</td><td>${icon}</td><td><b>${name}</b><br><small>${status}</small></td><td>${hero.level}</td><td>${solo}</td></tr>`;
  });
  if (card) {
    const solo = `<small>${t('mission.ui.solo')}: ${t('mission.ui.soloTitle')}</small>`;
    return pickDialogHtml({
      title: heading(choice),
      chips: chips(choice),
      desc: `${missionKind(mission).desc}<br>${rewardText(choice)}<br>${solo}`,
      cards: rows.join(''),
      empty: t('mission.ui.autoNone'),
      sum: summary(choice),
      acts: buttons(choice),
    });
  }
  const head = `<tr><th></th><th></th><th>${t('ui.heroes.colHero')}</th><th>${t('ui.common.lvShort')}</th><th title="${t('mission.ui.soloTitle')}">${t('mission.ui.solo')}</th></tr>`;
  const picked = t('mission.ui.selected', { n: chosen.length });
  return classicDialog(
    choice,
    picked,
    `<table class="hlist"><thead>${head}</thead><tbody>${rows.join('')}</tbody></table>`,
  );
}

function dungeonDialog(choice: Choice, card: boolean): string {
  const { ui, mission, chosen } = choice;
  const { min, desc } = missionKind(mission);
  const rows = readyParties(ui.s, mission).map(({ party, crew }) => {
    const on = chosen.length === crew.length && crew.every((hero) => chosen.includes(hero));
    const chance = teamChance(ui.s, mission, crew);
    const odds = `<span class="${chanceTone(chance)}">${percent(chance)}</span>`;
    const name = esc(partyName(party));
    const member = (hero: Hero, called: string): string =>
      `${CLASS_BY_ID[hero.cls]?.icon ?? ''}${called} <b>${hero.level}</b>`;
    if (card) {
      const text = `${crew.map((hero) => member(hero, '')).join(' ')}<br>${dgComp(crew)}`;
      const title = crew.map((hero) => `${hero.name} ${hero.level}`).join(', ');
      return cxCard('misParty', party.id, '🚩', name, text, { on, tag: odds, title });
    }
    const members = crew.map((hero) => member(hero, ` ${esc(firstName(hero))}`)).join(' · ');
    return `<tr class="h${on ? ' sel' : ''}" role="button" tabindex="0" data-act="misParty" data-v="${party.id}"><td>${on ? '◉' : '○'}</td><td><b>${name}</b><br><small>${members}</small><br>${dgComp(crew)}</td><td>${odds}</td></tr>`;
  });
  const none = t('mission.ui.dgNone', { min });
  const hint = t('mission.ui.dgPickHint', { min });
  const roles = t('mission.ui.dgCompTitle', { tank: DUNGEON_TANK_MUL });
  const party = dgParty(ui.s, chosen);
  if (card) {
    return pickDialogHtml({
      title: heading(choice),
      chips: chips(choice),
      desc: `${desc}<br>${rewardText(choice)}<br>${hint}<br><small>${roles}</small>`,
      cards: rows.join(''),
      empty: none,
      sum: party + summary(choice),
      acts: buttons(choice),
    });
  }
  const table = rows.length > 0 ? `<table class="hlist"><tbody>${rows.join('')}</tbody></table>` : none;
  return classicDialog(choice, party || `<span class="muted" title="${plainText(roles)}">${hint}</span>`, table);
}

function crewHtml(ui: Ui, mission: Mission, misSel: { sel: number[] }): string {
  const { s } = ui;
  const free = s.heroes
    .filter((hero) => mayGo(hero, mission))
    .map((hero) => ({ hero, power: teamPower(s, mission, [hero]) }))
    .sort((a, b) => b.power - a.power)
    .map(({ hero }) => hero);
  misSel.sel = misSel.sel.filter((id) => free.some((hero) => hero.id === id));
  const choice = choiceOf(ui, mission, misSel.sel);
  const card = protoOn('pick');
  return mission.kind === 'dungeon' ? dungeonDialog(choice, card) : heroDialog(choice, free, card);
}

/** Below this chance the player is asked once more before an automatic crew leaves. */
const RISKY = 0.45;

/** The choice of a team for a mission. */
export class CrewWindow implements UiWindow {
  misSel: { id: number; sel: number[] } | null = null;
  /** The mission whose poor odds the player has been told of: the next press sends them all the same. */
  warned = -1;
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'pick',
      html: () => {
        const mission = this.#mission();
        return mission && this.misSel ? crewHtml(ui, mission, this.misSel) : '';
      },
      box: () => (protoOn('pick') ? 'cxpkbox' : ''),
    });
    this.actions = {
      misPick: (value) => this.open(Number(value)),
      misToggle: (value) => {
        if (this.misSel) flip(this.misSel.sel, Number(value));
        this.#draw();
      },
      misParty: (value) => this.#pickParty(Number(value)),
      misSend: ordering(() => {
        if (this.misSel && this.#send(this.misSel.id, this.misSel.sel)) closeModal(ui);
      }),
      misAuto: () => {
        if (this.misSel) this.misSel.sel = this.#best(this.misSel.id);
        this.#draw();
      },
      misAutoSend: ordering((value) => this.#sendBest(Number(value))),
      ...commands(ui, 'misPrize', 'misRush'),
    };
  }

  /** Opens with those who have already signed up. */
  open(id: number): void {
    const mission = findMission(this.ui, id);
    this.misSel = mission ? { id, sel: [...mission.heroes] } : null;
    this.warned = -1;
    if (mission) this.win.open();
    else closeModal(this.ui);
  }

  /** Whoever has left the board is asked anew. An open choice follows the city only where it must: a list that moves is hard to press. */
  update(): void {
    const { leftOpen, tab, s } = this.ui;
    if (!leftOpen || tab !== 'missions') this.warned = -1;
    if (!this.misSel || !this.win.isOpen) return;
    const mission = this.#mission();
    const goes = (id: number): boolean => s.heroes.some((hero) => hero.id === id && mission && mayGo(hero, mission));
    if (!mission || !this.misSel.sel.every(goes)) this.#draw();
  }

  #mission(): Mission | undefined {
    return this.misSel ? findMission(this.ui, this.misSel.id) : undefined;
  }

  /** A mission that has gone closes the dialog. */
  #draw(): void {
    if (this.#mission()) this.win.re();
    else {
      this.misSel = null;
      closeModal(this.ui);
    }
  }

  #pickParty(id: number): void {
    const { s } = this.ui;
    const party = s.parties?.find((one) => one.id === id);
    const mission = this.#mission();
    if (!party || !mission || !this.misSel) return;
    this.misSel.sel = dgCrew(s, mission, party).map((hero) => hero.id);
    this.#draw();
  }

  /** Sends the automatic crew at once, unless it would probably fail: then the first press only says so. */
  #sendBest(mission: number): void {
    const { ui } = this;
    const chance = autoChance(ui, mission);
    if (chance > 0 && chance < RISKY && this.warned !== mission) {
      this.warned = mission;
      ui.toast(t('mission.ui.autoRisky'), 'err');
      return;
    }
    this.warned = -1;
    const team = this.#best(mission);
    if (team.length > 0 || !findMission(ui, mission)) this.#send(mission, team);
  }

  /** The automatic crew, or a word on why there is none. */
  #best(id: number): number[] {
    const { ui } = this;
    const team = bestTeam(ui, id);
    const mission = findMission(ui, id);
    if (mission && team.length === 0) ui.toast(whyNoTeam(ui, mission), 'err');
    return team;
  }

  #send(mission: number, team: readonly number[]): boolean {
    const { ui } = this;
    const sent = ui.order('misSend', { mission, heroes: team });
    if (sent) ui.toast(t('mission.ui.sent'), 'ok');
    return sent;
  }
}
