/*
 * Converts the properties of a section between the model and the records of a binary file. Writing
 * and reading share the same forms, which pair fields with record numbers and units, so a change
 * to a form affects both directions. Headers and footers are stored as indexes into lists of parts
 * held by the save context or the read state, so these lists must be filled before a section is
 * read. Records of unknown types are kept for the section and written back after the known ones.
 */
import { propertyList, recordList, repeated } from '../../base/records/forms'
import { bool, byte, converted, double, int32, type Kind, nested, record } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import type { CSectionProps, HeaderFooterSlots } from '../../../word/sections/section-props'
import {
  CLineNumbering,
  CNoteSettings,
  CPageBorders,
  CPageMargins,
  CPageNumbering,
  CPageSize,
  CSectionColumn,
  CSectionColumns,
  CSectionSettings,
  type SectionType,
} from '../../../word/sections/section-settings'
import { automaticBlack, CDocColor } from '../../../word/text/props/doc-color'
import { BorderValue, CBorder } from '../../../word/text/props/shading-border-measure'
import { copyFields } from '../stored-fields'
import {
  CThemeColorBlock,
  fillOfBlock,
  storedColor,
  themeColorBlock,
  themeColorOf,
  visibleColor,
} from './color-records'
import { KeptRecords } from './kept-records'
import type { DocyReadState } from './read-state'
import {
  ColumnProperty,
  ColumnsRecord,
  HeaderFooterKind,
  LineNumberingProperty,
  NoteSettingsProperty,
  PageBorderProperty,
  PageBordersRecord,
  PageMarginProperty,
  PageNumberingProperty,
  PageSizeProperty,
  PartReferenceRecord,
  SectionFlag,
  SectionRecord,
} from './record-numbers'
import type { CollectedPart, DocySaveContext } from './save-context'
import { eighthsOfPoint, points, twips } from './stored-lengths'

/**
 * Lengths are whole twips in files and millimetres in the model. A width of 25.4 mm is one inch
 * and is stored as 1440.
 */
const pageSize = propertyList(CPageSize, {
  w: [PageSizeProperty.w, twips],
  h: [PageSizeProperty.h, twips],
  orient: PageSizeProperty.orient,
})

/** Page margins in files. The last six fields are those of older files, in millimetres. */
class CStoredMargins extends record({
  left: twips,
  top: twips,
  right: twips,
  bottom: twips,
  header: twips,
  footer: twips,
  gutter: twips,
  leftMm: double,
  topMm: double,
  rightMm: double,
  bottomMm: double,
  headerMm: double,
  footerMm: double,
}) {}

/**
 * Each name must have a field with the ending Mm in `CStoredMargins`, because the reader builds
 * that field name from it. The gutter is not listed, since it has no such field.
 */
const olderSides = ['left', 'top', 'right', 'bottom', 'header', 'footer'] as const

/**
 * The model knows one value for each side, while files may have two. The second form exists only
 * to hold both until one is chosen.
 */
const storedMargins: Kind<CPageMargins> = converted<CPageMargins, CStoredMargins>(
  propertyList(CStoredMargins, PageMarginProperty),
  margins => copyFields(CStoredMargins, margins),
  stored => {
    const margins = copyFields(CPageMargins, stored)
    // The value in twips wins, and the one in millimetres only fills a gap. With `left` missing
    // and `leftMm` 20 the margin becomes 20. With `left` stored as 1440 it stays 25.4, whatever
    // `leftMm` says. A side with neither value stays undefined.
    for (const side of olderSides) margins[side] ??= stored[`${side}Mm`]
    return margins
  },
)

/** Types of sections in the order of their numbers in files. */
const sectionTypes: readonly SectionType[] = ['continuous', 'evenPage', 'nextColumn', 'nextPage', 'oddPage']

/**
 * `EvenAndOdd` is stored with each section, but in the model it belongs to the settings of the
 * document. This is why the flags have a class of their own.
 */
class CStoredFlags extends record({ TitlePg: bool, EvenAndOdd: bool, Type: byte }) {}
const flags = propertyList(CStoredFlags, SectionFlag)

