import { getMargins, lengthOf } from '../../../word/tables/cell-edges'
import { Table } from '../../../word/tables/table'
import type { BlockElement } from '../../../word/text/block-element'
import { CDocTableCell } from '../../../word/tables/table-cell'
import { CDocTableRow } from '../../../word/tables/table-row'
import { mostColumns } from '../../../word/tables/table-structure'
import { CCellBorders, CellMerge, CTableCellProps, VAlign } from '../../../word/text/props/cell-props'
import { millimetres } from '../../../word/text/props/shading-border-measure'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { CParagraphSpacing, LineRule } from '../../../word/text/props/indent-spacing'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { objectRegistry } from '../../base/object-registry'
import { mergerWith } from '../merged-look'
import { readLength } from './css-values'
import { bordersOf, shadingOf } from './html-look'
import type { HtmlNode } from './html-node'
import { readGrid, type HtmlGrid, type HtmlGridCell } from './table-grid'
import type { StyleCascade } from './style-cascade'
import type { HtmlSource } from './html-source'

/** Smallest width of a column without a width of its own, in mm. */
const narrowestColumn = 5
/** Width of both margins beside the text of a cell in most documents, in mm. */
const usualMargins = 3.8

const singleLine = { Before: 0, Line: 1, LineRule: LineRule.Auto }
/**
 * Spacing in table cells, which are as low as their lines, whatever the paragraphs around the table are like. Only
 * several paragraphs of a cell have space between them.
 */
const singleLines = new CParagraphProps({ Spacing: new CParagraphSpacing(singleLine) }).share()
const noSpace = new CParagraphProps({ Spacing: new CParagraphSpacing({ ...singleLine, After: 0 }) }).share()

/** Converts the content of a table cell. `cell` is still empty. */
type CellReader = (node: HtmlNode, cell: CDocTableCell) => readonly BlockElement[]

/** Converts a table, or returns undefined if it has no cells. `room` is the available width in mm. */
export function buildTable(node: HtmlNode, source: HtmlSource, room: number, readCell: CellReader): Table | undefined {
  const { rows, columnCount } = readGrid(node, source.styles, mostColumns)
  const filled = rows.filter(cells => cells.length > 0)
  if (filled.length === 0) return undefined
  const widths = columnWidths(filled, columnCount, node, source.styles, room)
  const table = new Table(undefined, { grid: widths })
  const hasLines = Number(node.attribute('border') ?? 0) > 0
  if (hasLines) table.styleId = source.document.styles.findIdByName('Table Grid')
  const looks = new CellLooks(source.styles, widths)
  const inCells = mergerWith(singleLines, true)
  const atEndOfCells = mergerWith(noSpace, true)
  const buildRow = (cells: readonly HtmlGridCell[]): CDocTableRow => {
    const row = new CDocTableRow(table)
    const built = cells.map(cell => buildCell(cell, row, looks, readCell))
    row.putIn(0, built)
    for (const { content } of built) {
      for (const paragraph of content.content) {
        if (!(paragraph instanceof CParagraph) || paragraph.pr.PStyle !== undefined) continue
        paragraph.pr = (paragraph === content.content.at(-1) ? atEndOfCells : inCells)(paragraph.pr)
      }
    }
    const { column = 0, columnSpan = 0 } = cells.at(-1) ?? {}
    const GridAfter = columnCount - column - columnSpan
    if (GridAfter > 0) row.pr = Object.assign(row.pr.copy(), { GridAfter }).share()
    return row
  }
  table.putIn(0, filled.map(buildRow))
  const hasWidth = (part: HtmlNode): boolean => source.styles.get(part, 'width') !== undefined
  if (!columnsOf(node).some(hasWidth) && !filled.some(cells => cells.some(cell => hasWidth(cell.node))))
    fitToContent(table)
  table.currentCell = table.rows[0]?.cells[0]
  return table
}

/**
 * Removes the widths of all cells, so that columns fit their content, as in browsers. The widths were only needed while
 * the cells were read, to limit the width of their content.
 */
function fitToContent({ rows }: Table): void {
  const known = new Map<Readonly<CTableCellProps>, Readonly<CTableCellProps>>()
  for (const cell of rows.flatMap(({ cells }) => cells)) {
    let props = known.get(cell.pr)
    if (!props) {
      props = Object.assign(cell.pr.copy(), { TableCellW: undefined }).share()
      known.set(cell.pr, props)
    }
    cell.pr = props
  }
}

/** Cell properties for a table. Cells of one column with the same appearance share them. */
class CellLooks {
  private readonly styles: StyleCascade
  private readonly widths: readonly number[]
  private readonly known = new Map<string, Readonly<CTableCellProps>>()

  constructor(styles: StyleCascade, widths: readonly number[]) {
    this.styles = styles
    this.widths = widths
  }

