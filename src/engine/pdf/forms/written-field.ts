import { millimetresPerPoint } from '../../common/base/constants/units'
import { history } from '../../common/base/history/history'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { updateCaretDisplay } from '../../common/drawing/shape-text/text-cursor-display'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { moveCursorToStart, refreshCursorPosition } from '../../word/blocks/container-cursor'
import { drawOwnPage } from '../../word/blocks/container-drawing'
import { paragraphsOf, selectAll } from '../../word/blocks/container-selection'
import { getSelectedText } from '../../word/blocks/text-queries'
import { PointerSelection } from '../../word/blocks/pointer-selection'
import { TextFormCharCounter } from '../../word/text/containers/text-form-counter'
import type { TextForm } from '../../word/text/item-contract'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { compiledProps } from '../../word/text/paragraph/compiled-props'
import { Jc } from '../../word/text/props/paragraph-props'
import { doAction } from '../document/history-actions'
import type { DrawingMode, PagePress } from '../document/page-object'
import { PdfAlignment, PdfFieldFlag } from '../module/pdf-codes'
import { buttonWidth, drawCells, drawListButton, drawScrollBar, drawUpright } from './field-appearance'
import { CPdfField } from './field'
import {
  createContent,
  fillContent,
  layOutContent,
  placeContent,
  restyleContent,
  selectedPart,
  textLookOf,
  textOfContent,
  withPlainLineEnds,
  type CPdfFieldContent,
  type TextLook,
} from './field-content'
import { FormAction } from './field-dfh'
import { FieldInput } from './field-input'
import { widgetFields } from './field-props'
import { fitFontSize } from './fit-font-size'
import { maskOf } from './text-mask'
import { getBorderWidths } from './widget-geometry'

/** Where the text of a field may stand in its upright box, in mm. */
export interface TextRoom {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** What comes in for a part of the written text, in UTF-16 units. */
export interface TextChange {
  readonly start: number
  readonly end: number
  readonly change: string
}

/** A field that people write in. */
export abstract class WrittenField extends CPdfField {
  /** Made when the engine first draws the field, or somebody writes in it. */
  private content: CPdfFieldContent | undefined = undefined
  /** What stands there, and how it looks. */
  private filled: { text: string; look: TextLook } | undefined = undefined
  /** Where the text begins in its room while somebody writes, in mm. */
  private offset: Point | undefined = undefined
  /** Of lines that have no place in the field: how high all of them are, and what stands above those that are seen. */
  private hidden: { readonly height: number; readonly above: number } | undefined = undefined
  /** A finger moves the lines. */
  private pulled: { readonly from: Point; readonly offset: Point } | undefined = undefined
  private selecting: PointerSelection | undefined = undefined
  private isHeldByFinger = false
  /** All that is done until the field is left is one undo step. */
  heldStep: object | undefined = undefined
  readonly input = new FieldInput(this)

  get text(): CPdfFieldContent | undefined {
    return this.content
  }

  getParagraphs(): readonly CParagraph[] {
    return this.content ? paragraphsOf(this.content) : []
  }

  // What it says

  /** The value as people read it. */
  abstract get valueText(): string

  /** What is written, or was last. */
  get writtenText(): string {
    return this.props.typed ?? this.valueText
  }

  get isPassword(): boolean {
    return false
  }

  get isMultiline(): boolean {
    return false
  }

  /** 0 without a limit. */
  get maxCharacters(): number {
    return 0
  }

  private get shownText(): string {
    const { formatted } = this.fieldData
    const text = this.isActive || formatted === undefined ? this.writtenText : formatted
    return this.isPassword ? maskOf(text) : text
  }

  // Layout

  private get comb(): number {
    return this.hasFlag(PdfFieldFlag.Comb) && !this.isMultiline && !this.isPassword ? this.maxCharacters : 0
  }

