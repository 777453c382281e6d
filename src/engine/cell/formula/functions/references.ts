/** Functions for the places and texts of references, and for references that formulas create. */
import { cellSeams } from '../../model/cells/cell-seams'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { Workbook } from '../../model/workbook'
import { ArrayValue } from '../array-value'
import { broadcastArguments } from '../array-helpers'
import { ErrorValue, errorValue } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { chosenValue, firstError, isReference, singleValue, valueOrArray } from '../function-arguments'
import { parseFormulaText } from '../text/formula-parser'
import { registerFunctions } from '../function-registry'
import { UnboundReference } from '../named-references'
import { type Operand, OperandType } from '../operand-types'
import { ReferenceParser, type SheetRangeText, sheetPrefixText } from '../text/reference-parser'
import { joinSpreads } from '../several-values'
import { NumberOperand, StringOperand, type ValueOperand } from '../value-operands'
import { functionSeams } from './function-seams'
import { bool, integer, optional, orEmpty, type PlainResult, scalarFunction, text } from './scalar-function'

/**
 * Shared by ROWS, COLUMNS, AREAS and FORMULATEXT through spreading. A property written after the
 * spread replaces the one from here, which is how ROWS and COLUMNS change the argument kind to
 * 'array'.
 */
const one = { minArguments: 1, maxArguments: 1, argumentKinds: ['reference'] } as const

/**
 * Declares ROW or COLUMN, which return the numbers of the rows or columns of the reference, or of the formula's cell.
 */
function lineNumbers(name: string, isRow: boolean): FunctionDeclaration {
  return {
    name,
    minArguments: 0,
    maxArguments: 1,
    argumentKinds: ['reference'],
    returnKind: 'ownRange',
    givesSeveral: 'chosen',
    evaluate([argument], { cell }) {
      if (argument?.type === OperandType.Error) return argument
      if (argument !== undefined && !isReference(argument)) return errorValue('ref')
      // Without an argument, the formula's own cell supplies the position and size. Rows and
      // columns are counted from 0 in the model, so 1 is added for the number the user sees.
      const { r1, c1, width, height } = argument?.range ?? cell
      const first = (isRow ? r1 : c1) + 1
      const count = isRow ? height : width
      if (count === 1) return new NumberOperand(first)
      // One of the two dimensions has a single line, so its index stays 0 and the sum works for
      // both functions. ROW(A3:A5) has first = 3 and count = 3, which gives 3, 4 and 5 below each
      // other.
      return ArrayValue.calculated(
        isRow ? count : 1,
        isRow ? 1 : count,
        (row, column) => new NumberOperand(first + row + column),
      )
    },
  }
}

function countLines(name: string, isRow: boolean): FunctionDeclaration {
  return {
    name,
    ...one,
    argumentKinds: ['array'],
    evaluate([argument]) {
      if (argument!.type === OperandType.Error) return argument!
      // The size comes from the rectangle itself, so no cell has to be read. ROWS(B2:D9) is 8
      // whatever the cells contain, even errors.
      if (isReference(argument)) return new NumberOperand(isRow ? argument.range.height : argument.range.width)
      if (argument!.type !== OperandType.Array) return errorValue('value')
      return new NumberOperand(isRow ? argument!.rowCount : argument!.columnCount)
    },
  }
}

