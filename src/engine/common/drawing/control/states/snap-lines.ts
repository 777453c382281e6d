import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getSnapLines } from '../../objects/drawing-transform'
import { hitDistances } from '../../geometry/hit-distances'
import type { GraphicObjectsController } from '../controller'

/** In layout pixels: that near, a line of another drawing holds the dragged ones. */
const magnet = 5

/** Places where the edges and middles of other drawings are, along one axis. In mm on the page. */
class SnapAxis {
  private readonly places: Float64Array

  constructor(places: readonly number[]) {
    this.places = Float64Array.from(places.filter(Number.isFinite)).sort()
  }

  /** The one next to `place`, if there is any. */
  nearest(place: number): number | undefined {
    const { places } = this
    let [low, high] = [0, places.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (places[middle]! < place) low = middle + 1
      else high = middle
    }
    const [before, after] = [places[low - 1], places[low]]
    if (before === undefined || after === undefined) return before ?? after
    return place - before < after - place ? before : after
  }
}

interface Snap {
  /** What has to be added to the movement. */
  readonly way: number
  /** Where the line is that holds the drawings. */
  readonly line: number | undefined
}

const noSnap: Snap = { way: 0, line: undefined }

/** Holds what is dragged at the lines of the other drawings. */
export class SnapLines {
  private readonly axes: { readonly x: SnapAxis; readonly y: SnapAxis }

  constructor(others: readonly GraphicObjectBase[]) {
    const lines = others.map(getSnapLines)
    this.axes = { x: new SnapAxis(lines.flatMap(({ x }) => x)), y: new SnapAxis(lines.flatMap(({ y }) => y)) }
  }

  /** For something that reaches from `start` to `end` along the axis. */
  snap(axis: 'x' | 'y', start: number, end = start): Snap {
    let found = noSnap
    let shortest = magnet * hitDistances.pixel
    for (const place of [start, (start + end) / 2, end]) {
      const line = this.axes[axis].nearest(place)
      if (line === undefined || Math.abs(line - place) > shortest) continue
      shortest = Math.abs(line - place)
      found = { way: line - place, line }
    }
    return found
  }
}

/** Those of all drawings beside the ones that are dragged; in a group, of its members. */
export function findSnapLines({ owner, activeTracks, activeGroup }: GraphicObjectsController, page: number): SnapLines {
  const moved = new Set(activeTracks.map(({ drawing }) => drawing))
  const others = activeGroup ? activeGroup.allDrawings : owner.getDrawings(page)
  return new SnapLines(others.filter(drawing => !moved.has(drawing) && !drawing.deleted))
}
