/** Text input into ranges, and the value and formula of their first cell. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { resolveBidi } from '../../../common/libfont/bidi-queue'
import { HorizontalAlign } from '../../format/cell-alignment'
import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { cellSeams, type FormulaEntry } from '../cells/cell-seams'
import { textOfRuns } from '../cells/cell-value'
import { setTypedText } from '../cells/cell-values'
import { displayedText } from '../cells/displayed-text'
import { isTextFormat } from '../cells/typed-value'
import { reportRefusedContents } from './refused-contents'
import type { Range } from './range'

/**
 * Enters the text into every cell of the range whose contents the user may see. Returns false and reports an error if
 * the text is an invalid formula or the cells can't be changed.
 */
export function setValueText(range: Range, text: string, entry: FormulaEntry = {}): boolean {
  const { sheet, rectangle } = range
  if (reportRefusedContents(range)) return false
  return sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const isRefused = sheet.visitEveryCell(rectangle, (cell, row, column) => {
      if (cellSeams.isCellWithheld(sheet, row, column)) return undefined
      return setTypedText(cell, text, entry) ? undefined : true
    })
    return !isRefused
  })
}

/** Returns the text of the first cell in its number format, or "" if it is empty. */
export function getValueText({ sheet, rectangle: { r1, c1 } }: Range): string {
  return sheet.visitCell(r1, c1, cell => (cell ? displayedText(cell) : ''))
}

/** The formula and value of a cell. */
export interface CellFormulaInfo {
  readonly isFormula: boolean
  /** The formula with "=" in front, or "" if there is none. */
  readonly formula: string
  /** Range of the array formula to which the cell belongs. */
  readonly arrayRange: CellRectangle | undefined
  readonly valueText: string
}

/**
 * Returns the formula and value of the first cell. The formula is in the form that files use, independent of the user's
 * language.
 */
export function getCellFormulaInfo(range: Range): CellFormulaInfo {
  const { r1, c1 } = range.rectangle
  return range.sheet.visitCell(r1, c1, cell => ({
    isFormula: cell?.formula !== undefined,
    formula: cell?.formula ? `=${cellSeams.getFormulaText(cell, 'stored')}` : '',
    arrayRange: cell?.formula?.array?.range,
    valueText: getValueText(range),
  }))
}

/**
 * Returns `alignment` or, if it is undefined, the default alignment for the value of the first cell. Text is aligned by
 * its reading direction, numbers to the right unless they have the text format, and booleans and errors in the centre.
 */
export function generalAlignment(
  { sheet, rectangle: { r1, c1 } }: Range,
  alignment?: HorizontalAlign,
): HorizontalAlign {
  const { left, right, center } = HorizontalAlign
  if (alignment !== undefined) return alignment
  return sheet.visitCell(r1, c1, cell => {
    switch (cell?.valueType) {
      case CellValueType.String:
        return isRightToLeft(cell.text ?? textOfRuns(cell.runs ?? [])) ? right : left
      case CellValueType.Bool:
      case CellValueType.Error:
        return center
      case CellValueType.Number:
        return isTextFormat(cell.format) ? left : right
      default:
        return left
    }
  })
}

function isRightToLeft(text: string): boolean {
  return resolveBidi(Array.from(text, character => character.codePointAt(0)!)).direction === 'rtl'
}
