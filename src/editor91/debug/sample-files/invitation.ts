/*
 * Builds a document of six centred paragraphs in memory and returns it. The graphics come from
 * small builders and pass through `inLine`, which wraps a graphic in a text run of a given size,
 * so that paragraphs take them like ordinary text. `behindText` goes the same way and then swaps
 * the placement of the drawing. The document has to exist first, because the box and the group
 * take its theme.
 */
import { TextAnchor, ThemeColorSlot } from '../../../engine/common/base/constants/drawing-codes'
import { encodeBase64 } from '../../../engine/common/base/base64'
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { buildGroup } from '../../../engine/common/drawing/control/commands/grouping'
import { rgbColor, schemeColor } from '../../../engine/common/drawing/format/colors'
import {
  CEffectAlphaModFix,
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CLinearShade,
  CPictureFillSpec,
  solidFill,
  solidFillFromRgb,
} from '../../../engine/common/drawing/format/fills'
import { CLineSpec } from '../../../engine/common/drawing/format/lines'
import { CTextBodyProps } from '../../../engine/common/drawing/format/text-body-properties'
import { drawingFields, shapeFields } from '../../../engine/common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import { getPictureFill } from '../../../engine/common/drawing/objects/picture/image-ids'
import { setBlipFill } from '../../../engine/common/drawing/objects/picture/picture-fill-changes'
import { CPictureShape } from '../../../engine/common/drawing/objects/picture/picture-shape'
import { addTextContent, createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import { keepPictureData } from '../../../engine/common/images/user-pictures'
import { Document } from '../../../engine/word/document/document'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../../../engine/word/text/floating/drawing-position'
import {
  CDrawingExtent,
  CDrawingPlacement,
  CParagraphDrawing,
  DrawingType,
} from '../../../engine/word/text/floating/paragraph-drawing'
import { isParagraph } from '../../../engine/word/text/layout/paragraph-spacing'
import { CParagraphProps, Jc } from '../../../engine/word/text/props/paragraph-props'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { CTextRun } from '../../../engine/word/text/run/text-run'

/**
 * The view box of 48 by 24 has the same ratio of 2 to 1 as the 96 by 48 mm at which the picture is
 * placed, so the boat is not distorted.
 */
const boat = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="240" viewBox="0 0 48 24">
<path d="M0 0h48v24H0z" fill="#d5e8f7"/><circle cx="39" cy="6" r="3" fill="#f6c445"/>
<path d="M0 17q4-2 8 0t8 0 8 0 8 0 8 0 8 0v7H0z" fill="#3f7cac"/>
<path d="M14 15h20l-4 5H18z" fill="#8c3b2e"/><path d="M23 3v11h-8zm2 2v9h7z" fill="#fff"/></svg>`

const centred = new CParagraphProps({ Jc: Jc.Center }).share()

/**
 * Creates an invitation with drawings in its lines: a picture, a box with text, and a group. It also has a pale picture
 * behind the text, and letters with outlines and colour gradients.
 */
export function createInvitation(): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  runWithoutHistory(() => {
    const title = createTextRun('Summer at the harbour', new CRunProps({ FontSize: 20, Bold: true }).share())
    // Each inner list is the content of one paragraph. The sizes repeat those the shapes are built
    // with: the box is 70 by 22, and the group ends at 40 + 18 = 58. Change both places together,
    // because `inLine` overrides the size of the shape.
    const paragraphs = [
      [title],
      [inLine(picture(), 96, 48)],
      [createTextRun('We open the season.')],
      [inLine(box(document), 70, 22)],
      [createTextRun('Music', hollow), createTextRun(' '), createTextRun('and dancing', colourful)],
      [behindText(palePicture(), 96, 48), inLine(group(document), 58, 18)],
    ]
    // Takes out what a new document starts with; otherwise it would remain after the six
    // paragraphs, which go in at position 0.
    document.takeOut(0, document.content.length)
    document.putIn(
      0,
      paragraphs.map(items => {
        const paragraph = document.createParagraph()
        paragraph.pr = centred
        paragraph.fill(items)
        return paragraph
      }),
    )
  })
  return document
}

const stop = (pos: number, ...color: readonly [number, number, number]) =>
  new CGradientStop({ pos, color: rgbColor(...color) })
const sunset = new CGradientFillSpec({
  gsLst: [stop(0, 200, 30, 60), stop(100_000, 30, 80, 200)],
  lin: new CLinearShade({ angle: 0 }),
})
const letters = { FontSize: 30, Bold: true }
/**
 * White letters with a brown outline. The width is in EMU, of which 12,700 make one point.
 */
const hollow = new CRunProps({
  ...letters,
  TextFill: solidFillFromRgb(255, 255, 255),
  TextOutline: new CLineSpec({ w: 12_700, fill: solidFillFromRgb(140, 59, 46) }),
}).share()
const colourful = new CRunProps({ ...letters, TextFill: new CFillSpec({ fill: sunset }) }).share()

/**
 * Relies on `inLine` putting the drawing first in its run. The size set there stays; what changes
 * is the placement, which becomes an anchor behind the text.
 */
function behindText(graphic: GraphicObjectBase, Width: number, Height: number): CTextRun {
  const run = inLine(graphic, Width, Height)
  const [drawing] = run.elements
  if (drawing instanceof CParagraphDrawing) {
    // 57 from the left edge centres a picture 96 wide on a page of 210, since 57 + 96 + 57 = 210.
    // The negative vertical value starts the picture above its paragraph.
    drawing.placement = new CDrawingPlacement({
      DrawingType: DrawingType.Anchor,
      BehindDoc: true,
      PositionH: new CDrawingPositionH({ RelativeFrom: DrawingRelationH.page, Value: 57 }),
      PositionV: new CDrawingPositionV({ RelativeFrom: DrawingRelationV.paragraph, Value: -12 }),
    }).share()
  }
  return run
}

/** Returns a run that contains the drawing. `Width` and `Height` are in mm. */
export function inLine(graphic: GraphicObjectBase, Width: number, Height: number): CTextRun {
  // The frame is changed as a copy and then set through the field. The offset is zero because the
  // placement of the drawing, not the frame, decides where the graphic stands.
  const frame = graphic.props.spPr.xfrm.copy()
  shapeFields.xfrm.set(graphic, Object.assign(frame, { offX: 0, offY: 0, extX: Width, extY: Height }))
  drawingFields.deleted.set(graphic, false)
  const drawing = new CParagraphDrawing()
  drawing.graphic = graphic
  drawing.extent = new CDrawingExtent({ Width, Height }).share()
  const run = new CTextRun()
  run.fill([drawing])
  return run
}

/**
 * Starts from a new picture, so the boat in the second paragraph keeps its full colours. The
 * effect goes into a copy of the fill; 50,000 means 50 percent opacity. Without a picture fill,
 * the shape is returned unchanged.
 */
function palePicture(): CPictureShape {
  const shape = picture()
  const fill = getPictureFill(shape)?.copy()
  if (fill) setBlipFill(shape, Object.assign(fill, { effects: [new CEffectAlphaModFix({ amt: 50_000 })] }))
  return shape
}

/** Returns a group of three shapes, of which only the star has a fill. */
function group({ theme }: Document): GraphicObjectBase {
  const shapes = (['star5', 'bracePair', 'ellipse'] as const).map((preset, index) => {
    // Places the shapes at 0, 20 and 40. With a width of 18, that leaves gaps of 2.
    const shape = createShape(preset, { x: 20 * index, y: 0, width: 18, height: 18 }, { theme, isWordShape: true })
    // Without a style, an undefined fill below really means no fill; a style could supply one.
    drawingFields.style.set(shape, undefined)
    shapeFields.ln.set(shape, new CLineSpec({ w: 12_700, fill: solidFillFromRgb(60, 60, 60) }))
    shapeFields.fill.set(shape, index === 0 ? solidFillFromRgb(200, 30, 60) : undefined)
    // `inLine` sets this just for the graphic it gets, which is the group, so the members are
    // marked here.
    drawingFields.deleted.set(shape, false)
    return shape
  })
  return buildGroup(shapes) ?? shapes[0]!
}

function picture(): CPictureShape {
  const shape = new CPictureShape()
  const rasterImageId = keepPictureData(`data:image/svg+xml;base64,${encodeBase64(new TextEncoder().encode(boat))}`)
  setBlipFill(shape, new CPictureFillSpec({ rasterImageId }))
  return shape
}

function box({ theme }: Document): GraphicObjectBase {
  const shape = createShape('roundRect', { x: 0, y: 0, width: 70, height: 22 }, { theme, isWordShape: true })
  shapeFields.fill.set(shape, solidFill(schemeColor(ThemeColorSlot.accent1)))
  // Centres the text from top to bottom; `centred` does it from left to right.
  drawingFields.bodyPr.set(shape, new CTextBodyProps({ anchor: TextAnchor.ctr }))
  const [paragraph] = addTextContent(shape).content
  if (isParagraph(paragraph)) {
    paragraph.pr = centred
    paragraph.fill([createTextRun('Saturday, 6 June, at two', new CRunProps({ FontSize: 14 }).share())])
  }
  return shape
}
