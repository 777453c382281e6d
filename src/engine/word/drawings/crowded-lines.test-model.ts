import type { Point } from '../../common/graphics/matrix-2d'
import type { Document } from '../document/document'
import { finishLayout } from '../layout/layout-slices'
import type { Bounds } from '../text/layout/layout-records'
import type { CParagraph } from '../text/paragraph/paragraph'
import { drawingsOf } from './drawings-manager'
import { wrapObjectOf } from './wrap-objects'
import type { WrapObject } from './wrap-ranges'

interface LineBox extends Bounds {
  readonly name: string
}

/** The text of each line between the things beside it, in mm on the page. */
function textOnPage(texts: readonly CParagraph[], page: number): readonly LineBox[] {
  return texts.flatMap(({ pages, lines, index }) =>
    pages
      .filter(held => held.page === page)
      .flatMap(held =>
        lines.slice(held.firstLine, held.lastLine + 1).flatMap(({ top, baseline, metrics, ranges }, i) =>
          ranges.map(({ visibleX, xEnd, width }) => ({
            name: `line ${held.firstLine + i} of paragraph ${index}`,
            left: visibleX,
            // An inline picture can be wider than its column.
            right: Math.min(visibleX + width, xEnd),
            top: held.y + top,
            bottom: held.y + baseline + metrics.descent,
          })),
        ),
      ),
  )
}

/** What text flows around on a page, out of its header too, unless nothing could flow around it. */
function wrapsOnPage(document: Document, page: number): readonly WrapObject[] {
  const lists = drawingsOf(document)!.layout.pages[page]
  const text = document.getContentFrame(page)
  const placed = [...(lists?.all ?? []), ...(lists?.headerWraps.length ? lists.headerFooter.all : [])]
  return placed.flatMap(({ drawing, x, y }) => {
    drawing.graphic?.moveTo(x, y, page)
    const wrap = wrapObjectOf(drawing)
    if (!wrap) return []
    const isHigh = wrap.top < text.y + 5 && wrap.bottom > text.yLimit - 5
    return isHigh && wrap.left < text.x + 6.35 && wrap.right > text.xLimit - 6.35 ? [] : wrap
  })
}

function isInside({ x, y }: Point, outline: readonly Point[]): boolean {
  let isIn = false
  outline.forEach((to, i) => {
    const from = outline.at(i - 1)!
    const isCrossed = from.y > y !== to.y > y && x < from.x + ((y - from.y) / (to.y - from.y)) * (to.x - from.x)
    if (isCrossed) isIn = !isIn
  })
  return isIn
}

function isNear(point: Point, { polygon, distances }: WrapObject): boolean {
  if (!polygon) return true
  return [0, distances.left, -distances.right].some(dx => isInside({ x: point.x + dx, y: point.y }, polygon))
}

/** Looks at the part of the line inside the object's box, on a grid of half a millimetre. */
function meets(line: LineBox, wrap: WrapObject): boolean {
  const [right, bottom] = [Math.min(line.right, wrap.right) - 0.1, Math.min(line.bottom, wrap.bottom) - 0.1]
  for (let y = Math.max(line.top, wrap.top) + 0.1; y < bottom; y += 0.5) {
    for (let x = Math.max(line.left, wrap.left) + 0.1; x < right; x += 0.5) if (isNear({ x, y }, wrap)) return true
  }
  return false
}

/**
 * Lines that come nearer to drawings than those allow. The first line of a page does not count: it has to stand there. `texts` are
 * the paragraphs that are looked at, those of the body when missing.
 */
export function findCrowdedLines(document: Document, texts = document.paragraphs): readonly string[] {
  finishLayout(document)
  return document.pageRecords.flatMap((_, page) => {
    const wraps = wrapsOnPage(document, page)
    if (wraps.length === 0) return []
    const lines = textOnPage(texts, page)
    const { xLimit } = document.pages.find(column => column.page === page) ?? { xLimit: 0 }
    const firstTop = Math.min(...lines.flatMap(({ left, top }) => (left < xLimit ? top : [])))
    return lines
      .filter(({ left, top }) => texts !== document.paragraphs || left >= xLimit || top > firstTop + 0.5)
      .filter(line => wraps.some(wrap => meets(line, wrap)))
      .map(({ name }) => `${name} on page ${page}`)
  })
}
