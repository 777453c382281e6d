import { PdfAnnotationType } from '../module/pdf-codes'
import type { AnnotationKind } from './annotation-kind'
import { note } from './note'
import { redactionMark } from './redaction-mark'
import { highlight, squiggly, strikeout, underline } from './text-markup'

const plain: AnnotationKind = {}

const kinds = new Map<number, AnnotationKind>([
  [PdfAnnotationType.Text, note],
  [PdfAnnotationType.Highlight, highlight],
  [PdfAnnotationType.Underline, underline],
  [PdfAnnotationType.Squiggly, squiggly],
  [PdfAnnotationType.StrikeOut, strikeout],
  [PdfAnnotationType.Redact, redactionMark],
])

/**
 * Returns how annotations of a type are drawn and selected. Annotations of types without an entry in `kinds` are shown
 * with their picture from the file, or with a drawing that is created from their fields.
 */
export function annotationKind(type: PdfAnnotationType): AnnotationKind {
  return kinds.get(type) ?? plain
}

const markupTypes: ReadonlySet<PdfAnnotationType> = new Set([
  PdfAnnotationType.Text,
  PdfAnnotationType.FreeText,
  PdfAnnotationType.Line,
  PdfAnnotationType.Square,
  PdfAnnotationType.Circle,
  PdfAnnotationType.Polygon,
  PdfAnnotationType.PolyLine,
  PdfAnnotationType.Highlight,
  PdfAnnotationType.Underline,
  PdfAnnotationType.Squiggly,
  PdfAnnotationType.StrikeOut,
  PdfAnnotationType.Stamp,
  PdfAnnotationType.Caret,
  PdfAnnotationType.Ink,
  PdfAnnotationType.FileAttachment,
  PdfAnnotationType.Sound,
  PdfAnnotationType.Redact,
])

/** Whether users write annotations of this type. They don't write links, form fields and the like. */
export function isMarkup(type: PdfAnnotationType): boolean {
  return markupTypes.has(type)
}
