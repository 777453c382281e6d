/** Functions that cut, join, filter, sort and reshape arrays. */
import { ArrayValue } from '../array-value'
import { ErrorValue, errorValue } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { isArea, isCell, singleValue } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { AreaOperand } from '../reference-operands'
import { NumberOperand, type ValueOperand } from '../value-operands'
import { fitsArray, makeArray } from './array-results'
import { LongList } from './long-list'
import { sortLines, type SortOrder } from './multi-key-sort'
import {
  anyValue,
  bool,
  integer,
  number,
  operand,
  orEmpty,
  type PlainResult,
  scalarFunction,
  type ArgumentReader,
} from './scalar-function'

type Row = readonly ValueOperand[]
/** Rows of the same length. */
type Rows = LongList<Row>

/**
 * Brings any argument into the form that the functions here work with. Errors are returned, not
 * thrown, so callers must test for them. Only an argument that is itself an error ends here;
 * errors inside an array stay elements.
 */
function rowsOf(argument: Operand): Rows | ErrorValue {
  if (argument.type === OperandType.Error) return argument
  if (argument.type === OperandType.Empty) return errorValue('value')
  // An area over several sheets has no single grid of rows. Functions that accept one must pass it
  // through `onFirstSheet` before.
  if (isArea(argument) && argument.sheet !== argument.lastSheet) return errorValue('ref')
  const array = isArea(argument) ? argument.toArrayValue() : argument
  if (array.type !== OperandType.Array) {
    // A single cell or value counts as an array of one row and one column.
    return new LongList([[isCell(array) ? array.getValue() : (array as ValueOperand)]])
  }
  const { rowCount, columnCount, storedRowCount } = array
  // Only the stored rows are copied, so only they must fit. The full row count may be larger and
  // is tested by `arrayOf` when a result is built.
  if (!fitsArray(storedRowCount, columnCount)) return errorValue('value')
  const stored = Array.from({ length: storedRowCount }, (_row, row) =>
    Array.from({ length: columnCount }, (_element, column) => array.getElement(row, column)!),
  )
  // The last stored row stands for all further rows up to `rowCount`, so a long area with few
  // filled rows stays small.
  return new LongList(stored, rowCount)
}

/**
 * Looking at the first row is enough because all rows have the same length. Without rows the width
 * is 0.
 */
function widthOf({ stored }: Rows): number {
  return stored[0]?.length ?? 0
}

/** Returns all elements in one list, row by row. */
function flatten(matrix: Rows): LongList<ValueOperand> {
  // A single column keeps its short form with a repeated last element. Wider matrices are written
  // out in full, so callers should limit their size first. The rows 1, 2 and 3, 4 become 1, 2, 3,
  // 4.
  return widthOf(matrix) === 1 ? matrix.map(row => row[0]!) : new LongList(matrix.toArray().flat())
}

const rows: ArgumentReader<Rows> = { kind: 'array', read: rowsOf }
/** Reads an argument like `rows`, but uses only the first sheet of an area over several sheets. */
const firstSheetRows: ArgumentReader<Rows> = { kind: 'array', read: argument => rowsOf(onFirstSheet(argument)) }

/**
 * Leaves out the last sheet of the area, so that `rowsOf` doesn't answer with #REF!. Other
 * arguments pass unchanged.
 */
function onFirstSheet(argument: Operand): Operand {
  return isArea(argument) ? new AreaOperand(argument.range, argument.sheet) : argument
}

/**
 * Returns the rows as an array, the #CALC! error if there are none, or the #VALUE! error if the array would be too
 * large. Only one of the empty rows at the end is stored.
 */
