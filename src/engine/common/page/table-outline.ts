import { Matrix2D, type Point } from '../graphics/matrix-2d'
import type { PagePoint, ViewPort } from './view-port'
import type { TableMarkup } from '../../word/tables/table-markup'

/** View that shows tables. `size` is in layout pixels. */
export interface TableScreen extends Pick<ViewPort, 'toScreen' | 'toPage' | 'pixelSize'> {
  readonly size: { readonly width: number; readonly height: number }
}

/** Box of a table on a page, in mm. `transform` maps turned text to the page. */
interface TableOutline {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  readonly page: number
  readonly transform: Readonly<Matrix2D> | undefined
}

export const OutlineCorner = { TopLeft: 0, TopRight: 1, BottomRight: 2, BottomLeft: 3 } as const
export type OutlineCorner = (typeof OutlineCorner)[keyof typeof OutlineCorner]

/** Width and height of the area that changes the size of the table, in layout pixels. */
const resizeHandle = 6

export function outlineOf(markup: TableMarkup, transform?: Readonly<Matrix2D>): TableOutline {
  const { x, columns, rows, page } = markup
  const top = rows[0]?.top ?? 0
  const last = rows.at(-1)
  return {
    x,
    y: top,
    page,
    transform,
    width: columns.reduce((sum, width) => sum + width, 0),
    height: last ? last.top + last.height - top : 0,
  }
}

/** Returns the corners clockwise from the upper left one, in layout pixels of the view. */
export function cornersOnScreen(view: TableScreen, outline: TableOutline): readonly Point[] {
  const { x, y, width, height, page, transform = new Matrix2D() } = outline
  return [
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
  ].map(([left = 0, top = 0]) => view.toScreen({ x: transform.mapX(left, top), y: transform.mapY(left, top), page }))
}

/** Whether a point of a page is on the handle beside the lower right corner that changes the size of the table. */
export function isOnResizeHandle(outline: TableOutline, point: PagePoint, pixelSize: number): boolean {
  if (point.page !== outline.page) return false
  const inverse = outline.transform ? new Matrix2D().copyFrom(outline.transform).inverse() : undefined
  const x = inverse ? inverse.mapX(point.x, point.y) : point.x
  const y = inverse ? inverse.mapY(point.x, point.y) : point.y
  const [left, top] = [outline.x + outline.width, outline.y + outline.height]
  const size = resizeHandle * pixelSize
  return left < x && x < left + size && top < y && y < top + size
}

/** Returns the corner for the handle that selects the table. If possible, it is a visible corner. */
export function chooseMoveHandleCorner(view: TableScreen, outline: TableOutline): OutlineCorner {
  const corners = cornersOnScreen(view, outline)
  const { TopLeft, TopRight, BottomRight, BottomLeft } = OutlineCorner
  if (!outline.transform || outline.transform.isEqual(new Matrix2D())) {
    const { x, y } = corners[TopLeft]!
    if (x < 0) return y < 0 ? BottomRight : TopRight
    return y < 0 ? BottomLeft : TopLeft
  }
  const { width, height } = view.size
  const isSeen = ({ x, y }: Point): boolean => 0 < x && x < width && 0 < y && y < height
  return [TopLeft, TopRight, BottomLeft, BottomRight].find(corner => isSeen(corners[corner]!)) ?? TopLeft
}
