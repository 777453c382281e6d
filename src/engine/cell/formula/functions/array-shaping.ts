/** Arrays cut, joined, filtered, sorted and brought into other shapes. */
import { ArrayValue } from '../array-value'
import { ErrorValue, errorValue } from '../error-value'
import type { FormulaPlace, FunctionDeclaration } from '../formula-function'
import { isArea, isCell, singleValue } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Matrix, type Operand, OperandType } from '../operand-types'
import { AreaOperand } from '../reference-operands'
import { NumberOperand, type ValueOperand } from '../value-operands'
import { fitsArray, makeArray, repeatedFrom } from './array-results'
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
  type Taking,
} from './scalar-function'

/** All rows of the argument in full length. Rows behind the last cell of the sheet are one and the same list. */
function rowsOf(argument: Operand): Matrix | ErrorValue {
  if (argument.type === OperandType.Error) return argument
  if (argument.type === OperandType.Empty) return errorValue('value')
  if (isArea(argument) && argument.sheet !== argument.lastSheet) return errorValue('ref')
  const array = isArea(argument) ? argument.toArrayValue() : argument
  if (array.type !== OperandType.Array) return [[isCell(array) ? array.getValue() : (array as ValueOperand)]]
  const { rowCount, columnCount, storedRowCount } = array
  if (!fitsArray(storedRowCount, columnCount)) return errorValue('value')
  const rowAt = (row: number) =>
    Array.from({ length: columnCount }, (_element, column) => array.getElement(row, column)!)
  const all = new Array<ValueOperand[]>(rowCount).fill(rowAt(storedRowCount - 1))
  for (let row = 0; row < storedRowCount - 1; row++) all[row] = rowAt(row)
  return all
}

function mapLines<Line, Result>(lines: readonly Line[], convert: (line: Line) => Result): Result[] {
  const repeated = repeatedFrom(lines)
  const results = new Array<Result>(lines.length)
  for (let i = 0; i <= repeated; i++) results[i] = convert(lines[i]!)
  return results.fill(results[repeated]!, repeated + 1)
}

/** All elements in one list. */
function flatten(matrix: Matrix): ValueOperand[] {
  return matrix[0]?.length === 1 ? mapLines(matrix, row => row[0]!) : matrix.flat()
}

const rows: Taking<Matrix> = { kind: 'array', take: rowsOf }
/** Takes rows as `rows` does, and of an area over several sheets the first one. */
const firstSheetRows: Taking<Matrix> = { kind: 'array', take: argument => rowsOf(onFirstSheet(argument)) }

function onFirstSheet(argument: Operand): Operand {
  return isArea(argument) ? new AreaOperand(argument.range, argument.sheet) : argument
}

/** Nothing left is the calc error. Of the empty rows at the end, the first one stands for all. */
function arrayOf(matrix: Matrix): ArrayValue | ErrorValue {
  const width = matrix[0]?.length ?? 0
  if (matrix.length === 0 || width === 0) return errorValue('calc')
  if (!fitsArray(matrix.length, width)) return errorValue('value')
  const endsEmpty = matrix.at(-1)!.every(({ type }) => type === OperandType.Empty)
  return new ArrayValue(endsEmpty ? matrix.slice(0, repeatedFrom(matrix) + 1) : matrix, matrix.length, width)
}

function transpose(matrix: Matrix): Matrix {
  return Array.from({ length: matrix[0]?.length ?? 0 }, (_row, column) => matrix.map(row => row[column]!))
}

const missing = errorValue('na')
const padding = orEmpty(anyValue, missing)

/** Below each other; shorter rows are filled up. */
function stack(parts: readonly Matrix[]): PlainResult {
  const width = Math.max(...parts.map(part => part[0]?.length ?? 0))
  const height = parts.reduce((sum, part) => sum + part.length, 0)
  if (!fitsArray(height, width)) return errorValue('value')
  const [first = [], ...others] = parts.map(part => mapLines(part, row => fillRow(row, width)))
  return arrayOf(first.concat(...others))
}

