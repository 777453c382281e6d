/**
 * The binary form of table styles in drawings. The whole table is stored as one of the parts, like rows and columns.
 */
import { c_oZylFill } from '../../base/constants/drawing-codes'
import { attributeBlock, childRecords } from '../../base/records/forms'
import { byte, converted, nested, record, string, type Kind } from '../../base/records/records'
import { CDrawingColor } from '../../drawing/format/colors'
import { CFillSpec, solidFill } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CFontRef, CStyleRef } from '../../drawing/format/shape-styles'
import { CCellBorders, CTableCellProps } from '../../../word/text/props/cell-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { CShading } from '../../../word/text/props/shading-border-measure'
import { CTableBorders, CTableProps } from '../../../word/text/props/table-props'
import { CTableStylePart, CTableStyleParts, CWordStyleProps, StyleType } from '../../../word/text/styles/style-props'
import { copyFields } from '../stored-fields'
import { borderOfLine, fillOfShading, lineOfBorder, shadingOfFill } from './cell-records'
import { storedDrawingColor } from './color-records'
import { storedFill } from './fill-records'
import { inRecord } from './kind-records'
import { storedLine } from './line-records'
import { storedFontRef, storedStyleRef } from './style-references'

/** A boolean, stored as 0 for true and 1 for false. */
const onOff: Kind<boolean> = converted<boolean, number>(
  byte,
  isOn => (isOn ? 0 : 1),
  code => code === 0,
)

/**
 * The text formatting that a part of a style can have in files. Other run properties are lost when
 * a style is written.
 */
class CStoredText extends record({
  Bold: CRunProps.rows.Bold,
  Italic: CRunProps.rows.Italic,
  font: nested(CFontRef),
  color: nested(CDrawingColor),
}) {}

const line = nested(CLineSpec)

/**
 * The lines of a part. The first four lie around it and the last two between its cells.
 */
class CStoredLines extends record({ left: line, right: line, top: line, bottom: line, insideH: line, insideV: line }) {}

/**
 * A cell look has either a reference to a fill of the theme or a fill of its own. `toStored` never
 * sets both, and `fromStored` prefers the reference.
 */
class CStoredCell extends record({
  lines: nested(CStoredLines),
  fillRef: nested(CStyleRef),
  fill: nested(CFillSpec),
}) {}

class CStoredPart extends record({ text: nested(CStoredText), cell: nested(CStoredCell) }) {}

/** A fill inside a record that contains nothing else. */
const fillRecord: Kind<CFillSpec> = inRecord(0, storedFill)

/**
 * The numbers are record types and belong to the file format. They start again at 0 in each nested
 * record.
 */
const storedPart = childRecords(CStoredPart, {
  text: [
    0,
    attributeBlock(
      CStoredText,
      { Bold: [0, onOff], Italic: [1, onOff] },
      { font: [0, storedFontRef], color: [1, storedDrawingColor] },
    ),
  ],
  cell: [
    1,
    childRecords(CStoredCell, {
      lines: [
        0,
        childRecords(CStoredLines, {
          left: [0, storedLine],
          right: [1, storedLine],
          top: [2, storedLine],
          bottom: [3, storedLine],
          insideH: [4, storedLine],
          insideV: [5, storedLine],
        }),
      ],
      fillRef: [1, storedStyleRef],
      fill: [2, fillRecord],
    }),
  ],
})

/**
 * Formatting passes through `CStoredPart` in both directions. The two functions are declared
 * further down, which works because function declarations are hoisted.
 */
const tablePart: Kind<CTableStylePart> = converted<CTableStylePart, CStoredPart>(storedPart, toStored, fromStored)

/**
 * Turns a part into what files can hold. Besides writing, `visibleParts` and `storedTableStyle`
 * use the result to find out whether a part has anything worth storing.
 */
function toStored({ TextPr, TableCellPr, TablePr }: Readonly<CTableStylePart>): CStoredPart {
  const { FontRef: font, Unifill: fill, Bold, Italic } = TextPr
  // Text only has a colour in this format, so a gradient or another fill that isn't solid is
  // dropped.
  const color = fill?.fill?.type === c_oZylFill.FILL_TYPE_SOLID ? fill.fill.color : undefined
  const { TableCellBorders: cell, Shd } = TableCellPr
  const { TableBorders: table } = TablePr
  // Borders of the cells come before those of the table. The fallback is needed for the whole
  // table, whose outer borders `styleOfParts` keeps in the table properties. The inner lines come
  // from the table properties alone.
  const lines = new CStoredLines({
    left: lineOfBorder(cell.Left ?? table.Left),
    right: lineOfBorder(cell.Right ?? table.Right),
    top: lineOfBorder(cell.Top ?? table.Top),
    bottom: lineOfBorder(cell.Bottom ?? table.Bottom),
    insideH: lineOfBorder(table.InsideH),
    insideV: lineOfBorder(table.InsideV),
  })
  // Empty lines are left out, so that `hasAny` on the cell look and on the part only reports real
  // formatting.
  const look = new CStoredCell({ lines: lines.hasAny() ? lines : undefined, fillRef: Shd?.FillRef })
  if (!Shd?.FillRef) look.fill = fillOfShading(Shd)
  const text = new CStoredText({ Bold, Italic, font, color })
  return new CStoredPart({
    text: text.hasAny() ? text : undefined,
    cell: look.hasAny() ? look : undefined,
  })
}

/**
 * The inverse of `toStored`, except that the outer lines go to the cell borders, whether they came
 * from the cells or from the table. For the whole table, `styleOfParts` moves them back.
 */