function arrayOf(matrix: Rows): ArrayValue | ErrorValue {
  const { stored, length } = matrix
  const width = widthOf(matrix)
  // This test must come before the next one: `fitsArray` also rejects a size of 0 and would turn
  // #CALC! into #VALUE!. It also ensures that there is a last row to look at below.
  if (length === 0 || width === 0) return errorValue('calc')
  if (!fitsArray(length, width)) return errorValue('value')
  const endsEmpty = stored.at(-1)!.every(({ type }) => type === OperandType.Empty)
  // Rows may be left out only if they are empty. If the last stored row has values, all its
  // repetitions are written out.
  return new ArrayValue(endsEmpty ? stored : matrix.toArray(), length, width)
}

/**
 * Element `column` of every row forms one new row, so 2 rows of 3 become 3 rows of 2. All repeated
 * rows must be written out for this, which is costly for long lists.
 */
function transpose(matrix: Rows): Rows {
  const all = matrix.toArray()
  return new LongList(Array.from({ length: widthOf(matrix) }, (_row, column) => all.map(row => row[column]!)))
}

const missing = errorValue('na')
const padding = orEmpty(anyValue, missing)

/** Joins arrays below each other and fills up shorter rows with the #N/A error. */
function stack(parts: readonly Rows[]): PlainResult {
  const width = Math.max(...parts.map(widthOf))
  const height = parts.reduce((sum, part) => sum + part.length, 0)
  // The size is tested before any row is filled up, so that no huge result is built just to be
  // rejected.
  if (!fitsArray(height, width)) return errorValue('value')
  // Filling up row by row keeps the repeated last row of each part, and the parts are joined in
  // the order of the arguments.
  return arrayOf(parts.map(part => part.map(row => fillRow(row, width))).reduce((all, part) => all.concat(part)))
}

function fillRow(row: Row, width: number, filler: ValueOperand = missing): Row {
  // A row that is already wide enough is returned itself, not copied. Rows may therefore be shared
  // and must not be changed.
  return row.length === width ? row : Array.from({ length: width }, (_element, i) => row[i] ?? filler)
}

function beside(parts: readonly Rows[]): PlainResult {
  const height = Math.max(...parts.map(part => part.length))
  const width = parts.reduce((sum, part) => sum + widthOf(part), 0)
  if (!fitsArray(height, width)) return errorValue('value')
  // One row of #N/A errors for each part, as wide as the part, for the rows below its end.
  const none = parts.map(part => part.stored[0]!.map(() => missing))
  // All rows below the end of a shorter part are alike in that part, so one of them is stored for all.
  const storedCount = Math.max(...parts.map(part => (part.length < height ? part.length + 1 : part.stored.length)))
  // If a part of 2 rows stands beside one of 1000 equal rows with 1 stored, 3 rows are stored. The
  // third has errors on the left and stands for all further rows.
  const joined = Array.from({ length: storedCount }, (_row, row) =>
    parts.flatMap((part, i) => part.at(row) ?? none[i]!),
  )
  return arrayOf(new LongList(joined, height))
}

function joinArrays(name: string, join: (parts: readonly Rows[]) => PlainResult): FunctionDeclaration {
  return {
    name,
    minArguments: 1,
    maxArguments: 254,
    argumentKinds: ['array'],
    isNewer: true,
    evaluate(args) {
      const parts: Rows[] = []
      // Arguments are read in order, and the first one that is an error becomes the result.
      for (const argument of args) {
        const part = rowsOf(argument)
        if (part instanceof ErrorValue) return part
        parts.push(part)
      }
      return join(parts) as Operand
    },
  }
}

/** Largest number of elements that TOROW and TOCOL accept, slightly more than a sheet's column has. */
const longestLine = 1_048_578

