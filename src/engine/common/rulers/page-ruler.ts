import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import { editorSkin } from '../graphics/editor-skin'
import { RulerPicture } from './ruler-cache'
import type { RulerPaper } from './ruler-scale'
import type { RulerState } from './ruler-target'
import type { RulerView } from './ruler-view'

/** Space before the page in the picture of the ruler, in layout pixels. */
const room = 5

export interface RulerDrag {
  /** State that the document gets if the drag ends now. */
  state: RulerState
  isMoved: boolean
}

/** Base class of the rulers above and beside the pages. The document changes when a drag ends. */
export abstract class PageRuler<Drag extends RulerDrag> {
  readonly canvas: HTMLCanvasElement
  protected readonly view: RulerView
  protected drag: Drag | undefined
  private readonly direction: 'horizontal' | 'vertical'
  private readonly picture: RulerPicture

  constructor(canvas: HTMLCanvasElement, view: RulerView, direction: 'horizontal' | 'vertical') {
    this.canvas = canvas
    this.view = view
    this.direction = direction
    this.picture = new RulerPicture(direction)
    canvas.style.touchAction = 'none'
    // Keeps the keyboard focus in the text. Without this handler, web views would also send touches near the edge to
    // the pages.
    canvas.addEventListener('mousedown', event => event.preventDefault())
    canvas.addEventListener('pointermove', event => this.move(event))
    canvas.addEventListener('pointercancel', () => this.cancel())
  }

  protected abstract paint(paper: Omit<RulerPaper, 'band'>, state: RulerState): void
  protected abstract move(event: PointerEvent): void
  /** Returns the position of the guide line over the pages, in layout pixels. */
  protected abstract guideOf(drag: Drag): number

  get isDragging(): boolean {
    return this.drag !== undefined
  }

  /** Called when the displayed state or the colours have changed. */
  invalidate(): void {
    this.picture.isOutdated = true
  }

  draw(): void {
    const { canvas, view, picture, direction } = this
    const context = canvas.getContext('2d')
    const state = this.drag?.state ?? view.readState()
    if (!context) return
    context.fillStyle = editorSkin.colors['canvas-background']
    context.fillRect(0, 0, canvas.width, canvas.height)
    if (!state) return
    this.prepareRulerCache(state)
    if (picture.isOutdated) this.drawPicture(state)
    const { x, y } = view.cornerOfPage(state.page)
    const offset = Math.round(((direction === 'horizontal' ? x : y) - room) * platform.screen.pixelRatio)
    if (!picture.canvas) return
    if (direction === 'horizontal') context.drawImage(picture.canvas, offset, 0)
    else context.drawImage(picture.canvas, 0, offset)
  }

  /** Adapts the picture to the page, and returns the length of the page in device pixels. */
  prepareRulerCache({ width, height }: RulerState): number {
    return this.picture.prepare(this.direction === 'horizontal' ? width : height, this.view.zoom)
  }

  private drawPicture(state: RulerState): void {
    const { canvas } = this.picture
    const context = canvas?.getContext('2d')
    if (!canvas || !context) return
    this.picture.isOutdated = false
    context.clearRect(0, 0, canvas.width, canvas.height)
    const { pixelRatio } = platform.screen
    const across = pixelRatio / millimetresPerPixel
    const isVertical = this.direction === 'vertical'
    this.paint({ context, isVertical, start: room * pixelRatio, along: across * this.view.zoom, across }, state)
  }

  protected show(): void {
    const { drag, view, direction } = this
    this.invalidate()
    this.draw()
    view.showGuide(direction === 'horizontal' ? 'vertical' : 'horizontal', drag && this.guideOf(drag))
  }

  protected beginDrag(drag: Drag, { pointerId }: PointerEvent): void {
    this.drag = drag
    this.canvas.setPointerCapture(pointerId)
    this.view.dragStarted()
    this.show()
  }

  /** Cancels a drag, so that the ruler shows the state of the document again. */
  cancel(): void {
    if (!this.drag) return
    this.drag = undefined
    this.view.dragEnded()
    this.show()
  }
}
