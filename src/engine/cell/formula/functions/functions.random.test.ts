/*
 * Checks functions whose results depend on more than their arguments: on caches, earlier edits,
 * hidden rows or the cell that contains the formula. Each test builds a small workbook from rows
 * of texts, with "|" between the cells, and reads results from its cells or from formulas
 * calculated on its sheet. The lookup test compares cached results with fresh ones, while the loan
 * test repeats the calculation in plain arithmetic.
 */
import { expect, test } from 'vitest'
import { setTypedText } from '../../model/cells/cell-values'
import { setRowsHidden } from '../../model/lines/sheet-sizes'
import { testWorkbook } from '../../model/workbook.test-model'
import { clearFormulaCaches } from '../calculation/formula-caches'
import { valueText } from './functions.test-model'
import { hyperlinkOfFormula } from './hyperlink'

/**
 * These are pieces of formulas, so the quoted "2" is a text and must not match the number 2. "b*"
 * also works as a wildcard pattern where the function supports it.
 */
const lookupValues = ['1', '2', '"a"', '"b*"', 'TRUE', '"2"', '""']
const formulas = lookupValues.flatMap(value => [
  `VLOOKUP(${value},A1:C9,3,FALSE)`,
  `VLOOKUP(${value},A1:C9,3)`,
  `MATCH(${value},A1:A9,0)`,
  `MATCH(${value},A1:A9,1)`,
  `XMATCH(${value},A1:A9,-1,-1)`,
  `XLOOKUP(${value},A1:A9,C1:C9,"none",2)`,
  `SUMIF(A1:A9,${value},C1:C9)`,
  `SUMIFS(C1:C9,A1:A9,${value},B1:B9,"<>a")`,
])

test('Cached lookups have the same results as new ones, also after edits between two lookups', () => {
  let seed = 7
  // The fixed seed makes each run draw the same edits, so a failure can be repeated. The first
  // call gives 7 * 48271 = 337897, and random(9) turns it into 1. The products stay far below 2^53
  // and are therefore exact.
  const random = (count: number) => (seed = (seed * 48_271) % 2_147_483_647) % count
  const workbook = testWorkbook({ Sheet1: ['1|a|1', '=A1+1|b|2', '=B1|a|=A2*2', '3|c|4'] })
  const [sheet] = workbook.sheets
  // Some of these formulas can refer to their own cell, for example =A1 in A1, so circular
  // references are tested as well.
  const texts = ['1', '2', '3', 'a', 'b', 'box', 'TRUE', "'2", '', '=A1', '=B2&""']
  for (let round = 0; round < 60; round++) {
    const drawn = formulas.map(formula => valueText(formula, sheet))
    clearFormulaCaches()
    expect(drawn).toEqual(
      formulas.map(formula => {
        // Clearing before each formula keeps it from using data that the previous one has cached.
        clearFormulaCaches()
        return valueText(formula, sheet)
      }),
    )
    // The comparison has left the caches almost empty. This fills them again, so that the
    // following edit meets cached data that it must invalidate.
    for (const formula of formulas) valueText(formula, sheet)
    sheet!.changeCell(random(9), random(3), cell => setTypedText(cell, texts[random(texts.length)]!))
    // Some lookups happen before the recalculation.
    if (random(2) === 0) workbook.dependencyGraph.recalculate()
  }
})

