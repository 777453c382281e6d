/*
 * Checks that documents survive saving and reading. Most tests build a document, save it with
 * `writeDocyFile`, read the bytes into a new document with `open`, and look at the model there.
 * Where the model would not show a loss, `write` gives the payload as text, and two payloads are
 * compared. Other tests put payloads together record by record, as another program might, to see
 * what happens to unknown records and to ids. The engine is reset before each test, so tests share
 * no documents.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { installTestFonts } from '../../../../../test/fonts'
import { randomBytes } from '../../../../../test/random-records'
import { textDocument } from '../../../word/document/document.test-model'
import { describe as describeText } from '../../../word/blocks/container.test-model'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { moveCursorToEnd } from '../../../word/blocks/container-cursor'
import { removeSelected } from '../../../word/blocks/enter-and-delete'
import { depthOf } from '../../../word/blocks/container-content'
import { Document } from '../../../word/document/document'
import { CDocProtectProps } from '../../../word/document/document-protection'
import { DocumentSettings } from '../../../word/document/document-settings'
import { CRangeMark, EditorGroup } from '../../../word/document/range-marks'
import { finishLayout } from '../../../word/layout/layout-slices'
import { drawDocumentPage } from '../../../word/layout/page-drawing'
import { CSectionProps } from '../../../word/sections/section-props'
import { BorderPages, CPageBorders, CSectionSettings } from '../../../word/sections/section-settings'
import { Table } from '../../../word/tables/table'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { CSimpleField } from '../../../word/text/containers/simple-field'
import { CFieldChar, createFieldRuns, type FieldCharData } from '../../../word/text/fields/field-char'
import { createTextRun } from '../../../word/text/fields/field-result'
import type { AnchoredGraphic } from '../../../word/text/floating/anchored-graphic'
import { CDrawingPositionH } from '../../../word/text/floating/drawing-position'
import { CDrawingExtent, CDrawingPlacement, CParagraphDrawing } from '../../../word/text/floating/paragraph-drawing'
import { CRelativePoint, CTextWrapPolygon, CWrapPolygonProps } from '../../drawing/format/text-wrap-polygon'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { DocComment, DocCommentData } from '../../../word/text/marks/doc-comment'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { CListDefinition, CListDefinitionProps } from '../../../word/text/numbering/list-definition'
import { CListLevel } from '../../../word/text/numbering/list-level'
import { CListInstance, CListInstanceProps } from '../../../word/text/numbering/list-instance'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { insertContentItems, runsOf } from '../../../word/text/paragraph/paragraph-content'
import { CellMerge, CTableCellProps } from '../../../word/text/props/cell-props'
import { CFramePr } from '../../../word/text/props/frame-props'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CReviewInfo, ReviewType } from '../../../word/text/props/review-info'
import { CTableRowProps } from '../../../word/text/props/row-props'
import { BorderValue, CBorder, CShading, ShadingKind } from '../../../word/text/props/shading-border-measure'
import { CTableProps } from '../../../word/text/props/table-props'
import { CompatibilityMode } from '../../../word/text/props/text-constants'
import { CPageCountItem, CPageNumberItem } from '../../../word/text/run/simple-elements'
import { CTextRun } from '../../../word/text/run/text-run'
import { WordStyle } from '../../../word/text/styles/word-style'
import { CWordStyleProps } from '../../../word/text/styles/style-props'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { platform } from '../../base/platform'
import { bool, byte, type Field, type FieldRecord, int32, string } from '../../base/records/records'
import { resetEngine } from '../../base/reset-engine'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { silentRenderer } from '../../graphics/renderer.test-model'
import { loadEquations } from '../math/equation-forms'
import { TableDirectory, TableDirectoryWriter } from '../table-directory'
import { parseTextEnvelope, writeTextEnvelope } from '../text-envelope'
import { DocyCopyWriter } from './docy-copy-writer'
import { readDocyFile } from './docy-file-reader'
import { writeDocyFile } from './docy-file-writer'
import {
  BlockRecord,
  CommentProperty,
  CompatibilityRecord,
  CompatibilitySettingRecord,
  ContentRecord,
  DocyTable,
  FieldCharRecord,
  FormCheckBoxRecord,
  FormDataRecord,
  HeadersFootersRecord,
  ListEntry,
  NoteRecord,
  NoteReferenceRecord,
  PageBorderProperty,
  PageBordersRecord,
  ParagraphRecord,
  PermissionRecord,
  RunContentRecord,
  RunRecord,
  SdtRecord,
  SectionRecord,
  SettingsRecord,
  TableRecord,
} from './record-numbers'
import { DocySaveContext } from './save-context'
import { readForPaste } from './paste-reader'
import { registerDrawingObjects } from './paragraph-drawings'
import { breakStyleCycles } from './styles-table'

beforeAll(loadEquations)
beforeEach(() => {
  resetEngine()
  // With a fixed clock, times cannot make two payloads differ that are compared as text.
  platform.now = () => 1_700_000_000_000
})

/**
 * The document is created while loading, as the reader expects to fill one that is new. The read
 * state is dropped, so tests that use this see the document alone.
 */
