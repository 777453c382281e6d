import type { Point } from '../../common/graphics/matrix-2d'
import { type TurnedPage, turnOf } from '../document/page-transforms'
import { type Box, boxAround, cornersOf } from './places'

interface PastedPlaces {
  /** Distances by which the copies are moved if there is room, such as to the point of a long press. */
  readonly way: Point | undefined
  readonly page: TurnedPage
  /** Distance between a copy and an earlier one on each axis. */
  readonly step: number
  /** Whether copies that are moved by these distances would cover earlier ones. */
  isTaken(moves: readonly Point[]): boolean
}

/**
 * Returns the distances by which copies must be moved so that they stay on the page and don't cover earlier copies. They
 * keep their distances from each other if there is room. `boxes` are their places before. All lengths have the same unit.
 */
export function movesToFreePlaces(
  boxes: readonly Box[],
  { way = { x: 0, y: 0 }, page, step, isTaken }: PastedPlaces,
): readonly Point[] {
  const all = boxAround(boxes.flatMap(cornersOf))
  const within = (distance: number, start: number, length: number, room: number): number =>
    Math.max(-start, Math.min(distance, room - start - length))
  // On the screen, later copies are to the right and below, also on rotated pages.
  const { a, b, c, d } = turnOf(page)
  const movesAt = (aside: number): readonly Point[] =>
    boxes.map(box => {
      const across = all.width <= page.width ? all : box
      const down = all.height <= page.height ? all : box
      return {
        x: within(way.x + aside * (a + b), across.x, across.width, page.width),
        y: within(way.y + aside * (c + d), down.y, down.height, page.height),
      }
    })
  // At an edge of the page, copies move along the edge, and from its lower right corner to the upper left.
  const count = Math.ceil(Math.max(page.width, page.height) / step)
  const steps = Array.from({ length: 2 * count }, (_, index) => (index < count ? index : count - 1 - index))
  return movesAt((steps.find(number => !isTaken(movesAt(number * step))) ?? 0) * step)
}
