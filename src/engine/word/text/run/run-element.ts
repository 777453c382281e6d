import type { MemoryStream } from '../../../common/base/memory-stream'
import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { CRunDrawState } from '../drawing/run-draw-state'
import { RunElementKind } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import type { CRunProps } from '../props/run-props'
import type { FontKey } from '../props/used-fonts'
import type { CopyOptions } from './run-copy'
import type { CTextRun } from './text-run'

/** What stands for an element in extracted text. */
export type ElementText = 'character' | 'space' | 'tab' | 'lineBreak' | 'paragraphEnd' | 'nothing'

/** What an element is to moves by words. An anchored drawing is passed over like a separator. */
type WordRole = 'letter' | 'separator' | 'boundary' | 'paragraphEnd' | 'drawing' | 'field'

/** What the elements of one kind answer wherever text is read, measured or walked through. */
interface ElementRules {
  readonly text: ElementText
  /** Missing: `text`. */
  readonly selectedText?: ElementText
  /** Where only text is wanted, such an element leaves none at all. */
  readonly endsText?: boolean
  /** The same for the text of a selection. */
  readonly endsSelectedText?: boolean
  /** What the element adds to its line; an anchored drawing adds nothing. Missing: its width. */
  readonly countedWidth?: 'visibleWidth' | 'widthIfInline'
  readonly word: WordRole
}

const pageField: ElementRules = { text: 'nothing', endsText: true, endsSelectedText: true, word: 'boundary' }
const note: ElementRules = { text: 'nothing', word: 'boundary' }
const field: ElementRules = { text: 'nothing', word: 'field' }
const listMarker: ElementRules = { text: 'nothing', endsSelectedText: true, word: 'boundary' }

const rules: ElementRules[] = []
rules[RunElementKind.Text] = { text: 'character', word: 'letter' }
rules[RunElementKind.Space] = { text: 'space', word: 'separator' }
rules[RunElementKind.Tab] = { text: 'tab', word: 'separator' }
rules[RunElementKind.Break] = { text: 'lineBreak', countedWidth: 'visibleWidth', word: 'boundary' }
rules[RunElementKind.ParagraphEnd] = { text: 'paragraphEnd', endsText: true, word: 'paragraphEnd' }
rules[RunElementKind.Drawing] = { ...pageField, countedWidth: 'widthIfInline', word: 'drawing' }
rules[RunElementKind.PageNumber] = pageField
rules[RunElementKind.PageCount] = pageField
rules[RunElementKind.FootnoteReference] = note
rules[RunElementKind.FootnoteMark] = note
rules[RunElementKind.EndnoteReference] = note
rules[RunElementKind.EndnoteMark] = note
rules[RunElementKind.FieldChar] = field
rules[RunElementKind.InstructionText] = field
rules[RunElementKind.ListMarker] = listMarker
rules[RunElementKind.PresentationListMarker] = listMarker

export function rulesOf(element: CRunElement): ElementRules {
  return rules[element.kind] ?? note
}

/** For kinds that other modules add. */
export function setElementRules(kind: number, given: ElementRules): void {
  rules[kind] = given
}

/** Where an element is shown. */
export interface ElementPlace {
  readonly run: CTextRun
  /** Counted from the document's start. */
  readonly page: number
}

/**
 * Widths are kept as whole numbers of this part of a millimetre: a fraction would take an object of its own. The two lowest
 * bits of the number are flags.
 */
const widthUnit = 1 / 0x10000
const lineEndBit = 1
const hiddenBit = 2
const flagBits = 2
/** In mm. What is wider counts as this. */
const largestWidth = 8000

/** The same flags with another width. */
export function lookWithWidth(look: number, width: number): number {
  const units = Math.round(Math.min(width, largestWidth) / widthUnit)
  return (units << flagBits) | (look & (lineEndBit | hiddenBit))
}

/** One thing that stands in a text run: a character, a break, a drawing. */
export abstract class CRunElement {
  /** A `RunElementKind`, or a number that the equations gave. */
  abstract get kind(): number
  /** What layout has found out: the width, and whether the element is hidden and a line may end behind it. */
  protected look: number

  constructor(look = 0) {
    this.look = look
  }

  /** From here to the next element, in mm. */
  get width(): number {
    return (this.look >> flagBits) * widthUnit
  }

  protected set width(width: number) {
    this.look = lookWithWidth(this.look, width)
  }

  /** A line may end behind the element. */
  get canEndLine(): boolean {
    return (this.look & lineEndBit) !== 0
  }

  /** Lies in the instruction of a field: it is not shown, and nothing stops there. */
  get isHidden(): boolean {
    return (this.look & hiddenBit) !== 0
  }

  // Layout changes elements by these, and `putLook` puts the answer into the run: letters and spaces stand in many places and
  // never change, so they answer others. All other elements belong to one run, and answer themselves.

  withWidth(width: number): CRunElement {
    return this.withLook(lookWithWidth(this.look, width))
  }

  withLineEnd(can: boolean): CRunElement {
    return this.withLook(can ? this.look | lineEndBit : this.look & ~lineEndBit)
  }

  withHidden(is: boolean): CRunElement {
    return this.withLook(is ? this.look | hiddenBit : this.look & ~hiddenBit)
  }

  protected withLook(look: number): CRunElement {
    this.look = look
    return this
  }

  /** What is drawn can be wider or narrower than the way to the next element. */
  get visibleWidth(): number {
    return this.width
  }

  /** Of characters and spaces. */
  get codePoint(): number | undefined {
    return undefined
  }

  /** Stands where text is to be filled in. */
  get isPlaceholder(): boolean {
    return false
  }

  /** False for drawings that have a place of their own on the page. */
  get isInline(): boolean {
    return true
  }

  /** Of an object that stands on the baseline, such as an inline drawing, in mm. Missing: that of the run's text. */
  readonly inlineHeight?: number
  /** Of an object that reaches below the baseline, in mm. */
  readonly inlineDepth?: number

  /** What is shown in the formatting of the run, such as the number of a page. Missing: nothing. */
  getShownText?(place: ElementPlace): string

  /** The width of an inline object that is as large as the text, in mm. `measure` answers that of a text beside it. */
  measureInline?(props: Readonly<CRunProps>, measure: (text: string) => number): number

  /** Draws an inline object, with the left end of its baseline at (x, y) in mm. `state` finds the colours of text. */
  drawInline?(renderer: RendererBase, x: number, y: number, state: CRunDrawState): void

  /** The text inside a drawing. */
  getParagraphs?(): readonly CParagraph[]

  abstract copy(options?: CopyOptions): CRunElement

  /** What follows the kind in streams. */
  writeBody(_stream: MemoryStream): void {}

  /** What layout has found out, so that it can be put back. */
  saveRecalcState(): readonly number[] {
    return [this.width]
  }

  loadRecalcState(saved: readonly number[]): CRunElement {
    const [width] = saved
    return width === undefined ? this : this.withWidth(width)
  }

  /** Called when the element has come into the run. */
  onInserted?(run: CTextRun): void

  /** Called when the element has left its run. */
  onRemoved?(): void

  /** Adds the fonts that the element needs beside those of its run. */
  collectFonts?(keys: Map<string, FontKey>, scheme: Readonly<CThemeFontScheme>): void
}
