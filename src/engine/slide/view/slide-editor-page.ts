import { platform } from '../../common/base/platform'
import { leaveDrawings } from '../../common/drawing/control/selection/selection'
import { getTouchAnswers } from '../../common/drawing/control/gestures/touch-answers'
import { listenToClipboardEvents } from '../../common/editor/clipboard/clipboard-events'
import { clipboardOf } from '../../common/editor/clipboard/clipboards'
import { pasteOptionsOf } from '../../common/editor/clipboard/paste-offers'
import type { Point } from '../../common/graphics/matrix-2d'
import { imageLoader } from '../../common/images/image-loader'
import { pointerState } from '../../common/input/pointer-state'
import { TextInputArea } from '../../common/input/text-input/text-input-area'
import { isLoadingFonts, loadMissingFonts } from '../../common/libfont/font-loader'
import { CaretElement, caretId } from '../../common/page/caret-element'
import {
  areSameEdges,
  type CoveredEdges,
  isAnyCovered,
  ScrollBesidePanel,
  uncovered,
  validEdges,
} from '../../common/page/covered-edges'
import { FrameLoop } from '../../common/page/frame-loop'
import type { PageControl } from '../../common/page/page-control'
import { selectedTextRect } from '../../common/page/text-ends'
import type { PageRect } from '../../word/text/block-element'
import type { PresentationEditor } from '../editor/presentation-editor'
import { setCurrentSlide } from '../model/current-page'
import { updateInterface } from '../model/interface-state'
import type { CPresentation, PresentationFocus } from '../model/presentation'
import { drawingsOn } from '../model/slide-drawings'
import type { SlidePage } from '../model/slide-page'
import { renewThumbnails } from '../model/slide-picture'
import { type AnimationPane, createAnimationPane } from './bottom-panes'
import { LayoutPictures } from './layout-pictures'
import { NotesView } from './notes-view'
import { PagePanels } from './page-panels'
import { CoverHolder, type SlideCover, type SlidePreview } from './slide-cover'
import { SlideDrawingDocument } from './slide-drawing-document'
import { SlidePageInput } from './slide-keys'
import { SlideRulers } from './slide-ruler-target'
import type { SlideStage, StageStep } from './slide-stage'
import type { SlideTurn } from './slide-turning'
import { SlideView } from './slide-view'
import { StagePointer } from './stage-pointer'
import { NotesTouchManager, SlideTouchManager, type StageTouchManager } from './stage-touch'
import { ThemePictures } from './theme-pictures'
import { ThumbnailsPanel } from './thumbnails/thumbnails-panel'

interface SlidePageOptions {
  /** Returns whether the soft keyboard is open. Missing if the app can't tell. */
  readonly isKeyboardShown?: () => boolean
}

/** Ids of the elements that are canvases, or once were. The app treats presses on them differently. */
const canvasIds: ReadonlySet<string> = new Set([
  'id_viewer',
  'id_viewer_overlay',
  'id_hor_ruler',
  'id_vert_ruler',
  'id_buttonTabs',
  'id_notes',
  'id_notes_overlay',
  'id_thumbnails_background',
  'id_thumbnails',
  'id_anim_header_canvas',
  'id_anim_list_canvas',
  'id_anim_timeline_canvas',
])

/**
 * Shows a presentation in an element of the page: the slide, its notes and the thumbnails of all slides.
 * Handles touches, the mouse and the keyboard there.
 */
export class SlideEditorPage {
  readonly editor: PresentationEditor
  readonly panels: PagePanels
  readonly textInput: TextInputArea
  readonly frames: FrameLoop<StageStep | 'rulers' | 'thumbnails' | 'layouts'>
  readonly slide: SlideView
  readonly notes: NotesView
  readonly rulers: SlideRulers
  readonly stages: readonly [SlideView, NotesView]
  readonly thumbnails: ThumbnailsPanel
  readonly view: SlideDrawingDocument
  readonly covers = new CoverHolder()
  private readonly layouts = new LayoutPictures(() => this.presentation)
  private readonly themes = new ThemePictures(() => this.presentation)
  readonly touch: SlideTouchManager | undefined
  readonly notesTouch: NotesTouchManager | undefined
  readonly pointers: readonly StagePointer[]
  /**
   * Whether a picture has been drawn in this frame, which leaves no time for others. Reset by the last step of the
   * frame.
   */
  private hasDrawn = false
  /** Whether the current slide is drawn for the first time. Notes and thumbnails follow in the next frame then. */
  private isSlideNew = false
  private readonly caret: CaretElement
  private readonly element: HTMLElement
  private elementSize = { width: -1, height: -1 }
  /** Parts that a panel covers. */
  private covered = uncovered
  readonly scrollBesidePanel = new ScrollBesidePanel()
  private pixelRatio = 0
  private shownPage: SlidePage | undefined = undefined
  private shownFocus: PresentationFocus | undefined = undefined
  private animationPane: AnimationPane | undefined = undefined
  /** Whether there were notes when the panels were last laid out. */
  private hadNotes = true
  /** Whether the notes were being edited when the panels were last laid out. A turned phone only shows them then. */
  private wasInNotes = false

