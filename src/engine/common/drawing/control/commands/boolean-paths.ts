/** Combines outlines, for example their union or intersection. Coordinates are in mm on the page. */
import paper from 'paper/dist/paper-core'
import { lazy } from '../../../base/lazy'
import type { Matrix2D, Point } from '../../../graphics/matrix-2d'
import type { PathPen } from '../../../graphics/path-pen'
import { CPathCommandList } from '../../geometry/path-commands'
import { type EditedOutline, straight } from '../tracks/edited-outline'

export type MergeOperation = 'unite' | 'intersect' | 'subtract' | 'exclude' | 'divide'

/** Something that can replay its outline on a pen, such as the path of a geometry. */
export interface ReplayedPath {
  replay(pen: PathPen): unknown
}

/** Smallest area of a piece that is kept, in mm². Smaller pieces are left over by the calculation. */
const smallestArea = 0.01

/** Initialises the geometry library. It requires this although nothing is drawn with it. */
const start = lazy(() => paper.setup(new paper.Size(1, 1)))

/** Converts a path to page coordinates, in the form that the geometry library needs. */
export function pathToCompoundPath(path: ReplayedPath, transform: Readonly<Matrix2D>): paper.CompoundPath {
  start()
  const compound = new paper.CompoundPath({ insert: false, fillRule: 'nonzero' })
  const at = (x: number, y: number): paper.Point => new paper.Point(transform.mapX(x, y), transform.mapY(x, y))
  let first = at(0, 0)
  let isOpen = false
  /** Begins a new figure if necessary. A line that follows a closed figure begins at that figure's first point. */
  const goOn = (): paper.CompoundPath => {
    if (!isOpen) compound.moveTo(first)
    isOpen = true
    return compound
  }
  path.replay({
    moveTo(x, y) {
      first = at(x, y)
      isOpen = false
    },
    lineTo: (x, y) => goOn().lineTo(at(x, y)),
    quadTo: (x1, y1, x, y) => goOn().quadraticCurveTo(at(x1, y1), at(x, y)),
    curveTo: (x1, y1, x2, y2, x, y) => goOn().cubicCurveTo(at(x1, y1), at(x2, y2), at(x, y)),
    closePath() {
      if (isOpen) compound.closePath()
      isOpen = false
    },
  })
  return compound
}

const withoutInsertion = { insert: false } as const
const isThere = (path: paper.PathItem): boolean => areaOf(path) >= smallestArea

/** Returns the area in mm². */
export function areaOf(path: paper.PathItem): number {
  return path instanceof paper.Path || path instanceof paper.CompoundPath ? Math.abs(path.area) : 0
}

/** Returns the union of all paths, or undefined if there are none. */
export function uniteAll(paths: readonly paper.PathItem[]): paper.PathItem | undefined {
  const [first, ...others] = paths
  return others.reduce<paper.PathItem | undefined>((united, path) => united?.unite(path, withoutInsertion), first)
}

/** Returns one outline for each new shape. Empty if nothing is left. */
export function combinePaths(paths: readonly paper.PathItem[], operation: MergeOperation): readonly paper.PathItem[] {
  if (operation === 'divide') return dividePaths(paths)
  const [first, ...others] = paths
  if (!first) return []
  const result = others.reduce((combined, path) => combined[operation](path, withoutInsertion), first)
  return [result].filter(isThere)
}

/**
 * Splits the area of all paths along their outlines. Each path splits the previous pieces, and its remaining part
 * becomes another piece.
 */
function dividePaths(paths: readonly paper.PathItem[]): readonly paper.PathItem[] {
  return paths.reduce<readonly paper.PathItem[]>((pieces, path) => {
    const isNear = ({ bounds }: paper.PathItem): boolean => bounds.intersects(path.bounds)
    const rest = pieces.filter(isNear).reduce((left, piece) => left.subtract(piece, withoutInsertion), path)
    const split = pieces.flatMap(piece =>
      isNear(piece) ? [piece.intersect(path, withoutInsertion), piece.subtract(path, withoutInsertion)] : piece,
    )
    return [...split, rest].filter(isThere)
  }, [])
}

const plainList = new CPathCommandList().share()

/** Returns an outline with its points mapped by `transform`. */
export function outlineOfPath(item: paper.PathItem, transform: Readonly<Matrix2D>): EditedOutline {
  const pointOf = ({ x, y }: paper.Point): Point => ({ x: transform.mapX(x, y), y: transform.mapY(x, y) })
  const paths = item instanceof paper.CompoundPath ? item.children : [item]
  const lines = paths.flatMap(path => {
    // Where edges coincide, paths without an area can be left over.
    if (!(path instanceof paper.Path) || !isThere(path)) return []
    return {
      start: pointOf(path.curves[0]!.point1),
      segments: path.curves.map(({ point1, point2, handle1, handle2 }) => {
        const [from, end] = [pointOf(point1), pointOf(point2)]
        if (handle1.isZero() && handle2.isZero()) return straight(from, end)
        return { control1: pointOf(point1.add(handle1)), control2: pointOf(point2.add(handle2)), end }
      }),
      isClosed: true,
    }
  })
  return [{ list: plainList, lines }]
}
