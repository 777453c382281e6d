/** What worksheet functions ask of parts that build on the model. Each part registers its answers when it loads. */
import type { Workbook } from '../../model/workbook'
import { charactersOfPixels, pixelsOfWidth } from '../../model/sheet-format'
import type { Worksheet } from '../../model/worksheet'
import { errorValue } from '../error-value'
import type { Reference } from '../function-arguments'
import type { Operand } from '../operand-types'

interface FunctionSeams {
  /** A value that the pivot table at the reference shows: its data field, then pairs of fields and items. */
  getPivotData(field: string, table: Reference, items: readonly Operand[]): Operand
  /** The name under which the user knows the document. */
  getDocumentTitle(workbook: Workbook): string
  /** How many characters can be seen in the column. */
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
