import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'
import { CanvasGraphics } from './canvas-graphics'
import { drawDashedLine } from './dashed-lines'
import { areAnchorsShown } from './drawing-marks'
import { editorSkin } from './editor-skin'
import { AnchorIconSize, commentIconSize, paintAnchorIcon, paintCommentIcon } from './editor-icons'
import type { Matrix2D, Point } from './matrix-2d'
import type { OverlayCanvas } from './overlay-canvas'
import { tracePolyline } from './paint-context'
import type { PageArea } from './renderer-base'

/** Position of a page on the canvas, in layout pixels unless the overlay uses device pixels, and its size in mm. */
interface TrackPage {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
  /** Page width in mm. */
  readonly width: number
  /** Page height in mm. */
  readonly height: number
  /** Maps the drawn content to the page as it is shown, if the page is shown rotated. */
  readonly turn?: Readonly<Matrix2D> | undefined
}

/** Point of a curve that is being edited, with the handles that bend the curve on both sides. */
export interface CurvePoint extends Point {
  readonly before?: Point
  readonly after?: Point
}

/** Frame of a selected drawing, in the drawing's own coordinates. */
interface SelectionFrame {
  readonly width: number
  readonly height: number
  /** Whether there is a box around the drawing. Lines have only handles. */
  readonly hasBox: boolean
  /** Whether the box is dashed, as for groups. */
  readonly isDashed: boolean
  readonly handles: readonly Point[]
  /** Position of the round handle that rotates the drawing. */
  readonly rotationHandle?: Point | undefined
}

/** Width and height of a handle, in layout pixels. */
const handleSize = 10

/**
 * Draws handles, and everything that is dragged over a page, on the overlay. Points are in mm of the page, or in
 * coordinates that the given matrix maps to the page.
 */
export class TrackDrawer {
  readonly overlay: OverlayCanvas
  /** Renderer for whole drawings over the page of `setTrackPage`. */
  graphics: CanvasGraphics | undefined
  private readonly getPage: (index?: number) => TrackPage
  private pageIndex: number | undefined

  /**
   * `getPage` returns the current position of a page. Without an index, as before the first `setTrackPage`, it returns
   * the current page.
   */
  constructor(overlay: OverlayCanvas, getPage: (index?: number) => TrackPage) {
    this.overlay = overlay
    this.getPage = getPage
  }

  /**
   * Prepares `graphics` to paint half transparently on a page. With `force`, even if the page is the same as before,
   * because it may have moved.
   */
  setTrackPage(index: number, options: { force: boolean }): void {
    if (index === this.pageIndex && !options.force) return
    this.pageIndex = index
    const { left, top, right, bottom, width, height, turn } = this.getPage(index)
    const ratio = this.placeRatio
    const { context } = this.overlay
    this.graphics = new CanvasGraphics(context, {
      width: (right - left) * ratio,
      height: (bottom - top) * ratio,
      widthMm: width,
      heightMm: height,
    })
    this.graphics.setOrigin(left * ratio, top * ratio)
    this.graphics.pageTurn = turn
    this.graphics.setIntegerGrid(false)
    this.graphics.globalAlpha = 0.5
    context.globalAlpha = 0.5
  }

  /** Size of a layout pixel on the current page, in mm. */
  get pixelSize(): number {
    const { left, right, width } = this.getPage(this.pageIndex)
    return (width * platform.screen.pixelRatio) / ((right - left) * this.placeRatio)
  }

  /**
   * Reports that `graphics` paints in an area of the page, so that it is cleared for the next frame. `margin` is in mm.
   */
  coverArea({ left, top, right, bottom }: PageArea, margin: number): void {
    const from = this.toPixels({ x: left - margin, y: top - margin })
    const to = this.toPixels({ x: right + margin, y: bottom + margin })
    this.overlay.checkRect(from.x, from.y, to.x - from.x, to.y - from.y)
  }

