import type { Point } from '../../common/graphics/matrix-2d'
import type { CursorMove, DocPosEdge } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { setContentPos } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getContentPos, getEndPos, getStartPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { startSelectionAt } from '../text/cursor/pointer-places'
import { selectionRects } from '../text/cursor/selection-shapes'
import { getWordRangeAtCursor, type PositionRange } from '../text/cursor/word-sentence-ranges'
import type { CBlockContainer } from './block-container'
import {
  getCurrentContainer,
  moveCursorToEnd,
  moveCursorToStart,
  selectFrom,
  settleSelection,
  transformAtCursor,
} from './container-cursor'
import { elementIndexAt, elementPartFor, hasLayout, toLocalPoint } from './container-hit-tests'
import {
  leaveMarkers,
  removeSelection,
  selectedRange,
  setCurrentElement,
  setSelectedRange,
} from './container-selection'

/**
 * Moves the cursor to a point in a column of the container, in mm on the page. An index before the first or after the
 * last column leads to the start or end of the text.
 */
export function moveCursorToPoint(
  container: CBlockContainer,
  givenX: number,
  givenY: number,
  givenColumn: number,
  { extend = false }: CursorMove = {},
): void {
  if (!hasLayout(container)) return
  const { columns, content, cursor, selection } = container
  const column = Math.max(0, Math.min(givenColumn, columns.length - 1))
  const edge = givenColumn < 0 ? 0 : givenColumn > column ? columns[column]!.yLimit : givenY
  const { x, y } = toLocalPoint(container, givenX, edge)
  container.currentColumn = column
  const index = elementIndexAt(container, x, y, column)
  const element = content[index]
  if (!element) return
  const part = elementPartFor(container, index, column)
  if (!extend) {
    removeSelection(container)
    element.moveCursorToPoint(x, y, part)
    setCurrentElement(container, index)
    return
  }
  leaveMarkers(container)
  const anchor = selection.isUsed ? selection.start : cursor.index
  if (index !== anchor) {
    selectFrom(container, anchor, index)
    if (index > anchor) content[anchor]?.moveCursorToEnd({ extend })
    else content[anchor]?.moveCursorToStart({ extend })
    element.removeSelection()
    if (index > anchor) element.moveCursorToStart()
    else element.moveCursorToEnd({ selectFromEnd: true })
  } else if (selection.isUsed && selection.end !== anchor) {
    selectFrom(container, anchor, anchor)
  }
  element.moveCursorToPoint(x, y, part, { extend })
  setSelectedRange(container, anchor, index)
  settleSelection(container)
}

/**
 * Distance in layout pixels at which a finger still means a word or the caret. Further away, it means the empty space
 * beside the text.
 */
export const fingerReach = 16

/** Whether a finger at one point means the caret at the other. Both are in layout pixels. */
export function isInFingerReach(finger: Point, caret: Point): boolean {
  return Math.max(Math.abs(finger.x - caret.x), Math.abs(finger.y - caret.y)) < fingerReach
}

export interface TextPress {
  /** Number of quick presses at the same place. Two select a word, three a paragraph. */
  readonly presses?: number
  /** Whether the selection extends to the point. */
  readonly extend?: boolean
  /**
   * Largest distance in mm at which a word or paragraph is selected. Further away, only the cursor is placed. Unlimited
   * if missing.
   */
  readonly reach?: number
}

/**
 * Returns a long press of a finger, which selects a word, or only places the cursor beside the text. `pixelSize` is the
 * size of a layout pixel, in mm.
 */
export const longPress = (pixelSize: number): TextPress => ({ presses: 2, reach: fingerReach * pixelSize })

/** Unit by which a selection grows: words after a double press, paragraphs after a triple press. */
type Unit = 'character' | 'word' | 'paragraph'

/** Selection with a finger or the mouse, from the press to the release. */
export class PointerSelection {
  readonly container: CBlockContainer
  private unit: Unit = 'character'
  /** Word or paragraph that the press selected. It stays selected, whichever way the pointer moves. */
  private anchor: { readonly paragraph: CParagraph; readonly range: PositionRange } | undefined = undefined

  constructor(container: CBlockContainer) {
    this.container = container
  }

  /**
   * Starts a selection at a point in a column of the container, in mm on the page. `correctCursor` is called when the
   * cursor is there, before anything is selected.
   */
  press(
    x: number,
    y: number,
    column: number,
    { presses = 1, extend = false, reach = Infinity }: TextPress = {},
    correctCursor?: () => void,
  ): void {
    const { container } = this
    this.unit = presses >= 3 ? 'paragraph' : presses === 2 ? 'word' : 'character'
    this.anchor = undefined
    moveCursorToPoint(container, x, y, column, { extend })
    if (!extend) correctCursor?.()
    const inner = getCurrentContainer(container)
    const paragraph = inner.content[inner.cursor.index]
    if (extend || !isParagraph(paragraph)) {
      container.selection.isInProgress = true
      return
    }
    if (this.unit === 'character') {
      const local = toLocalPoint(container, x, y)
      if (paragraph.listMarker)
        startSelectionAt(paragraph, local.x, local.y, elementPartFor(inner, paragraph.index, inner.currentColumn))
      // A press on a list marker selects the list. Elsewhere, nothing is selected yet.
      if (!container.selection.markers) paragraph.removeSelection()
    } else {
      const position = getContentPos(paragraph)
      this.anchor = { paragraph, range: rangeAround(paragraph, this.unit) }
      this.select(1)
      if (reach < Infinity && distanceToSelection(container, paragraph, x, y) > reach) {
        this.unit = 'character'
        this.anchor = undefined
        removeSelection(container)
        setContentPos(paragraph, position, { isExact: true })
      }
    }
    container.selection.isInProgress = true
  }

