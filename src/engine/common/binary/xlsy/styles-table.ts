/**
 * Reads and writes the table of styles: cell formats, named cell styles, differential formats, and the styles of tables
 * and slicers.
 */
import { standardAlignment } from '../../../cell/format/cell-alignment'
import { CellBorder } from '../../../cell/format/cell-border'
import { CellFill } from '../../../cell/format/cell-fill'
import { CellFont } from '../../../cell/format/cell-font'
import { CellFormat, CellNumberFormat } from '../../../cell/format/cell-format'
import { CellStyle } from '../../../cell/format/cell-styles'
import {
  storedBorder,
  storedFill,
  storedFont,
  storedNumberFormat,
  StoredNumberFormat,
  type NumberFormatIds,
} from '../../../cell/format/format-records'
import { DefaultStyles, styleCache } from '../../../cell/format/style-cache'
import { StyleManager } from '../../../cell/format/style-manager'
import { initCellStyles } from '../../../cell/model/book/workbook-styles'
import type { SlicerStyle, TableStyle } from '../../../cell/model/tables/table-styles'
import type { Workbook } from '../../../cell/model/workbook'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { recordList, recordsOf, type Form } from '../../base/records/forms'
import { list, nested, record } from '../../base/records/records'
import { DifferentialFormats, storedDxf } from './differential-formats'
import type { XlsyOpenContext } from './open-context'
import { cellStyleNumbers, listEntry, stylesNumbers } from './record-numbers'
import type { XlsySaveContext } from './save-context'
import { type NumberFormatTable, storedXf, StoredXf } from './style-registry'
import { rawBytes } from '../stored-fields'
import { slicerStylesForm, StoredSlicerStyles, StoredTableStyles, tableStylesForm } from './table-style-records'

/** Parts of the styles table that don't refer to differential formats. */
class StoredStyles extends record({
  borders: list(nested(CellBorder)),
  fills: list(nested(CellFill)),
  fonts: list(nested(CellFont)),
  numberFormats: list(nested(StoredNumberFormat)),
  cellXfs: list(nested(StoredXf)),
  cellStyles: list(nested(CellStyle)),
  extraStyles: list(nested(StoredXf)),
  /** Styles of timelines. They are saved again unchanged. */
  extraStyleCollection: rawBytes,
}) {}

const timelineStyles = new WeakMap<Workbook, Uint8Array>()

const { borders, fills, fonts, numberFormats, cellXfs, cellStyles, extraStyles, extraStyleCollection } = stylesNumbers
const xfList = recordsOf(listEntry, storedXf)
const storedStyles = recordList(StoredStyles, {
  borders: [borders, recordsOf(listEntry, storedBorder)],
  fills: [fills, recordsOf(listEntry, storedFill)],
  fonts: [fonts, recordsOf(listEntry, storedFont)],
  numberFormats: [numberFormats, recordsOf(listEntry, storedNumberFormat)],
  cellXfs: [cellXfs, xfList],
  cellStyles: [cellStyles, recordsOf(listEntry, recordList(CellStyle, cellStyleNumbers))],
  extraStyles: [extraStyles, xfList],
  extraStyleCollection,
})

class StoredDxfs extends record({ dxfs: list(nested(CellFormat)), slicerStyleDxfs: list(nested(CellFormat)) }) {}

function dxfsForm(ids: NumberFormatIds): Form<StoredDxfs> {
  const { dxfs, slicerStyleDxfs } = stylesNumbers
  const formats = recordsOf(listEntry, storedDxf(ids))
  return recordList(StoredDxfs, { dxfs: [dxfs, formats], slicerStyleDxfs: [slicerStyleDxfs, formats] })
}

