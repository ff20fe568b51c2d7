import { t } from '../../core/i18n';
import { DUNGEON_BY_ID, DUNGEON_KEY_BY_ID, DUNGEONS } from '../../core/tables/dungeons';
import type { DungeonRunRecord } from '../../core/types/dungeon';
import type { EventOf } from '../../core/types/events';
import { readyGate } from '../../game/dungeon/dungeongate';
import { dungeonEnd } from './ends';
import { ended, type NewsSource, say, sound } from './told';

/** News of the Talisman Dungeons. */

function placeOf(index: number): { icon: string; name: string } {
  const dungeon = DUNGEONS[index] ?? DUNGEONS[0];
  return { icon: dungeon?.icon ?? '', name: dungeon?.name ?? '' };
}

function keyFound(source: NewsSource, id: string): void {
  sound(source, 'level');
  const key = DUNGEON_KEY_BY_ID[id] ?? DUNGEON_KEY_BY_ID['antler'];
  if (!key) return;
  const n = source.city.zin?.keys[key.id] ?? 0;
  const gate = DUNGEON_BY_ID[key.dungeon]?.gate ?? '';
  say(source, t('tz.toast.key', { icon: key.icon, key: key.name, n, gate }), 'ok');
}

/** Nobody looks at a gate for an hour: its lord hears that it has closed, and goes there to try again. */
function gateClosed(source: NewsSource, d: number): void {
  const { ui } = source.shell;
  say(source, t('tz.log.closed', placeOf(d)), '', {
    label: t('ui.common.go'),
    run: () => ui.act('focusDungeon', `${d}`),
  });
}

function teamLeft(source: NewsSource, d: number): void {
  sound(source, 'horn');
  const { ui } = source.shell;
  const action = { label: t('tz.watch'), run: () => ui.act('tzWatch') };
  // Of a run that is over by now its end tells.
  say(source, t('tz.toast.out', placeOf(d)), 'ok', action, () => source.city.zin?.run?.d !== d);
}

function runEnded(source: NewsSource, run: DungeonRunRecord): void {
  const { ui } = source.shell;
  const place = (): number => source.city.zin?.last.findIndex(({ t: at }) => at === run.t) ?? 0;
  const replay = (): void => ui.act('tzReplay', String(Math.max(0, place())));
  const watch = { label: t('tz.replay'), run: replay };
  const d = readyGate(source.city);
  const next = DUNGEONS[d];
  if (!next) ended(source, dungeonEnd(run), watch);
  else {
    const go = {
      label: t('tz.v.next', { icon: next.icon, gate: next.gate }),
      run: () => ui.act('focusDungeon', `${d}`),
    };
    ended(source, { ...dungeonEnd(run), watch }, go);
  }
}

export function dungeonFx(source: NewsSource, event: EventOf<'tz'>): void {
  if (event.k === 'key') keyFound(source, event.key);
  else if (event.k === 'open') sound(source, 'horn');
  else if (event.k === 'closed') gateClosed(source, event.d);
  else if (event.k === 'out') teamLeft(source, event.d);
  else runEnded(source, event.run);
}
