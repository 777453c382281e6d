import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { copyContainer } from '../../../../word/blocks/container-copy'
import type { BlockElement } from '../../../../word/text/block-element'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { VerticalText } from '../../../base/constants/drawing-codes'
import { CTransform2D } from '../../format/transform'
import { CShapeTextBody, textBodyFields } from '../../shape-text/shape-text-body'
import { CShapeTextContent } from '../../shape-text/shape-text-content'
import { normalizeAngle } from '../../format/rotation'
import { unitsPerRadian } from '../../geometry/ellipse-arc'
import { copyDrawingProps, type DrawingCopyOptions } from '../copy-options'
import { hasFrame } from '../drawing-transform'
import { resolveParagraphFormatting, withExplicitColors } from '../explicit-formatting'
import type { Shape } from './shape'
import { drawingFields } from '../drawing-props'

/** Copies the properties and the text of a shape to a new shape. */
export function copyInto<Target extends Shape>(source: Shape, target: Target, options?: DrawingCopyOptions): Target {
  copyDrawingProps(source, target, options)
  const { txBody, textBox } = source.props
  if (txBody || textBox) {
    const props = target.props.copy()
    props.txBody = txBody && copyTextBody(txBody)
    props.textBox = textBox && runWithoutHistory(() => copyContainer(textBox, options?.text, target))
    target.props = props.share()
    target.adoptText()
  }
  return target
}

/**
 * Returns a copy with explicit fill, line and text formatting, so that it looks the same in another place or document.
 */
export function copyResolved(source: Shape, options?: DrawingCopyOptions): Shape {
  source.recalculate()
  const { parent, brush, pen } = source
  const context = options?.followsTheme ? undefined : (parent?.colorContext ?? {})
  const copy = copyInto(source, source.createAlike(), options)
  const props = copy.props.copy()
  const spPr = props.spPr.copy()
  if (brush) {
    spPr.fill = context ? withExplicitColors(brush, context) : brush
    // The copy may be placed on a different background.
    props.useBgFill = false
  }
  if (pen) spPr.ln = context ? withExplicitColors(pen, context) : pen
  if (props.nonVisual.nvPr.ph && !hasFrame(spPr.xfrm)) {
    const { x: offX, y: offY, extX, extY } = source
    spPr.xfrm = new CTransform2D({ offX, offY, extX, extY })
  }
  props.spPr = spPr
  copy.props = props.share()
  if (copy.textContent) {
    runWithoutHistory(() => resolveParagraphFormatting(source.getParagraphs(), copy.getParagraphs(), context))
  }
  runWithoutHistory(() => applyTextXfrm(copy))
  return copy
}

export function copyTextBody(body: CShapeTextBody): CShapeTextBody {
  const props = body.props.copy()
  const { content } = body
  props.content = content && createShapeText(copy => content.content.flatMap(element => element.copy({}, copy) ?? []))
  return new CShapeTextBody(props)
}

/** Creates the text of a shape without recording changes, because the text isn't part of the document yet. */
export function createShapeText(
  createElements: (text: CBlockContainer) => readonly BlockElement[] = () => [],
): CShapeTextContent {
  return runWithoutHistory(() => {
    const text = new CShapeTextContent()
    const elements = createElements(text)
    if (elements.length > 0) {
      text.takeOut(0, text.content.length)
      text.putIn(0, elements)
    }
    return text
  })
}

/**
 * Removes the separate position of a text, as set by a diagram's layout, so that the text is inside the shape again.
 * Text rotated by about 90° or 270° becomes vertical text, and any other rotation is stored in the text body.
 */
export function applyTextXfrm(shape: Shape): void {
  const { txXfrm, txBody } = shape.props
  if (!txXfrm.hasAny()) return
  const { rot } = txXfrm
  if (rot !== undefined && txBody) {
    const angle = normalizeAngle(rot)
    const quarter = Math.floor((2 * angle) / Math.PI + 0.5) % 4
    const bodyPr = txBody.props.bodyPr.copy()
    if (quarter === 1) bodyPr.vert = VerticalText.vert
    else if (quarter === 3) bodyPr.vert = VerticalText.vert270
    else bodyPr.rot = Math.floor(angle * unitsPerRadian + 0.5)
    textBodyFields.bodyPr.set(txBody, bodyPr)
  }
  drawingFields.txXfrm.set(shape, new CTransform2D())
}