/** Writes a styles table that only contains number formats and differential formats. It begins with its length. */
export function writeFormatLists(stream: MemoryStream, ids: NumberFormatTable, dxfs: DifferentialFormats): void {
  const start = stream.pos
  stream.skip(4)
  const dxfStream = new MemoryStream()
  // Written first, because differential formats can add number formats.
  dxfsForm(ids).write(dxfStream, new StoredDxfs({ dxfs: [...dxfs.all] }))
  const codes = Array.from(ids.codes, ([id, code]) => new StoredNumberFormat({ id, code }))
  storedStyles.write(stream, new StoredStyles({ numberFormats: codes }))
  stream.writeBytes(dxfStream.getData())
  stream.writeLengthAt(start)
}

/** Fills the given lists, which must be empty, from a table that `writeFormatLists` wrote. */
export function readFormatLists(stream: BinaryStreamReader, ids: NumberFormatTable, dxfs: DifferentialFormats): void {
  const length = stream.available(stream.readUInt32())
  const { pos: start } = stream
  for (const { id, code } of storedStyles.read(stream, length).numberFormats ?? []) {
    if (id !== undefined && code !== undefined) ids.add(id, code)
  }
  stream.seek(start)
  for (const format of dxfsForm(ids).read(stream, length).dxfs ?? []) dxfs.append(format.share())
}

/** Styles of tables and slicers, which refer to differential formats. */
class StoredStyleSets extends record({
  tableStyles: nested(StoredTableStyles),
  slicerStyles: nested(StoredSlicerStyles),
}) {}

function styleSetsForm(dxfs: DifferentialFormats, slicerDxfs: DifferentialFormats): Form<StoredStyleSets> {
  const { tableStyles, slicerStyles } = stylesNumbers
  return recordList(StoredStyleSets, {
    tableStyles: [tableStyles, tableStylesForm(dxfs)],
    slicerStyles: [slicerStyles, slicerStylesForm(slicerDxfs)],
  })
}

/** Writes the table of styles. Must be called after everything that refers to formats has been written. */
export function writeStyles({ stream, styles, workbook, differentialFormats, selection }: XlsySaveContext): void {
  const { all: named } = workbook.cellStyles
  // This also adds the fonts, fills and borders of named styles to the lists.
  const xfsOfNamed = xfsOfStyles(named, styles.createXf.bind(styles))
  const stored = new StoredStyles({
    borders: [...styles.borders.all],
    fills: [...styles.fills.all],
    fonts: [...styles.fonts.all],
    numberFormats: Array.from(styles.numberFormats.codes, ([id, code]) => new StoredNumberFormat({ id, code })),
    cellXfs: [...styles.xfs],
    cellStyles: [...named],
    extraStyles: xfsOfNamed,
    extraStyleCollection: selection ? undefined : timelineStyles.get(workbook),
  })
  storedStyles.write(stream, stored)

  const slicerDxfs = new DifferentialFormats()
  if (!selection) styleSetsForm(differentialFormats, slicerDxfs).write(stream, describeStyleSets(workbook.tableStyles))
  const dxfs = differentialFormats.all.length > 0 ? [...differentialFormats.all] : undefined
  const slicerStyleDxfs = slicerDxfs.all.length > 0 ? [...slicerDxfs.all] : undefined
  dxfsForm(styles.numberFormats).write(stream, new StoredDxfs({ dxfs, slicerStyleDxfs }))
}

function describeStyleSets(set: XlsySaveContext['workbook']['tableStyles']): StoredStyleSets {
  const { defaultTableStyle, defaultPivotStyle, defaultSlicerStyle: defaultStyle } = set
  const tableStyles = [...set.tableStyles.custom.values()]
  const slicerStyles = [...set.slicerStyles.custom.values()]
  return new StoredStyleSets({
    tableStyles: new StoredTableStyles({ defaultTableStyle, defaultPivotStyle, styles: tableStyles }),
    slicerStyles: slicerStyles.length > 0 ? new StoredSlicerStyles({ defaultStyle, styles: slicerStyles }) : undefined,
  })
}

