/*
 * Types values next to lists and checks which totals grow to include them. `type` sends the
 * entries one after the other through `writeWithSums`, each as a separate undo step, and
 * `formulasOf` then reads the formulas back as text. Since the entries share one sheet, a later
 * entry meets the totals as the earlier ones left them. The cases cover totals below and to the
 * right of a list, tables, undo and the running time with many rows.
 */
import { expect, test } from 'vitest'
import { CellRectangle, wholeSheet } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import { editedText } from '../cells/displayed-text'
import { formulaAt } from '../cells/formula-cells'
import { fillWithFormula } from '../fill/filled-formulas'
import { insertColumns } from '../structure/insert-delete'
import { testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { addFilterOrTable } from './filter-creation'
import { writeWithSums } from './growing-references'

/** Fills cells, such as "D2 7" or "D2:D3 7|8", each time in an undo step of its own. */
function type(sheet: Worksheet, entries: readonly string[]): void {
  for (const entry of entries) {
    // The pattern splits at the first space only, and its group keeps the rest, so a text may
    // contain further spaces.
    const [address = '', text = ''] = entry.split(/ (.*)/s)
    const range = sheet.getRangeByAddress(address)!.rectangle
    sheet.workbook.history.runAction(0, () => {
      // `writeWithSums` looks for empty cells before it calls this function, so the values must be
      // written inside it.
      writeWithSums(sheet, [range], () => {
        // The parts go downwards from the first row of the range, so "D1:D2 ill|5" puts 5 into D2.
        for (const [i, part] of text.split('|').entries()) {
          sheet.changeCell(range.r1 + i, range.c1, cell => setTypedText(cell, part))
        }
      })
    })
  }
}

/** Returns the formulas of the sheet without those in `typed` cells. */
function formulasOf(sheet: Worksheet, typed: readonly string[] = []): string[] {
  const formulas: string[] = []
  sheet.visitExistingCells(wholeSheet, cell => {
    const address = new CellRectangle(cell.column, cell.row).toA1()
    if (cell.formula && !typed.some(entry => entry.startsWith(address))) formulas.push(editedText(cell))
  })
  return formulas
}

/**
 * Column D is empty and lies between the list and its sums in column E. "ill" is a month without a
 * number.
 */
const months = ['|Jan|Feb||Sum', 'Ann|1|2||=SUM(B2:C2)', 'Ben|3|ill||=SUM(B3:C3)', 'All|4|2||=SUM(B4:C4)']
const included = ['=SUM(B2:D2)', '=SUM(B3:D3)', '=SUM(B4:D4)']
const leftOut = ['=SUM(B2:C2)', '=SUM(B3:C3)', '=SUM(B4:C4)']

// The sums change together or not at all. When 5 is typed in D4, the 5% in D2 is already a number
// that its sum leaves out, so even the sum in row 4 stays. An average of B2:C2 is itself a total
// of its row and is not counted as a new value, whereas a formula such as C2*2 is.
test.each([
  ['numbers in any order', ['D1 Mar', 'D3 5', 'D2 6'], included],
  ['a number after texts', ['D2 ill', 'D3 ill', 'D4 7'], included],
  ['a sum of the column', ['D4 =SUM(D2:D3)'], included],
  ['values that are calculated from another column', ['D2 =C2*2'], included],
  ['texts', ['D2 paid', 'D3 paid'], leftOut],
  ['dates', ['D2 3/4/2026'], leftOut],
  ['rates, even if one of them is typed as a number', ['D2 5%', 'D4 5'], leftOut],
  ['averages of the other columns', ['D2 =AVERAGE(B2:C2)'], leftOut],
])('sums on the right of a list and a new column with %s', (_contents, typed, expected) => {
  const sheet = testWorkbook({ Sheet1: months }).sheets[0]!
  // Filled cells share one formula.
  const sums = CellRectangle.fromA1('E2:E4')!
  // Without recording, the loop below undoes the typed entries but not these formulas.
  sheet.workbook.history.withoutRecording(() => fillWithFormula(sheet, sums, formulaAt(sheet, sums.r1, sums.c1)!))
  type(sheet, typed)
  expect(formulasOf(sheet, typed)).toEqual(expected)
  // Each step must take back the extended sums together with the typed value.
  while (sheet.workbook.history.undo());
  expect(formulasOf(sheet)).toEqual(leftOut)
})

// Ranges that end at the same place grow together, such as the weights in B$1:C$1 and the values
// in B2:C2. SUMPRODUCT(A1:A2,B2:B3) stays, because B2:B3 has as many cells but ends elsewhere, and
// the two sizes must remain equal.
test.each([
  [
    'in all totals, and in the weights',
    ['|1|2', 'Ann|3|4||=SUMPRODUCT(B$1:C$1,B2:C2)|=ROUNDUP(AVERAGE(B2:C2),0)'],
    ['D2 5'],
    ['=SUMPRODUCT(B$1:D$1,B2:D2)', '=ROUNDUP(AVERAGE(B2:D2),0)'],
  ],
  [
    'in the sum of their quarter',
    ['1|2|=SUM(A1:B1)|3|4||=SUM(D1:E1)|=C1+G1'],
    ['F1 5'],
    ['=SUM(A1:B1)', '=SUM(D1:F1)', '=C1+G1'],
  ],
  [
    'below each other in the totals of all columns',
    ['Rent|1|2', 'Food|3|4', '', '', 'All|=SUM(B1:B2)|=SUM(C1:C2)'],
    ['B3 5', 'C4 6'],
    ['=SUM(B1:B4)', '=SUM(C1:C4)'],
  ],
  [
    'below a row that has no value yet',
    ['Rent|1', 'Food|2', '', '', '', '', 'All|=SUM(B1:B2)', 'Each|=SUM(B1:B2)/2'],
    ['A3 Gift', 'A4 Travel', 'B4 5', 'B6 6'],
    ['=SUM(B1:B4)', '=SUM(B1:B4)/2'],
  ],
  [
    'in all totals, even if the first new one is a remark',
    ['Ann|ill|||=SUM(B1:C1)', 'Ben|1|2||=SUM(B2:C2)'],
    ['D1:D2 ill|5'],
    ['=SUM(B1:D1)', '=SUM(B2:D2)'],
  ],
  [
    'in no total if another row leaves out the column',
    ['Ann|1|2|9|=SUM(B1:C1)', 'Ben|1|2||=SUM(B2:C2)'],
    ['D2 8'],
    ['=SUM(B1:C1)', '=SUM(B2:C2)'],
  ],
  ['in no total that reads the cell by itself', ['1|2||=SUM(A1:B1)*C1'], ['C1 3'], ['=SUM(A1:B1)*C1']],
  [
    'in no product of a quantity and a price',
    ['3|2||=PRODUCT(A1:B1)|=SUM(A1:B1)'],
    ['C1 8'],
    ['=PRODUCT(A1:B1)', '=SUM(A1:C1)'],
  ],
  [
    'in no total that needs as many weights',
    ['1', '2|5', '|6', '=SUMPRODUCT(A1:A2,B2:B3)'],
    ['A3 4'],
    ['=SUMPRODUCT(A1:A2,B2:B3)'],
  ],
  [
    'in the totals that end last, and in no other ones',
    ['700||5', '300||6', '', '', '||7', '||8', '', '=SUM(A1:A4)||=SUM(C1:C2)-SUM(C5:C6)', '=SUM(A1:A2)'],
    ['A3 100', 'A4 50', 'C7 9'],
    ['=SUM(A1:A4)', '=SUM(C1:C2)-SUM(C5:C7)', '=SUM(A1:A2)'],
  ],
  ['in place of a text', ['Rent|1', 'Food|2', '', 'All|=SUM(B1:B2)'], ['A3 Gift', 'B3 ?', 'B3 5'], ['=SUM(B1:B3)']],
  ['in no total of another year', ['1|2||||=SUM(A1:B1)|=SUM(C1:D1)'], ['C1 3', 'D1 4'], ['=SUM(A1:B1)', '=SUM(C1:D1)']],
  [
    'in no total of values of another kind',
    ['$5||8:00||Ann', '7||7:30||Ben', '', '=SUM(A1:A2)||=SUM(C1:C2)||=COUNTA(E1:E2)'],
    ['A3 19%', 'C3 15', 'E3 Members'],
    ['=SUM(A1:A2)', '=SUM(C1:C2)', '=COUNTA(E1:E2)'],
  ],
])('new values are included %s', (_place, rows, typed, expected) => {
  const sheet = testWorkbook({ Sheet1: rows }).sheets[0]!
  type(sheet, typed)
  expect(formulasOf(sheet)).toEqual(expected)
})

test('totals in a table include its new columns', () => {
  const sheet = testWorkbook({ Sheet1: ['Name|Jan|Feb|Sum', 'Ann|1|2', 'Ben|3|4', 'Cid|5|6'] }).sheets[0]!
  addFilterOrTable(sheet, CellRectangle.fromA1('A1:D4')!, 'TableStyleMedium2', { displayName: 'List' })
  type(sheet, ['D2 =SUM(List[@[Jan]:[Feb]])', 'D3 =SUM(List[@[Jan]:[Feb]])'])
  type(sheet, ['D4 =SUMPRODUCT(List[@[Jan]:[Feb]],G$1:H$1)'])
  const weighted = '=SUMPRODUCT(List[@[Jan]:[Feb]],H$1:I$1)'
  // The new column D moves the totals to E and the weights from G:H to H:I. The weighted total is
  // not extended later, since its weights would then be too few.
  insertColumns(sheet, 3)
  type(sheet, ['D3 5', 'D4 6'])
  expect(formulasOf(sheet)).toEqual([...Array(2).fill('=SUM(List[@[Jan]:[Column1]])'), weighted])
  // The header gives the column its name, so the references change from Column1 to Mar.
  type(sheet, ['D1 Mar'])
  expect(formulasOf(sheet)).toEqual([...Array(2).fill('=SUM(List[@[Jan]:[Mar]])'), weighted])
})

test('thousands of totals that leave out a new column are read only once', () => {
  const count = 3000
  const rows = Array.from({ length: count }, (_, i) => `1|2||=PRODUCT(A${i + 1}:B${i + 1})`)
  const sheet = testWorkbook({ Sheet1: rows }).sheets[0]!
  const start = performance.now()
  type(sheet, [`C1:C${count} ${Array(count).fill(5).join('|')}`])
  // All rows are examined as one group when the first new cell is handled, and the other cells of
  // the group are skipped. Doing this again for each cell would mean about 3000 times 3000 reads.
  expect(performance.now() - start).toBeLessThan(5000)
  expect(formulasOf(sheet).at(-1)).toBe(`=PRODUCT(A${count}:B${count})`)
})