/** Returns the address of a cell. `kind` is 1 for "$C$2", 2 for "C$2", 3 for "$C2" and 4 for "C2". */
function addressText(row: number, column: number, kind: number, isA1: boolean, sheet: string | undefined): PlainResult {
  // `row` and `column` count from 1 here, while the last row and column of a sheet count from 0,
  // hence the + 1 in the limits.
  const isOnSheet = row >= 1 && row <= lastSheetRow + 1 && column >= 1 && column <= lastSheetColumn + 1
  if (!isOnSheet || kind < 1 || kind > 4) return errorValue('value')
  // Kinds 1 and 2 fix the row, odd kinds fix the column. Kind 2 therefore gives true and false, as
  // in "C$2".
  const [isRowFixed, isColumnFixed] = [kind <= 2, kind % 2 === 1]
  const prefix = sheet === undefined ? '' : quotedSheet(sheet)
  if (!isA1) {
    // In this style a relative part has its number in brackets, taken as it was passed in. Row 2,
    // column 3 and kind 2 give "R2C[3]".
    const part = (letter: string, line: number, isFixed: boolean) => letter + (isFixed ? line : `[${line}]`)
    return prefix + part('R', row, isRowFixed) + part('C', column, isColumnFixed)
  }
  // Column 3 becomes "C1", and cutting the last character leaves "C". Row 0 keeps the row number
  // at one digit, so removing exactly one character is enough.
  const letters = new CellRectangle(column - 1, 0).toA1().slice(0, -1)
  return `${prefix}${isColumnFixed ? '$' : ''}${letters}${isRowFixed ? '$' : ''}${row}`
}

function quotedSheet(name: string): string {
  if (name === '') return '!'
  // Splits "[Book1]Data" into the book "Book1" and the sheet "Data". Without a leading bracket the
  // pattern doesn't match, so `book` stays undefined and the whole name is the sheet.
  const [, book, sheet = name] = /^\[([^\]]*)\](.*)$/s.exec(name) ?? []
  return sheetPrefixText({ book, first: sheet, last: sheet })
}

/**
 * Matches the name of a sheet that begins with a digit, such as "2024". Formulas have it in quotes, texts often don't.
 */
const numberedSheet = /^(\d[\p{L}\p{N}_.]*)!/u

/** Reads a reference, a defined name or a part of a table in the form that the user writes. */
function readReference(written: string, isA1: boolean, { sheet, cell }: FormulaPlace): Operand {
  // The quotes must be added before parsing: "2024!A1" becomes "'2024'!A1". The pattern includes
  // the exclamation mark, so the replacement has to write it again.
  const text = written.trim().replace(numberedSheet, "'$1'!")
  const parse = () => parseFormulaText(text, { sheet, cell }, { form: 'screen' })
  // The text must parse to exactly one entry that is not a plain number. An empty result or a
  // longer expression is not a reference and gives #REF!.
  const [entry, ...others] = ReferenceParser.runWithStyle(isA1 ? 'A1' : 'R1C1', parse).stack ?? []
  if (entry === undefined || typeof entry === 'number' || others.length > 0) return errorValue('ref')
  // Entries that can be resolved, such as defined names, are turned into an area as seen from the
  // formula's cell. Other entries are used as they are.
  const found = 'resolveToArea' in entry ? entry.resolveToArea(cell) : entry
  // An undefined name is not a reference.
  if (found instanceof ErrorValue) return found.kind === 'name' ? errorValue('ref') : found
  // A text can also parse to a single constant, which is no place on a sheet.
  return isReference(found as Operand) ? (found as Operand) : errorValue('ref')
}

