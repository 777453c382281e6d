/*
 * Checks charts on slides: where new ones are placed, how they look by default, how design
 * previews and text colours depend on the background, and how typed numbers are read. Charts are
 * inserted through the editor's chart commands and then read from the end of the slide's drawings,
 * since the newest is in front. Settings objects act on the chart directly, so changes made
 * through them can be undone one by one.
 */
import { createCanvas as createTestCanvas, loadImage } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { c_oZylFill } from '../../common/base/constants/drawing-codes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { paintDesign } from '../../common/charts/data/design-previews'
import { CChartDrawing } from '../../common/charts/model/chart-drawing'
import { createShownText } from '../../common/charts/model/text/chart-text'
import { ChartType } from '../../common/charts/model/types/chart-type'
import { getChartType } from '../../common/charts/model/types/plot-type'
import { typedNumbers } from '../../common/charts/model/charts.test-model'
import '../../common/charts/painters/all-painters'
import { designsOf } from '../../common/charts/styles/style-presets'
import { CFillSpec, CPictureFillSpec, CStretch, noFill } from '../../common/drawing/format/fills'
import { shapeFields } from '../../common/drawing/objects/drawing-props'
import { imageLoader } from '../../common/images/image-loader'
import { keepPictureData } from '../../common/images/user-pictures'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { letterColor } from '../../word/text/drawing/text-colors'
import { compiledProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { setBackground } from '../model/commands/design'
import './chart-commands'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => {
  // Clears what an earlier test left in the engine; fonts are then installed again, because text
  // is measured with them.
  resetEngine()
  installTestFonts('gg')
})

test('a new chart has the usual size and is centred on a slide without a placeholder for it', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const settings = editor.zyl_getChartSettings!()!
  settings.putType(ChartType.columnClustered3D)
  editor.zyl_addChartDrawingObject!(settings)
  const { drawings, size } = editor.presentation.currentPage!
  const chart = drawings.at(-1)!
  // Position and size are calculated values, so they have to be brought up to date before they are
  // read.
  chart.recalculate()
  const { kind, x, y, extX, extY } = chart
  expect([kind, extX, extY]).toEqual(['chart', 152, 89])
  expect([x + extX / 2, y + extY / 2]).toEqual([size.width / 2, size.height / 2])
  editor.zyl_undo()
  expect(editor.presentation.currentPage!.drawings).not.toContain(chart)
})

test('inserting another chart does not change the one that is still selected', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const types = [ChartType.pie, ChartType.columnClustered]
  // The first chart is still selected when the second is inserted. If the second type were applied
  // to the selection, the list below would not be pie, then columns.
  for (const type of types) editor.insertNewChart!(type)
  const charts = editor.presentation.currentPage!.drawings.filter(drawing => drawing instanceof CChartDrawing)
  expect(charts.map(({ plotArea }) => getChartType(plotArea))).toEqual(types)
})

test('a new chart on a slide has large text and no fill, except in the dark design', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)
  const chart = editor.presentation.currentPage!.drawings.at(-1) as CChartDrawing
  const { legend, title } = chart.chart!.props
  const sizes = [title, legend].map(part => part?.props.txPr?.ParaPr?.DefaultRunPr?.FontSize)
  // The title has size 21 and the legend 14, set in the text properties of each part.
  expect([sizes, chart.props.spPr.fill?.type]).toEqual([[21, 14], c_oZylFill.FILL_TYPE_NOFILL])
  const settings = editor.zyl_getChartSettings!()!
  const designs = designsOf(settings.type).map(design => {
    // `putStyle` changes the chart at once, so each design is an undo step of its own. Of the
    // five, the last one has a solid fill.
    settings.putStyle(design)
    return chart.props.spPr.fill?.type === c_oZylFill.FILL_TYPE_SOLID
  })
  expect(designs).toEqual([false, false, false, false, true])
  // Takes back one step for each design; the next undo then removes the chart itself.
  for (const _ of designs) editor.zyl_undo()
  editor.zyl_undo()
  expect(editor.presentation.currentPage!.drawings).not.toContain(chart)
})

