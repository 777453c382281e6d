import type { CBlockContainer } from '../blocks/block-container'
import { elementPartFor } from '../blocks/container-hit-tests'
import { Table } from '../tables/table'
import { CDocTableCell } from '../tables/table-cell'
import type { BlockElement } from '../text/block-element'
import { usualDistance } from '../text/floating/floating-table-wrap'
import { WrapKind } from '../text/floating/paragraph-drawing'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { textsInside } from './anchored-drawings'
import { validDistances, widened } from './wrap-objects'
import type { WrapObject } from './wrap-ranges'

export interface TableWrap extends WrapObject {
  readonly table: BlockElement
}

/** Returns the areas around floating tables that text flows around, including tables in nested texts. */
export function floatingTableWraps(text: CBlockContainer, areaIndex: number): readonly TableWrap[] {
  const area = text.columns[areaIndex]
  if (!area) return []
  const found = area.floatingTables.flatMap(table => (table instanceof Table ? wrapOf(text, table, areaIndex) : []))
  for (let index = area.first; index <= area.last; index++) {
    if (isParagraph(text.content[index])) continue
    for (const [inner, innerArea] of textsInside(text, index, areaIndex)) {
      found.push(...floatingTableWraps(inner, innerArea))
    }
  }
  return found
}

function wrapOf(text: CBlockContainer, table: Table, areaIndex: number): TableWrap {
  const { left, top, right, bottom } = table.getPartBounds(elementPartFor(text, table.index, areaIndex))
  const { Left, Top, Right, Bottom } = table.distances
  const distances = validDistances(Left ?? usualDistance, Top, Right ?? usualDistance, Bottom)
  return { ...widened({ left, top, right, bottom }, distances), wrap: WrapKind.Square, distances, table }
}

/**
 * Returns the areas of frames in a header or footer, which the body text flows around too. Their boxes already include
 * the distances.
 */
export function frameWraps(text: CBlockContainer, column: number): readonly WrapObject[] {
  const { frames = [] } = text.columns[column] ?? {}
  return frames.map(({ isFlownAround, ...box }) => ({
    ...box,
    wrap: isFlownAround ? WrapKind.Square : WrapKind.TopAndBottom,
    distances: noDistances,
  }))
}

const noDistances = { left: 0, top: 0, right: 0, bottom: 0 }

/** Whether the text is in a cell of the table, directly or nested. */
export function isInTable(text: CBlockContainer, table: BlockElement): boolean {
  for (let next: CBlockContainer | undefined = text; next; next = next.outerContainer) {
    if (next.owner instanceof CDocTableCell && next.owner.table === table) return true
  }
  return false
}
