import { projectALevel, projectBLevel } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { hallLevel } from '../../core/state/city';
import { PROJECTS, type Project, type ProjectId, projectCost } from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import {
  branchEffect,
  CALL_TO_ARMS,
  EDICTS,
  type Edict,
  edictHidden,
  edictReady,
  PROJECT_HALL,
} from '../../game/town/lord';
import { altarFirst, toCastle } from '../advice/goalplan';
import { type Foe, projectGain, readingHelps, tenths } from '../advice/remedies';
import { LEAST_SHOWN, shownGain } from '../advice/steps';
import { cxCard, cxDesc, levelLabel } from '../kit/kit';
import { incomeNote } from '../kit/labels';
import type { Ui } from '../ui';

/** What the lord decides for the whole city: works that last, and edicts that pass. */

type Branch = 'a' | 'b';

interface BranchView {
  branch: Branch;
  icon: string;
  name: string;
  /** The next stage's effect, and how much the branch does already. */
  effect: string;
}

/** What the next stage brings nearer while a boss bars the castle: nobody should have to pay to find out. */
function bossNote(city: City, foe: Foe, id: ProjectId, branch: Branch): string {
  const boss = cityZones(city)[foe.boss.zone]?.bossName;
  const gain = projectGain(city, foe, id, branch);
  return gain < LEAST_SHOWN ? '' : ` <b>${t('ui.manage.projectBoss', { boss, n: shownGain(gain) })}</b>`;
}

/** The reading hall helps nobody fight: it says what it brings while heroes learn for a land. */
function readingNote(city: City): string {
  const { zone, gain = 0 } = readingHelps(city) ?? {};
  return gain < LEAST_SHOWN ? '' : ` <b>${t('ui.manage.projectNight', { zone, n: tenths(gain) })}</b>`;
}

function branchView(city: City, project: Project, branch: Branch, foe: Foe | undefined): BranchView {
  const level = (branch === 'a' ? projectALevel : projectBLevel)(city, project.id);
  const v = /\d+/.exec(branchEffect(project, branch, level))?.[0] ?? '';
  const now = level > 0 ? ` ${t('ui.manage.projectNow', { v })}` : '';
  const { icon, text } = project[branch];
  const reads = project.id === 'library' && branch === 'a' ? readingNote(city) : '';
  const help = reads || (foe ? bossNote(city, foe, project.id, branch) : '');
  return { branch, icon, name: t(text), effect: branchEffect(project, branch, level + 1) + now + help };
}

/** The boss who keeps the castle from its next level, as long as nobody dares to fight him, or can enter his land. */
function barring(city: City): Foe | undefined {
  const { foe, meets, behind } = toCastle(city)?.wait ?? {};
  return foe?.weak ? foe : (meets ?? behind?.meets);
}

function projectView(city: City, project: Project, foe: Foe | undefined) {
  const stages = city.projects[project.id] ?? 0;
  const cost = projectCost(project, stages);
  return {
    project,
    level: stages > 0 ? levelLabel(stages) : '',
    price: `💰${fmtNum(cost)}`,
    poor: city.treasury < cost,
    branches: [branchView(city, project, 'a', foe), branchView(city, project, 'b', foe)],
  };
}

const locked = (city: City): string =>
  hallLevel(city) < PROJECT_HALL ? `<p class="muted">${t('ui.manage.projectsLocked', { n: PROJECT_HALL })}</p>` : '';
function branchHint({ home }: Ui): string {
  const here = home.realm ? ` ${t('ui.manage.projectHere')}` : '';
  return `<p class="muted">${t('ui.manage.projectBranches')}${here}</p>`;
}

