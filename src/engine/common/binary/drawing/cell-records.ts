/*
 * Converts the properties of table cells and whole tables between the text model, with its
 * borders, shading and measures, and the lines and fills that drawings store. When writing,
 * `cellProps` and `tableProps` flatten the margins to numbers in millimetres and turn borders into
 * lines; cells also turn their shading into a fill. Reading runs the opposite helpers. Both
 * formats share the numbers of the margins and of the four outer borders, but records 4 and 5 are
 * inside borders for a table and diagonal ones for a cell. Throughout, undefined means that a
 * property is not set, which differs from an explicit "none".
 */
import { attributeBlock, type Form } from '../../base/records/forms'
import { converted, double, enumeration, nested, record, type Kind } from '../../base/records/records'
import { c_oZylFill, DrawingColorKind, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { emuPerMillimetre } from '../../base/constants/units'
import { schemeColor } from '../../drawing/format/colors'
import { CFillSpec, noFill, solidFill, solidFillFromRgb } from '../../drawing/format/fills'
import { CLineSpec, defaultLineWidth } from '../../drawing/format/lines'
import { CCellBorders, CellTextDirection, CTableCellProps, VAlign } from '../../../word/text/props/cell-props'
import { CDocColor } from '../../../word/text/props/doc-color'
import {
  BorderValue,
  CBorder,
  CShading,
  type CTableMeasure,
  MeasureType,
  millimetres,
  ShdClear,
  ShdNil,
} from '../../../word/text/props/shading-border-measure'
import { CCellMargins, CTableBorders, CTableProps } from '../../../word/text/props/table-props'
import { storedFill } from './fill-records'
import { emu } from './kind-records'
import { storedLine } from './line-records'

const line = nested(CLineSpec)

/**
 * Spread into both stored classes, and the source of the names in `Margins`, so the stored records
 * can be passed to `marginsOf` directly.
 */
const margins = { marginLeft: double, marginTop: double, marginRight: double, marginBottom: double }
const marginNumbers = {
  marginLeft: [0, emu],
  marginTop: [1, emu],
  marginRight: [2, emu],
  marginBottom: [3, emu],
} as const

/**
 * Stored properties of a table cell in a drawing. Its borders and background are lines and fills like those of shapes.
 */
class CStoredCellProps extends record({
  ...margins,
  anchor: enumeration(VAlign),
  direction: enumeration(CellTextDirection),
  left: line,
  top: line,
  right: line,
  bottom: line,
  fill: nested(CFillSpec),
}) {}

/**
 * Attributes and records are numbered separately: attribute 4 is the anchor, while record 4 is a
 * border.
 */
const storedCellProps: Form<CStoredCellProps> = attributeBlock(
  CStoredCellProps,
  { ...marginNumbers, anchor: 4, direction: 5 },
  // Records 4 and 5 are diagonal borders. These are not supported, and kept unread.
  {
    left: [0, storedLine],
    top: [1, storedLine],
    right: [2, storedLine],
    bottom: [3, storedLine],
    fill: [6, storedFill],
  },
)

/** File format of a table cell's properties, except for its width and merges, which are stored elsewhere. */
export const cellProps: Kind<CTableCellProps> = converted<CTableCellProps, CStoredCellProps>(
  storedCellProps,
  ({ TableCellMar, TableCellBorders: borders, Shd, VAlign: anchor, TextDirection: direction }) =>
    new CStoredCellProps({
      ...lengthsOf(TableCellMar),
      anchor,
      direction,
      left: lineOfBorder(borders.Left),
      top: lineOfBorder(borders.Top),
      right: lineOfBorder(borders.Right),
      bottom: lineOfBorder(borders.Bottom),
      fill: fillOfShading(Shd),
    }),
  stored => {
    const { anchor, direction, left, top, right, bottom, fill } = stored
    // `marginsOf` returns an object even if no margin was stored. A cell then gets undefined
    // instead, so that it doesn't appear to have margins of its own.
    const TableCellMar = marginsOf(stored)
    return new CTableCellProps({
      TableCellMar: TableCellMar.hasAny() ? TableCellMar : undefined,
      TableCellBorders: new CCellBorders({
        Left: borderOfLine(left),
        Top: borderOfLine(top),
        Right: borderOfLine(right),
        Bottom: borderOfLine(bottom),
      }),
      Shd: fill && shadingOfFill(fill),
      VAlign: anchor,
      TextDirection: direction,
    })
  },
)

class CStoredTableProps extends record({
  ...margins,
  left: line,
  top: line,
  right: line,
  bottom: line,
  insideH: line,
  insideV: line,
}) {}

/** File format of the margins and borders of a whole table, which apply to cells without their own. */
export const tableProps: Kind<CTableProps> = converted<CTableProps, CStoredTableProps>(
  attributeBlock(CStoredTableProps, marginNumbers, {
    left: [0, storedLine],
    top: [1, storedLine],
    right: [2, storedLine],
    bottom: [3, storedLine],
    insideH: [4, storedLine],
    insideV: [5, storedLine],
  }),
  ({ TableCellMar, TableBorders: borders }) =>
    new CStoredTableProps({
      ...lengthsOf(TableCellMar),
      left: lineOfBorder(borders.Left),
      top: lineOfBorder(borders.Top),
      right: lineOfBorder(borders.Right),
      bottom: lineOfBorder(borders.Bottom),
      insideH: lineOfBorder(borders.InsideH),
      insideV: lineOfBorder(borders.InsideV),
    }),
  stored =>
    new CTableProps({
      TableCellMar: marginsOf(stored),
      TableBorders: new CTableBorders({
        Left: borderOfLine(stored.left),
        Top: borderOfLine(stored.top),
        Right: borderOfLine(stored.right),
        Bottom: borderOfLine(stored.bottom),
        InsideH: borderOfLine(stored.insideH),
        InsideV: borderOfLine(stored.insideV),
      }),
    }),
)

type Margins = { readonly [Name in keyof typeof margins]: number | undefined }

/**
 * Only measures in millimetres have a stored form. Any other type of measure gives undefined, just
 * like a missing margin.
 */
function lengthsOf(cellMargins: Readonly<CCellMargins> | null | undefined): Margins {
  const lengthOf = (measure: Readonly<CTableMeasure> | undefined): number | undefined =>
    measure?.Type === MeasureType.Mm ? measure.W : undefined
  return {
    marginLeft: lengthOf(cellMargins?.Left),
    marginTop: lengthOf(cellMargins?.Top),
    marginRight: lengthOf(cellMargins?.Right),
    marginBottom: lengthOf(cellMargins?.Bottom),
  }
}

/**
 * Compares with undefined because 0 is a real margin: a stored 0 becomes a measure of 0 mm, and
 * only a missing length leaves the margin unset.
 */
function marginsOf({ marginLeft, marginTop, marginRight, marginBottom }: Margins): CCellMargins {
  const measureOf = (length: number | undefined): CTableMeasure | undefined =>
    length === undefined ? undefined : millimetres(length)
  return new CCellMargins({
    Left: measureOf(marginLeft),
    Top: measureOf(marginTop),
    Right: measureOf(marginRight),
    Bottom: measureOf(marginBottom),
  })
}

/**
 * Stands for automatic colours, and for borders without any colour. This single fill is used in
 * many lines, so it must not be changed in place.
 */
const darkText = solidFill(schemeColor(ThemeColorSlot.tx1)).share()

/**
 * `Auto` takes precedence over the components, and missing components count as 0: a colour with
 * only `r` = 255 is pure red.
 */
function fillOfColor({ r = 0, g = 0, b = 0, Auto }: Readonly<CDocColor>): Readonly<CFillSpec> {
  return Auto ? darkText : solidFillFromRgb(r, g, b)
}

/**
 * A missing border stays undefined, but a border without a line becomes a line with no fill, so
 * that "no border" is stored explicitly.
 */
export function lineOfBorder(border: Readonly<CBorder> | undefined): CLineSpec | undefined {
  if (!border) return undefined
  const { Unifill, Color, Size = 0 } = border
  if (!border.hasLine) return new CLineSpec({ fill: noFill() })
  // A full fill takes precedence over the plain colour. The size is in millimetres and the line
  // width in EMU, so 0.5 mm becomes 0.5 × 36000 = 18000.
  return new CLineSpec({ fill: Unifill ?? (Color ? fillOfColor(Color) : darkText), w: Size * emuPerMillimetre })
}

/**
 * The reverse of `lineOfBorder`. A line without a width gets the default line width, converted to
 * millimetres.
 */
export function borderOfLine(stored: Readonly<CLineSpec> | undefined): CBorder | undefined {
  if (!stored) return undefined
  const { fill, w = defaultLineWidth } = stored
  if (fill?.type === c_oZylFill.FILL_TYPE_NOFILL) return new CBorder({ Value: BorderValue.None })
  const border = new CBorder({ Value: BorderValue.Single, Size: w / emuPerMillimetre })
  const color = fill?.fill?.type === c_oZylFill.FILL_TYPE_SOLID ? fill.fill.color : undefined
  // `CDocColor` takes plain red, green and blue values, so only an unmodified RGB colour is
  // converted. Theme colours, colours with modifiers and fills that aren't solid are kept whole in
  // `Unifill`, which `lineOfBorder` writes back first.
  if (color?.color?.type === DrawingColorKind.rgb && !color.mods) {
    const { R: r, G: g, B: b } = color.color
    border.Color = new CDocColor({ r, g, b, Auto: false })
  } else border.Unifill = fill
  return border
}

/**
 * Missing shading gives no fill at all, whereas nil shading gives an explicit empty fill.
 * Otherwise the order is `ThemeFill`, `Unifill`, `Fill` and then `Color`, and shading with none of
 * these gives undefined.
 */
export function fillOfShading(shading: Readonly<CShading> | undefined): Readonly<CFillSpec> | undefined {
  if (!shading) return undefined
  const { Value, Unifill, ThemeFill, Fill, Color } = shading
  if (Value === ShdNil) return noFill()
  const color = Fill ?? Color
  return ThemeFill ?? Unifill ?? (color && fillOfColor(color))
}

/**
 * The same fill object goes into both properties. As `fillOfShading` looks at `ThemeFill` first,
 * replacing only `Unifill` later would not change what is written.
 */
export function shadingOfFill(fill: Readonly<CFillSpec>): CShading {
  if (fill.type === c_oZylFill.FILL_TYPE_NOFILL) return new CShading({ Value: ShdNil })
  return new CShading({ Value: ShdClear, Unifill: fill, ThemeFill: fill })
}
