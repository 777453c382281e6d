import type { CellFont } from '../../format/cell-font'
import { textOfRuns } from '../../model/cells/cell-value'
import { beginsFormula } from '../../model/cells/typed-value'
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
    /** Called when the edited text or its caret has changed. `names` can complete the word before the caret. */
    updated(text: string, caret: number, names: NameCompletion | undefined): void
    /** Called with the function at the caret, as the user writes it, and the index of the argument from 0. */
    updatedEditableFunction(name: string | undefined, argument: number): void
    /** Called when the height of the editor has changed. */
    resizeEditorHeight(): void
    /** Called when the selection in the text has changed. */
    onSelectionEnd(): void
  }
}

/** Movements of the caret. */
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
 * Edits the text of a cell, both over the cell and in the formula bar, with one text and one caret. Positions in the
 * text are UTF-16 units. Most features are functions in the modules beside this one, with the editor as their first
 * parameter.
 */
export class CellTextEditor {
  readonly bookView: BookView
  /** Describes the edited text and its cell; undefined while nothing is edited. */
  options: EditorOptions | undefined
  readonly elements: EditorElements | undefined

  // Text

  runs: readonly StyledRun[] = []
  caret = 0
  /** Start of the selection, which ends at the caret. Undefined without a selection. */
  anchor: number | undefined
  /** Font of the text that is typed next. If undefined, the surrounding text decides. */
  pendingFont: Readonly<CellFont> | undefined
  readonly history = new EditorHistory()
  private textOf: { readonly runs: readonly StyledRun[]; readonly text: string } = { runs: [], text: '' }

  // State while typing

  isCompletionOn = true
  /**
   * Time before which the user can't have seen the completion that is selected. 0 unless it was added at the end of a
   * composition.
   */
  completionSeenAt = 0
  /**
   * The text at the moment when the keyboard added a space after the last word, as it does after suggestions and swiped
   * words.
   */
  spacedByKeyboard: readonly StyledRun[] | undefined
  /**
   * State of the percent sign in a percentage cell. "pending": the sign is added after the first typed digits. "added":
   * this has happened. "typed": the user types it, if at all, until the text is empty again. Undefined in other cells.
   */
  percentSign: 'pending' | 'added' | 'typed' | undefined
  /** Whether a text that begins with "=" is not a formula, as in the header of a page. */
  isFormulaSuppressed = false
  /** Span of the reference that was last picked on the grid. The next pick replaces it. */
  picked: { readonly start: number; readonly end: number } | undefined
  /** Number of characters before the caret that are still being composed. */
  composing = 0
  private readAs: EditedFormula | undefined

  // Display

  /** Whether the formula bar has the focus instead of the cell. */
  isInBar = false
  readonly layout: CellTextLayout
  readonly words = new ChangedWords()
  readonly marks: DrawingContext
  box: EditorBox | undefined
  /** Height of the part that is scrolled out of view, in pixels, if the text is higher than the editor. */
  scrolledY = 0
  private deferrals = 0
  private hasChanged = false

  /** The editor is shown in `element`, by default the one with the grid. */
  constructor(bookView: BookView, element = bookView.canvases.element) {
    this.bookView = bookView
    const { defaultFont: font, workbook } = bookView
    const newContext = () => new DrawingContext({ units: ContextUnit.Pixels, font })
    this.layout = new CellTextLayout(newContext(), () => workbook.theme)
    this.marks = newContext()
    if (element) this.elements = new EditorElements(element)
  }

  get isOpen(): boolean {
    return this.options !== undefined
  }

  /** Zoom of the sheet for the text of a cell, and 1 for other texts. */
  get zoom(): number {
    return this.options?.cell ? this.bookView.zoom : 1
  }

  get text(): string {
    if (this.textOf.runs !== this.runs) this.textOf = { runs: this.runs, text: textOfRuns(this.runs) }
    return this.textOf.text
  }

  get isFormula(): boolean {
    return !this.isFormulaSuppressed && beginsFormula(this.text)
  }

  /** The text read as a formula, or undefined if it isn't one. */
  get formula(): EditedFormula | undefined {
    const { text, caret, readAs } = this
    if (readAs?.text !== text || readAs.caret !== caret) this.readAs = readFormula(this)
    return this.readAs
  }

