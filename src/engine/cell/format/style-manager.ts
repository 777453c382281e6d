import type { Field, Rows } from '../../common/base/records/records'
import { CellAlignment } from './cell-alignment'
import { CellFont } from './cell-font'
import { CellFormat } from './cell-format'
import type { CellStyle } from './cell-styles'
import { DefaultStyles, styleCache } from './style-cache'
import { isKeyed, type StyleRecord } from './style-record'

/** A cell, a row or a column. */
export interface FormatHolder {
  /** Its own format, if it has one. */
  format: CellFormat | undefined
}

/** Something that can be set in a format. */
export interface FormatProperty<Value> {
  get(format: Readonly<CellFormat>): Value
  set(format: CellFormat, value: Value): void
}

type Properties<R extends Rows> = { readonly [F in keyof R]: FormatProperty<R[F]['held']> }

function propertiesOf<R extends Rows>(
  type: { readonly rows: R; readonly fields: readonly Field[] },
  toProperty: (field: Field) => FormatProperty<unknown>,
): Properties<R>
function propertiesOf(
  type: { readonly fields: readonly Field[] },
  toProperty: (field: Field) => FormatProperty<unknown>,
): Properties<Rows> {
  return Object.fromEntries(type.fields.map(field => [field.name, toProperty(field)]))
}

/** A field of a part of the format. A format without that part looks as the default one says, and gets that first. */
function inPart(
  part: FormatProperty<Readonly<StyleRecord> | undefined>,
  getDefault: () => Readonly<StyleRecord>,
): (field: Field) => FormatProperty<unknown> {
  return field => ({
    get: format => field.get(part.get(format) ?? getDefault()),
    set(format, value) {
      const changed = (part.get(format) ?? getDefault()).copy()
      field.set(changed, value)
      part.set(format, changed)
    },
  })
}

/** Font, fill and the other parts as a whole, and the single fields of a format. */
export const formatProperties = propertiesOf(CellFormat, field => field)
export const fontProperties = propertiesOf(
  CellFont,
  inPart(formatProperties.font, () => DefaultStyles.font),
)
export const alignmentProperties = propertiesOf(
  CellAlignment,
  inPart(formatProperties.align, () => DefaultStyles.align),
)

/** Changes the formats of cells, rows and columns, which are shared. Callers record the change in the history. */
export const StyleManager = {
  /** Takes over the default format of a workbook, with the parts that it has, and its protection. */
  init(format: Readonly<CellFormat>): void {
    const defaults = DefaultStyles.format.copy()
    if (format.font) defaults.font = DefaultStyles.font = format.font
    if (format.fill) defaults.fill = DefaultStyles.fill = format.fill
    if (format.border) defaults.border = DefaultStyles.border = format.border
    if (format.num) defaults.num = DefaultStyles.num = format.num
    if (format.align) defaults.align = DefaultStyles.align = format.align
    const { applyProtection, locked, hidden } = format
    DefaultStyles.format = styleCache.internFormat(Object.assign(defaults, { applyProtection, locked, hidden }))
    DefaultStyles.xfId = format.xfId ?? DefaultStyles.xfId
  },

  /**
   * Undefined unsets the property. The old value of a holder without a format of its own is that of the default format, so
   * that putting it back gives the look from before.
   */
  setFormatProperty<Value>(
    holder: FormatHolder,
    property: FormatProperty<Value>,
    value: Value,
  ): { oldValue: Value; newValue: Value } {
    const base = styleCache.internFormat(holder.format ?? DefaultStyles.format)
    const changed = styleCache.derive(base, property, isKeyed(value) ? value.getKey() : value, () => {
      const copy: CellFormat = base.copy()
      property.set(copy, value)
      return copy
    })
    holder.format = changed
    return { oldValue: property.get(base), newValue: property.get(changed) }
  },

  /** What the style brings along is set by the caller: `CellStyle.getParts` tells it. */
  setNamedStyle(
    holder: FormatHolder,
    style: Readonly<CellStyle>,
  ): { oldFormat: CellFormat | undefined; newFormat: CellFormat | undefined } {
    const oldFormat = holder.format
    StyleManager.setFormatProperty(holder, formatProperties.xfId, style.xfId)
    return { oldFormat, newFormat: holder.format }
  },
}