  protected get room(): TextRoom {
    const { width, height } = this.box
    const { left, top, bottom } = getBorderWidths(this.props)
    const beside = (this.comb > 0 ? 0 : 2 * left) * millimetresPerPoint
    const above = (this.isMultiline ? 2.5 * top : top) * millimetresPerPoint
    return {
      ...{ x: beside, y: above, width: Math.max(width - 2 * beside, 0) },
      height: Math.max(height - above - bottom * millimetresPerPoint, 0),
    }
  }

  override get textForm(): TextForm | undefined {
    const { comb } = this
    if (comb === 0) return undefined
    const { alignment } = this.props
    const pdfAlignment =
      alignment === PdfAlignment.Right ? Jc.Right : alignment === PdfAlignment.Center ? Jc.Center : Jc.Left
    const cellWidth = this.room.width / comb
    return {
      ...{ maxCharacters: 0, isComb: true, trimToLimit() {} },
      comb: { borderWidth: 0, cellWidth, maxCharacters: comb, pdfAlignment, alwaysCentred: true },
    }
  }

  protected override layOutContent(): void {
    const { props, room, isMultiline, shownText: text } = this
    const content = (this.content ??= createContent(this))
    const { fontSize = usualSize } = props
    const size = fontSize > 0 ? fontSize : (this.filled?.look.run.FontSize ?? usualSize)
    const look = this.lookAt(size)
    this.fill(content, text, look)
    let measured = layOutContent(content, isMultiline ? room.width : undefined)
    if (fontSize === 0 && text !== '') {
      const fitting = fitFontSize(size, measured, room, isMultiline, tried => {
        this.fill(content, text, this.lookAt(tried))
        return layOutContent(content, isMultiline ? room.width : undefined)
      })
      this.fill(content, text, this.lookAt(fitting))
      measured = layOutContent(content, isMultiline ? room.width : undefined)
    }
    this.place(content, measured)
    const { viewPort } = this.page ?? {}
    // Until somebody goes on writing, the cursor may be out of sight.
    if (this.pulled) viewPort?.setCaret(undefined)
    else if (this.isActive && this.takesTexts) updateCaretDisplay({ viewPort, textContent: content })
  }

  private lookAt(size: number): TextLook {
    const isRed = !this.isActive && this.fieldData.isFormattedRed === true
    return textLookOf(this.props, size, isRed ? red : undefined)
  }

  private fill(content: CPdfFieldContent, text: string, look: TextLook): void {
    const { filled } = this
    if (filled?.text !== text || filled.look.alignment !== look.alignment) {
      fillContent(content, text, look)
      this.page?.document?.editor?.needFonts(paragraphsOf(content))
    } else if (!filled.look.run.isEqual(look.run)) restyleContent(content, look)
    else return
    this.filled = { text, look }
  }

  /** Puts the text where it belongs, so that the cursor is in sight. */
  private place(content: CPdfFieldContent, measured: { readonly width: number; readonly height: number }): void {
    const { room, isMultiline, isActive } = this
    const [across, down] = [room.width - measured.width, room.height - measured.height]
    const [first] = paragraphsOf(content)
    const isRightToLeft = first !== undefined && compiledProps(first).ParaPr.Bidi === true
    const cursor = isActive && !this.pulled ? refreshCursorPosition(content, { keepsRealX: true }) : undefined
    // A text that is too long shows its beginning, unless somebody is elsewhere in it.
    const usual = { x: across < 0 && isRightToLeft ? across : 0, y: 0 }
    const { x, y } = isActive ? (this.offset ?? usual) : usual
    const offset = {
      x: across < 0 ? inSight(x, cursor?.x, 0, room.width, across) : across * this.shareBeforeText(isRightToLeft),
      y: !isMultiline ? down / 2 : down < 0 ? inSight(y, cursor?.y, cursor?.height, room.height, down) : 0,
    }
    this.offset = isActive ? offset : undefined
    this.hidden = isActive && isMultiline && down < 0 ? { height: measured.height, above: -offset.y } : undefined
    placeContent(content, room.x + offset.x, room.y + offset.y, this.box.toPage)
  }

