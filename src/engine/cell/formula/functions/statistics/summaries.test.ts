/*
 * Runs statistical worksheet functions as formula texts and compares their results with expected
 * values. Three tables of cases share one small sheet, so changing one of its cells can alter
 * expectations in several of them. The last two tests build their own cells: one hides a row to
 * check subtotals, and the other compares criteria functions with a plain loop over random data.
 */
import { describe, expect, test } from 'vitest'
import { setRowsHidden } from '../../../model/lines/sheet-sizes'
import { testWorkbook } from '../../../model/workbook.test-model'
import { sheetOf } from '../../formula.test-model'
import { testFunctions, valueText } from '../functions.test-model'
import { randomNumbers } from './randoms.test-model'

// Column A contains 1, 2, a text, TRUE, an empty cell and an error. Column B contains five numbers.
const sheet = sheetOf([
  [1, 4, 'x', '5'],
  [2, 5, 'y', 5],
  ['3', 6, 'X'],
  [true, 4],
  [undefined, 8],
  ['#N/A', undefined],
])

// The same value can count in one place and not in another. `AVERAGE(1,TRUE,"4")` is (1 + 1 + 4) /
// 3 = 2, but in A1:A5 just the numbers 1 and 2 count, which gives 1.5. `AVERAGEA(A1:A6)` takes the
// text as 0 and TRUE as 1, and passes over the error: (1 + 2 + 0 + 1) / 4 = 1. Where IF leaves out
// row 2, STDEV uses 4 and 6, while STDEVA uses 4, 0 and 6.
describe('values that functions use or ignore', () =>
  testFunctions(
    [
      ['AVERAGE(B1:B5)', 5.4],
      ['AVERAGE(A1:A5)', 1.5],
      ['AVERAGE(A1:A6)', '#N/A'],
      ['AVERAGE(A5)', '#DIV/0!'],
      ['AVERAGE(1,TRUE,"4")', 2],
      ['AVERAGE("a")', '#VALUE!'],
      ['AVERAGEA(A1:A6)', 1],
      ['AVERAGEA(C1)', 0],
      ['AVERAGEA("a")', '#VALUE!'],
      ['AVERAGEA({1,"7",TRUE})', 1],
      ['COUNT(1,,"2",TRUE,"a")', 4],
      ['COUNT(A1:A6)', 2],
      ['COUNT({1,"2",TRUE})', 1],
      ['COUNTA(A1:A6)', 5],
      ['COUNTA(1,,"")', 2],
      ['COUNTBLANK(A1:B6)', 2],
      ['COUNTBLANK(A5)', 1],
      ['MAX(A1:A5)', 2],
      ['MAX(A5)', 0],
      ['MAX(-3,-2)', -2],
      ['MAX(A1:A6)', '#N/A'],
      ['MAXA(-1,A3:A4)', 1],
      ['MIN(B1:B5,3)', 3],
      ['MINA(B1:B5,C1)', 0],
      ['AVEDEV(4,5,6,7,5,4,3)', 1.020408163],
      ['AVEDEV(A6)', '#DIV/0!'],
      ['DEVSQ(1,2,"x")', 0.5],
      ['DEVSQ(1,#N/A)', '#VALUE!'],
      ['GEOMEAN(-2,-8)', 4],
      ['GEOMEAN(2,0)', '#NUM!'],
      ['GEOMEAN(-2,8)', '#NUM!'],
      ['ROUND(GEOMEAN(SEQUENCE(200,1,100,0)),9)', 100],
      ['ROUND(GEOMEAN(SEQUENCE(200,1,0.01,0)),9)', 0.01],
      ['HARMEAN(4,5,8,7,11,4,3)', 5.028375962],
      ['HARMEAN(1,0)', '#NUM!'],
      ['KURT(3,4,5,2,3,4,5,6,4,7)', -0.151799637],
      ['KURT(1,1,1,1)', '#DIV/0!'],
      ['SKEW(3,4,5,2,3,4,5,6,4,7)', 0.359543071],
      ['SKEW.P(3,4,5,2,3,4,5,6,4,7)', 0.303193339],
      ['SKEW.P(1,2)', '#N/A'],
      ['MODE(3,1,3,1,2)', 1],
      ['MODE(1,2,3)', '#N/A'],
      ['MODE(TRUE,1)', '#VALUE!'],
      ['MODE.MULT({1,3,3,1,2})', '{1;3}'],
      ['STDEV(5)', '#DIV/0!'],
      ['STDEV(A1:A6)', 0.707106781],
      ['STDEVA(1,A4,4)', 1.732050808],
      ['VAR.S(1000000001,1000000002,1000000003)', 1],
      ['VARP(1,2,3,4)', 1.25],
      ['VARPA(A4,3)', 1],
      // IF without a third argument leaves out the rows that don't meet its condition.
      ['STDEV(IF(C1:C3="x",B1:B3))', 1.414213562],
      ['AVEDEV(IF(C1:C3="x",B1:B3))', 1],
      ['STDEVA(IF(C1:C3="x",B1:B3))', 3.055050463],
      ['STDEV(IF(C1:C3="x",B1:B3,FALSE))', 3.055050463],
      // A blank cell is 0 in the arrays of IF and CHOOSE, but not in a range.
      ['AVERAGE(IF(B1:B5>3,D1:D5))', 1.25],
      ['COUNT(CHOOSE({1,2},A5,"x"),A5)', 1],
      ['AVERAGE(D1:D5)', 5],
      ['TRIMMEAN({1,2,3,4,5,6,7,8,9,10},0.25)', 5.5],
      ['TRIMMEAN({1,2},1)', '#NUM!'],
      // The product 0.58 * 100 is slightly less than 58.
      ['TRIMMEAN(SEQUENCE(100)^2,0.58)', 2697.166667],
      ['TRIMMEAN(B:B*1,0)', 5.4],
      ['TRIMMEAN("1",0)', '#VALUE!'],
      // The last element of an array from a whole column is repeated for all rows below.
      ['COUNT(B:B*1)', 1048576],
      ['SUM(B:B*0+1)', 1048576],
      ['AVERAGE(B:B*0+3)', 3],
      ['MEDIAN(B:B*1)', 0],
      ['SUBTOTAL(1,B1:B5)', 5.4],
      ['AGGREGATE(14,6,A1:A6,1)', 2],
      ['AGGREGATE(4,6,A1:A6)', 2],
    ],
    sheet,
  ))