/** Declares TOCOL or TOROW. `skipped` is 1 to leave out empty elements, 2 for errors, 3 for both. */
function flattenToLine(name: string, isColumn: boolean): FunctionDeclaration {
  return scalarFunction(
    name,
    [firstSheetRows, orEmpty(integer, 0), orEmpty(bool, false)],
    (matrix, skipped, isByColumn) => {
      const width = widthOf(matrix)
      // Must be tested before `flatten` and `transpose`, which can write out all repeated rows.
      if (matrix.length * width > longestLine) return errorValue('na')
      const isLine = matrix.length === 1 || width === 1
      // Transposing first makes the row by row order of `flatten` run down the columns: 1, 2 and
      // 3, 4 become 1, 3, 2, 4. A single line has the same order both ways, so it skips this step
      // and a column keeps its short form.
      const line = flatten(isByColumn && !isLine ? transpose(matrix) : matrix).filter(element => {
        if (element.type === OperandType.Empty) return skipped !== 1 && skipped !== 3
        return element.type !== OperandType.Error || (skipped !== 2 && skipped !== 3)
      })
      // If every element was left out, the column has no rows and the row has no width. `arrayOf`
      // returns #CALC! for both.
      return arrayOf(isColumn ? line.map(element => [element]) : new LongList([line.toArray()]))
    },
    { isNewer: true },
  )
}

/** Declares CHOOSEROWS or CHOOSECOLS, in which negative numbers count from the end. */
function pickLines(name: string, isRow: boolean): FunctionDeclaration {
  return {
    name,
    minArguments: 2,
    maxArguments: 254,
    argumentKinds: ['array'],
    isNewer: true,
    evaluate([source, ...choices]) {
      const matrix = rowsOf(source!)
      if (matrix instanceof ErrorValue) return matrix
      const count = isRow ? matrix.length : widthOf(matrix)
      const picked: number[] = []
      // Each choice can be a whole array of line numbers, read row by row. The order of the picks
      // is kept, and a line can be picked more than once.
      for (const choice of choices) {
        const numbers = rowsOf(choice)
        if (numbers instanceof ErrorValue) return numbers
        for (const row of numbers.toArray()) {
          for (const element of row) {
            const lineNumber = element.toNumber()
            if (lineNumber.type === OperandType.Error) return lineNumber
            const line = Math.trunc(lineNumber.value)
            // Lines count from 1, or from -1 at the end, so 0 and numbers beyond either end give
            // #VALUE!. Decimals are cut off before, so 0.5 fails too.
            if (line === 0 || Math.abs(line) > count) return errorValue('value')
            // Converts to an index from 0: of 5 lines, 2 becomes 1 and -1 becomes 4.
            picked.push(line > 0 ? line - 1 : count + line)
          }
        }
      }
      return arrayOf(
        isRow ? new LongList(picked.map(line => matrix.at(line)!)) : matrix.map(row => picked.map(line => row[line]!)),
      )
    },
  }
}

/** Returns where the remaining part of a list of `length` lines starts and ends. */
type Cut = (length: number, count: number) => readonly [start: number, end: number]

/** Keeps `count` lines from the start, or from the end if `count` is negative. */
const take: Cut = (length, count) => (count < 0 ? [Math.max(0, length + count), length] : [0, Math.min(count, length)])

/** Removes `count` lines from the start, or from the end if `count` is negative. */
const drop: Cut = (length, count) => (count < 0 ? [0, Math.max(0, length + count)] : [Math.min(count, length), length])

/**
 * `all` is the count with which `cut` keeps everything, used for omitted arguments: Infinity for
 * TAKE and 0 for DROP.
 */
function cutLines(name: string, cut: Cut, all: number): FunctionDeclaration {
  return scalarFunction(
    name,
    [rows, orEmpty(integer, all), orEmpty(integer, all)],
    (matrix, height, width) => {
      // Of 5 rows, a count of -2 keeps the indexes 3 and 4 in TAKE, and 0 to 2 in DROP. If nothing
      // is left, `arrayOf` returns #CALC!.
      const keptRows = matrix.slice(...cut(matrix.length, height))
      return arrayOf(width === all ? keptRows : keptRows.map(row => row.slice(...cut(row.length, width))))
    },
    { isNewer: true },
  )
}

