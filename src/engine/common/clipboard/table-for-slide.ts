/** Converts tables of text documents and sheets to the simpler tables of slides. */
import { runWithoutHistory } from '../base/history/run-without-history'
import { objectRegistry } from '../base/object-registry'
import { solidFillFromRgb, type CFillSpec } from '../drawing/format/fills'
import { convertTextToShapeText } from '../drawing/shape-text/text-conversion'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { getBorder, Side, sideNames } from '../../word/tables/cell-edges'
import { Table } from '../../word/tables/table'
import { CDocTableCell } from '../../word/tables/table-cell'
import { getCellProps } from '../../word/tables/table-formatting'
import { defaultLook, pageLook } from '../../word/tables/table-look'
import { CDocTableRow } from '../../word/tables/table-row'
import { isLight, shadingColor } from '../../word/text/drawing/text-colors'
import { surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { CTableCellProps } from '../../word/text/props/cell-props'
import { CParagraphProps, Jc } from '../../word/text/props/paragraph-props'
import { CRunProps } from '../../word/text/props/run-props'
import { ShdNil, type CShading } from '../../word/text/props/shading-border-measure'
import { CTableProps, TableLayout } from '../../word/text/props/table-props'
import { asOnPaper } from './colors-on-paper'
import { mergerWith } from './merged-look'

/** States the side of texts without one, which would be on the right in a right-to-left presentation. */
const leftAligned = new CParagraphProps({ Jc: Jc.Left }).share()

/**
 * Creates a table for a slide. Its cells contain shape paragraphs, with the fills and borders that `table` shows.
 * Tables inside of cells become further rows if `flattens` is true; otherwise, only their text is kept.
 */
export function convertTableForSlide(table: Table, { flattens = false } = {}): Table {
  return runWithoutHistory(() => {
    const rows = flattens ? flattenNestedTables(table) : table.rows
    const converted = new Table(undefined, { grid: table.grid, presentation: true })
    converted.look = table.look.isEqual(defaultLook) ? pageLook : table.look
    converted.pr = new CTableProps({ TableLayout: TableLayout.Fixed }).share()
    const convertedRows = objectRegistry.whileCreatingMany(() => rows.map(row => convertRow(row, converted)))
    converted.putIn(0, convertedRows)
    // Other tables get the lines of their style on the slide.
    if (hasOwnLook(converted)) {
      const sources = rows.flatMap(({ cells }) => cells)
      for (const [i, cell] of convertedRows.flatMap(({ cells }) => cells).entries()) keepLines(cell, sources[i]!)
    }
    const withSide = mergerWith(leftAligned, true)
    for (const paragraph of paragraphsOf({ content: [converted] })) paragraph.pr = withSide(paragraph.pr)
    converted.currentCell = converted.rows[0]?.cells[0]
    return converted
  })
}

/** Returns the rows of a table. Each row is followed by the rows of the tables in its cells. */
function flattenNestedTables(table: Table): readonly CDocTableRow[] {
  return table.rows.flatMap(row => [
    row,
    ...row.cells
      .flatMap(({ content }) => content.content)
      .flatMap(element => (element instanceof Table ? flattenNestedTables(element) : [])),
  ])
}

function convertRow({ pr, cells }: CDocTableRow, table: Table): CDocTableRow {
  const row = new CDocTableRow(table)
  const props = pr.copy()
  props.PrChange = undefined
  row.pr = props.share()
  row.putIn(
    0,
    cells.map(cell => convertCell(cell, row)),
  )
  return row
}

function convertCell(source: CDocTableCell, row: CDocTableRow): CDocTableCell {
  const cell = new CDocTableCell(row, undefined, objectRegistry.newId())
  cell.pr = propsForSlide(source)
  const color = textColorIn(source)
  const paragraphs = convertTextToShapeText(paragraphsOf(source.content))
  for (const paragraph of color ? paragraphs : []) {
    const pr = paragraph.pr.copy()
    pr.DefaultRunPr = Object.assign(pr.DefaultRunPr?.copy() ?? new CRunProps(), { Unifill: color }).share()
    paragraph.pr = pr.share()
  }
  cell.fill(paragraphs)
  return cell
}

/** Sets the lines that the original cell has from its table, some of them only at the edge. */
function keepLines(cell: CDocTableCell, source: CDocTableCell): void {
  const borders = cell.pr.TableCellBorders.copy()
  for (const side of Object.values(Side)) {
    const border = getBorder(source, side)
    if (border.hasLine) borders[sideNames[side]] = border
  }
  cell.pr = Object.assign(cell.pr.copy(), { TableCellBorders: borders }).share()
}

type CellProps = Readonly<CTableCellProps>

/**
 * Converted cell properties by the complete and the own properties of the original cell. Cells of the same appearance
 * share them.
 */
const ofCells = new WeakMap<CellProps, WeakMap<CellProps, CellProps>>()

function propsForSlide(source: CDocTableCell): CellProps {
  const complete = getCellProps(source)
  let known = ofCells.get(complete)
  if (!known) ofCells.set(complete, (known = new WeakMap()))
  let converted = known.get(source.pr)
  if (!converted) {
    const { GridSpan, VMerge, TableCellW } = source.pr
    const { Shd, TableCellBorders, VAlign, TextDirection, TableCellMar } = complete
    converted = new CTableCellProps({
      GridSpan,
      VMerge,
      TableCellW,
      VAlign,
      TextDirection,
      TableCellMar,
      TableCellBorders,
      Shd: !Shd || Shd.Value === ShdNil ? undefined : shadingOnPaper(Shd),
    }).share()
    known.set(source.pr, converted)
  }
  return converted
}

function shadingOnPaper(shading: Readonly<CShading>): Readonly<CShading> {
  const copy = shading.copy()
  if (copy.Unifill) copy.Unifill = asOnPaper(copy.Unifill)
  if (copy.ThemeFill) copy.ThemeFill = asOnPaper(copy.ThemeFill)
  return copy.share()
}

/**
 * Returns the colour that the text of a cell has from the table's style, or automatically because of the cell's fill.
 * Undefined if the text should have the usual colour on the slide, because it can be read on the slide's background.
 */
function textColorIn(cell: CDocTableCell): Readonly<CFillSpec> | undefined {
  const context = surroundingsOf(paragraphsOf(cell.content)[0])
  const { TextFill, Unifill, Color: color } = context.tableStyle?.TextPr ?? {}
  const fill = TextFill ?? Unifill
  const background = shadingColor(getCellProps(cell).Shd, context)
  if (!background) return fill
  if (fill) return asOnPaper(fill)
  const { r = 0, g = 0, b = 0 } = color && !color.Auto ? color : isLight(background) ? {} : { r: 255, g: 255, b: 255 }
  return solidFillFromRgb(r, g, b)
}

/** Whether any cell has its own fill or borders. Otherwise the table gets the style of new tables. */
export function hasOwnLook({ rows }: Table): boolean {
  return rows.some(({ cells }) =>
    cells.some(({ pr: { Shd, TableCellBorders } }) => {
      const { Left, Right, Top, Bottom } = TableCellBorders
      return Shd !== undefined || [Left, Right, Top, Bottom].some(side => side?.hasLine)
    }),
  )
}
