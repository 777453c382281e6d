/*
 * Checks the texts that charts show in labels and titles: which parts they consist of, where each
 * part comes from, and how formatting reaches them. The charts are built from strings such as
 * 'Fruit: 1 3', a series name followed by its values, and their points get the categories a, b and
 * so on. The tests then change parts through setters such as `seriesFields` or `axisFields` and
 * compare the resulting text. The later tests cover charts built from plain values, their legend,
 * and the typing of series names.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import '../../../../word/text/registrations'
import { compiledProps } from '../../../../word/text/paragraph/compiled-props'
import { CRunFonts, fontNamed } from '../../../../word/text/props/run-fonts'
import type { RunPropsRequest } from '../../../../word/text/props/run-props'
import { CTextPrItem } from '../../../../word/text/run/text-pr-item'
import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { addToParagraph } from '../../../../word/blocks/container-typing'
import { paragraphsOf } from '../../../../word/blocks/container-selection'
import { VerticalText } from '../../../base/constants/drawing-codes'
import { resetEngine } from '../../../base/reset-engine'
import { CTextBodyProps } from '../../../drawing/format/text-body-properties'
import { placed } from '../../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../../drawing/objects/shape/shapes.test-model'
import { formatText } from '../text/format-text'
import { makeRichText } from '../text/part-text'
import { createChartFromValues, setChartLegendPosition } from '../data/chart-from-values'
import { LegendPosition } from '../chart-codes'
import { ChartType } from '../types/chart-type'
import { seriesOf } from '../chart-walks'
import { chartOf, describeData } from '../charts.test-model'
import { getExtendedLabel } from './extended-labels'
import { applyLabelFlags, getPointLabel, setPointDataLabel } from './label-operations'
import { getLabelText, labelOfPoint } from './label-text'
import { axisFields } from '../parts/axes'
import { chartModelFields } from '../parts/chart-model'
import { CDataLabels, CDataLabelsProps } from '../parts/data-labels'
import { legendFields } from '../parts/legend'
import { CChartTextProps, CDataSource, CManualLayout } from '../parts/records'
import { seriesFields } from '../parts/series'
import { CLabelText } from '../parts/text-part'
import { CChartTitle, CChartTitleProps, titleFields } from '../parts/title'
import { resolveMainAxes } from '../main-axes'
import { getCategoryText } from './point-texts'
import { getTextBodyProps } from '../text/text-body'
import { referencesOf } from '../data/chart-references'
import { seriesDataOf } from '../data/series-data'
import { getTitleText } from '../text/title-text.test-model'
import { setSeriesName } from '../data/typed-names'
import { TextCache } from '../data/value-cache'

// Each test builds its own charts and starts from an engine that has just been reset, so the order
// of the tests doesn't matter.
beforeEach(resetEngine)

type Flags = ConstructorParameters<typeof CDataLabelsProps>[0]

describe('label text', () => {
  // Returns the label text of the second point of the first series. With the default data 1 and 3,
  // that point has the category b, the value 3 and the share 3 / (1 + 3) = 75%.
  const textOf = (type: ChartType, flags: Flags, ...series: readonly string[]) => {
    const [first] = seriesOf(chartOf(type, ...(series.length > 0 ? series : ['Fruit: 1 3'])).plotArea)
    return getLabelText(new CDataLabelsProps(flags), first!, 1)
  }

  test('has its parts in a fixed order, with the separator between them', () => {
    // The flags are listed in the reverse of the expected order, so the text can't simply follow
    // the order in which they were set.
    const all = { showPercent: true, showVal: true, showCatName: true, showSerName: true }
    expect(textOf(ChartType.pie, all)).toBe('Fruit, b, 3, 75%')
    // A visible separator gets a space after it, whereas the line break below is used just as it
    // is.
    expect(textOf(ChartType.pie, { ...all, separator: ';' })).toBe('Fruit; b; 3; 75%')
    expect(textOf(ChartType.pie, { ...all, separator: '' })).toBe('Fruit b 3 75%')
    expect(textOf(ChartType.pie, { ...all, separator: '\n' })).toBe('Fruit\nb\n3\n75%')
  })

  test('has the percentage of a slice below its category', () => {
    const shares = { showPercent: true, showCatName: true }
    // No separator is set here. A pie then puts the percentage on a new line if only the category
    // is with it, while a column chart keeps the comma. With all four parts, as above, the pie
    // uses commas too.
    expect(textOf(ChartType.pie, shares)).toBe('b\n75%')
    expect(textOf(ChartType.columnClustered, shares)).toBe('b, 75%')
    // The values add up to 0, so the share can't be computed by division and has to come out as
    // 0%.
    expect(textOf(ChartType.pie, shares, 'Nothing: 0 0')).toBe('b\n0%')
  })

  test('is the text of a cell instead of all other parts, if the cell has one', () => {
    const chart = chartOf(ChartType.line, 'A: 1 2')
    const [series] = seriesOf(chart.plotArea)
    const settings = new CDataLabelsProps({ showDataLabelsRange: true, showVal: true })
    // Only point 0 has a cell text. Point 1 has none and falls back to the parts that are switched
    // on, here its value 2.
    const cache = TextCache.from([{ index: 0, value: 'first' }])
    seriesFields.datalabelsRange.set(series!, new CDataSource({ f: 'C1:C2', cache }))
    expect([0, 1].map(index => getLabelText(settings, series!, index))).toEqual(['first', '2'])
  })

  test('contains the value in extended charts unless it is switched off', () => {
    const label = (type: ChartType) => {
      // The series of these chart types are in the `plotAreaRegion` of the plot area.
      const { series = [] } = chartOf(type, 'A: 120').plotArea?.props.plotAreaRegion ?? {}
      return getExtendedLabel(series[0]!, 0)?.text
    }
    // No flags are set, so these are the defaults of the two types: a treemap names the category,
    // a funnel shows the value.
    expect([label(ChartType.treemap), label(ChartType.funnel)]).toEqual(['a', '120'])
  })

  test('includes the outer category for all points below it', () => {
    // The outer level is sparse: a year is stored only at the first point it covers. Point 1 has
    // no entry, so the search goes back to index 0 and finds 2024, while point 2 finds 2025 at its
    // own index.
    const years = TextCache.from([
      { index: 0, value: '2024' },
      { index: 2, value: '2025' },
    ])
    // The innermost level comes first in the cache, but last in the text.
    const source = new CDataSource({ cache: [TextCache.of('Q1', 'Q2', 'Q1'), years] })
    expect([0, 1, 2].map(index => getCategoryText(source, index))).toEqual(['2024 Q1', '2024 Q2', '2025 Q1'])
  })
})

test('a label can be shown at a single point', () => {
  const chart = chartOf(ChartType.columnClustered, 'A: 1 2 3')
  const [series] = seriesOf(chart.plotArea)
  expect(labelOfPoint(series!, 0)).toBeUndefined()
  // The arguments 0 and 1 are the indexes of the series and of the point. Point 0 must stay
  // without a label.
  setPointDataLabel(chart, 0, 1, { showSerName: true, showVal: true, showPercent: true })
  const shown = [0, 1].map(index => {
    const label = labelOfPoint(series!, index)
    return label && getLabelText(label.settings, series!, index)
  })
  // The percentage was requested too, but is missing here. `getLabelText` does write one for
  // column charts if the flag is set, so the flag is already dropped when the label is stored.
  expect(shown).toEqual([undefined, 'A, 2'])
  // `toBe` compares identity: the label that is already stored for the point must be returned, not
  // a new one.
  expect(getPointLabel(series!, 1)).toBe(series!.props.dLbls?.findLabel(1))
})

test('label settings of a series also apply to the labels of its points', () => {
  const chart = chartOf(ChartType.line)
  const labels = new CDataLabels(new CDataLabelsProps({ delete: true, showPercent: true, showLegendKey: true }))
  const [series] = seriesOf(chart.plotArea)
  seriesFields.dLbls.set(series!, labels)
  // Fetched before the flags change, so the change has to reach a label that already exists.
  const pointLabel = getPointLabel(series!, 2)
  // Flags that the request leaves out are switched off, not kept: the percentage and the legend
  // key were on before and must be off afterwards.
  applyLabelFlags(labels, undefined, { showVal: true, separator: '' })
  for (const { props } of [labels, pointLabel]) {
    expect([props.showVal, props.showPercent, props.showLegendKey, props.separator]).toEqual([
      true,
      false,
      false,
      undefined,
    ])
  }
  // Applying flags also brings back labels that were marked as deleted.
  expect(labels.props.delete).toBe(false)
})

test('titles without typed text show the name of the series, the text of their cell or a general name', () => {
  const titleOf = (type: ChartType, ...series: readonly string[]) => {
    const chart = chartOf(type, ...series)
    const title = new CChartTitle()
    // The title has to be attached before its text is read, because the generated text depends on
    // the part that holds it: chart, horizontal axis or vertical axis.
    chartModelFields.title.set(chart.chart!, title)
    return getTitleText(title)
  }
  expect([titleOf(ChartType.pie, 'Fruit: 1'), titleOf(ChartType.line)]).toEqual(['Fruit', 'Diagram Title'])
  const texts = chartOf(ChartType.line).plotArea!.axes.map(axis => {
    axisFields.title.set(axis, new CChartTitle())
    return getTitleText(axis.props.title!)
  })
  expect(texts).toEqual(['X Axis', 'Y Axis'])
  const strRef = new CDataSource({ f: 'A1', cache: TextCache.of('From a cell') })
  // This title belongs to no chart, so its text can only come from the cached text of the
  // reference.
  const ofCell = new CChartTitle(new CChartTitleProps({ tx: new CLabelText({ strRef }) }))
  expect([getTitleText(ofCell), getTitleText(new CChartTitle())]).toEqual(['From a cell', 'Axis Title'])
})

test('titles beside the plot run upwards, and vertical text that is rotated back by 90 degrees becomes horizontal', () => {
  const { valueAxis } = resolveMainAxes(chartOf(ChartType.line).plotArea!)
  const title = new CChartTitle()
  axisFields.title.set(valueAxis!, title)
  // Without text properties of its own, the title gets its direction from the axis it belongs to.
  expect(getTextBodyProps(title).vert).toBe(VerticalText.vert270)
  // Angles are in 60,000ths of a degree, so this is -90 degrees. It cancels the quarter turn of
  // the vertical text, which leaves horizontal text with rotation 0.
  const bodyPr = new CTextBodyProps({ vert: VerticalText.vert, rot: -5_400_000 })
  titleFields.txPr.set(title, new CChartTextProps({ bodyPr }))
  expect(getTextBodyProps(title)).toMatchObject({ vert: VerticalText.horz, rot: 0 })
  // Here the rotation adds to the quarter turn, 90 + 90 = 180 degrees. Horizontal text without
  // rotation can't express that, so both values stay.
  const upsideDown = new CTextBodyProps({ vert: VerticalText.vert, rot: 5_400_000 })
  titleFields.txPr.set(title, new CChartTextProps({ bodyPr: upsideDown }))
  expect(getTextBodyProps(title)).toMatchObject({ vert: VerticalText.vert, rot: 5_400_000 })
})

test('formatting a part applies to its text, whether generated or typed', () => {
  const chart = placed(chartOf(ChartType.line), {}, new TestSheet())
  const title = new CChartTitle()
  chartModelFields.title.set(chart.chart!, title)
  // Layout gives the title its `text`, which is read below and which `makeRichText` needs as the
  // source of its copy.
  chart.recalculate()
  const addProps = (props: RunPropsRequest) => (text: CBlockContainer) => addToParagraph(text, new CTextPrItem(props))
  // The size is set for the whole chart and the rest only for the title, so the title must keep
  // the size 8 when it gets its own formatting.
  formatText(chart, addProps({ FontSize: 8 }))
  formatText(title, addProps({ Bold: true, RFonts: new CRunFonts({ Latin: fontNamed('Arimo') }) }))
  chart.recalculate()
  const shownProps = () => {
    // Looks up the text on each call, because a layout can replace the `text` of the title.
    const [paragraph] = paragraphsOf(title.text!.text)
    const { Bold, FontSize, RFonts } = compiledProps(paragraph!).TextPr
    // Only the Latin font was requested, but the East Asian one is checked: the request has to set
    // that one as well.
    return [Bold, FontSize, RFonts.EastAsia?.Name]
  }
  expect(shownProps()).toEqual([true, 8, 'Arimo'])
  // Turns the generated text into an editable copy and recalculates the drawing itself. The look
  // must not change.
  makeRichText(title)
  expect(shownProps()).toEqual([true, 8, 'Arimo'])
})

test('a chart of plain values refers to the cells in which they would be, and its legend can be moved and removed', () => {
  const chart = createChartFromValues({
    width: 100,
    height: 50,
    type: ChartType.line,
    categories: ['a', 'b', 'c'],
    names: ['Fruit', undefined],
    values: [
      [1, 2, 3, 4],
      [5, 6, 7, 8],
    ],
  })!
  // Names are in column A, categories in row 1, and each series has a row from row 2 on. Three
  // categories end at column D, four values at column E. The second series has no name and
  // therefore no name reference, but still uses row 3.
  expect(referencesOf(chart).map(({ role, text }) => [role, text])).toEqual([
    ['name', 'Sheet1!$A$2'],
    ['categories', 'Sheet1!$B$1:$D$1'],
    ['values', 'Sheet1!$B$2:$E$2'],
    ['categories', 'Sheet1!$B$1:$D$1'],
    ['values', 'Sheet1!$B$3:$E$3'],
  ])
  expect([describeData(chart)[0], chart.deleted]).toEqual(['Fruit: 1 2 3 4', false])
  const { legend } = chart.chart!.props
  legendFields.layout.set(legend!, new CManualLayout({ x: 0.1, y: 0.7 }))
  setChartLegendPosition(chart, 'top')
  // Choosing a position clears the manual layout, which would otherwise still hold the legend at
  // 0.1 and 0.7.
  expect(legend!.props.layout?.hasAny()).toBe(false)
  // An unknown position is ignored, so the legend stays at the top.
  setChartLegendPosition(chart, 'middle')
  expect(chart.chart?.props.legend?.props.legendPos).toBe(LegendPosition.t)
  setChartLegendPosition(chart, 'none')
  expect(chart.chart?.props.legend).toBeUndefined()
})

test('without a connection to cells, a series name can only be typed as text', () => {
  const chart = chartOf(ChartType.line, 'A: 1')
  const [series] = seriesOf(chart.plotArea)
  // The error 0 means success, so neither of these inputs may be accepted. The second one is a
  // formula, which would need cells.
  expect([setSeriesName(series!, '').error, setSeriesName(series!, '=B1&"x"').error]).not.toContain(0)
  expect([setSeriesName(series!, 'Sales').error, seriesDataOf(chart)[0]?.name?.text]).toEqual([0, 'Sales'])
})