function fillRow(row: readonly ValueOperand[], width: number, filler: ValueOperand = missing): readonly ValueOperand[] {
  return row.length === width ? row : Array.from({ length: width }, (_element, i) => row[i] ?? filler)
}

function beside(parts: readonly Matrix[]): PlainResult {
  const height = Math.max(...parts.map(part => part.length))
  const width = parts.reduce((sum, part) => sum + part[0]!.length, 0)
  if (!fitsArray(height, width)) return errorValue('value')
  const none = parts.map(part => part[0]!.map(() => missing))
  const repeated = Math.max(...parts.map(part => (part.length < height ? part.length : repeatedFrom(part))))
  const joined = new Array<readonly ValueOperand[]>(height)
  for (let row = 0; row <= repeated; row++) joined[row] = parts.flatMap((part, i) => part[row] ?? none[i]!)
  joined.fill(joined[repeated]!, repeated + 1)
  return arrayOf(joined)
}

function joinArrays(name: string, join: (parts: readonly Matrix[]) => PlainResult): FunctionDeclaration {
  return {
    name,
    minArguments: 1,
    maxArguments: 254,
    argumentKinds: ['array'],
    isNewer: true,
    evaluate(args) {
      const parts: Matrix[] = []
      for (const argument of args) {
        const part = rowsOf(argument)
        if (part instanceof ErrorValue) return part
        parts.push(part)
      }
      return join(parts) as Operand
    },
  }
}

/** A little more than a column has. */
const longestLine = 1_048_578

/** `skipped`: 1 leaves out empty elements, 2 errors, 3 both. */
function flattenToLine(name: string, isColumn: boolean): FunctionDeclaration {
  return scalarFunction(
    name,
    [firstSheetRows, orEmpty(integer, 0), orEmpty(bool, false)],
    (matrix, skipped, isByColumn) => {
      if (matrix.length * matrix[0]!.length > longestLine) return errorValue('na')
      const isLine = matrix.length === 1 || matrix[0]!.length === 1
      const line = flatten(isByColumn && !isLine ? transpose(matrix) : matrix).filter(element => {
        if (element.type === OperandType.Empty) return skipped !== 1 && skipped !== 3
        return element.type !== OperandType.Error || (skipped !== 2 && skipped !== 3)
      })
      return arrayOf(isColumn ? mapLines(line, element => [element]) : [line])
    },
    { isNewer: true },
  )
}

/** Negative numbers count from the end. */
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
      const count = isRow ? matrix.length : matrix[0]!.length
      const picked: number[] = []
      for (const choice of choices) {
        const numbers = rowsOf(choice)
        if (numbers instanceof ErrorValue) return numbers
        for (const row of numbers) {
          for (const element of row) {
            const place = element.toNumber()
            if (place.type === OperandType.Error) return place
            const line = Math.trunc(place.value)
            if (line === 0 || Math.abs(line) > count) return errorValue('value')
            picked.push(line > 0 ? line - 1 : count + line)
          }
        }
      }
      return arrayOf(
        isRow ? picked.map(line => matrix[line]!) : mapLines(matrix, row => picked.map(line => row[line]!)),
      )
    },
  }
}

/** From the start, or from the end when negative. */
function take<Line>(lines: readonly Line[], count: number): readonly Line[] {
  return count < 0 ? lines.slice(Math.max(0, lines.length + count)) : lines.slice(0, count)
}

function drop<Line>(lines: readonly Line[], count: number): readonly Line[] {
  return count < 0 ? lines.slice(0, Math.max(0, lines.length + count)) : lines.slice(count)
}

function cutLines(
  name: string,
  cut: <Line>(lines: readonly Line[], count: number) => readonly Line[],
  all: number,
): FunctionDeclaration {
  return scalarFunction(
    name,
    [rows, orEmpty(integer, all), orEmpty(integer, all)],
    (matrix, height, width) => {
      const kept = cut(matrix, height)
      return arrayOf(width === all ? kept : mapLines(kept, row => cut(row, width)))
    },
    { isNewer: true },
  )
}

