import { bossFigure } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { capital, fmtNum, inWords, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { MINUTE_S } from '../../core/spans';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import {
  ALLY_PERK_LEVELS,
  ALLY_QUEST_ICONS,
  ALLY_QUEST_KINDS,
  allyAtkPerk,
  allyQuestReward,
} from '../../core/tables/goods';
import { MATERIALS } from '../../core/tables/materials';
import {
  ALLY_BOSS_LEVELS,
  ALLY_BOSS_MEMBERS,
  ALLY_DAY_POINTS,
  ALLY_DONATIONS,
  ALLY_GOLD_A_MINUTE,
  ALLY_MATS,
  ALLY_MAX_LEVEL,
  ALLY_QUEST_POINTS,
  allyLevelBonus,
  HELPS_A_DAY,
} from '../../game/online/alliance';
import { ASSIST_MAX, ASSIST_SHARE, assistCut } from '../../game/online/assist';
import { declareCost } from '../../game/online/pvp';
import type { AllianceBoss, AllianceQuests, AllianceRecord, HelpRequest } from '../../net/records/alliance';
import { barHtml, cxLines, muted, shareText } from '../kit/kit';
import { abyssHtml } from './abyss';
import { bonusText } from './profile';
import { type AllianceView, btn, columns, head, leftText, line, note, percent, stats, tileBtn } from './view';
import { raidsHtml } from './war';
import { damageRows, fundHtml, hearthHtml, incomeGifts, limitText } from './weekly';

/** What the members do together each day: help with builds, reach goals, fight a boss, and give. */

// Help

function requestRow(v: AllianceView, request: HelpRequest, given: number): string {
  const { id, mine, helped, n, w, bld, lv, end, name } = request;
  const icon = BUILDINGS[bld]?.icon ?? '🏗️';
  const what = `${icon} ${buildingName(bld, w === 1)} → ${lv}`;
  const facts = `⏳ ${t('assist.left', { time: leftText(end - v.now) })} · 🤝 ${t('assist.cnt', { n, max: ASSIST_MAX })}`;
  const label = v.cards ? '🤝' : t('assist.help');
  const help = btn(v, 'assist', id, label, {
    cls: 'green',
    title: t('assist.help'),
    dis: given >= HELPS_A_DAY && t('ally.err.limit'),
  });
  const right = mine
    ? ''
    : helped
      ? `<span class="good" title="${esc(t('assist.helped'))}">✔${v.cards ? '' : ` ${t('assist.helped')}`}</span>`
      : n >= ASSIST_MAX
        ? t('assist.full')
        : help;
  return line(icon, `${esc(name)} <small>${what}</small>`, facts, right, mine ? 'on' : '');
}

export function helpHtml(v: AllianceView, { assist }: AllianceRecord): string {
  const { given, list } = assist;
  const spent = given >= HELPS_A_DAY;
  const others = list.filter(({ mine }) => !mine);
  const own = list.filter(({ mine }) => mine);
  const count = t('assist.given', { n: given, max: HELPS_A_DAY });
  const hint = t('assist.hint', {
    pct: Math.round(ASSIST_SHARE * 100),
    min: assistCut(MINUTE_S),
    max: ASSIST_MAX,
    day: HELPS_A_DAY,
    xp: 1,
  });
  const dis = (spent && t('ally.err.limit')) || (v.helps === 0 && t('ally.err.gone'));
  const all = v.cards
    ? tileBtn(v, 'assistAll', '', '🤝', t('proto.al.helpAll'), { cls: 'up', dis, tag: v.helps || '' })
    : btn(v, 'assistAll', '', t('assist.all', { n: v.helps }), { cls: 'green', dis });
  const top = v.cards
    ? stats(
        v,
        ['🤝', t('proto.al.given'), `${given}/${HELPS_A_DAY}`, { alert: spent }],
        ['📋', t('assist.others'), others.length],
        ['🏗️', t('assist.mine'), own.length],
      )
    : head(`🤝 ${t('assist.title')}`, `<small class="${spent ? 'bad' : ''}">${count}</small>`);
  const mine = own.length ? head(t('assist.mine')) + cxLines(own.map((one) => requestRow(v, one, given))) : '';
  // A raid won't wait.
  const raids = v.war ? raidsHtml(v, v.war) : '';
  const rows = others.length ? cxLines(others.map((one) => requestRow(v, one, given))) : muted(t('assist.none'));
  const asked = others.length || !raids ? head(t('assist.others')) + rows : '';
  return `${top}${raids}${note(v, hint)}<div class="acts">${all}</div>${asked}${mine}`;
}

// Daily quests

const GOALS = inWords(ALLY_QUEST_KINDS.length);

function goalsHtml(v: AllianceView, { have, goal, done, mine }: AllianceQuests): string {
  const goals = ALLY_QUEST_KINDS.map((kind, i) => {
    const [reached = 0, wanted = 0] = [have[i], goal[i]];
    const icon = ALLY_QUEST_ICONS[kind];
    const state = done[i] ? t('aq.done') : `${fmtNum(reached)}/${fmtNum(wanted)}`;
    const share = t('aq.mine', { n: fmtNum(mine[i] ?? 0) });
    const bar = percent(reached, wanted);
    return { icon, name: t(`aq.name.${kind}`), state, share, bar, done: done[i] === true };
  });
  if (v.cards) {
    return stats(
      v,
      ...goals.map(
        ({ icon, name, state, share, bar, done }) => [icon, name, state, { sub: share, bar, done }] as const,
      ),
    );
  }
  return goals.map(({ icon, name, state, share, bar }) => line(icon, name, share, state) + barHtml(bar)).join('');
}

function chestHtml({ me }: AllianceView, { quest, level }: AllianceRecord): string {
  const { gold, h1, chest, mvpGold, mvpRelic } = allyQuestReward(level);
  const items = (list: readonly (readonly [string, number])[]): string =>
    list
      .filter(([, n]) => n > 0)
      .map(([key, n]) => `<span class="cxdc">${t(`aq.item.${key}`, { n })}</span>`)
      .join('');
  const best = items([
    ['gold', mvpGold],
    ['relic', mvpRelic],
  ]);
  const inside = items([
    ['gold', gold],
    ['h1', h1],
    ['chest', chest],
  ]);
  const paid = quest.rank.some(({ id, score }) => id === me && score > 0);
  const state = quest.chest
    ? `<b class="good">${t('aq.chest.open')}</b>${paid ? '' : ` · ${t('aq.chest.late')}`}`
    : capital(t('aq.chest.wait', { lv: level, n: GOALS }));
  return [
    head(`📦 ${t('aq.chest.title')}`),
    `<p>${state}</p><div class="cxdcs">${inside}</div>`,
    `<p>${t('aq.chest.mvp')}</p><div class="cxdcs">${best}</div>`,
  ].join('');
}

function contributionsHtml(v: AllianceView, { rank }: AllianceQuests): string {
  const scored = rank.filter(({ score }) => score > 0);
  const list = scored.map(({ id, name, score, pts }, i) => {
    const parts = ALLY_QUEST_KINDS.map((kind, k) => `${ALLY_QUEST_ICONS[kind]} ${fmtNum(pts[k] ?? 0)}`);
    return line(`${i + 1}.`, esc(name), parts.join(' · '), `<b>${fmtNum(score)}</b>`, id === v.me ? 'on' : '');
  });
  return head(`🏅 ${t('aq.rank.title')}`) + (list.length ? cxLines(list) : muted(t('aq.rank.none')));
}

function perksHtml({ level }: AllianceRecord): string {
  const perks = ALLY_PERK_LEVELS.map((need) => line(level >= need ? '✔' : '🔒', t(`aq.perk.${need}`, { lv: need })));
  const attack = t('aq.perk.atk', { one: Math.round(allyAtkPerk(2) * 100), pct: Math.round(allyAtkPerk(level) * 100) });
  const points = t('aq.perk.xp', { g: ALLY_QUEST_POINTS.goal, c: ALLY_QUEST_POINTS.chest });
  return `${head(`⭐ ${t('aq.perks.title')}`)}${cxLines(perks)}${muted(`${attack} ${points}`)}`;
}

// The boss of the week

function difficultyText({ lv, state }: AllianceBoss) {
  if (lv >= ALLY_BOSS_LEVELS) return t('aboss.lv.max', { n: ALLY_BOSS_LEVELS });
  if (state === 'live') return t('aboss.lv.hint', { n: lv + 1 });
  return state === 'killed' ? t('aboss.lv.up', { n: lv + 1 }) : t('aboss.lv.same', { n: lv });
}

function bossState(v: AllianceView, { tier, state, hp, max, until }: AllianceBoss) {
  const { icon, name } = mapBoss(tier);
  const boss = `${icon} ${name}`;
  if (state === 'live') return t('aboss.live', { boss, time: leftText(until - v.now) });
  if (state === 'killed') return t('aboss.killed', { boss });
  return t('aboss.fled', { boss, pct: 100 - percent(hp, max) });
}

function bossHtml(v: AllianceView, boss: AllianceBoss | undefined): string {
  const title = `🐲 ${t('aboss.title')}`;
  const few = { n: ALLY_BOSS_MEMBERS };
  if (!boss) return head(title) + note(v, t('aboss.desc', few)) + muted(t('aboss.none', few));
  const { tier, hp, max, state, top, mine, rank, players, lv, last, had } = boss;
  const live = state === 'live';
  const own =
    mine > 0 ? t('aboss.mine', { dmg: fmtNum(mine), rank: rank ?? '—', n: players }) : live ? t('aboss.mineNone') : '';
  return [
    head(title, `<small>${t('aboss.lv', { lv, max: ALLY_BOSS_LEVELS })}</small>`),
    `<div class="wboss">${bossFigure(tier, live ? percent(hp, max) : undefined)}<div><p><b>${bossState(v, boss)}</b></p>${live ? `<p>${t('aboss.hp', { hp: fmtNum(hp), max: fmtNum(max) })}</p>` : ''}</div></div>`,
    live ? `<div class="acts">${btn(v, 'boss', tier, `🧭 ${t('aboss.go')}`, { cls: 'gold' })}</div>` : '',
    own && `<p>${own}</p>`,
    had ? `<p class="bad">${t('aboss.had')}</p>` : '',
    top.length ? `${head(t('aboss.top'))}${damageRows(v, top, 'hunt.squads')}` : '',
    last ? `<p>${t('aboss.last', { name: esc(last) })}</p>` : '',
    note(v, t('aboss.reward')),
    muted(difficultyText(boss)),
  ].join('');
}

export function questsHtml(v: AllianceView, ally: AllianceRecord): string {
  const { quest, aboss, abyss } = ally;
  const time = `<small>${t('aq.ends', { time: leftText(quest.ends - v.now) })}</small>`;
  return [
    head(`📜 ${t('aq.title')}`, time),
    note(v, `${capital(t('aq.hint', { n: GOALS }))} ${t('ui.common.notAway')}`),
    goalsHtml(v, quest),
    v.cards
      ? columns(v, chestHtml(v, ally) + perksHtml(ally), bossHtml(v, aboss) + contributionsHtml(v, quest))
      : chestHtml(v, ally) + bossHtml(v, aboss),
    v.cards ? '' : contributionsHtml(v, quest) + perksHtml(ally),
    abyssHtml(v, abyss),
  ].join('');
}

// Growth

function levelHtml(v: AllianceView, { level, xp, next }: AllianceRecord): string {
  const top = level >= ALLY_MAX_LEVEL;
  const state = next > 0 ? `${fmtNum(xp)}/${fmtNum(next)}` : t('ally.maxLevel');
  const bar = barHtml(next > 0 ? percent(xp, next) : 100);
  const title = head(t('ally.level', { n: level }), `<b>${state}</b>`) + bar;
  if (!v.cards) {
    const after = top ? '' : `<p>${t('ally.bonusNext')}: ${bonusText(level + 1)}</p>`;
    return `${title}<p>${t('ally.bonusNow')}: ${bonusText(level)}</p>${after}`;
  }
  const [now, then] = [allyLevelBonus(level), allyLevelBonus(level + 1)];
  const step = (text: string): object => (top ? {} : { sub: `→ ${text}` });
  return (
    title +
    stats(
      v,
      ['⭐', t('proto.al.lv'), level, step(String(level + 1))],
      ['🛡️', t('proto.al.def'), `+${shareText(now.def)}`, step(`+${shareText(then.def)}`)],
      ['🐎', t('proto.al.march'), `+${shareText(now.march)}`, step(`+${shareText(then.march)}`)],
      ['👥', t('proto.al.cap'), now.cap, step(String(then.cap))],
    )
  );
}

const goldDonations = (v: AllianceView, free: number): string =>
  incomeGifts(v, {
    action: 'donate',
    minutes: ALLY_DONATIONS,
    free,
    purse: v.home.treasury,
    whose: 'old',
    price: (n) => declareCost(v.home, n, ALLY_GOLD_A_MINUTE * n),
    line: (m, n) => t('ally.donate.gold', { m, n }),
  });

function matDonations(v: AllianceView, free: number): string {
  const { realm } = v.home;
  const held = MATERIALS.filter(({ id }) => (realm?.mats?.[id] ?? 0) >= ALLY_MATS.n);
  if (!held.length) return muted(t(realm ? 'ally.donate.noMats' : 'ally.donate.noRealm'));
  const buttons = held.map(({ id, icon, name }) =>
    btn(v, 'mat', id, `${ALLY_MATS.n}× ${icon}`, {
      dis: free < ALLY_MATS.points && limitText('daily', free),
      title: name,
    }),
  );
  return `<div class="acts">${buttons.join('')}</div>${muted(t('ally.donate.mats', { n: ALLY_MATS.n, p: ALLY_MATS.points }))}`;
}

export function growHtml(v: AllianceView, ally: AllianceRecord): string {
  const free = ALLY_DAY_POINTS - ally.today;
  const about = ally.next > 0 || !ally.hearth.kind ? 'ally.donate.desc' : 'ally.donate.top';
  return [
    levelHtml(v, ally),
    head(t('ally.donate.title')),
    `<p>${t(about, { n: ally.today, max: ALLY_DAY_POINTS })}</p>`,
    goldDonations(v, free),
    matDonations(v, free),
    hearthHtml(v, ally),
    columns(v, fundHtml(v, ally.chest, 'wch'), fundHtml(v, ally.banner, 'bn')),
  ].join('');
}
