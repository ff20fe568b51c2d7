import { t } from '../../core/i18n';
import type { SheetReport } from './cutter';
import { type IslandScenery, type LayerState, SCENERY_LAYERS } from './island';
import type { WalkAtlas } from './sheetcut';
import { PICTURE_UNITS } from './units';

/** What the section says of its pictures. */

const MB = 1_048_576;

export const sheetName = (id: string): string => (PICTURE_UNITS.has(id) ? t(`rsb.k.${id}`) : id);

function layerMark({ kind, still }: LayerState): string {
  if (!kind) return '—';
  if (kind === 'img') return '✓';
  return `✓ (${kind}${still ? `, ${t('rsb.m.still')}` : ''})`;
}

const sceneryLine = (state: IslandScenery['state']) =>
  t('rsb.scene', { v: SCENERY_LAYERS.map((layer) => `${t(`rsb.m.${layer}`)} ${layerMark(state[layer])}`).join(' · ') });

const faultLine = ({ id, ok, notes }: SheetReport): string =>
  `${ok ? '⚠️' : '❌'} ${sheetName(id)}: ${notes.map(({ k, n = 0 }) => t(`rsb.note.${k}`, { n })).join(' · ')}`;

/** What was cut, sheet by sheet, and how long it took. */
interface Cut {
  readonly ms: number;
  readonly atlases: readonly Pick<WalkAtlas, 'px' | 'cols' | 'bytes' | 'sheets'>[];
}

/** Before everything is cut, `sheets` tells whether there is anything to cut. */
export function reportLines(scenery: IslandScenery['state'], cut: Cut | null, units: number, sheets: number): string[] {
  const [first] = cut?.atlases ?? [];
  if (!cut || !first) return [t(sheets > 0 ? 'rsb.loading' : 'rsb.empty'), sceneryLine(scenery)];
  const reports = cut.atlases.flatMap((atlas) => atlas.sheets);
  const mb = Math.round(cut.atlases.reduce((sum, { bytes }) => sum + bytes, 0) / MB);
  // As texts, so that large numbers aren't shortened.
  const size = { w: `${first.cols * first.px}`, h: `${reports.length * first.px}`, mb, ms: `${Math.round(cut.ms)}` };
  const faults = reports.filter(({ ok, notes }) => !ok || notes.length > 0);
  const k = reports.length - reports.filter(({ ok }) => !ok).length;
  return [t('rsb.hud', { n: units, k, ...size }), sceneryLine(scenery), ...faults.map(faultLine)];
}