  /** Selected span. Without a selection, both ends are the caret. */
  get selected(): { readonly start: number; readonly end: number } {
    const { caret, anchor = caret } = this
    return { start: Math.min(anchor, caret), end: Math.max(anchor, caret) }
  }

  /** Whether the text or its fonts differ from those with which the editor was opened. */
  get isChanged(): boolean {
    return this.options !== undefined && !areSameRuns(this.runs, this.options.runs)
  }

  // Opening and closing

  open(options: EditorOptions): void {
    const { edit, runs, isPercentPending } = options
    this.options = options
    this.runs = runs
    this.anchor = this.pendingFont = this.picked = this.box = undefined
    this.history.clear()
    this.composing = this.scrolledY = this.completionSeenAt = 0
    const percentSign = isPercentPending ? (textOfRuns(runs) === '' ? 'pending' : 'typed') : undefined
    this.percentSign = percentSign && edit.isTyping ? 'pending' : percentSign
    this.isCompletionOn = true
    this.caret = this.text.length
    if (edit.text !== undefined) {
      // Undo restores the old contents of the cell.
      this.history.record({ runs, caret: this.caret, anchor: 0, pendingFont: undefined, percentSign }, 'opening')
      this.runs = [styledRun(edit.text, fontAt(runs, 1))]
      this.caret = this.text.length
    }
    if (edit.caret !== undefined) this.caret = Math.min(edit.caret, this.text.length)
    this.textChanged()
  }

  close(): void {
    const { options } = this
    // Without a box, presses at this place select cells again.
    this.options = this.box = this.picked = undefined
    this.isInBar = false
    this.readAs = undefined
    this.elements?.hide()
    if (options?.cell) this.bookView.editor.raise('zyl_onCellEditorPlaced', undefined)
    options?.closed?.()
  }

  // Caret and selection

  moveTo(position: number, { selects = false } = {}): void {
    const caret = Math.max(0, Math.min(position, this.text.length))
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

  wordStart(position: number): number {
    return this.fromLayout(caretPlaces.wordStart(this.layout, this.toLayout(position)))
  }

  wordEnd(position: number): number {
    return this.fromLayout(caretPlaces.wordEnd(this.layout, this.toLayout(position)))
  }

  /** Converts a position from UTF-16 units to characters, which the layout counts. */
  toLayout(position: number): number {
    const { text, layout } = this
    if (text.length === layout.codePoints.length) return position
    let count = 0
    for (let at = 0; at < position; count++) at += text.codePointAt(at)! > 0xffff ? 2 : 1
    return count
  }

  /** Converts a position from characters, which the layout counts, to UTF-16 units. */
  fromLayout(index: number): number {
    const { text, layout } = this
    if (text.length === layout.codePoints.length) return index
    let position = 0
    for (let count = 0; count < index && position < text.length; count++)
      position += text.codePointAt(position)! > 0xffff ? 2 : 1
    return position
  }

  // Changes

  undo(): boolean {
    return undoRedoStep(this, this.history.undoList, this.history.redoList)
  }

  redo(): boolean {
    return undoRedoStep(this, this.history.redoList, this.history.undoList)
  }

  /** Runs `change`, and updates the layout and other views of the text only once afterwards. */
  whileDeferred(change: () => void): void {
    this.deferrals++
    try {
      change()
    } finally {
      if (--this.deferrals === 0 && this.hasChanged) this.textChanged()
    }
  }

  /** Lays out and draws the text, and notifies everything that shows it elsewhere. */
  textChanged(): void {
    this.hasChanged = this.deferrals > 0
    if (this.hasChanged) return
    this.completionSeenAt = 0
    if (this.picked && this.picked.end !== this.caret) this.picked = undefined
    this.update()
    this.notify()
  }

  private caretMoved(): void {
    if (this.deferrals > 0) return
    this.pendingFont = undefined
    this.completionSeenAt = 0
    if (this.picked && this.picked.end !== this.caret) this.picked = undefined
    drawEditor(this)
    this.notify()
  }

  /** Fits the editor to its text and shows it, or hides it if its cell is out of view. */
  update(): void {
    fitToText(this)
    placeEditor(this)
    drawEditor(this)
  }

  /** Called when the sheet has scrolled or has changed its size. */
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
