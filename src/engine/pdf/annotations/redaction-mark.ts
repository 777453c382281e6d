import { millimetresPerPoint } from '../../common/base/constants/units'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CPdfAnnotation } from './annotation'
import type { AnnotationKind } from './annotation-kind'
import { pdfColorToRgb } from './pdf-colors'
import { fillQuads, quadOutlines } from './text-markup'

/** Width of the outline, in points. */
const outlineWidth = 1

/**
 * Draws a redaction mark. It is an outline, but while it is selected, it looks as the place will look after redaction.
 * Applied marks are already part of the picture if the page comes from a file.
 */
function paintRedaction(annotation: CPdfAnnotation, renderer: RendererBase): void {
  const { props, isSelected, page } = annotation
  const isApplied = props.redactionId !== undefined
  if (isApplied && page?.entry.originIndex !== undefined) return
  renderer.saveState()
  if (isApplied || isSelected) fillRedaction(annotation, renderer)
  else {
    const { r, g, b } = pdfColorToRgb(props.strokeColor)
    renderer.setIntegerGrid(false)
    renderer.setPenColor(r, g, b, 255)
    renderer.setPenWidth(outlineWidth * millimetresPerPoint * 1000)
    renderer.setDashPattern([])
    for (const outline of quadOutlines(annotation)) {
      renderer.beginPath()
      outline.forEach(({ x, y }, index) => {
        const place = [x * millimetresPerPoint, y * millimetresPerPoint] as const
        if (index === 0) renderer.moveTo(...place)
        else renderer.lineTo(...place)
      })
      renderer.closePath()
      renderer.stroke()
      renderer.endPath()
    }
  }
  renderer.restoreState()
}

/** Fills the marked area as it looks after redaction. */
function fillRedaction(annotation: CPdfAnnotation, renderer: RendererBase): void {
  const { interiorColor, opacity = 1 } = annotation.props
  const { r, g, b } = pdfColorToRgb(interiorColor)
  renderer.setBrushColor(r, g, b, 255 * opacity)
  fillQuads(annotation, renderer)
}

export const redactionMark: AnnotationKind = { paint: paintRedaction, outlines: quadOutlines }
