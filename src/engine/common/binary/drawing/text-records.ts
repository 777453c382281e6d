/** The binary form of text formatting in shapes. Properties that only documents have are left out. */
import { attributeBlock, countedRecords, childRecords, type Form } from '../../base/records/forms'
import { converted, int32, nested, record, scaled, string, type Kind } from '../../base/records/records'
import { CBullet, CBulletColor, CBulletFont, CBulletSize, CBulletType } from '../../drawing/format/bullets'
import { CHyperlinkSpec } from '../../drawing/format/hyperlink'
import { CDocColor } from '../../../word/text/props/doc-color'
import { CParagraphIndent, CParagraphSpacing } from '../../../word/text/props/indent-spacing'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunFonts, fontNamed, type FontName } from '../../../word/text/props/run-fonts'
import { CRunLanguage } from '../../../word/text/props/run-language'
import { CRunProps, HighlightNone } from '../../../word/text/props/run-props'
import { CTabStop } from '../../../word/text/props/tab-stops'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'
import { copyFields } from '../stored-fields'
import { storedDrawingColor } from './color-records'
import { storedFill, storedPictureFill } from './fill-records'
import { textLink } from './hyperlink-records'
import { emu, oneAttribute } from './kind-records'
import { storedLine } from './line-records'
import { storedFontRef } from './style-references'

/**
 * Files only have the name of a font. A font without a name is written as an empty string.
 */
const fontName: Kind<FontName> = converted(string, ({ Name = '' }) => Name, fontNamed)
/**
 * Fractions are stored as whole numbers of hundred-thousandths, so 0.9 becomes 90000.
 */
const fraction = scaled(int32, 100_000)
/**
 * Font sizes are stored in hundredths, so 10.5 becomes 1050.
 */
const fontSize = scaled(int32, 100)

/**
 * All four fields are optional attributes. The highlight below depends on that: a colour with none
 * of them set stands for no highlight.
 */
const docColor = attributeBlock(CDocColor, { r: 0, g: 1, b: 2, Auto: 3 })

/** File format of a highlight. A record without a colour means that there is explicitly no highlight. */
const highlight: Kind<CDocColor | typeof HighlightNone> = converted<CDocColor | typeof HighlightNone, CDocColor>(
  docColor,
  value => (value === HighlightNone ? new CDocColor() : value),
  stored => (stored.hasAny() ? stored : HighlightNone),
)

/** Formatting of a run, and the link of its text. */
class CStoredRunProps extends record({ ...CRunProps.rows, link: nested(CHyperlinkSpec) }) {}

/**
 * Attribute numbers of run formatting, shared by the forms with and without a link, so a change
 * here affects both. The number 6 isn't used. Names without a kind of their own take the one from
 * the class.
 */
const runAttributes = {
  Bold: 0,
  Italic: 1,
  Strikeout: 2,
  Underline: 3,
  FontSize: [4, fontSize],
  VertAlign: 5,
  Spacing: [7, emu],
  DStrikeout: 8,
  Caps: 9,
  SmallCaps: 10,
  Position: [11, emu],
  BoldCS: 12,
  ItalicCS: 13,
  FontSizeCS: [14, fontSize],
  CS: 15,
  RTL: 16,
} as const

/**
 * Child records of run formatting. They are numbered separately from the attributes, so 0 is the
 * font family here and bold above. The number 11 is taken by the link in `linkedTextProps` and
 * must not be used here.
 */
const runChildren = {
  FontFamily: [0, oneAttribute(fontName)],
  Color: [1, docColor],
  Highlight: [2, highlight],
  RFonts: [
    3,
    attributeBlock(CRunFonts, {
      Latin: [0, fontName],
      EastAsia: [1, fontName],
      HAnsi: [2, fontName],
      CS: [3, fontName],
      Hint: 4,
      LatinTheme: 5,
      EastAsiaTheme: 6,
      HAnsiTheme: 7,
      CSTheme: 8,
    }),
  ],
  Lang: [4, attributeBlock(CRunLanguage, { Val: 0, EastAsia: 1, Bidi: 2 })],
  Unifill: [5, storedFill],
  FontRef: [6, storedFontRef],
  TextOutline: [8, storedLine],
  TextFill: [9, storedFill],
  HighlightColor: [10, storedDrawingColor],
} as const

