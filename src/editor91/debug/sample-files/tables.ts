/*
 * Builds a container with a formatted table outside any document, and lays it out over two small
 * pages that lie below each other. The constructor prepares styles and surroundings first, then
 * creates the outer table from a list of cell texts, nests a second table in one of its cells, and
 * puts the result into the container. `layOut` flows that container through the frames that
 * `frameOf` computes for the pages. The commands change whichever table has the cursor, and leave
 * the layout to a later call of `layOut`.
 */
import { ThemeColorSlot } from '../../../engine/common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { schemeColor } from '../../../engine/common/drawing/format/colors'
import { createDefaultTheme } from '../../../engine/common/drawing/format/default-theme'
import type { ViewPort } from '../../../engine/common/page/view-port'
import { CBlockContainer } from '../../../engine/word/blocks/block-container'
import { addColumns, addRows } from '../../../engine/word/blocks/container-table-commands'
import { recalculateContainer } from '../../../engine/word/blocks/container-layout'
import { getTableAtCursor } from '../../../engine/word/blocks/property-queries'
import { mergeSelectedCells, splitSelectedCells } from '../../../engine/word/tables/merge-and-split'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { TextSurroundings } from '../../../engine/word/text/paragraph/text-surroundings'
import { CellMerge, CellTextDirection, CTableCellProps, VAlign } from '../../../engine/word/text/props/cell-props'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CTableRowProps } from '../../../engine/word/text/props/row-props'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { CTableProps } from '../../../engine/word/text/props/table-props'
import { CompatibilityMode } from '../../../engine/word/text/props/text-constants'
import '../../../engine/word/text/registrations'
import { buildDefaultTableStyle } from '../../../engine/word/text/styles/built-in-table-styles'
import { addDefaultStyles } from '../../../engine/word/text/styles/default-styles'
import { CStyleCollection } from '../../../engine/word/text/styles/style-collection'
import { CStyleDefaults, CWordStyleProps, StyleType } from '../../../engine/word/text/styles/style-props'
import { WordStyle } from '../../../engine/word/text/styles/word-style'
import { Table } from '../../../engine/word/tables/table'
import '../../../engine/word/tables/table-block-element'
import type { EditedSample } from '../support/container-page'

/** Height of a page, in mm. */
const pageHeight = 70
/** Distance between the text and the edges of a page, in mm. */
const margin = 6

/**
 * Taken from the constructor, so that a sample cell can have whatever properties a real cell
 * accepts.
 */
type CellFormat = ConstructorParameters<typeof CTableCellProps>[0]
interface SampleCell {
  readonly text: string
  readonly format?: CellFormat
}

/**
 * A cell that is merged into the one above it. It has to stay in its row, because the cells behind
 * it are found by their position.
 */
const continued: SampleCell = { text: '', format: { VMerge: CellMerge.Continue } }
const centred = { VAlign: VAlign.Center } as const

/**
 * Rows may have fewer cells than the first one if spans make up for it: the last row has three
 * cells for four columns, since "Home" covers two. The constructor refers to rows and cells of
 * this list by index, so new rows belong at the end.
 */
const trips: readonly (readonly SampleCell[])[] = [
  [{ text: 'Month' }, { text: 'Place' }, { text: 'Notes' }, { text: 'Cost' }],
  [
    { text: 'Spring\nearly', format: { TextDirection: CellTextDirection.btlr, ...centred } },
    { text: 'Harbour' },
    { text: 'Boats leave early, so that breakfast has to wait.' },
    { text: '120' },
  ],
  [continued, { text: 'Old town' }, { text: 'Half a day on foot' }, { text: '15' }],
  [continued, { text: 'Museum' }, { text: 'Closed on Mondays' }, { text: '9' }],
  [
    { text: 'Summer', format: centred },
    { text: 'Lake' },
    { text: 'Bring the tent. It rained all week last time, and nobody slept.' },
    { text: '80' },
  ],
  [continued, { text: 'Mountains' }, { text: 'Two nights in the hut' }, { text: '95' }],
  [{ text: 'Autumn' }, { text: 'Vineyards' }, { text: 'Tasting in the afternoon' }, { text: '60' }],
  [{ text: 'Winter' }, { text: 'Home', format: { GridSpan: 2 } }, { text: '0' }],
]

/** Styled table that continues on a second page, with another table in one of its cells. */
export class SampleTables implements EditedSample {
  /**
   * Without the margins 86 mm remain for the text, enough for the four columns of 20 mm.
   */
  readonly width = 98
  readonly height = 2 * pageHeight
  readonly containers: readonly CBlockContainer[]

