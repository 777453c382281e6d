import type { CBlockContainer } from '../blocks/block-container'
import { elementPageFor } from '../blocks/container-hit-tests'
import { Table } from '../tables/table'
import { CDocTableCell } from '../tables/table-cell'
import type { BlockElement } from '../text/block-element'
import { WrapKind } from '../text/floating/paragraph-drawing'
import { validDistances, widened } from './wrap-objects'
import type { WrapObject } from './wrap-ranges'

export interface TableWrap extends WrapObject {
  readonly table: BlockElement
}

/** What text makes room for around the floating tables of a column. */
export function floatingTableWraps(text: CBlockContainer, column: number): readonly TableWrap[] {
  const { floatingTables = [] } = text.pages[column] ?? {}
  return floatingTables.flatMap(table => {
    if (!(table instanceof Table)) return []
    const { left, top, right, bottom } = table.getPageBounds(elementPageFor(text, table.index, column))
    const { Left, Top, Right, Bottom } = table.distances
    const distances = validDistances(Left, Top, Right, Bottom)
    return { ...widened({ left, top, right, bottom }, distances), wrap: WrapKind.Square, distances, table }
  })
}

/** The body makes room for frames in headers, too. Their boxes hold the distances already. */
export function frameWraps(text: CBlockContainer, column: number): readonly WrapObject[] {
  const { frames = [] } = text.pages[column] ?? {}
  return frames.map(({ isFlownAround, ...box }) => ({
    ...box,
    wrap: isFlownAround ? WrapKind.Square : WrapKind.TopAndBottom,
    distances: noDistances,
  }))
}

const noDistances = { left: 0, top: 0, right: 0, bottom: 0 }

/** The text stands in a cell of the table, or in something there. */
export function isInTable(text: CBlockContainer, table: BlockElement): boolean {
  for (let next: CBlockContainer | undefined = text; next; next = next.outerContainer) {
    if (next.owner instanceof CDocTableCell && next.owner.table === table) return true
  }
  return false
}
