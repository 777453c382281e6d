/*
 * Plays mouse presses, finger taps, typing and commands on a page with one chart, and checks which
 * part is selected, edited or changed. Each test starts with a new page and a clustered column
 * chart with its own title, held in shared variables. Presses reach the parts only once the chart
 * is the single selected drawing, so the tests first click the chart and then the part. Comparing
 * the bytes of the chart before and after shows whether a step changed the content and whether
 * undo restores it completely.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { millimetresPerPixel } from '../../base/constants/units'
import { changeFontSize } from '../../../word/blocks/format-commands'
import { resetEngine } from '../../base/reset-engine'
import { c_oZylFill } from '../../base/constants/drawing-codes'
import { applyDrawingProps } from '../../drawing/control/commands/apply-properties'
import { zyl_CFillSolid, zyl_CShapeFill, zyl_CShapeProperty } from '../../drawing/control/commands/interface-records'
import { zyl_CColor } from '../../drawing/format/interface-colors'
import { Hand, PlainPage } from '../../drawing/control/plain-page.test-model'
import { setHitDistances } from '../../drawing/geometry/hit-distances'
import { formatTexts, removeSelection, typeText } from '../../drawing/control/text/text-commands'
import { getTextPropsOfSelection } from '../../drawing/control/text/text-properties'
import { getEditedText } from '../../drawing/control/text/text-target'
import type { CChartDrawing } from './chart-drawing'
import { ChartType } from './types/chart-type'
import { seriesOf } from './chart-walks'
import { changeChartType } from './types/change-type'
import { bytesOfChart, chartOf } from './charts.test-model'
import { resolveMainAxes } from './main-axes'
import { axisFields } from './parts/axes'
import { chartModelFields } from './parts/chart-model'
import type { ChartPart } from './parts/chart-part'
import type { CExtendedSeries } from './parts/extended-parts'
import type { ChartSeries } from './parts/series'
import { CChartTitle } from './parts/title'
import { getTitleText } from './text/title-text.test-model'
import '../painters/all-painters'
import { getPointFormat } from '../styles/point-format'
import { applyDesign } from '../styles/style-presets'

let page: PlainPage
let chart: CChartDrawing
let title: CChartTitle

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  chart = chartOf(ChartType.columnClustered)
  title = new CChartTitle()
  chartModelFields.title.put(chart.chart!, title)
  page.fill([chart])
})

/**
 * Both points are in mm on the page. The chart starts at 0, 0, so they are also positions in the
 * chart until it is moved.
 */
const onTitle = [76, 4] as const
const besideTitle = [30, 6] as const
/**
 * Sends the letters one by one, as keys do. Letters typed in a row still form a single undo step.
 */
const type = (text: string) => text.split('').forEach(letter => typeText(page.controller, letter, 1))

test('the first tap selects the chart, the second its title, and the third edits the title', () => {
  const finger = new Hand(page, { isFinger: true })
  const before = bytesOfChart(chart)
  finger.click(onTitle)
  expect([chart.selected, chart.innerSelection.part]).toEqual([true, undefined])
  finger.click(onTitle)
  // The title was not the selected part before this tap, so `selectPart` only selects it. The next
  // tap finds it selected and starts the editing.
  expect([chart.innerSelection.part, getEditedText(page.controller)]).toEqual([title, undefined])
  expect(chart.innerSelection.frames).toEqual([title.text])
  finger.click(onTitle)
  // Until something is typed, the cursor is in a draft that is not part of the chart's content.
  // This is why the bytes stay the same and there is nothing to undo.
  expect(getEditedText(page.controller)).toBe(title.draft?.content)
  // Nothing has been typed yet.
  expect([bytesOfChart(chart), page.history.canUndo()]).toEqual([before, false])

  type('New')
  expect(getTitleText(title)).toBe('New')
  const after = bytesOfChart(chart)
  page.undo()
  // One undo removes all three letters and also the title's own text, so the default title is
  // shown again.
  expect([getTitleText(title), bytesOfChart(chart), page.history.canUndo()]).toEqual(['Diagram Title', before, false])
  page.redo()
  expect([getTitleText(title), bytesOfChart(chart)]).toEqual(['New', after])
})

