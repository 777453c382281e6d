import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { FillBox } from '../../common/graphics/renderer-base'
import { scaleTable } from '../../word/tables/table-sizes'
import type { PageSize } from './slide-page'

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

/**
 * Fits the content of a placeholder into its box. Pictures keep their proportions and tables the height of their rows.
 * Must be called within an undo step.
 */
export function placeInBox(drawing: GraphicObjectBase, box: FillBox): void {
  drawing.recalculate()
  const { extX, extY, rot, flipH, flipV, kind } = drawing
  if (drawing instanceof CTableFrame) {
    if (drawing.table && extX > 0) scaleTable(drawing.table, box.width / extX, 1)
    writeFrame(drawing, { x: box.x, y: box.y, extX: box.width, extY, rot, flipH, flipV })
    return
  }
  const isPicture = kind !== 'chart' && extX > 0 && extY > 0
  const { x, y, width, height } = isPicture ? fitInto(box, { width: extX, height: extY }, true) : box
  writeFrame(drawing, { x, y, extX: width, extY: height, rot, flipH, flipV })
}