  move(x: number, y: number, column: number): void {
    const { container, anchor } = this
    if (container.selection.markers) return
    if (!anchor) {
      moveCursorToPoint(container, x, y, column, { extend: true })
      container.selection.isInProgress = true
      return
    }
    const direction = this.directionTo(x, y, column)
    this.select(direction)
    if (direction !== 0) {
      moveCursorToPoint(container, x, y, column, { extend: true })
      this.growToUnit(direction)
    }
    container.selection.isInProgress = true
  }

  /** Called when the pointer has moved on to another text: selects this one up to its edge in that direction. */
  leave(direction: Direction): void {
    const { container } = this
    this.select(direction)
    if (direction < 0) moveCursorToStart(container, { extend: true })
    else moveCursorToEnd(container, { extend: true })
  }

  release(): void {
    this.container.selection.isInProgress = false
  }

  /** Takes a handle of the selection. The following moves change that end, also past the other end. */
  grabHandle(edge: DocPosEdge): void {
    const { container } = this
    this.unit = 'character'
    this.anchor = undefined
    if (isBackwards(container) !== (edge === 'start')) turnSelection(container)
  }

  /** Selects the word or paragraph that was pressed. With a backwards `direction`, the selection starts at its end. */
  private select(direction: Direction | 0): void {
    const { container, anchor } = this
    if (!anchor) return
    const { paragraph, range } = anchor
    removeSelection(container)
    const [from, to] = direction < 0 ? [range.end, range.start] : [range.start, range.end]
    setContentPos(paragraph, to, { isExact: true })
    if (range.start.compare(range.end) < 0) setSelectionContentPos(paragraph, from, to)
    for (
      let inner = containerOf(paragraph.parent), element: number = paragraph.index;
      inner;
      inner = inner.outerContainer
    ) {
      setCurrentElement(inner, element)
      const { outerContainer: outer } = inner
      if (!outer || inner === container) break
      const enclosedText = inner
      element = outer.content.findIndex(next => next.getContainers().includes(enclosedText))
    }
  }

  /** Returns -1 if the point is before the pressed word or paragraph, 1 if the point is after it, and 0 otherwise. */
  private directionTo(x: number, y: number, column: number): Direction | 0 {
    const { container, anchor } = this
    if (!anchor) return 0
    const { paragraph, range } = anchor
    moveCursorToPoint(container, x, y, column)
    const inner = getCurrentContainer(container)
    const found = inner.content[inner.cursor.index]
    if (found === paragraph) {
      const position = getContentPos(paragraph)
      return position.compare(range.start) < 0 ? -1 : position.compare(range.end) > 0 ? 1 : 0
    }
    const holder = containerOf(paragraph.parent)
    const isBefore = inner === holder ? inner.cursor.index < paragraph.index : this.isAbove(paragraph, y, column)
    return isBefore ? -1 : 1
  }

  private isAbove({ placement }: CParagraph, y: number, column: number): boolean {
    const absolute = this.container.pageOfColumn(column)
    return absolute < placement.page || (absolute === placement.page && y < placement.y)
  }

  private growToUnit(direction: Direction): void {
    const { content, selection } = this.container
    const paragraph = content[selection.end]
    if (!isParagraph(paragraph) || !paragraph.selection.isUsed) return
    const start = getContentPos(paragraph, 'selectionStart')
    const { start: first, end: last } = rangeAround(paragraph, this.unit)
    const end = direction < 0 ? first : last
    setSelectionContentPos(paragraph, start, end)
    setContentPos(paragraph, end, { isExact: true })
  }
}

/** Returns the word or paragraph around the cursor. */
function rangeAround(paragraph: CParagraph, unit: Unit): PositionRange {
  if (unit === 'paragraph') return { start: getStartPos(paragraph), end: getEndPos(paragraph, { isBehindMark: true }) }
  const position = getContentPos(paragraph)
  return getWordRangeAtCursor(paragraph) ?? { start: position, end: position }
}

/** Returns the distance in mm between a point and the selected text of a paragraph. Infinity if nothing is selected. */
function distanceToSelection(container: CBlockContainer, paragraph: CParagraph, x: number, y: number): number {
  const toText = transformAtCursor(container)?.inverse()
  const [textX, textY] = toText ? [toText.mapX(x, y), toText.mapY(x, y)] : [x, y]
  const rects = [...paragraph.parts.keys()].flatMap(part => selectionRects(paragraph, part))
  const distances = rects.map(({ x: left, y: top, width, height }) =>
    Math.max(left - textX, textX - left - width, top - textY, textY - top - height, 0),
  )
  return Math.min(...distances)
}

function isBackwards(container: CBlockContainer): boolean {
  const { selection, content } = container
  if (selection.start !== selection.end) return selection.start > selection.end
  return content[selection.start]?.getSelectionBounds()?.direction === -1
}

/** Swaps the fixed and the moving end of the selection. The selected text stays the same. */
export function turnSelection(container: CBlockContainer): void {
  const { content, selection } = container
  const [first, last] = selectedRange(container)
  for (const element of content.slice(first, last + 1)) element.turnSelection()
  setSelectedRange(container, selection.end, selection.start)
}
