/*
 * Builds a sheet of sample paragraphs with fields, a bookmark and a box that text flows around.
 * FieldSheet leaves paragraphs and text layout to TextSheet, and adds the answers that fields ask
 * of their document and the free intervals beside the box. The position of the box is kept both in
 * the drawing and in its graphic, and moveBox sets the two together. After a move, the sheet has
 * to be laid out and drawn again, which moveBox leaves to its caller.
 */
import { objectRegistry } from '../../../engine/common/base/object-registry'
import type { RendererBase } from '../../../engine/common/graphics/renderer-base'
import { CSimpleField } from '../../../engine/word/text/containers/simple-field'
import { createFieldRuns } from '../../../engine/word/text/fields/field-char'
import {
  registerFieldDocument,
  type DocumentPart,
  type FieldDocument,
  type PageNumberInfo,
} from '../../../engine/word/text/fields/field-document'
import { FieldManager } from '../../../engine/word/text/fields/field-manager'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import type { AnchoredGraphic } from '../../../engine/word/text/floating/anchored-graphic'
import { moveToPoint } from '../../../engine/word/text/floating/drawing-moves'
import { getOuterBounds } from '../../../engine/word/text/floating/drawing-room'
import { CFloatingTableWrap, type CWrapInterval } from '../../../engine/word/text/floating/floating-table-wrap'
import {
  CDrawingPlacement,
  CParagraphDrawing,
  DrawingType,
  WrapKind,
} from '../../../engine/word/text/floating/paragraph-drawing'
import type { LineInterval } from '../../../engine/word/text/item-contract'
import type { Bounds } from '../../../engine/word/text/layout/layout-records'
import { BookmarkManager } from '../../../engine/word/text/marks/bookmark-manager'
import { CParagraphBookmark } from '../../../engine/word/text/marks/bookmark-mark'
import { CCommentsManager } from '../../../engine/word/text/marks/comments-manager'
import type { CDocElementBase } from '../../../engine/word/text/paragraph/doc-element-base'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { margin, TextSheet } from './text-sheet'

/**
 * One object stands for the whole sheet, so every caller of getPart gets the same part.
 */
const body: DocumentPart = { kind: 'body' }
const pr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 11 }).share()

/** Coloured box that is used as a drawing. */
class SampleBox implements AnchoredGraphic {
  readonly id = objectRegistry.newId()
  readonly extX = 26
  readonly extY = 18
  readonly rot = 0
  private x = 0
  private y = 0

  /**
   * The box is never rotated, so position and size are enough: at (36, 84) it reaches to (62,
   * 102).
   */
  get bounds(): Bounds {
    return { left: this.x, top: this.y, right: this.x + this.extX, bottom: this.y + this.extY }
  }

  moveTo(x: number, y: number): void {
    this.x = x
    this.y = y
  }

  /**
   * The copy has an id of its own and starts at (0, 0), so it must be moved to its place
   * afterwards.
   */
  copy(): SampleBox {
    return new SampleBox()
  }

  /**
   * Size and colour are fixed, so there is nothing to calculate.
   */
  recalculate(): void {}

  draw(renderer: RendererBase): void {
    renderer.setBrushColor(68, 105, 149, 255)
    renderer.fillRect(this.x, this.y, this.extX, this.extY)
  }
}

/** Text with fields, a caption, a reference and a movable box. */
export class FieldSheet extends TextSheet implements FieldDocument {
  readonly otherParagraphs: readonly CParagraph[] = []
  /**
   * These managers are created right after the constructor of TextSheet returns and before the
   * rest of the constructor below. They exist when the sheet is registered, but the constructor of
   * TextSheet can't use them.
   */
  readonly bookmarks = new BookmarkManager(this)
  readonly fields = new FieldManager(this)
  readonly comments = new CCommentsManager(this)
  readonly drawing = new CParagraphDrawing()

