import type { Document } from '../document/document'
import { planColumn } from '../layout/column-plan'
import { firstBeside } from '../layout/page-records'
import type { Obstacle } from '../text/floating/drawing-position'
import { DrawingRelationV } from '../text/floating/drawing-position'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { Bounds } from '../text/layout/layout-records'
import { drawingsIn, type AnchoredDrawing } from './anchored-drawings'
import { anchorLayoutOf, keepInReach, placeInline, putOnPage, type PageBox } from './drawing-placement'
import { isAtTopOfPage } from './first-lines'
import type { FloatingLayout } from './floating-layout'
import { placeKey, type FloatingObject, type PageDrawingLists } from './page-drawing-lists'
import { floatingTableWraps, type TableWrap } from './table-wraps'
import { isSameBox, leavesRoom, wrapObjectOf } from './wrap-objects'
import type { WrapObject } from './wrap-ranges'

/** A page whose columns from `first` to `last` have been filled. */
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
 * Places the drawings of the body when the columns up to `last` have been filled. Returns the column from which the
 * page must be filled again because drawings take up room of existing lines. This happens once for each drawing, which
 * then keeps its place.
 */
export function placeBodyDrawings(layout: FloatingLayout, last: number): number | undefined {
  const { document } = layout
  const { page } = document.columns[last]!
  const first = firstBeside(document.columns, last)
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
    // The cell that holds the drawing may have been rotated since.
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
    // Drawings with text flowing around them keep their place. The others move with their text.
    if (lists.placed.get(drawing)) continue
    // The lines above may still move.
    if (again !== undefined && !isFixed(drawing)) break
    box ??= layout.pageBoxOf(page)
    layout.place(drawing, anchorLayoutOf(anchored, box), box, lists.wraps.map(obstacleOf))
    if (!isFixed(drawing) && !layout.draggedPlaces.has(drawing)) keepInReach(drawing, box.page)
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

/**
 * Places floating tables, which then keep their place unless drawings in their cells change their size. Returns the
 * first column of the page if the page must be filled again.
 */
function placeTables(filled: FilledPage): number | undefined {
  const { document, lists, first, tables } = filled
  for (const wrap of tables) {
    const { table } = wrap
    const known = lists.placed.get(table)
    const isSettled = isSameBox(wrap, known) || (known && lists.tablePasses++ > mostTablePasses)
    if (isSettled || lists.refused.has(table)) continue
    lists.keep(table, wrap)
    if (document.content[document.columns[first]!.first] === table) lists.atTop.add(table)
    // The next tables may still move.
    if ([wrap, known].some(box => box && firstTouched(filled, box) !== undefined)) return first
  }
  return undefined
}

/** Returns the first column that must be filled again to make room for `wrap`. */
function firstTouched({ document, page, first, last, tables }: FilledPage, wrap: WrapObject): number | undefined {
  const { columns, footnotes } = document
  const meets = ({ left, top, right, bottom }: Bounds): boolean =>
    wrap.left < right && left < wrap.right && wrap.top < bottom && top < wrap.bottom
  if (footnotes.isTouchedBy(wrap, page) || tables.some(other => other.table !== wrap.table && meets(other)))
    return first
  for (let index = first; index <= last; index++) if (meets(columns[index]!.bounds)) return index
  return undefined
}

/**
 * Lets the page be filled again if drawings or tables were pushed off it with their lines. The last one of them moves
 * to the next page, so that those before it may have room. If no line has room on the page, the first line may overlap
 * the floating objects. Returns whether the page must be filled again.
 */
function makeRoom({ document, lists, first, last, found, tables }: FilledPage): boolean {
  const isEmpty = document.columns.slice(first, last + 1).every(column => column.isEmpty)
  const here = new Set<FloatingObject>([...found.map(({ drawing }) => drawing), ...tables.map(({ table }) => table)])
  const lost = [...lists.placed.keys()].filter(object => !here.has(object))
  const continues = lost.findLast(object => lists.placed.get(object) && !(isEmpty && lists.atTop.has(object)))
  if (continues) {
    lists.giveUp(continues)
    lists.refused.add(continues)
    return (lists.hadWraps = true)
  }
  if (!isEmpty) {
    for (const object of lost) lists.giveUp(object)
    return false
  }
  if (lists.freeTop > -Infinity) return false
  lists.freeTops.set(placeKey(document.columns[first]!.start), lists.firstTop)
  lists.refused.clear()
  return (lists.hadWraps = true)
}

function obstacleOf({ left, top, right, bottom, drawing }: WrapObject): Obstacle {
  return { left, top, right, bottom, isWrapped: true, allowsOverlap: drawing?.placement.AllowOverlap !== false }
}

/** Whether the vertical position of a drawing is independent of its text. */
function isFixed({ placement: { PositionV, SimplePos } }: CParagraphDrawing): boolean {
  const { line, paragraph } = DrawingRelationV
  const from = PositionV?.RelativeFrom ?? paragraph
  return SimplePos === true || (from !== line && from !== paragraph)
}
