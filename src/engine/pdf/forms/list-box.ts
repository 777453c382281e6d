/*
 * Lays out and paints the options of a list as one column of paragraphs, one for each option, so
 * that an option's index also finds its row. Layout refills the text only after a change, then
 * settles the scroll distance and places the column. Painting, hit testing and dragging all work
 * with these rows and the shared scroll distance, in mm, so the layout has to come before rows are
 * measured.
 */
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { drawColumn } from '../../word/blocks/container-drawing'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { PdfFieldType } from '../module/pdf-codes'
import { CPdfField } from './field'
import { drawScrollBar, drawUpright } from './field-appearance'
import {
  createContent,
  fillContent,
  layOutContent,
  lineEnd,
  placeContent,
  textLookOf,
  type CPdfFieldContent,
} from './field-content'
import { FieldDFH } from './field-dfh'
import { chosenIndexes } from './field-options'
import { getBorderWidths } from './widget-geometry'

/**
 * Font size for fields that give none or 0.
 */
const usualSize = 12

/** A field that shows its options. One or several can be chosen. */
export class CPdfListBox extends CPdfField {
  readonly classNumber = FieldDFH.ListBox
  readonly type = PdfFieldType.ListBox
  private content: CPdfFieldContent | undefined = undefined
  /**
   * The props and options that the content was last filled with, compared by identity in
   * `isSameState`.
   */
  private filled: object | undefined = undefined
  /** Distance by which the options are scrolled up, in mm. */
  private scroll = 0
  /**
   * Start of the current drag, with the scroll distance at that time. Undefined while the options
   * aren't being dragged.
   */
  private dragged: { readonly from: Point; readonly scroll: number } | undefined = undefined

  getParagraphs(): readonly CParagraph[] {
    return this.content ? paragraphsOf(this.content) : []
  }

  get shownText(): string {
    const { options = [] } = this.fieldData
    return options.map(({ text = '' }) => text).join(lineEnd)
  }

  override get valueText(): string {
    const { options = [] } = this.fieldData
    return chosenIndexes(this.fieldData)
      .map(index => options[index]?.text ?? '')
      .join(lineEnd)
  }

  private get inset(): number {
    return getBorderWidths(this.props).left * millimetresPerPoint
  }

  /**
   * Height left for the options between the borders. It is 0 if the borders take up the whole box.
   */
  private get height(): number {
    return Math.max(this.box.height - 2 * this.inset, 0)
  }

  protected override layOutContent(): void {
    const { props, fieldData } = this
    const { options = [] } = fieldData
    const content = (this.content ??= createContent(this))
    const state = [props, options] as const
    if (!isSameState(this.filled, state)) {
      const look = textLookOf(props, props.fontSize || usualSize)
      fillContent(content, this.shownText, look)
      this.filled = state
      this.page?.document?.editor?.needFonts(this.getParagraphs())
    }
    const { height } = layOutContent(content)
    const [first] = chosenIndexes(fieldData)
    // An active field keeps the distance that the user scrolled to. Otherwise each layout would
    // jump back to the position from the props.
    if (!this.isActive) this.scroll = this.scrollFor(props.topIndex ?? 0, first)
    // Options 50 mm high in a space of 20 mm can scroll from 0 to 30 mm. If all of them fit, the
    // distance is 0.
    this.scroll = Math.max(Math.min(this.scroll, height - this.height), 0)
    placeContent(content, 2 * this.inset, this.inset - this.scroll, this.box.toPage)
  }

  /**
   * Returns the scroll distance at which the chosen option is visible and the option `top` is the first one, if both
   * are possible.
   */
  private scrollFor(top: number, chosen: number | undefined): number {
    const { top: start } = this.rowAt(top)
    if (chosen === undefined) return start
    const row = this.rowAt(chosen)
    // With rows of 5 mm and a height of 20 mm, `top` 0 and option 6 (30 to 35 mm) give 15, so the
    // chosen row is the last one visible. The outer `max` favours the row's bottom edge.
    return Math.max(Math.min(start, row.top), row.bottom - this.height)
  }

  /**
   * Gives the edges of a row before scrolling. An index without a paragraph, such as -1 for an
   * empty list, gives a row of no height at 0.
   */
  private rowAt(index: number): { readonly top: number; readonly bottom: number } {
    const { top, bottom } = paragraphsOf(this.content ?? { content: [] })[index]?.getPartBounds(0) ?? {
      top: 0,
      bottom: 0,
    }
    return { top, bottom }
  }

  protected paintContent(renderer: RendererBase): void {
    if (!this.content) this.layOutContent()
    const { content, fieldData, box, inset, scroll } = this
    if (!content || !fieldData.options?.length) return
    drawUpright(this, renderer, () => {
      // The marks of the chosen rows are painted first, so that the text is drawn over them.
      renderer.setBrushColor(153, 193, 218, 255)
      for (const index of chosenIndexes(fieldData)) {
        const { top, bottom } = this.rowAt(index)
        renderer.fillRect(inset, inset + top - scroll, box.width - 2 * inset, bottom - top)
      }
      drawColumn(content, 0, renderer)
    })
    const { bottom: height } = this.rowAt(fieldData.options.length - 1)
    if (this.isActive && height > this.height) drawScrollBar(this, renderer, { height, above: scroll })
  }

  protected override get isAsInFile(): boolean {
    return !this.isActive && super.isAsInFile
  }

  /** Returns the index of the option at a point, or undefined if there is none. */
  optionAt(point: Point): number | undefined {
    this.layOutContent()
    const y = this.heightOf(point)
    const index = (this.fieldData.options ?? []).findIndex((_option, row) => {
      const { top, bottom } = this.rowAt(row)
      // The bottom edge is excluded, so a point between two rows belongs to the lower one only.
      return y >= top && y < bottom
    })
    return index < 0 ? undefined : index
  }

  /** Returns how far a point of the page is below the top of the options, in mm. */
  private heightOf({ x, y }: Point): number {
    const toBox = this.box.toPage.inverse()
    const [across, down] = [x * millimetresPerPoint, y * millimetresPerPoint]
    return (toBox?.mapY(across, down) ?? 0) - this.inset + this.scroll
  }

  /** Whether a finger can scroll the options, because the field can't show all of them. */
  get isMovable(): boolean {
    const last = this.rowAt((this.fieldData.options?.length ?? 0) - 1)
    return last.bottom > this.height
  }

  override drag(point: Point): void {
    if (this.drawing) return super.drag(point)
    // Only the first call stores the start; later calls measure from it.
    this.dragged ??= { from: point, scroll: this.scroll }
    const { from, scroll } = this.dragged
    // Both heights include the current scroll distance, which cancels out. From a scroll of 10 mm,
    // dragging from 8 up to 3 gives 15. The next layout limits the result.
    this.scroll = scroll + this.heightOf(from) - this.heightOf(point)
    this.onChanged()
    this.page?.document?.showChanges()
  }

  override release(point: Point, isInside: boolean): void {
    const { dragged } = this
    this.dragged = undefined
    // A drag that scrolled the options is not passed on, so the base class doesn't handle its end
    // as an ordinary release.
    if (!dragged) super.release(point, isInside)
  }
}

/**
 * Compares by identity, so props or options must be replaced, not changed in place, for the text
 * to be filled again.
 */
const isSameState = (one: object | undefined, other: readonly unknown[]): boolean =>
  Array.isArray(one) && other.every((part, index) => part === one[index])

registerObjectClass(FieldDFH.ListBox, id => new CPdfListBox(undefined, undefined, id))
