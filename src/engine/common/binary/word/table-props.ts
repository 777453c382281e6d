/*
 * Maps the properties of tables, rows and cells between the classes of the document and the layout
 * that files use. Each level has a class with the stored fields, a form that ties them to record
 * numbers, and conversions that copy fields by name and rearrange the rest. For tables,
 * writeTableProps and readTableProps also handle what lies on the table itself, such as style,
 * look and position. The forms contain the properties before a tracked change in the same format
 * as the current ones, so each form refers back to its own conversion. Records of a table that its
 * form does not know are kept and written again.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { type Form, propertyList, recordList } from '../../base/records/forms'
import {
  bool,
  byte,
  converted,
  double,
  enumeration,
  type FieldRecord,
  int32,
  Kind,
  nested,
  nullable,
  part,
  record,
  string,
} from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import {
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
import { Jc } from '../../../word/text/props/paragraph-props'
import { CReviewInfo, type PropsChange } from '../../../word/text/props/review-info'
import { CTableRowProps } from '../../../word/text/props/row-props'
import {
  CShading,
  CTableMeasure,
  CTableRowHeight,
  HRule,
  MeasureType,
} from '../../../word/text/props/shading-border-measure'
import { CCellMargins, CTableBorders, CTableProps, TableLayout } from '../../../word/text/props/table-props'
import { CTableDistances, type Table } from '../../../word/tables/table'
import { CTableLook } from '../../../word/tables/table-look'
import { copyFields } from '../stored-fields'
import { cellBorders, tableBorders } from './border-records'
import { storedShading } from './color-records'
import { KeptRecords } from './kept-records'
import {
  CellProperty,
  DistanceProperty,
  HeightProperty,
  MarginSide,
  ReviewRecord,
  RowProperty,
  RowSpaceProperty,
  TableLookProperty,
  TablePositionProperty,
  TableProperty,
} from './record-numbers'
import { readReviewInfo, trackedChange, writeReviewInfo } from './review-info'
import { halfTwips, twips, twipsPerMillimetre } from './stored-lengths'

/** A measure in files: its type, then the width in twips or in fiftieths of a per cent. */
class StoredMeasure extends Kind<CTableMeasure> {
  /**
   * An empty measure is stored as Auto with width 0. Widths are whole numbers in files, so some
   * precision is lost: 12.345 per cent gives 617.25, is stored as 617 and reads back as 12.34.
   */
  write(stream: MemoryStream, { Type = MeasureType.Auto, W = 0 }: CTableMeasure): void {
    stream.writeByte(Type)
    stream.writeInt32(Math.round(W * factorOf(Type)))
  }

  read(stream: BinaryStreamReader): CTableMeasure | undefined {
    // The type has to be read first, as it decides by what the width is divided. If it cannot be
    // read, there is no measure at all.
    const Type = CTableMeasure.rows.Type.read(stream)
    return Type === undefined ? undefined : new CTableMeasure({ Type, W: stream.readInt32() / factorOf(Type) })
  }
}

function factorOf(type: MeasureType): number {
  // Every type except Pct uses the factor for millimetres, even Auto. Reading and writing must
  // share this choice, or widths would change with each save.
  return type === MeasureType.Pct ? 50 : twipsPerMillimetre
}

const measure: Kind<CTableMeasure> = new StoredMeasure()

const margins = recordList(CCellMargins, {
  Left: [MarginSide.Left, measure],
  Top: [MarginSide.Top, measure],
  Right: [MarginSide.Right, measure],
  Bottom: [MarginSide.Bottom, measure],
})

/**
 * Describes a measure as a field of a class, while `measure` describes its bytes. The forms below
 * pair the two, as for TableW.
 */
const measureField = nested(CTableMeasure)
const previousProps: Kind<PropsChange<FieldRecord>> = CTableProps.rows.PrChange

// Tables

/**
 * Distances between a table and the text around it, as files store them. Older files have them in millimetres, under
 * separate numbers.
 */
class CStoredDistances extends record({
  LeftMm: double,
  Left: twips,
  TopMm: double,
  Top: twips,
  RightMm: double,
  Right: twips,
  BottomMm: double,
  Bottom: twips,
}) {}

/**
 * Writing fills only the fields in twips. Reading prefers those and falls back to the older ones:
 * with LeftMm 3 and no Left, Left becomes 3. No conversion is needed, because twips are already
 * turned into millimetres when they are read.
 */
const distances: Kind<CTableDistances> = converted(
  propertyList(CStoredDistances, DistanceProperty),
  source => copyFields(CStoredDistances, source),
  ({ LeftMm, Left = LeftMm, TopMm, Top = TopMm, RightMm, Right = RightMm, BottomMm, Bottom = BottomMm }) =>
    new CTableDistances({ Left, Top, Right, Bottom }),
)

/** Position of a table in files. An offset is ignored if there is an alignment. */
class CStoredPosition extends record({
  HAnchor: enumeration(DrawingRelationH),
  HAlign: byte,
  X: twips,
  XMm: double,
  VAnchor: enumeration(DrawingRelationV),
  VAlign: byte,
  Y: twips,
  YMm: double,
  Distances: nested(CTableDistances),
}) {}

