import { platform, sizeCanvas } from '../../common/base/platform'
import { clipboardOf } from '../../common/editor/clipboard/clipboards'
import { listenToClipboardEvents } from '../../common/editor/clipboard/clipboard-events'
import { pasteOptionsOf } from '../../common/editor/clipboard/paste-offers'
import { editorSkin } from '../../common/graphics/editor-skin'
import { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { drawHorizontalGuide, drawVerticalGuide } from '../../common/graphics/slide-guides'
import { pointerState } from '../../common/input/pointer-state'
import { TextInputArea } from '../../common/input/text-input/text-input-area'
import { cursorValue } from '../../common/page/cursor-registry'
import { FrameLoop } from '../../common/page/frame-loop'
import { isOnLargeScreen } from '../../common/page/large-screen'
import type { HandTool } from '../../common/page/hand-tool'
import { pageDecorations } from '../../common/page/page-decorations'
import { scrollTo, scrollToRect, tellCurrentPage } from '../../common/page/page-scroll'
import { PageScrollBars } from '../../common/page/page-scroll-bars'
import { applyZoom, fittingZoom, setFirstZoom } from '../../common/page/page-zoom'
import { findPlacedPages, type PagesOnScreen } from '../../common/page/pages-on-screen'
import { drawComposedText } from '../../common/page/selected-text'
import { TableHandles } from '../../common/page/table-handles'
import type { PageBand } from '../../common/page/view-port'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import type { WordEditor } from '../editor/word-editor'
import type { Document } from '../document/document'
import { drawDocumentPage } from '../layout/page-drawing'
import type { PageRect } from '../text/block-element'
import { CaretElement, caretId } from '../../common/page/caret-element'
import { DrawingOverlay } from './drawing-overlay'
import { createPageElements, type PageElements } from './page-elements'
import { PageInput } from './page-keys'
import { PageMarks } from './page-marks'
import { PagePictures } from '../../common/page/page-pictures'
import { PagePointer } from './page-pointer'
import { isCaretInSight } from './page-scroll'
import { drawHighlights, drawSelection, drawSelectionHandles, drawTextOutline } from './selection-overlay'
import { type PageView, type ViewStep, WordDrawingDocument } from './word-drawing-document'
import { TableOnPage } from './table-on-page'
import { TextRulers } from './text-rulers'
import { WordTouchManager } from './word-touch'

interface WordPageOptions {
  /** What the app knows about the phone's keyboard. */
  readonly isKeyboardShown?: () => boolean
  /** The editor's first document is empty and will be replaced: painting it would only delay the other one. */
  readonly waitsForDocument?: boolean
}

/** Shows the pages of a text document in an element of the page, and takes fingers, mouse and keyboard there. */
export class WordEditorPage implements PageView, PagesOnScreen {
  readonly editor: WordEditor
  readonly view: WordDrawingDocument
  readonly elements: PageElements
  readonly textInput: TextInputArea
  readonly pictures: PagePictures
  readonly pointer: PagePointer
  readonly touch: WordTouchManager | undefined
  readonly tableHandles: TableHandles
  readonly drawings: DrawingOverlay
  readonly marks = new PageMarks(this)
  readonly frames: FrameLoop<ViewStep>
  /** Only while it is switched on. */
  handTool: HandTool | undefined = undefined
  fitMode: ZoomFitMode = ZoomFitMode.None
  /** Where the pages were scrolled to last: 1 is downwards. */
  direction: 1 | -1 = 1
  /** The page in the middle of the view, and how many there are, as the screens know it. */
  told = { index: -1, count: 0 }
  /** Where something that is dragged on a ruler would stand, in layout pixels. */
  guide: { readonly direction: 'horizontal' | 'vertical'; readonly place: number } | undefined = undefined
  readonly rulers: TextRulers

  private readonly scrollBars: PageScrollBars | undefined
  private readonly caret: CaretElement
  private readonly overlay: OverlayCanvas
  private pixelRatio = 0
  private placeSize = { width: -1, height: -1 }
  /** On the screen. */
  private placeTop = 0
  private isStarted = false
  private hasOtherSizes = false
  /** In mm, when the pages were placed last. */
  private widestPage = 0
  private wanted: { readonly rect: PageRect; readonly distance?: number | undefined } | undefined = undefined
  /** Never shown. */
  private readonly placeholder: Document | undefined

  /** The element has to be positioned. */
  constructor(editor: WordEditor, place: HTMLElement, { isKeyboardShown, waitsForDocument }: WordPageOptions = {}) {
    this.editor = editor
    this.placeholder = waitsForDocument ? editor.document : undefined
    this.elements = createPageElements(place)
    const { view, viewer, overlay, touchArea } = this.elements
    this.overlay = new OverlayCanvas(overlay)
    this.drawings = new DrawingOverlay(this, this.overlay)
    this.caret = new CaretElement(view)
    // Fingers that hit the caret mean the text.
    view.append(touchArea)
    this.textInput = new TextInputArea(place.ownerDocument, {
      caretId,
      keyElement: this.elements.main,
      ...(isKeyboardShown ? { isKeyboardShown } : {}),
    })
    this.textInput.moveInto(view.id)
    this.frames = new FrameLoop({
      scroll: () => this.followContent(),
      pictures: () => this.updatePictures(),
      view: () => this.showPages(),
      overlay: () => this.paintOverlay(),
      caret: () => this.placeCaret(),
      rulers: () => this.rulers.draw(),
    })
    this.pictures = new PagePictures(viewer, {
      drawPage: (page, graphics) => {
        drawDocumentPage(editor.document, page, graphics)
        pageDecorations.draw(page, graphics)
      },
      pageFailed: (_page, cause) => editor.raise('zyl_onInternalFailure', cause),
    })
    this.pointer = new PagePointer(this)
    if (platform.screen.isTouch) this.touch = new WordTouchManager(this)
    else this.scrollBars = new PageScrollBars(this)
    this.view = new WordDrawingDocument(editor)
    this.view.view = this
    this.rulers = new TextRulers(this)
    this.tableHandles = new TableHandles(new TableOnPage(this))
    this.textInput.setTarget(new PageInput(this))
    listenToClipboardEvents(place.ownerDocument, clipboardOf(editor))
    editor.page = this
    this.resize()
    this.watchPixelRatio()
    // Nor is the placeholder laid out.
    if (!this.placeholder) editor.viewPort = this.view
    // Who may only read from now on has no caret.
    editor.zyl_registerCallback('zyl_onChangeRestrictions', () => this.mark('caret', 'overlay'))
  }

  /** On touch screens a key ends whatever a finger is doing. */
  get endsPressByKeys(): boolean {
    return platform.screen.isTouch
  }

  setCursor(name: string): void {
    this.elements.view.style.cursor = cursorValue(name)
  }

  // What the document says

  mark(...steps: readonly ViewStep[]): void {
    this.frames.mark(...steps)
  }

  pagesMoved(): void {
    this.mark('pictures', 'view', 'overlay', 'caret', 'rulers')
  }

  documentReplaced(): void {
    this.pictures.clear()
    this.isStarted = false
    this.view.scroll = { x: 0, y: 0 }
  }

  pagesResized(): void {
    this.pictures.dropFrom(this.view.places.count)
    if (!this.isStarted && this.view.places.count > 0) {
      this.isStarted = true
      this.widestPage = this.view.places.widestPage
      setFirstZoom(this)
    }
    this.hasOtherSizes = true
    this.mark('scroll', 'pictures', 'view', 'overlay', 'caret')
  }

  pageChanged(page: number, band?: PageBand): void {
    const shown = this.view.places.at(page)
    if (shown) this.pictures.pageChanged(page, shown.height, band)
    const { first, last } = this.view.visiblePages
    if (first <= page && page <= last) this.mark('pictures')
  }

  scrollTo(rect: PageRect, distance?: number): void {
    this.wanted = { rect, distance }
    this.mark('scroll')
  }

  caretMoved(): void {
    this.textInput.refresh()
    if (!pointerState.isPressed) this.textInput.hideUselessKeyboard()
    this.rulersChanged()
    this.mark('caret')
  }

  rulersChanged(): void {
    this.rulers.invalidate()
    this.mark('rulers')
  }

  // Sizes

  /** The element or the screen has changed. What stood at the top stays there, and a caret that was seen is seen. */
  resize(): void {
    const { view, elements } = this
    const { clientWidth, clientHeight } = elements.main
    const { pixelRatio } = platform.screen
    const isSame = clientWidth === this.placeSize.width && clientHeight === this.placeSize.height
    if (isSame && pixelRatio === this.pixelRatio) return
    this.placeSize = { width: clientWidth, height: clientHeight }
    const { width, height } = this.rulers.layOut(clientWidth, clientHeight, isOnLargeScreen(this, clientWidth))
    const { top: placeTop } = elements.main.getBoundingClientRect()
    const way = placeTop - this.placeTop
    this.placeTop = placeTop
    const wasCaretSeen = isCaretInSight(this)
    const isWider = width !== view.size.width
    const top = view.toPage({ x: view.size.width / 2, y: 0 })
    view.size = { width, height }
    sizeCanvas(elements.overlay, width, height)
    if (pixelRatio !== this.pixelRatio) this.pictures.clear()
    this.pixelRatio = pixelRatio
    this.pictures.setView(elements.overlay.width, elements.overlay.height)
    this.textInput.fitContainer(elements.view.id)
    if (isWider) applyZoom(this, fittingZoom(this))
    if (isWider && top && view.scroll.y > 0) {
      scrollTo(this, { x: view.scroll.x, y: view.scroll.y + view.toScreen(top).y })
    } else if (way !== 0) this.touch?.delegate.placeMoved(way)
    if (wasCaretSeen && view.caret && this.textInput.hasFocus) this.wanted = { rect: view.caretOnPage! }
    this.hasOtherSizes = true
    this.mark('scroll', 'pictures', 'view', 'overlay', 'caret', 'rulers')
    // Resizing has emptied the canvas.
    this.frames.flush()
  }

  /** Another screen, or the browser's own zoom, has other pixels at the same size of the view. */
  private watchPixelRatio(): void {
    const window = this.elements.main.ownerDocument.defaultView
    const query = window?.matchMedia(`(resolution: ${platform.screen.pixelRatio}dppx)`)
    const changed = (): void => {
      this.resize()
      this.watchPixelRatio()
    }
    query?.addEventListener('change', changed, { once: true })
  }

  /** There are more or fewer pages, or they have another size on the screen. */
  contentResized(): void {
    this.hasOtherSizes = true
    this.mark('scroll')
  }

  /** The theme has changed. */
  skinChanged(): void {
    this.rulers.invalidate()
    this.mark('view', 'rulers')
  }

  // Frames

  /** Pages stand on one middle line, which a wider page moves. What is seen stays where it is. */
  private followWidestPage(): void {
    const { places, size, scroll } = this.view
    const widthWith = (page: number): number => Math.max(page * places.scale, size.width)
    const way = (widthWith(places.widestPage) - widthWith(this.widestPage)) / 2
    this.widestPage = places.widestPage
    if (way !== 0) scrollTo(this, { x: scroll.x + way, y: scroll.y })
  }

  private followContent(): void {
    const { wanted, view, touch } = this
    if (this.hasOtherSizes) {
      this.hasOtherSizes = false
      this.followWidestPage()
      applyZoom(this, fittingZoom(this))
      if (!touch?.scroller?.isMoving() && touch?.activePointers.size !== 1) scrollTo(this, view.scroll)
      touch?.followPages()
      this.scrollBars?.update({ isResized: true })
      tellCurrentPage(this)
    }
    this.wanted = undefined
    if (wanted && scrollToRect(this, wanted.rect, wanted.distance)) touch?.followPages()
  }

  private get isWaiting(): boolean {
    return this.editor.document === this.placeholder
  }

  private updatePictures(): void {
    if (this.isWaiting) return
    if (!this.pictures.update(findPlacedPages(this.view, this.direction), this.direction)) this.frames.mark('pictures')
    this.frames.mark('view')
  }

  private showPages(): void {
    if (this.isWaiting) return
    const { viewer, overlay } = this.elements
    viewer.style.background = editorSkin.colors['canvas-background']
    viewer.style.color = editorSkin.colors['canvas-page-border']
    this.scrollBars?.update()
    const placed = findPlacedPages(this.view, this.direction)
    this.pictures.show(placed.filter(({ rect }) => rect.y < overlay.height && rect.y + rect.height > 0))
  }

  private paintOverlay(): void {
    if (this.isWaiting) return
    const { overlay, view } = this
    overlay.clearOverlay()
    drawHighlights(view, overlay)
    drawSelection(view, overlay)
    drawTextOutline(view, overlay)
    if (this.guide?.direction === 'vertical') drawVerticalGuide(overlay, this.guide.place, { keepsOverlay: true })
    else if (this.guide) drawHorizontalGuide(overlay, this.guide.place, { keepsOverlay: true })
    drawComposedText(view, overlay, view.composedText)
    this.drawings.draw()
    this.marks.draw(overlay)
    if (this.touch) drawSelectionHandles(view, overlay)
    this.tableHandles.draw(overlay)
  }

  private placeCaret(): void {
    const { caret, view, editor } = this
    pasteOptionsOf(editor).update()
    this.marks.controls.update()
    // Who only reads has no caret.
    if (!view.caret || editor.input.inputKind() === 'none') return caret.hide()
    const { rect, transform } = view.caret
    const { x, y, height, page } = rect
    const at = transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y }
    caret.show(view.toScreen({ ...at, page }), height * view.places.scale, transform)
    this.textInput.move()
  }
}
