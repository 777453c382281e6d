import type { Point } from '../../common/graphics/matrix-2d'
import type { CBlockContainer } from '../blocks/block-container'
import type { FloatingObjects, PageFrame } from '../blocks/container-owner'
import { forgetLayout } from '../blocks/container-layout'
import type { Document } from '../document/document'
import { outermostText } from '../document/document-texts'
import { planColumn } from '../layout/column-plan'
import { firstBeside, firstColumnOf, type ColumnRecord } from '../layout/page-records'
import { NoteOwner } from '../sections/notes/note-content'
import type { AnchorLayout, Obstacle } from '../text/floating/drawing-position'
import { DrawingRelationV } from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { LineInterval, ParagraphContainer } from '../text/item-contract'
import type { Bounds } from '../text/layout/layout-records'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { positionTolerance } from '../text/props/text-constants'
import type { CRunElement } from '../text/run/run-element'
import { drawingsIn, drawingsOfPage, type AnchoredDrawing } from './anchored-drawings'
import { anchorLayoutOf, placeFloating, placeInline, putOnPage, type PageBox } from './drawing-placement'
import { firstLinesIn, isAtTopOfPage, isOutside, ownTopOf } from './first-lines'
import { PageDrawingLists } from './page-drawing-lists'
import { updateRelativeSize } from './relative-sizes'
import { floatingTableWraps, frameWraps, isInTable } from './table-wraps'
import { wrapObjectOf } from './wrap-objects'
import { collectWrapRanges, type WrapObject } from './wrap-ranges'

const noIntervals: readonly LineInterval[] = []

/** Less than this above and below an object is no room for a line, in mm. */
const leastLine = 5
const leastWidth = 6.35

/**
 * Places the drawings of the body while its columns are filled. A column is filled first; what its drawings take from lines that
 * stand already makes the page be filled again, once for each drawing, and the drawing keeps its place then.
 */
export class FloatingLayout implements FloatingObjects {
  private readonly document: Document
  readonly pages: PageDrawingLists[] = []
  /** The last page that the layout under way has begun. */
  private begun = -1
  /** What floating drawings were measured from when they were placed. */
  private readonly anchors = new WeakMap<CParagraphDrawing, AnchorLayout>()
  /** What the text of a header or footer flows around: only what is anchored there. */
  private readonly partWraps = new WeakMap<CBlockContainer, readonly WrapObject[]>()
  /** The text of a header is laid out that has, or had, something beside it. */
  private isPartBeside = false
  /** Where drawings stand that the user is moving. */
  readonly held = new Map<CParagraphDrawing, { readonly x: number; readonly y: number }>()

  constructor(document: Document) {
    this.document = document
  }