function expand(matrix: Rows, height: number, width: number, filler: ValueOperand): PlainResult {
  const [oldHeight, oldWidth] = [matrix.length, widthOf(matrix)]
  // A size of 0, which omitted arguments also have, keeps the old size.
  const [newHeight, newWidth] = [height || oldHeight, width || oldWidth]
  // The array can only grow. Negative sizes end here as well.
  if (newHeight < oldHeight || newWidth < oldWidth) return errorValue('value')
  // Both a row below the old array and a column to its right give undefined, so one filler covers
  // both directions.
  return makeArray(newHeight, newWidth, (row, column) => matrix.at(row)?.[column] ?? filler)
}

/** Declares WRAPROWS or WRAPCOLS, which cut a line into pieces and put them below or beside each other. */
function wrap(name: string, isRows: boolean): FunctionDeclaration {
  return scalarFunction(
    name,
    [rows, integer, padding],
    (matrix, length, filler) => {
      // Only a single row or column can be wrapped, because its elements need one clear order.
      if (matrix.length > 1 && widthOf(matrix) > 1) return errorValue('value')
      if (length < 1) return errorValue('num')
      const line = flatten(matrix)
      // With 5 elements and a length of 2 there are 3 pieces of 2, and the sixth place gets the
      // filler. A length of 10 gives one piece of 5 without fillers, because the size is limited
      // to the elements that exist.
      const [pieces, size] = [Math.ceil(line.length / length), Math.min(length, line.length)]
      const element = (piece: number, index: number) => line.at(piece * length + index) ?? filler
      return isRows
        ? makeArray(pieces, size, element)
        : makeArray(size, pieces, (index, piece) => element(piece, index))
    },
    { isNewer: true },
  )
}

function filter(matrix: Rows, included: Rows, ifNone: Operand | undefined): PlainResult {
  // The conditions must form one column as high as the array or one row as wide as it. If both
  // fit, rows are filtered.
  const isByRow = widthOf(included) === 1 && included.length === matrix.length
  const isByColumn = included.length === 1 && widthOf(included) === widthOf(matrix)
  if (!isByRow && !isByColumn) return errorValue('value')
  const flags: boolean[] = []
  const elements = flatten(included)
  // Only stored elements are read, so a repeated last condition gives a single flag.
  for (const element of elements.stored) {
    // Texts are an error here, whatever they say. The first error among the conditions becomes the
    // result.
    const truth = element.type === OperandType.String ? errorValue('value') : element.toBool()
    if (truth.type === OperandType.Error) return truth
    flags.push(truth.value)
  }
  // Without any match the third argument is returned as it is, or #CALC! if it was omitted.
  if (!flags.includes(true)) return ifNone ?? errorValue('calc')
  // The last flag applies to all further lines.
  const isKept = (_line: unknown, i: number) => flags[Math.min(i, flags.length - 1)]!
  // Rows behind a repeated last row can have different flags. The rows are therefore stored at
  // least as far as the flags reach before they are filtered.
  return arrayOf(isByRow ? matrix.withStored(flags.length).filter(isKept) : matrix.map(row => row.filter(isKept)))
}

/**
 * The type is part of the key, so the number 1 and the text "1" stay different, while "Ab" and
 * "ab" are equal.
 */
function keyOfLine(line: readonly ValueOperand[]): string {
  return line.map(({ type, value }) => `${type}:${String(value ?? '').toLowerCase()}`).join('\n')
}

/**
 * Returns the different rows or columns, ignoring letter case. `isOnce` keeps only the ones that occur exactly once.
 */
function unique(matrix: Rows, isByColumn: boolean, isOnce: boolean): PlainResult {
  const lines = isByColumn ? transpose(matrix) : matrix
  const { stored, length } = lines
  const found = new Map<string, { line: Row; count: number }>()
  for (const [i, line] of stored.entries()) {
    const key = keyOfLine(line)
    // The first of several equal lines is kept with its spelling. The map keeps the order of
    // insertion, so results appear in the order of their first occurrence.
    const group = found.get(key) ?? { line, count: 0 }
    found.set(key, group)
    // The last stored line counts for all its repetitions: with 10 lines and 3 stored, it counts 8
    // times. Otherwise `isOnce` would keep a line that occurs often.
    group.count += i === stored.length - 1 ? length - i : 1
  }
  const keptLines = new LongList(
    [...found.values()].filter(({ count }) => !isOnce || count === 1).map(({ line }) => line),
  )
  return arrayOf(isByColumn ? transpose(keptLines) : keptLines)
}

