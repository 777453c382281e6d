import { openLink } from '../../common/base/links'
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { CLICK_TIME } from '../../common/input/pointer-state'
import { type FingerTrack, TouchMode } from '../../common/input/touch/gestures'
import type { DocumentRect, SelectionBounds } from '../../common/input/touch/touch-delegate'
import type { TurnedRect } from '../../common/page/selected-text'
import { PagesTouchDelegate, PagesTouchManager } from '../../common/page/pages-touch'
import { dragTextEnd, isTapOnCaret } from '../../common/page/text-ends'
import { blurActiveObject, cancelObjectPress } from '../document/active-object'
import type { SelectedText } from '../file/text-selection'
import type { PdfLink } from '../module/rendering-module'
import type { CPdfViewer } from './pdf-viewer'
import { findSelectionEnds } from './overlay-painting'
import { findSelectedObject } from './selected-place'
import { TextToolDrag } from './text-tool'
import type { PdfViewerPage } from './viewer-page'

/** Opens the web address of a link, or scrolls to its destination in the file. */
export function followLink(viewer: CPdfViewer, { address, destination }: PdfLink): void {
  if (destination) viewer.followDestination(destination)
  else if (address) openLink(address)
}

/** Handles fingers on a PDF file. A tap opens links and activates objects, and a long press selects text. */
class PdfTouchDelegate extends PagesTouchDelegate<PdfViewerPage> {
  /** The word on which the finger rested. Dragging the finger extends the selection from there. */
  private restedWord: SelectedText | undefined = undefined
  /** Whether the finger is on selected text. A tap there shows the menu. */
  private isOnSelection = false
  /** Whether a finger rests where there is neither text nor an object. This shows the menu for pasting. */
  private isRestingOnPage = false
  /** Caret before a touch. Undefined if no text had the focus. */
  private caretBefore: TurnedRect | undefined = undefined

  private menuWait: ReturnType<typeof setTimeout> | undefined = undefined
  /** Moves one end of the text selection in a drawing, while a finger drags that end. */
  private dragTextEnd: ReturnType<typeof dragTextEnd> = undefined
  /** The current drag with a tool that marks text. */
  private marking: TextToolDrag | undefined = undefined

  override pointerDown(_event: PointerEvent, point: Point): void {
    const { view, editor } = this.page
    this.page.usePageAt(point)
    editor.longPressPoint = undefined
    if (editor.textTool) {
      this.marking = new TextToolDrag(editor, editor.textTool, point)
      return
    }
    const pagePoint = view.screenToPage(point)
    this.caretBefore = this.page.textInput.hasFocus ? this.caret : undefined
    if (this.page.touch?.mode !== TouchMode.LongPressDrag) {
      this.isOnSelection =
        pagePoint !== undefined && view.file?.isSelectedAt(pagePoint.page, pagePoint.x, pagePoint.y) === true
      if (!this.isOnSelection) this.page.pressObjects(point, true)
      return
    }
    const object = view.getObjectAt(point)
    if (object && !object.marksText) return this.page.pressObjects(point, true, true)
    blurActiveObject(editor.document)
    const isOnWord = pagePoint !== undefined && view.file?.selectWord(pagePoint.page, pagePoint.x, pagePoint.y) === true
    this.restedWord = isOnWord ? view.file?.selection : undefined
    if (object && !isOnWord) return this.page.pressObjects(point, true, true)
    this.isRestingOnPage = pagePoint !== undefined && !isOnWord
    if (this.isRestingOnPage) editor.longPressPoint = pagePoint
  }

  override pointerMove(_event: PointerEvent, point: Point): void {
    if (this.marking) return this.marking.move(point)
    if (this.restedWord) this.page.selectTo(point, this.restedWord)
    else this.page.dragObjects(point)
  }

