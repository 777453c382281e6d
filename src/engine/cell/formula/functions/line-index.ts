/** Indexes for lookups of values in one row or column. */
import type { ArrayValue } from '../array-value'
import { compareTexts } from '../comparisons'
import type { Reference } from '../function-arguments'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { wildcardMatcher } from '../wildcard-match'
import { visitAreaValues } from './area-values'
import { RangeCache } from './range-cache'

/** A value in the form that is compared: texts are in lower case, and booleans are 0 or 1. */
type Key = number | string

/** One row or column. */
export type Line = Reference | ArrayValue

export function lineLength(line: Line): number {
  return 'range' in line ? Math.max(line.range.width, line.range.height) : Math.max(line.rowCount, line.columnCount)
}

export function lineElement(line: Line, position: number): ValueOperand {
  const isRow = 'range' in line ? line.range.width > 1 : line.columnCount > 1
  const [row, column] = isRow ? [0, position] : [position, 0]
  if (!('range' in line)) return line.getElement(row, column)!
  return 'getElement' in line ? line.getElement(row, column)! : line.getValue()
}

function keyOf({ type, value }: ValueOperand): Key | undefined {
  if (type === OperandType.Number) return value as number
  if (type === OperandType.String) return (value as string).toLowerCase()
  return type === OperandType.Bool ? Number(value) : undefined
}

function compareKeys(left: Key, right: Key): number {
  return typeof left === 'string' ? compareTexts(left, right as string) : left - (right as number)
}

/**
 * The values of one type, in the order of the line. The data for each kind of search is created when it is first
 * needed.
 */
class KindIndex {
  readonly positions: number[] = []
  readonly keys: Key[] = []
  private edges: ReadonlyMap<Key, { readonly first: number; last: number }> | undefined
  private ascending: readonly Key[] | undefined
  private runEnds: Int32Array | undefined
  private extremes: { readonly greatest: readonly Key[]; readonly smallest: readonly Key[] } | undefined

  /** Returns the first or last position of the value, or -1 if it is missing. */
  find(key: Key, isFromLast: boolean): number {
    const edges = this.getEdges().get(key)
    if (!edges) return -1
    return isFromLast ? edges.last : edges.first
  }

  private getEdges(): NonNullable<typeof this.edges> {
    if (this.edges) return this.edges
    const edges = new Map<Key, { first: number; last: number }>()
    for (const [i, key] of this.keys.entries()) {
      const known = edges.get(key)
      const position = this.positions[i]!
      if (known) known.last = position
      else edges.set(key, { first: position, last: position })
    }
    this.edges = edges
    return edges
  }

  /**
   * Returns the position of the value or, if it is missing, of the next greater one. With `direction` -1 it is the next
   * smaller one. The result is -1 if there is none.
   */
  findNearest(key: Key, direction: 1 | -1, isFromLast: boolean): number {
    const exact = this.find(key, isFromLast)
    if (exact >= 0) return exact
    this.ascending ??= [...this.getEdges().keys()].sort(compareKeys)
    const next = firstIndex(this.ascending.length, i => compareKeys(this.ascending![i]!, key) > 0)
    const nearest = this.ascending[direction > 0 ? next : next - 1]
    return nearest === undefined ? -1 : this.find(nearest, isFromLast)
  }

  /**
   * Returns the position of the last value that is not greater, or -1. This is a binary search, which assumes that the
   * values are ascending.
   */
  findInOrder(key: Key): number {
    let low = 0
    let high = this.keys.length - 1
    let answer = -1
    while (low <= high) {
      const middle = (low + high) >> 1
      const order = compareKeys(this.keys[middle]!, key)
      if (order === 0) return this.positions[this.getRunEnds()[middle]!]!
      if (order > 0) high = middle - 1
      else {
        answer = middle
        low = middle + 1
      }
    }
    return this.positions[answer] ?? -1
  }

  /** Returns for each value the index at which its run of equal values ends. */
  private getRunEnds(): Int32Array {
    if (this.runEnds) return this.runEnds
    const ends = new Int32Array(this.keys.length)
    for (let i = ends.length - 1; i >= 0; i--) ends[i] = this.keys[i] === this.keys[i + 1] ? ends[i + 1]! : i
    this.runEnds = ends
    return ends
  }

  /**
   * Returns the last position before the first value that is greater than `key`, or with `direction` -1 smaller than
   * it. Returns -1 if this is already the first value.
   */
  findBeforeExcess(key: Key, direction: 1 | -1): number {
    const { greatest, smallest } = (this.extremes ??= this.makeExtremes())
    const extremes = direction > 0 ? greatest : smallest
    const excess = firstIndex(extremes.length, i => compareKeys(extremes[i]!, key) * direction > 0)
    return this.positions[excess - 1] ?? -1
  }