  /** Creates the page in `element`, an element whose CSS position isn't `static`. */
  constructor(editor: PresentationEditor, element: HTMLElement, { isKeyboardShown }: SlidePageOptions = {}) {
    this.editor = editor
    this.element = element
    this.panels = new PagePanels(element, this)
    const { root, slide, notes, thumbnails } = this.panels
    const runStages = (step: StageStep): boolean => {
      const stages = this.isSlideNew ? [this.slide] : this.stages
      return stages.map(stage => stage.run(step)).includes(true)
    }
    this.frames = new FrameLoop({
      scroll: () => runStages('scroll'),
      pictures: () => {
        this.hasDrawn = runStages('pictures')
        this.frames.mark('layouts')
      },
      view: () => runStages('view'),
      overlay: () => runStages('overlay'),
      caret: () => this.placeCaret(),
      rulers: () => this.rulers.draw(),
      thumbnails: () => {
        if (this.isSlideNew) this.frames.mark('thumbnails')
        else if (this.thumbnails.draw({ mayRender: !this.hasDrawn })) this.hasDrawn = true
        this.frames.mark('layouts')
      },
      layouts: () => {
        if (this.isSlideNew) this.frames.mark('scroll', 'pictures', 'view', 'overlay', 'caret')
        this.isSlideNew = false
        for (const list of [this.layouts, this.themes]) list.update()
        if (isLoadingFonts()) loadMissingFonts(() => this.frames.mark('layouts'))
        else if (this.hasDrawn || this.layouts.drawNext() || this.themes.drawNext()) this.frames.mark('layouts')
        this.hasDrawn = false
      },
    })
    this.textInput = new TextInputArea(element.ownerDocument, {
      caretId,
      keyElement: root,
      ...(isKeyboardShown ? { isKeyboardShown } : {}),
    })
    this.slide = new SlideView(this, slide.element)
    this.rulers = new SlideRulers(this.slide, slide.element)
    this.notes = new NotesView(this, notes.element)
    this.stages = [this.slide, this.notes]
    this.thumbnails = new ThumbnailsPanel(this, thumbnails.element)
    this.caret = new CaretElement(this.slide.view)
    this.view = new SlideDrawingDocument(this)
    this.pointers = this.stages.map(stage => new StagePointer(stage))
    if (platform.screen.isTouch) {
      this.touch = new SlideTouchManager(this.slide)
      this.notesTouch = new NotesTouchManager(this.notes)
    }
    this.textInput.setTarget(new SlidePageInput(this))
    listenToClipboardEvents(element.ownerDocument, clipboardOf(editor))
    editor.page = this
    imageLoader.onLatePicture = () => this.pictureCame()
    this.presentationOpened()
    this.resize()
    this.watchPixelRatio()
    // In read-only mode there is no caret, and neither placeholders nor notes can be filled.
    editor.zyl_registerCallback('zyl_onChangeRestrictions', () => {
      for (const stage of this.stages) stage.markAll()
    })
  }

  isEditorCanvasId(id: string): boolean {
    return canvasIds.has(id)
  }

  get presentation(): CPresentation {
    return this.editor.presentation
  }

  get hasFingers(): boolean {
    return this.touch !== undefined
  }

  get isRightToLeft(): boolean {
    return getComputedStyle(this.element).direction === 'rtl'
  }

  get hasSelection(): boolean {
    return (this.presentation.currentDrawings?.controller.selectedDrawings.length ?? 0) > 0
  }

  /** Converts a point of the window to a point of the element with all views. Menus are placed there. */
  toPlace({ x, y }: Point): Point {
    const { left, top } = this.element.getBoundingClientRect()
    return { x: x - left, y: y - top }
  }