  /** The record of a page; those of lower pages are made with it. */
  listsOf(page: number): PageDrawingLists {
    for (let index = this.pages.length; index <= page; index++) this.pages.push(new PageDrawingLists())
    return this.pages[page]!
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
      isEven: document.getPageNumberInfo(page).pageNumber % 2 === 0,
    }
  }

  // What lines ask

  isBesideText(page: number): boolean {
    if (this.isPartBeside) return true
    const lists = this.pages[page]
    return lists !== undefined && (lists.hadWraps || lists.wraps.length + lists.headerWraps.length > 0)
  }

  getIntervals(
    line: Bounds,
    page: number,
    container: CBlockContainer,
    ignored: readonly ParagraphContainer[] = [],
  ): readonly LineInterval[] {
    if (container.isInShape() || isInFootnote(container)) return noIntervals
    if (container.getHeaderFooterKind()) {
      const ofPart = this.partWraps.get(outermostText(container) ?? container)
      return ofPart ? collectWrapRanges(ofPart.filter(isBeside(container)), line) : noIntervals
    }
    const lists = this.pages[page]
    if (!lists || (lists.wraps.length === 0 && lists.headerWraps.length === 0)) return noIntervals
    if (line.top <= lists.freeTop + positionTolerance && this.isInFirstColumn(line, page)) return noIntervals
    let { wraps } = lists
    if (ignored.length > 0) {
      const left = new Set(
        [...lists.placed].flatMap(([drawing, wrap]) => (isWithin(drawing, ignored) ? (wrap ?? []) : [])),
      )
      wraps = wraps.filter(wrap => !left.has(wrap))
    }
    if (lists.tables.length > 0) wraps = wraps.filter(isBeside(container))
    return collectWrapRanges([...wraps, ...lists.headerWraps], line)
  }

  refusesLine(drawings: readonly CRunElement[], page: number): boolean {
    const lists = this.pages[page]
    if (!lists || lists.refused.size === 0) return false
    const isRefused = drawings.some(held => lists.refused.has(held as CParagraphDrawing))
    lists.isEnded ||= isRefused
    return isRefused
  }

  // What the layout of the body says

  hasDrawings(page: number): boolean {
    const lists = this.pages[page]
    return lists !== undefined && (lists.all.length > 0 || this.isBesideText(page))
  }

  /** What stands on the page, and behind it, can be placed elsewhere now. */
  changedFrom(page: number): void {
    this.begun = Math.min(this.begun, page - 1)
  }

  beginPage(page: number): void {
    if (page <= this.begun) return
    this.begun = page
    const headerWraps = this.collectHeaderDrawings(page)
    const lists = this.pages[page]
    if (!lists) return
    lists.hadWraps ||= lists.wraps.length + lists.headerWraps.length > 0
    lists.headerWraps = headerWraps
    lists.wraps = []
    lists.tables = []
    lists.tablePasses = 0
    lists.placed.clear()
    lists.refused.clear()
    lists.atTop.clear()
    lists.freeTop = -Infinity
    lists.clear()
  }

  beginColumn(page: number): void {
    const lists = this.pages[page]
    if (lists) lists.isEnded = false
  }

  endsPage(page: number): boolean {
    return this.pages[page]?.isEnded === true
  }

  private isInFirstColumn({ left }: Bounds, page: number): boolean {
    const { filling, pages } = this.document
    return filling ? filling.isFirstOnPage : left < (pages[firstColumnOf(pages, page)]?.xLimit ?? 0)
  }

  hasNoPlace(column: ColumnRecord): boolean {
    const { page } = column
    const lists = this.pages[page]
    if (!lists || !(this.isBesideText(page) || lists.refused.size > 0)) return false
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

  dropFrom(count: number): void {
    this.pages.length = Math.min(this.pages.length, count)
    this.begun = Math.min(this.begun, count - 1)
  }

  /** Columns up to this one have been filled. Answers the column from which the page has to be filled again. */
  placeDrawings(last: number): number | undefined {
    const { document } = this
    const column = document.pages[last]!
    const { page } = column
    const first = firstBeside(document.pages, last)
    const found: AnchoredDrawing[] = []
    const tables: WrapObject[] = []
    for (let index = first; index <= last; index++) {
      found.push(...drawingsIn(document, index))
      tables.push(...floatingTableWraps(document, index))
    }
    if (found.length === 0 && tables.length === 0 && !this.pages[page]) return undefined
    const lists = this.listsOf(page)
    const again = this.placeFound(lists, found, page, last) ?? this.placeTables(lists, tables, first, last)
    if (again !== undefined) return again
    // Whose line is not here any more, though the page is full, goes on with its line.
    const isFull = planColumn(document, last + 1)?.page !== page
    if (isFull && this.makeRoom(lists, found, first, last)) return first
    if (isFull) lists.hadWraps = false
    lists.clear()
    for (const { drawing } of found) addWithInner(lists, drawing)
    lists.sort()
    return undefined
  }

  /**
   * A page has been filled. The last drawing whose line has gone from it goes along with that, and those before it may have room
   * then. Where no line at all has room, the first one goes on behind what floats there. True when the page has changed by that.
   */
  private makeRoom(lists: PageDrawingLists, found: readonly AnchoredDrawing[], first: number, last: number): boolean {
    const columns = this.document.pages.slice(first, last + 1)
    const isEmpty = columns.every(column => column.isEmpty)
    const here = new Set(found.map(({ drawing }) => drawing))
    const lost = [...lists.placed.keys()].filter(drawing => !here.has(drawing))
    const goesOn = lost.findLast(drawing => lists.placed.get(drawing) && !(isEmpty && lists.atTop.has(drawing)))
    if (goesOn) {
      const wrap = lists.placed.get(goesOn)
      lists.placed.delete(goesOn)
      lists.wraps = lists.wraps.filter(other => other !== wrap)
      lists.refused.add(goesOn)
      return (lists.hadWraps = true)
    }
    if (!isEmpty) {
      for (const drawing of lost) lists.placed.delete(drawing)
      return false
    }
    if (lists.freeTop > -Infinity) return false
    lists.freeTop = lists.firstTop
    lists.refused.clear()
    // Else each page would hold one line.
    if (lists.wraps.length === 0) lists.headerWraps = []
    return (lists.hadWraps = true)
  }

  private placeFound(
    lists: PageDrawingLists,
    found: readonly AnchoredDrawing[],
    page: number,
    last: number,
  ): number | undefined {
    let box: PageBox | undefined
    let again: number | undefined
    for (const anchored of found) {
      const { drawing } = anchored
      if (drawing.isInline) {
        placeInline(anchored)
        continue
      }
      // What text flows around keeps its place; the others go along with their text.
      if (lists.placed.get(drawing)) continue
      // Lines above may move away from where they are.
      if (again !== undefined && !isFixed(drawing)) break
      box ??= this.pageBoxOf(page)
      const anchor = anchorLayoutOf(anchored, box)
      updateRelativeSize(drawing, box)
      const others = [...lists.placed].flatMap(([other, wrap]) => (wrap ? [obstacleOf(other, wrap)] : []))
      const { x, y } = this.held.get(drawing) ?? placeFloating(drawing, anchor, box.page, others)
      this.anchors.set(drawing, anchor)
      putOnPage(drawing, { x, y }, page)
      const wrap = lists.refused.has(drawing) ? undefined : wrapObjectOf(drawing)
      const isPossible = wrap !== undefined && leavesRoom(wrap, box.text)
      lists.placed.set(drawing, isPossible ? wrap : undefined)
      if (!isPossible) continue
      lists.wraps.push(wrap)
      if (isAtTopOfPage(this.document, firstBeside(this.document.pages, last), anchored)) lists.atTop.add(drawing)
      const touched = this.firstTouched(wrap, last)
      if (touched !== undefined) again = Math.min(again ?? touched, touched)
    }
    return again
  }

  /** Tables that float come to their place with the text around them: that is laid out again when one stands elsewhere now. */
  private placeTables(
    lists: PageDrawingLists,
    tables: readonly WrapObject[],
    first: number,
    last: number,
  ): number | undefined {
    const before = lists.tables
    lists.tables = tables
    const isSame = tables.length === before.length && tables.every((table, i) => isSameBox(table, before[i]))
    if (isSame || lists.tablePasses++ > mostTablePasses) return undefined
    lists.wraps = [...lists.wraps.filter(wrap => !before.includes(wrap)), ...tables]
    const touched = [...tables, ...before].map(table => this.firstTouched(table, last))
    return touched.some(column => column !== undefined) ? first : undefined
  }

  /** The first column with text that has to make room; undefined when none stands there yet. */
  private firstTouched(wrap: Bounds, last: number): number | undefined {
    const { pages } = this.document
    for (let index = firstBeside(pages, last); index <= last; index++) {
      const { bounds, x, xLimit } = pages[index]!
      const isBeside = wrap.left < xLimit && x < wrap.right
      if (isBeside && wrap.top < bounds.bottom && bounds.top < wrap.bottom) return index
    }
    return undefined
  }

  // Headers and footers

  layOutPart(text: CBlockContainer, page: number, layOut: () => void): void {
    this.isPartBeside = this.partWraps.delete(text)
    try {
      if (this.isPartBeside) forgetLayout(text)
      layOut()
      const wraps = this.placeInPart(text, page)
      if (wraps.length === 0) return
      const isWhole = text.pages[0]?.next === undefined
      this.partWraps.set(text, wraps)
      this.isPartBeside = true
      forgetLayout(text)
      layOut()
      if (!isWhole || text.pages[0]?.next === undefined) return
      // What has no room on the page beside them goes on behind them.
      this.partWraps.delete(text)
      forgetLayout(text)
      layOut()
    } finally {
      this.isPartBeside = false
    }
  }

  /** For headers, text stands between the margins, however much room they leave to the body themselves. */
  private partBoxOf(page: number): PageBox {
    const section = this.document.pageRecords[page]?.section ?? this.document.lastSection
    return { ...this.pageBoxOf(page), text: boundsOf(section.getContentFrame(page)) }
  }

  private placeInPart(text: CBlockContainer, page: number): readonly WrapObject[] {
    const found = [...drawingsIn(text, 0)].filter(({ drawing }) => drawing.isWrapped)
    const tables = floatingTableWraps(text, 0)
    if (found.length === 0) return tables
    const box = this.partBoxOf(page)
    const ofDrawings = found.flatMap(anchored => {
      this.placeFromAnchor(anchored.drawing, anchorLayoutOf(anchored, box), box)
      const wrap = wrapObjectOf(anchored.drawing)
      return wrap && leavesRoom(wrap, box.page) ? wrap : []
    })
    return [...tables, ...ofDrawings]
  }

  /** Puts a floating drawing of a header where it stands on a page. */
  private placeFromAnchor(drawing: CParagraphDrawing, anchor: AnchorLayout, box: PageBox): Point {
    updateRelativeSize(drawing, box)
    const place = this.held.get(drawing) ?? placeFloating(drawing, anchor, box.page, [])
    this.anchors.set(drawing, anchor)
    putOnPage(drawing, place, anchor.page)
    return place
  }

  /** Finds out where the drawings of header and footer stand on a page. Answers what the body flows around. */
  collectHeaderDrawings(page: number): readonly WrapObject[] {
    const { header, footer } = this.document.headersFooters.pages.get(page) ?? {}
    const texts = [header, footer].flatMap(part => part?.content ?? [])
    const found = texts.flatMap(text => [...drawingsIn(text, 0)])
    const wraps = texts.flatMap(text => [...floatingTableWraps(text, 0), ...frameWraps(text, 0)])
    if (found.length + wraps.length === 0) {
      this.pages[page]?.headerFooter.clear()
      return []
    }
    const { headerFooter } = this.listsOf(page)
    headerFooter.clear()
    const box = this.partBoxOf(page)
    for (const anchored of found) {
      const { drawing, held } = anchored
      let place
      if (drawing.isInline) place = placeInline(anchored)
      else {
        // Text that has made room for it may stand further down now.
        const isKept = drawing.isWrapped && this.partWraps.has(outermostText(drawing.outerContainer)!)
        const known = isKept ? this.anchors.get(drawing) : undefined
        const anchor = known
          ? { ...known, page, isEvenPage: box.isEven, text: box.text }
          : anchorLayoutOf({ ...anchored, held: Object.assign(Object.create(held), { page }) }, box)
        place = this.placeFromAnchor(drawing, anchor, box)
        const wrap = wrapObjectOf(drawing)
        if (wrap) wraps.push(wrap)
      }
      headerFooter.add({ drawing, ...place })
    }
    headerFooter.sort()
    const { text } = this.pageBoxOf(page)
    return wraps.filter(wrap => leavesRoom(wrap, text))
  }

  /** Headers have other drawings now: the body makes room where it has to. */
  headersChanged(): void {
    const { document } = this
    for (const page of document.changedPages) {
      const before = this.pages[page]?.headerWraps ?? []
      const now = this.collectHeaderDrawings(page)
      const isSame = before.length === now.length && now.every((wrap, i) => isSameWrap(wrap, before[i]))
      if (!isSame) document.onBodyLimitsChanged(page, page)
    }
  }
}

