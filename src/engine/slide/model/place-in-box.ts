import { writeFrame } from '../../common/drawing/control/written-frame'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { FillBox } from '../../common/graphics/renderer-base'
import { scaleTable } from '../../word/tables/table-sizes'
import type { PageSize } from './slide-page'

/** In the middle of the box, as large as there is room, but no larger than it is. */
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

/** What fills a placeholder stands where that does: pictures keep their proportions, tables their rows. Part of a step. */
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
