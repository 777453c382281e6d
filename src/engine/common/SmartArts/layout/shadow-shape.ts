import { Matrix2D } from '../../graphics/matrix-2d'
import type { Bounds } from '../../../word/text/layout/layout-records'

/** A command of a path, in mm from the upper left corner of its shape. */
export type PathStep =
  | { readonly kind: 'move' | 'line'; readonly x: number; readonly y: number }
  /** Angles in radians, clockwise. */
  | { readonly kind: 'arc'; readonly radius: number; readonly start: number; readonly swing: number }

/**
 * What an algorithm moves and sizes before there is a drawing. In mm; the place is measured from that of the node above. A shape
 * without a form is room for others.
 */
export class CSmartArtShadowShape {
  x = 0
  y = 0
  width = 0
  height = 0
  /** In radians, clockwise. */
  rotation = 0
  /** A preset form, "path" for `path`; undefined: there is nothing to see. */
  type: string | undefined = undefined
  /** By their numbers from 1: degrees for angles, otherwise parts of 1. */
  adjustments: ReadonlyMap<number, number> = new Map()
  path: readonly PathStep[] = []
  hasHeadArrow = false
  hasTailArrow = false
  /** As large as it would be if nobody had changed its size. */
  baseWidth = 0
  baseHeight = 0

  setSize(width: number, height: number): void {
    this.width = this.baseWidth = width
    this.height = this.baseHeight = height
  }

  moveTo(dx: number, dy: number): void {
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

  /** `axisAligned`: the box as if it was not turned. A negative size lies on the other side of its place. */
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

/** The box around boxes; undefined without any. */
export function unionOf(boxes: readonly Bounds[]): Bounds | undefined {
  if (boxes.length === 0) return undefined
  return {
    left: Math.min(...boxes.map(({ left }) => left)),
    top: Math.min(...boxes.map(({ top }) => top)),
    right: Math.max(...boxes.map(({ right }) => right)),
    bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
  }
}
