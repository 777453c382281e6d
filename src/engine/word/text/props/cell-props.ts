import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import {
  bool,
  enumeration,
  fieldsInside,
  int32,
  Kind,
  nested,
  nullable,
  part,
  record,
  type AnyRecord,
  type Field,
} from '../../../common/base/records/records'
import { readFlat, writeFlat } from './flat-history-form'
import { tablePropsChange, type PropsChange } from './review-info'
import { CBorder, CShading, CTableMeasure, shading } from './shading-border-measure'
import { CCellMargins } from './table-props'

export const VAlign = { Top: 0, Center: 1, Bottom: 2 } as const
/**
 * Marks the first of several merged cells (`Restart`) and the cells that it covers (`Continue`). Cells that are not
 * merged have `Restart` too.
 */
export const CellMerge = { Restart: 1, Continue: 2 } as const
/**
 * Directions of characters and lines. For example, "tbrl" is text from top to bottom, with each line to the left of the
 * one before. Only "tbrl" and "btlr" change the layout.
 */
export const CellTextDirection = { lrtb: 0, tbrl: 1, btlr: 2, lrtbV: 3, tbrlV: 4, tblrV: 5 } as const

const border = nested(CBorder)

export class CCellBorders extends record({ Bottom: border, Left: border, Right: border, Top: border }) {}

/** The formatting of a table cell. */
export class CTableCellProps extends record({
  /** Number of columns of the table's grid that the cell covers. */
  GridSpan: int32.default(1),
  Shd: shading.default(new CShading().setDefaults()),
  /**
   * Margins of the cell, which are always replaced as a whole. Null means that the cell has none of its own, so those
   * of the table apply.
   */
  TableCellMar: nullable(nested(CCellMargins)).default(null),
  TableCellBorders: part(CCellBorders),
  TableCellW: nested(CTableMeasure).default(new CTableMeasure().setDefaults()),
  VAlign: enumeration(VAlign, int32).default(VAlign.Top),
  VMerge: enumeration(CellMerge, int32).default(CellMerge.Restart),
  TextDirection: enumeration(CellTextDirection, int32).default(CellTextDirection.lrtb),
  NoWrap: nullable(bool).default(false),
  HMerge: enumeration(CellMerge, int32).default(CellMerge.Restart),
  PrChange: tablePropsChange((): AnyRecord => CTableCellProps).aside,
}) {
  declare PrChange: PropsChange<CTableCellProps> | undefined

  override write(stream: MemoryStream): void {
    writeFlat(stream, this, historyFields)
  }

  override read(stream: BinaryStreamReader): this {
    readFlat(stream, this, historyFields)
    return this
  }
}

/** A bit of the mask without a value. */
class Mark extends Kind<true> {
  write(): void {}

  read(): true {
    return true
  }
}

const historyFields = CTableCellProps.fields.flatMap(field => {
  if (field.name === 'TableCellBorders') return fieldsInside(field, CCellBorders)
  return field.name === 'TableCellMar' ? marginFields(field) : [field]
})

/**
 * Returns the mask's fields for margins: whether they are cleared, each of the four sides, and whether there are
 * margins at all, even without any side.
 */
function marginFields(margins: Field): readonly Field[] {
  return [
    {
      name: 'cleared',
      kind: new Mark(),
      get: record => (margins.get(record) === null ? true : undefined),
      set: record => margins.set(record, null),
    },
    ...fieldsInside(margins, CCellMargins),
    {
      name: 'present',
      kind: new Mark(),
      get: record => (margins.get(record) ? true : undefined),
      set(record) {
        if (margins.get(record) === undefined) margins.set(record, new CCellMargins())
      },
    },
  ]
}
