import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { moveCursorToStart } from '../../../../word/blocks/container-cursor'
import { getTableAtCursor } from '../../../../word/blocks/property-queries'
import { Table } from '../../../../word/tables/table'
import { CTableFrame } from '../../objects/table-frame'
import { runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { removeSelectedDrawings } from './remove-drawings'
import { getSelectedDrawings } from '../selection/selection'
import { fitShape } from '../text/text-commands'
import { getEditedText, selectionLevel } from '../text/text-target'

/**
 * Returns the text that contains the table to which commands apply: the one with the cursor, or the only selected one.
 * Returns undefined if there is no such table.
 */
export function findTextWithTable(controller: GraphicObjectsController): CBlockContainer | undefined {
  const edited = getEditedText(controller)
  if (edited) return getTableAtCursor(edited) instanceof Table ? edited : undefined
  const [drawing, ...others] = getSelectedDrawings(controller)
  return drawing instanceof CTableFrame && drawing.table && others.length === 0 ? drawing.content : undefined
}

/** Changes a table in its text. The table is removed if the step returns `false`. */
export type TableStep = (table: Table, text: CBlockContainer) => unknown

interface TableOptions {
  readonly selectsAll?: boolean
  /** Name of the undo step. */
  readonly description: number
}

/**
 * Changes the table with the cursor, as one undo step. If only the frame of a table is selected, the step applies to
 * the first cell, or with `selectsAll` to all cells. If the step returns false or leaves no rows, the frame is removed.
 */
export function changeDrawnTable(
  controller: GraphicObjectsController,
  step: TableStep,
  { selectsAll = false, description }: TableOptions,
): boolean {
  const text = findTextWithTable(controller)
  if (!text) return false
  const change = (): void => {
    const level = selectionLevel(controller)
    if (!level.activeText) {
      const [frame] = level.selectedDrawings
      moveCursorToStart(text)
      level.activeText = frame
      if (selectsAll) text.content[0]?.selectAll(1)
    }
    const table = getTableAtCursor(text)
    if (!(table instanceof Table)) return
    if (step(table, text) !== false && table.rows.length > 0) {
      if (level.activeText) fitShape(controller, level.activeText)
      return
    }
    level.activeText = undefined
    removeSelectedDrawings(controller)
  }
  return runSelectionCommand(controller, change, { description }) === true
}
