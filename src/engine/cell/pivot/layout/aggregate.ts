/** Aggregates groups of values with all functions that pivot tables offer, such as sum and average. */
import { type FormulaErrorKind, errorKinds, errorTextOfKind } from '../../formula/error-value'
import { CellValue, emptyValue } from '../../model/cells/cell-value'
import { PivotValueType } from '../cache/cache-value'
import type { PivotCacheRecordStore } from '../cache/record-store'
import { DataConsolidateFunction, DataFieldFunction } from '../table/pivot-codes'

/**
 * Kinds of values that aggregate functions distinguish. Errors have the number `firstError` plus their position in
 * `errorKinds`.
 */
export const ValueKind = { Blank: 0, Number: 1, Other: 2, firstError: 3 } as const

/** Values of a field in all records, prepared for aggregation. */
export interface ValueColumn {
  readonly kinds: Uint8Array
  readonly numbers: Float64Array
}

function kindAndNumber(type: PivotValueType | undefined, val: unknown): readonly [kind: number, number: number] {
  if (type === PivotValueType.Number || type === PivotValueType.Date) return [ValueKind.Number, Number(val)]
  if (type === PivotValueType.Error) return [ValueKind.firstError + Number(val), 0]
  return [type === undefined || type === PivotValueType.Missing ? ValueKind.Blank : ValueKind.Other, 0]
}

/** Converts a column of records for aggregation. `items` are the shared items to which the records refer. */
export function valueColumn(column: PivotCacheRecordStore, items: PivotCacheRecordStore | undefined): ValueColumn {
  const [kinds, numbers] = [new Uint8Array(column.size), new Float64Array(column.size)]
  const ofItems = items && column !== items ? valueColumn(items, undefined) : undefined
  for (const { type, from, to, values } of column.runs) {
    for (let index = from; values && index < to; index++) {
      if (type === PivotValueType.Index) {
        const item = values[index - from]! - 1
        kinds[index] = ofItems?.kinds[item] ?? ValueKind.Blank
        numbers[index] = ofItems?.numbers[item] ?? 0
      } else {
        const value = column.get(index)
        const [kind, number] = kindAndNumber(value.type, value.val)
        kinds[index] = kind
        numbers[index] = number
      }
    }
  }
  return { kinds, numbers }
}

// Positions of the intermediate results that are kept for each group
const Count = 0
const Numbers = 1
const Sum = 2
const Min = 3
const Max = 4
const Product = 5
const Mean = 6
const Deviations = 7
/** Number of intermediate results. */
const width = 8

const errorOf = (kind: FormulaErrorKind): CellValue => CellValue.error(errorTextOfKind(kind))

/**
 * Intermediate results of many groups, which are numbered from 0. They are kept in typed arrays because there can be as
 * many groups as cells.
 */
export class Aggregates {
  private results = new Float64Array(64 * width)
  private errors = new Uint8Array(64)
  private length = 0

  get size(): number {
    return this.length
  }

  /** Adds an empty group and returns its number. */
  create(): number {
    if (this.length === this.errors.length) {
      const [results, errors] = [this.results, this.errors]
      this.results = new Float64Array(results.length * 2)
      this.errors = new Uint8Array(errors.length * 2)
      this.results.set(results)
      this.errors.set(errors)
    }
    this.results[this.length * width + Product] = 1
    return this.length++
  }

  /** Removes all groups from number `length` on. */
  truncate(length: number): void {
    this.results.fill(0, length * width, this.length * width)
    this.errors.fill(0, length, this.length)
    this.length = length
  }

  add(group: number, kind: number, value: number): void {
    if (kind === ValueKind.Blank) return
    const { results } = this
    const at = group * width
    results[at + Count]!++
    if (kind >= ValueKind.firstError) this.errors[group] ||= kind
    if (kind !== ValueKind.Number) return
    const numbers = ++results[at + Numbers]!
    results[at + Sum]! += value
    results[at + Product]! *= value
    if (numbers === 1 || value < results[at + Min]!) results[at + Min] = value
    if (numbers === 1 || value > results[at + Max]!) results[at + Max] = value
    const difference = value - results[at + Mean]!
    results[at + Mean]! += difference / numbers
    results[at + Deviations]! += difference * (value - results[at + Mean]!)
  }

