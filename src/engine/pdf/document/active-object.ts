/** Keeps track of the object of a PDF file that is pressed, and of the one that receives typed text. */
import type { Point } from '../../common/graphics/matrix-2d'
import { removeSelection } from '../../word/blocks/container-selection'
import { getSelectionParagraphProps } from '../../word/blocks/property-queries'
import { textInterface } from '../../word/text/text-interface'
import type { DeleteDirection } from '../../word/text/typing/typing'
import { fieldNear } from './finger-reach'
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
  /** Object that receives typed text. Only one object is active at a time. */
  current: PdfPageObject | undefined = undefined
  /** Object whose comment was chosen in the list. Until something is pressed, a finger scrolls over it. */
  chosen: PdfPageObject | undefined = undefined
  /** Form field that was pressed. It becomes active if the pointer is also released on it. */
  pressedField: PdfPageObject | undefined = undefined
  /** Object under the mouse. */
  hovered: PdfPageObject | undefined = undefined
  /** Page that was pressed. Points of the drag and of the release are relative to it. */
  pressedPage: CPdfPage | undefined = undefined
  /** Whether the press also reaches a form field beside it, because it is a tap of a finger. */
  hasReach = false
  /** Whether a handle or a drawing tool is using the press. */
  isDrawing = false
  /** Whether the active field is left only for an undo or redo, so that the soft keyboard stays as it is. */
  isReplaying = false
}

/**
 * Makes an object the active one. The previous one is deactivated first. If a script of the form keeps the cursor in
 * it, for example because of a wrong entry, the previous object stays active.
 */
export function activateObject(document: CPdfDocument, object: PdfPageObject): void {
  const { active } = document
  if (active.current === object) return
  blurActiveObject(document)
  if (active.current) return
  active.current = object
  object.activate?.()
}

/**
 * Called when an object is pressed, or with undefined for a press beside all objects. The object becomes active, but a
 * form field only when the pointer is released. A script can prevent both by keeping the cursor in its field. With
 * `blursFirst`, the previous object is deactivated first.
 */
export function setMouseDownObject(document: CPdfDocument, object: PdfPageObject | undefined, blursFirst = true): void {
  const { active } = document
  if (object && object.page?.document !== document) return blurActiveObject(document)
  if (object && active.current === object) return
  if (blursFirst) blurActiveObject(document)
  active.pressedField = undefined
  if (blursFirst && active.current) return document.editor?.selectionChanged()
  document.editor?.viewer.file?.clearSelection()
  if (object?.layer === 'fields') active.pressedField = object
  else active.current = object
  if (object === active.current) object?.activate?.()
  document.editor?.selectionChanged()
}

/**
 * Deactivates the active object, which applies what was changed in it. Afterwards, a script of the form can have
 * activated a field again.
 */
export function blurActiveObject(document: CPdfDocument): void {
  const { active } = document
  const { current } = active
  if (!current) return
  current.input?.acceptComposed()
  active.current = undefined
  // The object may have been removed.
  if (current.page?.document === document) current.deactivate?.()
  if (current.text && active.current !== current) removeSelection(current.text)
  if (!active.current) hideCursor(document)
  refresh(document)
}

function hideCursor({ viewPort }: CPdfDocument): void {
  viewPort?.setCaret(undefined)
  viewPort?.clearSelection()
}

/** Deactivates the active object, even if a script of the form would keep the cursor there. */
export function leaveActiveObject(document: CPdfDocument): void {
  const { active } = document
  blurActiveObject(document)
  const { current } = active
  if (!current) return
  active.current = undefined
  current.page?.onObjectChanged(current)
  hideCursor(document)
  refresh(document)
}

/**
 * Runs an undo or redo while no field is active. Text that is being typed into a field becomes its value first, so that
 * both are undone together. Afterwards, the field is active again, and the user can go on typing.
 */
