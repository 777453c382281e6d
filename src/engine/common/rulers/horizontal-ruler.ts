import { millimetresPerPixel } from '../base/constants/units'
import { onCanvasesEmptied } from '../base/kept-canvases'
import { platform, sizeCanvas } from '../base/platform'
import {
  applyHorizontalDrag,
  distanceInText,
  hitHorizontalRuler,
  horizontalHandles,
  isInTabRange,
  moveHorizontalHandle,
  RulerDragKind,
  startOfLines,
  upperHalf,
  type RulerHandle,
} from './horizontal-drags'
import { drawHorizontalRuler } from './horizontal-drawing'
import { PageRuler, type RulerDrag } from './page-ruler'
import { onGrid } from './ruler-marks'
import type { RulerPaper } from './ruler-scale'
import type { RulerTabKind, RulerState } from './ruler-target'
import type { RulerView } from './ruler-view'

/** Height of the ruler above the view, in mm. */
export const horizontalRulerHeight = 7
const band = { from: 1.3, to: 5.7 }
/** Largest distance at which a mouse hits a handle, in mm. */
const reachOfMouse = 1
/** Largest distance at which a finger hits a handle, in mm. */
const reachOfFinger = 3

interface Drag extends RulerDrag {
  readonly handle: RulerHandle
  /** Distance from the pointer to the handle, in mm. */
  readonly grip: number
}

/**
 * Ruler above the pages that shows margins, indents, tabs, columns and table borders. They can be dragged, and the
 * document changes when they are released.
 */
export class HorizontalRuler extends PageRuler<Drag> {
  /** Kind of tab that a press on the free lower half adds. */
  tabKind: RulerTabKind
  private readonly hatch = new HatchTile()

  constructor(canvas: HTMLCanvasElement, view: RulerView, tabKind: RulerTabKind) {
    super(canvas, view, 'horizontal')
    this.tabKind = tabKind
    canvas.addEventListener('pointerdown', event => this.press(event))
    canvas.addEventListener('pointerup', event => this.onHorizontalRulerPointerUp(event))
  }

  resize(width: number): void {
    sizeCanvas(this.canvas, width, horizontalRulerHeight / millimetresPerPixel)
  }

  override prepareRulerCache(state: RulerState): number {
    if (this.hatch.update()) this.invalidate()
    return super.prepareRulerCache(state)
  }

  protected paint(paper: Omit<RulerPaper, 'band'>, state: RulerState): void {
    drawHorizontalRuler({ ...paper, band }, state, this.view.unit, this.hatch.picture)
  }

  /** Returns the position of the pointer, in mm. `x` is on the page, and `y` is from the top of the ruler. */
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
    if (drag) this.beginDrag({ ...drag, grip: drag.handle.position - x, isMoved: !handle }, event)
  }

  private addTab(state: RulerState, x: number, y: number): { handle: RulerHandle; state: RulerState } | undefined {
    const { text, tabs, indents } = state
    const snapped = onGrid(this.view.unit, x, startOfLines(text))
    const position = distanceInText(text, snapped)
    if (!indents || y <= upperHalf || !isInTabRange(state, position)) return undefined
    const handle = { kind: RulerDragKind.Tab, index: tabs.length, position: snapped }
    return { handle, state: { ...state, tabs: [...tabs, { position, kind: this.tabKind }] } }
  }

  protected move(event: PointerEvent): void {
    const { drag, view } = this
    if (!drag) return
    const pointerX = this.placeOf(event, drag.state).x + drag.grip
    if (!Number.isFinite(pointerX)) return
    const before = view.readState()
    const origin = before ? startOfLines(before.text) : 0
    const x = event.altKey ? pointerX : onGrid(view.unit, pointerX, origin)
    const start = drag.handle.kind === RulerDragKind.Tab || !before ? drag.state : before
    drag.state = moveHorizontalHandle(start, drag.handle, x)
    drag.isMoved = true
    this.show()
  }

  protected guideOf({ handle, state }: Drag): number {
    const handles = [0, Infinity].flatMap(y => horizontalHandles(state, y))
    const shown = handles.find(({ kind, index }) => kind === handle.kind && index === handle.index) ?? handle
    return this.view.cornerOfPage(state.page).x + (shown.position * this.view.zoom) / millimetresPerPixel
  }

  /** Ends a drag and writes the result into the document. Without an event, the drag ends at its current position. */
  onHorizontalRulerPointerUp(event?: PointerEvent): void {
    const { drag, view } = this
    if (!drag) return
    this.drag = undefined
    const y = event ? this.placeOf(event, drag.state).y : upperHalf + 1
    if (drag.isMoved) applyHorizontalDrag(drag.state, drag.handle, y, view.target)
    view.dragEnded()
    this.show()
  }
}

interface HatchTileSize {
  readonly width: number
  readonly height: number
  readonly lineWidth: number
  /** Space between two lines. */
  readonly gap: number
}

/** Returns the size of the hatch pattern, in device pixels. */
export function hatchTileSize(ratio: number): HatchTileSize {
  const isHalf = ratio % 1 >= 0.5
  const line = isHalf ? Math.floor(ratio) : Math.round(ratio)
  const unit = isHalf ? ratio : ratio >= 1 ? Math.round(ratio) : ratio
  const length = (count: number): number =>
    isHalf && ratio >= 1 ? Math.round(count * (Math.floor(ratio) + 0.5)) : count * unit
  // With a low pixel ratio, lines and gaps would otherwise be 0 wide, and drawing them would never end.
  const lineWidth = Math.max(line, 1)
  return {
    width: Math.max(Math.trunc(length(7)), 1),
    height: Math.max(Math.trunc(length(8)), 1),
    lineWidth,
    gap: isHalf ? Math.max(Math.round(ratio), 1) : lineWidth,
  }
}

/** Grid that fills the marks of table borders, as a small picture that is repeated. */
class HatchTile {
  private canvas: HTMLCanvasElement | undefined

  constructor() {
    onCanvasesEmptied(() => (this.canvas = undefined))
  }

  get picture(): HTMLCanvasElement | undefined {
    return this.canvas
  }

  /**
   * Draws the picture again if it needs a different size. Returns the new picture, or undefined if the old one still
   * fits.
   */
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
