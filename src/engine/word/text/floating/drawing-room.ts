/** Size of the space that a drawing takes up in its text, and its position there. Lengths are in mm. */
import { isNormalRotation } from '../../../common/drawing/format/rotation'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { Bounds } from '../layout/layout-records'
import type { AnchoredGraphic } from './anchored-graphic'
import type { CDrawingExtent, CParagraphDrawing } from './paragraph-drawing'

/**
 * Calculates the space that the drawing takes up in its text, and stores it in the drawing. `shown` is the size at which
 * it is shown, if that isn't the stored one.
 */
export function measureDrawing(
  drawing: CParagraphDrawing,
  shown: Readonly<Partial<CDrawingExtent>> | undefined = drawing.extent,
): void {
  const { graphic, placement, isInline } = drawing
  const { SizeRelH, SizeRelV, PositionH, PositionV } = placement
  drawing.setRoom(0, 0)
  if (!graphic) return
  const { Width = Number.NaN, Height = Number.NaN } = shown ?? {}
  const isRelative = graphic.hasRelativeSize || (!graphic.growsWithText && (SizeRelH || SizeRelV))
  if (Number.isFinite(Width) && Number.isFinite(Height) && !isRelative) {
    const { Left = 0, Top = 0, Right = 0, Bottom = 0 } = placement.EffectExtent ?? {}
    const isNormal = isNormalRotation(rotationOf(graphic))
    drawing.setRoom(
      validSize((isNormal ? Width : Height) + Left + Right),
      validSize((isNormal ? Height : Width) + Top + Bottom),
    )
    return
  }
  graphic.recalculate()
  const { bounds, extX, extY } = graphic
  drawing.setRoom(
    validSize(isInline || PositionH?.Align ? bounds.right - bounds.left : extX),
    validSize(isInline || PositionV?.Align ? bounds.bottom - bounds.top : extY),
  )
}

/** Measures a drawing that grows with its text, at the size at which it is shown. */
export function measureWithText(drawing: CParagraphDrawing): void {
  const { graphic } = drawing
  if (!graphic?.growsWithText) return
  graphic.recalculate()
  measureDrawing(drawing, { Width: graphic.extX, Height: graphic.extY })
}

/** Returns the stored rotation. `rot` has the same value only after the graphic was recalculated. */
function rotationOf(graphic: AnchoredGraphic): number {
  return graphic.getFrame ? (graphic.getFrame().rot ?? 0) : graphic.rot
}

/**
 * Returns the upper left corner of an inline drawing without its rotation, in mm. The space for the drawing begins at
 * `x`.
 */
export function cornerInLine(drawing: CParagraphDrawing, x: number, baseline: number): Point {
  const { graphic, extent, placement } = drawing
  const { Left = 0, Top = 0 } = placement.EffectExtent ?? {}
  const [width, height] = graphic?.growsWithText
    ? [graphic.extX, graphic.extY]
    : [extent?.Width ?? 0, extent?.Height ?? 0]
  // A box that stands on its side keeps its centre, so its edges move.
  const edgeShift = !graphic || isNormalRotation(rotationOf(graphic)) ? 0 : (width - height) / 2
  return { x: x + Left - edgeShift, y: baseline - drawing.height + Top + edgeShift }
}

/** Largest width or height of a drawing, in mm. */
const largestSize = 10_000

function validSize(size: number): number {
  return Number.isFinite(size) ? Math.max(0, Math.min(size, largestSize)) : 0
}

/** Returns the area that the drawing keeps free, including its effects and its distance to the text. */
export function getOuterBounds(drawing: CParagraphDrawing): Bounds {
  const { graphic, placement, isInline, x, y } = drawing
  const { extX: width, extY: height, rot } = graphic ?? { extX: drawing.width, extY: drawing.height, rot: 0 }
  const { Left = 0, Top = 0, Right = 0, Bottom = 0 } = placement.EffectExtent ?? {}
  const { DistL = 0, DistT = 0, DistR = 0, DistB = 0 } = isInline ? {} : placement
  // A box that stands on its side keeps its centre, so its edges move.
  const edgeShift = isNormalRotation(rot) ? 0 : (width - height) / 2
  return {
    left: x + edgeShift - Left - DistL,
    top: y - edgeShift - Top - DistT,
    right: x + width - edgeShift + Right + DistR,
    bottom: y + height + edgeShift + Bottom + DistB,
  }
}
