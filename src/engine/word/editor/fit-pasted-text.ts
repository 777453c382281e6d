import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { PastedText } from '../../common/binary/word/paste-reader'
import { findCursorPlace } from '../document/held-view'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import type { WordDrawingsManager } from '../drawings/drawings-manager'
import { fitDrawing } from '../drawings/fit-drawing'
import { roomOnPage } from '../drawings/insert-drawing'
import { Table } from '../tables/table'
import { scaleTable } from '../tables/table-sizes'

/**
 * Makes tables and inline drawings smaller that were copied from larger pages, and returns the text. They may reach
 * into the margin, as they can where they were copied, but not beyond the paper, where nobody sees them.
 */
export function fitPastedText(text: PastedText, manager: WordDrawingsManager): PastedText {
  const room = roomOnPage(manager)
  const { page, text: frame } = manager.layout.pageBoxOf(findCursorPlace(manager.document)?.page ?? 0)
  const widest = room.width + page.right - frame.right
  const highest = Math.max(room.height, frame.bottom - frame.top)
  runWithoutHistory(() => {
    for (const table of text.content) {
      if (!(table instanceof Table)) continue
      const width = table.grid.reduce((sum, column) => sum + column, 0)
      if (width > widest && room.width > 0) scaleTable(table, room.width / width, 1)
    }
    for (const drawing of allDrawings(text.document)) {
      const graphic = graphicOf(drawing)
      const { extX = 0, extY = 0 } = graphic?.getFrame() ?? {}
      if (!graphic || !drawing.isInline || (extX <= widest && extY <= highest)) continue
      fitDrawing(graphic, room)
      drawing.onDrawingResized()
    }
  })
  const { readWithChanges } = text
  if (!readWithChanges) return text
  const readFitting = (): PastedText | undefined => {
    const pastedText = readWithChanges()
    return pastedText && fitPastedText(pastedText, manager)
  }
  return { ...text, readWithChanges: readFitting }
}
