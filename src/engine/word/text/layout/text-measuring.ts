import { onResetEngine } from '../../../common/base/reset-engine'
import { FontSlot, NoGrapheme, type FontRecord, type GraphemeId } from '../../../common/libfont/font-types'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import { isEastAsianCodePoint } from '../../../common/libfont/fallback-runs'
import { fontOfSlot } from '../../../common/libfont/slot-fonts'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { GeneralCategory, getGeneralCategory } from '../../../common/libfont/unicode/general-category'
import { RunElementKind } from '../item-contract'
import { compiledRunProps } from '../paragraph/compiled-props'
import { fontSlotOf, fontSlotRule, type FontSlotRule } from '../props/font-slot'
import { VertAlign, type CRunProps } from '../props/run-props'
import { finite, scriptSizeFactor } from '../props/text-constants'
import { Character, joinsCharacterBefore } from '../run/character-classes'
import type { CRunElement } from '../run/run-element'
import { CRunBreak } from '../run/simple-elements'
import { CharFlag, CTextChar } from '../run/text-char'
import type { CTextRun } from '../run/text-run'
import { isBefore, TextWalker, type LayoutText, type RunPlace, type TextStretch } from './layout-text'

/** Vertical extent of text, in mm from its baseline. */
export interface TextHeights {
  /** Height above the baseline, including the font's line gap. */
  readonly textAscent: number
  /** Height above the baseline, without the font's line gap. */
  readonly secondTextAscent: number
  readonly textDescent: number
}

interface StyleFont extends TextHeights {
  readonly record: Readonly<FontRecord>
  /** Shaped words, shared by all sizes of fonts with the same name, weight and slant. */
  readonly words: Map<string, ShapedWord>
}

/** Fonts and widths for measuring text with certain properties. */
interface TextStyle {
  readonly props: Readonly<CRunProps>
  /** Returns the font for a slot. */
  fontOf(slot: FontSlot): StyleFont
  readonly slots: FontSlotRule
  readonly spaceWidth: number
  readonly spacing: number
  /** Heights that all slots have in common, or undefined if they depend on the characters. */
  readonly heights: TextHeights | undefined
}

const measurer = new FontTextMeasurer()
const defaultSize = 10

let styles = new WeakMap<Readonly<CRunProps>, TextStyle>()
/** Shaped words, by the name and style of their font. */
let wordsOfFonts = new Map<string, Map<string, ShapedWord>>()
let keptVersion = -1
// After a reset of the engine, graphemes have different ids.
onResetEngine(() => (keptVersion = -1))
const mostWordsOfFont = 20_000

/** Returns the fonts and widths for text with these properties. Runs with the same properties share one object. */
export function textStyleOf(props: Readonly<CRunProps>): TextStyle {
  if (keptVersion !== fontsVersion()) {
    keptVersion = fontsVersion()
    styles = new WeakMap()
    wordsOfFonts = new Map()
  }
  let style = styles.get(props)
  if (!style) styles.set(props, (style = createStyle(props)))
  return style
}

const otherSlots = [FontSlot.EastAsia, FontSlot.CS, FontSlot.HAnsi]

function createStyle(props: Readonly<CRunProps>): TextStyle {
  const fonts = new Map<FontSlot, StyleFont>()
  const fontOf = (slot: FontSlot): StyleFont => {
    let font = fonts.get(slot)
    if (!font) fonts.set(slot, (font = createFont(props, slot)))
    return font
  }
  const latin = fontOf(FontSlot.Latin)
  // Themes leave some slots without a font name. The substitute font is loaded only when a character needs it.
  const isUniform = otherSlots.every(slot => {
    if (fontOfSlot(props, slot).name === '') return false
    const { textAscent, textDescent } = fontOf(slot)
    return textAscent === latin.textAscent && textDescent === latin.textDescent
  })
  const spacing = finite(props.Spacing)
  measurer.setFont(latin.record)
  const isScript = (props.VertAlign ?? VertAlign.Baseline) !== VertAlign.Baseline
  const spaceWidth = measurer.measureCodePoint(Character.Space) * (isScript ? scriptSizeFactor : 1)
  return {
    props,
    fontOf,
    slots: fontSlotRule(props),
    spaceWidth: Math.max(spaceWidth + spacing, 0),
    spacing,
    heights: isUniform ? latin : undefined,
  }
}

function createFont(props: Readonly<CRunProps>, slot: FontSlot): StyleFont {
  const record = fontOfSlot(props, slot)
  record.size = Number.isFinite(record.size) ? Math.max(record.size, 1) : defaultSize
  const key = `${record.name}|${record.bold}|${record.italic}`
  let words = wordsOfFonts.get(key)
  if (!words) wordsOfFonts.set(key, (words = new Map()))
  measurer.setFont(record)
  const raised = finite(props.Position)
  const [descent, height] = [measurer.getDescent(), measurer.getHeight()]
  return {
    record,
    words,
    textAscent: Math.max(height - descent + raised, 0),
    secondTextAscent: Math.max(measurer.getAscent() + raised, 0),
    textDescent: Math.max(descent - raised, 0),
  }
}