const mostTablePasses = 2

/** Where footnotes stand on the page is not known before they have been laid out. */
function isInFootnote(text: CBlockContainer): boolean {
  const owner = text.isInNote() ? outermostText(text)?.owner : undefined
  return owner instanceof NoteOwner && owner.kind === 'footnote'
}

/** Text in the cells of a floating table makes no room for that. */
function isBeside(text: CBlockContainer): (wrap: WrapObject) => boolean {
  return ({ table }) => !table || !isInTable(text, table)
}

/** The drawing is anchored in one of the texts, or in a text that stands there. */
function isWithin({ paragraph }: CParagraphDrawing, texts: readonly ParagraphContainer[]): boolean {
  for (let text = containerOf(paragraph?.parent); text; text = text.outerContainer)
    if (texts.includes(text)) return true
  return false
}

/** What stands in the text of a shape comes to its place with that. */
function addWithInner(lists: PageDrawingLists, drawing: CParagraphDrawing): void {
  lists.add({ drawing, x: drawing.x, y: drawing.y })
  for (const paragraph of drawing.getParagraphs()) {
    for (const held of paragraph.pages) {
      for (const anchored of drawingsOfPage(paragraph, held)) {
        placeInline(anchored)
        anchored.drawing.page = drawing.page
      }
    }
  }
}

