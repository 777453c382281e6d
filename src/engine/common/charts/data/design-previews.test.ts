/*
 * Checks in which order the previews of a chart type's designs are handed out, and the number that
 * is announced beforehand.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { ChartType } from '../model/types/chart-type'
import { designsOf } from '../styles/style-presets'
import { beginChartStylesPreview } from './design-previews'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('chart designs are painted once each, the preferred ones first, and unknown chart types have none', () => {
  const raise = vi.fn()
  const painted = (type: ChartType): number[] => {
    // Preferred designs are numbered from 1 but indexes start at 0, so 3 and 1 become 2 and 0.
    // There is no design 99, so it is skipped.
    const previews = beginChartStylesPreview({ raise }, type, { preferred: [3, 1, 99] })
    const indexes: number[] = []
    for (let next; (next = previews.nextChartStylePreview());) indexes.push(next.index)
    return indexes
  }
  const others = [...designsOf(ChartType.pie).keys()].filter(index => index !== 0 && index !== 2)
  expect([painted(ChartType.pie), painted(ChartType.unknown)]).toEqual([[2, 0, ...others], []])
  // The event is also raised for the unknown type, with 0.
  const counts = [others.length + 2, 0]
  expect(raise.mock.calls).toEqual(counts.map(count => ['zyl_onBeginChartStylesPreview', count]))
})
