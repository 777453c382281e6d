import { CellBorder } from '../../format/cell-border'
import { formatProperties } from '../../format/style-manager'
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import { getValueData, replaceFormat } from '../cells/cell-changes'
import { setValueData } from '../cells/cell-values'
import { commentsIn, moveComment } from '../comments/comment-changes'
import { addLink } from '../range/area-changes'
import { formatWith } from '../range/cell-formats'
import { clearContents } from '../range/cell-removal'
import { freeOfLinks } from '../range/range-hyperlinks'
import type { Worksheet } from '../worksheet'

/**
 * Keeps the contents of merged areas that lose their first cell, but not all cells, when the blocks are deleted. Must be
 * called before the deletion. The blocks are as for `deleteBlocks`.
 */
export function keepMergedContents(sheet: Worksheet, blocks: readonly CellRectangle[]): void {
  if (sheet.merges.count === 0) return
  blocks.forEach((block, index) => {
    for (const { range } of sheet.merges.meeting(block)) {
      if (!block.containsCell(range.r1, range.c1)) continue
      let rest: CellRectangle | undefined = range
      for (let i = index; rest && blocks[i]?.containsCell(rest.r1, rest.c1); i++) rest = rest.difference(blocks[i]!)[0]
      if (rest) moveContents(sheet, range.difference(rest)[0]!, rest)
    }
  })
}

/**
 * Moves the contents of merged areas back to their first cell. Merged columns stay whole when cells are inserted in
 * `block` at their top, but their contents move with the other cells. Must be called after the insertion.
 */
export function returnMergedContents(sheet: Worksheet, block: CellRectangle, { rows, columns }: CellOffset): void {
  for (const { range } of sheet.merges.meeting(block)) {
    const { r1, c1 } = range
    if (!block.containsCell(r1, c1)) continue
    const moved = new CellRectangle(c1 + columns, r1 + rows)
    moveContents(sheet, moved, range)
    clearContents(sheet, moved)
  }
}

/** Moves the contents of the first cell, and the comments on all cells, from one part of a merged area to another. */
function moveContents(sheet: Worksheet, from: CellRectangle, to: CellRectangle): void {
  const { r1: row, c1: column } = to
  const first = sheet.visitCell(from.r1, from.c1, cell => cell && { data: getValueData(cell), format: cell.format })
  sheet.changeCell(row, column, cell => {
    const border = cell.format?.border
    if (first) setValueData(cell, first.data)
    replaceFormat(cell, formatWith(first?.format, formatProperties.border, border ?? new CellBorder()))
  })
  const link = sheet.hyperlinks.at(from.r1, from.c1)
  if (link && !link.range.containsCell(row, column)) {
    freeOfLinks(sheet, to)
    addLink(sheet, to, link.data)
  }
  for (const comment of commentsIn(sheet, from)) moveComment(sheet, comment, { row, column })
}
