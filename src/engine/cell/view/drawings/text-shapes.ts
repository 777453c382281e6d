import { CNewShapeTrack } from '../../../common/drawing/control/tracks/new-shape'
import { noFill } from '../../../common/drawing/format/fills'
import { CLineSpec } from '../../../common/drawing/format/lines'
import { getBodyProps } from '../../../common/drawing/shape-text/body-props'
import { drawingFields, shapeFields } from '../../../common/drawing/objects/drawing-props'
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import { addTextContent } from '../../../common/drawing/objects/shape/shape-factory'
import { measureShapeText } from '../../../common/drawing/shape-text/shape-text-measure'
import { textInsets } from '../../../common/drawing/shape-text/text-frame'
import { getMinMaxContentWidth } from '../../../word/blocks/content-widths'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { insertContentItem } from '../../../word/text/paragraph/paragraph-content'
import { giveTextSize } from '../../model/drawings/new-drawings'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** Largest width of the text, in mm. Longer text is wrapped. */
const mostWidth = 150
/** Extra width, in mm, so that rounding errors don't wrap the text. */
const spare = 0.001

/**
 * Creates a shape that shows only a copy of the item, and has its size. The shape is not on the sheet yet. Must be
 * called in an action.
 */
export function makeTextShape({ controller, sheet }: SheetDrawingObjects, item: ParagraphItem): Shape {
  const shape = new CNewShapeTrack(controller, 'textRect', { x: 0, y: 0, page: 0 }).createDrawing()
  drawingFields.parent.set(shape, sheet.drawings)
  // New shapes count as deleted, and deleted shapes are not laid out.
  drawingFields.deleted.set(shape, false)
  shapeFields.fill.set(shape, noFill())
  shapeFields.ln.set(shape, new CLineSpec({ fill: noFill() }))
  giveTextSize(shape)
  const text = addTextContent(shape)
  const [paragraph] = text.content
  const copy = item.copy({})
  if (copy && isParagraph(paragraph)) insertContentItem(paragraph, 0, copy)
  // The shape gives the text its styles, on which its size depends.
  shape.recalculate()
  const bodyPr = getBodyProps(shape)
  const insets = textInsets(shape, { bodyPr })
  const width = Math.min(getMinMaxContentWidth(text).maximum + spare, mostWidth)
  const { height } = measureShapeText(text, bodyPr, { width, height: 0 })
  const frame = shape.getFrame().copy()
  const size = { extX: width + insets.left + insets.right, extY: height + insets.top + insets.bottom }
  shapeFields.xfrm.set(shape, Object.assign(frame, { offX: 0, offY: 0, ...size }))
  return shape
}