/** Returns the formats of named styles, each at the index that its style refers to. */
function xfsOfStyles(
  named: readonly Readonly<CellStyle>[],
  createXf: (format: Readonly<CellFormat>, style?: Readonly<CellStyle>) => StoredXf,
): StoredXf[] {
  const xfs: StoredXf[] = []
  const numbered = named.filter(({ xfId }) => xfId !== undefined)
  for (const style of numbered.toSorted((one, other) => one.xfId! - other.xfId!)) {
    const { xfId = 0, format = DefaultStyles.format } = style
    while (xfs.length < xfId) xfs.push(createXf(DefaultStyles.format))
    if (xfs.length === xfId) xfs.push(createXf(format, style))
  }
  return xfs
}

/**
 * Reads the table of styles and returns the named cell styles. Cell formats and differential formats are added to the
 * context. When a document is opened, the first cell format becomes its default format.
 */
export function readStyles(context: XlsyOpenContext): readonly CellStyle[] {
  const { stream, workbook, differentialFormats, purpose } = context
  const { pos: start, bytesLeft: length } = stream
  const stored = storedStyles.read(stream, length)
  for (const { id, code } of stored.numberFormats ?? []) {
    if (id !== undefined && code !== undefined) context.numberFormats.add(id, code)
  }

  const [first] = stored.cellXfs ?? []
  if (purpose === 'document' && first) StyleManager.init(createDefaultFormat(stored, first, context.numberFormats))
  const resolve = (xf: Readonly<StoredXf>): CellFormat => createFormat(stored, xf, context.numberFormats)
  context.formatIds = (stored.cellXfs ?? []).map(xf => {
    const format = styleCache.internFormat(resolve(xf))
    return format === DefaultStyles.format ? 0 : format.id
  })

  stream.seek(start)
  const { dxfs = [], slicerStyleDxfs = [] } = dxfsForm(context.numberFormats).read(stream, length)
  for (const format of dxfs) differentialFormats.append(format.share())

  if (purpose === 'document') {
    stream.seek(start)
    const sets = styleSetsForm(differentialFormats, new DifferentialFormats(slicerStyleDxfs)).read(stream, length)
    applyStyleSets(workbook.tableStyles, sets)
    if (stored.extraStyleCollection) timelineStyles.set(workbook, stored.extraStyleCollection)
  }
  return (stored.cellStyles ?? []).flatMap(style => withFormat(style, stored.extraStyles ?? [], resolve))
}

/** Styles of a workbook as lists, whose entries refer to each other by index. */
export interface Stylesheet extends FormatLists {
  readonly numberFormats: NumberFormatIds
  readonly cellXfs: readonly Readonly<StoredXf>[]
  /** Formats of the named cell styles. */
  readonly cellStyleXfs: readonly Readonly<StoredXf>[]
  readonly cellStyles: readonly Readonly<CellStyle>[]
  readonly tableStyles: ReadonlyMap<string, Readonly<TableStyle>>
  readonly slicerStyles: readonly Readonly<SlicerStyle>[]
  readonly defaultTableStyle: string | undefined
  readonly defaultPivotStyle: string | undefined
  readonly defaultSlicerStyle: string | undefined
}

/**
 * Sets the styles of a new workbook and returns its cell formats, by their indexes. The first one becomes the default
 * format. Nothing is added to the undo history.
 */
export function applyStylesheet(workbook: Workbook, sheet: Stylesheet): readonly CellFormat[] {
  const { numberFormats: ids, cellXfs, cellStyleXfs, cellStyles: named, tableStyles, slicerStyles } = sheet
  const [first] = cellXfs
  if (first) StyleManager.init(createDefaultFormat(sheet, first, ids))
  const resolve = (xf: Readonly<StoredXf>): CellFormat => createFormat(sheet, xf, ids)
  if (named.length > 0) {
    initCellStyles(
      workbook,
      named.map(style => withFormat(style, cellStyleXfs, resolve).share()),
    )
  }
  const { defaultTableStyle, defaultPivotStyle, defaultSlicerStyle: defaultStyle } = sheet
  applyStyleSets(workbook.tableStyles, {
    tableStyles: new StoredTableStyles({ defaultTableStyle, defaultPivotStyle, styles: [...tableStyles.values()] }),
    slicerStyles: new StoredSlicerStyles({ defaultStyle, styles: slicerStyles }),
  })
  return cellXfs.map(xf => styleCache.internFormat(resolve(xf)))
}

