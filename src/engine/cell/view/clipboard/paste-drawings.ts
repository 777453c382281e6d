import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { getPasteOffset } from '../../../common/drawing/control/commands/pasted-copies'
import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { copyFrame } from '../../../common/drawing/control/tracks/box-track'
import { writeFrame } from '../../../common/drawing/control/commands/written-frame'
import { copyDrawings } from '../../../common/drawing/objects/shape/connector-ties'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { AnchorKind, type CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { copyAnchor } from '../../model/drawings/drawing-anchor'
import { anchorOf, insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import type { BookView } from '../book/book-view'
import { placeAtCell, showSelected, mayInsertDrawings } from '../drawings/insert-drawings'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'
import { isCopyOf } from './copied-workbook'

function boxAround(drawings: readonly GraphicObjectBase[]): { left: number; top: number; width: number } {
  const left = Math.min(...drawings.map(({ x }) => x))
  const right = Math.max(...drawings.map(({ x, extX }) => x + extX))
  return { left, top: Math.min(...drawings.map(({ y }) => y)), width: right - left }
}

/** Pastes drawings of a slide at the active cell, and selects them. The distances between them are kept. */
export function pasteDrawingsOfSlide(book: BookView, drawings: readonly GraphicObjectBase[]): void {
  const objects = drawingObjectsOf(book)
  const { controller } = objects
  if (!mayInsertDrawings(objects)) return
  const { model } = book.activeSheetView
  model.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const copies = copyDrawings(drawings)
    for (const copy of copies) copy.recalculate()
    const { left, top, width } = boxAround(copies)
    const { x, y } = placeAtCell(objects, model.selection.activeCell, width)
    clearSelection(controller)
    for (const copy of copies) {
      writeFrame(copy, { ...copyFrame(copy), x: copy.x - left + x, y: copy.y - top + y })
      copy.recalculate()
      objects.insertDrawing(copy)
      copy.onPasted?.(false)
      selectDrawing(controller, copy, 0)
    }
  })
  objects.recalculate()
  showSelected(objects)
}

/**
 * Pastes drawings at the active cell, and selects them. The distances between them are kept. They are moved a little if
 * they would cover earlier copies.
 */
export function pasteDrawings(book: BookView, { sheet }: PastedSheet): void {
  const objects = drawingObjectsOf(book)
  const { controller } = objects
  if (!mayInsertDrawings(objects)) return
  const { model } = book.activeSheetView
  const { activeCell } = model.selection
  const sources = sheet.drawings.list.map(anchorOf)
  const first = (name: 'fromRow' | 'fromCol' | 'posX' | 'posY'): number =>
    Math.min(...sources.map(({ coords }) => coords[name] ?? 0))
  const last = (...names: readonly ('fromRow' | 'toRow' | 'fromCol' | 'toCol')[]): number =>
    Math.max(...sources.flatMap(({ coords }) => names.map(name => coords[name] ?? 0)))
  // At the end of the sheet, the drawings are placed before the active cell.
  const rowOffset = Math.min(activeCell.row - first('fromRow'), lastSheetRow - last('fromRow', 'toRow'))
  const columnOffset = Math.min(activeCell.column - first('fromCol'), lastSheetColumn - last('fromCol', 'toCol'))
  const [firstX, firstY] = [first('posX'), first('posY')]

  const movedCoords = (kind: AnchorKind, source: Readonly<CAnchorCoords>): Readonly<CAnchorCoords> => {
    const coords = source.copy()
    if (kind === AnchorKind.Absolute) {
      const { x, y } = placeAtCell(objects, activeCell, coords.extX ?? 0)
      Object.assign(coords, { posX: x + (coords.posX ?? 0) - firstX, posY: y + (coords.posY ?? 0) - firstY })
    }
    for (const name of ['fromRow', 'toRow'] as const) if (coords[name] !== undefined) coords[name] += rowOffset
    for (const name of ['fromCol', 'toCol'] as const) if (coords[name] !== undefined) coords[name] += columnOffset
    return coords.share()
  }

  model.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const others = [...model.drawings.list]
    const copies = copyDrawings(sheet.drawings.list)
    sources.forEach((source, i) => {
      const copy = copies[i]
      if (!copy) return
      const anchor = copyAnchor(source, copy)
      anchor.coords = movedCoords(anchor.kind, anchor.coords)
      copy.drawingBase = anchor
      insertDrawingIntoSheet(model, copy)
    })
    objects.layOutAll()
    const move = (across: number, down: number): void => {
      for (const copy of copies) {
        writeFrame(copy, { ...copyFrame(copy), x: copy.x + across, y: copy.y + down })
        copy.recalculate()
        anchorOf(copy).cellsFromBounds()
      }
    }
    if (new Set(sources.map(({ kind }) => kind === AnchorKind.Absolute)).size > 1) {
      // Both kinds of anchors only have the first cell of the sheet in common, to which they have kept their distances.
      const { left, top, width } = boxAround(copies)
      const { x, y } = placeAtCell(objects, activeCell, width)
      move(x - left, y - top)
    }
    const isRightToLeft = objects.places?.isRightToLeft === true
    const pasteOffset = getPasteOffset(others, copies, { isRightToLeft })
    if (pasteOffset > 0) move(isRightToLeft ? -pasteOffset : pasteOffset, pasteOffset)
    clearSelection(controller)
    const isFromHere = isCopyOf(model.workbook, sheet.workbook.coreProps.props)
    for (const copy of copies) {
      copy.onPasted?.(isFromHere)
      if (!copy.deleted) selectDrawing(controller, copy, 0)
    }
  })
  objects.recalculate()
  showSelected(objects)
}
