import type { ControlBox, FramedControl } from '../../common/graphics/page-marks/framed-control'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'

export const TrackState = { Hover: 0, Active: 1 } as const
export type TrackState = (typeof TrackState)[keyof typeof TrackState]

interface TrackRect extends ControlBox {
  readonly page: number
}

interface TrackPath {
  readonly page: number
  readonly points: readonly Point[]
}

type TrackGeometry = { readonly rects: readonly TrackRect[] } | { readonly paths: readonly TrackPath[] }

/** Box of a label, in mm on the page. */
interface LabelRect extends Point {
  readonly width: number
  readonly height: number
}

interface ButtonHit<Button> extends Point {
  readonly index: number
  readonly button: Button
}

/** Box of a form with a fixed position. */
interface FixedFrame extends LabelRect {
  /** Height of the label, in mm. */
  readonly labelHeight?: number
}

// Sizes in screen pixels.
const labelWidth = 15
const labelHeight = 20
const buttonSize = 20
const fixedLabelWidth = 15
/** Largest difference of coordinates that counts as equal, in mm. */
const tolerance = 0.00001

const noButton = -2

/** Frame around a content control, with its label and buttons. */
export class ContentControlTrack<Button = unknown> {
  readonly control: FramedControl
  readonly state: TrackState
  readonly geometry: TrackGeometry
  readonly transform: Readonly<Matrix2D> | undefined
  readonly inverse: Readonly<Matrix2D> | undefined
  hoveredButton = -1
  pressedButton = noButton
  labelOffset: Point = { x: 0, y: 0 }
  /** Position of the label, in mm. */
  anchor: Point & { readonly page: number } = { x: 0, y: 0, page: 0 }
  buttons: readonly Button[] = []
  /** Whether the control is a form with a fixed position. */
  isFixedForm = false
  fixedFrame: FixedFrame | undefined = undefined
  /** Whether the user is filling in forms. Labels are hidden then. */
  isFillingForms = false
  hidesLabel = false
  /** Whether the button of a fixed form is as large as the form. */
  coversFrame = false

  constructor(control: FramedControl, state: TrackState, geometry: TrackGeometry) {
    this.control = control
    this.state = state
    this.geometry = geometry
    this.transform = control.transform
    this.inverse = control.transform && new Matrix2D().copyFrom(control.transform).inverse()
  }

  /**
   * Returns the box of the label. `zoomX` and `zoomY` are in pixels per mm. With `force`, a hidden label has a box of
   * width 0 instead of undefined.
   */
  getLabelRect(zoomX: number, zoomY: number, force = false): LabelRect | undefined {
    const { x, y } = this.anchor
    const height = labelHeight / zoomY
    if (this.hidesLabel || this.isFillingForms || this.isFixedForm) {
      return force ? { x, y: y - height, width: 0, height } : undefined
    }
    const ofFrame = this.fixedFrame?.labelHeight
    if (ofFrame !== undefined) {
      const width = fixedLabelWidth / zoomX
      return { x: x - width, y, width, height: ofFrame }
    }
    const width = labelWidth / zoomX
    const isEmpty = this.control.label === '' && this.buttons.length === 0
    return isEmpty ? { x: x - width, y, width, height } : { x, y: y - height, width, height }
  }

  getButtonAt(x: number, y: number, zoomX: number, zoomY: number): ButtonHit<Button> | undefined {
    const { buttons, fixedFrame, isFixedForm, labelOffset } = this
    const [first] = buttons
    if (first === undefined) return undefined
    const [width, height] = [buttonSize / zoomX, buttonSize / zoomY]
    if (isFixedForm && fixedFrame) {
      const area = this.coversFrame
        ? fixedFrame
        : {
            x: fixedFrame.x + (fixedFrame.width - width) / 2,
            y: fixedFrame.y + (fixedFrame.height - height) / 2,
            width,
            height,
          }
      return isInside(area, x, y) ? { index: 0, x: area.x, y: area.y + area.height, button: first } : undefined
    }
    const label = this.getLabelRect(zoomX, zoomY)
    if (!label) return undefined
    const start = label.x + label.width
    const index = buttons.findIndex((_, i) => isInside({ x: start + i * width, y: label.y, width, height }, x, y))
    const button = buttons[index]
    if (button === undefined) return undefined
    return {
      index,
      x: start + index * width + labelOffset.x,
      y: label.y + label.height + labelOffset.y,
      button,
    }
  }

  /** Whether both tracks look the same, so that they don't have to be drawn again. */
  isEqual(other: ContentControlTrack<Button>): boolean {
    if (this.control.id !== other.control.id || this.state !== other.state) return false
    const [mine, others] = [this.geometry, other.geometry]
    if ('rects' in mine && 'rects' in others) {
      return areAlike(mine.rects, others.rects, (a, b) =>
        [a.left - b.left, a.top - b.top, a.right - b.right, a.bottom - b.bottom].every(isNothing),
      )
    }
    if ('paths' in mine && 'paths' in others) {
      return areAlike(
        mine.paths,
        others.paths,
        ({ points }, path) =>
          points.length === path.points.length &&
          points.every(({ x, y }, i) => isNothing(x - path.points[i]!.x) && isNothing(y - path.points[i]!.y)),
      )
    }
    return false
  }
}

const isNothing = (difference: number): boolean => Math.abs(difference) < tolerance

function isInside({ x, y, width, height }: LabelRect, pointX: number, pointY: number): boolean {
  return x < pointX && pointX < x + width && y < pointY && pointY < y + height
}

function areAlike<Shape extends { readonly page: number }>(
  shapes: readonly Shape[],
  others: readonly Shape[],
  isAlike: (shape: Shape, other: Shape) => boolean,
): boolean {
  return (
    shapes.length === others.length &&
    shapes.every((shape, i) => shape.page === others[i]!.page && isAlike(shape, others[i]!))
  )
}
