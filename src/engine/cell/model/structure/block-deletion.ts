/**
 * Deletion of several blocks of cells one above the other, such as the rows that a filter shows. Formulas are adjusted
 * to all deletions at once, because there can be thousands of blocks and of formulas.
 */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { bool } from '../../../common/base/records/records'
import { joinedDeletion } from '../../formula/changes/joined-deletion'
import { CellRectangle } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { KeptHere, registerDataClass } from '../history/data-classes'
import type { Worksheet } from '../worksheet'
import { shiftOffset } from './cell-shift'
import { deleteCells, shiftRecorded } from './insert-delete'
import { keepMergedContents } from './merged-contents'
import { refuseShift } from './structure-checks'

/** Start or end of several recorded deletions after which formulas are adjusted only once. */
export class JoinedDeletionMark {
  readonly blocks: readonly CellRectangle[]
  readonly isStart: boolean

  constructor(blocks: readonly CellRectangle[], isStart: boolean) {
    this.blocks = blocks
    this.isStart = isStart
  }
}

registerDataClass(67, JoinedDeletionMark, { blocks: new KeptHere<readonly CellRectangle[]>(), isStart: bool })

/** Delays the adjustment of formulas from the first of the deletions until after the last one. */
export function applyMark({ id, workbook }: Worksheet, { blocks, isStart }: JoinedDeletionMark, isUndo: boolean): void {
  if (isStart === isUndo) workbook.dependencyGraph.finishShifts()
  else workbook.dependencyGraph.beginShifts(id, blocks, { isReversed: isUndo })
}

/**
 * Deletes the blocks and moves the cells below them up. The blocks must have the same columns, not overlap and be
 * sorted by rows. Returns `No`, or an error after which the caller has to revert the action.
 */
export function deleteBlocks(sheet: Worksheet, blocks: readonly CellRectangle[]): ErrorId {
  const { No } = c_oZylError.ID
  const fromEnd = blocks.toReversed()
  if (blocks.length < 2 || !keepsTables(sheet, blocks)) {
    for (const block of fromEnd) {
      const error = deleteCells(sheet, block, 'up')
      if (error) return error
    }
    return No
  }
  const offsetOf = (block: CellRectangle) => shiftOffset(block, true, false)
  for (const block of fromEnd) {
    const error = refuseShift(sheet, block, offsetOf(block))
    if (error !== undefined) return error
  }
  const { dependencyGraph, history } = sheet.workbook
  const mark = (isStart: boolean): void => {
    history.addChange(ZylCH.Sheet.DeletionsJoined, sheet.id, undefined, new JoinedDeletionMark(blocks, isStart))
  }
  history.runAction(ActionDescription.Unnamed, () => {
    keepMergedContents(sheet, blocks)
    dependencyGraph.beginShifts(sheet.id, blocks)
    const start = history.itemCount
    mark(true)
    try {
      history.runAction(ActionDescription.Unnamed, () => {
        for (const block of fromEnd) shiftRecorded(sheet, block, offsetOf(block))
      })
    } catch (error) {
      dependencyGraph.cancelShifts(sheet.id)
      throw error
    }
    // The changes of formulas are recorded in front of the deletions, so that undo reverts them when all cells are
    // back.
    history.recordAt(start, () => dependencyGraph.finishShifts())
    mark(false)
  })
  return No
}

/**
 * Whether all tables keep their header and some of their rows, and the sheet's own filter keeps its header. Otherwise
 * formulas change together with a table, so they have to be up to date after each deletion.
 */
function keepsTables({ id, tables, autoFilter }: Worksheet, blocks: readonly CellRectangle[]): boolean {
  const movement = joinedDeletion(id, blocks)
  const remains = (range: CellRectangle | undefined): boolean =>
    range === undefined || movement.follow({ sheetId: id, range }) !== undefined
  const headerOf = ({ c1, r1, c2 }: CellRectangle): CellRectangle => new CellRectangle(c1, r1, c2, r1)
  return (
    remains(autoFilter?.ref && headerOf(autoFilter.ref)) &&
    tables.every(
      ({ ref, hasHeaderRow, dataRange }) => remains(dataRange) && (!hasHeaderRow || remains(ref && headerOf(ref))),
    )
  )
}
