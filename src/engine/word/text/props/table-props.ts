import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import type { MemoryStream } from '../../../common/base/memory-stream'
import {
  clearable,
  double,
  enumeration,
  fieldsInside,
  int32,
  nested,
  nullable,
  part,
  record,
  string,
  type AnyRecord,
} from '../../../common/base/records/records'
import { readFlat, writeFlat } from './flat-history-form'
import { Jc } from './paragraph-props'
import { tablePropsChange, type PropsChange } from './review-info'
import { CBorder, CShading, CTableMeasure, millimetres, noBorder, shading } from './shading-border-measure'
import { CompatibilityMode } from './text-constants'

/** How the column widths of a table are determined. `AutoFit` makes columns follow their content. */
export const TableLayout = { AutoFit: 1, Fixed: 2 } as const

const border = nested(CBorder).default(noBorder)
const measure = nested(CTableMeasure)

export class CTableBorders extends record({
  Bottom: border,
  Left: border,
  Right: border,
  Top: border,
  InsideH: border,
  InsideV: border,
}) {}

/** Distances between the borders of a table cell and its text. */
export class CCellMargins extends record({ Bottom: measure, Left: measure, Right: measure, Top: measure }) {}

/** Formatting of a whole table. */
export class CTableProps extends record({
  /** Number of rows in one band of the table style. */
  TableStyleRowBandSize: int32.default(1),
  /** Number of columns in one band of the table style. */
  TableStyleColBandSize: int32.default(1),
  Jc: enumeration(Jc, int32).default(Jc.Left),
  Shd: shading.default(new CShading().setDefaults()).aside,
  TableBorders: part(CTableBorders),
  /** Margins of cells that have no margins of their own. */
  TableCellMar: part(CCellMargins),
  /** Space between cells in mm, or null for no space. */
  TableCellSpacing: clearable(double).default(null),
  /** Indent of the table, in mm. */
  TableInd: double.default(0),
  TableW: measure.default(new CTableMeasure().setDefaults()),
  TableLayout: enumeration(TableLayout, int32).default(TableLayout.AutoFit),
  TableCaption: nullable(string).default('').aside,
  TableDescription: nullable(string).default('').aside,
  PrChange: tablePropsChange((): AnyRecord => CTableProps).aside,
}) {
  declare PrChange: PropsChange<CTableProps> | undefined

  /**
   * Whether nothing is set. Counts the fields marked "aside" too, such as shading and caption, which `isEqual` ignores.
   */
  override isEmpty(): boolean {
    return !this.hasAny()
  }

  /** Sets all fields to their defaults. Cell margins are narrower in older compatibility modes. */
  override setDefaults(compatibilityMode: number = CompatibilityMode.Unset): this {
    super.setDefaults()
    const isOlder = compatibilityMode <= CompatibilityMode.LastOlder
    this.TableCellMar = cellMargins(0, isOlder ? 0.5 * millimetresPerPoint : 1.9)
    return this
  }

  /** Sets all fields to the defaults of tables in presentations. */
  setPresentationDefaults(): this {
    super.setDefaults()
    this.TableCellMar = cellMargins(1.27, 2.54)
    this.TableCaption = undefined
    this.TableDescription = undefined
    return this
  }

  override write(stream: MemoryStream): void {
    writeFlat(stream, this, historyFields)
  }

  override read(stream: BinaryStreamReader): this {
    readFlat(stream, this, historyFields)
    return this
  }
}

/** Returns cell margins made of lengths in mm: `vertical` for top and bottom, `horizontal` for left and right. */
function cellMargins(vertical: number, horizontal: number): CCellMargins {
  const [Top, Left] = [millimetres(vertical), millimetres(horizontal)]
  return new CCellMargins({ Top, Bottom: Top, Left, Right: Left })
}

const historyFields = CTableProps.fields.flatMap(field => {
  if (field.name === 'TableBorders') return fieldsInside(field, CTableBorders)
  return field.name === 'TableCellMar' ? fieldsInside(field, CCellMargins) : [field]
})
