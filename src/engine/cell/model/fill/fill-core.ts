/** Fills a block of cells with the contents of another block, line by line, and continues its values as series. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import type { CellFormat } from '../../format/cell-format'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import { replaceFormat } from '../cells/cell-changes'
import { attachFormula, copySingleFormula } from '../cells/cell-formula'
import { cellSeams } from '../cells/cell-seams'
import { type CellValue, CellValueData, emptyValue } from '../cells/cell-value'
import { changeWithHistory, setValueData } from '../cells/cell-values'
import { isRowFiltered } from '../lines/filtered-rows'
import { addMerge, removeMerge } from '../range/area-changes'
import { cutsArrayFormula } from '../range/refused-contents'
import { changeCellFormats } from '../range/cell-formats'
import { getLineFormat, replaceLineFormat } from '../range/line-formats'
import { formatAsProtected } from '../protection/sheet-protection'
import type { Range } from '../range/range'
import { countReferences } from '../structure/copied-cells'
import type { Worksheet } from '../worksheet'
import type { FillDateUnit } from './date-steps'
import { FillCollector, type NextItem, type SourceCell } from './fill-collector'
import { fillWithFormula } from './filled-formulas'
import { fillWithValues } from './filled-values'
import type { FillTarget } from './merged-area-check'

interface FillJob {
  readonly source: Range
  readonly targetSheet: Worksheet
  readonly fill: FillTarget
  /** Whether only formats and merged areas are copied. */
  readonly formatsOnly?: boolean
  /** Whether values are repeated instead of continued as series. */
  readonly isCopy?: boolean
  readonly isVertical: boolean
  /** Whether the target is above or to the left of the source, and is filled from its end. */
  readonly isBackwards?: boolean
  readonly dateUnit?: FillDateUnit | undefined
}

/**
 * Fills the target with the source cells. Has to be called in an action. Rows that are hidden by a filter are skipped.
 */
export function fillCells({ source, targetSheet, fill, ...options }: FillJob): void {
  const { isVertical, isBackwards = false, isCopy = false, formatsOnly = false, dateUnit } = options
  const sheets = [source.sheet, targetSheet]
  const from = usedPart(source.rectangle, sheets)
  const target = usedPart(fill.target, sheets)
  source.sheet.workbook.dependencyGraph.flushReparseQueues()
  const collector = collectSource(source.sheet, from, isVertical, isBackwards)
  collector.dateUnit = dateUnit
  if (!isCopy && !formatsOnly) collector.buildSeries()

  const merges = repeatedMerges(fill, source.rectangle, target, isBackwards)
  for (const merge of fill.targetMerges)
    if (!merges.some(other => other.isEqual(merge))) removeMerge(targetSheet, merge)
  copyLineFormats(source, targetSheet, fill.target, isBackwards)
  const rows = visibleRows(targetSheet, target)
  const columns = numbersFrom(target.c1, target.c2)
  const [lines, positions] = isVertical ? [columns, rows] : [rows, columns]
  if (isBackwards) positions.reverse()
  lines.forEach((line, i) => {
    const strip = isVertical
      ? new CellRectangle(line, target.r1, line, target.r2)
      : new CellRectangle(target.c1, line, target.c2, line)
    collector.startLine(i % collector.lineCount)
    const items = positions.flatMap(() => collector.nextItem() ?? [])
    // If no cells are skipped, all cells of the line can be changed at once.
    const isWhole = items.length === strip.width * strip.height
    const isFilled =
      formatsOnly || (isWhole && fillAtOnce(targetSheet, strip, isBackwards ? items.toReversed() : items))
    const format = items[0]?.cell.format
    if (isWhole && isFilled && items.every(item => item.cell.format === format)) {
      changeCellFormats(targetSheet, strip, before => formatAsProtected(targetSheet, before, format), { creates: true })
      return
    }
    items.forEach((item, index) => {
      const position = positions[index]!
      const [row, column] = isVertical ? [position, line] : [line, position]
      targetSheet.changeCell(row, column, cell => {
        if (!isFilled) putContent(cell, item.cell, item.value)
        replaceFormat(cell, formatAsProtected(targetSheet, cell.format, item.cell.format))
      })
    })
  })
  if (!formatsOnly) cellSeams.contentsChanged(targetSheet, target)
  // If rows were skipped, the merged areas would not fit.
  if (rows.length === target.height) for (const merge of merges) addMerge(targetSheet, merge)
}

/** Returns the range without the unused end of whole rows and columns, where none of the sheets has cells. */
function usedPart(range: CellRectangle, sheets: readonly Worksheet[]): CellRectangle {
  const { r1, c1, r2, c2 } = range
  const lastRow = Math.max(r1, ...sheets.map(({ cellRowCount }) => cellRowCount - 1))
  const lastColumn = Math.max(c1, ...sheets.map(({ cellColumnCount }) => cellColumnCount - 1))
  return new CellRectangle(
    c1,
    r1,
    range.width > lastSheetColumn ? Math.min(c2, lastColumn) : c2,
    range.height > lastSheetRow ? Math.min(r2, lastRow) : r2,
  )
}

function numbersFrom(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, i) => first + i)
}

function visibleRows(sheet: Worksheet, { r1, r2 }: CellRectangle): number[] {
  return numbersFrom(r1, r2).filter(row => !isRowFiltered(sheet, row))
}

function collectSource(
  sheet: Worksheet,
  from: CellRectangle,
  isVertical: boolean,
  isBackwards: boolean,
): FillCollector {
  const rows = visibleRows(sheet, from)
  const collector = new FillCollector(isVertical, isBackwards, { width: from.width, height: rows.length })
  rows.forEach((row, i) => {
    sheet.visitEveryCell(new CellRectangle(from.c1, row, from.c2, row), cell => {
      collector.addItem(i, cell.column - from.c1, sourceCell(cell))
    })
  })
  return collector
}

