import { shareableParameters } from '../../editor91/shareable-text'
import { AnnotationMode } from './annotation-modes'
import type { PdfBridge } from './pdf-bridge'

const annotationKinds: ReadonlyMap<number, string> = new Map([
  [AnnotationMode.text, 'FreeText'],
  [AnnotationMode.ink, 'Ink'],
])

export function reportUsage(bridge: PdfBridge, action: string, value: string | null = null): void {
  bridge.call('appUsage', [action, 0, value])
}

/** Reports that the user has started to annotate. Only writing and drawing are counted. */
export function reportAnnotationMode(bridge: PdfBridge, mode: number): void {
  const kind = annotationKinds.get(mode)
  // Android finds an operation by its number of arguments, so the two empty ones are needed.
  if (kind) bridge.call('appUsage', [kind, undefined, undefined])
}

/** Reports that a document is open. `search` is the part of the page address that begins with "?". */
export function reportPageReady(bridge: PdfBridge, search: string): void {
  const parameters = shareableParameters(new URLSearchParams(search))
  reportUsage(bridge, 'pdfReady', new URLSearchParams(parameters).toString())
}
