import { hasText } from '../../core/i18n';
import { type Said, said, spoken } from '../../core/said';

/** What a season has brought: `title:season4_power_top3`, `cos:banner_s4` or `box:s4_power_top3`. */

const TITLE = /^title:season(\d+)_([a-z]+)_([a-z0-9]+)$/;
const LOOK = /^cos:([a-z]+)_s(\d+)$/;
const BOX = /^box:s(\d+)_([a-z]+)_/;

/** Its name; nothing for one that this version doesn't know. */
export function awardWords(id: string): Said | undefined {
  const [, title, titleCat, tier] = TITLE.exec(id) ?? [];
  const [, look, lookSeason] = LOOK.exec(id) ?? [];
  const [, box, boxCat] = BOX.exec(id) ?? [];
  const cat = titleCat ?? boxCat;
  const key = title ? `season.rw.title.${tier}` : look ? `season.rw.cos.${look}` : 'season.rw.box';
  const n = title ?? lookSeason ?? box;
  if (!n || !hasText(key) || (cat && !hasText(`season.cat.${cat}`))) return undefined;
  return said(key, { n, cat: cat ? said(`season.cat.${cat}`) : '' });
}
export const awardText = (id: string) => spoken(awardWords(id) ?? '');
