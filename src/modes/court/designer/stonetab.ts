/*
 * Builds the stone's page as one string of HTML. stoneHtml reads the clock once, picks the recent
 * raids out of the designer's info and joins the sections, which are worked out from the city, the
 * court and the bond record. Nothing is changed here: the buttons just carry an action name and an
 * argument. Info may still be missing, and the page must be drawn without it.
 */
import { esc } from '../../../core/esc';
import { STONE_GIFT } from '../../../core/formulas/citystone';
import { fmtPct, NUM_LOCALE, t } from '../../../core/i18n';
import { percent } from '../../../core/math';
import { HOUR_MS } from '../../../core/spans';
import { BOND_HP, BOND_PULSE } from '../../../core/tables/courtgrid';
import { fmtLeft } from '../../../core/timefmt';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import {
  BOND_CUT_WAIT,
  BOND_MINS,
  BONDS,
  COURT_LOOKS,
  drawBlock,
  hasKeepBonus,
  KEEP_BLESS_MUL,
  RAID_MINUTES_MAX,
  RAID_SHARE_MAX,
  raidTake,
  SIEGE_DUE,
  STONE_RATES,
  STONE_SEALED,
  stoneBless,
  stoneCap,
  stoneFlowPerHour,
  stoneFull,
  stoneGrowth,
  stoneOpenPart,
} from '../../../game/court/court';
import { gemCost } from '../../../game/online/gems';
import type { CourtBond } from '../../../net/records/court';
import { cxDesc, cxHead, cxLine, cxLines } from '../../../windows/kit/kit';
import type { CourtDesigner } from './designer';
import { nextHtml } from './nextsteps';
import { choice, goldText, key, para, row, shareText, warning } from './pieces';
import { runHtml } from './siegetabs';

/** The City Stone: its gold, what flows into it, who is bound to it, what it looks like. */

const CANDIDATES = 12;
const RECENT = 5;

/** Runes and stone of each look. */
const LOOK_COLORS = [
  ['#6fe8ff', '#4a5068'],
  ['#ff7a3a', '#4b3d3b'],
  ['#d6deff', '#5b5f72'],
  ['#4be08a', '#3d5047'],
  ['#ffd257', '#5a4a37'],
] as const;

function poolHtml(city: City, court: Court): string {
  // The pool is clamped so that a negative balance shows as 0.
  const [pool, cap, open] = [Math.max(0, court.st), stoneCap(city, court), stoneOpenPart(court)];
  // Without a cap the bar stays empty instead of dividing by zero. A pool of 500 under a cap of
  // 2000 gives 25.0%; a pool above the cap stops at 100%, though the label still shows the real
  // amount.
  const share = cap > 0 ? Math.min(100, (100 * pool) / cap) : 0;
  // With 1000.7 in the pool and 300 open, 700 is sealed. The clamp covers an open part larger than
  // the pool.
  const sealed = Math.max(0, Math.floor(pool) - open);
  // The gold named is what raidTake gives for the largest share, not for the present pool.
  const besieged = { foe: esc(court.lkBy), gold: goldText(raidTake(city, { st: RAID_SHARE_MAX }).st) };
  // A lock wins over an announced siege, so one warning at most is shown. Both times are in
  // seconds while fmtLeft takes milliseconds, hence the factor 1000; the time to a siege stops at
  // 0 once less than SIEGE_DUE is left.
  const threat = court.lk
    ? warning(t(court.lkBy ? 'kk.st.lockBy' : 'kk.st.lock', { ...besieged, t: fmtLeft(court.lk * 1000) }))
    : court.an
      ? warning(t('kk.st.an', { foe: esc(court.anBy || '?'), t: fmtLeft(Math.max(0, court.an - SIEGE_DUE) * 1000) }))
      : '';
  return `<div class="kkfill${stoneFull(city, court) ? ' full' : ''}" title="${esc(t('kk.st.tip'))}"><i style="width:${share.toFixed(1)}%"></i><b>💰 ${goldText(pool)} / ${goldText(cap)}</b></div>
<div class="kkparts"><span>🔓 ${t('kk.st.open', { gold: goldText(open) })}</span><span>🔒 ${t('kk.st.seal', { gold: goldText(sealed), pct: shareText(STONE_SEALED) })}</span></div>${threat}${row(
    key('draw', 'all', `⬇ ${t('kk.st.draw')} · 💰${goldText(pool)}`, { cls: 'gold', dis: drawBlock(court) }),
    key('draw', 'half', `⬇ ${t('kk.st.half')}`, { dis: drawBlock(court, true) }),
  )}`;
}

