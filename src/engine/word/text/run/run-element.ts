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

/** What an element becomes in extracted text. */
export type ElementText = 'character' | 'space' | 'tab' | 'lineBreak' | 'paragraphEnd' | 'nothing'

/** How moving by words treats an element. An anchored drawing is skipped like a separator. */
type WordRole = 'letter' | 'separator' | 'boundary' | 'paragraphEnd' | 'drawing' | 'field'

/** How the elements of one kind behave when text is extracted, measured or walked through. */
interface ElementRules {
  readonly text: ElementText
  /** What the element becomes in the text of a selection. By default the same as `text`. */
  readonly selectedText?: ElementText
  /** Whether extraction returns undefined at this element if the caller wants nothing but text. */
  readonly endsText?: boolean
  /** Like `endsText`, for the text of a selection. */
  readonly endsSelectedText?: boolean
  /** Width that the element adds to its line. An anchored drawing adds nothing. By default its `width`. */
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

/** Sets the rules for an element kind that another module adds. */
export function setElementRules(kind: number, elementRules: ElementRules): void {
  rules[kind] = elementRules
}

/** Place where an element is shown. */
export interface ElementPlace {
  readonly run: CTextRun
  /** Index of the page, counted from the document's start. */
  readonly page: number
}

/**
 * Unit of stored widths, in mm. Widths are stored as whole numbers, because a fraction would need an object of its own.
 * The two lowest bits of the number are flags.
 */
const widthUnit = 1 / 0x10000
const lineEndBit = 1
const hiddenBit = 2
const flagBits = 2
/** Largest width that can be stored, in mm. Wider elements count as this wide. */
const largestWidth = 8000

/** Returns `layoutBits` with the same flags and another width, in mm. */
export function layoutBitsWithWidth(layoutBits: number, width: number): number {
  const units = Math.round(Math.min(width, largestWidth) / widthUnit)
  return (units << flagBits) | (layoutBits & (lineEndBit | hiddenBit))
}

/** A single element of a text run, such as a character, a break or a drawing. */
export abstract class CRunElement {
  /** A `RunElementKind`, or a number that the equations module has assigned. */
  abstract get kind(): number
  /** Layout results in one number: the width, whether the element is hidden, and whether a line may end after it. */
  protected layoutBits: number

  constructor(layoutBits = 0) {
    this.layoutBits = layoutBits
  }

  /** Distance to the next element, in mm. */
  get width(): number {
    return (this.layoutBits >> flagBits) * widthUnit
  }

  protected set width(width: number) {
    this.layoutBits = layoutBitsWithWidth(this.layoutBits, width)
  }

  /** Whether a line may end after the element. */
  get canEndLine(): boolean {
    return (this.layoutBits & lineEndBit) !== 0
  }

  /** Whether the element is in a hidden part of a field, such as its instruction. The cursor doesn't stop there. */
  get isHidden(): boolean {
    return (this.layoutBits & hiddenBit) !== 0
  }

  // The layout changes elements with the following methods, and stores the returned element with `putLaidOut`. Letters
  // and spaces are shared between many places and never change, so they return another object. All other elements
  // belong to one run, and return themselves.

  withWidth(width: number): CRunElement {
    return this.withLayoutBits(layoutBitsWithWidth(this.layoutBits, width))
  }

  withLineEnd(canEndLine: boolean): CRunElement {
    return this.withLayoutBits(canEndLine ? this.layoutBits | lineEndBit : this.layoutBits & ~lineEndBit)
  }

  withHidden(isHidden: boolean): CRunElement {
    return this.withLayoutBits(isHidden ? this.layoutBits | hiddenBit : this.layoutBits & ~hiddenBit)
  }

  protected withLayoutBits(layoutBits: number): CRunElement {
    this.layoutBits = layoutBits
    return this
  }

  /** Width of what is drawn, in mm. It can differ from the distance to the next element. */
  get visibleWidth(): number {
    return this.width
  }

  /** Code point of a character or space. Undefined for other elements. */
  get codePoint(): number | undefined {
    return undefined
  }

  /** Whether the element marks a place where text is to be filled in. */
  get isPlaceholder(): boolean {
    return false
  }

  /** Whether the element is part of the line. False for drawings with their own place on the page. */
  get isInline(): boolean {
    return true
  }

  /**
   * Height of an object on the baseline, such as an inline drawing, in mm. Undefined if it is the height of the run's
   * text.
   */
  readonly inlineHeight?: number
  /** How far an object reaches below the baseline, in mm. */
  readonly inlineDepth?: number

  /**
   * Returns text that is shown in the formatting of the run, such as a page number. Missing if the element shows no
   * text.
   */
  getShownText?(place: ElementPlace): string

  /**
   * Returns the width of an inline object that is as large as the text, in mm. `measure` returns the width of a text
   * beside it.
   */
  measureInline?(props: Readonly<CRunProps>, measure: (text: string) => number): number

  /**
   * Draws an inline object, with the left end of its baseline at (x, y) in mm. `state` determines the colours of text.
   */
  drawInline?(renderer: RendererBase, x: number, y: number, state: CRunDrawState): void

  /** Returns the paragraphs inside a drawing. */
  getParagraphs?(): readonly CParagraph[]

  abstract copy(options?: CopyOptions): CRunElement

  /** Writes what follows the kind in streams. */
  writeBody(_stream: MemoryStream): void {}

  /** Returns the layout results, so that `loadRecalcState` can restore them. */
  saveRecalcState(): readonly number[] {
    return [this.width]
  }

  loadRecalcState(saved: readonly number[]): CRunElement {
    const [width] = saved
    return width === undefined ? this : this.withWidth(width)
  }

  /** Called after the element was inserted into a run. */
  onInserted?(run: CTextRun): void

  /** Called just before the element is removed from its run. */
  onRemoved?(): void

  /** Adds the fonts that the element needs in addition to those of its run. */
  collectFonts?(keys: Map<string, FontKey>, scheme: Readonly<CThemeFontScheme>): void
}
