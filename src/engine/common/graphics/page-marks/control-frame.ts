import { platform } from '../../base/platform'
import { tracePolyline } from '../paint-context'
import type { OverlayCanvas } from '../overlay-canvas'
import type { Point } from '../matrix-2d'
import type { SeenPage } from './button-group'
import { paintButtonIcon } from './button-icons'
import type { FramedControl, FramedControlKind } from './framed-control'
import { outlineAround } from './frame-polygon'

interface FrameState {
  /** Whether the control is being edited. Otherwise the pointer is only above it. */
  readonly isActive: boolean
  readonly isViewMode?: boolean
  /** Whether the document has no labels on frames. */
  readonly hidesLabels?: boolean
}

// The following lengths are in layout pixels.
const activeWidth = 2
const inactiveWidth = 1
const labelWidth = 15
const labelHeight = 20
const buttonWidth = 20
const labelFont = 11
const labelPadding = 4

const kindsWithButton: ReadonlySet<FramedControlKind> = new Set(['list', 'date'])

/** Frame around the part of a control that is on one page. Lengths are in mm. */
export class ControlFrameOverlay {
  /** Whether the frame has the button that opens the control's list or calendar. */
  readonly hasEndButton: boolean
  readonly hasStartLabel: boolean
  /** Whether the frame has the button that changes the control's picture. */
  readonly hasPictureButton: boolean
  readonly isActive: boolean
  readonly lineWidth: number
  readonly labelWidth: number
  readonly labelHeight: number
  readonly buttonWidth: number
  private readonly control: FramedControl

  /**
   * `scale` is the number of layout pixels per mm. `part` is the index, starting at 0, of this part among the parts of
   * the control, each of which is on its own page.
   */
  constructor(control: FramedControl, state: FrameState, scale: number, part: number, partCount: number) {
    const { isActive, isViewMode = false, hidesLabels = false } = state
    const mayEdit = isActive && !isViewMode
    const isLast = part === partCount - 1
    this.control = control
    this.isActive = isActive
    this.hasEndButton = mayEdit && isLast && kindsWithButton.has(control.kind)
    this.hasPictureButton = mayEdit && isLast && control.kind === 'picture'
    this.hasStartLabel = isActive && !hidesLabels && part === 0 && control.label !== ''
    this.lineWidth = (isActive ? activeWidth : inactiveWidth) / scale
    this.labelWidth = labelWidth / scale
    this.labelHeight = labelHeight / scale
    this.buttonWidth = buttonWidth / scale
  }

  draw(overlay: OverlayCanvas, index: number, { rect, width, height }: SeenPage): void {
    const { control } = this
    const { transform } = control
    const { pixelRatio } = platform.screen
    const toPixels = ({ x, y }: Point): Point => {
      const [pageX, pageY] = transform ? [transform.mapX(x, y), transform.mapY(x, y)] : [x, y]
      return { x: rect.x + (pageX * rect.width) / width, y: rect.y + (pageY * rect.height) / height }
    }
    const polygon = outlineAround(control.getBoxes(index))
    const { top, bottom } = polygon
    if (!top || !bottom) return
    const { r, g, b } = control.color
    const color = `rgb(${r},${g},${b})`
    const points = polygon.points.map(toPixels)
    for (const { x, y } of points) overlay.checkPoint(x, y)
    overlay.paint(context => {
      context.globalAlpha = 1
      tracePolyline(context, points)
      context.closePath()
      context.strokeStyle = color
      context.lineWidth = (this.isActive ? activeWidth : inactiveWidth) * pixelRatio
      context.stroke()
    })
    const kind = this.hasPictureButton ? 'picture' : this.hasEndButton ? 'list' : undefined
    if (this.hasStartLabel) this.drawLabel(overlay, toPixels(top), color, kind && toPixels(bottom))
    if (kind) this.drawButton(overlay, toPixels(bottom), kind, color)
  }

  /** Draws the label above the frame, and also above the button if they would overlap. */
  private drawLabel(overlay: OverlayCanvas, { x, y }: Point, color: string, button: Point | undefined): void {
    const { pixelRatio } = platform.screen
    const [least, height] = [labelWidth * pixelRatio, labelHeight * pixelRatio]
    overlay.paint(context => {
      context.globalAlpha = 1
      context.font = `${labelFont * pixelRatio}px sans-serif`
      const width = Math.max(least, context.measureText(this.control.label).width + labelPadding * 2 * pixelRatio)
      const isBesideButton = button !== undefined && x + width > button.x
      const bottom = isBesideButton ? Math.min(y, button.y - height) : y
      const top = bottom - height
      overlay.checkRect(x, top, width, y - top)
      context.fillStyle = color
      context.fillRect(x, top, width, y - top)
      context.fillStyle = '#fff'
      // The default alignment depends on the direction of the page.
      context.textAlign = 'left'
      context.textBaseline = 'middle'
      context.fillText(this.control.label, x + labelPadding * pixelRatio, bottom - height / 2)
    })
  }

  /** Draws the button after the end of the frame, on its last line. */
  private drawButton(overlay: OverlayCanvas, { x, y }: Point, kind: 'list' | 'picture', color: string): void {
    const { pixelRatio } = platform.screen
    const [width, height] = [buttonWidth * pixelRatio, labelHeight * pixelRatio]
    const top = y - height
    overlay.checkRect(x, top, width, height)
    overlay.paint(context => {
      context.globalAlpha = 1
      context.fillStyle = color
      context.fillRect(x, top, width, height)
      if (kind === 'picture') return paintButtonIcon(context, 'image', x, top, width, true)
      const [middle, arrow] = [x + width / 2, width / 5]
      const arrowTop = top + (height - arrow) / 2
      tracePolyline(context, [
        { x: middle - arrow, y: arrowTop },
        { x: middle, y: arrowTop + arrow },
        { x: middle + arrow, y: arrowTop },
      ])
      context.strokeStyle = '#fff'
      context.lineWidth = 2 * pixelRatio
      context.stroke()
    })
  }
}
