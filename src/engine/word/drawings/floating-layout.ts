import type { Point } from '../../common/graphics/matrix-2d'
import type { CBlockContainer } from '../blocks/block-container'
import type { PageFrame } from '../blocks/container-owner'
import type { AreaStart } from '../blocks/container-column'
import type { Document } from '../document/document'
import type { DrawingPlaces } from '../document/document-drawings'
import { firstColumnOf, type ColumnRecord } from '../layout/page-records'
import type { BlockElement } from '../text/block-element'
import { moveToPoint } from '../text/floating/drawing-moves'
import type { AnchorLayout, Obstacle } from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { LineInterval, ParagraphContainer } from '../text/item-contract'
import type { Bounds } from '../text/layout/layout-records'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { positionTolerance } from '../text/props/text-constants'
import type { CRunElement } from '../text/run/run-element'
import { placeBodyDrawings } from './body-drawings'
import { placeFloating, putOnPage, type PageBox } from './drawing-placement'
import { firstLinesIn, isOutside, ownTopOf } from './first-lines'
import { placeKey, PageDrawingLists } from './page-drawing-lists'
import { updateRelativeSize } from './relative-sizes'
import { SeparateTexts } from './separate-texts'
import { isInTable } from './table-wraps'
import { collectWrapRanges, type WrapObject } from './wrap-ranges'

const noIntervals: readonly LineInterval[] = []

/** Tracks where the drawings of a document are on its pages and how much room they leave for the text. */
export class FloatingLayout implements DrawingPlaces {
  readonly document: Document
  readonly texts = new SeparateTexts(this)
  /** Drawings by page index. Pages without drawings have no entry. */
  readonly pages: PageDrawingLists[] = []
  /** Index of the last page that the current layout has begun. */
  private begun = -1
  /** Reference positions that floating drawings were last placed by. */
  private readonly anchors = new WeakMap<CParagraphDrawing, AnchorLayout>()
  /** Places of drawings that the user is moving, in mm. */
  readonly draggedPlaces = new Map<CParagraphDrawing, { readonly x: number; readonly y: number }>()

  constructor(document: Document) {
    this.document = document
  }

  /** Returns the record of a page and creates it if necessary. */
  listsOf(page: number): PageDrawingLists {
    return (this.pages[page] ??= new PageDrawingLists())
  }

  getAnchorLayout(drawing: CParagraphDrawing): AnchorLayout | undefined {
    return this.anchors.get(drawing)
  }

  pageBoxOf(page: number): PageBox {
    const { document } = this
    const { xLimit, yLimit } = document.getPageFrame(page)
    return {
      page: { left: 0, top: 0, right: xLimit, bottom: yLimit },
      text: boundsOf(document.getContentFrame(page)),
      isEven: document.isEvenPage(page),
    }
  }

  /** Places a floating drawing according to its position settings. It may have to avoid the `others` on the page. */
  place(drawing: CParagraphDrawing, anchor: AnchorLayout, box: PageBox, others: readonly Obstacle[] = []): Point {
    if (this.texts.isPlaced(drawing)) {
      putOnPage(drawing, drawing, anchor.page)
      return drawing
    }
    updateRelativeSize(drawing, box)
    const place = this.draggedPlaces.get(drawing) ?? placeFloating(drawing, anchor, box.page, others)
    this.anchors.set(drawing, anchor)
    putOnPage(drawing, place, anchor.page)
    return place
  }

  /**
   * Stores the place that the user has given a floating drawing, in mm on its page, or in the text box or rotated cell
   * that contains it.
   */
  moveTo(drawing: CParagraphDrawing, { x, y }: Point, directions: Parameters<typeof moveToPoint>[5]): void {
    const anchor = this.anchors.get(drawing)
    if (!anchor) return
    const box = drawing.drawingTransform ? anchor.text : this.pageBoxOf(anchor.page).page
    moveToPoint(drawing, x, y, anchor, box, directions)
  }

  // Queries for the layout of lines

  isBesideText(page: number): boolean {
    if (this.texts.isBeside) return true
    const lists = this.pages[page]
    if (!lists) return false
    return lists.hadWraps || lists.wraps.length + lists.headerWraps.length + lists.refused.size > 0
  }

