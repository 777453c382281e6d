/** Developer page with drawings of many kinds, each beside a copy that was written to a file and read again. */

import { BinaryStreamReader } from '../../engine/common/base/binary-stream-reader'
import { runWithoutHistory } from '../../engine/common/base/history/run-without-history'
import { MemoryStream } from '../../engine/common/base/memory-stream'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { DrawingBinaryWriter } from '../../engine/common/base/records/attribute-block-records'
import { DrawingContentLoader } from '../../engine/common/binary/drawing/content-loader'
import { DrawingContentWriter } from '../../engine/common/binary/drawing/content-writer'
import { DocumentMedia } from '../../engine/common/binary/drawing/document-media'
import { createDefaultTheme } from '../../engine/common/drawing/format/default-theme'
import { CPictureFillSpec, CRelativeRect, solidFillFromRgb } from '../../engine/common/drawing/format/fills'
import { CNvCommonProps } from '../../engine/common/drawing/format/non-visual-properties'
import { CTextBodyProps, CTextWarp } from '../../engine/common/drawing/format/text-body-properties'
import { CTransform2D } from '../../engine/common/drawing/format/transform'
import type { DrawingParent } from '../../engine/common/drawing/objects/drawing-parent'
import {
  drawingFields,
  nonVisualFields,
  shapeFields,
  transformFields,
} from '../../engine/common/drawing/objects/drawing-props'
import { StaleAfter } from '../../engine/common/drawing/objects/drawing-staleness'
import type { GraphicObjectBase } from '../../engine/common/drawing/objects/graphic-object-base'
import { setBlipFill } from '../../engine/common/drawing/objects/picture/picture-fill-changes'
import { CPictureShape } from '../../engine/common/drawing/objects/picture/picture-shape'
import type { Shape } from '../../engine/common/drawing/objects/shape/shape'
import { addTextContent, createShape } from '../../engine/common/drawing/objects/shape/shape-factory'
import { addToGroup, CShapeGroup } from '../../engine/common/drawing/objects/shape/shape-group'
import { textBodyFields } from '../../engine/common/drawing/shape-text/shape-text-body'
import { CTableFrame } from '../../engine/common/drawing/objects/table-frame'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import { imageLoader } from '../../engine/common/images/image-loader'
import { keepPictureData } from '../../engine/common/images/user-pictures'
import { loadFontsForText } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { Table } from '../../engine/word/tables/table'
import { cellFields } from '../../engine/word/tables/row-cell-changes'
import { tableBorderFields } from '../../engine/word/tables/table-changes'
import { createTextRun } from '../../engine/word/text/fields/field-result'
import { isParagraph } from '../../engine/word/text/layout/paragraph-spacing'
import { CDocColor } from '../../engine/word/text/props/doc-color'
import { CRunProps } from '../../engine/word/text/props/run-props'
import { BorderValue, CBorder, CShading, ShdClear } from '../../engine/word/text/props/shading-border-measure'
import '../../engine/word/text/registrations'
import { element } from './support/text-page'

/** Parent of the drawings in one sample. */
class SamplePage implements DrawingParent {
  readonly id = objectRegistry.newId()
  readonly drawingParentKind = 'sheet'
  /**
   * The constant theme is declared below this class. That works because the field is filled only
   * when a page is constructed, and the first page is constructed after theme has its value.
   */
  readonly colorContext = { theme }

  constructor() {
    objectRegistry.register(this)
  }

  /**
   * Nothing has to happen here, since show() draws all samples anew and Sample.draw() marks each
   * drawing stale by itself.
   */
  onDrawingChanged(): void {}
}

/**
 * One theme object serves all the pages and shapes, so an original and its copy resolve theme
 * colours against the same values.
 */
const theme = createDefaultTheme()
/** Size of a sample, in mm. */
const size = { width: 50, height: 34 }

/**
 * Gives a drawing its position and size in mm and an optional turn in radians. It returns the same
 * drawing, so that calls can be nested. Fields of the child space must be set before the call,
 * because the transform is replaced as a whole.
 */
