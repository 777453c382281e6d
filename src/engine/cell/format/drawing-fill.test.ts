/*
 * Converts cell fills with the default theme and compares the resulting shape fills as plain
 * objects, covering no fill, solid, pattern, and linear and path gradients.
 */
import { expect, test } from 'vitest'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { RgbColor, ThemeColor } from './cell-colors'
import { CellFill, CellGradient, CellGradientStop, CellGradientType, FillPattern } from './cell-fill'
import { toDrawingFill } from './drawing-fill'

const black = { type: 1, R: 0, G: 0, B: 0 }
/**
 * Cell stops lie between 0 and 1, drawing stops between 0 and 100,000, so 0.5 here matches 50,000
 * in `gsLst`.
 */
const stops = [0, 0.5].map(position => new CellGradientStop({ position, color: new RgbColor({ rgb: 0 }) }))
const gsLst = [0, 50_000].map(pos => ({ pos, color: { color: black } }))

test.each([
  ['a solid fill without a colour', { patternType: FillPattern.solid }, { type: 2 }],
  [
    'a solid fill',
    { patternType: FillPattern.solid, fgColor: new ThemeColor({ theme: 4 }) },
    { type: 3, color: { color: { type: 1, R: 0x4f, G: 0x81, B: 0xbd } } },
  ],
  [
    'a pattern',
    { patternType: FillPattern.lightUp },
    { type: 5, ftype: 'ltUpDiag', fgClr: { color: black }, bgClr: { color: { type: 1, R: 255, G: 255, B: 255 } } },
  ],
  [
    'a gradient downwards',
    { gradient: new CellGradient({ degree: 90, stops }) },
    { type: 4, gsLst, lin: { angle: 5_400_000, scale: false } },
  ],
  [
    'a gradient from the centre',
    { gradient: new CellGradient({ type: CellGradientType.path, left: 0.5, right: 0.5, stops }) },
    { type: 4, gsLst, path: { path: 'rect', rect: { l: 50, t: 0, r: 50, b: 0 } } },
  ],
])('converts %s to the fill of a shape', (_what, fill, drawn) => {
  // A solid fill without a colour must give type 2, no fill, and not solid black. The angle of 90
  // degrees becomes 90 × 60,000 = 5,400,000, and the inset 0.5 becomes 50 percent.
  expect(toDrawingFill(new CellFill(fill), createDefaultTheme()).toObject()).toEqual({ fill: drawn })
})