function open(bytes: Uint8Array, options?: Parameters<typeof readDocyFile>[2]): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  readDocyFile(bytes, document, options)
  return document
}

/** Writes the document as its first revision, whichever revision it is. */
function write(document: Document): string {
  // The core properties are swapped for a cleared copy while writing and are put back afterwards.
  // Without this, a document and its reopened copy could differ in these properties alone, and the
  // comparison of their payloads would fail. The shared record itself is not changed, hence the
  // copy.
  const { props } = document.coreProps
  document.coreProps.props = props.copy().clear().share()
  const text = new TextDecoder().decode(writeDocyFile(document))
  document.coreProps.props = props
  return text
}

/**
 * Looks at the top level alone and skips tables. The cast hides that the result is undefined if
 * there is no paragraph.
 */
const firstParagraph = ({ content }: Document) => content.find(isParagraph) as CParagraph

/**
 * Puts the table before the paragraph "a", with columns that are each 20 wide. The change is made
 * without history, as it is only preparation.
 */
function withTable(rows: number, columns: number): { document: Document; table: Table } {
  const document = textDocument('a|')
  const table = runWithoutHistory(() => {
    const newTable = new Table(document, { rows, columns, grid: Array.from({ length: columns }, () => 20) })
    document.putIn(0, [newTable])
    return newTable
  })
  return { document, table }
}

/**
 * In spite of the cast, the result is undefined if the document has no table at its top level. The
 * test of comparisons relies on this.
 */
const tableOf = ({ content }: Document) => content.find(element => element instanceof Table) as Table

test('page numbers in a run are saved as fields, which still show the number of their page', () => {
  const document = textDocument('|')
  const run = new CTextRun()
  run.fill([new CPageNumberItem(), new CPageCountItem()])
  firstParagraph(document).fill([run])
  const opened = open(writeDocyFile(document))
  const kinds = firstParagraph(opened).content.map(({ itemKind }) => itemKind)
  // One run with two numbers comes back as two fields with runs around them, so the structure
  // differs from the original.
  expect(kinds).toEqual(['run', 'simpleField', 'run', 'simpleField', 'run', 'run'])
  // The structure has changed, so the comparison with the original is by description, without
  // marks. The next line compares whole payloads, because once the numbers are fields, another
  // round of saving must change nothing.
  expect(describeText(opened, { withMarks: false })).toBe(describeText(document, { withMarks: false }))
  expect(write(open(writeDocyFile(opened)))).toBe(write(opened))
})

test.each([
  ['PAGE', '1 2 3'],
  ['PAGE \\* ROMAN', 'I II III'],
  ['PAGE \\* roman \\* MERGEFORMAT', 'i ii iii'],
])('the field %s of a file shows the number of each page', (instruction, numbers) => {
  const document = textDocument('|')
  // The stored result "7" fits none of the expected numbers, so the test fails if the field shows
  // its saved text instead of the number of the page.
  firstParagraph(document).fill([new CSimpleField(instruction).fill([createTextRun('7')])])
  const opened = open(writeDocyFile(document))
  const run = [...runsOf(firstParagraph(opened))].find(({ parent }) => parent instanceof CSimpleField)
  // Pages count from 0, so page 0 shows "1", or "I" and "i" with the switches for Roman numerals.
  // MERGEFORMAT must not change the result.
  expect([0, 1, 2].map(page => run?.elements[0]?.getShownText?.({ run, page })).join(' ')).toBe(numbers)
  expect(write(open(writeDocyFile(opened)))).toBe(write(opened))
})

test('empty runs in links are kept', () => {
  const document = textDocument('|')
  // One empty run stands between two texts within the link, and another follows the link. Neither
  // shows any text, so a loss would only be noticed in the payload, which is why the whole payload
  // is compared.
  const link = new CHyperlinkContainer({ address: 'a' }).fill([createTextRun('b'), new CTextRun(), createTextRun('c')])
  firstParagraph(document).fill([link, new CTextRun()])
  const saved = write(document)
  expect(write(open(new TextEncoder().encode(saved)))).toBe(saved)
})

