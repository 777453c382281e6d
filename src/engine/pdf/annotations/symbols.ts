import { millimetresPerPoint } from '../../common/base/constants/units'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { PdfAnnotationType } from '../module/pdf-codes'
import type { AnnotationKind } from './annotation-kind'
import { paintIcon } from './note'
import { type IconPaths, noteIconSize } from './note-icons'

/** Returns a kind that draws an icon as large as possible in the middle of the annotation's rectangle. */
const withIcon = (paths: IconPaths): AnnotationKind => ({
  paint({ props, rect: { left, top, right, bottom } }, renderer) {
    const size = Math.min(right - left, bottom - top)
    const [x, y] = [(left + right - size) / 2, (top + bottom - size) / 2]
    const transform = new Matrix2D(size / noteIconSize, 0, 0, size / noteIconSize, x, y)
    paintIcon(
      renderer,
      paths,
      transform.scale(millimetresPerPoint, millimetresPerPoint),
      props.strokeColor,
      props.opacity,
    )
  },
})

/** Kinds for annotations that are shown with their picture from the file, to be used if the file has none. */
export const kindsWithoutPicture: ReadonlyMap<PdfAnnotationType, AnnotationKind> = new Map([
  [
    PdfAnnotationType.FileAttachment,
    withIcon({
      body: 'M3 1 L18 1 L18 20 L3 20 Z',
      lines: 'M14 7 L14 13 C14 18.5 7 18.5 7 13 L7 6 C7 2.5 12 2.5 12 6 L12 12.5 C12 14.5 9 14.5 9 12.5 L9 7',
    }),
  ],
  [
    PdfAnnotationType.Sound,
    withIcon({
      body: 'M2 7 L6 7 L11 3 L11 18 L6 14 L2 14 Z',
      lines: 'M14 7 C16 9 16 12 14 14 M16 4 C20 8 20 13 16 17',
    }),
  ],
  [PdfAnnotationType.Caret, withIcon({ body: 'M2 19 C7 19 10.5 14 10.5 2 C10.5 14 14 19 19 19 Z' })],
])
