/*
 * Takes the viewer to the place that a go-to action names. `followGoTo` finds the page, has
 * `zoomOf` work out the zoom from the page and the view, applies it, and then moves the view. If
 * there is no zoom to apply, the view only moves.
 */
import { setFixedZoom } from '../../common/page/page-zoom'
import { shownSize } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'
import { PdfDestinationKind } from '../module/pdf-codes'
import type { CPdfAction } from './field-props'

const { Fit, FitB, FitH, FitBH, FitV, FitBV, FitR } = PdfDestinationKind

/** Layout pixels in a point at the original size. */
const pixelsPerPoint = 96 / 72

/**
 * Returns the zoom for a destination, where 1 is the original size. Undefined if the zoom stays the same. `view` is the
 * size of the view in layout pixels.
 */
export function zoomOf(
  { destination, zoom, left = 0, top = 0, right = 0, bottom = 0 }: Readonly<CPdfAction>,
  page: Pick<CPdfPage, 'width' | 'height' | 'rotation'>,
  view: { readonly width: number; readonly height: number },
): number | undefined {
  // An explicit zoom wins over the kind of destination. Zero or less keeps the current zoom.
  if (zoom !== undefined) return zoom > 0 ? zoom : undefined
  const isArea = destination === FitR
  const { rotation } = page
  const { width, height } = shownSize(isArea ? { width: right - left, height: bottom - top, rotation } : page)
  const [across, down] = [view.width / (width * pixelsPerPoint), view.height / (height * pixelsPerPoint)]
  const found =
    isArea || destination === Fit || destination === FitB
      ? Math.min(across, down)
      : destination === FitH || destination === FitBH
        ? across
        : destination === FitV || destination === FitBV
          ? down
          : undefined
  // An area without a size divides by zero, and one with swapped edges gives a negative zoom; both
  // keep the current zoom. Rounding down, as from 0.756 to 0.75, keeps a fitted page from
  // exceeding the view.
  return found !== undefined && Number.isFinite(found) && found > 0 ? Math.floor(found * 100) / 100 : undefined
}

export function followGoTo({ editor, pages, file }: CPdfDocument, action: Readonly<CPdfAction>): void {
  const { page: inFile = 0, destination, left = 0, top = 0, right = 0, bottom = 0 } = action
  // A number without a place becomes -1, which finds no page, so the action does nothing.
  const page = pages[file?.placesOfPages.get(inFile) ?? -1]
  if (!editor || !page) return
  const { viewer } = editor
  const zoom = zoomOf(action, page, viewer.openSize)
  if (zoom !== undefined && editor.page) setFixedZoom(editor.page, zoom)
  // An area needs numbers for its edges, but `goTo` gets the original `left` and `top`, so a
  // missing coordinate stays distinct from 0.
  if (destination === FitR) viewer.showArea(page, { left, top, right, bottom })
  else viewer.goTo({ page: page.index, x: action.left, y: action.top })
}
