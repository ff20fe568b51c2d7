import { CLASS_BY_ID, classTitle } from '../../core/classes';
import { esc } from '../../core/esc';
import { heroPower, xpToNext } from '../../core/formulas';
import { heroMaxHp } from '../../core/hero';
import { fmtNum, t } from '../../core/i18n';
import type { Hero } from '../../core/types/hero';
import { heroStatusText } from '../herostatus';
import { barHtml, cxIconButton, cxStat, levelLabel, moodIcon, nameBadges } from '../kit';
import type { Ui } from '../ui';

/** The sheet of one hero; `watch` in the list of heroes, where the camera is elsewhere. */
export function heroPanel(ui: Ui, hero: Hero, watch = false): string {
  const { s } = ui;
  const { id, cls, rank, level, hp, xp, gold, happiness } = hero;
  const follow = watch
    ? cxIconButton('heroWatch', id, '🎥', t('ui.heroes.watch'), t('ui.heroes.watchTitle'))
    : cxIconButton('follow', id, '🎥', t('ui.hero.follow'), '', { on: ui.view.follow === id });
  const head = `<div class="hkh"><i>${CLASS_BY_ID[cls]?.icon ?? ''}</i><div><b class="nm">${esc(hero.name)} ${nameBadges(hero)}</b><div class="hkb"><span>${levelLabel(level)}</span><span>${classTitle(cls, rank)}</span></div></div></div>`;
  const bar = (icon: string, label: string, now: number, max: number, cls = ''): string =>
    `<div class="hkbar"><i>${icon}</i><em>${t(label)}</em>${barHtml((now / max) * 100, cls)}<span>${fmtNum(now)} / ${fmtNum(max)}</span></div>`;
  const max = heroMaxHp(s, hero);
  const bars =
    bar('❤️', 'ui.common.hp', hp, max, hp / max < 0.35 ? 'red' : '') +
    bar('📖', 'ui.hero.xp', xp, xpToNext(level, s.world === 1), 'xp');
  const tiles =
    cxStat('⚡', t('ui.heroes.power'), fmtNum(heroPower(s, hero))) +
    cxStat('💰', t('ui.common.gold'), fmtNum(gold), { cls: 'goldc' }) +
    cxStat(moodIcon(happiness), t('proto.m.mood'), Math.round(happiness));
  return `${head}<div class="hka">${follow}</div><p class="muted">${heroStatusText(s, hero, ui.serverNow())}</p>${bars}<div class="cxg">${tiles}</div>`;
}