describe('tables', () => {
  test('the first of several merged cells is marked as their start', () => {
    const { document, table } = withTable(3, 3)
    for (const row of [1, 2]) {
      // Only rows 1 and 2 are marked. Row 0 has no merge setting of its own, but must come back as
      // `Restart`, since the cells below continue it.
      table.rows[row]!.cells[0]!.pr = new CTableCellProps({ VMerge: CellMerge.Continue }).share()
    }
    const merges = tableOf(open(writeDocyFile(document))).rows.map(({ cells }) => cells[0]!.pr.VMerge)
    expect(merges).toEqual([CellMerge.Restart, CellMerge.Continue, CellMerge.Continue])
  })

  test('a cell or row keeps settings that turn off those of the table style', () => {
    const { document, table } = withTable(1, 1)
    const row = table.rows[0]!
    // `false` here and `nil` below differ from a missing value: a missing one lets the table style
    // decide. Both must therefore come back as they are and not as undefined.
    row.pr = new CTableRowProps({ TableHeader: false }).share()
    row.cells[0]!.pr = new CTableCellProps({ Shd: new CShading({ Value: ShadingKind.nil }) }).share()
    const [read] = tableOf(open(writeDocyFile(document))).rows
    expect(read!.pr.TableHeader).toBe(false)
    expect(read!.cells[0]!.pr.Shd?.Value).toBe(ShadingKind.nil)
  })

  test('files contain half of the space between cells', () => {
    const { document, table } = withTable(1, 1)
    table.pr = new CTableProps({ TableCellSpacing: 1 }).share()
    // Half of 1 mm is 0.5 × 1440 / 25.4 = 28.35 units of 1/1440 inch, which is stored as 28.
    // Reading doubles it: 56 units are about 0.988 mm. `toBeCloseTo` allows a difference below
    // 0.005, so an unrounded 1 would fail.
    expect(tableOf(open(writeDocyFile(document))).pr.TableCellSpacing).toBeCloseTo((2 * 28 * 25.4) / 1440)
  })

  test('tables that are nested as deeply as a document allows are the same after saving', () => {
    const document = textDocument('a|')
    runWithoutHistory(() => {
      let container: CBlockContainer = document
      // Each round puts a table into the innermost cell and goes on in the cell of that table,
      // until the depth reaches 490.
      while (depthOf(container) < 490) {
        const table = new Table(container, { rows: 1, columns: 1, grid: [20] })
        container.putIn(0, [table])
        container = table.rows[0]!.cells[0]!.content
      }
    })
    const saved = write(document)
    expect(write(open(new TextEncoder().encode(saved)))).toBe(saved)
  })

  test.each([
    ['in the middle', 1, 2, [20, 30]],
    ['at the start, with the widths of all columns', 0, 2, [10, 20, 30, 40, 50]],
  ])('copied columns have the right widths: %s', (_, first, last, widths) => {
    const { document, table } = withTable(1, widths.length)
    // The grid is replaced after the table is made, so it has five columns in both cases.
    table.grid = [10, 20, 30, 40, 50]
    const writer = new DocyCopyWriter(document)
    // The first and last column are both included: 1 to 2 gives the widths 20 and 30. A copy that
    // starts at column 0 is expected to have all five widths, even though it ends at column 2.
    writer.writeTable(table, first, last)
    const [copy] = readForPaste(writer.getPayload())!.content
    // If the copy is not a table, the left side is `false` and the test fails. Rounding keeps
    // small deviations from saving out of the comparison.
    expect(copy instanceof Table && copy.grid.map(Math.round)).toEqual(widths)
  })

  test('a comparison leaves out rows that were added or removed, and a table without other rows', () => {
    const { document, table } = withTable(2, 1)
    // Stands for a row that one user added and then removed, so both types must be kept.
    const info = new CReviewInfo({ Type: ReviewType.Removed, PrevType: ReviewType.Added, UserId: 'a' }).share()
    table.rows[0]!.reviewInfo = info
    // Saves and reads again on each call, so it sees later changes of the rows. It gives undefined
    // if the table is gone.
    const rowsLeft = (compare: boolean) => tableOf(open(writeDocyFile(document), { compare }))?.rows.length
    expect(tableOf(open(writeDocyFile(document))).rows[0]!.reviewInfo?.PrevType).toBe(ReviewType.Added)
    // With one of two rows marked, both are read normally and one is read for a comparison. Once
    // the second row is marked too, no row would be left, and the table itself is missing.
    expect([rowsLeft(false), rowsLeft(true)]).toEqual([2, 1])
    table.rows[1]!.reviewInfo = info
    expect(rowsLeft(true)).toBeUndefined()
  })
})

test('a section keeps its borders, and a side without a line stays without one', () => {
  const document = textDocument('a¶b|')
  const section = new CSectionProps(document)
  // 25.4 / 72 mm is one point. The comparison at the end is exact, so the lengths must be such
  // that they do not change when they are converted for the file and back.
  const left = new CBorder({ Value: BorderValue.Single, Size: 25.4 / 72, Space: 25.4 / 72 })
  // The top side says that it has no line, which differs from a side that is not given, such as
  // the right one. The comparison below finds out if the two are mixed up.
  const pgBorders = new CPageBorders({ left, top: new CBorder({ Value: BorderValue.None }), pages: BorderPages.First })
  section.settings = new CSectionSettings({ type: 'oddPage', pgBorders }).share()
  // The section ends with the first of two paragraphs, so it is stored with that paragraph and is
  // not the last section of the document.
  firstParagraph(document).sectPr = section
  const opened = firstParagraph(open(writeDocyFile(document))).sectPr as CSectionProps
  expect(opened.settings.type).toBe('oddPage')
  expect(opened.settings.pgBorders.toObject()).toEqual(pgBorders.toObject())
})

