/** Test sheets with a few values, and formulas that are calculated on them. */
import { CellRectangle } from '../model/cell-rectangle'
import { CellValue } from '../model/cells/cell-value'
import { Workbook } from '../model/workbook'
import { Worksheet } from '../model/worksheet'
import { arrayLiteralText } from './text/array-literal'
import { ArrayValue } from './array-value'
import { type FormulaForm, formulaNotation } from './text/formula-language'
import { isArea, toMatrix } from './function-arguments'
import { type Operand, OperandType } from './operand-types'
import { ParsedFormula } from './parsed-formula'

/** Value of a test cell. A text that begins with "#" is an error. Undefined means no cell. */
type TestValue = number | string | boolean | undefined

/** Adds a sheet with rows of values, starting at A1, to a workbook. By default the workbook is new. */
export function sheetOf(rows: readonly (readonly TestValue[])[] = [], workbook = new Workbook()): Worksheet {
  const sheet = new Worksheet(workbook, workbook.sheets.length)
  workbook.sheets.push(sheet)
  for (const [row, values] of rows.entries()) {
    for (const [column, value] of values.entries()) {
      if (value === undefined) continue
      sheet.visitEveryCell(new CellRectangle(column, row), cell => {
        cell.value = cellValueOf(value)
      })
    }
  }
  return sheet
}

function cellValueOf(value: Exclude<TestValue, undefined>): CellValue {
  if (typeof value === 'number') return CellValue.number(value)
  if (typeof value === 'boolean') return CellValue.bool(value)
  return value.startsWith('#') ? CellValue.error(value) : CellValue.text(value)
}

/** Parses a formula for a cell, by default F9. */
export function formulaOf(
  text: string,
  sheet: Worksheet,
  { cell = 'F9', form }: { cell?: string; form?: FormulaForm } = {},
) {
  const owner = {
    getCell: () => CellRectangle.fromA1(cell),
    onFormulaDirty() {},
    onFormulaTextChanged() {},
  }
  const formula = new ParsedFormula(text, owner, sheet)
  const result = formula.parse(form && { form })
  return { formula, result }
}

/**
 * Returns the value as a constant in a formula: `"x"`, `TRUE`, or `{1,2;3,4}` for an array or an area. An empty value
 * becomes an empty text.
 */
export function describeValue(operand: Operand): string {
  const isSingle = operand.type !== OperandType.Array && !isArea(operand)
  const text = arrayLiteralText(new ArrayValue(toMatrix(operand)), formulaNotation('stored'))
  return isSingle ? text.slice(1, -1) : text
}
