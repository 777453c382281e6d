/**
 * Calculates how much space the content of a text document takes on a grid of cells: a row for each paragraph, and a
 * column after each tab.
 */
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { Table } from '../../../word/tables/table'
import { CDocTableCell } from '../../../word/tables/table-cell'
import type { CDocTableRow } from '../../../word/tables/table-row'
import { updateStructure } from '../../../word/tables/table-structure'
import type { BlockElement } from '../../../word/text/block-element'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { cellsOfParagraph, type ParagraphCells } from './paragraph-cells'
import type { PastedCellGrid } from './pasted-cell-grid'

/** Part of the document that a node represents. Undefined for the whole content of a table cell or of the document. */
type LayoutSource = Table | CDocTableRow | CDocTableCell | ParagraphCells | GraphicObjectBase | undefined

/**
 * Part of the document with its position on the grid, in rows and columns. Positions are relative to the surrounding
 * node.
 */
export class TableLayoutNode {
  readonly source: LayoutSource
  readonly children: TableLayoutNode[] = []
  left = 0
  top = 0
  width: number
  height: number

  constructor(source: LayoutSource, width = 0, height = 0) {
    this.source = source
    this.width = width
    this.height = height
  }

  /** Adds a node below the existing ones. */
  add(node: TableLayoutNode, left = 0): void {
    this.children.push(node)
    node.left = left
    node.top = this.height
    this.height += node.height
    this.width = Math.max(this.width, left + node.width)
  }
}

/** Table row. Its children are first the cells, and then the pictures in them. */
class RowNode extends TableLayoutNode {
  readonly pictures = new Map<CDocTableCell, readonly GraphicObjectBase[]>()
}

export class WordTableLayout {
  private readonly grid: PastedCellGrid

  /** `grid` is the grid on which the text will be placed. */
  constructor(grid: PastedCellGrid) {
    this.grid = grid
  }

  /** Lays out paragraphs and tables. Pictures follow their paragraphs, or are added to `collected` if it is given. */
  layoutContent(elements: readonly BlockElement[], collected?: GraphicObjectBase[]): TableLayoutNode {
    const node = new TableLayoutNode(undefined)
    for (const element of elements) {
      if (element instanceof Table) {
        node.add(this.layoutTable(element))
      } else if (element instanceof CParagraph) {
        const cells = cellsOfParagraph(element)
        const { texts, pictures, rowCount } = cells
        node.add(new TableLayoutNode(cells, texts.length, rowCount))
        if (collected) collected.push(...pictures)
        else this.addPictures(node, pictures)
      }
    }
    return node
  }

  layoutTable(table: Table): TableLayoutNode {
    updateStructure(table)
    const node = new TableLayoutNode(table)
    const widths = table.grid.map(() => 1)
    const rows = table.rows.map(row => this.layoutRow(row, widths))
    const positions = [0]
    for (const width of widths) positions.push(positions.at(-1)! + width)
    for (const row of rows) {
      row.top = node.height
      this.placeRowCells(row, positions, rows)
      node.add(row)
    }
    return node
  }

  /**
   * Lays out the cells of a row. `widths` are the widths of the table's columns, which are increased if the contents
   * need it.
   */
  private layoutRow(row: CDocTableRow, widths: number[]): RowNode {
    const node = new RowNode(row, 0, 1)
    for (const cell of row.cells) {
      const { column, span } = cell
      for (let i = widths.length; i < column + span; i++) widths.push(1)
      const pictures: GraphicObjectBase[] = []
      // The content of a merged cell belongs to its first cell.
      const content = this.layoutContent(cell.start ? [] : cell.content.content, pictures)
      node.pictures.set(cell, pictures)
      const child = new TableLayoutNode(cell)
      child.add(content)
      node.children.push(child)
      node.height = Math.max(node.height, content.height)
      widths[column] = Math.max(widths[column]!, content.width - span + 1)
    }
    return node
  }

  /** Gives all cells the height of the row. A merged cell extends down to its last row. */
  private placeRowCells(row: RowNode, positions: readonly number[], rows: readonly RowNode[]): void {
    const { height } = row
    for (const node of [...row.children]) {
      const { source: cell } = node
      if (!(cell instanceof CDocTableCell)) continue
      const [left = 0, right = left] = [positions[cell.column], positions[cell.column + cell.span]]
      Object.assign(node, { left, width: right - left, height })
      row.width = Math.max(row.width, right)
      const { start } = cell
      const first = start?.row && rows[start.row.index]
      const upper = start && first?.children[start.index]
      if (first && upper) upper.height = row.top + height - first.top
      this.addPictures(row, row.pictures.get(cell) ?? [], left)
    }
  }

  /** Adds each picture in its own rows, where it doesn't cover any text. */
  private addPictures(node: TableLayoutNode, pictures: readonly GraphicObjectBase[], left = 0): void {
    for (const picture of pictures) {
      node.add(new TableLayoutNode(picture, 1, this.grid.rowsOfPicture(picture)), left)
    }
  }
}