describe('a drawing', () => {
  const graphic: AnchoredGraphic = {
    id: 'shape',
    extX: 10,
    extY: 5,
    rot: 0,
    bounds: { left: 0, top: 0, right: 10, bottom: 5 },
    moveTo() {},
    recalculate() {},
    draw() {},
    copy: () => graphic,
  }
  const withDrawing = (): Document => {
    const document = textDocument('|')
    const drawing = new CParagraphDrawing()
    const PositionH = new CDrawingPositionH({ Align: true, Value: 2 })
    drawing.placement = new CDrawingPlacement({ DrawingType: 1, PositionH, DistL: 3.3, Hidden: true }).share()
    drawing.extent = new CDrawingExtent({ Width: 10, Height: 5 }).share()
    drawing.wrapPolygon = new CTextWrapPolygon()
    drawing.wrapPolygon.props = new CWrapPolygonProps({ points: [new CRelativePoint({ x: 1, y: 2 })] }).share()
    drawing.graphic = graphic
    const run = new CTextRun()
    run.fill([drawing])
    firstParagraph(document).fill([run])
    return document
  }
  const drawingOf = (document: Document) => [...runsOf(firstParagraph(document))].flatMap(({ elements }) => elements)[0]

  // Registering returns what was registered before. The only way used here to learn the current
  // value is to replace it, so it is put back at once. `afterEach` restores it again, because the
  // test registers its own functions.
  const registered = registerDrawingObjects(undefined)
  registerDrawingObjects(registered)
  afterEach(() => void registerDrawingObjects(registered))

  test('keeps its placement and its content, even if the content is not read', () => {
    registerDrawingObjects({
      write: ({ stream }, { id }) => stream.writeString(id),
      // Gives the graphic only if the stream stands exactly at the string that `write` stored. A
      // shift by even one byte would leave the drawing without its graphic.
      read: ({ stream }) => (stream.readString() === graphic.id ? graphic : undefined),
    })
    const document = withDrawing()
    const saved = write(document)
    const bytes = new TextEncoder().encode(saved)
    const [original, read] = [drawingOf(document), drawingOf(open(bytes))]
    // Also narrows the types, so that the placements can be compared below.
    if (!(original instanceof CParagraphDrawing) || !(read instanceof CParagraphDrawing)) throw new Error('No drawing')
    expect(read.graphic).toBe(graphic)
    expect(read.placement.toObject()).toEqual(original.placement.toObject())
    expect(read.wrapPolygon?.relativePoints[0]?.toObject()).toEqual({ x: 1, y: 2 })

    // Without code that reads the content of drawings, the same bytes are saved again.
    registerDrawingObjects(undefined)
    const unread = open(bytes)
    // The paragraph then holds another kind of element in place of the drawing. It must carry the
    // stored bytes, since the payload below is the same as before.
    expect(drawingOf(unread)).not.toBeInstanceOf(CParagraphDrawing)
    expect(write(unread)).toBe(saved)
  })
})

/** Returns a test that saves a document for each field of the record, with a value in that field alone. */
function checkRows<Props extends FieldRecord>(
  type: { new (): Props; readonly fields: readonly Field[] },
  put: (document: Document, props: Props) => void,
  get: (document: Document) => FieldRecord | undefined,
): () => void {
  return () => {
    for (const { name, kind, set, get: valueOf } of type.fields) {
      // The name is needed to find the style again. Borders are only saved if they say whether there is a line.
      if (name === 'Name' || name === 'pgBorders') continue
      // Each field gets a new document, so a value that is found cannot come from the field
      // before.
      const document = objectRegistry.whileLoading(() => new Document())
      const record = new type()
      // These fields hold the id of a style. Random text would refer to no style, so they get the
      // id of the default paragraph style, which the document has.
      const isStyle = ['BasedOn', 'Next', 'Link', 'PStyle'].includes(name)
      // The fixed seed makes failures repeatable. It starts anew for each field, so adding a field
      // to the record does not change the values of the others.
      const random = new Random(2)
      // A default value need not be in the file.
      while (!valueOf(record) || valueOf(record) === kind.fallback) {
        // The value is read from random bytes by the field's own kind, so it has the right type
        // for the field. Zero, `false` and empty text are drawn again, as is the fallback.
        set(record, isStyle ? document.styles.props.Paragraph : kind.read(new BinaryStreamReader(randomBytes(random))))
      }
      runWithoutHistory(() => put(document, record))
      const found = get(open(writeDocyFile(document)))
      // Ids of styles and values that are objects are only checked for being there; others must be
      // equal. `expect.anything()` rejects null and undefined, so a lost field fails in both
      // cases, and the name of the field appears in the message.
      const isComparable = !isStyle && typeof valueOf(record) !== 'object'
      expect(found && valueOf(found), name).toEqual(isComparable ? valueOf(record) : expect.anything())
    }
  }
}

