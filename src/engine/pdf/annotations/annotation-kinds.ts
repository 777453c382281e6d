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

/** All others look as their file or their drawing says. */
export function annotationKind(type: PdfAnnotationType): AnnotationKind {
  return kinds.get(type) ?? plain
}

/** What somebody writes about a page; links, fields and the like say nothing. */
export function isMarkup(type: PdfAnnotationType): boolean {
  const { Link, Popup, Widget, Redact } = PdfAnnotationType
  return (type < Widget - 1 && type !== Link && type !== Popup) || type === Redact
}
