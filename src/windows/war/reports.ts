/*
 * Turns battle and scout reports into HTML: the list of all reports, and the page on what one
 * scout has found. warReportsHtml sends each brief through reportRow, which picks a builder by the
 * kind of battle; the builders gather a title and state texts and hand them to rowHtml for the
 * common frame. In the raid and boss builders `won` is the attacker's result, so a defender's view
 * turns it round. scoutReportHtml stands apart and works on a full WarReport, showing a question
 * mark for what the scout's level did not reveal.
 */
import { bossFigure, lordPicture } from '../../art/pictures/lord';
import { isHuntBoss } from '../../core/calendar';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { percent } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { agoText, durationText } from '../../core/timefmt';
import { SCOUT_VIEW_LEVEL } from '../../game/online/assist';
import { foeName } from '../../game/online/foes';
import { NEST_ICON } from '../../game/online/season';
import { lordsLoot, NEIGHBOURS, PERK, REVENGE_FAME, SHOWDOWN_FAME, TACTIC_EDGE } from '../../game/online/war';
import type { ReportBrief, ReportList, ScoutIntel, WarReport } from '../../net/records/reports';
import { cxDesc, cxDescState, cxInfoButton, levelLabel } from '../kit/kit';
import { raidPartLabel } from '../kit/labels';
import { counterOf, nemesisHtml, tacticLabel, warHeadHtml } from './plan';

/** Battles and scouts of the last days, and what a scout has seen. */

type Tone = 'good' | 'bad' | 'muted' | 'goldc';
/**
 * The text goes in as markup, so names must be escaped before they get here.
 */
const tone = (cls: Tone, text: string): string => `<span class="${cls}">${text}</span>`;

/** What revenge has earned. */
export function revengePerks(bits = 0): string {
  // Each entry holds the bit, the label key, the hover key and the number for both texts. The
  // order here is the order on screen, and an empty hover key means no title attribute.
  const perks = [
    [PERK.revenge, 'rev.perk.rev', 'rev.perk.revT', REVENGE_FAME],
    [PERK.showdown, 'rev.perk.showdown', 'rev.perk.showdownT', SHOWDOWN_FAME],
    [PERK.retaken, 'rev.perk.retake', '', 0],
  ] as const;
  // One report can have earned several perks: with the bits of revenge and retaken both set, two
  // labels appear, joined by a dot. With 0 the result is an empty text, which rowHtml drops.
  return perks
    .filter(([bit]) => bits & bit)
    .map(([, key, tip, n]) => `<span class="goldc"${tip && ` title="${esc(t(tip, { n }))}"`}>${t(key, { n })}</span>`)
    .join(' · ');
}

/** Leads to a raid on the lord who has raided us, as long as the right lasts. */
export const revengeButton = ({ foeId }: ReportBrief): string =>
  foeId === undefined
    ? ''
    : `<button class="btn sm gold" data-act="revenge" data-v="${foeId}" title="${esc(t('rev.btnT', { n: REVENGE_FAME }))}">${t('rev.btn')}</button>`;

/**
 * What the builders of the different kinds hand to rowHtml; the id, the age and the unread mark
 * come from the report itself.
 */
interface Row {
  readonly icon: string;
  readonly title: string;
  /**
   * Parts of the small line under the title. Builders may leave empty texts in it, as these are
   * filtered out before joining.
   */
  readonly state: readonly string[];
  /**
   * Markup placed after the text block, such as the revenge button.
   */
  readonly right?: string;
  /** A scout who saw us has nothing more to tell us. */
  readonly dead?: boolean;
}

/**
 * The age always closes the line, so a row with no other state still has one. A dead row gets
 * neither role nor action and can't be opened, by mouse or by keyboard.
 */
function rowHtml({ id, seen, time }: ReportBrief, now: number, { icon, title, state, right = '', dead }: Row): string {
  const line = [...state.filter(Boolean), `<span class="muted">${agoText(now - time)}</span>`].join(' · ');
  const open = dead ? '' : ` role="button" tabindex="0" data-act="report" data-v="${id}"`;
  return `<div class="wrep${seen ? '' : ' new'}"${open}><i>${icon}</i><div><b>${title}</b><small>${line}</small></div>${right}</div>`;
}

