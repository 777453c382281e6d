/** The rows and columns to which a drawing belongs. It moves with them and is hidden with them. */
import { leavesOf } from '../../../common/drawing/objects/shape/shape-group'
import { AnchorKind } from '../../../common/drawing/objects/sheet-anchor'
import { keepsPlace, keepsSize, spanOf } from './anchor-spans'
import type { CellPlaces, LineMarker, LinePlaces } from './cell-places'
import type { DrawingAnchor } from './drawing-anchor'

/** Distance, in mm, by which a drawing can extend beyond its cells, because fingers place drawings inexactly. */
const overhang = 2

/**
 * Returns the first and the last line under a drawing that is tied to cells, without those into which it only extends a
 * little. Hidden lines count as if they were shown, except for those after the last shown one.
 */
export function linesUnder(anchor: DrawingAnchor, areRows: boolean): readonly [number, number] {
  const { coords, sheet } = anchor
  const { from, to } = spanOf(coords, areRows)
  const lines = areRows ? sheet?.places?.rows : sheet?.places?.columns
  const end = lines && hasOwnSize(anchor) ? endWithAllShown(lines, from, sizeAlong(anchor, areRows)) : to
  let last = end.line > from.line && end.offset <= overhang ? end.line - 1 : end.line
  const space = lines ? lines.fullSize(from.line).exact - from.offset : Infinity
  const first = last > from.line && from.offset > 0 && space <= overhang ? from.line + 1 : from.line
  while (last > first && lines?.exactSize(last) === 0) last--
  return [first, last]
}

/** Whether a drawing that is tied to cells has the same size on any cells. */
export const hasOwnSize = (anchor: DrawingAnchor): boolean => anchor.kind === AnchorKind.OneCell || keepsSize(anchor)

const sizeAlong = (anchor: DrawingAnchor, areRows: boolean): number => (areRows ? anchor.height : anchor.width)

/** Returns where a drawing of this size would end on the screen if no lines were hidden. */
function endWithAllShown(lines: LinePlaces, from: LineMarker, size: number): LineMarker {
  const { exact, displayed } = lines.fullSize(from.line)
  let { line } = from
  let offset = size + (exact > 0 ? Math.min(1, from.offset / exact) * displayed : 0)
  let lineSize = displayed
  while (offset >= lineSize && line < lines.lastLine) {
    offset -= lineSize
    line++
    lineSize = lines.fullSize(line).displayed
  }
  return { line, offset }
}

/**
 * Returns the position at which a drawing begins that was placed at `position`. If hidden lines follow closely, this is
 * the start of the line after them.
 */
export function startBesideHidden(lines: LinePlaces, position: number): number {
  const next = lines.lineAt(Math.max(0, position)) + 1
  const end = lines.start(next)
  return lines.exactSize(next) === 0 && end - position <= overhang ? end : position
}

/** Whether a drawing is hidden because all rows or all columns to which it belongs are hidden. */
export function isInHiddenLines(anchor: DrawingAnchor, { rows, columns }: CellPlaces): boolean {
  if (anchor.kind === AnchorKind.Absolute) return false
  return [true, false].some(areRows => {
    const lines = areRows ? rows : columns
    const { line } = spanOf(anchor.coords, areRows).from
    // This is all there is to check for most drawings.
    if (lines.exactSize(line) > 0 && lines.exactSize(line + 1) > 0) return false
    return (
      lines.exactSize(linesUnder(anchor, areRows)[1]) === 0 && !(sizeAlong(anchor, areRows) > 0 && staysVisible(anchor))
    )
  })
}

/**
 * Whether a drawing is visible as long as it has a size. Charts and slicers are, because they show what is left of
 * their data, and drawings that keep their place.
 */
const staysVisible = (anchor: DrawingAnchor): boolean =>
  keepsPlace(anchor) || leavesOf(anchor.drawing).some(({ kind }) => kind === 'chart' || kind === 'slicer')
