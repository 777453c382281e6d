/** Defines what can be dragged on the horizontal ruler, and how that changes the document. All lengths are in mm. */
import { columnBorder, moveColumnBorder } from '../page/table-border-drag'
import type { ColumnsRuler } from '../page/view-port'
import { RULER_OBJECT_TYPE_COLUMNS, RULER_OBJECT_TYPE_TABLE } from './ruler-kinds'
import type { IndentChange, RulerIndents, RulerState, RulerTab, RulerTarget } from './ruler-target'

export const RulerDragKind = {
  None: 0,
  LeftMargin: 1,
  RightMargin: 2,
  FirstLine: 3,
  LeftIndent: 4,
  /** Box below the left indent, which also moves the first line. */
  BothIndents: 5,
  RightIndent: 6,
  Tab: 7,
  table: 8,
  ColumnStart: 9,
  ColumnEnd: 10,
} as const
export type RulerDragKind = (typeof RulerDragKind)[keyof typeof RulerDragKind]

export interface RulerHandle {
  readonly kind: RulerDragKind
  /** Index of the tab, border or column. */
  readonly index: number
  /** Position on the page. */
  readonly position: number
  /** The tab before it is dragged. Undefined for other handles, and for a tab that the drag adds. */
  readonly tab?: RulerTab
}

/** Smallest width of text and columns. */
const leastText = 10
/**
 * Lower edge of the mark for the first line, from the top of the ruler. Between this mark and the left indent, a press
 * takes the margin behind them.
 */
const firstLineEnd = 2.8
/** Upper edge of the marks for the left and right indent, from the top of the ruler. */
export const upperHalf = 3.5
/** Upper edge of the box that moves both left indents, from the top of the ruler. */
export const boxTop = 5.2

/** Returns the edge at which the lines of the text begin, as a position on the page. */
export function startOfLines({ left, right, isRightToLeft }: RulerState['text']): number {
  return isRightToLeft ? right : left
}

/** Converts a distance from the start of the lines to a position on the page. */
export function placeInText(text: RulerState['text'], distance: number): number {
  return startOfLines(text) + (text.isRightToLeft ? -distance : distance)
}

/** Converts a position on the page to the distance from the start of the lines. */
export function distanceInText(text: RulerState['text'], x: number): number {
  return text.isRightToLeft ? text.right - x : x - text.left
}

/** Returns the handles at a height of the ruler, in the order in which a press finds them. */
export function horizontalHandles(state: RulerState, y: number): readonly RulerHandle[] {
  const { text, indents, tabs, edges, context } = state
  const handles: RulerHandle[] = []
  const add = (kind: RulerDragKind, position: number, index = 0): void => {
    handles.push({ kind, position, index })
  }
  if (indents) {
    const { left, right, firstLine } = indents
    if (y <= firstLineEnd) add(RulerDragKind.FirstLine, placeInText(text, left + firstLine))
    else if (y > upperHalf) {
      add(y < boxTop ? RulerDragKind.LeftIndent : RulerDragKind.BothIndents, placeInText(text, left))
      add(RulerDragKind.RightIndent, placeInText(text, text.right - text.left - right))
    }
  }
  for (const [index, tab] of tabs.entries()) {
    if (y > upperHalf) handles.push({ kind: RulerDragKind.Tab, position: placeInText(text, tab.position), index, tab })
  }
  if (context.kind === RULER_OBJECT_TYPE_TABLE) {
    const { table } = context
    for (let i = 0; i <= table.columns.length; i++) add(RulerDragKind.table, columnBorder(table, i), i)
  } else if (context.kind === RULER_OBJECT_TYPE_COLUMNS) {
    context.columns.columns.forEach(({ left, right }, i) => {
      add(RulerDragKind.ColumnStart, left, i)
      add(RulerDragKind.ColumnEnd, right, i)
    })
  } else if (!state.isWithoutMargins) {
    add(RulerDragKind.LeftMargin, edges.left)
    add(RulerDragKind.RightMargin, edges.right)
  }
  return handles
}

/**
 * Returns the handle that a press hits, or undefined if there is none. `reach` is the largest distance to the handle: 1
 * for a mouse, 3 for fingers, and more if the zoom is below 100 %.
 */
export function hitHorizontalRuler(state: RulerState, x: number, y: number, reach: number): RulerHandle | undefined {
  return horizontalHandles(state, y).find(({ position }) => Math.abs(position - x) <= reach)
}

const between = (value: number, from: number, to: number): number => Math.max(from, Math.min(value, to))

/** Returns the ruler state after moving a handle to a position on the page, or as near to it as possible. */
export function moveHorizontalHandle(state: RulerState, { kind, index }: RulerHandle, x: number): RulerState {
  const { text, edges, context, indents, tabs, width } = state
  switch (kind) {
    case RulerDragKind.LeftMargin: {
      const left = between(x, 0, edges.right - leastText)
      return { ...state, edges: { ...edges, left }, text: { ...text, left } }
    }
    case RulerDragKind.RightMargin: {
      const right = between(x, edges.left + leastText, width)
      return { ...state, edges: { ...edges, right }, text: { ...text, right } }
    }
    case RulerDragKind.Tab:
      return {
        ...state,
        tabs: tabs.map((tab, i) => (i === index ? { ...tab, position: distanceInText(text, x) } : tab)),
      }
    case RulerDragKind.table:
      if (context.kind !== RULER_OBJECT_TYPE_TABLE) return state
      return { ...state, context: { ...context, table: moveColumnBorder(context.table, index, x) } }
    case RulerDragKind.ColumnStart:
    case RulerDragKind.ColumnEnd: {
      if (context.kind !== RULER_OBJECT_TYPE_COLUMNS) return state
      const columns = moveColumnEdge(context.columns, index, kind === RulerDragKind.ColumnStart, x, width)
      return { ...state, context: { ...context, columns } }
    }
    default:
      return indents ? { ...state, indents: moveIndent(indents, kind, text, x) } : state
  }
}

