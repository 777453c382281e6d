import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import type { PixelRect } from '../../common/page/page-pictures'

/** What lies over the slide and has its keys: a slide show, or the preview of a transition or of effects. */
export interface SlideCover {
  /** What pens and erasers are for while it is there. Missing: the slide below. */
  readonly drawings?: GraphicObjectsController
  /** True when the key was taken. Without this, any key, another current slide or a change to that slide stops the cover. */
  keyDown?(event: KeyboardEvent): boolean
  /** A slide looks different. */
  slideChanged?(index: number): void
  /** There are more or less slides, or they stand in another order. */
  pageListChanged?(): void
  /** A picture has come late that some slide may have been drawn without. */
  pictureCame?(): void
  /** The place of the slides on the screen has another size. */
  resized?(): void
  /** The cover has been taken away, or another one has taken its place. Told once. */
  stop(): void
}

/** A canvas over the view of the slide, for covers. */
export interface SlidePreview {
  readonly canvas: HTMLCanvasElement
  /** Where the slide is on it, in device pixels. */
  readonly slide: PixelRect
  close(): void
}

/** Holds at most one cover. */
export class CoverHolder {
  private held: SlideCover | undefined = undefined

  get cover(): SlideCover | undefined {
    return this.held
  }

  /** Another one stops the first. */
  set cover(cover: SlideCover | undefined) {
    const { held } = this
    if (cover === held) return
    this.held = cover
    held?.stop()
  }

  /** True when there is a cover, which has all keys. */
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

  /** Previews are about one slide, as it was when they began. */
  stopPreview(): void {
    if (!this.cover?.keyDown) this.cover = undefined
  }

  resized(): void {
    this.cover?.resized?.()
  }
}
