/*
 * Checks that formula texts are parsed, calculated and written back correctly. One table of
 * formulas drives two tests: the first compares calculated values, the second turns each formula
 * into text and reads it again in several languages and reference styles. The imports of the
 * information and logical functions have no names because only their side effect is wanted, and
 * three more functions are registered here to make array handling and skipped arguments visible.
 * Locale, translation and reference style are shared settings that the tests change in place, so
 * they have to be set before a text is read or written.
 */
import { afterEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { findLocale, setCurrentLocale } from '../format/numbers/locales'
import type { AreaOperand } from './reference-operands'
import { formulaOf, describeValue, sheetOf } from './formula.test-model'
import { referenceStyle, setFormulaTranslation } from './text/formula-language'
import './functions/information'
import './functions/logical'
import { registerFunctions } from './function-registry'
import { NumberOperand } from './value-operands'
import { toMatrix } from './function-arguments'
import { OperandType } from './operand-types'

const american = findLocale(1033)!
const german = findLocale(1031)!
// Runs even after a test that fails halfway. The tests rely on it: the round trip ends with
// `isR1C1` set to true and its translation still in place.
afterEach(resetEngine)

// This function accepts whole arrays, as SUMPRODUCT does.
registerFunctions('Custom', [
  {
    name: 'TEST.TOTAL',
    minArguments: 1,
    maxArguments: 3,
    argumentKinds: ['array'],
    returnKind: 'array',
    // Only numbers count; texts, booleans, errors and empty cells add 0. For example,
    // `(C1:C3="x")*B1:B3` gives 10, 0 and 30, so the total is 40, and a further argument `TRUE()`
    // doesn't change it.
    evaluate: args =>
      new NumberOperand(
        args
          .flatMap(operand => toMatrix(operand).flat())
          .reduce((sum, { type, value }) => sum + (type === OperandType.Number ? Number(value) : 0), 0),
      ),
  },
  {
    name: 'TEST.FAIL',
    minArguments: 0,
    maxArguments: 0,
    // Throws instead of returning an error value, because an error value would go unnoticed:
    // `IF(TRUE,1,TEST.FAIL())` would be 1 whether or not the last argument was calculated.
    evaluate: () => {
      throw new Error('This should not be calculated')
    },
  },
  // This function accepts single values only.
  {
    name: 'TEST.DOUBLE',
    minArguments: 1,
    maxArguments: 1,
    // Sees one value per call, so an array has to be split up before it gets here: {1,2,3} becomes
    // 2, 4 and 6, which `TEST.TOTAL` adds up to 12.
    evaluate: ([operand]) => {
      const number = operand!.toNumber()
      return number.type === OperandType.Number ? new NumberOperand(2 * number.value) : number
    },
  },
])

/**
 *     A    B      C     D      E
 * 1   1    10     x     TRUE
 * 2   2    20     y     FALSE  #N/A
 * 3   3    30     x
 */
function makeSheet() {
  const first = sheetOf([
    [1, 10, 'x', true],
    [2, 20, 'y', false, '#N/A'],
    [3, 30, 'x'],
  ])
  // Shares the workbook of the first sheet, otherwise formulas there couldn't refer to it. A2 is
  // left empty on purpose: the test with several sheets counts it.
  const second = sheetOf([[5], [undefined, 'text']], first.workbook)
  // The apostrophe forces quotes around the name and has to be doubled inside them, as in
  // `'It''s'!A1*2`, which is 5*2.
  second.name = "It's"
  return first
}

/** Formulas with their value, and with their stored text if it is different. */
const formulas: readonly (readonly [text: string, value: string, stored?: string])[] = [
  // Operators by priority
  ['1+2*3', '7'],
  ['(1+2)*3', '9'],
  ['-2^2', '4'],
  ['2^3^2', '64'],
  ['2^-1', '0.5'],
  ['--3', '3'],
  ['-50%', '-0.5'],
  ['5%+1', '1.05'],
  ['1+2&"x"&3', '"3x3"'],
  ['1&2=12', 'FALSE'],
  ['"a"&1=("A"&1)', 'TRUE'],
  ['2 -1', '1', '2-1'],
  ['\n 2 *\t( 1 + 1 ) ', '4', '2*(1+1)'],
  ['1/3', '0.3333333333333333'],
  // Errors
  ['1/0', '#DIV/0!'],
  ['0^0', '#NUM!'],
  ['(-8)^(1/3)', '#NUM!'],
  ['1E300*1E300', '#NUM!', '1E+300*1E+300'],
  ['#N/A+1/0', '#N/A'],
  ['"x"+1', '#VALUE!'],
  ['#REF!A1+1', '#REF!', '#REF!+1'],
  // Rounding errors
  ['0.1+0.2=0.3', 'TRUE'],
  ['0.1+0.2-0.3', '0'],
  ['1.1-1', '0.10000000000000009'],
  ['0.1+0.2>0.3', 'FALSE'],
  // Conversions and comparisons
  ['"12%"+1', '1.12'],
  ['TRUE+1', '2'],
  ['1=TRUE', 'FALSE'],
  ['99<"1"', 'TRUE'],
  ['"z"<FALSE', 'TRUE'],
  ['"a"="A"', 'TRUE'],
  ['"ä"<"z"', 'TRUE'],
  ['F1=0', 'TRUE'],
  ['F1=""', 'TRUE'],
  ['F1=FALSE', 'TRUE'],
  ['F1&"x"', '"x"'],
  ['"say ""hi"""', '"say ""hi"""'],
  // References
  ['A1', '1'],
  ['+C1', '"x"'],
  ['A1:A2', '{1;2}'],
  ['B2:A1', '{1,10;2,20}', 'A1:B2'],
  ['A1:B2:B3', '{1,10;2,20;3,30}'],
  ['A1:C3 B2:D4', '{20,"y";30,"x"}'],
  ['A1 B2', '#NULL!'],
  ['A1:5', '#VALUE!'],
  ['A1:-1', '#VALUE!'],
  ["'It''s'!A1*2", '10'],
  ["A1:'It''s'!A1", '#VALUE!'],
  ["Sheet1!A1+'It''s'!B2", '#VALUE!'],
  ['Sheet9!A1', '#REF!'],
  ['[1]Sheet1!A1', '#REF!'],
  ["'[1]My sheet'!$A$1:B2", '#REF!'],
  ['$A$1:A1', '{1}'],
  ['3:3 B:B', '30'],
  ['$A1+A$1', '2'],
  // The formula is in F9.
  ['A1:A3*2', '#VALUE!'],
  // Functions
  ['IF(A1>0,"yes","no")', '"yes"'],
  ['IF(A1<0,"yes")', 'FALSE'],
  ['IF(A1<0,1,)', ''],
  ['IF(E2,1,2)', '#N/A'],
  ['IF("x",1,2)', '#VALUE!'],
  ['TEST.TOTAL(IF(TRUE,A1:A3))', '6'],
  ['IF({TRUE,FALSE},1,{5,6})', '{1,6}'],
  ['TEST.TOTAL(IF(A1:A3>1,B1,A1))', '21'],
  ['AND(TRUE,1)', 'TRUE'],
  ['AND(D1:D2)', 'FALSE'],
  ['AND(C1:C3)', '#VALUE!'],
  ['AND("x")', '#VALUE!'],
  ['AND({TRUE,#REF!})', '#REF!'],
  ['AND({FALSE,#REF!})', 'FALSE'],
  ['AND(A1:C3)', 'TRUE'],
  ['AND(A1:E3)', 'FALSE'],
  ['OR(A1:E3)', 'TRUE'],
  ['OR(C1:E2)', 'TRUE'],
  ['OR({TRUE,#REF!})', '#REF!'],
  ['OR(0,FALSE)', 'FALSE'],
  ['OR("x",TRUE)', '#VALUE!'],
  ['IFS(A1,"yes")', '"yes"'],
  ['IFS(FALSE,1,A2=2,2)', '2'],
  ['IFS(FALSE,1)', '#N/A'],
  ['IFS(TRUE,1,TRUE)', '1'],
  ['IFS(FALSE,1,TRUE)', '#N/A'],
  ['IFS("x",1)', '#VALUE!'],
  ['IFS(1,TRUE)', 'TRUE'],
  // Arguments that aren't chosen aren't calculated.
  ['IF(TRUE,1,TEST.FAIL())', '1'],
  ['IF(FALSE,TEST.FAIL(),IF(TRUE,IF(TRUE,2,TEST.FAIL()),TEST.FAIL()))', '2'],
  ['IF(#N/A,TEST.FAIL(),TEST.FAIL())', '#N/A'],
  ['IFS(FALSE,TEST.FAIL(),TRUE,3,TEST.FAIL(),TEST.FAIL())', '3'],
  ['SWITCH(A2,1,"one",2,"two")', '"two"'],
  ['SWITCH(1,2,"x",1)', '#N/A'],
  ['SWITCH(3,2,"x",1)', '1'],
  ['SWITCH(1,TRUE,"truth",1,"number")', '"number"'],
  ['SWITCH(1,1,2,3,#REF!)', '#REF!'],
  ['SWITCH("a","A",1,"none")', '"none"'],
  ['N(TRUE)', '1'],
  ['N("7")', '0'],
  ['N(E2)', '#N/A'],
  ['N({TRUE,"a";3,#REF!})', '{1,0;3,#REF!}'],
  ['ERROR.TYPE(#REF!)', '4'],
  ['ERROR.TYPE(#GETTING_DATA)', '8'],
  ['ERROR.TYPE(#SPILL!)', '#N/A'],
  ['ERROR.TYPE(5)', '#N/A'],
  ['ERROR.TYPE({#NULL!,#DIV/0!,#VALUE!,#NAME?,#NUM!,#N/A})', '{1,2,3,5,6,7}'],
  // Arrays
  ['{1,-2.5;"a",TRUE}', '{1,-2.5;"a",TRUE}'],
  ['{#BLOCKED!,1}', '{#N/A,1}', '{#N/A,1}'],
  ['{1,2}+{10;20}', '{11,12;21,22}'],
  ['{1,2;3,4}&{1,1,1;1,1,1;1,1,1}', '{"11","21";"31","41"}'],
  ['TEST.TOTAL(TEST.DOUBLE({1,2,3}))', '12'],
  ['TEST.TOTAL((C1:C3="x")*B1:B3)', '40'],
  ['TEST.TOTAL(1,TEST.DOUBLE(A1:A3),B1)', '23'],
  ['IF(TEST.TOTAL(TRUE(),(C1:C3="x")*B1:B3)=40,"yes")', '"yes"'],
  ['TEST.TOTAL((A:A=2)*B:B)', '20'],
  // Unknown functions, names and tables
  ['CONSTRUCTOR(1)', '#NAME?'],
  ['unknown+1', '#NAME?'],
  ['Sheet1!unknown', '#NAME?'],
  ['Table1[[#Totals],[Price]:[Sum]]', '#REF!'],
]

// Operator order explains some surprising values. The sign has priority 7 and `^` only 5, so -2^2
// is (-2)^2 = 4. `^` groups from the left, so 2^3^2 is 8^2 = 64.
test.each(formulas.map(([text, value]) => [text, value] as const))('the formula %s has the value %s', (text, value) => {
  const { formula, result } = formulaOf(text, makeSheet())
  // A text that can't be parsed leaves an empty stack, so this is checked before the calculation.
  expect(result.isFormula).toBe(true)
  expect(describeValue(formula.calculate())).toBe(value)
})

test('Each formula can be read again from its text in files and on the screen, in two reference styles and languages', () => {
  const sheet = makeSheet()
  setFormulaTranslation({
    functions: new Map([
      ['IF', 'WENN'],
      ['AND', 'UND'],
    ]),
    trueWord: 'WAHR',
    falseWord: 'FALSCH',
    errors: { na: '#NV', value: '#WERT!' },
  })
  // Without a third element, the stored text must equal the original. `2 -1` needs one, because
  // its space is lost and it comes back as `2-1`.
  for (const [text, value, stored = text] of formulas) {
    const { formula } = formulaOf(text, sheet)
    const { stack } = formula
    const comeBack = (form: 'file' | 'screen') => {
      const back = formulaOf(formula.getText(form), sheet, { form }).formula
      // Compares entries instead of texts, since the text on the screen differs by language and
      // style. The second argument of `expect` shows the text that was read when the comparison
      // fails.
      expect(back.stack, back.getText(form)).toEqual(stack)
      expect(back.text).toBe(stored)
      return back
    }
    comeBack('file')
    for (const locale of [american, german]) {
      setCurrentLocale(locale)
      for (const isR1C1 of [false, true]) {
        referenceStyle.isR1C1 = isR1C1
        // Equal entries aren't enough here, because conversions between texts and numbers follow
        // the current language during the calculation.
        expect(describeValue(comeBack('screen').calculate()), text).toBe(value)
      }
    }
    // The next formula is again read from its stored text with the American locale. `isR1C1` stays
    // true, however, so from the second formula on, stored and file texts must be unaffected by
    // the reference style.
    setCurrentLocale(american)
  }
})

// The comma is the decimal separator in German, so arguments are separated by semicolons and array
// columns by a backslash. The comma within the text "a,b" must stay.
test.each([
  ['IF(A1>1.5,{1,2;3,4},"a,b")', 'WENN(A1>1,5;{1\\2;3\\4};"a,b")'],
  ['IFS(TRUE,1.5)&#N/A', 'IFS(WAHR;1,5)&#NV'],
  ['Table1[[#This Row],[Unit price]]', 'Table1[@[Unit price]]'],
  ['Table1[[#Totals],[A]:[B]]', 'Table1[[#Totals];[A]:[B]]'],
])('%s is shown as %s in German', (stored, shown) => {
  setCurrentLocale(german)
  setFormulaTranslation({ functions: new Map([['IF', 'WENN']]), trueWord: 'WAHR', errors: { na: '#NV' } })
  const { formula } = formulaOf(stored, sheetOf())
  expect(formula.getText('screen')).toBe(shown)
  // Reads the shown text back as well, so that both directions are covered. Nothing is calculated,
  // which is why `Table1` doesn't have to exist.
  expect(formulaOf(shown, formula.sheet, { form: 'screen' }).formula.text).toBe(stored)
})

test('Conversions use the words and the decimal separator of the current language', () => {
  setCurrentLocale(german)
  setFormulaTranslation({ trueWord: 'WAHR' })
  expect(describeValue(formulaOf('TRUE&1.5', sheetOf()).formula.calculate())).toBe('"WAHR1,5"')
  // "1,5" is read as 1.5 and "wahr" counts as true despite its lower case, so the sum is 1.5+1.
  expect(describeValue(formulaOf('"1,5"+IF("wahr",1)', sheetOf()).formula.calculate())).toBe('2.5')
})

test('Newer functions have a different name in files, and are found by both names', () => {
  const { formula } = formulaOf('_xlfn.IFS(TRUE,IF(TRUE,1))', sheetOf(), { form: 'file' })
  // The prefix belongs to the file form only. It returns there for `IFS` but isn't added to the
  // older `IF`.
  expect(formula.text).toBe('IFS(TRUE,IF(TRUE,1))')
  expect(formula.getText('file')).toBe('_xlfn.IFS(TRUE,IF(TRUE,1))')
})

test('A reference to several sheets reads all of them', () => {
  const first = makeSheet()
  sheetOf([[7], [true]], first.workbook)
  const { formula } = formulaOf("'Sheet1:Sheet3'!A1:A2", first)
  const area = formula.calculate() as AreaOperand
  // The values come sheet by sheet: 1 and 2, then 5, then 7 and true. The empty A2 of the second
  // sheet is left out here and counted below.
  expect(area.getValues().map(({ value }) => value)).toEqual([1, 2, 5, 7, true])
  expect(area.countEmptyCells()).toMatchObject({ value: 1 })
  expect(formula.text).toBe('Sheet1:Sheet3!A1:A2')
  // Removes a sheet at the end of the reference without calculating again. The area that already
  // exists must notice this when it is read.
  first.workbook.sheets.splice(0, 1)
  expect(area.getValues()).toMatchObject([{ value: '#REF!' }])
  expect(area.countEmptyCells()).toMatchObject({ value: '#REF!' })
})
