import { isHidden } from '../../objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getSnapLines } from '../../objects/drawing-transform'
import { hitDistances } from '../../geometry/hit-distances'
import type { GraphicObjectsController } from '../controller'

/** Distance at which dragged drawings snap to a line, in layout pixels. */
const magnet = 5

/** Sorted positions of the edges and middles of other drawings along one axis, in mm on the page. */
class SnapAxis {
  private readonly positions: Float64Array

  constructor(positions: readonly number[]) {
    this.positions = Float64Array.from(positions.filter(Number.isFinite)).sort()
  }

  /** Returns the position nearest to `position`, or undefined if there are none. */
  nearest(position: number): number | undefined {
    const { positions } = this
    let [low, high] = [0, positions.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (positions[middle]! < position) low = middle + 1
      else high = middle
    }
    const [before, after] = [positions[low - 1], positions[low]]
    if (before === undefined || after === undefined) return before ?? after
    return position - before < after - position ? before : after
  }
}

interface Snap {
  /** Distance that must be added to the movement, in mm. */
  readonly distance: number
  /** Position of the line that the drawings snap to. Undefined if none is near. */
  readonly line: number | undefined
}

const noSnap: Snap = { distance: 0, line: undefined }

/** Lines of other drawings that dragged drawings snap to. */
export class SnapLines {
  private readonly axes: { readonly x: SnapAxis; readonly y: SnapAxis }

  constructor(others: readonly GraphicObjectBase[]) {
    const lines = others.map(getSnapLines)
    this.axes = { x: new SnapAxis(lines.flatMap(({ x }) => x)), y: new SnapAxis(lines.flatMap(({ y }) => y)) }
  }

  /** Returns how an object that extends from `start` to `end` snaps to the nearest line. */
  snap(axis: 'x' | 'y', start: number, end = start): Snap {
    let found = noSnap
    let shortest = magnet * hitDistances.pixel
    for (const position of [start, (start + end) / 2, end]) {
      const line = this.axes[axis].nearest(position)
      if (line === undefined || Math.abs(line - position) > shortest) continue
      shortest = Math.abs(line - position)
      found = { distance: line - position, line }
    }
    return found
  }
}

/**
 * Returns the lines of all visible drawings that are not dragged: those of the entered group, or otherwise of the page.
 */
export function findSnapLines({ owner, activeTracks, activeGroup }: GraphicObjectsController, page: number): SnapLines {
  const moved = new Set(activeTracks.map(({ drawing }) => drawing))
  const others = activeGroup ? activeGroup.allDrawings : owner.getDrawings(page)
  return new SnapLines(others.filter(drawing => !moved.has(drawing) && !drawing.deleted && !isHidden(drawing)))
}
