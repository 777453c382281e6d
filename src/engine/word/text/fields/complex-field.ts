import { RunElementKind } from '../item-contract'
import { CComplexFieldState, isFieldCharacter } from '../layout/field-state'
import type { ComplexField, FieldCharacter } from '../layout/layout-records'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { elementBehind, type TextPlace } from '../cursor/text-walk'
import { drawingChanges } from '../run/drawn-texts'
import type { CRunElement, ElementPlace } from '../run/run-element'
import type { CFieldChar, CFieldInstrText } from './field-char'
import { fieldChanges } from './field-changes'
import { currentDocument } from './field-document'
import { parseFieldInstruction, type FieldInstruction } from './field-instruction'
import { FieldKind } from './instruction-rows'
import { pageCountText, pageNumberText } from './page-number-text'

let known: readonly unknown[] = []
let textVersion = {}

/**
 * Returns an object that only changes when fields may have changed. Cached data about fields is valid as long as the
 * same object is returned.
 */
export function fieldTextVersion(): object {
  const { paragraphs, otherParagraphs } = currentDocument ?? {}
  const state = [fieldChanges.count, drawingChanges.count, paragraphs, otherParagraphs]
  if (!state.every((part, i) => part === known[i])) {
    known = state
    textVersion = {}
  }
  return textVersion
}

/** Returns the text that a field shows on a page instead of its stored result. */
type PageResult = (field: CFieldCharGroup, place: ElementPlace) => string

const pageResults = new Map<FieldKind, PageResult>([
  [
    FieldKind.Page,
    ({ instruction }, { run, page }) => pageNumberText(instruction.argumentsOf('*'), run.paragraph, page),
  ],
  [FieldKind.NumPages, ({ instruction }, { run }) => pageCountText(instruction.argumentsOf('*'), run.paragraph)],
])
const marginResults = new Map<FieldKind, PageResult>()

/**
 * Registers the text that fields of a kind show in headers and footers, where it depends on the page. Elsewhere they
 * show their stored result.
 */
export function registerMarginResult(kind: FieldKind, result: PageResult): void {
  marginResults.set(kind, result)
}

/**
 * A field that consists of characters in the text: begin, instruction, separator, result and end. Its result can extend
 * over several paragraphs. Only the characters are stored. Those that belong together are found by searching the text.
 */
export class CFieldCharGroup implements ComplexField {
  readonly begin: CFieldChar
  /** Whether something else is shown instead of the stored result: a text that depends on the page, or a tick box. */
  hidesResult = false
  isContents = false
  private separatorChar: CFieldChar | undefined = undefined
  private endChar: CFieldChar | undefined = undefined
  /** Version of the text for which the other characters were found. */
  private knownIn: object | undefined = undefined
  private parsed: { readonly text: string; readonly instruction: FieldInstruction } | undefined = undefined
  /** Version of the text in which `parsed` is valid. Undefined if it depends on the results of nested fields. */
  private parsedIn: object | undefined = undefined

  constructor(begin: CFieldChar) {
    this.begin = begin
  }

  /** Character between the instruction and the result, or undefined if the field has no result. */
  get separator(): CFieldChar | undefined {
    findFieldCharacters(this.paragraph)
    return this.separatorChar
  }

  /** Last character of the field. Undefined if the field is incomplete, which then isn't treated as a field. */
  get end(): CFieldChar | undefined {
    findFieldCharacters(this.paragraph)
    return this.endChar
  }

  get paragraph(): CParagraph | undefined {
    return this.begin.run?.paragraph
  }

  /** Text of the instruction, in which nested fields are replaced by their results. */
  get instructionText(): string {
    return readInstruction(this.begin).text
  }

  get instruction(): FieldInstruction {
    const version = fieldTextVersion()
    if (this.parsed && this.parsedIn === version) return this.parsed.instruction
    const { text, hasNested } = readInstruction(this.begin)
    if (this.parsed?.text !== text) this.parsed = { text, instruction: parseFieldInstruction(text) }
    this.parsedIn = hasNested ? undefined : version
    return this.parsed.instruction
  }

