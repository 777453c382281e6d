/** JSON formats of the records that cell formats consist of. Everything that is written can be read again. */
import { HorizontalAlign, CellAlignment, VerticalAlign } from '../../../cell/format/cell-alignment'
import { BorderSide, CellBorder } from '../../../cell/format/cell-border'
import { type CellColor, ThemeColor } from '../../../cell/format/cell-colors'
import { CellFill, CellGradient, CellGradientStop } from '../../../cell/format/cell-fill'
import { CellFont, CellVertAlign } from '../../../cell/format/cell-font'
import { CellFormat, CellNumberFormat } from '../../../cell/format/cell-format'
import { CellStyle } from '../../../cell/format/cell-styles'
import { StoredNumberFormat, withDifferentialColors } from '../../../cell/format/format-records'
import { readColorAttributes } from '../../../cell/format/style-elements'
import { enumeration, type Kind, list } from '../../base/records/records'
import { StoredProtection, StoredXf } from '../../binary/xlsy/style-registry'
import { isObject, jsonObject, jsonValue } from '../json-forms'

/**
 * Added to a colour rather than combined with `|`, which would give a negative number in
 * JavaScript. The leading ff also makes padding unnecessary: blue, 0x0000ff, becomes FF0000FF with
 * all eight digits.
 */
const opaque = 0xff_00_00_00

const color: Kind<CellColor> = jsonValue<CellColor>(
  value => {
    // A theme colour keeps its reference instead of a fixed colour, so it can still follow the
    // theme. A tint of 0 is omitted.
    if (value instanceof ThemeColor) return { theme: value.theme, ...(value.tint && { tint: value.tint }) }
    return { rgb: (opaque + (value.getRgb() & 0xff_ff_ff)).toString(16).toUpperCase() }
  },
  plain => {
    if (!isObject(plain)) return undefined
    // `readColorAttributes` takes attributes as texts, so numbers are converted: { theme: 4, tint:
    // 0.5 } becomes '4' and '0.5'. Values of other types are dropped.
    const colorAttributes = Object.entries(plain).flatMap(([name, value]): [string, string][] =>
      typeof value === 'string' || typeof value === 'number' ? [[name, String(value)]] : [],
    )
    return readColorAttributes(() => new Map(colorAttributes))
  },
)

/**
 * Renamed members have the short names on the right; those set to false are not part of the JSON.
 */
export const styleFont = jsonObject(CellFont, {
  bold: 'b',
  italic: 'i',
  size: 'sz',
  underline: 'u',
  color,
  // The usual position on the baseline is neither written nor read.
  vertAlign: enumeration({ subscript: CellVertAlign.subscript, superscript: CellVertAlign.superscript }),
  skip: false,
  repeat: false,
})

const side = jsonObject(BorderSide, { color })

export const styleBorder = jsonObject(CellBorder, {
  start: side,
  top: side,
  end: side,
  bottom: side,
  diagonal: side,
  horizontal: side,
  vertical: side,
})

const gradientStop = jsonObject(CellGradientStop, { color })
const styleGradient = jsonObject(CellGradient, { stops: ['aGrStop', list(gradientStop)] })

/**
 * A dot in a name leads into a nested object, so the pattern and its two colours end up together
 * in `patternFill`, while a gradient has a member of its own.
 */
const anyFill = jsonObject(CellFill, {
  patternType: 'patternFill.patternType',
  fgColor: ['patternFill.fgColor', color],
  bgColor: ['patternFill.bgColor', color],
  gradient: ['gradientFill', styleGradient],
})

/**
 * `colorsOf` is applied both when writing and when reading, so it must undo itself, or a fill
 * would change on each round trip. Gradients bypass it.
 */
function fillForm(colorsOf: (fill: CellFill) => CellFill): Kind<CellFill> {
  return jsonValue<CellFill>(
    fill => anyFill.toPlain(fill.gradient ? fill : colorsOf(fill)),
    plain => {
      const fill = anyFill.fromPlain(plain)
      // The copy keeps `normalise` away from the record that `colorsOf` returned, which may be the
      // one just read.
      return fill && (fill.gradient ? fill : colorsOf(fill).copy().normalise())
    },
  )
}

export const styleFill = fillForm(fill => fill)

const { left, center, storedCenter, centerAcross, right, justify } = HorizontalAlign

/** Alignments by the names that can be read. The first name of each alignment is the one that is written. */
const horizontals: ReadonlyMap<unknown, HorizontalAlign> = new Map<unknown, HorizontalAlign>([
  ...([
    ['left', left],
    ['center', center],
    ['centerContinuous', center],
    ['right', right],
  ] as const),
  ...([
    ['justify', justify],
    ['fill', justify],
    ['distributed', justify],
  ] as const),
])
const horizontal: Kind<HorizontalAlign> = jsonValue<HorizontalAlign>(
  value => {
    // These two variants have no entry in `horizontals`. Without this step, nothing would be found
    // for them and the alignment would be lost.
    const written = value === storedCenter || value === centerAcross ? center : value
    // The search follows the order of insertion, so the order of the entries matters: 'fill' is
    // read as `justify`, which is written as 'justify'. An alignment without an entry gives
    // undefined.
    return Array.from(horizontals).find(([, align]) => align === written)?.[0]
  },
  plain => horizontals.get(plain),
)

/**
 * An unknown name for either direction is ignored, and the other members are still read.
 */
export const styleAlignment = jsonObject(CellAlignment, { horizontal, vertical: enumeration(VerticalAlign) })

/**
 * Members that aren't listed, such as `fontId`, are read and written under their own names. That
 * is why the form for the protection can be empty.
 */
export const styleXf = jsonObject(StoredXf, {
  alignment: styleAlignment,
  protection: jsonObject(StoredProtection, {}),
})

export const styleNumberFormat = jsonObject(StoredNumberFormat, { id: 'numFmtId', code: 'formatCode' })

/**
 * The format of a named style isn't written here; formats of named styles are in the list
 * `cellStyleXfs` of the stylesheet.
 */
export const cellStyle = jsonObject(CellStyle, {
  level: 'iLevel',
  format: false,
  applyFont: false,
  applyFill: false,
  applyBorder: false,
  applyNumberFormat: false,
  applyAlignment: false,
})

/** JSON format of a differential format. Properties that it doesn't set are left unchanged in a cell. */
export const styleDxf = jsonObject(CellFormat, {
  font: styleFont,
  num: ['numFmt', jsonObject(CellNumberFormat, { code: 'formatCode' })],
  fill: fillForm(withDifferentialColors),
  align: ['alignment', styleAlignment],
  border: styleBorder,
  quotePrefix: false,
  pivotButton: false,
  xfId: false,
  applyProtection: false,
  locked: false,
  hidden: false,
})
