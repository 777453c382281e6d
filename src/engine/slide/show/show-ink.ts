import { c_oDashType, c_oZylStrokeType } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { platform, sizeCanvas } from '../../common/base/platform'
import {
  cancelGesture,
  cancelPress,
  GraphicObjectsController,
  pointerDown,
  pointerMove,
  pointerUp,
} from '../../common/drawing/control/controller'
import { drawOverlay } from '../../common/drawing/control/overlay'
import type { DrawingOwner, DrawingView } from '../../common/drawing/control/owner'
import type { DrawingPointer } from '../../common/drawing/control/gestures/pointer-state'
import { startPen } from '../../common/drawing/control/commands/ink-tools'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import { setHitDistances } from '../../common/drawing/geometry/hit-distances'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Point } from '../../common/graphics/matrix-2d'
import { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { TrackDrawer } from '../../common/graphics/track-drawer'
import { Slide } from '../model/slide'
import { addDrawing, detachDrawing } from '../model/slide-page'
import type { InkStroke } from './reporter/reporter-messages'
import type { SlideShowPlayer } from './slide-show-player'

/** Returns the stroke of a pen. `color` is "#rrggbb", `size` is in mm and `opacity` in percent. */
export function inkStroke({ color, size, opacity }: Omit<InkStroke, 'points'>): zyl_CStroke {
  const value = Number.parseInt(color.slice(1), 16)
  const stroke = new zyl_CStroke()
  stroke.put_type(c_oZylStrokeType.STROKE_COLOR)
  stroke.put_color(new zyl_CColor((value >> 16) & 255, (value >> 8) & 255, value & 255))
  stroke.zyl_putPrstDash(c_oDashType.solid)
  stroke.put_width(size)
  stroke.put_transparent((255 * opacity) / 100)
  return stroke
}

/**
 * Pen strokes that are drawn above the slides of a show. They are lost when the show ends. They aren't part of the
 * presentation, so they can be drawn in read-only mode too.
 */
export class ShowInk implements DrawingOwner {
  /** Handles the pen and the eraser, which stay in use when another slide is shown. */
  readonly controller = new GraphicObjectsController(this)
  readonly canEdit = true
  private readonly player: SlideShowPlayer
  /** Pages with the strokes of each slide. These pages belong to no presentation. */
  private readonly pages = new Map<Slide, Slide>()
  private ownView: DrawingView | undefined = undefined
  /** Slide of a stroke that is being added from the other window. It can differ from the current slide. */
  private drawnSlide: Slide | undefined = undefined
  /** Points of the stroke that is being drawn, in mm. */
  private points: Point[] = []

  constructor(player: SlideShowPlayer) {
    this.player = player
  }

  /** Whether a pen or the eraser is in use. */
  get isActive(): boolean {
    return !this.controller.isIdle
  }

  /** Stops using the pen or the eraser. */
  end(): void {
    cancelGesture(this.controller)
  }

  // Members of DrawingOwner

  private get page(): Slide | undefined {
    const slide = this.drawnSlide ?? this.player.current?.slide
    if (!slide) return undefined
    const page = this.pages.get(slide) ?? runWithoutHistory(() => new Slide())
    this.pages.set(slide, page)
    return page
  }

  getDrawings(): readonly GraphicObjectBase[] {
    return this.page?.drawings ?? []
  }

  get size() {
    return this.player.presentation.size
  }

  runStep(_description: number, step: () => void): void {
    runWithoutHistory(step)
  }

  insertDrawing(drawing: GraphicObjectBase, _page = 0, position?: number): void {
    if (!this.page) return
    addDrawing(this.page, drawing, position)
    if (!this.drawnSlide) this.player.partner?.drawn?.(this.player.shownIndex, { points: this.points })
  }

  removeDrawing(drawing: GraphicObjectBase): number {
    const index = this.page ? detachDrawing(this.page, drawing) : -1
    this.player.partner?.erased?.(this.player.shownIndex, index)
    return index
  }

  // Strokes from the other window

  addStroke(index: number, { points, ...pen }: InkStroke): void {
    const slide = this.player.presentation.slides[index]
    const [first] = points
    if (!slide || !first) return
    const { pointerState } = this.controller
    this.drawnSlide = slide
    try {
      startPen(this.controller, inkStroke(pen))
      this.press('down', first, false)
      for (const point of points.slice(1)) this.press('move', point, false)
      this.press('up', points.at(-1) ?? first, false)
    } finally {
      this.drawnSlide = undefined
      this.controller.setPointerState(pointerState)
    }
  }

  removeStroke(index: number, stroke: number): void {
    const slide = this.player.presentation.slides[index]
    const page = slide && this.pages.get(slide)
    const drawing = page?.drawings[stroke]
    if (page && drawing) runWithoutHistory(() => detachDrawing(page, drawing))
    this.recalculate()
  }

  /** Removes the strokes on all slides. */
  removeAll(): void {
    this.pages.clear()
    this.recalculate()
  }

  recalculate(): void {
    this.player.requestDraw()
  }

  selectionChanged(): void {}

  get view(): DrawingView {
    return (this.ownView ??= this.createView())
  }

  private createView(): DrawingView {
    const { player } = this
    const overlay = new OverlayCanvas(platform.createCanvas(1, 1))
    const { canvas } = overlay
    canvas.style.cssText = 'position:absolute;left:0;top:0;pointer-events:none'
    player.canvas.canvas.after(canvas)
    const drawer = new TrackDrawer(overlay, () => {
      const [from, to] = [
        player.canvas.toScreen({ x: 0, y: 0 }),
        player.canvas.toScreen({ x: this.size.width, y: this.size.height }),
      ]
      return { left: from.x, top: from.y, right: to.x, bottom: to.y, ...this.size }
    })
    const draw = (): void => {
      const { clientWidth: width, clientHeight: height } = player.canvas.canvas
      if (canvas.clientWidth === width && canvas.clientHeight === height) overlay.clearOverlay()
      else sizeCanvas(canvas, width, height)
      drawOverlay(this.controller, drawer, 0)
    }
    let frame: number | undefined
    return {
      viewPort: player.page.slide,
      drawer,
      redrawOverlay() {
        frame ??= platform.requestFrame(() => {
          frame = undefined
          draw()
        })
      },
      toPage: ({ x, y }) => ({ x, y }),
    }
  }

  // Input, and the page of a slide

  press(kind: 'down' | 'move' | 'up', { x, y }: Point, isFinger: boolean): void {
    const pointer: DrawingPointer = {
      isPressed: kind !== 'up',
      button: 'left',
      clickCount: 1,
      ctrl: false,
      shift: false,
      isFinger,
    }
    const { width } = this.size
    const box = this.player.canvas.toScreen({ x: width, y: 0 }).x - this.player.canvas.toScreen({ x: 0, y: 0 }).x
    setHitDistances(width / box, isFinger)
    if (kind === 'down') this.points = []
    this.points.push({ x, y })
    const act = kind === 'down' ? pointerDown : kind === 'move' ? pointerMove : pointerUp
    act(this.controller, pointer, x, y, 0)
  }

  /** Discards the stroke that is being drawn. The pen or the eraser stays in use. */
  cancelStroke(): void {
    cancelPress(this.controller)
  }

  /** Returns the page with the strokes of a slide, or undefined if it has none. */
  pageOf(slide: Slide): Slide | undefined {
    const page = this.pages.get(slide)
    return page && page.drawings.length > 0 ? page : undefined
  }
}
