import type { CBlockContainer } from '../../../word/blocks/block-container'
import { moveCursorToStart } from '../../../word/blocks/container-cursor'
import { getTableAtCursor } from '../../../word/blocks/property-queries'
import { Table } from '../../../word/tables/table'
import { CTableFrame } from '../objects/table-frame'
import { runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from './controller'
import { removeSelectedDrawings } from './remove-drawings'
import { getSelectedDrawings } from './selection'
import { getEditedText, selectionLevel } from './text-target'

/** The text that holds the table which commands are about: the one with the cursor, or the only selected one. */
export function findDrawnTable(controller: GraphicObjectsController): CBlockContainer | undefined {
  const edited = getEditedText(controller)
  if (edited) return getTableAtCursor(edited) instanceof Table ? edited : undefined
  const [drawing, ...others] = getSelectedDrawings(controller)
  return drawing instanceof CTableFrame && drawing.table && others.length === 0 ? drawing.content : undefined
}

export type TableStep = (table: Table, text: CBlockContainer) => unknown

interface TableOptions {
  readonly selectsAll?: boolean
  /** Of the undo step. */
  readonly description: number
}

/**
 * One step about the table with the cursor. Where only its frame is selected, it is about the first cell, or with `selectsAll` about
 * all. A step that answers false leaves nothing of the table: the frame goes.
 */
export function changeDrawnTable(
  controller: GraphicObjectsController,
  step: TableStep,
  { selectsAll = false, description }: TableOptions,
): boolean {
  const text = findDrawnTable(controller)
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
    if (step(table, text) !== false && table.rows.length > 0) return
    level.activeText = undefined
    removeSelectedDrawings(controller)
  }
  return runSelectionCommand(controller, change, { description }) === true
}
