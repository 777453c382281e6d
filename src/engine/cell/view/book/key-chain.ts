/** Sends a pressed key to a selected drawing, the grid or the cell editor. */
import { handleEditorKey } from '../cell-editor/editor-keys'
import { handleGridKey, moveSelectionByKey } from '../input/grid-keys'
import type { KeyInput } from '../input/key-flags'
import type { BookView } from './book-view'
import { closeCellEditor } from './cell-editing'

declare module '../view-events' {
  interface ViewEvents {
    /**
     * Called for every pressed key while no cell is edited. Returns a sum of `KeyFlag` values, or 0 if no selected
     * drawing handles the key.
     */
    graphicObjectWindowKeyDown(event: KeyInput): number
  }
}

/** Handles a key event of the page. Returns a sum of `KeyFlag` values. */
export function dispatchKeyDown(view: BookView, event: KeyboardEvent): number {
  view.editor.raise('zyl_onBeforeKeyDown', event)
  const flags = view.areKeysEnabled ? routeKey(view, event) : 0
  view.editor.raise('zyl_onKeyDown', event)
  return flags
}

/** Passes a key to the first part of the view that handles it. Returns a sum of `KeyFlag` values. */
export function routeKey(view: BookView, event: KeyInput): number {
  const { cellEditor, controller } = view
  const flags = cellEditor.isOpen ? 0 : view.bus.trigger('graphicObjectWindowKeyDown', event)
  if (flags) return flags
  if (controller?.drag) return controller.cancelDragByKey(event)
  if (!cellEditor.isOpen) return handleGridKey(view, event)
  return handleEditorKey(cellEditor, event, {
    isSheetRightToLeft: view.activeSheetView.isRightToLeft,
    commit: move => void closeCellEditor(view, { move }),
    cancel: () => void closeCellEditor(view, { discards: true }),
    undo: () => view.editor.pastes.runAfter(() => cellEditor.isOpen && cellEditor.undo()),
    redo: () => view.editor.pastes.runAfter(() => cellEditor.isOpen && cellEditor.redo()),
    pick() {
      // A new reference is searched from the edited cell, and not from the cells picked before.
      if (!cellEditor.picked) view.picked = undefined
      moveSelectionByKey(view, event)
    },
  })
}
