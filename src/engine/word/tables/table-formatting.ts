import { objectRegistry } from '../../common/base/object-registry'
import { defaultSurroundings, TextSurroundings } from '../text/paragraph/text-surroundings'
import { CCellBorders, CTableCellProps } from '../text/props/cell-props'
import { CParagraphProps } from '../text/props/paragraph-props'
import { CTableRowProps } from '../text/props/row-props'
import { CRunProps } from '../text/props/run-props'
import { CTableProps } from '../text/props/table-props'
import { compileStyleProps } from '../text/styles/compile-style-props'
import { CStyleFormatting, CTableStylePart, StyleType, type CTableStyleParts } from '../text/styles/style-props'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import type { CDocTableRow } from './table-row'
import { updateStructure } from './table-structure'

/** Flags for the position of a row or column, on which its formatting from a table style depends. */
const Place = {
  /** First row or column, if the table highlights it. */
  First: 1,
  /** Last row or column, if the table highlights it. */
  Last: 2,
  /** Part of an odd band. */
  Odd: 4,
  /** Part of an even band. */
  Even: 8,
  /** First row or column of a band. */
  BandStart: 16,
  /** Last row or column of a band. */
  BandEnd: 32,
  /** First row or column of the table. */
  TableStart: 64,
  /** Last row or column of the table. */
  TableEnd: 128,
} as const
const placeBits = 8

/**
 * Formatting from a table style for cells in equal positions. These cells share it, and with it everything that their
 * texts compute from it.
 */
export class CellLook {
  readonly cell: Readonly<CTableCellProps>
  readonly row: Readonly<CTableRowProps>
  readonly surroundings: TextSurroundings
  readonly formatting: TableFormatting
  private readonly merged = new WeakMap<Readonly<CTableCellProps>, Readonly<CTableCellProps>>()

  constructor(formatting: TableFormatting, cell: CTableCellProps, row: CTableRowProps, surroundings: TextSurroundings) {
    this.formatting = formatting
    this.cell = cell.share()
    this.row = row.share()
    this.surroundings = surroundings
  }

  /** Returns the formatting combined with that of a cell itself. */
  withCellProps(ownProps: Readonly<CTableCellProps>): Readonly<CTableCellProps> {
    if (!ownProps.hasAny()) return this.cell
    let merged = this.merged.get(ownProps)
    if (!merged) this.merged.set(ownProps, (merged = this.cell.copy().merge(ownProps).share()))
    return merged
  }
}

/** A compiled table style. It is shared by all tables that use the style in the same surroundings. */
export class TableFormatting {
  readonly style: Readonly<CStyleFormatting>
  readonly changeCount: number
  readonly outer: TextSurroundings
  private readonly looks = new Map<number, CellLook>()
  private readonly tables = new WeakMap<Readonly<CTableProps>, Readonly<CTableProps>>()

  constructor(outer: TextSurroundings, styleId: string | undefined) {
    this.outer = outer
    this.changeCount = outer.styles.changeCount
    this.style = compileStyleProps(outer.styles, styleId, StyleType.Table)
  }

  /** Returns the formatting of the style combined with that of a table itself. */
  ofTable(ownProps: Readonly<CTableProps>): Readonly<CTableProps> {
    let merged = this.tables.get(ownProps)
    if (!merged) this.tables.set(ownProps, (merged = this.style.TablePr.copy().merge(ownProps).share()))
    return merged
  }

  ofCell(row: number, column: number): CellLook {
    const key = row | (column << placeBits)
    let look = this.looks.get(key)
    if (!look) this.looks.set(key, (look = this.compileLook(row, column)))
    return look
  }

  private compileLook(row: number, column: number): CellLook {
    const { TextPr, ParaPr, TableRowPr, TableCellPr, Parts } = this.style
    const text = { TextPr: TextPr.copy(), ParaPr: ParaPr.copy() }
    const ofRow = TableRowPr.copy()
    const cell = TableCellPr.copy()
    cell.TableCellBorders = bordersWithin(new CTableStylePart({ TableCellPr }), row, column, [false, false])
    for (const { name, isRowBand, isColumnBand } of appliedParts(row, column)) {
      const part = Parts[name]
      text.TextPr.merge(part.TextPr)
      text.ParaPr.merge(part.ParaPr)
      ofRow.merge(part.TableRowPr)
      const borders = cell.TableCellBorders.copy()
      borders.merge(bordersWithin(part, row, column, [isRowBand, isColumnBand]))
      cell.merge(part.TableCellPr)
      cell.TableCellBorders = borders
    }
    const { styles, theme, mapping, numbering, shape, mathSettings } = this.outer
    const tableStyle = { TextPr: text.TextPr.share(), ParaPr: text.ParaPr.share() }
    const surroundings = new TextSurroundings({
      styles,
      theme,
      mapping,
      mathSettings,
      tableStyle,
      ...(numbering && { numbering }),
      ...(shape && { shape }),
    })
    return new CellLook(this, cell, ofRow, surroundings)
  }
}

