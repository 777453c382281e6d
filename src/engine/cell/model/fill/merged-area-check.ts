import type { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** Where a fill goes, and the merged areas that it meets. */
export interface FillTarget {
  readonly target: CellRectangle
  readonly sourceMerges: readonly CellRectangle[]
  readonly targetMerges: readonly CellRectangle[]
}

interface FillSize {
  /** Of a fill handle that was dragged; the painter has none, and its target may have other merged areas. */
  readonly isPromote: boolean
  readonly width: number
  readonly height: number
  readonly isVertical: boolean
  readonly count: number
}

/** Undefined when merged areas are in the way. A fill that only shortens its source is always possible. */
export function checkFillMergedAreas(
  source: CellRectangle,
  sourceSheet: Worksheet,
  target: CellRectangle,
  targetSheet: Worksheet,
  { isPromote, width, height, isVertical, count }: FillSize,
): FillTarget | undefined {
  if (isPromote && count >= 0 && count < (isVertical ? height : width)) {
    return { target, sourceMerges: [], targetMerges: [] }
  }
  if (targetSheet.merges.crossing(target).length > 0) return undefined
  const sourceMerges = sourceSheet.merges.inside(source).map(({ range }) => range)
  const targetMerges = targetSheet.merges.inside(target).map(({ range }) => range)
  if (isPromote && targetMerges.length > 0) {
    const [from, to] = [layoutSize(sourceMerges), layoutSize(targetMerges)]
    if (!from || !to || from.width !== to.width || from.height !== to.height) return undefined
  }
  return { target, sourceMerges, targetMerges }
}

/** The size that all of the merged areas have. */
function layoutSize([first, ...others]: readonly CellRectangle[]): CellRectangle | undefined {
  return others.every(({ width, height }) => width === first?.width && height === first.height) ? first : undefined
}
