import { findLineBreaks } from '../../../common/libfont/unicode/line-breaks'
import { RunElementKind } from '../item-contract'
import { joinsCharacterBefore } from '../run/character-classes'
import type { CRunElement } from '../run/run-element'
import { LinePiece } from './self-laid-item'
import { isBefore, TextWalker, type LayoutText, type RunPlace, type TextStretch } from './layout-text'

/** A comma behind an equation stays with it. */
const pieceText = 'x'

/** How far a change reaches at most where no space ends a word. */
const farthestContext = 300

/**
 * Marks the elements behind which a line may end, by Unicode's rules over the text without regard to its runs. They look
 * at the word before and the one behind, so the stretch grows by these. Answers how far it reached.
 */
export function findBreakOpportunities(text: LayoutText, stretch: TextStretch): TextStretch {
  const start = wordsAway(text, stretch.start, 'back')
  const end = wordsAway(text, stretch.end, 'next')
  const context = { start: wordsAway(text, start, 'back'), end: wordsAway(text, end, 'next') }

  const before = textBetween(text, context.start, start)
  const read = before + textBetween(text, start, end) + textBetween(text, end, context.end)
  const inWords = dictionaryBreaks(read)
  const breaks = findLineBreaks(read)
  const walker = new TextWalker(text, start)
  let offset = before.length
  for (let element = walker.next(); element && !isBefore(end, walker); element = walker.next()) {
    const { length } = breakingText(element)
    if (length === 0) continue
    offset += length
    // The others know it themselves.
    if (element instanceof LinePiece && !element.isLast) continue
    const canBreak = breaks.has(offset) || inWords?.has(offset) === true || isBehindHyphenInNumbers(read, offset)
    const canEndLine = canBreak && !isBesideSlash(read, offset)
    if (element.canEndLine !== canEndLine) walker.putLook(element.withLineEnd(canEndLine))
  }
  return { start, end }
}

/** Word processors keep "and/or", dates and addresses together, where Unicode's rules part them. */
function isBesideSlash(text: string, offset: number): boolean {
  const [before, behind] = [text.charAt(offset - 1), text.charAt(offset)]
  return before === '/' || before === '\\' || (behind === '\\' && before.trim() !== '')
}

/** Word processors part "2014-2018" too, where Unicode's rules keep numbers together. */
function isBehindHyphenInNumbers(text: string, offset: number): boolean {
  return text.charAt(offset - 1) === '-' && /^\d-\d$/.test(text.slice(offset - 2, offset + 1))
}

/** What the rules see of the text from one place up to another. */
function textBetween(text: LayoutText, start: RunPlace, end: RunPlace): string {
  const walker = new TextWalker(text, start)
  let read = ''
  for (let element = walker.next(); element && !isBefore(end, walker); element = walker.next()) {
    read += breakingText(element)
  }
  return read
}

/** Two words away, or as far as a change is followed. */
function wordsAway(text: LayoutText, from: RunPlace, way: 'back' | 'next'): RunPlace {
  const walker = new TextWalker(text, from)
  let words = 0
  let wasSpace = true
  let { place } = walker
  for (let steps = 0; steps < farthestContext; steps++) {
    const element = walker[way]()
    if (!element) return walker.place
    const isSpace = element.kind !== RunElementKind.Text
    if (isSpace && !wasSpace && ++words === 2) return place
    wasSpace = isSpace
    place = walker.place
  }
  return place
}

/** What the rules see of an element. Empty: it doesn't part its neighbours. */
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
      // The number of a page or a note belongs to the word beside it, and so does a tick box.
      return element.getShownText || kind === RunElementKind.FieldChar ? '1' : '\ufffc'
  }
}

/** Scripts that write no spaces between words: Thai, Lao, Burmese, Khmer. */
const unspacedText = /[\u0e00-\u0eff\u1000-\u109f\u1780-\u17ff\ua9e0-\ua9ff\uaa60-\uaa7f]+/g

/** Made for the first text that needs it: browsers load a dictionary for it. */
let wordSegmenter: Intl.Segmenter | undefined

/** The places between their words; between their clusters where the web view doesn't know the words. */
function dictionaryBreaks(text: string): ReadonlySet<number> | undefined {
  let places: Set<number> | undefined
  for (const { 0: part, index } of text.matchAll(unspacedText)) {
    places ??= new Set()
    if (typeof Intl.Segmenter === 'function') {
      wordSegmenter ??= new Intl.Segmenter('th', { granularity: 'word' })
      for (const segment of wordSegmenter.segment(part)) if (segment.index > 0) places.add(index + segment.index)
    } else {
      for (let i = 1; i < part.length; i++) {
        if (!joinsCharacterBefore(part.charCodeAt(i), distance => part.charCodeAt(i - distance))) places.add(index + i)
      }
    }
  }
  return places
}