/**
 * Run formatting without a link, as default formatting of paragraphs and list levels has it. It
 * has to stand above the paragraph form, which uses it while the module loads.
 */
export const storedTextProps: Form<CRunProps> = attributeBlock(CRunProps, runAttributes, runChildren)
/**
 * The same format with one more child for the link. A run and its link share one record in files,
 * while the program holds them apart in `CTextLook`.
 */
const linkedTextProps = attributeBlock(CStoredRunProps, runAttributes, { ...runChildren, link: [11, textLink] })

/** Formatting and link of a run. */
export class CTextLook extends record({ pr: nested(CRunProps), link: nested(CHyperlinkSpec) }) {}

/**
 * Writing copies the formatting into a new record before adding the link, so the `CRunProps` of
 * the caller isn't changed. A link without formatting is written in an otherwise empty record.
 * Reading splits the record again and gives a `pr` even if the record had no formatting.
 */
export const storedTextLook: Kind<CTextLook> = converted<CTextLook, CStoredRunProps>(
  linkedTextProps,
  ({ pr, link }) => Object.assign(pr ? copyFields(CStoredRunProps, pr) : new CStoredRunProps(), { link }),
  stored => new CTextLook({ pr: copyFields(CRunProps, stored), link: stored.link }),
)

// Paragraphs

export const storedBullet: Form<CBullet> = childRecords(CBullet, {
  bulletType: [
    0,
    attributeBlock(CBulletType, { type: 0, char: 1, autoNum: 2, startAt: 3 }, { blip: [0, storedPictureFill] }),
  ],
  bulletColor: [1, attributeBlock(CBulletColor, { type: 0 }, { color: [0, storedDrawingColor] })],
  bulletSize: [2, attributeBlock(CBulletSize, { type: 0, val: 1 })],
  bulletFont: [3, attributeBlock(CBulletFont, { type: 0, typeface: 1 })],
})

/**
 * Attributes and child records are numbered separately: 1 is both the alignment attribute and the
 * spacing record, and 8 both the level and the bullet. Line spacing goes through `fraction`, while
 * the space before and after goes through `emu`. Paragraph properties that aren't listed here
 * aren't written.
 */
export const storedTextParagraphProps: Form<CParagraphProps> = attributeBlock(
  CParagraphProps,
  { Jc: 1, Lvl: 8, DefaultTab: [9, emu], LineSpacingReduction: [10, fraction], Bidi: 12 },
  {
    Ind: [0, attributeBlock(CParagraphIndent, { Left: [0, emu], Right: [1, emu], FirstLine: [2, emu] })],
    Spacing: [
      1,
      attributeBlock(CParagraphSpacing, {
        Line: [0, fraction],
        LineRule: 1,
        Before: [2, emu],
        BeforeAutoSpacing: 3,
        After: [4, emu],
        AfterAutoSpacing: 5,
      }),
    ],
    Tabs: [4, countedRecords(attributeBlock(CTabStop, { Pos: [0, emu], Value: 1, Leader: 2 }))],
    DefaultRunPr: [7, storedTextProps],
    Bullet: [8, storedBullet],
  },
)

/**
 * One record of paragraph formatting for each of the nine levels. The record type equals the
 * level, counted from 0.
 */
export const storedListStyle: Form<CTextListStyle> = childRecords(CTextListStyle, {
  Lvl0: [0, storedTextParagraphProps],
  Lvl1: [1, storedTextParagraphProps],
  Lvl2: [2, storedTextParagraphProps],
  Lvl3: [3, storedTextParagraphProps],
  Lvl4: [4, storedTextParagraphProps],
  Lvl5: [5, storedTextParagraphProps],
  Lvl6: [6, storedTextParagraphProps],
  Lvl7: [7, storedTextParagraphProps],
  Lvl8: [8, storedTextParagraphProps],
})
