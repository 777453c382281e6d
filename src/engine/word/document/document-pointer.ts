import type { PagePoint } from '../../common/page/view-port'
import type { CBlockContainer } from '../blocks/block-container'
import { moveCursorToEnd, moveCursorToStart } from '../blocks/container-cursor'
import { isPointInSelection, nearestColumnTo } from '../blocks/container-hit-tests'
import { selectedDrawings } from '../blocks/container-selection'
import { moveCursorToPoint, PointerSelection, type TextPress } from '../blocks/pointer-selection'
import { nearestPointIn, onLaidOutPage } from '../controls/control-place'
import type { CInlineContentControl } from '../controls/inline-control'
import { layOutToPage } from '../layout/layout-slices'
import { setCurrentPart } from '../sections/header-footer-controller'
import { selectNotesBetween } from '../sections/notes/note-selection'
import { DocPosType, type DocPosEdge } from '../text/block-element'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { Jc } from '../text/props/paragraph-props'
import { ActionFlag, request } from './actions'
import { addParagraphsDownTo } from './click-and-type'
import { extendSelectionOverFields } from './commands/cursor-commands'
import { enterHeaderFooter, leaveToBody } from './commands/header-footer-commands'
import { filledControl } from './control-rights'
import type { Document } from './document'
import { enterFormAt, keepSelectionIn } from './form-filling'
import { columnAt } from './document-positions'
import { currentText, makeTextCurrent } from './position-types'
import { notesWithCursor, selectedTexts } from './selected-texts'
import { leaveProtectedMark } from './touched-range'

interface PointerPress extends TextPress {
  /**
   * Whether a mouse was used. Only a mouse can add paragraphs below the text, because fingers would do so by mistake.
   */
  readonly isMouse?: boolean
}

/** Handles presses and drags of a finger or a mouse on the text of a document. Points are in mm on a page. */
export class DocumentPointer {
  private readonly document: Document
  private selection: PointerSelection | undefined = undefined
  /** Form field that is being filled in. A drag selects only text inside it. */
  private form: CInlineContentControl | undefined = undefined
  /** Point of a press inside the selection, which is kept until the pointer moves or is released. */
  private waiting: PagePoint | undefined = undefined
  /** Whether a double press has entered or left a header or footer. The next press then counts as the first one. */
  private hasChangedPart = false

  constructor(document: Document) {
    this.document = document
  }

  /** Whether the pointer is down. */
  get isPressed(): boolean {
    return this.selection !== undefined || this.waiting !== undefined
  }

  /**
   * Leaves a header or footer if the point is in the body and the text isn't edited, so that one press is enough to
   * reach a form or a word. Must be called before `down`.
   */
  approach(point: PagePoint): void {
    const { document } = this
    const isLeaving = document.isBeingRead && document.cursor.type === DocPosType.HdrFtr
    if (isLeaving && !marginAt(document, point)) leaveToBody(document)
  }

  down(point: PagePoint, { presses: count = 1, extend = false, reach, isMouse = false }: PointerPress = {}): void {
    const { document } = this
    this.hasChangedPart &&= count > 2
    const presses = this.hasChangedPart ? count - 2 : count
    layOutToPage(document, point.page)
    if (isMouse && presses === 2 && isBelowText(document, point)) {
      addParagraphsDownTo(document, alignmentAt(document, point), point.y)
      return
    }
    const margin = marginAt(document, point)
    const isHeaderEdited = document.cursor.type === DocPosType.HdrFtr
    const hasText = margin && document.headersFooters.pages.get(point.page)?.[margin] !== undefined
    const entersEmptyMargin = isHeaderEdited && margin !== undefined && !hasText && !extend
    if (presses === 1 && !extend && !entersEmptyMargin && isPointInSelectedText(document, point)) {
      this.waiting = point
      return
    }
    // A single press doesn't affect a part of the page that is shown pale.
    const affectsPart = presses === 2 || (document.isFillingForms && hasText)
    if (entersEmptyMargin || (affectsPart && isHeaderEdited !== (margin !== undefined))) {
      if (!margin) leaveToBody(document)
      else if (!enterHeaderFooter(document, point.page, margin)) return
      this.hasChangedPart = presses === 2 && !document.isBeingRead
      return this.begin(point, document.isBeingRead ? { presses, reach } : {})
    }
    if (isHeaderEdited && !margin) return
    this.begin(point, { presses, extend, reach })
  }