  /** Converts a point of one of the views to a point of the element with all views. */
  viewToPlace(view: HTMLElement, { x, y }: Point): Point {
    const { left, top } = view.getBoundingClientRect()
    return this.toPlace({ x: x + left, y: y + top })
  }

  // Notifications from the presentation

  /** Shows the current presentation of the editor, if that is a new one. */
  presentationOpened(): void {
    const { presentation } = this
    if (presentation.view === this.view) return
    presentation.view = this.view
    for (const stage of this.stages) {
      stage.pictures.clear()
      stage.scroll = { x: 0, y: 0 }
      stage.markAll()
    }
    this.thumbnails.pageListChanged()
  }

  /** Called when another slide, layout or master has become the current one. It is shown from its beginning. */
  currentPageChanged(): void {
    const { presentation, shownPage } = this
    const { currentPage } = presentation
    if (currentPage === shownPage) return
    this.shownPage = currentPage
    this.covers.stopPreview()
    this.scrollBesidePanel.forget()
    // Nothing stays selected on the page that is left.
    if (shownPage) leaveDrawings(drawingsOn(shownPage).controller)
    this.isSlideNew = true
    for (const stage of this.stages) {
      stage.setCaret(undefined)
      stage.clearSelection()
      stage.markAll()
    }
    this.slide.measureAgain()
    this.slide.scrollPage({ x: 0, y: 0 })
    this.notes.scroll = { x: 0, y: 0 }
    this.thumbnails.currentPageChanged()
    this.frames.mark('layouts')
    if (this.hasNotes !== this.hadNotes || this.isInNotes !== this.wasInNotes) this.layOut()
  }

  /** Called when an image has been loaded late. Everything that was drawn without it is drawn again. */
  pictureCame(): void {
    for (const stage of this.stages) stage.pictureCame()
    this.thumbnails.pictureCame()
    this.cover?.pictureCame?.()
    if (imageLoader.pending) return
    // Pictures of layouts and masters are drawn only once, after all images have been loaded.
    renewThumbnails()
    this.frames.mark('layouts')
  }

  // Focus

  /**
   * Gives keys and commands to the slide, its notes, the thumbnails or the animation pane.
   * The selected drawings are deselected, unless the animation pane gets the focus.
   */
  focus(owner: PresentationFocus): void {
    const { presentation } = this
    if (presentation.focus === owner) return
    this.editor.input.endComposition()
    const { currentDrawings } = presentation
    if (currentDrawings && owner !== 'animation') leaveDrawings(currentDrawings.controller)
    presentation.focus = owner
    this.followFocus()
    updateInterface(presentation)
  }

  /** View in which text is edited, or undefined if the focus is elsewhere. */
  get focusedStage(): SlideStage | undefined {
    const { focus } = this.presentation
    return focus === 'notes' ? this.notes : focus === 'slide' ? this.slide : undefined
  }

  /** Handles touches on the view that has the focus. Undefined if the focus is elsewhere. */
  get focusedTouch(): StageTouchManager | undefined {
    const { focusedStage } = this
    return focusedStage && (focusedStage === this.notes ? this.notesTouch : this.touch)
  }

  /** Adapts the page if another part has the focus. Undo can change the focus too. */
  private followFocus(): void {
    const { presentation, shownFocus, focusedStage } = this
    if (presentation.focus === shownFocus) return
    this.shownFocus = presentation.focus
    for (const stage of this.stages) {
      if (stage === focusedStage) continue
      stage.setCaret(undefined)
      stage.clearSelection()
      stage.setComposedText([])
    }
    const { room, notes, slide } = this.panels
    const isHidden = room !== undefined && !(this.isInNotes ? notes : slide).isShown
    // The text input would lose the keyboard in a hidden panel.
    if (isHidden) this.layOutPanels()
    const stage = focusedStage ?? this.slide
    // The caret is below the touch area, so that a finger on it presses the text.
    stage.view.insertBefore(this.caret.element, stage.touchArea)
    this.textInput.moveInto(stage.view.id)
    this.slide.mark('overlay')
    this.notes.mark('scroll', 'overlay')
    this.thumbnails.selectionChanged()
    if (isHidden || isAnyCovered(this.covered)) this.layOut()
  }

  get isInNotes(): boolean {
    return this.presentation.focus === 'notes'
  }

  /** Whether the current page can have notes. Layouts and masters can't. */
  get hasNotes(): boolean {
    return !this.presentation.isMasterView
  }

