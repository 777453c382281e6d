/*
 * Turns the fill of a cell into the fill of a shape. Invisible fills are sorted out first, then
 * gradients, solid fills and finally patterns. Every colour passes through one local function that
 * resolves it against the theme, and that function is also handed to the gradient conversion.
 */
import { PathShade, PresetPattern } from '../../common/base/constants/drawing-codes'
import { rgbColorOfNumber, type CDrawingColor, type ThemeColors } from '../../common/drawing/format/colors'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CLinearShade,
  CPathShade,
  CPatternFillSpec,
  CRelativeRect,
  noFill,
  solidFill,
} from '../../common/drawing/format/fills'
import type { CellColor } from './cell-colors'
import { CellGradientType, FillPattern, type CellFill, type CellGradient } from './cell-fill'
import { fillPatternToPresetName } from './format-names'

const white = 0xffffff

/** Converts the fill of a cell to that of a shape. Patterns without colours are black on white. */
export function toDrawingFill(fill: Readonly<CellFill>, theme: ThemeColors | undefined): CFillSpec {
  // `automatic` stands in both for a missing colour and for one that `getRgb` can't resolve. `??`
  // is needed because black is 0 and must not count as missing.
  const drawingColor = (color: Readonly<CellColor> | undefined, automatic = 0): CDrawingColor =>
    rgbColorOfNumber(color?.getRgb(theme) ?? automatic)
  // This has to come before the solid case, where a missing foreground colour would be drawn as
  // black.
  if (!fill.hasVisibleFill()) return noFill()
  if (fill.gradient) return new CFillSpec({ fill: gradientFill(fill.gradient, drawingColor) })
  const { patternType = FillPattern.none, fgColor, bgColor } = fill
  // A solid fill shows its foreground colour; `bgColor` is ignored.
  if (patternType === FillPattern.solid) return solidFill(drawingColor(fgColor))
  const pattern = new CPatternFillSpec({
    ftype: PresetPattern[fillPatternToPresetName(patternType)],
    fgClr: drawingColor(fgColor),
    bgClr: drawingColor(bgColor, white),
  })
  return new CFillSpec({ fill: pattern })
}

/**
 * Any type other than `path`, including an unset one, gives a linear gradient. Unset insets,
 * angles and positions count as 0.
 */
function gradientFill(
  { type, stops = [], degree = 0, left = 0, top = 0, right = 0, bottom = 0 }: Readonly<CellGradient>,
  drawingColor: (color: Readonly<CellColor> | undefined) => CDrawingColor,
): CGradientFillSpec {
  const rect = new CRelativeRect({ l: 100 * left, t: 100 * top, r: 100 * right, b: 100 * bottom })
  // Exactly one of `path` and `lin` is set. Positions and angles are scaled and rounded to whole
  // numbers: 0.5 becomes 50,000 and 45 degrees become 2,700,000.
  return new CGradientFillSpec({
    gsLst: stops.map(
      ({ position = 0, color }) =>
        new CGradientStop({ pos: Math.round(100_000 * position), color: drawingColor(color) }),
    ),
    ...(type === CellGradientType.path
      ? { path: new CPathShade({ path: PathShade.rect, rect }) }
      : { lin: new CLinearShade({ angle: Math.round(60_000 * degree), scale: false }) }),
  })
}
