import { spoken, type Words } from '../../core/said';
import type { Gain, Loss, News, NewsDesk, NewsRow, NewsWords, Told, Way } from '../../core/types/news';

/** News lies on the lord's desk as he reads it, with what it was made of beside it: in another language it is said anew. */

const gain = (one: Gain<Words>): Gain => ({ ...one, text: spoken(one.text) });
const row = ([label, value, own]: NewsRow<Words>): NewsRow =>
  own === undefined ? [spoken(label), spoken(value)] : [spoken(label), spoken(value), own];
const way = (one: Way<Words>): Way => ({ ...one, label: spoken(one.label) });

/** All that it says. */
export const wordsOf = ({ said, title, text, slip, gains, rows, watch, go }: Told): NewsWords =>
  said ?? {
    text,
    ...(title && { title }),
    ...(gains && { gains }),
    ...(rows && { rows }),
    ...(slip && { slip }),
    ...(watch && { watch }),
    ...(go && { go }),
  };

export function spokenNews(told: Told): News {
  const said = wordsOf(told);
  const { title, text, slip, gains, rows, watch, go } = said;
  const { title: _title, slip: _slip, gains: _gains, rows: _rows, watch: _watch, go: _go, ...rest } = told;
  return {
    ...rest,
    said,
    text: spoken(text),
    ...(title && { title: spoken(title) }),
    ...(slip && { slip: spoken(slip) }),
    ...(gains && { gains: gains.map(gain) }),
    ...(rows && { rows: rows.map(row) }),
    ...(watch && { watch: way(watch) }),
    ...(go && { go: way(go) }),
  };
}

const spokenLoss = (loss: Loss): Loss => (loss.said === undefined ? loss : { ...loss, msg: spoken(loss.said) });

/** Since an update a text may ask for values that weren't kept with it. */
const lacksValues = ({ said, ...shown }: News): boolean => /\{\w+[#}]/.test(JSON.stringify(shown));

/** The lord reads another language than when it was written. What can't be said anew stays as it is. */
export function sayAnew(desk: NewsDesk): void {
  desk.list = desk.list.map((news) => {
    const anew = spokenNews(news);
    return lacksValues(anew) ? news : anew;
  });
  desk.losses = desk.losses.map(spokenLoss);
}