const players = ({ rally }: ReportBrief): string =>
  rally ? ` <small class="muted">${t('ally.rep.rally', { n: rally })}</small>` : '';

/** Of what his party carries home it keeps a part; a nest pays him himself. */
function goldText({ side, nest, gold = 0, noneLeft }: ReportBrief): string {
  // Nothing was carried off, so no sum is shown, not even a zero.
  if (gold <= 0) return '';
  // The report holds the whole haul. From an ordinary battle the attacker reads only his own part
  // as lordsLoot works it out, while the one who was robbed reads the full loss: for 1000, he sees
  // −1000.
  const won = nest === undefined ? lordsLoot(gold, !noneLeft) : gold;
  return side === 'att' ? tone('goldc', `💰 +${fmtNum(won)}`) : tone('bad', `💰 −${fmtNum(gold)}`);
}
/** What the lord's moves have cost. */
const feeText = ({ fee = 0 }: ReportBrief): string => (fee > 0 ? tone('bad', `🎺 −${fmtNum(fee)}`) : '');

function fallen({ side, deadAtt = 0, deadDef = 0 }: ReportBrief): string {
  // If only one side has lost men, both numbers are still given, one of them as 0.
  if (!deadAtt && !deadDef) return '';
  // Puts the reader's own dead first. With deadAtt 3 and deadDef 5 an attacker reads 3 lost and 5
  // slain, a defender or helper 5 lost and 3 slain.
  const [n, m] = side === 'att' ? [deadAtt, deadDef] : [deadDef, deadAtt];
  return `${t('war.rep.fell', { n })}, ${t('war.rep.felled', { n: m })}`;
}

function scoutRow(report: ReportBrief, now: number): string {
  const foe = esc(report.foe);
  // 1 marks a scout the lord sent himself; other values that reach this function are scouts who
  // came to him.
  if (report.scout === 1) {
    const { heroes, shielded } = report;
    // A shield goes before the count of heroes. An unknown count gives an empty text, but a count
    // of 0 is still told.
    const found = shielded ? t('scout.rep.shield') : heroes === undefined ? '' : t('scout.rep.heroes', { n: heroes });
    const state = [found, tone('muted', t('scout.rep.info'))];
    return rowHtml(report, now, { icon: lordPicture(report.face, '🔭'), title: t('scout.rep.mine', { foe }), state });
  }
  // The foe's name can be empty when the scout was not recognised, and then the title does without
  // it.
  const title = foe ? t('scout.rep.seen', { foe }) : t('scout.rep.seenUnknown');
  const icon = lordPicture(report.face, '👁');
  return rowHtml(report, now, { icon, title, state: [tone('muted', t('scout.rep.seenTac'))], dead: true });
}

function caravanRow(report: ReportBrief, now: number): string {
  const { car, side, won, bounced, gold = 0 } = report;
  const foe = esc(report.foe);
  const icon = lordPicture(report.face, '🐫');
  // 2 is a caravan that has arrived: nobody fought, so only the delivery and its load are told.
  // Other values are robberies, seen from either side.
  if (car === 2) {
    const load = gold > 0 ? tone('goldc', `💰 ${fmtNum(gold)}`) : '';
    return rowHtml(report, now, {
      icon,
      title: t('car.rep.arrived', { foe }),
      state: [tone('good', t('car.rep.delivered')), load],
    });
  }
  // A raid that bounced off never came to blows, so its dead are not mentioned.
  const dead = bounced ? '' : fallen(report);
  // The robber's view has three endings: missed the caravan, robbed it, or was beaten back. Gold
  // is added only to the second.
  if (side === 'att') {
    const state = bounced
      ? tone('muted', t('car.rep.missed'))
      : won
        ? `${tone('good', t('car.rep.robbed'))} ${goldText(report)}`
        : tone('bad', t('car.rep.repelled'));
    return rowHtml(report, now, { icon, title: t('car.rep.rob', { foe }), state: [state, dead] });
  }
  // For the owner `won` is the robber's success, so true is the bad news here.
  const state = won ? `${tone('bad', t('car.rep.lost'))} ${goldText(report)}` : tone('good', t('car.rep.held'));
  return rowHtml(report, now, { icon, title: t('car.rep.hit', { foe }), state: [state, dead] });
}