/** Returns the heights of Latin text with these properties. */
export function textHeights(props: Readonly<CRunProps>): TextHeights {
  return textStyleOf(props).fontOf(FontSlot.Latin)
}

export function heightsOf(style: TextStyle, element: CRunElement): TextHeights {
  return style.heights ?? style.fontOf(fontSlotOf(element.codePoint ?? Character.Space, style.slots))
}

/** Returns the width, in mm, of a short text such as a page number. */
export function measureShownText(style: TextStyle, text: string): number {
  return shapeShownText(style, text).reduce((sum, { width }) => sum + width, 0)
}

/**
 * Sets the widths and graphemes of the elements in a stretch. Letters are shaped together from one space to the next,
 * also across runs, so the stretch grows to whole words. Returns the stretch that was measured.
 */
export function measureStretch(text: LayoutText, stretch: TextStretch): TextStretch {
  const start = wordBorder(text, stretch.start, 'back')
  const end = wordBorder(text, stretch.end, 'next')
  const walker = new TextWalker(text, start)
  const word = new WordCollector()
  let run: CTextRun | undefined
  let style: TextStyle | undefined
  for (let element = walker.next(); element && !isBefore(end, walker); element = walker.next()) {
    const holder = text.runs[walker.run]!
    if (holder !== run) {
      run = holder
      style = textStyleOf(compiledRunProps(run))
    }
    if (element instanceof CTextChar && !element.isHidden) word.add(element, run, walker.position - 1, style!)
    else {
      word.flush()
      walker.putLaidOut(measureOther(element, style!))
    }
  }
  word.flush()
  return { start, end }
}

function measureOther(element: CRunElement, style: TextStyle): CRunElement {
  if (element.isHidden) return element.withWidth(0)
  if (element instanceof CRunBreak) element.visibleWidth = style.spaceWidth
  if (element.measureInline) {
    return element.withWidth(element.measureInline(style.props, text => measureShownText(style, text)))
  }
  const isSpace = element.kind === RunElementKind.Space || element.kind === RunElementKind.ParagraphEnd
  return isSpace ? element.withWidth(style.spaceWidth) : element
}

/**
 * Returns the end of the word in a direction. The element beside the place always belongs to the word, because it may
 * have had a different neighbour before.
 */
function wordBorder(text: LayoutText, from: RunPlace, direction: 'back' | 'next'): RunPlace {
  const walker = new TextWalker(text, from)
  let last = walker[direction]()
  while (last) {
    const { place } = walker
    const element = walker[direction]()
    if (!element) return place
    if (!(direction === 'back' ? areShapedTogether(element, last) : areShapedTogether(last, element))) return place
    last = element
  }
  return from
}

function areShapedTogether(left: CRunElement, right: CRunElement): boolean {
  if (!(left instanceof CTextChar) || !(right instanceof CTextChar) || left.isHidden || right.isHidden) return false
  const [a, b] = [left.codePoint, right.codePoint]
  if (!isEastAsianCodePoint(a) && !isEastAsianCodePoint(b)) return true
  return joinsCharacterBefore(b, distance => (distance === 1 ? a : undefined))
}

/** Result of shaping a word. Each array has one entry per character, in reading order. */
interface ShapedWord {
  readonly graphemes: readonly GraphemeId[]
  /** Widths in mm for a font size of one point. */
  readonly advances: readonly number[]
  /** Whether the character is drawn together with the one before. */
  readonly rests: readonly boolean[]
}

/** Collects the letters of a word until they can be shaped together. */
class WordCollector {
  private characters: CTextChar[] = []
  /** Run of each character. */
  private runs: CTextRun[] = []
  /** Position of each character in its run. */
  private positions: number[] = []
  private codePoints: number[] = []
  private font: StyleFont | undefined
  private style: TextStyle | undefined
  private readonly codeBefore = (distance: number): number | undefined =>
    this.characters[this.characters.length - distance]?.codePoint

  add(character: CTextChar, run: CTextRun, position: number, style: TextStyle): void {
    const { codePoint } = character
    const { props } = style
    const joins = joinsCharacterBefore(codePoint, this.codeBefore)
    // An accent is drawn in the font of its letter.
    const font = joins && this.font ? this.font : style.fontOf(fontSlotOf(codePoint, style.slots))
    const size = joins && this.font ? this.font.record.size : font.record.size
    const element = character.measureFontSize(size, props)
    const last = this.characters.at(-1)
    const isOther =
      last !== undefined &&
      (font.words !== this.font?.words ||
        last.fontSize !== element.fontSize ||
        style.spacing !== this.style?.spacing ||
        !areShapedTogether(last, element))
    if (isOther && !joins) this.flush()
    this.font = font
    this.style = style
    this.characters.push(element)
    this.runs.push(run)
    this.positions.push(position)
    this.codePoints.push(element.hasFlag(CharFlag.Capitals) ? capitalOf(codePoint) : codePoint)
  }

