import { bool, double, enumeration, list, nested, record, string, uint32 } from '../../../common/base/records/records'
import { HeldValue, keptMarkup, type LateDefinition } from '../table/own-kinds'
import { PivotArea } from '../table/pivot-area'
import { PivotCacheField } from './cache-field'
import type { PivotCacheRecordStore } from './record-store'

export const CacheSourceType = { worksheet: 0, external: 1, consolidation: 2, scenario: 3 } as const

/** A source in a workbook: cells, a defined name or a table. */
export class WorksheetSource extends record({
  ref: string,
  name: string,
  sheet: string,
  keptMarkup,
}) {}

export class CacheSource extends record({
  type: enumeration(CacheSourceType),
  connectionId: uint32.default(0),
  worksheetSource: nested(WorksheetSource),
  keptMarkup,
}) {}

/** An item of a field that is calculated by a formula. */
export class CalculatedItem extends record({
  /**
   * Position of the cache field that is summarised, if the formula is only used for one data field. Undefined for all
   * data fields.
   */
  field: uint32,
  formula: string,
  pivotArea: nested(PivotArea),
  keptMarkup,
}) {}

export class PivotCacheExtension extends record({
  slicerData: bool.default(false),
  /** Number by which slicers refer to the cache. */
  pivotCacheId: uint32,
  supportSubqueryNonVisual: bool.default(false),
  supportSubqueryCalcMem: bool.default(false),
  supportAddCalcMems: bool.default(false),
  keptMarkup,
}) {}

/**
 * Columns of the records by the position of their field in the cache. Undefined for fields that the source doesn't
 * have.
 */
export type RecordColumns = readonly (PivotCacheRecordStore | undefined)[]

interface ReadRecords {
  readonly columns: RecordColumns
  /** XML that follows the records in the file. */
  readonly rest?: string
}

/** The source rows that a cache holds. They never change: to update a cache, give it new records. */
export class PivotCacheRecords {
  /** XML from which the records are read, or undefined if they don't come from a file. */
  readonly bytes: Uint8Array | undefined
  private readonly givenCount: number
  private readLater: (() => ReadRecords | undefined) | undefined
  private content: ReadRecords | undefined

  constructor(columns: RecordColumns, rest?: string)
  /** Creates records that are read on first access. `count` is the number of records according to the file. */
  constructor(read: () => ReadRecords | undefined, bytes: Uint8Array, count: number)
  constructor(
    columnsOrReader: RecordColumns | (() => ReadRecords | undefined),
    behind?: string | Uint8Array,
    count = 0,
  ) {
    if (typeof columnsOrReader === 'function') this.readLater = columnsOrReader
    else this.content = { columns: columnsOrReader, ...(typeof behind === 'string' && { rest: behind }) }
    this.bytes = typeof behind === 'object' ? behind : undefined
    this.givenCount = count
  }

  get count(): number {
    return this.content?.columns.find(column => column !== undefined)?.size ?? this.givenCount
  }

  /** Columns if they have been read already, otherwise undefined. Doesn't trigger reading. */
  get knownColumns(): RecordColumns | undefined {
    return this.content?.columns
  }

  /** Columns of the records, which are read on first access. Undefined if their XML is damaged. */
  get columns(): RecordColumns | undefined {
    return this.read()?.columns
  }

  get rest(): string {
    return this.read()?.rest ?? ''
  }

  /** Returns a copy of the records with other columns. */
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

/** A copy of the source data of pivot tables. Several tables can share a cache. */
export class PivotCacheDefinition extends record({
  /** Id by which pivot tables refer to the cache. Files use numbers instead. */
  id: string,
  invalid: bool.default(false),
  saveData: bool.default(true),
  refreshOnLoad: bool.default(false),
  optimizeMemory: bool.default(false),
  enableRefresh: bool.default(true),
  refreshedBy: string,
  /** Time of the last refresh, as the serial number of a date. */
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
  /** Undefined for a cache that was saved without its records. */
  records: new HeldValue<PivotCacheRecords>((a, b) => a.isEqual(b)),
  keptMarkup,
  /** Definition whose XML is parsed only when it is needed: see `findPivotCache`. */
  late: new HeldValue<LateDefinition<PivotCacheDefinition>>().aside,
}) {
  declare late: LateDefinition<PivotCacheDefinition> | undefined
}
