/** Options that are offered at a cell after a table has grown to include text typed beside it. */
import type { CellPosition } from '../../model/sheet-selection'
import type { CellBox } from '../sheet/cell-geometry'
import type { BookView } from './book-view'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised with the options to show, or with undefined to hide them. */
    zyl_onToggleAutoCorrectOptions: [options: ShownOptions | undefined]
  }
}

export type AutoCorrectOption = 'undoTableExpansion' | 'redoTableExpansion'

export interface AutoCorrectState {
  /** Possible actions, of which the interface offers the first one. */
  readonly options: readonly AutoCorrectOption[]
  readonly cell: CellPosition
  readonly sheetId: string
}

export function isAutoCorrectState(state: unknown): state is AutoCorrectState {
  return typeof state === 'object' && state !== null && 'options' in state && 'cell' in state && 'sheetId' in state
}

interface ShownOptions {
  readonly options: readonly AutoCorrectOption[]
  /** Position of the cell, in layout pixels of the view. */
  readonly rect: CellBox
}

export class AutoCorrectOptions {
  private readonly view: BookView
  private state: AutoCorrectState | undefined

  constructor(view: BookView) {
    this.view = view
  }

  /**
   * Shows these options, or the previous ones if `options` contains none. If `isShown` isn't true, hides them, and also
   * forgets them if `options` is true.
   */
  toggle(isShown: boolean | null | undefined, options: AutoCorrectState | boolean | undefined): void {
    if (isShown) {
      if (typeof options === 'object') this.state = options
      if (this.state) this.tell(this.state)
    } else if (this.state) {
      if (options === true) this.state = undefined
      this.view.editor.raise('zyl_onToggleAutoCorrectOptions', undefined)
    }
  }

  /** Undoes or redoes the growth of the table, and then offers the opposite option. */
  apply(option: AutoCorrectOption): void {
    const { view, state } = this
    if (!state) return
    const isUndo = option === 'undoTableExpansion'
    if (isUndo) view.editor.zyl_undo()
    else view.editor.zyl_redo()
    const next: AutoCorrectOption = isUndo ? 'redoTableExpansion' : 'undoTableExpansion'
    this.toggle(true, { ...state, options: [next, ...state.options.slice(1)] })
  }

  private tell({ options, cell, sheetId }: AutoCorrectState): void {
    const { view } = this
    const isActive = view.workbook.activeSheet?.id === sheetId
    const rect = isActive ? view.activeSheetView.cellRect(cell.column, cell.row) : undefined
    view.editor.raise('zyl_onToggleAutoCorrectOptions', rect && { options, rect })
  }
}