  private begin(point: PagePoint, press: TextPress): void {
    const { document } = this
    if (selectedDrawings(currentText(document))) document.drawings?.leave()
    if (press.extend && this.extendFromNote(point)) return
    if (selectedTexts(document).length > 1) document.removeSelection()
    const text = chooseText(document, point)
    this.selection = new PointerSelection(text)
    this.form = undefined
    this.selection.press(point.x, point.y, columnOfText(document, text, point), press, () => {
      enterFormAt(document, point)
      // The word or paragraph that is selected next can extend beyond the form field.
      this.form = filledControl(document)
    })
    this.form ??= filledControl(document)
    this.show()
  }

  /** Extends the selection to another note. Returns false if that isn't possible. */
  private extendFromNote(point: PagePoint): boolean {
    const { document } = this
    const holder = notesWithCursor(document)
    const begun = holder?.selectedFrom ?? holder?.current
    const selection = begun && new PointerSelection(begun)
    if (!selection || !moveToOtherNote(document, selection, point)) return false
    this.selection = selection
    this.show()
    return true
  }

  move(pagePoint: PagePoint): void {
    const { document, waiting } = this
    this.waiting = undefined
    if (waiting) this.begin(waiting, {})
    const { selection, form } = this
    const point = form ? pointInForm(form, pagePoint) : pagePoint
    if (!selection || !point) return
    layOutToPage(document, point.page)
    if (!moveToOtherNote(document, selection, point)) {
      const { container } = selection
      selection.move(point.x, point.y, columnOfText(document, container, point))
    }
    this.show()
  }

  up(): void {
    const { waiting } = this
    this.waiting = undefined
    if (waiting) this.begin(waiting, {})
    if (this.form) keepSelectionIn(this.form)
    this.release()
    extendSelectionOverFields(this.document)
    leaveProtectedMark(this.document)
    request(this.document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface | ActionFlag.UpdateRulers)
  }

  /** Moves the cursor to a point whose menu opens, unless the point is in the selection. */
  pressForMenu(point: PagePoint): void {
    this.down(point)
    if (this.waiting) this.cancel()
    else this.up()
  }

  /** Ends the press without its effect. */
  cancel(): void {
    this.waiting = undefined
    this.release()
  }

  private release(): void {
    this.selection?.release()
    this.selection = this.form = undefined
    currentText(this.document).selection.isInProgress = false
  }

  /** Begins to drag the handle at one end of the selection. The other end remains in place. */
  grabHandle(edge: DocPosEdge): void {
    const { document } = this
    const texts = selectedTexts(document)
    const text = edge === 'start' ? texts.at(-1) : texts[0]
    this.selection = new PointerSelection(text ?? currentText(document))
    this.selection.grabHandle(edge)
    this.form = filledControl(document)
  }

  private show(): void {
    request(this.document, ActionFlag.UpdateSelection)
  }
}

function pointInForm(form: CInlineContentControl, point: PagePoint): PagePoint | undefined {
  const nearest = nearestPointIn(form, onLaidOutPage(containerOf(form.paragraph?.parent), point))
  return nearest && { ...nearest, page: point.page }
}

/**
 * Extends the selection from the note in which it began to the note at a point, or back. Returns false if it remains in
 * one text.
 */
