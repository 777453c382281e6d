import type { RendererBase } from '../../../common/graphics/renderer-base'

/** A point in mm, or in the units of an outline. `y` increases downwards. */
export interface OutlinePoint {
  readonly x: number
  readonly y: number
}

/** Symbol of an equation object, such as a bracket or a sum, at the size that the object needs. Lengths are in mm. */
export class CMathOperatorGlyph {
  readonly width: number
  readonly height: number
  /** Part of the height that is above the baseline when the symbol is in text. */
  readonly ascent: number
  /** Whether the symbol is larger than its character in the font. */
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

  /** Returns the same symbol with additional space on both sides. */
  withRoom(room: number): CMathOperatorGlyph {
    const { width, height, ascent, isStretched } = this
    return new CMathOperatorGlyph({ width: width + 2 * room, height, ascent, isStretched }, (renderer, left, top) =>
      this.draw(renderer, left + room, top),
    )
  }

  /** Draws the symbol in the brush colour. `left` and `top` are its top left corner. */
  draw(renderer: RendererBase, left: number, top: number): void {
    this.paint(renderer, left, top)
  }
}

/** Placeholder for the symbol of an object that has none. */
export const emptyGlyph = new CMathOperatorGlyph({ width: 0, height: 0, isStretched: false }, () => {})

/** Returns a filled rectangle. */
export function ruleGlyph(width: number, height: number): CMathOperatorGlyph {
  return polygonGlyph([
    { x: 0, y: 0 },
    { x: width, y: 0 },
    { x: width, y: height },
    { x: 0, y: height },
  ])
}

/** Returns a line between two points, which are relative to the top left corner of the surrounding object. */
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

/**
 * Fills a path without aligning it to the pixels of the device. Thin strokes would otherwise disappear or become too
 * thick.
 */
export function fillOutline(renderer: RendererBase, trace: () => void): void {
  const hadGrid = renderer.getIntegerGrid()
  renderer.setIntegerGrid(false)
  renderer.beginPath()
  trace()
  renderer.fill()
  renderer.endPath()
  renderer.setIntegerGrid(hadGrid)
}
