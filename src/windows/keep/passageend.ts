import { fmtNum, hasText } from '../../core/i18n';
import { said, type Words, words } from '../../core/said';
import type { KeepVerdict } from '../../net/records/keep';

/** How an attempt on the Hidden Passage has ended for the server; nothing it says goes into the page as it came. */
function endWords(why: string): Words {
  const key = `axk.res.ok.${why}`;
  return said(hasText(key) ? key : 'axk.res.bad');
}

/** What the server has found, line by line. `seen`: how it ended for its lord, whose device may know more of the time. */
export function passageWords({ win, hp, sab, why, down, late }: KeepVerdict, seen: KeepVerdict['why'] = why): Words[] {
  const standing = hp.filter((left) => left > 0).length;
  const hurt = hp.length - standing;
  const ended =
    win && !late ? said('axk.res.okWin', { n: standing }) : endWords(why === 'left' && seen === 'time' ? seen : why);
  return [
    words`${win ? '✅' : '🏳️'} ${ended}`,
    late ? words`⌛ ${said('axk.res.late')}` : '',
    win && sab > 0 ? words`🪨 ${said('axk.res.sab', { n: fmtNum(sab) })}` : '',
    hurt > 0 ? words`🩹 ${said('axk.res.hurt', { n: hurt })}` : '',
    down > 0 ? words`🛡️ ${said('axk.res.down', { n: down })}` : '',
    win !== (seen === 'win') ? words`⚠️ ${said('axk.res.differ')}` : '',
  ].filter(Boolean);
}
