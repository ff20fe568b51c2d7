/*
 * Builds the markup of the desk as strings: the line above, the tools, the options and the paints.
 * The editor's render asks for all four and morphs them into the page, so nothing is kept here and
 * the keys show what the editor holds at that moment. A key carries its action in data-m and its
 * value in data-v, which the editor's press handler hands to act. The frame list and the text
 * field go through the editor's input listener instead.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { faceKey, MURAL_FRAMES, MURAL_PALETTE_RGB, openPanels, PANEL_LEVELS, RARE_PAINT } from '../../core/mural';
import {
  frameOpen,
  lockText,
  MURAL_FRAME_LOCKS,
  MURAL_PAINT_LOCKS,
  type MuralUnlocks,
  paintOpen,
} from '../../game/online/muralunlocks';
import { asks } from '../kit/kit';
import type { MuralEditor } from './editor';
import { STAMPS } from './stamps';
import { MURAL_TOOLS, type MuralTool, STROKES, TEXT_MAX, textFit } from './tools';

/** The desk around the easel. */

interface KeyOptions {
  readonly v?: string | number;
  /**
   * Takes the place of the default class; it isn't added to it.
   */
  readonly cls?: string;
  readonly on?: boolean;
  /**
   * Truly disabled, so a press does nothing and explains nothing, unlike a locked key.
   */
  readonly dis?: boolean;
  /** Not open yet: a press tells what opens it. */
  readonly locked?: boolean;
  /** It waits for its second press. */
  readonly sure?: boolean;
}

/**
 * The label goes in as it is, because some callers pass markup such as a bold number; the title is
 * escaped here, so callers must hand it over plain. A locked key gets only aria-disabled: it must
 * still receive the press, since the editor answers by showing the key's title as an error.
 */
function key(
  action: string,
  label: string,
  title: string,
  { v = '', cls = 'mur-tl', on, dis, locked, sure }: KeyOptions = {},
) {
  const state = `${on ? ' aria-pressed="true"' : ''}${dis ? ' disabled' : ''}${locked ? ' aria-disabled="true"' : ''}`;
  return `<button class="${cls}${on ? ' on' : ''}" data-m="${action}" data-v="${v}"${asks(sure)} title="${esc(title)}"${state}>${label}</button>`;
}

// The line above

function panelKeys({ panel, host }: MuralEditor): string {
  const open = openPanels(host.wallLv());
  return PANEL_LEVELS.map((lv, i) => {
    // For a locked panel this title is also the message that a press brings up, so it has to name
    // the level. With two panels open, index 2 gets a lock and a title for panel 3.
    const title = i < open ? t('mural.slot', { n: i + 1 }) : t('mural.slotLock', { n: i + 1, lv });
    return key('slot', i < open ? String(i + 1) : '🔒', title, { v: i, cls: '', on: i === panel, locked: i >= open });
  }).join('');
}

/**
 * A disabled option can't be pressed for an explanation, so what opens the frame stands in the
 * label itself. Reading current takes up the saved face if the desk doesn't hold it yet.
 */
function frameOptions({ current }: MuralEditor, unlocks: MuralUnlocks): string {
  return MURAL_FRAMES.map((frame) => {
    const name = t(`mural.fr.${frame}`);
    const open = frameOpen(unlocks, frame);
    const label = open ? name : `🔒 ${name} (${lockText(MURAL_FRAME_LOCKS[frame])})`;
    return `<option value="${frame}"${frame === current.fr ? ' selected' : ''}${open ? '' : ' disabled'}>${label}</option>`;
  }).join('');
}

export function topHtml(editor: MuralEditor): string {
  // The index is the face number that the editor keeps: 0 for in, 1 for out.
  const faces = (['in', 'out'] as const).map((side, v) =>
    key('face', t(`mural.face.${side}`), t(`mural.face.${side}Title`), { v, cls: '', on: v === editor.face }),
  );
  const frame = esc(t('mural.frame'));
  // The same condition under which save returns at once. It looks at every face taken up, so the
  // key stays live when the unsaved one isn't on the easel.
  const dis = editor.busy || !editor.dirty;
  return `<b class="mur-name" title="${esc(t('mural.help'))}">🎨 <span>${t('mural.title')}</span></b>
    <span class="seg mur-slots">${panelKeys(editor)}</span>
    <span class="seg mur-faces">${faces.join('')}</span>
    <label class="mur-fr"><span>${frame}</span><select id="murframe" title="${frame}">${frameOptions(editor, editor.host.unlocks())}</select></label>
    ${key('save', t('mural.save'), t('mural.saveTitle'), { cls: 'btn gold', dis })}
    ${key('close', '✕', t('mural.close'), { cls: 'mclose', sure: editor.armed === 'close' })}`;
}

