/** Converts cell formats for drawing. Colours are 0xRRGGBB, and lengths are in layout pixels. */
import { PresetPattern } from '../../../common/base/constants/drawing-codes'
import type { ThemeColors } from '../../../common/drawing/format/colors'
import { type BorderSide, BorderStyle } from '../../format/cell-border'
import type { CellColor } from '../../format/cell-colors'
import { type CellFill, CellGradientType, FillPattern } from '../../format/cell-fill'
import type { CellFormat } from '../../format/cell-format'
import { fillPatternToPresetName } from '../../format/format-names'
import type { HatchColors } from '../text/drawing-context'

interface SolidFill {
  readonly kind: 'solid'
  readonly color: number
}

interface HatchFill extends HatchColors {
  readonly kind: 'hatch'
  readonly pattern: PresetPattern
}

export interface GradientFill {
  readonly kind: 'gradient'
  /** Colours of the gradient, sorted by their positions from 0 to 1. */
  readonly stops: readonly { readonly position: number; readonly color: number }[]
  /**
   * Direction in degrees, clockwise from left to right. Undefined for a gradient from the edges to an inner rectangle.
   */
  readonly degree: number | undefined
  /** The inner rectangle, as distances from each side in parts of the cell, from 0 to 1. */
  readonly inner: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number }
}

export type ShownFill = SolidFill | HatchFill | GradientFill

export interface BorderLine {
  readonly style: BorderStyle
  readonly color: number
  /** Weight of the line. Between adjacent cells, the line with the larger weight is shown. */
  readonly weight: number
  readonly width: number
  /** Alternating lengths of dashes and gaps. The list is empty for a solid line. */
  readonly dashes: readonly number[]
}

export interface ShownFormat {
  readonly format: Readonly<CellFormat>
  /** Undefined if the cell has no visible fill. */
  readonly fill: ShownFill | undefined
  readonly start: BorderLine | undefined
  readonly top: BorderLine | undefined
  readonly end: BorderLine | undefined
  readonly bottom: BorderLine | undefined
  readonly diagonalDown: BorderLine | undefined
  readonly diagonalUp: BorderLine | undefined
}

export function showFormat(format: Readonly<CellFormat>, theme: ThemeColors | undefined): ShownFormat {
  const { fill, border } = format
  const line = (side: Readonly<BorderSide> | undefined) => borderLine(side, theme)
  const diagonal = (border?.diagonalDown || border?.diagonalUp) && line(border.diagonal)
  return {
    format,
    fill: fill && shownFill(fill, theme),
    start: line(border?.start),
    top: line(border?.top),
    end: line(border?.end),
    bottom: line(border?.bottom),
    diagonalDown: (border?.diagonalDown && diagonal) || undefined,
    diagonalUp: (border?.diagonalUp && diagonal) || undefined,
  }
}

// Fills

const black = 0
const white = 0xffffff

function shownFill(fill: Readonly<CellFill>, theme: ThemeColors | undefined): ShownFill | undefined {
  if (!fill.hasVisibleFill()) return undefined
  const { gradient, patternType = FillPattern.none, fgColor, bgColor } = fill
  const rgb = (color: Readonly<CellColor> | undefined, automatic: number) => color?.getRgb(theme) ?? automatic
  if (gradient) {
    const { type, stops = [], degree = 0, left = 0, top = 0, right = 0, bottom = 0 } = gradient
    return {
      kind: 'gradient',
      stops: stops
        .map(({ position = 0, color }) => ({ position, color: rgb(color, black) }))
        .sort((one, other) => one.position - other.position),
      degree: type === CellGradientType.path ? undefined : degree,
      inner: { left, top, right, bottom },
    }
  }
  if (patternType === FillPattern.solid) return { kind: 'solid', color: rgb(fgColor, white) }
  return {
    kind: 'hatch',
    pattern: PresetPattern[fillPatternToPresetName(patternType)],
    foreground: rgb(fgColor, black),
    background: rgb(bgColor, white),
  }
}

// Borders

const Weight = { Hair: 1, Thin: 2, Medium: 3, Double: 4, Thick: 5 } as const

type LineShape = Pick<BorderLine, 'weight' | 'width' | 'dashes'>

const thin = (...dashes: number[]): LineShape => ({ weight: Weight.Thin, width: 1, dashes })
const medium = (...dashes: number[]): LineShape => ({ weight: Weight.Medium, width: 2, dashes })

const lineShapes: Readonly<Record<BorderStyle, LineShape | undefined>> = {
  [BorderStyle.none]: undefined,
  [BorderStyle.hair]: { weight: Weight.Hair, width: 1, dashes: [1, 1] },
  [BorderStyle.dotted]: thin(2, 2),
  [BorderStyle.dashed]: thin(4, 2),
  [BorderStyle.dashDot]: thin(8, 3, 3, 3),
  [BorderStyle.dashDotDot]: thin(8, 3, 3, 3, 3, 3),
  [BorderStyle.thin]: thin(),
  [BorderStyle.mediumDashed]: medium(8, 4),
  [BorderStyle.mediumDashDot]: medium(9, 3, 3, 3),
  [BorderStyle.mediumDashDotDot]: medium(9, 3, 3, 3, 3, 3),
  [BorderStyle.slantDashDot]: medium(11, 2, 5, 2),
  [BorderStyle.medium]: medium(),
  [BorderStyle.double]: { weight: Weight.Double, width: 3, dashes: [] },
  [BorderStyle.thick]: { weight: Weight.Thick, width: 3, dashes: [] },
}

function borderLine(side: Readonly<BorderSide> | undefined, theme: ThemeColors | undefined): BorderLine | undefined {
  const style = side?.style ?? BorderStyle.none
  const shape = lineShapes[style]
  return shape && { ...shape, style, color: side?.color?.getRgb(theme) ?? black }
}

/**
 * Returns which of the two lines between adjacent cells is shown: the heavier one or, if they are equal, the darker
 * one.
 */
export function heavierLine(one: BorderLine | undefined, other: BorderLine | undefined): BorderLine | undefined {
  if (!one || !other || one === other) return one ?? other
  if (one.weight !== other.weight) return one.weight > other.weight ? one : other
  return brightness(other.color) < brightness(one.color) ? other : one
}

function brightness(rgb: number): number {
  return 299 * (rgb >> 16) + 587 * ((rgb >> 8) & 0xff) + 114 * (rgb & 0xff)
}
