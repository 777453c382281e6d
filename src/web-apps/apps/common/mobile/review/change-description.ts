/*
 * Turns a tracked change into a heading and a line of details for the user. The type of the change
 * decides the route: inserted or removed content is spelled out piece by piece, changed text or
 * paragraph properties become a comma-separated list, and other types get a heading alone.
 * Property lists name only what the change sets, so an undefined property means "not touched".
 * Wording comes from the caller, and lengths are converted from millimetres to the current unit.
 */
import { LineRule } from '../../../../../engine/word/text/props/indent-spacing'
import { CParagraphProps, Jc } from '../../../../../engine/word/text/props/paragraph-props'
import { c_oZylRevisionsMove } from '../../../../../engine/word/text/props/review-info'
import { CRunProps, VertAlign } from '../../../../../engine/word/text/props/run-props'
import { c_oZylRevisionsChangeType } from '../../../../../engine/word/text/revisions/revision'
import { type RevisionChange, RevisionObject } from '../../../../../engine/word/editor/revision-change'
import { LanguageInfo } from '../lang/language-info'
import { Metric } from '../utils/metric'
import { numberText } from '../utils/number-text'

interface Wording {
  /** Returns a text from the section "Common.Collaboration". */
  readonly text: (name: string) => string
  /**
   * A style without a name is left out of the details.
   */
  readonly styleName: (id: string) => string | undefined
}

interface ChangeDescription {
  /**
   * A colon is added only to formatting headings that have details to introduce.
   */
  readonly heading: string
  readonly details: string
}

const { TextAdd, TextRem, ParaAdd, ParaRem, TextPr, ParaPr, TablePr, RowsAdd, RowsRem } = c_oZylRevisionsChangeType

/** Returns a description of the change for the user. */
export function describeChange(change: RevisionChange, wording: Wording): ChangeDescription {
  const { text } = wording
  // Moved text arrives as an addition at its new place and a removal at its old one, so the same
  // two types serve for moves and need other headings.
  const isMoved = change.get_MoveType() !== c_oZylRevisionsMove.NoMove
  const value = change.get_Value()
  // The pieces "Bold" and "12" give the details "Bold, 12". Without pieces the heading stands
  // alone, with no colon.
  const withDetails = (name: string, pieces: readonly string[]): ChangeDescription =>
    pieces.length > 0 ? { heading: `${text(name)}:`, details: pieces.join(', ') } : { heading: text(name), details: '' }
  switch (change.get_Type()) {
    case TextAdd:
      return { heading: text(isMoved ? 'textParaMoveTo' : 'textInserted'), details: contentOf(value, text) }
    case TextRem: {
      const moved = change.is_MovedDown() ? 'textParaMoveFromDown' : 'textParaMoveFromUp'
      return { heading: text(isMoved ? moved : 'textDeleted'), details: contentOf(value, text) }
    }
    case TextPr:
      // The value's type depends on the change, so any other kind of value yields the bare
      // heading.
      return withDetails('textFormatted', value instanceof CRunProps ? runPieces(value, text) : [])
    case ParaPr:
      return withDetails('textParaFormatted', value instanceof CParagraphProps ? paragraphPieces(value, wording) : [])
    default:
      // Types missing from the map are also described as a changed table.
      return { heading: text(plainHeadings.get(change.get_Type()) ?? 'textTableChanged'), details: '' }
  }
}

const plainHeadings = new Map<number, string>([
  [ParaAdd, 'textParaInserted'],
  [ParaRem, 'textParaDeleted'],
  [TablePr, 'textTableChanged'],
  [RowsAdd, 'textTableRowsAdd'],
  [RowsRem, 'textTableRowsDel'],
])

/** Names of content that can't be shown as text. */
const pieceNames = new Map<string | RevisionObject, string>([
  [RevisionObject.Image, 'textImage'],
  [RevisionObject.Shape, 'textShape'],
  [RevisionObject.Chart, 'textChart'],
  [RevisionObject.Equation, 'textEquation'],
  [' ', 'textSpace'],
])

/**
 * Only lists have `map`, so a property object or a missing value gives empty details.
 */
function contentOf(value: ReturnType<RevisionChange['get_Value']>, text: Wording['text']): string {
  if (!value || !('map' in value)) return ''
  const pieces = value.map(piece => {
    // Blank strings of any length, even empty ones, share the entry for a single space, since they
    // would be invisible in the details. If the texts are "space" and "image", then "Hello", two
    // blanks and an image give "Hello <space> <image>".
    const isBlank = typeof piece === 'string' && piece.trim() === ''
    const name = pieceNames.get(isBlank ? ' ' : piece)
    return name ? `<${text(name)}>` : piece
  })
  return pieces.join(' ')
}

const lengthOf = (millimetres: number): string =>
  `${numberText(Metric.fnRecalcFromMM(millimetres), 2)} ${Metric.getCurrentMetricName()}`

type Flag = 'Bold' | 'Italic' | 'Underline' | 'Strikeout' | 'DStrikeout' | 'Caps' | 'SmallCaps'
/**
 * The order here is the order in the details. Each name is also the end of a text key, so a new
 * flag needs a text such as "textBold".
 */