function isSameBox(a: Bounds, b: Bounds | undefined): boolean {
  return (
    b !== undefined && (['left', 'top', 'right', 'bottom'] as const).every(side => Math.abs(a[side] - b[side]) < 0.01)
  )
}

function isSameWrap(a: WrapObject, b: WrapObject | undefined): boolean {
  const isSameOutline =
    a.polygon?.length === b?.polygon?.length && a.polygon?.every((point, i) => isNear(point, b?.polygon?.[i]))
  return a.wrap === b?.wrap && isSameBox(a, b) && isSameOutline !== false
}

function isNear(a: Point, b: Point | undefined): boolean {
  return b !== undefined && Math.abs(a.x - b.x) + Math.abs(a.y - b.y) < 0.01
}

function boundsOf({ x, y, xLimit, yLimit }: PageFrame): Bounds {
  return { left: x, top: y, right: xLimit, bottom: yLimit }
}

function obstacleOf({ placement }: CParagraphDrawing, { left, top, right, bottom }: Bounds): Obstacle {
  return { left, top, right, bottom, isWrapped: true, allowsOverlap: placement.AllowOverlap !== false }
}

/** Its place does not depend on that of its text. */
function isFixed({ placement: { PositionV, SimplePos } }: CParagraphDrawing): boolean {
  const { line, paragraph } = DrawingRelationV
  const from = PositionV?.RelativeFrom ?? paragraph
  return SimplePos === true || (from !== line && from !== paragraph)
}

/** Text can stand above it, below it or beside it. Otherwise it goes on behind. */
function leavesRoom({ left, top, right, bottom }: Bounds, text: Bounds): boolean {
  return (
    top - text.top >= leastLine ||
    text.bottom - bottom >= leastLine ||
    left - text.left >= leastWidth ||
    text.right - right >= leastWidth
  )
}
