import { platform } from '../../../common/base/platform'
import type { AnimationTexture } from '../../../common/drawing/objects/picture/render-to-texture'

/** Whether a mask erases what is painted ("destination-out") or everything else ("destination-in"). */
export type MaskOperation = 'destination-out' | 'destination-in'

/** The picture of a drawing. Masks return copies that show a part of it. */
export class EffectMaskRenderer {
  readonly texture: AnimationTexture
  private working: EffectMaskRenderer | undefined = undefined

  constructor(texture: AnimationTexture) {
    this.texture = texture
  }

  get canvas(): HTMLCanvasElement {
    return this.texture.canvas
  }

  /** Returns an empty picture at the same position. There is only one, which every frame uses again. */
  createTexture(width = this.canvas.width, height = this.canvas.height): EffectMaskRenderer {
    const { working, texture } = this
    if (!working) {
      return (this.working = new EffectMaskRenderer({ ...texture, canvas: platform.createCanvas(width, height) }))
    }
    const context = working.canvas.getContext('2d')
    if (context) context.globalCompositeOperation = 'source-over'
    context?.clearRect(0, 0, width, height)
    return working
  }

  /** Frees the memory of the picture and of its working copy. */
  free(): void {
    this.freeCopy()
    Object.assign(this.canvas, { width: 0, height: 0 })
  }

  /** Frees the working copy. The next mask creates a new one. */
  freeCopy(): void {
    this.working?.free()
    this.working = undefined
  }

  /** Returns the picture moved by `x` and `y` pixels. Parts that leave the picture's box are cut off. */
  moved(x: number, y: number): EffectMaskRenderer {
    const copy = this.createTexture()
    copy.canvas.getContext('2d')?.drawImage(this.canvas, x, y)
    return copy
  }

  /** Returns the picture without the path, or only the part inside the path. */
  masked(operation: MaskOperation, buildPath: (context: CanvasRenderingContext2D) => void): EffectMaskRenderer {
    return this.painted(operation, context => {
      context.beginPath()
      buildPath(context)
      context.fill()
    })
  }

  /** Returns the same shape filled with one colour. */
  inColor(color: string): EffectMaskRenderer {
    const { width, height } = this.canvas
    return this.painted('source-in', context => {
      context.fillStyle = color
      context.fillRect(0, 0, width, height)
    })
  }

  painted(
    operation: MaskOperation | 'source-in',
    paint: (context: CanvasRenderingContext2D) => void,
  ): EffectMaskRenderer {
    const copy = this.moved(0, 0)
    const context = copy.canvas.getContext('2d')
    if (!context) return copy
    context.globalCompositeOperation = operation
    context.fillStyle = '#000'
    paint(context)
    context.globalCompositeOperation = 'source-over'
    return copy
  }
}
