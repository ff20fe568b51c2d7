import { esc } from '../../core/esc';
import { capital, fmtNum, inWords, NUM_LOCALE, t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import {
  RNIGHT_BEST,
  RNIGHT_HELP_MINUTES,
  RNIGHT_HELP_MUL,
  RNIGHT_MEMBERS,
  RNIGHT_TIERS,
  RNIGHT_WAVE_GAP,
  RNIGHT_WAVES,
} from '../../core/tables/raidnight';
import { durationText, fmtWhen, hoursText } from '../../core/timefmt';
import { HURT_SPAN } from '../../game/online/war';
import type { AllianceRecord, BlackRaidNight, BlackRaidRow } from '../../net/records/alliance';
import { barHtml, cxLines } from '../kit/kit';
import { type AllianceView, head, line, note, percent, realmsIn } from './view';

/** Sunday's Black Raid Night: how the members' cities hold out. */

const rnightRowsHtml = (v: AllianceView, list: readonly BlackRaidRow[]): string =>
  cxLines(
    list.map(({ id, name, fell, wave, pts, help }) => {
      const state = fell
        ? `💥 ${t('rnight.fellAt', { k: fell })}`
        : wave > 0
          ? t('rnight.waveAt', { k: wave, n: RNIGHT_WAVES })
          : t('rnight.helper');
      const points = t('rnight.rowPts', { p: fmtNum(pts), h: fmtNum(help) });
      return line(fell ? '💥' : '🏰', esc(name), state, points, id === v.me ? 'on' : '');
    }),
  );

function nowHtml(v: AllianceView, { wave, nextAt, held, pts, rows }: NonNullable<BlackRaidNight['on']>): string {
  const own = rows.find(({ id }) => id === v.me);
  const next = nextAt ? t('rnight.nextWave', { time: durationText(nextAt - v.now) }) : t('rnight.lastWave');
  const fell = own?.fell ? ` · <b class="bad">${t('rnight.youFell', { k: own.fell })}</b>` : '';
  return [
    `<p><b>${t('rnight.waveNow', { k: wave, n: RNIGHT_WAVES })}</b> · ${next}</p>`,
    barHtml(percent(wave, RNIGHT_WAVES)),
    `<p>${t('rnight.allyNow', { held, pts: fmtNum(pts) })}${fell}</p>`,
    rnightRowsHtml(v, rows),
    rows.some((row) => row.wave > 0 && !row.fell) ? note(v, t('rnight.liveHint')) : '',
  ].join('');
}

function lastHtml(v: AllianceView, { at, held, pts, rank, allies, rows, top }: Last): string {
  const own = rows.find(({ id }) => id === v.me);
  return [
    head(`📜 ${t('rnight.lastTitle')}`, `<small>${fmtWhen(at)}</small>`),
    `<p>${t('rnight.lastLine', { held, pts: fmtNum(pts) })}${rank ? ` · ${t('rnight.lastRank', { rank, n: allies })}` : ''}</p>`,
    own ? `<p>${t('rnight.lastMine', { held: own.held, pts: fmtNum(own.pts + own.help) })}</p>` : '',
    top.length ? `<p>${t('rnight.lastTop', { names: top.map(esc).join(', ') })}</p>` : '',
  ].join('');
}
type Last = NonNullable<BlackRaidNight['last']>;

export function rnightHtml(v: AllianceView, ally: AllianceRecord): string {
  const { on, ok, next, last } = ally.rnight;
  const title = head(`🌑 ${t('rnight.title')}`);
  if (on) return title + nowHtml(v, on);
  const [t1, t2, t3, t4] = RNIGHT_TIERS;
  const when = ok
    ? t('rnight.next', { at: fmtWhen(next), time: durationText(next - v.now) })
    : `<span class="bad">${realmsIn(ally) ? t('rnight.few', { n: RNIGHT_MEMBERS }) : t('rnight.none')}</span>`;
  return [
    title,
    `<p>${when}</p>`,
    note(
      v,
      `${capital(t('rnight.how', { ...hoursText({ from: next }), n: RNIGHT_WAVES, gap: RNIGHT_WAVE_GAP / MINUTE_MS, help: RNIGHT_HELP_MUL.toLocaleString(NUM_LOCALE), ...HURT_SPAN }))} ${t('rnight.rewards', { t1, t2, t3, t4, top: RNIGHT_BEST, best: inWords(RNIGHT_HELP_MINUTES.length) })}`,
    ),
    last ? lastHtml(v, last) : '',
  ].join('');
}