/**
 * Returns the named style with its format. If the file has no such format, the style keeps its other settings, but no
 * cell format can be based on it.
 */
function withFormat(
  style: Readonly<CellStyle>,
  xfs: readonly Readonly<StoredXf>[],
  resolve: (xf: Readonly<StoredXf>) => CellFormat,
): CellStyle {
  const xf = style.xfId === undefined ? undefined : xfs[style.xfId]
  if (!xf) return Object.assign(style.copy(), { xfId: undefined })
  const { applyFont, applyFill, applyBorder, applyNumberFormat, applyAlignment } = xf
  const flags = { applyFont, applyFill, applyBorder, applyNumberFormat, applyAlignment }
  return Object.assign(style.copy(), { format: resolve(xf), ...flags })
}

function applyStyleSets(
  set: XlsyOpenContext['workbook']['tableStyles'],
  { tableStyles, slicerStyles }: Partial<Pick<StoredStyleSets, 'tableStyles' | 'slicerStyles'>>,
): void {
  set.defaultTableStyle = tableStyles?.defaultTableStyle ?? set.defaultTableStyle
  set.defaultPivotStyle = tableStyles?.defaultPivotStyle ?? set.defaultPivotStyle
  set.defaultSlicerStyle = slicerStyles?.defaultStyle ?? set.defaultSlicerStyle
  for (const style of tableStyles?.styles ?? [])
    if (style.name !== undefined) set.tableStyles.custom.set(style.name, style)
  for (const style of slicerStyles?.styles ?? []) {
    if (style.name !== undefined) set.slicerStyles.custom.set(style.name, style)
  }
}

interface FormatLists {
  readonly fonts?: readonly Readonly<CellFont>[] | undefined
  readonly fills?: readonly Readonly<CellFill>[] | undefined
  readonly borders?: readonly Readonly<CellBorder>[] | undefined
}

/**
 * Returns the font, fill, border and number format that a stored format refers to. Parts with an invalid index are left
 * out.
 */
function partsOf(
  { fonts = [], fills = [], borders = [] }: FormatLists,
  { fontId = -1, fillId = -1, borderId = -1, numFmtId }: Readonly<StoredXf>,
  ids: NumberFormatIds,
): Partial<Pick<CellFormat, 'font' | 'fill' | 'border' | 'num'>> {
  const code = numFmtId === undefined ? undefined : ids.getCode(numFmtId, undefined)
  return {
    ...(fonts[fontId] && { font: fonts[fontId] }),
    ...(fills[fillId] && { fill: fills[fillId] }),
    ...(borders[borderId] && { border: borders[borderId] }),
    ...(code !== undefined && { num: new CellNumberFormat({ code }) }),
  }
}

function createDefaultFormat(stored: FormatLists, xf: Readonly<StoredXf>, ids: NumberFormatIds): CellFormat {
  const { alignment, applyProtection, protection, xfId } = xf
  const { locked, hidden } = protection ?? {}
  const align = alignment?.over(standardAlignment)
  return new CellFormat({ ...partsOf(stored, xf, ids), align, applyProtection, locked, hidden, xfId })
}

/**
 * Returns the cell format with all parts set, as commands create them. Cells that look the same then share one format.
 */
function createFormat(stored: FormatLists, xf: Readonly<StoredXf>, ids: NumberFormatIds): CellFormat {
  const { alignment, quotePrefix, pivotButton, applyProtection, protection, xfId } = xf
  return Object.assign(DefaultStyles.format.copy(), partsOf(stored, xf, ids), {
    align: alignment?.over(standardAlignment) ?? standardAlignment,
    quotePrefix,
    pivotButton,
    applyProtection,
    locked: protection?.locked,
    hidden: protection?.hidden,
    xfId: xfId === DefaultStyles.xfId ? undefined : xfId,
  })
}
