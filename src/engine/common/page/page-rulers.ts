/*
 * Places a horizontal ruler, a vertical ruler and a tab button around the view of the pages and
 * keeps them in step with the cursor. The rulers get what they show through `readState`, which
 * asks the subclass once and keeps the answer until `invalidate` discards it. `layOut` decides
 * whether the bars are visible and gives them their sizes, and `draw` does nothing while they are
 * hidden. The tab button is painted separately from `draw`, when its size, kind or colours change.
 */
import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import { editorSkin } from '../graphics/editor-skin'
import { drawTab } from '../rulers/horizontal-drawing'
import { HorizontalRuler, horizontalRulerHeight } from '../rulers/horizontal-ruler'
import { RulerUnit } from '../rulers/ruler-marks'
import { RulerTabKind, type RulerState, type RulerTarget } from '../rulers/ruler-target'
import type { RulerView } from '../rulers/ruler-view'
import { VerticalRuler, verticalRulerWidth } from '../rulers/vertical-ruler'
import { PageControl } from './page-control'

/**
 * Order in which clicks on the tab button go through the kinds.
 */
const tabKinds = [RulerTabKind.Left, RulerTabKind.Center, RulerTabKind.Right, RulerTabKind.Decimal]

/** Rulers above and beside the pages. Only large screens have room for them. */
export abstract class PageRulers implements RulerView {
  abstract readonly target: RulerTarget
  readonly horizontal: HorizontalRuler
  readonly vertical: VerticalRuler
  unit: RulerUnit = RulerUnit.Centimetre
  private readonly root: PageControl
  private readonly view: PageControl
  private readonly bars: readonly PageControl[]
  private readonly tabButton: HTMLCanvasElement
  /**
   * State that both rulers share until the next `invalidate`. While it is undefined, each read
   * calls `findState` again, also if that found nothing before.
   */
  private state: RulerState | undefined = undefined

  /** Creates the rulers in `main`, beside the view. */
  constructor(main: HTMLElement, view: HTMLElement) {
    const add = (id: string): HTMLCanvasElement => {
      const canvas = main.ownerDocument.createElement('canvas')
      canvas.id = id
      canvas.style.position = 'absolute'
      main.append(canvas)
      return canvas
    }
    // The rulers receive `this` before the remaining fields and those of the subclass are set, so
    // their constructors can't rely on them.
    this.horizontal = new HorizontalRuler(add('id_hor_ruler'), this, RulerTabKind.Left)
    this.vertical = new VerticalRuler(add('id_vert_ruler'), this)
    this.tabButton = add('id_buttonTabs')
    this.tabButton.addEventListener('click', () => this.nextTabKind())
    // In millimetres, like the lengths that `layOut` passes to the root. The rulers begin where
    // this corner ends.
    const corner = { width: verticalRulerWidth, height: horizontalRulerHeight }
    this.bars = [
      new PageControl(this.horizontal.canvas, { left: corner.width, height: corner.height }),
      new PageControl(this.vertical.canvas, { top: corner.height, width: corner.width }),
      new PageControl(this.tabButton, corner),
    ]
    this.view = new PageControl(view)
    this.root = new PageControl(main, {}, [...this.bars, this.view])
  }

  get isShown(): boolean {
    // `layOut` sets all bars alike, so the first one stands for all.
    return this.bars[0]!.isShown
  }

  get isDragging(): boolean {
    return this.horizontal.isDragging || this.vertical.isDragging
  }

  /** Divides the area between pages and rulers. Returns the size that is left for the pages, in layout pixels. */
  layOut(width: number, height: number, isShown: boolean): { readonly width: number; readonly height: number } {
    for (const bar of this.bars) bar.isShown = isShown
    this.view.place = isShown ? { left: verticalRulerWidth, top: horizontalRulerHeight } : {}
    // Visibility and the place of the view must be set before this, and the size of the view is
    // read only afterwards.
    this.root.layOut(width * millimetresPerPixel, height * millimetresPerPixel)
    const { size } = this.view
    if (isShown) {
      this.horizontal.resize(size.width)
      this.vertical.resize(size.height)
      this.drawTabButton()
    }
    return size
  }

  /** Called when the cursor has moved, or when its paragraph or page has changed. */
  invalidate(): void {
    this.state = undefined
    this.horizontal.invalidate()
    this.vertical.invalidate()
  }

  /** Called when the colours of the theme have changed. */
  skinChanged(): void {
    this.invalidate()
    if (this.isShown) this.drawTabButton()
  }

  draw(): void {
    if (!this.isShown) return
    this.horizontal.draw()
    this.vertical.draw()
  }

  /** Ends a running drag at its current position. */
  endDrag(): void {
    this.horizontal.onHorizontalRulerPointerUp()
    this.vertical.end()
  }

  private nextTabKind(): void {
    const { horizontal } = this
    // After the last kind it starts again: Decimal has index 3, and (3 + 1) % 4 is 0, which is
    // Left.
    horizontal.tabKind = tabKinds[(tabKinds.indexOf(horizontal.tabKind) + 1) % tabKinds.length]!
    this.drawTabButton()
  }

  private drawTabButton(): void {
    const { pixelRatio } = platform.screen
    const { tabButton, horizontal } = this
    // Device pixels per millimetre.
    const across = pixelRatio / millimetresPerPixel
    // Setting the size also clears the canvas and resets its transform, so the translation below
    // doesn't add up over repeated calls.
    tabButton.width = Math.round(verticalRulerWidth * across)
    tabButton.height = Math.round(horizontalRulerHeight * across)
    const context = tabButton.getContext('2d')
    if (!context) return
    context.fillStyle = editorSkin.colors['canvas-ruler-background']
    context.fillRect(0, 0, tabButton.width, tabButton.height)
    const paper = { context, isVertical: false, start: 0, along: across, across, band: { from: 0, to: 0 } }
    // Moves the tab up by one millimetre. The background is filled before, so it still covers the
    // whole button.
    context.translate(0, -across)
    drawTab(paper, horizontal.tabKind, verticalRulerWidth / 2)
  }

  // Members that the rulers use

  abstract readonly zoom: number
  /** Returns what the rulers show for the position of the cursor. */
  protected abstract findState(): RulerState | undefined
  abstract cornerOfPage(index: number): { readonly x: number; readonly y: number }
  abstract showGuide(direction: 'horizontal' | 'vertical', position: number | undefined): void
  abstract dragStarted(): void
  protected abstract redraw(): void

  readState(): RulerState | undefined {
    return (this.state ??= this.findState())
  }

  dragEnded(): void {
    // The state must be dropped first, or redrawing could show the one from before the drag.
    this.invalidate()
    this.redraw()
  }
}