/**
 * Each `Column` record describes one column, and their order in the file is the order of the
 * columns. The widths and spaces are twips here too.
 */
const columns = recordList(CSectionColumns, {
  equalWidth: ColumnsRecord.equalWidth,
  num: ColumnsRecord.num,
  sep: ColumnsRecord.sep,
  space: [ColumnsRecord.space, twips],
  cols: [
    ColumnsRecord.Column,
    repeated(propertyList(CSectionColumn, { w: [ColumnProperty.w, twips], space: [ColumnProperty.space, twips] })),
  ],
})

const pageNumbering = propertyList(CPageNumbering, PageNumberingProperty)
const lineNumbering = propertyList(CLineNumbering, LineNumberingProperty)
const noteSettings = propertyList(CNoteSettings, NoteSettingsProperty)

/** Values in files for a border without a line, and with a single line. */
const PageBorderValue = { None: -1, Line: 1 } as const

/** Line styles that only files know, such as double lines. They are shown as single lines and saved again unchanged. */
const lineKinds = new WeakMap<Readonly<CBorder>, number>()

class CStoredPageBorder extends record({
  Color: nested(CDocColor),
  Space: points,
  Size: eighthsOfPoint,
  ThemeColor: nested(CThemeColorBlock),
  Value: int32,
}) {}

/**
 * The entries after the spread replace those for the two colours, which need forms of their own.
 * If the spread came last, it would undo them.
 */
const pageBorder = propertyList(CStoredPageBorder, {
  ...PageBorderProperty,
  Color: [PageBorderProperty.Color, storedColor],
  ThemeColor: [PageBorderProperty.ThemeColor, themeColorBlock],
})

/**
 * Used in both directions: the writer goes through the pairs in this order, and the reader looks
 * up the side by its record number.
 */
const borderSides = [
  ['bottom', PageBordersRecord.Bottom],
  ['left', PageBordersRecord.Left],
  ['right', PageBordersRecord.Right],
  ['top', PageBordersRecord.Top],
] as const

// Writing

/** Writes a section. Copied text gets no headers and footers. */
export function writeSection(context: DocySaveContext, section: CSectionProps): void {
  // The order of the calls below is the order of the records in the file. The reader handles each
  // record by its type and needs no particular order.
  const { writer, stream, document } = context
  const { settings, headerReference, footerReference } = section
  const { pgSz, pgMar, pgNumType, lnNumType, cols, pgBorders, footnotePr, endnotePr } = settings
  // The defaults are written too, because other programs have different ones.
  writer.writeValue(SectionRecord.PgSz, pageSize, new CPageSize().setDefaults().merge(pgSz))
  writer.writeValue(SectionRecord.PgMar, storedMargins, new CPageMargins().setDefaults().merge(pgMar))
  // The record is written even if no flag is set. `Type` is the position in `sectionTypes`, so
  // 'nextPage' becomes 3. The test before `indexOf` looks at the name and not at the number, so
  // 'continuous' is still stored as 0.
  writer.writeItem(SectionRecord.Flags, () =>
    flags.write(
      stream,
      new CStoredFlags({
        TitlePg: settings.titlePg || undefined,
        EvenAndOdd: document.evenAndOddHeaders || undefined,
        Type: settings.type && sectionTypes.indexOf(settings.type),
      }),
    ),
  )
  writeReferences(context, SectionRecord.Headers, headerReference, context.headers)
  writeReferences(context, SectionRecord.Footers, footerReference, context.footers)
  if (pgNumType.hasAny()) writer.writeValue(SectionRecord.PageNumbering, pageNumbering, pgNumType)
  // Unlike the groups around it, line numbering may be absent as a whole. It is tested for
  // presence, so an object without any field set is written too.
  if (lnNumType) writer.writeValue(SectionRecord.LineNumbering, lineNumbering, lnNumType)
  if (cols.hasAny()) writer.writeValue(SectionRecord.Columns, columns, cols)
  if (pgBorders.hasAny()) writer.writeItem(SectionRecord.PgBorders, () => writePageBorders(context, pgBorders))
  if (footnotePr.hasAny()) writer.writeValue(SectionRecord.FootnotePr, noteSettings, footnotePr)
  if (endnotePr.hasAny()) writer.writeValue(SectionRecord.EndnotePr, noteSettings, endnotePr)
  if (settings.rtlGutter) writer.writeValue(SectionRecord.RtlGutter, bool, true)
  // Writes the records that `readSection` kept for this same section object because it didn't know
  // their types.
  keptOfSections.write(section, writer)
}

