import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { drawingHolders } from '../document/page-object'
import { PdfAnnotationType, PdfBorderStyle, PdfLineEnding } from '../module/pdf-codes'
import type { CPdfAnnotation } from './annotation'
import { pdfColorToRgb, type RgbColor } from './pdf-colors'

/** Appearance of an annotation, for panels that change it. Properties that its type doesn't have are missing. */
export interface AnnotationUiProperties {
  readonly type: PdfAnnotationType
  readonly fill: RgbColor
  readonly stroke: RgbColor
  /** Opacity from 0 to 1. */
  readonly opacity: number
  readonly borderStyle?: PdfBorderStyle
  /** Border width in points. */
  readonly borderWidth?: number
  /** Ending at the first point of a line. For a callout, that is the point that it refers to. */
  readonly startEnding?: PdfLineEnding
  readonly endEnding?: PdfLineEnding
  readonly isCaptionShown?: boolean
  /** Whether the text of the annotation is being edited. */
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
    type,
    fill: pdfColorToRgb(props.interiorColor),
    stroke: pdfColorToRgb(props.strokeColor),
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