export function projectsHtml(ui: Ui): string {
  const { s } = ui;
  const foe = barring(s);
  const rows = PROJECTS.map((one) => {
    const { project, level, price, poor, branches } = projectView(s, one, foe);
    const lines = branches.map(({ icon, name, effect }) => `<small>${icon} <b>${name}</b>: ${effect}</small>`).join('');
    const buttons = branches.map(
      ({ branch, icon, name }) =>
        `<button class="btn sm gold" data-act="project" data-v="${project.id}:${branch}" title="${name}"${poor ? ' disabled' : ''}>${icon} ${price}</button>`,
    );
    return `<div class="edict"><i>${project.icon}</i><div><b>${project.name}</b> <span class="goldc">${level}</span>${lines}</div><span class="two">${buttons.join('')}</span></div>`;
  });
  return locked(s) || branchHint(ui) + rows.join('');
}

export function projectsK(ui: Ui): string {
  const { s } = ui;
  const foe = barring(s);
  const cards = PROJECTS.flatMap((one) => {
    const { project, level, price, poor, branches } = projectView(s, one, foe);
    const sub = `${project.icon} ${project.name}${level && ` · ${level}`}`;
    return branches.map(({ branch, icon, name, effect }) =>
      cxCard('project', `${project.id}:${branch}`, icon, name, effect, {
        sub,
        tag: price,
        dis: poor,
        title: project.name,
      }),
    );
  });
  return locked(s) || `${branchHint(ui)}<div class="cxcg">${cards.join('')}</div>`;
}

// Edicts

interface EdictView {
  edict: Edict;
  running: boolean;
  dis: boolean;
  /** Time left, price, or time until it may be issued again. */
  tag: string;
  bar?: number;
  /** What it does, and by what its price goes. */
  about: string;
}

function edictView(city: City, edict: Edict): EdictView {
  const { id, dur, cd, desc: about, paid } = edict;
  const record = city.edicts[id];
  const left = (record?.until ?? 0) - city.time;
  const wait = (record?.readyAt ?? 0) - city.time;
  if (left > 0) {
    const again = edictReady(city, id);
    return {
      edict,
      about,
      running: true,
      dis: !again || city.treasury < edict.cost(city),
      tag: again ? `${fmtClock(left)} · 💰${fmtNum(edict.cost(city))}` : fmtClock(left),
      ...(dur > 0 ? { bar: (left / dur) * 100 } : {}),
    };
  }
  if (!edictReady(city, id)) {
    return { edict, about, running: false, dis: true, tag: `⏳ ${fmtClock(wait)}`, bar: (1 - wait / cd) * 100 };
  }
  const cost = edict.cost(city);
  const tag = cost > 0 ? `💰${fmtNum(cost)}` : t('ui.manage.free');
  const notes = [about, id === CALL_TO_ARMS.id && altarFirst(city), paid && incomeNote(cost, ...paid)];
  return { edict, about: notes.filter(Boolean).join(' '), running: false, dis: city.treasury < cost, tag };
}

const offered = (city: City): EdictView[] =>
  EDICTS.filter(({ id }) => !edictHidden(city, id)).map((edict) => edictView(city, edict));

const waitNote = () => t('ui.manage.edictsWait', { long: EDICTS.find(({ id }) => id === 'long')?.name ?? '' });

export function edictsHtml({ s }: Ui): string {
  const rows = offered(s).map(
    ({ edict: { id, icon, name }, about, running, dis, tag }) =>
      `<div class="edict"><i>${icon}</i><b>${name}</b><small>${about}</small><button class="btn sm ${running ? 'on' : 'gold'}" data-act="edict" data-v="${id}"${dis ? ' disabled' : ''}>${tag}</button></div>`,
  );
  return `<h3>${t('ui.manage.edicts')}</h3>${rows.join('')}<p class="muted">${waitNote()}</p>`;
}

export function edictsK({ s }: Ui): string {
  const cards = offered(s).map(({ edict: { id, icon, name, desc }, about, running, dis, tag, bar }) =>
    cxCard('edict', id, icon, name, about, {
      on: running,
      dis,
      tag: running ? `⏳ ${tag}` : tag,
      title: desc,
      ...(bar === undefined ? {} : { bar }),
    }),
  );
  return `<div class="cxcg">${cards.join('')}</div>${cxDesc(waitNote())}`;
}