  /** So much of the free room is to the left of a line. */
  private shareBeforeText(isRightToLeft: boolean): number {
    const { alignment = PdfAlignment.Left } = this.props
    if (alignment === PdfAlignment.Center) return 0.5
    return alignment === PdfAlignment.Right || isRightToLeft ? 1 : 0
  }

  protected override get isAsInFile(): boolean {
    return !this.isActive && super.isAsInFile
  }

  protected override paintContent(renderer: RendererBase): void {
    if (!this.content) this.layOutContent()
    if (this.comb > 1) drawCells(this, renderer, this.comb)
    const { content } = this
    if (content && this.shownText !== '') drawUpright(this, renderer, () => drawOwnPage(content, 0, renderer))
    if (this.hidden) drawScrollBar(this, renderer, this.hidden)
  }

  /** What opens a list or a calendar stands at the end of the field. */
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

  // Writing

  override press(press: PagePress): void {
    if (!this.isActive) return super.press(press)
    this.isHeldByFinger = press.isFinger && !press.isResting
    // A finger that rests there selects the word.
    this.selectFrom(press, press.isResting ? 2 : press.presses, press.extend)
  }

  /** A finger moves the lines while there are more than the field shows. */
  get isMovable(): boolean {
    return this.hidden !== undefined
  }

  private pull({ x, y }: Point): void {
    const toBox = this.box.toPage.inverse()
    const down = toBox?.mapY(x * millimetresPerPoint, y * millimetresPerPoint) ?? 0
    const { from, offset } = (this.pulled ??= { from: { x: 0, y: down }, offset: this.offset ?? { x: 0, y: 0 } })
    this.offset = { x: offset.x, y: offset.y + down - from.y }
    this.onChanged()
    this.page?.document?.showChanges()
  }

  private selectFrom({ x, y }: Point, presses: number, extend = false): void {
    const { content } = this
    if (!content) return
    this.selecting = new PointerSelection(content)
    this.selecting.press(x * millimetresPerPoint, y * millimetresPerPoint, 0, { presses, extend })
    this.showCursor()
  }

  override drag(point: Point): void {
    if (!this.selecting) return super.drag(point)
    if (this.isMovable && this.isHeldByFinger) return this.pull(point)
    const { x, y } = point
    this.selecting.move(x * millimetresPerPoint, y * millimetresPerPoint, 0)
    this.showCursor()
  }

  override release(point: Point, isInside: boolean): void {
    const { selecting, pulled } = this
    this.selecting = this.pulled = undefined
    if (pulled) return
    if (selecting && this.content) this.content.selection.isInProgress = false
    super.release(point, isInside)
  }

  /** The cursor goes there. */
  putCursor(point: Point): void {
    const { content } = this
    if (!content) return
    this.selectFrom(point, 1)
    this.selecting = undefined
    content.selection.isInProgress = false
  }

  showCursor(): void {
    const { content } = this
    if (!content || !this.isActive || !this.takesTexts) return
    this.onChanged()
    updateCaretDisplay({ viewPort: this.page?.viewPort, textContent: content })
  }

  override activate(): void {
    this.heldStep = {}
    super.activate()
    if (this.content) moveCursorToStart(this.content)
    this.layOut()
    this.showCursor()
  }

  /** What is written, as the keyboard sees it. */
  get visibleText(): string {
    return this.isPassword ? maskOf(this.writtenText) : this.writtenText
  }

  /** Where something is selected in that, in UTF-16 units. */
  get selectedPart(): readonly [start: number, end: number] {
    return this.content ? selectedPart(this.content) : [0, 0]
  }

  get selectedText(): string {
    return !this.content || this.isPassword ? '' : (getSelectedText(this.content) ?? '')
  }

  override remove(): void {
    this.input.removeBeside(-1)
  }

  selectAll(): boolean {
    if (!this.content) return false
    selectAll(this.content)
    this.showCursor()
    return true
  }

