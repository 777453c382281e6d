import { formatRun } from '../../common/drawing/control/commands/fit-drawing'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { FillBox } from '../../common/graphics/renderer-base'
import { rowFields } from '../../word/tables/row-cell-changes'
import type { CDocTableRow } from '../../word/tables/table-row'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import type { CTextRun } from '../../word/text/run/text-run'
import { boxOf, isSameBox } from './free-place'
import { isMarginal, placeholdersAmong } from './placeholders'
import type { Slide } from './slide'
import { fitHeight } from './table-frames'

/** A part of a table, with its formatting before and after the height of the table was reduced. */
interface LowerPart<Part extends CTextRun | CDocTableRow> {
  readonly part: Part
  readonly before: Part['pr']
  readonly after: Part['pr']
}

/** How the height of a table was reduced. */
interface LowerTable {
  /** Where the table was before, in mm. */
  readonly box: FillBox
  readonly rows: readonly LowerPart<CDocTableRow>[]
  readonly runs: readonly LowerPart<CTextRun>[]
}

const lowerTables = new WeakMap<CTableFrame, LowerTable>()

const rowsIn = ({ table }: CTableFrame): readonly CDocTableRow[] => table?.rows ?? []

const runsIn = (table: CTableFrame): readonly CTextRun[] =>
  table.getParagraphs().flatMap(paragraph => [...runsOf(paragraph)])

/**
 * Makes the rows and the text of a table that was moved from `box` smaller if the table now ends below the slide or
 * covers a placeholder below it. `restoreHeight` takes this back. Must be called within an undo step.
 */
export function reduceHeight(slide: Slide, table: CTableFrame, box: FillBox): void {
  const known = lowerTables.get(table)
  if (known && isSameBox(known.box, boxOf(table))) return
  const rows = rowsIn(table).map(part => ({ part, before: part.pr }))
  const runs = runsIn(table).map(part => ({ part, before: part.pr }))
  fitHeight(table, lowestEdge(slide, table))
  if ([...rows, ...runs].every(({ part, before }) => part.pr === before)) return
  lowerTables.set(table, {
    box: known?.box ?? box,
    rows: rows.map(one => ({ ...one, after: one.part.pr })),
    runs: runs.map(one => ({ ...one, after: one.part.pr })),
  })
}

/**
 * Gives the rows and the text of a table the sizes that they had before `reduceHeight`, unless they were changed since
 * then. Must be called within an undo step.
 */
export function restoreHeight(table: CTableFrame): void {
  const { rows, runs } = lowerTables.get(table) ?? { rows: [], runs: [] }
  const isUnchanged =
    isSameList(rows, rowsIn(table)) &&
    isSameList(runs, runsIn(table)) &&
    rows.every(({ part, after }) => part.pr.isEqual(after)) &&
    runs.every(({ part, after }) => part.pr.isEqual(after))
  if (!isUnchanged) return
  for (const { part, before } of rows) rowFields.Height.set(part, before.Height)
  for (const { part, before } of runs) formatRun(part, before)
}

const isSameList = (former: readonly { readonly part: unknown }[], present: readonly unknown[]): boolean =>
  former.length === present.length && former.every(({ part }, index) => part === present[index])

/** Returns the lowest position, in mm, at which a table can end without covering a placeholder below it. */
function lowestEdge({ drawings, size }: Slide, table: CTableFrame): number {
  const { x, y, width } = boxOf(table)
  const below = placeholdersAmong(drawings).flatMap(({ drawing, placeholder }) => {
    const other = boxOf(drawing)
    const isBelow = other.y > y && other.x < x + width && other.x + other.width > x
    return isBelow && !isMarginal(placeholder) ? [other.y] : []
  })
  return Math.min(size.height, ...below)
}
