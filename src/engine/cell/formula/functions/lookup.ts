/** Lookup functions, which find a value and return another one beside it. */
import { CellRectangle } from '../../model/cell-rectangle'
import { ArrayValue } from '../array-value'
import { errorValue } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { firstError, isArea, isCell, type Reference, singleValue, toMatrix, valueOrArray } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { LookupVector } from '../lookup-vector'
import { type Operand, OperandType } from '../operand-types'
import { AreaOperand, referenceTo } from '../reference-operands'
import { joinSpreads, type Spread } from '../several-values'
import { boolOperand, type ValueOperand } from '../value-operands'
import { type Line, lineLength } from './line-index'
import { isLookupMode, lookupCache, SearchMode } from './lookup-cache'
import { MatchCache } from './match-cache'
import { RangeCache } from './range-cache'
import { integer, operand, optional, type PlainResult, scalarFunction, value } from './scalar-function'

/**
 * The code tells the two forms apart by testing for `range`, which references have and arrays do
 * not. A single cell counts as a reference too.
 */
type Table = Reference | ArrayValue

/**
 * Returns the argument as a table. A single value becomes an array of one element. The result is undefined for an area
 * over several sheets.
 */
function tableOf(argument: Operand): Table | undefined {
  // The undefined result leaves the choice of error to the callers: VLOOKUP and LOOKUP answer with
  // #REF!, MATCH with #N/A, and XLOOKUP and XMATCH with #VALUE!.
  if (isArea(argument)) return argument.sheet === argument.lastSheet ? argument : undefined
  return isCell(argument) || argument.type === OperandType.Array ? argument : new ArrayValue([[argument]])
}

function sizeOf(table: Table): { readonly rowCount: number; readonly columnCount: number } {
  return 'range' in table ? { rowCount: table.range.height, columnCount: table.range.width } : table
}

/** Returns one row or column of the table. */
function lineOf(table: Table, isRow: boolean, index: number): Line {
  // For a reference, the line is just a smaller rectangle on the same sheet. No cell is read here,
  // and the line still has a range by which it can be cached.
  if ('range' in table) {
    const { c1, r1, c2, r2 } = table.range
    const range = isRow
      ? new CellRectangle(c1, r1 + index, c2, r1 + index)
      : new CellRectangle(c1 + index, r1, c1 + index, r2)
    return new AreaOperand(range, table.sheet)
  }
  // An array can store fewer rows or columns than its size says. Only the stored elements are
  // copied, and the full length is passed on separately. A column of a table with 5 rows, of which
  // 2 are stored, gets 2 elements and a row count of 5.
  const { rowCount, columnCount, storedRowCount, storedColumnCount } = table
  return isRow
    ? new ArrayValue([elements(storedColumnCount, i => table.getElement(index, i)!)], 1, columnCount)
    : new ArrayValue(
        elements(storedRowCount, i => [table.getElement(i, index)!]),
        rowCount,
        1,
      )
}

function elements<Element>(count: number, element: (index: number) => Element): Element[] {
  return Array.from({ length: count }, (_element, index) => element(index))
}

/**
 * A position without an element gives #REF!. A single cell gives its value whatever the row and
 * column are, so callers that care about the size must check it before.
 */
function elementAt(table: Table, row: number, column: number): ValueOperand {
  if (!('range' in table)) return table.getElement(row, column) ?? errorValue('ref')
  return isCell(table) ? table.getValue() : (table.getElement(row, column) ?? errorValue('ref'))
}

