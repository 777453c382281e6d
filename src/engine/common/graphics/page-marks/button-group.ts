import { platform } from '../../base/platform'
import { addRoundedRect } from '../../base/rounded-rect'
import type { Matrix2D, Point } from '../matrix-2d'
import type { OverlayCanvas } from '../overlay-canvas'
import type { FillBox } from '../renderer-base'
import { paintButtonIcon, type ButtonKind } from './button-icons'

/** Empty frame with buttons for the content that can be inserted. */
export interface Placeholder {
  readonly id: string
  /** Position of the frame. `rect` is in mm on the page, or in coordinates that `transform` maps to the page. */
  readonly anchor: {
    readonly page: number
    readonly rect: FillBox
    readonly transform?: Readonly<Matrix2D> | undefined
  }
  readonly buttons: readonly ButtonKind[]
}

/** Position of a page in the view, in device pixels, and its size in mm. */
export interface SeenPage {
  readonly rect: FillBox
  readonly width: number
  readonly height: number
}

/** Handles presses of placeholder buttons. */
export interface ButtonHost {
  /** Shows the dialog or menu of a button. (x, y) is the upper left corner of the button, in device pixels. */
  onButton(kind: ButtonKind, group: PlaceholderButtonGroup, x: number, y: number): void
  closeMenu(): void
  redraw(): void
}

// The following lengths are in layout pixels.
const buttonSize = 44
const buttonGap = 8
const iconSize = 24
const cornerRadius = 4

/** Buttons that open a menu and stay pressed while it is open. */
const lastingKinds: ReadonlySet<ButtonKind> = new Set(['table', 'chart', 'smartart'])

type ButtonState = 'normal' | 'pressed' | 'dimmed'

/** Buttons in the middle of one placeholder. */
export class PlaceholderButtonGroup {
  readonly placeholder: Placeholder
  states: readonly ButtonState[]
  isDisabled = false
  private readonly host: ButtonHost

  constructor(placeholder: Placeholder, host: ButtonHost) {
    this.placeholder = placeholder
    this.host = host
    this.states = placeholder.buttons.map(() => 'normal')
  }

  /**
   * Returns the upper left corners of the buttons, centred around a point. Up to two buttons are in one row, more are
   * in two rows.
   */
  layoutButtons(center: Point, inDevicePixels: boolean): readonly Point[] {
    const count = this.placeholder.buttons.length
    const [size, gap] = [buttonSize, buttonGap].map(length => (inDevicePixels ? inPixels(length) : length)) as [
      number,
      number,
    ]
    const widthOf = (buttons: number): number => buttons * size + (buttons - 1) * gap
    const inFirstRow = count < 3 ? count : (count + 1) >> 1
    const [first, second] = [widthOf(inFirstRow), widthOf(count - inFirstRow)]
    const left = center.x - (first >> 1)
    const top = center.y - ((count > inFirstRow ? 2 * size + gap : size) >> 1)
    return Array.from({ length: count }, (_, index) => {
      const isInFirst = index < inFirstRow
      const column = isInFirst ? index : index - inFirstRow
      const start = isInFirst ? left : left + ((first - second) >> 1)
      return { x: start + column * (size + gap), y: isInFirst ? top : top + size + gap }
    })
  }

  /** Returns the upper left corners of the buttons on a page, in device pixels. */
  private corners({ rect, width, height }: SeenPage): readonly Point[] {
    const { rect: anchorRect, transform } = this.placeholder.anchor
    const [x, y] = [anchorRect.x + anchorRect.width / 2, anchorRect.y + anchorRect.height / 2]
    const [pageX, pageY] = transform ? [transform.mapX(x, y), transform.mapY(x, y)] : [x, y]
    const center = {
      x: Math.round(rect.x + (pageX * rect.width) / width),
      y: Math.round(rect.y + (pageY * rect.height) / height),
    }
    return this.layoutButtons(center, true)
  }

  draw(overlay: OverlayCanvas, page: SeenPage): void {
    const [size, icon, radius] = [buttonSize, iconSize, cornerRadius].map(inPixels) as [number, number, number]
    const inset = (size - icon) >> 1
    this.corners(page).forEach(({ x, y }, index) => {
      const kind = this.placeholder.buttons[index]!
      const state = this.states[index]
      const isPressed = state === 'pressed'
      overlay.checkRect(x, y, size, size)
      overlay.paint(context => {
        context.globalAlpha = state === 'dimmed' ? 0.5 : 1
        context.fillStyle = isPressed ? '#7D858C' : '#F1F1F1'
        context.beginPath()
        addRoundedRect(context, x, y, size, size, radius)
        context.fill()
        paintButtonIcon(context, kind, x + inset, y + inset, icon, isPressed)
      })
    })
  }

  /**
   * Returns the index of the button at a point in device pixels. Returns -1 if there is none, or if the buttons are
   * disabled.
   */
  buttonAt({ x, y }: Point, page: SeenPage): number {
    const size = inPixels(buttonSize)
    const isThere = ({ x: left, y: top }: Point) => left <= x && x < left + size && top <= y && y < top + size
    return this.isDisabled ? -1 : this.corners(page).findIndex(isThere)
  }

  /** Presses the button at a point in device pixels. Returns false if there is none. */
  press(point: Point, page: SeenPage): boolean {
    const { host, states, placeholder } = this
    const index = this.buttonAt(point, page)
    const [kind, corner] = [placeholder.buttons[index], this.corners(page)[index]]
    if (!kind || !corner) return false
    if (states[index] === 'pressed') {
      this.states = states.map((state, i) => (i === index ? 'normal' : state))
      host.redraw()
      host.closeMenu()
      return true
    }
    if (lastingKinds.has(kind)) {
      this.states = states.map((_, i) => (i === index ? 'pressed' : 'dimmed'))
      host.redraw()
    }
    host.onButton(kind, this, corner.x, corner.y)
    return true
  }
}

function inPixels(length: number): number {
  return Math.round(length * platform.screen.pixelRatio)
}