function offset(args: readonly Operand[], { cell }: FormulaPlace): Operand {
  const [source, ...distances] = args
  const values = distances.map(distance => singleValue(distance, cell))
  // The source comes first in the list, so its error takes precedence over errors in the distances
  // and sizes.
  const error = firstError([source!, ...values])
  if (error) return error
  if (!isReference(source)) return errorValue('value')
  const { r1, c1, height, width } = source.range
  // The positions are rows, columns, height and width. A missing distance is 0, and a missing or
  // empty size keeps that of the source. An empty distance goes through the number conversion
  // instead.
  const numbers = [0, 0, height, width].map((fallback, i) => {
    const value = values[i]
    if (value === undefined || (value.type === OperandType.Empty && i >= 2)) return fallback
    const number = value.toNumber()
    // NaN marks a value that can't be converted, so that one test after the loop can return
    // #VALUE! for any of the four.
    return number.type === OperandType.Error ? NaN : Math.trunc(number.value)
  }) as [number, number, number, number]
  if (numbers.some(Number.isNaN)) return errorValue('value')
  const [rows, columns, newHeight, newWidth] = numbers
  if (newHeight === 0 || newWidth === 0) return errorValue('ref')
  // A negative size extends up or to the left.
  const [row, column] = [r1 + rows, c1 + columns]
  // The opposite corner is one step short of the size, in the direction of its sign. From row 5, a
  // height of 3 ends at 5 + 3 - 1 = 7, and a height of -3 ends at 5 - 3 + 1 = 3.
  const [otherRow, otherColumn] = [row + newHeight - Math.sign(newHeight), column + newWidth - Math.sign(newWidth)]
  const isOnSheet =
    Math.min(row, otherRow, column, otherColumn) >= 0 &&
    Math.max(row, otherRow) <= lastSheetRow &&
    Math.max(column, otherColumn) <= lastSheetColumn
  if (!isOnSheet) return errorValue('ref')
  // With a negative size the second corner lies before the first, so the rectangle has to be put
  // in order before it is used as a range.
  return source.withRange(new CellRectangle(column, row, otherColumn, otherRow).normalise())
}

/**
 * Calculates INDEX. A row or column number of 0 returns the whole column or row. In a single row or column, one number
 * is enough.
 */
function index(args: readonly Operand[], { cell }: FormulaPlace): Operand {
  const [source, ...positions] = args
  const values = positions.map(value => singleValue(value, cell))
  const error = firstError([source!, ...values])
  if (error) return error
  const numbers = values.map(value => value.toNumber())
  const wrong = firstError(numbers)
  if (wrong) return wrong
  // `second` has no default because a missing column number is treated differently from 0 below.
  const [first = 0, second, area = 1] = numbers.map(({ value }) => Math.trunc(Number(value)))
  // A single value is handled as an array with one row and one column, so the same limits apply to
  // it.
  const table = isReference(source) || source!.type === OperandType.Array ? source! : new ArrayValue([[source!]])
  const [rowCount, columnCount] = isReference(table)
    ? [table.range.height, table.range.width]
    : [(table as ArrayValue).rowCount, (table as ArrayValue).columnCount]
  // In a single row the only number counts columns: INDEX(A1:E1,3) becomes row 1, column 3.
  const isRowAlone = second === undefined && rowCount === 1 && columnCount > 1
  // If the column number is missing, a single column uses column 1, while a wider table uses 0 and
  // so returns the whole row. INDEX(A1:C3,2) gives all of row 2.
  const [row, column] = isRowAlone ? [1, first] : [first, second ?? (columnCount === 1 ? 1 : 0)]
  if (row < 0 || column < 0) return errorValue('value')
  if (area !== 1 || row > rowCount || column > columnCount) return errorValue('ref')
  // Turns the number into a start counted from 0 and a length. 0 means the full length from the
  // start, and 2 means one line at index 1.
  const [r, height] = row === 0 ? [0, rowCount] : [row - 1, 1]
  const [c, width] = column === 0 ? [0, columnCount] : [column - 1, 1]
  if (isReference(table)) {
    const { r1, c1 } = table.range
    // The result stays a reference, so functions around INDEX can use its place. INDEX(B2:D4,2,0)
    // has r = 1, height = 1, c = 0 and width = 3, which is B3:D3.
    return table.withRange(new CellRectangle(c1 + c, r1 + r, c1 + c + width - 1, r1 + r + height - 1))
  }
  const array = table as ArrayValue
  if (height === 1 && width === 1) return array.getElement(r, c)!
  // The matrix may hold fewer lines than the array's row and column counts. The indexes below are
  // therefore limited to the last stored line, and the full height and width are passed on
  // separately.
  const stored = array.map(value => value).getMatrix()
  return new ArrayValue(
    (height === 1 ? [stored[Math.min(r, stored.length - 1)]!] : stored).map(line =>
      width === 1 ? [line[Math.min(c, line.length - 1)]!] : line,
    ),
    height,
    width,
  )
}

