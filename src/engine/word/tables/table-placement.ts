import type { CBlockContainer } from '../blocks/block-container'
import type { PageFrame } from '../blocks/container-owner'
import { CDrawingPositionCalc } from '../text/floating/drawing-position'
import type { ElementPlacement } from '../text/paragraph/doc-element-base'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { Jc } from '../text/props/paragraph-props'
import { CompatibilityMode, positionTolerance } from '../text/props/text-constants'
import { borderWidth, getBorder, getCellSpacing, getMargins, Side } from './cell-edges'
import { getMinColumnWidths, getOwnWidth, type TableRoom, type WidthBase } from './column-widths'
import type { Table } from './table'
import { getTableProps } from './table-formatting'

/** Distance from the edge of the text, in mm, within which a floating object moves the table. */
const nearEdge = 3.2
/** Length by which a table may overlap a floating object beside it, in mm. Many older files have such tables. */
const acceptedOverlap = 3
const gap = 0.001

function compatibilityOf({ parent }: Table): number {
  return parent?.compatibilityMode ?? CompatibilityMode.Unset
}

/**
 * Whether the text in the outer cells is aligned with the text around the table, instead of the borders. This is a rule
 * of older documents.
 */
function shiftsEdges(table: Table): boolean {
  const { parent, presentation } = table
  const isNested = parent?.isLastCellOfRow() !== undefined
  return (
    parent?.document !== undefined && !isNested && !presentation && compatibilityOf(table) < CompatibilityMode.Newest
  )
}

/** Returns how far the left edge of the table is shifted, in mm. It is 0 or negative. */
export function getLeftEdgeShift(table: Table): number {
  return shiftsEdges(table) ? -outerRoom(table, Side.Left) || 0 : 0
}

/** Returns how far the table may extend beyond the right edge of the text, in mm. */
export function getRightEdgeExtension(table: Table): number {
  return shiftsEdges(table) ? outerRoom(table, Side.Right) : 0
}

function outerRoom(table: Table, side: typeof Side.Left | typeof Side.Right): number {
  const row = table.rows[0]
  const cell = side === Side.Left ? row?.cells[0] : row?.cells.at(-1)
  if (!row || !cell) return 0
  const margins = getMargins(cell, true)
  const margin = side === Side.Left ? margins.left : margins.right
  const spacing = getCellSpacing(row)
  const cellBorderWidth = borderWidth(getBorder(cell, side))
  if (spacing === undefined) return Math.max(cellBorderWidth / 2, margin)
  const { Left, Right } = getTableProps(table).TableBorders
  return borderWidth(side === Side.Left ? Left : Right) / 2 + spacing + cellBorderWidth + margin
}

/**
 * Returns the room for the columns, and the placement of the table after it has made room for floating objects at the
 * edges of the text.
 */
export function tableRoom(
  table: Table,
  offeredPlacement: ElementPlacement,
): TableRoom & { readonly placement: ElementPlacement } {
  const beyond = getRightEdgeExtension(table) - getLeftEdgeShift(table)
  const base = offeredPlacement.xLimit - offeredPlacement.x
  const placement = besideFloats(table, offeredPlacement, { beyond, base })
  return { placement, width: Math.max(placement.xLimit - placement.x + beyond, 0), beyond, base }
}

