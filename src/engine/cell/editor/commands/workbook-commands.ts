/**
 * Commands for parts of the workbook that don't belong to selected cells: defined names, protected ranges and goal
 * seek.
 */
import { registerCommands, type RestrictedCommandMethods } from '../../../common/editor/command-table'
import { type GoalSeekResult, notFound } from '../../formula/solver/goal-seek'
import type { NameRecord } from '../../formula/changes/notices'
import { closeCellEditor } from '../../view/book/cell-editing'
import { startGoalSeek } from '../../view/book/goal-seek-request'
import { editDefinedName } from '../../view/book/name-changes'
import {
  changeProtectedRange,
  deleteProtectedRanges,
  type PlacedAccessRange,
} from '../../view/book/protected-range-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const workbookCommands = {
  /** Changes a defined name. Without `from`, a new one is added. */
  zyl_editDefinedName(editor: SpreadsheetEditor, from: NameRecord | undefined, to: NameRecord): void {
    const { view } = editor
    if (view && closeCellEditor(view)) editDefinedName(view, from, to)
  },

  /** Changes a protected range. Without `from` a new one is added, and without `to` the range is deleted. */
  zyl_changeProtectedRange(
    editor: SpreadsheetEditor,
    from: PlacedAccessRange | undefined,
    to: PlacedAccessRange | undefined,
  ): void {
    const { view } = editor
    if (view && closeCellEditor(view)) changeProtectedRange(view, from, to)
  },

  /** Deletes either all of the given protected ranges or none. */
  zyl_deleteProtectedRanges(editor: SpreadsheetEditor, ranges: readonly PlacedAccessRange[]): void {
    const { view } = editor
    if (view && closeCellEditor(view)) deleteProtectedRanges(view, ranges)
  },

  /**
   * Changes the value of `changingCell` until the formula in `formulaCell` gives the target. `done` is called once with
   * the result, unless a restriction forbids the command.
   */
  zyl_startGoalSeek(
    editor: SpreadsheetEditor,
    formulaCell: string,
    target: string,
    changingCell: string,
    done?: (result: GoalSeekResult) => void,
  ): void {
    const { view } = editor
    if (view && closeCellEditor(view)) startGoalSeek(view, formulaCell, target, changingCell, done)
    else done?.(notFound)
  },
}

registerCommands(SpreadsheetEditor, 'edit', workbookCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends RestrictedCommandMethods<typeof workbookCommands> {}
}
