/** Sorting of the rows or columns of a range. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellBorder } from '../../format/cell-border'
import { formatProperties } from '../../format/style-manager'
import { compareTexts } from '../../formula/comparisons'
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { setFormatPart } from '../cells/cell-changes'
import { cellSeams } from '../cells/cell-seams'
import { textOfRuns } from '../cells/cell-value'
import { isRowFiltered } from '../lines/filtered-rows'
import { ZylCH } from '../history/change-kinds'
import { LostCells, ReorderData } from '../history/undo-data'
import { callFollowers } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { LineOrder, reorderLines } from './line-order'
import { Range } from './range'
import { refuseContentsByFollowers } from './refused-contents'

/** One sort key. Rows (or columns) that are equal in this level are sorted by the next one. */
interface SortLevel {
  /** Index of the column whose cells are compared, or of the row if columns are sorted. */
  readonly line: number
  readonly isDescending?: boolean
  /**
   * Condition that is used instead of the values, to sort by colour or icon. Matching cells come first, or last if
   * `isDescending` is set.
   */
  readonly matches?: (cell: CellAccess | undefined, row: number, column: number) => boolean
}

interface SortOptions {
  readonly byColumns?: boolean
  /** Whether lower case comes before upper case in texts that are otherwise equal. */
  readonly isCaseSensitive?: boolean
  /** Parts of the range that are sorted, each by itself. By default, the range is sorted as a whole. */
  readonly parts?: readonly CellRectangle[]
}

/**
 * Returns the reason why the range can't be sorted, or undefined if it can. Merged areas are only allowed if they have
 * the same size and fill the range.
 */
export function refuseSort({ sheet, rectangle }: Range): ErrorId | undefined {
  const { ArrayFormulaCutError, SortMergedCellsError } = c_oZylError.ID
  const error = refuseContentsByFollowers(sheet, rectangle)
  if (error !== undefined) return error
  for (const { array, sheet: on } of sheet.workbook.dependencyGraph.arrayFormulas) {
    if (on === sheet && array && !array.range.isOneCell() && array.range.intersects(rectangle)) {
      return ArrayFormulaCutError
    }
  }
  return unitOf(sheet, rectangle) ? undefined : SortMergedCellsError
}

/**
 * Returns the first of the equal merged areas that fill the range, or one cell if nothing is merged. Returns undefined
 * if merged areas are unequal or leave gaps.
 */
function unitOf(sheet: Worksheet, range: CellRectangle): CellRectangle | undefined {
  const merges = sheet.merges.meeting(range)
  const [first] = merges
  if (!first) return new CellRectangle(range.c1, range.r1)
  const { width, height } = first.range
  const isFilled = merges.length * width * height === range.width * range.height
  const isAligned = merges.every(({ range: area }) => {
    const isEqual = area.width === width && area.height === height && range.contains(area)
    return isEqual && (area.r1 - range.r1) % height === 0 && (area.c1 - range.c1) % width === 0
  })
  return isFilled && isAligned ? first.range : undefined
}

/**
 * Sorts a range and returns the new order, or undefined if nothing has moved or `refuseSort` returns an error. Rows
 * hidden by a filter keep their position. Empty cells come last. Equal rows or columns keep their order.
 */
export function sortRange(range: Range, levels: readonly SortLevel[], options?: SortOptions): ReorderData | undefined {
  const order = findOrder(range, levels, options)
  return order && applyOrder(range, order)
}

/** Returns the new order, or undefined if the rows or columns are already sorted or can't be moved. */
function findOrder({ sheet, rectangle }: Range, levels: readonly SortLevel[], options: SortOptions = {}) {
  const { byColumns = false, parts = [rectangle] } = options
  const from: number[] = []
  const to: number[] = []
  for (const part of parts) {
    const unit = refuseSort(new Range(sheet, part)) === undefined ? unitOf(sheet, part) : undefined
    if (!unit) return undefined
    const [size, breadth, first] = byColumns ? [unit.width, unit.height, part.r1] : [unit.height, unit.width, part.c1]
    const lines = sortedLines(sheet, part, size, byColumns)
    const keys = levels.map(level => {
      // Only the first cell of a merged area has a value.
      const line = level.line - ((level.line - first) % breadth)
      return keysOf(sheet, lines, { ...level, line }, options)
    })
    sortLines(lines, keys).forEach((source, i) => {
      if (source === i) return
      for (let line = 0; line < size; line++) {
        from.push(lines[source]! + line)
        to.push(lines[i]! + line)
      }
    })
  }
  return from.length > 0 ? new LineOrder(rectangle, from, to, byColumns) : undefined
}

function applyOrder({ sheet, rectangle: range }: Range, order: LineOrder): ReorderData {
  const { history } = sheet.workbook
  return history.runAction(ActionDescription.Unnamed, () => {
    const before = reorderLines(sheet, order)
    const { from, to, byColumns } = order
    const data = new ReorderData({ range, from, to, byColumns, lost: before && new LostCells(before) })
    history.addChange(ZylCH.Sheet.RangeSorted, sheet.id, range, data)
    callFollowers(sheet, true, follower => follower.reorder?.(sheet, order))
    cellSeams.contentsChanged(sheet, range)
    return data
  })
}

