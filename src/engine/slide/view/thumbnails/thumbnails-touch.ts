import { platform } from '../../../common/base/platform'
import type { Point } from '../../../common/graphics/matrix-2d'
import { TouchMode } from '../../../common/input/touch/gestures'
import { MobileTouchManagerBase } from '../../../common/input/touch/mobile-touch-manager'
import { MobileTouchDelegateBase } from '../../../common/input/touch/touch-delegate'
import type { ScrollerState } from '../../../common/input/touch/touch-scroller'
import type { ThumbnailsPanel } from './thumbnails-panel'
import type { ThumbnailsPointer } from './thumbnails-pointer'

/**
 * Handles touches on the thumbnails. A tap shows a slide, or opens the menu of the current one.
 * After a long press the finger drags slides.
 */
class ThumbnailsTouchDelegate extends MobileTouchDelegateBase {
  private readonly panel: ThumbnailsPanel
  private readonly pointer: ThumbnailsPointer
  private wasCurrent = false
  private isLongPress = false
  /** Where the finger began, in layout pixels of the window. */
  private start: Point = { x: 0, y: 0 }

  constructor(panel: ThumbnailsPanel, pointer: ThumbnailsPointer) {
    super()
    this.panel = panel
    this.pointer = pointer
  }

  override pointerDown({ clientX: x, clientY: y }: PointerEvent): void {
    const { presentation } = this.panel.host
    this.start = { x, y }
    const before = presentation.currentIndex
    this.isLongPress = this.panel.touch?.mode === TouchMode.LongPressDrag
    this.pointer.down({ x, y })
    this.wasCurrent = this.panel.indexAt({ x, y }) === before
  }

  override pointerMove({ clientX: x, clientY: y }: PointerEvent): void {
    this.pointer.move({ x, y })
  }

  override pointerUp({ clientX: x, clientY: y }: PointerEvent): void {
    const { isDragging } = this.pointer
    this.pointer.onThumbnailsPointerUp({ x, y })
    // In a read-only presentation, the finger may have moved to another slide without dragging anything.
    if (!isDragging && (this.wasCurrent || this.isLongPress)) this.pointer.showThumbnailsContextMenu(this.start)
  }

  override pointerCancel(): void {
    this.pointer.cancel()
  }

  /** Scrolls the strip. The scroller counts from the left, but a row from right to left begins at its right end. */
  override scrollByOffset({ x, y }: ScrollerState): void {
    const { panel } = this
    const { places } = panel
    const { pixelRatio } = platform.screen
    const distance = places.isRow ? -x * pixelRatio : -y * pixelRatio
    panel.scrollStripTo(places.isRow && places.strip.isRightToLeft ? places.farthestScroll - distance : distance)
    // The scroller calls this in a frame, so the strip is drawn at once.
    // Missing pictures are left to the page's own frames, or else there would be two pictures in each.
    panel.draw({ mayRender: false })
  }
}

export class ThumbnailsTouchManager extends MobileTouchManagerBase {
  override readonly scrollerId = 'scroller_id_thumbnails'
  private readonly panel: ThumbnailsPanel

  constructor(panel: ThumbnailsPanel, pointer: ThumbnailsPointer) {
    const { editor, textInput } = panel.host
    super({
      delegate: new ThumbnailsTouchDelegate(panel, pointer),
      editor,
      textInput,
      checkPointers: true,
      tracks: false,
    })
    this.panel = panel
    this.attach(panel.element, { scrollBars: true, horizontal: true, shrinkMode: 'scale' })
  }

  /**
   * Gives the scroller the length of the strip. It also gets the current position, unless it is moving the strip
   * itself.
   */
  followStrip(): void {
    const { scroller, panel, mode } = this
    if (!scroller) return
    const { places, scroll, canvas } = panel
    const { pixelRatio } = platform.screen
    const view = { width: canvas.width / pixelRatio, height: canvas.height / pixelRatio }
    const length = places.length / pixelRatio
    scroller.setSizes(view, places.isRow ? { ...view, width: length } : { ...view, height: length })
    if (mode !== TouchMode.None || scroller.isMoving()) return
    const isMirrored = places.isRow && places.strip.isRightToLeft
    const at = -(isMirrored ? places.farthestScroll - scroll : scroll) / pixelRatio
    scroller.setOffset(places.isRow ? at : 0, places.isRow ? 0 : at)
  }
}