/** Range that a part of a style applies to: one row or column, a band of them (true), or all (false). */
type Reach = 'one' | boolean

interface AppliedPart {
  readonly name: keyof CTableStyleParts & (typeof partOrder)[number][0]
  readonly isRowBand: Reach
  readonly isColumnBand: Reach
}

/** Parts of a style with the row and column positions they apply to. Later parts override earlier ones. */
const partOrder = [
  ['bandedColumn', 0, Place.Odd],
  ['bandedColumnEven', 0, Place.Even],
  ['bandedRow', Place.Odd, 0],
  ['bandedRowEven', Place.Even, 0],
  ['firstRow', Place.First, 0],
  ['lastRow', Place.Last, 0],
  ['firstColumn', 0, Place.First],
  ['lastColumn', 0, Place.Last],
  ['topLeftCell', Place.First, Place.First],
  ['topRightCell', Place.First, Place.Last],
  ['bottomLeftCell', Place.Last, Place.First],
  ['bottomRightCell', Place.Last, Place.Last],
] as const

function appliedParts(row: number, column: number): readonly AppliedPart[] {
  return partOrder
    .filter(([, ofRow, ofColumn]) => (row & ofRow) === ofRow && (column & ofColumn) === ofColumn)
    .map(([name, ofRow, ofColumn]) => ({ name, isRowBand: reachOf(ofRow), isColumnBand: reachOf(ofColumn) }))
}

function reachOf(flags: number): Reach {
  return flags === Place.First || flags === Place.Last ? 'one' : flags !== 0
}

/**
 * Returns the borders that a part of a style gives to a cell. Edges of the part's range get the part's cell borders, or
 * its outer table borders if these are missing. Lines within the range get its inner table borders.
 */
function bordersWithin(
  { TableCellPr, TablePr }: Readonly<CTableStylePart>,
  row: number,
  column: number,
  [rowReach, columnReach]: readonly [Reach, Reach],
): CCellBorders {
  const { TableCellBorders: frame } = TableCellPr
  const { TableBorders: table } = TablePr
  const isAt = (reach: Reach, flags: number, band: number, edge: number): boolean =>
    reach === 'one' || (flags & (reach ? band : edge)) !== 0
  const borders = new CCellBorders()
  const put = (side: 'Top' | 'Bottom' | 'Left' | 'Right', isEdge: boolean, inside: 'InsideH' | 'InsideV'): void => {
    const border = isEdge ? (frame[side] ?? table[side]) : table[inside]
    if (border) borders[side] = border
  }
  put('Top', isAt(rowReach, row, Place.BandStart, Place.TableStart), 'InsideH')
  put('Bottom', isAt(rowReach, row, Place.BandEnd, Place.TableEnd), 'InsideH')
  put('Left', isAt(columnReach, column, Place.BandStart, Place.TableStart), 'InsideV')
  put('Right', isAt(columnReach, column, Place.BandEnd, Place.TableEnd), 'InsideV')
  return borders
}

interface Line {
  readonly start: number
  /** Index after the last row or column. */
  readonly end: number
  readonly count: number
  readonly hasFirst: boolean
  readonly hasLast: boolean
  readonly isBanded: boolean
  readonly bandSize: number
}

/** Returns the flags for a row or a column, or for several columns that a cell covers together. */
function placeOf({ start, end, count, hasFirst, hasLast, isBanded, bandSize }: Line): number {
  let flags = (start === 0 ? Place.TableStart : 0) | (end >= count ? Place.TableEnd : 0)
  if (hasFirst && start === 0) flags |= Place.First
  if (hasLast && end >= count) flags |= Place.Last
  if (!isBanded || (flags & (Place.First | Place.Last)) !== 0) return flags
  const size = Math.max(1, bandSize)
  const index = start - (hasFirst ? 1 : 0)
  const bandEnd = Math.min((Math.floor(index / size) + 1) * size + (hasFirst ? 1 : 0), count - (hasLast ? 1 : 0))
  flags |= Math.floor(index / size) % 2 === 0 ? Place.Odd : Place.Even
  if (index % size === 0) flags |= Place.BandStart
  return end >= bandEnd ? flags | Place.BandEnd : flags
}

