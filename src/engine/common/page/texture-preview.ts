/** The small canvases in which the interface shows the picture that a fill repeats. */
import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'

/**
 * Draws a picture as large as it fits, in the middle; one that is missing or broken is a red cross in a frame. One that
 * still loads leaves the canvas blank, or is marked as missing too.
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

/** Diagonals from corner to corner, and a frame along the edges. */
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

/** A place of the interface that shows one preview after the other. */
export class TexturePreview {
  private readonly drawsOnce: boolean
  private canvas: HTMLCanvasElement | undefined
  /** What was drawn last; "" while nothing was. */
  lastImageId = ''

  /** `drawsOnce` is for sheets: a picture that still loads has the cross, and stays so until another one is asked for. */
  constructor({ drawsOnce = false } = {}) {
    this.drawsOnce = drawsOnce
  }

  /** The canvas that it draws into; undefined while it stands nowhere. */
  get context(): CanvasRenderingContext2D | undefined {
    return this.canvas?.getContext('2d') ?? undefined
  }

  /** Moves into another element, in the size of its style. One that is missing leaves the preview without a canvas. */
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

  /** Pictures have come since. */
  redraw(): void {
    if (this.lastImageId !== '') this.draw(this.lastImageId)
  }
}

const wholePixels = (length: string): number => Math.max(Number.parseInt(length, 10) || 0, 0)
