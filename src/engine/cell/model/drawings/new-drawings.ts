/** Default names and font size of new drawings on a sheet. */
import { nonVisualFields } from '../../../common/drawing/objects/drawing-props'
import type { DrawingKind, GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import { textBodyFields } from '../../../common/drawing/shape-text/shape-text-body'
import { levelIndexes } from '../../../word/text/props/levels'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'

const kindNames: { readonly [Kind in DrawingKind]?: string } = {
  picture: 'Picture',
  group: 'Group',
  connector: 'Line',
  chart: 'Chart',
}

/**
 * Names the drawing "Picture 1", "Shape 2" or similar if it has no name. The name differs from those of `drawings`, the
 * drawings of the sheet.
 */
export function giveDrawingName(drawing: GraphicObjectBase, drawings: readonly GraphicObjectBase[]): void {
  const { cNvPr } = drawing.props.nonVisual
  if (cNvPr.name) return
  const usedNames = new Set(drawings.map(({ props }) => props.nonVisual.cNvPr.name))
  const kind = kindNames[drawing.kind] ?? 'Shape'
  let number = 1
  while (usedNames.has(`${kind} ${number}`)) number++
  nonVisualFields.cNvPr.set(drawing, Object.assign(cNvPr.copy(), { name: `${kind} ${number}` }))
}

/** Font size of text in new shapes, in points. It is the usual size in cells. */
const usualTextSize = 11

/**
 * Sets the default font size of a new shape whose text has no content yet. Without it, the text would have the size of
 * text on slides.
 */
export function giveTextSize({ textBody, textContent }: Shape): void {
  if (!textBody || textContent) return
  const { lstStyle } = textBody.props
  const style = lstStyle instanceof CTextListStyle ? lstStyle.copy() : new CTextListStyle()
  const props = new CParagraphProps({
    DefaultRunPr: new CRunProps({ FontSize: usualTextSize, FontSizeCS: usualTextSize }),
  })
  for (const level of levelIndexes) style.applyToLevel(level, props)
  textBodyFields.lstStyle.set(textBody, style)
}