function expand(matrix: Matrix, height: number, width: number, filler: ValueOperand): PlainResult {
  const [newHeight, newWidth] = [height || matrix.length, width || matrix[0]!.length]
  if (newHeight < matrix.length || newWidth < matrix[0]!.length) return errorValue('value')
  return makeArray(newHeight, newWidth, (row, column) => matrix[row]?.[column] ?? filler)
}

/** A line cut into pieces that stand below or beside each other. */
function wrap(name: string, isRows: boolean): FunctionDeclaration {
  return scalarFunction(
    name,
    [rows, integer, padding],
    (matrix, length, filler) => {
      if (matrix.length > 1 && matrix[0]!.length > 1) return errorValue('value')
      if (length < 1) return errorValue('num')
      const line = flatten(matrix)
      const [pieces, size] = [Math.ceil(line.length / length), Math.min(length, line.length)]
      const element = (piece: number, place: number) => line[piece * length + place] ?? filler
      return isRows
        ? makeArray(pieces, size, element)
        : makeArray(size, pieces, (place, piece) => element(piece, place))
    },
    { isNewer: true },
  )
}

function filter(matrix: Matrix, included: Matrix, ifNone: Operand | undefined): PlainResult {
  const isByRow = included[0]!.length === 1 && included.length === matrix.length
  const isByColumn = included.length === 1 && included[0]!.length === matrix[0]!.length
  if (!isByRow && !isByColumn) return errorValue('value')
  const elements = isByRow ? mapLines(included, row => row[0]!) : included[0]!
  const flags: boolean[] = []
  const last = repeatedFrom(elements)
  for (let i = 0; i <= last; i++) {
    const element = elements[i]!
    const truth = element.type === OperandType.String ? errorValue('value') : element.toBool()
    if (truth.type === OperandType.Error) return truth
    flags.push(truth.value)
  }
  // What the last flag says holds for all lines behind it.
  const keep = <Line>(lines: readonly Line[]): readonly Line[] => {
    const kept = lines.slice(0, flags.length).filter((_line, i) => flags[i])
    return flags.at(-1) ? kept.concat(lines.slice(flags.length)) : kept
  }
  if (flags.includes(true)) return arrayOf(isByRow ? keep(matrix) : mapLines(matrix, keep))
  return ifNone ?? errorValue('calc')
}

function keyOfLine(line: readonly ValueOperand[]): string {
  return line.map(({ type, value }) => `${type}:${String(value ?? '').toLowerCase()}`).join('\n')
}

/** Letter case does not matter. */
function unique(matrix: Matrix, isByColumn: boolean, isOnce: boolean): PlainResult {
  if ((isByColumn ? matrix[0]! : matrix).length === 1) return arrayOf(matrix)
  const lines = isByColumn ? transpose(matrix) : matrix
  const found = new Map<string, { line: readonly ValueOperand[]; count: number }>()
  let group = { line: lines[0]!, count: 0 }
  for (let i = 0; i < lines.length; i++) {
    const line = lines[i]!
    if (i === 0 || line !== lines[i - 1]) {
      const key = keyOfLine(line)
      group = found.get(key) ?? { line, count: 0 }
      found.set(key, group)
    }
    group.count++
  }
  const kept = [...found.values()].filter(({ count }) => !isOnce || count === 1).map(({ line }) => line)
  return arrayOf(isByColumn ? transpose(kept) : kept)
}

/** The numbers of an argument that names several keys or orders. */
function numbersOf(matrix: Matrix): readonly number[] {
  return flatten(matrix).map(element => {
    const value = element.toNumber()
    return value.type === OperandType.Error ? NaN : Math.trunc(value.value)
  })
}

function isOrder(order: number): order is SortOrder {
  return Math.abs(order) === 1
}

