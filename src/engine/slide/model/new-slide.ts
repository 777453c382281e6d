import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CNonVisualProps, CNvApplicationProps, CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { CDrawingProps } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { createShapeText } from '../../common/drawing/objects/shape/shape-copy'
import { addTextContent } from '../../common/drawing/objects/shape/shape-factory'
import { CShapeTextBody, CShapeTextBodyProps } from '../../common/drawing/shape-text/shape-text-body'
import { createNotesPage } from './default-master'
import { CSlidePageProps, type CHeaderFooter } from './page-props'
import { isForText, isMarginal, kindOf, placeholderOf } from './placeholders'
import type { CPresentation } from './presentation'
import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import { Slide } from './slide'
import { SlideLayoutType } from './slide-codes'
import type { SlideLayout } from './slide-layout'
import { addDrawing } from './slide-page'

/**
 * Creates the placeholder of a slide for a placeholder of its layout. It has no formatting of its own and is empty,
 * except that dates, headers, footers and numbers have the text of the layout. It has the same index, unless another
 * one is given.
 */
export function placeholderFor(source: Shape, index = source.props.nonVisual.nvPr.ph?.idx): Shape {
  const { ph } = source.props.nonVisual.nvPr
  const shape = new Shape()
  const ownText = ph && isForText(ph) ? createShapeText() : undefined
  const content = ph && isMarginal(ph) ? source.copy().props.txBody?.props.content : ownText
  const placeholder = ph?.copy()
  if (placeholder) Object.assign(placeholder, { idx: index, hasCustomPrompt: undefined })
  shape.props = new CDrawingProps({
    spPr: new CShapeProps(),
    nonVisual: new CNonVisualProps({
      cNvPr: new CNvCommonProps({ name: source.props.nonVisual.cNvPr.name }),
      nvPr: new CNvApplicationProps({ ph: placeholder }),
      cNvCxnSpPr: source.props.nonVisual.cNvCxnSpPr,
    }),
    txBody: new CShapeTextBody(new CShapeTextBodyProps({ bodyPr: new CTextBodyProps(), content })),
    deleted: false,
  }).share()
  shape.adoptText()
  return shape
}

/**
 * Adds a text to a placeholder for text that has none. Other programs may leave an empty text out, and a placeholder
 * for pictures has none until another layout turns it into one for text.
 */
export function openForText(drawing: GraphicObjectBase): void {
  const placeholder = placeholderOf(drawing)
  if (placeholder && isForText(placeholder) && drawing instanceof Shape) addTextContent(drawing)
}

const flagOf: { readonly [Type in PlaceholderType]?: keyof typeof CHeaderFooter.rows } = {
  [PlaceholderType.dt]: 'dt',
  [PlaceholderType.ftr]: 'ftr',
  [PlaceholderType.hdr]: 'hdr',
  [PlaceholderType.sldNum]: 'sldNum',
}

/** Whether new slides with the layout get its date, footer, header or slide number, provided that it has one. */
export function hasMarginal({ props }: CPresentation, layout: SlideLayout, type: PlaceholderType): boolean {
  const flags = layout.props.hf ?? layout.master?.props.hf
  const flag = flagOf[type]
  if (!flags || !flag || flags[flag] === false) return false
  return layout.props.type !== SlideLayoutType.title || props.showSpecialPlsOnTitleSld !== false
}

/** Creates a slide with the placeholders of a layout and empty notes. It is not in the presentation yet. */
export function createSlide(presentation: CPresentation, layout: SlideLayout): Slide {
  return runWithoutHistory(() => {
    const slide = new Slide(presentation, new CSlidePageProps({ layout, notes: createNotesPage(presentation) }))
    for (const source of layout.drawings) {
      const placeholder = placeholderOf(source)
      if (!placeholder || !(source instanceof Shape)) continue
      if (isMarginal(placeholder) && !hasMarginal(presentation, layout, kindOf(placeholder))) continue
      addDrawing(slide, placeholderFor(source))
    }
    return slide
  })
}