/** Returns the numbers of an argument that lists sort keys or sort orders. */
function numbersOf(matrix: Rows): readonly number[] {
  return flatten(matrix)
    .toArray()
    .map(element => {
      // NaN marks an element without a number. It fails the range and order tests in `sort`, which
      // then returns #VALUE!.
      const value = element.toNumber()
      return value.type === OperandType.Error ? NaN : Math.trunc(value.value)
    })
}

function isOrder(order: number): order is SortOrder {
  return Math.abs(order) === 1
}

const mostKeys = 16_384
/**
 * Default for both the key columns and the orders of SORT: the first column, with order 1.
 */
const firstOnly: Rows = new LongList([[new NumberOperand(1)]])

function sort(matrix: Rows, indexes: Rows, orders: Rows, isByColumn: boolean): PlainResult {
  const lines = isByColumn ? transpose(matrix) : matrix
  // Tested before `numbersOf` writes out all rows of the two lists.
  if (Math.max(indexes.length, orders.length) > mostKeys) return errorValue('value')
  const columns = numbersOf(indexes)
  const givenOrders = numbersOf(orders)
  // Keys without an order of their own use the first one: columns 2 and 3 with the single order -1
  // both get -1.
  const keyOrders = columns.map((_column, i) => givenOrders[i] ?? givenOrders[0]!)
  const width = widthOf(lines)
  if (!columns.every(column => column >= 1 && column <= width) || !keyOrders.every(isOrder)) return errorValue('value')
  // Column numbers count from 1. Each key is a list with one element for every line, as `sortBy`
  // also passes to `sortLines`.
  const keys = columns.map(column => lines.map(line => line[column - 1]!))
  const sorted = sortLines(lines, keys, keyOrders)
  return arrayOf(isByColumn ? transpose(sorted) : sorted)
}

/** Sorts an array by lists of keys. Each list can be followed by its sort order. */
function sortBy([source, ...args]: readonly Operand[], { cell }: FormulaPlace): Operand {
  const all = rowsOf(source!)
  if (all instanceof ErrorValue) return all
  const keys: LongList<ValueOperand>[] = []
  const orders: SortOrder[] = []
  let isByColumn = false
  // The arguments alternate between a list of keys and its order, so an odd one at the end is a
  // list without order and gets 1.
  for (let i = 0; i < args.length; i += 2) {
    const lines = rowsOf(args[i]!)
    if (lines instanceof ErrorValue) return lines
    // A list of keys must have one element for each row or for each column. Its shape decides
    // whether rows or columns are sorted.
    const isColumn = widthOf(lines) === 1 && lines.length === all.length
    const isRow = lines.length === 1 && widthOf(lines) === widthOf(all)
    if (!isColumn && !isRow) return errorValue('value')
    isByColumn = !isColumn
    keys.push(flatten(lines))
    const orderArgument = args[i + 1]
    const order =
      orderArgument === undefined || orderArgument.type === OperandType.Empty
        ? 1
        : singleValue(orderArgument, cell).toNumber().value
    // An error has no number as its value, so it gives #VALUE! like any number other than 1 and
    // -1.
    if (typeof order !== 'number' || !isOrder(order)) return errorValue('value')
    orders.push(order)
  }
  // Every key needs one element for each sorted line, so lists of different lengths can't be
  // combined.
  if (keys.some(key => key.length !== keys[0]!.length)) return errorValue('value')
  // Columns are sorted as rows of the transposed array, which is then turned back.
  return arrayOf(isByColumn ? transpose(sortLines(transpose(all), keys, orders)) : sortLines(all, keys, orders))
}