const flags: readonly Flag[] = ['Bold', 'Italic', 'Underline', 'Strikeout', 'DStrikeout', 'Caps', 'SmallCaps']

function runPieces(props: Readonly<CRunProps>, text: Wording['text']): readonly string[] {
  // A flag has three states: undefined adds nothing, true adds "Bold", and false adds the same
  // word after the text for "not", because switching a format off is a change too.
  const pieces = flags.flatMap(name => {
    const isOn = props[name]
    return isOn === undefined ? [] : `${isOn ? '' : `${text('textNot')} `}${text(`text${name}`)}`
  })
  const {
    VertAlign: verticalAlignment,
    Color,
    Unifill,
    TextFill,
    Highlight,
    Shd,
    RFonts,
    FontFamily,
    FontSize,
    Spacing,
    Position,
    Lang,
  } = props
  const { SuperScript, SubScript } = VertAlign
  if (verticalAlignment === SuperScript) pieces.push(text('textSuperScript'))
  else if (verticalAlignment !== undefined)
    pieces.push(text(verticalAlignment === SubScript ? 'textSubScript' : 'textBaseline'))
  // A colour can be set in three ways but is mentioned once.
  if (Color || Unifill || TextFill) pieces.push(text('textColor'))
  if (Highlight !== undefined) pieces.push(text('textHighlight'))
  if (Shd) pieces.push(text('textShd'))
  const font = FontFamily?.Name ?? RFonts.Latin?.Name
  if (font) pieces.push(font)
  if (FontSize !== undefined) pieces.push(numberText(FontSize))
  // Compared with undefined rather than tested for truth, so that a change to 0 is still reported.
  if (Spacing !== undefined) pieces.push(`${text('textSpacing')} ${lengthOf(Spacing)}`)
  if (Position !== undefined) pieces.push(`${text('textPosition')} ${lengthOf(Position)}`)
  if (Lang.Val !== undefined) pieces.push(String(LanguageInfo.getLocalLanguageName(Lang.Val)[1]))
  return pieces
}

/**
 * An alignment without an entry here is not mentioned.
 */
const alignmentTexts = new Map<number, string>([
  [Jc.Right, 'textRight'],
  [Jc.Left, 'textLeft'],
  [Jc.Center, 'textCenter'],
  [Jc.Justify, 'textJustify'],
])

function paragraphPieces(props: Readonly<CParagraphProps>, { text, styleName }: Wording): readonly string[] {
  const { Ind, Spacing, KeepLines } = props
  const pieces: string[] = []
  // Adds one piece, made of the named text and the remaining words with spaces between them, or
  // nothing if the condition is falsy.
  const say = (isSaid: unknown, name: string, ...rest: readonly string[]): void => {
    if (isSaid) pieces.push([text(name), ...rest].join(' '))
  }
  // A length of 0 is reported, since it can be the result of removing an indent.
  const sayLength = (length: number | undefined, name: string): void => {
    if (length !== undefined) say(true, name, lengthOf(length))
  }
  say(props.ContextualSpacing, 'textContextual')
  sayLength(Ind.Left, 'textIndentLeft')
  sayLength(Ind.Right, 'textIndentRight')
  sayLength(Ind.FirstLine, 'textFirstLine')
  const alignment = props.Jc === undefined ? undefined : alignmentTexts.get(props.Jc)
  if (alignment) say(true, alignment)
  // This property has a text for being switched off as well, whereas the conditions below it are
  // mentioned only when truthy.
  say(KeepLines !== undefined, KeepLines ? 'textKeepLines' : 'textNoKeepLines')
  say(props.KeepNext, 'textKeepNext')
  say(props.PageBreakBefore, 'textBreakBefore')
  const { Line: line, LineRule: rule } = Spacing
  if (line !== undefined && rule !== undefined) {
    // The rule decides what the number means: with Auto, 1.5 is a factor and is shown without a
    // unit, otherwise it is a length in millimetres. Neither can be worded unless both fields are
    // set.
    const isFactor = rule === LineRule.Auto
    const kind = isFactor ? 'textMultiple' : rule === LineRule.AtLeast ? 'textAtLeast' : 'textExact'
    say(true, 'textLineSpacing', text(kind), isFactor ? numberText(line) : lengthOf(line))
  }
  // Automatic spacing takes precedence, so a length that is set beside it isn't shown.
  if (Spacing.BeforeAutoSpacing) say(true, 'textSpacingBefore', text('textAuto'))
  else sayLength(Spacing.Before, 'textSpacingBefore')
  if (Spacing.AfterAutoSpacing) say(true, 'textSpacingAfter', text('textAuto'))
  else sayLength(Spacing.After, 'textSpacingAfter')
  say(props.WidowControl, 'textWidow')
  say(props.Tabs, 'textTabs')
  say(props.NumPr, 'textNum')
  const style = props.PStyle === undefined ? undefined : styleName(props.PStyle)
  if (style) pieces.push(style)
  return pieces
}
