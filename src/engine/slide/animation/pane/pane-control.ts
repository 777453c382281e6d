/*
 * Provides canvas panels and the small buttons painted on them. A panel gets its size from
 * `place`, and `draw` then prepares the context and hands it to a painter that works in layout
 * pixels. `pointOf` converts events to the same pixels, so hit tests can use the boxes used for
 * painting. Buttons have no elements of their own: their index alone determines where they are
 * painted and pressed.
 */
import { platform, sizeCanvas } from '../../../common/base/platform'
import { editorSkin } from '../../../common/graphics/editor-skin'

/** A rectangle in layout pixels of its panel. */
export interface PaneBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/**
 * The right and bottom edges are excluded, so boxes that touch never both contain a point.
 */
export const isInside = (
  { x, y, width, height }: PaneBox,
  point: { readonly x: number; readonly y: number },
): boolean => point.x >= x && point.x < x + width && point.y >= y && point.y < y + height

const font = '12px Arial, sans-serif'

/** A part of the pane with its own canvas. */
export class PanePanel {
  readonly canvas: HTMLCanvasElement
  /**
   * Both sizes stay 0 until `place` is called, and until then `draw` paints nothing.
   */
  private width = 0
  private height = 0

  constructor(parent: HTMLElement, id: string) {
    this.canvas = platform.createCanvas(0, 0)
    this.canvas.id = id
    // Without `touch-action:none` the browser could take a touch drag for scrolling or zooming.
    this.canvas.style.cssText = 'position:absolute;left:0;touch-action:none'
    parent.append(this.canvas)
  }

  get box(): PaneBox {
    return { x: 0, y: 0, width: this.width, height: this.height }
  }

  place(top: number, width: number, height: number): void {
    this.width = Math.max(0, width)
    this.height = Math.max(0, height)
    this.canvas.style.top = `${top}px`
    sizeCanvas(this.canvas, this.width, this.height)
  }

  draw(paint: (context: CanvasRenderingContext2D) => void): void {
    const context = this.canvas.getContext('2d')
    if (!context || this.width === 0 || this.height === 0) return
    const { pixelRatio } = platform.screen
    // Replaces the previous transform, so the scale does not build up over repeated draws.
    context.setTransform(pixelRatio, 0, 0, pixelRatio, 0, 0)
    context.fillStyle = editorSkin.colors['canvas-content-background']
    context.fillRect(0, 0, this.width, this.height)
    // These settings are repeated on each draw because resizing a canvas resets its context, and a
    // painter may leave other values behind, as `drawButtons` does with `textAlign`.
    context.font = font
    context.textBaseline = 'middle'
    context.textAlign = 'left'
    context.lineWidth = 1
    paint(context)
  }

  /** Returns the position of an event on the panel. */
  pointOf({ clientX, clientY }: MouseEvent): { readonly x: number; readonly y: number } {
    // Measured for each event, since scrolling or layout can move the canvas in the window.
    const { left, top } = this.canvas.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }
}

/** A small button that is drawn on a canvas. */
export interface PaneButton {
  readonly sign: string
  /**
   * Asked both when painting and when pressing, so a change shows only after a repaint but affects
   * presses at once.
   */
  readonly isEnabled: () => boolean
  readonly run: () => void
}

const buttonSize = 24

/**
 * Button 0 spans 4 to 28 px and button 1 spans 32 to 56 px. A press in the gap between them runs
 * nothing.
 */
export const buttonBox = (index: number): PaneBox => ({
  x: index * (buttonSize + 4) + 4,
  y: 0,
  width: buttonSize,
  height: buttonSize,
})

export function drawButtons(context: CanvasRenderingContext2D, buttons: readonly PaneButton[]): void {
  const { colors } = editorSkin
  context.textAlign = 'center'
  buttons.forEach(({ sign, isEnabled }, index) => {
    const { x, y, width, height } = buttonBox(index)
    context.fillStyle = colors[isEnabled() ? 'canvas-high-contrast' : 'canvas-ruler-handle-border-disabled']
    context.fillText(sign, x + width / 2, y + height / 2)
  })
}

export function pressButton(buttons: readonly PaneButton[], point: { readonly x: number; readonly y: number }): void {
  const button = buttons.find((_, index) => isInside(buttonBox(index), point))
  if (button?.isEnabled()) button.run()
}
