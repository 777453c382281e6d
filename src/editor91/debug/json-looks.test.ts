/*
 * Checks that texts, presentations and charts draw the same after a trip through JSON. Each test
 * writes an original with a CJsonWriter, reads the text into a second object and records how both
 * are drawn. A recording holds the drawing steps and their numbers; expectSameLook wants equal
 * steps but allows numbers a small rounding difference. Engine state is reset before each test,
 * and layout is run explicitly because animation frames never fire here.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../test/fonts'
import { platform } from '../../engine/common/base/platform'
import { resetEngine } from '../../engine/common/base/reset-engine'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { docyCodec } from '../../engine/common/binary/word/docy-codec'
import { buildChartFromSeries } from '../../engine/common/charts/model/build-chart'
import { TitleChoice } from '../../engine/common/charts/model/chart-codes'
import { CChartDrawing } from '../../engine/common/charts/model/chart-drawing'
import { CChartSettings } from '../../engine/common/charts/model/chart-settings'
import { ChartType } from '../../engine/common/charts/model/types/chart-type'
import { sampleSeries } from '../../engine/common/charts/model/data/sample-series'
import '../../engine/common/charts/painters/all-painters'
import { createDefaultTheme } from '../../engine/common/drawing/format/default-theme'
import type { DrawingParent } from '../../engine/common/drawing/objects/drawing-parent'
import { drawingFields } from '../../engine/common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../engine/common/drawing/objects/graphic-object-base'
import { recordDrawing, type Drawn } from '../../engine/common/graphics/renderer.test-model'
import { imageLoader } from '../../engine/common/images/image-loader'
import { writeDrawing } from '../../engine/common/json/drawing-forms'
import { CJsonReader } from '../../engine/common/json/json-reader'
import { CJsonWriter } from '../../engine/common/json/json-writer'
import { putJsonIn } from '../../engine/common/json/json.test-model'
import { readJson } from '../../engine/common/json/read-json'
import { readPresentation, writePresentation } from '../../engine/common/json/slides/presentation'
import { writeDocument } from '../../engine/common/json/text/document'
import { CPresentation, presentationLists } from '../../engine/slide/model/presentation'
import { drawSlidePage } from '../../engine/slide/model/slide-painting'
import type { Document } from '../../engine/word/document/document'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import { finishLayout } from '../../engine/word/layout/layout-slices'
import { drawDocumentPage } from '../../engine/word/layout/page-drawing'
import { TestViewPort } from '../../engine/word/layout/view-port.test-model'
import { createAnimatedPresentation } from './sample-files/animations'
import { chartVariants, type ChartVariant } from './sample-files/chart-variants'
import { createAlbum, createSamplePresentation } from './sample-files/talk'
import { sampleTexts } from './sample-files/texts'

const picture = 'https://example.org/bed.png'

// Runs once, before the first reset below, so the tests count on the loaded equations outliving
// resetEngine.
beforeAll(loadEquations)
// The reset comes first, so that it cannot undo the settings after it. The replaced requestFrame
// never calls its callback, so work put off to a frame does not run. The fixed clock gives
// original and copy the same present time.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.requestFrame = () => 0
  platform.now = () => 1_800_000_000_000
  imageLoader.load([picture])
})

/** Largest allowed difference between two positions, in mm. JSON rounds lengths to whole numbers of small units. */
const roundedBy = 0.05

/**
 * An original page without numbers fails at once, since two empty recordings would otherwise count
 * as equal. Comparing the steps page by page also demands the same number of pages.
 */
function expectSameLook(copies: readonly Drawn[], originals: readonly Drawn[]): void {
  expect(originals.every(({ numbers }) => numbers.length > 0)).toBe(true)
  expect(copies.map(({ steps }) => steps)).toEqual(originals.map(({ steps }) => steps))
  // From here on the pages are joined to one list for each side. The lengths are compared first,
  // so each expected number has a partner at the same index. The filter keeps the expected numbers
  // that are too far off, which a failure then prints: 10 against 10.04 passes, 10 against 10.06
  // is listed.
  const [numbers, expected] = [copies, originals].map(pages => pages.flatMap(page => page.numbers))
  expect(numbers).toHaveLength(expected!.length)
  expect(expected!.filter((number, i) => Math.abs(number - numbers![i]!) > roundedBy)).toEqual([])
}