  /** Whether text is being entered, so that the soft keyboard may be open. */
  get isWriting(): boolean {
    return this.textInput.hasFocus && this.editor.input.inputKind() === 'text'
  }

  caretMoved(): void {
    this.rulersChanged()
    this.textInput.refresh()
    if (!pointerState.isPressed) this.textInput.hideUselessKeyboard()
    this.frames.mark('caret')
  }

  private placeCaret(): void {
    this.followFocus()
    const { caret, focusedStage: stage, editor } = this
    pasteOptionsOf(editor).update()
    for (const each of this.stages) each.run('caret')
    // There is no caret in read-only mode.
    if (!stage?.caret || !stage.caretOnPage || !editor.permits('edit')) return caret.hide()
    const { rect, transform } = stage.caret
    caret.show(stage.toScreen(stage.caretOnPage), rect.height * stage.place.scale, transform, rect.isLeftOfText)
    this.textInput.move()
  }

  // Sizes

  /** Lays the page out again if the size of its element or the pixel ratio has changed. */
  resize(): void {
    const { clientWidth: width, clientHeight: height } = this.panels.root
    const { pixelRatio } = platform.screen
    const isSame = width === this.elementSize.width && height === this.elementSize.height
    if (isSame && pixelRatio === this.pixelRatio) return
    this.elementSize = { width, height }
    if (pixelRatio !== this.pixelRatio) {
      for (const stage of this.stages) {
        stage.pictures.clear()
        // The canvas above the page is prepared again, even for the same size.
        stage.size = { width: -1, height: -1 }
      }
    }
    this.pixelRatio = pixelRatio
    // Content that is still gliding would return to its position for the old size.
    for (const touch of [this.touch, this.notesTouch, this.thumbnails.touch]) touch?.scroller?.stop()
    this.layOut()
  }

  /** Draws everything again, as if the pixel ratio had changed. */
  redrawAll(): void {
    this.thumbnails.pictures.clear()
    this.cover?.redrawAll?.()
    this.pixelRatio = 0
    this.resize()
  }

  /** Divides the space between the panels again. If text is being entered, its caret stays visible. */
  layOut(): void {
    const { panels, slide, notes, thumbnails, focusedStage } = this
    this.hadNotes = this.hasNotes
    this.wasInNotes = this.isInNotes
    this.layOutPanels()
    const sizeOf = ({ isShown, size }: PageControl) => (isShown ? size : { width: 0, height: 0 })
    const slideSize = sizeOf(panels.slide)
    for (const [stage, { width, height }] of [
      [slide, this.rulers.layOut(slideSize.width, slideSize.height, panels.room?.hasRulers === true)],
      [notes, sizeOf(panels.notes)],
    ] as const) {
      if (width !== stage.size.width || height !== stage.size.height) stage.resize(width, height)
    }
    this.followCover()
    thumbnails.resize()
    if (this.isWriting && focusedStage?.caretOnPage) focusedStage.scrollTo(focusedStage.caretOnPage)
    this.textInput.fitContainer((focusedStage ?? slide).view.id)
    this.covers.resized()
    this.animationPane?.update()
    // All canvases are drawn in this frame, because resizing has emptied them.
    this.isSlideNew = false
    this.frames.mark('rulers')
    this.frames.flush()
  }

  /**
   * Lays out the panels. While the notes are edited, the covered part isn't used, because the notes would be hidden.
   */
  private layOutPanels(): void {
    this.panels.layOut(this.elementSize, this.isInNotes && this.hasNotes ? this.covered : uncovered)
  }

  panelsMoved(): void {
    this.layOut()
  }

  /**
   * Called when a panel covers other parts of the page than before. The slide is fitted into the visible part. If it has
   * been enlarged, the selection is scrolled into that part, and back when the panel closes.
   */
  coverEdges(edges: CoveredEdges): void {
    const covered = validEdges(edges)
    if (areSameEdges(covered, this.covered)) return
    this.covered = covered
    if (this.isInNotes) this.layOut()
    else this.followCover()
  }

  /** Updates the covered parts of the slide, and scrolls the selection into its visible part. */
  private followCover(): void {
    const { slide, panels, covered: all } = this
    const { left, right, bottom } = panels.besideSlide
    const covered = this.isInNotes
      ? uncovered
      : validEdges({ left: all.left - left, right: all.right - right, bottom: all.bottom - bottom })
    if (areSameEdges(covered, slide.covered)) return
    slide.covered = covered
    this.scrollBesidePanel.coverChanged(isAnyCovered(covered), {
      getScroll: () => slide.scroll,
      scrollTo: scroll => void slide.scrollPage(scroll, { isPulled: true }),
      findSelected: () => this.findSelectedPlace(),
      show: selected => {
        if (selected) slide.scrollTo(selected)
        slide.markAll()
        slide.run('scroll')
      },
    })
  }