// Each entry says how a record gets into a document and how to find it again after reading. For
// styles, `checkRows` leaves out the name, so the style in question is the one that has none. A
// list level is put into a definition as its first level and is looked up as level 0.
test.each([
  [
    'styles',
    checkRows(
      CWordStyleProps,
      ({ styles }, props) => styles.add(new WordStyle(props)),
      ({ styles }) => styles.items.find(({ props }) => !props.Name)?.props,
    ),
  ],
  [
    'list levels',
    checkRows(
      CListLevel,
      ({ numbering }, level) => numbering.add(new CListDefinition(new CListDefinitionProps({ Levels: [level] }))),
      ({ numbering }) => numbering.definitions[0]?.getLevel(0),
    ),
  ],
  [
    'comments',
    checkRows(
      DocCommentData,
      ({ comments }, data) => comments.add(new DocComment(data)),
      ({ comments }) => comments.items[0]?.data,
    ),
  ],
  [
    'settings',
    checkRows(
      DocumentSettings,
      (document, settings) => (document.settings = settings.share()),
      ({ settings }) => settings,
    ),
  ],
  [
    'protections',
    checkRows(
      CDocProtectProps,
      ({ protection }, props) => (protection.props = props.share()),
      ({ protection }) => protection.props,
    ),
  ],
  [
    'sections',
    checkRows(
      CSectionSettings,
      ({ lastSection }, settings) => (lastSection.settings = settings.share()),
      ({ lastSection }) => lastSection.settings,
    ),
  ],
])('all fields of %s are saved', (_, check) => check())

// Here "a" is based on "b", "b" on "c", "c" on "b" and "d" on "a", so "b" and "c" form the cycle.
// Only "b" loses its base. "c" keeps "b", and "a" and "d", which lead to the cycle without being
// part of it, stay as they are.
test('every cycle of styles is broken at one place', () => {
  const styles = ['a', 'b', 'c', 'd'].map(id => new WordStyle(new CWordStyleProps({ Name: id }).share(), id))
  ;['b', 'c', 'b', 'a'].forEach((BasedOn, i) => (styles[i]!.props = new CWordStyleProps({ BasedOn }).share()))
  breakStyleCycles(styles)
  expect(styles.map(({ props }) => props.BasedOn)).toEqual(['b', undefined, 'b', 'a'])
})

/** A line style whose bytes are the text "zz". */
const doubleLine = 0x7a_00_7a

/** Returns a payload as another program might write it, with many unknown records. */
function foreignPayload(): Uint8Array {
  // The context only lends its stream and writer. Its empty document is not saved, as the records
  // are written by hand.
  const { stream, writer } = new DocySaveContext(objectRegistry.whileLoading(() => new Document()))
  // Also serves for known record numbers whose body is then a bare text, such as `MathPara` and
  // `MathSettings` below. The texts differ from each other, so each can be searched for in the
  // saved bytes.
  const unknown = (type: number, text: string): void => writer.writeValue(type, string, text)
  const run = (text: string): void =>
    writer.writeItem(ContentRecord.Run, () => {
      writer.writeItem(RunRecord.Content, () => {
        writer.writeValue(RunContentRecord.Text, string, text)
        unknown(200, `behind ${text}`)
      })
    })
  // `more` adds records behind the run, within the content of the paragraph.
  const paragraph = (text: string, more = () => {}): void =>
    writer.writeItem(BlockRecord.Paragraph, () => {
      writer.writeItem(ParagraphRecord.Content, () => {
        run(text)
        more()
      })
      // Stands beside the content and not in it. The test does not look for this text after
      // saving, nor for "of no kind" among the headers.
      unknown(201, 'dropped')
    })
  // Inline and block controls have the same inner records and differ in their own number alone, so
  // one function writes both.
  const control = (type: number, props: string, writeContent: () => void): void =>
    writer.writeItem(type, () => {
      writer.writeItem(SdtRecord.Props, () => unknown(200, props))
      writer.writeItem(SdtRecord.Content, writeContent)
    })
  // The directory is made for five tables, which are those written below: Content, Settings,
  // HeadersFooters, Properties and 99.
  const directory = new TableDirectoryWriter(stream, 5)
  directory.writeTable(DocyTable.Content, () => {
    paragraph('a', () => {
      unknown(ContentRecord.MathPara, 'x + y')
      writer.writeItem(ContentRecord.BookmarkStart, () => unknown(9, 'columns'))
      writer.writeItem(ContentRecord.PermStart, () =>
        writer.writeValue(PermissionRecord.group, byte, EditorGroup.Everyone),
      )
      writer.writeItem(ContentRecord.MoveFromStart, () => unknown(9, 'mover'))
      writer.writeItem(ContentRecord.MoveFromEnd, () => {})
      control(ContentRecord.InlineSdt, 'inline', () => run('b'))
    })
    control(BlockRecord.Sdt, 'outer', () => {
      control(BlockRecord.Sdt, 'inner', () => paragraph('c'))
      paragraph('d')
    })
    // A table with properties but without rows, which the description below shows as "<>".
    writer.writeItem(BlockRecord.Table, () => writer.writeItem(TableRecord.Props, () => unknown(21, 'overlap')))
    paragraph('e')
    writer.writeItem(BlockRecord.SectPr, () => {
      writer.writeItem(SectionRecord.PgBorders, () => {
        // As a little-endian number of four bytes this is 7a 00 7a 00, which is "zz" in UTF-16.
        // The unknown line style can thus be searched for like the other texts.
        writer.writeItem(PageBordersRecord.Top, () => writer.writeProperty(PageBorderProperty.Value, int32, doubleLine))
      })
    })
    unknown(BlockRecord.HostText, 'macro')
  })
  directory.writeTable(DocyTable.Settings, () => unknown(SettingsRecord.MathSettings, 'math'))
  directory.writeTable(DocyTable.HeadersFooters, () => {
    writer.writeItem(HeadersFootersRecord.Headers, () => unknown(9, 'of no kind'))
  })
  directory.writeTable(DocyTable.Properties, () => unknown(2, 'company'))
  // No table of the format is read under this number here, so it can only survive as a kept table,
  // which the writer adds after its own.
  directory.writeTable(99, () => unknown(1, 'table'))
  return writeTextEnvelope('DOCY', stream.getData(), 'raw')
}

