/*
 * Draws the header and button texts of a slicer as text shapes and keeps these shapes from one
 * drawing to the next, so that they needn't be built again. Each drawing has to start with
 * `beginDrawing`, which turns the current texts into the previous ones. `draw` then looks for a
 * matching shape in both sets, creates one if there is none, moves it to its box and paints it.
 * The shapes belong to the outer drawing, whose transform decides together with the box whether a
 * text must be placed again.
 */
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
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import { addTextContent, createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { drawTextBody } from '../../../common/drawing/shape-text/shape-text-drawing'
import { textBodyFields } from '../../../common/drawing/shape-text/shape-text-body'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import type { CellFont } from '../../format/cell-font'
import type { Workbook } from '../../model/workbook'
import { componentsOf } from './slicer-style'

/** Default font size, in points. */
const usualFontSize = 11

/** Largest total inset of a text, without the right inset of the header, in mm. */
const usualInsets = 2.54

/**
 * Fields missing from the font are filled in by `createText`: size 11, and bold for headers only.
 */
interface TextLook {
  readonly font: Readonly<CellFont> | undefined
  readonly isHeader?: boolean
  /** Right inset, in mm. */
  readonly inset?: number
}

/** A text with the place where it was last drawn. */
interface PlacedText {
  readonly shape: Shape
  readonly inner: InnerDrawing
  /**
   * Undefined until the first call of `place`, which therefore can't skip a new text.
   */
  box: FillBox | undefined
  transform: Readonly<Matrix2D> | undefined
}

/** Visible texts of a slicer. They are shapes, because these handle fonts, scripts and texts that are too long. */
export class SlicerTexts {
  private readonly outer: GraphicObjectBase
  /**
   * Texts of the current drawing by key. If A and B are drawn first and only A the next time, B
   * stays in `before` during that drawing and is gone after the following `beginDrawing`.
   */
  private shown = new Map<string, PlacedText>()
  private before = new Map<string, PlacedText>()

  constructor(outer: GraphicObjectBase) {
    this.outer = outer
  }

  /** Starts a new drawing. Texts that aren't drawn again before the next start are dropped. */
  beginDrawing(): void {
    this.before = this.shown
    this.shown = new Map()
  }

  draw(renderer: RendererBase, workbook: Workbook, text: string, box: FillBox, look: TextLook): void {
    const { width, height } = box
    const color = look.font?.color?.getRgb(workbook.theme) ?? 0
    // Contains what requires another shape when it changes. The colour is listed besides the font
    // because it is resolved with the theme. The position is left out, so a scrolled button keeps
    // its shape and is only moved.
    const key = [text, width, height, look.font?.getKey(), color, look.isHeader, fontsVersion()].join('\n')
    const placed = this.shown.get(key) ?? this.before.get(key) ?? this.create(text, box, color, look)
    this.shown.set(key, placed)
    // Must come directly before the drawing: two buttons with equal text, size and look share one
    // shape, which is moved from one box to the other in between.
    this.place(placed, box, look.inset ?? 0)
    drawTextBody(placed.shape, renderer)
  }

  private create(text: string, box: FillBox, color: number, look: TextLook): PlacedText {
    const shape = createText(text, box, color, look)
    return { shape, inner: new InnerDrawing(this.outer, shape), box: undefined, transform: undefined }
  }

  /** Moves a text to its box, unless neither the box nor the slicer has moved since the last drawing. */
  private place(placed: PlacedText, box: FillBox, inset: number): void {
    const { transform } = this.outer
    // The transform is compared by identity, so a move of the slicer is noticed only if it has got
    // a new matrix object. Width and height needn't be compared, because they are part of the key.
    if (placed.transform === transform && placed.box?.x === box.x && placed.box.y === box.y) return
    placed.inner.place(box)
    placed.box = box
    placed.transform = transform
    // Texts that fit aren't clipped, because clipping takes longer than drawing a short text.
    const { shownText } = placed.shape
    // In a header 40 mm wide with an inset of 10 mm, texts up to 40 - 10 - 2.54 = 27.46 mm lose
    // their clip. Buttons have insets of only 1.905 mm in total, so a text that barely fits can
    // stay clipped, which costs time but hides nothing.
    if (shownText && shownText.measured.width <= box.width - inset - usualInsets) shownText.clip = undefined
  }
}

function createText(
  text: string,
  { width, height }: FillBox,
  color: number,
  { font, isHeader = false, inset }: TextLook,
): Shape {
  // These shapes arise while drawing and aren't part of the document, so the whole construction
  // runs inside both wrappers.
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const shape = createShape('textRect', { x: 0, y: 0, width, height })
      drawingFields.deleted.put(shape, false)
      const [paragraph] = addTextContent(shape).content
      // Defaults apply to undefined fields only: a header font with `bold` set to false stays
      // regular.
      const { size = usualFontSize, bold = isHeader, italic } = font ?? {}
      // The fields ending in CS repeat the values for complex scripts such as Arabic, which would
      // otherwise not follow the font of the slicer.
      const props = new CRunProps({
        FontSize: size,
        FontSizeCS: size,
        Bold: bold,
        BoldCS: bold,
        Italic: italic,
        ItalicCS: italic,
        Unifill: solidFillFromRgb(...componentsOf(color)),
      })
      if (font?.name) props.FontFamily = fontNamed(font.name)
      if (isParagraph(paragraph)) paragraph.fill([createTextRun(text, props.share())])
      if (shape.textBody) textBodyFields.bodyPr.put(shape.textBody, isHeader ? headerFrame(inset) : itemFrame)
      return shape
    }),
  )
}

/**
 * Shared by buttons and headers: one vertically centred line without wrapping, cut off at the box
 * if it is too long.
 */
const oneLine = {
  anchor: TextAnchor.ctr,
  wrap: TextWrap.none,
  horzOverflow: HorizontalOverflow.clip,
  vertOverflow: VerticalOverflow.clip,
}
const itemFrame = new CTextBodyProps({ ...oneLine, lIns: 1.27, rIns: 0.635, tIns: 0, bIns: 0 }).share()
/**
 * Built for each header text because the right inset varies, whereas all buttons share
 * `itemFrame`.
 */
const headerFrame = (rIns: number | undefined): Readonly<CTextBodyProps> =>
  new CTextBodyProps({ ...oneLine, lIns: 2.54, rIns, tIns: 0.635, bIns: 0.635 }).share()
