/** How much room the text of a document takes on a grid of cells: a row for each paragraph, a column behind each tab. */
import { Table } from '../../../word/tables/table'
import { CDocTableCell } from '../../../word/tables/table-cell'
import type { CDocTableRow } from '../../../word/tables/table-row'
import { updateStructure } from '../../../word/tables/table-structure'
import type { BlockElement } from '../../../word/text/block-element'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { cellsOfParagraph, type ParagraphCells } from './paragraph-cells'

/** Undefined for all that stands in a cell, or in the whole text. */
type LayoutSource = Table | CDocTableRow | CDocTableCell | ParagraphCells | undefined

/** A piece of the text. Places count from the piece around it; all numbers are rows and columns of the grid. */
export class TableLayoutNode<Source extends LayoutSource = LayoutSource> {
  readonly source: Source
  readonly children: TableLayoutNode[] = []
  left = 0
  top = 0
  width = 0
  height = 0

  constructor(source: Source) {
    this.source = source
  }

  /** Below what is there. */
  add(node: TableLayoutNode): void {
    this.children.push(node)
    node.top = this.height
    this.height += node.height
    this.width = Math.max(this.width, node.left + node.width)
  }
}

type RowNode = TableLayoutNode<CDocTableRow>

export class WordTableLayout {
  layoutContent(elements: readonly BlockElement[]): TableLayoutNode {
    const node = new TableLayoutNode(undefined)
    for (const element of elements) {
      if (element instanceof Table) node.add(this.layoutTable(element))
      else if (element instanceof CParagraph) node.add(layoutParagraph(element))
    }
    return node
  }

  layoutTable(table: Table): TableLayoutNode<Table> {
    updateStructure(table)
    const node = new TableLayoutNode(table)
    const widths = table.grid.map(() => 1)
    const rows = table.rows.map(row => this.layoutRow(row, widths))
    const positions = [0]
    for (const width of widths) positions.push(positions.at(-1)! + width)
    for (const row of rows) {
      this.placeRowCells(row, positions, rows)
      node.add(row)
    }
    return node
  }

  /** `widths` are those of the table's columns, which become as wide as what stands in them. */
  layoutRow(row: CDocTableRow, widths: number[]): RowNode {
    const node = new TableLayoutNode(row)
    node.height = 1
    for (const cell of row.cells) {
      const { column, span } = cell
      for (let i = widths.length; i < column + span; i++) widths.push(1)
      // What continues a merged cell stands in its first one.
      const content = this.layoutContent(cell.start ? [] : cell.content.content)
      const child = new TableLayoutNode(cell)
      child.add(content)
      node.children.push(child)
      node.height = Math.max(node.height, content.height)
      widths[column] = Math.max(widths[column]!, content.width - span + 1)
    }
    return node
  }

  /** All cells are as high as their row. A merged one grows by each row that it reaches down to. */
  placeRowCells(row: RowNode, positions: readonly number[], rows: readonly RowNode[]): void {
    for (const node of row.children) {
      const { source: cell } = node
      if (!(cell instanceof CDocTableCell)) continue
      const [left = 0, right = left] = [positions[cell.column], positions[cell.column + cell.span]]
      node.left = left
      node.width = right - left
      node.height = row.height
      row.width = Math.max(row.width, right)
      const { start } = cell
      const upper = start?.row && rows[start.row.index]?.children[start.index]
      if (upper) upper.height += row.height
    }
  }
}

function layoutParagraph(paragraph: CParagraph): TableLayoutNode<ParagraphCells> {
  const cells = cellsOfParagraph(paragraph)
  const node = new TableLayoutNode(cells)
  node.width = cells.texts.length
  node.height = cells.rowCount
  return node
}
