import { playCue } from '../audio/mixer';
import { DUNGEON_BY_ID, DUNGEON_KEY_BY_ID, DUNGEONS } from '../core/dungeons';
import { fmtNum, t } from '../core/i18n';
import type { ViewEvent } from '../core/types/events';
import type { Shell } from './context';

/** News of the Talisman Dungeons. */

function placeOf(index = 0): { icon: string; name: string } {
  const dungeon = DUNGEONS[index] ?? DUNGEONS[0];
  return { icon: dungeon?.icon ?? '', name: dungeon?.name ?? '' };
}

function keyFound({ ui, shownCity }: Shell, event: ViewEvent): void {
  playCue('level');
  const key = DUNGEON_KEY_BY_ID[String(event['key'])] ?? DUNGEON_KEY_BY_ID['antler'];
  if (!key) return;
  const n = shownCity.zin?.keys[key.id] ?? 0;
  const gate = DUNGEON_BY_ID[key.dungeon]?.gate ?? '';
  ui.toast(t('tz.toast.key', { icon: key.icon, key: key.name, n, gate }), 'ok');
}

function teamLeft({ ui, shownCity }: Shell): void {
  playCue('horn');
  ui.toast(t('tz.toast.out', placeOf(shownCity.zin?.run?.d)), 'ok', {
    label: t('tz.watch'),
    run: () => ui.act('tzWatch'),
  });
}

function runEnded({ ui, shownCity }: Shell): void {
  const run = shownCity.zin?.last[0];
  if (!run) return;
  playCue(run.ok ? 'win' : 'death');
  const names = { ...placeOf(run.d), names: run.names.join(', ') };
  const text = run.ok
    ? t('tz.log.ok', { ...names, gold: fmtNum(run.gold), cut: fmtNum(run.cut) })
    : t('tz.log.fail', { ...names, room: run.room + 1 });
  ui.toast(text, run.ok ? 'ok' : 'err', { label: t('tz.replay'), run: () => ui.act('tzReplay', '0') });
}

export function dungeonFx(shell: Shell, event: ViewEvent): void {
  if (!shell.shownCity.zin) return;
  if (event.k === 'key') keyFound(shell, event);
  else if (event.k === 'open') playCue('horn');
  else if (event.k === 'out') teamLeft(shell);
  else if (event.k === 'end') runEnded(shell);
}
