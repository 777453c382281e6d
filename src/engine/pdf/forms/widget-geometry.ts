import { millimetresPerPoint } from '../../common/base/constants/units'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { PdfBorderStyle } from '../module/pdf-codes'
import type { PointRect } from '../module/rendering-module'
import type { CPdfWidgetProps } from './field-props'

/** Box in which the content of a field is upright, in mm. On the page, the box can be rotated. */
export interface UprightBox {
  readonly width: number
  readonly height: number
  /** Matrix from the box to the unrotated page. */
  readonly toPage: Matrix2D
}

/** Returns the upright box for a field. `rotation` is anticlockwise, in degrees. */
export function uprightBox({ left, top, right, bottom }: PointRect, rotation: number): UprightBox {
  const [x, y, across, down] = [left, top, right - left, bottom - top].map(length => length * millimetresPerPoint) as [
    number,
    number,
    number,
    number,
  ]
  switch (rotation) {
    case 90:
      return { width: down, height: across, toPage: new Matrix2D(0, -1, 1, 0, x, y + down) }
    case 180:
      return { width: across, height: down, toPage: new Matrix2D(-1, 0, 0, -1, x + across, y + down) }
    case 270:
      return { width: down, height: across, toPage: new Matrix2D(0, 1, -1, 0, x + across, y) }
    default:
      return { width: across, height: down, toPage: new Matrix2D(1, 0, 0, 1, x, y) }
  }
}

/** Space that the border takes on each side of a field, in points. */
interface BorderWidths {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

export function getBorderWidths({ border }: Readonly<CPdfWidgetProps>): BorderWidths {
  const { width = 1, style = PdfBorderStyle.Solid } = border ?? {}
  if (style === PdfBorderStyle.Underline) return { left: 0, top: 0, right: 0, bottom: width }
  const isDouble = style === PdfBorderStyle.Beveled || style === PdfBorderStyle.Inset
  const side = isDouble ? 2 * width : width
  return { left: side, top: side, right: side, bottom: side }
}
