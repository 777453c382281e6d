/*
 * Holds the marks that lie above the pages, paints them for the visible pages and passes presses
 * on to them. `ControlMarks` and `draw` share one track list, so frames collected there are
 * painted here. Changes to the list or the buttons only mark the overlay, and painting is left to
 * `draw`. Page rectangles for the marks are in device pixels, while the view and the events use
 * layout pixels, so `pixelRatio` is applied at each crossing.
 */
import { platform } from '../../common/base/platform'
import { ControlFrameOverlay } from '../../common/graphics/page-marks/control-frame'
import type { FramedControl } from '../../common/graphics/page-marks/framed-control'
import type { ButtonKind } from '../../common/graphics/page-marks/button-icons'
import { PlaceholderButtons } from '../../common/graphics/page-marks/placeholder-buttons'
import type { SeenPage } from '../../common/graphics/page-marks/button-group'
import type { Point } from '../../common/graphics/matrix-2d'
import type { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { TrackState } from './content-control-track'
import { ControlMarks } from './control-marks'
import { ControlTrackList } from './control-track-list'
import type { ShownPage } from '../../common/page/page-records'
import { PictureFormIcons } from './picture-form-icons'
import type { WordEditorPage } from './word-editor-page'

/**
 * Declaration merging adds these events to the shared interface, so `raise` can check their names
 * and arguments.
 */
declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the user wants to fill an empty frame. `x` and `y` are the upper left corner of its button, in layout
     * pixels of the view.
     */
    zyl_onPlaceholderButton: [kind: ButtonKind, x: number, y: number]
    zyl_onClosePlaceholderMenu: []
  }
}

/** Marks that help to fill in a document: buttons in empty frames, and frames around controls. */
export class PageMarks {
  readonly buttons: PlaceholderButtons
  /** Frames of the controls that are edited or under the pointer. */
  readonly tracks: ControlTrackList
  readonly controls: ControlMarks
  readonly pictureForms: PictureFormIcons
  private readonly page: WordEditorPage

  constructor(page: WordEditorPage) {
    this.page = page
    this.buttons = new PlaceholderButtons({
      // The button reports device pixels, but listeners expect layout pixels. At a pixel ratio of
      // 2, an x of 300 is raised as 150.
      onButton: (kind, _group, x, y) => {
        const { pixelRatio } = platform.screen
        page.editor.raise('zyl_onPlaceholderButton', kind, x / pixelRatio, y / pixelRatio)
      },
      closeMenu: () => page.editor.raise('zyl_onClosePlaceholderMenu'),
      redraw: () => page.mark('overlay'),
    })
    this.tracks = new ControlTrackList({ draw: () => page.mark('overlay') })
    // Needs the finished `tracks`, so it must be created after them.
    this.controls = new ControlMarks(page, this.tracks)
    this.pictureForms = new PictureFormIcons(page)
  }

  draw(overlay: OverlayCanvas): void {
    const { view, editor } = this.page
    const { first, last } = view.visiblePages
    const isViewMode = !editor.permits('edit')
    for (let index = first; index <= last; index++) {
      const shown = view.places.at(index)
      if (!shown) continue
      const seen = this.seen(shown)
      this.buttons.draw(overlay, index, seen)
      this.pictureForms.draw(overlay, index, seen)
      for (const { control, state: trackState } of this.tracks.tracks) {
        // A control can run over several pages, and each page gets its own part of the frame. For
        // a control on pages 2 to 4, page 3 draws part 1 of 3. An index of -1 means that the
        // control isn't on this page.
        const pages = pagesOf(control, view.places.count)
        const part = pages.indexOf(index)
        if (part < 0) continue
        const isActive = trackState === TrackState.Active
        const state = { isActive, isViewMode, hidesLabels: editor.isFillingForms }
        new ControlFrameOverlay(control, state, shown.scaleX, part, pages.length).draw(overlay, index, seen)
      }
    }
  }

  /** Presses the button at `point`, in layout pixels of the view. Returns whether there is one. */
  press(point: Point): boolean {
    const { view } = this.page
    const { pixelRatio } = platform.screen
    // `point.y` counts from the top of the view, so the scroll position is added to find the page
    // in the whole document.
    const shown = view.places.at(view.places.indexAt(point.y + view.scroll.y))
    const pixel = { x: point.x * pixelRatio, y: point.y * pixelRatio }
    // Controls take the point in layout pixels and are asked first. The placeholder buttons get
    // the press only if no control took it, and they need device pixels.
    if (this.controls.press(point)) return true
    return shown !== undefined && this.buttons.press(pixel, shown.index, this.seen(shown))
  }

  /**
   * Returns the page rectangle in device pixels together with the page's own size. Painting and
   * pressing both use it, so a button is hit where it was drawn.
   */
  private seen(shown: ShownPage): SeenPage {
    const { pixelRatio } = platform.screen
    const { x, y } = this.page.view.cornerOf(shown)
    const rect = {
      x: x * pixelRatio,
      y: y * pixelRatio,
      width: shown.pixelWidth * pixelRatio,
      height: shown.pixelHeight * pixelRatio,
    }
    return { rect, width: shown.width, height: shown.height }
  }
}

/**
 * Returns the indexes of the pages that show the control, in ascending order. The end of
 * `pageRange` is inclusive, hence the + 1: [2, 4] gives 2, 3 and 4, cut off at the page count.
 * Without a range, pages count if the control has boxes on them, so the result can have gaps or be
 * empty.
 */
function pagesOf(control: FramedControl, pageCount: number): readonly number[] {
  const pages = Array.from({ length: pageCount }, (_, page) => page)
  const { pageRange } = control
  return pageRange
    ? pages.slice(pageRange[0], pageRange[1] + 1)
    : pages.filter(page => control.getBoxes(page).length > 0)
}