function moveIndent(indents: RulerIndents, kind: RulerDragKind, text: RulerState['text'], x: number): RulerIndents {
  const { left, right, firstLine } = indents
  const width = text.right - text.left
  const distance = distanceInText(text, x)
  const furthest = width - right - leastText
  switch (kind) {
    case RulerDragKind.FirstLine:
      return { ...indents, firstLine: Math.min(distance, furthest) - left }
    case RulerDragKind.LeftIndent: {
      // The first line stays in place.
      const next = Math.min(distance, furthest)
      return { ...indents, left: next, firstLine: left + firstLine - next }
    }
    case RulerDragKind.BothIndents:
      return { ...indents, left: Math.min(distance, furthest, furthest - firstLine) }
    default:
      return { ...indents, right: width - Math.max(distance, left + Math.max(firstLine, 0) + leastText) }
  }
}

/** Returns the indents that a drag of this kind changes. Selected paragraphs keep their other indents. */
function movedIndents(kind: RulerDragKind, { left, right, firstLine }: RulerIndents): IndentChange {
  if (kind === RulerDragKind.FirstLine) return { firstLine }
  if (kind === RulerDragKind.LeftIndent) return { left, keepsFirstLines: true }
  return kind === RulerDragKind.BothIndents ? { left } : { right }
}

/**
 * Moves one edge of a column. The other columns stay in place, unless all columns must have the same width. The
 * outermost edges are those of the text.
 */
function moveColumnEdge(ruler: ColumnsRuler, index: number, isStart: boolean, x: number, width: number): ColumnsRuler {
  const { columns, isEqualWidth } = ruler
  const column = columns[index]
  if (!column) return ruler
  const isOutermost = isStart ? index === 0 : index === columns.length - 1
  if (isEqualWidth)
    return moveEqualColumns(ruler, isOutermost ? (isStart ? 'left' : 'right') : 'space', index, isStart, x, width)
  const next = isStart
    ? { ...column, left: between(x, columns[index - 1]?.right ?? 0, column.right - leastText) }
    : { ...column, right: between(x, column.left + leastText, columns[index + 1]?.left ?? width) }
  return { ...ruler, columns: columns.map((other, i) => (i === index ? next : other)) }
}

/** Moves one edge of equally wide columns. They stay equally wide. */
function moveEqualColumns(
  ruler: ColumnsRuler,
  what: 'left' | 'right' | 'space',
  index: number,
  isStart: boolean,
  x: number,
  width: number,
): ColumnsRuler {
  const { columns } = ruler
  const count = columns.length
  let [left, right] = [columns[0]!.left, columns[count - 1]!.right]
  let space = count > 1 ? columns[1]!.left - columns[0]!.right : 0
  const least = count * leastText + (count - 1) * space
  if (what === 'left') left = between(x, 0, right - least)
  else if (what === 'right') right = between(x, left + least, width)
  else {
    const middle = (columns[isStart ? index - 1 : index]!.right + columns[isStart ? index : index + 1]!.left) / 2
    space = between(2 * (isStart ? x - middle : middle - x), 0, (right - left - count * leastText) / (count - 1))
  }
  const each = (right - left - space * (count - 1)) / count
  const next = columns.map((_, i) => {
    const start = left + i * (each + space)
    return { left: start, right: start + each }
  })
  return { ...ruler, columns: next }
}

/** Returns the smallest position of a tab, in mm from the start of the lines. */
export function smallestTab({ indents }: RulerState): number {
  const { left = 0, firstLine = 0 } = indents ?? {}
  return Math.min(left, left + firstLine)
}

/** Band of the ruler in which a released tab is kept. Outside of it, the tab is removed. */
const tabBand = { top: 3, bottom: 5.6 }

/** Whether a tab at this distance from the start of the lines is beside the text, and not in or beyond its margins. */
export function isInTabRange(state: RulerState, position: number): boolean {
  return position >= smallestTab(state) && position <= state.text.right - state.text.left
}

/** Writes the result of a drag into the document. `y` is where the drag ended, from the top of the ruler. */
export function applyHorizontalDrag(
  state: RulerState,
  { kind, index, tab: before }: RulerHandle,
  y: number,
  target: RulerTarget,
): void {
  const { context, indents, tabs, page, edges } = state
  switch (kind) {
    case RulerDragKind.None:
      return
    case RulerDragKind.LeftMargin:
    case RulerDragKind.RightMargin:
      return target.setEdges(edges, page)
    case RulerDragKind.Tab: {
      const tab = tabs[index]
      const isKept = tab && tabBand.top < y && y <= tabBand.bottom && isInTabRange(state, tab.position)
      if (before || isKept) target.changeTab(before, isKept ? tab : undefined)
      return
    }
    case RulerDragKind.table:
      if (context.kind === RULER_OBJECT_TYPE_TABLE) target.setTable(context.table)
      return
    case RulerDragKind.ColumnStart:
    case RulerDragKind.ColumnEnd:
      if (context.kind === RULER_OBJECT_TYPE_COLUMNS) target.setColumns(context.columns, page)
      return
    default:
      if (indents) target.setIndents(movedIndents(kind, indents))
  }
}