/** Empty for a battle of the lord's own. */
const helpTitle = ({ side, ally = '' }: ReportBrief, foe: string) =>
  side === 'help' ? t('ally.rep.help', { ally: esc(ally), foe }) : '';

function bossRow(report: ReportBrief, now: number): string {
  const { side, won, bounced, apart, left, deadAtt = 0, deadDef = 0, boss } = report;
  // reportRow sends only reports with a boss here; the fallback to 0 is there for the type.
  const { name: foe } = mapBoss(boss ?? 0);
  const att = side === 'att';
  // Failing to kill the boss is no defeat for the attackers: the text says they fought, in gold
  // rather than red.
  const fought = won ? tone('good', t('wb.rep.killed')) : tone('goldc', t('wb.rep.fought'));
  // When the boss is the one attacking, `won` is its victory, so the colours turn round and the
  // defender's wording of raidOutcome is used.
  const held = tone(bounced ? 'muted' : won ? 'bad' : 'good', t(raidOutcome(report, false)));
  const state = att ? (bounced ? tone('muted', t(apart ? 'war.rep.turned' : 'wb.rep.gone')) : fought) : held;
  // Only the losses of the reader's own side are told, unlike in a raid between lords.
  const lost = att ? deadAtt : deadDef;
  // helpTitle is empty unless the lord was helping an ally, and then the usual title takes over.
  const title = (helpTitle(report, foe) || t(att ? 'wb.rep.attack' : 'wb.rep.defense', { foe })) + players(report);
  // Empty states drop out in rowHtml, so each part can be listed without a test. Losses against a
  // hunt boss are marked with a plaster instead of being called fallen.
  return rowHtml(report, now, {
    icon: bossFigure(boss ?? 0),
    title,
    state: [
      state,
      left ? t('wb.rep.left', { n: left }) : '',
      goldText(report),
      feeText(report),
      lost > 0 ? (isHuntBoss(boss ?? 0) ? `🩹 ${lost}` : t('war.rep.fell', { n: lost })) : '',
    ],
  });
}

function nestRow(report: ReportBrief, now: number): string {
  const { won, bounced, apart, split, deadAtt = 0 } = report;
  // As with a boss, a nest left standing counts as fought and not as lost.
  const fought = won ? tone('good', t('nest.rep.killed')) : tone('goldc', t('nest.rep.fought'));
  const title = t('nest.rep.attack', { foe: esc(foeName(report.foe)) }) + players(report);
  // A march that bounced has its own two endings: `apart` gives the text for too few, otherwise
  // the nest was gone.
  const state = [
    bounced ? tone('muted', t(apart ? 'nest.rep.few' : 'nest.rep.gone')) : fought,
    goldText(report),
    split ? tone('bad', t('nest.rep.split')) : '',
    deadAtt > 0 ? `🩹 ${deadAtt}` : '',
  ];
  return rowHtml(report, now, { icon: NEST_ICON, title, state });
}

/** The key of the text on how a raid has ended, for the attacker or for those who were attacked. */
function raidOutcome({ won, bounced, sleep, turned }: ReportBrief, att: boolean): string {
  // Sleep must be tested before the plain bounce, since such a raid has bounced as well and would
  // get the general text.
  if (bounced && sleep) return att ? 'war.rep.sleep' : 'war.rep.sleepDef';
  // Only these two reasons have a text of their own; any other bounce reads the same, whichever
  // side asks.
  if (bounced) return turned === 'ally' || turned === 'gone' ? 'war.rep.turned' : 'war.rep.bounced';
  if (att) return won ? 'war.rep.raided' : 'war.rep.repelled';
  // From here on the reader was attacked, so a victory of the attacker is his loss.
  return won ? 'war.rep.lost' : 'war.rep.held';
}