function growthHtml(city: City, court: Court): string {
  const [pool, cap] = [Math.max(0, court.st), stoneCap(city, court)];
  // A full stone shows the warning alone, so the time until full below is reckoned just for one
  // with room left.
  if (stoneFull(city, court)) return warning(t('kk.st.full'));
  const flow = stoneFlowPerHour(city, court);
  const { seep, bless } = stoneGrowth(city, court);
  const hourly = (gold: number): string => `${goldText(gold)}${t('kk.st.perH')}`;
  // This local text hides the imported percent function for the rest of the method.
  const percent = fmtPct(stoneBless(court.lv).toLocaleString(NUM_LOCALE));
  const keep = hasKeepBonus(city)
    ? `<span class="good" title="${esc(t('kk.st.keepTip'))}">${t('kk.st.keep', { x: KEEP_BLESS_MUL.toLocaleString(NUM_LOCALE) })}</span>`
    : '';
  const total = flow + seep + bless;
  const lines = cxLines([
    cxLine('↘', t('kk.st.flow'), '', hourly(flow)),
    cxLine('💧', t('kk.st.seep'), '', hourly(seep)),
    cxLine('✨', t('kk.st.bless', { pct: percent }), keep, hourly(bless)),
  ]);
  // The three gains are gold per hour, so the missing gold divided by them gives hours: 600
  // missing at 200 per hour is 3 hours, turned into milliseconds for fmtLeft. Without any gain
  // there is no such time, and the line is left out.
  return `${lines}${total > 0 ? para(t('kk.st.fill', { t: fmtLeft(((cap - pool) / total) * HOUR_MS) })) : ''}`;
}

function rateHtml(city: City, court: Court): string {
  const rates = STONE_RATES.map((rate) => [rate, fmtPct(rate)] as const);
  const total =
    court.got || court.gr ? t('kk.st.tot', { got: goldText(court.got ?? 0), gr: goldText(court.gr ?? 0) }) : '';
  // The cast satisfies the type of choice and checks nothing at run time.
  return `${cxHead(t('kk.st.rate'))}${choice('rate', court.ak as (typeof STONE_RATES)[number], rates)}${cxDesc(t('kk.st.rateHint'))}${para(t('kk.st.risk', { gold: goldText(raidTake(city, { st: RAID_SHARE_MAX }).st), pct: percent(RAID_SHARE_MAX), min: RAID_MINUTES_MAX }))}${cxDesc(t('kk.st.hint'))}${para(total)}`;
}

/**
 * An undefined bond means the record hasn't come yet and shows an hourglass; a record without an
 * ally ends with a note, as the lists below make sense just with one.
 */
