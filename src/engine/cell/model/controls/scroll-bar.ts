import type { Point } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { ArrowDirection, CArrowButton } from './arrow-button'
import { controlColors, drawFramedBox } from './control-painting'
import type { CFormControlShape } from './control-shape'
import type { ControlUse } from './control-use'
import { setValue, valueOf } from './control-values'
import { type ControlGesture, type ControlWidget, isInBox } from './control-widget'
import { RepeatedStep } from './repeated-step'

/** Value that a scroll bar shows and changes. */
interface ScrolledValue {
  readonly minimum: number
  readonly maximum: number
  readonly value: number
  /** Amount by which a press on an arrow changes the value. */
  readonly step: number
  /** Amount by which a press beside the thumb changes the value. */
  readonly page: number
  /** Sets the value. Returns false if it may not be changed. */
  set(value: number, use: ControlUse): boolean
}

/** Distance between the arrows and the track of the thumb, in mm. */
const margin = 1
/** Smallest length of the thumb, as a fraction of the bar's thickness. */
const leastThumb = 0.2
/** Thickness of the thumb, as a fraction of the bar's thickness. */
const thumbThickness = 0.8

/**
 * Positions and lengths of the parts of a scroll bar, in mm. Positions are measured from its beginning, and `thumb` is
 * the length of the thumb.
 */
interface Track {
  readonly start: number
  readonly length: number
  readonly thumb: number
  /** Largest distance that the thumb can move. */
  readonly travel: number
  readonly thumbStart: number
}

export class CScrollBarWidget {
  private readonly isVertical: boolean
  private readonly source: () => ScrolledValue
  private readonly startButton: CArrowButton
  private readonly endButton: CArrowButton
  private readonly repeated = new RepeatedStep()
  private isThumbPressed = false
  private box: FillBox = { x: 0, y: 0, width: 0, height: 0 }

  constructor(isVertical: boolean, source: () => ScrolledValue) {
    this.isVertical = isVertical
    this.source = source
    this.startButton = new CArrowButton(isVertical ? ArrowDirection.Up : ArrowDirection.Left)
    this.endButton = new CArrowButton(isVertical ? ArrowDirection.Down : ArrowDirection.Right)
  }

  layOut(box: FillBox): void {
    this.box = box
    const { length, arrowLength } = this
    this.startButton.box = this.boxAlong(0, arrowLength)
    this.endButton.box = this.boxAlong(length - arrowLength, arrowLength)
  }

  private get length(): number {
    return this.isVertical ? this.box.height : this.box.width
  }

  private get thickness(): number {
    return this.isVertical ? this.box.width : this.box.height
  }

  /** Length of an arrow button. It is square, unless the bar is too short. */
  private get arrowLength(): number {
    return Math.min(this.thickness, this.length / 2)
  }

  private boxAlong(start: number, length: number, inset = 0): FillBox {
    const { x, y } = this.box
    const thickness = this.thickness - 2 * inset
    return this.isVertical
      ? { x: x + inset, y: y + start, width: thickness, height: length }
      : { x: x + start, y: y + inset, width: length, height: thickness }
  }

  private positionOf({ x, y }: Point): number {
    return this.isVertical ? y - this.box.y : x - this.box.x
  }

  private track({ minimum, maximum, value } = this.source()): Track {
    const start = this.arrowLength + margin
    const length = Math.max(0, this.length - 2 * start)
    const range = Math.max(0, maximum - minimum)
    const thumb = Math.min(length, Math.max(leastThumb * this.thickness, length / (range + 1)))
    const fraction = range > 0 ? Math.min(Math.max((value - minimum) / range, 0), 1) : 0
    const travel = length - thumb
    return { start, length, thumb, travel, thumbStart: start + fraction * travel }
  }

  draw(renderer: RendererBase): void {
    drawFramedBox(renderer, this.box, controlColors.field)
    const { thumb, thumbStart } = this.track()
    const inset = ((1 - thumbThickness) / 2) * this.thickness
    const color = this.isThumbPressed ? controlColors.mixed : controlColors.pressed
    if (thumb > 0) drawFramedBox(renderer, this.boxAlong(thumbStart, thumb, inset), color)
    this.startButton.draw(renderer)
    this.endButton.draw(renderer)
  }

