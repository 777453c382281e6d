/** Pasting drawings. They stay on their page, upright, and beside earlier copies. */
import { copyStep, getPasteOffset } from '../../common/drawing/control/commands/pasted-copies'
import type { Room } from '../../common/drawing/control/commands/fit-drawing'
import { gap, placeInRows } from '../../common/drawing/control/commands/place-in-rows'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { copyFrame } from '../../common/drawing/control/tracks/box-track'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { copyDrawings } from '../../common/drawing/objects/shape/connector-ties'
import type { Point } from '../../common/graphics/matrix-2d'
import { setMouseDownObject } from '../document/active-object'
import { doAction } from '../document/history-actions'
import { pageInMillimetres, shownSizeInMillimetres } from '../document/page-transforms'
import { PdfAction } from '../document/pdf-dfh'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'
import { insert, wayToPress } from './insert-drawings'
import { movesToFreePlaces } from './pasted-places'
import type { Box } from './places'
import { turnAsShown, turnOntoPage } from './turned-drawings'

/**
 * Pastes drawings at the point of a long press, or else at the position where they were copied, or slightly beside the
 * originals. They always stay within the page. `hasText` says that the text that was copied with them is already at the
 * point of the press.
 */
export function pasteDrawings(
  document: CPdfDocument,
  page: CPdfPage,
  drawings: readonly GraphicObjectBase[],
  hasText = false,
): boolean {
  if (drawings.length === 0) return false
  const { pageDrawings } = document
  const { controller } = pageDrawings
  setMouseDownObject(document, undefined)
  const isDone = doAction(document, PdfAction.Drawings, () => {
    const copies = copyDrawings(drawings)
    clearSelection(controller)
    for (const copy of copies) {
      pageDrawings.insertDrawing(copy, page.index)
      copy.recalculate()
    }
    turnOntoPage(copies, page)
    moveToFreePlaces(document, page, copies, hasText ? undefined : wayToPress(document, boxesOf(copies)))
    for (const copy of copies) selectDrawing(controller, copy, page.index)
    return true
  })
  pageDrawings.selectionChanged()
  return isDone
}

const boxesOf = (drawings: readonly GraphicObjectBase[]): readonly Box[] =>
  drawings.map(({ bounds: { x, y, w: width, h: height } }) => ({ x, y, width, height }))

/**
 * Moves new drawings on a page by `way`, in mm, or as far as they stay on the page and don't hide earlier ones. Must be
 * called in an action.
 */
export function moveToFreePlaces(
  document: CPdfDocument,
  page: CPdfPage,
  drawings: readonly GraphicObjectBase[],
  way?: Point,
): void {
  const others = document.pageDrawings.getDrawings(page.index).filter(drawing => !drawings.includes(drawing))
  const framesAt = (moves: readonly Point[]) =>
    drawings.map(({ kind, x, y, extX, extY }, index) => {
      const { x: across, y: down } = moves[index]!
      return { kind, x: x + across, y: y + down, extX, extY }
    })
  const isTaken = (moves: readonly Point[]): boolean => getPasteOffset(others, framesAt(moves)) > 0
  const moves = movesToFreePlaces(boxesOf(drawings), { way, page: pageInMillimetres(page), step: copyStep, isTaken })
  for (const [index, { x, y }] of framesAt(moves).entries()) {
    const drawing = drawings[index]!
    if (x !== drawing.x || y !== drawing.y) writeFrame(drawing, { ...copyFrame(drawing), x, y })
  }
}

/**
 * Inserts drawings without places of their own: below each other, and below `text` if they were copied together. The
 * text is moved up if there is no room below it. Without a text, drawings that don't fit below each other are also placed
 * beside each other, and reduced if necessary.
 */
export function insertColumn(
  document: CPdfDocument,
  page: CPdfPage,
  drawings: readonly GraphicObjectBase[],
  text?: GraphicObjectBase,
): boolean {
  return insert(document, page, drawings, () => {
    const column = text ? [text, ...drawings] : drawings
    turnAsShown(column, page)
    placeInColumn(column, shownSizeInMillimetres(page), text !== undefined)
    turnOntoPage(column, page)
    moveToFreePlaces(document, page, column)
  })
}

/**
 * Places drawings below each other on a page of this size. They begin where the first one is if `isFromFirst` is true,
 * and are around its centre otherwise.
 */
function placeInColumn(column: readonly GraphicObjectBase[], size: Room, isFromFirst: boolean): void {
  for (const drawing of column) drawing.recalculate()
  const height = column.reduce((sum, { extY }) => sum + extY + gap, -gap)
  const canShrink = !isFromFirst && column.every(({ kind }) => kind !== 'tableFrame')
  if (canShrink && height > size.height) return placeInRows(column, size)
  const { y: first, extY } = column[0]!
  const top = isFromFirst ? first : first + (extY - height) / 2
  let y = Math.max(0, Math.min(top, size.height - height))
  for (const drawing of column) {
    // If the page isn't high enough, the last ones cover others.
    writeFrame(drawing, { ...copyFrame(drawing), y: Math.min(y, Math.max(0, size.height - drawing.extY)) })
    drawing.recalculate()
    y += drawing.extY + gap
  }
}
