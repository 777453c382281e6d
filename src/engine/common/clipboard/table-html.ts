/*
 * Builds the HTML tree of a table from its rows, with one `td` for each cell that doesn't continue
 * a merged one. The look of a cell is worked out here from its complete properties and written as
 * inline CSS, while its content is left to the `writeText` callback. The structure is updated
 * first, before the positions, spans and merges of cells are read.
 */
import { paragraphsOf } from '../../word/blocks/container-selection'
import { getBorder, lengthOf, Side, sideNames } from '../../word/tables/cell-edges'
import type { Table } from '../../word/tables/table'
import type { CDocTableCell } from '../../word/tables/table-cell'
import { getCellProps, getTableProps } from '../../word/tables/table-formatting'
import { updateStructure } from '../../word/tables/table-structure'
import type { BlockElement } from '../../word/text/block-element'
import { shadingColor } from '../../word/text/drawing/text-colors'
import { surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { VAlign } from '../../word/text/props/cell-props'
import { CopyHtmlElement } from './copy-html-element'
import { borderDeclarations, colorToCss, cssText, points } from './css-text'

/** Converts a table to HTML. `writeText` adds the content of a cell to `target`. */
export function tableHtml(
  table: Table,
  writeText: (target: CopyHtmlElement, content: readonly BlockElement[]) => void,
): CopyHtmlElement {
  updateStructure(table)
  const [first] = paragraphsOf({ content: [table] })
  const borders = borderDeclarations(getTableProps(table).TableBorders, surroundingsOf(first))
  const style = cssText({ 'border-collapse': 'collapse', ...borders })
  const html = new CopyHtmlElement('table', { style, cellspacing: '0' })
  for (const row of table.rows) {
    const line = html.append(new CopyHtmlElement('tr'))
    // Columns skipped at the start of a row become one empty cell, so that the cells after it stay
    // in their own columns.
    const emptyColumns = row.getBefore().count
    if (emptyColumns > 0) line.append(new CopyHtmlElement('td', { colspan: String(emptyColumns) }))
    for (const cell of row.cells) {
      // Cells that continue a merged cell are covered by the `rowspan` of the first one.
      if (cell.start) continue
      const td = line.append(new CopyHtmlElement('td', cellAttributes(table, cell)))
      writeText(td, cell.content.content)
    }
  }
  return html
}

function cellAttributes(table: Table, cell: CDocTableCell): Readonly<Record<string, string | undefined>> {
  const { row, column, span, lastRow } = cell
  const props = getCellProps(cell)
  const context = surroundingsOf(paragraphsOf(cell.content)[0])
  // Counts both the first and the last row: a cell in row 2 with `lastRow` 4 gets 3. The result is
  // at least 1.
  const height = Math.max(1, lastRow - (row?.index ?? 0) + 1)
  // With a grid of 10, 20 and 30, a cell at column 1 with span 2 gets 50.
  const inGrid = table.grid.slice(column, column + span).reduce((sum, width) => sum + width, 0)
  // The cell's own width wins, even if it is 0; the style then has no width.
  const width = lengthOf(props.TableCellW) ?? inGrid
  const background = shadingColor(props.Shd, context)
  const borders = Object.fromEntries(Object.values(Side).map(side => [sideNames[side], getBorder(cell, side)]))
  const style = cssText({
    width: width > 0 ? points(width) : undefined,
    'background-color': background && colorToCss(background),
    'vertical-align': props.VAlign === VAlign.Center ? 'middle' : props.VAlign === VAlign.Bottom ? 'bottom' : 'top',
    ...borderDeclarations(borders, context),
  })
  // Spans of 1 are left undefined, as HTML assumes 1 without the attribute.
  return {
    colspan: span > 1 ? String(span) : undefined,
    rowspan: height > 1 ? String(height) : undefined,
    style,
  }
}
