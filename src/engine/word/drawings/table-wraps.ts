import type { CBlockContainer } from '../blocks/block-container'
import { elementPageFor } from '../blocks/container-hit-tests'
import type { Document } from '../document/document'
import type { ColumnRecord } from '../layout/page-records'
import { Table } from '../tables/table'
import { CDocTableCell } from '../tables/table-cell'
import type { BlockElement } from '../text/block-element'
import { WrapKind } from '../text/floating/paragraph-drawing'
import type { WrapObject } from './wrap-ranges'

/** What text makes room for around the floating tables of a column. */
export function floatingTableWraps(document: Document, column: ColumnRecord): readonly WrapObject[] {
  if (column.floatingTables.length === 0) return []
  const index = document.pages.indexOf(column)
  return column.floatingTables.flatMap(table => {
    if (!(table instanceof Table)) return []
    const { left, top, right, bottom } = table.getPageBounds(elementPageFor(document, table.index, index))
    const { Left: L = 0, Top: T = 0, Right: R = 0, Bottom: B = 0 } = table.distances
    const distances = { left: L, top: T, right: R, bottom: B }
    return {
      left: left - L,
      top: top - T,
      right: right + R,
      bottom: bottom + B,
      wrap: WrapKind.Square,
      distances,
      table,
    }
  })
}

/** The text stands in a cell of the table, or in something there. */
export function isInTable(text: CBlockContainer, table: BlockElement): boolean {
  for (let next: CBlockContainer | undefined = text; next; next = next.outerContainer) {
    if (next.owner instanceof CDocTableCell && next.owner.table === table) return true
  }
  return false
}