/** Compiled styles, by the surroundings of the tables and the id of the style. */
const known = new WeakMap<TextSurroundings, Map<string | undefined, TableFormatting>>()

/**
 * Returns the compiled style of a table. It is a new object after any change of a style or of the table's surroundings.
 */
export function formattingOf(table: Table, outer = outerOf(table), styleId = table.styleId): TableFormatting {
  let ofStyles = known.get(outer)
  if (!ofStyles) known.set(outer, (ofStyles = new Map()))
  let formatting = ofStyles.get(styleId)
  if (formatting?.changeCount !== outer.styles.changeCount) {
    ofStyles.set(styleId, (formatting = new TableFormatting(outer, styleId)))
  }
  return formatting
}

function outerOf({ parent, presentation }: Table): TextSurroundings {
  return parent?.surroundings ?? defaultSurroundings(!presentation)
}

/** Returns the formatting that the cell gets from the table's style. It is cached, because text needs it very often. */
export function lookOf(cell: CDocTableCell): CellLook | undefined {
  const { table } = cell
  if (!table) return undefined
  const outer = outerOf(table)
  const { look, lookVersion } = cell
  const isKnown = look?.formatting.outer === outer && look.formatting.changeCount === outer.styles.changeCount
  if (isKnown && lookVersion === table.layout.version) return look
  cell.look = findLook(table, cell, outer)
  cell.lookVersion = table.layout.version
  return cell.look
}

function findLook(table: Table, cell: CDocTableCell, outer: TextSurroundings, styleId = table.styleId): CellLook {
  updateStructure(table)
  const { look, rows, layout } = table
  const row = cell.row?.index ?? 0
  const formatting = formattingOf(table, outer, styleId)
  const { TableStyleRowBandSize: rowBand = 1, TableStyleColBandSize: columnBand = 1 } = formatting.ofTable(table.pr)
  const ofRow = placeOf({
    start: row,
    end: row + 1,
    count: rows.length,
    hasFirst: look.FirstRow === true,
    hasLast: look.LastRow === true,
    isBanded: look.BandedRows === true,
    bandSize: rowBand,
  })
  const ofColumn = placeOf({
    start: cell.column,
    end: cell.column + cell.span,
    count: layout.columnCount,
    hasFirst: look.FirstColumn === true,
    hasLast: look.LastColumn === true,
    isBanded: look.BandedColumns === true,
    bandSize: columnBand,
  })
  return formatting.ofCell(ofRow, ofColumn)
}

/** Returns the formatting that the text of a cell inherits. */
export function getSurroundings(cell: CDocTableCell): TextSurroundings | undefined {
  return isReading() ? cell.table?.parent?.surroundings : lookOf(cell)?.surroundings
}

/** Returns the formatting that the text of a cell would inherit if its table were in `outer` and had another style. */
export function surroundingsWithStyle(
  cell: CDocTableCell,
  outer: TextSurroundings,
  styleId: string | undefined,
): TextSurroundings {
  const { table } = cell
  return table ? findLook(table, cell, outer, styleId).surroundings : outer
}

/** Whether a document is being read, so that some of its styles may still be missing. */
function isReading(): boolean {
  return objectRegistry.isLoading || objectRegistry.isPasting
}

const defaultTable = new CTableProps().setDefaults().share()
const defaultRow = new CTableRowProps().setDefaults().share()
const defaultCell = new CTableCellProps().setDefaults().share()
const defaultStyle = new CStyleFormatting({
  TextPr: new CRunProps().setDefaults(),
  ParaPr: new CParagraphProps().setDefaults(),
  TablePr: defaultTable,
  TableRowPr: defaultRow,
  TableCellPr: defaultCell,
}).share()

/** Returns the compiled style of the table, including its parts, based on the defaults of the document. */
export function getTableStyle(table: Table): Readonly<CStyleFormatting> {
  return isReading() ? defaultStyle : formattingOf(table).style
}

/** Returns the formatting of the table itself combined with that of its style. */
export function getTableProps(table: Table): Readonly<CTableProps> {
  return isReading() ? defaultTable : formattingOf(table).ofTable(table.pr)
}

export function getRowProps(row: CDocTableRow): Readonly<CTableRowProps> {
  const look = row.cells[0] && !isReading() ? lookOf(row.cells[0]) : undefined
  const ofStyle = look?.row ?? defaultRow
  return row.pr.hasAny() ? ofStyle.copy().merge(row.pr).share() : ofStyle
}

export function getCellProps(cell: CDocTableCell): Readonly<CTableCellProps> {
  return isReading() ? defaultCell : (lookOf(cell)?.withCellProps(cell.pr) ?? defaultCell)
}