/** Calculates CHOOSE. Returns the chosen argument unchanged, so that it can be a reference. */
function choose(args: readonly Operand[], place: FormulaPlace): Operand {
  const [chosen, ...choices] = args
  const number = valueOrArray(chosen!, place)
  // Choices count from 1 and decimal places are cut off, so 2.9 picks the second one. A position
  // outside the list finds undefined and gives #VALUE!.
  const pick = (value: ValueOperand, from: readonly Operand[]): Operand => {
    const position = value.toNumber()
    if (position.type === OperandType.Error) return position
    return from[Math.trunc(position.value) - 1] ?? errorValue('value')
  }
  if (number.type !== OperandType.Array) return pick(number, choices)
  // For an array of positions, the choices are broadcast along with it, and each element picks
  // from the choices' elements at its own place.
  return broadcastArguments([number, ...choices], ([value, ...from]) =>
    chosenValue(pick(value as ValueOperand, from), place.cell),
  )!
}

/**
 * Whether the next argument of CHOOSE is needed. For a single number, only the chosen argument is. For an array, all
 * are.
 */
function needsChoice(args: readonly Operand[], place: FormulaPlace): boolean {
  const number = valueOrArray(args[0]!, place)
  if (number.type === OperandType.Array) return true
  const position = number.toNumber()
  // `args` holds the position and the choices so far, so its length is the number of the next
  // choice. In CHOOSE(2,A1,B1), length 1 doesn't match and skips A1, while length 2 matches and B1
  // is needed. The truncation must agree with the one in `choose`.
  return position.type !== OperandType.Error && Math.trunc(position.value) === args.length
}

function formulaText(argument: Operand): ValueOperand {
  if (!isReference(argument)) return argument.type === OperandType.Error ? argument : errorValue('na')
  const { r1, c1 } = argument.range
  // A larger range is represented by its top left cell. A cell that doesn't exist and a cell
  // without a formula both give #N/A.
  return argument.sheet.visitCell(r1, c1, cell =>
    cell?.formula ? new StringOperand(`=${cellSeams.getFormulaText(cell, 'screen')}`) : errorValue('na'),
  )
}

/**
 * Ranges of other workbooks that a workbook's formulas have requested, by the address of the other workbook and by the
 * text of the range.
 */
export const importedRanges = new WeakMap<Workbook, Map<string, Map<string, SheetRangeText>>>()

/** Returns the workbook's copies of cells from another workbook, or the #REF! error until it has them. */
function importRange(address: string, written: string, { sheet, cell }: FormulaPlace): Operand {
  const range = ReferenceParser.runWithStyle('A1', () => ReferenceParser.parseSheetRange(written.trim()))
  if (address === '' || !range) return errorValue('ref')
  const { workbook } = sheet
  let books = importedRanges.get(workbook)
  if (!books) importedRanges.set(workbook, (books = new Map()))
  let ranges = books.get(address)
  if (!ranges) books.set(address, (ranges = new Map()))
  // The request is stored before the link is looked up, so it is also recorded when the result is
  // still #REF!. The same text replaces its earlier entry and adds no duplicate.
  ranges.set(written, range)
  const link = workbook.externalReferences.findIndex(book => 'path' in book && book.path === address)
  if (link < 0) return errorValue('ref')
  // Books are numbered from 1 in references, so the link at index 0 is book "1".
  return new UnboundReference({ ...range, book: String(link + 1) }, range.range, sheet).resolveToArea(cell)
}

function pivotData(args: readonly Operand[], { cell }: FormulaPlace): Operand {
  const [field, table, ...items] = args
  // An error in the field name is returned before the table is checked. The remaining items are
  // passed on without conversion.
  const name = singleValue(field!, cell).toText()
  if (name.type === OperandType.Error) return name
  return isReference(table) ? functionSeams.getPivotData(name.value, table, items) : errorValue('ref')
}

