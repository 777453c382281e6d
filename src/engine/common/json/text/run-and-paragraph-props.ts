/*
 * Describes how the properties of runs and paragraphs are laid out in JSON, and reads and writes
 * them by these descriptions. Small tables for fonts, frames, tabs, spacing and bullets are built
 * first and then used as parts of the two large ones, with the run table also nested in the
 * paragraph table. The functions at the end pass a table to the writer or reader together with a
 * step that deals with ids. The order of the constants matters, since a table uses the earlier
 * ones as soon as it is created.
 */
import {
  AutoNumberScheme,
  BulletColorType,
  BulletFontType,
  BulletSizeType,
  BulletType,
} from '../../base/constants/drawing-codes'
import { double, enumeration, list, type Kind, type PlainObject } from '../../base/records/records'
import { paragraphPropsWithIds, runPropsWithIds } from '../../binary/word/file-ids'
import { CBullet, CBulletColor, CBulletFont, CBulletSize, CBulletType } from '../../drawing/format/bullets'
import {
  CFramePr,
  DropCap,
  FrameAnchor,
  FrameWrap,
  FrameXAlign,
  FrameYAlign,
} from '../../../word/text/props/frame-props'
import { CParagraphIndent, CParagraphSpacing, LineRule } from '../../../word/text/props/indent-spacing'
import { CListRef } from '../../../word/text/props/list-ref'
import { CParagraphBorders, CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { CRunFonts, FontHint, fontNamed, type FontName } from '../../../word/text/props/run-fonts'
import { CRunLanguage } from '../../../word/text/props/run-language'
import { CRunProps, HighlightNone, VertAlign } from '../../../word/text/props/run-props'
import { HRule } from '../../../word/text/props/shading-border-measure'
import { CTabStop, TabKind, TabLeader } from '../../../word/text/props/tab-stops'
import { color } from '../colors'
import { blipFill, fill } from '../fills'
import { fontSize, halfPoints, inUnits, isObject, jsonObject, jsonValue, twips, type JsonObject } from '../json-forms'
import { operations } from '../operations'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { line } from '../lines-and-effects'
import { fontRef } from '../style-references'
import { border, docColor, propsChange, shading } from './shared-formats'

// Text

const fontName: Kind<FontName> = jsonValue<FontName>(
  ({ Name }) => Name,
  plain => (typeof plain === 'string' ? fontNamed(plain) : undefined),
)

/**
 * Only the codes are taken out here. The words used for them in JSON are given in the table below.
 */
const { Default, EastAsia, CS } = FontHint

/**
 * In these tables a string is just the name in JSON, while a pair adds the format that converts
 * the value. `LatinTheme` therefore keeps the format of its property, and `Latin` is converted by
 * `fontName`.
 */
const runFonts = jsonObject(CRunFonts, {
  Latin: ['ascii', fontName],
  EastAsia: ['eastAsia', fontName],
  HAnsi: ['hAnsi', fontName],
  CS: ['cs', fontName],
  LatinTheme: 'asciiTheme',
  EastAsiaTheme: 'eastAsiaTheme',
  HAnsiTheme: 'hAnsiTheme',
  CSTheme: 'csTheme',
  Hint: ['hint', enumeration({ default: Default, eastAsia: EastAsia, cs: CS })],
})

/**
 * Taken from the property itself, so that the format below follows if the type of the property
 * changes.
 */
type Highlight = typeof CRunProps.rows.Highlight.value
const none = 'none'

/**
 * A highlight is either a color or the marker for no highlight. The word 'none' is tested first,
 * so the color format never has to deal with it, and the marker stays different from a highlight
 * that isn't set.
 */
const highlight: Kind<Highlight> = jsonValue<Highlight>(
  value => (value === HighlightNone ? none : docColor.toPlain(value)),
  plain => (plain === none ? HighlightNone : docColor.fromPlain(plain)),
)

/**
 * The new names are the words in JSON, because the shorthand in `enumeration` uses them as keys.
 */
const { Baseline: baseline, SuperScript: superscript, SubScript: subscript } = VertAlign

/**
 * The table contains itself: a tracked change holds earlier properties of the same form. That is
 * why its type is written out, and why `PrChange` gets a function, which is called when the
 * constant exists. Passing `rPr` directly would fail while the module loads. Lengths don't share
 * one format: `Position` uses half points, `Spacing` uses twips and the font sizes have a format
 * of their own.
 */
export const rPr: JsonObject<CRunProps> = jsonObject(CRunProps, {
  Bold: 'b',
  BoldCS: 'bCs',
  Caps: 'caps',
  Color: ['color', docColor],
  CS: 'cs',
  DStrikeout: 'dstrike',
  Highlight: ['highlight', highlight],
  HighlightColor: ['highlightColor', color],
  Italic: 'i',
  ItalicCS: 'iCs',
  Lang: ['lang', jsonObject(CRunLanguage, { Val: 'val', EastAsia: 'eastAsia', Bidi: 'bidi' })],
  Position: ['position', halfPoints],
  RFonts: ['rFonts', runFonts],
  FontFamily: ['font', fontName],
  RStyle: 'rStyle',
  RTL: 'rtl',
  Shd: ['shd', shading],
  SmallCaps: 'smallCaps',
  Spacing: ['spacing', twips],
  Strikeout: 'strike',
  FontSize: ['sz', fontSize],
  FontSizeCS: ['szCs', fontSize],
  Underline: 'u',
  VertAlign: ['vertAlign', enumeration({ baseline, superscript, subscript })],
  TextFill: ['textFill', fill],
  TextOutline: ['textOutline', line],
  Unifill: ['uniFill', fill],
  FontRef: ['fontRef', fontRef],
  // These three values have no effect, but are kept for saving.
  ExtraFlag: 'extraFlag',
  ExtraKind: 'extraKind',
  WordOnlyValue: 'wordOnlyValue',
  PrChange: ['rPrChange', propsChange(() => rPr)],
})

// Paragraphs

const { Left, Right, Center: center, Justify: both, Distribute: distribute } = Jc
/** Alignments by name. The first name of each alignment is the one that is written. */
export const justification = enumeration({
  start: Left,
  left: Left,
  end: Right,
  right: Right,
  center,
  both,
  distribute,
})

/**
 * Renamed to the words that are written, as the shorthand below turns them into keys.
 */
const { AtLeast: atLeast, Auto: auto, Exact: exact } = HRule
/**
 * Serves the height of frames and also the line rule of paragraph spacing. It works for both as
 * long as the codes of `HRule` and `LineRule` agree.
 */
export const heightRule = enumeration({ atLeast, auto, exact })

/**
 * Writes the words 'on' and 'off', but reads through the property's own row, which decides what
 * counts as a boolean. Both automatic distances, before and after, use the row of
 * `BeforeAutoSpacing`.
 */
const onOff: Kind<boolean> = jsonValue<boolean>(
  isOn => (isOn ? 'on' : 'off'),
  plain => CParagraphSpacing.rows.BeforeAutoSpacing.fromPlain(plain),
)
/**
 * Covers the spacing without the line distance. `Line` is switched off because a table gives a
 * property one fixed format, while its unit depends on `LineRule`. The format `spacing` adds it.
 */
const spacingBeside = jsonObject(CParagraphSpacing, {
  Before: ['before', twips],
  BeforeAutoSpacing: ['beforeAutoSpacing', onOff],
  After: ['after', twips],
  AfterAutoSpacing: ['afterAutoSpacing', onOff],
  LineRule: ['lineRule', heightRule],
  Line: false,
})
/**
 * With an automatic rule the distance is a multiple of the line height, written in parts of 240:
 * one and a half lines are 360.
 */
const partsOfLine = inUnits(240)
/**
 * A rule that isn't set counts as automatic. The exact and the minimum distance are lengths and
 * use twips.
 */
const lineUnit = (rule: LineRule | undefined): Kind<number> =>
  rule === undefined || rule === LineRule.Auto ? partsOfLine : twips

/** Spacing of a paragraph. The unit of the line distance depends on `LineRule`. */
export const spacing: Kind<CParagraphSpacing> = jsonValue<CParagraphSpacing>(
  paragraphSpacing => {
    const { Line: distance, LineRule: rule } = paragraphSpacing
    // The spread of `false` adds nothing, so a distance that isn't set leaves no `line` key
    // behind. A distance of 0 is still written, because the test is for undefined.
    return {
      ...spacingBeside.toPlain(paragraphSpacing),
      ...(distance !== undefined && { line: lineUnit(rule).toPlain(distance) }),
    }
  },
  plain => {
    // The rule has to be read before the distance, as it selects the unit. The same number 360
    // means one and a half lines under 'auto', but 360 twips, which is 18 points, under 'exact'.
    const paragraphSpacing = spacingBeside.fromPlain(plain)
    // If the rest can't be read there is no object to put the distance on, and the result stays
    // undefined.
    if (paragraphSpacing && isObject(plain))
      paragraphSpacing.Line = lineUnit(paragraphSpacing.LineRule).fromPlain(plain.line)
    return paragraphSpacing
  },
)

/**
 * The renames also keep the `None` of drop caps apart from the `None` of text wrapping in the next
 * statement.
 */
const { Drop: drop, Margin: inMargin, None: noDropCap } = DropCap
const { Around, Auto, None, NotBeside, Through, Tight } = FrameWrap
const anchor = enumeration({ margin: FrameAnchor.Margin, page: FrameAnchor.Page, text: FrameAnchor.Text })

/**
 * Both anchors share one set of words, but the alignments don't: 'left' and 'right' exist only
 * across, while 'top', 'bottom' and 'inline' exist only down the page.
 */
const framePr = jsonObject(CFramePr, {
  DropCap: ['dropCap', enumeration({ drop, margin: inMargin, none: noDropCap })],
  Lines: 'lines',
  W: ['w', twips],
  H: ['h', twips],
  VSpace: ['vSpace', twips],
  HSpace: ['hSpace', twips],
  Wrap: [
    'wrap',
    enumeration({ around: Around, auto: Auto, none: None, notBeside: NotBeside, through: Through, tight: Tight }),
  ],
  HAnchor: ['hAnchor', anchor],
  VAnchor: ['vAnchor', anchor],
  X: ['x', twips],
  XAlign: [
    'xAlign',
    enumeration({
      center: FrameXAlign.Center,
      inside: FrameXAlign.Inside,
      left: FrameXAlign.Left,
      outside: FrameXAlign.Outside,
      right: FrameXAlign.Right,
    }),
  ],
  Y: ['y', twips],
  YAlign: [
    'yAlign',
    enumeration({
      bottom: FrameYAlign.Bottom,
      center: FrameYAlign.Center,
      inline: FrameYAlign.Inline,
      inside: FrameYAlign.Inside,
      outside: FrameYAlign.Outside,
      top: FrameYAlign.Top,
    }),
  ],
  HRule: ['hRule', heightRule],
})

/**
 * A stop of the kind 'clear' is an entry like the others, with its position, so it survives
 * writing and reading instead of vanishing from the list.
 */
const tabStop = jsonObject(CTabStop, {
  Value: [
    'val',
    enumeration({
      left: TabKind.Left,
      center: TabKind.Center,
      right: TabKind.Right,
      decimal: TabKind.Decimal,
      bar: TabKind.Bar,
      clear: TabKind.Clear,
    }),
  ],
  Leader: [
    'leader',
    enumeration({
      dot: TabLeader.Dot,
      heavy: TabLeader.Heavy,
      hyphen: TabLeader.Hyphen,
      middleDot: TabLeader.MiddleDot,
      none: TabLeader.None,
      underscore: TabLeader.Underscore,
    }),
  ],
  Pos: ['pos', twips],
})

/** A bullet. Its types have the names of the corresponding elements in files. */
const bullet = jsonObject(CBullet, {
  bulletType: jsonObject(CBulletType, {
    type: enumeration({
      buNone: BulletType.none,
      buChar: BulletType.character,
      buAutoNum: BulletType.number,
      buBlip: BulletType.picture,
    }),
    autoNum: enumeration(AutoNumberScheme),
    blip: blipFill,
  }),
  bulletColor: jsonObject(CBulletColor, {
    type: enumeration({ none: BulletColorType.none, buClrTx: BulletColorType.text, buClr: BulletColorType.explicit }),
    color,
  }),
  bulletSize: jsonObject(CBulletSize, {
    type: enumeration({
      none: BulletSizeType.none,
      buSzTx: BulletSizeType.text,
      buSzPct: BulletSizeType.percent,
      buSzPts: BulletSizeType.points,
    }),
  }),
  bulletFont: jsonObject(CBulletFont, {
    type: enumeration({ none: BulletFontType.none, buFontTx: BulletFontType.text, buFont: BulletFontType.explicit }),
  }),
})

/**
 * Like the run table it contains itself through `PrChange`, so the same delay by a function is
 * needed. `ExtraParaFlag` and `ExtraParaValue` are found in JSON as 'suppressLineNumbers' and
 * 'outlineLvl'. Changing one of these names changes the format, so JSON written before would lose
 * the value.
 */
export const pPr: JsonObject<CParagraphProps> = jsonObject(CParagraphProps, {
  PStyle: 'pStyle',
  KeepNext: 'keepNext',
  KeepLines: 'keepLines',
  PageBreakBefore: 'pageBreakBefore',
  FramePr: ['framePr', framePr],
  WidowControl: 'widowControl',
  NumPr: ['numPr', jsonObject(CListRef, { Lvl: 'ilvl', NumId: 'numId' })],
  ExtraParaFlag: 'suppressLineNumbers',
  Brd: [
    'pBdr',
    jsonObject(CParagraphBorders, {
      Between: ['between', border],
      Bottom: ['bottom', border],
      Left: ['left', border],
      Right: ['right', border],
      Top: ['top', border],
    }),
  ],
  Shd: ['shd', shading],
  Tabs: ['tabs', list(tabStop)],
  Bidi: 'bidi',
  Spacing: ['spacing', spacing],
  Ind: [
    'ind',
    jsonObject(CParagraphIndent, { Left: ['left', twips], Right: ['right', twips], FirstLine: ['firstLine', twips] }),
  ],
  ContextualSpacing: 'contextualSpacing',
  Jc: ['jc', justification],
  ExtraParaValue: 'outlineLvl',
  DefaultRunPr: ['defRPr', rPr],
  Bullet: ['bullet', bullet],
  Lvl: 'lvl',
  DefaultTab: ['defTabSz', twips],
  LineSpacingReduction: ['lnSpcReduction', double],
  PrChange: ['pPrChange', propsChange(() => pPr)],
})

/** Writes text properties. Returns undefined if nothing is set. */
export function writeRunProps(writer: CJsonWriter, props: Readonly<CRunProps>): PlainObject | undefined {
  // The writer appears twice: it applies the table, and it is also what `runPropsWithIds` takes
  // the ids from. On reading, the reader has both roles.
  return writer.write(rPr, props, record => runPropsWithIds(record, writer))
}

/**
 * Works as for runs, but with the step for paragraphs, whose properties hold other references,
 * such as that to a list.
 */
export function writeParagraphProps(writer: CJsonWriter, props: Readonly<CParagraphProps>): PlainObject | undefined {
  return writer.write(pPr, props, record => paragraphPropsWithIds(record, writer))
}

/**
 * The result can be undefined, so a caller needs a fallback. `readRun` keeps the properties that
 * the new run already has.
 */
export function readRunProps(reader: CJsonReader, plain: unknown): Readonly<CRunProps> | undefined {
  return reader.read(rPr, plain, record => runPropsWithIds(record, reader))
}

/**
 * Has to use the same id step as `writeParagraphProps`, since the two directions must treat the
 * same properties as ids.
 */
export function readParagraphProps(reader: CJsonReader, plain: unknown): Readonly<CParagraphProps> | undefined {
  return reader.read(pPr, plain, record => paragraphPropsWithIds(record, reader))
}

/**
 * The functions come as a pair, first the one that writes and then the one that reads, so the
 * order of the names matters.
 */
export const [writeSpacing, readSpacing] = operations(spacing)
