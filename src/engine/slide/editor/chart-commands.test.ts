import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { ChartType } from '../../common/charts/model/chart-type'
import { typedNumbers } from '../../common/charts/model/charts.test-model'
import '../../common/charts/painters/all-painters'
import './chart-commands'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => {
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
  chart.recalculate()
  const { kind, x, y, extX, extY } = chart
  expect([kind, extX, extY]).toEqual(['chart', 152, 89])
  expect([x + extX / 2, y + extY / 2]).toEqual([size.width / 2, size.height / 2])
  editor.zyl_undo()
  expect(editor.presentation.currentPage!.drawings).not.toContain(chart)
})

test.each(Object.entries(typedNumbers))(
  'reads and shows typed numbers as usual in "%s"',
  async (language, expected) => {
    const editor = await editorWithSlides(['One', 'text'])
    editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)
    const settings = editor.zyl_getChartSettings!()!
    editor.zyl_setLocale(language)
    const shown = Object.keys(expected).map(text => {
      settings.putNumber(0, 0, '7')
      settings.putNumber(0, 0, text)
      return settings.getOwnData()?.series[0]?.numbers[0]
    })
    expect(shown).toEqual(Object.values(expected))
  },
)
