/** Who gets a key that was pressed: a selected drawing, the grid, or the cell editor. */
import { handleEditorKey } from '../cell-editor/editor-keys'
import { handleGridKey } from '../input/grid-keys'
import type { KeyInput } from '../input/key-flags'
import type { BookView } from './book-view'
import { closeCellEditor } from './cell-editing'

declare module '../view-events' {
  interface ViewEvents {
    /** A sum of `KeyFlag` values; 0 when no drawing is selected that takes the key. */
    graphicObjectWindowKeyDown(event: KeyInput): number
  }
}

/** Answers a sum of `KeyFlag` values. */
export function dispatchKeyDown(view: BookView, event: KeyboardEvent): number {
  view.editor.raise('zyl_onBeforeKeyDown', event)
  const flags = view.areKeysEnabled ? routeKey(view, event) : 0
  view.editor.raise('zyl_onKeyDown', event)
  return flags
}

/** The first that takes the key is the only one. */
export function routeKey(view: BookView, event: KeyInput): number {
  const { cellEditor, controller } = view
  const taken = cellEditor.isOpen ? 0 : view.bus.trigger('graphicObjectWindowKeyDown', event)
  if (taken) return taken
  if (controller?.drag) return controller.cancelDragByKey(event)
  if (!cellEditor.isOpen) return handleGridKey(view, event)
  return handleEditorKey(cellEditor, event, {
    commit: move => void closeCellEditor(view, { move }),
    cancel: () => void closeCellEditor(view, { discards: true }),
  })
}
