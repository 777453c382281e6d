import { CellBorder } from '../format/cell-border'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { withoutOverlaps } from '../model/conditional/range-list'
import { setBorder } from '../model/range/range-borders'
import { Range } from '../model/range/range'
import { shiftedArea, shiftOffset } from '../model/structure/cell-shift'
import { deleteCells } from '../model/structure/insert-delete'
import { putSide } from './border-names'
import { ApiCharacters } from './characters'
import { ApiFormatConditions } from './format-conditions'
import { HeldCells } from './held-cells'
import { endFrom } from './range-end'
import { findInRange, type RangeSearch, readSearch, replaceInRange } from './range-search'
import { type RangeValue, readArrayFormula, readValue, writeArrayFormula, writeValue } from './range-values'
import { change, type ChangeNeed, currentSheetScript, readSheet, refuseOn, reportApiError } from './script-change'
import { isWrongPosition, positionOf } from './script-values'
import type { ApiWorksheet } from './worksheet'

export class ApiCellRange extends HeldCells {
  /** Search of the last call of `Find`, which `FindNext` and `FindPrevious` continue. */
  private search: RangeSearch | undefined

  get Address(): string {
    return this.address
  }

  GetWorksheet(): ApiWorksheet {
    return this.worksheet
  }

  /**
   * Returns the cell at a row and column. Both are counted from 1 at the first cell of the range, and the cell can be
   * outside the range. With `row` alone, the cells are counted row by row. With `column` alone, the cell is in the
   * first row. Without both, returns the first area of the range. Returns null if a place isn't a number.
   */
  GetCells(row?: unknown, column?: unknown): ApiCellRange | null {
    if (isWrongPosition(row) || isWrongPosition(column)) return null
    const { r1, c1, width } = this.rectangle
    const [rowNumber, columnNumber] = [positionOf(row), positionOf(column)]
    if (rowNumber === undefined && columnNumber === undefined) return this.part(this.rectangle)
    if (rowNumber === undefined) return this.cell(r1, c1 + columnNumber! - 1)
    if (columnNumber !== undefined) return this.cell(r1 + rowNumber - 1, c1 + columnNumber - 1)
    return this.cell(r1 + Math.floor((rowNumber - 1) / width), c1 + ((rowNumber - 1) % width))
  }

  private part(rectangle: CellRectangle): ApiCellRange {
    return new ApiCellRange(this.worksheet, [rectangle])
  }

  private cell(row: number, column: number): ApiCellRange {
    const [r, c] = [Math.max(0, Math.min(row, lastSheetRow)), Math.max(0, Math.min(column, lastSheetColumn))]
    return this.part(new CellRectangle(c, r))
  }

  // Values

  GetValue(): RangeValue | null {
    return readValue(this)
  }

  SetValue(value?: unknown): boolean {
    return writeValue(this, value)
  }

  SetArrayFormula(value?: unknown): boolean {
    return writeArrayFormula(this.range, value)
  }

  GetArrayFormula(): string | null {
    return readArrayFormula(this.range)
  }

  // Text

  /** Returns a part of the first cell's text, or null if `start` or `length` isn't a number. */
  GetCharacters(start?: unknown, length?: unknown): ApiCharacters | null {
    return isWrongPosition(start) || isWrongPosition(length) ? null : new ApiCharacters(this, start, length)
  }

  Find(...args: readonly unknown[]): ApiCellRange | null {
    const search = readSearch(args)
    if (!search) return null
    this.search = search
    return this.findNext(search, search.after)
  }

  FindNext(after?: unknown): ApiCellRange | null {
    return this.findAgain(after, false)
  }

  FindPrevious(before?: unknown): ApiCellRange | null {
    return this.findAgain(before, true)
  }

  private findAgain(from: unknown, isBackwards: boolean): ApiCellRange | null {
    if (this.search) return this.findNext({ ...this.search, isBackwards }, from)
    reportApiError('You should use "Find" method before this.')
    return null
  }

  private findNext(search: RangeSearch, from: unknown): ApiCellRange | null {
    const found = findInRange(this, search, from)
    return found && this.cell(found.row, found.column)
  }

  Replace(...args: readonly unknown[]): null | undefined {
    return replaceInRange(this, args)
  }

  // Appearance

  SetBorders(side: unknown, style: unknown, color?: unknown): void {
    const border = new CellBorder()
    putSide(border, side, style, color)
    border.share()
    const { sheet, areas } = this
    change(sheet, areas, ['formatCells'], undefined, () => {
      for (const area of areas) setBorder(new Range(sheet, area), border)
    })
  }

  GetFormatConditions(): ApiFormatConditions {
    return new ApiFormatConditions(this)
  }

  // Structure

  /**
   * Returns the next cell that displays something, from the first cell of the range in a direction such as "xlDown". If
   * there is none, returns the last cell of the sheet in that direction. For an unknown direction, returns the first
   * area of the range.
   */
  End(direction: unknown): ApiCellRange {
    const { sheet, rectangle } = this
    const { r1, c1 } = rectangle
    const end = readSheet(sheet, () => endFrom(sheet, { row: r1, column: c1 }, direction))
    return end ? this.cell(end.row, end.column) : this.part(rectangle)
  }

  /**
   * Deletes the cells. The gap is filled with cells from below if `shift` is "up", and otherwise with cells from the
   * right. Without `shift`, cells move up unless the range is higher than it is wide.
   */
  Delete(shift?: unknown): void {
    const { sheet } = this
    const { width, height } = this.areas[0]!
    const shiftsUp = typeof shift === 'string' && shift !== '' ? shift.toLocaleLowerCase() === 'up' : height <= width
    // Areas are deleted from the end, so that the remaining ones keep their positions.
    const areas = withoutOverlaps(this.areas).toSorted((one, other) =>
      shiftsUp ? other.r1 - one.r1 : other.c1 - one.c1,
    )
    const withMoved = (area: CellRectangle): CellRectangle => shiftedArea(area, shiftOffset(area, shiftsUp, false))
    const typed = currentSheetScript()?.typedCell
    if (typed?.sheet === sheet && areas.some(area => withMoved(area).containsCell(typed.row, typed.column)))
      return reportApiError('The user is typing into one of these cells.')
    const moved = areas.map(area => (wholeLines(area) ? area : withMoved(area)))
    const needs: readonly ChangeNeed[] = ['unlocked', ...areas.flatMap(area => wholeLines(area) ?? [])]
    change(sheet, moved, needs, undefined, () => {
      for (const area of areas) refuseOn(deleteCells(sheet, area, shiftsUp ? 'up' : 'left'))
    })
  }
}

function wholeLines({ width, height }: CellRectangle): 'deleteRows' | 'deleteColumns' | undefined {
  if (width > lastSheetColumn) return 'deleteRows'
  return height > lastSheetRow ? 'deleteColumns' : undefined
}
