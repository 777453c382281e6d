import { Matrix2D } from '../../graphics/matrix-2d'
import type { Bounds } from '../../../word/text/layout/layout-records'

/** A command of a path. Lengths are in mm from the upper left corner of the shape. */
export type PathStep =
  | { readonly kind: 'move' | 'line'; readonly x: number; readonly y: number }
  /** An arc with angles in radians, clockwise. */
  | { readonly kind: 'arc'; readonly radius: number; readonly start: number; readonly swing: number }

/**
 * Position and size of a shape during the layout, before it has a drawing. Lengths are in mm. The position is at first
 * relative to the parent node, and at the end of the layout to the diagram. Without a `type`, the shape only takes up
 * space.
 */
export class CSmartArtShadowShape {
  x = 0
  y = 0
  width = 0
  height = 0
  /** Rotation in radians, clockwise. */
  rotation = 0
  /** Name of a preset, or "path" for the outline in `path`. Undefined if the shape is invisible. */
  type: string | undefined = undefined
  /** Adjustments of the preset by their numbers, from 1. Angles are in degrees, all others are fractions. */
  adjustments: ReadonlyMap<number, number> = new Map()
  path: readonly PathStep[] = []
  /** Area for the text, as shares of the width and height. If it is undefined, the outline determines the area. */
  textArea: Bounds | undefined = undefined
  hasHeadArrow = false
  hasTailArrow = false
  /** Width in mm, before the user's own size is applied. */
  baseWidth = 0
  /** Height in mm, before the user's own size is applied. */
  baseHeight = 0

  setSize(width: number, height: number): void {
    this.width = this.baseWidth = width
    this.height = this.baseHeight = height
  }

  moveBy(dx: number, dy: number): void {
    this.x += dx
    this.y += dy
  }

  scale(x: number, y: number): void {
    this.x *= x
    this.y *= y
    this.width *= x
    this.height *= y
    this.baseWidth *= x
    this.baseHeight *= y
  }

  /**
   * Returns the bounding box, which ignores the rotation if `axisAligned` is true. A negative width extends to the
   * left, a negative height upwards.
   */
  getBounds(axisAligned = true): Bounds {
    const { x, y, width, height, rotation } = this
    const [left, right] = width < 0 ? [x + width, x] : [x, x + width]
    const [top, bottom] = height < 0 ? [y + height, y] : [y, y + height]
    if (axisAligned || rotation === 0) return { left, top, right, bottom }
    const [middleX, middleY] = [(left + right) / 2, (top + bottom) / 2]
    const turned = new Matrix2D().rotate(rotation)
    const halfWidth = (Math.abs(turned.a) * (right - left) + Math.abs(turned.c) * (bottom - top)) / 2
    const halfHeight = (Math.abs(turned.b) * (right - left) + Math.abs(turned.d) * (bottom - top)) / 2
    return {
      left: middleX - halfWidth,
      top: middleY - halfHeight,
      right: middleX + halfWidth,
      bottom: middleY + halfHeight,
    }
  }
}

/** Returns the smallest box around all boxes, or undefined if there are none. */
export function unionOf(boxes: readonly Bounds[]): Bounds | undefined {
  if (boxes.length === 0) return undefined
  return {
    left: Math.min(...boxes.map(({ left }) => left)),
    top: Math.min(...boxes.map(({ top }) => top)),
    right: Math.max(...boxes.map(({ right }) => right)),
    bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
  }
}
