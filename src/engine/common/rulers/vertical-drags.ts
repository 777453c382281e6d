/** Defines what can be dragged on the vertical ruler, and how that changes the document. All lengths are in mm. */
import type { HeaderFooterRuler } from '../page/view-port'
import { moveRowBorder, rowBorder } from '../page/table-border-drag'
import { RULER_OBJECT_TYPE_FOOTER, RULER_OBJECT_TYPE_HEADER, RULER_OBJECT_TYPE_TABLE } from './ruler-kinds'
import type { RulerState, RulerTarget } from './ruler-target'

export const VerticalDragKind = { None: 0, TopMargin: 1, BottomMargin: 2, Top: 3, Bottom: 4, Row: 5 } as const
export type VerticalDragKind = (typeof VerticalDragKind)[keyof typeof VerticalDragKind]

export interface VerticalHit {
  readonly kind: VerticalDragKind
  /** Index of the row border, or -1 for everything else. */
  readonly index: number
}

/** Range across the ruler in which marks can be hit. */
const hitBand = { left: 0.8, right: 4.2 }
const reachOfMouse = 1
/**
 * Largest distances at which a finger hits a mark. They are tried in this order, so that the finger takes the nearest
 * mark.
 */
const reachesOfFinger = [1, 2, 3]
/** Thickness of the outermost borders of a table. */
const outerBorder = 2
const leastText = 10

const noHit: VerticalHit = { kind: VerticalDragKind.None, index: -1 }

export function hitTestVerticalRuler(
  { context, edges, isWithoutMargins }: RulerState,
  x: number,
  y: number,
  reach = reachOfMouse,
): VerticalHit {
  if (x < hitBand.left || x > hitBand.right) return noHit
  const isAt = (position: number): boolean => Math.abs(position - y) <= reach
  const hit = (kind: VerticalDragKind, index = -1): VerticalHit => ({ kind, index })
  switch (context.kind) {
    case RULER_OBJECT_TYPE_HEADER:
      if (isAt(context.edges.top)) return hit(VerticalDragKind.Top)
      return isAt(context.edges.bottom) ? hit(VerticalDragKind.Bottom) : noHit
    case RULER_OBJECT_TYPE_FOOTER:
      return isAt(context.edges.top) ? hit(VerticalDragKind.Top) : noHit
    case RULER_OBJECT_TYPE_TABLE: {
      const { rows } = context.table
      for (let i = 0; rows.length > 0 && i <= rows.length; i++) {
        const [above, below] = [rows[i - 1], rows[i]]
        const top = above ? above.top + above.height : below!.top - outerBorder
        const bottom = below ? below.top : top + outerBorder
        if (top - reach < y && y < bottom + reach) return hit(VerticalDragKind.Row, i)
      }
      return noHit
    }
    default:
      if (isWithoutMargins) return noHit
      if (isAt(edges.top)) return hit(VerticalDragKind.TopMargin)
      return isAt(edges.bottom) ? hit(VerticalDragKind.BottomMargin) : noHit
  }
}

/**
 * Returns the mark that a finger hits. A finger covers more than a mouse, and even more of the page if the zoom is
 * below 100 %.
 */
export function hitByFinger(state: RulerState, x: number, y: number, zoom: number): VerticalHit {
  const hits = reachesOfFinger.map(reach => hitTestVerticalRuler(state, x, y, reach / Math.min(zoom, 1)))
  return hits.find(({ kind }) => kind !== VerticalDragKind.None) ?? noHit
}

/** Returns the position of the guide line of a drag, on the page. */
export function verticalPlace({ context, edges }: RulerState, { kind, index }: VerticalHit): number {
  if (kind === VerticalDragKind.TopMargin) return edges.top
  if (kind === VerticalDragKind.BottomMargin) return edges.bottom
  if (context.kind === RULER_OBJECT_TYPE_TABLE) return rowBorder(context.table, index)
  if (context.kind !== RULER_OBJECT_TYPE_HEADER && context.kind !== RULER_OBJECT_TYPE_FOOTER) return 0
  return kind === VerticalDragKind.Top ? context.edges.top : context.edges.bottom
}

export function moveVerticalHandle(state: RulerState, { kind, index }: VerticalHit, y: number): RulerState {
  const { context, edges, height } = state
  const position = Math.max(0, Math.min(y, height))
  if (kind === VerticalDragKind.TopMargin) {
    return { ...state, edges: { ...edges, top: Math.min(position, edges.bottom - leastText) } }
  }
  if (kind === VerticalDragKind.BottomMargin) {
    return { ...state, edges: { ...edges, bottom: Math.max(position, edges.top + leastText) } }
  }
  if (context.kind === RULER_OBJECT_TYPE_TABLE) {
    return { ...state, context: { ...context, table: moveRowBorder(context.table, index, position) } }
  }
  if (context.kind !== RULER_OBJECT_TYPE_HEADER && context.kind !== RULER_OBJECT_TYPE_FOOTER) return state
  return { ...state, context: { ...context, edges: moveHeaderFooter(context.edges, kind, position, height) } }
}

/** Moves an edge of a header, or a whole footer. */
function moveHeaderFooter(
  edges: HeaderFooterRuler,
  kind: VerticalDragKind,
  position: number,
  height: number,
): HeaderFooterRuler {
  const { isHeader, top, bottom } = edges
  if (kind === VerticalDragKind.Bottom) return { ...edges, bottom: Math.max(position, top) }
  if (isHeader) return { ...edges, top: Math.min(position, bottom) }
  const next = Math.min(position, height - (bottom - top))
  return { ...edges, top: next, bottom: next + bottom - top }
}

export function applyVerticalDrag(
  { context, edges, page }: RulerState,
  { kind }: VerticalHit,
  target: RulerTarget,
): void {
  if (kind === VerticalDragKind.None) return
  if (kind === VerticalDragKind.TopMargin || kind === VerticalDragKind.BottomMargin) return target.setEdges(edges, page)
  if (context.kind === RULER_OBJECT_TYPE_TABLE) return target.setTable(context.table)
  if (context.kind === RULER_OBJECT_TYPE_HEADER || context.kind === RULER_OBJECT_TYPE_FOOTER) {
    const { isHeader, top, bottom } = context.edges
    const isStart = isHeader && kind === VerticalDragKind.Top
    target.setHeaderFooter(isStart ? { isHeader, top } : { isHeader, bottom }, page)
  }
}
