/** Calculates the colours, data bars and icons that conditional formats give to numbers. */
import type { ThemeColors } from '../../../common/drawing/format/colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { RgbColor } from '../../format/cell-colors'
import { CellFormat } from '../../format/cell-format'
import { CondFormatIconSet } from '../../format/format-names'
import type { CondColorScale } from './color-scale'
import { DataBarAxisPosition, DataBarDirection, negativeBarColor, type CondDataBar } from './data-bar'
import { iconCount, type CondIconSet } from './icon-set'
import { shareBetween } from './thresholds'

/** Data bar in a cell. Positions are fractions of the cell's width, measured from the side where the sheet begins. */
export interface BarMark {
  readonly from: number
  readonly to: number
  /** Position of the axis, where the number 0 is, or undefined if the bar has no axis. */
  readonly axis: number | undefined
  /** Colour of the bar, as 0xRRGGBB. */
  readonly color: number
  readonly borderColor: number | undefined
  readonly axisColor: number | undefined
  readonly isGradient: boolean
}

/** Icon of a set. `index` is 0 for the icon of the lowest values. */
export interface IconMark {
  readonly set: CondFormatIconSet
  readonly index: number
}

/**
 * Number of colours between two thresholds. Without this limit, a column could have a different format for each number.
 */
const colorSteps = 255
const formatsByColor = new Map<number, Readonly<CellFormat>>()

function fillFormat(rgb: number): Readonly<CellFormat> {
  let format = formatsByColor.get(rgb)
  if (!format) {
    const fill = new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb }) })
    format = new CellFormat({ fill }).share()
    // This limit is higher than the number of colours in one scale. Removed formats are created again when needed.
    if (formatsByColor.size > 4096) formatsByColor.clear()
    formatsByColor.set(rgb, format)
  }
  return format
}

/**
 * Returns the fill for a number in a colour scale, or undefined if a colour is missing. A threshold that is lower than
 * an earlier one is raised to it.
 */
export function scaleFormat(
  { colors = [] }: Readonly<CondColorScale>,
  thresholds: readonly number[],
  value: number,
  theme: ThemeColors,
): Readonly<CellFormat> | undefined {
  const levels: number[] = []
  for (const level of thresholds) levels.push(Math.max(level, levels.at(-1) ?? level))
  const above = levels.findIndex(level => value < level)
  const upper = above < 0 ? levels.length - 1 : Math.max(above, Math.min(1, levels.length - 1))
  const lower = Math.max(upper - 1, 0)
  const [from, to] = [colors[lower]?.getRgb(theme), colors[upper]?.getRgb(theme)]
  if (from === undefined || to === undefined) return undefined
  const share = shareBetween(value, levels[lower]!, levels[upper]!)
  return fillFormat(mixColors(from, to, Math.round(share * colorSteps) / colorSteps))
}

function mixColors(from: number, to: number, share: number): number {
  const channel = (shift: number): number => {
    const [start, end] = [(from >> shift) & 0xff, (to >> shift) & 0xff]
    return Math.round(start + (end - start) * share) << shift
  }
  return channel(16) | channel(8) | channel(0)
}

export function barMark(
  bar: Readonly<CondDataBar>,
  thresholds: readonly number[],
  value: number,
  theme: ThemeColors,
  isRightToLeft: boolean,
): BarMark {
  const [first = 0, second = 0] = thresholds
  const [low, high] = [Math.min(first, second), Math.max(first, second)]
  const { axisPosition, direction, minLength = 10, maxLength = 90 } = bar
  const isNegative = value < 0
  const [shortest, longest] = [minLength / 100, maxLength / 100]
  let from = 0
  let to = shortest + (longest - shortest) * shareBetween(value, low, high)
  let axis: number | undefined
  if (low < 0 && axisPosition !== DataBarAxisPosition.none) {
    const isMiddle = axisPosition === DataBarAxisPosition.middle
    const highest = Math.max(high, 0)
    axis = from = isMiddle ? 0.5 : shareBetween(0, low, highest)
    const room = isNegative ? axis : 1 - axis
    const length = isNegative ? 1 - shareBetween(value, low, 0) : shareBetween(value, 0, highest)
    to = axis + (isNegative ? -1 : 1) * room * longest * length
  }
  const isReversed =
    direction === DataBarDirection.leftToRight
      ? isRightToLeft
      : direction === DataBarDirection.rightToLeft && !isRightToLeft
  const orientedShare = (share: number): number => (isReversed ? 1 - share : share)
  const color = bar.color?.getRgb(theme) ?? 0
  const borderColor = bar.borderColor?.getRgb(theme)
  const negativeColor = bar.negativeColor?.getRgb(theme) ?? negativeBarColor
  const negativeBorder =
    borderColor === undefined ? undefined : (bar.negativeBorderColor?.getRgb(theme) ?? negativeBarColor)
  return {
    from: orientedShare(from),
    to: orientedShare(to),
    axis: axis === undefined ? undefined : orientedShare(axis),
    color: isNegative && !bar.negativeBarColorSameAsPositive ? negativeColor : color,
    borderColor: isNegative && bar.negativeBarBorderColorSameAsPositive === false ? negativeBorder : borderColor,
    axisColor: bar.axisColor?.getRgb(theme) ?? 0,
    isGradient: bar.gradient ?? true,
  }
}

/** Returns the icon for a number, or undefined if the set has none for it. */
export function iconMark(
  icons: Readonly<CondIconSet>,
  thresholds: readonly number[],
  value: number,
): IconMark | undefined {
  const { iconSet = CondFormatIconSet['3TrafficLights1'], valueObjects = [], customIcons = [], reverse } = icons
  const level = thresholds.findLastIndex((threshold, i) => {
    return i === 0 || value > threshold || (value === threshold && (valueObjects[i]?.gte ?? true))
  })
  const custom = customIcons[level]
  const set = custom?.iconSet ?? iconSet
  const count = iconCount(set)
  const index = custom ? (custom.iconId ?? 0) : reverse ? count - 1 - level : level
  return index >= 0 && index < count ? { set, index } : undefined
}
