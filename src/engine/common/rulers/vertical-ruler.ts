import { millimetresPerPixel } from '../base/constants/units'
import { sizeCanvas } from '../base/platform'
import { editorSkin } from '../graphics/editor-skin'
import { onPointerDown, onPointerUp, pointerState } from '../input/pointer-state'
import { PageRuler, type RulerDrag } from './page-ruler'
import { onGrid, type RulerUnit } from './ruler-marks'
import type { RulerState } from './ruler-target'
import type { RulerView } from './ruler-view'
import {
  applyVerticalDrag,
  hitByFinger,
  hitTestVerticalRuler,
  moveVerticalHandle,
  VerticalDragKind,
  verticalPlace,
  type VerticalHit,
} from './vertical-drags'
import { rowBorder } from '../page/table-border-drag'
import { RULER_OBJECT_TYPE_FOOTER, RULER_OBJECT_TYPE_HEADER, RULER_OBJECT_TYPE_TABLE } from './ruler-kinds'
import { drawMarks, drawPaper, fillAlong, outlineAlong, type RulerPaper } from './ruler-scale'

/** Width of the ruler beside the view, in mm. */
export const verticalRulerWidth = 5
const band = { from: 0.8, to: 4.2 }

interface Drag extends RulerDrag {
  readonly hit: VerticalHit
}

/** Ruler beside the pages that shows margins, table rows, headers and footers. They can be dragged. */
export class VerticalRuler extends PageRuler<Drag> {
  constructor(canvas: HTMLCanvasElement, view: RulerView) {
    super(canvas, view, 'vertical')
    canvas.addEventListener('pointerdown', event => this.onVerticalRulerPointerDown(event))
    canvas.addEventListener('pointerup', event => {
      onPointerUp(event)
      this.end()
    })
  }

  resize(height: number): void {
    sizeCanvas(this.canvas, verticalRulerWidth / millimetresPerPixel, height)
  }

  protected paint(paper: Omit<RulerPaper, 'band'>, state: RulerState): void {
    drawVerticalRuler({ ...paper, band }, state, this.view.unit)
  }

  /** Returns the position of the pointer, in mm. `x` is from the left edge of the ruler, and `y` is on the page. */
  private placeOf({ clientX, clientY }: MouseEvent, state: RulerState): { readonly x: number; readonly y: number } {
    const { left, top } = this.canvas.getBoundingClientRect()
    const y = clientY - top - this.view.cornerOfPage(state.page).y
    return { x: (clientX - left) * millimetresPerPixel, y: (y * millimetresPerPixel) / this.view.zoom }
  }

  /**
   * Starts a drag. A double click opens the settings for the mark, and cancels the drag that its first click has
   * started.
   */
  onVerticalRulerPointerDown(event: PointerEvent): void {
    const { view } = this
    const state = view.readState()
    if (!state || event.button !== 0) return
    event.preventDefault()
    onPointerDown(event, true)
    const { x, y } = this.placeOf(event, state)
    const isFinger = event.pointerType === 'touch'
    const hit = isFinger ? hitByFinger(state, x, y, view.zoom) : hitTestVerticalRuler(state, x, y)
    if (pointerState.clickCount > 1) {
      this.cancel()
      return view.target.openSettings(hit.kind === VerticalDragKind.Row ? 'tables' : 'margins')
    }
    if (hit.kind !== VerticalDragKind.None) this.beginDrag({ hit, state, isMoved: false }, event)
  }

  protected move(event: PointerEvent): void {
    const { drag, view } = this
    if (!drag) return
    const { y } = this.placeOf(event, drag.state)
    const start = view.readState()
    if (!start || !Number.isFinite(y)) return
    drag.state = moveVerticalHandle(start, drag.hit, event.altKey ? y : onGrid(view.unit, y, 0))
    drag.isMoved = true
    this.show()
  }

  protected guideOf({ hit, state }: Drag): number {
    return this.view.cornerOfPage(state.page).y + (verticalPlace(state, hit) * this.view.zoom) / millimetresPerPixel
  }

  /** Ends a drag and writes the result into the document. */
  end(): void {
    const { drag, view } = this
    if (!drag) return
    this.drag = undefined
    if (drag.isMoved) applyVerticalDrag(drag.state, drag.hit, view.target)
    view.dragEnded()
    this.show()
  }
}

/** Width of the marks for table borders, in mm of the page. */
const borderWidth = 1.6

function drawVerticalRuler(paper: RulerPaper, state: RulerState, unit: RulerUnit): void {
  const { context: shown, height, edges } = state
  const isHeader = shown.kind === RULER_OBJECT_TYPE_HEADER || shown.kind === RULER_OBJECT_TYPE_FOOTER
  const { top, bottom } = isHeader ? shown.edges : edges
  drawPaper(paper, height, [top, bottom])
  drawMarks(paper, height, top, unit)
  if (shown.kind !== RULER_OBJECT_TYPE_TABLE) return
  for (let i = 0; i <= shown.table.rows.length; i++) {
    const border = rowBorder(shown.table, i)
    const { colors } = editorSkin
    fillAlong(paper, border - borderWidth / 2, border + borderWidth / 2, colors['canvas-ruler-background'])
    outlineAlong(paper, border - borderWidth / 2, border + borderWidth / 2, colors['canvas-ruler-handle-border'])
  }
}
