/*
 * Measures how fast formula texts are parsed and how fast a parsed formula is calculated. Both
 * parts use one sheet with numbers in the first 1,000 rows of A and B, and an `owner` object that
 * plays the cell C1 and ignores notifications.
 */
import '../src/engine/cell/formula/functions/logical'
import { ParsedFormula } from '../src/engine/cell/formula/parsed-formula'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { Workbook } from '../src/engine/cell/model/workbook'
import { Worksheet } from '../src/engine/cell/model/worksheet'
import { measureRate } from './support/measure'

const workbook = new Workbook()
const sheet = new Worksheet(workbook, 0)
workbook.sheets.push(sheet)
for (const column of [0, 1]) {
  sheet.visitEveryCell(new CellRectangle(column, 0, column, 999), (cell, row) => {
    cell.value = CellValue.number(row + column)
  })
}
const owner = {
  getCell: () => new CellRectangle(2, 0),
  onFormulaDirty() {},
  onFormulaTextChanged() {},
}

/**
 * Every fourth text is an IF. Text 0 is IF(A1>0,B1,"none") and text 1 is A2+$B$2*2. The row number
 * makes each text different.
 */
const texts = Array.from({ length: 200_000 }, (_, i) =>
  i % 4 === 0 ? `IF(A${i + 1}>0,B${i + 1},"none")` : `A${i + 1}+$B$${i + 1}*2`,
)
measureRate('200,000 short formulas are parsed', texts.length, () => {
  for (const text of texts) new ParsedFormula(text, owner, sheet).parse({ isFromFile: true })
})

const formula = new ParsedFormula('A1+B1*2', owner, sheet)
formula.parse()
measureRate('A1+B1*2 is calculated a million times', 1_000_000, () => {
  for (let i = 0; i < 1_000_000; i++) formula.calculate()
})