export function replayBesideField(document: CPdfDocument, replay: () => void): void {
  const { active, editor } = document
  const { current } = active
  // Reading an object can mark it as changed. Afterwards, only what the replay changes may be marked.
  refresh(document)
  // The selection of a drawing is restored by the history.
  if (!current?.input || current.drawing) return replay()
  active.isReplaying = true
  try {
    blurActiveObject(document)
    replay()
  } finally {
    active.isReplaying = false
  }
  if (!active.current && current.page?.document === document) {
    active.current = current
    current.resume?.()
  }
  editor?.selectionChanged()
  editor?.page?.caretMoved()
}

/** Called when the mouse moves over an object, or with undefined when it leaves all objects. */
export function hoverObject(document: CPdfDocument, object: PdfPageObject | undefined): void {
  const { active } = document
  const { hovered } = active
  if (hovered === object) return
  active.hovered = object
  // The object may have been removed.
  if (hovered?.page?.document === document) hovered.hover?.(false)
  object?.hover?.(true)
  refresh(document)
}

/** Handles a press on a page. Returns whether an object has used it. */
export function pressObjects(document: CPdfDocument, page: CPdfPage, press: PagePress): boolean {
  const { active, pageDrawings: drawings } = document
  active.chosen = undefined
  active.pressedPage = page
  active.isDrawing = drawings.takesPress(page, press)
  if (active.isDrawing) {
    drawings.press(page, press)
    return true
  }
  active.hasReach = press.isFinger && !press.isResting
  const object = objectOfPress(page, press)
  setMouseDownObject(document, object)
  if (pressed(document) === object) object?.press?.(press)
  return object !== undefined
}

function objectOfPress(page: CPdfPage, point: Point): PdfPageObject | undefined {
  return objectAt(page, point) ?? (page.document?.active.hasReach ? fieldNear(page, point) : undefined)
}

const pressed = ({ active }: CPdfDocument): PdfPageObject | undefined => active.pressedField ?? active.current

export function dragObjects(document: CPdfDocument, point: Point): void {
  const { isDrawing, pressedPage } = document.active
  if (isDrawing && pressedPage) document.pageDrawings.drag(pressedPage, point)
  else pressed(document)?.drag?.(point)
}

/** Handles the release of the pointer at `point` on `page`. */
export function releaseObjects(document: CPdfDocument, page: CPdfPage | undefined, point: Point): void {
  const { active, pageDrawings: drawings } = document
  if (active.isDrawing && active.pressedPage) {
    active.isDrawing = false
    return drawings.release(active.pressedPage, point)
  }
  const object = pressed(document)
  document.active.pressedField = undefined
  object?.release?.(point, page !== undefined && objectOfPress(page, point) === object)
  refresh(document)
}

/**
 * Called when a press must end without any effect, for example because the finger scrolls or the web view has taken
 * over the touch.
 */
export function cancelObjectPress(document: CPdfDocument): void {
  const { active, pageDrawings: drawings } = document
  const { pressedField } = active
  active.isDrawing = false
  active.pressedField = undefined
  drawings.cancel()
  // The field no longer looks pressed.
  if (pressedField) pressedField.page?.onObjectChanged(pressedField)
  refresh(document)
}

/** Removes what a delete key removes in the active object. Returns false if no object is active. */
export function removeFromActive(document: CPdfDocument, direction: DeleteDirection, byWord = false): boolean {
  const { current } = document.active
  if (!current) return false
  const right = current.layer === 'annotations' ? markingRight(document) : 'edit'
  doAction(document, PdfAction.Remove, () => current.remove(direction, byWord), { objects: [current], right })
  if (!current.page) blurActiveObject(document)
  return true
}

/** Selects everything in the active object. Returns false if there is no such object or nothing to select. */
export function selectAllInActive({ active }: CPdfDocument): boolean {
  return active.current?.selectAll?.() ?? false
}

/** Reports the formatting of the text that is being edited. */
export function sendParagraphState({ active, editor }: CPdfDocument): void {
  const props = active.current?.text && getSelectionParagraphProps(active.current.text)
  if (!props) return
  editor?.raise('zyl_canIncreaseIndent', true)
  editor?.raise('zyl_canDecreaseIndent', (props.Ind.Left ?? 0) > 0)
  editor?.raise('zyl_onTextDirection', props.Bidi ?? false)
  textInterface?.onParagraphProps(props)
}
