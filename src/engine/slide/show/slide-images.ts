import type { PixelRect } from '../../common/page/page-pictures'
import { platform } from '../../common/base/platform'
import { imageLoader } from '../../common/images/image-loader'
import type { Slide } from '../model/slide'
import { paintPicture } from '../model/slide-picture'
import { createSlidePlayback, type SlidePlayback } from './slide-playback'

interface ShownSlideOptions {
  /** False: the slide stands as it is at the end of its animations. */
  readonly isAnimated: boolean
  /** The slide moves, and wants a new frame. */
  readonly changed: () => void
  /** Nobody has to see that a slide can't be drawn: it stays white. */
  readonly failed: (cause: unknown) => void
}

/** A slide in a show: how far its animations are, and a picture of that. */
export class ShownSlide {
  readonly slide: Slide
  readonly playback: SlidePlayback | undefined
  readonly isAnimated: boolean
  private readonly failed: ShownSlideOptions['failed']
  private picture: HTMLCanvasElement | undefined = undefined
  private isStale = true
  /** Something was not there yet when the picture was drawn. */
  isIncomplete = false

  constructor(slide: Slide, { isAnimated, changed, failed }: ShownSlideOptions) {
    this.slide = slide
    this.isAnimated = isAnimated
    this.failed = failed
    this.playback = createSlidePlayback(slide, () => {
      this.isStale = true
      changed()
    })
    if (!isAnimated) this.playback?.toEnd()
  }

  /** In the size of its place. It is drawn when it has to be, and then kept. */
  pictureFor({ width, height }: PixelRect): HTMLCanvasElement {
    const picture = (this.picture ??= platform.createCanvas(width, height))
    if (picture.width !== width || picture.height !== height) {
      Object.assign(picture, { width, height })
      this.isStale = true
    }
    if (this.isStale) this.draw(picture)
    return picture
  }

  private draw(picture: HTMLCanvasElement): void {
    const { slide, playback } = this
    this.isStale = false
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
