import { selectDrawing, clearSelection } from '../../common/drawing/control/selection/selection'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { Stale } from '../../common/drawing/objects/drawing-staleness'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { LaidOutText } from '../../common/drawing/shape-text/laid-out-text'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { findNotesBody, NotesPage } from './notes-page'
import { isBody } from './placeholders'
import type { Slide } from './slide'
import { drawingsOn } from './slide-drawings'

/** Margin around the notes text in its view, in mm. */
const notesMargin = 3
/** Height of the column in which notes text is laid out, in mm. */
const notesHeight = 2000

/**
 * Returns the width of the column in which notes text is edited, in mm. Undefined for all other shapes, and if the
 * presentation has no view.
 */
export function notesColumnOf({ parent, props }: Shape): number | undefined {
  const { ph } = props.nonVisual.nvPr
  const width = parent instanceof NotesPage && ph && isBody(ph) ? parent.presentation?.view?.notesWidth : undefined
  return width !== undefined && width > 0 ? width : undefined
}

const columnProps = new CTextBodyProps().share()
const identity = new Matrix2D()

/** Lays out notes text for its view: in one column of the given width, wherever the shape is on the printed page. */
export function recalculateNotesBody(body: Shape, width: number, common: () => void): void {
  const isTextStale = (body.staleParts & (Stale.Content | Stale.TextTransform)) !== 0
  // The bounds stay marked, because `common` does nothing for a shape without stale parts.
  body.staleParts = (body.staleParts & ~(Stale.Content | Stale.TextTransform)) | Stale.Bounds
  common()
  Object.assign(body, { x: 0, y: 0, extX: width, extY: notesHeight, rot: 0 })
  body.setTransform(identity, identity)
  body.bounds = new DrawingBounds(0, 0, width, notesHeight)
  // The view has a prompt of its own. This one is left if the notes were laid out for the printed page before.
  body.shownPrompt = undefined
  const { textContent: text } = body
  if (!text || !isTextStale) return
  const laidOut = body.shownText?.text === text ? body.shownText : new LaidOutText(text)
  const center = { x: notesMargin + width / 2, y: notesMargin + notesHeight / 2 }
  laidOut.layOut(columnProps, { center, width, height: notesHeight, angle: 0, isSideways: false })
  laidOut.place(body)
  body.shownText = laidOut
}

/** Lays out the notes text again if the width of its view has changed. This is not a change of the document. */
export function layOutNotes(notes: NotesPage): Shape | undefined {
  const body = findNotesBody(notes)
  if (body && body.extX !== notesColumnOf(body)) {
    body.staleParts |= Stale.Content | Stale.TextTransform
    notes.changedDrawings.add(body)
  }
  notes.layOut()
  return body
}

/**
 * Returns the notes text of a slide for its view, laid out and with the cursor. Undefined if the slide has no notes or
 * their text has been removed.
 */
export function prepareNotesBody({ editedNotes: notes }: Slide): Shape | undefined {
  const body = notes && findNotesBody(notes)
  if (!body) return undefined
  const { controller } = drawingsOn(notes)
  if (controller.activeText !== body) {
    clearSelection(controller)
    selectDrawing(controller, body, 0)
    if (body.textContent) controller.activeText = body
  }
  notes.layOut()
  return body
}
