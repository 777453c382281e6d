import type { Document } from '../document/document'
import { planColumn } from '../layout/column-plan'
import { firstBeside } from '../layout/page-records'
import type { Obstacle } from '../text/floating/drawing-position'
import { DrawingRelationV } from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { Bounds } from '../text/layout/layout-records'
import { drawingsIn, type AnchoredDrawing } from './anchored-drawings'
import { anchorLayoutOf, placeInline, type PageBox } from './drawing-placement'
import { isAtTopOfPage } from './first-lines'
import type { FloatingLayout } from './floating-layout'
import type { PageDrawingLists } from './page-drawing-lists'
import { floatingTableWraps } from './table-wraps'
import { isSameBox, leavesRoom, wrapObjectOf } from './wrap-objects'
import type { WrapObject } from './wrap-ranges'

/** A page of which columns have been filled, by their indexes. */
interface FilledPage {
  readonly document: Document
  readonly lists: PageDrawingLists
  readonly page: number
  readonly first: number
  readonly last: number
  readonly found: readonly AnchoredDrawing[]
}

/**
 * Brings the drawings of the body to their places when the columns up to `last` have been filled. Answers the column from which
 * the page has to be filled again, as they take room from lines that stand already. That happens once for each drawing, which
 * keeps its place then.
 */
export function placeBodyDrawings(layout: FloatingLayout, last: number): number | undefined {
  const { document } = layout
  const { page } = document.pages[last]!
  const first = firstBeside(document.pages, last)
  const found: AnchoredDrawing[] = []
  const tables: WrapObject[] = []
  for (let index = first; index <= last; index++) {
    found.push(...drawingsIn(document, index))
    tables.push(...floatingTableWraps(document, index))
  }
  if (found.length === 0 && tables.length === 0 && !layout.pages[page]) return undefined
  const lists = layout.listsOf(page)
  const filled = { document, lists, page, first, last, found }
  const again = placeFound(layout, filled) ?? placeTables(filled, tables)
  if (again !== undefined) return again
  const isFull = planColumn(document, last + 1)?.page !== page
  if (isFull && makeRoom(filled)) return first
  if (isFull) lists.hadWraps = false
  lists.clear()
  for (const { drawing } of found) {
    lists.add({ drawing, x: drawing.x, y: drawing.y })
    layout.texts.followHolder(drawing)
  }
  lists.sort()
  return undefined
}

function placeFound(
  layout: FloatingLayout,
  { document, lists, page, first, last, found }: FilledPage,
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
    box ??= layout.pageBoxOf(page)
    const others = [...lists.placed].flatMap(([other, wrap]) => (wrap ? [obstacleOf(other, wrap)] : []))
    layout.place(drawing, anchorLayoutOf(anchored, box), box, others)
    const wrap = lists.refused.has(drawing) ? undefined : wrapObjectOf(drawing)
    const isPossible = wrap !== undefined && leavesRoom(wrap, box.text)
    lists.placed.set(drawing, isPossible ? wrap : undefined)
    if (!isPossible) continue
    lists.wraps.push(wrap)
    if (isAtTopOfPage(document, first, anchored)) lists.atTop.add(drawing)
    const touched = firstTouched(document, wrap, page, first, last)
    if (touched !== undefined) again = Math.min(again ?? touched, touched)
  }
  return again
}

const mostTablePasses = 2

/** Tables that float come to their place with the text around them: that is laid out again when one stands elsewhere now. */
function placeTables(
  { document, lists, page, first, last }: FilledPage,
  tables: readonly WrapObject[],
): number | undefined {
  const before = lists.tables
  lists.tables = tables
  const isSame = tables.length === before.length && tables.every((table, i) => isSameBox(table, before[i]))
  if (isSame || lists.tablePasses++ > mostTablePasses) return undefined
  lists.wraps = [...lists.wraps.filter(wrap => !before.includes(wrap)), ...tables]
  const isTouched = [...tables, ...before].some(table => firstTouched(document, table, page, first, last) !== undefined)
  return isTouched ? first : undefined
}

/** The first column that has to be filled again, as text there or the notes of the page have to make room. */
function firstTouched(
  { pages, footnotes }: Document,
  wrap: Bounds,
  page: number,
  first: number,
  last: number,
): number | undefined {
  if (footnotes.isTouchedBy(wrap, page)) return first
  for (let index = first; index <= last; index++) {
    const { bounds, x, xLimit } = pages[index]!
    const isBeside = wrap.left < xLimit && x < wrap.right
    if (isBeside && wrap.top < bounds.bottom && bounds.top < wrap.bottom) return index
  }
  return undefined
}

/**
 * A page has been filled. The last drawing whose line has gone from it goes along with that, and those before it may have room
 * then. Where no line at all has room, the first one goes on behind what floats there. True when the page has changed by that.
 */
function makeRoom({ document, lists, first, last, found }: FilledPage): boolean {
  const isEmpty = document.pages.slice(first, last + 1).every(column => column.isEmpty)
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
  return (lists.hadWraps = true)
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
