/*
 * Answers questions about values, references, sheets and the workbook. Small helpers build most
 * declarations, and they differ in what they hand over: `test` and `testParity` work on values,
 * `aboutReference` passes on the argument itself, and `onEachValue` converts arrays element by
 * element. Answers given as plain results are turned into operands by `resultOperand` or
 * `scalarFunction`. Errors need care throughout, because some functions examine them while others
 * return them unchanged.
 */
import { errorValue, type FormulaErrorKind } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { findSheet, sheetsBetween } from '../formula-sheets'
import { isArea, isCell, isReference, singleValue } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { NumberOperand, type ValueOperand } from '../value-operands'
import { cellInformation, workbookInformation } from './cell-information'
import {
  anyValue,
  type FunctionOptions,
  type PlainResult,
  resultOperand,
  scalarFunction,
  value,
} from './scalar-function'

/** Results of ERROR.TYPE. Other kinds of errors have no number. */
const errorNumbers: Readonly<Partial<Record<FormulaErrorKind, number>>> = {
  nil: 1,
  div: 2,
  value: 3,
  ref: 4,
  name: 5,
  num: 6,
  na: 7,
  getdata: 8,
}

/**
 * Here #N/A means that there is no number: it is the result for a value that is not an error and
 * for an error kind missing from the table. The error #N/A itself gives 7.
 */
function errorNumber(value: ValueOperand): ValueOperand {
  const number = value.type === OperandType.Error ? errorNumbers[value.kind] : undefined
  return number === undefined ? errorValue('na') : new NumberOperand(number)
}

/**
 * Numbers and errors are returned as the same operand. A text becomes 0 even if it looks like a
 * number, such as "7", and so does an empty cell.
 */
function numberOf(value: ValueOperand): ValueOperand {
  if (value.type === OperandType.Number || value.type === OperandType.Error) return value
  return value.type === OperandType.Bool ? value.toNumber() : new NumberOperand(0)
}

/**
 * Returns an `evaluate` method that converts each element of an array. For an area, only the value in the formula's row
 * or column is converted.
 */
function onEachValue(convert: (value: ValueOperand) => ValueOperand) {
  return ([operand]: readonly Operand[], { cell }: FormulaPlace): Operand =>
    operand!.type === OperandType.Array ? operand!.map(convert) : convert(singleValue(operand!, cell))
}

/** Declares a function that tests any value, including errors. */
function test(name: string, passes: (value: ValueOperand) => boolean): FunctionDeclaration {
  return scalarFunction(name, [anyValue], passes)
}

/**
 * Decimals are cut off towards zero and the sign is dropped, so -3.7 becomes 3 and is odd. Without
 * `Math.abs`, the remainder of -3 would be -1 and match neither parity. Booleans give #VALUE!
 * instead of counting as 0 or 1.
 */
function testParity(name: string, remainder: 0 | 1): FunctionDeclaration {
  return scalarFunction(name, [value], argument => {
    const number = argument.type === OperandType.Bool ? errorValue('value') : argument.toNumber()
    return number.type === OperandType.Error ? number : Math.abs(Math.trunc(number.value)) % 2 === remainder
  })
}

/** Declares a function that examines the argument itself instead of its value. */
function aboutReference(
  name: string,
  answer: (argument: Operand | undefined, place: FormulaPlace) => PlainResult,
  options: FunctionOptions = {},
): FunctionDeclaration {
  // The options come after the defaults so that they can replace them. SHEET and SHEETS set
  // `minArguments` to 0 this way, and their answers must then expect an undefined argument.
  return {
    name,
    minArguments: 1,
    maxArguments: 1,
    argumentKinds: ['reference'],
    ...options,
    evaluate: ([argument], place) => resultOperand(answer(argument, place)),
  }
}

/**
 * Results of TYPE. An empty cell counts as a number.
 */
const typeNumbers: Readonly<Partial<Record<OperandType, number>>> = {
  [OperandType.Number]: 1,
  [OperandType.Empty]: 1,
  [OperandType.String]: 2,
  [OperandType.Bool]: 4,
  [OperandType.Error]: 16,
  [OperandType.Array]: 64,
}

