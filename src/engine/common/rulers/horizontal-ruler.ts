import { millimetresPerPixel } from '../base/constants/units'
import { platform, sizeCanvas } from '../base/platform'
import { editorSkin } from '../graphics/editor-skin'
import {
  applyHorizontalDrag,
  hitHorizontalRuler,
  horizontalHandles,
  moveHorizontalHandle,
  RulerDragKind,
  smallestTab,
  upperHalf,
  type RulerHandle,
} from './horizontal-drags'
import { drawHorizontalRuler } from './horizontal-drawing'
import { RulerPicture } from './ruler-cache'
import { onGrid } from './ruler-marks'
import type { RulerTabKind, RulerState } from './ruler-target'
import type { RulerView } from './ruler-view'

/** In mm above the view. */
export const horizontalRulerHeight = 7
const band = { from: 1.3, to: 5.7 }
/** In mm. */
const reachOfMouse = 1
const reachOfFinger = 3
/** Before the page in the picture, in layout pixels. */
const room = 5

interface Drag {
  readonly handle: RulerHandle
  /** From the pointer to the handle, in mm. */
  readonly grip: number
  /** What the document shows when nothing more happens. */
  state: RulerState
  isMoved: boolean
}

/** Shows margins, indents, tabs and columns above the pages, and lets them be dragged. The document changes on release. */
export class HorizontalRuler {
  readonly canvas: HTMLCanvasElement
  /** What a press on the free lower half adds. */
  tabKind: RulerTabKind
  private readonly view: RulerView
  private readonly picture = new RulerPicture('horizontal')
  private readonly hatch = new HatchTile()
  private drag: Drag | undefined

  constructor(canvas: HTMLCanvasElement, view: RulerView, tabKind: RulerTabKind) {
    this.canvas = canvas
    this.view = view
    this.tabKind = tabKind
    canvas.style.touchAction = 'none'
    // The keyboard stays with the text. Without it, web views would also give touches near the edge to the pages.
    canvas.addEventListener('mousedown', event => event.preventDefault())
    canvas.addEventListener('pointerdown', event => this.press(event))
    canvas.addEventListener('pointermove', event => this.move(event))
    canvas.addEventListener('pointerup', event => this.onHorizontalRulerPointerUp(event))
    canvas.addEventListener('pointercancel', () => this.cancel())
  }

  get isDragging(): boolean {
    return this.drag !== undefined
  }

  resize(width: number): void {
    sizeCanvas(this.canvas, width, horizontalRulerHeight / millimetresPerPixel)
  }

  /** What it shows has changed, or its colours. */
  invalidate(): void {
    this.picture.isOutdated = true
  }

  draw(): void {
    const { canvas, view, picture } = this
    const context = canvas.getContext('2d')
    const state = this.drag?.state ?? view.readState()
    if (!context) return
    context.fillStyle = editorSkin.colors['canvas-background']
    context.fillRect(0, 0, canvas.width, canvas.height)
    if (!state) return
    this.prepareRulerCache(state)
    if (picture.isOutdated) this.drawPicture(state)
    const { pixelRatio } = platform.screen
    const left = Math.round((view.cornerOfPage(state.page).x - room) * pixelRatio)
    if (picture.canvas) context.drawImage(picture.canvas, left, 0)
  }

  /** Answers the width of the page in device pixels. */
  prepareRulerCache({ width }: RulerState): number {
    if (this.hatch.update()) this.picture.isOutdated = true
    return this.picture.prepare(width, this.view.zoom)
  }

  private drawPicture(state: RulerState): void {
    const { canvas } = this.picture
    const context = canvas?.getContext('2d')
    if (!canvas || !context) return
    this.picture.isOutdated = false
    context.clearRect(0, 0, canvas.width, canvas.height)
    const across = platform.screen.pixelRatio / millimetresPerPixel
    const start = room * platform.screen.pixelRatio
    const paper = { context, isVertical: false, start, along: across * this.view.zoom, across, band }
    drawHorizontalRuler(paper, state, this.view.unit, this.hatch.picture)
  }

  /** In mm: on the page, and from the top of the ruler. */
  private placeOf({ clientX, clientY }: MouseEvent, state: RulerState): { readonly x: number; readonly y: number } {
    const { left, top } = this.canvas.getBoundingClientRect()
    const x = clientX - left - this.view.cornerOfPage(state.page).x
    return { x: (x * millimetresPerPixel) / this.view.zoom, y: (clientY - top) * millimetresPerPixel }
  }

  private press(event: PointerEvent): void {
    const { view } = this
    const state = view.readState()
    if (!state || this.drag || event.button !== 0) return
    event.preventDefault()
    const { x, y } = this.placeOf(event, state)
    const reach = event.pointerType === 'touch' ? reachOfFinger : reachOfMouse
    const handle = hitHorizontalRuler(state, x, y, reach / Math.min(view.zoom, 1))
    const drag = handle ? { handle, state } : this.addTab(state, x, y)
    if (!drag) return
    this.drag = { ...drag, grip: drag.handle.position - x, isMoved: !handle }
    this.canvas.setPointerCapture(event.pointerId)
    view.dragStarted()
    this.show()
  }

