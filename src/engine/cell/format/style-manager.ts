import type { Field, Rows } from '../../common/base/records/records'
import { CellAlignment } from './cell-alignment'
import { CellFont } from './cell-font'
import { CellFormat } from './cell-format'
import type { CellStyle } from './cell-styles'
import { DefaultStyles, styleCache } from './style-cache'
import { isKeyed, type StyleRecord } from './style-record'

/** Cell, row or column. */
export interface FormatHolder {
  /** The holder's own format. Undefined if it has none. */
  format: CellFormat | undefined
}

/** Property of a format that can be read and set. */
export interface FormatProperty<Value> {
  get(format: Readonly<CellFormat>): Value
  set(format: CellFormat, value: Value): void
}

type Properties<R extends Rows> = { readonly [F in keyof R]: FormatProperty<R[F]['fieldValue']> }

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

/**
 * Returns a function that creates the property for a field of a part, such as the font. A format without that part has
 * the default part, which is copied when a field is set.
 */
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

/** Properties for the parts of a format, such as font and fill, and for its own fields. */
export const formatProperties = propertiesOf(CellFormat, field => field)
export const fontProperties = propertiesOf(
  CellFont,
  inPart(formatProperties.font, () => DefaultStyles.font),
)
export const alignmentProperties = propertiesOf(
  CellAlignment,
  inPart(formatProperties.align, () => DefaultStyles.align),
)

/**
 * Changes the formats of cells, rows and columns, which are shared. The caller must record the change in the history.
 */
export const StyleManager = {
  /** Sets the default format of a workbook: the parts that `format` has, and its protection. */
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
   * Sets a property, or unsets it if `value` is undefined. If the holder has no format, the old value is that of the
   * default format, so that setting it again restores the appearance.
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

  /** Sets only the reference to the style. The caller sets the parts that `CellStyle.getParts` returns. */
  setNamedStyle(
    holder: FormatHolder,
    style: Readonly<CellStyle>,
  ): { oldFormat: CellFormat | undefined; newFormat: CellFormat | undefined } {
    const oldFormat = holder.format
    StyleManager.setFormatProperty(holder, formatProperties.xfId, style.xfId)
    return { oldFormat, newFormat: holder.format }
  },
}