test('a tap near a handle edits the title below it, but a drag from there moves the handle', () => {
  setHitDistances(millimetresPerPixel, true)
  const finger = new Hand(page, { isFinger: true })
  for (let tap = 0; tap < 3; tap++) finger.click(onTitle)
  expect(getEditedText(page.controller)).toBe(title.draft?.content)
  type('New')
  finger.click(onTitle)
  // After typing, the text under the cursor is the stored `richText` and no longer the draft.
  expect([getTitleText(title), getEditedText(page.controller)]).toEqual(['New', title.richText?.content])
  finger.drag(onTitle, [onTitle[0], onTitle[1] + 20])
  // The drag moves the upper edge down by 20 mm, which leaves a height of 69, and it ends the text
  // editing.
  expect([getEditedText(page.controller), Math.round(chart.extY)]).toEqual([undefined, 69])
})

test('a press beside the parts selects the whole chart, and a drag from a part moves the chart', () => {
  const mouse = new Hand(page)
  mouse.click(onTitle)
  mouse.click(onTitle)
  mouse.click(besideTitle)
  expect(chart.innerSelection.part).toBeUndefined()
  // A press on a part does not select it at once. `pressChart` passes the selection on as
  // `release`, so that the same press can still become a drag of the chart.
  mouse.drag(onTitle, [onTitle[0] + 10, onTitle[1] + 20])
  expect([chart.x, chart.y].map(Math.round)).toEqual([10, 20])
  // The title has moved with the chart.
  expect(mouse.cursorAt([86, 24])).toBe('move')
  mouse.click([86, 24])
  expect(chart.innerSelection.part).toBe(title)
})

test('a press beside an edited title ends the editing and can drag the chart', () => {
  const mouse = new Hand(page)
  mouse.click(besideTitle)
  // With a click count above 1, `selectPart` treats the press as the second one, so the title is
  // edited although it was not selected before.
  mouse.click(onTitle, 2)
  expect(getEditedText(page.controller)).toBe(title.draft?.content)
  // The press hits no part, so `pressChart` clears the inner selection and returns undefined. The
  // press then belongs to the whole chart, which moves by 30 mm.
  mouse.drag(besideTitle, [besideTitle[0], besideTitle[1] + 30])
  expect([getEditedText(page.controller), Math.round(chart.y)]).toEqual([undefined, 30])
})

test('deleting removes the selected title, or the chart if no part is selected', () => {
  const mouse = new Hand(page)
  mouse.click(onTitle)
  mouse.click(onTitle)
  removeSelection(page.controller)
  // Removing the title also sets `autoTitleDeleted`.
  expect([chart.chart?.props.title, chart.chart?.props.autoTitleDeleted, chart.deleted]).toEqual([
    undefined,
    true,
    false,
  ])
  page.undo()
  expect(chart.chart?.props.title).toBe(title)
  // Clears the part selection, so that the next removal applies to the chart.
  mouse.click(besideTitle)
  removeSelection(page.controller)
  expect(chart.deleted).toBe(true)
})

test('typing with a selected title replaces its text', () => {
  const mouse = new Hand(page)
  mouse.click(onTitle)
  mouse.click(onTitle)
  // The title is selected but has no text cursor yet, so the letter replaces the whole text
  // instead of being inserted.
  type('N')
  expect(getTitleText(title)).toBe('N')
})

