import type { PixelRect } from '../../common/page/page-pictures'
import { platform } from '../../common/base/platform'
import { imageLoader } from '../../common/images/image-loader'
import type { Slide } from '../model/slide'
import { paintPicture } from '../model/slide-picture'
import { drawInk } from './ink-picture'
import { createSlidePlayback, type SlidePlayback } from './slide-playback'

interface ShownSlideOptions {
  /** Whether animations are played. If not, the slide is shown as it is at their end. */
  readonly isAnimated: boolean
  /** Called when an animation needs a new frame. */
  readonly changed: () => void
  /** Called with the error if the slide can't be drawn. The slide is white then. */
  readonly failed: (cause: unknown) => void
  /** Returns the page with the pen strokes on the slide, or undefined if there are none. */
  readonly getInk?: () => Slide | undefined
}

/** Slide in a show, with the state of its animations and a picture of that state. */
export class ShownSlide {
  readonly slide: Slide
  readonly playback: SlidePlayback | undefined
  readonly isAnimated: boolean
  readonly failed: ShownSlideOptions['failed']
  private readonly getInk: ShownSlideOptions['getInk']
  private picture: HTMLCanvasElement | undefined = undefined
  private isStale = true
  private hasInk = false
  /** Whether an image was still missing when the picture was drawn. */
  isIncomplete = false

  constructor(slide: Slide, { isAnimated, changed, failed, getInk }: ShownSlideOptions) {
    this.slide = slide
    this.isAnimated = isAnimated
    this.failed = failed
    this.getInk = getInk
    this.playback = createSlidePlayback(slide, () => {
      this.isStale = true
      changed()
    })
    if (!isAnimated) this.playback?.toEnd()
  }

  get ink(): Slide | undefined {
    return this.getInk?.()
  }

  /**
   * Returns a picture of the slide in the size of `rect`. It is redrawn only when necessary.
   * `withInk` includes the pen strokes, for a slide that moves in a transition.
   * Otherwise they are drawn above the picture, which then needn't be redrawn for each stroke.
   */
  pictureFor({ width, height }: PixelRect, { withInk = false } = {}): HTMLCanvasElement {
    const picture = (this.picture ??= platform.createCanvas(width, height))
    if (picture.width !== width || picture.height !== height) {
      Object.assign(picture, { width, height })
      this.isStale = true
    }
    if (this.isStale || (this.hasInk && !withInk)) this.draw(picture)
    const { ink } = this
    const context = withInk && ink && !this.hasInk && picture.getContext('2d')
    if (context) {
      drawInk(context, { x: 0, y: 0, width, height }, ink, this.slide.size)
      this.hasInk = true
    }
    return picture
  }

  private draw(picture: HTMLCanvasElement): void {
    const { slide, playback } = this
    this.isStale = false
    this.hasInk = false
    try {
      const paint = (): void => paintPicture(picture, slide, playback && (graphics => playback.draw(graphics)))
      this.isIncomplete = imageLoader.isLacking(paint)
    } catch (cause) {
      // Setting the size also removes what was drawn before the error.
      Object.assign(picture, { width: picture.width })
      const context = picture.getContext('2d')
      if (context) context.fillStyle = '#fff'
      context?.fillRect(0, 0, picture.width, picture.height)
      this.failed(cause)
    }
  }

  /** Prepares the next step of the animations. Yields between the parts of this work. */
  *prepare(): Generator<undefined, void> {
    try {
      yield* this.playback?.prepare() ?? []
    } catch (cause) {
      this.failed(cause)
    }
  }

  /** Must be called when the slide has changed, so that it is drawn again. */
  renew(): void {
    this.playback?.renew()
    this.isStale = true
  }

  /** Stops the animations and frees the memory of the picture, which is as large as the screen. */
  free(): void {
    this.playback?.stop()
    if (this.picture) Object.assign(this.picture, { width: 0, height: 0 })
    this.picture = undefined
    this.isStale = true
  }
}