const keptOfSections = new KeptRecords()

/** Writes references to headers or footers. Each one is an index in `collected`, whose parts are written later. */
function writeReferences(
  { writer, collector }: DocySaveContext,
  type: number,
  slots: HeaderFooterSlots,
  collected: CollectedPart[],
): void {
  // Only kinds that have a part are listed. Without any, no record is written at all.
  const kinds = (['default', 'even', 'first'] as const).filter(kind => slots[kind])
  if (kinds.length === 0) return
  // In copied text the loop skips each part, so the record has no references and nothing is added
  // to `collected`.
  writer.writeItem(type, () => {
    for (const kind of kinds) {
      const part = slots[kind]
      if (!part || collector) continue
      // The index must be written before the part is added, because the length is then the
      // position that the part will get. With two parts already collected, the next reference is
      // 2, and the list grows to three.
      writer.writeValue(PartReferenceRecord.Ref, int32, collected.length)
      collected.push({ kind: HeaderFooterKind[kind], part })
    }
  })
}

function writePageBorders({ writer, document }: DocySaveContext, borders: Readonly<CPageBorders>): void {
  writer.writeValue(PageBordersRecord.Display, CPageBorders.rows.pages, borders.pages)
  writer.writeValue(PageBordersRecord.OffsetFrom, bool, borders.isFromPage)
  writer.writeValue(PageBordersRecord.ZOrder, bool, borders.isBehindText)
  for (const [side, type] of borderSides) {
    const border = borders[side]
    // A side without a border, or with one that has no `Value`, gets no record. A border that is
    // explicitly `None` is written, so the two cases stay different in the file.
    if (!border || border.Value === undefined) continue
    const { Color, Unifill, Space, Size, Value } = border
    const stored = new CStoredPageBorder({
      Color: visibleColor(document, Color, Unifill),
      Space,
      Size,
      ThemeColor: themeColorOf(Color, Unifill),
      Value: Value === BorderValue.None ? PageBorderValue.None : (lineKinds.get(border) ?? PageBorderValue.Line),
    })
    writer.writeValue(type, pageBorder, stored)
  }
}

// Reading

export function readSection(state: DocyReadState, length: number, section: CSectionProps): void {
  const { stream, reader } = state
  // The settings are collected in a new object and replace those of the section at the end.
  // Whatever has no record in the file therefore keeps the initial value of `CSectionSettings`,
  // not the earlier value of the section.
  const settings = new CSectionSettings()
  reader.readRecords(length, (type, bodyLength) => {
    switch (type) {
      case SectionRecord.PgSz:
        settings.pgSz = pageSize.read(stream, bodyLength)
        break
      case SectionRecord.PgMar:
        settings.pgMar = storedMargins.read(stream, bodyLength) ?? new CPageMargins()
        break
      case SectionRecord.Flags:
        readFlags(state, bodyLength, settings)
        break
      case SectionRecord.Headers:
        // References are resolved at once through the list in the state. If the headers were read
        // later than the sections, the references would find nothing and be ignored.
        readReferences(state, bodyLength, section.headerReference, state.headers)
        break
      case SectionRecord.Footers:
        readReferences(state, bodyLength, section.footerReference, state.footers)
        break
      case SectionRecord.PageNumbering:
        settings.pgNumType = pageNumbering.read(stream, bodyLength)
        break
      case SectionRecord.LineNumbering:
        settings.lnNumType = lineNumbering.read(stream, bodyLength)
        break
      case SectionRecord.Columns:
        settings.cols = columns.read(stream, bodyLength)
        break
      case SectionRecord.PgBorders:
        settings.pgBorders = readPageBorders(state, bodyLength)
        break
      case SectionRecord.FootnotePr:
        settings.footnotePr = noteSettings.read(stream, bodyLength)
        break
      case SectionRecord.EndnotePr:
        settings.endnotePr = noteSettings.read(stream, bodyLength)
        break
      case SectionRecord.RtlGutter:
        settings.rtlGutter = stream.readBool()
        break
      default:
        // The result of `keep` goes back to the record reader in place of `ReadOk`, so `keep`
        // decides how reading goes on.
        return keptOfSections.keep(section, stream, type, bodyLength)
    }
    return ReadResult.ReadOk
  })
  section.settings = settings.share()
}

