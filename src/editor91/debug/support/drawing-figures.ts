/*
 * Shows drawings as canvases with captions. All figures are put into the page before the first one
 * is drawn, because a canvas has a width on the screen only when it is part of the document. That
 * width sets the scale, and the size of the drawing in mm sets the proportions, so drawings must
 * be calculated beforehand.
 */
import { sizeCanvas } from '../../../engine/common/base/platform'
import type { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import { CanvasGraphics } from '../../../engine/common/graphics/canvas-graphics'

/** Replaces the content of an element with a picture of each drawing, below its name. */
export function showFigures(
  container: HTMLElement,
  drawings: Iterable<readonly [name: string, GraphicObjectBase]>,
): void {
  const figures = Array.from(drawings, ([name, drawing]) => {
    const [figure, canvas] = [document.createElement('figure'), document.createElement('canvas')]
    const caption = document.createElement('figcaption')
    caption.textContent = name
    figure.append(caption, canvas)
    return { figure, canvas, drawing }
  })
  container.replaceChildren(...figures.map(({ figure }) => figure))
  for (const { canvas, drawing } of figures) draw(canvas, drawing)
}

function draw(canvas: HTMLCanvasElement, drawing: GraphicObjectBase): void {
  const { extX: widthMm, extY: heightMm } = drawing
  const { clientWidth: width } = canvas
  // The height keeps the proportions: a drawing of 160 by 90 mm on a canvas 400 pixels wide gets
  // 400 * 90 / 160 = 225 pixels.
  sizeCanvas(canvas, width, (width * heightMm) / widthMm)
  const context = canvas.getContext('2d')
  if (context)
    drawing.draw(new CanvasGraphics(context, { width: canvas.width, height: canvas.height, widthMm, heightMm }))
}