/**
 * The layout is brought to its end before the pages are listed, as a later slice of it could still
 * add some.
 */
function drawPages(document: Document): readonly Drawn[] {
  document.viewPort = new TestViewPort()
  finishLayout(document)
  return document.pages.map((_, page) => recordDrawing(renderer => drawDocumentPage(document, page, renderer)))
}

/** Sample texts without the book, which is long. */
const texts = Object.entries(sampleTexts).filter(([name]) => name !== 'book')

test.each(texts)('%s looks the same after its text was written as JSON and read again', (_, create) => {
  // Original and copy are opened from the same sample, so that what the JSON does not carry comes
  // from the same file on both sides.
  const open = (): Document => {
    const editor = new WordEditor()
    docyCodec(editor).read(create())
    return editor.document
  }
  const document = open()
  // Has to happen before the copy is opened: afterwards the original would be drawn without its
  // comments.
  const pages = drawPages(document)
  const whole = { numbering: true, styles: true, sectPr: true }
  const text = JSON.stringify(writeDocument(new CJsonWriter(), document, whole))
  // Comments are shown only in the document that was opened last.
  const copy = open()
  putJsonIn(copy, text)
  expectSameLook(drawPages(copy), pages)
})

// The rows hold functions, not finished presentations. Rows are evaluated while tests are
// collected, before the hooks have reset the engine and installed the fonts.
test.each([
  ['a presentation', () => createSamplePresentation(undefined, picture)],
  ['an album', () => createAlbum(picture)],
  ['a presentation with animations', createAnimatedPresentation],
])('%s looks the same after it was written as JSON and read again', (_, create) => {
  const talk = create()
  const copy = new CPresentation()
  // The props are taken straight from the original, so the comparison says nothing about them.
  copy.props = talk.props
  const text = JSON.stringify(writePresentation(new CJsonWriter(), talk))
  // The reader knows the copy as its presentation, but the slides it returns become part of the
  // copy only through the insertion below.
  const slides = readPresentation(new CJsonReader({ presentation: copy }), JSON.parse(text))
  presentationLists.slides.insert(copy, 0, slides)
  // Each page is laid out just before it is recorded, in the copy as well as in the original.
  const draw = ({ allPages }: CPresentation) =>
    allPages.map(page => {
      page.layOut()
      return recordDrawing(renderer => drawSlidePage(renderer, page, { isForShow: true }))
    })
  expectSameLook(draw(copy), draw(talk))
})

/**
 * Smallest parent that lets a chart be drawn without a workbook. Both charts of a test share it,
 * and with it the theme, so a difference in color cannot come from the parent.
 */
const sheet: DrawingParent = {
  id: 'charts',
  drawingParentKind: 'sheet',
  colorContext: { theme: createDefaultTheme() },
  onDrawingChanged() {},
}

/**
 * The parent is set before the chart is recalculated, so that its color context is there for both
 * calculation and drawing.
 */
function drawOn(parent: DrawingParent, chart: GraphicObjectBase): Drawn {
  drawingFields.parent.put(chart, parent)
  chart.recalculate()
  return recordDrawing(renderer => chart.draw(renderer))
}

/** Chart types that can be drawn. Maps, for example, are only kept in files. */
const chartTypes = Object.entries(ChartType).filter(([name]) => name !== 'unknown' && name !== 'regionMap')

// First each drawable type with plain sample data, then the variants. A variant without data of
// its own also gets the sample series of its type.
test.each<ChartVariant>([...chartTypes.map(([name, type]) => ({ name, type })), ...chartVariants])(
  'a chart looks the same after it was written as JSON and read again: $name',
  ({ type, data = sampleSeries(type), change }) => {
    const chart = buildChartFromSeries(data, new CChartSettings({ type, title: TitleChoice.noOverlay }))!
    drawingFields.deleted.put(chart, false)
    // The change is made before writing, so it has to pass through the JSON too.
    change?.(chart)
    const copy = readJson(new CJsonReader(), JSON.stringify(writeDrawing(new CJsonWriter(), chart)))
    expect(copy).toBeInstanceOf(CChartDrawing)
    if (copy instanceof CChartDrawing) expectSameLook([drawOn(sheet, copy)], [drawOn(sheet, chart)])
  },
)
