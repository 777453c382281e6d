import { selectDrawing, clearSelection } from '../../common/drawing/control/selection'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { Stale } from '../../common/drawing/objects/drawing-staleness'
import { Shape } from '../../common/drawing/objects/shape'
import { LaidOutText } from '../../common/drawing/shape-text/laid-out-text'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { NotesPage } from './notes-page'
import { isBody, placeholderOf } from './placeholders'
import type { Slide } from './slide'
import { drawingsOn } from './slide-drawings'

// In mm

/** Around the text of notes in their view. */
const notesMargin = 3
const notesHeight = 2000

/** The shape with the text of the notes; undefined where somebody has removed it. */
export function findNotesBody({ drawings }: NotesPage): Shape | undefined {
  const found = drawings.find(drawing => {
    const placeholder = placeholderOf(drawing)
    return placeholder !== undefined && isBody(placeholder)
  })
  return found instanceof Shape ? found : undefined
}

/** How wide the column is in which the text of the shape is edited; undefined for all but the text of notes. */
export function notesColumnOf({ parent, props }: Shape): number | undefined {
  const { ph } = props.nonVisual.nvPr
  const width = parent instanceof NotesPage && ph && isBody(ph) ? parent.presentation?.view?.notesWidth : undefined
  return width !== undefined && width > 0 ? width : undefined
}

const columnProps = new CTextBodyProps().share()
const identity = new Matrix2D()

/** Lays out the text of notes as their view shows it: in one column as wide as that, wherever it stands on the printed page. */
export function recalculateNotesBody(body: Shape, width: number, common: () => void): void {
  const isTextStale = (body.staleParts & (Stale.Content | Stale.TextTransform)) !== 0
  // Something is left to do, or the body would not be up to date afterwards.
  body.staleParts = (body.staleParts & ~(Stale.Content | Stale.TextTransform)) | Stale.Bounds
  common()
  Object.assign(body, { x: 0, y: 0, extX: width, extY: notesHeight, rot: 0 })
  body.setTransform(identity, identity)
  body.bounds = new DrawingBounds(0, 0, width, notesHeight)
  const { textContent: text } = body
  if (!text || !isTextStale) return
  const laidOut = body.shownText?.text === text ? body.shownText : new LaidOutText(text)
  const center = { x: notesMargin + width / 2, y: notesMargin + notesHeight / 2 }
  laidOut.layOut(columnProps, { center, width, height: notesHeight, angle: 0, isSideways: false })
  laidOut.place(body)
  body.shownText = laidOut
}

/** Lays the text of notes out again where their view has another width now. That is no change. */
export function layOutNotes(notes: NotesPage): Shape | undefined {
  const body = findNotesBody(notes)
  if (body && body.extX !== notesColumnOf(body)) {
    body.staleParts |= Stale.Content | Stale.TextTransform
    notes.changedDrawings.add(body)
  }
  notes.layOut()
  return body
}

/** The text of a slide's notes, laid out and with the cursor, for their view. Undefined for a slide without notes. */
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