  constructor(viewPort: ViewPort) {
    // The default properties must be complete before the style collection is created from them.
    const defaults = new CStyleDefaults().setDefaults()
    defaults.TablePr = new CTableProps().setDefaults(CompatibilityMode.Newest)
    const styles = new CStyleCollection(defaults)
    addDefaultStyles(styles)
    const style = new WordStyle(new CWordStyleProps({ Name: 'Sample', Type: StyleType.Table }).share())
    // Both tables refer to this style by its id, so it has to be in the collection that the
    // surroundings get.
    styles.add(style)
    buildDefaultTableStyle(style, 'grid', [schemeColor(ThemeColorSlot.accent1), schemeColor(ThemeColorSlot.accent3)])
    const surroundings = new TextSurroundings({ styles, theme: createDefaultTheme() })
    // The least that a container needs from its owner. Changes of the content cause nothing here.
    const owner = { id: 'tables', containerKind: 'comment', viewPort, surroundings, onContentChanged() {} } as const
    const container = new CBlockContainer(owner, { frame: this.frameOf(0) })
    // The outer table comes first, because the inner one needs the content of one of its cells as
    // parent.
    const table = createTable(container, trips, style.id)
    const inner = createTable(
      table.rows[6]!.cells[2]!.content,
      [
        [{ text: 'red' }, { text: 'white' }],
        [{ text: '12' }, { text: '9' }],
      ],
      style.id,
    )
    // Row 6 is "Autumn" and cell 2 has its notes. Position 1 is behind the paragraph that
    // `createTable` put there, so the text stays above the inner table.
    table.rows[6]!.cells[2]!.content.putIn(1, [inner])
    inner.parent?.onElementChanged(inner)
    // Marks the first row as a header, which is repeated where the table continues on the next
    // page. `createTable` sets properties of cells only, so this is done afterwards.
    const header = new CTableRowProps({ TableHeader: true })
    table.rows[0]!.pr = header.share()
    container.putIn(0, [table])
    this.containers = [container]
  }

  /** Commands for the table at the cursor, by the ids of their buttons. */
  readonly commands: EditedSample['commands'] = {
    rows: container => void addRows(container, 'after', 1),
    columns: container => void addColumns(container, 'after', 1),
    merge: container => withTable(container, mergeSelectedCells),
    split: container => withTable(container, table => splitSelectedCells(table, 2, 1)),
  }

  /**
   * The frame of a page in coordinates that run on over all pages. Page 0 goes from 6 to 64 mm,
   * and page 1 from 76 to 134. The limits are positions, not sizes.
   */
  private frameOf(page: number) {
    const y = page * pageHeight
    return { x: margin, y: y + margin, xLimit: this.width - margin, yLimit: y + pageHeight - margin }
  }

  /**
   * Counts from 0, and a border belongs to the page below it: 69 gives 0, and 70 gives 1. The
   * result is not limited to the two pages, so 140 gives 2.
   */
  pageAt(y: number): number {
    return Math.floor(y / pageHeight)
  }

  layOut(): void {
    // The frame is passed as a function, so that the layout can ask for the next page when the
    // table does not fit on the first.
    for (const container of this.containers) recalculateContainer(container, page => this.frameOf(page))
  }
}

/**
 * Runs a step on the table that contains the cursor. If the cursor is outside of tables, the
 * command does nothing.
 */
function withTable(container: CBlockContainer, step: (table: Table) => unknown): void {
  const table = getTableAtCursor(container)
  if (table instanceof Table) step(table)
}

/**
 * Creates a table for `parent` without inserting it, which is left to the caller. The first row
 * decides the number of columns, so it must have no spans, and no other row may be longer.
 */
function createTable(parent: CBlockContainer, rows: readonly (readonly SampleCell[])[], styleId: string): Table {
  return runWithoutHistory(() => {
    const columns = rows[0]!.length
    const table = new Table(parent, { rows: rows.length, columns, grid: Array.from({ length: columns }, () => 20) })
    table.styleId = styleId
    rows.forEach((cells, r) => {
      const row = table.rows[r]!
      // The table starts with a full grid, so cells that a span replaces are removed from the end.
      // The row of "Winter" has 3 texts and 4 cells, so one cell goes from position 3. For full
      // rows the count is 0.
      row.takeOut(cells.length, row.cells.length - cells.length)
      cells.forEach(({ text, format }, c) => {
        const cell = row.cells[c]!
        cell.pr = new CTableCellProps(format).share()
        const paragraph = cell.content.createParagraph()
        const look = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 10 }).share()
        // The paragraph mark gets the same look as the text, so that cells without text have this
        // font and size too.
        paragraph.markPr = look
        if (text !== '') paragraph.fill([createTextRun(text, look)])
        // The paragraph with which the cell was created makes way for the new one.
        cell.content.takeOut(0, 1)
        cell.content.putIn(0, [paragraph])
      })
    })
    return table
  })
}