/**
 * Returns the rows or columns to sort. Only the first one of merged rows or columns is included. Rows hidden by a
 * filter are left out, and so are rows and columns after the last used cell, because they are empty.
 */
function sortedLines(
  sheet: Worksheet,
  { r1, c1, r2, c2 }: CellRectangle,
  size: number,
  byColumns: boolean,
): readonly number[] {
  const [first, last] = byColumns
    ? [c1, Math.min(c2, sheet.cellColumnCount - 1)]
    : [r1, Math.min(r2, sheet.cellRowCount - 1)]
  const lines: number[] = []
  for (let line = first; line <= last; line += size) if (byColumns || !isRowFiltered(sheet, line)) lines.push(line)
  return lines
}

const KeyKind = { Number: 0, Text: 1, Bool: 2, Error: 3, Empty: 4 } as const

/** Sort keys of all rows or columns for one level, in the order of the result of `sortedLines`. */
interface SortKeys {
  readonly kinds: Uint8Array
  /**
   * Values to compare: the number in the cell, the rank of its text among all texts of the level, or 0 if the cell
   * matches a condition and 1 if it doesn't.
   */
  readonly values: Float64Array
  readonly isDescending: boolean
}

function keysOf(
  sheet: Worksheet,
  lines: readonly number[],
  { line: keyLine, matches, isDescending = false }: SortLevel,
  { byColumns = false, isCaseSensitive = false }: SortOptions,
): SortKeys {
  const kinds = new Uint8Array(lines.length)
  const values = new Float64Array(lines.length)
  const texts = new Map<string, number[]>()
  const readCell = (cell: CellAccess | undefined, index: number, row: number, column: number): void => {
    if (matches) {
      values[index] = matches(cell, row, column) ? 0 : 1
      return
    }
    const { valueType = CellValueType.Empty, number = 0 } = cell ?? {}
    if (valueType === CellValueType.String) {
      const text = cell!.text ?? textOfRuns(cell!.runs ?? [])
      const indexes = texts.get(text)
      if (indexes) indexes.push(index)
      else texts.set(text, [index])
    }
    kinds[index] = kindOf(valueType)
    values[index] = number
  }
  lines.forEach((line, index) => {
    const [row, column] = byColumns ? [keyLine, line] : [line, keyLine]
    sheet.visitCell(row, column, cell => readCell(cell, index, row, column))
  })
  rankTexts(texts, values, isCaseSensitive)
  return { kinds, values, isDescending }
}

function kindOf(type: CellValueType): number {
  switch (type) {
    case CellValueType.Number:
      return KeyKind.Number
    case CellValueType.String:
      return KeyKind.Text
    case CellValueType.Bool:
      return KeyKind.Bool
    case CellValueType.Error:
      return KeyKind.Error
    case CellValueType.Empty:
      return KeyKind.Empty
  }
}

/**
 * Stores the rank of each text in `values`. Every different text is compared only once, because comparing by language
 * is slow.
 */
function rankTexts(
  texts: ReadonlyMap<string, readonly number[]>,
  values: Float64Array,
  isCaseSensitive: boolean,
): void {
  const compare = (one: string, other: string): number => {
    const order = compareTexts(one, other)
    return order === 0 && isCaseSensitive && one !== other ? (one > other ? -1 : 1) : order
  }
  const sorted = [...texts.keys()].sort(compare)
  let rank = 0
  sorted.forEach((text, i) => {
    if (i > 0 && compare(sorted[i - 1]!, text) !== 0) rank++
    for (const index of texts.get(text)!) values[index] = rank
  })
}

/** Returns, for each position in `lines`, the position of the row or column that moves there. */
function sortLines(lines: readonly number[], levels: readonly SortKeys[]): Uint32Array {
  const order = new Uint32Array(lines.length).map((_, i) => i)
  return order.sort((one, other) => {
    for (const { kinds, values, isDescending } of levels) {
      const kind = kinds[one]!
      const difference = kind - kinds[other]! || values[one]! - values[other]!
      if (difference === 0) continue
      const hasEmpty = kind === KeyKind.Empty || kinds[other] === KeyKind.Empty
      return isDescending && !hasEmpty ? -difference : difference
    }
    return one - other
  })
}

/** Sorts a range like `sortRange`, but leaves the borders of the cells where they are. */
export function sortKeepingBorders(
  range: Range,
  levels: readonly SortLevel[],
  options?: SortOptions,
): ReorderData | undefined {
  const { sheet, rectangle } = range
  const order = findOrder(range, levels, options)
  if (!order) return undefined
  return sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const noBorder = new CellBorder()
    const borders: { readonly row: number; readonly column: number; readonly border: Readonly<CellBorder> }[] = []
    sheet.visitExistingCells(rectangle, (cell, row, column) => {
      const border = cell.format?.border
      if (border && setFormatPart(cell, formatProperties.border, noBorder)) borders.push({ row, column, border })
    })
    const result = applyOrder(range, order)
    for (const { row, column, border } of borders) {
      sheet.changeCell(row, column, cell => void setFormatPart(cell, formatProperties.border, border))
    }
    return result
  })
}
