import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../base/reset-engine'
import { contentOf } from '../../binary/charts/charts.test-model'
import { CChartDrawing } from '../../charts/model/chart-drawing'
import { ChartType } from '../../charts/model/chart-type'
import { chartOf } from '../../charts/model/charts.test-model'
import { changeAtRandom } from '../../charts/model/random-charts.test-model'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shapes.test-model'
import { writeDrawing } from '../drawing-forms'
import { CJsonReader } from '../json-reader'
import { CJsonWriter } from '../json-writer'
import { withEqualIds } from '../json.test-model'
import { readJson } from '../read-json'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const write = (chart: CChartDrawing): string => JSON.stringify(writeDrawing(new CJsonWriter(), chart))

function readChart(text: string): CChartDrawing {
  const read = readJson(new CJsonReader(), text)
  if (!(read instanceof CChartDrawing)) throw new Error('No chart came back')
  return read
}

test.each(Array.from({ length: 60 }, (_, seed) => seed))('random charts come back as they were, seed %i', seed => {
  const random = new Random(seed)
  const types = Object.values(ChartType).filter(type => type !== ChartType.unknown && type !== ChartType.regionMap)
  const chart = placed(chartOf(types[seed % types.length]!), { width: 100, height: 60 }, new TestSheet())
  for (let step = seed % 3 === 0 ? 0 : 12; step > 0; step--) changeAtRandom(chart, random)
  const text = write(chart)
  const copy = readChart(text)
  expect(withEqualIds(write(copy))).toEqual(withEqualIds(text))
  // An axis that doesn't say where its columns stand says so from now on.
  const content = [copy, chart].map(held => JSON.stringify(contentOf(held)).replaceAll(/,?"crossBetween":\d/g, ''))
  expect(withEqualIds(content[0]!)).toEqual(withEqualIds(content[1]!))
})