function raidRow(report: ReportBrief, now: number): string {
  const { side, part, won, bounced, perk, rv } = report;
  const att = side === 'att';
  // Turns the attacker's result into the reader's. A helper counts with the defender: won true
  // gives him false, and so the bad colour.
  const ours = att ? won : !won;
  const state = [
    tone(bounced ? 'muted' : ours ? 'good' : 'bad', t(raidOutcome(report, att))),
    goldText(report),
    feeText(report),
    fallen(report),
    revengePerks(perk),
  ];
  const place = part ? ` <small class="muted">${raidPartLabel(part)}</small>` : '';
  const foe = esc(report.foe);
  // A battle fought for an ally names both the ally and the foe; his own says whether he attacked
  // or was attacked.
  const own = helpTitle(report, foe) || t(att ? 'war.rep.attack' : 'war.rep.defense', { foe });
  const title = own + place + players(report);
  const icon = lordPicture(report.face, att ? '🗡️' : side === 'help' ? '🤝' : '🛡️');
  // `rv` decides whether revenge is offered at all; revengeButton still gives nothing if the foe
  // has no id.
  return rowHtml(report, now, { icon, title, state, right: rv ? revengeButton(report) : '' });
}

function reportRow(report: ReportBrief, now: number): string {
  // The order matters if a report carries several marks: nest goes before scout, scout before
  // boss, boss before caravan. What has none of them is a raid between lords.
  if (report.nest) return nestRow(report, now);
  if (report.scout) return scoutRow(report, now);
  // Compared with undefined because 0 is a number a boss can have, and a plain truth test would
  // make that battle a raid.
  if (report.boss !== undefined) return bossRow(report, now);
  return report.car ? caravanRow(report, now) : raidRow(report, now);
}

/**
 * The window of all reports; `card` chooses its layout, and `gold` is what a defence move costs. Battles of his alliance, if he has
 * one, stand elsewhere.
 */
export function warReportsHtml(data: ReportList | null, now: number, card: boolean, gold = 0, allied = false): string {
  const none = allied ? t('war.rep.noRaids', { list: t('pvp.f.list') }) : t('war.rep.none');
  // Three outcomes: no data means loading failed and shows an error, an empty list joins to an
  // empty text and gives way to the note, and otherwise the rows stand.
  const rows = !data
    ? `<div class="bad">${t('war.rep.err')}</div>`
    : data.list.map((report) => reportRow(report, now)).join('') || `<div class="muted">${none}</div>`;
  const rivals = `<button class="btn sm" data-act="rivals" title="${esc(t('war.riv.winT'))}">${t('war.riv.btn')}</button>`;
  const neighbours = `<button class="btn sm" data-act="neigh" title="${esc(t('war.neigh.btnT', { n: NEIGHBOURS }))}">${t('war.neigh.btn')}</button>`;
  const battles = allied ? `<button class="btn sm" data-act="pvp" data-v="field">⚔️ ${t('pvp.f.list')}</button>` : '';
  // The classic layout puts the whole plan above the reports and has its own close button. The
  // card below only names the tactics and leads to the plan by a button.
  if (!card) {
    const head = data ? warHeadHtml(data, now, gold) : '';
    const close = `<button class="btn gold" data-act="closeModal">${t('ui.common.close')}</button>`;
    return `<h2>${t('war.rep.title')}</h2>${head}<div class="wreps">${rows}</div><p class="muted">${t('war.rep.hint')}</p><div class="acts">${rivals}${neighbours}${battles}${close}</div>`;
  }
  // Tactics are shown as plain labels here; they can be changed only in the plan.
  const tactics = data?.tac
    ? `<p class="muted">${t('war.rep.plan', { att: tacticLabel(data.tac.att), def: tacticLabel(data.tac.def) })}</p>`
    : '';
  const plan = `<button class="btn sm gold" data-act="warPlan" title="${esc(t('war.plan.btnT'))}">${t('war.plan.btn')}</button>`;
  return `<h2>${t('war.rep.title')} ${cxInfoButton(cxDescState.on, t('ui.sel.descShow'))}</h2>${data ? nemesisHtml(data) : ''}${tactics}<div class="acts">${plan}${rivals}${neighbours}${battles}</div>${cxDesc(t('war.rep.hint'))}<div class="wreps">${rows}</div>`;
}

// What a scout has seen

type Seen = keyof typeof SCOUT_VIEW_LEVEL;

