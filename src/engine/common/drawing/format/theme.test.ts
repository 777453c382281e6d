import { expect, test } from 'vitest'
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { rgbColor, schemeColor } from './colors'
import { createDefaultTheme } from './default-theme'
import { RGBA } from './rgba'

test('a new accent changes the colours that refer to it', () => {
  const theme = createDefaultTheme()
  const color = schemeColor(ThemeColorSlot.accent1)
  const painted = new RGBA()
  color.calculate({ theme }, painted)
  expect(painted.number).toBe(0x4f81bd)
  theme.setSlotColor(ThemeColorSlot.accent1, rgbColor(1, 2, 3))
  color.calculate({ theme }, painted)
  expect(painted.number).toBe(0x010203)
})