function readFlags({ stream, document, isPaste }: DocyReadState, length: number, settings: CSectionSettings): void {
  const { TitlePg, EvenAndOdd, Type } = flags.read(stream, length)
  settings.titlePg = TitlePg
  // A number outside the list, such as 7, gives undefined, the same as a missing type.
  settings.type = Type === undefined ? undefined : sectionTypes[Type]
  // One section with the flag turns the setting on for the whole document, and a section without
  // it never turns it off. Pasted text must not change the setting of the document. If it is on
  // already, no new copy of the settings is needed.
  if (!EvenAndOdd || isPaste || document.evenAndOddHeaders) return
  const changed = document.settings.copy()
  changed.evenAndOddHeaders = true
  document.settings = changed.share()
}

/**
 * Reads references to headers or footers, whose kind is stored with the part itself. A reference to a missing part is
 * ignored.
 */
function readReferences(
  { stream, reader, referredParts }: DocyReadState,
  length: number,
  slots: HeaderFooterSlots,
  parts: readonly CollectedPart[],
): void {
  reader.readRecords(length, type => {
    // An index outside the list gives undefined, and the reference is then skipped below.
    const found = type === PartReferenceRecord.Ref ? parts[stream.readInt32()] : undefined
    const kind = (['default', 'even', 'first'] as const).find(name => HeaderFooterKind[name] === found?.kind)
    if (found && kind) {
      // Two sections never share a header, because a change in one would also change the other.
      slots[kind] = referredParts.has(found.part) ? found.part.copy() : found.part
      // The original part is remembered, not the copy. A third reference to the same part
      // therefore finds it here too and gets another copy.
      referredParts.add(found.part)
    }
    return ReadResult.ReadOk
  })
}

function readPageBorders({ stream, reader }: DocyReadState, length: number): CPageBorders {
  const borders = new CPageBorders()
  reader.readRecords(length, (type, bodyLength) => {
    // The number of each record decides between a side and one of the three general properties.
    // Records with other numbers are passed over.
    const side = borderSides.find(([, number]) => number === type)?.[0]
    if (side) borders[side] = readPageBorder(pageBorder.read(stream, bodyLength))
    else if (type === PageBordersRecord.Display) borders.pages = CPageBorders.rows.pages.read(stream)
    else if (type === PageBordersRecord.OffsetFrom) borders.isFromPage = stream.readBool()
    else if (type === PageBordersRecord.ZOrder) borders.isBehindText = stream.readBool()
    return ReadResult.ReadOk
  })
  return borders
}

/**
 * The model has only no line and a single line. A missing value, 0 and -1 become no line, and any
 * other number becomes a single line. A stored 3 is thus shown as a single line, while `lineKinds`
 * remembers the 3 for `writePageBorders`.
 */
function readPageBorder({ Color, Space, Size, ThemeColor, Value }: CStoredPageBorder): CBorder {
  const border = new CBorder({
    Value: !Value || Value === PageBorderValue.None ? BorderValue.None : BorderValue.Single,
    Color: ThemeColor?.auto ? automaticBlack : Color,
    Unifill: ThemeColor && fillOfBlock(ThemeColor),
    Size,
    Space,
  })
  // The number belongs to this very object. A border that is created anew or copied has no entry
  // and is saved as `PageBorderValue.Line`, that is 1.
  if (Value && border.Value === BorderValue.Single) lineKinds.set(border, Value)
  return border
}