function moveToOtherNote(document: Document, selection: PointerSelection, point: PagePoint): boolean {
  const holder = notesWithCursor(document)
  const begun = holder?.notes.find(note => note === selection.container)
  if (!holder || !begun) return false
  const found = noteAt(document, point)
  const reached = holder.notes.find(note => note === found) ?? holder.current ?? begun
  const direction = selectNotesBetween(holder, begun, reached)
  if (reached === begun) return false
  selection.leave(direction)
  if (direction > 0) moveCursorToStart(reached)
  else moveCursorToEnd(reached, { selectFromEnd: true })
  moveCursorToPoint(reached, point.x, point.y, columnOfText(document, reached, point), { extend: true })
  reached.selection.isInProgress = true
  return true
}

/** Whether a drawing is selected as a whole, without a cursor in its text. */
export function isDrawingSelected(document: Document): boolean {
  return selectedDrawings(currentText(document))?.isEditingText() === false
}

/** Returns the text at a point, even if another one is being edited. */
export function textAt(document: Document, point: PagePoint): CBlockContainer {
  const margin = marginAt(document, point)
  const part = margin && document.headersFooters.pages.get(point.page)?.[margin]
  return part?.content ?? noteAt(document, point) ?? document
}

/** Returns the index of the column of a text at a point. */
export function columnOfText(document: Document, text: CBlockContainer, { x, y, page }: PagePoint): number {
  return text === document ? columnAt(document, x, y, page) : nearestColumnTo(text, x, y, page)
}

export function isPointInSelectedText(document: Document, point: PagePoint): boolean {
  const texts = selectedTexts(document)
  const note = noteAt(document, point)
  const text = note || notesWithCursor(document) ? texts.find(selectedText => selectedText === note) : texts[0]
  return text !== undefined && isPointInSelection(text, point.x, point.y, columnOfText(document, text, point))
}

/** Returns the margin that contains a point, or undefined if the point is in the body. */
function marginAt({ headersFooters }: Document, { y, page }: PagePoint): 'header' | 'footer' | undefined {
  const limits = headersFooters.getBodyLimits(page)
  return limits && (y < limits.top ? 'header' : y > limits.bottom ? 'footer' : undefined)
}

/**
 * Returns the text at which a press is aimed, and makes it current. While a header or footer is edited, only headers
 * and footers are possible.
 */
function chooseText(document: Document, point: PagePoint): CBlockContainer {
  const { cursor, headersFooters } = document
  const text = currentText(document)
  if (cursor.type === DocPosType.HdrFtr) {
    const margin = marginAt(document, point)
    const part = margin && headersFooters.pages.get(point.page)?.[margin]
    if (!part || (part.content === text && headersFooters.currentPage === point.page)) return text
    document.removeSelection()
    setCurrentPart(part, point.page)
    return part.content
  }
  const next = noteAt(document, point) ?? document
  if (next !== text || cursor.type === DocPosType.DrawingObjects) document.removeSelection()
  makeTextCurrent(document, next)
  return next
}

function noteAt({ footnotes, endnotes }: Document, { x, y, page }: PagePoint): CBlockContainer | undefined {
  if (footnotes.isPointInArea(x, y, page)) return footnotes.noteAt(x, y, page)?.note
  return endnotes.isPointInArea(x, y, page) ? endnotes.noteAt(x, y, page)?.note : undefined
}

function isBelowText({ columns, flow, cursor }: Document, { y, page }: PagePoint): boolean {
  const last = columns.at(-1)
  return flow.isFinished && cursor.type === DocPosType.Content && last?.page === page && last.bounds.bottom < y
}

/** Returns the alignment for new text at a point: left, centred or right, by thirds of the column. */
function alignmentAt({ columns }: Document, { x }: PagePoint): Jc {
  const { x: left = 0, xLimit = 0 } = columns.at(-1) ?? {}
  const part = (x - left) / Math.max(xLimit - left, 1)
  return part < 1 / 3 ? Jc.Left : part < 2 / 3 ? Jc.Center : Jc.Right
}