/** Returns a function that converts its two arguments to texts and passes them to `compute`. */
function fromTexts(compute: (first: string, second: string, place: FormulaPlace) => Operand) {
  return (args: readonly Operand[], place: FormulaPlace): Operand => {
    // Both arguments are converted before either is checked, and the error of the first one wins.
    const [first, second] = args.map(argument => singleValue(argument, place.cell).toText())
    if (first!.type === OperandType.Error) return first!
    return second!.type === OperandType.Error ? second! : compute(first!.value, second!.value, place)
  }
}

// The registration runs when the module is loaded. It must stay below `one`, which is read while
// this list is built.
registerFunctions('LookupAndReference', [
  lineNumbers('ROW', true),
  lineNumbers('COLUMN', false),
  countLines('ROWS', true),
  countLines('COLUMNS', false),
  scalarFunction(
    'ADDRESS',
    [integer, integer, orEmpty(integer, 1), orEmpty(bool, true), optional<string | undefined>(text, undefined)],
    addressText,
  ),
  {
    name: 'AREAS',
    ...one,
    evaluate: ([argument]) =>
      argument!.type === OperandType.Error
        ? argument!
        : isReference(argument)
          ? new NumberOperand(1)
          : errorValue('value'),
  },
  {
    name: 'CHOOSE',
    minArguments: 2,
    maxArguments: 255,
    returnKind: 'array',
    needsNextArgument: needsChoice,
    evaluate: choose,
  },
  { name: 'INDEX', minArguments: 2, maxArguments: 4, argumentKinds: ['array', 'any'], evaluate: index },
  {
    name: 'OFFSET',
    minArguments: 3,
    maxArguments: 5,
    argumentKinds: ['reference', 'any'],
    // A given height or width can make several cells out of a single one, as in OFFSET(A1,0,0,3).
    // Its value isn't known here, so its presence alone counts, even if it turns out to be 1.
    givesSeveral: ([source, rows, columns, height, width]) => {
      const moved = joinSpreads([source, rows, columns])
      return { rows: moved.rows || height !== undefined, columns: moved.columns || width !== undefined }
    },
    evaluate: offset,
  },
  {
    name: 'INDIRECT',
    minArguments: 1,
    maxArguments: 2,
    givesSeveral: 'always',
    evaluate([written, style], place) {
      const reference = singleValue(written!, place.cell).toText()
      // A missing style stays undefined and later falls back to A1. An argument that is present
      // but empty is converted like other values.
      const isA1 = style ? singleValue(style, place.cell).toBool() : undefined
      if (reference.type === OperandType.Error) return reference
      if (isA1?.type === OperandType.Error) return isA1
      return readReference(reference.value, isA1?.value ?? true, place)
    },
  },
  { name: 'FORMULATEXT', ...one, isNewer: true, evaluate: ([argument]) => formulaText(argument!) },
  {
    name: 'GETPIVOTDATA',
    minArguments: 2,
    maxArguments: 254,
    argumentKinds: ['any', 'reference', 'any'],
    evaluate: pivotData,
  },
  {
    name: 'IMPORTRANGE',
    minArguments: 2,
    maxArguments: 2,
    givesSeveral: 'always',
    evaluate: fromTexts(importRange),
  },
  // These functions read data sources that a page can't reach. Formulas that use them stay unchanged.
  ...[
    'RTD',
    'CUBEKPIMEMBER',
    'CUBEMEMBER',
    'CUBEMEMBERPROPERTY',
    'CUBERANKEDMEMBER',
    'CUBESET',
    'CUBESETCOUNT',
    'CUBEVALUE',
  ].map((name): FunctionDeclaration => ({
    name,
    minArguments: 1,
    maxArguments: 255,
    evaluate: () => errorValue('uf'),
  })),
])
