/*
 * Decides what typing, Enter and deletion do in a control that stands in a line. The answers
 * depend on the kind of the control, its locks, whether it shows its placeholder, and whether the
 * document is being filled in as a form. The steps around an input or a removal share no state of
 * their own: each reads the control and its settings afresh. Methods that return a boolean return
 * true when nothing is left for the caller to do, even if the content didn't change.
 */
import { setCurrentElement } from '../blocks/container-selection'
import { runAtCursor } from '../text/containers/container-selection'
import { removeItem } from '../text/containers/item-rows'
import { TextFormCharCounter } from '../text/containers/text-form-counter'
import { BreakKind, RunElementKind } from '../text/item-contract'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf } from '../text/cursor/text-walk'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { textElements } from '../text/run/run-content'
import type { CRunElement } from '../text/run/run-element'
import { CRunBreak, shareSpace } from '../text/run/simple-elements'
import { addAtCursor } from '../text/typing/typing'
import type { RemovalRequest, TypingRules } from '../text/typing/typing-rules'
import { isControlDeletable, isControlEditable, isTypedInto } from './control-locks'
import { kindOfControl, type ControlKind } from './control-settings'
import type { CInlineContentControl } from './inline-control'
import { removePlaceholder, showPlaceholder, showsWideSpaces } from './placeholder'
import { roomInForm } from './text-form'
import { unwrapControl } from './unwrap-control'

/** Kinds of controls that are only removed as a whole. */
const wholeKinds: ReadonlySet<string> = new Set(['checkBox', 'dropDownList', 'picture'])

/** Kinds of controls in which links, fields and other controls can be inserted. */
const kindsWithItems: ReadonlySet<ControlKind> = new Set(['plain', 'equation', 'complexForm'])

/** Selects a whole control, so that the next press of a delete key removes it. */
export function selectControl(control: CInlineContentControl): void {
  const { paragraph } = control
  const runs = [...runsOf(control)]
  // A control without runs has no first or last run, so nothing gets selected. With one run, both
  // are the same run, and the selection goes from 0 to the number of its elements.
  const [first, last] = [runs[0], runs.at(-1)]
  const start = first && contentPosOf({ run: first, position: 0 })
  const end = last && contentPosOf({ run: last, position: last.elements.length })
  if (!paragraph || !start || !end) return
  setSelectionContentPos(paragraph, start, end)
  // The surrounding texts have to know where the selection is.
  const text = containerOf(paragraph.parent)
  if (text) setCurrentElement(text, paragraph.index)
}

/** Rules for typing in a control that is in a line. */
export class ControlTyping implements TypingRules {
  private readonly control: CInlineContentControl

  constructor(control: CInlineContentControl) {
    this.control = control
  }

  /**
   * Undefined while the control isn't in a paragraph with a container, so callers treat such a
   * control as one that isn't being filled in.
   */
  private get document() {
    return containerOf(this.control.paragraph?.parent)?.document
  }

  get acceptsText(): boolean {
    const { settings } = this.control
    return isTypedInto(settings) && isControlEditable(settings)
  }

  get acceptsItems(): boolean {
    return kindsWithItems.has(kindOfControl(this.control.settings))
  }

  isPlaceholder(): boolean {
    return this.control.isPlaceholder()
  }

  beforeInput(): void {
    removePlaceholder(this.control)
  }

  /**
   * Returns the part of the typed elements that may go in. Outside text forms that is everything
   * or nothing. In a text form, elements are filtered first, then fitted to the format, and cut to
   * the free room last, because the format can change the number of characters.
   */
  accept(elements: readonly CRunElement[]): readonly CRunElement[] {
    const { control } = this
    const { textForm } = control.settings
    if (!isTypedInto(control.settings)) return []
    if (!textForm) return elements
    // A form that isn't in a fixed container takes line breaks even without `multiLine`.
    const takesBreaks = textForm.multiLine === true || !containerOf(control.paragraph?.parent)?.isFixedForm
    const room = roomInForm(control)
    const allowed = elements.flatMap(element => {
      if (element.kind === RunElementKind.Tab) return shareSpace()
      if (element.codePoint !== undefined) return element
      const isLineEnd = element instanceof CRunBreak && element.breakKind === BreakKind.Line
      // Breaks are dropped as soon as the number of characters is limited, as are other elements
      // without a code point.
      return isLineEnd && takesBreaks && room === Infinity ? element : []
    })
    const fitting = this.inFormat(allowed)
    if (room === Infinity) return fitting
    const codes = fitting.flatMap(({ codePoint }) => codePoint ?? [])
    // The length of the cut codes is used to cut the elements: if 3 of 5 codes fit, the first 3
    // elements are returned.
    return fitting.slice(0, TextFormCharCounter.cut(codes, room).length)
  }