test('unknown records are saved again', () => {
  const document = open(foreignPayload())
  // Each {18} stands for an unknown record that became an element. The first paragraph has one
  // behind "a", one for the formula and one behind "b". Bookmarks, permissions and moves do not
  // appear, as marks are left out.
  expect(describeText(document, { withMarks: false })).toBe('a{18}{18}b{18}¶c{18}¶d{18}¶<>¶e{18}')
  const permission = firstParagraph(document).content.find(item => item instanceof CRangeMark)
  // The permission is for everyone, so it must hold for the current user without naming them.
  expect(permission?.permitsUser).toBe(true)
  const saved = write(document)
  // The fourth part of the payload is the data in Base64. Texts in it are UTF-16 but may start at
  // an odd byte, where this decoding splits their characters wrongly. The second decoding skips
  // one byte and finds those, so a text counts as kept if either contains it.
  const text = new TextDecoder('utf-16le').decode(Uint8Array.from(atob(saved.split(';')[3]!), c => c.charCodeAt(0)))
  const shifted = new TextDecoder('utf-16le').decode(
    Uint8Array.from(atob(saved.split(';')[3]!).slice(1), c => c.charCodeAt(0)),
  )
  for (const keptText of [
    'behind a',
    'x + y',
    'columns',
    'mover',
    'inline',
    'behind b',
    'overlap',
    'outer',
    'inner',
    'macro',
    'math',
    'company',
    'table',
    'zz',
  ]) {
    expect(text.includes(keptText) || shifted.includes(keptText), keptText).toBe(true)
  }
  const again = open(new TextEncoder().encode(saved))
  // A second round must give the same payload, and the runs must not become more, which would
  // happen if kept records were split off anew each time.
  expect(write(again)).toBe(saved)
  expect([...runsOf(firstParagraph(again))].length).toBe([...runsOf(firstParagraph(document))].length)
})

/** Returns the data of a form field as other programs write it. `write` adds the records of its tick box. */
function tickBoxData(write: (writer: BinaryCommonWriter) => void): FieldCharData {
  const writer = new BinaryCommonWriter(new MemoryStream())
  writer.writeItem(FieldCharRecord.FormData, () => {
    // A record beside the tick box, which must survive in the stored bytes although nothing here
    // reads it.
    writer.writeValue(9, string, 'name')
    writer.writeItem(FormDataRecord.CheckBox, () => write(writer))
  })
  // `slice` makes a copy that is independent of the stream. `tickBox` is left undefined, so the
  // values that the test finds later can only come from reading the stored bytes.
  return { stored: writer.stream.getData().slice(), tickBox: undefined }
}

