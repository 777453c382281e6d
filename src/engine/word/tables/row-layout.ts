import { forgetLayout } from '../blocks/container-layout'
import type { NoteRoom } from '../blocks/container-owner'
import type { ElementPlacement } from '../text/paragraph/doc-element-base'
import { HRule } from '../text/props/shading-border-measure'
import { positionTolerance } from '../text/props/text-constants'
import { borderWidth, getCellMetrics, getCellSpacing, getMargins, validLength } from './cell-edges'
import {
  alignText,
  holdsNotes,
  placeText,
  placeTurnedText,
  textColumn,
  turnedLength,
  type PlacedText,
  type TextBox,
} from './cell-layout'
import { isTurned } from './cell-widths'
import { roomAtPartEnd, widestTopBorder } from './shared-edges'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { getRowProps, getTableProps } from './table-formatting'
import type { CDocTableRow, RowPart } from './table-row'
import { startOf } from './table-structure'

/** The part of a table in which rows are placed. */
export interface RowArea {
  readonly table: Table
  /** Index of the part in the table's layout. */
  readonly partIndex: number
  readonly placement: ElementPlacement
  /** Left edge of the table, in mm on the page. */
  readonly x: number
  readonly yLimit: number
  /** Index of the first row that isn't a repeated heading. */
  readonly first: number
  /** Top of the first row, in mm on the page. */
  readonly top: number
  /** The repeated heading directly above the first row, or undefined. */
  readonly lastHeading: CDocTableRow | undefined
  /** Room for footnotes below the table. Undefined if the table can't have any there. */
  readonly notes: NoteRoom | undefined
}

/** Returns how far down the table can reach on the page, in mm. The notes of each placed row reduce it. */
export function limitOf({ notes, table, x, placement, yLimit }: RowArea): number {
  const right = x + (table.layout.edges.at(-1) ?? 0)
  return notes ? Math.min(yLimit, notes.limitBetween(placement.page, x, right)) : yLimit
}

/** Reserves the space above `y` for the table: notes that are added later stay below it. */
function keepFree({ notes, table, x, placement }: RowArea, y: number): void {
  notes?.keepFree(placement.page, x, x + (table.layout.edges.at(-1) ?? 0), y)
}

/** Places the text of a cell and its notes. The notes take no space from content that is already placed. */
function placeTextWithNotes(area: RowArea, cell: CDocTableCell, box: TextBox, isForced = false): PlacedText {
  const { notes, partIndex, placement } = area
  if (!notes) return placeText(cell, partIndex, box, isForced)
  const before = notes.saveState(placement.page)
  if (holdsNotes(cell.content)) forgetLayout(cell.content)
  const text = placeText(cell, partIndex, box, isForced)
  if (text.hasText) keepFree(area, Math.min(text.bottom, limitOf(area)))
  else notes.restoreState(placement.page, before)
  return text
}

interface PlacedRow {
  readonly height: number
  readonly isFinished: boolean
  /** Whether the row doesn't fit and has to move to the next part as a whole. */
  readonly wantsToMove: boolean
}

/**
 * Returns the distance between the top of a row and its text without margins, in mm: the space between cells and the
 * widest border.
 */
function roomOnTop({ table, first, lastHeading, partIndex }: RowArea, row: CDocTableRow): number {
  const above = row.index > first ? row.previous : lastHeading
  const border = widestTopBorder(table, above, row)
  const spacing = getCellSpacing(row)
  if (spacing === undefined) return border
  const isFull = row.index === first && (lastHeading !== undefined || partIndex === (table.rows[0]?.firstPart ?? 0))
  const outer = row.index === first && !lastHeading ? borderWidth(getTableProps(table).TableBorders.Top) : 0
  return border + outer + (isFull ? spacing : spacing / 2)
}

/**
 * Returns the height that a row needs below the bottom margin of a cell, in mm. It is 0 in a table without space
 * between cells. Otherwise it consists of the cell's border, that space and, in the last row, the table's border.
 */
