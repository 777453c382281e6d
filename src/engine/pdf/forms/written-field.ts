import { millimetresPerPoint } from '../../common/base/constants/units'
import { history } from '../../common/base/history/history'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { updateCaretDisplay } from '../../common/drawing/shape-text/text-cursor-display'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { moveCursorToEnd, moveCursorToStart } from '../../word/blocks/container-cursor'
import { paragraphsOf, selectAll } from '../../word/blocks/container-selection'
import { getSelectedText } from '../../word/blocks/text-queries'
import { longPress, PointerSelection, type TextPress } from '../../word/blocks/pointer-selection'
import { TextFormCharCounter } from '../../word/text/containers/text-form-counter'
import type { TextForm } from '../../word/text/item-contract'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { doAction } from '../document/history-actions'
import type { DrawingMode, PagePress } from '../document/page-object'
import { PdfFieldFlag } from '../module/pdf-codes'
import { buttonWidth, drawListButton } from './field-appearance'
import { CPdfField } from './field'
import { maskOf, selectedPart, withPlainLineEnds, type CPdfFieldContent } from './field-content'
import { FormAction } from './field-dfh'
import { FieldInput } from './field-input'
import { readFieldMeta } from './field-meta'
import { FieldText } from './field-text'
import { widgetFields } from './field-props'

/** Replacement of a part of the text. `start` and `end` are in UTF-16 units. */
export interface TextChange {
  readonly start: number
  readonly end: number
  readonly change: string
}

/** A field that shows its value as text: a text field or a combo box. */
export abstract class WrittenField extends CPdfField {
  private readonly shown = new FieldText(this)
  private selecting: PointerSelection | undefined = undefined
  private isHeldByFinger = false
  /** Whether there was no room for the letter that was typed last. */
  private hasRefusedLetter = false
  /** Identifies all changes from entering to leaving the field, so that they become one undo step. */
  private heldStep: object | undefined = undefined
  /** Properties and data right after an undo or redo. Undefined if there was none since the field was entered. */
  private replayed: Pick<WrittenField, 'props' | 'fieldData'> | undefined = undefined
  private readonly ownInput = new FieldInput(this)

  override get input(): FieldInput {
    return this.ownInput
  }

  get text(): CPdfFieldContent | undefined {
    return this.shown.content
  }

  getParagraphs(): readonly CParagraph[] {
    return this.text ? paragraphsOf(this.text) : []
  }

  // Text

  abstract override get valueText(): string

  /** The text that is being typed, or the value if nothing was typed. */
  get writtenText(): string {
    return this.props.typed ?? this.valueText
  }

  /** Whether the value is only the text that the form shows in the empty field. */
  get showsPlaceholder(): boolean {
    return this.props.typed === undefined && this.valueText !== '' && this.valueText === readFieldMeta(this).placeholder
  }

  get isPassword(): boolean {
    return false
  }

  get isMultiline(): boolean {
    return false
  }

  /** Largest number of characters, or 0 if there is no limit. */
  get maxCharacters(): number {
    return 0
  }

  /** The text that is currently displayed. */
  get shownText(): string {
    const { formatted } = this.fieldData
    const text = this.isActive || formatted === undefined ? this.writtenText : formatted
    return this.isPassword ? maskOf(text) : text
  }

  override get textForm(): TextForm | undefined {
    return this.shown.form
  }

  protected override layOutContent(): void {
    this.shown.layOut()
  }

  protected override paintContent(renderer: RendererBase): void {
    this.shown.paint(renderer)
  }

  protected override get isAsInFile(): boolean {
    return !this.isActive && super.isAsInFile
  }

  /** Whether the field has a button at its end that opens a list or a calendar. */
  get hasButton(): boolean {
    return false
  }

  isOnButton({ x, y }: Point): boolean {
    if (!this.hasButton) return false
    const { width, height, toPage } = this.box
    const toBox = toPage.inverse()
    const across = toBox?.mapX(x * millimetresPerPoint, y * millimetresPerPoint) ?? 0
    return across > width - buttonWidth(height)
  }

  override draw(renderer: RendererBase, mode: DrawingMode): void {
    super.draw(renderer, mode)
    if (mode === 'screen' && this.hasButton && this.isFillable && this.isShown(mode)) drawListButton(this, renderer)
  }

  // Input

  override press(press: PagePress): void {
    if (!this.isActive) return super.press(press)
    this.isHeldByFinger = press.isFinger && !press.isResting
    const { presses, extend } = press
    const textPress = press.isResting ? longPress(this.page?.viewPort?.pixelSize ?? 0) : { presses }
    this.selectFrom(press, { ...textPress, extend })
  }

  /** Whether a finger can scroll the text, because it is longer than the field. */
  get isMovable(): boolean {
    return this.shown.isTooLong
  }

  private selectFrom({ x, y }: Point, press: TextPress): void {
    const { text: content } = this
    if (!content) return
    this.selecting = new PointerSelection(content)
    this.selecting.press(x * millimetresPerPoint, y * millimetresPerPoint, 0, press)
    this.showCursor()
  }

  override drag(point: Point): void {
    if (!this.selecting) return super.drag(point)
    if (this.isMovable && this.isHeldByFinger) {
      this.shown.pull(point)
      this.onChanged()
      return this.page?.document?.showChanges()
    }
    const { x, y } = point
    this.selecting.move(x * millimetresPerPoint, y * millimetresPerPoint, 0)
    this.showCursor()
  }

