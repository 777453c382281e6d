import type { Matrix2D, Point } from '../graphics/matrix-2d'

export const caretId = 'id_target_cursor'

/** Width of the caret, in layout pixels. */
const caretWidth = 2
/** Height, in layout pixels, below which the caret is thinner. Otherwise it would cover the small letters beside it. */
const lowCaret = 16
/** Time for which the blinking caret is visible, and then hidden, in ms. */
const blinkTime = 500

/** Text cursor of a view. The browser animates its blinking, so no frames are drawn for it. */
export class CaretElement {
  readonly element: HTMLElement
  private readonly blinking: Animation
  /** Timer that starts the blinking. */
  private timer: ReturnType<typeof setTimeout> | undefined
  private placement = ''

  constructor(view: HTMLElement) {
    this.element = view.ownerDocument.createElement('div')
    this.element.id = caretId
    const style = `position:absolute;left:0;top:0;background:#000;pointer-events:none;transform-origin:0 0`
    this.element.style.cssText = style
    this.element.hidden = true
    view.append(this.element)
    this.blinking = this.element.animate(
      [{ opacity: 1, easing: 'steps(1, end)' }, { opacity: 0, offset: 0.5, easing: 'steps(1, end)' }, { opacity: 0 }],
      { duration: 2 * blinkTime, iterations: Infinity },
    )
    this.blinking.pause()
  }

  get isShown(): boolean {
    return !this.element.hidden
  }

  /**
   * Shows the caret at a point of the view, in layout pixels. `transform` turns it with turned text. After
   * right-to-left text, it is drawn on the left of the point. Otherwise it would hide the last letter.
   */
  show({ x, y }: Point, height: number, transform?: Readonly<Matrix2D>, isLeftOfText = false): void {
    const { element, blinking } = this
    const { style } = element
    const { a, b, c, d } = transform ?? { a: 1, b: 0, c: 0, d: 1 }
    const side = isLeftOfText ? -1 : 1
    const isTurned = a !== 1 || b !== 0 || c !== 0 || d !== 1 || isLeftOfText
    const placement = [Math.trunc(x), Math.trunc(y), Math.max(Math.trunc(height), 1), a, b, c, d, side].join()
    if (this.isShown && placement === this.placement) return
    this.placement = placement
    // The text input reads these styles.
    style.left = `${Math.trunc(x)}px`
    style.top = `${Math.trunc(y)}px`
    style.height = `${Math.max(Math.trunc(height), 1)}px`
    const width = height < lowCaret ? caretWidth / 2 : caretWidth
    style.width = `${width}px`
    // Shows the caret on dark slides and in dark cells of tables. A light edge on the left would hide a typed full stop.
    style.boxShadow = `${width / 2}px 0 #fff`
    style.transform = isTurned ? `matrix(${a * side},${b * side},${c},${d},0,0)` : ''
    element.hidden = false
    this.stopBlinking()
    this.timer = setTimeout(() => {
      blinking.currentTime = blinkTime
      blinking.play()
    }, blinkTime)
  }

  hide(): void {
    if (!this.isShown) return
    this.element.hidden = true
    this.stopBlinking()
  }

  /**
   * Stops the blinking, so that a moving caret is always visible. The caret blinks only while it rests, because each
   * start costs the browser some frames.
   */
  private stopBlinking(): void {
    clearTimeout(this.timer)
    if (this.blinking.playState === 'paused') return
    this.blinking.pause()
    this.blinking.currentTime = 0
  }
}
