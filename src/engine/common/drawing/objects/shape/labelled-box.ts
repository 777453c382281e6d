/*
 * Builds a rectangle of a drawing's size, whose only paragraph text is the given label. The look
 * is written straight into the shape's fields, and the text is then requested from the shape and
 * filled.
 */
import { createTextRun } from '../../../../word/text/fields/field-result'
import { isParagraph } from '../../../../word/text/layout/paragraph-spacing'
import { CRunProps } from '../../../../word/text/props/run-props'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { objectRegistry } from '../../../base/object-registry'
import { solidFillFromRgb } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { drawingFields, shapeFields } from '../drawing-props'
import type { GraphicObjectBase } from '../graphic-object-base'
import { addTextContent, createShape } from './shape-factory'

/**
 * Shared by all boxes, as are the fill and line below, so it must not be changed in place.
 */
const labelText = new CRunProps({
  FontSize: 10,
  FontSizeCS: 10,
  Unifill: solidFillFromRgb(0x5c, 0x64, 0x70),
}).share()
const paleFill = solidFillFromRgb(0xee, 0xf0, 0xf4).share()
const paleLine = new CLineSpec({ fill: solidFillFromRgb(0xc4, 0xc9, 0xd2) }).share()

/**
 * Creates a light grey box with a name, shown instead of a drawing that can't be painted. It doesn't become part of the
 * document.
 */
export function createLabelledBox({ extX: width, extY: height }: GraphicObjectBase, label: string): GraphicObjectBase {
  // Covers the whole build, because addTextContent and filling the paragraph would otherwise
  // record changes.
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      // Only the size is taken over, not the position. Without a theme, the text is centred both
      // ways.
      const box = createShape('rect', { x: 0, y: 0, width, height })
      drawingFields.deleted.put(box, false)
      shapeFields.fill.put(box, paleFill)
      shapeFields.ln.put(box, paleLine)
      const [paragraph] = addTextContent(box).content
      if (isParagraph(paragraph)) paragraph.fill([createTextRun(label, labelText)])
      return box
    }),
  )
}