  override release(point: Point, isInside: boolean): void {
    if (this.selecting && this.text) this.text.selection.isInProgress = false
    this.selecting = undefined
    if (this.shown.endPull()) return
    super.release(point, isInside)
  }

  /** Moves the cursor to a point on the page. */
  putCursor(point: Point): void {
    const { text: content } = this
    if (!content) return
    this.selectFrom(point, {})
    this.selecting = undefined
    content.selection.isInProgress = false
  }

  showCursor(): void {
    const { text: content } = this
    if (!content || !this.isActive || !this.takesTexts) return
    this.onChanged()
    updateCaretDisplay({ viewPort: this.page?.viewPort, textContent: content })
  }

  override inHeldStep<Result>(step: () => Result): Result {
    const { heldStep } = history
    history.heldStep = this.heldStep
    try {
      return step()
    } finally {
      history.heldStep = heldStep
    }
  }

  override get isUntouched(): boolean {
    return this.replayed?.props === this.props && this.replayed.fieldData === this.fieldData
  }

  override activate(): void {
    this.heldStep = {}
    this.replayed = undefined
    super.activate()
    if (this.text) moveCursorToStart(this.text)
    this.layOut()
    this.showCursor()
  }

  /** Activates the field again after an undo or redo. The cursor is then at the end, because the text can be shorter. */
  resume(): void {
    this.activate()
    this.replayed = { props: this.props, fieldData: this.fieldData }
    if (this.text) moveCursorToEnd(this.text)
    this.showCursor()
  }

  /** The text for the keyboard, in which a password is masked. */
  get visibleText(): string {
    return this.isPassword ? maskOf(this.writtenText) : this.writtenText
  }

  /** Selected part of `visibleText`, in UTF-16 units. */
  get selectedPart(): readonly [start: number, end: number] {
    return this.text ? selectedPart(this.text) : [0, 0]
  }

  get selectedText(): string {
    return !this.text || this.isPassword ? '' : (getSelectedText(this.text) ?? '')
  }

  override remove(): void {
    this.input.removeBeside(-1)
  }

  selectAll(): boolean {
    if (!this.text) return false
    selectAll(this.text)
    this.showCursor()
    return true
  }

  /** Whether the user can type any text, and not only choose from a list. */
  get takesTexts(): boolean {
    return this.isFillable
  }

  /**
   * Returns the change that replaces the part of `visibleText` between two positions with `text`. Returns undefined if
   * the change isn't allowed.
   */
  accept(from: number, to: number, text: string): TextChange | undefined {
    const { writtenText, form, maxCharacters, isPassword } = this
    if (!this.takesTexts) return undefined
    const allowed = this.isMultiline ? withPlainLineEnds(text) : text.replaceAll(/[\r\n\t]+/g, ' ')
    const [start, end] = isPassword
      ? ([from, to].map(signs => Array.from(writtenText).slice(0, signs).join('').length) as [number, number])
      : [from, to]
    const [before, after] = [writtenText.slice(0, start), writtenText.slice(end)]
    const cut = (added: string): string =>
      maxCharacters > 0 ? partWithRoom(before, added, after, maxCharacters) : added
    // An accent that follows a refused letter would otherwise join the letter before.
    const isLost = this.hasRefusedLetter && countOf(before + allowed) === countOf(before)
    const change = isLost ? '' : cut(allowed)
    this.hasRefusedLetter = change === '' && text !== ''
    if (this.hasRefusedLetter) return undefined
    const next = before + change + after
    if (change !== '' && this.hasFlag(PdfFieldFlag.DoNotScroll) && !this.shown.hasRoomFor(next)) return undefined
    const accepted = form ? form.checkKeystroke(this, { start, end, change }) : { start, end, change }
    // A script can have added characters.
    return accepted && { ...accepted, change: cut(accepted.change) }
  }

  /**
   * Changes the text with `step` and stores `next` as the typed text. The change belongs to the undo step that ends
   * when the field is left.
   */
  write(step: () => void, next: string): boolean {
    const { document } = this.page ?? {}
    if (!document) return false
    const run = (): true => {
      runWithoutHistory(step)
      this.shown.contentEdited()
      widgetFields.typed.set(this, next)
      return true
    }
    const isDone = this.inHeldStep(() =>
      doAction(document, FormAction.Fill, run, { right: 'fillForm', objects: [this] }),
    )
    if (isDone) this.shown.scrollToCursor()
    return isDone
  }
}

const countOf = (text: string): number => TextFormCharCounter.count(Array.from(text, sign => sign.codePointAt(0)!))

/**
 * Returns the part of `added` with which the whole text has at most `most` characters. An accent needs no room of its
 * own, because it belongs to the letter before it.
 */
function partWithRoom(before: string, added: string, after: string, most: number): string {
  for (let room = most; room > 0; room--) {
    const part = cutToLimit(added, room)
    if (countOf(before + part + after) <= most) return part
  }
  return ''
}

/** Returns the first characters of a text, at most `most`. A letter counts as one character with its accents. */
export const cutToLimit = (text: string, most: number): string =>
  String.fromCodePoint(
    ...TextFormCharCounter.cut(
      Array.from(text, sign => sign.codePointAt(0)!),
      most,
    ),
  )