function fromStored({ text, cell }: CStoredPart): CTableStylePart {
  const { lines, fill, fillRef: FillRef } = cell ?? {}
  return new CTableStylePart({
    TextPr: new CRunProps({
      Bold: text?.Bold,
      Italic: text?.Italic,
      FontRef: text?.font,
      Unifill: text?.color && solidFill(text.color),
    }),
    TableCellPr: new CTableCellProps({
      TableCellBorders: new CCellBorders({
        Left: borderOfLine(lines?.left),
        Right: borderOfLine(lines?.right),
        Top: borderOfLine(lines?.top),
        Bottom: borderOfLine(lines?.bottom),
      }),
      Shd: FillRef ? new CShading({ FillRef }) : fill && shadingOfFill(fill),
    }),
    TablePr: new CTableProps({
      TableBorders: new CTableBorders({
        InsideH: borderOfLine(lines?.insideH),
        InsideV: borderOfLine(lines?.insideV),
      }),
    }),
  })
}

class CStoredBackground extends record({ fill: nested(CFillSpec), fillRef: nested(CStyleRef) }) {}

/**
 * Takes over the fields of `CTableStyleParts`, so that `copyFields` can move the parts between the
 * two classes by name.
 */
class CStoredTableStyle extends record({
  id: string,
  name: string,
  background: nested(CStoredBackground),
  ...CTableStyleParts.rows,
}) {}

/**
 * The whole table is a part like the others here, with record type 1. The background behind it is
 * a record of its own, 0.
 */
const storedStyle = attributeBlock(
  CStoredTableStyle,
  { id: 0, name: 1 },
  {
    background: [0, childRecords(CStoredBackground, { fill: [0, fillRecord], fillRef: [1, storedStyleRef] })],
    wholeTable: [1, tablePart],
    bandedRow: [2, tablePart],
    bandedRowEven: [3, tablePart],
    bandedColumn: [4, tablePart],
    bandedColumnEven: [5, tablePart],
    lastColumn: [6, tablePart],
    firstColumn: [7, tablePart],
    firstRow: [8, tablePart],
    lastRow: [9, tablePart],
    bottomRightCell: [10, tablePart],
    bottomLeftCell: [11, tablePart],
    topRightCell: [12, tablePart],
    topLeftCell: [13, tablePart],
  },
)

/** A table style with its id in files. */
export interface NamedTableStyle {
  readonly id: string
  readonly props: CWordStyleProps
}

/**
 * Writing splits the style into parts, with its own formatting as the part for the whole table.
 * Reading hands the parts to `styleOfParts`, which takes them apart again.
 */
export const storedTableStyle: Kind<NamedTableStyle> = converted<NamedTableStyle, CStoredTableStyle>(
  storedStyle,
  ({ id, props }) => {
    const { Name = '', TextPr, TableCellPr, TablePr, Parts } = props
    const { Shd: background } = TablePr
    // Parts with nothing that can be stored are left out here, so no empty records are written for
    // them.
    const stored = copyFields(CStoredTableStyle, visibleParts(Parts))
    stored.id = id
    // Characters with a meaning in XML become underscores, so "A&B" is stored as "A_B". Reading
    // doesn't bring them back.
    stored.name = Name.replaceAll(/[&<>"']/g, '_')
    const wholeTable = new CTableStylePart({ TextPr, TableCellPr, TablePr })
    // The formatting of the style itself replaces a part for the whole table that came from
    // `Parts`, but only if it has something to store.
    if (toStored(wholeTable).hasAny()) stored.wholeTable = wholeTable
    if (background) {
      const { FillRef: fillRef } = background
      stored.background = new CStoredBackground(fillRef ? { fillRef } : { fill: fillOfShading(background) })
    }
    return stored
  },
  stored => {
    const { id = '', name, background } = stored
    // The reference wins over a direct fill, as in `fromStored`. Without either, the style has no
    // background.
    const behind = background?.fillRef
      ? new CShading({ FillRef: background.fillRef })
      : background?.fill && shadingOfFill(background.fill)
    return { id, props: styleOfParts(name, copyFields(CTableStyleParts, stored), behind) }
  },
)

/** Returns a table style made of the formatting in `styleParts`. `Shd` is the background behind the whole table. */
export function styleOfParts(
  Name: string | undefined,
  styleParts: Readonly<CTableStyleParts>,
  Shd: CShading | undefined,
): CWordStyleProps {
  const { TextPr, TableCellPr: ofCells, TablePr: inside } = styleParts.wholeTable
  // The borders of this part are those around the whole table, not around each cell.
  const { Left, Right, Top, Bottom } = ofCells.TableCellBorders
  const { InsideH, InsideV } = inside.TableBorders
  const TableBorders = new CTableBorders({ Left, Right, Top, Bottom, InsideH, InsideV })
  // Works on copies, so the given parts stay unchanged. The cell borders are emptied because they
  // now belong to the table; left in place, they would be drawn around each cell.
  const TableCellPr = ofCells.copy()
  TableCellPr.TableCellBorders = new CCellBorders()
  const Parts = styleParts.copy()
  // The formatting of the whole table now lies in the style itself, so its part is emptied and the
  // formatting isn't held twice.
  Parts.wholeTable = new CTableStylePart()
  const TablePr = new CTableProps({ TableBorders, Shd })
  return new CWordStyleProps({ Name, Type: StyleType.Table, TextPr, TableCellPr, TablePr, Parts })
}

/** Returns the parts that have any formatting that files can contain. */
function visibleParts(parts: Readonly<CTableStyleParts>): CTableStyleParts {
  const visible = new CTableStyleParts()
  for (const { get, set } of CTableStyleParts.fields) {
    // The check by class narrows the value, since the fields are gone through without their types.
    // A part whose formatting has no place in the file format counts as empty.
    const part = get(parts)
    if (part instanceof CTableStylePart && toStored(part).hasAny()) set(visible, part)
  }
  return visible
}
