import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { TextWrap, VerticalOverflow } from '../../../base/constants/drawing-codes'
import type { CTextBodyProps } from '../../format/text-body-properties'
import { getBodyProps } from '../../shape-text/body-props'
import { formInBox } from '../../shape-text/form-box'
import { LaidOutText } from '../../shape-text/laid-out-text'
import { getTextFrame, textRect } from '../../shape-text/text-frame'
import { Stale } from '../drawing-staleness'
import type { Shape } from './shape'
import { calculateBrush, calculatePen, calculateShadow } from './shape-appearance'

/** Largest depth to which shapes can be nested in the text of other shapes and still show their text. */
const mostShapesAround = 16

export function recalculateLook(shape: Shape, stale: number): void {
  if (stale & Stale.Brush) {
    shape.brush = calculateBrush(shape)
    shape.shadow = calculateShadow(shape)
  }
  if (stale & Stale.Pen) shape.pen = calculatePen(shape)
}

/** Lays out and positions the text, and also the prompt that is shown while there is no text. */
export function recalculateText(shape: Shape): void {
  const { textContent: text, textBody } = shape
  shape.shownText = layOut(shape, text, shape.shownText)
  shape.shownPrompt = layOut(shape, textBody?.prompt, shape.shownPrompt)
}

function layOut(
  shape: Shape,
  text: CBlockContainer | undefined,
  before: LaidOutText | undefined,
): LaidOutText | undefined {
  if (!text || shapesAround(text) > mostShapesAround) return undefined
  const laidOut = before?.text === text ? before : new LaidOutText(text)
  const bodyPr = formInBox(shape, text)?.hasOneLine ? withoutWrapping(shape) : getBodyProps(shape)
  laidOut.layOut(bodyPr, getTextFrame(shape, bodyPr))
  laidOut.place(shape)
  const { vertOverflow = VerticalOverflow.overflow } = bodyPr
  const isClipped = shape.props.isWordShape === true || vertOverflow !== VerticalOverflow.overflow
  laidOut.clip = isClipped ? textRect(shape) : undefined
  return laidOut
}

/** Returns the text properties for a form with one line. Its text isn't wrapped, but scrolls while it is edited. */
function withoutWrapping(shape: Shape): Readonly<CTextBodyProps> {
  const props = getBodyProps(shape).copy()
  props.wrap = TextWrap.none
  return props.share()
}

function shapesAround(text: CBlockContainer): number {
  let count = 0
  for (let outer: CBlockContainer | undefined = text; outer; outer = outer.outerContainer) {
    if (outer.owner?.containerKind === 'shape') count++
  }
  return count
}
