/*
 * Reads and writes themes: their colours, fonts, fill, line and effect styles, defaults for new
 * objects and additional colour schemes. Most of it is declared as numbered attributes and
 * records, and two classes handle colour schemes, whose layout needs code. In files, the main
 * parts of a theme lie in an inner record, while `CThemeProps` has them side by side, so the
 * conversion at the end splits and joins them. Certain records that aren't understood are kept as
 * bytes and written back.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader } from '../../base/records/attribute-block-records'
import {
  attributeBlock,
  attributesAlone,
  childRecords,
  countedRecords,
  recordList,
  UnreadRecords,
  type Form,
} from '../../base/records/forms'
import { converted, Kind, nested, record } from '../../base/records/records'
import { CColorMapping } from '../../drawing/format/color-mapping'
import { CThemeColorScheme } from '../../drawing/format/color-scheme'
import { CEffectStyle, CThemeFormatScheme } from '../../drawing/format/format-scheme'
import { CCustomColor, CExtraColorScheme, CObjectDefaults, CThemeProps } from '../../drawing/format/theme'
import { CThemeFontCollection, CThemeFontScheme } from '../../drawing/format/theme-fonts'
import { copyFields } from '../stored-fields'
import { storedDrawingColor as color } from './color-records'
import { storedEffectList, storedFill } from './fill-records'
import { storedLine } from './line-records'
import { inRecord } from './kind-records'
import { storedShapeProps, storedStyle } from './shape-properties'
import { storedBodyProps } from './text-body-records'
import { storedListStyle } from './text-records'

/**
 * The name and the colours are separate forms because `ColorSchemeRecord` has to know where the
 * attributes end and the child records begin.
 */
const schemeName = attributesAlone(CThemeColorScheme, { name: 0 })
const schemeColors = recordList(CThemeColorScheme, {
  accent1: [0, color],
  accent2: [1, color],
  accent3: [2, color],
  accent4: [3, color],
  accent5: [4, color],
  accent6: [5, color],
  bg1: [6, color],
  bg2: [7, color],
  dk1: [8, color],
  dk2: [9, color],
  folHlink: [10, color],
  hlink: [11, color],
  lt1: [12, color],
  lt2: [13, color],
})
/** Types of records that are not read, but saved again unchanged. */
const extensions: ReadonlySet<number> = new Set([20, 21, 22])

/**
 * A colour scheme with its name first, then its colours, then the bytes of any extensions. Reading
 * depends on this order, since the attributes have to come before the child records.
 */
class ColorSchemeRecord extends Kind<CThemeColorScheme> {
  write(stream: MemoryStream, scheme: CThemeColorScheme): void {
    schemeName.write(stream, scheme)
    schemeColors.write(stream, scheme)
    if (scheme.extension) stream.writeBytes(scheme.extension)
  }

  read(stream: BinaryStreamReader): CThemeColorScheme {
    const scheme = schemeName.create()
    schemeName.readFields(stream, scheme)
    // The child records are gone through twice from this position: first for the colours, then for
    // the extensions that the first pass leaves aside.
    const start = stream.pos
    schemeColors.readFields(stream, scheme)
    stream.seek(start)
    const unreadRecords = new UnreadRecords(stream)
    // Only types 20, 21 and 22 are collected. Other records that aren't colours are dropped, and
    // `write` puts the collected bytes back after the colours.
    new DrawingBinaryReader(stream).readChildren(type => {
      if (extensions.has(type)) unreadRecords.add()
    })
    scheme.extension = unreadRecords.bytes
    return scheme
  }
}

const storedColorScheme: Kind<CThemeColorScheme> = new ColorSchemeRecord()

/**
 * Used for both the major and the minor fonts of a theme.
 */
const fonts = attributeBlock(CThemeFontCollection, { latin: 0, ea: 1, cs: 2 })

const effectStyle = childRecords(CEffectStyle, { effectLst: [0, storedEffectList] })

/**
 * The three lists of fills and lines and the list of effects are counted, so their order is kept.
 * Styles refer to their entries by position.
 */
const storedFormatScheme: Form<CThemeFormatScheme> = attributeBlock(
  CThemeFormatScheme,
  { name: 0 },
  {
    fillStyleLst: [0, countedRecords(storedFill)],
    lnStyleLst: [1, countedRecords(storedLine)],
    effectStyleLst: [2, countedRecords(effectStyle)],
    bgFillStyleLst: [3, countedRecords(storedFill)],
  },
)

/**
 * The numbers differ from those of the colours in a scheme: `folHlink` is 8 here but 10 there. The
 * two tables can't be merged.
 */
