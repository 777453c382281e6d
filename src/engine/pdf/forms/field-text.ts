import { millimetresPerPoint } from '../../common/base/constants/units'
import { updateCaretDisplay } from '../../common/drawing/shape-text/text-cursor-display'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { refreshCursorPosition } from '../../word/blocks/container-cursor'
import { drawColumn } from '../../word/blocks/container-drawing'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { TextForm } from '../../word/text/item-contract'
import { compiledProps } from '../../word/text/paragraph/compiled-props'
import { Jc } from '../../word/text/props/paragraph-props'
import { PdfAlignment, PdfFieldFlag } from '../module/pdf-codes'
import { drawCells, drawScrollBar, drawUpright } from './field-appearance'
import {
  createContent,
  fillContent,
  layOutContent,
  placeContent,
  restyleContent,
  textLookOf,
  textOfContent,
  type CPdfFieldContent,
  type TextLook,
} from './field-content'
import { fitFontSize } from './fit-font-size'
import { getBorderWidths } from './widget-geometry'
import type { WrittenField } from './written-field'

interface Size {
  readonly width: number
  readonly height: number
}

const usualSize = 12
const red = [1, 0, 0]

/**
 * Layout of the text in a field: its size, its lines, and which of them are visible. Lengths are in mm of the upright
 * box.
 */
export class FieldText {
  private readonly field: WrittenField
  /** The laid-out text. Created when the field is first drawn by the engine or edited. */
  content: CPdfFieldContent | undefined = undefined
  /** Text and formatting with which `content` was filled. */
  private filled: { readonly text: string; readonly look: TextLook } | undefined = undefined
  /** Position of the text in its space while it is edited. */
  private offset: Point | undefined = undefined
  /**
   * Height of all lines, and height of those above the visible part. Undefined unless the field is being edited and has
   * more lines than it can show.
   */
  private hidden: { readonly height: number; readonly above: number } | undefined = undefined
  /** Where a finger began to scroll the lines. Undefined if they are not being scrolled. */
  private pulled: { readonly from: number; readonly offset: Point } | undefined = undefined

  constructor(field: WrittenField) {
    this.field = field
  }

  /** Number of cells, with one for each character. 0 if the field has no cells. */
  private get cells(): number {
    const { field } = this
    const hasCells = field.hasFlag(PdfFieldFlag.Comb) && !field.isMultiline && !field.isPassword
    return hasCells ? field.maxCharacters : 0
  }

  private get room(): Size & Point {
    const { cells, field } = this
    const { width, height } = field.box
    const { left, top, bottom } = getBorderWidths(field.props)
    const beside = (cells > 0 ? 0 : 2 * left) * millimetresPerPoint
    const above = (field.isMultiline ? 2.5 * top : top) * millimetresPerPoint
    return {
      x: beside,
      y: above,
      width: Math.max(width - 2 * beside, 0),
      height: Math.max(height - above - bottom * millimetresPerPoint, 0),
    }
  }

  /** Settings for text with a cell for each character. Undefined if the field has no cells. */
  get form(): TextForm | undefined {
    const { cells, room, field } = this
    if (cells === 0) return undefined
    const { alignment } = field.props
    const pdfAlignment =
      alignment === PdfAlignment.Right ? Jc.Right : alignment === PdfAlignment.Center ? Jc.Center : Jc.Left
    const comb = { borderWidth: 0, cellWidth: room.width / cells, maxCharacters: cells, pdfAlignment }
    return { maxCharacters: 0, isComb: true, trimToLimit() {}, comb: { ...comb, alwaysCentred: true } }
  }

  // Layout

  layOut(): void {
    const { field } = this
    const { fontSize = usualSize } = field.props
    const text = field.shownText
    const content = (this.content ??= createContent(field))
    const size = fontSize > 0 ? fontSize : (this.filled?.look.run.FontSize ?? usualSize)
    let measured = this.measure(content, text, size)
    if (fontSize === 0 && text !== '') {
      const measure = (tried: number): Size => this.measure(content, text, tried)
      measured = measure(fitFontSize(size, measured, this.room, field.isMultiline, measure))
    }
    this.place(content, measured)
    const { viewPort } = field.page ?? {}
    // The cursor can be outside of the visible lines until the user types again.
    if (this.pulled) viewPort?.setCaret(undefined)
    else if (field.isActive && field.takesTexts) updateCaretDisplay({ viewPort, textContent: content })
  }

  /** Updates the text and its formatting for a text size in points. Returns the size of the laid-out text. */
  private measure(content: CPdfFieldContent, text: string, size: number): Size {
    const { field, filled } = this
    const look = this.lookAt(size)
    if (filled?.text !== text || filled.look.alignment !== look.alignment) {
      fillContent(content, text, look)
      field.page?.document?.editor?.needFonts(paragraphsOf(content))
    } else if (!filled.look.run.isEqual(look.run)) restyleContent(content, look)
    this.filled = { text, look }
    return this.sizeOf(content)
  }

