import { filledPart } from '../../common/charts/data/range-grid'
import { CellBorder } from '../format/cell-border'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { cellSeams } from '../model/cells/cell-seams'
import { displayedText } from '../model/cells/displayed-text'
import { emptyCells } from '../model/range/cell-removal'
import { setBorder } from '../model/range/range-borders'
import { Range } from '../model/range/range'
import { shiftedArea, shiftOffset } from '../model/structure/cell-shift'
import { deleteCells } from '../model/structure/insert-delete'
import type { Worksheet } from '../model/worksheet'
import { putSide } from './border-names'
import { ApiCharacters } from './characters'
import { ApiFormatConditions } from './format-conditions'
import { HeldCells } from './held-cells'
import { endFrom } from './range-end'
import { findInRange, type RangeSearch, readSearch, replaceInRange } from './range-search'
import { change, type ChangeNeed, readSheet, refuseOn, refuseUnless, reportApiError } from './script-change'
import { placeOf, putValue, textOf, valueOfCell, type ScriptValue } from './script-values'
import type { ApiWorksheet } from './worksheet'

/** So many cells are read or written at once. Nothing could interrupt that. */
const mostCells = lastSheetRow + 1

export class ApiCellRange extends HeldCells {
  /** What `Find` has looked for last. */
  private search: RangeSearch | undefined

  get Address(): string {
    return this.address
  }

  GetWorksheet(): ApiWorksheet {
    return this.worksheet
  }

  /** Rows and columns are counted from the first cell, and can lie outside. */
  GetCells(row?: unknown, column?: unknown): ApiCellRange {
    const { r1, c1, width } = this.rectangle
    const [line, place] = [placeOf(row), placeOf(column)]
    if (line === undefined && place === undefined) return this.part(this.rectangle)
    if (line === undefined) return this.cell(r1, c1 + place! - 1)
    if (place !== undefined) return this.cell(r1 + line - 1, c1 + place - 1)
    return this.cell(r1 + Math.floor((line - 1) / width), c1 + ((line - 1) % width))
  }

  private part(rectangle: CellRectangle): ApiCellRange {
    return new ApiCellRange(this.worksheet, [rectangle])
  }

  private cell(row: number, column: number): ApiCellRange {
    const [r, c] = [Math.max(0, Math.min(row, lastSheetRow)), Math.max(0, Math.min(column, lastSheetColumn))]
    return this.part(new CellRectangle(c, r))
  }

  // Values

  /** A list of rows for several cells. Whole rows and columns end with the last cell of the sheet. */
  GetValue(): ScriptValue | readonly (readonly ScriptValue[])[] | null {
    const { sheet, rectangle } = this
    if (rectangle.isOneCell()) return readSheet(sheet, () => sheet.visitCell(rectangle.r1, rectangle.c1, valueOfCell))
    const cells = filledPart(sheet, rectangle)
    if (isTooLarge([cells])) return null
    return readSheet(sheet, () => {
      const rows = Array.from({ length: cells.height }, () => Array<ScriptValue>(cells.width).fill(''))
      sheet.visitExistingCells(cells, (cell, row, column) => {
        rows[row - cells.r1]![column - cells.c1] = valueOfCell(cell)
      })
      return rows
    })
  }

  /** One value for all cells, or a list of rows. */
  SetValue(value?: unknown): boolean {
    const { sheet, areas } = this
    if (Array.isArray(value)) {
      const rows: readonly unknown[] = value
      return this.changeCells(areas, ['contents'], area => putRows(sheet, area, rows))
    }
    if (value === undefined || value === null || value === '') {
      return this.changeCells(areas, ['contents'], area => emptyCells(sheet, area))
    }
    if (isTooLarge(areas)) return false
    return this.changeCells(areas, ['contents'], area => {
      const isCovered = coveredCells(sheet, area)
      sheet.visitEveryCell(area, (cell, row, column) => {
        if (!isCovered(row, column)) refuseUnless(putValue(cell, value))
      })
    })
  }

  private changeCells(
    areas: readonly CellRectangle[],
    needs: readonly ChangeNeed[],
    step: (area: CellRectangle) => void,
  ): boolean {
    return change(this.sheet, areas, needs, false, () => {
      areas.forEach(step)
      return true
    })
  }

  /** One formula for all cells together; of a merged area, for its first cell. */
  SetArrayFormula(value?: unknown): boolean {
    const { sheet, range } = this
    const { r1, c1 } = range.getMergedArea() ?? {}
    const target = r1 === undefined || c1 === undefined ? range : sheet.getRangeByIndexes(r1, c1)
    const { rectangle } = target
    if (isTooLarge([rectangle])) return false
    return this.changeCells([rectangle], ['contents'], () => {
      if (typeof value === 'number') {
        sheet.visitEveryCell(rectangle, cell => void putValue(cell, value))
        target.setNumberFormat('General')
      } else {
        const text = value === undefined || value === null ? '' : textOf(value)
        refuseUnless(target.setValueText(text, { arrayRange: rectangle, isScripted: true }))
      }
    })
  }

