import { t } from '../../core/i18n';
import { DUNGEON_BY_ID, DUNGEON_KEY_BY_ID, DUNGEONS } from '../../core/tables/dungeons';
import type { DungeonRunRecord } from '../../core/types/dungeon';
import type { EventOf } from '../../core/types/events';
import { readyGate } from '../../game/dungeon/dungeongate';
import { dungeonEnd } from './ends';
import { ended, say, sound, type Told } from './told';

/** News of the Talisman Dungeons. */

function placeOf(index: number): { icon: string; name: string } {
  const dungeon = DUNGEONS[index] ?? DUNGEONS[0];
  return { icon: dungeon?.icon ?? '', name: dungeon?.name ?? '' };
}

function keyFound(told: Told, id: string): void {
  sound(told, 'level');
  const key = DUNGEON_KEY_BY_ID[id] ?? DUNGEON_KEY_BY_ID['antler'];
  if (!key) return;
  const n = told.city.zin?.keys[key.id] ?? 0;
  const gate = DUNGEON_BY_ID[key.dungeon]?.gate ?? '';
  say(told, t('tz.toast.key', { icon: key.icon, key: key.name, n, gate }), 'ok');
}

/** Nobody looks at a gate for an hour: its lord hears that it has closed, and goes there to try again. */
function gateClosed(told: Told, d: number): void {
  const { ui } = told.shell;
  say(told, t('tz.log.closed', placeOf(d)), '', {
    label: t('ui.common.go'),
    run: () => ui.act('focusDungeon', `${d}`),
  });
}

function teamLeft(told: Told, d: number): void {
  sound(told, 'horn');
  const { ui } = told.shell;
  const action = { label: t('tz.watch'), run: () => ui.act('tzWatch') };
  // Of a run that is over by now its end tells.
  say(told, t('tz.toast.out', placeOf(d)), 'ok', action, () => told.city.zin?.run?.d !== d);
}

function runEnded(told: Told, run: DungeonRunRecord): void {
  const { ui } = told.shell;
  const place = (): number => told.city.zin?.last.findIndex(({ t: at }) => at === run.t) ?? 0;
  const replay = (): void => ui.act('tzReplay', String(Math.max(0, place())));
  const watch = { label: t('tz.replay'), run: replay };
  const d = readyGate(told.city);
  const next = DUNGEONS[d];
  if (!next) ended(told, dungeonEnd(run), watch);
  else {
    const go = {
      label: t('tz.v.next', { icon: next.icon, gate: next.gate }),
      run: () => ui.act('focusDungeon', `${d}`),
    };
    ended(told, { ...dungeonEnd(run), watch }, go);
  }
}

export function dungeonFx(told: Told, event: EventOf<'tz'>): void {
  if (event.k === 'key') keyFound(told, event.key);
  else if (event.k === 'open') sound(told, 'horn');
  else if (event.k === 'closed') gateClosed(told, event.d);
  else if (event.k === 'out') teamLeft(told, event.d);
  else runEnded(told, event.run);
}
