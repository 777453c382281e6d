/** The values of a range by what they are, so that criteria find theirs without going through all cells. */
import { subtractNumbers } from '../comparisons'
import { registerFormulaCache } from '../calculation/formula-caches'
import type { Reference } from '../function-arguments'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { visitAreaValues } from './area-values'
import { RangeRegistry } from './range-registry'

/** Places in a range, row by row: row × width of the range + column. They ascend. */
export type Positions = readonly number[]

export class ValueIndex {
  /** Every number with its place at the same index. */
  readonly numbers: number[] = []
  readonly numberPositions: number[] = []
  /** By their lower-case forms. */
  readonly texts = new Map<string, { readonly value: ValueOperand; readonly positions: number[] }>()
  /** Truth values and errors. */
  readonly others: { readonly value: ValueOperand; readonly position: number }[] = []
  private positionsByNumber: Map<number, number[]> | undefined

  constructor(area: Reference) {
    const { c1, r1, width } = area.range
    const positionOf = (row: number, column: number) => (row - r1) * width + column - c1
    visitAreaValues(area, {
      number: (value, row, column) => {
        this.numbers.push(value)
        this.numberPositions.push(positionOf(row, column))
      },
      other: (value, row, column) => {
        const position = positionOf(row, column)
        if (value.type !== OperandType.String) {
          this.others.push({ value, position })
          return
        }
        const key = value.value.toLowerCase()
        const same = this.texts.get(key)
        if (same) same.positions.push(position)
        else this.texts.set(key, { value, positions: [position] })
      },
    })
  }

  /** Where numbers stand that formulas take for the same: the last digits of some are rounding errors. */
  findNumber(wanted: number): Positions {
    const places = (this.positionsByNumber ??= this.groupNumbers())
    const step = 2 ** Math.floor(Math.log2(Math.abs(wanted) || 1)) * Number.EPSILON
    const found = new Set<number>()
    for (let steps = -roundingSteps; steps <= roundingSteps; steps++) {
      const near = wanted + (steps * step) / 2
      if (subtractNumbers(near, wanted) === 0 && places.has(near)) found.add(near)
    }
    const lists = [...found].map(near => places.get(near)!)
    return lists.length === 1 ? lists[0]! : lists.flat().sort((a, b) => a - b)
  }

  findText(wanted: string): Positions {
    return this.texts.get(wanted.toLowerCase())?.positions ?? []
  }

  private groupNumbers(): Map<number, number[]> {
    const places = new Map<number, number[]>()
    for (const [i, value] of this.numbers.entries()) {
      const same = places.get(value)
      if (same) same.push(this.numberPositions[i]!)
      else places.set(value, [this.numberPositions[i]!])
    }
    return places
  }
}

/** In halves of the distance between two neighbouring numbers. */
const roundingSteps = 10

const indexes = new Map<string, ValueIndex>()
const ranges = new RangeRegistry()
registerFormulaCache({
  drop: (sheetId, cells) => ranges.drop(sheetId, cells),
  hasSheet: sheetId => ranges.hasSheet(sheetId),
  clear() {
    indexes.clear()
    ranges.clear()
  },
})

/** Of an area on one sheet. */
export function valueIndexOf(area: Reference): ValueIndex {
  const { sheet, range } = area
  if (!sheet.workbook.dependencyGraph.readsFinalValues) return new ValueIndex(area)
  const key = rangeKey(area)
  const known = indexes.get(key)
  if (known) return known
  const index = new ValueIndex(area)
  // Reading the cells can have calculated some of them, in a circle.
  if (sheet.workbook.dependencyGraph.readsFinalValues) {
    indexes.set(key, index)
    ranges.add(sheet.id, range, () => indexes.delete(key))
  }
  return index
}

export function rangeKey({ sheet, range }: Reference): string {
  return `${sheet.id}!${range.c1},${range.r1},${range.c2},${range.r2}`
}