  constructor(width: number) {
    super(width)
    // The sheet is registered before the first field is created.
    registerFieldDocument(this)
    this.add({}, ['Text that corrects itself', { Bold: true, FontSize: 15 }])
    this.add({}, [''])
    const dated = this.add({}, ['Today is '])
    // The text in brackets is the result that the field shows until it is updated.
    dated.fill(createFieldRuns('DATE \\@ "dddd, d MMMM yyyy"', { result: '(a date)', pr }))
    const caption = this.add({}, [''])
    // Both marks have the same id and name, which makes them a pair. They enclose "Figure " and
    // the number but not ": a box", so the reference below can become "Figure 1".
    const mark = (isStart: boolean) => new CParagraphBookmark({ bookmarkId: '1', name: 'Figure', isStart })
    const number = new CSimpleField('SEQ figure').fill([createTextRun('?', pr)])
    caption.fill([mark(true), createTextRun('Figure ', pr), number, mark(false), createTextRun(': a box', pr)])
    const reference = this.add({}, ['As one can see in '])
    reference.fill([
      ...createFieldRuns('REF Figure', { result: '(a reference)', pr }),
      createTextRun(', boxes are blue.', pr),
    ])
    const text = 'Text flows around the box, which can be dragged wherever it is wanted. '
    // The sentence is repeated to get a paragraph of several lines that can flow around the box.
    this.add({}, [text.repeat(6)])
    this.drawing.graphic = new SampleBox()
    this.drawing.placement = new CDrawingPlacement({
      DrawingType: DrawingType.Anchor,
      WrapKind: WrapKind.Square,
      DistL: 2,
      DistR: 2,
      DistT: 1,
      DistB: 1,
    }).share()
    // This comes last because it needs the graphic and the placement, and reports a change to the
    // paragraphs added above.
    this.moveBox(36, 84)
  }

  /** Moves the upper left corner of the box to a point, in mm. */
  moveBox(x: number, y: number): void {
    const { width, height, drawing } = this
    // The page counts as at least 180 mm high, so the box has room to move below a short text.
    const page = { left: 0, top: 0, right: width, bottom: Math.max(height, 180) }
    const text = { left: margin, top: margin, right: width - margin, bottom: page.bottom - margin }
    // Line, paragraph and column all start at the margin, so the place of the box does not depend
    // on the paragraph in which it is anchored.
    const anchor = { page: 0, isEvenPage: false, x: margin, lineTop: margin, paragraphTop: margin, column: text, text }
    moveToPoint(drawing, x, y, anchor, page)
    drawing.graphic?.moveTo(drawing.x, drawing.y, 0)
    // The text is the same, but the room beside the box is not. Any paragraph can be affected, so
    // all are told to give up their old layout.
    for (const paragraph of this.paragraphs) paragraph.onContentChanged()
  }

  /**
   * Returns the parts of a band that the box leaves free for text. The block uses the outer bounds
   * of the drawing, so no further horizontal distance is added.
   */
  override getFloatIntervals(band: Bounds): readonly LineInterval[] {
    const { left: x, top: y, right, bottom } = getOuterBounds(this.drawing)
    const block = {
      id: this.drawing.id,
      lastPage: 0,
      x,
      y,
      width: right - x,
      height: bottom - y,
      horizontalDistance: 0,
    }
    const limits = { innerTop: band.top, innerBottom: band.bottom, leftLimit: band.left, rightLimit: band.right }
    // The list starts empty because the box is the only object that text flows around.
    const intervals: CWrapInterval[] = []
    return new CFloatingTableWrap(block).getWrapIntervals({ ...band, ...limits }, intervals)
  }

  override layOut(): void {
    super.layOut()
    // The sheet must also hold a box that is below the last line: if the box ends at 200 mm, the
    // height is at least 200 plus the margin.
    this.height = Math.max(this.height, getOuterBounds(this.drawing).bottom + margin)
  }

  override draw(renderer: RendererBase): void {
    super.draw(renderer)
    // The box is drawn after the text and so lies above it.
    this.drawing.graphic?.draw(renderer)
  }

  // Methods for fields

  getPart(): DocumentPart {
    return body
  }

  getPageCount(): number {
    return 1
  }

  getPageNumberInfo(page: number): PageNumberInfo {
    // Pages count from 0 here and from 1 for the reader, so page 0 has the number 1.
    return { firstPageNumber: 1, pageNumber: page + 1, sectionIndex: 0 }
  }

  getNoteNumber(): string {
    return ''
  }

  evaluateFormula(): { readonly error: string } {
    // A formula gets an error as its result instead of an exception, so updating the other fields
    // can go on.
    return { error: 'No formulas' }
  }

  /**
   * The sheet has no selection of its own to keep, so these three do nothing.
   */
  selectRange(): void {}
  saveSelection(): undefined {}
  restoreSelection(): void {}

  insertParagraphs(behind: CParagraph, added: readonly CParagraph[]): void {
    // If the paragraph is at index 2, the added ones start at index 3. A paragraph that isn't on
    // the sheet has the index -1, which puts them at the start. The old array stays unchanged, and
    // setParagraphs gets a new one.
    this.setParagraphs(this.paragraphs.toSpliced(this.paragraphs.indexOf(behind) + 1, 0, ...added))
  }

  removeElements(removed: readonly CDocElementBase[]): void {
    // Elements that are not paragraphs of this sheet are ignored.
    this.setParagraphs(this.paragraphs.filter(paragraph => !removed.includes(paragraph)))
  }
}
