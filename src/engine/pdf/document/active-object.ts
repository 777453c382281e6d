/** Which object of a PDF file is pressed, and which one gets what is typed. */
import type { Point } from '../../common/graphics/matrix-2d'
import { isSelectionEmpty, removeSelection } from '../../word/blocks/container-selection'
import { getSelectionParagraphProps } from '../../word/blocks/property-queries'
import { textInterface } from '../../word/text/text-interface'
import type { DeleteDirection } from '../../word/text/typing/typing'
import { doAction, markingRight, refresh } from './history-actions'
import { objectAt, type PagePress, type PdfPageObject } from './page-object'
import { PdfAction } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'
import type { CPdfPage } from './pdf-page'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    zyl_canIncreaseIndent: [can: boolean]
    zyl_canDecreaseIndent: [can: boolean]
    zyl_onTextDirection: [isRightToLeft: boolean]
  }
}

export class ActiveObjects {
  /** It gets what is typed. Only one is active at a time. */
  current: PdfPageObject | undefined = undefined
  /** The pointer went down on this field, which becomes active when it is let go there. */
  pressedField: PdfPageObject | undefined = undefined
  /** The mouse is over it. */
  hovered: PdfPageObject | undefined = undefined
  /** Where the pointer went down; points of the drag and the release are those of this page. */
  pressedPage: CPdfPage | undefined = undefined
  /** A handle or a drawing tool has taken the press. */
  isDrawing = false
}

/** An object becomes active, in place of the one that is. */
export function activateObject(document: CPdfDocument, object: PdfPageObject): void {
  const { active } = document
  if (active.current === object) return
  blurActiveObject(document)
  active.current = object
  object.activate?.()
}

/** The pointer goes down on an object, or beside all. Fields wait until it is let go. */
export function setMouseDownObject(document: CPdfDocument, object: PdfPageObject | undefined, blursFirst = true): void {
  const { active } = document
  if (object && object.page?.document !== document) return blurActiveObject(document)
  if (object && active.current === object) return
  if (blursFirst) blurActiveObject(document)
  active.pressedField = undefined
  document.editor?.viewer.file?.clearSelection()
  if (object?.layer === 'fields') active.pressedField = object
  else active.current = object
  if (object === active.current) object?.activate?.()
  document.editor?.selectionChanged()
}

/** The active object gives up what is typed, and what was changed in it counts. */
export function blurActiveObject(document: CPdfDocument): void {
  const { active } = document
  const { current } = active
  if (!current) return
  active.current = undefined
  // It may have been removed.
  if (current.page?.document === document) current.deactivate?.()
  if (current.text) removeSelection(current.text)
  document.viewPort?.setCaret(undefined)
  document.viewPort?.clearSelection()
  refresh(document)
}

/** The mouse comes over an object, or leaves all of them. */
export function hoverObject(document: CPdfDocument, object: PdfPageObject | undefined): void {
  const { active } = document
  const { hovered } = active
  if (hovered === object) return
  active.hovered = object
  // It may have been removed.
  if (hovered?.page?.document === document) hovered.hover?.(false)
  object?.hover?.(true)
  refresh(document)
}

/** True when an object has taken the press. */
export function pressObjects(document: CPdfDocument, page: CPdfPage, press: PagePress): boolean {
  const { active, pageDrawings: drawings } = document
  active.pressedPage = page
  active.isDrawing = drawings.takesPress(page, press)
  if (active.isDrawing) {
    drawings.press(page, press)
    return true
  }
  const object = objectAt(page, press)
  setMouseDownObject(document, object)
  object?.press?.(press)
  return object !== undefined
}

const pressed = ({ active }: CPdfDocument): PdfPageObject | undefined => active.pressedField ?? active.current

export function dragObjects(document: CPdfDocument, point: Point): void {
  const { isDrawing, pressedPage } = document.active
  if (isDrawing && pressedPage) document.pageDrawings.drag(pressedPage, point)
  else pressed(document)?.drag?.(point)
}

/** `page` and `point` are where the pointer is let go. */
export function releaseObjects(document: CPdfDocument, page: CPdfPage | undefined, point: Point): void {
  const { active, pageDrawings: drawings } = document
  if (active.isDrawing && active.pressedPage) {
    active.isDrawing = false
    return drawings.release(active.pressedPage, point)
  }
  const object = pressed(document)
  document.active.pressedField = undefined
  object?.release?.(point, page !== undefined && objectAt(page, point) === object)
  refresh(document)
}

/** The web view has taken the finger away: it was as if there had been no press. */
export function cancelObjectPress({ active, pageDrawings: drawings }: CPdfDocument): void {
  active.isDrawing = false
  active.pressedField = undefined
  drawings.cancel()
}

/** What the delete keys take away. Answers whether there was an object for it. */
export function removeFromActive(document: CPdfDocument, direction: DeleteDirection, byWord = false): boolean {
  const { current } = document.active
  if (!current) return false
  const effect = current.layer === 'annotations' ? markingRight(document) : 'edit'
  doAction(document, PdfAction.Remove, () => current.remove(direction, byWord), { objects: [current], effect })
  if (!current.page) blurActiveObject(document)
  return true
}

/** False when no object is active, or nothing in it can be selected. */
export function selectAllInActive({ active }: CPdfDocument): boolean {
  return active.current?.selectAll?.() ?? false
}

/** What the active object has for the clipboard. */
export function hasSelectedContent({ active }: CPdfDocument): boolean {
  const { current } = active
  if (!current) return false
  return current.text ? !isSelectionEmpty(current.text) : current.layer === 'drawings'
}

/** Tells the screens how the text that is written into looks. */
export function sendParagraphState({ active, editor }: CPdfDocument): void {
  const props = active.current?.text && getSelectionParagraphProps(active.current.text)
  if (!props) return
  editor?.raise('zyl_canIncreaseIndent', true)
  editor?.raise('zyl_canDecreaseIndent', (props.Ind.Left ?? 0) > 0)
  editor?.raise('zyl_onTextDirection', props.Bidi ?? false)
  textInterface?.onParagraphProps(props)
}
