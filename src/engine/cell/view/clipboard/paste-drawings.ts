/*
 * Inserts copies of drawings from a slide or another sheet at the active cell. Both exported
 * functions lead to `pasteCopies`, which measures the box around all copies, moves that box to the
 * cell, and shifts it once more if earlier copies are in the way. The insertion is one action in
 * the history; recalculating the sheet's drawings and scrolling to the selection follow after it.
 */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { getPasteOffset } from '../../../common/drawing/control/commands/pasted-copies'
import { writeFrame } from '../../../common/drawing/control/commands/written-frame'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { copyFrame } from '../../../common/drawing/control/tracks/box-track'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { copyDrawings } from '../../../common/drawing/objects/shape/connector-ties'
import { copyAnchor, DrawingAnchor, turnedBox } from '../../model/drawings/drawing-anchor'
import type { BookView } from '../book/book-view'
import { mayInsertDrawings, placeAtCell, showSelected } from '../drawings/insert-drawings'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { isCopyOf } from './copied-workbook'

/** Pastes drawings of a slide at the active cell, and selects them. */
export function pasteDrawingsOfSlide(book: BookView, drawings: readonly GraphicObjectBase[]): void {
  pasteCopies(book, drawings, false)
}

/** Pastes drawings of a sheet at the active cell, and selects them. */
export function pasteDrawings(book: BookView, { sheet }: PastedSheet): void {
  pasteCopies(book, sheet.drawings.list, isCopyOf(book.workbook, sheet.workbook.coreProps.props))
}

/**
 * Inserts copies of drawings. They keep their sizes and the distances between them, even if the cells have other sizes
 * here. They are moved a little if they would cover earlier copies.
 */
function pasteCopies(book: BookView, drawings: readonly GraphicObjectBase[], isFromHere: boolean): void {
  const objects = drawingObjectsOf(book)
  const { controller, sheet } = objects
  // Leaves before the action starts, so a refused paste changes nothing and adds nothing to the
  // history.
  if (!mayInsertDrawings(objects)) return
  objects.layOutAll()
  book.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const copies = copyDrawings(drawings)
    // `boxAround` reads positions, sizes and rotations, so the copies are recalculated first.
    for (const copy of copies) copy.recalculate()
    const { left, top, ...size } = boxAround(copies)
    const { x, y } = placeAtCell(objects, size)
    // Every copy moves by the same distance. If the box begins at 5, 5, a drawing at 15, 50 lands
    // 10 to the right of the box's new corner and 45 below it.
    const frames = copies.map(copy => ({
      ...copyFrame(copy),
      kind: copy.kind,
      x: copy.x - left + x,
      y: copy.y - top + y,
    }))
    const isRightToLeft = objects.places?.isRightToLeft === true
    // There is one offset for all copies, because separate ones would change the distances between
    // them.
    const offset = getPasteOffset(sheet.drawings.list, frames, { isRightToLeft })
    clearSelection(controller)
    copies.forEach((copy, i) => {
      const frame = frames[i]!
      writeFrame(copy, { ...frame, x: frame.x + (isRightToLeft ? -offset : offset), y: frame.y + offset })
      copy.recalculate()
      // Copies and originals are matched by index, so `copies` must have the order of `drawings`.
      const anchor = drawings[i]?.drawingBase
      if (anchor instanceof DrawingAnchor) copy.drawingBase = copyAnchor(anchor, copy)
      objects.insertDrawing(copy)
    })
    // A second loop, so that all copies are on the sheet before the first `onPasted` runs. A copy
    // may be deleted by then, and such a copy must not be selected.
    for (const copy of copies) {
      copy.onPasted?.(isFromHere)
      if (!copy.deleted) selectDrawing(controller, copy, 0)
    }
  })
  objects.recalculate()
  showSelected(objects)
}

/** Returns the area that the drawings cover together. */
function boxAround(drawings: readonly GraphicObjectBase[]) {
  // Turned drawings count with the area they really cover: 60 by 10 at 40, 50, turned by a
  // quarter, gives 10 by 60 at 65, 25.
  const boxes = drawings.map(({ x, y, extX, extY, rot }) => turnedBox({ x, y, width: extX, height: extY }, rot))
  const left = Math.min(...boxes.map(({ x }) => x))
  const top = Math.min(...boxes.map(({ y }) => y))
  const right = Math.max(...boxes.map(({ x, width }) => x + width))
  const bottom = Math.max(...boxes.map(({ y, height }) => y + height))
  return { left, top, width: right - left, height: bottom - top }
}