/** All properties of a table, in the order in which files have them. */
class CStoredTable extends record({
  StyleId: string,
  Look: nested(CTableLook),
  TableStyleRowBandSize: int32,
  TableStyleColBandSize: int32,
  Jc: enumeration(Jc),
  TableInd: twips,
  TableW: measureField,
  TableCellMar: part(CCellMargins),
  TableBorders: part(CTableBorders),
  Shd: nested(CShading),
  TableLayout: enumeration(TableLayout),
  Position: nested(CStoredPosition),
  TableCellSpacing: halfTwips,
  TableCaption: string,
  TableDescription: string,
  PrChange: previousProps,
}) {}

/**
 * The spread supplies the record number of each field, and the entries after it add a stored form
 * where the field's own kind is not enough. They have to follow the spread, or the plain numbers
 * would replace them. storedTableProps is wrapped in a function because it is defined further down
 * and does not exist yet when this runs.
 */
const storedTable: Form<CStoredTable> = recordList(CStoredTable, {
  ...TableProperty,
  Look: [TableProperty.Look, propertyList(CTableLook, TableLookProperty)],
  TableW: [TableProperty.TableW, measure],
  TableCellMar: [TableProperty.TableCellMar, margins],
  TableBorders: [TableProperty.TableBorders, tableBorders],
  Shd: [TableProperty.Shd, storedShading],
  Position: [
    TableProperty.Position,
    propertyList(CStoredPosition, {
      ...TablePositionProperty,
      Distances: [TablePositionProperty.Distances, distances],
    }),
  ],
  PrChange: [TableProperty.PrChange, trackedChange(ReviewRecord.TableProps, () => storedTableProps)],
})

/** File format of the formatting alone, for styles and for the properties before a tracked change. */
export const storedTableProps: Kind<CTableProps> = converted<CTableProps, CStoredTable>(
  storedTable,
  props => copyFields(CStoredTable, props),
  stored => copyFields(CTableProps, stored),
)

/** Unknown records of tables, such as whether other tables may overlap them. */
const keptOfTables = new KeptRecords()
/**
 * Numbers that storedTable handles. They must not be kept as unknown too, or each save would write
 * those properties twice.
 */
const readNumbers: ReadonlySet<number> = new Set(Object.values(TableProperty))

/** Writes the properties of a table. `styleId` is the id of its style in the file. */
export function writeTableProps(stream: MemoryStream, table: Table, styleId: string | undefined): void {
  // This copy brings the formatting only. Style, look and position belong to the table and are
  // added one by one.
  const stored = copyFields(CStoredTable, table.pr)
  const { positionH, positionV } = table
  stored.StyleId = styleId
  stored.Look = table.look
  // An inline table gets no Position record, and its absence is what makes it inline again on
  // reading. For other tables, the computed keys fill either the alignment or the offset: with
  // positionH.Align set, Value goes to HAlign and X stays undefined.
  if (!table.isInline) {
    stored.Position = new CStoredPosition({
      HAnchor: positionH.RelativeFrom,
      [positionH.Align ? 'HAlign' : 'X']: positionH.Value,
      VAnchor: positionV.RelativeFrom,
      [positionV.Align ? 'VAlign' : 'Y']: positionV.Value,
      Distances: table.distances,
    })
  }
  storedTable.write(stream, stored)
  // Written into the same Props record, right after the known properties, because readTableProps
  // looks for unknown records there.
  keptOfTables.write(table, new BinaryCommonWriter(stream))
}

export function readTableProps(
  stream: BinaryStreamReader,
  length: number,
  table: Table,
  findStyle: (idInFile: string) => string | undefined,
): void {
  const start = stream.pos
  const stored = storedTable.read(stream, length)
  // The same bytes are gone through twice, first for the known properties and then for the rest.
  // Known numbers are passed over in the second round, as their values are already in `stored`.
  stream.seek(start)
  new BinaryCommonReader(stream).readRecords(length, (type, bodyLength) =>
    readNumbers.has(type) ? ReadResult.ReadUnknown : keptOfTables.keep(table, stream, type, bodyLength),
  )
  const { StyleId: styleId, Position: position, Look: look } = stored
  table.pr = copyFields(CTableProps, stored).share()
  // A table also ends up without a style if findStyle does not know the id from the file.
  table.styleId = styleId === undefined ? undefined : findStyle(styleId)
  if (look) table.look = look
  table.isInline = position === undefined
  if (!position) return
  const { HAnchor, HAlign, X = position.XMm, VAnchor, VAlign: vAlign, Y = position.YMm, Distances } = position
  // An alignment of 0 still counts as an alignment. The test is against undefined and `??` keeps
  // the 0, whereas a test for truth would use the offset in its place.
  table.positionH = new CDrawingPositionH({
    RelativeFrom: HAnchor,
    Align: HAlign !== undefined,
    Value: HAlign ?? X,
  }).share()
  table.positionV = new CDrawingPositionV({
    RelativeFrom: VAnchor,
    Align: vAlign !== undefined,
    Value: vAlign ?? Y,
  }).share()
  // Without stored distances, the table keeps the ones it has.
  if (Distances) table.distances = Distances
}