  private addTab(state: RulerState, x: number, y: number): { handle: RulerHandle; state: RulerState } | undefined {
    const { text, tabs, indents } = state
    const position = onGrid(this.view.unit, x, text.left) - text.left
    if (!indents || y <= upperHalf || position < smallestTab(state) || position > text.right - text.left)
      return undefined
    const handle = { kind: RulerDragKind.Tab, index: tabs.length, position: text.left + position }
    return { handle, state: { ...state, tabs: [...tabs, { position, kind: this.tabKind }] } }
  }

  private move(event: PointerEvent): void {
    const { drag, view } = this
    if (!drag) return
    const place = this.placeOf(event, drag.state).x + drag.grip
    if (!Number.isFinite(place)) return
    const before = view.readState()
    const origin = before?.text.left ?? 0
    const x = event.altKey ? place : onGrid(view.unit, place, origin)
    const start = drag.handle.kind === RulerDragKind.Tab || !before ? drag.state : before
    drag.state = moveHorizontalHandle(start, drag.handle, x)
    drag.isMoved = true
    this.show()
  }

  private show(): void {
    const { drag, view } = this
    this.invalidate()
    this.draw()
    if (!drag) return view.showGuide('vertical', undefined)
    const { kind, index } = drag.handle
    const handles = [0, Infinity].flatMap(y => horizontalHandles(drag.state, y))
    const shown = handles.find(handle => handle.kind === kind && handle.index === index) ?? drag.handle
    const corner = view.cornerOfPage(drag.state.page)
    view.showGuide('vertical', corner.x + (shown.position * view.zoom) / millimetresPerPixel)
  }

  /** Ends a drag; what it has changed is written into the document. Without an event, where it is. */
  onHorizontalRulerPointerUp(event?: PointerEvent): void {
    const { drag, view } = this
    if (!drag) return
    this.drag = undefined
    const y = event ? this.placeOf(event, drag.state).y : upperHalf + 1
    if (drag.isMoved) applyHorizontalDrag(drag.state, drag.handle, y, view.target)
    view.dragEnded()
    this.show()
  }

  /** The ruler goes back to what the document has. */
  cancel(): void {
    if (!this.drag) return
    this.drag = undefined
    this.view.dragEnded()
    this.show()
  }
}

interface HatchTileSize {
  readonly width: number
  readonly height: number
  readonly lineWidth: number
  /** Between two lines. */
  readonly gap: number
}

/** In device pixels. */
export function hatchTileSize(ratio: number): HatchTileSize {
  const isHalf = ratio % 1 >= 0.5
  const line = isHalf ? Math.floor(ratio) : Math.round(ratio)
  const unit = isHalf ? ratio : ratio >= 1 ? Math.round(ratio) : ratio
  const length = (count: number): number =>
    isHalf && ratio >= 1 ? Math.round(count * (Math.floor(ratio) + 0.5)) : count * unit
  // On coarse screens there would be no line at all, and drawing them would never end.
  const lineWidth = Math.max(line, 1)
  return {
    width: Math.max(Math.trunc(length(7)), 1),
    height: Math.max(Math.trunc(length(8)), 1),
    lineWidth,
    gap: isHalf ? Math.max(Math.round(ratio), 1) : lineWidth,
  }
}

/** The grid that fills marks of tables and columns, as a small picture that is repeated. */
class HatchTile {
  private canvas: HTMLCanvasElement | undefined

  get picture(): HTMLCanvasElement | undefined {
    return this.canvas
  }

  /** Answers the tile when it had to be drawn anew, and nothing while the old one fits. */
  update(ratio = platform.screen.pixelRatio): HTMLCanvasElement | undefined {
    const { width, height, lineWidth, gap } = hatchTileSize(ratio)
    if (this.canvas?.width === width) return undefined
    const canvas = platform.createCanvas(width, height)
    const context = canvas.getContext('2d')
    this.canvas = canvas
    if (!context) return canvas
    context.fillStyle = '#ffffff'
    context.fillRect(0, 0, width, height)
    context.strokeStyle = '#646464'
    context.lineWidth = lineWidth
    context.beginPath()
    for (let y = 0.5 * lineWidth + gap; y < height; y += gap + lineWidth) {
      context.moveTo(0, y)
      context.lineTo(width, y)
    }
    for (let x = 0.5 * lineWidth + gap; x < width; x += gap + lineWidth) {
      context.moveTo(x, 0)
      context.lineTo(x, height)
    }
    context.stroke()
    return canvas
  }
}
