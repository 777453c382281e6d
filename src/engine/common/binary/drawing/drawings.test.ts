import { beforeEach, describe, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { History, useHistory } from '../../base/history/history'
import { slideJump } from '../../base/links'
import { MemoryStream } from '../../base/memory-stream'
import { NeedsCode, runWithCode, withoutWaiting } from '../../base/needs-code'
import { DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { bool, string } from '../../base/records/records'
import { platform } from '../../base/platform'
import { resetEngine } from '../../base/reset-engine'
import { CFillSpec, CPictureFillSpec, CRelativeRect, noFill, solidFillFromRgb } from '../../drawing/format/fills'
import { CMediaRecord, CNvApplicationProps } from '../../drawing/format/non-visual-properties'
import { CColorMapping } from '../../drawing/format/color-mapping'
import { CDrawingTheme, CExtraColorScheme, CThemeColorScheme, CThemeProps } from '../../drawing/format/theme'
import { CLineSpec } from '../../drawing/format/lines'
import { CSignatureLine } from '../../drawing/format/signature-line'
import { getLock, setLock } from '../../drawing/objects/drawing-locks'
import { CEmbeddedObjectShape } from '../../drawing/objects/embedded-object'
import { Shape } from '../../drawing/objects/shape/shape'
import { CHyperlinkSpec } from '../../drawing/format/hyperlink'
import { CTransform2D } from '../../drawing/format/transform'
import { drawingFields, nonVisualFields, shapeFields, transformFields } from '../../drawing/objects/drawing-props'
import { placed, placedGroup, placedPicture, TestPage } from '../../drawing/objects/drawings.test-model'
import { GeometryBuilder } from '../../drawing/geometry/geometry'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { CPictureShape } from '../../drawing/objects/picture/picture-shape'
import { setBlipFill } from '../../drawing/objects/picture/picture-fill-changes'
import { addToGroup, CShapeGroup } from '../../drawing/objects/shape/shape-group'
import { shapeWith, textOf } from '../../drawing/objects/shape/shapes.test-model'
import { CTableFrame } from '../../drawing/objects/table-frame'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { CSimpleField } from '../../../word/text/containers/simple-field'
import { createTextRun } from '../../../word/text/fields/field-result'
import { CTextRun } from '../../../word/text/run/text-run'
import { Table } from '../../../word/tables/table'
import { cellFields } from '../../../word/tables/row-cell-changes'
import { CellMerge } from '../../../word/text/props/cell-props'
import { CRunProps } from '../../../word/text/props/run-props'
import type { CWordStyleProps } from '../../../word/text/styles/style-props'
import { buildDefaultTableStyle } from '../../../word/text/styles/built-in-table-styles'
import { styleFields } from '../../../word/text/styles/style-changes'
import { WordStyle } from '../../../word/text/styles/word-style'
import { rgbColor } from '../../drawing/format/colors'
import { registerCharts } from '../charts/frame-content'
import { borderOfLine, lineOfBorder } from './cell-records'
import { DrawingContentLoader } from './content-loader'
import { DrawingContentWriter } from './content-writer'
import { DocumentMedia } from './document-media'
import { RandomDrawings, read, written } from './drawings.test-model'
import { registerFrameContent, registerLaterFrameContent } from './frame-records'
import { drawingLink, textLink } from './hyperlink-records'
import { ReadPictureNames } from './image-references'
import { KeptItem } from './kept-item'
import { KeptDrawing } from './kept-drawing'

registerCharts()

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Reads bytes according to the published file layout, independently of the code that wrote them. */
class Walker {
  readonly view: DataView
  at: number
  readonly end: number

  constructor(view: DataView, at = 0, end = view.byteLength) {
    this.view = view
    this.at = at
    this.end = end
  }

  static of(bytes: Uint8Array): Walker {
    return new Walker(new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength))
  }

  byte(): number {
    return this.view.getUint8(this.at++)
  }

  int(): number {
    this.at += 4
    return this.view.getInt32(this.at - 4, true)
  }

  text(): string {
    const units = Array.from({ length: this.int() / 2 }, () => this.byte() + 256 * this.byte())
    return String.fromCharCode(...units)
  }

  /**
   * Reads attributes by their numbers. `kinds` has a letter for each number: b for a byte, i for an integer, s for
   * text.
   */
  attributes(kinds: string): Readonly<Record<number, number | string>> {
    expect(this.byte()).toBe(0xfa)
    const values: Record<number, number | string> = {}
    for (let index = this.byte(); index !== 0xfb; index = this.byte()) {
      const kind = kinds[index]
      values[index] = kind === 's' ? this.text() : kind === 'b' ? this.byte() : this.int()
    }
    return values
  }

  /** Returns the records up to the end. */
  records(): readonly (readonly [type: number, body: Walker])[] {
    const records: [number, Walker][] = []
    while (this.at < this.end) {
      const type = this.byte()
      const length = this.int()
      records.push([type, new Walker(this.view, this.at, this.at + length)])
      this.at += length
    }
    return records
  }

  child(type: number): Walker {
    const found = new Walker(this.view, this.at, this.end).records().find(([recordType]) => recordType === type)
    if (!found) throw new Error(`There is no record ${type}`)
    return found[1]
  }
}

/** Returns the record of the drawing itself, without the two records around it. */
function recordOf(drawing: GraphicObjectBase): readonly [type: number, body: Walker] {
  const [bytes] = written([drawing])
  return Walker.of(bytes!).records()[0]![1].records()[0]![1].records()[0]!
}

describe('records for other programs', () => {
  test('contain the position, rotation and fill of a rectangle', () => {
    const shape = shapeWith('', { box: [1, 2, 30, 40] })
    transformFields.rot.set(shape, Math.PI / 2)
    drawingFields.useBgFill.set(shape, true)
    const [type, body] = recordOf(shape)
    expect([type, body.attributes('b')]).toEqual([1, { 0: 1 }])
    const props = body.child(1)
    props.attributes('b')
    expect(props.child(0).attributes('iiiiiiiibbi')).toEqual({
      0: 36_000,
      1: 72_000,
      2: 1_080_000,
      3: 1_440_000,
      10: 5_400_000,
    })
    expect(props.child(1).child(1).attributes('s')).toEqual({ 0: 'rect' })
  })

  test('contain a rectangular outline for a picture with a line', () => {
    const picture = placedPicture()
    shapeFields.ln.set(picture, new CLineSpec({ fill: solidFillFromRgb(1, 2, 3) }))
    const props = recordOf(picture)[1].child(2)
    props.attributes('b')
    expect(props.child(1).child(1).attributes('s')).toEqual({ 0: 'rect' })
  })

  test('contain each command of a path inside an empty outer record', () => {
    const shape = shapeWith('')
    const outline = new GeometryBuilder()
      .startPath({ pathW: 10, fill: 'none' })
      .addPathCommand(1, 3, 'x1')
      .addPathCommand(6)
    shapeFields.geometry.set(shape, outline.build())
    const [, body] = recordOf(shape)
    body.attributes('b')
    const props = body.child(1)
    props.attributes('b')
    const paths = props.child(1).child(2).child(4)
    expect(paths.int()).toBe(1)
    const path = paths.records()[0]![1]
    expect(path.attributes('bbibi')).toEqual({ 1: 4, 4: 10 })
    const commands = path.child(0)
    expect(commands.int()).toBe(2)
    const [move, close] = commands.records().map(([, element]) => element.records()[0]!)
    expect([move![0], move![1].attributes('ss')]).toEqual([1, { 0: '3', 1: 'x1' }])
    expect([close![0], close![1].end - close![1].at]).toEqual([3, 0])
  })

  test('contain a cell for each column of a table, even where a wide cell covers it', () => {
    const frame = tableFrame(2, 3)
    const [first, second] = frame.table!.rows
    first!.takeOut(2, 1)
    cellFields.GridSpan.set(first!.cells[0]!, 2)
    cellFields.VMerge.set(second!.cells[2]!, CellMerge.Continue)
    const [type, body] = recordOf(frame)
    expect([type, body.attributes('')]).toEqual([5, {}])
    const rows = body.child(2).child(2)
    expect(rows.int()).toBe(2)
    const spans = rows.records().map(([, row]) => {
      row.attributes('i')
      const cells = row.child(0)
      cells.int()
      return cells.records().map(([, cell]) => cell.attributes('siibb'))
    })
    expect(spans).toEqual([
      [{ 2: 2 }, { 3: 1 }, { 1: 2 }],
      [{}, {}, { 4: 1 }],
    ])
  })
})

function tableFrame(rows: number, columns: number): CTableFrame {
  const frame = new CTableFrame()
  const grid = Array.from({ length: columns }, () => 20)
  drawingFields.table.set(frame, new Table(undefined, { rows, columns, grid, presentation: true }))
  return placed(frame, { width: 20 * columns }, new TestPage())
}

test('a table cell with an id from another program keeps its other properties', () => {
  const stream = new MemoryStream()
  const writer = new DrawingBinaryWriter(stream)
  const writeCell = (): void => {
    writer.startAttributes()
    writer.writeAttribute(0, string, 'cell 1')
    writer.writeAttribute(4, bool, true)
    writer.endAttributes()
  }
  const writeRow = (): void => {
    writer.startAttributes()
    writer.endAttributes()
    writer.writeArray(0, [0], writeCell)
  }
  writer.startRecord(5)
  writer.startAttributes()
  writer.endAttributes()
  writer.writeChild(2, stream, () => writer.writeArray(2, [0], writeRow))
  writer.endRecord()
  const frame = new DrawingContentLoader().readDrawingObject(new BinaryStreamReader(stream.getData()), stream.pos)
  expect(frame instanceof CTableFrame && frame.table!.rows[0]!.cells[0]!.getVMerge()).toBe(CellMerge.Continue)
})

test('a cell border without a width gets the default width', () => {
  const border = borderOfLine(new CLineSpec({ fill: solidFillFromRgb(1, 2, 3) }))
  expect(lineOfBorder(border)?.w).toBeCloseTo(12_700)
})

test('the extra colour schemes of a theme are kept, with and without a colour mapping', () => {
  const clrScheme = new CThemeColorScheme({ name: 'Mine', accent1: rgbColor(1, 2, 3), lt2: rgbColor(4, 5, 6) })
  const extraClrSchemeLst = [
    new CExtraColorScheme({ clrScheme }),
    new CExtraColorScheme({ clrScheme, clrMap: new CColorMapping({ bg1: 12 }) }),
  ]
  const stream = new MemoryStream()
  new DrawingContentWriter().writeTheme(stream, new CDrawingTheme(new CThemeProps({ extraClrSchemeLst })))
  const bytes = stream.getData()
  const theme = Walker.of(bytes).records()[0]![1]
  theme.attributes('sb')
  const schemes = theme.child(4)
  expect(schemes.int()).toBe(2)
  expect(schemes.records()[0]![1].attributes('s')).toEqual({ 0: 'Mine' })
  const props = new DrawingContentLoader().readTheme(new BinaryStreamReader(bytes), bytes.length)
  expect(props?.extraClrSchemeLst?.map(scheme => scheme.toObject())).toEqual(
    extraClrSchemeLst.map(scheme => scheme.toObject()),
  )
})

test('a table keeps its merged cells and its diagonal borders', () => {
  const frame = tableFrame(2, 3)
  frame.table!.rows[0]!.takeOut(2, 1)
  cellFields.GridSpan.set(frame.table!.rows[0]!.cells[0]!, 2)
  cellFields.VMerge.set(frame.table!.rows[1]!.cells[2]!, CellMerge.Continue)
  // A diagonal border, which table cells here don't support.
  const diagonal = [4, 2, 0, 0, 0, 0xfa, 0xfb]
  const crossed = frame.table!.rows[1]!.cells[0]!
  crossed.pr = Object.assign(crossed.pr.copy(), { unread: Uint8Array.from(diagonal) }).share()
  const records = written([frame])
  expect(Buffer.from(records[0]!).includes(Buffer.from(diagonal))).toBe(true)
  const [copy] = read(records)
  const rows = copy instanceof CTableFrame ? copy.table!.rows : []
  const cells = rows.map(row => row.cells.map(cell => [cell.getGridSpan(), cell.getVMerge()]))
  const { Restart, Continue } = CellMerge
  expect(cells).toEqual([
    [
      [2, Restart],
      [1, Restart],
    ],
    [
      [1, Restart],
      [1, Restart],
      [1, Continue],
    ],
  ])
  expect(written([copy!])).toEqual(records)
})

test.each(['grid', 'coloredText', 'filledHeaders'] as const)('a table style keeps all its parts: %s', look => {
  const style = new WordStyle()
  styleFields.Name.set(style, 'A "fine" & light grid')
  buildDefaultTableStyle(style, look, [rgbColor(1, 2, 3), rgbColor(4, 5, 6)])
  styleFields.TextPr.set(style, style.props.TextPr.copy().merge(new CRunProps({ Italic: true })))
  const write = (id: string, props: CWordStyleProps): Uint8Array => {
    const stream = new MemoryStream()
    new DrawingContentWriter().writeTableStyle(stream, id, props)
    return stream.getData()
  }
  const bytes = write('{1}', style.props)
  const found = new DrawingContentLoader().readTableStyle(new BinaryStreamReader(bytes), bytes.length)!
  expect([found.id, found.props.Name]).toEqual(['{1}', 'A _fine_ _ light grid'])
  const { TableBorders } = style.props.TablePr
  expect(found.props.TablePr.TableBorders.Top?.Size ?? 0).toBeCloseTo(TableBorders.Top?.Size ?? 0)
  const slants = ({ TextPr, Parts }: Readonly<CWordStyleProps>) => [TextPr.Italic, Parts.firstRow.TextPr.Bold]
  expect(slants(found.props)).toEqual(slants(style.props))
  expect(write('{1}', found.props)).toEqual(bytes)
})

describe('links', () => {
  const action = 'ppaction://hlinksldjump'
  const linked = (link: CHyperlinkSpec): GraphicObjectBase => {
    const picture = placedPicture()
    const common = picture.props.nonVisual.cNvPr.copy()
    common.hlinkClick = link
    nonVisualFields.cNvPr.set(picture, common)
    return picture
  }
  const readBack = (link: CHyperlinkSpec): unknown => {
    const [copy] = read(written([linked(link)]))
    return copy?.props.nonVisual.cNvPr.hlinkClick?.toObject()
  }

  test.each([
    ['https://example.com/', 'https://example.com/', undefined],
    [`${action}slide2`, 'slide3.xml', action],
    ['ppaction://hlinkfile?file=a?file=b.xlsx', 'a?file=b.xlsx', 'ppaction://hlinkfile'],
    ['ppaction://hlinkshowjump?jump=lastslide', '', 'ppaction://hlinkshowjump?jump=lastslide'],
  ])('%s is kept, and is stored in the file as %s', (id, idInFile, actionInFile) => {
    expect(readBack(new CHyperlinkSpec({ id }))).toEqual({ id })
    const [, body] = recordOf(linked(new CHyperlinkSpec({ id })))
    const common = body.child(0).child(0)
    common.attributes('isbssb')
    expect(common.child(0).attributes('sssssbbb')).toEqual({ 0: idInFile, ...(actionInFile && { 2: actionInFile }) })
  })

  test('a link in text is read with all attributes of other programs, and written with at most three', () => {
    const stream = new MemoryStream()
    const id = 'https://example.com/'
    drawingLink.write(
      stream,
      new CHyperlinkSpec({ id, invalidUrl: '', tgtFrame: '_blank', tooltip: 'Tip', history: true }),
    )
    const link = textLink.read(new BinaryStreamReader(stream.getData()))
    expect([link?.id, link?.tooltip]).toEqual([id, 'Tip'])
    const next = new MemoryStream()
    textLink.write(next, link!)
    expect(Walker.of(next.getData()).attributes('sssssbbb')).toEqual({ 0: id, 4: 'Tip' })
  })

  test.each([
    { id: 'calc', action: 'ppaction://program' },
    { id: 'other.xml', action },
  ])('the unsupported link %j has no effect, but is saved again until the drawing gets another one', link => {
    const keepAll = vi.spyOn(ReadPictureNames.prototype, 'keepAll')
    const records = written([linked(new CHyperlinkSpec(link))])
    const [picture] = read(records)
    expect(picture!.props.nonVisual.cNvPr.hlinkClick).toBeUndefined()
    expect(written([picture!.copy()])).toEqual(records)
    const other = new CHyperlinkSpec({ id: 'https://example.com/' })
    nonVisualFields.cNvPr.set(picture!, Object.assign(picture!.props.nonVisual.cNvPr.copy(), { hlinkClick: other }))
    expect(written([picture!])).toEqual(written([linked(other)]))
    // Links refer to no pictures, so that deleted photos don't stay in the file.
    expect(keepAll).not.toHaveBeenCalled()
  })

  test('an unsupported link in text is saved again until the text gets another one', () => {
    const stream = new MemoryStream()
    const link = new CHyperlinkSpec({ action: `${slideJump}endshow` })
    new DrawingBinaryWriter(stream).writeChild(11, link, () => textLink.write(stream, link))
    const textWith = (pr: CRunProps, address?: string): GraphicObjectBase => {
      const shape = shapeWith('The ')
      const run = createTextRun('End', pr.share())
      shape.getParagraphs()[0]!.fill([address === undefined ? run : new CHyperlinkContainer({ address }).fill([run])])
      return shape
    }
    const pr = Object.assign(new CRunProps({ Bold: true }), { unread: stream.getData() })
    const records = written([textWith(pr)])
    const [copy] = read(records)
    expect(written([copy!])).toEqual(records)
    const address = 'https://example.com/'
    expect(written([textWith(pr, address)])).toEqual(written([textWith(new CRunProps({ Bold: true }), address)]))
  })
})

test.each([
  [{ r: 10 }, { l: 0, t: 0, r: 90, b: 100 }],
  [
    { l: 60, r: 70 },
    { l: 30, t: 0, r: 60, b: 100 },
  ],
])('the cropped sides %j of a picture in a file are read as the visible part %j', (sides, part) => {
  const picture = placedPicture()
  const { l = 0, r = 0 } = sides as { l?: number; r?: number }
  setBlipFill(picture, new CPictureFillSpec({ srcRect: new CRelativeRect({ l, r: 100 - r }) }))
  const [copy] = read(written([picture]))
  expect(copy?.props.blipFill?.srcRect?.toObject()).toEqual(part)
})

test('of two drawings with the same number, the second gets a new one, and a connector is attached to the first', () => {
  const page = new TestPage()
  const [connector, shape, picture] = new RandomDrawings(1).page(page)
  const records = written([connector!, shape!, picture!])
  // The list contains the shape twice, as if it had been copied without a new number.
  const [copy, first, , second] = read([...records, records[1]!])
  expect(second!.props.nonVisual.cNvPr.id).not.toBe(first!.props.nonVisual.cNvPr.id)
  expect(copy!.props.nonVisual.cNvCxnSpPr.stCxnId).toBe(first!.id)
  const [alone] = read(records.slice(0, 1))
  expect(alone!.props.nonVisual.cNvCxnSpPr.stCxnId).toBeUndefined()
  // On another page, the same number means another drawing.
  drawingFields.parent.set(shape!, new TestPage())
  for (const drawing of [shape!, picture!]) {
    nonVisualFields.cNvPr.set(drawing, Object.assign(drawing.props.nonVisual.cNvPr.copy(), { id: 7 }))
  }
  const [loose] = read(written([connector!, picture!]))
  expect(loose!.props.nonVisual.cNvCxnSpPr.stCxnId).toBeUndefined()
})

test('a video, an embedded object and a signature line keep their special properties', () => {
  const film = placedPicture()
  const { nonVisual } = film.props
  const named = nonVisual.copy()
  named.nvPr = new CNvApplicationProps({ media: new CMediaRecord({ type: 8, fileName: 'film.mp4' }) })
  drawingFields.nonVisual.set(film, named)
  setLock(film, 'noCrop', false)
  const object = placed(new CEmbeddedObjectShape())
  drawingFields.applicationId.set(object, 'Equation.3')
  drawingFields.binaryData.set(object, Uint8Array.of(1, 2, 3))
  const shape = shapeWith('')
  drawingFields.signatureLine.set(shape, new CSignatureLine({ signer: 'Ann', showDate: true }))

  const [filmCopy, objectCopy, shapeCopy] = read(written([film, object, shape]))
  expect(recordOf(film)[0]).toBe(8)
  expect(filmCopy!.props.nonVisual.nvPr.toObject()).toEqual(named.nvPr.toObject())
  expect([getLock(filmCopy!, 'noCrop'), getLock(filmCopy!, 'noMove')]).toEqual([false, undefined])
  const { applicationId, binaryData } = objectCopy!.props
  expect([objectCopy!.kind, applicationId, binaryData]).toEqual([
    'embeddedObject',
    'Equation.3',
    Uint8Array.of(1, 2, 3),
  ])
  const signed = { signer: 'Ann', showDate: true, isSignatureLine: true }
  expect(shapeCopy!.props.signatureLine?.toObject()).toEqual(signed)
})

test('shape text becomes document text when it is read into a document, and the other way round', () => {
  const page = new TestPage()
  const shape = shapeWith('Two\nlines')
  const [inDocument] = read(written([shape]), { isDocument: true }, page)
  expect([inDocument!.props.isWordShape, inDocument instanceof Shape && textOf(inDocument)]).toEqual([
    true,
    'Two\nlines',
  ])
  const [onSheet] = read(written([inDocument!]), {}, page)
  expect([onSheet!.props.isWordShape, onSheet instanceof Shape && textOf(onSheet)]).toEqual([undefined, 'Two\nlines'])
})

test('text keeps its line breaks in one run, and a field keeps its arguments', () => {
  const shape = shapeWith('ab')
  const [paragraph] = shape.getParagraphs()
  const field = new CSimpleField()
  field.args = ['slidenum', '{7}']
  field.fill([createTextRun('12')])
  paragraph!.fill([createTextRun('one\ntwo'), field, createTextRun('\nend')])
  const records = written([shape])
  const [copy] = read(records)
  const items = copy instanceof Shape ? copy.getParagraphs()[0]!.content : []
  expect(items.flatMap(item => (item instanceof CSimpleField ? [item.args] : []))).toEqual([['slidenum', '{7}']])
  expect(copy instanceof Shape && textOf(copy)).toBe(textOf(shape))
  expect(written([copy!])).toEqual(records)
})

test('a metafile is shown as the picture beside it, and is saved under its own name', () => {
  const picture = placedPicture()
  setBlipFill(picture, new CPictureFillSpec({ rasterImageId: 'chart.emf' }))
  const records = written([picture])
  const [copy] = read(records)
  expect(copy!.props.blipFill?.rasterImageId).toBe('chart.svg')
  expect(written([copy!])).toEqual(records)
})

test('the host is only asked for pictures that belong to the document', () => {
  const asked: string[] = []
  platform.copyToMedia = name => {
    asked.push(name)
    return `media/own-${name}`
  }
  const ids = ['new.png', '../../secret.png', 'https://example.com/a.png', '/etc/b.png'].map(rasterImageId => {
    const picture = placedPicture()
    setBlipFill(picture, new CPictureFillSpec({ rasterImageId }))
    return read(written([picture]))[0]!.props.blipFill?.rasterImageId
  })
  expect(ids).toEqual(['own-new.png', '../../secret.png', 'https://example.com/a.png', '/etc/b.png'])
  expect(asked).toEqual(['new.png'])
})

test('groups nested 64 levels deep are written and read', () => {
  const innermost = placedGroup()
  let group = innermost
  for (let depth = 1; depth < 64; depth++) {
    const outer = placedGroup()
    addToGroup(outer, group)
    group = outer
  }
  const depthOf = (drawing: GraphicObjectBase | undefined): number =>
    drawing instanceof CShapeGroup ? 1 + depthOf(drawing.spTree[0]) : 0
  const records = written([group])
  expect(depthOf(read(records)[0])).toBe(64)
})

describe('unknown content', () => {
  const unknown = [100, 4, 0, 0, 0, 1, 2, 3, 4]

  test('is kept in a theme and in an embedded object', () => {
    const theme = new CDrawingTheme(new CThemeProps({ otherElements: Uint8Array.from(unknown) }))
    const stream = new MemoryStream()
    new DrawingContentWriter().writeTheme(stream, theme)
    const bytes = stream.getData()
    // The unknown record is the last one inside the theme's first record.
    const elements = Walker.of(bytes).records()[0]![1]
    elements.attributes('sb')
    expect(elements.child(0).child(100).end).toBe(elements.child(0).end)
    const props = new DrawingContentLoader().readTheme(new BinaryStreamReader(bytes), bytes.length)
    expect(props?.otherElements).toEqual(Uint8Array.from(unknown))

    const object = placed(new CEmbeddedObjectShape())
    object.props = Object.assign(object.props.copy(), { unread: Uint8Array.from(unknown) }).share()
    const [copy] = read(written([object]))
    transformFields.offX.set(copy!, 50)
    expect(Buffer.from(written([copy!])[0]!).includes(Buffer.from(unknown))).toBe(true)
  })

  test('is kept between the runs of a text', () => {
    const shape = shapeWith('one')
    const keptRun = new CTextRun()
    keptRun.fill([new KeptItem(100, Uint8Array.of(1, 2, 3, 4))])
    shape.getParagraphs()[0]!.fill([keptRun, createTextRun('two')])
    const records = written([shape])
    expect(Buffer.from(records[0]!).includes(Buffer.from(unknown))).toBe(true)
    const [copy] = read(records)
    expect(copy instanceof Shape && textOf(copy)).toBe('onetwo')
    expect(written([copy!])).toEqual(records)
    expect(written([copy!.copy()])[0]).toHaveLength(records[0]!.length)
  })

  test('keeps all pictures in the document, because it may show any of them', () => {
    const media = new DocumentMedia()
    media.add(1, 'data:image/png;base64,AAAA')
    const picture = placedPicture()
    setBlipFill(picture, new CPictureFillSpec({ rasterImageId: 'image1.png' }))
    const shape = shapeWith('')
    shapeFields.effectDag.set(shape, Uint8Array.of(1, 2, 3))
    const [, copy] = read(written([picture, shape]), { media })
    const writer = new DrawingContentWriter({ media })
    writer.writeDrawing(new MemoryStream(), copy!)
    expect([...writer.end().keys()]).toEqual([1])
  })

  /**
   * Returns a frame with a chart or other content of the given type, followed by its substitute picture for other
   * programs.
   */
  function chartRecord(type = 3): Uint8Array {
    const stream = new MemoryStream()
    const writer = new DrawingBinaryWriter(stream)
    const [picture] = written([placedPicture({ width: 20, height: 10 })])
    writer.startRecord(0)
    writer.startRecord(1)
    writer.startRecord(5)
    writer.startAttributes()
    writer.endAttributes()
    writer.writeChild(1, stream, () => {
      stream.writeBytes(Uint8Array.of(0xfa, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 2, 64, 0x7e, 5, 0, 3, 64, 0x7e, 5, 0, 0xfb))
    })
    writer.writeChild(type, stream, () => stream.writeBytes(Uint8Array.of(3, 0, 0, 0, 7, 8, 9)))
    writer.writeChild(255, stream, () => stream.writeByte(1))
    writer.endRecord()
    writer.writeChild(153, stream, () => stream.writeBytes(picture!.subarray(10)))
    writer.endRecord()
    writer.endRecord()
    return stream.getData()
  }

  test('is kept complete when its drawing is moved, and when the move is undone', () => {
    const history = useHistory(new History())
    const [chart] = read([chartRecord()])
    if (!(chart instanceof KeptDrawing)) throw new Error('The chart was not kept')
    expect(chart.picture?.kind).toBe('picture')
    const [before] = written([chart])
    const keptBytes = Buffer.from([3, 7, 0, 0, 0, 3, 0, 0, 0, 7, 8, 9, 255, 1, 0, 0, 0, 1, 153])
    expect(Buffer.from(before!).includes(keptBytes)).toBe(true)
    history.createPoint()
    transformFields.offX.set(chart, 50)
    const [moved] = written([chart.copy()])
    expect(Buffer.from(moved!).includes(keptBytes)).toBe(true)
    expect(read([moved!])[0]!.props.spPr.xfrm.offX).toBe(50)
    history.undo()
    expect(written([chart])).toEqual([before])
  })

  test.each([
    ['waits for the code that reads it', 98, 'picture'],
    ['is kept if that code fails to load', 99, 'kept'],
  ])('%s', async (_name, type, kind) => {
    const load = vi.fn(async () => {
      if (kind === 'kept') throw new Error('Nobody answers')
      registerFrameContent(type, {
        create: () => new CPictureShape(),
        isHeldBy: () => false,
        write: () => {},
        read: () => {},
      })
    })
    registerLaterFrameContent(type, load)
    const readAgain = (): readonly unknown[] => read([chartRecord(type)]).map(drawing => drawing?.kind)
    expect(withoutWaiting(readAgain)).toEqual(['kept'])
    expect(readAgain).toThrow(NeedsCode)
    expect(await runWithCode(readAgain)).toEqual([kind])
    expect([readAgain(), load.mock.calls.length]).toEqual([[kind], 1])
  })

  test('is kept in a half-transparent fill until that fill is changed', () => {
    const shape = shapeWith('')
    const unread = Uint8Array.of(77, 2, 0, 0, 0, 1, 2)
    shapeFields.fill.set(shape, Object.assign(new CFillSpec({ transparent: 127.5 }), { unread }))
    const records = written([shape])
    const [copy] = read(records)
    expect(copy!.props.spPr.fill?.unread).toEqual(unread)
    expect(written([copy!])).toEqual(records)
    shapeFields.fill.set(copy!, noFill())
    expect(Buffer.from(written([copy!])[0]!).includes(Buffer.from(unread))).toBe(false)
  })

  test('is kept with the drawing that contains it', () => {
    const [, body] = recordOf(shapeWith('a'))
    const bytes = new Uint8Array(body.view.buffer, body.view.byteOffset + body.at, body.end - body.at)
    const stream = new MemoryStream()
    const writer = new DrawingBinaryWriter(stream)
    writer.startRecord(1)
    stream.writeBytes(bytes)
    stream.writeBytes(Uint8Array.from(unknown))
    writer.endRecord()
    const loader = new DrawingContentLoader()
    const shape = loader.readDrawingObject(new BinaryStreamReader(stream.getData()), stream.pos)
    expect(Buffer.from(written([shape!])[0]!).includes(Buffer.from(unknown))).toBe(true)
  })
})

test('damaged drawings are read in bounded time, without an error', () => {
  const group = placedGroup({ width: 50 })
  addToGroup(group, placedPicture())
  const outline = new GeometryBuilder().startPath().addPathCommand(1, 3, 'x1').addPathCommand(6)
  const shape = shapeWith('Text in it')
  shapeFields.geometry.set(shape, outline.build())
  drawingFields.parent.set(shape, undefined)
  addToGroup(group, shape)
  const random = new Random(5)
  const start = performance.now()
  for (const [record] of [written([group]), written([tableFrame(3, 3)])]) {
    for (let end = 0; end < record!.length; end += 3) read([record!.subarray(0, end)])
    for (let round = 0; round < 1500; round++) {
      const changed = record!.slice()
      for (let count = random.below(4); count >= 0; count--) {
        changed[random.below(changed.length)] = random.pick(0, 1, 0x7f, 0xff, random.below(256))
      }
      read([changed])
    }
  }
  expect(performance.now() - start).toBeLessThan(20_000)
})

test('a drawing with a negative size is read without position and size', () => {
  const picture = placedPicture()
  shapeFields.xfrm.set(picture, new CTransform2D({ offX: 1, offY: 1, extX: -5, extY: 3 }))
  expect(read(written([picture]))[0]?.props.spPr.xfrm.hasAny()).toBe(false)
})