  press(point: Point, use: ControlUse): ControlGesture | undefined {
    if (isInBox(this.startButton.box, point)) return this.pressArrow(this.startButton, -1, use)
    if (isInBox(this.endButton.box, point)) return this.pressArrow(this.endButton, 1, use)
    const { thumb, thumbStart } = this.track()
    const position = this.positionOf(point)
    if (position >= thumbStart && position <= thumbStart + thumb) return this.dragThumb(position - thumbStart, use)
    return this.pressTrack(position, use)
  }

  private pressArrow(button: CArrowButton, direction: 1 | -1, use: ControlUse): ControlGesture {
    return button.hold(this.repeated, () => this.moveBy(direction * this.source().step, use))
  }

  /** Returns false if the value is already at its limit, or may not be changed. */
  private moveBy(distance: number, use: ControlUse): boolean {
    const { minimum, maximum, value, set } = this.source()
    const next = clamp(value + distance, minimum, maximum)
    return next !== value && set(next, use)
  }

  /**
   * Moves the thumb with the pointer. `grip` is the distance, in mm, between the beginning of the thumb and the point
   * where it was pressed.
   */
  private dragThumb(grip: number, use: ControlUse): ControlGesture {
    const { value: before } = this.source()
    return {
      start: () => (this.isThumbPressed = true),
      move: point => {
        const source = this.source()
        const { start, travel } = this.track(source)
        const share = travel > 0 ? (this.positionOf(point) - grip - start) / travel : 0
        const { minimum, maximum } = source
        source.set(clamp(minimum + share * (maximum - minimum), minimum, maximum), use)
      },
      end: () => (this.isThumbPressed = false),
      cancel: () => {
        this.isThumbPressed = false
        this.source().set(before, use)
      },
    }
  }

  /** Moves the thumb page by page until it is under the pointer. */
  private pressTrack(pressed: number, use: ControlUse): ControlGesture {
    let position = pressed
    const direction = position < this.track().thumbStart ? -1 : 1
    const page = (): boolean => {
      const { thumb, thumbStart } = this.track()
      const isBeyond = direction < 0 ? position < thumbStart : position > thumbStart + thumb
      return isBeyond && this.moveBy(direction * this.source().page, use)
    }
    const stop = (): void => this.repeated.stop()
    return {
      start: () => this.repeated.start(page),
      move: point => (position = this.positionOf(point)),
      end: stop,
      cancel: stop,
    }
  }
}

const clamp = (value: number, least: number, most: number): number => Math.min(Math.max(value, least), most)

/** Form control that sets a number between two limits. */
export class CScrollBarControl implements ControlWidget {
  readonly takesFinger = true
  private readonly control: CFormControlShape
  private bar: CScrollBarWidget | undefined = undefined
  private isVertical = false

  constructor(control: CFormControlShape) {
    this.control = control
  }

  private layOut(): CScrollBarWidget {
    const { extX: width, extY: height, formProps } = this.control
    const isVertical = formProps.horiz === undefined ? height >= width : !formProps.horiz
    if (!this.bar || this.isVertical !== isVertical) this.bar = new CScrollBarWidget(isVertical, () => this.scrolled())
    this.isVertical = isVertical
    this.bar.layOut({ x: 0, y: 0, width, height })
    return this.bar
  }

  private scrolled(): ScrolledValue {
    const { control } = this
    const { min = 0, max = 0, inc, page } = control.formProps
    return {
      minimum: min,
      maximum: max,
      value: valueOf(control),
      step: inc || 1,
      page: page || 1,
      set(newValue, use) {
        const value = Math.round(newValue)
        return value === valueOf(control) || use.change(() => setValue(control, value))
      },
    }
  }

  draw(renderer: RendererBase): void {
    this.layOut().draw(renderer)
  }

  press(point: Point, use: ControlUse): ControlGesture | undefined {
    return this.layOut().press(point, use)
  }
}