/**
 * Returns the parts of a cell that a fill copies. An array formula over several cells is copied as values. Cells that
 * only show further results of a dynamic array formula count as empty, because its copy fills them by itself.
 */
function sourceCell({ row, column, value, format, formula }: Cell): SourceCell {
  const { array } = formula ?? {}
  const isArrayPart = array !== undefined && !array.wantedRange && !array.range.isOneCell()
  const isSpilled = array?.wantedRange !== undefined && !array.base.containsCell(row, column)
  return {
    row,
    column,
    value: isSpilled ? emptyValue : value,
    format,
    formula: isArrayPart || isSpilled ? undefined : formula,
  }
}

function putContent(cell: Cell, { row, column, formula, value }: SourceCell, next: CellValue = value): void {
  if (formula) {
    const copy = copySingleFormula({ formula, row, column }, cell)
    changeWithHistory(cell, () => attachFormula(cell, copy))
  } else if (!cell.value.isEqual(next) || cell.formula) {
    setValueData(cell, new CellValueData(next))
  }
}

/**
 * Fills all cells of a line with one change: copies of one formula become a shared formula. Returns false if nothing
 * was filled, for example because formulas differ or a copy would lose references.
 */
function fillAtOnce(sheet: Worksheet, strip: CellRectangle, items: readonly NextItem[]): boolean {
  // Replacing this line alone would cut an array formula. Filling a further line will replace the rest of it.
  if (cutsArrayFormula(sheet, strip)) return false
  if (!items.some(item => item.cell.formula)) {
    const values = items.map(({ cell, value }) => value ?? cell.value)
    fillWithValues(sheet, strip, values)
    return true
  }
  const { cell } = items[0]!
  const { formula } = cell
  if (!formula || formula.array || strip.isOneCell() || items.some(item => item.cell !== cell)) return false
  // Cells with a shared formula would all read the same table column, but each copy has to read the next one.
  if (strip.width > 1 && formula.stack.some(namesTableColumn)) return false
  const copy = copySingleFormula(
    { formula, row: cell.row, column: cell.column },
    { sheet, row: strip.r1, column: strip.c1 },
  )
  if (!copy || countReferences(copy.stack) < countReferences(formula.stack)) return false
  fillWithFormula(sheet, strip, copy)
  return true
}

function namesTableColumn(entry: StackEntry): boolean {
  return typeof entry === 'object' && entry.type === OperandType.Table && entry.selection.columns.length > 0
}

/** Copies the formats of whole rows and columns, which also apply to their empty cells. */
function copyLineFormats(
  { sheet, rectangle, kind }: Range,
  targetSheet: Worksheet,
  target: CellRectangle,
  isBackwards: boolean,
): void {
  const { RangeRow, RangeCol, RangeMax } = c_oZylSelectionType
  const targetKind = target.getType()
  const formatOf = (isRow: boolean, index: number): CellFormat | undefined => {
    const isWhole = kind === (isRow ? RangeRow : RangeCol) || kind === RangeMax
    if (isWhole) return getLineFormat(sheet, { index, isRow })
    const [row, column] = isRow ? [index, rectangle.c1] : [rectangle.r1, index]
    return sheet.visitCell(row, column, cell => cell?.format)
  }
  const copy = (
    isRow: boolean,
    [first, last]: readonly [number, number],
    [from, to]: readonly [number, number],
  ): void => {
    const count = to - from + 1
    for (let index = first; index <= last; index++) {
      const distance = isBackwards ? (last - index) % count : (index - first) % count
      const format = formatOf(isRow, isBackwards ? to - distance : from + distance)
      const line = { index, isRow }
      replaceLineFormat(targetSheet, line, formatAsProtected(targetSheet, getLineFormat(targetSheet, line), format))
    }
  }
  if (targetKind === RangeCol) copy(false, [target.c1, target.c2], [rectangle.c1, rectangle.c2])
  if (targetKind === RangeRow) copy(true, [target.r1, target.r2], [rectangle.r1, rectangle.r2])
}

/**
 * Returns the source's merged areas, repeated as often as the target has room for them. `used` is the part of the
 * target in which cells are filled.
 */
function repeatedMerges(
  { target: whole, sourceMerges }: FillTarget,
  source: CellRectangle,
  used: CellRectangle,
  isBackwards: boolean,
): readonly CellRectangle[] {
  const { width, height } = source
  // Whole rows and columns would have room for too many merged areas, so only their used part counts.
  const lastColumn = whole.width > width ? used.c2 : whole.c2
  const target = new CellRectangle(whole.c1, whole.r1, lastColumn, whole.height > height ? used.r2 : whole.r2)
  // If the fill runs backwards, an incomplete repetition is at the start of the target.
  const firstRow = isBackwards ? target.r2 + 1 - Math.ceil(target.height / height) * height : target.r1
  const firstColumn = isBackwards ? target.c2 + 1 - Math.ceil(target.width / width) * width : target.c1
  const merges: CellRectangle[] = []
  for (const { r1, c1, r2, c2 } of sourceMerges) {
    for (let row = firstRow - source.r1; row + r1 <= target.r2; row += height) {
      for (let column = firstColumn - source.c1; column + c1 <= target.c2; column += width) {
        const merge = new CellRectangle(c1 + column, r1 + row, c2 + column, r2 + row)
        if (target.contains(merge)) merges.push(merge)
      }
    }
  }
  return merges
}
