import type { CellFont } from '../../format/cell-font'
import { textOfRuns } from '../../model/cells/cell-value'
import { CellTextLayout } from '../text/cell-text-layout'
import { ContextUnit, DrawingContext } from '../text/drawing-context'
import * as caretPlaces from '../text/text-caret'
import type { BookView } from '../book/book-view'
import { ChangedWords } from './changed-words'
import { EditorElements } from './editor-elements'
import type { EditorOptions } from './editor-options'
import { areSameRuns, fontAt, type StyledRun, styledRun } from './editor-runs'
import { EditorHistory, undoRedoStep } from './editor-undo'
import { completeName, type EditedFormula, functionAtCaret, type NameCompletion, readFormula } from './formula-help'
import { drawEditor } from './editor-drawing'
import { type EditorBox, fitToText, placeEditor } from './editor-placement'

declare module '../view-events' {
  interface ViewEvents {
    /** The edited text or its caret is another one. The names complete what stands in front of the caret. */
    updated(text: string, caret: number, names: NameCompletion | undefined): void
    /** The function that the caret stands in, as the user writes it, and the number of the argument from 0. */
    updatedEditableFunction(name: string | undefined, argument: number): void
    /** The editor became higher or lower. */
    resizeEditorHeight(): void
    /** What is selected in the text has settled. */
    onSelectionEnd(): void
  }
}

/** What `moveCaret` can do. */
export type CaretMove =
  | 'previousCharacter'
  | 'nextCharacter'
  | 'previousWord'
  | 'nextWord'
  | 'lineAbove'
  | 'lineBelow'
  | 'lineStart'
  | 'lineEnd'
  | 'start'
  | 'end'

/**
 * Edits the text of a cell, over the cell and in the formula bar alike: one text with one caret. Places in it are UTF-16 units. The
 * work on it stands in the modules beside this one, as functions that take the editor first.
 */
export class CellTextEditor {
  readonly bookView: BookView
  /** Undefined while nothing is edited. */
  options: EditorOptions | undefined
  readonly elements: EditorElements | undefined

  // The text

  runs: readonly StyledRun[] = []
  caret = 0
  /** Where the selection began, which ends at the caret; undefined without one. */
  anchor: number | undefined
  /** Of what is typed next; the text around decides without it. */
  pendingFont: Readonly<CellFont> | undefined
  readonly history = new EditorHistory()
  private textOf: { readonly runs: readonly StyledRun[]; readonly text: string } = { runs: [], text: '' }

  // While something is typed

  isCompletionOn = true
  /** The word that was added last, of which the end is selected. */
  completion: string | undefined
  /** The end of a composition has added the word just now: until this time nobody can have seen it. */
  completionSeenAt = 0
  /** What the text was when the keyboard put a space behind the last word, as it does with suggestions and swiped words. */
  spacedByKeyboard: readonly StyledRun[] | undefined
  /** Of a percentage: the first digits that are typed get it, have got it, or the user writes it until the text is empty again. */
  percentSign: 'pending' | 'added' | 'typed' | undefined
  /** A text that begins with "=" is no formula, as in the header of a page. */
  isFormulaSuppressed = false
  /** The reference that was picked on the grid last: the next pick takes its place. */
  picked: { readonly start: number; readonly end: number } | undefined
  /** Of the characters before the caret, so many are still being composed. */
  composing = 0
  private readAs: EditedFormula | undefined

  // How it is shown

  /** The formula bar has the focus, not the cell. */
  isInBar = false
  readonly layout: CellTextLayout
  readonly words = new ChangedWords()
  readonly marks: DrawingContext
  box: EditorBox | undefined
  /** What is scrolled away of a text that is higher than the editor, in pixels. */
  scrolledY = 0
  private deferrals = 0
  private hasChanged = false

  /** `place`: where the editor is shown, over the grid without it. */
  constructor(bookView: BookView, place = bookView.canvases.place) {
    this.bookView = bookView
    const { defaultFont: font, workbook } = bookView
    const newContext = () => new DrawingContext({ units: ContextUnit.Pixels, font })
    this.layout = new CellTextLayout(newContext(), () => workbook.theme)
    this.marks = newContext()
    if (place) this.elements = new EditorElements(place)
  }

  get isOpen(): boolean {
    return this.options !== undefined
  }

  /** Only texts of cells grow with the sheet. */
  get zoom(): number {
    return this.options?.cell ? this.bookView.zoom : 1
  }

  get text(): string {
    if (this.textOf.runs !== this.runs) this.textOf = { runs: this.runs, text: textOfRuns(this.runs) }
    return this.textOf.text
  }

  get isFormula(): boolean {
    return !this.isFormulaSuppressed && this.text.startsWith('=')
  }

  /** Undefined when the text is none. */
  get formula(): EditedFormula | undefined {
    const { text, caret, readAs } = this
    if (readAs?.text !== text || readAs.caret !== caret) this.readAs = readFormula(this)
    return this.readAs
  }

  /** Without a selection both are the caret. */
  get selected(): { readonly start: number; readonly end: number } {
    const { caret, anchor = caret } = this
    return { start: Math.min(anchor, caret), end: Math.max(anchor, caret) }
  }

  /** The text or its fonts are others than those that the editor was opened with. */
  get isChanged(): boolean {
    return this.options !== undefined && !areSameRuns(this.runs, this.options.runs)
  }

  // Opening and closing

