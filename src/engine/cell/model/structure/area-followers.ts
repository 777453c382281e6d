/** Merged areas and hyperlinks stay with their cells. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../cell-rectangle'
import type { SheetArea, SheetRangeSet } from '../sheet-range-set'
import type { Worksheet } from '../worksheet'
import { shiftedArea } from './cell-shift'
import { isTorn } from './structure-checks'
import { registerStructureFollower, restoreOnUndo } from './structure-followers'

/** Where the area's cells are after an insertion or deletion. One that does not move as a whole falls into pieces. */
function followCells(area: CellRectangle, block: CellRectangle, offset: CellOffset): readonly CellRectangle[] {
  const whole = (range: CellRectangle): CellRectangle[] => {
    const shifted = range.shift(block, offset)
    return shifted ? [shifted] : []
  }
  if (!isTorn(area, block, offset)) return whole(area)
  const { c1, r1, c2, r2 } = block
  const moving =
    offset.rows === 0 ? new CellRectangle(0, r1, lastSheetColumn, r2) : new CellRectangle(c1, 0, c2, lastSheetRow)
  const inside = area.intersection(moving)
  return [...area.difference(moving), ...(inside ? whole(inside) : [])]
}

/** The areas whose cells the reverse of the change does not give back are restored by undo. */
function shiftAreas<Data>(
  sheet: Worksheet,
  areas: SheetRangeSet<Data>,
  block: CellRectangle,
  offset: CellOffset,
  isKept: (range: CellRectangle) => boolean = () => true,
): void {
  const reverse = { rows: -offset.rows, columns: -offset.columns }
  const lost: SheetArea<Data>[] = []
  const moved: SheetArea<Data>[] = []
  for (const area of areas.meeting(shiftedArea(block, offset))) {
    const places = followCells(area.range, block, offset).filter(isKept)
    const [first] = places
    if (places.length === 1 && first === area.range) continue
    areas.remove(area)
    for (const range of places) moved.push({ range, data: area.data })
    const comesBack = places.length === 1 && first?.shift(block, reverse)?.isEqual(area.range)
    if (!comesBack) lost.push(area)
  }
  for (const area of moved) areas.put(area)
  restoreAreas(sheet, areas, lost)
}

/** In an undo, these areas take the place of what is left of them. */
export function restoreAreas<Data>(
  sheet: Worksheet,
  areas: SheetRangeSet<Data>,
  lost: readonly SheetArea<Data>[],
): void {
  if (lost.length === 0) return
  restoreOnUndo(sheet, () => {
    for (const area of lost) {
      for (const rest of areas.inside(area.range)) if (rest.data === area.data) areas.remove(rest)
      areas.put(area)
    }
  })
}

registerStructureFollower({
  refuses(sheet, block, offset) {
    const isCut = sheet.merges.meeting(shiftedArea(block, offset)).some(({ range }) => isTorn(range, block, offset))
    return isCut ? c_oZylError.ID.MergedAreaCutError : undefined
  },
  shift(sheet, block, offset) {
    shiftAreas(sheet, sheet.merges, block, offset, range => !range.isOneCell())
    shiftAreas(sheet, sheet.hyperlinks, block, offset)
  },
})
