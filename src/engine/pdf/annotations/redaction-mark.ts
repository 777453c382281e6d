import { millimetresPerPoint } from '../../common/base/constants/units'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CPdfAnnotation } from './annotation'
import type { AnnotationKind } from './annotation-kind'
import { pdfColorToRgb } from './pdf-colors'
import { fillQuads, quadOutlines } from './text-markup'

/** Width of the outline, in points. */
const outlineWidth = 1

/** Opacity of the fill of a selected mark, from 0 to 255. The marked text can still be read. */
const selectedAlpha = 90

/**
 * Draws a redaction mark. Only applied marks are filled completely, because a filled area suggests that the content
 * below it has been removed. A selected mark on the screen has a see-through fill. Applied marks are already part of
 * the picture if the page comes from a file.
 */
function paintRedaction(annotation: CPdfAnnotation, renderer: RendererBase): void {
  const { props, isSelected, page } = annotation
  const isApplied = props.redactionId !== undefined
  if (isApplied && page?.entry.originIndex !== undefined) return
  renderer.saveState()
  if (isApplied) fillArea(annotation, renderer, 255 * (props.opacity ?? 1))
  else {
    if (isSelected && !renderer.purpose.hasFixedScale) fillArea(annotation, renderer, selectedAlpha)
    drawFrame(annotation, renderer)
  }
  renderer.restoreState()
}

function fillArea(annotation: CPdfAnnotation, renderer: RendererBase, alpha: number): void {
  const { r, g, b } = pdfColorToRgb(annotation.props.interiorColor)
  renderer.setBrushColor(r, g, b, alpha)
  fillQuads(annotation, renderer)
}

function drawFrame(annotation: CPdfAnnotation, renderer: RendererBase): void {
  const { r, g, b } = pdfColorToRgb(annotation.props.strokeColor)
  renderer.setIntegerGrid(false)
  renderer.setPenColor(r, g, b, 255)
  renderer.setPenWidth(outlineWidth * millimetresPerPoint * 1000)
  renderer.setDashPattern([])
  for (const outline of quadOutlines(annotation)) {
    renderer.beginPath()
    outline.forEach(({ x, y }, index) => {
      const position = [x * millimetresPerPoint, y * millimetresPerPoint] as const
      if (index === 0) renderer.moveTo(...position)
      else renderer.lineTo(...position)
    })
    renderer.closePath()
    renderer.stroke()
    renderer.endPath()
  }
}

export const redactionMark: AnnotationKind = { paint: paintRedaction, outlines: quadOutlines }
