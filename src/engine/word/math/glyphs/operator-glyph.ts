import type { RendererBase } from '../../../common/graphics/renderer-base'

/** In mm, or in the units of an outline; y runs downwards. */
export interface OutlinePoint {
  readonly x: number
  readonly y: number
}

/** A sign in the size that its object needs. Lengths in mm. */
export class CMathOperatorGlyph {
  readonly width: number
  readonly height: number
  /** How much of the height stands above the baseline when the sign stands in text. */
  readonly ascent: number
  /** It was drawn larger than the font has it as a character. */
  readonly isStretched: boolean
  private readonly paint: (renderer: RendererBase, left: number, top: number) => void

  constructor(
    size: { readonly width: number; readonly height: number; readonly ascent?: number; readonly isStretched?: boolean },
    paint: (renderer: RendererBase, left: number, top: number) => void,
  ) {
    this.width = size.width
    this.height = size.height
    this.ascent = size.ascent ?? size.height
    this.isStretched = size.isStretched ?? true
    this.paint = paint
  }

  /** The same sign with room on its left and its right. */
  withRoom(room: number): CMathOperatorGlyph {
    const { width, height, ascent, isStretched } = this
    return new CMathOperatorGlyph({ width: width + 2 * room, height, ascent, isStretched }, (renderer, left, top) =>
      this.draw(renderer, left + room, top),
    )
  }

  /** Draws the sign in the brush colour, with its top left corner at the point. */
  draw(renderer: RendererBase, left: number, top: number): void {
    this.paint(renderer, left, top)
  }
}

/** Stands where an object has no sign. */
export const emptyGlyph = new CMathOperatorGlyph({ width: 0, height: 0, isStretched: false }, () => {})

/** A filled rectangle. */
export function ruleGlyph(width: number, height: number): CMathOperatorGlyph {
  return polygonGlyph([
    { x: 0, y: 0 },
    { x: width, y: 0 },
    { x: width, y: height },
    { x: 0, y: height },
  ])
}

/** A line between two points, from the top left corner of what it stands in. */
export function lineGlyph(from: OutlinePoint, to: OutlinePoint, thickness: number): CMathOperatorGlyph {
  const [dx, dy] = [to.x - from.x, to.y - from.y]
  const half = thickness / 2 / (Math.hypot(dx, dy) || 1)
  const across = { x: dy * half, y: -dx * half }
  return polygonGlyph([
    { x: from.x - across.x, y: from.y - across.y },
    { x: from.x + across.x, y: from.y + across.y },
    { x: to.x + across.x, y: to.y + across.y },
    { x: to.x - across.x, y: to.y - across.y },
  ])
}

export function polygonGlyph(corners: readonly OutlinePoint[]): CMathOperatorGlyph {
  const [width, height] = [Math.max(...corners.map(({ x }) => x)), Math.max(...corners.map(({ y }) => y))]
  return new CMathOperatorGlyph({ width, height }, (renderer, left, top) =>
    fillOutline(renderer, () => {
      corners.forEach(({ x, y }, i) =>
        i === 0 ? renderer.moveTo(left + x, top + y) : renderer.lineTo(left + x, top + y),
      )
      renderer.closePath()
    }),
  )
}

/** Fills a path between the pixels of the device too: thin strokes would get lost or thick. */
export function fillOutline(renderer: RendererBase, trace: () => void): void {
  const hadGrid = renderer.getIntegerGrid()
  renderer.setIntegerGrid(false)
  renderer.beginPath()
  trace()
  renderer.fill()
  renderer.endPath()
  renderer.setIntegerGrid(hadGrid)
}