// Rows

/** Columns that stay empty at one end of a row. */
class CStoredSpace extends record({ Count: int32, Width: measureField }) {}

const space = propertyList(CStoredSpace, { Count: RowSpaceProperty.Count, Width: [RowSpaceProperty.Width, measure] })
/**
 * Declared as a part, so that After and Before are present even if the file has no such record.
 * fromStoredRow relies on this when it reads their fields without a check.
 */
const spaceField = part(CStoredSpace)

/** Author and time of a tracked change, without what was changed. */
class StoredReviewInfo extends Kind<CReviewInfo> {
  write(stream: MemoryStream, info: CReviewInfo): void {
    writeReviewInfo(new BinaryCommonWriter(stream), info)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CReviewInfo {
    return readReviewInfo(stream, length)
  }
}

const reviewInfo: Kind<CReviewInfo> = new StoredReviewInfo()
const reviewField = nested(CReviewInfo)

class CStoredRow extends record({
  CantSplit: bool,
  After: spaceField,
  Before: spaceField,
  Jc: enumeration(Jc),
  TableCellSpacing: halfTwips,
  Height: nested(CTableRowHeight),
  TableHeader: bool,
  PrChange: previousProps,
  Removed: reviewField,
  Added: reviewField,
}) {}

/**
 * Removed and Added concern the row itself and not its formatting. writeRow fills them in after
 * toStoredRow, and readRowProps evaluates them beside fromStoredRow.
 */
export const storedRow: Form<CStoredRow> = propertyList(CStoredRow, {
  ...RowProperty,
  After: [RowProperty.After, space],
  Before: [RowProperty.Before, space],
  Height: [
    RowProperty.Height,
    propertyList(CTableRowHeight, { HRule: HeightProperty.HRule, Value: [HeightProperty.Value, twips] }),
  ],
  PrChange: [RowProperty.PrChange, trackedChange(ReviewRecord.RowProps, () => storedRowProps)],
  Removed: [RowProperty.Removed, reviewInfo],
  Added: [RowProperty.Added, reviewInfo],
})

export function toStoredRow(props: Readonly<CTableRowProps>): CStoredRow {
  const stored = copyFields(CStoredRow, props)
  const { Height: height, GridAfter, WAfter, GridBefore, WBefore } = props
  // A height without HRule counts as Auto, and such a height is not stored even if it has a value.
  // A value of 12 with Auto therefore reads back as no height.
  if ((height?.HRule ?? HRule.Auto) === HRule.Auto) stored.Height = undefined
  // The document has separate fields for count and width, while files pair them. GridAfter 2 with
  // its WAfter becomes one After entry with Count 2 and that Width.
  stored.After = new CStoredSpace({ Count: GridAfter, Width: WAfter })
  stored.Before = new CStoredSpace({ Count: GridBefore, Width: WBefore })
  return stored
}

export function fromStoredRow(stored: Readonly<CStoredRow>): CTableRowProps {
  const props = copyFields(CTableRowProps, stored)
  props.GridAfter = stored.After.Count
  props.WAfter = stored.After.Width
  props.GridBefore = stored.Before.Count
  props.WBefore = stored.Before.Width
  return props
}

/**
 * Serves the row properties before a tracked change. Code that also needs Removed and Added uses
 * storedRow directly.
 */
export const storedRowProps: Kind<CTableRowProps> = converted(storedRow, toStoredRow, fromStoredRow)

// Cells

class CStoredCell extends record({
  GridSpan: int32,
  Shd: nested(CShading),
  TableCellBorders: part(CCellBorders),
  TableCellMar: nullable(nested(CCellMargins)),
  TableCellW: measureField,
  VAlign: enumeration(VAlign),
  VMerge: enumeration(CellMerge),
  HMerge: enumeration(CellMerge),
  TextDirection: enumeration(CellTextDirection),
  NoWrap: bool,
  PrChange: previousProps,
}) {}

/**
 * Fields without an entry of their own here, such as VMerge and NoWrap, are stored with the kinds
 * declared in CStoredCell.
 */
const storedCell: Form<CStoredCell> = propertyList(CStoredCell, {
  ...CellProperty,
  Shd: [CellProperty.Shd, storedShading],
  TableCellBorders: [CellProperty.TableCellBorders, cellBorders],
  TableCellMar: [CellProperty.TableCellMar, margins],
  TableCellW: [CellProperty.TableCellW, measure],
  PrChange: [CellProperty.PrChange, trackedChange(ReviewRecord.CellProps, () => storedCellProps)],
})

/**
 * Cells need no rearranging as rows do, so copying the fields by name is enough in both
 * directions.
 */
export const storedCellProps: Kind<CTableCellProps> = converted<CTableCellProps, CStoredCell>(
  storedCell,
  props => copyFields(CStoredCell, props),
  stored => copyFields(CTableCellProps, stored),
)