const mostKeys = 16_384
const firstOnly: Matrix = [[new NumberOperand(1)]]

function sort(matrix: Matrix, indexes: Matrix, orders: Matrix, isByColumn: boolean): PlainResult {
  const lines = isByColumn ? transpose(matrix) : matrix
  if (Math.max(indexes.length, orders.length) > mostKeys) return errorValue('value')
  const columns = numbersOf(indexes)
  const givenOrders = numbersOf(orders)
  const keyOrders = columns.map((_column, i) => givenOrders[i] ?? givenOrders[0]!)
  const width = lines[0]!.length
  if (!columns.every(column => column >= 1 && column <= width) || !keyOrders.every(isOrder)) return errorValue('value')
  const different = lines.slice(0, repeatedFrom(lines) + 1)
  const keys = columns.map(column => different.map(line => line[column - 1]!))
  const sorted = sortLines(lines, keys, keyOrders)
  return arrayOf(isByColumn ? transpose(sorted) : sorted)
}

/** Behind the array stand lists of keys, each perhaps with its order. */
function sortBy([source, ...args]: readonly Operand[], { cell }: FormulaPlace): Operand {
  const all = rowsOf(source!)
  if (all instanceof ErrorValue) return all
  const keys: (readonly ValueOperand[])[] = []
  const orders: SortOrder[] = []
  let isByColumn = false
  for (let i = 0; i < args.length; i += 2) {
    const lines = rowsOf(args[i]!)
    if (lines instanceof ErrorValue) return lines
    const isColumn = lines[0]!.length === 1 && lines.length === all.length
    const isRow = lines.length === 1 && lines[0]!.length === all[0]!.length
    if (!isColumn && !isRow) return errorValue('value')
    isByColumn = !isColumn
    keys.push(isColumn ? mapLines(lines, row => row[0]!) : lines[0]!)
    const given = args[i + 1]
    const order =
      given === undefined || given.type === OperandType.Empty ? 1 : singleValue(given, cell).toNumber().value
    if (typeof order !== 'number' || !isOrder(order)) return errorValue('value')
    orders.push(order)
  }
  if (keys.some(key => key.length !== keys[0]!.length)) return errorValue('value')
  return arrayOf(isByColumn ? transpose(sortLines(transpose(all), keys, orders)) : sortLines(all, keys, orders))
}

function randomArray(height: number, width: number, least: number, greatest: number, isWhole: boolean): PlainResult {
  if (least > greatest) return errorValue('value')
  if (!isWhole) return makeArray(height, width, () => new NumberOperand(least + Math.random() * (greatest - least)))
  if (!Number.isInteger(least) || !Number.isInteger(greatest)) return errorValue('value')
  const count = greatest - least + 1
  return makeArray(height, width, () => new NumberOperand(least + Math.floor(Math.random() * count)))
}

const newer = { isNewer: true } as const
/** Functions of a later generation have a second prefix in files. */
const inSheetNamespace = (name: string) => ({ isNewer: true, fileName: `_xlfn._xlws.${name}` })

const functions: readonly FunctionDeclaration[] = [
  {
    name: 'TRANSPOSE',
    minArguments: 1,
    maxArguments: 1,
    argumentKinds: ['array'],
    evaluate([argument], { cell, isArrayFormula }) {
      const isWhole =
        argument!.type === OperandType.Array ||
        (isArea(argument!) && (isArrayFormula || argument.sheet !== argument.lastSheet))
      if (!isWhole) return argument!.type === OperandType.Empty ? missing : singleValue(argument!, cell)
      const source = rowsOf(onFirstSheet(argument!))
      if (source instanceof ErrorValue) return source
      return fitsArray(source.length, source[0]!.length) ? arrayOf(transpose(source)) : errorValue('value')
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

registerFunctions(
  'LookupAndReference',
  functions.map(declaration => ({ ...declaration, givesSeveral: 'always' })),
)
