/*
 * Converts the formatting of tables, rows and cells between property objects and JSON. The formats
 * `tblPr`, `trPr` and `tcPr` map members to names and are built from shared formats for widths,
 * borders and shadings; each contains itself again as the state before a tracked change. The
 * style, the style options and the floating position belong to the table object and not to its
 * properties, so `writeTablePr` and `readTablePr` handle them separately. Reading starts with the
 * general properties, then places the table and finally applies what is special to slides, which
 * can replace earlier values.
 */
import { enumeration, type Kind, type PlainObject } from '../../base/records/records'
import {
  DrawingAlignH,
  DrawingAlignV,
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../../../word/text/floating/drawing-position'
import {
  CCellBorders,
  CellMerge,
  CellTextDirection,
  CTableCellProps,
  VAlign,
} from '../../../word/text/props/cell-props'
import { CTableRowProps } from '../../../word/text/props/row-props'
import {
  CShading,
  CTableRowHeight,
  HRule,
  MeasureType,
  millimetres,
  ShdClear,
} from '../../../word/text/props/shading-border-measure'
import { CCellMargins, CTableBorders, CTableProps, TableLayout } from '../../../word/text/props/table-props'
import { CTableDistances, type Table } from '../../../word/tables/table'
import { CTableLook } from '../../../word/tables/table-look'
import { fill } from '../fills'
import { isObject, jsonObject, jsonValue, asText, twips, type JsonObject } from '../json-forms'
import { operations } from '../operations'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { border, measure, propsChange, shading } from './shared-formats'
import { heightRule, justification } from './run-and-paragraph-props'

// Tables

const margins = jsonObject(CCellMargins, {
  Bottom: ['bottom', measure],
  Left: ['left', measure],
  Right: ['right', measure],
  Top: ['top', measure],
})

/** A length in mm that is written as a table width. Percentages are ignored. */
const length: Kind<number> = jsonValue<number>(
  value => measure.toPlain(millimetres(value)),
  plain => {
    // `measure` has already converted the number by its type, so the type has to be checked here.
    // Otherwise, 50 percent would become 50 mm. Widths of type `auto` and `nil` are ignored as
    // well.
    const { Type, W } = measure.fromPlain(plain) ?? {}
    return Type === MeasureType.Mm ? W : undefined
  },
)

const { AutoFit: autofit, Fixed: fixed } = TableLayout

/**
 * The left and right borders are called `start` and `end`, but the cell margins are called `left`
 * and `right`. `propsChange` gets a function, because `tblPr` has no value yet while this object
 * is created.
 */
export const tblPr: JsonObject<CTableProps> = jsonObject(CTableProps, {
  TableStyleRowBandSize: 'tblStyleRowBandSize',
  TableStyleColBandSize: 'tblStyleColBandSize',
  TableW: ['tblW', measure],
  Jc: ['jc', justification],
  TableCellSpacing: ['tblCellSpacing', twips],
  TableInd: ['tblInd', length],
  TableBorders: [
    'tblBorders',
    jsonObject(CTableBorders, {
      Bottom: ['bottom', border],
      Right: ['end', border],
      InsideH: ['insideH', border],
      InsideV: ['insideV', border],
      Left: ['start', border],
      Top: ['top', border],
    }),
  ],
  Shd: ['shd', shading],
  TableLayout: ['tblLayout', enumeration({ autofit, fixed })],
  TableCellMar: ['tblCellMar', margins],
  TableCaption: 'tblCaption',
  TableDescription: 'tblDescription',
  PrChange: ['tblPrChange', propsChange(() => tblPr)],
})

/**
 * These names are used in two places: inside `tblLook`, and for tables on slides also directly
 * among the table properties.
 */
export const tableLook = jsonObject(CTableLook, {
  BandedColumns: 'bandCol',
  BandedRows: 'bandRow',
  FirstColumn: 'firstCol',
  FirstRow: 'firstRow',
  LastColumn: 'lastCol',
  LastRow: 'lastRow',
})

/**
 * These members have no object of their own in JSON. They are written into `tblpPr`, next to the
 * anchors and coordinates.
 */
const distances = jsonObject(CTableDistances, {
  Left: ['leftFromText', twips],
  Right: ['rightFromText', twips],
  Top: ['topFromText', twips],
  Bottom: ['bottomFromText', twips],
})

const { margin, page } = DrawingRelationH
/**
 * The name `text` means the column horizontally, but the paragraph vertically. This is why each
 * direction needs its own enumeration.
 */
const horzAnchor = enumeration<DrawingRelationH>({ margin, page, text: DrawingRelationH.column })
const vertAnchor = enumeration<DrawingRelationV>({
  margin: DrawingRelationV.margin,
  page: DrawingRelationV.page,
  text: DrawingRelationV.paragraph,
})
const horizontalAlign = enumeration(DrawingAlignH)
const verticalAlign = enumeration(DrawingAlignV)

/** Writes the position of a floating table and its distances from the text. */
function writePlace({ positionH, positionV, distances: textDistances }: Table): PlainObject {
  // Each part adds its own members to one flat object. Their names don't overlap, so the order of
  // the parts doesn't matter.
  return {
    ...distances.toPlain(textDistances),
    horzAnchor: positionH.RelativeFrom === undefined ? undefined : horzAnchor.toPlain(positionH.RelativeFrom),
    vertAnchor: positionV.RelativeFrom === undefined ? undefined : vertAnchor.toPlain(positionV.RelativeFrom),
    ...placeOf(positionH, 'tblpX', horizontalAlign),
    ...placeOf(positionV, 'tblpY', verticalAlign),
  }
}

/** Writes one coordinate of a position. An alignment has a different name than an offset. */
function placeOf(
  { Align, Value }: Readonly<CDrawingPositionH | CDrawingPositionV>,
  name: string,
  align: Kind<number>,
): PlainObject {
  // In memory, `Value` is either an alignment or an offset in millimetres, and `Align` tells
  // which. For the name `tblpX`, an alignment is written as `tblpXSpec`, while an offset of 25.4
  // mm becomes `tblpX: 1440`. Without a value, neither is written.
  if (Value === undefined) return {}
  return Align ? { [`${name}Spec`]: align.toPlain(Value) } : { [name]: twips.toPlain(Value) }
}

function readPlace(table: Table, plain: Readonly<PlainObject>): void {
  // If JSON contains both an alignment and an offset, the alignment wins. The comparisons with
  // undefined below make sure that an alignment counts even if its number is 0.
  const [alignH, alignV] = [horizontalAlign.fromPlain(plain.tblpXSpec), verticalAlign.fromPlain(plain.tblpYSpec)]
  // The table floats as soon as it has a position in JSON, whatever the position contains.
  table.isInline = false
  table.distances = distances.fromPlain(plain)?.share() ?? table.distances
  // If there is neither an alignment nor an offset, the value stays undefined, and `placeOf`
  // writes nothing for it.
  table.positionH = new CDrawingPositionH({
    RelativeFrom: horzAnchor.fromPlain(plain.horzAnchor),
    Align: alignH !== undefined,
    Value: alignH ?? twips.fromPlain(plain.tblpX),
  }).share()
  table.positionV = new CDrawingPositionV({
    RelativeFrom: vertAnchor.fromPlain(plain.vertAnchor),
    Align: alignV !== undefined,
    Value: alignV ?? twips.fromPlain(plain.tblpY),
  }).share()
}

/** Writes the formatting, style, style options and position of a table. */
export function writeTablePr(writer: CJsonWriter, table: Table): PlainObject {
  // The position is written only for a floating table, because `readPlace` makes a table float
  // whenever `tblpPr` is there. `writer.style` returns the id to write and notes the style, so
  // that its definition can be written too.
  const { pr, styleId, look, isFloating } = table
  return {
    tblStyle: styleId === undefined ? undefined : writer.style(styleId),
    ...tblPr.toPlain(pr),
    tblLook: tableLook.toPlain(look),
    tblpPr: isFloating ? writePlace(table) : undefined,
  }
}

export function readTablePr(reader: CJsonReader, plain: unknown, table: Table): void {
  // Without an object, the table keeps everything that it was created with.
  if (!isObject(plain)) return
  const style = asText(plain.tblStyle)
  table.pr = tblPr.fromPlain(plain)?.share() ?? table.pr
  table.look = tableLook.fromPlain(plain.tblLook)?.share() ?? table.look
  // Unlike the properties and the style options, the style has no fallback: if none is written,
  // the table has none afterwards. The id in JSON can mean another style in this document, so the
  // reader translates it.
  table.styleId = style === undefined ? undefined : reader.style(style)
  if (isObject(plain.tblpPr)) readPlace(table, plain.tblpPr)
  // This has to come last, because it changes the properties and style options that were set
  // above.
  if (table.presentation) readDrawingTablePr(plain, table)
}

/**
 * Reads the style options and the fill of a table on a slide. There, the style options can be written next to the other
 * properties.
 */
function readDrawingTablePr(plain: Readonly<PlainObject>, table: Table): void {
  // The options are searched among the table properties themselves. If none is there, the ones
  // from `tblLook` have to stay, so an empty result must not replace them.
  const look = tableLook.fromPlain(plain)
  if (look?.hasAny()) table.look = look.share()
  const Unifill = isObject(plain.fill) ? fill.fromPlain(plain.fill) : undefined
  if (!Unifill) return
  // The properties are already shared, so the fill is added to a copy, which is shared in turn.
  // This replaces any shading that was read from `shd`.
  const pr = table.pr.copy()
  pr.Shd = new CShading({ Value: ShdClear, Unifill })
  table.pr = pr.share()
}

// Rows and cells

/** The height of a row. The value of an automatic height is ignored. */
const rowHeight: Kind<CTableRowHeight> = jsonValue<CTableRowHeight>(
  ({ Value = 0, HRule: rule = HRule.Auto }) => ({ val: twips.toPlain(Value), hRule: heightRule.toPlain(rule) }),
  plain => {
    // Without a known rule, there is no height, even if a value is given. With an automatic rule,
    // the value becomes 0: `val: 720` is then 0 mm, but 12.7 mm with the other rules.
    const rule = isObject(plain) ? heightRule.fromPlain(plain.hRule) : undefined
    if (!isObject(plain) || rule === undefined) return undefined
    return new CTableRowHeight({ Value: rule === HRule.Auto ? 0 : twips.fromPlain(plain.val), HRule: rule })
  },
)

/**
 * The space before and after the row can be a percentage, so it is read as a width with a type.
 * The cell spacing is a plain number in twips.
 */
export const trPr: JsonObject<CTableRowProps> = jsonObject(
  CTableRowProps,
  {
    CantSplit: 'cantSplit',
    GridAfter: 'gridAfter',
    GridBefore: 'gridBefore',
    Jc: ['jc', justification],
    TableCellSpacing: ['tblCellSpacing', twips],
    TableHeader: 'tblHeader',
    Height: ['trHeight', rowHeight],
    PrChange: ['trPrChange', propsChange(() => trPr)],
    WAfter: ['wAfter', measure],
    WBefore: ['wBefore', measure],
  },
  'tableRowPr',
)

/**
 * Used for merging in both directions. `continue` is a reserved word and can't be the name of a
 * constant, so the members are written out here, unlike those of the alignment below.
 */
const merge = enumeration({ restart: CellMerge.Restart, continue: CellMerge.Continue })
const { Top: top, Center: center, Bottom: bottom } = VAlign

/**
 * A cell has no inner borders, so its borders have a format of their own instead of the one for
 * tables.
 */
export const tcPr: JsonObject<CTableCellProps> = jsonObject(
  CTableCellProps,
  {
    GridSpan: 'gridSpan',
    HMerge: ['hMerge', merge],
    NoWrap: 'noWrap',
    Shd: ['shd', shading],
    TableCellBorders: [
      'tcBorders',
      jsonObject(CCellBorders, {
        Bottom: ['bottom', border],
        Right: ['end', border],
        Left: ['start', border],
        Top: ['top', border],
      }),
    ],
    TableCellMar: ['tcMar', margins],
    PrChange: ['tcPrChange', propsChange(() => tcPr)],
    TableCellW: ['tcW', measure],
    TextDirection: ['textDirection', enumeration(CellTextDirection)],
    VAlign: ['vAlign', enumeration({ top, center, bottom })],
    VMerge: ['vMerge', merge],
  },
  'tableCellPr',
)

export const [writeTableRowPr, readTableRowPr] = operations(trPr)
export const [writeTableCellPr, readTableCellPr] = operations(tcPr)
