/** Shows the pictures of texture fills on small canvases in the interface. */
import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'

/**
 * Draws a picture as large as possible in the middle of the canvas. A missing or broken picture is shown as a red cross
 * in a frame. While a picture is loading, the canvas stays blank, or shows the cross if `marksLoading` is true.
 */
export function drawTexturePreview(
  context: CanvasRenderingContext2D,
  imageId: string | undefined,
  { marksLoading = false } = {},
): void {
  const { width, height } = context.canvas
  context.clearRect(0, 0, width, height)
  const found = imageId === undefined ? undefined : imageLoader.find(imageId)
  if (found?.status === 'loading' && !marksLoading) return
  if (!found?.image) return drawBrokenImage(context)
  const { image } = found
  const ratio = Math.max(image.width, 1) / Math.max(image.height, 1)
  const isNarrower = width / height >= ratio
  const shownWidth = isNarrower ? ratio * height : width
  const shownHeight = isNarrower ? height : width / ratio
  context.drawImage(image, (width - shownWidth) / 2, (height - shownHeight) / 2, shownWidth, shownHeight)
}

/** Draws both diagonals, and a frame along the edges. */
function drawBrokenImage(context: CanvasRenderingContext2D): void {
  const { width, height } = context.canvas
  context.save()
  context.lineWidth = 1
  context.strokeStyle = '#FF0000'
  context.beginPath()
  context.moveTo(0, 0)
  context.lineTo(width, height)
  context.moveTo(width, 0)
  context.lineTo(0, height)
  context.stroke()
  context.strokeStyle = '#000000'
  context.strokeRect(0.5, 0.5, width - 1, height - 1)
  context.restore()
}

/** Canvas in the interface that shows one preview at a time. */
export class TexturePreview {
  private readonly drawsOnce: boolean
  private canvas: HTMLCanvasElement | undefined
  /** Id of the picture that was drawn last, or "" if there is none. */
  lastImageId = ''

  /**
   * `drawsOnce` is for sheets. A picture that is still loading is then shown as a cross until another picture is drawn.
   */
  constructor({ drawsOnce = false } = {}) {
    this.drawsOnce = drawsOnce
  }

  /** Context of the canvas, or undefined if the preview is in no element. */
  get context(): CanvasRenderingContext2D | undefined {
    return this.canvas?.getContext('2d') ?? undefined
  }

  /**
   * Moves the preview into another element, in the size that the element's style gives. If there is no such element,
   * the preview has no canvas.
   */
  attach(page: Document, elementId: string): void {
    this.canvas?.remove()
    this.canvas = undefined
    this.lastImageId = ''
    const element = page.getElementById(elementId)
    if (!element) return
    const { width, height } = element.style
    this.canvas = platform.createCanvas(wholePixels(width), wholePixels(height))
    element.append(this.canvas)
  }

  draw(imageId: string): void {
    const { context, drawsOnce } = this
    if (!context || (drawsOnce && imageId === this.lastImageId)) return
    this.lastImageId = imageId
    drawTexturePreview(context, imageId, { marksLoading: drawsOnce })
  }

  /** Draws the last picture again, after more pictures were loaded. */
  redraw(): void {
    if (this.lastImageId !== '') this.draw(this.lastImageId)
  }
}

const wholePixels = (length: string): number => Math.max(Number.parseInt(length, 10) || 0, 0)
