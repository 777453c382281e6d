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

/** Returns the text boxes of all lines on a page, in mm. A line that is interrupted by drawings has several boxes. */
function textOnPage(texts: readonly CParagraph[], page: number): readonly LineBox[] {
  return texts.flatMap(({ parts, lines, index }) =>
    parts
      .filter(part => part.page === page)
      .flatMap(part =>
        lines.slice(part.firstLine, part.lastLine + 1).flatMap(({ top, baseline, metrics, ranges }, i) =>
          ranges.map(({ visibleX, xEnd, width }) => ({
            name: `line ${part.firstLine + i} of paragraph ${index}`,
            left: visibleX,
            // An inline picture can be wider than its column.
            right: Math.min(visibleX + width, xEnd),
            top: part.y + top,
            bottom: part.y + baseline + metrics.descent,
          })),
        ),
      ),
  )
}

/**
 * Returns the objects on a page that text flows around, including those in the header and footer. Objects that fill the
 * whole page are left out.
 */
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

/** Whether a line overlaps an object, tested on a grid of half a millimetre. */
function meets(line: LineBox, wrap: WrapObject): boolean {
  const [right, bottom] = [Math.min(line.right, wrap.right) - 0.1, Math.min(line.bottom, wrap.bottom) - 0.1]
  for (let y = Math.max(line.top, wrap.top) + 0.1; y < bottom; y += 0.5) {
    for (let x = Math.max(line.left, wrap.left) + 0.1; x < right; x += 0.5) if (isNear({ x, y }, wrap)) return true
  }
  return false
}

/**
 * Returns the names of lines that are nearer to drawings than the drawings allow. The first line of a page is ignored,
 * because it can't move. `texts` are the checked paragraphs, by default those of the body.
 */
export function findCrowdedLines(document: Document, texts = document.paragraphs): readonly string[] {
  finishLayout(document)
  return document.pages.flatMap((_, page) => {
    const wraps = wrapsOnPage(document, page)
    if (wraps.length === 0) return []
    const lines = textOnPage(texts, page)
    const { xLimit } = document.columns.find(column => column.page === page) ?? { xLimit: 0 }
    const firstTop = Math.min(...lines.flatMap(({ left, top }) => (left < xLimit ? top : [])))
    return lines
      .filter(({ left, top }) => texts !== document.paragraphs || left >= xLimit || top > firstTop + 0.5)
      .filter(line => wraps.some(wrap => meets(line, wrap)))
      .map(({ name }) => `${name} on page ${page}`)
  })
}
