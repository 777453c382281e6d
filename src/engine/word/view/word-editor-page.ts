import { platform } from '../../common/base/platform'
import { clipboardOf } from '../../common/editor/clipboard/clipboards'
import { listenToClipboardEvents } from '../../common/editor/clipboard/clipboard-events'
import { pasteOptionsOf } from '../../common/editor/clipboard/paste-offers'
import { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { drawHorizontalGuide, drawVerticalGuide } from '../../common/graphics/slide-guides'
import { pointerState } from '../../common/input/pointer-state'
import { TextInputArea } from '../../common/input/text-input/text-input-area'
import { FrameLoop } from '../../common/page/frame-loop'
import { isOnLargeScreen } from '../../common/page/large-screen'
import { pageDecorations } from '../../common/page/page-decorations'
import { PageScrollBars } from '../../common/page/page-scroll-bars'
import { drawComposedText } from '../../common/page/selected-text'
import { StackedPages } from '../../common/page/stacked-pages'
import { TableHandles } from '../../common/page/table-handles'
import type { WordEditor } from '../editor/word-editor'
import type { Document } from '../document/document'
import { leaveToBody } from '../document/commands/header-footer-commands'
import { findSelection } from '../document/selection-display'
import { drawDocumentPage } from '../layout/page-drawing'
import { DocPosType, type PageRect } from '../text/block-element'
import { CaretElement, caretId } from '../../common/page/caret-element'
import { DrawingOverlay } from './drawing-overlay'
import { createPageElements, type PageElements } from './page-elements'
import { PageInput } from './page-keys'
import { PageMarks } from './page-marks'
import { PagePictures } from '../../common/page/page-pictures'
import { PagePointer } from './page-pointer'
import { findUsedPlace } from './page-scroll'
import { drawPageHighlights, drawSelection, drawSelectionHandles, drawTextOutline } from './selection-overlay'
import { type PageView, type ViewStep, WordDrawingDocument } from './word-drawing-document'
import { TableOnPage } from './table-on-page'
import { TextRulers } from './text-rulers'
import { WordTouchManager } from './word-touch'

interface WordPageOptions {
  /** Returns whether the phone's keyboard is shown, as far as the app knows. */
  readonly isKeyboardShown?: () => boolean
  /**
   * Whether the first document of the editor is empty and will be replaced. It is not painted then, because this would
   * delay the other document.
   */
  readonly waitsForDocument?: boolean
}

/** Shows the pages of a text document in an element of the web page, and handles touches, mouse and keyboard there. */
export class WordEditorPage extends StackedPages implements PageView {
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
  /** Line at the position of something that is dragged on a ruler. `position` is in layout pixels. */
  guide: { readonly direction: 'horizontal' | 'vertical'; readonly position: number } | undefined = undefined
  readonly rulers: TextRulers

  protected readonly scrollBars: PageScrollBars | undefined
  protected readonly caret: CaretElement
  private readonly overlay: OverlayCanvas
  /** Empty document that is never shown, because another one will replace it. */
  private readonly placeholder: Document | undefined

  /** Creates the page in `element`, whose CSS position isn't `static`. */
  constructor(editor: WordEditor, element: HTMLElement, { isKeyboardShown, waitsForDocument }: WordPageOptions = {}) {
    super()
    this.editor = editor
    this.placeholder = waitsForDocument ? editor.document : undefined
    this.elements = createPageElements(element)
    const { view, viewer, overlay, touchArea } = this.elements
    this.overlay = new OverlayCanvas(overlay)
    this.drawings = new DrawingOverlay(this, this.overlay)
    this.caret = new CaretElement(view)
    // The touch area must be above the caret, so that a finger on the caret hits the text.
    view.append(touchArea)
    this.textInput = new TextInputArea(element.ownerDocument, {
      caretId,
      keyElement: this.elements.main,
      ...(isKeyboardShown ? { isKeyboardShown } : {}),
    })
    this.textInput.moveInto(view.id)
    this.frames = new FrameLoop({
      scroll: () => this.followContent(),
      pictures: () => !this.isWaiting && this.updatePictures(),
      view: () => !this.isWaiting && this.showPages(),
      overlay: () => this.paintOverlay(),
      caret: () => this.updateCaret(),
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
    listenToClipboardEvents(element.ownerDocument, clipboardOf(editor))
    editor.page = this
    this.resize()
    this.watchPixelRatio()
    // The placeholder is not laid out either.
    if (!this.placeholder) editor.viewPort = this.view
    let isLimited = editor.isLimitedToRanges
    editor.zyl_registerCallback('zyl_onChangeRestrictions', () => {
      // In read-only mode there is no caret.
      this.mark('caret', 'overlay')
      // Readers don't notice that the cursor is in a header. If they may edit now, their taps wouldn't reach the text.
      if (editor.document.cursor.type === DocPosType.HdrFtr) leaveToBody(editor.document)
      // Forms have a different colour if only parts of the document can be changed.
      if (editor.isLimitedToRanges !== isLimited) editor.redrawPages()
      isLimited = editor.isLimitedToRanges
    })
  }

  /** Whether a pressed key ends the press of a finger. True on touch screens. */
  get endsPressByKeys(): boolean {
    return platform.screen.isTouch
  }

  // Notifications from the document

  mark(...steps: readonly ViewStep[]): void {
    this.frames.mark(...steps)
  }

  override pagesMoved(): void {
    super.pagesMoved()
    this.mark('rulers')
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

  protected override layOutSurroundings(width: number, height: number): ReturnType<TextRulers['layOut']> {
    return this.rulers.layOut(width, height, isOnLargeScreen(this, width))
  }

  protected override rectToKeep(): PageRect | undefined {
    return findUsedPlace(this)
  }

  protected override rectBesidePanel(): PageRect | undefined {
    const selected = findSelection(this.editor.document, this.view)
    return selected && !selected.isPartSeen ? selected.rect : undefined
  }

  /** Called when the colour theme of the interface has changed. */
  skinChanged(): void {
    this.rulers.skinChanged()
    this.mark('view', 'rulers')
  }

  // Frames

  private get isWaiting(): boolean {
    return this.editor.document === this.placeholder
  }

  private paintOverlay(): void {
    if (this.isWaiting) return
    const { overlay, view } = this
    overlay.clearOverlay()
    drawPageHighlights(view, overlay)
    drawSelection(view, overlay)
    drawTextOutline(view, overlay)
    if (this.guide?.direction === 'vertical') drawVerticalGuide(overlay, this.guide.position, { keepsOverlay: true })
    else if (this.guide) drawHorizontalGuide(overlay, this.guide.position, { keepsOverlay: true })
    drawComposedText(view, overlay, view.composedText)
    this.drawings.draw()
    this.marks.draw(overlay)
    if (this.touch) drawSelectionHandles(view, overlay)
    this.tableHandles.draw(overlay)
  }

  private updateCaret(): void {
    pasteOptionsOf(this.editor).update()
    this.marks.controls.update()
    // In read-only mode there is no caret.
    this.placeCaret(this.editor.input.inputKind() !== 'none')
  }
}