// Tools

export function toolsHtml({ tool, current, armed }: MuralEditor): string {
  const tools = MURAL_TOOLS.map(([id, icon]) => key('tool', icon, t(`mural.tool.${id}`), { v: id, on: id === tool }));
  return [
    ...tools,
    key('undo', '↶', `${t('mural.tool.undo')} (Ctrl+Z)`, { dis: !current.undo.length }),
    key('redo', '↷', `${t('mural.tool.redo')} (Ctrl+Y)`, { dis: !current.redo.length }),
    key('clear', '🗑️', t('mural.tool.clear'), { sure: armed === 'clear' }),
  ].join('');
}

/**
 * The counter may pass its limit: maxlength stops at TEXT_MAX, while fit is what the wall has room
 * for. Twelve letters where ten fit show 12/10 in the error class. The editor takes any input
 * element in the desk for this one, so a second field would overwrite the text.
 */
function textHtml(editor: MuralEditor): string {
  const { text, textBig } = editor;
  const fit = textFit(editor);
  const count = `<span class="mur-cnt${text.length > fit ? ' err' : ''}" title="${esc(t('mural.text.fit'))}">${text.length}/${fit}</span>`;
  const big = t('mural.text.big');
  return `<input id="murtext" type="text" maxlength="${TEXT_MAX}" placeholder="${esc(t('mural.text.ph'))}" value="${esc(text)}" autocomplete="off" autocapitalize="characters" spellcheck="false">${count}${key('big', big, big, { on: textBig })}`;
}

function stampsHtml({ stamp, flip, stampBig }: MuralEditor): string {
  const stamps = STAMPS.map(({ id, icon }, v) => key('stamp', icon, id, { v, cls: 'mur-tl mur-st', on: v === stamp }));
  return `<span class="mur-sts">${stamps.join('')}</span>${key('flip', '⇋', t('mural.stamp.flip'), { on: flip })}${key('sbig', '×2', t('mural.stamp.big'), { on: stampBig })}`;
}

/**
 * Decides only whether the key is shown; the setting stays as it is when another tool is taken up.
 */
const mirrors = (tool: MuralTool): boolean => STROKES.includes(tool) || tool === 'fill';

/** What can be set about the tool in hand, and how the easel is looked at. */
export function optionsHtml(editor: MuralEditor): string {
  const { tool, size, mirror, grid } = editor;
  // Offered even while the face has unsaved strokes, though the status line then speaks of those
  // instead.
  const older = editor.older.has(faceKey(editor.panel, editor.face))
    ? key('older', t('draft.take'), t('draft.older'), { cls: 'btn gold' })
    : '';
  const own = tool === 'text' ? textHtml(editor) : tool === 'stamp' ? stampsHtml(editor) : '';
  return `${older}${own}
    ${STROKES.includes(tool) ? key('size', `<b>${size}</b>`, t('mural.tool.size')) : ''}
    ${mirrors(tool) ? key('mirror', '⇋', t('mural.tool.mirror'), { on: mirror }) : ''}
    <span class="mur-look">${key('grid', '#', t('mural.tool.grid'), { on: grid })}
    ${key('far', '−', t('world.zoomOut'))}
    ${key('near', '+', t('world.zoomIn'))}</span>`;
}

// Paints

function paintTitle(paint: number, open: boolean): string {
  if (paint === 0) return t('mural.pal.clear');
  const name = t(`mural.paint.${paint}`);
  // Paints below RARE_PAINT never have their lock looked up; from there on, a closed one tells
  // what opens it.
  return open || paint < RARE_PAINT ? name : `${name}: ${lockText(MURAL_PAINT_LOCKS[paint])}`;
}

export function paletteHtml({ color, host }: MuralEditor): string {
  const unlocks = host.unlocks();
  // A paint's place in the palette is its number, the same that the cells of a face hold.
  return MURAL_PALETTE_RGB.map((rgb, paint) => {
    const open = paintOpen(unlocks, paint);
    const look = `${paint ? '' : ' mur-clear'}${open ? '' : ' mur-lk'}${paint === color ? ' on' : ''}`;
    const fill = paint ? ` style="background-color:rgb(${rgb.join(' ')})"` : '';
    const title = paintTitle(paint, open);
    // An empty title leaves the attribute out altogether. As with the keys, a locked paint can
    // still be pressed and then tells its title.
    return `<button class="mur-sw${look}" data-m="color" data-v="${paint}"${title && ` title="${esc(title)}"`}${fill}${open ? '' : ' aria-disabled="true"'}></button>`;
  }).join('');
}
