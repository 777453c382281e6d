/** Finds the formats that the author of a pivot table has given to its cells, based on what a cell shows. */
import { CellFormat } from '../../format/cell-format'
import { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { PivotAreaReference } from '../table/pivot-area'
import {
  DataConsolidateFunction,
  PivotAreaType,
  type PivotAxis,
  subtotalFlags,
  valuesField,
  valuesFieldOfAreas,
} from '../table/pivot-codes'
import type { PivotFormat } from '../table/pivot-table'

/** An item that a cell belongs to, or a subtotal of the item. */
export interface CellMember {
  readonly field: number
  readonly item: number
  readonly type: DataConsolidateFunction
}

/** Describes what a cell of a pivot table shows. */
export interface CellQuery {
  readonly isData: boolean
  /** Field whose caption or label the cell shows. */
  readonly field?: number | undefined
  readonly dataField?: number | undefined
  readonly axis?: PivotAxis | undefined
  readonly isGrandRow?: boolean
  readonly isGrandColumn?: boolean
  /** `normal` if undefined. */
  readonly type?: PivotAreaType
  /** Position within its part of the pivot table. */
  readonly offset?: CellPosition
  readonly members: readonly CellMember[]
}

interface Entry {
  readonly format: Readonly<PivotFormat>
  readonly offset: CellRectangle | undefined
  readonly references: readonly Readonly<PivotAreaReference>[]
  /** Data fields to which the format is limited, or undefined if it applies to all. */
  readonly dataFields: readonly number[] | undefined
}

/** Row or column number that means "up to the end of the part" in an offset. */
export const toTheEnd = 255

/** The formats of a pivot table, prepared for lookup by cell. Created each time the table is written. */
export class PivotFormatMap {
  /** Formats in reverse order, because the last one takes precedence. */
  private readonly entries: readonly Entry[]

  constructor(formats: readonly Readonly<PivotFormat>[]) {
    this.entries = formats.toReversed().map(format => {
      const { references = [], offset } = format.pivotArea ?? {}
      return {
        format,
        offset: offset === undefined ? undefined : CellRectangle.fromA1(offset),
        references: references.filter(({ field }) => field !== valuesFieldOfAreas),
        dataFields: references.find(({ field }) => field === valuesFieldOfAreas)?.x,
      }
    })
  }

  get isEmpty(): boolean {
    return this.entries.length === 0
  }

  /**
   * Returns the combined format of a cell, or undefined if no format applies to it. Each part, such as the fill, comes
   * from the last format that has it.
   */
  getCellFormat(query: CellQuery): CellFormat | undefined {
    let combined: CellFormat | undefined
    for (const entry of this.entries) {
      const { dxf } = entry.format
      if (!dxf || !matches(entry, query)) continue
      combined ??= new CellFormat()
      const { num, font, fill, border, align } = dxf
      combined.num ??= num
      combined.fill ??= fill
      combined.border ??= border
      combined.align ??= align
      // A regular font doesn't change the weight of the cell's own font.
      if (!combined.font && font) combined.font = font.bold ? font : Object.assign(font.copy(), { bold: undefined })
    }
    return combined
  }
}

function matches({ format, offset, references, dataFields }: Entry, query: CellQuery): boolean {
  const { type = PivotAreaType.normal, axis, field, dataOnly, labelOnly, grandRow, grandCol } = format.pivotArea ?? {}
  const { isData, members } = query
  const queryType = query.type ?? PivotAreaType.normal
  if (dataFields && !dataFields.includes(query.dataField ?? -1)) return false
  if (axis !== undefined && axis !== query.axis) return false
  if (isData ? labelOnly : dataOnly) return false
  if ((grandRow && !query.isGrandRow) || (grandCol && !query.isGrandColumn)) return false
  const isAnyData = isData && type === PivotAreaType.data
  if (type !== PivotAreaType.all && type !== queryType && !isAnyData) return false
  if (type === PivotAreaType.button && field !== undefined && field !== query.field) return false
  if (offset && query.offset && !offset.containsCell(query.offset.row, query.offset.column)) return false
  // A format for labels of an item applies only to the item's own label, not to labels inside the item.
  const labelField = query.field ?? members.at(-1)?.field
  const isOwn =
    labelField === valuesField ? dataFields !== undefined : references.some(each => each.field === labelField)
  if (labelOnly && labelField !== undefined && references.length > 0 && !isOwn) return false
  return references.every(reference => members.some(member => fits(reference, member)))
}

const flags = Object.entries(subtotalFlags) as readonly [keyof typeof subtotalFlags, DataConsolidateFunction][]

function fits(reference: Readonly<PivotAreaReference>, { field, item, type }: CellMember): boolean {
  const { x = [] } = reference
  if (reference.field !== field || (x.length > 0 && !x.includes(item))) return false
  const { data, default: defaultFunction } = DataConsolidateFunction
  if (type === data) return !reference.defaultSubtotal && !flags.some(([flag]) => reference[flag])
  if (type === defaultFunction) return reference.defaultSubtotal === true
  return flags.some(([flag, code]) => code === type && reference[flag])
}
