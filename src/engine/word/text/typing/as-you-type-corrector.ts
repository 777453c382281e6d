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
import { getContentPos, removeSelection, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf, elementBefore, placeAt, type PlacedElement, type TextPlace } from '../cursor/text-walk'
import { keepSelection } from '../marks/place-marks'
import { quoteMarksOf } from './quote-marks'
import { findTypedList } from './typed-lists'
import { prepareRunForInput } from './typing-run'

/** Which corrections the user wants. */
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
  ...{ doubleSpaceToPeriod: true, frenchPunctuation: true, smartQuotes: true, hyphensToDashes: true },
  ...{ hyperlinks: true, bulletedLists: true, numberedLists: true },
}

/** The rules by the numbers under which callers allow them. */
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

/** What the corrector asks of the document in which somebody types. */
export interface AutoCorrectDocument {
  readonly autoCorrect: AutoCorrectSettings
  /** Raised with each pass. */
  autoCorrectPasses: number
  /** Runs the change as an action with its own undo step, lays out and tells the screens. False when it is refused. */
  runAction(description: number, change: () => void): boolean
  /** Whether the text at all of these places may be changed. Missing: wherever something can be typed. */
  mayChange?(places: readonly TextPlace[]): boolean
}

const french = 1036
/** Croatian and Slovenian texts keep the straight single quote. */
const withoutSingleQuotes: ReadonlySet<number> = new Set([1050, 1060])
const americanEnglish = 1033
const noBreakSpace = '\u00a0'
const apostrophe = '\u2019'
/** In ms: spaces that are typed with a longer break are meant. */
const doubleSpaceTime = 500
/** No word is longer, and no quote is looked for further away. */
const furthestElement = 1000

/** Corrects text while somebody types it. Each correction is an undo step of its own. */
export class CAsYouTypeCorrector {
  private readonly document: AutoCorrectDocument
  private paragraph!: CParagraph
  /** What was typed, and where it stands. */
  private typed!: PlacedElement
  private language = americanEnglish

  constructor(document: AutoCorrectDocument) {
    this.document = document
  }

  /**
   * Looks at the element behind the place, which has just been typed, and at what stands before it. At the end of a paragraph,
   * that is its mark. The first rule that applies ends the pass; `rules` are those that may.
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

  // The rules. Each answers whether it applied.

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
    // Times of day and addresses are typed as they are.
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
    const isApostrophe = quote === "'" && isInWord && !this.isQuoteOpen(open, close)
    return this.change(() => replaceElement(this.typed, isApostrophe ? apostrophe : isOpening ? open : close))
  }

  /** An opening single quote stands before, and none that closes it. */
  private isQuoteOpen(open: string, close: string): boolean {
    const last = this.elementsBefore(furthestElement).find(({ element }) => [open, close].includes(textOf(element)))
    return last !== undefined && textOf(last.element) === open
  }

  private correctTwoHyphens(): boolean {
    const [before] = this.elementsBefore(1)
    if (textOf(this.typed.element) !== '-' || !before || textOf(before.element) !== '-') return false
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
    const isInFront = /^-[^-]/.test(text)
    const isBetween = hyphen !== undefined && textOf(hyphen.element) === '-' && isSpace(outerSpace)
    const replaced = isInFront ? first : isBetween ? hyphen : undefined
    return replaced !== undefined && this.change(() => replaceElement(replaced, '–'), replaced)
  }

  private correctAddress(word: readonly PlacedElement[]): boolean {
    const address = withoutPunctuation(word)
    const text = wordText(address)
    const [last, first] = [address[0], address.at(-1)]
    const kind = addressPattern.test(text) || text.includes('@') ? addressKind(text) : AddressKind.Invalid
    if (kind === AddressKind.Invalid || !first || !last || this.isInLink(first)) return false
    const [start, end] = [contentPosOf(first), contentPosOf({ run: last.run, position: last.position + 1 })]
    if (!start || !end) return false
    return this.change(() => {
      setSelectionContentPos(this.paragraph, start, end)
      addHyperlink(this.paragraph, { address: hyperlinkAddress(text, kind) })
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

  // What they need

  /** Nearest first. */
  private elementsBefore(count: number): readonly PlacedElement[] {
    return elementsBefore(this.typed, count)
  }

  /** The word that the typed element has ended, its last element first. Undefined when it ends none. */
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
   * Makes the correction an action; `first` is the first place that it changes, unless that is where somebody has typed. Cursor
   * and selection stay with the text around them. False: the document refuses it.
   */
  private change(correct: () => void, first: TextPlace = this.typed): boolean {
    const { document, paragraph, typed } = this
    if (document.mayChange?.([first, typed]) === false) return false
    const place = placeAt(paragraph, getContentPos(paragraph))
    const cursor = place && new CParagraphNearPos(place.run, place.position)
    const isMade = document.runAction(ActionDescription.AutoCorrectText, () => {
      if (paragraph.selection.isUsed) return keepSelection([paragraph], correct)
      correct()
      // Enter has moved it to the next paragraph.
      const isHere = typed.element.kind !== RunElementKind.ParagraphEnd
      if (isHere && cursor?.run) moveCursorTo(paragraph, { run: cursor.run, position: cursor.position })
    })
    cursor?.release()
    return isMade
  }
}

/** Nearest first. What is marked as removed is not there any more for those who type. */
export function elementsBefore(place: TextPlace, count: number): readonly PlacedElement[] {
  const elements: PlacedElement[] = []
  for (let next = elementBefore(place); next && elements.length < count; next = elementBefore(next)) {
    if (!isRemovedAlready(next.run)) elements.push(next)
  }
  return elements
}

/** Empty for what is no text. */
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

/** The word, its last element first, without the signs around it that belong to the sentence. */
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

/** Puts text in the place of an element. One that is only marked as removed stays in front of it. */
function replaceElement({ run, position }: TextPlace, text: string): void {
  insertText(removeText(run, position, 1), text)
}

/** As if it had been typed there. */
function insertText({ run, position }: TextPlace, text: string): void {
  run.cursor = position
  const target = prepareRunForInput(run) ?? run
  addText(target, text, target.cursor)
}

/** What a typed text leads to. */
export const AddressKind = { Invalid: 0, Web: 1, Email: 2 } as const
export type AddressKind = (typeof AddressKind)[keyof typeof AddressKind]

/** How addresses begin that are recognised while somebody types. Each test looks at every character once. */
const addressPattern = /^(?:https?:\/\/|ftp:\/\/|www\.|mailto:)\S/i

/** Whoever types these means an address, with all signs in it. */
const addressStart = /^["'(«“‘]*(?:(?:https?|ftp|mailto|tel):|www\.)/i

/** An address without blanks: a web address, or somebody's at a domain with a full stop inside. */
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

/** The address that a hyperlink of that text has. */
export function hyperlinkAddress(text: string, kind: AddressKind): string {
  if (kind === AddressKind.Email) return /^mailto:/i.test(text) ? text : `mailto:${text}`
  return /^www\./i.test(text) ? `http://${text}` : text
}
