/*
 * Checks that refreshing a chart from its linked workbook rereads the cells, keeps data whose
 * cells are gone and updates the stored link. The chart starts with its own values, its references
 * are redirected to the second sheet of the workbook, and the outcome is compared after a single
 * update.
 */
import { beforeEach, expect, test } from 'vitest'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { ChartExternalDataLink, ReferenceData } from '../../base/external-data-link'
import { resetEngine } from '../../base/reset-engine'
import { chartFields } from '../model/chart-drawing'
import { createChartFromValues } from '../model/data/chart-from-values'
import { referencesOf } from '../model/data/chart-references'
import { ChartType } from '../model/types/chart-type'
import { describeData } from '../model/charts.test-model'
import { updateChartDataLink } from './linked-workbook'

beforeEach(resetEngine)

test('a chart takes over the data and the new location of its linked workbook', () => {
  const chartData = { names: ['North', 'South'], categories: [1, 2], values: [[7, 8], [9]] }
  const chart = createChartFromValues({ width: 100, height: 50, type: ChartType.line, ...chartData })!
  chartFields.externalReference.put(chart, new ChartExternalDataLink({ path: 'a.xlsx' }))
  // Each series has a name, categories and values, in this order, so index 5 is the values of the
  // second series.
  for (const [index, reference] of referencesOf(chart).entries()) {
    // One of the references is to a sheet that no longer exists.
    reference.setText(index === 5 ? '[a.xlsx]Gone!$A$1' : reference.text.replace('Sheet1!', "'[a b.xlsx]My sales'!"))
  }
  const workbook = testWorkbook({ Other: [''], 'My sales': ['|1|2', 'East|70|80', 'West|90|'] })
  updateChartDataLink(chart, workbook, { referenceData: new ReferenceData({ fileKey: 'k', instanceId: '2' }) })
  // The name West is read anew, but its 9 stays although the sheet has 90, because its reference
  // finds no cells.
  expect(describeData(chart)).toEqual(['East: 70 80', 'West: 9'])
  // No path was passed, so the old one is kept beside the new reference data.
  expect(chart.chartSpace.externalReference?.toObject()).toEqual({
    path: 'a.xlsx',
    referenceData: { fileKey: 'k', instanceId: '2' },
  })
})
