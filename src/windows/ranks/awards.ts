import { hasText, t } from '../../core/i18n';

/** What a season has brought: `title:season4_power_top3`, `cos:banner_s4` or `box:s4_power_top3`. */

const TITLE = /^title:season(\d+)_([a-z]+)_([a-z0-9]+)$/;
const LOOK = /^cos:([a-z]+)_s(\d+)$/;
const BOX = /^box:s(\d+)_([a-z]+)_/;

/** Its name as markup; empty for one that this version doesn't know. */
export function awardText(id: string): string {
  const [, title, titleCat, tier] = TITLE.exec(id) ?? [];
  const [, look, lookSeason] = LOOK.exec(id) ?? [];
  const [, box, boxCat] = BOX.exec(id) ?? [];
  const cat = titleCat ?? boxCat;
  const key = title ? `season.rw.title.${tier}` : look ? `season.rw.cos.${look}` : 'season.rw.box';
  const n = title ?? lookSeason ?? box;
  if (!n || !hasText(key) || (cat && !hasText(`season.cat.${cat}`))) return '';
  return t(key, { n, cat: cat ? t(`season.cat.${cat}`) : '' });
}
