/** Compact columns of values, used for the records of a pivot cache and the items of its fields. */
import { lastSheetRow } from '../../model/cell-rectangle'
import { textOfRuns } from '../../model/cells/cell-value'
import type { SharedStrings } from '../../model/cells/shared-strings'
import { PivotCacheValue, PivotValueType, SharedItemAttributes } from './cache-value'

type ValueArray = Uint8Array<ArrayBuffer> | Uint32Array<ArrayBuffer> | Float64Array<ArrayBuffer>

/** Storage of the values of one type in an array. */
interface Storage {
  /** Number that marks a missing value in the array. */
  readonly missing: number
  create(length: number): ValueArray
}

const bytes = (length: number): ValueArray => new Uint8Array(length)
const words = (length: number): ValueArray => new Uint32Array(length)
const doubles = (length: number): ValueArray => new Float64Array(length)

/** Storage by `PivotValueType`. Runs of missing values have no array. */
const storages: readonly Storage[] = [
  { missing: 0, create: () => new Uint8Array(0) },
  { missing: 0xff, create: bytes },
  { missing: -1, create: doubles },
  { missing: 0xff, create: bytes },
  { missing: 0x7fffffff, create: doubles },
  { missing: 0, create: words },
  { missing: 0, create: words },
]

export function missingMark(type: PivotValueType): number {
  return storages[type]!.missing
}

/** Consecutive values of one type. */
export interface ValueRun {
  readonly type: PivotValueType
  /** Position of the first value in the store. */
  readonly from: number
  /** Position after the last value. */
  readonly to: number
  /** The values, beginning with that at `from`. The array may be longer than the run. Undefined for missing values. */
  readonly values: ValueArray | undefined
}

interface OpenRun extends ValueRun {
  type: PivotValueType
  from: number
  to: number
  values: ValueArray | undefined
}

/** Attributes for a real number that equals the marker for a missing number. */
const realNumber = new SharedItemAttributes({ isReal: true }).share()

/**
 * A list of values in typed arrays. Stores of a cache are shared, so change only a copy of them.
 * Each value is stored as a number: a text as its id in the workbook's shared strings, a shared item as its position
 * plus 1, and a boolean as 0 or 1.
 */
export class PivotCacheRecordStore {
  private readonly strings: SharedStrings
  private readonly expectedSize: number
  private ownRuns: OpenRun[] = []
  private attributes = new Map<number, Readonly<SharedItemAttributes>>()
  private count = 0
  private readonly output = new PivotCacheValue()
  /** Index of the run in which the last value was found, because most callers continue there. */
  private lastRun = 0

  /** Creates an empty store. `expectedSize` is the number of values that will be added, or 0 if unknown. */
  constructor(strings: SharedStrings, expectedSize = 0) {
    this.strings = strings
    this.expectedSize = expectedSize
  }

  get size(): number {
    return this.count
  }

  getSize(): number {
    return this.count
  }

  /** Runs without gaps that cover all positions from 0 to the size of the store. */
  get runs(): readonly ValueRun[] {
    return this.ownRuns
  }

  /**
   * For each value, the position of its shared item plus 1. Undefined if the store also holds values other than shared
   * items.
   */
  get indexes(): Uint32Array | undefined {
    const [run, second] = this.ownRuns
    if (!run) return new Uint32Array(0)
    const { type, values, to } = run
    if (second || type !== PivotValueType.Index || !(values instanceof Uint32Array)) return undefined
    return values.subarray(0, to)
  }

  copy(): PivotCacheRecordStore {
    const copy = new PivotCacheRecordStore(this.strings, this.expectedSize)
    copy.ownRuns = this.ownRuns.map(run => ({ ...run, values: run.values?.slice(0, run.to - run.from) }))
    copy.attributes = new Map(this.attributes)
    copy.count = this.count
    return copy
  }

  /** Returns a store with the same values for another workbook, where texts have different ids. */
  withStrings(strings: SharedStrings): PivotCacheRecordStore {
    if (strings === this.strings) return this
    const moved = new PivotCacheRecordStore(strings, this.count)
    for (let index = 0; index < this.count; index++) {
      const { type, val, attributes } = this.get(index)
      if (type === PivotValueType.String) moved.addString(String(val), attributes)
      else if (type !== undefined) moved.addValue(type, this.storedAt(index), attributes)
    }
    return moved
  }

  /** Returns an empty store that uses the same shared strings. */
  emptyCopy(): PivotCacheRecordStore {
    return new PivotCacheRecordStore(this.strings)
  }