test('typing goes on in an axis title while the chart type changes', () => {
  const axis = resolveMainAxes(chart.plotArea!).valueAxis!
  const ofAxis = new CChartTitle()
  axisFields.title.put(axis, ofAxis)
  // The layout gives the new title its position, which is read below to find the point to press.
  chart.recalculate()
  const mouse = new Hand(page)
  const { x, y, width, height } = ofAxis.text!
  const point = [x + width / 2, y + height / 2] as const
  mouse.click(point)
  mouse.click(point, 2)
  type('on')
  const before = bytesOfChart(chart)
  page.history.runAction(1, () => changeChartType(chart.plotArea!, ChartType.line))
  page.recalculate()
  type('e')
  // Looks up the axis and its title anew on each call, because a change of type or an undo may put
  // other objects in their place.
  const shown = (): string | undefined => {
    const { title } = resolveMainAxes(chart.plotArea!).valueAxis!.props
    return title && getTitleText(title)
  }
  expect(shown()).toBe('one')
  const after = bytesOfChart(chart)
  // The first undo takes back the letter "e" and the second one the change of type. The "e" does
  // not join the step of "on", as the change lies between them.
  page.undo()
  page.undo()
  expect([shown(), bytesOfChart(chart)]).toEqual(['on', before])
  page.redo()
  page.redo()
  expect([shown(), bytesOfChart(chart)]).toEqual(['one', after])
})

test('keys do nothing after the edited title was removed', () => {
  const mouse = new Hand(page)
  mouse.click(onTitle)
  mouse.click(onTitle, 2)
  type('New')
  // Takes the title away while its text is being edited, as a change from elsewhere would.
  page.history.runAction(1, () => chartModelFields.title.set(chart.chart!, undefined))
  const after = bytesOfChart(chart)
  type('er')
  removeSelection(page.controller)
  // The removal must not fall back to the whole chart while the missing title is still the edited
  // part. Only the press beside it makes the chart the target again.
  expect([getTitleText(title), bytesOfChart(chart), chart.deleted]).toEqual(['New', after, false])
  mouse.click(besideTitle)
  removeSelection(page.controller)
  expect(chart.deleted).toBe(true)
})

test('the font size of the whole chart, or of a selected part, can be changed and undone', () => {
  applyDesign(chart, ChartType.columnClustered)
  const mouse = new Hand(page)
  mouse.click(besideTitle)
  const legend = chart.chart!.props.legend!
  const sizes = () =>
    [chart.chartSpace, title.props, legend.props].map(({ txPr }) => txPr?.ParaPr?.DefaultRunPr?.FontSize)
  const before = bytesOfChart(chart)
  // The sizes belong to the chart, the title and the legend. With the whole chart selected, the
  // reported size is the chart's own, here 10.
  expect([sizes(), getTextPropsOfSelection(page.controller)?.FontSize]).toEqual([[10, 14, 9], 10])
  formatTexts(page.controller, text => changeFontSize(text, true))
  // Each text goes up one step from its own size, so 10, 14 and 9 become 11, 16 and 10 and keep
  // their differences.
  expect(sizes()).toEqual([11, 16, 10])
  mouse.click(onTitle)
  formatTexts(page.controller, text => changeFontSize(text, true))
  // Only the selected title grows, from 16 to 18. Selecting it adds no undo step, so two undos
  // restore the start.
  expect([sizes(), getTextPropsOfSelection(page.controller)?.FontSize]).toEqual([[11, 18, 10], 18])
  page.undo()
  page.undo()
  expect(bytesOfChart(chart)).toBe(before)
})

/** Returns the middle of what is painted for a point or an axis. */
function middleOf(part: ChartPart, index?: number): readonly [x: number, y: number] {
  // Uses the first frame only. Without a frame the result is NaN, not a point at 0, 0 that looks
  // valid.
  const [frame] = chart.renderer.getFrames?.({ part, index }) ?? []
  const { x = NaN, y = NaN, width = 0, height = 0 } = frame ?? {}
  return [x + width / 2, y + height / 2]
}

