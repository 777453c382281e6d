import { expect, test } from 'vitest'
import { ThemeColorSlot } from '../base/constants/drawing-codes'
import { defaultColorMap } from '../drawing/format/color-mapping'
import { createDefaultTheme } from '../drawing/format/default-theme'
import { type ThemeColors, ThemePaletteSender } from './theme-palette'

test('colours are sent only when they change or on request, and the standard ones only the first time or on request', () => {
  const sent: ThemeColors[] = []
  const sender = new ThemePaletteSender(colors => sent.push(colors), { isForText: false })
  const theme = createDefaultTheme()
  sender.check({})
  sender.check({ theme })
  sender.check({ theme })
  sender.check({ theme, mapping: Object.assign(defaultColorMap.copy(), { bg1: ThemeColorSlot.dk1 }) })
  sender.check({ theme }, { isForced: true })
  expect(sent.map(colors => [colors.theme.length, colors.standard !== undefined])).toEqual([
    [60, true],
    [60, false],
    [60, true],
  ])
})