  flush(): void {
    const { characters, runs, positions, codePoints, font, style } = this
    if (!font || !style || characters.length === 0) return
    const word = findWord(font, codePoints, style.spacing !== 0)
    for (let i = 0; i < characters.length; i++) {
      const character = characters[i]!
      const advance = word.advances[i]!
      const isRest = word.rests[i]!
      const isInvisible = character.codePoint === Character.SoftHyphen
      const width = advance * character.fontSize + (isRest && advance === 0 ? 0 : style.spacing)
      const shaped = character.withShape(word.graphemes[i]!, isInvisible ? 0 : Math.max(width, 0), isRest)
      runs[i]!.putLaidOut(positions[i]!, shaped)
    }
    this.characters = []
    this.runs = []
    this.positions = []
    this.codePoints = []
    this.font = undefined
  }
}

/** Returns the capital of a character, or the character itself if its capital has several characters, as with "ß". */
function capitalOf(codePoint: number): number {
  const capital = String.fromCodePoint(codePoint).toUpperCase()
  const code = capital.codePointAt(0) ?? codePoint
  return capital.length === (code > 0xffff ? 2 : 1) ? code : codePoint
}

const longestKeptWord = 40

function findWord(font: StyleFont, codePoints: readonly number[], isSpaced: boolean): ShapedWord {
  if (codePoints.length > longestKeptWord) return shapeWord(font.record, codePoints, isSpaced)
  const key = (isSpaced ? ' ' : '') + String.fromCodePoint(...codePoints)
  let word = font.words.get(key)
  if (!word) {
    word = shapeWord(font.record, codePoints, isSpaced)
    if (font.words.size >= mostWordsOfFont) font.words.clear()
    font.words.set(key, word)
  }
  return word
}

/** Font features for text with letter spacing, which has no ligatures. */
const withoutLigatures = { liga: false, clig: false }

function shapeWord(font: Readonly<FontRecord>, codePoints: readonly number[], isSpaced: boolean): ShapedWord {
  const graphemes: GraphemeId[] = []
  const advances: number[] = []
  const rests: boolean[] = []
  measurer.setFont(font)
  for (let start = 0; start < codePoints.length;) {
    const isRightToLeft = runsFromRight(codePoints[start]!)
    let end = start + 1
    while (end < codePoints.length && (runsFromRight(codePoints[end]!) === isRightToLeft || isMark(codePoints[end]!)))
      end++
    const { clusters } = measurer.shape(codePoints.slice(start, end), {
      direction: isRightToLeft ? 'rtl' : 'ltr',
      ...(isSpaced && { features: withoutLigatures }),
    })
    const ordered = isRightToLeft ? clusters.toReversed() : clusters
    let first = start
    for (const { grapheme, advance, codePoints: count } of ordered) {
      const letters: number[] = []
      for (let i = first; i < first + count; i++) {
        if (i === first || !joinsCharacterBefore(codePoints[i]!, distance => codePoints[i - distance])) letters.push(i)
      }
      for (let i = first; i < first + count; i++) {
        graphemes.push(i === first ? grapheme : NoGrapheme)
        // Letters that share a glyph share its width, so that the cursor can be placed between them.
        advances.push(letters.includes(i) ? advance / letters.length : 0)
        rests.push(i > first)
      }
      first += count
    }
    start = end
  }
  return { graphemes, advances, rests }
}

function isMark(codePoint: number): boolean {
  const category = codePoint < 0x300 ? undefined : getGeneralCategory(codePoint)
  return category === GeneralCategory.Mn || codePoint === 0x200c || codePoint === Character.ZeroWidthJoiner
}

/**
 * Whether the character belongs to a right-to-left script and isn't a digit. Punctuation that all scripts share takes
 * its direction from the line and is mirrored when it is drawn.
 */
export function runsFromRight(codePoint: number): boolean {
  if (codePoint < 0x590) return false
  const isInBlock =
    codePoint <= 0x8ff ||
    (codePoint >= 0xfb1d && codePoint <= 0xfdff) ||
    (codePoint >= 0xfe70 && codePoint <= 0xfeff) ||
    (codePoint >= 0x10800 && codePoint <= 0x10fff) ||
    (codePoint >= 0x1e800 && codePoint <= 0x1efff)
  return isInBlock && getGeneralCategory(codePoint) !== GeneralCategory.Nd
}

/**
 * Shapes a short text that is shown instead of an element. Returns its clusters with their widths in mm and font sizes
 * in points.
 */
export function shapeShownText(
  style: TextStyle,
  text: string,
): readonly { readonly grapheme: GraphemeId; readonly width: number; readonly size: number }[] {
  const { VertAlign: align = VertAlign.Baseline } = style.props
  const scale = align === VertAlign.Baseline ? 1 : scriptSizeFactor
  return Array.from(text, character => {
    const codePoint = character.codePointAt(0) ?? 0
    const { record } = style.fontOf(fontSlotOf(codePoint, style.slots))
    measurer.setFont(record)
    const [cluster] = measurer.shape([codePoint]).clusters
    const size = record.size * scale
    return { grapheme: cluster?.grapheme ?? NoGrapheme, width: (cluster?.advance ?? 0) * size, size }
  })
}