  of(cell: HtmlGridCell): Readonly<CTableCellProps> {
    const { node, column, columnSpan, rowSpan, isContinued } = cell
    const merge = isContinued ? CellMerge.Continue : rowSpan > 1 ? CellMerge.Restart : undefined
    const key = `${this.styles.lookOf(node)} ${column} ${columnSpan} ${merge}`
    let props = this.known.get(key)
    if (!props) this.known.set(key, (props = this.read(cell, merge)))
    return props
  }

  private read(
    { node, column, columnSpan }: HtmlGridCell,
    merge: CTableCellProps['VMerge'],
  ): Readonly<CTableCellProps> {
    const { styles, widths } = this
    const width = widths.slice(column, column + columnSpan).reduce((sum, one) => sum + one, 0)
    const props = new CTableCellProps({ TableCellW: millimetres(width) })
    if (columnSpan > 1) props.GridSpan = columnSpan
    if (merge !== undefined) props.VMerge = merge
    const ground = shadingOf(
      styles.get(node, 'background-color') ?? (node.parent && styles.get(node.parent, 'background-color')),
    )
    if (ground) props.Shd = ground
    const align = styles.get(node, 'vertical-align')
    if (align === 'middle') props.VAlign = VAlign.Center
    else if (align === 'bottom') props.VAlign = VAlign.Bottom
    const borders = new CCellBorders(bordersOf(node, styles))
    if (borders.hasAny()) props.TableCellBorders = borders
    return props.share()
  }
}

function buildCell(cell: HtmlGridCell, row: CDocTableRow, looks: CellLooks, readCell: CellReader): CDocTableCell {
  const { node, isContinued } = cell
  const built = new CDocTableCell(row, undefined, objectRegistry.newId())
  built.pr = looks.of(cell)
  const content = isContinued ? [] : readCell(node, built)
  // A table must be followed by a paragraph.
  built.fill(content.at(-1) instanceof Table ? [...content, new CParagraph()] : content)
  return built
}

/** Width of the content of a cell that is too narrow for its margins, in mm. */
const narrowestContent = 4

/** Returns the width between the margins of a cell, in mm. */
export function cellContentWidth(cell: CDocTableCell): number {
  const { left, right } = getMargins(cell, true)
  const width = (lengthOf(cell.pr.TableCellW) ?? 0) - left - right
  return width > 0 ? width : narrowestContent
}

/** Returns the `col` elements of a table, once for each column that they describe. */
function columnsOf(table: HtmlNode): readonly HtmlNode[] {
  const columns: HtmlNode[] = []
  for (const child of table.children.flatMap(part => (part.name === 'colgroup' ? part.children : part))) {
    const end = columns.length + (Number(child.attribute('span')) || 1)
    while (child.name === 'col' && columns.length < Math.min(end, mostColumns)) columns.push(child)
  }
  return columns
}

/** Returns a CSS width in mm. Percentages refer to `whole`. */
function readWidth(value: string | undefined, whole: number): number | undefined {
  const [, percent] = /^\s*([\d.]+)%/.exec(value ?? '') ?? []
  const width = percent === undefined ? readLength(value) : (Number(percent) / 100) * whole
  return width !== undefined && width > 0 ? width : undefined
}

/** Returns the column widths in mm. Columns whose cells have no width share the remaining room. */
function columnWidths(
  rows: HtmlGrid['rows'],
  count: number,
  table: HtmlNode,
  styles: StyleCascade,
  room: number,
): readonly number[] {
  const tableWidth = Math.min(room, readWidth(styles.get(table, 'width'), room) ?? Infinity)
  const columns = columnsOf(table)
  const known = Array.from(
    { length: count },
    (_, i) => columns[i] && readWidth(styles.get(columns[i], 'width'), tableWidth),
  )
  for (const cells of rows) {
    for (const { node, column, columnSpan } of cells) {
      const width = columnSpan === 1 ? readWidth(styles.get(node, 'width'), tableWidth) : undefined
      if (width) known[column] = Math.max(known[column] ?? 0, width)
    }
  }
  // Texts of sheets can reach from edge to edge of their cells.
  const isOfSheet = rows.some(cells => cells.some(({ node }) => styles.get(node, 'white-space') === 'nowrap'))
  if (isOfSheet) for (const [i, width] of known.entries()) if (width) known[i] = width + usualMargins
  const total = known.reduce<number>((sum, width) => sum + (width ?? 0), 0)
  const open = known.filter(width => width === undefined).length
  const share = Math.max(narrowestColumn, (tableWidth - total) / open)
  const widths = known.map(width => width ?? share)
  const sum = widths.reduce((all, width) => all + width, 0)
  return sum > room ? widths.map(width => (width * room) / sum) : widths
}