/** Declares VLOOKUP, or HLOOKUP with rows and columns swapped. */
function tableLookup(name: string, isHorizontal: boolean): FunctionDeclaration {
  // The order of the checks decides which error wins: first an error in the index, then an index
  // below 1, then an error in the lookup value, and last an index beyond the table.
  const find = (lookupValue: ValueOperand, line: Line, table: Table, index: ValueOperand, isApproximate: boolean) => {
    const number = index.toNumber()
    if (number.type === OperandType.Error) return number
    const lineIndex = Math.trunc(number.value) - 1
    if (lineIndex < 0) return errorValue('value')
    if (lookupValue.type === OperandType.Error) return lookupValue
    const { rowCount, columnCount } = sizeOf(table)
    if (lineIndex >= (isHorizontal ? rowCount : columnCount)) return errorValue('ref')
    // An empty lookup value is searched as a number, not as an empty cell.
    const value = lookupValue.type === OperandType.Empty ? lookupValue.toNumber() : lookupValue
    // The position is counted from 0 along the searched line, and a negative one means that
    // nothing was found.
    const position = lookupCache.find(line, value, isApproximate)
    if (position < 0) return errorValue('na')
    return isHorizontal ? elementAt(table, lineIndex, position) : elementAt(table, position, lineIndex)
  }
  return {
    name,
    minArguments: 3,
    maxArguments: 4,
    argumentKinds: ['any', 'array', 'any', 'any'],
    returnKind: 'array',
    evaluate(args, place) {
      const [lookup, source, lineNumber, order] = args as [Operand, Operand, Operand, Operand | undefined]
      const table = tableOf(source)
      // This check is needed although a table exists, because `tableOf` wraps an error in an array
      // of one element like other single values.
      if (source.type === OperandType.Error) return source
      if (!table) return errorValue('ref')
      // Without a fourth argument the first line is taken as sorted, which makes the search
      // approximate.
      const sorted = order ? singleValue(order, place.cell).toBool() : boolOperand(true)
      if (sorted.type === OperandType.Error) return sorted
      const isSorted = sorted.value
      // The searched line is the first row for HLOOKUP and the first column for VLOOKUP. It is
      // made once and shared by the lookups of an array.
      const line = lineOf(table, isHorizontal, 0)
      const lookupValue = valueOrArray(lookup, place)
      const index = valueOrArray(lineNumber, place)
      if (lookupValue.type === OperandType.Array) {
        // If the lookup value is an array, the result has its shape, so an array of indexes cannot
        // add another direction. Its top left element is used for all lookups.
        const first = index.type === OperandType.Array ? index.getElement(0, 0)! : index
        return lookupValue.map(value => find(value, line, table, first, isSorted))
      }
      if (index.type !== OperandType.Array) return find(lookupValue, line, table, index, isSorted)
      const results = index.map(each => find(lookupValue, line, table, each, isSorted))
      // With one lookup value and several indexes, a single error among the results replaces the
      // whole array by #REF!. This includes the #N/A of a value that was not found.
      return firstError(results.getMatrix().flat()) ? errorValue('ref') : results
    },
  }
}

/**
 * Returns the argument as a single row or column. Returns undefined if the argument has several rows and several
 * columns, or is an area over several sheets.
 */
function asLine(argument: Operand): Line | undefined {
  const table = tableOf(argument)
  if (!table) return undefined
  // One row or one column is enough, so a single cell or value passes as a line of length 1.
  const { rowCount, columnCount } = sizeOf(table)
  return rowCount === 1 || columnCount === 1 ? table : undefined
}

/**
 * An error given as the range is returned as it is. A block of several rows and columns gives #N/A
 * here, while `matchByMode` answers the same case with #VALUE!.
 */
function match(lookupValue: ValueOperand, range: Operand, matchType: number): PlainResult {
  if (range.type === OperandType.Error) return range
  const line = asLine(range)
  return line ? MatchCache.find(line, lookupValue, matchType) : errorValue('na')
}

function matchByMode(lookupValue: ValueOperand, range: Operand, matchMode: number, searchMode: number): PlainResult {
  if (range.type === OperandType.Error) return range
  const line = asLine(range)
  // The modes are checked before the search, so `findByMode` gets only combinations that
  // `isLookupMode` accepts.
  if (!line || !isLookupMode(matchMode, searchMode)) return errorValue('value')
  return MatchCache.findByMode(line, lookupValue, matchMode, searchMode)
}

/**
 * Returns the row or column of the results that belongs to the found value. It is a reference if `results` is a
 * reference.
 */
function resultBeside(results: Table, isRow: boolean, position: number): Operand {
  // An array line of one element is unwrapped, so that a lookup with a single result returns a
  // plain value and not an array.
  if (!('range' in results)) {
    const line = lineOf(results, isRow, position) as ArrayValue
    return line.rowCount * line.columnCount === 1 ? line.getElement(0, 0)! : line
  }
  // The cast holds because `lineOf` makes an area for every table that has a range, even for a
  // single cell.
  const { range, sheet } = lineOf(results, isRow, position) as AreaOperand
  return referenceTo(range, sheet, { isNamed: results.isSheetNamed })
}