  /** Returns the place of the caret, the selected text or the selected drawings on the slide, in mm. */
  private findSelectedPlace(): PageRect | undefined {
    const { slide, presentation } = this
    const { controller } = presentation.currentDrawings ?? {}
    const { caret, selection, transform, object } = controller ? getTouchAnswers(controller) : {}
    if (caret && slide.caretOnPage) return slide.caretOnPage
    if (selection) return selectedTextRect(selection, transform)
    if (!object) return undefined
    const { left: x, top: y, right, bottom } = object
    return { x, y, width: right - x, height: bottom - y, page: 0 }
  }

  /** Lays the page out again when the pixel ratio changes, as on another screen or with the browser's own zoom. */
  private watchPixelRatio(): void {
    const { defaultView: window } = this.element.ownerDocument
    const query = window?.matchMedia(`(resolution: ${platform.screen.pixelRatio}dppx)`)
    const changed = (): void => {
      this.resize()
      this.watchPixelRatio()
    }
    query?.addEventListener('change', changed, { once: true })
  }

  /** Called when the colours of the interface have changed. */
  skinChanged(): void {
    this.layOutPanels()
    for (const stage of this.stages) stage.mark('view', 'overlay')
    this.rulers.skinChanged()
    this.frames.mark('rulers', 'thumbnails')
  }

  rulersChanged(): void {
    this.rulers.invalidate()
    this.frames.mark('rulers')
  }

  /** Called when the slide has its final position and size. */
  slideMeasured(): void {
    this.touch?.followPage()
    this.rulersChanged()
  }

  // Moving to another slide

  /** Shows the next or previous slide, which moves in from the side where it was pulled. */
  turnSlide(turn: SlideTurn): void {
    const { slide, shownPage, presentation } = this
    if (!this.goToSlide(presentation.currentIndex + turn.step, turn.side > 0 ? 'start' : 'end', turn.axis)) return
    this.touch?.stopScroller()
    if (shownPage) slide.comeIn(shownPage, turn)
  }

  /**
   * Shows the slide at `index`. Returns false if there is none or it is already shown. If the slide is larger than the
   * view, `shown` says whether its start or its end along `axis` is visible.
   */
  goToSlide(index: number, shown: 'start' | 'end' = 'start', axis: 'x' | 'y' = 'y'): boolean {
    const { presentation, slide } = this
    if (!presentation.pages[index]) return false
    this.editor.input.endComposition()
    if (!setCurrentSlide(presentation, index)) return false
    const { from, to } = slide.place
    const end = shown === 'start' ? from : to
    slide.scrollPage({ x: axis === 'x' ? end.x : 0, y: axis === 'y' ? end.y : 0 })
    return true
  }

  // Covers and the animation pane

  get cover(): SlideCover | undefined {
    return this.covers.cover
  }

  /** Replaces the current cover, which is stopped. */
  set cover(cover: SlideCover | undefined) {
    this.covers.cover = cover
  }

  /** Creates a canvas above the view of the slide. */
  openPreview(): SlidePreview {
    const { view, overlay, touchArea } = this.slide
    const canvas = platform.createCanvas(overlay.canvas.width, overlay.canvas.height)
    canvas.style.cssText = `position:absolute;left:0;top:0;width:100%;height:100%;pointer-events:none`
    view.insertBefore(canvas, touchArea)
    return { canvas, slide: this.slide.slideRect, close: () => canvas.remove() }
  }

  /** Opens or closes the animation pane. Returns false if nothing has changed. */
  showAnimationPane(isShown: boolean): boolean {
    if (!this.panels.panes.showAnimation(isShown)) return false
    if (!isShown) {
      this.animationPane?.close()
      this.animationPane = undefined
      if (this.presentation.focus === 'animation') this.focus('slide')
    }
    this.layOut()
    if (isShown) this.animationPane = createAnimationPane(this.presentation, this.panels.animation.element)
    return true
  }

  keyDownInAnimationPane(event: KeyboardEvent): boolean {
    return this.animationPane?.keyDown?.(event) ?? false
  }
}