  isEqual(other: PivotCacheRecordStore): boolean {
    if (this === other) return true
    const { ownRuns, attributes, count } = this
    return (
      count === other.count &&
      ownRuns.length === other.ownRuns.length &&
      attributes.size === other.attributes.size &&
      [...attributes].every(([index, one]) => other.attributes.get(index)?.isEqual(one, true)) &&
      ownRuns.every((run, i) => areRunsEqual(run, other.ownRuns[i]!))
    )
  }

  // Adding

  /** Adds a value, given as the number that is stored. A missing value becomes part of the surrounding run. */
  addValue(type: PivotValueType, value: number, attributes?: Readonly<SharedItemAttributes>): void {
    const index = this.count
    const { Missing, Number: NumberType } = PivotValueType
    let run = this.ownRuns.at(-1)
    let stored = value
    if (!run || (run.type !== type && type !== Missing)) {
      if (run?.type === Missing) {
        const { missing, create } = storages[type]!
        const before = index - run.from
        run.type = type
        run.values = create(before).fill(missing)
      } else {
        run = { type, from: run?.to ?? 0, to: index + 1, values: undefined }
        this.ownRuns.push(run)
      }
    } else if (type === Missing) {
      stored = missingMark(run.type)
    }
    let storedAttributes = attributes
    if (type === NumberType && value === missingMark(NumberType) && !storedAttributes?.isReal) {
      storedAttributes = storedAttributes
        ? Object.assign(storedAttributes.copy(), { isReal: true }).share()
        : realNumber
    }
    if (run.type !== Missing) {
      const at = index - run.from
      if (at >= (run.values?.length ?? 0)) run.values = this.grown(run, at)
      run.values![at] = stored
    }
    if (storedAttributes) this.attributes.set(index, storedAttributes)
    this.count++
    run.to = this.count
  }

  addString(text: string, attributes?: Readonly<SharedItemAttributes>): void {
    this.addValue(PivotValueType.String, this.strings.intern(text), attributes)
  }

  addError(code: number, attributes?: Readonly<SharedItemAttributes>): void {
    this.addValue(PivotValueType.Error, code, attributes)
  }

  addMissing(count = 1, attributes?: Readonly<SharedItemAttributes>): void {
    for (let i = 0; i < count; i++) this.addValue(PivotValueType.Missing, 0, attributes)
  }

  /** Adds the value that another store has at `index`. */
  addFrom(other: PivotCacheRecordStore, index: number): void {
    const { type, attributes } = other.get(index)
    if (type !== undefined) this.addValue(type, other.storedAt(index), attributes)
  }

  private grown({ type, from, values }: OpenRun, at: number): ValueArray {
    const capacity = values?.length ?? 0
    const expected = this.count === 0 ? this.expectedSize - from : 0
    const withRoom = Math.min(Math.max(Math.trunc(capacity * 1.1), expected), lastSheetRow + 1)
    const grown = storages[type]!.create(Math.max(at + 1, withRoom))
    if (values) grown.set(values)
    return grown
  }

  // Reading

  /** Returns the value at `index`. The returned object is reused by the next call. */
  get(index: number): PivotCacheValue {
    const { output } = this
    const run = this.runAt(index)
    output.type = run?.type
    output.val = undefined
    output.attributes = run && this.attributes.get(index)
    if (!run?.values) return output
    const stored = run.values[index - run.from]!
    if (stored === missingMark(run.type) && !output.attributes?.isReal) {
      output.type = PivotValueType.Missing
    } else if (run.type === PivotValueType.Bool) {
      output.val = stored === 1
    } else if (run.type === PivotValueType.String) {
      output.val = this.textOf(stored)
    } else {
      output.val = run.type === PivotValueType.Index ? stored - 1 : stored
    }
    return output
  }

  /** Returns the stored number at `index`, in the form that `addValue` takes. */
  storedAt(index: number): number {
    const run = this.runAt(index)
    return run?.values?.[index - run.from] ?? 0
  }

  private textOf(id: number): string {
    const text = this.strings.get(id) ?? ''
    return typeof text === 'string' ? text : textOfRuns(text)
  }

  private runAt(index: number): OpenRun | undefined {
    const { ownRuns } = this
    const last = ownRuns[this.lastRun]
    if (last && last.from <= index && index < last.to) return last
    let [first, end] = [0, ownRuns.length]
    while (first < end) {
      const middle = (first + end) >> 1
      if (ownRuns[middle]!.to <= index) first = middle + 1
      else end = middle
    }
    const run = ownRuns[first]
    if (!run || run.from > index) return undefined
    this.lastRun = first
    return run
  }

