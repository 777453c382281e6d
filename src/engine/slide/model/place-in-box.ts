import { TextAnchor } from '../../common/base/constants/drawing-codes'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import type { FillBox } from '../../common/graphics/renderer-base'
import { scaleTable } from '../../word/tables/table-sizes'
import { boxOf, isSameBox } from './drawing-boxes'
import type { PageSize } from './slide-page'

/** Place for the content of a placeholder, in mm. */
export interface ContentPlace extends FillBox {
  /** Whether a table ends at the bottom edge, as text does there. Otherwise it begins at the top edge. */
  readonly isFromBottom?: boolean
}

/** Returns the place that a placeholder of a layout offers. */
export function placeOf(offered: GraphicObjectBase): ContentPlace {
  return { ...boxOf(offered), isFromBottom: getBodyProps(offered).anchor === TextAnchor.b }
}

/**
 * Returns the largest box with the proportions of `size` in the middle of the given box. It is only larger than `size`
 * if `mayGrow` is true.
 */
export function fitInto({ x, y, width, height }: FillBox, size: PageSize, mayGrow: boolean): FillBox {
  const factor = Math.min(width / size.width, height / size.height, mayGrow ? Infinity : 1)
  const [fittedWidth, fittedHeight] = [size.width * factor, size.height * factor]
  return {
    x: x + (width - fittedWidth) / 2,
    y: y + (height - fittedHeight) / 2,
    width: fittedWidth,
    height: fittedHeight,
  }
}

/** Whether a drawing keeps its proportions when it is fitted into a place, as pictures and diagrams do. */
export function keepsProportions({ kind }: GraphicObjectBase): boolean {
  return kind !== 'shape' && kind !== 'chart' && kind !== 'tableFrame'
}

/**
 * Returns the frame that the content of a placeholder gets in its box. `size` is its present size. Pictures keep their
 * proportions and tables the height of their rows.
 */
function frameIn(drawing: GraphicObjectBase, size: PageSize, place: ContentPlace): FillBox {
  const { isFromBottom, ...box } = place
  if (drawing.kind === 'tableFrame') {
    const y = isFromBottom ? Math.max(0, box.y + box.height - size.height) : box.y
    return { ...box, y, height: size.height }
  }
  return keepsProportions(drawing) && size.width > 0 && size.height > 0 ? fitInto(box, size, true) : box
}

/** Fits the content of a placeholder into its place. Must be called within an undo step. */
export function placeInBox(drawing: GraphicObjectBase, place: ContentPlace): void {
  const write = (): void => {
    drawing.recalculate()
    const { extX, extY, rot, flipH, flipV } = drawing
    const { x, y, width, height } = frameIn(drawing, { width: extX, height: extY }, place)
    if (drawing instanceof CTableFrame && drawing.table && extX > 0) scaleTable(drawing.table, width / extX, 1)
    writeFrame(drawing, { x, y, extX: width, extY: height, rot, flipH, flipV })
  }
  write()
  // With other column widths, the table can have another height.
  if (place.isFromBottom && drawing instanceof CTableFrame) write()
}

/** Whether the drawing, which needs no layout for this, is already where `placeInBox` would put it. */
export function fillsBox(drawing: GraphicObjectBase, place: ContentPlace): boolean {
  const { offX: x = 0, offY: y = 0, extX: width = 0, extY: height = 0 } = drawing.getFrame()
  return isSameBox({ x, y, width, height }, frameIn(drawing, { width, height }, place))
}
