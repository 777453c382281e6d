/** Adjusts merged areas and hyperlinks when cells are inserted, deleted, moved or copied. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../cell-rectangle'
import type { SheetHyperlink } from '../sheet-hyperlink'
import type { SheetArea, SheetRangeSet } from '../sheet-range-set'
import type { Worksheet } from '../worksheet'
import { endArea, shiftedArea } from './cell-shift'
import { transferOffset } from './copied-cells'
import { isTorn } from './structure-checks'
import { registerStructureFollower, restoreOnUndo, type BlockTransfer } from './structure-followers'

/**
 * Returns the new positions of the area's cells after an insertion or deletion. An area is split if only some of its
 * rows or columns move. If all its cells are deleted, the list is empty.
 */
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

/** The result of adjusting areas to an insertion or deletion. */
interface ShiftedAreas<Data> {
  /** New areas, some of them pieces, with the old area of each. Areas that only moved with whole rows are missing. */
  readonly moved: Map<SheetArea<Data>, SheetArea<Data>>
  /** Old areas that the reverse of the change wouldn't restore. */
  readonly lost: Set<SheetArea<Data>>
}

function shiftAreas<Data>(areas: SheetRangeSet<Data>, block: CellRectangle, offset: CellOffset): ShiftedAreas<Data> {
  const reverse = { rows: -offset.rows, columns: -offset.columns }
  const lost = new Set<SheetArea<Data>>()
  const moved = new Map<SheetArea<Data>, SheetArea<Data>>()
  /** Areas such as whole columns, which `shiftRows` must not move. */
  const staying: SheetArea<Data>[] = []
  const areRows = offset.rows !== 0 && block.c1 === 0 && block.c2 === lastSheetColumn
  for (const area of areRows ? areasAtEdges(areas, block, offset) : areas.meeting(shiftedArea(block, offset))) {
    const { range: before, data } = area
    const ranges = followCells(before, block, offset)
    const [first] = ranges
    // An area that reaches the end of the sheet stays there, but the reverse change would shorten it.
    if (ranges.length !== 1 || !first?.shift(block, reverse)?.isEqual(before)) lost.add(area)
    const isStaying = ranges.length === 1 && first === before
    if (isStaying && !areRows) continue
    areas.remove(area)
    if (isStaying) staying.push(area)
    else for (const range of ranges) moved.set({ range, data }, area)
  }
  if (areRows) areas.shiftRows(offset.rows < 0 ? block.r2 + 1 : block.r1, offset.rows)
  for (const area of [...staying, ...moved.keys()]) areas.put(area)
  return { moved, lost }
}

/** Returns the areas that don't simply move when whole rows are inserted or deleted. */
function areasAtEdges<Data>(
  areas: SheetRangeSet<Data>,
  block: CellRectangle,
  offset: CellOffset,
): Iterable<SheetArea<Data>> {
  if (offset.rows < 0) return areas.meeting(block)
  const { c1, r1, c2 } = block
  const growing = areas.meeting(new CellRectangle(c1, r1, c2, r1)).filter(({ range }) => range.r1 < r1)
  return new Set([...growing, ...areas.meeting(endArea(block, offset))])
}

function shiftMerges(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void {
  const { merges } = sheet
  const { moved, lost } = shiftAreas(merges, block, offset)
  for (const area of moved.keys()) if (area.range.isOneCell()) merges.remove(area)
  restoreAreas(sheet, merges, lost)
}

function shiftLinks(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void {
  const { hyperlinks, workbook } = sheet
  const shifted = shiftAreas(hyperlinks, block, offset)
  // Inserting or deleting whole rows or columns splits no links, and undo restores the pieces as they were.
  if (block.getType() === c_oZylSelectionType.RangeCells && !workbook.isUndoing) {
    for (const area of [...shifted.moved.keys()]) joinPieces(hyperlinks, area, shifted)
  }
  restoreAreas(sheet, hyperlinks, shifted.lost)
}

/** Joins the pieces of a link that an earlier change has split, if they form a rectangle again. */
function joinPieces<Data>(areas: SheetRangeSet<Data>, area: SheetArea<Data>, shifted: ShiftedAreas<Data>): void {
  const { range, data } = area
  const { c1, r1, c2, r2, width, height } = range
  const around = new CellRectangle(Math.max(0, c1 - 1), Math.max(0, r1 - 1), c2 + 1, r2 + 1)
  const other = areas.meeting(around).find(({ range: piece, data: otherData }) => {
    const whole = range.union(piece)
    return otherData === data && whole.width * whole.height === width * height + piece.width * piece.height
  })
  if (!other || !areas.remove(area)) return
  areas.remove(other)
  for (const piece of [area, other]) shifted.lost.add(shifted.moved.get(piece) ?? piece)
  const whole = areas.add(range.union(other.range), data)
  shifted.moved.set(whole, shifted.moved.get(area) ?? area)
  joinPieces(areas, whole, shifted)
}

/**
 * Records that undo puts back the `lost` areas and removes what is left of them. Undo also removes all areas inside
 * `added`.
 */
export function restoreAreas<Data>(
  sheet: Worksheet,
  areas: SheetRangeSet<Data>,
  lost: Iterable<SheetArea<Data>>,
  added?: CellRectangle,
): void {
  const returning = [...lost]
  if (returning.length === 0 && !added) return
  restoreOnUndo(sheet, () => {
    for (const area of added ? areas.inside(added) : []) areas.remove(area)
    for (const { range, data } of returning) {
      for (const rest of areas.meeting(range)) if (rest.data === data) areas.remove(rest)
    }
    for (const area of returning) areas.put(area)
  })
}

type AreasOf<Data> = (sheet: Worksheet) => SheetRangeSet<Data>

/**
 * Moves the areas in the source and removes those in the target. An area that lies partly outside the source or target
 * is cut at the edge.
 */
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

/** Copies the areas that lie completely inside the source. They replace the areas in the target. */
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
    shiftMerges(sheet, block, offset)
    shiftLinks(sheet, block, offset)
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
