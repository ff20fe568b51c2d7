import { t } from '../../core/i18n';
import { type IslandScenery, type LayerState, SCENERY_LAYERS } from './island';
import type { SheetReport, WalkAtlas } from './sheetcut';
import { PICTURE_UNITS } from './units';

/** What the section says of its pictures. */

const MB = 1_048_576;

export const sheetName = (id: string): string => (PICTURE_UNITS.has(id) ? t(`rsb.k.${id}`) : id);

function layerMark({ kind, still }: LayerState): string {
  if (!kind) return '—';
  if (kind === 'img') return '✓';
  return `✓ (${kind}${still ? `, ${t('rsb.m.still')}` : ''})`;
}

const sceneryLine = (state: IslandScenery['state']): string =>
  t('rsb.scene', { v: SCENERY_LAYERS.map((layer) => `${t(`rsb.m.${layer}`)} ${layerMark(state[layer])}`).join(' · ') });

const faultLine = ({ id, ok, notes }: SheetReport): string =>
  `${ok ? '⚠️' : '❌'} ${sheetName(id)}: ${notes.map(({ k, n = 0 }) => t(`rsb.note.${k}`, { n })).join(' · ')}`;

/** Before the atlas is there, `sheets` tells whether one is coming. */
export function reportLines(
  scenery: IslandScenery['state'],
  atlas: WalkAtlas | null,
  units: number,
  sheets: number,
): string[] {
  if (!atlas) return [t(sheets > 0 ? 'rsb.loading' : 'rsb.empty'), sceneryLine(scenery)];
  const { px, cols, rows, bytes, ms } = atlas;
  const k = atlas.sheets.filter(({ ok }) => ok).length;
  // As texts, so that large numbers aren't shortened.
  const size = { w: `${cols * px}`, h: `${rows * px}`, mb: Math.round(bytes / MB), ms: `${Math.round(ms)}` };
  const faults = atlas.sheets.filter(({ ok, notes }) => !ok || notes.length > 0);
  return [t('rsb.hud', { n: units, k, ...size }), sceneryLine(scenery), ...faults.map(faultLine)];
}
