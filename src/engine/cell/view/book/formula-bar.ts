/** Text field above the grid that shows the text of the cell, and in which the text can also be edited. */
import { loadFontsForText } from '../../../common/libfont/font-loader'
import type { CellTextEditor } from '../cell-editor/cell-text-editor'
import { noteKeyboardSpace, replaceText } from '../cell-editor/editor-text'
import { KeyFlag } from '../input/key-flags'
import type { BookView } from './book-view'
import { openCellEditor } from './cell-editing'
import { dispatchKeyDown } from './key-chain'

type Field = HTMLInputElement | HTMLTextAreaElement

export class FormulaBar {
  private readonly view: BookView
  private readonly field: Field
  private isWaitingForFonts = false
  private readonly stopListening = new AbortController()

  constructor(view: BookView, field: Field) {
    this.view = view
    this.field = field
    const { signal } = this.stopListening
    field.addEventListener('focus', () => this.takeFocus(), { signal })
    field.addEventListener('blur', () => (view.cellEditor.isInBar = false), { signal })
    field.addEventListener('input', () => this.onInputChanged(), { signal })
    field.addEventListener('keydown', event => this.onKeyDown(event as KeyboardEvent), { signal })
    // After a tap, the caret moves later than the last event of the tap.
    field.ownerDocument.addEventListener('selectionchange', () => this.readCaret(), { signal })
    this.show(view.cellEditor.text)
  }

  remove(): void {
    this.stopListening.abort()
  }

  get hasFocus(): boolean {
    return this.field.ownerDocument.activeElement === this.field
  }

  /** Shows a text while no cell is edited. Somebody who was only reading another text leaves the field. */
  show(text: string): void {
    if (this.field.value === text) return
    this.field.value = text
    if (this.field.readOnly) this.leave()
  }

  /** Updates the field after the edited text or its selection has changed elsewhere. */
  follow({ text, caret, selected }: CellTextEditor): void {
    const { field } = this
    if (field.value !== text) {
      field.value = text
      if (this.hasFocus) field.setSelectionRange(caret, caret)
    } else if (this.hasFocus && (field.selectionStart !== selected.start || field.selectionEnd !== selected.end)) {
      field.setSelectionRange(selected.start, selected.end)
    }
  }

  blur(): void {
    this.field.blur()
  }

  /** Gives the focus to the grid, so that its next key selects a cell or edits one. */
  leave(): void {
    if (!this.hasFocus) return
    this.blur()
    this.view.textInput?.focusForKeys()
  }

  private takeFocus(): void {
    const { cellEditor } = this.view
    // The field can be scrolled and its text copied, although the cell can't be edited.
    if (this.field.readOnly) return
    const start = (): void => {
      cellEditor.isInBar = true
      this.readCaret()
      cellEditor.update()
    }
    if (cellEditor.isOpen) return start()
    // While a drawing is selected, the user doesn't see the cell below it as selected.
    if (this.view.isDrawingSelected) return this.blur()
    openCellEditor(this.view, {}, isOpen => (isOpen ? start() : this.blur()))
  }

  private readCaret(): void {
    const { cellEditor } = this.view
    const { selectionStart, selectionEnd } = this.field
    if (!cellEditor.isOpen || !this.hasFocus || selectionStart === null || selectionEnd === null) return
    const { start, end } = cellEditor.selected
    if (this.field.value === cellEditor.text && (start !== selectionStart || end !== selectionEnd)) {
      cellEditor.select(selectionStart, selectionEnd)
    }
  }

  /** Loads the fonts for new input before it is taken. Input that arrives in the meantime is taken with it. */
  private onInputChanged(): void {
    const { view, field } = this
    if (this.isWaitingForFonts || !view.cellEditor.isOpen) return
    this.isWaitingForFonts = true
    const typedText = field.value
    loadFontsForText(typedText, () => {
      this.isWaitingForFonts = false
      const { cellEditor } = view
      if (!cellEditor.isOpen) return
      this.accept(cellEditor, field.value)
      if (field.value !== cellEditor.text) this.follow(cellEditor)
      if (field.value !== typedText) this.onInputChanged()
    })
  }

  /** Takes input whose fonts are still loading. Called before the cell editor closes, so that no input is lost. */
  acceptWaiting(): void {
    const { cellEditor } = this.view
    if (this.isWaitingForFonts && cellEditor.isOpen) this.accept(cellEditor, this.field.value)
  }

  /**
   * Makes `value` the edited text. Replaces only what was selected or is different, so that the rest keeps its fonts.
   */
  private accept(editor: CellTextEditor, value: string): void {
    const { text, selected } = editor
    if (text === value) return
    const caret = this.field.selectionEnd ?? value.length
    const most = Math.min(text.length, value.length)
    const isSelected = selected.start < selected.end
    const lastEnd = Math.min(most, value.length - caret, isSelected ? text.length - selected.end : most)
    let end = 0
    while (end < lastEnd && text.at(-1 - end) === value.at(-1 - end)) end++
    const lastStart = Math.min(most - end, isSelected ? selected.start : most)
    let start = 0
    while (start < lastStart && text[start] === value[start]) start++
    const piece = value.slice(start, value.length - end)
    replaceText(editor, start, text.length - end - start, piece, 'typing')
    noteKeyboardSpace(editor, piece)
  }

  private onKeyDown(event: KeyboardEvent): void {
    // The field handles the keys for its caret and for deleting itself.
    const isForCell = event.key === 'Enter' || event.key === 'Tab' || event.key === 'Escape'
    if (!isForCell || event.isComposing) return
    if (dispatchKeyDown(this.view, event) & KeyFlag.DefaultPrevented) event.preventDefault()
    if (!this.view.cellEditor.isOpen) this.leave()
  }
}
