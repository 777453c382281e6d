/** Undo within the cell editor. Runs are never changed in place, so an undo step only stores the state before it. */
import type { CellFont } from '../../format/cell-font'
import type { CellTextEditor } from './cell-text-editor'
import type { StyledRun } from './editor-runs'

interface EditorState {
  readonly runs: readonly StyledRun[]
  readonly caret: number
  readonly anchor: number | undefined
  readonly pendingFont: Readonly<CellFont> | undefined
  readonly percentSign: CellTextEditor['percentSign']
}

/**
 * Kind of a change. Consecutive changes of the same kind are one undo step. The text that is typed first belongs to the
 * step that opened the editor, but picked references don't.
 */
export type ChangeGroup = 'opening' | 'typing' | 'deleting' | 'composing' | 'picking'

export class EditorHistory {
  readonly undoList: EditorState[] = []
  readonly redoList: EditorState[] = []
  /** Identifies an undo step to which all changes without a group belong while it is set. */
  heldStep: object | undefined
  private group: ChangeGroup | object | undefined

  /** Stores the state before a change. Must be called before each change. */
  record(state: EditorState, kind: ChangeGroup | undefined): void {
    const group = kind ?? this.heldStep
    const joinsOpening = this.group === 'opening' && kind !== undefined && kind !== 'picking'
    const continues = group !== undefined && (group === this.group || joinsOpening)
    if (!continues) this.undoList.push(state)
    this.redoList.length = 0
    this.group = group
  }

  /** Ends the undo step, so that the next change begins a new one. */
  endGroup(): void {
    this.group = undefined
  }

  clear(): void {
    this.undoList.length = this.redoList.length = 0
    this.group = undefined
  }
}

export function stateOf({ runs, caret, anchor, pendingFont, percentSign }: CellTextEditor): EditorState {
  return { runs, caret, anchor, pendingFont, percentSign }
}

/** Restores the last state of `source`, and adds the current state to `target`. Returns false if `source` is empty. */
export function undoRedoStep(editor: CellTextEditor, source: EditorState[], target: EditorState[]): boolean {
  const state = source.pop()
  if (!state) return false
  target.push(stateOf(editor))
  editor.history.endGroup()
  Object.assign(editor, state)
  editor.textChanged()
  return true
}
