import { millimetresPerPoint } from '../../../common/base/constants/units'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import type { FontRecord } from '../../../common/libfont/font-types'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import type { CellColor } from '../../format/cell-colors'
import { type CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import { DefaultStyles } from '../../format/style-cache'

/** Extent of a font above and below the baseline. All values are in the font's own units. */
export interface FontMetrics {
  readonly ascender: number
  /** Extent below the baseline, as a negative number. */
  readonly descender: number
  readonly unitsPerEm: number
}

/** Font of a cell with everything that is needed to measure and draw its text. */
export interface ShownFont {
  /** Font to draw with. Its size is reduced for raised and lowered text. */
  readonly record: FontRecord
  /** Size in points, without the reduction for raised and lowered text. The height of lines depends on it. */
  readonly size: number
  readonly verticalAlign: CellVertAlign
  readonly metrics: FontMetrics
  readonly color: Readonly<CellColor> | undefined
  readonly underline: CellUnderline
  readonly isStruck: boolean
  /** Whether the text takes up its width without being drawn. */
  readonly isSkipped: boolean
  /** Whether the text is repeated until the cell is full. */
  readonly isRepeated: boolean
}

/** Size of raised and lowered text, as a fraction of the font's size. */
const scriptScale = 2 / 3
const smallestSize = 1
/** Largest font size that files can contain, in points. */
const largestSize = 409

/** Returns a font size in points. If it is missing or out of range, returns that of the default font. */
export function validFontSize(size: number | undefined): number {
  if (size !== undefined && size >= smallestSize && size <= largestSize) return size
  return DefaultStyles.font.size ?? 11
}

let known = new WeakMap<Readonly<CellFont>, ShownFont>()
let knownVersion = -1

/**
 * Returns what is needed to measure and draw text in a font. `font` must be complete and shared, like the fonts that
 * `resolveCellFormat` returns.
 */
export function shownFont(font: Readonly<CellFont>): ShownFont {
  if (knownVersion !== fontsVersion()) known = new WeakMap()
  let shown = known.get(font)
  if (!shown) {
    known.set(font, (shown = describe(font)))
    // Measuring can load a font, which changes the version.
    knownVersion = fontsVersion()
  }
  return shown
}

const measurer = new FontTextMeasurer()

function describe(font: Readonly<CellFont>): ShownFont {
  const size = validFontSize(font.size)
  const verticalAlign = font.vertAlign ?? CellVertAlign.baseline
  const record = {
    name: font.name || (DefaultStyles.font.name ?? ''),
    size: verticalAlign === CellVertAlign.baseline ? size : size * scriptScale,
    bold: font.bold ?? false,
    italic: font.italic ?? false,
  }
  return {
    record,
    size,
    verticalAlign,
    metrics: fontMetrics(record),
    color: font.color,
    underline: font.underline ?? CellUnderline.none,
    isStruck: font.strike ?? false,
    isSkipped: font.skip ?? false,
    isRepeated: font.repeat ?? false,
  }
}

function fontMetrics(record: FontRecord): FontMetrics {
  measurer.setFont({ ...record, size: 1 })
  const ascender = measurer.getAscent() / millimetresPerPoint
  return { ascender, descender: -measurer.getDescent() / millimetresPerPoint, unitsPerEm: 1 }
}