function randomArray(height: number, width: number, least: number, greatest: number, isWhole: boolean): PlainResult {
  if (least > greatest) return errorValue('value')
  if (!isWhole) return makeArray(height, width, () => new NumberOperand(least + Math.random() * (greatest - least)))
  if (!Number.isInteger(least) || !Number.isInteger(greatest)) return errorValue('value')
  // Adding 1 includes the upper limit: from 1 to 6 there are 6 numbers, and the random part is 0
  // to 5.
  const count = greatest - least + 1
  return makeArray(height, width, () => new NumberOperand(least + Math.floor(Math.random() * count)))
}

const newer = { isNewer: true } as const
/** Returns the options of a newer function that has a second prefix in files. */
const inSheetNamespace = (name: string) => ({ isNewer: true, fileName: `_xlfn._xlws.${name}` })

const functions: readonly FunctionDeclaration[] = [
  {
    name: 'TRANSPOSE',
    minArguments: 1,
    maxArguments: 1,
    argumentKinds: ['array'],
    evaluate([argument], { cell, isArrayFormula }) {
      // In a formula that isn't an array formula, an area on one sheet is reduced to a single
      // value. Arrays and areas over several sheets are transposed in any case.
      const isWhole =
        argument!.type === OperandType.Array ||
        (isArea(argument!) && (isArrayFormula || argument.sheet !== argument.lastSheet))
      if (!isWhole) return argument!.type === OperandType.Empty ? missing : singleValue(argument!, cell)
      const source = rowsOf(onFirstSheet(argument!))
      if (source instanceof ErrorValue) return source
      // The size is tested first because `transpose` writes out all rows, even those that an area
      // only repeats.
      return fitsArray(source.length, widthOf(source)) ? arrayOf(transpose(source)) : errorValue('value')
    },
  },
  joinArrays('VSTACK', stack),
  joinArrays('HSTACK', beside),
  flattenToLine('TOCOL', true),
  flattenToLine('TOROW', false),
  pickLines('CHOOSEROWS', true),
  pickLines('CHOOSECOLS', false),
  cutLines('TAKE', take, Infinity),
  cutLines('DROP', drop, 0),
  scalarFunction('EXPAND', [rows, orEmpty(integer, 0), orEmpty(integer, 0), padding], expand, newer),
  wrap('WRAPROWS', true),
  wrap('WRAPCOLS', false),
  scalarFunction(
    'FILTER',
    [rows, rows, orEmpty<Operand | undefined>(operand, undefined)],
    filter,
    inSheetNamespace('FILTER'),
  ),
  scalarFunction('UNIQUE', [rows, orEmpty(bool, false), orEmpty(bool, false)], unique, newer),
  scalarFunction(
    'SORT',
    [rows, orEmpty(rows, firstOnly), orEmpty(rows, firstOnly), orEmpty(bool, false)],
    sort,
    inSheetNamespace('SORT'),
  ),
  {
    name: 'SORTBY',
    minArguments: 2,
    maxArguments: 254,
    argumentKinds: ['array'],
    ...newer,
    evaluate: sortBy,
  },
  scalarFunction(
    'SEQUENCE',
    [orEmpty(integer, 1), orEmpty(integer, 1), orEmpty(number, 1), orEmpty(number, 1)],
    (height, width, start, step) =>
      makeArray(height, width, (row, column) => new NumberOperand(start + (row * width + column) * step)),
    { ...newer, minArguments: 1 },
  ),
  scalarFunction(
    'RANDARRAY',
    [orEmpty(integer, 1), orEmpty(integer, 1), orEmpty(number, 0), orEmpty(number, 1), orEmpty(bool, false)],
    randomArray,
    newer,
  ),
]

// Every function of the list is registered as a copy with this setting, so new entries get it
// without further work.
registerFunctions(
  'LookupAndReference',
  functions.map(declaration => ({ ...declaration, givesSeveral: 'always' })),
)
