import { called, said, type Words } from '../../core/said';
import { DUNGEON_KEY_BY_ID, DUNGEONS } from '../../core/tables/dungeons';
import type { DungeonRunRecord } from '../../core/types/dungeon';
import type { EventOf } from '../../core/types/events';
import type { ToldWay } from '../../core/types/news';
import { readyGate } from '../../game/dungeon/dungeongate';
import { dungeonEnd, dungeonName } from './ends';
import { lasting, minuteOf, type NewsSource, say, sound, tell } from './source';

/** News of the Talisman Dungeons. */

function placeOf(index: number): { icon: string; name: Words } {
  const dungeon = DUNGEONS[index] ?? DUNGEONS[0];
  return { icon: dungeon?.icon ?? '', name: called(dungeon) };
}

/** Of a run that is over by now its end tells, whether the next one has begun or not. */
const runOf = ({ city }: NewsSource): string => `dungeon run ${city.zin?.n ?? 0}.${city.world ?? 0}`;

function keyFound(source: NewsSource, id: string): void {
  sound(source, 'level');
  const key = DUNGEON_KEY_BY_ID[id] ?? DUNGEON_KEY_BY_ID['antler'];
  if (!key) return;
  const n = source.city.zin?.keys[key.id] ?? 0;
  const gate = said(`tz.d.${key.dungeon}.gate`);
  say(source, `key ${id} ${n}`, said('tz.toast.key', { icon: key.icon, key: called(key), n, gate }));
}

const toGate = (d: number, label: Words): ToldWay => ({ label, act: 'focusDungeon', v: String(d) });

/** Nobody looks at a gate for an hour: its lord hears that it has closed, and goes there to try again. */
function gateClosed(source: NewsSource, d: number): void {
  say(source, `gate ${d}`, said('tz.log.closed', placeOf(d)), true, toGate(d, said('ui.common.go')));
}

function teamLeft(source: NewsSource, d: number): void {
  sound(source, 'horn');
  const go = { label: said('tz.watch'), act: 'tzWatch' };
  const of = runOf(source);
  const { time, zin } = source.city;
  const text = said('tz.toast.out', placeOf(d));
  // Who comes home later reads how it has ended: nobody is inside any more.
  const news = zin?.run && lasting(source, zin.run.end - time);
  tell(source, { k: `${of} out ${minuteOf(source)}`, of, rank: 'word', text, go, ...news });
}

function runEnded(source: NewsSource, run: DungeonRunRecord): void {
  const watch = { label: said('tz.replay'), act: 'tzFilm', v: String(run.t) };
  const d = readyGate(source.city);
  const next = DUNGEONS[d];
  // Where none is open, he sees at this one what it takes to come again.
  const go = next
    ? toGate(d, said('tz.v.next', { icon: next.icon, gate: said(`tz.d.${next.id}.gate`) }))
    : toGate(run.d, said('ui.common.go'));
  tell(source, { ...dungeonEnd(run), k: dungeonName(run), of: runOf(source), watch, go });
}

export function dungeonFx(source: NewsSource, event: EventOf<'tz'>): void {
  if (event.k === 'key') keyFound(source, event.key);
  else if (event.k === 'open') sound(source, 'horn');
  else if (event.k === 'closed') gateClosed(source, event.d);
  else if (event.k === 'out') teamLeft(source, event.d);
  else runEnded(source, event.run);
}