  /** Draws the frame around a selected drawing, with its handles. */
  drawFrame(matrix: Readonly<Matrix2D>, frame: SelectionFrame): void {
    const { overlay } = this
    const { pixelRatio } = platform.screen
    const { width, height, rotationHandle } = frame
    const size = Math.round(handleSize * pixelRatio)
    const { 'canvas-ruler-handle-border': stroke, 'canvas-ruler-background': fill } = editorSkin.colors
    const corners = [
      { x: 0, y: 0 },
      { x: width, y: 0 },
      { x: width, y: height },
      { x: 0, y: height },
    ].map(corner => this.toPixels(corner, matrix))
    for (const { x, y } of corners) overlay.checkPoint(x, y)
    const turner = rotationHandle && this.toPixels(rotationHandle, matrix)
    this.paint(1, context => {
      context.strokeStyle = stroke
      context.fillStyle = fill
      if (frame.hasBox) {
        if (frame.isDashed) context.setLineDash([4 * pixelRatio, 3 * pixelRatio])
        tracePolyline(context, corners)
        context.closePath()
        context.stroke()
        context.setLineDash([])
      }
      if (turner) {
        tracePolyline(context, [this.toPixels({ x: width / 2, y: 0 }, matrix), turner])
        context.stroke()
      }
      for (const handle of frame.handles) {
        const { x, y } = this.toPixels(handle, matrix)
        const [left, top] = [x - Math.round(size / 2), y - Math.round(size / 2)]
        overlay.checkRect(left, top, size, size)
        context.fillRect(left, top, size, size)
        context.strokeRect(left + 0.5, top + 0.5, size - 1, size - 1)
      }
      if (turner) overlay.drawCircle(turner.x, turner.y, size, { fill, stroke })
    })
  }

  drawSelectionRect(x: number, y: number, width: number, height: number): void {
    const { overlay } = this
    const from = this.toPixels({ x, y })
    const to = this.toPixels({ x: x + width, y: y + height })
    const left = Math.min(from.x, to.x)
    const top = Math.min(from.y, to.y)
    const pixelWidth = Math.abs(to.x - from.x)
    const pixelHeight = Math.abs(to.y - from.y)
    const half = Math.round(platform.screen.pixelRatio) / 2
    overlay.checkRect(left, top, pixelWidth, pixelHeight)
    this.paint(0.5, context => {
      context.fillStyle = 'rgb(51,102,204)'
      context.fillRect(left, top, pixelWidth, pixelHeight)
      context.strokeStyle = '#9adbfe'
      context.lineWidth = 1
      context.strokeRect(left - half, top - half, pixelWidth + 1, pixelHeight + 1)
    })
  }

  /** Draws the yellow diamond for changing the geometry of a shape. `isActive` is true while it is being dragged. */
  drawAdjustmentHandle(matrix: Readonly<Matrix2D>, x: number, y: number, isActive: boolean): void {
    const { pixelRatio } = platform.screen
    const center = this.toPixels({ x, y }, matrix)
    const half = 5 * pixelRatio
    const box = Math.round(10 * pixelRatio)
    this.overlay.checkRect(center.x - half, center.y - half, box, box)
    this.paint(1, context => {
      tracePolyline(context, [
        { x: center.x, y: center.y - half },
        { x: center.x + half, y: center.y },
        { x: center.x, y: center.y + half },
        { x: center.x - half, y: center.y },
      ])
      context.closePath()
      context.fillStyle = isActive ? '#f888ff' : '#fdf54a'
      context.fill()
      context.strokeStyle = '#4d7399'
      context.stroke()
    })
  }

  drawControlPoints(matrix: Readonly<Matrix2D>, point: CurvePoint): void {
    const center = this.toPixels(point, matrix)
    const handles = [point.before, point.after].filter(handle => handle !== undefined)
    this.paint(1, context => {
      for (const handle of handles) {
        const end = this.toPixels(handle, matrix)
        this.overlay.checkPoint(center.x, center.y)
        context.strokeStyle = '#1873c0'
        tracePolyline(context, [center, end])
        context.stroke()
        this.overlay.drawCircle(end.x, end.y, Math.round(8 * platform.screen.pixelRatio), {
          fill: '#fff',
          stroke: '#000',
        })
      }
    })
  }