  getIntervals(
    line: Bounds,
    page: number,
    container: CBlockContainer,
    ignored?: readonly ParagraphContainer[],
  ): readonly LineInterval[] {
    const separate = this.texts.around(container)
    if (separate) return collectWrapRanges(this.texts.getWraps(separate).filter(isBeside(container)), line)
    const lists = this.pages[page]
    if (!lists || (lists.wraps.length === 0 && lists.headerWraps.length === 0)) return noIntervals
    if (line.top <= lists.freeTop + positionTolerance && this.isInFirstColumn(line, page)) return noIntervals
    const wraps = lists.wraps.filter(isBeside(container))
    const others = ignored ? wraps.filter(wrap => !isWithin(wrap, ignored)) : wraps
    return collectWrapRanges([...others, ...lists.headerWraps], line)
  }

  getBottomInCell(text: CBlockContainer, page: number): number {
    const separate = this.texts.around(text)
    const wraps = separate ? this.texts.getWraps(separate) : (this.pages[page]?.wraps ?? [])
    const inside = wraps.filter(wrap => wrap.drawing?.placement.LayoutInCell !== false && isWithin(wrap, [text]))
    return Math.max(...inside.map(({ bottom, distances }) => bottom - distances.bottom))
  }

  refusesLine(drawings: readonly CRunElement[], page: number): boolean {
    const lists = this.pages[page]
    if (!lists || lists.refused.size === 0) return false
    const isRefused = drawings.some(drawing => lists.refused.has(drawing as CParagraphDrawing))
    lists.isEnded ||= isRefused
    return isRefused
  }

  getTablePlace(table: BlockElement, page: number): Point | undefined {
    const wrap = this.pages[page]?.placed.get(table)
    return wrap && { x: wrap.left + wrap.distances.left, y: wrap.top + wrap.distances.top }
  }

  // Queries and notifications for the layout of the body

  refusesTable(element: BlockElement, page: number): boolean {
    const lists = this.pages[page]
    if (!lists?.refused.has(element)) return false
    return (lists.isEnded = true)
  }

  hasDrawings(page: number): boolean {
    const lists = this.pages[page]
    return lists !== undefined && (lists.all.length > 0 || this.isBesideText(page))
  }

  /** Called when drawings on this page and the following ones may have to be placed again. */
  changedFrom(page: number): void {
    this.begun = Math.min(this.begun, page - 1)
  }

  beginPage(page: number): void {
    if (page <= this.begun) return
    this.begun = page
    const headerWraps = this.texts.collectHeaderDrawings(page)
    this.pages[page]?.begin(headerWraps)
  }

  beginColumn({ page, isFirstOnPage }: ColumnRecord, from: AreaStart): void {
    const lists = this.pages[page]
    if (!lists) return
    lists.isEnded = false
    if (isFirstOnPage) lists.freeTop = lists.freeTops.get(placeKey(from)) ?? -Infinity
  }

  endsPage(page: number): boolean {
    return this.pages[page]?.isEnded === true
  }

  private isInFirstColumn({ left }: Bounds, page: number): boolean {
    const { filling, columns } = this.document
    return filling ? filling.isFirstOnPage : left < (columns[firstColumnOf(columns, page)]?.xLimit ?? 0)
  }

  hasNoPlace(column: ColumnRecord): boolean {
    const { page } = column
    const lists = this.pages[page]
    if (!lists || !this.isBesideText(page)) return false
    const lines = firstLinesIn(this.document, column)
    if (column.isFirstOnPage) {
      if (lists.freeTop > -Infinity) return false
      lists.firstTop = Math.max(column.y, ...lines.map(ownTopOf))
    }
    if (lines.length === 0) return false
    return (
      lines.some(({ line }) => this.refusesLine(line.drawings, page)) || lines.every(line => isOutside(line, column))
    )
  }

  placeDrawings(last: number): number | undefined {
    return placeBodyDrawings(this, last)
  }

  dropFrom(count: number): void {
    this.pages.length = Math.min(this.pages.length, count)
    this.begun = Math.min(this.begun, count - 1)
  }
}

/**
 * Returns a function that tells whether the text makes room for an object. Text inside a floating table doesn't make
 * room for that table.
 */
function isBeside(text: CBlockContainer): (wrap: WrapObject) => boolean {
  return ({ table }) => !table || !isInTable(text, table)
}

/** Whether the drawing or table is in one of the texts, directly or nested. */
function isWithin({ drawing, table }: WrapObject, texts: readonly ParagraphContainer[]): boolean {
  const { parent } = drawing?.paragraph ?? table ?? {}
  for (let text = containerOf(parent); text; text = text.outerContainer) if (texts.includes(text)) return true
  return false
}

function boundsOf({ x, y, xLimit, yLimit }: PageFrame): Bounds {
  return { left: x, top: y, right: xLimit, bottom: yLimit }
}
