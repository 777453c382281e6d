/**
 * Keeps the contents of merged areas in the first cell of the area when cells are inserted or deleted, together with
 * the formulas that read them.
 */
import { CellBorder } from '../../format/cell-border'
import { formatProperties } from '../../format/style-manager'
import type { ReferenceMove } from '../../formula/changes/reference-shift'
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import { getValueData, replaceFormat } from '../cells/cell-changes'
import { CellValueData, emptyValue } from '../cells/cell-value'
import { setValueData } from '../cells/cell-values'
import { joinRanges } from '../conditional/range-list'
import { commentsIn, moveComment } from '../comments/comment-changes'
import { ZylCH } from '../history/change-kinds'
import { ReferencesMovedData } from '../history/undo-data'
import { addLink } from '../range/area-changes'
import { formatWith } from '../range/cell-formats'
import { clearContents } from '../range/cell-removal'
import { freeOfLinks } from '../range/range-hyperlinks'
import type { Worksheet } from '../worksheet'
import { callFollowers } from './structure-followers'

/** Part of a merged area that passes its contents on to the other part. */
interface ContentsMove {
  readonly from: CellRectangle
  readonly to: CellRectangle
  /** Cells whose readers then read cells at the same distance from the contents. */
  readonly read: CellRectangle
}

/**
 * Keeps the contents of merged areas that lose their first cell, but not all cells, when the blocks are deleted. Must
 * be called before the deletion. The blocks are as for `deleteBlocks`.
 */
export function keepMergedContents(sheet: Worksheet, blocks: readonly CellRectangle[]): void {
  if (sheet.merges.count === 0) return
  const moves: ContentsMove[] = []
  blocks.forEach((block, index) => {
    for (const { range } of sheet.merges.meeting(block)) {
      if (!block.containsCell(range.r1, range.c1)) continue
      let rest: CellRectangle | undefined = range
      for (let i = index; rest && blocks[i]?.containsCell(rest.r1, rest.c1); i++) rest = rest.difference(blocks[i]!)[0]
      const [lost] = rest ? range.difference(rest) : []
      if (rest && lost) moves.push({ from: lost, to: rest, read: firstCells(lost, rest) })
    }
  })
  moveContents(sheet, moves)
}

/** Returns the first rows and columns of a range, as many as the other range has. */
function firstCells({ c1, r1, c2, r2 }: CellRectangle, { width, height }: CellRectangle): CellRectangle {
  return new CellRectangle(c1, r1, Math.min(c2, c1 + width - 1), Math.min(r2, r1 + height - 1))
}

/**
 * Moves the contents of merged areas back to their first cell. Merged columns stay whole when cells are inserted in
 * `block` at their top, but their contents move with the other cells. Must be called after the insertion.
 */
export function returnMergedContents(sheet: Worksheet, block: CellRectangle, { rows, columns }: CellOffset): void {
  const areas = sheet.merges.meeting(block).filter(({ range }) => block.containsCell(range.r1, range.c1))
  const moves = areas.map(({ range }): ContentsMove => {
    const { c1, r1, c2, r2 } = range
    const [column, row] = [c1 + columns, r1 + rows]
    return { from: new CellRectangle(column, row), to: range, read: new CellRectangle(column, row, c2, r2) }
  })
  moveContents(sheet, moves)
}

function moveContents(sheet: Worksheet, moves: readonly ContentsMove[]): void {
  const movesByOffset = new Map<string, { readonly offset: CellOffset; readonly ranges: CellRectangle[] }>()
  for (const { from, to, read: range } of moves) {
    if (isInArray(sheet, from) || isInArray(sheet, to)) continue
    moveToPart(sheet, from, to)
    const offset = { rows: to.r1 - from.r1, columns: to.c1 - from.c1 }
    const key = `${offset.rows} ${offset.columns}`
    const others = movesByOffset.get(key)
    if (others) others.ranges.push(range)
    else movesByOffset.set(key, { offset, ranges: [range] })
  }
  // There can be thousands of areas below each other, so they are joined.
  const references = [...movesByOffset.values()].flatMap(({ offset: { rows, columns }, ranges }) =>
    joinRanges(ranges).map(from => {
      const to = new CellRectangle(from.c1 + columns, from.r1 + rows, from.c2 + columns, from.r2 + rows)
      return { from, to }
    }),
  )
  if (references.length > 0) moveReferences(sheet, references)
}

/** Whether the first cell of the range belongs to an array formula of several cells, which can only change together. */
function isInArray(sheet: Worksheet, { r1, c1 }: CellRectangle): boolean {
  return sheet.visitCell(r1, c1, cell => cell?.formula?.array?.range.isOneCell() === false)
}

/** Moves the contents of the first cell, and the comments on all cells, from one part of a merged area to another. */
function moveToPart(sheet: Worksheet, from: CellRectangle, to: CellRectangle): void {
  const { r1: row, c1: column } = to
  const first = sheet.visitCell(from.r1, from.c1, cell => cell && { data: getValueData(cell), format: cell.format })
  sheet.changeCell(row, column, cell => {
    const border = cell.format?.border
    setValueData(cell, first?.data ?? new CellValueData(emptyValue))
    replaceFormat(cell, formatWith(first?.format, formatProperties.border, border ?? new CellBorder()))
  })
  clearContents(sheet, new CellRectangle(from.c1, from.r1))
  const link = sheet.hyperlinks.at(from.r1, from.c1)
  if (link && !link.range.containsCell(row, column)) {
    freeOfLinks(sheet, to)
    addLink(sheet, to, link.data)
  }
  for (const comment of commentsIn(sheet, from)) moveComment(sheet, comment, { row, column })
}

function moveReferences(sheet: Worksheet, moves: readonly ReferenceMove[]): void {
  const { dependencyGraph, history } = sheet.workbook
  dependencyGraph.moveReferences(sheet.id, moves)
  const data = new ReferencesMovedData({ from: moves.map(({ from }) => from), to: moves.map(({ to }) => to) })
  history.addChange(ZylCH.Sheet.ReferencesMoved, sheet.id, undefined, data)
  callFollowers(sheet, true, follower => follower.moveReferences?.(sheet, moves))
}
