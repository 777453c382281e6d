/** Handles presses and drags on the edited text. Points are in pixels of the grid. */
import type { Point } from '../../../common/graphics/matrix-2d'
import { indexAtPoint } from '../text/text-caret'
import type { CellTextEditor } from './cell-text-editor'
import { textTop } from './editor-drawing'
import { paddingOf } from './editor-placement'
import { wordAt } from './editor-text'

export function isOverEditor({ box }: CellTextEditor, { x, y }: Point): boolean {
  if (!box) return false
  const { clip } = box.geometry
  const isInClip = x >= clip.left && x < clip.right && y >= clip.top && y < clip.bottom
  return isInClip && x >= box.left && x < box.right && y >= box.top && y < box.bottom
}

/** Returns the position in the text that is nearest to the point. */
export function placeAtPoint(editor: CellTextEditor, { x, y }: Point): number {
  const { box, layout } = editor
  if (!box) return editor.caret
  const left = x - box.left - paddingOf(editor)
  return editor.fromLayout(indexAtPoint(layout, left, y - box.top - textTop(editor)))
}

/** Sets the caret if the click count is odd, and selects a word if it is even. */
export function pointerDown(editor: CellTextEditor, point: Point, clickCount: number, extendsSelection = false): void {
  editor.isInBar = false
  const position = placeAtPoint(editor, point)
  if (clickCount % 2 === 0) {
    const { start, end } = wordAt(editor, position)
    editor.select(start, end)
  } else {
    editor.moveTo(position, { selects: extendsSelection })
  }
}

/** Moves the end of the selection to the point. */
export function pointerMove(editor: CellTextEditor, point: Point): void {
  const position = placeAtPoint(editor, point)
  if (position !== editor.caret) editor.select(editor.anchor ?? editor.caret, position)
}
