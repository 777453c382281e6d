import { millimetresPerPoint } from '../../../common/base/constants/units'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import type { FontRecord } from '../../../common/libfont/font-types'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import type { CellColor } from '../../format/cell-colors'
import { type CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import { DefaultStyles } from '../../format/style-cache'

/** How far a font reaches above and below the baseline, in its units; the descender is negative. */
export interface FontMetrics {
  readonly ascender: number
  readonly descender: number
  readonly unitsPerEm: number
}

/** A font of cells with all that its text needs to be measured and drawn. */
export interface ShownFont {
  /** As it is drawn: raised and lowered text is smaller. */
  readonly record: FontRecord
  /** In points; lines are measured by it. */
  readonly size: number
  readonly verticalAlign: CellVertAlign
  readonly metrics: FontMetrics
  readonly color: Readonly<CellColor> | undefined
  readonly underline: CellUnderline
  readonly isStruck: boolean
  /** The text only takes up its width. */
  readonly isSkipped: boolean
  /** The text is repeated until the cell is full. */
  readonly isRepeated: boolean
}

/** Of raised and lowered text, as a part of the font's size. */
const scriptScale = 2 / 3
const smallestSize = 1
const largestSize = 409

/** The largest size is that of files; sizes outside of sense count as that of the default font. */
export function validFontSize(size: number | undefined): number {
  if (size !== undefined && size >= smallestSize && size <= largestSize) return size
  return DefaultStyles.font.size ?? 11
}

let known = new WeakMap<Readonly<CellFont>, ShownFont>()
let knownVersion = -1

/** The font is complete and shared, as those of `resolveCellFormat` and of what lies over them are. */
export function shownFont(font: Readonly<CellFont>): ShownFont {
  if (knownVersion !== fontsVersion()) known = new WeakMap()
  let shown = known.get(font)
  if (!shown) {
    known.set(font, (shown = describe(font)))
    // Measuring may have brought a font.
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
