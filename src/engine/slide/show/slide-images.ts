import type { PixelRect } from '../../common/page/page-pictures'
import { platform } from '../../common/base/platform'
import { imageLoader } from '../../common/images/image-loader'
import type { Slide } from '../model/slide'
import { paintPicture } from '../model/slide-picture'
import { drawInk } from './ink-picture'
import { createSlidePlayback, type SlidePlayback } from './slide-playback'

interface ShownSlideOptions {
  /** False: the slide stands as it is at the end of its animations. */
  readonly isAnimated: boolean
  /** The slide moves, and wants a new frame. */
  readonly changed: () => void
  /** Nobody has to see that a slide can't be drawn: it stays white. */
  readonly failed: (cause: unknown) => void
  /** The page with what was drawn over the slide by hand, if anything was. */
  readonly getInk?: () => Slide | undefined
}

/** A slide in a show: how far its animations are, and a picture of that. */
export class ShownSlide {
  readonly slide: Slide
  readonly playback: SlidePlayback | undefined
  readonly isAnimated: boolean
  readonly failed: ShownSlideOptions['failed']
  private readonly getInk: ShownSlideOptions['getInk']
  private picture: HTMLCanvasElement | undefined = undefined
  private isStale = true
  private hasInk = false
  /** Something was not there yet when the picture was drawn. */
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
   * In the size of its place. It is drawn when it has to be, and then kept. A slide that moves takes its ink with it; on one that
   * stands still, ink lies above the picture, which need not be drawn again for each stroke.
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
      // Also takes away what half a drawing has left behind.
      Object.assign(picture, { width: picture.width })
      const context = picture.getContext('2d')
      if (context) context.fillStyle = '#fff'
      context?.fillRect(0, 0, picture.width, picture.height)
      this.failed(cause)
    }
  }

  /** Makes what the next step needs, and hands over between. */
  *prepare(): Generator<undefined, void> {
    try {
      yield* this.playback?.prepare() ?? []
    } catch (cause) {
      this.failed(cause)
    }
  }

  /** The slide looks different. */
  renew(): void {
    this.playback?.renew()
    this.isStale = true
  }

  /** Canvases of a whole screen are large: their memory is given back at once. */
  free(): void {
    this.playback?.stop()
    if (this.picture) Object.assign(this.picture, { width: 0, height: 0 })
    this.picture = undefined
    this.isStale = true
  }
}