  private sizeOf(content: CPdfFieldContent): Size {
    return layOutContent(content, this.field.isMultiline ? this.room.width : undefined)
  }

  private lookAt(size: number): TextLook {
    const { props, isActive, fieldData } = this.field
    return textLookOf(props, size, !isActive && fieldData.isFormattedRed ? red : undefined)
  }

  /** Places the text in the field, so that the cursor is visible. */
  private place(content: CPdfFieldContent, measured: Size): void {
    const { room, field } = this
    const { isMultiline, isActive, box } = field
    const [across, down] = [room.width - measured.width, room.height - measured.height]
    const [first] = paragraphsOf(content)
    const isRightToLeft = first !== undefined && compiledProps(first).ParaPr.Bidi === true
    const cursor = isActive && !this.pulled ? refreshCursorPosition(content, { keepsX: true }) : undefined
    // Text that is too long shows its beginning, unless the user is editing another part.
    const usual = { x: across < 0 && isRightToLeft ? across : 0, y: 0 }
    const { x, y } = isActive ? (this.offset ?? usual) : usual
    const offset = {
      x: across < 0 ? inSight(x, cursor?.x, 0, room.width, across) : across * this.shareBeforeText(isRightToLeft),
      y: !isMultiline ? down / 2 : down < 0 ? inSight(y, cursor?.y, cursor?.height, room.height, down) : 0,
    }
    this.offset = isActive ? offset : undefined
    this.hidden = isActive && isMultiline && down < 0 ? { height: measured.height, above: -offset.y } : undefined
    placeContent(content, room.x + offset.x, room.y + offset.y, box.toPage)
  }

  /** Returns the share of the free width that is to the left of a line. */
  private shareBeforeText(isRightToLeft: boolean): number {
    const { alignment = PdfAlignment.Left } = this.field.props
    if (alignment === PdfAlignment.Center) return 0.5
    return alignment === PdfAlignment.Right || isRightToLeft ? 1 : 0
  }

  paint(renderer: RendererBase): void {
    const { field, cells, hidden } = this
    if (!this.content) this.layOut()
    if (cells > 1) drawCells(field, renderer, cells)
    const { content } = this
    if (content && field.shownText !== '') drawUpright(field, renderer, () => drawColumn(content, 0, renderer))
    if (hidden) drawScrollBar(field, renderer, hidden)
  }

  // Editing

  /** Called after the content was edited, when it already matches the text of the field. */
  contentEdited(): void {
    const { filled, content } = this
    if (filled && content) this.filled = { ...filled, text: textOfContent(content) }
  }

  /** Whether a different text would be completely visible. Cells and single characters always have enough room. */
  hasRoomFor(text: string): boolean {
    const { room, field } = this
    const { fontSize = usualSize } = field.props
    if (fontSize === 0 || this.cells > 0 || Array.from(text).length < 2) return true
    const content = createContent(field)
    fillContent(content, text, this.lookAt(fontSize))
    const { width, height } = this.sizeOf(content)
    return field.isMultiline ? height <= room.height : width <= room.width
  }

  /** Whether the field is being edited and has more lines than it can show. */
  get isTooLong(): boolean {
    return this.hidden !== undefined
  }

  /** Scrolls the lines with a finger, which is now at this point of the page. */
  pull({ x, y }: Point): void {
    const toBox = this.field.box.toPage.inverse()
    const down = toBox?.mapY(x * millimetresPerPoint, y * millimetresPerPoint) ?? 0
    const { from, offset } = (this.pulled ??= { from: down, offset: this.offset ?? { x: 0, y: 0 } })
    this.offset = { x: offset.x, y: offset.y + down - from }
  }

  /** Ends scrolling with a finger. Returns whether the lines were moved. */
  endPull(): boolean {
    const isPulled = this.pulled !== undefined
    this.pulled = undefined
    return isPulled
  }

  /** Scrolls the page to the cursor, which may be covered by a keyboard or outside of the visible part. */
  scrollToCursor(): void {
    const { content, field } = this
    const { page } = field
    const cursor = content && refreshCursorPosition(content, { keepsX: true })
    if (!page || !cursor) return
    page.document?.editor?.viewer.showCursor({ ...cursor, width: 0, page: page.index }, content.transform)
  }
}

/**
 * Returns where a text begins if it is moved as little as possible to make a part of it visible. The part is `length`
 * long and begins at `from`; if `from` is undefined, the text isn't moved. `free` is the room minus the length of the
 * whole text, which is negative.
 */
function inSight(begin: number, from: number | undefined, length = 0, room: number, free: number): number {
  const visibleBegin = from === undefined ? begin : Math.max(Math.min(begin, room - from - length), -from)
  return Math.max(Math.min(visibleBegin, 0), free)
}
