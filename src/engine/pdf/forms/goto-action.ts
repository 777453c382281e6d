import { applyZoom } from '../../common/page/page-zoom'
import type { CPdfDocument } from '../document/pdf-document'
import { PdfDestinationKind } from '../module/pdf-codes'
import type { CPdfAction } from './field-props'

const { Fit, FitB, FitH, FitBH, FitV, FitBV, FitR } = PdfDestinationKind

/** Returns the zoom for a destination, where 1 is the original size. Undefined if the zoom stays the same. */
export function zoomOf(
  { destination, zoom, left = 0, top = 0, right = 0, bottom = 0 }: Readonly<CPdfAction>,
  page: { readonly width: number; readonly height: number },
  view: { readonly width: number; readonly height: number },
): number | undefined {
  if (zoom !== undefined) return zoom > 0 ? zoom : undefined
  const fit = (width: number, height: number): number => Math.min(view.width / width, view.height / height)
  const found =
    destination === Fit || destination === FitB
      ? fit(page.width, page.height)
      : destination === FitH || destination === FitBH
        ? view.width / page.width
        : destination === FitV || destination === FitBV
          ? view.height / page.height
          : destination === FitR
            ? fit(right - left, bottom - top)
            : undefined
  return found !== undefined && Number.isFinite(found) && found > 0 ? Math.floor(found * 100) / 100 : undefined
}

/** Layout pixels in a point at the original size. */
const pixelsPerPoint = 96 / 72

export function followGoTo({ editor, pages, file }: CPdfDocument, action: Readonly<CPdfAction>): void {
  const { page: inFile = 0, left, top } = action
  const page = pages[file?.placesOfPages.get(inFile) ?? -1]
  if (!editor || !page) return
  const { viewer } = editor
  const size = { width: page.width * pixelsPerPoint, height: page.height * pixelsPerPoint }
  const zoom = zoomOf(action, size, viewer.openSize)
  if (zoom !== undefined && editor.page) {
    editor.page.hasFirstZoom = false
    applyZoom(editor.page, Math.round(zoom * 100))
  }
  viewer.goTo({ page: page.index, x: left, y: top })
}
