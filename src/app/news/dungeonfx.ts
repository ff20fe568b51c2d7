import { fmtNum, t } from '../../core/i18n';
import { DUNGEON_BY_ID, DUNGEON_KEY_BY_ID, DUNGEONS } from '../../core/tables/dungeons';
import type { EventOf } from '../../core/types/events';
import { say, sound, type Told } from './told';

/** News of the Talisman Dungeons. */

function placeOf(index = 0): { icon: string; name: string } {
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

function teamLeft(told: Told): void {
  sound(told, 'horn');
  const { ui } = told.shell;
  const action = { label: t('tz.watch'), run: () => ui.act('tzWatch') };
  say(told, t('tz.toast.out', placeOf(told.city.zin?.run?.d)), 'ok', action);
}

function runEnded(told: Told): void {
  const run = told.city.zin?.last[0];
  if (!run) return;
  sound(told, run.ok ? 'win' : 'death');
  const place = placeOf(run.d);
  const names = { ...place, names: run.names.join(', ') };
  const { ui } = told.shell;
  ui.result({
    won: run.ok,
    title: `${place.icon} ${place.name}`,
    text: run.ok
      ? t('tz.log.ok', { ...names, gold: fmtNum(run.gold), cut: fmtNum(run.cut) })
      : t('tz.log.fail', { ...names, room: run.room + 1 }),
    go: { label: t('tz.replay'), run: () => ui.act('tzReplay', '0') },
  });
}

export function dungeonFx(told: Told, event: EventOf<'tz'>): void {
  if (event.k === 'key') keyFound(told, event.key);
  else if (event.k === 'open') sound(told, 'horn');
  else if (event.k === 'out') teamLeft(told);
  else runEnded(told);
}
