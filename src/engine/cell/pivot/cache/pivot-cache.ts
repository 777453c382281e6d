import { bool, double, enumeration, list, nested, record, string, uint32 } from '../../../common/base/records/records'
import { HeldValue, keptMarkup, type LateDefinition } from '../table/own-kinds'
import { PivotArea } from '../table/pivot-area'
import { PivotCacheField } from './cache-field'
import type { PivotCacheRecordStore } from './record-store'

export const CacheSourceType = { worksheet: 0, external: 1, consolidation: 2, scenario: 3 } as const

/** Cells, a name or a table of a workbook. */
export class WorksheetSource extends record({
  ref: string,
  name: string,
  sheet: string,
  kept: keptMarkup,
}) {}

export class CacheSource extends record({
  type: enumeration(CacheSourceType),
  connectionId: uint32.default(0),
  worksheetSource: nested(WorksheetSource),
  kept: keptMarkup,
}) {}

/** An item of a field that a formula calculates. */
export class CalculatedItem extends record({
  /** The data field whose values the formula is for; unset for all. */
  field: uint32,
  formula: string,
  pivotArea: nested(PivotArea),
  kept: keptMarkup,
}) {}

export class PivotCacheExtension extends record({
  slicerData: bool.default(false),
  /** Under this number slicers name the cache. */
  pivotCacheId: uint32,
  supportSubqueryNonVisual: bool.default(false),
  supportSubqueryCalcMem: bool.default(false),
  supportAddCalcMems: bool.default(false),
  kept: keptMarkup,
}) {}

/** By the fields of the cache; none for those that the source doesn't have. */
export type RecordColumns = readonly (PivotCacheRecordStore | undefined)[]

interface ReadRecords {
  readonly columns: RecordColumns
  /** What stands behind the records in the file. */
  readonly rest?: string
}

/** The rows of the source. They never change: whoever has others puts other records in the cache. */
export class PivotCacheRecords {
  /** The XML that they came in; undefined for those that were made here. */
  readonly bytes: Uint8Array | undefined
  private readonly givenCount: number
  private readLater: (() => ReadRecords | undefined) | undefined
  private content: ReadRecords | undefined

  constructor(columns: RecordColumns, rest?: string)
  /** `read`: the records are read when somebody asks for them. Until then there are as many as the file says. */
  constructor(read: () => ReadRecords | undefined, bytes: Uint8Array, count: number)
  constructor(given: RecordColumns | (() => ReadRecords | undefined), behind?: string | Uint8Array, count = 0) {
    if (typeof given === 'function') this.readLater = given
    else this.content = { columns: given, ...(typeof behind === 'string' && { rest: behind }) }
    this.bytes = typeof behind === 'object' ? behind : undefined
    this.givenCount = count
  }

  get count(): number {
    return this.content?.columns.find(column => column !== undefined)?.size ?? this.givenCount
  }

  /** The same as `columns`, but nothing is read for it. */
  get knownColumns(): RecordColumns | undefined {
    return this.content?.columns
  }

  /** Undefined when the file has them damaged. */
  get columns(): RecordColumns | undefined {
    return this.read()?.columns
  }

  get rest(): string {
    return this.read()?.rest ?? ''
  }

  /** The same records with other columns. */
  withColumns(columns: RecordColumns): PivotCacheRecords {
    return new PivotCacheRecords(columns, this.rest)
  }

  private read(): ReadRecords | undefined {
    const { readLater } = this
    this.readLater = undefined
    if (readLater) this.content = readLater()
    return this.content
  }

  isEqual(other: PivotCacheRecords): boolean {
    if (this === other) return true
    const { columns } = this
    return (
      this.count === other.count &&
      columns !== undefined &&
      columns.length === other.columns?.length &&
      columns.every((column, i) => {
        const same = other.columns?.[i]
        return column && same ? column.isEqual(same) : column === same
      })
    )
  }
}

/** A copy of the data that pivot tables are made from. Several tables can have the same one. */
export class PivotCacheDefinition extends record({
  /** Tables name the cache by it; files have numbers instead. */
  id: string,
  invalid: bool.default(false),
  saveData: bool.default(true),
  refreshOnLoad: bool.default(false),
  optimizeMemory: bool.default(false),
  enableRefresh: bool.default(true),
  refreshedBy: string,
  /** A serial number. */
  refreshedDate: double,
  refreshedDateIso: string,
  backgroundQuery: bool.default(false),
  missingItemsLimit: uint32,
  createdVersion: uint32.default(0),
  refreshedVersion: uint32.default(0),
  minRefreshableVersion: uint32.default(0),
  upgradeOnRefresh: bool.default(false),
  tupleCache: bool.default(false),
  supportSubquery: bool.default(false),
  supportAdvancedDrill: bool.default(false),
  cacheSource: nested(CacheSource),
  cacheFields: list(nested(PivotCacheField)),
  calculatedItems: list(nested(CalculatedItem)),
  extension: nested(PivotCacheExtension),
  /** Unset for a cache that is saved without its records. */
  records: new HeldValue<PivotCacheRecords>((a, b) => a.isEqual(b)),
  kept: keptMarkup,
  /** Of a cache that nobody has looked at closely: see `findPivotCache`. */
  late: new HeldValue<LateDefinition<PivotCacheDefinition>>().aside,
}) {
  declare late: LateDefinition<PivotCacheDefinition> | undefined
}
