/** Passes typed text to the cell editor. The first character opens the editor, and waits until it is open. */
import type { InputKind, TextAroundCaret, TextInputTarget } from '../../../common/input/text-input/input-target'
import type { BookView } from '../book/book-view'
import { openCellEditor } from '../book/cell-editing'
import { dispatchKeyDown } from '../book/key-chain'
import {
  completeComposed,
  followPercentSign,
  noteKeyboardSpace,
  replaceText,
  typeText,
} from '../cell-editor/editor-text'
import { moveCaret } from '../cell-editor/editor-keys'
import { KeyFlag } from './key-flags'

export class CellTextInput implements TextInputTarget {
  private readonly view: BookView
  /** Returns whether the soft keyboard is open. */
  private readonly isKeyboardShown: () => boolean
  /** Input that waits until the editor is open, while other users are asked whether the cell may be edited. */
  private waiting: (() => void)[] | undefined

  constructor(view: BookView, isKeyboardShown: () => boolean) {
    this.view = view
    this.isKeyboardShown = isKeyboardShown
  }

  textAroundCaret(max: number): TextAroundCaret {
    const { cellEditor } = this.view
    if (!cellEditor.isOpen) return { before: '', after: '' }
    const { text } = cellEditor
    const { start, end } = cellEditor.selected
    return {
      before: text.slice(Math.max(0, start - max), start),
      after: text.slice(end, end + max),
      hasSelection: start < end,
    }
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    this.whenOpen(() => this.replace(before, after, text, composing))
  }

  endComposition(): void {
    // The end of a composition must not open the editor again.
    if (!this.waiting && !this.view.cellEditor.isOpen) return
    this.whenOpen(() => {
      const { cellEditor } = this.view
      if (cellEditor.composing === 0) return
      cellEditor.composing = 0
      const { runs } = cellEditor
      followPercentSign(cellEditor)
      if (cellEditor.runs !== runs) cellEditor.textChanged()
      cellEditor.history.endGroup()
      completeComposed(cellEditor)
      cellEditor.update()
    })
  }

  stepCaret(isBack: boolean, selects: boolean): boolean {
    const { cellEditor } = this.view
    if (cellEditor.isOpen) moveCaret(cellEditor, isBack ? 'previousCharacter' : 'nextCharacter', selects)
    return cellEditor.isOpen
  }

  keyDown(event: KeyboardEvent): boolean {
    const flags = dispatchKeyDown(this.view, event)
    if (flags & KeyFlag.DefaultPrevented) event.preventDefault()
    return (flags & KeyFlag.Taken) !== 0
  }

  inputKind(): InputKind {
    const { cellEditor, editor, areKeysEnabled } = this.view
    if (!areKeysEnabled) return 'none'
    if (cellEditor.isInBar) return 'none'
    if (cellEditor.isOpen) return cellEditor.isFormula ? 'plain' : 'text'
    // A keyboard that is open stays open when another cell is selected, and types into that cell.
    return editor.permits('edit') && this.isKeyboardShown() ? 'text' : 'keys'
  }

  private replace(before: number, after: number, text: string, composing: number): void {
    const { cellEditor } = this.view
    const { start, end } = cellEditor.selected
    const wasComposing = cellEditor.composing > 0
    if (before === 0 && after === 0 && composing === 0 && !wasComposing) {
      typeText(cellEditor, text)
    } else {
      cellEditor.composing = composing
      const isComposing = composing > 0 || wasComposing
      replaceText(cellEditor, start - before, end + after - start + before, text, isComposing ? 'composing' : 'typing')
    }
    noteKeyboardSpace(cellEditor, text)
  }

  /** Runs `act` when the editor is open, in the order of the calls. Input for a cell that can't be edited is lost. */
  private whenOpen(act: () => void): void {
    const { view } = this
    if (this.waiting) {
      this.waiting.push(act)
      return
    }
    if (view.cellEditor.isOpen) return act()
    if (!view.mayType()) return
    this.waiting = [act]
    openCellEditor(view, { text: '', isTyping: true }, isOpen => {
      const { waiting = [] } = this
      this.waiting = undefined
      if (isOpen) for (const each of waiting) each()
    })
  }
}