function intelRows(intel: ScoutIntel): string {
  const { lv, heroes, wall, tower, muster, tac, guards, help, treasury } = intel;
  // The question mark's hover text names the level from which a scout would have seen this.
  const hidden = (key: Seen): string =>
    `<span class="muted" title="${esc(t('scout.view.hidden', { lv: SCOUT_VIEW_LEVEL[key] }))}">?</span>`;
  // Only undefined counts as unseen. A value of 0, say no guards, is a finding and is printed as
  // it is.
  const row = (key: Seen, value: string | number | undefined): string =>
    `<span>${t(`scout.view.${key}`)}</span>${value === undefined ? hidden(key) : `<span>${value}</span>`}`;
  // Whoever can see tactics and sees none has found no plan.
  const plan = tac === undefined && lv >= SCOUT_VIEW_LEVEL.tac ? '' : row('tac', tac && tacticLabel(tac));
  // Muster is compared with undefined because false is a finding too. The treasury is marked as a
  // rough sum. The last row appears only below the level for the strongest heroes, as a question
  // mark; from that level on strongest() shows them instead.
  return [
    row('heroes', heroes),
    row('wall', wall),
    row('tower', tower && t('scout.view.towerV', { n: tower[0], lv: tower[1] })),
    row('muster', muster === undefined ? undefined : t(muster ? 'scout.view.musterOn' : 'scout.view.musterOff')),
    plan,
    row('guards', guards),
    row('help', help),
    row('treasury', treasury === undefined ? undefined : `~${fmtNum(treasury)}`),
    lv < SCOUT_VIEW_LEVEL.top ? row('top', undefined) : '',
  ].join('');
}

function strongest({ lv, top = [] }: ScoutIntel): string {
  // Too low a level gives no section at all, since intelRows already has a question mark for it. A
  // high enough level with an empty list says that none were found.
  if (lv < SCOUT_VIEW_LEVEL.top) return '';
  // A class that is not in the table leaves its icon and name empty, but the level and power are
  // still listed.
  const rows = top.map(
    ({ cls, lv: level, pow }) =>
      `<span>${CLASS_BY_ID[cls]?.icon ?? ''} ${CLASS_BY_ID[cls]?.name ?? ''} ${levelLabel(level)}</span><span>⚔ ${fmtNum(pow)}</span>`,
  );
  const body = rows.length
    ? `<div class="kv">${rows.join('')}</div>`
    : `<div class="muted">${t('scout.view.none')}</div>`;
  return `<h3>${t('scout.view.top')}</h3>${body}`;
}

export function scoutReportHtml({ defName, time, foeId, intel }: WarReport, now: number): string {
  // Without intel the level falls back to 0 and the rest is undefined, so the heading can still be
  // drawn.
  const { lv, shieldLeft, sleep, tac } = intel ?? { lv: 0 };
  // Advice on what to attack with needs a tactic that was seen and that some attack beats;
  // otherwise the line is left out.
  const counter = tac ? counterOf(tac) : undefined;
  const seen = intel
    ? `<div class="kv">${intelRows(intel)}</div>${strongest(intel)}${counter ? `<p>${t('scout.view.tacWin', { tac: tacticLabel(counter), n: percent(TACTIC_EDGE) })}</p>` : ''}`
    : '';
  // A shield that still has time left replaces all findings, because its remaining time is the
  // only thing shown then; `sleep` merely changes the wording.
  const body = shieldLeft
    ? `<p>${t(sleep ? 'scout.view.sleep' : 'scout.view.shield', { time: durationText(shieldLeft) })}</p>`
    : seen;
  // The raid button needs the foe's id as its payload, so a report without one offers only the
  // ways back and out.
  const raid = foeId
    ? `<button class="btn gold" data-act="scoutRaid" data-v="${foeId}" title="${esc(t('scout.view.raidT'))}">${t('scout.view.raid')}</button>`
    : '';
  return `<h2>${t('scout.view.title')}</h2><p class="muted">${t('scout.view.sub', { foe: esc(defName), lv })} · ${agoText(now - time)}</p>${body}
    <div class="acts"><button class="btn" data-act="reports" data-back>${t('scout.view.back')}</button>${raid}<button class="btn" data-act="closeModal">${t('scout.view.close')}</button></div>`;
}