describe('ranks', () =>
  testFunctions(
    [
      ['MEDIAN(1,2,3,10)', 2.5],
      ['MEDIAN(C1:C3)', '#NUM!'],
      ['PERCENTILE({1,2,3,4},0.3)', 1.9],
      ['PERCENTILE(A1:A6,0.5)', '#N/A'],
      ['PERCENTILE({TRUE,FALSE},1)', 1],
      ['PERCENTILE.EXC({1,2,3},0.1)', '#NUM!'],
      ['PERCENTILE.EXC(SEQUENCE(48),1/49)', 1],
      ['QUARTILE({5},3)', 5],
      ['QUARTILE({1,2,3},4.9)', 3],
      ['QUARTILE.INC({1,2,3},5)', '#NUM!'],
      ['QUARTILE.EXC({1,2,3,4,5},1)', 1.5],
      ['QUARTILE.EXC({1,2,3},4)', '#NUM!'],
      ['LARGE(B1:B5,2.9)', 6],
      ['LARGE(B1:B5,0)', '#N/A'],
      ['LARGE(B1:B5,6)', '#N/A'],
      ['SMALL(B1:B5,{1,3})', '{4,5}'],
      ['SMALL(IF(C1:C3="x",ROW(C1:C3)),2)', 3],
      ['RANK(4,B1:B5)', 4],
      ['RANK.AVG(4,B1:B5,1)', 1.5],
      ['RANK(7,B1:B5)', '#VALUE!'],
      ['PERCENTRANK({1,2,2,3},2)', 0.333],
      ['PERCENTRANK.EXC({1,2,2,3},2)', 0.4],
      ['PERCENTRANK.INC({1,3},2,0)', '#NUM!'],
      ['FREQUENCY({1,2,3,4,9},{3,1})', '{2;1;2}'],
      ['FREQUENCY(B1:B5,5)', '{3;2}'],
    ],
    sheet,
  ))

