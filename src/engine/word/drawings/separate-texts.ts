import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CBlockContainer } from '../blocks/block-container'
import { forgetLayout } from '../blocks/container-layout'
import type { DrawingLayer } from '../document/document-drawings'
import type { AnchorLayout } from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { drawingsIn, drawingsOfPage, type AnchoredDrawing } from './anchored-drawings'
import { anchorLayoutOf, placeInline, type PageBox } from './drawing-placement'
import { graphicOf } from './drawing-holders'
import type { FloatingLayout } from './floating-layout'
import { DrawingLists, type PlacedDrawing } from './page-drawing-lists'
import { updateRelativeSize } from './relative-sizes'
import { floatingTableWraps, frameWraps } from './table-wraps'
import { haveLineBeside, isSameWrap, leavesRoom, wrapObjectOf } from './wrap-objects'
import type { WrapObject } from './wrap-ranges'

/**
 * Lays out headers, footers, text boxes and rotated cells. Their text only flows around objects that are anchored in
 * it.
 */
export class SeparateTexts {
  private readonly layout: FloatingLayout
  private readonly wraps = new WeakMap<CBlockContainer, readonly WrapObject[]>()
  /** Floating drawings in text boxes and rotated cells, with places relative to the box. */
  private readonly boxes = new WeakMap<CBlockContainer, DrawingLists>()
  /** Whether the text that is being laid out has, or had, objects to flow around. */
  isBeside = false
  /** The innermost text box or rotated cell that is being laid out. */
  private box: CBlockContainer | undefined = undefined

  constructor(layout: FloatingLayout) {
    this.layout = layout
  }

  /** Returns the header, footer, text box or rotated cell that contains a text. Undefined in the body and in notes. */
  around(container: CBlockContainer): CBlockContainer | undefined {
    for (let text: CBlockContainer | undefined = container; text; text = text.outerContainer) {
      const kind = text.owner?.containerKind
      if (text === this.box || kind === 'shape' || kind === 'header' || kind === 'footer') return text
    }
    return undefined
  }

  /** Whether the drawing already has its place, in a rotated cell of the text that is being laid out. */
  isPlaced({ outerContainer }: CParagraphDrawing): boolean {
    for (let text = outerContainer; text && text !== this.box; text = text.outerContainer)
      if (text.transform) return true
    return false
  }

  getWraps(text: CBlockContainer): readonly WrapObject[] {
    return this.wraps.get(text) ?? []
  }

  /** Lays out the text with the callback `layOut`, which is called again if text must make room for objects. */
  private layOut(text: CBlockContainer, placeObjects: () => readonly WrapObject[], layOut: () => void): void {
    const { isBeside } = this
    this.isBeside = this.wraps.delete(text)
    try {
      if (this.isBeside) forgetLayout(text)
      layOut()
      const wraps = placeObjects()
      if (wraps.length === 0) return
      const isWhole = text.columns.at(-1)?.next === undefined
      this.wraps.set(text, wraps)
      this.isBeside = true
      forgetLayout(text)
      layOut()
      if (!isWhole || text.columns.at(-1)?.next === undefined) return
      // Text without room beside the objects overlaps them instead.
      this.wraps.delete(text)
      forgetLayout(text)
      layOut()
    } finally {
      this.isBeside = isBeside
    }
  }

  /** Places the objects that text flows around and returns the areas that they take up. */
  private placeWrapped(text: CBlockContainer, box: () => PageBox): readonly WrapObject[] {
    const wraps: WrapObject[] = []
    for (const area of text.columns.keys()) {
      wraps.push(...floatingTableWraps(text, area))
      for (const anchored of drawingsIn(text, area)) {
        if (!anchored.drawing.isWrapped) continue
        this.layout.place(anchored.drawing, anchorIn(text, anchored, box()), box())
        const wrap = wrapObjectOf(anchored.drawing)
        if (wrap && leavesRoom(wrap, box().page)) wraps.push(wrap)
      }
    }
    return wraps
  }

  // Text boxes and rotated cells

  /**
   * Lays out a text box or rotated cell, with coordinates that begin at (0, 0). Its drawings are placed as if the box
   * were a page.
   */
  layOutBox(
    text: CBlockContainer,
    { width, height }: { readonly width: number; readonly height: number },
    layOut: () => void,
  ): void {
    const { transform } = text
    const { box: outer } = this
    const bounds = { left: 0, top: 0, right: width, bottom: height }
    const box = { page: bounds, text: bounds, isEven: false }
    // Drawings would be moved to their place on the page otherwise.
    text.transform = undefined
    this.box = text
    try {
      this.layOut(text, () => this.placeWrapped(text, () => box), layOut)
      const lists = new DrawingLists()
      for (const area of text.columns.keys()) {
        for (const anchored of drawingsIn(text, area)) {
          const { drawing } = anchored
          if (drawing.isInline) continue
          if (!drawing.isWrapped) this.layout.place(drawing, anchorIn(text, anchored, box), box)
          lists.add({ drawing, x: drawing.x, y: drawing.y })
        }
      }
      lists.sort()
      if (lists.all.length > 0) this.boxes.set(text, lists)
      else this.boxes.delete(text)
    } finally {
      text.transform = transform
      this.box = outer
    }
  }

  drawInBox(text: CBlockContainer, layer: DrawingLayer, renderer: RendererBase): void {
    for (const { drawing, x, y } of this.boxes.get(text)?.listOf(layer) ?? []) {
      drawing.graphic?.moveTo(x, y, text.pageOfColumn(0))
      drawing.graphic?.draw(renderer)
    }
  }

