import { platform } from '../../common/base/platform'
import { clipboardOf } from '../../common/editor/clipboard/clipboards'
import { listenToClipboardEvents } from '../../common/editor/clipboard/clipboard-events'
import type { Point } from '../../common/graphics/matrix-2d'
import { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { imageLoader } from '../../common/images/image-loader'
import { pointerState } from '../../common/input/pointer-state'
import type { FingerTrack } from '../../common/input/touch/gestures'
import { TextInputArea } from '../../common/input/text-input/text-input-area'
import { CaretElement, caretId } from '../../common/page/caret-element'
import { FrameLoop } from '../../common/page/frame-loop'
import { isOnLargeScreen } from '../../common/page/large-screen'
import { PagePictures } from '../../common/page/page-pictures'
import { isInSight, tellCurrentPage } from '../../common/page/page-scroll'
import { PageScrollBars } from '../../common/page/page-scroll-bars'
import type { PageBand } from '../../common/page/view-port'
import { StackedPages, type StackStep } from '../../common/page/stacked-pages'
import { createPageElements, type PageElements } from '../../word/view/page-elements'
import { dragObjects, pressObjects, releaseObjects } from '../document/active-object'
import { objectAt } from '../document/page-object'
import type { PdfEditor } from '../editor/pdf-editor'
import type { SelectedText } from '../file/text-selection'
import type { PageRect } from '../../word/text/block-element'
import { repaintOverlay } from './overlay-painting'
import { PageImages } from './page-images'
import { PdfDrawingOverlay } from './drawing-overlay'
import type { CPdfViewer, PdfPageView } from './pdf-viewer'
import { findSelectedPlace } from './selected-place'
import { CPdfThumbnails, thumbnailsWidth } from './thumbnails/thumbnails-panel'
import { ViewerKeys } from './viewer-keys'
import { ViewerPointer } from './viewer-pointer'
import { PdfTouchManager } from './viewer-touch'

interface ViewerPageOptions {
  /** Whether the app says that the phone's keyboard is visible. */
  readonly isKeyboardShown?: () => boolean
}

const pressState = () => ({
  presses: pointerState.clickCount,
  extend: pointerState.shift || pointerState.ctrl,
})

/** Shows the pages of a PDF file in an element, and handles fingers, mouse and keyboard there. */
export class PdfViewerPage extends StackedPages implements PdfPageView {
  readonly editor: PdfEditor
  readonly view: CPdfViewer
  readonly elements: PageElements
  readonly textInput: TextInputArea
  readonly pictures: PagePictures
  readonly frames: FrameLoop<StackStep>
  readonly touch: PdfTouchManager | undefined
  protected readonly scrollBars: PageScrollBars | undefined
  protected readonly caret: CaretElement
  private readonly overlay: OverlayCanvas
  /** Draws the frames and handles of drawings. */
  readonly drawingOverlay: PdfDrawingOverlay
  private images: PageImages | undefined = undefined
  /** Undefined until the screen is large enough for thumbnails. */
  thumbnails: CPdfThumbnails | undefined = undefined

  /** Creates the page in `parent`, an element whose CSS position isn't `static`. */
  constructor(editor: PdfEditor, parent: HTMLElement, { isKeyboardShown }: ViewerPageOptions = {}) {
    super()
    this.editor = editor
    this.view = editor.viewer
    this.elements = createPageElements(parent)
    const { view, viewer, overlay, touchArea } = this.elements
    this.overlay = new OverlayCanvas(overlay)
    this.drawingOverlay = new PdfDrawingOverlay(this.view, this.overlay)
    this.caret = new CaretElement(view)
    // The touch area is above the caret, so that a finger on the caret reaches the text.
    view.append(touchArea)
    this.textInput = new TextInputArea(parent.ownerDocument, {
      caretId,
      keyElement: this.elements.main,
      ...(isKeyboardShown ? { isKeyboardShown } : {}),
    })
    this.textInput.moveInto(view.id)
    this.frames = new FrameLoop({
      scroll: () => this.followContent(),
      pictures: () => this.updatePictures(),
      view: () => this.showPages(),
      overlay: () => {
        repaintOverlay(this.view, this.overlay, this.touch !== undefined)
        this.drawingOverlay.draw()
        tellCurrentPage(this)
      },
      caret: () => this.placeCaret(['text', 'plain'].includes(editor.input.inputKind())),
    })
    this.pictures = new PagePictures(viewer, {
      drawPage: (index, graphics, part) => {
        const page = this.view.pageAt(index)
        if (page) this.images?.drawPage(page, graphics, part)
      },
      pageFailed: (_page, cause) => editor.raise('zyl_onInternalFailure', cause),
    })
    imageLoader.onLatePicture = () => {
      const { first, last } = this.view.visiblePages
      for (let index = first; index <= last; index++) this.pageChanged(index)
    }
    new ViewerPointer(this)
    if (platform.screen.isTouch) this.touch = new PdfTouchManager(this)
    else this.scrollBars = new PageScrollBars(this)
    this.view.pagesView = this
    this.textInput.setTarget(new ViewerKeys(this))
    listenToClipboardEvents(parent.ownerDocument, clipboardOf(editor))
    editor.page = this
    this.resize()
    this.watchPixelRatio()
  }

  get isMoving(): boolean {
    return this.touch?.scroller?.isMoving() === true || (this.touch?.activePointers.size ?? 0) > 0
  }

  protected override layOutSurroundings(
    width: number,
    height: number,
  ): { readonly width: number; readonly height: number } {
    const hasThumbnails = isOnLargeScreen(this, width)
    if (hasThumbnails) this.thumbnails ??= new CPdfThumbnails(this.elements.main, this.view)
    if (this.thumbnails) this.thumbnails.element.hidden = !hasThumbnails
    const left = hasThumbnails ? thumbnailsWidth : 0
    this.elements.view.style.left = `${left}px`
    this.thumbnails?.resize()
    return { width: width - left, height }
  }

  protected override rectToKeep(): PageRect | undefined {
    const { cursorOnPage } = this.view
    return cursorOnPage && this.textInput.hasFocus && isInSight(this, cursorOnPage) ? cursorOnPage : undefined
  }

  protected override rectBesidePanel(): PageRect | undefined {
    return findSelectedPlace(this.view)
  }

  // Notifications from the viewer

  override pagesResized(): void {
    super.pagesResized()
    this.thumbnails?.pagesResized()
  }

  override pageChanged(page: number, band?: PageBand): void {
    super.pageChanged(page, band)
    this.thumbnails?.pageChanged(page)
  }

  pagesMovedInFile(): void {
    this.images?.clear()
    this.pictures.clear()
    this.thumbnails?.pagesMoved()
    this.pagesResized()
  }

  override redrawAll(): void {
    this.images?.clear()
    super.redrawAll()
    this.thumbnails?.pagesResized()
  }

  /** Called when more of a page that takes long to draw can be shown. */
  pictureGrown(page: number): void {
    super.pageChanged(page)
  }

  pictureOutdated(page: number): void {
    this.images?.forget(page)
  }

  objectsOutdated(page: number): void {
    this.images?.renew(page)
  }

  fileReplaced(): void {
    this.images?.clear()
    const { file } = this.view
    this.images = file && new PageImages(file, this)
    this.thumbnails?.fileReplaced()
    this.documentReplaced()
    this.pagesMoved()
  }

  /**
   * Scrolls until the rectangle is visible. Pages that are still gliding are stopped first, because they would
   * otherwise continue from their old position.
   */
  override scrollTo(rect: PageRect, distance?: number): void {
    if (this.touch?.scroller?.isMoving()) this.stopScrolling()
    super.scrollTo(rect, distance)
  }

  /**
   * Allocates the memory of the overlay, which causes a long frame. Done when the search bar opens, so that it doesn't
   * interrupt the user's typing.
   */
  prepareOverlay(): void {
    this.overlay.paint(context => context.clearRect(0, 0, 1, 1))
  }

  overlayChanged(): void {
    this.frames.mark('overlay')
  }

  caretMoved(): void {
    this.textInput.refresh()
    const { isReplaying } = this.editor.document.active
    if (!pointerState.isPressed && !isReplaying) this.textInput.hideUselessKeyboard()
    this.frames.mark('caret')
  }

  /** Called when the theme has changed. */
  skinChanged(): void {
    this.frames.mark('view')
    this.thumbnails?.pagesResized()
  }

  // Presses, with points in layout pixels of the view

  /** Extends the text selection to a point. `word` is the text that stays selected, if any. */
  selectTo(point: Point, word?: SelectedText): void {
    const { file } = this.view
    const pagePoint = this.view.screenToPage(point)
    if (!pagePoint) return
    if (word) file?.extendSelection(word, pagePoint.page, pagePoint.x, pagePoint.y)
    else file?.moveSelectionEnd(pagePoint.page, pagePoint.x, pagePoint.y)
  }

  /** Makes the page at a pressed point the current one, as long as enough of it is visible. */
  usePageAt(point: Point): void {
    this.view.usedPage = this.view.pointOnPage(point)?.page
    tellCurrentPage(this)
  }

  /** Whether a press of the mouse at this point uses an object, a handle or a drawing tool. */
  takesPress(point: Point): boolean {
    const pagePoint = this.view.pointOnPage(point)
    if (!pagePoint) return false
    const { page, ...press } = { ...pagePoint, ...pressState(), isFinger: false }
    return objectAt(page, press) !== undefined || this.editor.document.pageDrawings.takesPress(page, press)
  }

  pressObjects(point: Point, isFinger: boolean, isResting = false): void {
    const pagePoint = this.view.pointOnPage(point)
    if (!pagePoint) return
    const { page, ...press } = { ...pagePoint, ...pressState(), isFinger, isResting }
    pressObjects(this.editor.document, page, press)
  }

  dragObjects(point: Point): void {
    const { document } = this.editor
    const pagePoint = this.view.pointOnPage(point, document.active.pressedPage)
    if (pagePoint) dragObjects(document, pagePoint)
  }

  /** Ends the press of an object. Returns false if no object was pressed or active. */
  releaseObjects(point: Point): boolean {
    const { document } = this.editor
    const { pressedField, current, isDrawing, pressedPage } = document.active
    const isPressed = isDrawing || pressedField !== undefined || current !== undefined
    const pagePoint = this.view.pointOnPage(point, pressedPage)
    if (isPressed && pagePoint) releaseObjects(document, pagePoint.page, pagePoint)
    return isPressed
  }

  /**
   * Returns what a finger at this point does with the object under it. Returns undefined if the finger scrolls the
   * pages.
   */
  fingerTrackAt(point: Point): FingerTrack | undefined {
    const { active, pageDrawings } = this.editor.document
    const pagePoint = this.view.pointOnPage(point)
    if (!pagePoint) return undefined
    const { chosen, current } = active
    if (chosen && chosen === current && pageDrawings.controller.isIdle) return undefined
    if (current?.isMovable && current.page === pagePoint.page && current.hitTest(pagePoint)) return 'drag'
    return pageDrawings.takesFinger(pagePoint.page, pagePoint)
  }
}
