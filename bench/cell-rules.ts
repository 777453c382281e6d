/*
 * Measures conditional formatting on a sheet with a million numbers and 50 rules, and then the
 * hashing of a password. The sheet is filled and gets its rules once, and all later steps read
 * from it. Their order matters: the statistics come first, then cells whose formats were not asked
 * for before, and then the first of these cells again.
 */
import { computePasswordHashes } from '../src/engine/common/base/password-hash'
import { c_oZylCfvoType, CondFormatOperator, CondFormatType } from '../src/engine/cell/format/format-names'
import { CellFormat, CellNumberFormat } from '../src/engine/cell/format/cell-format'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { cellRules } from '../src/engine/cell/model/conditional/cell-rules'
import { addCondFormatRule } from '../src/engine/cell/model/conditional/cond-format-list'
import { CondFormatRule } from '../src/engine/cell/model/conditional/cond-format-rule'
import { CondFormulaElement } from '../src/engine/cell/model/conditional/cond-formula'
import { CondValueObject } from '../src/engine/cell/model/conditional/cond-value-object'
import { CondDataBar } from '../src/engine/cell/model/conditional/data-bar'
import { RuleStatistics } from '../src/engine/cell/model/conditional/rule-statistics'
import { resolveCellFormat } from '../src/engine/cell/model/formatting-layers/layers'
import '../src/engine/cell/model/registrations'
import { createWorkbook } from '../src/engine/cell/model/book/workbook-opening'
import { measureOnce } from './support/measure'

const rows = 1_000_000
const sheet = createWorkbook().sheets[0]!
for (let row = 0; row < rows; row++) {
  // Scatters the numbers between 0 and 100,002 in the same way on each run. Row 1 gets 7,919, and
  // row 13 gets 102,947 - 100,003 = 2,944.
  sheet.changeCell(row, 0, cell => (cell.value = CellValue.number((row * 7919) % 100_003)))
}
/**
 * The rules cover ten columns, of which only the first contains numbers.
 */
const ranges = [new CellRectangle(0, 0, 9, rows - 1)]
const dxf = new CellFormat({ num: new CellNumberFormat({ code: '0%' }) })
const { cellIs, dataBar, top10 } = CondFormatType
const { min, max } = c_oZylCfvoType
const bar = new CondDataBar({ valueObjects: [min, max].map(type => new CondValueObject({ type })) })
for (let i = 0; i < 50; i++) {
  const compared = { type: cellIs, operator: CondFormatOperator.greaterThan, dxf }
  const ruleElements = [new CondFormulaElement({ Text: String(i * 100) })]
  // The kinds take turns, which gives 17 comparisons, 17 data bars and 16 top lists. The rule with
  // `i` = 3 marks numbers above 300, for example, and the ranks run from 2 to 47.
  const kinds = [
    { ...compared, ruleElements },
    { type: dataBar, ruleElements: [bar] },
    { type: top10, rank: i, dxf },
  ]
  addCondFormatRule(sheet, new CondFormatRule({ ...kinds[i % 3]!, priority: i, ranges }))
}

for (let round = 0; round < 3; round++) {
  measureOnce('smallest, largest and mean of a million numbers', () => {
    // New statistics in each round make sure that no result of the round before is reused.
    // Checking the mean also proves that the numbers were visited.
    const { mean } = new RuleStatistics(sheet, [new CellRectangle(0, 0, 0, rows - 1)]).moments
    if (mean <= 0) throw new Error('The numbers were not read')
  })
}
// Keeps work that is done only for the first cell out of the timed rounds.
cellRules(sheet, 0, 0)
for (let round = 0; round < 5; round++) {
  measureOnce('formats of 500 cells with 50 rules, first time', () => {
    // Covers 50 rows of ten columns, and each round starts 50 rows lower. Round 1 reads rows 50 to
    // 99, so it meets cells that no earlier round has asked for.
    for (let i = 0; i < 500; i++) cellRules(sheet, round * 50 + Math.floor(i / 10), i % 10)
  })
}
for (let round = 0; round < 3; round++) {
  measureOnce('formats of the same cells, second time', () => {
    // Rows 0 to 49 are those of round 0 above, so their rules have been evaluated before.
    for (let i = 0; i < 500; i++) resolveCellFormat(sheet.formattingLayers, sheet, Math.floor(i / 10), i % 10)
  })
}

const start = performance.now()
await computePasswordHashes([{ password: 'abc', salt: '', spinCount: 100_000, algorithm: 'SHA-512' }])
console.log(`a password of 100,000 rounds: ${(performance.now() - start).toFixed(0)} ms`)