test('tick boxes of older forms are shown, and keep their data when they are copied and saved', () => {
  installTestFonts('gg')
  const document = textDocument('a|')
  const boxes = [
    tickBoxData(() => {}),
    tickBoxData(writer => writer.writeValue(FormCheckBoxRecord.IsTickedAtFirst, bool, true)),
    tickBoxData(writer => {
      // The file has twice the size that is read: 40 becomes 20.
      writer.writeValue(FormCheckBoxRecord.Size, int32, 40)
      writer.writeValue(FormCheckBoxRecord.IsTickedAtFirst, bool, true)
      // The current state goes before the first one, so this box is not ticked. The box before it
      // has no current state and takes the first one, which is ticked.
      writer.writeValue(FormCheckBoxRecord.IsTicked, bool, false)
    }),
  ]
  runWithoutHistory(() => {
    for (const data of boxes) {
      // The first of the four runs is replaced by one whose field character has the form data, and
      // the third is left out.
      const [, instruction, , end] = createFieldRuns(' FORMCHECKBOX ')
      const begin = createTextRun('')
      begin.fill([new CFieldChar('begin', data)])
      // Each box is inserted at index 1, before those inserted earlier. The order in the paragraph
      // is therefore the reverse of `boxes`, which `toReversed` undoes below.
      insertContentItems(firstParagraph(document), 1, [begin, instruction!, end!])
    }
  })
  const boxesOf = (paragraph: CParagraph) =>
    [...runsOf(paragraph)].flatMap(({ elements }) =>
      elements.filter(element => element instanceof CFieldChar && element.data),
    )
  const opened = open(new TextEncoder().encode(write(document)))
  // Saving twice also shows that data which was read from a file is written again, and not just
  // data that was set by hand.
  const again = open(new TextEncoder().encode(write(opened)))
  const found = boxesOf(firstParagraph(again)).toReversed() as CFieldChar[]
  expect(found.map(({ data }) => data?.tickBox)).toEqual([
    { isTicked: false, size: undefined },
    { isTicked: true, size: undefined },
    { isTicked: false, size: 20 },
  ])
  // The bytes must be the same as at the start, including the record with the name.
  expect(found.map(({ data }) => data?.stored)).toEqual(boxes.map(({ stored }) => stored))
  expect(found.map(element => element.copy().data)).toEqual(found.map(({ data }) => data))

  finishLayout(again)
  let [lines, crosses] = [0, 0]
  const drawHorizontalLine = () => (lines += 1)
  const stroke = () => (crosses += 1)
  drawDocumentPage(again, 0, silentRenderer({ drawHorizontalLine, stroke }))
  // Three boxes with two horizontal lines each make six lines, and the one ticked box adds a
  // single stroke for its cross.
  expect([lines, crosses]).toEqual([6, 1])
  // Takes the first and the last box, neither of which is ticked: one without a size and one with
  // size 20. The ratio of their widths may differ from 2 by less than 0.05.
  const [small = 0, , large = 0] = found.map(({ width }) => width)
  expect([small > 2, large / small]).toEqual([true, expect.closeTo(2, 1)])
  moveCursorToEnd(again)
  // The boxes stand behind the "a", so the last one is right before the cursor. One deletion takes
  // out that box and leaves two.
  removeSelected(again, 'backwards')
  expect(boxesOf(firstParagraph(again))).toHaveLength(2)
})

test('an empty frame in the default properties of a file does not put paragraphs into a frame', () => {
  const document = textDocument('a|')
  const props = document.styles.props.copy()
  props.ParaPr = new CParagraphProps({ FramePr: new CFramePr(), KeepLines: true })
  document.styles.props = props.share()
  const { ParaPr } = open(writeDocyFile(document)).styles.props
  // `KeepLines` shows that the paragraph properties themselves were saved and read, so the missing
  // frame is not due to a loss of the whole record.
  expect([ParaPr.FramePr, ParaPr.KeepLines]).toEqual([undefined, true])
})

/**
 * Returns the numbers of the footnotes and the compatibility settings in a saved file. Each setting is a list of name,
 * owner and value.
 */
function recordsOf(document: Document): { readonly notes: readonly number[]; readonly settings: readonly string[][] } {
  const stream = parseTextEnvelope(writeDocyFile(document))
  const directory = new TableDirectory(stream)
  const [notes, settings]: [number[], string[][]] = [[], []]
  // Calls `use` for the records of one type within the given length, with the stream at the start
  // of their body. Nested calls walk down into records within records.
  const visit = (length: number, entryType: number, use: (length: number) => void): void => {
    new BinaryCommonReader(stream).readRecords(length, (type, inner) => {
      const end = stream.pos + inner
      if (type === entryType) use(inner)
      // Goes to the end of the record wherever `use` has left the stream. This skips records of
      // other types, and `use` may read a part of the body or go back in it.
      stream.seek(end)
      return ReadResult.ReadOk
    })
  }
  directory.readTable(DocyTable.Footnotes, () =>
    visit(stream.bytesLeft, NoteRecord.Entry, entry =>
      visit(entry, NoteRecord.Id, () => notes.push(stream.readInt32())),
    ),
  )
  directory.readTable(DocyTable.Settings, () =>
    visit(stream.bytesLeft, SettingsRecord.Compatibility, all =>
      visit(all, CompatibilityRecord.Setting, one => {
        const texts: string[] = []
        // The record is searched from its start once for each part, so the texts have the order of
        // `CompatibilitySettingRecord`, whatever their order in the file. A part that is missing
        // makes the list shorter.
        for (const part of Object.values(CompatibilitySettingRecord)) {
          const start = stream.pos
          visit(one, part, length => texts.push(stream.readStringBytes(length)))
          stream.seek(start)
        }
        settings.push(texts)
      }),
    ),
  )
  return { notes, settings }
}

