/** What the author of a pivot table has given its cells, found by what they show. */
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

/** An item by which a cell is found, or a subtotal of it. */
export interface CellMember {
  readonly field: number
  readonly item: number
  readonly type: DataConsolidateFunction
}

/** What a cell of a pivot table shows. */
export interface CellQuery {
  readonly isData: boolean
  /** Whose caption or label it is. */
  readonly field?: number | undefined
  readonly dataField?: number | undefined
  readonly axis?: PivotAxis | undefined
  readonly isGrandRow?: boolean
  readonly isGrandColumn?: boolean
  /** `normal` without one. */
  readonly type?: PivotAreaType
  /** In its part of the table. */
  readonly offset?: CellPosition
  readonly members: readonly CellMember[]
}

interface Entry {
  readonly format: Readonly<PivotFormat>
  readonly offset: CellRectangle | undefined
  readonly references: readonly Readonly<PivotAreaReference>[]
  /** Undefined when the area names none. */
  readonly dataFields: readonly number[] | undefined
}

/** In an offset: as far as the part goes. */
export const toTheEnd = 255

/** Rebuilt before a table is written. */
export class PivotFormatMap {
  /** The last format stands first: it wins. */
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

  /** Each part out of the last format that has it; undefined when no format is meant for the cell. */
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
      // Under a regular font the cell keeps its own weight.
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
  // The label of an item is that one alone, without the labels inside of it.
  const own = query.field ?? members.at(-1)?.field
  const isOwn = own === valuesField ? dataFields !== undefined : references.some(each => each.field === own)
  if (labelOnly && own !== undefined && references.length > 0 && !isOwn) return false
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