  /** The formula or the text that all cells have in common; null when there is none. */
  GetArrayFormula(): string | null {
    const { sheet, range, rectangle } = this
    return readSheet(sheet, () => {
      const { isFormula, formula, valueText, arrayRange } = range.getCellFormulaInfo()
      if (arrayRange?.contains(rectangle)) return formula
      const common = isFormula ? formula : valueText
      let count = 0
      const differs = sheet.visitExistingCells(rectangle, cell => {
        count++
        const own = cell.formula ? `=${cellSeams.getFormulaText(cell, 'stored')}` : ''
        return (isFormula ? own : displayedText(cell)) === common ? undefined : true
      })
      const hasBlanks = count < rectangle.width * rectangle.height
      return differs || (hasBlanks && common !== '') ? null : common
    })
  }

  // Text

  GetCharacters(start?: unknown, length?: unknown): ApiCharacters {
    return new ApiCharacters(this, start, length)
  }

  Find(...given: readonly unknown[]): ApiCellRange | null {
    const search = readSearch(given)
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

  Replace(...given: readonly unknown[]): null | undefined {
    return replaceInRange(this, given)
  }

  // Looks

  SetBorders(side: unknown, style: unknown, color?: unknown): void {
    const border = new CellBorder()
    putSide(border, side, style, color)
    border.share()
    this.changeCells(this.areas, ['formatCells'], area => setBorder(new Range(this.sheet, area), border))
  }

  GetFormatConditions(): ApiFormatConditions {
    return new ApiFormatConditions(this)
  }

  // Structure

  /** The next cell with something in it in that direction, or the last one of the sheet. */
  End(direction: unknown): ApiCellRange {
    const { sheet, rectangle } = this
    const { r1, c1 } = rectangle
    const end = readSheet(sheet, () => endFrom(sheet, { row: r1, column: c1 }, direction))
    return end ? this.cell(end.row, end.column) : this.part(rectangle)
  }

  /** Without a word for it, the longer side closes the gap. */
  Delete(shift?: unknown): void {
    const word = typeof shift === 'string' && shift !== '' ? shift.toLocaleLowerCase() : undefined
    const { sheet } = this
    // From the end, the cells that are still to go keep their places.
    const areas = this.areas.toSorted((one, other) => other.r1 - one.r1 || other.c1 - one.c1)
    for (const area of areas) {
      const goesUp = word === undefined ? area.height <= area.width : word === 'up'
      const lines =
        area.width > lastSheetColumn ? 'deleteRows' : area.height > lastSheetRow ? 'deleteColumns' : undefined
      const ranges = [lines ? area : shiftedArea(area, shiftOffset(area, goesUp, false))]
      change(sheet, ranges, lines ? [lines, 'unlocked'] : ['unlocked'], undefined, () =>
        refuseOn(deleteCells(sheet, area, goesUp ? 'up' : 'left')),
      )
    }
  }
}

function isTooLarge(areas: readonly CellRectangle[]): boolean {
  const isLarge = areas.reduce((sum, { width, height }) => sum + width * height, 0) > mostCells
  if (isLarge) reportApiError('This range has too many cells.')
  return isLarge
}

/** Of a merged area, only the first cell can be seen, and typed in. */
function coveredCells(sheet: Worksheet, area: CellRectangle): (row: number, column: number) => boolean {
  if (sheet.merges.meeting(area).length === 0) return () => false
  return (row, column) => {
    const { r1 = row, c1 = column } = sheet.getMergedArea(row, column) ?? {}
    return r1 !== row || c1 !== column
  }
}

/** What lies outside of the cells is left out. */
function putRows(sheet: Worksheet, area: CellRectangle, rows: readonly unknown[]): void {
  const { r1, c1, r2, c2 } = area
  const isCovered = coveredCells(sheet, area)
  // A flat list is a row.
  const lines = rows.some(Array.isArray) ? rows : [rows]
  lines.slice(0, r2 - r1 + 1).forEach((line, i) => {
    const values: readonly unknown[] = Array.isArray(line) ? line : [line]
    values.slice(0, c2 - c1 + 1).forEach((value, j) => {
      if (isCovered(r1 + i, c1 + j)) return
      refuseUnless(sheet.changeCell(r1 + i, c1 + j, cell => putValue(cell, value)))
    })
  })
}
