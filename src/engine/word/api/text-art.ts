import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CTextWarp } from '../../common/drawing/format/text-body-properties'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { addTextContent } from '../../common/drawing/objects/shape/shape-factory'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import { setBodyProps } from '../../common/drawing/shape-text/text-autofit'
import { paragraphsOf } from '../blocks/container-selection'
import { CTextRun } from '../text/run/text-run'
import { addText } from '../text/run/run-content'
import { insertContentItem } from '../text/paragraph/paragraph-content'
import { filledTextOr, asNumber, positiveOr, textOr } from './api-object'
import { createShape, type ApiShape } from './drawing'
import { ApiTextPr } from './text-props'

/** Default width and height, in EMU. */
const usualSize = 1_828_800

/**
 * Arguments in this order: text properties, text, transform, fill, stroke, rotation in degrees, width and height in
 * EMU.
 */
export type TextArtArguments = readonly unknown[]

/** Creates a shape that shows its text in one of the preset forms. */
export function createTextArt([looks, text, form, fill, stroke, rotation, width, height]: TextArtArguments): ApiShape {
  const art = createShape('textRect', positiveOr(width, usualSize), positiveOr(height, usualSize), fill, stroke)
  const shape = art.element
  if (!(shape instanceof Shape)) return art
  writeInShape(shape, looks, text, rotation)
  runWithoutHistory(() => {
    const props = getBodyProps(shape).copy()
    props.prstTxWarp = new CTextWarp({ prst: filledTextOr(form, 'textNoShape') })
    setBodyProps(shape, props)
  })
  return art
}

/** Adds text to a new shape and rotates it by a number of degrees. */
export function writeInShape(shape: Shape, looks: unknown, text: unknown, rotation: unknown): void {
  runWithoutHistory(() => {
    const [paragraph] = paragraphsOf(addTextContent(shape))
    if (paragraph) {
      const run = new CTextRun(paragraph)
      if (looks instanceof ApiTextPr) run.pr = looks.props.share()
      addText(run, textOr(text, ''))
      insertContentItem(paragraph, 0, run)
    }
    const degrees = asNumber(rotation) ?? 0
    if (degrees > 0) transformFields.rot.set(shape, (degrees * Math.PI) / 180)
  })
}
