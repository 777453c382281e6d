import { onResetEngine } from '../../common/base/reset-engine'
import { type CellAlignment, standardAlignment } from './cell-alignment'
import { CellBorder } from './cell-border'
import { CellThemeSlot, ThemeColor } from './cell-colors'
import { CellFill } from './cell-fill'
import { CellFont, FontScheme } from './cell-font'
import { CellFormat, CellNumberFormat } from './cell-format'
import { generalCode } from './numbers/format-tokens'
import type { StyleRecord } from './style-record'

/** Shared records of one kind, numbered from 1. */
class StyleTable<Record extends StyleRecord> {
  private readonly byKey = new Map<string, Record>()
  private readonly records: Record[] = []

  get(id: number): Record | undefined {
    return this.records[id - 1]
  }

  /**
   * Returns the record in the table that is equal to `record`. If there is none, `record` is added and must not be
   * changed any more.
   */
  intern(record: Record): Record {
    if (this.get(record.id) === record) return record
    const key = record.getKey()
    const known = this.byKey.get(key)
    if (known !== undefined) return known
    record.share()
    this.byKey.set(key, record)
    record.id = this.records.push(record)
    return record
  }

  clear(): void {
    this.byKey.clear()
    this.records.length = 0
  }
}

/** All formats of cells, each stored once. A cell contains the number of its format, or 0 if it has none. */
export class StyleCache {
  private readonly fonts = new StyleTable<CellFont>()
  private readonly fills = new StyleTable<CellFill>()
  private readonly borders = new StyleTable<CellBorder>()
  private readonly nums = new StyleTable<CellNumberFormat>()
  private readonly aligns = new StyleTable<CellAlignment>()
  private readonly formats = new StyleTable<CellFormat>()
  /** Formats that `derive` has created, by the number of the original format, the changed property and its value. */
  private readonly derived: (Map<unknown, Map<unknown, CellFormat>> | undefined)[] = []

  getFormat(id: number): CellFormat | undefined {
    return this.formats.get(id)
  }

  internFormat(format: Readonly<CellFormat>): CellFormat {
    if (this.formats.get(format.id) === format) return format
    const shared: CellFormat = format.copy()
    const { border, fill, font, num, align } = format
    if (border) shared.border = this.internBorder(border)
    if (fill) shared.fill = this.fills.intern(fill)
    if (font) shared.font = this.fonts.intern(font)
    if (num) shared.num = this.nums.intern(num)
    if (align) shared.align = this.aligns.intern(align)
    return this.formats.intern(shared)
  }

  internBorder(border: Readonly<CellBorder>): CellBorder {
    return this.borders.intern(border)
  }

  /** Returns `base` with `property` set to `value`. The first time, the result is created by `make`. */
  derive(base: CellFormat, property: unknown, value: unknown, make: () => CellFormat): CellFormat {
    const byProperty = (this.derived[base.id] ??= new Map())
    let byValue = byProperty.get(property)
    if (byValue === undefined) byProperty.set(property, (byValue = new Map()))
    let format = byValue.get(value)
    if (format === undefined) byValue.set(value, (format = this.internFormat(make())))
    return format
  }

  clear(): void {
    for (const table of [this.fonts, this.fills, this.borders, this.nums, this.aligns, this.formats]) table.clear()
    this.derived.length = 0
  }
}

export const styleCache = new StyleCache()

/** Format of cells that have none, and parts for formats that don't set them. */
export interface DefaultStyles {
  format: CellFormat
  font: Readonly<CellFont>
  fill: Readonly<CellFill>
  border: Readonly<CellBorder>
  num: Readonly<CellNumberFormat>
  align: Readonly<CellAlignment>
  /** `xfId` of the cell style that formats are based on. Undefined until there is a workbook. */
  xfId: number | undefined
}

function builtInDefaults(): DefaultStyles {
  const color = new ThemeColor({ theme: CellThemeSlot.dk1 })
  const font = new CellFont({ name: 'Calibri', scheme: FontScheme.minor, size: 11, color }).share()
  const fill = new CellFill().share()
  const border = new CellBorder().share()
  const num = new CellNumberFormat({ code: generalCode }).share()
  const align = standardAlignment
  const format = styleCache.internFormat(new CellFormat({ font, fill, border, num, align }))
  return { format, font, fill, border, num, align, xfId: undefined }
}

/** Defaults of the open workbook. They are set by `StyleManager.init`. */
export const DefaultStyles: DefaultStyles = builtInDefaults()

/** Whether cells with this format cannot be changed while their sheet is protected. */
export function isLockedFormat(format: Readonly<CellFormat> = DefaultStyles.format): boolean {
  return format.locked ?? true
}

onResetEngine(() => {
  styleCache.clear()
  Object.assign(DefaultStyles, builtInDefaults())
})
