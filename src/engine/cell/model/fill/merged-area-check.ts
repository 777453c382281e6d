import type { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** Target of a fill, with the merged areas inside the source and the target. */
export interface FillTarget {
  readonly target: CellRectangle
  readonly sourceMerges: readonly CellRectangle[]
  readonly targetMerges: readonly CellRectangle[]
}

interface FillSize {
  /**
   * Whether the fill handle was dragged. Otherwise the format painter is used, whose target can have merged areas of
   * any size.
   */
  readonly isPromote: boolean
  readonly width: number
  readonly height: number
  readonly isVertical: boolean
  readonly count: number
}

/**
 * Returns the target and its merged areas, or undefined if merged areas prevent the fill. Shortening the source is
 * always possible.
 */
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

/** Returns the first merged area if all have the same size, otherwise undefined. */
function layoutSize([first, ...others]: readonly CellRectangle[]): CellRectangle | undefined {
  return others.every(({ width, height }) => width === first?.width && height === first.height) ? first : undefined
}
