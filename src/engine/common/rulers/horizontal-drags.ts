/** Defines what can be dragged on the horizontal ruler, and how that changes the document. All lengths are in mm. */
import { columnBorder, moveColumnBorder } from '../page/table-border-drag'
import type { ColumnsRuler } from '../page/view-port'
import { RULER_OBJECT_TYPE_COLUMNS, RULER_OBJECT_TYPE_TABLE } from './ruler-kinds'
import type { RulerIndents, RulerState, RulerTarget } from './ruler-target'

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

/** Returns the handles at a height of the ruler, in the order in which a press finds them. */
export function horizontalHandles(state: RulerState, y: number): readonly RulerHandle[] {
  const { text, indents, tabs, edges, context } = state
  const handles: RulerHandle[] = []
  const add = (kind: RulerDragKind, position: number, index = 0): void => {
    handles.push({ kind, position, index })
  }
  if (indents) {
    const left = text.left + indents.left
    if (y <= firstLineEnd) add(RulerDragKind.FirstLine, left + indents.firstLine)
    else if (y > upperHalf) {
      add(y < boxTop ? RulerDragKind.LeftIndent : RulerDragKind.BothIndents, left)
      add(RulerDragKind.RightIndent, text.right - indents.right)
    }
  }
  tabs.forEach(({ position }, i) => y > upperHalf && add(RulerDragKind.Tab, text.left + position, i))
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
      return { ...state, tabs: tabs.map((tab, i) => (i === index ? { ...tab, position: x - text.left } : tab)) }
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
  const end = text.right - right - leastText
  switch (kind) {
    case RulerDragKind.FirstLine:
      return { ...indents, firstLine: Math.min(x, end) - text.left - left }
    case RulerDragKind.LeftIndent: {
      // The first line stays in place.
      const next = Math.min(x, end) - text.left
      return { ...indents, left: next, firstLine: left + firstLine - next }
    }
    case RulerDragKind.BothIndents:
      return { ...indents, left: Math.min(x, end, end - firstLine) - text.left }
    default:
      return { ...indents, right: text.right - Math.max(x, text.left + left + Math.max(firstLine, 0) + leastText) }
  }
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

/** Returns the smallest position of a tab, in mm from the left edge of the text. */
export function smallestTab({ indents }: RulerState): number {
  const { left = 0, firstLine = 0 } = indents ?? {}
  return Math.min(left, left + firstLine)
}

/** Band of the ruler in which a released tab is kept. Outside of it, the tab is removed. */
const tabBand = { top: 3, bottom: 5.6 }

/** Whether a tab that is released at this position and height of the ruler is kept. */
function keepsTab(state: RulerState, position: number, y: number): boolean {
  const { text } = state
  if (y <= tabBand.top || y > tabBand.bottom) return false
  return position >= smallestTab(state) && position <= text.right - text.left
}

/** Writes the result of a drag into the document. `y` is where the drag ended, from the top of the ruler. */
export function applyHorizontalDrag(
  state: RulerState,
  { kind, index }: RulerHandle,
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
    case RulerDragKind.Tab:
      return target.setTabs(tabs.filter(({ position }, i) => i !== index || keepsTab(state, position, y)))
    case RulerDragKind.table:
      if (context.kind === RULER_OBJECT_TYPE_TABLE) target.setTable(context.table)
      return
    case RulerDragKind.ColumnStart:
    case RulerDragKind.ColumnEnd:
      if (context.kind === RULER_OBJECT_TYPE_COLUMNS) target.setColumns(context.columns, page)
      return
    default:
      if (indents) target.setIndents(indents)
  }
}
