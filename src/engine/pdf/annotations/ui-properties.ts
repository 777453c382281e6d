import { outermostOf } from '../../common/drawing/control/command-protocol'
import { getTextTargetDrawing } from '../../common/drawing/control/text-target'
import { drawingHolders } from '../document/page-object'
import { PdfAnnotationType, PdfBorderStyle, PdfLineEnding } from '../module/pdf-codes'
import type { CPdfAnnotation } from './annotation'
import { pdfColorToRgb, type RgbColor } from './pdf-colors'

/** How an annotation looks, for whoever offers to change that. What its kind doesn't have is missing. */
export interface AnnotationUiProperties {
  readonly type: PdfAnnotationType
  readonly fill: RgbColor
  readonly stroke: RgbColor
  /** From 0 to 1. */
  readonly opacity: number
  readonly borderStyle?: PdfBorderStyle
  /** In points. */
  readonly borderWidth?: number
  /** Of a callout: where it points at. */
  readonly startEnding?: PdfLineEnding
  readonly endEnding?: PdfLineEnding
  readonly isCaptionShown?: boolean
  /** Somebody writes in it. */
  readonly isEdited?: boolean
}

const { FreeText, Line, PolyLine, Polygon, Square, Circle } = PdfAnnotationType
const withBorder: ReadonlySet<PdfAnnotationType> = new Set([FreeText, Line, PolyLine, Polygon, Square, Circle])

export function annotationToUiProperties(annotation: CPdfAnnotation): AnnotationUiProperties {
  const { type, props, page } = annotation
  const written = page?.document && getTextTargetDrawing(page.document.pageDrawings.controller)
  const isEdited = written !== undefined && drawingHolders.get(outermostOf(written)) === annotation
  const { border, startEnding = PdfLineEnding.None, endEnding = PdfLineEnding.None } = props
  return {
    ...{ type, fill: pdfColorToRgb(props.interiorColor), stroke: pdfColorToRgb(props.strokeColor) },
    opacity: props.opacity ?? 1,
    ...(withBorder.has(type) && {
      borderStyle: border?.style ?? PdfBorderStyle.Solid,
      borderWidth: border?.width ?? 1,
    }),
    ...(type === FreeText && { startEnding, isEdited }),
    ...((type === Line || type === PolyLine) && { startEnding, endEnding }),
    ...(type === Line && { isCaptionShown: props.isCaptionShown ?? false }),
  }
}
