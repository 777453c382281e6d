/** Undo inside of the cell editor. Texts never change in place, so a step is the state before it. */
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

/** Changes that go on with the one before belong to its step; what is typed first, in whatever way, to that of opening the editor. */
export type ChangeGroup = 'opening' | 'typing' | 'deleting' | 'composing' | 'picking'

export class EditorHistory {
  readonly undoList: EditorState[] = []
  readonly redoList: EditorState[] = []
  /** While it is there, changes without a group become one step, which it stands for. */
  heldStep: object | undefined
  private group: ChangeGroup | object | undefined

  /** To be called before a change. */
  record(state: EditorState, kind: ChangeGroup | undefined): void {
    const group = kind ?? this.heldStep
    const goesOn = group !== undefined && (group === this.group || (kind !== undefined && this.group === 'opening'))
    if (!goesOn) this.undoList.push(state)
    this.redoList.length = 0
    this.group = group
  }

  /** The next change begins a step of its own. */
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

/** Goes back to the last state of one list, and keeps the present one in the other. False when there is none. */
export function undoRedoStep(editor: CellTextEditor, source: EditorState[], target: EditorState[]): boolean {
  const state = source.pop()
  if (!state) return false
  target.push(stateOf(editor))
  editor.history.endGroup()
  Object.assign(editor, state)
  editor.textChanged()
  return true
}
