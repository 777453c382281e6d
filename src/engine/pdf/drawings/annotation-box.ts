/** The box inside the rectangle of an annotation, without the margins. */
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import type { Geometry } from '../../common/drawing/geometry/geometry'
import type { Point } from '../../common/graphics/matrix-2d'
import type { CPdfAnnotation } from '../annotations/annotation'
import { cloudyBorder } from '../annotations/cloudy-border'
import { PdfAnnotationType, PdfBorderEffect } from '../module/pdf-codes'
import { cornersOf, mm, type Box } from './places'

const { Square, Circle } = PdfAnnotationType

/**
 * Returns the distances from the annotation's rectangle to the outline inside it, in points: left, top, right, bottom.
 * Half of a border is outside the outline, but still inside the rectangle.
 */
export function marginsOf({ props, type }: CPdfAnnotation): readonly [number, number, number, number] {
  const [left = 0, top = 0, right = 0, bottom = 0] = props.differences ?? []
  const half = type === Square || type === Circle ? (props.border?.width ?? 1) / 2 : 0
  return [left + half, top + half, right + half, bottom + half]
}

/** Returns the box of the outline inside the annotation's rectangle, in mm. */
export function innerBox(annotation: CPdfAnnotation): Box {
  const { rect } = annotation
  const [left, top, right, bottom] = marginsOf(annotation)
  return {
    x: mm(rect.left + left),
    y: mm(rect.top + top),
    width: Math.max(0, mm(rect.right - rect.left - left - right)),
    height: Math.max(0, mm(rect.bottom - rect.top - top - bottom)),
  }
}

/** Returns the intensity of a cloudy border, or 0 for other borders. */
export function cloudOf({ props }: CPdfAnnotation): number {
  const { style, intensity = 0 } = props.borderEffect ?? {}
  return style === PdfBorderEffect.Cloudy ? Math.max(0, intensity) : 0
}

/** Returns the outline of a box: a preset shape, or a cloudy border around it. */
export function boxGeometry(annotation: CPdfAnnotation, box: Box, preset: string): Readonly<Geometry> {
  const intensity = cloudOf(annotation)
  if (intensity === 0) return presetGeometry(preset)
  const corners = preset === 'ellipse' ? ellipsePoints(box) : cornersOf(box)
  return cloudyBorder(corners, box, intensity)
}

const ellipseSides = 36

const ellipsePoints = ({ x, y, width, height }: Box): readonly Point[] =>
  Array.from({ length: ellipseSides }, (_, index) => {
    const angle = (2 * Math.PI * index) / ellipseSides
    return { x: x + (width / 2) * (1 + Math.cos(angle)), y: y + (height / 2) * (1 + Math.sin(angle)) }
  })
