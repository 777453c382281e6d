/** The 36 colour styles for sparklines that the gallery offers, in six rows. */
import { type CellColor, areCellColorsEqual, CellThemeSlot, RgbColor, ThemeColor } from '../../format/cell-colors'
import { SparklineGroup, SparklineType } from './sparkline-group'

/** Colours of a sparkline. */
interface SparklineStyle {
  /** Colour of the line or the columns. */
  readonly series: Readonly<CellColor>
  /** Colour of all marked points, such as the first or the highest one. */
  readonly points: Readonly<CellColor>
}

const { accent1, accent2, accent3, accent4, accent5, accent6, lt1, dk1 } = CellThemeSlot
const accents = [accent1, accent2, accent3, accent4, accent5, accent6]
const themed = (theme: number, tint: number): Readonly<CellColor> => new ThemeColor({ theme, tint }).share()
const fixed = (rgb: number): Readonly<CellColor> => new RgbColor({ rgb }).share()

const accentStyles = [-0.5, -0.25, 0, 0.4].flatMap(tint =>
  accents.map((accent, i): SparklineStyle => {
    return { series: themed(accent, tint), points: themed(accents[(i + 1) % accents.length]!, tint) }
  }),
)
const greyStyles: readonly SparklineStyle[] = [
  { series: themed(dk1, 0), points: themed(lt1, -0.5) },
  { series: themed(dk1, 0.15), points: themed(lt1, -0.35) },
  { series: themed(dk1, 0.35), points: themed(dk1, 0) },
  { series: themed(lt1, -0.5), points: themed(dk1, 0) },
  { series: themed(lt1, -0.35), points: themed(dk1, 0.15) },
  { series: themed(lt1, -0.25), points: themed(dk1, 0.35) },
]
/** Styles with colours that don't depend on the theme. The first one has the colours of a new group. */
const fixedStyles: readonly SparklineStyle[] = [
  { series: fixed(0x376092), points: fixed(0xd00000) },
  { series: fixed(0x000000), points: fixed(0x0070c0) },
  { series: fixed(0x376092), points: fixed(0x00b050) },
  { series: fixed(0x0070c0), points: fixed(0x000000) },
  { series: fixed(0x5f5f5f), points: fixed(0xffb620) },
  { series: fixed(0x00b050), points: fixed(0xff0000) },
]

export const sparklineStyles: readonly SparklineStyle[] = [...accentStyles, ...greyStyles, ...fixedStyles]

const pointFields = ['colorNegative', 'colorMarkers', 'colorFirst', 'colorLast', 'colorHigh', 'colorLow'] as const

/** Returns a copy of the group in the colours of a style. The colour of the axis stays the same. */
export function withSparklineStyle(group: Readonly<SparklineGroup>, index: number): SparklineGroup {
  const style = sparklineStyles[index]
  const next = group.copy()
  if (!style) return next
  next.colorSeries = style.series
  for (const field of pointFields) next[field] = style.points
  return next
}

/** Returns the index of the group's style in `sparklineStyles`, or -1 if its colours match none. */
export function findSparklineStyle(group: Readonly<SparklineGroup>): number {
  return sparklineStyles.findIndex(
    ({ series, points }) =>
      areCellColorsEqual(group.colorSeries, series) &&
      pointFields.every(field => areCellColorsEqual(group[field], points)),
  )
}

const previews: Readonly<Record<SparklineType, readonly number[]>> = {
  [SparklineType.line]: [4, -58, 51, -124, 124, 60],
  [SparklineType.column]: [88, 56, 144, 64, -56, -104, -40, -24, -56, 104, 56, 80, -56, 88],
  [SparklineType.stacked]: [1, -1, -1, -2, 1, 1, -1, 1, 1, 1, 1, 2, -1, 1],
}

/** Returns the sample numbers that the gallery shows for the type of the group. */
export function previewValues({ type = SparklineType.line }: Readonly<SparklineGroup>): readonly number[] {
  return previews[type]
}