  /** It takes texts, and not only what is chosen. */
  get takesTexts(): boolean {
    return this.isFillable
  }

  /** Some fields take no more than they show. */
  private hasRoomFor(text: string): boolean {
    const { props, room, isMultiline } = this
    if (!props.fontSize) return true
    const content = createContent(this)
    fillContent(content, text, this.lookAt(props.fontSize))
    const { width, height } = layOutContent(content, isMultiline ? room.width : undefined)
    return isMultiline ? height <= room.height : width <= room.width
  }

  /** What comes in between two places of the visible text. Undefined when nothing may, and the text stays as it is. */
  accept(from: number, to: number, text: string): TextChange | undefined {
    const { writtenText, form, maxCharacters, isPassword } = this
    if (!this.takesTexts) return undefined
    const allowed = this.isMultiline ? withPlainLineEnds(text) : text.replaceAll(/[\r\n\t]+/g, ' ')
    const [start, end] = isPassword
      ? ([from, to].map(signs => Array.from(writtenText).slice(0, signs).join('').length) as [number, number])
      : [from, to]
    const kept = writtenText.slice(0, start) + writtenText.slice(end)
    const change = maxCharacters > 0 ? cutToLimit(allowed, maxCharacters - countOf(kept)) : allowed
    if (change === '' && text !== '') return undefined
    const next = writtenText.slice(0, start) + change + writtenText.slice(end)
    if (change !== '' && this.hasFlag(PdfFieldFlag.DoNotScroll) && !this.hasRoomFor(next)) return undefined
    return form ? form.checkKeystroke(this, { start, end, change }) : { start, end, change }
  }

  /** A keyboard may lie over it, or the pages have been moved since. */
  private scrollToCursor(): void {
    const { content, page } = this
    const cursor = content && refreshCursorPosition(content, { keepsRealX: true })
    const { transform } = content ?? {}
    if (!page || !cursor || !transform) return
    const ends = [cursor.y, cursor.y + cursor.height].map(y => ({
      x: transform.mapX(cursor.x, y) / millimetresPerPoint,
      y: transform.mapY(cursor.x, y) / millimetresPerPoint,
    }))
    const [across, down] = [ends.map(({ x }) => x), ends.map(({ y }) => y)]
    page.document?.editor?.viewer.showArea(page, {
      ...{ left: Math.min(...across), right: Math.max(...across) },
      ...{ top: Math.min(...down), bottom: Math.max(...down) },
    })
  }

  /** Does something with the text. Part of the step that ends when the field is left. */
  write(step: () => void, next: string): boolean {
    const { document } = this.page ?? {}
    if (!document) return false
    const { heldStep } = history
    history.heldStep = this.heldStep
    const run = (): true => {
      runWithoutHistory(step)
      const { filled, content } = this
      if (filled && content) filled.text = textOfContent(content)
      widgetFields.typed.set(this, next)
      return true
    }
    try {
      const isDone = doAction(document, FormAction.Fill, run, { effect: 'fillForm', objects: [this] })
      if (isDone) this.scrollToCursor()
      return isDone
    } finally {
      history.heldStep = heldStep
    }
  }
}

const usualSize = 12
const red = [1, 0, 0]
const countOf = (text: string): number => TextFormCharCounter.count(Array.from(text, sign => sign.codePointAt(0)!))
const cutToLimit = (text: string, most: number): string =>
  String.fromCodePoint(
    ...TextFormCharCounter.cut(
      Array.from(text, sign => sign.codePointAt(0)!),
      Math.max(most, 0),
    ),
  )

/**
 * Where a text begins, moved by as little as it takes to bring a part of it into sight; without one it stays. `free` is below 0: the text is
 * longer than its room.
 */
function inSight(begin: number, from: number | undefined, length = 0, room: number, free: number): number {
  const wanted = from === undefined ? begin : Math.max(Math.min(begin, room - from - length), -from)
  return Math.max(Math.min(wanted, 0), free)
}
