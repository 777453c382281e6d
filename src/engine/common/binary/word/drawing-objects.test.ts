/*
 * Tests that drawings keep their content when a document is written to bytes and read again. Most
 * tests build a document from ready graphics, pass it through the file writer and reader, and
 * compare the drawings of the new document with the first ones. The test for copied text goes
 * through the copy writer and the paste reader instead. Pictures are kept outside the documents,
 * in state of the engine, so the engine is reset before each test, and once more between copying
 * and pasting.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { objectRegistry } from '../../base/object-registry'
import { resetEngine } from '../../base/reset-engine'
import { CFillSpec, CPictureFillSpec } from '../../drawing/format/fills'
import { CNvCommonProps } from '../../drawing/format/non-visual-properties'
import { schemeColor } from '../../drawing/format/colors'
import { placed, placedPicture } from '../../drawing/objects/drawings.test-model'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { setBlipFill } from '../../drawing/objects/picture/picture-fill-changes'
import { Shape } from '../../drawing/objects/shape/shape'
import { presetGeometry } from '../../drawing/geometry/preset-geometries'
import { addTextContent, createShape } from '../../drawing/objects/shape/shape-factory'
import { dataAddressOf, keepPictureData } from '../../images/user-pictures'
import { Document } from '../../../word/document/document'
import { Table } from '../../../word/tables/table'
import type { BlockElement } from '../../../word/text/block-element'
import {
  CDrawingPlacement,
  CParagraphDrawing,
  DrawingType,
  WrapKind,
} from '../../../word/text/floating/paragraph-drawing'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { CTextRun } from '../../../word/text/run/text-run'
import { DocyCopyWriter } from './docy-copy-writer'
import { readForPaste } from './paste-reader'
import { createTextRun } from '../../../word/text/fields/field-result'
import { textOf } from '../../drawing/objects/shape/shapes.test-model'
import { readDocyFile } from './docy-file-reader'
import { writeDocyFile } from './docy-file-writer'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Every graphic gets a holder of its own, and all holders share one run. The order of the
 * arguments is therefore the order in which the tests find the drawings again, and taking out that
 * single run removes them all.
 */
function documentWith(...graphics: readonly GraphicObjectBase[]): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  const [paragraph] = document.content
  if (!isParagraph(paragraph)) throw new Error('There is no paragraph')
  const run = new CTextRun()
  run.fill(
    graphics.map(graphic => {
      const drawing = new CParagraphDrawing()
      drawing.graphic = graphic
      return drawing
    }),
  )
  paragraph.fill([run])
  return document
}

/**
 * Reads into a fresh document, so what a test finds there has passed through the bytes. The engine
 * isn't reset in between, so pictures that were kept before are still known.
 */
function reopened(document: Document): Document {
  const opened = new Document()
  readDocyFile(writeDocyFile(document), opened)
  return opened
}

/**
 * Looks only at paragraphs directly in `content`. Drawings inside a table or a text box are not
 * found from outside, so a test has to pass the content of the cell itself. A holder without a
 * graphic gives an undefined entry.
 */
function drawingsOf({ content }: { readonly content: readonly BlockElement[] }): readonly unknown[] {
  const runs = content.filter(isParagraph).flatMap(paragraph => [...runsOf(paragraph)])
  return runs
    .flatMap(({ elements }) => elements)
    .flatMap(item => (item instanceof CParagraphDrawing ? item.graphic : []))
}

test('text boxes keep a table in their text, and a drawing in its cells', () => {
  const box = placed(createShape('rect', { x: 0, y: 0, width: 50, height: 30 }, { isWordShape: true }), { width: 50 })
  const text = addTextContent(box)
  const table = new Table(undefined, { rows: 1, columns: 2, grid: [20, 20] })
  // The table goes before the paragraph that the text already has, which is why the first element
  // of the reopened text box must be the table.
  text.putIn(0, [table])
  const inner = new CParagraphDrawing()
  inner.graphic = placedPicture({ width: 7 })
  const run = new CTextRun()
  run.fill([inner])
  const [cellText] = table.rows[0]!.cells[1]!.content.content
  if (isParagraph(cellText)) cellText.fill([run])

  const [shape] = drawingsOf(reopened(documentWith(box)))
  if (!(shape instanceof Shape)) throw new Error('There is no shape')
  const [copy] = shape.textBox?.content ?? []
  // If the first element isn't a table, the value is false instead of a number, so this one check
  // covers both the kind and the two cells.
  expect(copy instanceof Table && copy.rows[0]!.cells.length).toBe(2)
  const [picture] = copy instanceof Table ? drawingsOf(copy.rows[0]!.cells[1]!.content as never) : []
  expect(picture).toMatchObject({ kind: 'picture', parent: { drawingParentKind: 'text' } })
})

test('every drawing has its own id in the file, including copies', () => {
  const document = documentWith(placedPicture(), placedPicture(), placedPicture())
  const holders = (from: Document) =>
    drawingsOf(from).map(graphic => (graphic as GraphicObjectBase).parent as unknown as CParagraphDrawing)
  // The second and third holder now share id 7, as copies of a drawing do. The first one keeps
  // what it had.
  for (const copy of holders(document).slice(1)) copy.docPr = new CNvCommonProps({ id: 7, descr: 'A cat' }).share()
  const opened = reopened(document)
  const read = holders(opened).map(({ docPr }) => docPr)
  expect(new Set(read.map(props => props?.id)).size).toBe(3)
  // Of the two drawings with id 7, the earlier one keeps it. The later one gets another id, but
  // its description must survive.
  expect([read[1]?.id, read[2]?.descr]).toEqual([7, 'A cat'])
  // Ids that are already different must not change when the document is saved again.
  expect(holders(reopened(opened)).map(({ docPr }) => docPr?.id)).toEqual(read.map(props => props?.id))
})