export const storedColorMapping: Form<CColorMapping> = attributeBlock(CColorMapping, {
  accent1: 0,
  accent2: 1,
  accent3: 2,
  accent4: 3,
  accent5: 4,
  accent6: 5,
  bg1: 6,
  bg2: 7,
  folHlink: 8,
  hlink: 9,
  tx1: 10,
  tx2: 11,
})

/**
 * The longer form of an additional scheme, with the colours and the mapping as two records.
 */
const mappedScheme = childRecords(CExtraColorScheme, {
  clrScheme: [0, storedColorScheme],
  clrMap: [1, storedColorMapping],
})
/**
 * The byte that begins a block of attributes. `ExtraSchemeRecord` tells its two forms apart by it.
 */
const attributesStart = 0xfa

/**
 * An additional colour scheme. Colours without a mapping are stored directly, beginning with their attributes.
 * Otherwise there are two records: the colours and their mapping.
 */
class ExtraSchemeRecord extends Kind<CExtraColorScheme> {
  write(stream: MemoryStream, scheme: CExtraColorScheme): void {
    // Unread records also call for the longer form, because the short one has no place for them
    // and they would be lost.
    if (scheme.clrMap.hasAny() || scheme.unread) mappedScheme.write(stream, scheme)
    else storedColorScheme.write(stream, scheme.clrScheme)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CExtraColorScheme | undefined {
    return stream.readWithin(length, () => {
      // Looks at the first byte and then steps back, because both forms have to be read from their
      // beginning. A colour scheme alone begins with attributes, the longer form with the type of
      // a record.
      const isAlone = stream.readByte() === attributesStart
      stream.seek(stream.pos - 1)
      if (!isAlone) return mappedScheme.read(stream, stream.bytesLeft)
      return new CExtraColorScheme({ clrScheme: storedColorScheme.read(stream) })
    })
  }
}

/** The colours, fonts and styles of a theme, which files have in a separate record. */
class CThemeElements extends record({
  clrScheme: CThemeProps.rows.clrScheme,
  fontScheme: CThemeProps.rows.fontScheme,
  fmtScheme: CThemeProps.rows.fmtScheme,
  custClrLst: CThemeProps.rows.custClrLst,
}) {}

/**
 * Has the fields of `CThemeProps` side by side and also the inner record. The form below writes
 * the main parts only through `elements`.
 */
class CStoredTheme extends record({ ...CThemeProps.rows, elements: nested(CThemeElements) }) {}

/**
 * The same form serves shapes, lines and texts, which differ only in their record type in the
 * theme.
 */
const objectDefaults = childRecords(CObjectDefaults, {
  spPr: [0, storedShapeProps],
  bodyPr: [1, storedBodyProps],
  lstStyle: [2, storedListStyle],
  style: [3, storedStyle],
})

/**
 * Only the fields named here get into the file. The extra schemes need `ExtraSchemeRecord` because
 * each of them can have either of two forms.
 */
const theme = attributeBlock(
  CStoredTheme,
  { name: 0, isThemeOverride: 1 },
  {
    elements: [
      0,
      childRecords(CThemeElements, {
        clrScheme: [0, storedColorScheme],
        fontScheme: [1, attributeBlock(CThemeFontScheme, { name: 0 }, { major: [0, fonts], minor: [1, fonts] })],
        fmtScheme: [2, storedFormatScheme],
        custClrLst: [3, countedRecords(attributeBlock(CCustomColor, { name: 0 }, { color: [0, color] }))],
      }),
    ],
    spDef: [1, objectDefaults],
    lnDef: [2, objectDefaults],
    txDef: [3, objectDefaults],
    extraClrSchemeLst: [4, countedRecords(new ExtraSchemeRecord())],
  },
)

/** File format of a theme, inside an outer record whose type has no meaning. */
export const storedTheme: Kind<CThemeProps> = inRecord(
  0,
  converted<CThemeProps, CStoredTheme>(
    theme,
    props => {
      const stored = copyFields(CStoredTheme, props)
      // The main parts go into a record of their own. Unknown records found beside them are handed
      // over as `unread`, so they are written back inside the same record and not in the outer
      // one.
      const elements = copyFields(CThemeElements, props)
      elements.unread = props.otherElements
      stored.elements = elements
      return stored
    },
    stored => Object.assign(copyFields(CThemeProps, stored), fieldsOf(stored.elements)),
  ),
)

/**
 * The counterpart of the split above. Its result is assigned over the copied fields, and `unread`
 * becomes `otherElements` again. A file without the inner record gives an empty one, so the fields
 * are there but hold nothing from the file.
 */
function fieldsOf(elements: Readonly<CThemeElements> = new CThemeElements()): Partial<CThemeProps> {
  const { clrScheme, fontScheme, fmtScheme, custClrLst, unread: otherElements } = elements
  return { clrScheme, fontScheme, fmtScheme, custClrLst, otherElements }
}