  open(options: EditorOptions): void {
    const { edit, runs, isPercentPending } = options
    this.options = options
    this.runs = runs
    this.anchor = this.pendingFont = this.picked = this.completion = this.box = undefined
    this.history.clear()
    this.composing = this.scrolledY = 0
    const percentSign = isPercentPending ? (textOfRuns(runs) === '' ? 'pending' : 'typed') : undefined
    this.percentSign = percentSign && edit.isTyping ? 'pending' : percentSign
    this.isCompletionOn = true
    this.caret = this.text.length
    if (edit.text !== undefined) {
      // An undo leads back to what the cell held.
      this.history.record({ runs, caret: this.caret, anchor: 0, pendingFont: undefined, percentSign }, 'opening')
      this.runs = [styledRun(edit.text, fontAt(runs, 1))]
      this.caret = this.text.length
    }
    if (edit.caret !== undefined) this.caret = Math.min(edit.caret, this.text.length)
    this.textChanged()
  }

  close(): void {
    const { options } = this
    // Presses there are for the cells again.
    this.options = this.box = this.picked = undefined
    this.isInBar = false
    this.readAs = undefined
    this.elements?.hide()
    options?.closed?.()
  }

  // Caret and selection

  moveTo(place: number, { selects = false } = {}): void {
    const caret = Math.max(0, Math.min(place, this.text.length))
    this.anchor = selects ? (this.anchor ?? this.caret) : undefined
    if (this.anchor === caret) this.anchor = undefined
    if (caret !== this.caret) this.history.endGroup()
    this.caret = caret
    this.caretMoved()
  }

  select(anchor: number, caret: number): void {
    if (caret !== this.caret) this.history.endGroup()
    this.anchor = anchor === caret ? undefined : anchor
    this.caret = caret
    this.caretMoved()
  }

  moveCaret(move: CaretMove, { selects = false } = {}): void {
    this.moveTo(this.placeAfter(move), { selects })
  }

  placeAfter(move: CaretMove): number {
    if (move === 'start') return 0
    if (move === 'end') return this.text.length
    const { layout } = this
    const from = this.toLayout(this.caret)
    switch (move) {
      case 'previousCharacter':
        return this.fromLayout(caretPlaces.previousCharacter(layout, from))
      case 'nextCharacter':
        return this.fromLayout(caretPlaces.nextCharacter(layout, from))
      case 'previousWord':
        return this.wordStart(this.caret)
      case 'nextWord':
        return this.wordEnd(this.caret)
      case 'lineAbove':
        return this.fromLayout(caretPlaces.lineAbove(layout, from))
      case 'lineBelow':
        return this.fromLayout(caretPlaces.lineBelow(layout, from))
      case 'lineStart':
        return this.fromLayout(caretPlaces.startOfLine(layout, from))
      case 'lineEnd':
        return this.fromLayout(caretPlaces.endOfLine(layout, from))
    }
  }

  wordStart(place: number): number {
    return this.fromLayout(caretPlaces.wordStart(this.layout, this.toLayout(place)))
  }

  wordEnd(place: number): number {
    return this.fromLayout(caretPlaces.wordEnd(this.layout, this.toLayout(place)))
  }

  /** The layout counts characters. */
  toLayout(place: number): number {
    const { text, layout } = this
    if (text.length === layout.codePoints.length) return place
    let count = 0
    for (let at = 0; at < place; count++) at += text.codePointAt(at)! > 0xffff ? 2 : 1
    return count
  }

  fromLayout(index: number): number {
    const { text, layout } = this
    if (text.length === layout.codePoints.length) return index
    let place = 0
    for (let count = 0; count < index && place < text.length; count++)
      place += text.codePointAt(place)! > 0xffff ? 2 : 1
    return place
  }

  // Changes

  undo(): boolean {
    return undoRedoStep(this, this.history.undoList, this.history.redoList)
  }

  redo(): boolean {
    return undoRedoStep(this, this.history.redoList, this.history.undoList)
  }

  /** Several changes are laid out and told of as one. */
  whileDeferred(change: () => void): void {
    this.deferrals++
    try {
      change()
    } finally {
      if (--this.deferrals === 0 && this.hasChanged) this.textChanged()
    }
  }

  /** Lays the text out, draws it, and tells who shows it elsewhere. */
  textChanged(): void {
    this.hasChanged = this.deferrals > 0
    if (this.hasChanged) return
    this.completion = undefined
    if (this.picked && this.picked.end !== this.caret) this.picked = undefined
    this.update()
    this.notify()
  }

  private caretMoved(): void {
    if (this.deferrals > 0) return
    this.pendingFont = this.completion = undefined
    if (this.picked && this.picked.end !== this.caret) this.picked = undefined
    drawEditor(this)
    this.notify()
  }

  /** Fits the editor to its text and shows it, or hides it when its cell is out of view. */
  update(): void {
    fitToText(this)
    placeEditor(this)
    drawEditor(this)
  }

  /** The sheet has scrolled, or has another size. */
  move(): void {
    if (!this.isOpen) return
    this.box = undefined
    this.update()
  }

  notify(): void {
    const { bus } = this.bookView
    bus.trigger('updated', this.text, this.caret, completeName(this))
    const hint = functionAtCaret(this.formula)
    bus.trigger('updatedEditableFunction', hint?.name, hint?.argument ?? 0)
    bus.trigger('onSelectionEnd')
  }
}