  // Changing

  remove(index: number): void {
    const run = this.runAt(index)
    if (!run) return
    const { values, from } = run
    if (values) {
      const rest = storages[run.type]!.create(values.length - 1)
      rest.set(values.subarray(0, index - from))
      rest.set(values.subarray(index - from + 1), index - from)
      run.values = rest
    }
    const runIndex = this.ownRuns.indexOf(run)
    run.to--
    for (const later of this.ownRuns.slice(runIndex + 1)) {
      later.from--
      later.to--
    }
    if (run.from === run.to) this.ownRuns.splice(runIndex, 1)
    const attributes = [...this.attributes].filter(([at]) => at !== index)
    this.attributes = new Map(attributes.map(([at, each]) => [at > index ? at - 1 : at, each]))
    this.count--
  }

  /**
   * Replaces each value by the position of an equal shared item. Items that don't exist yet are added to `items`. Texts
   * that differ only in case are equal, as in formulas and filters, and so are numbers that differ only by a rounding
   * error.
   */
  convertToIndexes(items: PivotCacheRecordStore): void {
    const known = new ItemNumbers(items, id => this.textOf(id))
    const indexes = new Uint32Array(this.count)
    for (const { type, from, to, values } of this.ownRuns) {
      const missing = missingMark(type)
      for (let index = from; index < to; index++) {
        const stored = values ? values[index - from]! : missing
        const isMissing = !values || (stored === missing && !this.attributes.get(index)?.isReal)
        if (isMissing) indexes[index] = known.numberOf(PivotValueType.Missing, 0)
        else indexes[index] = type === PivotValueType.Index ? stored : known.numberOf(type, stored)
      }
    }
    this.attributes = new Map()
    this.ownRuns = this.count > 0 ? [{ type: PivotValueType.Index, from: 0, to: this.count, values: indexes }] : []
  }
}

function areRunsEqual(run: ValueRun, other: ValueRun): boolean {
  if (run.type !== other.type || run.from !== other.from || run.to !== other.to) return false
  const [values, others] = [run.values, other.values]
  if (!values || !others) return values === others
  for (let i = run.to - run.from - 1; i >= 0; i--) if (values[i] !== others[i]) return false
  return true
}

/** Finds the positions of items in a store, counted from 1. Adds items that the store doesn't have yet. */
class ItemNumbers {
  private readonly items: PivotCacheRecordStore
  /** Positions by type and stored number. */
  private readonly known = storages.map(() => new Map<number, number>())
  /** Positions of texts and numbers by what `likenessOf` returns. */
  private readonly alike = new Map<string | number, number>()
  private readonly textOf: (id: number) => string

  constructor(items: PivotCacheRecordStore, textOf: (id: number) => string) {
    this.items = items
    this.textOf = textOf
    for (let index = 0; index < items.size; index++) {
      const { type = PivotValueType.Missing } = items.get(index)
      const ofType = this.known[type]!
      const stored = type === PivotValueType.Missing ? 0 : items.storedAt(index)
      if (!ofType.has(stored)) ofType.set(stored, index + 1)
      const likeness = this.likenessOf(type, stored)
      if (likeness !== undefined && !this.alike.has(likeness)) this.alike.set(likeness, index + 1)
    }
  }

  /** Returns a text without its case, or a number without rounding errors. Undefined for other types. */
  private likenessOf(type: PivotValueType, stored: number): string | number | undefined {
    if (type === PivotValueType.String) return this.textOf(stored).toLowerCase()
    return type === PivotValueType.Number ? withoutRoundingError(stored) : undefined
  }

  numberOf(type: PivotValueType, stored: number): number {
    const ofType = this.known[type]!
    let itemNumber = ofType.get(stored)
    if (itemNumber !== undefined) return itemNumber
    const likeness = this.likenessOf(type, stored)
    itemNumber = likeness === undefined ? undefined : this.alike.get(likeness)
    if (itemNumber === undefined) {
      this.items.addValue(type, stored)
      itemNumber = this.items.size
      if (likeness !== undefined) this.alike.set(likeness, itemNumber)
    }
    ofType.set(stored, itemNumber)
    return itemNumber
  }
}

/** Rounds a number to 15 digits, which is what cells show and other programs save: 0.1 + 0.2 becomes 0.3. */
export const withoutRoundingError = (value: number): number =>
  Number.isInteger(value) ? value : Number(value.toPrecision(15))