function xlookup(args: readonly Operand[], place: FormulaPlace): Operand {
  const [lookup, searched, returned, ifMissing, ...modes] = args as [
    Operand,
    Operand,
    Operand,
    ...(Operand | undefined)[],
  ]
  // Only the searched line and the results are checked here. An error in the lookup value is
  // handled in `find`, and the fourth argument matters only when nothing is found.
  const error = firstError([searched, returned])
  if (error) return error
  const line = asLine(searched)
  const results = tableOf(returned)
  if (!line || !results) return errorValue('value')
  // A line of one element counts as a column, so its results must have one row, which is then
  // returned whole.
  const isColumn = 'range' in line ? line.range.width === 1 : line.columnCount === 1
  const { rowCount, columnCount } = sizeOf(results)
  // The results must be as long as the searched line in its direction, but can have any width
  // across it. A searched column of 5 cells needs results with 5 rows, and a match returns one of
  // these rows.
  if (lineLength(line) !== (isColumn ? rowCount : columnCount)) return errorValue('value')
  // A mode that is left out or empty gets its default. Other modes are converted, and those that
  // do not become a number are refused by the check after this statement.
  const [matchMode, searchMode] = [0, SearchMode.First].map((fallback, i) => {
    const mode = modes[i]
    return mode === undefined || mode.type === OperandType.Empty
      ? fallback
      : singleValue(mode, place.cell).toNumber().value
  })
  if (typeof matchMode !== 'number' || typeof searchMode !== 'number') return errorValue('value')
  if (!isLookupMode(matchMode, searchMode)) return errorValue('value')
  const find = (lookupValue: ValueOperand): Operand => {
    if (lookupValue.type === OperandType.Error) return lookupValue
    const position = lookupCache.findByMode(line, lookupValue, Math.trunc(matchMode), Math.trunc(searchMode))
    if (position >= 0) return resultBeside(results, isColumn, position)
    // An empty fourth argument counts as a missing one, so it gives #N/A and not an empty result.
    return ifMissing === undefined || ifMissing.type === OperandType.Empty ? errorValue('na') : ifMissing
  }
  const lookupValue = valueOrArray(lookup, place)
  // An element of an array cannot hold a whole row or column, so each found line is reduced to one
  // value. A single lookup value returns the full line.
  return lookupValue.type === OperandType.Array
    ? lookupValue.map(each => singleValue(find(each), place.cell))
    : find(lookupValue)
}

/**
 * Returns in which directions XLOOKUP can return several values. If the results have several rows and columns, XLOOKUP
 * returns a line at a right angle to the searched one.
 */
function spreadOfFound([lookup, searched, results]: readonly (Spread | undefined)[]): Spread {
  // Only a block of results adds a direction. If the searched line is a column, it has several
  // rows but not several columns, so the found line spreads over columns.
  const isBlock = results?.rows === true && results.columns
  return joinSpreads([lookup, isBlock ? { rows: !searched?.rows, columns: !searched?.columns } : undefined])
}

/**
 * This cache is shared by all LOOKUP calls, so that formulas which search the same range need not
 * build its vector again.
 */
const vectors = new RangeCache<LookupVector>()

function vectorOf(line: Line): LookupVector {
  const make = () => new LookupVector(toMatrix(line).flat())
  // An array has no range to serve as a key, so its vector is built anew for each call.
  return 'range' in line ? vectors.get(line, make) : make()
}

/**
 * Calculates LOOKUP. The first line along the longer side of the table is searched. If there is no third argument, the
 * last line contains the results.
 */
function lookupInVector(args: readonly Operand[], place: FormulaPlace): Operand {
  const [lookup, searched, returned] = args as [Operand, Operand, Operand | undefined]
  // The lookup value is left out on purpose of this check: if it is an array, an error in it
  // affects just its own element of the result.
  const error = firstError(args.slice(1))
  if (error) return error
  const table = tableOf(searched)
  const results = returned && tableOf(returned)
  if (!table || (returned && !results)) return errorValue('ref')
  const { rowCount, columnCount } = sizeOf(table)
  // A square table is searched by column. A table of 2 rows and 5 columns is searched in its first
  // row and returns from its last row, while one of 3 by 3 uses its first and last columns.
  const isRow = columnCount > rowCount
  const vector = vectorOf(lineOf(table, isRow, 0))
  const resultLine = results ?? lineOf(table, isRow, (isRow ? rowCount : columnCount) - 1)
  const find = (value: ValueOperand): ValueOperand => {
    if (value.type === OperandType.Error) return value
    const position = vector.find(value.type === OperandType.Empty ? value.toNumber() : value)
    if (position < 0) return errorValue('na')
    // The direction comes from the results and not from the searched line, so a searched column
    // can be paired with a row of results.
    const isResultRow = sizeOf(resultLine).columnCount > 1
    return isResultRow ? elementAt(resultLine, 0, position) : elementAt(resultLine, position, 0)
  }
  const lookupValue = valueOrArray(lookup, place)
  return lookupValue.type === OperandType.Array ? lookupValue.map(find) : find(lookupValue)
}

const throughArrays = { returnKind: 'array' } as const

registerFunctions('LookupAndReference', [
  tableLookup('HLOOKUP', true),
  tableLookup('VLOOKUP', false),
  {
    name: 'LOOKUP',
    minArguments: 2,
    maxArguments: 3,
    argumentKinds: ['any', 'array'],
    ...throughArrays,
    evaluate: lookupInVector,
  },
  {
    name: 'XLOOKUP',
    minArguments: 3,
    maxArguments: 6,
    argumentKinds: ['any', 'array', 'array', 'any'],
    isNewer: true,
    ...throughArrays,
    givesSeveral: spreadOfFound,
    evaluate: xlookup,
  },
  scalarFunction('MATCH', [value, operand, optional(integer, 1)], match),
  scalarFunction('XMATCH', [value, operand, optional(integer, 0), optional(integer, SearchMode.First)], matchByMode, {
    isNewer: true,
  }),
])