// Texts are compared without regard to case, so "x" also finds "X". D1 contains the text 5 and D2
// the number 5, which shows how the type of a criterion matters. In the AVERAGEIF case with B1,
// the range to average grows to the size of the criteria range: (4 + 6) / 2 = 5.
describe('criteria', () =>
  testFunctions(
    [
      ['COUNTIF(A1:A6,">0")', 2],
      ['COUNTIF(A1:A6,"#N/A")', 1],
      ['COUNTIF(A1:A6,"")', 1],
      ['COUNTIF(A5,"")', 1],
      ['COUNTIF(D1,5)', 0],
      ['COUNTIF(D1,"5")', 1],
      ['COUNTIF(D1:D2,5)', 1],
      ['COUNTIFS(D1:D2,5)', 1],
      ['SUMIF(D1:D2,5,B1:B2)', 9],
      ['COUNTIF(C1:C3,"x")', 2],
      ['COUNTIF(C1:C10,"<>x")', 8],
      ['COUNTIF(B1:B5,{4,5;6,7})', '{2,1;1,0}'],
      ['COUNTIF(B1:B5,B1:B3)', '{2;1;1}'],
      ['COUNTIF(1,1)', '#VALUE!'],
      ['COUNTIFS(A1:A10,">0",B1:C5,"x")', '#VALUE!'],
      ['COUNTIFS(B1:B5,">4",C1:C5,"<>y")', 2],
      ['COUNTIFS(A1:A100,"")', 95],
      ['COUNTIFS(A1:A10,"<>x")', 10],
      ['AVERAGEIF(C1:C3,"x",B1)', 5],
      ['AVERAGEIF(B1:B5,">9")', '#DIV/0!'],
      ['AVERAGEIFS(B1:B3,C1:C3,"x")', 5],
      ['MAXIFS(B1:B3,C1:C3,"y")', 5],
      ['MINIFS(B1:B3,C1:C3,"z")', 0],
    ],
    sheet,
  ))

test('subtotals leave out other subtotals, and with function numbers above 100 also hidden rows', () => {
  // A4 is itself a subtotal with the value 9. The formulas below include it in their range, so a
  // result that used it would differ, for example a count of 4.
  const workbook = testWorkbook({ Sheet1: ['1', '2', '6', '=SUBTOTAL(9,A1:A3)'] })
  const [cells] = workbook.sheets
  // Row indices start at 0, so this hides the second row, which contains 2.
  workbook.history.runAction(0, () => setRowsHidden(cells!, true, 1))
  const names = ['AVERAGE', 'COUNT', 'COUNTA', 'MAX', 'MIN', 'PRODUCT', 'STDEV', 'STDEVP']
  // The position in `names` gives the function number, from 1 for AVERAGE to 8 for STDEVP. The
  // order of the list is therefore important.
  const values = (first: number) => names.map((_name, i) => valueText(`SUBTOTAL(${first + i},A1:A4)`, cells, 4))
  // Without the hidden row, 1 and 6 remain: their mean is 3.5, their product 6 and their sample
  // deviation √12.5.
  expect(values(101)).toEqual(['3.5', '2', '2', '6', '1', '6', '3.536', '2.5'])
  // Here 1, 2 and 6 count. Their squared distances from the mean 3 add up to 14, so the deviations
  // are √(14 / 2) and √(14 / 3).
  expect(values(1)).toEqual(['3', '3', '3', '6', '1', '12', '2.646', '2.16'])
})

test('counts and sums by criteria agree with a loop over the cells', () => {
  // The fixed seed makes a failure repeatable.
  const random = randomNumbers(7)
  // The choices contain near misses: the number 2 and the text "2", "a" in both cases, "ab" for
  // the wildcard, and an empty cell.
  const choices = [1, 2, 2.5, '2', 'a', 'A', 'ab', undefined, true]
  for (let round = 0; round < 12; round++) {
    const rows = Array.from({ length: 1 + Math.floor(random() * 6) }, () => [
      choices[Math.floor(random() * choices.length)],
      Math.floor(random() * 9),
    ])
    const cells = sheetOf(rows)
    // The formulas read nine rows, but fewer are filled. The loop needs the empty ones too,
    // because they meet criteria such as "<>a".
    const all = Array.from({ length: 9 }, (_row, i) => rows[i] ?? [undefined, undefined])
    const tests: [string, (value: unknown) => boolean][] = [
      ['">1"', value => typeof value === 'number' && value > 1],
      ['"<>a"', value => String(value).toLowerCase() !== 'a'],
      ['"a*"', value => typeof value === 'string' && value.toLowerCase().startsWith('a')],
      ['"2"', value => value === 2 || value === '2'],
      ['2', value => value === 2],
      ['""', value => value === undefined],
    ]
    for (const [criterion, isMet] of tests) {
      const met = all.filter(([value]) => isMet(value))
      // The second column contains whole numbers, so the sums are exact and can be compared as
      // texts. Rows after the data add 0.
      const sum = met.reduce((total, [, value]) => total + Number(value ?? 0), 0)
      expect([
        valueText(`COUNTIF(A1:A9,${criterion})`, cells),
        valueText(`COUNTIFS(A1:A9,${criterion})`, cells),
        valueText(`SUMIFS(B1:B9,A1:A9,${criterion})`, cells),
      ]).toEqual([String(met.length), String(met.length), String(sum)])
    }
  }
})