export function roomBelow(cell: CDocTableCell, row: CDocTableRow): number {
  const spacing = getCellSpacing(row)
  if (spacing === undefined) return 0
  const isLast = row.next === undefined
  const { TableBorders: borders } = getTableProps(row.table!)
  const cellBorderWidth = borderWidth(cell.pr.TableCellBorders.Bottom ?? borders.InsideH)
  return cellBorderWidth + (isLast ? spacing + borderWidth(borders.Bottom) : spacing / 2)
}

export function partOf(row: CDocTableRow | undefined, partIndex: number): RowPart | undefined {
  return row?.parts[partIndex - row.firstPart]
}

/** Stores the part of the row that is in a part of the table, and discards those in later parts. */
function setPart(row: CDocTableRow, partIndex: number, part: RowPart, isContinued: boolean): void {
  if (!isContinued) row.firstPart = partIndex
  row.parts = [...row.parts.slice(0, partIndex - row.firstPart), part]
}

/** Returns the box for the text of a cell on the page, down to `bottom`. */
function boxOf(area: RowArea, cell: CDocTableCell, bottom: number): TextBox & { readonly below: number } {
  const { placement, x, partIndex, table, first } = area
  const row = partOf(cell.row, partIndex) ? cell.row : table.rows[first]
  const part = partOf(row, partIndex)
  const { textLeft, textRight } = getCellMetrics(cell)
  const margins = getMargins(cell)
  const below = margins.bottom + roomBelow(cell, table.rows[cell.lastRow] ?? cell.row!)
  return {
    x: x + textLeft,
    xLimit: x + textRight,
    y: (part?.y ?? area.top) + (part?.textTop ?? 0) + margins.top,
    yLimit: bottom - below,
    page: placement.page,
    column: placement.column,
    below,
  }
}

/**
 * Condition under which a row that doesn't fit may move as a whole: to the next part, or to the place of the repeated
 * headings above it if one of its cells can't begin below them.
 */
type MayMove = 'always' | 'belowHeadings' | 'never'

/**
 * Places a row on the page at `y`. If it neither fits nor may move, it is placed anyway: it is split, or cut off if its
 * height is exact.
 */