test('a document of another program keeps its comments, note numbers and compatibility settings', () => {
  const { stream, writer } = new DocySaveContext(objectRegistry.whileLoading(() => new Document()))
  // An ordinary document supplies the owner of its first setting, which the settings written below
  // then use as well.
  const [usual] = recordsOf(textDocument('|')).settings
  const directory = new TableDirectoryWriter(stream, 4)
  directory.writeTable(DocyTable.Content, () =>
    writer.writeItem(BlockRecord.Paragraph, () =>
      writer.writeItem(ParagraphRecord.Content, () => {
        writer.writeItem(ContentRecord.Run, () =>
          writer.writeItem(RunRecord.Content, () =>
            writer.writeItem(RunContentRecord.FootnoteReference, () =>
              writer.writeValue(NoteReferenceRecord.Id, int32, 2),
            ),
          ),
        )
        // The comment has a reference but no records for the start and end of a range. The checks
        // below still expect two marks with its id.
        writer.writeValue(ContentRecord.CommentReference, int32, 7)
      }),
    ),
  )
  // Two separators between text and notes, and a note.
  directory.writeTable(DocyTable.Footnotes, () => {
    // The position in the list is the id, so the separators have 0 and 1, and the note has 2, the
    // number that the reference in the text uses.
    for (const [id, kind] of [1, 2, undefined].entries()) {
      writer.writeItem(NoteRecord.Entry, () => {
        writer.writeValue(NoteRecord.Type, byte, kind)
        writer.writeValue(NoteRecord.Id, int32, id)
        writer.writeItem(NoteRecord.Content, () => writer.writeItem(BlockRecord.Paragraph, () => {}))
      })
    }
  })
  directory.writeTable(DocyTable.Comments, () =>
    writer.writeItem(ListEntry, () => writer.writeValue(CommentProperty.Id, int32, 7)),
  )
  directory.writeTable(DocyTable.Settings, () =>
    writer.writeItem(SettingsRecord.Compatibility, () => {
      for (const name of ['doNotFlipMirrorIndents', 'differentiateMultirowTableHeaders']) {
        writer.writeItem(CompatibilityRecord.Setting, () => {
          writer.writeValue(CompatibilitySettingRecord.Name, string, name)
          writer.writeValue(CompatibilitySettingRecord.Uri, string, usual?.[1])
          writer.writeValue(CompatibilitySettingRecord.Value, string, '1')
        })
      }
    }),
  )
  const document = open(writeTextEnvelope('DOCY', stream.getData(), 'raw'))
  // Checks the document as it was read and once more after saving and reading, so that ids which
  // are changed by saving would be noticed too.
  for (const each of [document, open(writeDocyFile(document))]) {
    const [comment] = each.comments.items
    const marks = firstParagraph(each).content.filter(item => item instanceof CParagraphCommentMark)
    expect(marks.map(({ commentId }) => commentId)).toEqual([comment?.id, comment?.id])
    const { notes, settings } = recordsOf(each)
    // The separators keep their places before the note. If they were dropped or numbered anew, the
    // note would not have the number 2 any more.
    expect(notes).toEqual([0, 1, 2])
    // The payload has only the last two settings. The first three are added by saving, and those
    // of the payload follow in their order with their value "1". The mode is `Unset`, as the
    // payload gives none.
    expect(settings.map(([name, , value]) => `${name} ${value}`)).toEqual([
      `compatibilityMode ${CompatibilityMode.Unset}`,
      'overrideTableStyleFontSizeAndJustification 0',
      'enableOpenTypeFeatures 0',
      'doNotFlipMirrorIndents 1',
      'differentiateMultirowTableHeaders 1',
    ])
  }
})

test('styles and lists keep the ids that they have in the file', () => {
  const document = textDocument('|')
  const style = new WordStyle(new CWordStyleProps({ Name: 'My style' }))
  const lists = Array.from({ length: 2 }, () => new CListInstance(new CListInstanceProps()))
  runWithoutHistory(() => {
    document.styles.add(style)
    for (const list of lists) document.numbering.add(list)
  })
  const opened = open(writeDocyFile(document))
  const renamed = opened.styles.items.find(({ props }) => props.Name === 'My style')!
  // The properties are a shared record, so a changed copy replaces them. The new name must not
  // lead to a new id.
  renamed.props = Object.assign(renamed.props.copy(), { Name: 'Other' }).share()
  const [first, second] = opened.numbering.lists
  // With the first list gone, numbering the lists anew would give the second one the id "1".
  runWithoutHistory(() => opened.numbering.remove(first!))
  // A new save context tells which ids would be written, without writing a file. "Mystyle" is the
  // first name without its space, so it comes from the file that was read and not from the name
  // "Other".
  const context = new DocySaveContext(opened)
  expect([context.style(renamed.id), context.list(second!.id)]).toEqual(['Mystyle', '2'])
})
