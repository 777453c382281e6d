/*
 * Builds a one-page style document of four centred paragraphs, two of which hold nothing but a
 * drawing. Each paragraph is first described as a list of items, and the drawings get there
 * wrapped in a text run, so that they flow like a character. The list then replaces whatever a new
 * document contains. The box needs the document before that, since its shape is created with the
 * document's theme.
 */
import { TextAnchor, ThemeColorSlot } from '../../engine/common/base/constants/drawing-codes'
import { encodeBase64 } from '../../engine/common/base/base64'
import { runWithoutHistory } from '../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { schemeColor } from '../../engine/common/drawing/format/colors'
import { CPictureFillSpec, solidFill } from '../../engine/common/drawing/format/fills'
import { CTextBodyProps } from '../../engine/common/drawing/format/text-body-properties'
import { CTransform2D } from '../../engine/common/drawing/format/transform'
import { drawingFields, shapeFields } from '../../engine/common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../engine/common/drawing/objects/graphic-object-base'
import { setBlipFill } from '../../engine/common/drawing/objects/picture-fill-changes'
import { CPictureShape } from '../../engine/common/drawing/objects/picture-shape'
import { addTextContent, createShape } from '../../engine/common/drawing/objects/shape-factory'
import { keepPictureData } from '../../engine/common/images/user-pictures'
import { Document } from '../../engine/word/document/document'
import { createTextRun } from '../../engine/word/text/fields/field-result'
import { CDrawingExtent, CParagraphDrawing } from '../../engine/word/text/floating/paragraph-drawing'
import { isParagraph } from '../../engine/word/text/layout/paragraph-spacing'
import { CParagraphProps, Jc } from '../../engine/word/text/props/paragraph-props'
import { CRunProps } from '../../engine/word/text/props/run-props'
import { CTextRun } from '../../engine/word/text/run/text-run'

/**
 * The view box is 48 by 24, the same two to one as the 96 by 48 mm the picture gets below, so the
 * boat is not distorted. The namespace has to stay, as an SVG used as image data is not read
 * without it.
 */
const boat = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="240" viewBox="0 0 48 24">
<path d="M0 0h48v24H0z" fill="#d5e8f7"/><circle cx="39" cy="6" r="3" fill="#f6c445"/>
<path d="M0 17q4-2 8 0t8 0 8 0 8 0 8 0 8 0v7H0z" fill="#3f7cac"/>
<path d="M14 15h20l-4 5H18z" fill="#8c3b2e"/><path d="M23 3v11h-8zm2 2v9h7z" fill="#fff"/></svg>`

/**
 * One props object for all the paragraphs, the one inside the box included. A change here moves
 * them all.
 */
const centred = new CParagraphProps({ Jc: Jc.Center }).share()

/** An invitation with drawings in its lines: a picture, and a box with text of its own. */
export function createInvitation(): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  runWithoutHistory(() => {
    const title = createTextRun('Summer at the harbour', new CRunProps({ FontSize: 20, Bold: true }).share())
    const paragraphs = [
      [title],
      [inLine(picture(), 96, 48)],
      [createTextRun('We open the season.')],
      [inLine(box(document), 70, 22)],
    ]
    // Empties the document before filling it, so that exactly the four paragraphs remain and no
    // initial one is left behind them.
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

/**
 * The size is stored twice, in the transform of the graphic and in the extent of the drawing
 * around it. Both come from the same two arguments and so cannot drift apart.
 */
function inLine(graphic: GraphicObjectBase, Width: number, Height: number): CTextRun {
  shapeFields.xfrm.set(graphic, new CTransform2D({ offX: 0, offY: 0, extX: Width, extY: Height }))
  drawingFields.deleted.set(graphic, false)
  const drawing = new CParagraphDrawing()
  drawing.graphic = graphic
  drawing.extent = new CDrawingExtent({ Width, Height }).share()
  const run = new CTextRun()
  run.fill([drawing])
  return run
}

function picture(): CPictureShape {
  const shape = new CPictureShape()
  // The base64 encoder works on bytes, hence the detour by UTF-8. The shape itself holds only the
  // id that the picture store hands back for this data URL.
  const rasterImageId = keepPictureData(`data:image/svg+xml;base64,${encodeBase64(new TextEncoder().encode(boat))}`)
  setBlipFill(shape, new CPictureFillSpec({ rasterImageId }))
  return shape
}

function box({ theme }: Document): GraphicObjectBase {
  // The same 70 by 22 is passed to inLine, which sets a new transform on the shape. Change the two
  // places together.
  const shape = createShape('roundRect', { x: 0, y: 0, width: 70, height: 22 }, { theme, isWordShape: true })
  // A scheme colour instead of fixed values, so the fill follows the theme.
  shapeFields.fill.set(shape, solidFill(schemeColor(ThemeColorSlot.accent1)))
  // Centres the text from top to bottom; from left to right the paragraph props do it.
  drawingFields.bodyPr.set(shape, new CTextBodyProps({ anchor: TextAnchor.ctr }))
  const [paragraph] = addTextContent(shape).content
  if (isParagraph(paragraph)) {
    paragraph.pr = centred
    paragraph.fill([createTextRun('Saturday, 6 June, at two', new CRunProps({ FontSize: 14 }).share())])
  }
  return shape
}