/** Returns the number of a sheet, counted from 1. Without an argument it is the formula's own sheet. */
function sheetNumber(argument: Operand | undefined, { sheet, cell }: FormulaPlace): PlainResult {
  if (argument === undefined) return sheet.workbook.sheets.indexOf(sheet) + 1
  // A reference is looked up in the workbook of its own sheet. If it spans several sheets, its
  // `sheet` determines the number.
  if (isReference(argument)) return argument.sheet.workbook.sheets.indexOf(argument.sheet) + 1
  // Anything else is taken as the name of a sheet, so an unknown name gives #N/A, and an error in
  // the argument is returned as it is.
  const name = singleValue(argument, cell).toText()
  if (name.type === OperandType.Error) return name
  const named = findSheet(name.value, sheet)
  return named ? sheet.workbook.sheets.indexOf(named) + 1 : errorValue('na')
}

/**
 * Without an argument, this counts the sheets of the whole workbook. A reference counts the sheets
 * that it spans, an error is passed on, and any other value gives #REF!.
 */
function countSheets(argument: Operand | undefined, { sheet }: FormulaPlace): PlainResult {
  if (argument === undefined) return sheet.workbook.sheets.length
  if (argument.type === OperandType.Error) return argument
  return isReference(argument) ? sheetsBetween(argument.sheet, argument.lastSheet).length : errorValue('ref')
}

// ISERR and ISNA divide the errors between them, so exactly one of them is true whenever ISERROR
// is. ISBLANK looks at the type only: a formula that results in an empty text is not blank.
registerFunctions('Information', [
  test('ISBLANK', ({ type }) => type === OperandType.Empty),
  test('ISERR', argument => argument.type === OperandType.Error && argument.kind !== 'na'),
  test('ISERROR', ({ type }) => type === OperandType.Error),
  test('ISLOGICAL', ({ type }) => type === OperandType.Bool),
  test('ISNA', argument => argument.type === OperandType.Error && argument.kind === 'na'),
  test('ISNONTEXT', ({ type }) => type !== OperandType.String),
  test('ISNUMBER', ({ type }) => type === OperandType.Number),
  test('ISTEXT', ({ type }) => type === OperandType.String),
  testParity('ISEVEN', 0),
  testParity('ISODD', 1),
  aboutReference('ISREF', argument => isReference(argument!)),
  aboutReference(
    'ISFORMULA',
    argument => {
      // The `!` is valid because at least one argument is required. An error is returned instead
      // of becoming #VALUE!.
      if (!isReference(argument!)) return argument!.type === OperandType.Error ? argument! : errorValue('value')
      const { r1, c1 } = argument.range
      // Only the top left cell of an area decides. A cell that does not exist has no formula and
      // gives FALSE.
      return argument.sheet.visitCell(r1, c1, cell => cell?.formula !== undefined)
    },
    { isNewer: true },
  ),
  aboutReference('SHEET', sheetNumber, { minArguments: 0, isNewer: true }),
  aboutReference('SHEETS', countSheets, { minArguments: 0, isNewer: true }),
  {
    name: 'TYPE',
    minArguments: 1,
    maxArguments: 1,
    argumentKinds: ['array'],
    // An area counts as an array, whatever its cells contain.
    evaluate([argument], { cell }) {
      // A single cell is replaced by its value first, so TYPE(A1) is 2 if A1 contains a text,
      // while TYPE(A1:B1) is 64. Types without an entry in the table give 1.
      const value = isCell(argument!) ? singleValue(argument!, cell) : argument!
      return new NumberOperand(typeNumbers[isArea(value) ? OperandType.Array : value.type] ?? 1)
    },
  },
  scalarFunction('NA', [], () => errorValue('na')),
  {
    name: 'CELL',
    minArguments: 1,
    maxArguments: 2,
    argumentKinds: ['any', 'reference'],
    // Only the first argument is reduced to a value. The second is passed on as it is, because its
    // position matters and not just its content, and it is undefined if omitted.
    evaluate: ([kind, argument], place) =>
      resultOperand(cellInformation(singleValue(kind!, place.cell), argument, place)),
  },
  {
    name: 'INFO',
    minArguments: 1,
    maxArguments: 1,
    evaluate: ([kind], { cell, sheet }) => resultOperand(workbookInformation(singleValue(kind!, cell), sheet.workbook)),
  },
  { name: 'ERROR.TYPE', minArguments: 1, maxArguments: 1, evaluate: onEachValue(errorNumber) },
  { name: 'N', minArguments: 1, maxArguments: 1, evaluate: onEachValue(numberOf) },
])
