import { history } from '../../../common/base/history/history'
import { isLastTypedItem } from '../../../common/base/history/typing-checks'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { addHyperlink } from '../containers/add-hyperlink'
import { parentsOf } from '../containers/item-rows'
import { complexFieldsAt } from '../fields/fields-at-cursor'
import { RunElementKind } from '../item-contract'
import { removeText } from '../revisions/run-revisions'
import { Character } from '../run/character-classes'
import { addText } from '../run/run-content'
import { isRemovedAlready } from '../run/run-review'
import type { CRunElement } from '../run/run-element'
import { compiledProps, compiledRunProps } from '../paragraph/compiled-props'
import { moveCursorTo } from '../paragraph/content-correction'
import { CParagraphNearPos, isParagraphItem } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { removeSelection, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf, cursorPlace, elementBefore, type PlacedElement, type TextPlace } from '../cursor/text-walk'
import { keepSelection } from '../marks/place-marks'
import { quoteMarksOf } from './quote-marks'
import { findTypedList } from './typed-lists'
import { prepareRunForInput } from './typing-run'

/** Corrections that the user has turned on or off. */
export interface AutoCorrectSettings {
  readonly doubleSpaceToPeriod: boolean
  readonly frenchPunctuation: boolean
  readonly smartQuotes: boolean
  readonly hyphensToDashes: boolean
  readonly hyperlinks: boolean
  readonly bulletedLists: boolean
  readonly numberedLists: boolean
}

export const allCorrections: AutoCorrectSettings = {
  doubleSpaceToPeriod: true,
  frenchPunctuation: true,
  smartQuotes: true,
  hyphensToDashes: true,
  hyperlinks: true,
  bulletedLists: true,
  numberedLists: true,
}

/** Rules as bits. Callers add up those that they allow. */
export const AutoCorrectRule = {
  FrenchPunctuation: 1,
  SmartQuotes: 2,
  Dashes: 4,
  Hyperlinks: 8,
  BulletedLists: 16,
  NumberedLists: 32,
  DoubleSpace: 64,
  All: 127,
} as const

/** The document whose text is corrected. */
export interface AutoCorrectDocument {
  readonly autoCorrect: AutoCorrectSettings
  /** Number of times that typed text was checked. */
  autoCorrectPasses: number
  /**
   * Runs the change as an action with its own undo step, and updates the layout and the screens. Returns false if the
   * change is refused.
   */
  runAction(description: number, change: () => void): boolean
  /**
   * Whether the text at all of these places can be changed. If missing, text can be changed wherever it can be typed.
   */
  mayChange?(places: readonly TextPlace[]): boolean
}

const french = 1036
/** Croatian and Slovenian, which keep the straight single quote. */
const withoutSingleQuotes: ReadonlySet<number> = new Set([1050, 1060])
const americanEnglish = 1033
const noBreakSpace = '\u00a0'
const apostrophe = '\u2019'
/** Longest time between two typed spaces that become a full stop, in ms. */
const doubleSpaceTime = 500
/** Number of elements that are searched for the beginning of a word or for a quote. */
const furthestElement = 1000

/** Corrects text while it is typed. Each correction is an undo step of its own. */
export class CAsYouTypeCorrector {
  private readonly document: AutoCorrectDocument
  private paragraph!: CParagraph
  /** The element that was typed last, and its place. */
  private typed!: PlacedElement
  private language = americanEnglish

  constructor(document: AutoCorrectDocument) {
    this.document = document
  }

