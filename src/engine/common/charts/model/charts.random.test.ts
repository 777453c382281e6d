/*
 * Applies 40 random edits to a column chart with two series and checks that its stored bytes
 * survive undo, redo and transfer. Each seed is one test: it edits, takes a snapshot, goes back to
 * the start and forward again, then loads the sent changes into a second chart built the same way.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { loadChanges } from '../../base/co-editing/load-changes'
import { History, useHistory } from '../../base/history/history'
import { changeBytes } from '../../base/history/sent-changes'
import { objectRegistry } from '../../base/object-registry'
import { resetEngine } from '../../base/reset-engine'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import type { CChartDrawing } from './chart-drawing'
import { ChartType } from './types/chart-type'
import { bytesOfChart, chartOf, describeData } from './charts.test-model'
import { getChartType } from './types/plot-type'
import { getTitleText } from './text/title-text.test-model'
import { changeAtRandom } from './random-charts.test-model'

beforeEach(resetEngine)

function openChart(): { chart: CChartDrawing; history: History } {
  // Repeated here because a test opens a second chart halfway, which has to start from the same
  // state as the first.
  resetEngine()
  installTestFonts('gg')
  const history = useHistory(new History())
  const chart = objectRegistry.whileLoading(() => {
    const sheet = new TestSheet()
    return placed(chartOf(ChartType.columnClustered, 'A: 1 2 3', 'B: 4 5 6'), { width: 100, height: 60 }, sheet)
  })
  return { chart, history }
}

const described = (chart: CChartDrawing): unknown => [
  getChartType(chart.plotArea),
  describeData(chart),
  chart.chart?.props.title && getTitleText(chart.chart.props.title),
]

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'random edits of a chart can be undone, redone and sent to another user, seed %i',
  seed => {
    const random = new Random(seed)
    const { chart, history } = openChart()
    const start = bytesOfChart(chart)
    for (let step = 0; step < 40; step++) {
      // Gives each edit its own undo step, so the redo loop below replays them one at a time.
      history.createPoint()
      changeAtRandom(chart, random)
    }
    const end = bytesOfChart(chart)
    const shown = described(chart)
    expect(described(chart.copy())).toEqual(shown)
    // Runs after the snapshot, so stored content that it changes outside the history can make the
    // comparisons below fail.
    chart.recalculate()

    history.undo({ all: true })
    expect(bytesOfChart(chart)).toBe(start)
    while (history.canRedo()) history.redo()
    expect(bytesOfChart(chart)).toBe(end)

    // Taken before the second chart is opened, because that resets the engine and puts another
    // history in use.
    const sent = changeBytes(history)
    const other = openChart()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(bytesOfChart(other.chart)).toBe(end)
    expect(described(other.chart)).toEqual(shown)
  },
)
