import { formatRun } from '../../common/drawing/control/commands/fit-drawing'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { FillBox } from '../../common/graphics/renderer-base'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import type { CRunProps } from '../../word/text/props/run-props'
import type { CTextRun } from '../../word/text/run/text-run'
import { boxOf, isSameBox } from './free-place'
import { isMarginal, placeholdersAmong } from './placeholders'
import type { Slide } from './slide'
import { fitText } from './table-frames'

/** How the text of a table became smaller. */
interface SmallerText {
  /** Where the table was before, in mm. */
  readonly box: FillBox
  /** All runs of the table, with their formatting before and after. */
  readonly runs: readonly {
    readonly run: CTextRun
    readonly before: Readonly<CRunProps>
    readonly after: Readonly<CRunProps>
  }[]
}

const smallerTexts = new WeakMap<CTableFrame, SmallerText>()

const runsIn = (table: CTableFrame): readonly CTextRun[] =>
  table.getParagraphs().flatMap(paragraph => [...runsOf(paragraph)])

/**
 * Makes the text of a table that was moved from `box` smaller if the table now ends below the slide or covers a
 * placeholder below it. `enlargeText` takes this back. Must be called within an undo step.
 */
export function reduceText(slide: Slide, table: CTableFrame, box: FillBox): void {
  const known = smallerTexts.get(table)
  if (known && isSameBox(known.box, boxOf(table))) return
  const runs = runsIn(table).map(run => ({ run, before: run.pr }))
  fitText(table, lowestEdge(slide, table))
  if (runs.every(({ run, before }) => run.pr === before)) return
  smallerTexts.set(table, { box: known?.box ?? box, runs: runs.map(one => ({ ...one, after: one.run.pr })) })
}

/**
 * Gives the text of a table the size that it had before `reduceText`, unless it was changed since then. Must be called
 * within an undo step.
 */
export function enlargeText(table: CTableFrame): void {
  const { runs } = smallerTexts.get(table) ?? { runs: [] }
  const present = runsIn(table)
  const isUnchanged =
    runs.length === present.length && runs.every(({ run, after }, i) => run === present[i] && run.pr.isEqual(after))
  if (isUnchanged) for (const { run, before } of runs) formatRun(run, before)
}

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
