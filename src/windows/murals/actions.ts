/*
 * Maps the names of the editor's buttons to what they do to it. A press arrives as a name and a
 * text value, which the entry converts where it needs a number or a face. Most entries just set a
 * field, while those that alter the painting report a change only when the face's history confirms
 * one.
 */
import { playCue } from '../../art/sound/mixer';
import type { MuralEditor } from './editor';
import { remember, stepBack } from './face';
import type { MuralTool } from './tools';

/** What the buttons around the easel do. */

const SIZES = 3;
const ZOOM_STEP = 1.5;

function clearFace(editor: MuralEditor): void {
  // Until the press is confirmed, nothing is touched.
  if (!editor.sure('clear', 'mural.tool.clearArm')) return;
  const { current } = editor;
  // The copy must come before the fill, which empties the same array in place.
  const before = current.px.slice();
  current.px.fill(0);
  editor.armed = editor.message = null;
  if (remember(current, before)) editor.changed();
}

function step(editor: MuralEditor, way: 'undo' | 'redo'): void {
  // Ignored while a stroke is under way.
  if (!editor.stroke && stepBack(editor.current, way)) editor.changed();
}

function show(editor: MuralEditor, panel: number, face: 0 | 1): void {
  playCue('click');
  editor.message = null;
  editor.select(panel, face);
}

const ACTIONS: Readonly<Record<string, (editor: MuralEditor, value: string) => void>> = {
  slot: (editor, value) => show(editor, Number(value), editor.face),
  face: (editor, value) => show(editor, editor.panel, value === '1' ? 1 : 0),
  tool(editor, value) {
    playCue('click');
    editor.tool = value as MuralTool;
    editor.hover = null;
  },
  color(editor, value) {
    editor.color = Number(value);
    // With either of these tools the chosen colour couldn't be painted, so the pen takes over.
    if (editor.tool === 'erase' || editor.tool === 'pick') editor.tool = 'pen';
  },
  // Goes round 1, 2, 3: from 3 it is 3 % 3 + 1 = 1.
  size: (editor) => void (editor.size = (editor.size % SIZES) + 1),
  mirror: (editor) => void (editor.mirror = !editor.mirror),
  grid: (editor) => void (editor.grid = !editor.grid),
  big: (editor) => void (editor.textBig = !editor.textBig),
  stamp: (editor, value) => void (editor.stamp = Number(value)),
  flip: (editor) => void (editor.flip = !editor.flip),
  sbig: (editor) => void (editor.stampBig = !editor.stampBig),
  near: ({ easel }) => easel?.zoom(ZOOM_STEP),
  far: ({ easel }) => easel?.zoom(1 / ZOOM_STEP),
  undo: (editor) => step(editor, 'undo'),
  redo: (editor) => step(editor, 'redo'),
  clear: clearFace,
  older: (editor) => editor.takeOlder(),
  save: (editor) => void editor.save(),
  close(editor) {
    // Only unsaved changes need the second press.
    if (editor.dirty && !editor.sure('close', 'mural.closeArm')) return;
    playCue('click');
    editor.leave();
  },
};

/**
 * An unknown name does nothing.
 */
export const muralAction = (editor: MuralEditor, action: string, value: string): void =>
  ACTIONS[action]?.(editor, value);