  private inFormat(elements: readonly CRunElement[]): readonly CRunElement[] {
    // The format gets the run and the cursor position too, since whether a text fits can depend on
    // what is already there.
    const run = runAtCursor(this.control)
    const fit = this.control.textForm?.fit
    if (!run || !fit) return elements
    const text = String.fromCodePoint(...elements.flatMap(({ codePoint }) => codePoint ?? []))
    return textElements(fit(text, { run, position: run.cursor }))
  }

  afterInput(): void {
    const { control } = this
    const { isTemporary, form } = control.settings
    // Unwrapping ends the work here, since the control no longer surrounds the text. Forms stay,
    // even if they are temporary.
    if (isTemporary && !form) return unwrapControl(control)
    const isFull = control.settings.textForm && roomInForm(control) === 0
    if (isFull && control.isCursorAtEnd() && this.document?.isFillingForms) this.document.onFormFilled?.(control)
  }

  /** Handles the Enter key. Returns false if a new paragraph should begin. */
  addLine(): boolean {
    const { control } = this
    const { textForm, isPlainText } = control.settings
    // Enter is swallowed here: true without a new line.
    if (control.isPlaceholder() || !isTypedInto(control.settings)) return true
    if (!textForm && (isPlainText || kindOfControl(control.settings) !== 'plain')) return true
    // A paragraph can't end inside a control, but it can end after it.
    if (!textForm && control.isCursorAtEnd() && !this.document?.isFillingForms) return false
    if (control.paragraph) addAtCursor(control.paragraph, new CRunBreak(BreakKind.Line))
    return true
  }

  /**
   * Returns false if the ordinary removal of text should go on.
   */
  remove({ isForInput, hasSelection }: RemovalRequest): boolean {
    const { control, document } = this
    const { settings } = control
    const [isEditable, isDeletable] = [isControlEditable(settings), isControlDeletable(settings)]
    const isFilling = document?.isFillingForms === true
    if (control.isPlaceholder()) {
      // A control that can be filled in is only removed by `removeFromMenu`, unless nobody sees it.
      const isUnseen = showsWideSpaces(control) && hasSelection && !isForInput && !isFilling
      // Example: the text is locked, but the control may be deleted. The first press of a delete
      // key has no selection and selects the control, the second one has a selection and removes
      // it.
      const isRemoved = document?.isEditingControls || isUnseen || (!isEditable && (hasSelection || isForInput))
      if (isDeletable && isRemoved) removeItem(control)
      else if (!isForInput) selectControl(control)
      else if (isEditable) removePlaceholder(control)
      return true
    }
    // Typing over selected text needs no special treatment once the placeholder case is done.
    if (isForInput) return false
    if (control.isEmpty()) {
      if (isEditable) showPlaceholder(control)
      else if (isDeletable) removeItem(control)
      return true
    }
    const kind = kindOfControl(settings)
    if (wholeKinds.has(kind)) {
      // The text of a choice can't be removed letter by letter.
      if (isFilling && kind !== 'checkBox') showPlaceholder(control)
      else if (!isFilling && !hasSelection) selectControl(control)
      else if (!isFilling && isDeletable) removeItem(control)
      // Also true if nothing was done, as for a check box while a form is filled in.
      return true
    }
    // From here on the text is locked. It can only go together with the control, and only if all
    // of it is selected.
    if (isFilling || isEditable || !hasSelection || !control.isSelectedAll()) return false
    if (isDeletable) removeItem(control)
    return true
  }

  afterRemoval({ isForInput }: RemovalRequest, hasChanged: boolean): void {
    const { control } = this
    const { settings } = control
    // Without a parent, the control itself has been removed. Before an input, the control may stay
    // empty, as text follows.
    if (!control.parent || isForInput) return
    const isEmpty = control.isEmpty() && !control.isPlaceholder()
    if (hasChanged && settings.isTemporary && !settings.form) unwrapControl(control)
    else if (!isEmpty) return
    else if (isControlEditable(settings)) showPlaceholder(control)
  }
}