function place<Drawing extends GraphicObjectBase>(
  drawing: Drawing,
  [offX, offY, extX, extY]: readonly [number, number, number, number],
  rot?: number,
): Drawing {
  // Carries the child space over from the old transform. Without these four values the new
  // transform would lose them, and the children of a group would no longer be scaled into its
  // frame.
  const { chOffX, chOffY, chExtX, chExtY } = drawing.props.spPr.xfrm
  const xfrm = new CTransform2D({ offX, offY, extX, extY, chOffX, chOffY, chExtX, chExtY, rot })
  shapeFields.xfrm.set(drawing, xfrm)
  drawingFields.deleted.set(drawing, false)
  return drawing
}

/**
 * Makes a preset shape in a box given in mm as x, y, width and height. A text is optional, and an
 * empty one leaves the shape without text content.
 */
function shapeOf(preset: string, [x, y, width, height]: readonly [number, number, number, number], text = ''): Shape {
  const shape = createShape(preset, { x, y, width, height }, { theme })
  drawingFields.deleted.set(shape, false)
  // With an empty text the list is empty, so paragraph is undefined and the block below is
  // skipped.
  const [paragraph] = text === '' ? [] : addTextContent(shape).content
  if (isParagraph(paragraph)) {
    // The run below gets the same shared properties as the paragraph mark, so both have the font
    // size 10.
    paragraph.markPr = new CRunProps({ FontSize: 10 }).share()
    paragraph.fill([createTextRun(text, paragraph.markPr)])
  }
  return shape
}

/**
 * Paints 36 squares in a grid of 6 by 6 and returns the id under which the picture data is kept.
 * Each square has a hue of its own, so a picture that is cropped or placed differently shows up in
 * the pixel count. For i = 7 the square is at 20, 20 with hue 70.
 */
function picture(): string {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = 120
  const context = canvas.getContext('2d')
  for (let i = 0; context && i < 36; i++) {
    context.fillStyle = `hsl(${i * 10} 70% 60%)`
    context.fillRect((i % 6) * 20, Math.floor(i / 6) * 20, 20, 20)
  }
  return keepPictureData(canvas.toDataURL()) ?? ''
}

function croppedPhoto(id: string): GraphicObjectBase {
  const photo = place(new CPictureShape(), [8, 4, 30, 24])
  const srcRect = new CRelativeRect({ l: 20, t: 10, r: 90, b: 70 })
  // The fill refers to the picture only by its id, so the data must have been kept by picture()
  // before.
  setBlipFill(photo, new CPictureFillSpec({ rasterImageId: id, srcRect }))
  return photo
}

/**
 * Builds a turned group whose child space differs in scale from its frame. The space of 40 by 40
 * is shown in 26 by 22 mm, so widths shrink by 0.65 and heights by 0.55. The cloud, 26 by 24 in
 * the child space, becomes 16.9 by 13.2 mm.
 */
function turnedGroup(): GraphicObjectBase {
  const group = new CShapeGroup()
  const { chOffX, chOffY, chExtX, chExtY } = transformFields
  // The child space is set before place() is called, because place() copies it from the present
  // transform into the new one.
  for (const [field, value] of [[chOffX, 0] as const, [chOffY, 0] as const]) field.set(group, value)
  for (const field of [chExtX, chExtY]) field.set(group, 40)
  place(group, [12, 6, 26, 22], Math.PI / 8)
  // Boxes of the children are in the child space, not in mm of the page. The rectangle added next
  // ends at 22 + 18 = 40 and 20 + 20 = 40, exactly at the corner of that space.
  addToGroup(group, shapeOf('cloud', [0, 0, 26, 24], 'Group'))
  addToGroup(group, shapeOf('rect', [22, 20, 18, 20]))
  return group
}

/**
 * Builds two shapes and a connector that is tied to both by their ids. The box of the connector
 * agrees with the ties: it starts at 17, 8, the middle of the right side of the ellipse, and ends
 * at 32, 25, the middle of the left side of the rectangle.
 */
function attachedConnector(): readonly GraphicObjectBase[] {
  const ends = [shapeOf('ellipse', [3, 3, 14, 10]), shapeOf('rect', [32, 20, 14, 10])]
  const connector = shapeOf('bentConnector3', [17, 8, 15, 17])
  // The ties are written into a copy, which then goes through the field setter, so the properties
  // in use are not altered in place.
  const ties = connector.props.nonVisual.cNvCxnSpPr.copy()
  Object.assign(ties, { stCxnId: ends[0]?.id, stCxnIdx: 6, endCxnId: ends[1]?.id, endCxnIdx: 1 })
  nonVisualFields.cNvCxnSpPr.set(connector, ties)
  // The connector comes first, so it is drawn beneath its two ends. It is also written to the
  // stream before the shapes whose ids it holds.
  return [connector, ...ends]
}