  /** Moves the drawings in the text of a shape together with the shape. */
  followHolder(holder: CParagraphDrawing): void {
    for (const paragraph of holder.getParagraphs()) {
      for (const anchored of paragraph.parts.flatMap(part => drawingsOfPage(paragraph, part))) {
        const { drawing } = anchored
        if (drawing.isInline) placeInline(anchored)
        else drawing.graphic?.moveTo(drawing.x, drawing.y, holder.page)
        drawing.page = holder.page
      }
    }
  }

  // Headers and footers

  layOutPart(text: CBlockContainer, page: number, layOut: () => void): void {
    this.layOut(text, () => this.placeWrapped(text, () => this.partBoxOf(page)), layOut)
  }

  /**
   * Returns the bounds for drawings in headers and footers. Their text area lies between the page margins, even if a
   * large header makes the body smaller.
   */
  private partBoxOf(page: number): PageBox {
    const { document } = this.layout
    const section = document.pages[page]?.section ?? document.lastSection
    const { width, height } = section.pageSize
    const { x, y, xLimit, yLimit } = section.getContentFrame(page)
    return {
      // The page record may still have the previous size.
      page: { left: 0, top: 0, right: width, bottom: height },
      text: { left: x, top: y, right: xLimit, bottom: yLimit },
      isEven: document.isEvenPage(page),
    }
  }

  /** Moves the drawings of the header and footer to one of the pages that show them. */
  bringPartsToPage(page: number): void {
    for (const placed of this.layout.pages[page]?.headerFooter.all ?? []) this.bringToPage(placed, page)
  }

  /** Moves a drawing of a header or footer to one of its pages and applies its relative size there. */
  bringToPage({ drawing, x, y }: PlacedDrawing, page: number): void {
    if (drawing.isInline) drawing.page = page
    const { SizeRelH, SizeRelV } = drawing.placement
    if (SizeRelH || SizeRelV) updateRelativeSize(drawing, this.partBoxOf(page))
    drawing.graphic?.moveTo(x, y, page)
  }

  /** Places the drawings of the header and footer on a page. Returns the areas that the body text flows around. */
  collectHeaderDrawings(page: number): readonly WrapObject[] {
    const { layout } = this
    const { header, footer } = layout.document.headersFooters.pages.get(page) ?? {}
    const texts = [header, footer].flatMap(part => part?.content ?? [])
    const found = texts.flatMap(text => [...drawingsIn(text, 0)].map(anchored => ({ text, anchored })))
    const wraps = texts.flatMap(text => [...floatingTableWraps(text, 0), ...frameWraps(text, 0)])
    if (found.length + wraps.length === 0) {
      layout.pages[page]?.headerFooter.clear()
      return []
    }
    const { headerFooter } = layout.listsOf(page)
    headerFooter.clear()
    const box = this.partBoxOf(page)
    for (const { text, anchored } of found) {
      const { drawing, part } = anchored
      const graphic = graphicOf(drawing)
      const selectedOn = graphic?.selectionPage ?? page
      let place: Point
      if (drawing.isInline) place = placeInline(anchored)
      else {
        // The line with the anchor may have been pushed down by the drawing since.
        const known = drawing.isWrapped && this.wraps.has(text) ? layout.getAnchorLayout(drawing) : undefined
        const anchor = known
          ? { ...known, page, isEvenPage: box.isEven, text: box.text }
          : anchorLayoutOf({ ...anchored, part: Object.assign(Object.create(part), { page }) }, box)
        place = layout.place(drawing, anchor, box)
        const wrap = wrapObjectOf(drawing)
        if (wrap) wraps.push(wrap)
      }
      headerFooter.add({ drawing, ...place })
      // All pages show the same drawing. Its handles stay on the page where it was selected.
      if (graphic && this.isShownOn(selectedOn, text)) graphic.selectionPage = selectedOn
    }
    headerFooter.sort()
    const { text } = layout.pageBoxOf(page)
    const besides = wraps.filter(wrap => leavesRoom(wrap, text))
    if (besides.length === 0) return besides
    const columns = layout.document.pages[page]?.section.getColumns(page) ?? []
    const hasLine = columns.some(({ x, xLimit }) => haveLineBeside(besides, { ...text, left: x, right: xLimit }))
    return hasLine ? besides : []
  }

  private isShownOn(page: number, text: CBlockContainer): boolean {
    const { header, footer } = this.layout.document.headersFooters.pages.get(page) ?? {}
    return header?.content === text || footer?.content === text
  }

  /** Called when the drawings of headers or footers have changed. Lays out the body again where it must make room. */
  headersChanged(): void {
    const { document, pages } = this.layout
    for (const page of document.changedPages) {
      const before = pages[page]?.headerWraps ?? []
      const now = this.collectHeaderDrawings(page)
      const isSame = before.length === now.length && now.every((wrap, i) => isSameWrap(wrap, before[i]))
      if (!isSame) document.onBodyLimitsChanged(page, page)
    }
  }
}

/**
 * Returns the reference positions that a drawing is placed by. In a rotated cell they come from its text box, not from
 * the cell on the page.
 */
function anchorIn(text: CBlockContainer, anchored: AnchoredDrawing, box: PageBox): AnchorLayout {
  const anchor = anchorLayoutOf(anchored, box)
  let cell = anchored.drawing.outerContainer
  while (cell && cell.owner?.containerKind !== 'cell') cell = cell.outerContainer
  return cell === text ? { ...anchor, cell: undefined } : anchor
}