  /** Adds the values of group `from` to those of group `to`. */
  merge(from: number, to: number): void {
    const { results } = this
    const [source, at] = [from * width, to * width]
    results[at + Count]! += results[source + Count]!
    this.errors[to] ||= this.errors[from]!
    const [numbers, added] = [results[at + Numbers]!, results[source + Numbers]!]
    if (added === 0) return
    results[at + Numbers] = numbers + added
    results[at + Sum]! += results[source + Sum]!
    results[at + Product]! *= results[source + Product]!
    if (numbers === 0 || results[source + Min]! < results[at + Min]!) results[at + Min] = results[source + Min]!
    if (numbers === 0 || results[source + Max]! > results[at + Max]!) results[at + Max] = results[source + Max]!
    const difference = results[source + Mean]! - results[at + Mean]!
    results[at + Mean]! += (difference * added) / (numbers + added)
    results[at + Deviations]! +=
      results[source + Deviations]! + (difference * difference * numbers * added) / (numbers + added)
  }

  /** Returns the result of a function for a group, or an empty value if the group has no values or only blanks. */
  valueOf(group: number, code: DataFieldFunction): CellValue {
    const { results } = this
    const at = group * width
    const count = results[at + Count]!
    if (count === 0) return emptyValue
    if (code === DataFieldFunction.count) return CellValue.number(count)
    const numbers = results[at + Numbers]!
    if (code === DataFieldFunction.countNums) return CellValue.number(numbers)
    const error = this.errors[group]!
    if (error > 0) return errorOf(errorKinds[error - ValueKind.firstError] ?? 'na')
    const sample = code === DataFieldFunction.stdDev || code === DataFieldFunction.var ? numbers - 1 : numbers
    const variance = results[at + Deviations]! / sample
    switch (code) {
      case DataFieldFunction.max:
        return numberValue(results[at + Max]!)
      case DataFieldFunction.min:
        return numberValue(results[at + Min]!)
      case DataFieldFunction.product:
        return numberValue(numbers > 0 ? results[at + Product]! : 0)
      case DataFieldFunction.sum:
        return numberValue(results[at + Sum]!)
      case DataFieldFunction.average:
        return numbers > 0 ? numberValue(results[at + Sum]! / numbers) : errorOf('div')
      case DataFieldFunction.stdDev:
      case DataFieldFunction.stdDevp:
        return sample > 0 ? numberValue(Math.sqrt(variance)) : errorOf('div')
      default:
        return sample > 0 ? numberValue(variance) : errorOf('div')
    }
  }
}

/** Returns a number as a cell value, or #NUM! if it isn't finite. */
export function numberValue(value: number): CellValue {
  return Number.isFinite(value) ? CellValue.number(value) : errorOf('num')
}

const dataFunctions = new Map<DataConsolidateFunction, DataFieldFunction>([
  [DataConsolidateFunction.sum, DataFieldFunction.sum],
  [DataConsolidateFunction.countA, DataFieldFunction.count],
  [DataConsolidateFunction.avg, DataFieldFunction.average],
  [DataConsolidateFunction.max, DataFieldFunction.max],
  [DataConsolidateFunction.min, DataFieldFunction.min],
  [DataConsolidateFunction.product, DataFieldFunction.product],
  [DataConsolidateFunction.count, DataFieldFunction.countNums],
  [DataConsolidateFunction.stdDev, DataFieldFunction.stdDev],
  [DataConsolidateFunction.stdDevP, DataFieldFunction.stdDevp],
  [DataConsolidateFunction.var, DataFieldFunction.var],
  [DataConsolidateFunction.varP, DataFieldFunction.varp],
])

/** Returns the function of a subtotal line, or undefined if the line uses the function of its data field. */
export function functionOfLine(type: DataConsolidateFunction): DataFieldFunction | undefined {
  return dataFunctions.get(type)
}
