/*
 * Puts a horizontal ruler, a vertical ruler and a button for the kind of tab around the view of
 * the pages, and answers what the rulers ask about zoom, page corners and the state at the cursor.
 * `layOut` decides by the width whether the three bars are shown, and must run before their
 * canvases have a size. Drawing then relies on a cached state, which `invalidate` drops when the
 * cursor, paragraph or page changes. Dragging reports back here, which sets the guide and marks
 * the parts of the page to redraw.
 */
import { platform } from '../../common/base/platform'
import { millimetresPerPixel } from '../../common/base/constants/units'
import { editorSkin } from '../../common/graphics/editor-skin'
import { isOnLargeScreen } from '../../common/page/large-screen'
import { PageControl } from '../../common/page/page-control'
import { HorizontalRuler, horizontalRulerHeight } from '../../common/rulers/horizontal-ruler'
import { drawTab } from '../../common/rulers/horizontal-drawing'
import { RulerUnit } from '../../common/rulers/ruler-marks'
import { RulerTabKind, type RulerState } from '../../common/rulers/ruler-target'
import type { RulerView } from '../../common/rulers/ruler-view'
import { VerticalRuler, verticalRulerWidth } from '../../common/rulers/vertical-ruler'
import type { WordEditorPage } from './word-editor-page'
import { readRulerState, WordRulerTarget } from './word-ruler-target'

/**
 * The order in which clicks on the button go through the kinds. After the last one the remainder
 * leads back to the start: (3 + 1) % 4 = 0, so Decimal is followed by Left.
 */
const tabKinds = [RulerTabKind.Left, RulerTabKind.Center, RulerTabKind.Right, RulerTabKind.Decimal]

/** The rulers above and beside the pages, which only large screens have room for. */
export class PageRulers implements RulerView {
  readonly target: WordRulerTarget
  readonly horizontal: HorizontalRuler
  readonly vertical: VerticalRuler
  unit: RulerUnit = RulerUnit.Centimetre
  private readonly page: WordEditorPage
  private readonly root: PageControl
  private readonly view: PageControl
  /**
   * Shown and hidden together, so `isShown` needs to look at the first one only.
   */
  private readonly bars: readonly PageControl[]
  private readonly tabButton: HTMLCanvasElement
  /**
   * Filled by `readState` on demand. An undefined result isn't kept: the next call reads again.
   */
  private state: RulerState | undefined = undefined

  constructor(page: WordEditorPage) {
    this.page = page
    this.target = new WordRulerTarget(page.editor)
    const { main, view } = page.elements
    const add = (id: string): HTMLCanvasElement => {
      const canvas = main.ownerDocument.createElement('canvas')
      canvas.id = id
      canvas.style.position = 'absolute'
      main.append(canvas)
      return canvas
    }
    this.horizontal = new HorizontalRuler(add('id_hor_ruler'), this, RulerTabKind.Left)
    this.vertical = new VerticalRuler(add('id_vert_ruler'), this)
    this.tabButton = add('id_buttonTabs')
    this.tabButton.addEventListener('click', () => this.nextTabKind())
    const corner = { width: verticalRulerWidth, height: horizontalRulerHeight }
    // Places are in millimetres. The horizontal ruler starts to the right of the vertical one and
    // the vertical one starts below the horizontal one, which leaves the upper left corner to the
    // button.
    this.bars = [
      new PageControl(this.horizontal.canvas, { left: corner.width, height: corner.height }),
      new PageControl(this.vertical.canvas, { top: corner.height, width: corner.width }),
      new PageControl(this.tabButton, corner),
    ]
    this.view = new PageControl(view)
    this.root = new PageControl(main, {}, [...this.bars, this.view])
  }

  get isShown(): boolean {
    return this.bars[0]!.isShown
  }

  get isDragging(): boolean {
    return this.horizontal.isDragging || this.vertical.isDragging
  }

  /** Shares the place between pages and rulers; answers what the pages have, in layout pixels. */
  layOut(width: number, height: number): { readonly width: number; readonly height: number } {
    const isShown = isOnLargeScreen(this.page, width)
    for (const bar of this.bars) bar.isShown = isShown
    // Without rulers the view has no offsets. This has to be set before the root is laid out,
    // because the size read below results from it.
    this.view.place = isShown ? { left: verticalRulerWidth, top: horizontalRulerHeight } : {}
    this.root.layOut(width * millimetresPerPixel, height * millimetresPerPixel)
    const { size } = this.view
    // Hidden rulers keep their old canvas size; they get the right one when they are next shown.
    // The button is painted here and after a click, since `draw` leaves it out.
    if (isShown) {
      this.horizontal.resize(size.width)
      this.vertical.resize(size.height)
      this.drawTabButton()
    }
    return size
  }

  /** The cursor stands elsewhere, or the paragraph or the page is another one. */
  invalidate(): void {
    this.state = undefined
    this.horizontal.invalidate()
    this.vertical.invalidate()
  }

  draw(): void {
    if (!this.isShown) return
    this.horizontal.draw()
    this.vertical.draw()
  }

  /** Ends what is being dragged, where it is. */
  endDrag(): void {
    this.horizontal.onHorizontalRulerPointerUp()
    this.vertical.end()
  }

  private nextTabKind(): void {
    const { horizontal } = this
    horizontal.tabKind = tabKinds[(tabKinds.indexOf(horizontal.tabKind) + 1) % tabKinds.length]!
    this.drawTabButton()
  }

  private drawTabButton(): void {
    const { pixelRatio } = platform.screen
    const { tabButton, horizontal } = this
    // Device pixels per millimetre, the same in both directions.
    const across = pixelRatio / millimetresPerPixel
    // Setting the size of a canvas also clears it and resets its transform, so the shift further
    // down doesn't add up from one drawing to the next.
    tabButton.width = Math.round(verticalRulerWidth * across)
    tabButton.height = Math.round(horizontalRulerHeight * across)
    const context = tabButton.getContext('2d')
    if (!context) return
    context.fillStyle = editorSkin.colors['canvas-ruler-background']
    context.fillRect(0, 0, tabButton.width, tabButton.height)
    const paper = { context, isVertical: false, start: 0, along: across, across, band: { from: 0, to: 0 } }
    // Moves the mark up by one millimetre; it stands in the middle of the button's width.
    context.translate(0, -across)
    drawTab(paper, { position: verticalRulerWidth / 2, kind: horizontal.tabKind }, 0)
  }

  // What the rulers ask

  get zoom(): number {
    // The page keeps its zoom in per cent and the rulers want a factor: 150 becomes 1.5.
    return this.page.view.places.zoom / 100
  }

  readState(): RulerState | undefined {
    return (this.state ??= readRulerState(this.page.view))
  }

  cornerOfPage(index: number): { readonly x: number; readonly y: number } {
    const { view } = this.page
    const shown = view.places.at(index)
    // An index without a page gives the origin, so callers needn't check for it.
    return shown ? view.cornerOf(shown) : { x: 0, y: 0 }
  }

  showGuide(direction: 'horizontal' | 'vertical', place: number | undefined): void {
    this.page.guide = place === undefined ? undefined : { direction, place }
    this.page.mark('overlay')
  }

  dragStarted(): void {
    this.page.editor.commitPendingInput()
  }

  dragEnded(): void {
    // The state from before the drag must be gone before the rulers are drawn again.
    this.invalidate()
    this.page.mark('rulers', 'overlay')
  }
}