  /** Draws the outline through the points of a shape whose points are being edited. */
  drawPointPolygon(points: readonly Point[], matrix: Readonly<Matrix2D>): void {
    if (points.length === 0) return
    const { pixelRatio } = platform.screen
    const half = Math.round(pixelRatio) / 2
    const mapped = points.map(point => this.toPixels(point, matrix))
    this.paint(1, context => {
      context.strokeStyle = '#f00'
      tracePolyline(context, mapped)
      context.closePath()
      context.stroke()
      for (const { x, y } of mapped)
        this.overlay.drawCircle(x + half, y + half, Math.round(6 * pixelRatio), { fill: '#000', stroke: '#fff' })
    })
  }

  /** Draws a line of black dashes on white, which is visible on any background. */
  drawPolylineTrack(points: readonly Point[], matrix?: Readonly<Matrix2D>): void {
    if (points.length === 0) return
    const mapped = points.map(point => this.toPixels(point, matrix))
    for (const { x, y } of mapped) this.overlay.checkPoint(x, y)
    this.paint(1, context => {
      context.strokeStyle = '#fff'
      context.lineWidth = 1
      tracePolyline(context, mapped)
      context.stroke()
      context.beginPath()
      mapped.forEach(({ x, y }, index) => {
        const from = mapped[index - 1]
        if (from) drawDashedLine(context, from.x, from.y, x, y, 4, 4)
      })
      context.strokeStyle = '#000'
      context.lineWidth = Math.max(1, Math.round(platform.screen.pixelRatio))
      context.stroke()
    })
  }

  drawAnchorIcon(x: number, y: number): void {
    if (!areAnchorsShown()) return
    const { pixelRatio } = platform.screen
    const corner = this.toPixels({ x, y })
    const left = corner.x - Math.round(8 * pixelRatio)
    const width = Math.round(AnchorIconSize.width * pixelRatio)
    const height = Math.round(AnchorIconSize.height * pixelRatio)
    this.overlay.checkRect(left, corner.y, width, height)
    this.paint(1, context => paintAnchorIcon(context, left, corner.y, width, height))
  }

  /** Draws the icon of a comment that is being dragged. `flags` combines values of `CommentIconFlag`. */
  drawStateIcon(flags: number, x: number, y: number): void {
    const { pixelRatio } = platform.screen
    const corner = this.toPixels({ x, y })
    const { width, height } = commentIconSize(flags)
    this.overlay.checkRect(corner.x, corner.y, width * pixelRatio, height * pixelRatio)
    this.paint(0.5, context => paintCommentIcon(context, flags, corner.x, corner.y, pixelRatio))
  }

  /** Draws an image of the image cache, such as the preview of a dragged object. */
  drawPicture(image: string, x: number, y: number, width: number, height: number): void {
    const picture = imageLoader.findImage(image)
    if (!picture) return
    const from = this.toPixels({ x, y })
    const to = this.toPixels({ x: x + width, y: y + height })
    this.overlay.checkRect(from.x, from.y, to.x - from.x, to.y - from.y)
    this.paint(this.overlay.context.globalAlpha, context =>
      context.drawImage(picture, from.x, from.y, to.x - from.x, to.y - from.y),
    )
  }

  /** Number of device pixels per unit of page positions. */
  private get placeRatio(): number {
    return this.overlay.isInDevicePixels ? 1 : platform.screen.pixelRatio
  }

  private toPixels(point: Point, matrix?: Readonly<Matrix2D>): Point {
    const { left, top, right, bottom, width, height, turn } = this.getPage(this.pageIndex)
    const ratio = this.placeRatio
    const mapped = matrix ? { x: matrix.mapX(point.x, point.y), y: matrix.mapY(point.x, point.y) } : point
    const { x, y } = turn ? { x: turn.mapX(mapped.x, mapped.y), y: turn.mapY(mapped.x, mapped.y) } : mapped
    return {
      x: Math.trunc(left * ratio + ((right - left) * ratio * x) / width),
      y: Math.trunc(top * ratio + ((bottom - top) * ratio * y) / height),
    }
  }

  /** Paints on the overlay with the given alpha. */
  private paint(alpha: number, paint: (context: CanvasRenderingContext2D) => void): void {
    this.overlay.paint(context => {
      context.globalAlpha = alpha
      paint(context)
    })
  }
}
