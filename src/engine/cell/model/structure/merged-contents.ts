import { CellBorder } from '../../format/cell-border'
import { formatProperties } from '../../format/style-manager'
import type { CellRectangle } from '../cell-rectangle'
import { getValueData, replaceFormat } from '../cells/cell-changes'
import { setValueData } from '../cells/cell-values'
import { commentsIn, moveComment } from '../comments/comment-changes'
import { addLink } from '../range/area-changes'
import { formatWith } from '../range/cell-formats'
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
      if (rest) moveContents(sheet, range, rest)
    }
  })
}

/** Moves the contents, the link and the comments of a merged area to the first cell of `rest`, which is a part of it. */
function moveContents(sheet: Worksheet, area: CellRectangle, rest: CellRectangle): void {
  const { r1: row, c1: column } = rest
  const first = sheet.visitCell(area.r1, area.c1, cell => cell && { data: getValueData(cell), format: cell.format })
  sheet.changeCell(row, column, cell => {
    const border = cell.format?.border
    if (first) setValueData(cell, first.data)
    replaceFormat(cell, formatWith(first?.format, formatProperties.border, border ?? new CellBorder()))
  })
  const link = sheet.hyperlinks.at(area.r1, area.c1)
  if (link && !link.range.intersects(rest)) {
    freeOfLinks(sheet, rest)
    addLink(sheet, rest, link.data)
  }
  for (const lost of area.difference(rest)) {
    for (const comment of commentsIn(sheet, lost)) moveComment(sheet, comment, { row, column })
  }
}
