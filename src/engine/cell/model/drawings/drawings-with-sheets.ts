/** Copies drawings with their sheet, and lists them for the workbook. */
import { copyDrawings } from '../../../common/drawing/objects/shape/connector-ties'
import { registerWorkbookSeams } from '../book/workbook-seams'
import { registerSheetPart } from '../sheet-parts'
import { copyAnchor } from './drawing-anchor'
import { anchorOf, insertDrawingIntoSheet } from './sheet-drawings'

registerWorkbookSeams({
  getDrawings: ({ sheets }) =>
    sheets.flatMap(({ id: sheetId, drawings }) =>
      drawings.list.map(drawing => ({ id: drawing.id, sheetId, refresh: () => drawing.onParentChanged() })),
    ),
})

registerSheetPart({
  copyRecorded(source, target) {
    const { list } = source.drawings
    copyDrawings(list).forEach((copy, i) => {
      // Copies are matched to their originals by index, so this relies on `copyDrawings` keeping
      // the order of the list. The anchor is set before the insertion, so the copy arrives there
      // already tied to its cells.
      const drawing = list[i]
      if (drawing) copy.drawingBase = copyAnchor(anchorOf(drawing), copy)
      insertDrawingIntoSheet(target, copy)
    })
  },
  finishOpened({ drawings }) {
    // The flag is cleared before the drawings are told, so a second call does nothing and they
    // hear of their placement once.
    if (!drawings.isBeingRead) return
    drawings.isBeingRead = false
    drawings.tellPlaced(drawings.list, true)
  },
  placed: ({ drawings }, isThere) => drawings.tellPlaced(drawings.list, isThere),
})
