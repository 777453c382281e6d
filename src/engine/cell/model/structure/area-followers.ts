/** Merged areas and hyperlinks stay with their cells. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../cell-rectangle'
import type { SheetHyperlink } from '../sheet-hyperlink'
import type { SheetArea, SheetRangeSet } from '../sheet-range-set'
import type { Worksheet } from '../worksheet'
import { shiftedArea } from './cell-shift'
import { transferOffset } from './copied-cells'
import { isTorn } from './structure-checks'
import { registerStructureFollower, restoreOnUndo, type BlockTransfer } from './structure-followers'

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

/** In an undo, these areas take the place of what is left of them. `added` are the cells on which others have come. */
export function restoreAreas<Data>(
  sheet: Worksheet,
  areas: SheetRangeSet<Data>,
  lost: readonly SheetArea<Data>[],
  added?: CellRectangle,
): void {
  if (lost.length === 0 && !added) return
  restoreOnUndo(sheet, () => {
    for (const area of added ? areas.inside(added) : []) areas.remove(area)
    for (const area of lost) {
      for (const rest of areas.inside(area.range)) if (rest.data === area.data) areas.remove(rest)
      areas.put(area)
    }
  })
}

type AreasOf<Data> = (sheet: Worksheet) => SheetRangeSet<Data>

/** What stands in the source moves, and what it overwrites goes; an area that crosses the border of either is cut there. */
function moveAreas<Data>(areasOf: AreasOf<Data>, transfer: BlockTransfer): void {
  const { sheet, source, targetSheet, target } = transfer
  const moved: SheetArea<Data>[] = []
  for (const on of new Set([sheet, targetSheet])) {
    const areas = areasOf(on)
    const touched = new Set([
      ...(on === sheet ? areas.meeting(source) : []),
      ...(on === targetSheet ? areas.meeting(target) : []),
    ])
    const lost: SheetArea<Data>[] = []
    for (const area of touched) {
      const { range, data } = area
      const moving = on === sheet ? range.intersection(source) : undefined
      const resting = moving ? range.difference(source) : [range]
      areas.remove(area)
      if (moving) moved.push({ range: translated(moving, transfer), data })
      for (const piece of on === targetSheet ? resting.flatMap(rest => rest.difference(target)) : resting) {
        areas.add(piece, data)
      }
      if (!moving?.isEqual(range)) lost.push(area)
    }
    restoreAreas(on, areas, lost)
  }
  for (const area of moved) areasOf(targetSheet).put(area)
}

/** The target gets copies of the areas that lie wholly in the source, in place of its own. */
function copyAreas<Data>(areasOf: AreasOf<Data>, transfer: BlockTransfer): void {
  const { sheet, source, targetSheet, target } = transfer
  const copies = areasOf(sheet).inside(source)
  const areas = areasOf(targetSheet)
  const lost = areas.meeting(target)
  if (copies.length === 0 && lost.length === 0) return
  for (const area of lost) {
    areas.remove(area)
    for (const piece of area.range.difference(target)) areas.add(piece, area.data)
  }
  for (const { range, data } of copies) areas.add(translated(range, transfer), data)
  restoreAreas(targetSheet, areas, lost, target)
}

function translated({ c1, r1, c2, r2 }: CellRectangle, transfer: BlockTransfer): CellRectangle {
  const { rows, columns } = transferOffset(transfer)
  return new CellRectangle(c1 + columns, r1 + rows, c2 + columns, r2 + rows)
}

const mergesOf: AreasOf<undefined> = ({ merges }) => merges
const hyperlinksOf: AreasOf<Readonly<SheetHyperlink>> = ({ hyperlinks }) => hyperlinks

registerStructureFollower({
  refuses(sheet, block, offset) {
    const isCut = sheet.merges.meeting(shiftedArea(block, offset)).some(({ range }) => isTorn(range, block, offset))
    return isCut ? c_oZylError.ID.MergedAreaCutError : undefined
  },
  shift(sheet, block, offset) {
    shiftAreas(sheet, sheet.merges, block, offset, range => !range.isOneCell())
    shiftAreas(sheet, sheet.hyperlinks, block, offset)
  },
  move(transfer) {
    moveAreas(mergesOf, transfer)
    moveAreas(hyperlinksOf, transfer)
  },
  copy(transfer) {
    copyAreas(mergesOf, transfer)
    copyAreas(hyperlinksOf, transfer)
  },
})