test('a photo is stored once in the file, and is removed when no drawing shows it', () => {
  const data = `data:image/png;base64,${'A'.repeat(4000)}`
  const id = keepPictureData(data)!
  const pictures = [placedPicture(), placedPicture()]
  for (const picture of pictures) setBlipFill(picture, new CPictureFillSpec({ rasterImageId: id }))
  const document = documentWith(...pictures)
  const size = writeDocyFile(document).length
  // The address has 4022 characters, so the photo may add less than 12066 to the length of the
  // same document without it.
  expect(size).toBeLessThan(writeDocyFile(documentWith(placedPicture(), placedPicture())).length + 3 * data.length)

  const opened = reopened(document)
  const ids = drawingsOf(opened).map(drawing => (drawing as GraphicObjectBase).props.blipFill?.rasterImageId)
  expect(ids).toEqual([id, id])
  // Saving the reopened document again must neither lose the photo nor add a second one.
  expect(writeDocyFile(opened).length).toBe(size)

  const [paragraph] = opened.content
  if (isParagraph(paragraph)) paragraph.takeOut(0, 1)
  // Taking out the run removes both pictures. The file must shrink by more than the 4022
  // characters of the address, which fails if the photo stays behind.
  expect(writeDocyFile(opened).length).toBeLessThan(size - data.length)
})

test('copied text includes its pictures and text boxes', () => {
  const picture = placedPicture()
  const rasterImageId = keepPictureData('data:image/png;base64,AAAA')
  setBlipFill(picture, new CPictureFillSpec({ rasterImageId }))
  const box = placed(createShape('rect', { x: 0, y: 0, width: 50, height: 30 }, { isWordShape: true }), { width: 50 })
  const [inside] = addTextContent(box).content
  if (isParagraph(inside)) inside.fill([createTextRun('In the box')])
  const document = documentWith(picture, box)
  const writer = new DocyCopyWriter(document)
  writer.writeElements(document.content, true)
  const payload = writer.getPayload()
  // Another web page doesn't know the pictures of this one.
  resetEngine()
  installTestFonts('gg')
  const [pasted, pastedBox] = drawingsOf(readForPaste(payload)!)
  const id = (pasted as GraphicObjectBase).props.blipFill?.rasterImageId
  // Compares the data and not the id, because after the reset the picture is known only from the
  // payload.
  expect(dataAddressOf(id ?? '')).toBe('data:image/png;base64,AAAA')
  expect(pastedBox instanceof Shape && textOf(pastedBox)).toBe('In the box')
})

test('colours and pictures of the theme are kept each time the document is saved', () => {
  const document = documentWith()
  const { theme } = document
  theme.setSlotColor(0, schemeColor(3))
  const rasterImageId = keepPictureData('data:image/png;base64,AAAA')
  const picture = new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId }) })
  // The format scheme and the theme properties are both copied before they change, so the objects
  // that the theme held until now stay as they were.
  const fmtScheme = Object.assign(theme.props.fmtScheme.copy(), { bgFillStyleLst: [picture] })
  theme.props = Object.assign(theme.props.copy(), { fmtScheme }).share()
  const opened = reopened(document)
  // The second round shows that a theme that was read can be written again without loss.
  for (const { theme: read } of [opened, reopened(opened)]) expect(read.props.isEqual(theme.props)).toBe(true)
})

test('the outline for wrapping text is saved, and follows the shape when that changes', () => {
  const star = placed(createShape('star5', { x: 0, y: 0, width: 40, height: 40 }), { width: 40, height: 40 })
  const document = documentWith(star, placedPicture({ width: 10, height: 10 }))
  const holders = (from: Document) =>
    from.content
      .filter(isParagraph)
      .flatMap(paragraph => [...runsOf(paragraph)])
      .flatMap(({ elements }) => elements)
      .filter(element => element instanceof CParagraphDrawing)
  for (const drawing of holders(document)) {
    // Both drawings need a kind of wrapping that follows an outline, because the test reads their
    // wrap polygons.
    drawing.placement = new CDrawingPlacement({ DrawingType: DrawingType.Anchor, WrapKind: WrapKind.Tight }).share()
  }
  const [opened, other] = holders(reopened(document))
  const polygon = opened?.wrapPolygon
  // The star has five tips and five inner corners, so 10 points, and the picture has its 4
  // corners.
  expect([polygon?.relativePoints.length, polygon?.edited, other?.wrapPolygon?.relativePoints.length]).toEqual([
    10,
    false,
    4,
  ])
  const { graphic } = opened ?? {}
  if (!(graphic instanceof Shape)) throw new Error('There is no shape')
  shapeFields.geometry.set(graphic, presetGeometry('triangle'))
  // The shape is recalculated before the polygon, which takes its points from the shape. With the
  // new geometry, 10 points become the 3 of a triangle.
  graphic.recalculate()
  polygon?.calculate(graphic)
  expect(polygon?.calculatedPoints).toHaveLength(3)
})