test('A loan plan has the same figures as a calculation by hand', () => {
  // The payments begin in row 3 of the sheet, below two rows with the loan data and the totals.
  const rows = Array.from({ length: 12 }, (_row, i) => {
    const row = i + 3
    return [
      `=EDATE($A$1,${i + 1})`,
      `=-IPMT($C$1/12,${i + 1},12,$B$1)`,
      `=-PMT($C$1/12,12,$B$1)-B${row}`,
      `=TEXT(A${row},"yyyy")&"-"&IF(MONTH(A${row})<7,"H1","H2")`,
    ].join('|')
  })
  const workbook = testWorkbook({
    Plan: ['44592|12000|0.06|=XLOOKUP("2022-H2",D3:D14,B3:B14)', '=SUMIFS(B3:B14,D3:D14,"2022-H1")', ...rows],
  })
  const [sheet] = workbook.sheets
  const number = (row: number, column: number) => sheet!.visitCell(row, column, cell => cell!.number!)
  // The monthly rate is 0.06 / 12 = 0.005, which gives a payment of about 1032.80. The first one
  // contains 60 of interest, and the other 972.80 reduce the loan.
  const payment = (12_000 * 0.005) / (1 - 1.005 ** -12)
  let rest = 12_000
  const interests = rows.map((_row, i) => {
    const interest = rest * 0.005
    expect(number(i + 2, 1)).toBeCloseTo(interest, 8)
    expect(number(i + 2, 2)).toBeCloseTo(payment - interest, 8)
    rest -= payment - interest
    return interest
  })
  expect(rest).toBeCloseTo(0, 8)
  // The first payment is due on 28 February, so there are five of them until 30 June.
  expect(number(1, 0)).toBeCloseTo(
    interests.slice(0, 5).reduce((sum, interest) => sum + interest),
    8,
  )
  // The sixth payment, in July, is the first one of the second half-year, and XLOOKUP returns the
  // first match.
  expect(number(0, 3)).toBeCloseTo(interests[5]!, 8)
  // One month after 31 January 2022 is 28 February, because EDATE stops at the end of a shorter
  // month.
  expect(number(2, 0)).toBe(44_620)
})

test('HYPERLINK adds a link to its cell', () => {
  const workbook = testWorkbook({ Sheet1: ['=IF(TRUE,HYPERLINK("http://a.b","Site"),0)|=HYPERLINK(A9)|text'] })
  const [sheet] = workbook.sheets
  // The link survives being passed through IF. HYPERLINK of the empty cell A9 has no target and
  // counts as no link.
  expect([0, 1, 2].map(column => hyperlinkOfFormula(sheet!, 0, column))).toEqual(['http://a.b', undefined, undefined])
  expect(sheet!.visitCell(0, 0, cell => cell!.text)).toBe('Site')
})

test('HYPERLINK with arrays gives each cell its own link', () => {
  const [sheet] = testWorkbook({ Sheet1: ['One|http://a.b', 'Two|http://c.d', '=HYPERLINK(B1:B2,A1:A2)'] }).sheets
  // The array formula in A3 also fills A4, so the second link must be found through a cell other
  // than the formula's first.
  const cells = [2, 3].map(row => [sheet!.visitCell(row, 0, cell => cell?.text), hyperlinkOfFormula(sheet!, row, 0)])
  expect(cells).toEqual([
    ['One', 'http://a.b'],
    ['Two', 'http://c.d'],
  ])
})

test('Function numbers and options determine whether subtotals ignore hidden rows and other subtotals', () => {
  const formulas = [
    'SUBTOTAL(9,A1:A4)',
    'SUBTOTAL(109,A1:A4)',
    'AGGREGATE(9,5,A1:A4)',
    'AGGREGATE(9,1,A1:A4)',
    'SUBTOTAL(9,A2)',
    'SUBTOTAL(109,A2)',
  ]
  const workbook = testWorkbook({
    Sheet1: ['1', '2', '4', '=SUBTOTAL(9,A1:A2)', formulas.map(text => `=${text}`).join('|')],
  })
  const [sheet] = workbook.sheets
  const shown = () => formulas.map((_text, column) => sheet!.visitCell(4, column, cell => cell!.number))
  // A4 contains the subtotal 3. Option 5 of AGGREGATE includes it and gives 1+2+4+3 = 10, while
  // the other sums over A1:A4 skip it and give 7.
  expect(shown()).toEqual([7, 7, 10, 7, 2, 2])
  setRowsHidden(sheet!, true, 1)
  // Without the 2 in the hidden row, 109 gives 5 and option 5 gives 8. Function number 9 still
  // counts rows that were hidden this way.
  expect(shown()).toEqual([7, 5, 8, 5, 2, 0])
})