  /**
   * Checks the element after the place, which was just typed, and the text before it. At the end of a paragraph, the
   * element is the paragraph mark. `rules` is the sum of the allowed rules; only the first one that applies is used.
   * Returns whether there was a correction.
   */
  runAutoCorrect({ run, position }: TextPlace, rules: number = AutoCorrectRule.All): boolean {
    const element = run.elements[position]
    if (!run.paragraph || !element) return false
    this.document.autoCorrectPasses++
    this.paragraph = run.paragraph
    this.typed = { run, position, element }
    this.language = compiledRunProps(run).Lang.Val || americanEnglish
    const { autoCorrect: settings } = this.document
    const { FrenchPunctuation, SmartQuotes, Dashes, Hyperlinks, BulletedLists, NumberedLists, DoubleSpace } =
      AutoCorrectRule
    const may = (rule: number, setting: boolean): boolean => setting && (rules & rule) !== 0

    const withDashes = may(Dashes, settings.hyphensToDashes)
    if (may(DoubleSpace, settings.doubleSpaceToPeriod) && this.correctDoubleSpace()) return true
    if (may(FrenchPunctuation, settings.frenchPunctuation) && this.correctFrenchPunctuation()) return true
    if (may(SmartQuotes, settings.smartQuotes) && this.correctQuote()) return true
    if (withDashes && this.correctTwoHyphens()) return true
    const word = this.wordBefore()
    if (!word) return false
    if (withDashes && this.correctSpacedHyphen(word)) return true
    if (may(Hyperlinks, settings.hyperlinks) && this.correctAddress(word)) return true
    return this.correctList(word, {
      withBullets: may(BulletedLists, settings.bulletedLists),
      withNumbers: may(NumberedLists, settings.numberedLists),
    })
  }

  // The rules. Each returns whether it has applied.

