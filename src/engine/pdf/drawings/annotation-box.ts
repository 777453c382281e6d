/** The box that annotations have inside of their rectangle. */
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import type { Geometry } from '../../common/drawing/geometry/geometry'
import type { Point } from '../../common/graphics/matrix-2d'
import type { CPdfAnnotation } from '../annotations/annotation'
import { cloudyBorder } from '../annotations/cloudy-border'
import { PdfAnnotationType, PdfBorderEffect } from '../module/pdf-codes'
import { cornersOf, mm, type Box } from './places'

const { Square, Circle } = PdfAnnotationType

/** Left, top, right, bottom: from the rectangle to the outline in it. Lines lie on both sides of an outline, and inside of the rectangle. */
export function marginsOf({ props, type }: CPdfAnnotation): readonly [number, number, number, number] {
  const [left = 0, top = 0, right = 0, bottom = 0] = props.differences ?? []
  const half = type === Square || type === Circle ? (props.border?.width ?? 1) / 2 : 0
  return [left + half, top + half, right + half, bottom + half]
}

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

/** The intensity of a cloudy border; 0 for any other. */
export function cloudOf({ props }: CPdfAnnotation): number {
  const { style, intensity = 0 } = props.borderEffect ?? {}
  return style === PdfBorderEffect.Cloudy ? Math.max(0, intensity) : 0
}

/** A cloudy border goes around it in place of its outline. */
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
