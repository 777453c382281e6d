/** Changes the page breaks that were set by the user or by a pivot table. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { registerDataRecords } from '../history/data-classes'
import { fromTo } from '../history/undo-data'
import { registerStructureFollower, restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { PageBreak, type PageBreakList } from './page-break-list'

registerDataRecords(63, PageBreak)

function listOf({ rowBreaks, columnBreaks }: Worksheet, isColumn: boolean): PageBreakList {
  return isColumn ? columnBreaks : rowBreaks
}

type BreakPlace = Pick<PageBreak, 'id' | 'min' | 'max' | 'manual' | 'pivot'>

/**
 * Changes the page break before the row or column `from`. If `to` is undefined, the break is removed. If there is no
 * such break, or `from` is undefined, a new one is added.
 */
export function changePageBreak(
  sheet: Worksheet,
  isColumn: boolean,
  from: number | undefined,
  to: Partial<BreakPlace> | undefined,
): void {
  const before = from === undefined ? undefined : listOf(sheet, isColumn).find(from)
  const after = to && new PageBreak({ ...before?.toObject(), ...to, isColumn })
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => recordBreak(sheet, before, after))
  sheet.workbook.eventBus.trigger('onChangePageSetupProps', sheet.id)
}

export function removeAllPageBreaks(sheet: Worksheet): void {
  const { rowBreaks, columnBreaks, workbook } = sheet
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const pageBreak of [...rowBreaks.all, ...columnBreaks.all]) recordBreak(sheet, pageBreak, undefined)
  })
  workbook.eventBus.trigger('onChangePageSetupProps', sheet.id)
}

type Break = Readonly<PageBreak> | undefined

function recordBreak(sheet: Worksheet, from: Break, to: Break): void {
  if (from === to || (from && to?.isEqual(from))) return
  // There may already be a break at the new position.
  const replaced = to && listOf(sheet, to.isColumn ?? false).find(to.id ?? 0)
  if (replaced && replaced.id !== from?.id) recordBreak(sheet, replaced, undefined)
  sheet.workbook.history.addChange(ZylCH.Sheet.PageBreakChanged, sheet.id, undefined, fromTo(from, to))
  replaceBreak(sheet, from, to)
}

export function replaceBreak(sheet: Worksheet, from: Break, to: Break): void {
  if (from) listOf(sheet, from.isColumn ?? false).remove(from.id ?? 0)
  if (to) listOf(sheet, to.isColumn ?? false).add(to)
}

/** Moves page breaks together with the rows or columns after them. If these are deleted, the breaks are removed. */
function shiftBreaks(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void {
  const isColumn = offset.rows === 0
  if (isColumn ? block.height <= lastSheetRow : block.width <= lastSheetColumn) return
  const list = listOf(sheet, isColumn)
  const lost: Readonly<PageBreak>[] = []
  const shifted = list.all.flatMap(pageBreak => {
    const { id = 0 } = pageBreak
    const line = isColumn ? new CellRectangle(id, 0, id, lastSheetRow) : new CellRectangle(0, id, lastSheetColumn, id)
    const shiftedLine = line.shift(block, offset)
    if (shiftedLine === line) return pageBreak
    if (!shiftedLine) {
      lost.push(pageBreak)
      return []
    }
    const moved: PageBreak = pageBreak.copy()
    moved.id = isColumn ? shiftedLine.c1 : shiftedLine.r1
    return moved
  })
  list.set(shifted)
  if (lost.length > 0) restoreOnUndo(sheet, () => lost.forEach(pageBreak => list.add(pageBreak)))
}

registerStructureFollower({ shift: shiftBreaks })