function besideFloats(table: Table, placement: ElementPlacement, widthBase: WidthBase): ElementPlacement {
  const { parent } = table
  if (!parent?.document || !table.isInline || table.presentation) return placement
  if (compatibilityOf(table) > CompatibilityMode.LastOlder) return placement
  const { x, xLimit, y, page } = placement
  let [left, right] = [x, xLimit]
  let below = y
  const band = { left: x, right: xLimit, top: y, bottom: y + gap }
  // Floating objects in the table's own cells are ignored, because they move with the table.
  for (const float of parent.getFloatIntervals(band, page, table.getContainers())) {
    const isAtLeft = float.left < x + nearEdge && float.right > left
    const isAtRight = float.right > xLimit - nearEdge && float.left < right
    if (isAtLeft) left = float.right + gap
    if (isAtRight) right = float.left - gap
    if (isAtLeft || isAtRight) below = Math.max(below, float.bottom ?? y)
  }
  if (left === x && right === xLimit) return placement
  const room = right - left
  const narrowest = getMinColumnWidths(table).reduce((sum, width) => sum + width, 0)
  const isTooWide = getOwnWidth(table, widthBase) > room + widthBase.beyond + acceptedOverlap
  // If there isn't enough room beside the floating objects, the table is placed below them.
  if (room < narrowest || isTooWide) return { ...placement, y: below > y ? below + gap : y }
  return { ...placement, x: left, xLimit: right }
}

/** Returns the left edge of the table on a page, in mm. */
export function leftEdgeOn(table: Table, { x, xLimit }: ElementPlacement): number {
  const { Jc: alignment, TableInd: indent } = getTableProps(table)
  const width = table.layout.edges.at(-1) ?? 0
  if (!table.isFloating && alignment === Jc.Center) return x + (xLimit - x - width) / 2
  if (!table.isFloating && alignment === Jc.Right) return xLimit + getRightEdgeExtension(table) - width
  const isIndented = !table.isFloating && indent !== undefined && Number.isFinite(indent)
  return x + getLeftEdgeShift(table) + (isIndented ? indent : 0)
}

/** Whether nothing is above the table in its column, so that the next column or page would have no more room for it. */
export function isAtTopOfColumn({ previous }: Table, { y, page }: ElementPlacement): boolean {
  if (!previous) return true
  const last = previous.getPartCount() - 1
  if (last < 0 || previous.placement.page + last < page) return true
  return previous.getPartBounds(last).bottom > y + positionTolerance
}

/** Returns the text area and the whole area of a page, in mm. */
function frameOfPage(container: CBlockContainer | undefined, placement: ElementPlacement) {
  const { x, y, xLimit, yLimit, page } = placement
  const text = container?.document?.getContentFrame(page) ?? { x, y, xLimit, yLimit }
  return { text, page: container?.document?.getPageFrame(page) ?? text }
}

/**
 * Returns the position of a floating table with the given height on its first page, in mm. If the table is higher than
 * the page, it has to be split, and `limits` is the available area. Tables in headers and footers are never split.
 */
export function floatingPlace(
  table: Table,
  placement: ElementPlacement,
  height: number,
): { readonly x: number; readonly y: number; readonly limits: PageFrame | undefined } {
  const { x, y, xLimit, page } = placement
  const { text, page: paper } = frameOfPage(containerOf(table.parent), placement)
  const width = table.layout.edges.at(-1) ?? 0
  const calc = new CDrawingPositionCalc()
  const noEffect = { left: 0, top: 0, right: 0, bottom: 0 }
  const anchor = {
    page,
    isEvenPage: containerOf(table.parent)?.document?.isEvenPage?.(page) ?? page % 2 === 1,
    x,
    lineTop: y,
    paragraphTop: y,
    column: { left: x, right: xLimit },
    text: { left: text.x, top: text.y, right: text.xLimit, bottom: text.yLimit },
  }
  const bounds = { left: paper.x, top: paper.y, right: paper.xLimit, bottom: paper.yLimit }
  calc.Set({ width, height, rotation: 0, effectExtent: noEffect, isInCell: false }, anchor, bounds)
  calc.calculateX(table.positionH)
  calc.calculateY(table.positionV)
  calc.clampPosition(bounds, { allowsOverlap: true, isWrapped: false })
  const isHigher = height > paper.yLimit - paper.y
  const limits = isHigher && !table.parent?.getHeaderFooterKind() ? text : undefined
  const position = table.parent?.document?.floats?.getTablePlace(table, page) ?? calc
  return { x: position.x, y: position.y, limits }
}