function styledTable(): GraphicObjectBase {
  // Three columns of 14 mm make 42 mm, the same width that the frame gets at the end.
  const table = new Table(undefined, { rows: 3, columns: 3, grid: [14, 14, 14], presentation: true })
  const line = new CBorder({ Value: BorderValue.Single, Size: 0.3, Color: new CDocColor({ r: 79, g: 129, b: 189 }) })
  for (const side of Object.values(tableBorderFields)) side.put(table, line.share())
  const [first] = table.rows
  // One cell leaves the first row, since its first cell is about to span two columns. The row
  // still fills the grid: 2 + 1 = 3.
  first?.takeOut(2, 1)
  const [wide] = first?.cells ?? []
  if (wide) {
    cellFields.GridSpan.set(wide, 2)
    cellFields.Shd.set(wide, new CShading({ Value: ShdClear, Unifill: solidFillFromRgb(214, 228, 245) }))
  }
  // The cells are collected after the first row was changed, so the cell taken out gets no text.
  for (const { content } of table.rows.flatMap(({ cells }) => cells)) {
    const [paragraph] = content.content
    if (isParagraph(paragraph)) paragraph.fill([createTextRun('Cell', new CRunProps({ FontSize: 8 }).share())])
  }
  const frame = new CTableFrame()
  drawingFields.table.set(frame, table)
  return place(frame, [4, 3, 42, 10])
}

function archedText(): GraphicObjectBase {
  const shape = shapeOf('textRect', [5, 5, 40, 24], 'Text on an arch')
  // These properties replace the whole set of the text body, so whatever is not given here falls
  // back to what a new CTextBodyProps holds.
  const body = new CTextBodyProps({ prstTxWarp: new CTextWarp({ prst: 'textArchUp' }) })
  if (shape.textBody) textBodyFields.bodyPr.set(shape.textBody, body)
  return shape
}

/** Returns a frame whose content is of an unknown kind. */
function unknownDrawing(page: DrawingParent): GraphicObjectBase | undefined {
  const stream = new MemoryStream()
  const writer = new DrawingBinaryWriter(stream)
  // The record is put together by hand: an empty attribute block, then one child holding a string.
  // Reading it back below is what yields the drawing.
  writer.startRecord(5)
  writer.startAttributes()
  writer.endAttributes()
  writer.writeChild(99, stream, () => stream.writeString('a chart'))
  writer.endRecord()
  const chart = new DrawingContentLoader().readDrawingObject(new BinaryStreamReader(stream.getData()), stream.pos, page)
  if (!chart) return undefined
  // The name is set after reading, because the record above contains none.
  nonVisualFields.cNvPr.set(chart, new CNvCommonProps({ name: 'Sales of a year' }))
  return place(chart, [5, 4, 40, 26])
}

/**
 * Writes all drawings into one stream and reads them back as new objects that belong to a page of
 * their own. The drawings of a sample go through together, so that those which refer to each other
 * stay in one file.
 */
function copyThroughFile(drawings: readonly GraphicObjectBase[]): readonly GraphicObjectBase[] {
  const writer = new DrawingContentWriter()
  const stream = new MemoryStream()
  // Notes where each drawing ends, because the loader must be told its length. With ends at 120
  // and 300 the lengths are 120 and 300 - 120 = 180.
  const ends = drawings.map(drawing => {
    writer.writeDrawing(stream, drawing)
    return stream.pos
  })
  const reader = new BinaryStreamReader(stream.getData())
  const media = new DocumentMedia()
  // The numbers and addresses of the media are asked for once all drawings are written, and they
  // are filled in before the first drawing is read.
  for (const [number, address] of writer.end()) media.add(number, address)
  const loader = new DrawingContentLoader({ media })
  const page = new SamplePage()
  // A drawing that cannot be read is dropped from the list. Its place in the copy then stays blank
  // and is counted among the differing pixels.
  const copies = ends.flatMap((end, i) => loader.readDrawing(reader, end - (ends[i - 1] ?? 0), page) ?? [])
  loader.end()
  return copies
}

