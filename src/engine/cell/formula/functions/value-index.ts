/** Indexes the values of ranges, so that criteria find their cells without going through all of them. */
import { subtractNumbers } from '../comparisons'
import { registerFormulaCache } from '../calculation/formula-caches'
import { CellRectangle } from '../../model/cell-rectangle'
import type { Reference } from '../function-arguments'
import { OperandType } from '../operand-types'
import { AreaOperand } from '../reference-operands'
import type { ValueOperand } from '../value-operands'
import { visitAreaValues } from './area-values'
import { RangeRegistry } from './range-registry'

/** Ascending positions in a range, row by row: row × width of the range + column. */
export type Positions = readonly number[]

/** The values of some rows of a range, grouped by type. */
class RangeValues {
  /** All numbers in the rows. */
  readonly numbers: number[] = []
  /** Positions of the numbers, at the same indexes as in `numbers`. */
  readonly numberPositions: number[] = []
  /** Texts by their lower-case forms. */
  readonly texts = new Map<string, { readonly value: ValueOperand; readonly positions: number[] }>()
  /** Booleans and errors. */
  readonly others: { readonly value: ValueOperand; readonly position: number }[] = []
  private positionsByNumber: Map<number, number[]> | undefined

  /** Reads the values of the area. Positions are counted from `firstRow`. */
  constructor(area: Reference, firstRow = area.range.r1) {
    const { c1, width } = area.range
    const positionOf = (row: number, column: number) => (row - firstRow) * width + column - c1
    visitAreaValues(area, {
      number: (value, row, column) => {
        this.numbers.push(value)
        this.numberPositions.push(positionOf(row, column))
      },
      other: (value, row, column) => {
        const position = positionOf(row, column)
        if (value.type === OperandType.String) this.addTexts(value, [position])
        else this.others.push({ value, position })
      },
    })
  }

  private addTexts(value: ValueOperand, positions: Positions): void {
    const key = String(value.value).toLowerCase()
    const same = this.texts.get(key)
    if (same) for (const position of positions) same.positions.push(position)
    else this.texts.set(key, { value, positions: [...positions] })
  }

  /** Adds the values of further rows, which are below the known ones. */
  append({ numbers, numberPositions, texts, others }: RangeValues): void {
    for (const [i, value] of numbers.entries()) {
      this.numbers.push(value)
      this.numberPositions.push(numberPositions[i]!)
      if (this.positionsByNumber) addTo(this.positionsByNumber, value, numberPositions[i]!)
    }
    for (const { value, positions } of texts.values()) this.addTexts(value, positions)
    for (const other of others) this.others.push(other)
  }

  positionsOf(number: number): Positions | undefined {
    if (!this.positionsByNumber) {
      this.positionsByNumber = new Map()
      for (const [i, value] of this.numbers.entries()) addTo(this.positionsByNumber, value, this.numberPositions[i]!)
    }
    return this.positionsByNumber.get(number)
  }
}

function addTo(positionsByValue: Map<number, number[]>, value: number, position: number): void {
  const same = positionsByValue.get(value)
  if (same) same.push(position)
  else positionsByValue.set(value, [position])
}

/**
 * Finds the values of a range. Returned lists are copies, because the values are shared with longer ranges and can
 * still grow.
 */
export class ValueIndex {
  private readonly values: RangeValues
  /** Positions from here on belong to longer ranges. */
  private readonly end: number

  constructor(values: RangeValues, end: number) {
    this.values = values
    this.end = end
  }

  /**
   * Returns the positions of all numbers that formulas treat as equal to `number`. Their last digits can differ by
   * rounding errors.
   */
  findNumber(number: number): Positions {
    const step = 2 ** Math.floor(Math.log2(Math.abs(number) || 1)) * Number.EPSILON
    const found = new Map<number, Positions>()
    for (let steps = -roundingSteps; steps <= roundingSteps; steps++) {
      const near = number + (steps * step) / 2
      const positions = subtractNumbers(near, number) === 0 && !found.has(near) && this.values.positionsOf(near)
      if (positions) found.set(near, this.cut(positions))
    }
    const lists = [...found.values()]
    return lists.length === 1 ? lists[0]! : lists.flat().sort((a, b) => a - b)
  }

  findText(text: string): Positions {
    return this.cut(this.values.texts.get(text.toLowerCase())?.positions ?? [])
  }

  /** Returns the positions of all values that pass a test. Numbers have a separate test. */
  findPassing(passes: (value: ValueOperand) => boolean, numberPasses: (value: number) => boolean): Positions {
    const { numbers, numberPositions, texts, others } = this.values
    const positions: number[] = []
    const numberCount = countBelow(numberPositions, this.end)
    for (let i = 0; i < numberCount; i++) if (numberPasses(numbers[i]!)) positions.push(numberPositions[i]!)
    const passedNumbers = positions.length
    for (const { value, positions: textPositions } of texts.values()) {
      if (textPositions[0]! < this.end && passes(value))
        for (const position of this.cut(textPositions)) positions.push(position)
    }
    for (const { value, position } of others) if (position < this.end && passes(value)) positions.push(position)
    return positions.length === passedNumbers ? positions : positions.sort((a, b) => a - b)
  }

  private cut(positions: Positions): Positions {
    return positions.slice(0, countBelow(positions, this.end))
  }
}

/** Returns the number of positions below `end`. The positions must be ascending. */
function countBelow(positions: Positions, end: number): number {
  let [low, high] = [0, positions.length]
  if (high === 0 || positions[high - 1]! < end) return high
  while (low < high) {
    const middle = (low + high) >> 1
    if (positions[middle]! < end) low = middle + 1
    else high = middle
  }
  return low
}

/** Largest distance between equal numbers, in halves of the distance between two neighbouring numbers. */
const roundingSteps = 10

interface GrowingValues {
  readonly values: RangeValues
  /** The last row whose values have been read. */
  readonly lastRow: number
  /** Removes the range from `ranges`. */
  readonly release: () => void
}

/**
 * Cached values by the first cell and the last column of ranges. Formulas that were copied down often read ranges that
 * differ only in their last row. These ranges share their values, which are only read as far as needed.
 */
const growing = new Map<string, GrowingValues>()
const ranges = new RangeRegistry()
registerFormulaCache({
  drop: (sheetId, cells) => ranges.drop(sheetId, cells),
  hasSheet: sheetId => ranges.hasSheet(sheetId),
  clear() {
    growing.clear()
    ranges.clear()
  },
})

/** Returns the index of the values in an area, which must be on one sheet. */
export function valueIndexOf(area: Reference): ValueIndex {
  const { sheet, range } = area
  const { c1, r1, c2, r2, width, height } = range
  const { dependencyGraph } = sheet.workbook
  const key = `${sheet.id}!${c1},${r1},${c2}`
  const end = width * height
  while (dependencyGraph.readsFinalValues) {
    const known = growing.get(key)
    const lastRow = known?.lastRow ?? r1 - 1
    if (known && lastRow >= r2) return new ValueIndex(known.values, end)
    const added = new RangeValues(new AreaOperand(new CellRectangle(c1, lastRow + 1, c2, r2), sheet), r1)
    // Reading the cells may have calculated some of them. These can be in a circular reference, or have cached a part
    // of this range.
    if (!dependencyGraph.readsFinalValues || growing.get(key) !== known) continue
    known?.values.append(added)
    known?.release()
    const release = ranges.add(sheet.id, range, () => growing.delete(key))
    growing.set(key, { values: known?.values ?? added, lastRow: r2, release })
  }
  return new ValueIndex(new RangeValues(area), end)
}
