import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import type { PixelRect } from '../../common/page/page-pictures'

/** Content above the slide that receives its keys: a slide show, or the preview of a transition or of effects. */
export interface SlideCover {
  /** Drawings on which pens and erasers work while the cover is shown. If missing, they work on the slide below. */
  readonly drawings?: GraphicObjectsController
  /**
   * Handles a key. Returns whether the key was used.
   * A cover without this method is removed by any key press, when another slide becomes current and when the current
   * slide changes.
   */
  keyDown?(event: KeyboardEvent): boolean
  /** Called when the appearance of a slide has changed. */
  slideChanged?(index: number): void
  /** Called when slides have been added, removed or moved. */
  pageListChanged?(): void
  /** Called when an image has been loaded that may have been missing when slides were drawn. */
  pictureCame?(): void
  /** Draws everything again, for example after the web view has emptied all canvases. */
  redrawAll?(): void
  /** Called when the size of the area for slides on the screen has changed. */
  resized?(): void
  /** Called once when the cover has been removed or replaced. */
  stop(): void
}

/** Canvas above the view of the slide, on which a cover draws. */
export interface SlidePreview {
  readonly canvas: HTMLCanvasElement
  /** Area of the slide on the canvas, in device pixels. */
  readonly slide: PixelRect
  close(): void
}

/** Holds the current cover, if there is one. */
export class CoverHolder {
  private current: SlideCover | undefined = undefined

  get cover(): SlideCover | undefined {
    return this.current
  }

  /** Replaces the current cover, which is stopped. */
  set cover(cover: SlideCover | undefined) {
    const { current } = this
    if (cover === current) return
    this.current = cover
    current?.stop()
  }

  /** Gives a key to the cover. Returns whether there is a cover, because it receives all keys. */
  keyDown(event: KeyboardEvent): boolean {
    const { cover } = this
    if (cover?.keyDown) cover.keyDown(event)
    else this.cover = undefined
    return cover !== undefined
  }

  slideChanged(index: number, isCurrent: boolean): void {
    const { cover } = this
    if (isCurrent) this.stopPreview()
    if (cover === this.cover) cover?.slideChanged?.(index)
  }

  /** Removes the cover if it is a preview. A preview shows one slide as it was when the preview began. */
  stopPreview(): void {
    if (!this.cover?.keyDown) this.cover = undefined
  }

  resized(): void {
    this.cover?.resized?.()
  }
}
