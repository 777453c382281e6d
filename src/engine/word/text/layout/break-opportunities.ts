import { findLineBreaks } from '../../../common/libfont/unicode/line-breaks'
import { RunElementKind } from '../item-contract'
import { joinsCharacterBefore } from '../run/character-classes'
import type { CRunElement } from '../run/run-element'
import { LinePiece } from './self-laid-item'
import { isBefore, TextWalker, type LayoutText, type RunPlace, type TextStretch } from './layout-text'

/** Text that represents an equation in line breaking. A letter keeps a comma after the equation on its line. */
const pieceText = 'x'

/** Largest distance, in elements, at which a change can affect line breaks in text without spaces. */
const farthestContext = 300

/**
 * Marks the elements after which a line may end. The rules look at neighbouring words, in other runs too, so the
 * stretch grows by two words on each side. Returns the grown stretch.
 */
export function findBreakOpportunities(text: LayoutText, stretch: TextStretch): TextStretch {
  const start = wordsAway(text, stretch.start, 'back')
  const end = wordsAway(text, stretch.end, 'next')
  const context = { start: wordsAway(text, start, 'back'), end: wordsAway(text, end, 'next') }

  const before = textBetween(text, context.start, start)
  const wholeText = before + textBetween(text, start, end) + textBetween(text, end, context.end)
  const inWords = dictionaryBreaks(wholeText)
  const breaks = findLineBreaks(wholeText)
  const walker = new TextWalker(text, start)
  let offset = before.length
  for (let element = walker.next(); element && !isBefore(end, walker); element = walker.next()) {
    const { length } = breakingText(element)
    if (length === 0) continue
    offset += length
    // Whether a line may end inside an item such as an equation is decided by the item itself.
    if (element instanceof LinePiece && !element.isLast) continue
    const canBreak = breaks.has(offset) || inWords?.has(offset) === true || isBehindHyphenInNumbers(wholeText, offset)
    const canEndLine = canBreak && !isBesideSlash(wholeText, offset)
    if (element.canEndLine !== canEndLine) walker.putLaidOut(element.withLineEnd(canEndLine))
  }
  return { start, end }
}

/**
 * Whether a position is beside a slash where no line may end. Unicode's rules allow a break there, but word processors
 * keep "and/or", dates and addresses together.
 */
function isBesideSlash(text: string, offset: number): boolean {
  const [before, behind] = [text.charAt(offset - 1), text.charAt(offset)]
  return before === '/' || before === '\\' || (behind === '\\' && before.trim() !== '')
}

/**
 * Whether a position follows the hyphen in text such as "2014-2018". Unicode's rules allow no line break there, but
 * word processors do.
 */
function isBehindHyphenInNumbers(text: string, offset: number): boolean {
  return text.charAt(offset - 1) === '-' && /^\d-\d$/.test(text.slice(offset - 2, offset + 1))
}

/** Returns the text between two places as the rules for line breaking see it. */
function textBetween(text: LayoutText, start: RunPlace, end: RunPlace): string {
  const walker = new TextWalker(text, start)
  let characters = ''
  for (let element = walker.next(); element && !isBefore(end, walker); element = walker.next()) {
    characters += breakingText(element)
  }
  return characters
}

/** Returns the place two words away, or `farthestContext` elements away if that is nearer. */
function wordsAway(text: LayoutText, from: RunPlace, direction: 'back' | 'next'): RunPlace {
  const walker = new TextWalker(text, from)
  let words = 0
  let wasSpace = true
  let { place } = walker
  for (let steps = 0; steps < farthestContext; steps++) {
    const element = walker[direction]()
    if (!element) return walker.place
    const isSpace = element.kind !== RunElementKind.Text
    if (isSpace && !wasSpace && ++words === 2) return place
    wasSpace = isSpace
    place = walker.place
  }
  return place
}

/**
 * Returns the text that represents an element in the rules for line breaking. It is empty for an element that doesn't
 * separate its neighbours.
 */
function breakingText(element: CRunElement): string {
  if (element.isHidden || !element.isInline) return ''
  const { codePoint, kind } = element
  if (codePoint !== undefined) return String.fromCodePoint(codePoint)
  if (element instanceof LinePiece) return pieceText
  switch (kind) {
    case RunElementKind.Tab:
      return '\t'
    case RunElementKind.Break:
      return '\n'
    case RunElementKind.InstructionText:
    case RunElementKind.ParagraphEnd:
      return ''
    default:
      // A page number, a note number and a tick box belong to the word beside them.
      return element.getShownText || kind === RunElementKind.FieldChar ? '1' : '\ufffc'
  }
}

/** Matches text in scripts without spaces between words: Thai, Lao, Burmese and Khmer. */
const unspacedText = /[\u0e00-\u0eff\u1000-\u109f\u1780-\u17ff\ua9e0-\ua9ff\uaa60-\uaa7f]+/g

/** Created for the first text that needs it, because browsers load a dictionary for it. */
let wordSegmenter: Intl.Segmenter | undefined

/**
 * Returns the positions between words in scripts that are written without spaces. Undefined if the text contains no
 * such script. Where the web view has no word segmenter, these are the positions between character clusters.
 */
function dictionaryBreaks(text: string): ReadonlySet<number> | undefined {
  let positions: Set<number> | undefined
  for (const { 0: part, index } of text.matchAll(unspacedText)) {
    positions ??= new Set()
    if (typeof Intl.Segmenter === 'function') {
      wordSegmenter ??= new Intl.Segmenter('th', { granularity: 'word' })
      for (const segment of wordSegmenter.segment(part)) if (segment.index > 0) positions.add(index + segment.index)
    } else {
      for (let i = 1; i < part.length; i++) {
        if (!joinsCharacterBefore(part.charCodeAt(i), distance => part.charCodeAt(i - distance)))
          positions.add(index + i)
      }
    }
  }
  return positions
}