test('previews of chart designs show the part of the background picture that is behind the chart', async () => {
  // Node has no canvas or image elements, so a canvas library draws and loads the pictures here.
  platform.createCanvas = (width, height) => createTestCanvas(width, height) as unknown as HTMLCanvasElement
  platform.loadPicture = async url => (await loadImage(url)) as unknown as HTMLImageElement
  const editor = await editorWithSlides(['One', 'text'])
  const picture = createTestCanvas(100, 10)
  const context = picture.getContext('2d')
  context.fillStyle = 'lime'
  // The picture is green from 10 to 90 percent of its width and transparent at both ends.
  // Stretched over a slide 254 wide, green reaches from 25.4 to 228.6. The centred chart, 152
  // wide, lies from 51 to 203 and so has green behind all of it.
  context.fillRect(10, 0, 80, 10)
  const id = keepPictureData(picture.toDataURL('image/png'))!
  // Waits for the picture, as painting uses what the loader already holds.
  await new Promise<void>(done => imageLoader.load([id], done))
  const fill = new CPictureFillSpec({ rasterImageId: id, stretch: new CStretch() })
  setBackground(editor.presentation, new CFillSpec({ fill }).share())
  editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)
  const chart = editor.presentation.currentPage!.drawings.at(-1) as CChartDrawing
  const preview = await loadImage(paintDesign(chart, designsOf(getChartType(chart.plotArea))[0]!))
  const shown = createTestCanvas(preview.width, preview.height).getContext('2d')
  shown.drawImage(preview, 0, 0)
  // Samples close to the left and right edges. A preview of the whole background would be
  // transparent there instead of green.
  const colors = [2, preview.width - 3].map(x => [...shown.getImageData(x, 2, 1, 1).data])
  expect(colors).toEqual([
    [0, 255, 0, 255],
    [0, 255, 0, 255],
  ])
})

// Each row gives a chart style, a fill, and the red part of the text colour under the themes 0, 4
// and 1: 0 is dark text, 255 light text. A chart without a fill follows the slide again, although
// its style is 42.
test.each([
  ['of the slide', 2, undefined, [0, 255, 0]],
  ['that is always light', 34, undefined, [0, 0, 0]],
  ['that is always dark', 42, undefined, [255, 255, 255]],
  ['without a fill', 42, noFill(), [0, 255, 0]],
])('text of a chart without a colour of its own suits a background %s', async (_, style, fill, expected) => {
  const editor = await editorWithSlides(['One', 'text'])
  editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)
  const chart = editor.presentation.currentPage!.drawings.at(-1) as CChartDrawing
  runWithoutHistory(() => {
    // The chart space is shared data, so a copy is changed and put in its place. Without `txPr`
    // the text has no colour of its own.
    chart.putSpace(Object.assign(chart.chartSpace.copy(), { style, txPr: undefined }).share())
    shapeFields.fill.set(chart, fill)
  })
  const shades = [0, 4, 1].map(theme => {
    editor.zyl_setTheme(theme)
    const [paragraph] = createShownText(chart, 'a', undefined).content.filter(isParagraph)
    return letterColor(compiledProps(paragraph!).TextPr, surroundingsOf(paragraph!).colorContext)?.R
  })
  expect(shades).toEqual(expected)
})

test.each(Object.entries(typedNumbers))(
  'numbers typed into chart data are read according to the language "%s"',
  async (language, expected) => {
    const editor = await editorWithSlides(['One', 'text'])
    editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)
    const settings = editor.zyl_getChartSettings!()!
    // The language changes after the settings were created, so they have to look it up when a
    // number is typed.
    editor.zyl_setLocale(language)
    const shown = Object.keys(expected).map(text => {
      // Puts 7 back before each text. Otherwise a text that is not accepted could pass with the
      // number left by the one before it.
      settings.putNumber(0, 0, '7')
      settings.putNumber(0, 0, text)
      return settings.getOwnData()?.series[0]?.numbers[0]
    })
    expect(shown).toEqual(Object.values(expected))
  },
)