/**
 * Stands in for the pixels of a canvas that has no 2D context.
 */
const none = new Uint32Array()

/**
 * Shows one list of drawings twice, the originals on the left canvas and their copies on the right
 * one. The copies are made once, in the constructor, while draw() can run as often as fonts or
 * pictures arrive.
 */
class Sample {
  readonly section = document.createElement('section')
  private readonly sides: readonly (readonly [HTMLCanvasElement, readonly GraphicObjectBase[]])[]

  constructor(drawings: readonly GraphicObjectBase[]) {
    const page = new SamplePage()
    // The parent supplies the colour context, so it is set before the drawings are written and
    // drawn.
    for (const drawing of drawings) drawingFields.parent.set(drawing, page)
    // The order matters: draw() takes the first side as the original and the second as the copy.
    this.sides = [drawings, copyThroughFile(drawings)].map(shownDrawings => [
      document.createElement('canvas'),
      shownDrawings,
    ])
    this.section.append(...this.sides.map(([canvas]) => canvas))
  }

  /** Draws the originals and their copies, and returns the number of pixels that differ. */
  draw(): number {
    const [original = none, copied] = this.sides.map(([canvas, drawings]) => {
      // Pixels per mm, chosen so that a sample takes half the width of the view. At a width of
      // 1000 this is 1000 / 2 / 50 = 10, and each canvas becomes 499 by 340.
      const scale = element('view').clientWidth / 2 / size.width
      sizeCanvas(canvas, size.width * scale - 1, size.height * scale)
      const context = canvas.getContext('2d')
      if (!context) return none
      const { width, height } = canvas
      const graphics = new CanvasGraphics(context, { width, height, widthMm: size.width, heightMm: size.height })
      for (const drawing of drawings) {
        // Texts are measured again, because their fonts are loaded later.
        for (const paragraph of drawing.getParagraphs?.() ?? []) paragraph.parent?.onElementChanged(paragraph)
        // Everything computed earlier is discarded, then computed again, then drawn. Drawing
        // without the first two steps would use a layout made before the fonts were there.
        drawing.markStale(StaleAfter.Everything)
        drawing.recalculate()
        drawing.draw(graphics)
      }
      // Four bytes of colour and opacity are seen as one number, so a pixel needs a single
      // comparison.
      return new Uint32Array(context.getImageData(0, 0, width, height).data.buffer)
    })
    // If the copy has no pixels at all, each pixel of the original counts as different. If the
    // original has none, the count is 0.
    return original.reduce((count, pixel, i) => count + Number(pixel !== copied?.[i]), 0)
  }
}

installPlatform(pagePlatform)
const photo = picture()
/**
 * The drawings are built with the same setters that edits use, and building the samples is not
 * meant to be undone.
 */
const samples = runWithoutHistory(() => {
  const star = shapeOf('star5', [8, 2, 34, 30], 'Star')
  shapeFields.fill.set(star, solidFillFromRgb(235, 150, 65))
  const chart = unknownDrawing(new SamplePage())
  const drawings = [
    [star],
    [croppedPhoto(photo)],
    [turnedGroup()],
    attachedConnector(),
    [styledTable()],
    [archedText()],
  ]
  // Without a chart the last sample is simply empty, with two blank canvases that do not differ.
  return [...drawings, chart ? [chart] : []].map(sampleDrawings => new Sample(sampleDrawings))
})
element('view').append(...samples.map(({ section }) => section))

/**
 * Can run several times: when the fonts are loaded, when the picture arrives and when the font
 * settings ask for a refresh. Each run draws all samples and replaces the count, so an early
 * number is only provisional.
 */
function show(): void {
  const differing = runWithoutHistory(() => samples.map(sample => sample.draw())).reduce((sum, count) => sum + count, 0)
  element('state').textContent = differing === 0 ? 'No pixel differs' : `${differing} pixels differ`
}

const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
// The settings say where the fonts are, so they come before the request for fonts at the end.
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: show })
imageLoader.request(photo, show)
loadFontsForText('', show)