  /** Returns for each index the greatest and the smallest value up to it. */
  private makeExtremes() {
    const greatest: Key[] = []
    const smallest: Key[] = []
    for (const [i, key] of this.keys.entries()) {
      greatest.push(i > 0 && compareKeys(greatest[i - 1]!, key) > 0 ? greatest[i - 1]! : key)
      smallest.push(i > 0 && compareKeys(smallest[i - 1]!, key) < 0 ? smallest[i - 1]! : key)
    }
    return { greatest, smallest }
  }
}

/** Returns the first index that passes, or `length` if none does. All indexes after it must pass too. */
function firstIndex(length: number, passes: (index: number) => boolean): number {
  let low = 0
  let high = length
  while (low < high) {
    const middle = (low + high) >> 1
    if (passes(middle)) high = middle
    else low = middle + 1
  }
  return low
}

/**
 * Index of a row or column. All searches return a position in the line or -1, and only consider values of the wanted
 * value's type.
 */
class LineIndex {
  private readonly kinds = new Map<OperandType, KindIndex>()
  /** Known positions of wildcard patterns, because a search for a pattern goes through all texts. */
  private readonly patterns = new Map<string, number>()

  constructor(line: Line) {
    if ('range' in line) {
      const { c1, r1 } = line.range
      const add = (type: OperandType, key: Key | undefined, row: number, column: number) =>
        this.add(type, key, row - r1 + column - c1)
      visitAreaValues(line, {
        number: (value, row, column) => add(OperandType.Number, value, row, column),
        other: (value, row, column) => add(value.type, keyOf(value), row, column),
      })
    } else {
      line.visitElements((value, count, row, column) => {
        this.add(value.type, keyOf(value), row + column)
        // The last stored element represents all elements after it.
        if (count > 1) this.add(value.type, keyOf(value), row + column + count - 1)
      })
    }
  }

  private add(type: OperandType, key: Key | undefined, position: number): undefined {
    if (key === undefined) return
    let kind = this.kinds.get(type)
    if (!kind) this.kinds.set(type, (kind = new KindIndex()))
    kind.keys.push(key)
    kind.positions.push(position)
  }

  findEqual(value: ValueOperand, isFromLast = false): number {
    return this.kinds.get(value.type)?.find(keyOf(value)!, isFromLast) ?? -1
  }

  findNearest(value: ValueOperand, direction: 1 | -1, isFromLast = false): number {
    return this.kinds.get(value.type)?.findNearest(keyOf(value)!, direction, isFromLast) ?? -1
  }

  findInOrder(value: ValueOperand): number {
    return this.kinds.get(value.type)?.findInOrder(keyOf(value)!) ?? -1
  }

  findBeforeExcess(value: ValueOperand, direction: 1 | -1): number {
    return this.kinds.get(value.type)?.findBeforeExcess(keyOf(value)!, direction) ?? -1
  }

  findPattern(pattern: string, isFromLast = false): number {
    const texts = this.kinds.get(OperandType.String)
    if (!texts) return -1
    const name = `${Number(isFromLast)}${pattern.toLowerCase()}`
    const known = this.patterns.get(name)
    if (known !== undefined) return known
    const matches = wildcardMatcher(pattern)
    const test = (key: Key): boolean => matches(key as string)
    const position = texts.positions[isFromLast ? texts.keys.findLastIndex(test) : texts.keys.findIndex(test)] ?? -1
    this.patterns.set(name, position)
    return position
  }
}

/** Indexes of arrays, which never change. */
const arrayIndexes = new WeakMap<ArrayValue, LineIndex>()

function indexOfArray(array: ArrayValue): LineIndex {
  const known = arrayIndexes.get(array)
  if (known) return known
  const index = new LineIndex(array)
  arrayIndexes.set(array, index)
  return index
}

/**
 * Cached data of a range. The first search for an equal value reads the cells directly, and all other searches use the
 * index.
 */
interface KnownLine {
  index?: LineIndex
  wasRead: boolean
}

const lines = new RangeCache<KnownLine>()
const newLine = (): KnownLine => ({ wasRead: false })

export function lineIndexOf(line: Line): LineIndex {
  if (!('range' in line)) return indexOfArray(line)
  const known = lines.get(line, newLine)
  if (known.index) return known.index
  const index = new LineIndex(line)
  // Reading the cells may have calculated some of them in a circular reference, so the index may not be final.
  if (line.sheet.workbook.dependencyGraph.readsFinalValues) known.index = index
  return index
}

export function findFirstEqual(line: Line, value: ValueOperand): number {
  if (!('range' in line)) return indexOfArray(line).findEqual(value)
  const known = lines.get(line, newLine)
  if (known.wasRead || known.index) return lineIndexOf(line).findEqual(value)
  known.wasRead = true
  const { c1, r1 } = line.range
  const key = keyOf(value)
  const found = visitAreaValues(line, {
    number: (number, row, column) =>
      number === key && value.type === OperandType.Number ? row - r1 + column - c1 : undefined,
    other: (other, row, column) =>
      other.type === value.type && keyOf(other) === key ? row - r1 + column - c1 : undefined,
  })
  return found ?? -1
}