/** Fills the selected part with red, in the same way as the screens do. */
function fillWithRed(): void {
  const solid = Object.assign(new zyl_CFillSolid(), { color: Object.assign(new zyl_CColor(), { r: 255, g: 0, b: 0 }) })
  const fill = Object.assign(new zyl_CShapeFill(), { type: c_oZylFill.FILL_TYPE_SOLID, fill: solid })
  applyDrawingProps(page.controller, Object.assign(new zyl_CShapeProperty(), { fill }))
}

/** Returns for each of the first three points of a series whether it is red. */
const areRed = (series: ChartSeries | CExtendedSeries) =>
  [0, 1, 2].map(index => {
    // A marker counts before the fill, and the line is used only if there is neither. This lets
    // one check serve columns, lines and scattered points. A missing colour counts as not red.
    const { brush, marker, pen } = getPointFormat(series, index)
    const { R, G } = (marker?.brush ?? brush ?? pen?.fill)?.getRGBAColor() ?? {}
    return R === 255 && G === 0
  })

test.each([
  'columnClustered',
  'columnClustered3D',
  'barStacked',
  'line',
  'lineMarkers',
  'area',
  'pie',
  'scatter',
  'radar',
  'waterfall',
  'treemap',
])('the first press on a point selects its series, the second one the point, and both can be filled: %s', name => {
  // The cast only lets the compiler accept the name as a key.
  changeChartType(chart.plotArea!, ChartType[name as 'pie'])
  page.recalculate()
  const { plotAreaRegion } = chart.plotArea!.props
  const isArea = name === 'area'
  // The last area is in front of the others.
  const series = plotAreaRegion?.series[0] ?? seriesOf(chart.plotArea).at(isArea ? -1 : 0)!
  const before = bytesOfChart(chart)
  const mouse = new Hand(page)
  const [x, y] = middleOf(series, 1)
  // An area ends at its points.
  const point = [x, y + (isArea ? 2 : 0)] as const
  const pressAndFill = () => {
    // Presses the same point each time, so the result depends on what was selected before: first
    // the series, then its point.
    mouse.click(point)
    fillWithRed()
    const { part, pointIndex } = chart.innerSelection
    return [part === series, pointIndex, ...areRed(series)]
  }
  // Selects the chart itself. Otherwise the first press on the point would be used up by that.
  mouse.click(besideTitle)
  expect(pressAndFill()).toEqual([true, undefined, true, true, true])
  page.undo()
  // The undo took back the red fill but not the selection, so this press is the second one on the
  // series. It selects point 1, and only this point turns red.
  expect(pressAndFill()).toEqual([true, 1, false, true, false])
  // Neither a series nor a point can be removed.
  removeSelection(page.controller)
  expect(chart.deleted).toBe(false)
  // One undo is enough to return to the start, since the refused removal left no step of its own.
  page.undo()
  expect(bytesOfChart(chart)).toBe(before)
  // The menu after a long press belongs to the whole chart.
  new Hand(page, { isFinger: true, isResting: true }).click(point)
  // `pressChart` clears the selected point for a resting press before it looks for parts.
  expect(chart.innerSelection.part).toBeUndefined()
})

test('a press on an axis selects it, so that its line and labels can be changed', () => {
  const { categoryAxis } = resolveMainAxes(chart.plotArea!)
  const mouse = new Hand(page)
  mouse.click(besideTitle)
  mouse.click(middleOf(categoryAxis!))
  expect(chart.innerSelection.part).toBe(categoryAxis)
  formatTexts(page.controller, text => changeFontSize(text, true))
  fillWithRed()
  const { spPr, txPr } = categoryAxis!.props
  // Both changes end up in the axis itself: the font size of the labels in `txPr`, and the fill in
  // `spPr`.
  expect([txPr?.ParaPr?.DefaultRunPr?.FontSize, spPr?.fill?.type]).toEqual([10, c_oZylFill.FILL_TYPE_SOLID])
  mouse.click(besideTitle)
  expect(chart.innerSelection.part).toBeUndefined()
})
