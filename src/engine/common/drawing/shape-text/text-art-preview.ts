/** Previews of text art. The shapes that are drawn here belong to no document. */
import { applyingToAll } from '../../../word/blocks/container-selection'
import { addToParagraph } from '../../../word/blocks/container-typing'
import { createTextRun } from '../../../word/text/fields/field-result'
import { CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps } from '../../../word/text/props/run-props'
import { CTextPrItem } from '../../../word/text/run/text-pr-item'
import { TextAnchor } from '../../base/constants/drawing-codes'
import { millimetresPerPixel, millimetresPerPoint } from '../../base/constants/units'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import { platform, sizeCanvas } from '../../base/platform'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { whileExportingPicture } from '../../graphics/drawing-picture'
import type { ColorContext } from '../format/colors'
import { solidFillFromRgb } from '../format/fills'
import { CShapeProps } from '../format/shape-properties'
import { CTextBodyProps, CTextWarp } from '../format/text-body-properties'
import { CTransform2D } from '../format/transform'
import { presetGeometry } from '../geometry/preset-geometries'
import { CDrawingProps } from '../objects/drawing-props'
import { Shape } from '../objects/shape/shape'
import { createShapeText } from '../objects/shape/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from './shape-text-body'
import { textArtStyles } from './text-art-styles'

/** Side length of the square previews, in layout pixels. */
const side = 189
const sideMm = side * millimetresPerPixel

interface PreviewText {
  readonly lines: readonly string[]
  readonly look: Readonly<CRunProps>
  readonly prst?: string
}

/** Creates a white, square shape without an outline. Its text is centred. */
export function createTextArtPreviewShape(
  colorContext: ColorContext,
  { lines, look, prst }: PreviewText = { lines: [], look: new CRunProps() },
): Shape {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const content = createShapeText(text =>
        lines.map(line => {
          const paragraph = text.createParagraph()
          paragraph.pr = new CParagraphProps({ Jc: Jc.Center }).share()
          paragraph.fill([createTextRun(line, look)])
          return paragraph
        }),
      )
      const bodyPr = new CTextBodyProps({ lIns: 0, tIns: 0, rIns: 0, bIns: 0, anchor: TextAnchor.ctr })
      if (prst !== undefined) bodyPr.prstTxWarp = new CTextWarp({ prst })
      const shape = new Shape()
      const parent = { id: 'text art', drawingParentKind: 'sheet', colorContext, onDrawingChanged() {} } as const
      const xfrm = new CTransform2D({ offX: 0, offY: 0, extX: sideMm, extY: sideMm })
      const spPr = new CShapeProps({ xfrm, geometry: presetGeometry('rect'), fill: solidFillFromRgb(255, 255, 255) })
      const txBody = new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, content }))
      shape.props = new CDrawingProps({ parent, spPr, txBody, deleted: false }).share()
      shape.adoptText()
      shape.recalculate()
      return shape
    }),
  )
}

const formText = new CRunProps({ FontSize: 36, Unifill: solidFillFromRgb(0, 0, 0) }).share()
const wideFormText = Object.assign(formText.copy(), { Spacing: 4 * millimetresPerPoint }).share()

/** Sample texts of warps that need more letters or lines than the others to be recognised. */
const textsOfForms: Readonly<Record<string, readonly string[]>> = {
  textButton: ['abcde', 'Fghi', 'Jklmn'],
  textArchUp: ['abcdefg'],
  textArchDown: ['abcdefg'],
  textCircle: ['abcdefghijklmnop'],
  textButtonPour: ['abcde', 'abc', 'abcde'],
  textDeflateInflate: ['abcde', 'abcde'],
  textDeflateInflateDeflate: ['abcde', 'abcde', 'abcde'],
}
const wideForms: ReadonlySet<string> = new Set(['textButton', 'textArchUp', 'textArchDown', 'textCircle'])

/** Creates a shape with sample text that is bent by a preset warp, such as "textWave1". */
export function createTextArtPresetPreview(prst: string, colorContext: ColorContext): Shape {
  const look = wideForms.has(prst) ? wideFormText : formText
  return createTextArtPreviewShape(colorContext, { lines: textsOfForms[prst] ?? ['abcde'], look, prst })
}

const sampleText = new CRunProps({ FontSize: 109, RFonts: allFonts('Arial') }).share()

/** Creates the shape whose text shows each of the `textArtStyles` in turn. */
export function getTextArtStyleSample(colorContext: ColorContext): Shape {
  return createTextArtPreviewShape(colorContext, { lines: ['Ta'], look: sampleText })
}

/**
 * Draws a shape on a new canvas. `margin` is the fraction of the picture, from 0 to 1, that stays free on each side for
 * letters that extend beyond the shape.
 */
export function drawTextArtPreview(shape: Shape, margin = 0): HTMLCanvasElement {
  const canvas = platform.createCanvas(0, 0)
  sizeCanvas(canvas, side, side)
  const context = canvas.getContext('2d')
  const { width, height } = canvas
  if (context) {
    const shownMm = sideMm / (1 - 2 * margin)
    const graphics = new CanvasGraphics(context, { width, height, widthMm: shownMm, heightMm: shownMm })
    graphics.setOrigin(margin * width, margin * height)
    whileExportingPicture(() => shape.draw(graphics))
  }
  return canvas
}

/** Returns a picture of each of the `textArtStyles`, as data URLs. */
export function renderTextArtStylePreviews(colorContext: ColorContext): readonly string[] {
  const sample = getTextArtStyleSample(colorContext)
  const { textContent: text } = sample
  if (!text) return []
  return textArtStyles().map(({ Unifill, TextOutline }) => {
    runWithoutHistory(() => applyingToAll(text, () => addToParagraph(text, new CTextPrItem({ Unifill, TextOutline }))))
    sample.recalculate()
    return drawTextArtPreview(sample).toDataURL('image/png')
  })
}