  override pointerUp(_event: PointerEvent, point: Point): void {
    const { marking } = this
    this.marking = undefined
    if (marking) {
      marking.end(point)
      if (!this.page.editor.textTool) this.showMenuSoon()
      return
    }
    const { page, restedWord, isOnSelection, isRestingOnPage } = this
    this.restedWord = undefined
    this.isOnSelection = this.isRestingOnPage = false
    if (isOnSelection) return page.touch?.showMenu()
    if (isRestingOnPage) {
      page.view.file?.clearSelection()
      const { x, y } = page.viewToPlace(point)
      return page.editor.raise('zyl_onShowPopMenu', x, y)
    }
    if (restedWord) return
    if (page.releaseObjects(point)) {
      if (page.touch?.gesture?.isMoved) return
      if (isTapOnCaret(point, page.view, this.caretBefore, this.caret)) page.touch?.showMenu()
      else this.showMenuSoon()
      return
    }
    const { view } = page
    const link = view.getLinkAt(point)
    if (link) followLink(view, link)
    else view.file?.clearSelection()
  }

  override pointerCancel(): void {
    this.restedWord = undefined
    this.isOnSelection = this.isRestingOnPage = false
    this.marking = undefined
    cancelObjectPress(this.page.editor.document)
  }

  override getSelectedObject(): ReturnType<PagesTouchDelegate<PdfViewerPage>['getSelectedObject']> {
    return findSelectedObject(this.page.editor.document)
  }

  /** Position of the selected text, or else of the caret, while the user edits a text. */
  private get textPlace(): TurnedRect | undefined {
    const { view, editor } = this.page
    const isWriting = getEditedText(editor.drawings) ?? editor.document.active.current?.input
    return isWriting ? (view.selectedText[0] ?? view.caret) : undefined
  }

  private get caret(): TurnedRect | undefined {
    return this.page.view.selectedText.length === 0 ? this.textPlace : undefined
  }

  override getCaret(): DocumentRect | undefined {
    return this.textPlace?.rect
  }

  override getTextTransform(): Readonly<Matrix2D> | undefined {
    return this.textPlace?.transform
  }

  /** Shows the menu after the time for a double tap, because the second tap starts editing the text. */
  private showMenuSoon(): void {
    clearTimeout(this.menuWait)
    this.menuWait = setTimeout(() => {
      const { touch, view } = this.page
      const isSelected = this.getSelectedObject() !== undefined || view.selectedText.length > 0
      if (touch?.activePointers.size === 0 && isSelected) touch.showMenu()
    }, CLICK_TIME)
  }

  // The selection

  override grabHandle(handle: 'start' | 'end'): void {
    const { view, editor } = this.page
    const { file } = view
    const page = editor.document.active.current?.page?.index
    this.dragTextEnd = file?.hasSelection
      ? undefined
      : dragTextEnd(editor.drawings, handle, point => view.screenToPage(point, page))
    const selection = file?.orderedSelection
    if (!file || !selection) return
    const { start, end } = selection
    // Only the end of a selection can be moved, so the other end becomes its start.
    file.select(handle === 'start' ? { start: end, end: start } : { start, end })
  }

  override moveHandle(point: Point): void {
    if (this.dragTextEnd) this.dragTextEnd(point)
    else this.page.selectTo(point)
  }

  override hasSelection(): boolean {
    return findSelectionEnds(this.page.view) !== undefined
  }

  override getSelectionBounds(): SelectionBounds | undefined {
    const { bounds } = findSelectionEnds(this.page.view) ?? {}
    return bounds && { ...bounds, page: bounds.start.page }
  }

  override getSelectionTransform(): Readonly<Matrix2D> | undefined {
    return findSelectionEnds(this.page.view)?.transform
  }
}

/** Handles the fingers on the pages of a PDF file. */
export class PdfTouchManager extends PagesTouchManager<PdfViewerPage, PdfTouchDelegate> {
  constructor(page: PdfViewerPage) {
    super(page, new PdfTouchDelegate(page))
  }

  override isDrawingToolInUse(): boolean {
    return !this.page.editor.document.pageDrawings.controller.isIdle
  }

  /**
   * Returns what the finger does instead of scrolling the pages, or undefined if it scrolls them. With a text tool, it
   * always drags.
   */
  override hitDrawingTrack(): FingerTrack | undefined {
    if (this.page.editor.textTool) return 'drag'
    return this.page.fingerTrackAt(this.lastPoint)
  }
}