  private correctDoubleSpace(): boolean {
    const [space, before] = this.elementsBefore(2)
    if (this.typed.element.kind !== RunElementKind.Space || space?.element.kind !== RunElementKind.Space) return false
    if (!before || !/[\p{L}\p{N}\p{Pe}\p{Pi}\p{Pf}"']/u.test(textOf(before.element))) return false
    if (!isLastTypedItem(history, space.element.codePoint, 1, doubleSpaceTime)) return false
    return this.change(() => replaceElement(space, '.'), space)
  }

  private correctFrenchPunctuation(): boolean {
    const mark = textOf(this.typed.element)
    if (this.language !== french || !/^[:;?!]$/.test(mark)) return false
    const before = this.elementsBefore(3)
    const [first] = before
    if (first && /^[:;?!]$/.test(textOf(first.element))) return false
    if (before.length === 3 && before.every(({ element }) => element.kind === RunElementKind.Space)) return false
    // Colons in times of day and in addresses are not corrected.
    if (mark === ':' && first && /\d/.test(textOf(first.element))) return false
    if (addressStart.test(this.textBefore() + mark)) return false
    const text = before.findIndex(({ element }) => !isBlank(element))
    const blanks = before.slice(0, text < 0 ? 2 : Math.min(text, 2))
    return this.change(() => {
      insertText(this.typed, noBreakSpace)
      for (const { run, position } of blanks) removeText(run, position, 1)
    }, blanks.at(-1))
  }

  private correctQuote(): boolean {
    const quote = textOf(this.typed.element)
    if (quote !== '"' && (quote !== "'" || withoutSingleQuotes.has(this.language))) return false
    const marks = quoteMarksOf(this.language)
    const [before] = this.elementsBefore(1)
    const openings = [marks.double.open, marks.single.open].map(open => open.charAt(0))
    const textBefore = before ? textOf(before.element) : ' '
    const isOpening = /[\s([{\p{Pd}/]/u.test(textBefore) || openings.includes(textBefore)
    const { open, close } = quote === '"' ? marks.double : marks.single
    const isInWord = /[\p{L}\p{N}\p{M}]/u.test(textBefore)
    const isUnpaired = quote === "'" && !this.isQuoteOpen(open, close)
    // Addresses can contain apostrophes, but no double quotes.
    if (isUnpaired && addressStart.test(this.textBefore())) return false
    const isApostrophe = isUnpaired && isInWord
    return this.change(() => replaceElement(this.typed, isApostrophe ? apostrophe : isOpening ? open : close))
  }

  /** Whether the nearest single quote before the typed element is an opening one. */
  private isQuoteOpen(open: string, close: string): boolean {
    const last = this.elementsBefore(furthestElement).find(({ element }) => [open, close].includes(textOf(element)))
    return last !== undefined && textOf(last.element) === open
  }

  private correctTwoHyphens(): boolean {
    const [before] = this.elementsBefore(1)
    if (textOf(this.typed.element) !== '-' || !before || textOf(before.element) !== '-') return false
    if (addressStart.test(this.textBefore())) return false
    return this.change(() => {
      replaceElement(this.typed, '—')
      removeText(before.run, before.position, 1)
    }, before)
  }

  private correctSpacedHyphen(word: readonly PlacedElement[]): boolean {
    const text = wordText(word)
    const first = word.at(-1)
    if (!first || !word.every(({ element }) => element.kind === RunElementKind.Text)) return false
    const [space, hyphen, outerSpace] = elementsBefore(first, 3)
    const isSpace = (place: PlacedElement | undefined): boolean => place?.element.kind === RunElementKind.Space
    if (!isSpace(space)) return false
    // An arrow, "->", keeps its hyphen.
    const isInFront = /^-(?![->])/.test(text)
    const isBetween = hyphen !== undefined && textOf(hyphen.element) === '-' && isSpace(outerSpace)
    const replaced = isInFront ? first : isBetween ? hyphen : undefined
    return replaced !== undefined && this.change(() => replaceElement(replaced, '–'), replaced)
  }

  private correctAddress(word: readonly PlacedElement[]): boolean {
    const address = withoutPunctuation(word)
    const typedText = wordText(address)
    // The apostrophe of a name such as "o'neil" is corrected before "@" shows that the word is an address.
    const text = typedText.includes('@') ? typedText.replaceAll(apostrophe, "'") : typedText
    const [last, first] = [address[0], address.at(-1)]
    const kind = addressPattern.test(text) || text.includes('@') ? addressKind(text) : AddressKind.Invalid
    if (kind === AddressKind.Invalid || !first || !last || this.isInLink(first)) return false
    const [start, end] = [contentPosOf(first), contentPosOf({ run: last.run, position: last.position + 1 })]
    if (!start || !end) return false
    return this.change(() => {
      setSelectionContentPos(this.paragraph, start, end)
      addHyperlink(this.paragraph, { address: hyperlinkAddress(text, kind), ...(text !== typedText && { text }) })
      removeSelection(this.paragraph)
    }, first)
  }

  private isInLink(place: TextPlace): boolean {
    const isLink = parentsOf(place.run).some(
      parent => isParagraphItem(parent) && (parent.itemKind === 'hyperlink' || parent.itemKind === 'simpleField'),
    )
    return isLink || complexFieldsAt(this.paragraph, place).length > 0
  }

  private correctList(
    word: readonly PlacedElement[],
    allowed: { readonly withBullets: boolean; readonly withNumbers: boolean },
  ): boolean {
    const { NumPr: list } = compiledProps(this.paragraph).ParaPr
    const first = word.at(-1)
    if (!first || elementsBefore(first, 1).length > 0) return false
    if (this.typed.element.kind !== RunElementKind.Space || (list && !list.isNone)) return false
    const putInList = findTypedList(this.paragraph, wordText(word), allowed)
    if (!putInList) return false
    return this.change(() => {
      for (const { run, position } of [this.typed, ...word]) removeText(run, position, 1)
      putInList()
    }, first)
  }

  // Helpers for the rules

  /** Returns up to `count` elements before the typed one, nearest first. */
  private elementsBefore(count: number): readonly PlacedElement[] {
    return elementsBefore(this.typed, count)
  }

  /** Returns the word that the typed element has ended, with its last element first. Undefined if it has ended none. */
  private wordBefore(): readonly PlacedElement[] | undefined {
    const { Space, Tab, Break, ParagraphEnd } = RunElementKind
    const { kind } = this.typed.element
    if (kind !== Space && kind !== Tab && kind !== Break && kind !== ParagraphEnd) return undefined
    const before = this.elementsBefore(furthestElement)
    const end = before.findIndex(({ element }) => element.kind !== RunElementKind.Text)
    const word = before.slice(0, end < 0 ? undefined : end)
    return word.length > 0 ? word : undefined
  }

  private textBefore(): string {
    const before = this.elementsBefore(furthestElement)
    const end = before.findIndex(({ element }) => element.kind !== RunElementKind.Text)
    return wordText(before.slice(0, end < 0 ? undefined : end))
  }

  /**
   * Makes the correction in an action of its own. `first` is the first place that it changes. Cursor and selection stay
   * with the text around them. Returns false if the document refuses the correction.
   */
  private change(correct: () => void, first: TextPlace = this.typed): boolean {
    const { document, paragraph, typed } = this
    if (document.mayChange?.([first, typed]) === false) return false
    const place = cursorPlace(paragraph)
    const cursor = place && new CParagraphNearPos(place.run, place.position)
    const isMade = document.runAction(ActionDescription.AutoCorrectText, () => {
      if (paragraph.selection.isUsed) return keepSelection([paragraph], correct)
      correct()
      // After Enter, the cursor is already in the next paragraph.
      const isHere = typed.element.kind !== RunElementKind.ParagraphEnd
      if (isHere && cursor?.run) moveCursorTo(paragraph, { run: cursor.run, position: cursor.position })
    })
    cursor?.release()
    return isMade
  }
}

/** Returns up to `count` elements before a place, nearest first. Text that is marked as removed is skipped. */
export function elementsBefore(place: TextPlace, count: number): readonly PlacedElement[] {
  const elements: PlacedElement[] = []
  for (let next = elementBefore(place); next && elements.length < count; next = elementBefore(next)) {
    if (!isRemovedAlready(next.run)) elements.push(next)
  }
  return elements
}

/**
 * Returns the character of an element, a tab for a line, page or column break, and an empty string for everything else.
 */
function textOf({ codePoint, kind }: CRunElement): string {
  if (kind === RunElementKind.Tab || kind === RunElementKind.Break) return '\t'
  return codePoint === undefined ? '' : String.fromCodePoint(codePoint)
}

function wordText(word: readonly PlacedElement[]): string {
  return word
    .map(({ element }) => textOf(element))
    .toReversed()
    .join('')
}

/** Returns the word without the punctuation around it. The last element is first. */
function withoutPunctuation(word: readonly PlacedElement[]): readonly PlacedElement[] {
  const isNoneOf = (signs: RegExp) => (place: PlacedElement) => !signs.test(textOf(place.element))
  const start = word.findLastIndex(isNoneOf(/[("'“”‘’„‚«»‹›]/)) + 1
  const hasBracket = word.slice(0, start).some(({ element }) => textOf(element) === '(')
  const end = word.findIndex(isNoneOf(hasBracket ? /[.,;:!?"'“”‘’«»‹›]/ : /[.,;:!?)"'“”‘’«»‹›]/))
  return end < 0 ? [] : word.slice(end, start)
}

function isBlank(element: CRunElement): boolean {
  return element.kind === RunElementKind.Space || element.codePoint === Character.NoBreakSpace
}

/** Replaces an element with text. If the element is only marked as removed, it stays before the text. */
function replaceElement({ run, position }: TextPlace, text: string): void {
  insertText(removeText(run, position, 1), text)
}

/** Inserts text as if it had been typed at the place. */
function insertText({ run, position }: TextPlace, text: string): void {
  run.cursor = position
  const target = prepareRunForInput(run) ?? run
  addText(target, text, target.cursor)
}

/** Kinds of addresses in typed text. */
export const AddressKind = { Invalid: 0, Web: 1, Email: 2 } as const
export type AddressKind = (typeof AddressKind)[keyof typeof AddressKind]

/** Beginnings of addresses that are recognised while typing. The pattern reads every character only once. */
const addressPattern = /^(?:https?:\/\/|ftp:\/\/|www\.|mailto:)\S/i

/** Beginnings of text that is always an address, including its punctuation. */
const addressStart = /^["'(«“‘]*(?:(?:https?|ftp|mailto|tel):|www\.)/i

/**
 * Returns the kind of an address without spaces: a web address, or an e-mail address with a full stop in its domain.
 */
export function addressKind(text: string): AddressKind {
  if (text === '' || /\s/.test(text)) return AddressKind.Invalid
  const isMail = /^mailto:/i.test(text)
  if (addressPattern.test(text) && !isMail) return AddressKind.Web
  const [name = '', domain = '', ...others] = text.slice(isMail ? 'mailto:'.length : 0).split('@')
  const labels = domain.split('.')
  const isDomain = labels.length > 1 && labels.every(label => /^[\p{L}\p{N}-]+$/u.test(label))
  const isName = /^[\p{L}\p{N}.!#$%&'*+/=?^_`{|}~-]+$/u.test(name)
  return isName && isDomain && others.length === 0 ? AddressKind.Email : AddressKind.Invalid
}

/** Returns the target of a hyperlink with that text. */
export function hyperlinkAddress(text: string, kind: AddressKind): string {
  if (kind === AddressKind.Email) return /^mailto:/i.test(text) ? text : `mailto:${text}`
  return /^www\./i.test(text) ? `http://${text}` : text
}