export function placeRow(
  area: RowArea,
  row: CDocTableRow,
  y: number,
  { isContinued, mayMove }: { readonly isContinued: boolean; readonly mayMove: MayMove },
): PlacedRow {
  const { table, partIndex } = area
  const props = getRowProps(row)
  const roomAtEnd = roomAtPartEnd(table, row)
  const getLimit = (): number => limitOf(area) - roomAtEnd
  const rule = props.Height?.HRule ?? HRule.Auto
  const heightSetting = rule === HRule.Auto ? 0 : (validLength(props.Height?.Value) ?? 0)
  const isExact = rule === HRule.Exact && heightSetting > 0
  const earlierHeight = isContinued
    ? row.parts.slice(0, partIndex - row.firstPart).reduce((sum, part) => sum + part.height, 0)
    : 0
  const leastHeight = Math.max(heightSetting - earlierHeight, 0)
  const textTop = roomOnTop(area, row)
  setPart(row, partIndex, { y, height: leastHeight, textTop }, isContinued)
  if (leastHeight > 0 && y + leastHeight <= getLimit()) keepFree(area, y + leastHeight)
  const notesBefore = area.notes?.saveState(area.placement.page)

  const ending = row.cells.map(startOf).filter(cell => cell.lastRow === row.index)
  const upright = ending.filter(cell => !isTurned(cell))
  const hasTurned = upright.length < ending.length
  const placeTexts = (isForced: boolean) =>
    upright.map(cell => {
      const box = boxOf(area, cell, isExact ? Infinity : getLimit())
      return { cell, ...placeTextWithNotes(area, cell, box, isForced), below: box.below }
    })
  let texts = placeTexts(isExact)
  // The part of a merged cell in the rows above doesn't keep this row on the page.
  const hasText = texts.some(text => text.hasText && text.bottom > y + positionTolerance)
  const hasMore = texts.some(text => !text.isFinished)
  if (hasMore && !hasText && mayMove === 'never') {
    area.notes?.restoreState(area.placement.page, notesBefore)
    texts = placeTexts(true)
  }

  let neededHeight = leastHeight
  if (!isExact) {
    for (const { bottom, below } of texts) neededHeight = Math.max(neededHeight, bottom + below - y)
    for (const cell of ending) {
      if (!isTurned(cell)) continue
      const { y: top, below } = boxOf(area, cell, 0)
      neededHeight = Math.max(neededHeight, top + turnedLength(cell) + below - y)
    }
  }
  const isFinished = texts.every(text => text.isFinished)
  const room = Math.max(getLimit() - y, 0)
  // Only the space below the last lines can be left out.
  const isCut = isFinished && Math.max(leastHeight, hasTurned ? neededHeight : 0) > room + positionTolerance
  const isWhole = isExact || hasTurned || props.CantSplit === true
  const hasNothing = !isFinished && !hasText
  // If a cell can only begin in the next part, the whole row moves there, so that a picture stays beside its label.
  const beginsLater = texts.some(text => text.cell.row === row && !text.isFinished && !text.hasText)
  const isIncomplete = hasNothing || beginsLater
  if (
    mayMove === 'always'
      ? isCut || isIncomplete || (!isFinished && isWhole)
      : mayMove === 'belowHeadings' && isIncomplete
  ) {
    return { height: 0, isFinished: false, wantsToMove: true }
  }
  const overflow = texts.reduce(
    (most, { bottom, hasText: isShown }) => (isShown ? Math.max(most, bottom - y) : most),
    0,
  )
  const isForced = hasMore && !hasText
  const height = isForced ? Math.max(neededHeight, overflow) : Math.max(Math.min(neededHeight, room), positionTolerance)
  setPart(row, partIndex, { y, height, textTop }, isContinued)
  keepFree(area, y + height)
  finishTexts(area, row, { ending, texts, isExact })
  return { height, isFinished, wantsToMove: false }
}

function finishTexts(
  area: RowArea,
  row: CDocTableRow,
  {
    ending,
    texts,
    isExact,
  }: {
    readonly ending: readonly CDocTableCell[]
    readonly texts: readonly {
      readonly cell: CDocTableCell
      readonly bottom: number
      readonly below: number
      readonly isFinished: boolean
      readonly hasText: boolean
    }[]
    readonly isExact: boolean
  },
): void {
  const { partIndex } = area
  const { y, height } = partOf(row, partIndex)!
  const end = y + height
  for (const { cell, bottom, below, isFinished, hasText } of texts) {
    if (isFinished && hasText) alignText(cell, partIndex, end - below - bottom)
    if (isExact && bottom > end + positionTolerance) {
      const top = partOf(cell.row, partIndex)?.y ?? area.top
      const clips = Array.from({ length: textColumn(cell, partIndex) + 1 }, () => undefined)
      cell.content.columnClips = [...clips.slice(1), { y0: top, y1: end }]
    }
  }
  for (const cell of ending) if (isTurned(cell)) placeTurnedText(cell, partIndex, boxOf(area, cell, end))
}

/** Ends the part after a row: merged cells that continue in the next part show as much text as fits above. */
export function endPartBehind(area: RowArea, row: CDocTableRow): void {
  const { partIndex } = area
  const part = partOf(row, partIndex)
  if (!part) return
  for (const cell of row.cells.map(startOf)) {
    if (cell.lastRow > row.index) {
      const box = boxOf(area, cell, part.y + part.height)
      if (isTurned(cell)) placeTurnedText(cell, partIndex, box)
      else placeTextWithNotes(area, cell, box)
    }
  }
}
