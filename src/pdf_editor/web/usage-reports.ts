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

/** Not every way of annotating is counted. */
export function reportAnnotationMode(bridge: PdfBridge, mode: number): void {
  const kind = annotationKinds.get(mode)
  // Android finds an operation by its number of arguments, so those that say nothing are there too.
  if (kind) bridge.call('appUsage', [kind, undefined, undefined])
}

/** @param search the page address from its "?" on */
export function reportPageReady(bridge: PdfBridge, search: string): void {
  const parameters = shareableParameters(new URLSearchParams(search))
  reportUsage(bridge, 'pdfReady', new URLSearchParams(parameters).toString())
}
