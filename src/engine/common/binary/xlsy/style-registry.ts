/** Lists of formats in a file. Cells, rows and columns refer to a format by its index. */
import { CellAlignment, standardAlignment } from '../../../cell/format/cell-alignment'
import { CellFill, FillPattern } from '../../../cell/format/cell-fill'
import type { CellFormat } from '../../../cell/format/cell-format'
import type { CellStyle } from '../../../cell/format/cell-styles'
import { builtInFormatCode, builtInFormatId } from '../../../cell/format/numbers/format-codes'
import { storedAlignment, type NumberFormatIds } from '../../../cell/format/format-records'
import { generalCode } from '../../../cell/format/numbers/format-tokens'
import { DefaultStyles, styleCache } from '../../../cell/format/style-cache'
import type { StyleRecord } from '../../../cell/format/style-record'
import type { FormatTable } from '../../../cell/model/lines/row-record'
import { propertyList } from '../../base/records/forms'
import { bool, int32, nested, record } from '../../base/records/records'
import { protectionNumbers, xfNumbers } from './record-numbers'

/**
 * List of fonts, fills or borders. Equal records share one index. The first record is the one of cells without a
 * format.
 */
class StyleList<Record extends StyleRecord> {
  readonly all: Readonly<Record>[] = []
  private readonly indexes = new Map<string, number>()

  constructor(first: readonly Readonly<Record>[]) {
    for (const each of first) this.append(each)
  }

  indexOf(record: Readonly<Record>): number {
    return this.indexes.get(record.getKey()) ?? this.append(record)
  }

  private append(record: Readonly<Record>): number {
    const index = this.all.push(record) - 1
    const key = record.getKey()
    if (!this.indexes.has(key)) this.indexes.set(key, index)
    return index
  }
}

/** First number of a file's own number formats. Lower numbers belong to formats that every program knows. */
const firstOwnId = 164

/** Number formats of a file, by their numbers. */
export class NumberFormatTable implements NumberFormatIds {
  readonly codes = new Map<number, string>()
  private readonly ids = new Map<string, number>()
  private nextId = firstOwnId

  /** Adds a number format with its number in the file. */
  add(id: number, code: string): void {
    this.codes.set(id, code)
    if (!this.ids.has(code)) this.ids.set(code, id)
    if (id >= this.nextId && id < 0x7fffffff) this.nextId = id + 1
  }

  getId(code: string): number {
    const known = this.ids.get(code) ?? builtInFormatId(code)
    if (known !== undefined) return known
    const id = this.nextId
    this.add(id, code)
    return id
  }

  getCode(id: number, code = this.codes.get(id)): string {
    return code ?? builtInFormatCode(id)
  }
}

export class StoredProtection extends record({ locked: bool, hidden: bool }) {}

/** A cell format as files store it. */
export class StoredXf extends record({
  applyAlignment: bool,
  applyBorder: bool,
  applyFill: bool,
  applyFont: bool,
  applyNumberFormat: bool,
  borderId: int32,
  fillId: int32,
  fontId: int32,
  numFmtId: int32,
  quotePrefix: bool,
  pivotButton: bool,
  xfId: int32,
  alignment: nested(CellAlignment),
  applyProtection: bool,
  protection: nested(StoredProtection),
}) {}

export const storedXf = propertyList(StoredXf, {
  ...xfNumbers,
  alignment: [xfNumbers.alignment, storedAlignment],
  protection: [xfNumbers.protection, propertyList(StoredProtection, protectionNumbers)],
})

const gray125 = new CellFill({ patternType: FillPattern.gray125 }).share()

/** Collects the formats of a file while it is written, and returns their indexes. */
export class StyleWriteRegistry implements FormatTable {
  readonly fonts = new StyleList([DefaultStyles.font])
  /** Fills of the file. Other programs expect these two at the start. */
  readonly fills = new StyleList([DefaultStyles.fill, gray125])
  readonly borders = new StyleList([DefaultStyles.border])
  readonly numberFormats: NumberFormatTable
  readonly xfs: StoredXf[] = []
  private readonly indexes = new Map<string, number>()
  /** Indexes of the formats, by their numbers in the style cache. */
  private readonly indexesById = new Map([[0, 0]])

  constructor(numberFormats: NumberFormatTable) {
    this.numberFormats = numberFormats
    this.indexOf(DefaultStyles.format)
  }

  indexOf(format: Readonly<CellFormat>): number {
    return this.indexOfId(styleCache.internFormat(format).id)
  }

  /** Returns the index of a format. `formatId` is its number in the style cache, or 0 if there is no format. */
  indexOfId(formatId: number): number {
    const known = this.indexesById.get(formatId)
    if (known !== undefined) return known
    const xf = this.createXf(styleCache.getFormat(formatId) ?? DefaultStyles.format)
    const key = JSON.stringify(xf.toObject())
    let index = this.indexes.get(key)
    if (index === undefined) this.indexes.set(key, (index = this.xfs.push(xf) - 1))
    this.indexesById.set(formatId, index)
    return index
  }

  /**
   * Returns the format as files store it. `parent` is given for the format of a named cell style, and determines which
   * parts of the format the style applies.
   */
  createXf(format: Readonly<CellFormat>, parent?: Readonly<CellStyle>): StoredXf {
    const { font, fill, border, num, align, locked, hidden } = format
    const alignment = (align ?? DefaultStyles.align).difference(standardAlignment)
    // Without a fill of its own, the cell would show the default fill.
    const hasOwnFill = fill?.hasVisibleFill() || DefaultStyles.fill.hasVisibleFill()
    const xf = new StoredXf({
      fontId: font ? this.fonts.indexOf(font) : 0,
      fillId: fill && hasOwnFill ? this.fills.indexOf(fill) : 0,
      borderId: border ? this.borders.indexOf(border) : 0,
      numFmtId: num ? this.numberFormats.getId(num.code ?? generalCode) : 0,
      alignment,
      quotePrefix: format.quotePrefix,
      pivotButton: format.pivotButton,
      applyProtection: format.applyProtection,
      xfId: format.xfId,
    })
    if (locked !== undefined || hidden !== undefined) xf.protection = new StoredProtection({ locked, hidden })
    if (parent) {
      const { applyAlignment, applyBorder, applyFill, applyFont, applyNumberFormat, xfId } = parent
      return Object.assign(xf, { applyAlignment, applyBorder, applyFill, applyFont, applyNumberFormat, xfId })
    }
    xf.applyAlignment = alignment ? true : undefined
    xf.applyBorder = xf.borderId === 0 ? undefined : true
    xf.applyFill = xf.fillId === 0 ? undefined : true
    xf.applyFont = xf.fontId === 0 ? undefined : true
    xf.applyNumberFormat = xf.numFmtId === 0 ? undefined : true
    return xf
  }
}
