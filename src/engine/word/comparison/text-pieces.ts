import { isEastAsianCodePoint } from '../../common/libfont/fallback-runs'
import { kindOfControl, type ControlWithSettings } from '../controls/control-settings'
import { CInlineContentControl } from '../controls/inline-control'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { CSimpleField, getSimpleFieldInstruction } from '../text/containers/simple-field'
import { isTextRun } from '../text/cursor/content-pos'
import { CFieldChar, CFieldInstrText } from '../text/fields/field-char'
import { parseFieldInstruction } from '../text/fields/field-instruction'
import { FieldKind } from '../text/fields/instruction-rows'
import { RunElementKind, type ItemParent, type ParagraphItem } from '../text/item-contract'
import { CTextMark } from '../text/marks/text-mark'
import type { CParagraph } from '../text/paragraph/paragraph'
import { elementsOf, isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { ReviewType, type CReviewInfo } from '../text/props/review-info'
import type { CRunElement } from '../text/run/run-element'
import type { CTextRun } from '../text/run/text-run'
import type { ComparisonOptions } from './comparison-options'
import { firstAddition } from '../text/revisions/pending-revisions'
import { ObjectSignatures } from './same-objects'

/** Positions of atoms that aren't elements of a run. */
export const AtomPlace = { Whole: -1, ControlStart: -2, ControlEnd: -3 } as const

/**
 * Text of a paragraph, split into the pieces that are compared: words, single characters, objects and whole fields.
 * Pieces consist of atoms: elements of runs, equations, simple fields, and the start and end of content controls.
 */
export interface TextPieces {
  /** Number of each piece. Equal pieces have equal numbers in all texts that the same `PieceReader` has read. */
  readonly keys: readonly number[]
  /** Index of the first atom of each piece, followed by the number of atoms. */
  readonly starts: readonly number[]
  /** The run that holds each atom, or the item that is the atom. */
  readonly items: readonly ParagraphItem[]
  /** Position of each atom in its run, or an `AtomPlace` outside of runs. */
  readonly positions: readonly number[]
  /** Marks, such as those of comments, each with the index of the atom after it. */
  readonly marks: readonly PlacedMark[]
  /** Fields that continue in the next paragraph. */
  readonly openField: OpenField | undefined
  /** Number of fields that begin in the paragraph minus the number of fields that end in it. */
  readonly fieldBalance: number
}

export interface PlacedMark {
  readonly mark: CTextMark
  readonly atom: number
}

interface OpenField {
  readonly instruction: string
  readonly count: number
}

/** First code point of East Asian characters, each of which is compared like a word. */
const firstEastAsian = 0x2e80
/** Prefix of pieces that aren't words. */
const noWord = '\0'
/** Surrounds the author's name in pieces that were added as a tracked change. */
const addedSign = '\u0002'
/** Stands for a paragraph break. */
const breakSign = '¶\n'
/** Separates the text of a link from its target. */
const linkSign = '\u0001'

function signatureOfAddition(info: Readonly<CReviewInfo> | undefined): string {
  const addition = firstAddition(info)
  return addition ? `${addedSign}${addition.UserName ?? ''}${addedSign}` : ''
}

/** Summary of a paragraph's text, for comparing whole paragraphs. */
export interface ParagraphText extends Pick<TextPieces, 'openField' | 'fieldBalance'> {
  /**
   * Number of the text. Paragraphs with the same text have the same number. Others almost never share it, but such a
   * collision can be constructed.
   */
  readonly number: number
  /**
   * Whether the paragraph is known to consist only of characters, without any marks. Always false if the case of
   * letters is ignored.
   */
  readonly isPlain: boolean
}

/** Splits paragraphs into pieces and numbers them. */
export class PieceReader {
  readonly options: ComparisonOptions
  /**
   * Whether the texts are copies that were edited with tracked changes. They are compared letter by letter, because
   * additions can split words. Text that one author has added never equals original text or text that another author
   * has added.
   */
  readonly ofCopies: boolean
  readonly signs: ObjectSignatures
  /** Number of comparisons of pieces so far. */
  comparisonCount = 0
  private readonly numbers = new Map<string, number>()
  /** Whether each piece is a word, by its number. */
  private readonly words: boolean[] = []
  private readonly plainKeys = new Map<number, number>()

  constructor(options: ComparisonOptions, { ofCopies = false } = {}) {
    this.options = options
    this.ofCopies = ofCopies
    this.signs = new ObjectSignatures(options)
  }

  /** Returns the number of a text. Equal texts have equal numbers. */
  numberOf(text: string): number {
    const known = this.numbers.get(text)
    if (known !== undefined) return known
    const number = this.words.length
    this.numbers.set(text, number)
    this.words.push(!text.startsWith(noWord))
    return number
  }

  isWord(key: number): boolean {
    return this.words[key] === true
  }

  /** Returns the number that a piece would have without the name of the author who added it. */
  withoutAuthor(key: number): number {
    return this.plainKeys.get(key) ?? key
  }

  /** Returns the number of text that was added as a tracked change. `added` is the prefix that names its author. */
  numberOfAddition(added: string, start: string, text: string): number {
    const key = this.numberOf(start + added + text)
    if (added !== '' && !this.plainKeys.has(key)) this.plainKeys.set(key, this.numberOf(start + text))
    return key
  }

  /** Returns the number of a paragraph break that was added as a tracked change. */
  numberOfBreak(info: Readonly<CReviewInfo>): number {
    return this.numberOfAddition(signatureOfAddition(info), noWord, breakSign)
  }

  /** Returns a single number for the text of a whole element, which consists of the pieces `keys`. */
  numberOfAll(kind: string, keys: readonly number[]): number {
    return this.numberOf(`${noWord}${kind}${keys.join()}`)
  }

  read(paragraph: CParagraph): TextPieces {
    return new ParagraphReading(this).read(paragraph)
  }

  readText(paragraph: CParagraph): ParagraphText {
    const letters = this.options.matchCase ? digestLetters(paragraph) : undefined
    if (letters) return { ...letters, number: this.numberOf(letters.text), fieldBalance: 0, openField: undefined }
    const { keys, openField, fieldBalance } = this.read(paragraph)
    return { number: this.numberOfAll('', keys), isPlain: false, openField, fieldBalance }
  }
}

const isCapital = (code: number): boolean => code >= 0x41 && code <= 0x5a
const toSmall = 0x20

/** Returns a hash of each word of a paragraph, which is enough to find similar texts. */
export function digestWords(paragraph: CParagraph): readonly number[] {
  const words: number[] = []
  let word = 0
  const endWord = (): void => {
    if (word !== 0) words.push(word)
    word = 0
  }
  let change: ReviewType = ReviewType.Common
  for (const { elements, lastPosition, reviewType } of runsOf(paragraph)) {
    if (reviewType !== change) endWord()
    change = reviewType
    for (let i = 0; i < lastPosition; i++) {
      const element = elements[i]!
      const code = element.kind === RunElementKind.Text ? element.codePoint : undefined
      const isAlone = code !== undefined && code >= firstEastAsian
      if (code === undefined || isAlone) endWord()
      if (code !== undefined) word = Math.imul(word ^ (isCapital(code) ? code + toSmall : code), 0x01000193) + 1
      if (isAlone) endWord()
    }
  }
  endWord()
  return words
}

/**
 * Returns a hash of the characters of a paragraph, which takes a tenth of the time of splitting it into pieces.
 * Undefined if the paragraph holds anything else.
 */
function digestLetters({ content }: CParagraph): { readonly text: string; readonly isPlain: boolean } | undefined {
  let [one, other, count] = [0x811c9dc5, 0x9747b28c, 0]
  let isPlain = true
  for (const item of content) {
    if (item instanceof CTextMark) isPlain = false
    else if (!isTextRun(item)) return undefined
    else {
      const { elements, lastPosition } = item
      for (let i = 0; i < lastPosition; i++) {
        const code = elements[i]!.codePoint
        if (code === undefined) return undefined
        one = Math.imul(one ^ code, 0x01000193)
        other = Math.imul(other ^ code, 0x5bd1e995) + 1
      }
      count += lastPosition
    }
  }
  return { text: `${noWord}l${one} ${other} ${count}`, isPlain }
}

class ParagraphReading implements TextPieces {
  readonly keys: number[] = []
  readonly starts: number[] = []
  readonly items: ParagraphItem[] = []
  readonly positions: number[] = []
  private readonly reader: PieceReader
  private word = ''
  /**
   * Kind of tracked change in the previous run. A word ends where this kind changes, because a replacement directly
   * follows the word that it replaces.
   */
  private change: ReviewType = ReviewType.Common
  /** Prefix for text that was added as a tracked change, even if another author has removed it since. */
  private added = ''
  private link = ''
  readonly marks: PlacedMark[] = []
  openField: OpenField | undefined = undefined
  fieldBalance = 0
  /** Number of open fields. */
  private fieldDepth = 0
  private field: CRunElement[] = []

  constructor(reader: PieceReader) {
    this.reader = reader
  }

  read(paragraph: CParagraph): this {
    this.readItems(paragraph)
    this.endWord()
    // The field ends in another paragraph.
    if (this.fieldDepth > 0) {
      this.openField = { instruction: instructionOf(this.field), count: this.fieldDepth }
      this.endField()
    }
    this.starts.push(this.items.length)
    return this
  }

  private readItems({ content }: Pick<ItemParent, 'content'>): void {
    for (const item of content) {
      if (isTextRun(item)) {
        this.readRun(item)
        continue
      }
      this.added = ''
      if (item instanceof CTextMark) this.marks.push({ mark: item, atom: this.items.length })
      else if (this.fieldDepth > 0 && isItemParent(item)) this.readItems(item)
      else if (item.hasOwnText) this.addPiece(this.reader.signs.of(item), item, AtomPlace.Whole)
      else if (item instanceof CSimpleField) this.addPiece(this.signOfField(item), item, AtomPlace.Whole)
      else if (item instanceof CInlineContentControl) this.readControl(item)
      else if (item instanceof CHyperlinkContainer) this.readLink(item)
      else if (isItemParent(item)) this.readItems(item)
    }
  }

  private readLink(link: CHyperlinkContainer): void {
    const before = this.link
    this.endWord()
    this.link = linkSign + signatureOfLink(link)
    this.readItems(link)
    this.endWord()
    this.link = before
  }

  /** Reads a content control. Its placeholder text is ignored. */
  private readControl(control: CInlineContentControl): void {
    const sign = signatureOfControl(control)
    this.addPiece(`<${sign}`, control, AtomPlace.ControlStart)
    if (!control.isPlaceholder()) this.readItems(control)
    this.addPiece(`>${sign}`, control, AtomPlace.ControlEnd)
  }

  private readRun(run: CTextRun): void {
    const { elements, lastPosition, reviewType } = run
    if (reviewType !== this.change) this.endWord()
    this.change = reviewType
    if (this.reader.ofCopies) this.added = signatureOfAddition(run.reviewInfo)
    for (let position = 0; position < lastPosition; position++) {
      const element = elements[position]!
      const { kind } = element
      if (this.fieldDepth > 0 || kind === RunElementKind.FieldChar) {
        this.readFieldElement(element, run, position)
      } else if (kind === RunElementKind.Text && element.codePoint !== undefined) {
        const { codePoint } = element
        const isAlone = this.reader.ofCopies || (codePoint >= firstEastAsian && isEastAsianCodePoint(codePoint))
        if (isAlone) this.endWord()
        if (this.word === '') this.starts.push(this.items.length)
        this.word += String.fromCodePoint(codePoint)
        this.addAtom(run, position)
        if (isAlone) this.endWord()
      } else if (kind !== RunElementKind.MoveMark) this.addPiece(this.reader.signs.of(element), run, position)
    }
  }

  private readFieldElement(element: CRunElement, run: CTextRun, position: number): void {
    if (this.fieldDepth === 0) {
      this.endWord()
      this.starts.push(this.items.length)
    }
    this.addAtom(run, position)
    this.field.push(element)
    const kind = element instanceof CFieldChar ? element.charKind : undefined
    if (kind === 'begin') {
      this.fieldDepth++
      this.fieldBalance++
    } else if (kind === 'end') {
      this.fieldDepth--
      this.fieldBalance--
    }
    if (this.fieldDepth <= 0) this.endField()
  }

  private endField(): void {
    this.keys.push(this.reader.numberOf(noWord + this.signOfFieldElements(this.field) + this.link))
    this.fieldDepth = 0
    this.field = []
  }

  private addPiece(sign: string, item: ParagraphItem, position: number): void {
    this.endWord()
    this.starts.push(this.items.length)
    this.keys.push(this.reader.numberOfAddition(this.added, noWord, sign + this.link))
    this.addAtom(item, position)
  }

  private addAtom(item: ParagraphItem, position: number): void {
    this.items.push(item)
    this.positions.push(position)
  }

  private endWord(): void {
    if (this.word === '') return
    const word = this.reader.options.matchCase ? this.word : this.word.toLowerCase()
    this.keys.push(this.reader.numberOfAddition(this.added, this.reader.ofCopies ? noWord : '', word + this.link))
    this.word = ''
  }

  private signOfField(field: CSimpleField): string {
    return signatureOfInstruction(getSimpleFieldInstruction(field), () => this.signatureOfAll(elementsOf(field)))
  }

  private signOfFieldElements(elements: readonly CRunElement[]): string {
    const shown = elements.filter(element => !(element instanceof CFieldInstrText || element instanceof CFieldChar))
    return signatureOfInstruction(instructionOf(elements), () => this.signatureOfAll(shown))
  }

  private signatureOfAll(elements: readonly CRunElement[]): string {
    return elements.map(element => this.reader.signs.of(element)).join('')
  }
}

function instructionOf(elements: readonly CRunElement[]): string {
  let text = ''
  for (const element of elements) {
    if (element instanceof CFieldInstrText) text += String.fromCodePoint(element.instructionCode)
  }
  return text
}

export function signatureOfLink({ address, anchor, tooltip }: CHyperlinkContainer): string {
  return JSON.stringify([address, anchor, tooltip])
}

export function signatureOfControl({ settings }: ControlWithSettings): string {
  return JSON.stringify([settings.tag, kindOfControl(settings)])
}

/** Matches the switch that keeps the formatting when a field is updated. It doesn't affect the result. */
const keepsLook = /\\\*\s*MERGEFORMAT/gi

/**
 * Returns the signature of a field. The results of page fields don't count, because page numbers can differ each time a
 * document is opened.
 */
function signatureOfInstruction(instruction: string, result: () => string): string {
  const { kind } = parseFieldInstruction(instruction)
  const isOfPages = kind === FieldKind.Page || kind === FieldKind.NumPages || kind === FieldKind.PageRef
  return `f${instruction.replace(keepsLook, '').trim()}${isOfPages ? '' : `\0${result()}`}`
}
