import { isNormalRotation } from '../../common/drawing/format/rotation'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { applyImageSize } from '../../common/drawing/objects/drawing-size'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { findSizeForText } from '../../common/drawing/shape-text/text-fitting'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { unscaledRunProps } from '../text/paragraph/compiled-props'
import { runsOf } from '../text/paragraph/paragraph-content'
import { graphicOf } from './drawing-holders'
import type { PictureRoom } from './insert-drawing'

/** Text is not made smaller than this, in points, so that it can be read. */
const smallestText = 8

/** Makes a drawing that is larger than the room smaller, in proportion and with its text, and returns it. */
export function fitDrawing(drawing: GraphicObjectBase, room: PictureRoom): GraphicObjectBase {
  const { extX = 0, extY = 0, rot = 0 } = drawing.getFrame()
  const [across, down] = isNormalRotation(rot) ? [extX, extY] : [extY, extX]
  const factor = Math.min(room.width / across, room.height / down)
  if (factor > 0 && factor < 1) scaleDrawing(drawing, factor)
  return drawing
}

/** Changes the size of a drawing in proportion, and that of its text. */
export function scaleDrawing(drawing: GraphicObjectBase, factor: number): void {
  const { extX = 0, extY = 0 } = drawing.getFrame()
  const [width, height] = [extX * factor, extY * factor]
  // The coordinates inside a diagram always match its size, and its text fits itself into the shapes.
  if (drawing.kind === 'smartArt') {
    applyImageSize(drawing, { width, height })
    transformFields.chExtX.set(drawing, width)
    transformFields.chExtY.set(drawing, height)
  } else scaleText(drawing, factor)
  transformFields.extX.set(drawing, width)
  transformFields.extY.set(drawing, height)
}

function scaleText(drawing: GraphicObjectBase, factor: number): void {
  for (const paragraph of drawing.getParagraphs?.() ?? []) {
    for (const run of runsOf(paragraph)) {
      const shown = unscaledRunProps(run)
      const props = run.pr.copy()
      for (const name of ['FontSize', 'FontSizeCS'] as const) {
        const size = shown[name]
        if (size) props[name] = Math.max(Math.round(size * factor * 2) / 2, Math.min(size, smallestText))
      }
      run.pr = props.share()
      if (run.holdsEndMark()) paragraph.markPr = run.pr
    }
  }
}

/** Makes a shape larger if some of its text would be hidden. Part of the caller's undo step. */
export function showAllText(drawing: CParagraphDrawing): void {
  const shape = graphicOf(drawing)
  if (!(shape instanceof Shape)) return
  shape.recalculate()
  const { shownText } = shape
  const size = shownText && !shownText.measured.fits ? findSizeForText(shape, shownText) : undefined
  if (!size) return
  transformFields.extX.set(shape, size.width)
  transformFields.extY.set(shape, size.height)
  drawing.onDrawingResized()
}
