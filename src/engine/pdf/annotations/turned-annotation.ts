/**
 * Annotations on rotated pages. Their coordinates belong to the unrotated page. They are copied as the rotated page shows
 * them, so that they are upright on each page where they are pasted.
 */
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { turnOf } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfAnnotationProps } from './annotation-props'
import { mappedBy } from './moved-picture'

type Props = Readonly<CPdfAnnotationProps>

/** Returns the fields with the coordinates and the text direction that the page shows. */
export function turnedAsShown(props: Props, page: CPdfPage): Props {
  return turned(props, turnOf(page), page.rotation)
}

/** Returns the fields with which the page shows these coordinates and this text direction. */
export function turnedOntoPage(props: Props, page: CPdfPage): Props {
  return turned(props, turnOf(page).inverse()!, -page.rotation)
}

function turned(props: Props, matrix: Readonly<Matrix2D>, degrees: number): Props {
  if (degrees === 0) return props
  const { type, rect = [], points, inkPaths, callout, differences, rotation = 0 } = props
  const copy = props.copy()
  const [x = 0, y = 0, otherX = 0, otherY = 0] = mappedBy(rect, matrix)
  const [left = 0, top = 0, right = 0, bottom = 0] = rect
  // The icon of a note is upright on each page, at the first corner of the rectangle.
  const isNote = type === PdfAnnotationType.Text
  copy.rect = isNote
    ? [x, y, x + right - left, y + bottom - top]
    : [Math.min(x, otherX), Math.min(y, otherY), Math.max(x, otherX), Math.max(y, otherY)]
  copy.points = points && mappedBy(points, matrix)
  copy.inkPaths = inkPaths?.map(path => mappedBy(path, matrix))
  copy.callout = callout && mappedBy(callout, matrix)
  const quarters = (degrees / 90 + 4) % 4
  copy.differences = differences?.map((_, side) => differences[(side - quarters + 4) % 4]!)
  if (type === PdfAnnotationType.FreeText) copy.rotation = (rotation - degrees + 360) % 360 || undefined
  return copy.share()
}
