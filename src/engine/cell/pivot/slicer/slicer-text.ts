import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { createTextRun } from '../../../word/text/fields/field-result'
import { CRunProps } from '../../../word/text/props/run-props'
import { fontNamed } from '../../../word/text/props/run-fonts'
import {
  HorizontalOverflow,
  TextAnchor,
  TextWrap,
  VerticalOverflow,
} from '../../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { objectRegistry } from '../../../common/base/object-registry'
import { solidFillFromRgb } from '../../../common/drawing/format/fills'
import { CTextBodyProps } from '../../../common/drawing/format/text-body-properties'
import { drawingFields } from '../../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { InnerDrawing } from '../../../common/drawing/objects/inner-drawing'
import { addTextContent, createShape } from '../../../common/drawing/objects/shape-factory'
import { textBodyFields } from '../../../common/drawing/shape-text/shape-text-body'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import type { CellFont } from '../../format/cell-font'
import type { Workbook } from '../../model/workbook'
import { componentsOf } from './slicer-style'

/** In points. */
const usualFontSize = 11

interface TextLook {
  readonly font: Readonly<CellFont> | undefined
  readonly isHeader?: boolean
  /** On the right, in mm. */
  readonly inset?: number
}

/** The texts of a slicer that are in view, as shapes: these know fonts, scripts and what to do with texts that are too long. */
export class SlicerTexts {
  private readonly outer: GraphicObjectBase
  private shown = new Map<string, InnerDrawing>()
  private before = new Map<string, InnerDrawing>()

  constructor(outer: GraphicObjectBase) {
    this.outer = outer
  }

  /** What is not drawn until the next time is forgotten. */
  beginDrawing(): void {
    this.before = this.shown
    this.shown = new Map()
  }

  draw(renderer: RendererBase, workbook: Workbook, text: string, box: FillBox, look: TextLook): void {
    const { width, height } = box
    const color = look.font?.color?.getRgb(workbook.theme) ?? 0
    const key = [text, width, height, look.font?.getKey(), color, look.isHeader, fontsVersion()].join('\n')
    const known = this.shown.get(key) ?? this.before.get(key)
    const inner = known ?? new InnerDrawing(this.outer, createText(text, box, color, look))
    this.shown.set(key, inner)
    inner.place(box).draw(renderer)
  }
}

function createText(
  text: string,
  { width, height }: FillBox,
  color: number,
  { font, isHeader = false, inset }: TextLook,
): GraphicObjectBase {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const shape = createShape('textRect', { x: 0, y: 0, width, height })
      drawingFields.deleted.put(shape, false)
      const [paragraph] = addTextContent(shape).content
      const props = new CRunProps({
        FontSize: font?.size ?? usualFontSize,
        Bold: font?.bold ?? isHeader,
        Italic: font?.italic,
        Unifill: solidFillFromRgb(...componentsOf(color)),
      })
      if (font?.name) props.FontFamily = fontNamed(font.name)
      if (isParagraph(paragraph)) paragraph.fill([createTextRun(text, props.share())])
      if (shape.textBody) textBodyFields.bodyPr.put(shape.textBody, isHeader ? headerFrame(inset) : itemFrame)
      return shape
    }),
  )
}

const oneLine = {
  ...{ anchor: TextAnchor.ctr, wrap: TextWrap.none },
  ...{ horzOverflow: HorizontalOverflow.clip, vertOverflow: VerticalOverflow.clip },
}
const itemFrame = new CTextBodyProps({ ...oneLine, lIns: 1.27, rIns: 0.635, tIns: 0, bIns: 0 }).share()
const headerFrame = (rIns: number | undefined): Readonly<CTextBodyProps> =>
  new CTextBodyProps({ ...oneLine, lIns: 2.54, rIns, tIns: 0.635, bIns: 0.635 }).share()
