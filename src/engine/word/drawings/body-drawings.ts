import type { Document } from '../document/document'
import { planColumn } from '../layout/column-plan'
import { firstBeside } from '../layout/page-records'
import type { Obstacle } from '../text/floating/drawing-position'
import { DrawingRelationV } from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { Bounds } from '../text/layout/layout-records'
import { drawingsIn, type AnchoredDrawing } from './anchored-drawings'
import { anchorLayoutOf, placeInline, putOnPage, type PageBox } from './drawing-placement'
import { isAtTopOfPage } from './first-lines'
import type { FloatingLayout } from './floating-layout'
import { placeKey, type FloatingObject, type PageDrawingLists } from './page-drawing-lists'
import { floatingTableWraps, type TableWrap } from './table-wraps'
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
  readonly tables: readonly TableWrap[]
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
  const tables: TableWrap[] = []
  for (let index = first; index <= last; index++) {
    found.push(...drawingsIn(document, index))
    tables.push(...floatingTableWraps(document, index))
  }
  if (found.length === 0 && tables.length === 0 && !layout.pages[page]) return undefined
  const lists = layout.listsOf(page)
  const filled = { document, lists, page, first, last, found, tables }
  const again = placeFound(layout, filled) ?? placeTables(filled)
  if (again !== undefined) return again
  const isFull = planColumn(document, last + 1)?.page !== page
  if (isFull && makeRoom(filled)) return first
  if (isFull) lists.hadWraps = false
  lists.clear()
  for (const { drawing } of found) {
    // The cell that it stands in may have been turned anew.
    if (drawing.drawingTransform) putOnPage(drawing, drawing, page)
    lists.add({ drawing, x: drawing.x, y: drawing.y })
    layout.texts.followHolder(drawing)
  }
  lists.sort()
  return undefined
}

function placeFound(layout: FloatingLayout, filled: FilledPage): number | undefined {
  const { document, lists, page, first, found } = filled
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
    layout.place(drawing, anchorLayoutOf(anchored, box), box, lists.wraps.map(obstacleOf))
    const wrap = lists.refused.has(drawing) ? undefined : wrapObjectOf(drawing)
    const isPossible = wrap !== undefined && leavesRoom(wrap, box.text)
    lists.keep(drawing, isPossible ? wrap : undefined)
    if (!isPossible) continue
    if (isAtTopOfPage(document, first, anchored)) lists.atTop.add(drawing)
    const touched = firstTouched(filled, wrap)
    if (touched !== undefined) again = Math.min(again ?? touched, touched)
  }
  return again
}

const mostTablePasses = 3

/** Tables that float keep their place, too, but can get another size by what floats in their cells. */
function placeTables(filled: FilledPage): number | undefined {
  const { document, lists, first, tables } = filled
  for (const wrap of tables) {
    const { table } = wrap
    const known = lists.placed.get(table)
    const isSettled = isSameBox(wrap, known) || (known && lists.tablePasses++ > mostTablePasses)
    if (isSettled || lists.refused.has(table)) continue
    lists.keep(table, wrap)
    if (document.content[document.pages[first]!.first] === table) lists.atTop.add(table)
    // The next ones may move away from where they are.
    if ([wrap, known].some(box => box && firstTouched(filled, box) !== undefined)) return first
  }
  return undefined
}

/** The first column that has to be filled again, as something on the page has to make room. */
function firstTouched({ document, page, first, last, tables }: FilledPage, wrap: WrapObject): number | undefined {
  const { pages, footnotes } = document
  const meets = ({ left, top, right, bottom }: Bounds): boolean =>
    wrap.left < right && left < wrap.right && wrap.top < bottom && top < wrap.bottom
  if (footnotes.isTouchedBy(wrap, page) || tables.some(other => other.table !== wrap.table && meets(other)))
    return first
  for (let index = first; index <= last; index++) if (meets(pages[index]!.bounds)) return index
  return undefined
}

/**
 * A page has been filled. The last drawing or table that has gone from it with its line goes on there, and those before it may
 * have room then. Where no line at all has room, the first one goes behind what floats. True when the page has changed by that.
 */
function makeRoom({ document, lists, first, last, found, tables }: FilledPage): boolean {
  const isEmpty = document.pages.slice(first, last + 1).every(column => column.isEmpty)
  const here = new Set<FloatingObject>([...found.map(({ drawing }) => drawing), ...tables.map(({ table }) => table)])
  const lost = [...lists.placed.keys()].filter(object => !here.has(object))
  const goesOn = lost.findLast(object => lists.placed.get(object) && !(isEmpty && lists.atTop.has(object)))
  if (goesOn) {
    lists.giveUp(goesOn)
    lists.refused.add(goesOn)
    return (lists.hadWraps = true)
  }
  if (!isEmpty) {
    for (const object of lost) lists.giveUp(object)
    return false
  }
  if (lists.freeTop > -Infinity) return false
  lists.freeTops.set(placeKey(document.pages[first]!.start), lists.firstTop)
  lists.refused.clear()
  return (lists.hadWraps = true)
}

function obstacleOf({ left, top, right, bottom, drawing }: WrapObject): Obstacle {
  return { left, top, right, bottom, isWrapped: true, allowsOverlap: drawing?.placement.AllowOverlap !== false }
}

/** Its place does not depend on that of its text. */
function isFixed({ placement: { PositionV, SimplePos } }: CParagraphDrawing): boolean {
  const { line, paragraph } = DrawingRelationV
  const from = PositionV?.RelativeFrom ?? paragraph
  return SimplePos === true || (from !== line && from !== paragraph)
}