function bondHtml(bond: CourtBond | undefined, now: number): string {
  const head = cxHead(`🔗 ${t('kk.bond.title')}`);
  if (!bond) return `${head}⏳`;
  if (!bond.ally) return `${head}${para(t('kk.bond.noAlly'))}`;
  // Bonds beyond the counted number add nothing to the bonus but are still listed by name. If 3
  // count and 5 are bound, the bonus is 3 times BOND_HP above five names.
  const n = Math.min(BONDS.counted, bond.on.length);
  const bound = n
    ? `${para(t('kk.bond.on', { n, hp: shareText(BOND_HP * n), pl: shareText(BOND_PULSE * n) }), 'good')}${para(bond.on.map(({ name }) => esc(name)).join(', '))}`
    : para(t('kk.bond.none'));
  // A bond can be cut from the moment free is reached; until then the wait stands in place of the
  // key.
  const mine = bond.mine.map(({ u, name, free }) =>
    cxLine(
      '🪨',
      esc(name),
      '',
      free > now ? t('kk.bond.wait', { t: fmtLeft(free - now) }) : key('unbond', Number(u), t('kk.bond.cut')),
    ),
  );
  // At the limit the candidates stay visible, but their keys carry the reason why they are
  // disabled.
  const taken = bond.mine.length >= BONDS.own;
  const open = bond.cand.slice(0, CANDIDATES).map(({ u, name, n: others }) =>
    key('bond', Number(u), `🔗 ${esc(name)}${others ? ` · ${Number(others)}` : ''}`, {
      dis: taken && t('kk.net.err.max'),
      cls: taken ? '' : 'green',
    }),
  );
  const hint = t('kk.bond.hint', {
    hp: shareText(BOND_HP),
    pl: shareText(BOND_PULSE),
    m: Math.round(BOND_MINS * 10),
    max: BONDS.counted,
    h: Math.round(BOND_CUT_WAIT / HOUR_MS),
  });
  return `${head}${bound}${para(t('kk.bond.mine', { n: bond.mine.length, max: BONDS.own }))}${cxLines(mine)}${open.length ? row(...open) : para(t('kk.bond.noCand'))}${cxDesc(hint)}`;
}

function offeringsHtml(city: City, { ad = 0 }: Court): string {
  // Counts the heroes whose tb is still ahead of the city's own time, not of the host's clock; a
  // missing tb counts as 0.
  const n = city.heroes.filter(({ tb = 0 }) => tb > city.time).length;
  const hint = t('kk.ad.hint', {
    h: STONE_GIFT.happy,
    m: Math.round(STONE_GIFT.cd / 60),
    xp: shareText(STONE_GIFT.xp),
  });
  const total = ad || n ? para(t('kk.ad.tot', { gold: goldText(ad), n })) : '';
  return `${cxHead(t('kk.ad.title'))}${total}${para(hint)}`;
}

function lookHtml({ so = 0, sk = 0 }: Court): string {
  const looks = COURT_LOOKS.map((id, i) => {
    const [rune, stone] = LOOK_COLORS[i] ?? LOOK_COLORS[0];
    const label = `<i class="kklook" style="background:${rune};border-color:${stone}"></i>${t(`kk.look.${id}`)}`;
    // Each bit of so stands for one look, and look 0 is owned without a bit. With so = 4, looks 0
    // and 2 can be chosen while look 1 shows its price. The order of COURT_LOOKS therefore must
    // not change.
    const owned = i === 0 || (so & (1 << i)) !== 0;
    return owned
      ? key('look', i, label, { on: i === sk })
      : key('lookBuy', i, `${label} · 💎 ${gemCost('kkLook', i, 0)}`, { cls: 'blue' });
  });
  return `${cxHead(t('kk.look.title'))}${row(...looks)}${cxDesc(t('kk.look.hint'))}`;
}

export function stoneHtml({ info, host }: CourtDesigner, city: City, court: Court): string {
  const now = host.now();
  // The filter comes before the cut, so the lord's own attacks don't use up any of the five
  // places.
  const runs = info?.runs.filter(({ atk }) => !atk).slice(0, RECENT) ?? [];
  const sieges = runs.length ? `${cxHead(t('kk.st.runs'))}${cxLines(runs.map((run) => runHtml(run, now)))}` : '';
  // Who can strike back shouldn't have to look for it.
  const [first, later] = runs.some(({ rev }) => rev) ? [sieges, ''] : ['', sieges];
  return `${poolHtml(city, court)}${first}${nextHtml(city, court)}${growthHtml(city, court)}${rateHtml(city, court)}${later}${bondHtml(info?.bond, now)}${offeringsHtml(city, court)}${lookHtml(court)}`;
}
