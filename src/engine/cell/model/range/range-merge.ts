/** Merging and unmerging of cells. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { HorizontalAlign } from '../../format/cell-alignment'
import { CellBorder } from '../../format/cell-border'
import type { CellFormat } from '../../format/cell-format'
import { alignmentProperties, type FormatHolder, formatProperties, StyleManager } from '../../format/style-manager'
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { getValueData } from '../cells/cell-changes'
import type { CellValueData } from '../cells/cell-value'
import { setValueData } from '../cells/cell-values'
import type { SheetHyperlink } from '../sheet-hyperlink'
import { sheetSeams } from '../sheet-seams'
import type { Worksheet } from '../worksheet'
import { addLink, addMerge, removeLink, removeMerge } from './area-changes'
import { changeCellFormats } from './cell-formats'
import { clearContents } from './cell-removal'
import type { Range } from './range'
import { edgesAndInside } from './range-borders'
import { refuseContentsByFollowers } from './refused-contents'

/** Way of merging cells. "across" merges each row separately. */
export type MergeKind = 'all' | 'centred' | 'across'

/**
 * Merges the cells of a range. The merged area gets the value and format of the first filled cell in row order and
 * keeps its outer borders. The other values are removed. Returns `No`, or the error because of which nothing was
 * merged.
 */
export function mergeCells({ sheet, rectangle }: Range, kind: MergeKind = 'all'): ErrorId {
  const error = refuseMerge(sheet, rectangle)
  if (error !== undefined) return error
  const { c1, r1, c2, r2 } = rectangle
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (kind !== 'across') {
      mergeArea(sheet, rectangle, kind === 'centred')
      return
    }
    // In whole columns the rows below the last used row aren't merged.
    const lastRow = r2 === lastSheetRow ? Math.max(r1, sheet.cellRowCount - 1) : r2
    for (let row = r1; row <= lastRow; row++) mergeArea(sheet, new CellRectangle(c1, row, c2, row), false)
  })
  return c_oZylError.ID.No
}

/** Splits all merged areas that the range touches into single cells. */
export function unmergeCells({ sheet, rectangle }: Range): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const { range } of sheet.merges.meeting(rectangle)) removeMerge(sheet, range)
  })
}

function refuseMerge(sheet: Worksheet, range: CellRectangle): ErrorId | undefined {
  const { ArrayFormulaCutError, MergedAreaCutError, TableCutError } = c_oZylError.ID
  const isTouched = (other: CellRectangle): boolean => other.intersects(range)
  if (sheetSeams.getTableRanges(sheet).some(isTouched)) return TableCutError
  const error = refuseContentsByFollowers(sheet, range)
  if (error !== undefined) return error
  for (const { array, sheet: on } of sheet.workbook.dependencyGraph.arrayFormulas) {
    // A formula result that could fill more cells, but fills only one, is treated like any value.
    const isSpread = array !== undefined && !(array.wantedRange && array.range.isOneCell())
    if (isSpread && on === sheet && isTouched(array.range) && !range.isOneCell()) return ArrayFormulaCutError
  }
  return sheet.merges.crossing(range).length > 0 ? MergedAreaCutError : undefined
}

interface KeptCell {
  readonly row: number
  readonly column: number
  readonly data: CellValueData
  readonly format: CellFormat | undefined
}

function mergeArea(sheet: Worksheet, area: CellRectangle, isCentred: boolean): void {
  if (area.isOneCell()) return
  const keptCell = sheet.visitExistingCells(area, (cell): KeptCell | undefined => {
    const { row, column, format } = cell
    return cell.isEmpty() ? undefined : { row, column, data: getValueData(cell), format }
  })
  keepOneLink(sheet, area, keptCell)
  for (const others of area.difference(new CellRectangle(area.c1, area.r1))) clearContents(sheet, others)
  const format = sheet.changeCell(area.r1, area.c1, first => {
    if (keptCell && (keptCell.row !== area.r1 || keptCell.column !== area.c1)) setValueData(first, keptCell.data)
    return keptCell ? keptCell.format : first.format
  })
  shareFormat(sheet, area, format, isCentred)
  for (const { range } of sheet.merges.inside(area)) if (!range.isEqual(area)) removeMerge(sheet, range)
  addMerge(sheet, area)
}

/** Extends the link of the kept cell to the whole area and removes all other links inside the area. */
function keepOneLink(sheet: Worksheet, area: CellRectangle, keptCell: KeptCell | undefined): void {
  const links = sheet.hyperlinks.inside(area)
  const isKept = ({ range }: { readonly range: CellRectangle }): boolean =>
    keptCell !== undefined && range.containsCell(keptCell.row, keptCell.column)
  const link: Readonly<SheetHyperlink> | undefined = links.find(isKept)?.data
  if (links.length === 0 || (links.length === 1 && links[0]!.range.isEqual(area))) return
  for (const { range, data } of links) removeLink(sheet, range, data)
  if (link) addLink(sheet, area, link)
}

/** Gives all cells of the merged area the same format, but keeps their borders at the edges of the area. */
function shareFormat(sheet: Worksheet, area: CellRectangle, format: CellFormat | undefined, isCentred: boolean): void {
  // Whole rows and columns have too many cells to create a record for each one.
  const creates = area.getType() === c_oZylSelectionType.RangeCells
  for (const part of edgesAndInside(area)) {
    const formatFor = (before: CellFormat | undefined): CellFormat | undefined => {
      const holder: FormatHolder = { format }
      if (isCentred) StyleManager.setFormatProperty(holder, alignmentProperties.horizontal, HorizontalAlign.center)
      const lines = edgeLines(before?.border, part, area)
      if (lines ?? format?.border) {
        StyleManager.setFormatProperty(holder, formatProperties.border, lines ?? new CellBorder())
      }
      return holder.format
    }
    changeCellFormats(sheet, part, formatFor, { creates })
  }
}

/** Returns the sides of the border that lie on the edges of the area, or undefined if there are none. */
function edgeLines(
  border: Readonly<CellBorder> | undefined,
  part: CellRectangle,
  { r1, c1, r2, c2 }: CellRectangle,
): CellBorder | undefined {
  if (!border) return undefined
  const lines = new CellBorder()
  if (part.c1 === c1) lines.start = border.start
  if (part.c2 === c2) lines.end = border.end
  if (part.r1 === r1) lines.top = border.top
  if (part.r2 === r2) lines.bottom = border.bottom
  return lines.isEmpty() ? undefined : lines
}