  addCharacter(character: FieldCharacter): void {
    if (!isOwn(character)) return
    character.field = this
    if (character === this.begin) this.hidesResult = character.drawInline !== undefined
    if (character.charKind === 'separator') {
      this.separatorChar = character
      const { kind } = this.instruction
      const isInMargin = this.paragraph?.parent?.getHeaderFooterKind() !== undefined
      const result = pageResults.get(kind) ?? (isInMargin ? marginResults.get(kind) : undefined)
      this.hidesResult = result !== undefined || this.begin.drawInline !== undefined
      this.isContents = kind === FieldKind.Toc
      character.getShownText = result && (place => result(this, place))
    } else if (character.charKind === 'end') {
      this.endChar = character
    } else if (this.knownIn !== fieldTextVersion()) {
      this.knownIn = fieldTextVersion()
      this.separatorChar = this.endChar = undefined
    }
  }

  addNested(): void {}
}

/**
 * Returns the field that a character belongs to. Undefined if the character isn't part of a field, or if its field is
 * nested too deeply.
 */
export function fieldOf(character: CFieldChar): CFieldCharGroup | undefined {
  findFieldCharacters(character.run?.paragraph)
  return character.isInUse ? character.field : undefined
}

function isOwn(character: FieldCharacter): character is CFieldChar {
  return 'run' in character
}

/** Versions in which texts were last searched for fields, by the container of the text. */
const searchedTexts = new WeakMap<object, object>()

/**
 * Finds the characters of all fields in the text around the paragraph, unless that was already done for this version.
 */
function findFieldCharacters(paragraph: CParagraph | undefined): void {
  const version = fieldTextVersion()
  const text = paragraph?.parent ?? paragraph
  if (!paragraph || !text || searchedTexts.get(text) === version) return
  searchedTexts.set(text, version)
  const state = new CComplexFieldState()
  for (const { content, mayHaveFields } of paragraphsAround(paragraph)) {
    if (!mayHaveFields) continue
    for (const { elements, holdsFields } of runsOf({ content })) {
      if (!holdsFields) continue
      for (const element of elements) if (isFieldCharacter(element)) state.onFieldChar(element)
    }
  }
}

/** Returns all paragraphs in the same container, in their order. */
function* paragraphsAround(paragraph: CParagraph): Generator<CParagraph> {
  let next: CDocElementBase | undefined = paragraph
  while (next.previous) next = next.previous
  for (; next; next = next.next) if (next instanceof CParagraph) yield next
}

/** Returns the instruction text of a field. It ends with the paragraph at the latest. */
function readInstruction(begin: CFieldChar): { readonly text: string; readonly hasNested: boolean } {
  const { run } = begin
  let hasNested = false
  if (!run) return { text: '', hasNested }
  /** Nested fields that are open at this place. The value is whether their result has begun. */
  const inner: boolean[] = []
  let text = ''
  let place: TextPlace = { run, position: run.elements.indexOf(begin) }
  for (;;) {
    const next = elementBehind({ run: place.run, position: place.position + 1 })
    if (!next) return { text, hasNested }
    place = next
    const { element } = next
    if (isFieldCharacter(element)) {
      if (element.charKind === 'begin') {
        inner.push(false)
        hasNested = true
      } else if (inner.length === 0) return { text, hasNested }
      else if (element.charKind === 'separator') inner[inner.length - 1] = true
      else inner.pop()
    } else if (inner.length === 0 && isInstructionText(element)) {
      text += String.fromCodePoint(element.instructionCode)
    } else if (inner.length > 0 && inner.every(Boolean) && element.codePoint !== undefined) {
      text += String.fromCodePoint(element.codePoint)
    }
  }
}

function isInstructionText(element: CRunElement): element is CFieldInstrText {
  return element.kind === RunElementKind.InstructionText
}
