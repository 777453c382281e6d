/**
 * Functions that worksheet functions need from parts that build on the model. Each part registers its implementation
 * when it loads.
 */
import type { Workbook } from '../../model/workbook'
import { charactersOfPixels, pixelsOfWidth } from '../../model/sheet-format'
import type { Worksheet } from '../../model/worksheet'
import { errorValue } from '../error-value'
import type { Reference } from '../function-arguments'
import type { Operand } from '../operand-types'

interface FunctionSeams {
  /**
   * Returns a value that the pivot table at `table` shows. `field` is its data field, and `items` are pairs of a field
   * and an item.
   */
  getPivotData(field: string, table: Reference, items: readonly Operand[]): Operand
  /** Returns the name by which the user knows the document. */
  getDocumentTitle(workbook: Workbook): string
  /** Returns the width of the column in characters. */
  getColumnWidth(sheet: Worksheet, column: number): number
}

export const functionSeams: FunctionSeams = {
  getPivotData: () => errorValue('ref'),
  getDocumentTitle: ({ coreProps }) => coreProps.props.title ?? '',
  getColumnWidth(sheet, column) {
    const { width = sheet.format.defaultColumnWidth, hidden } = sheet.columns[column] ?? sheet.allColumns
    const { maxDigitWidth } = sheet.workbook
    return hidden ? 0 : charactersOfPixels(pixelsOfWidth(width, maxDigitWidth), maxDigitWidth)
  },
}

export function registerFunctionSeams(answers: Partial<FunctionSeams>): void {
  Object.assign(functionSeams, answers)
}
