import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'

/** The document, spreadsheet and presentation editor; screens and stored values tell the applications apart by it. */
export type EditorType = 'de' | 'sse' | 'pe'

type CreateEditor = (area: HTMLElement) => DocumentEditor

/** Loads an engine, which is large, while the page already stands. */
type LoadEngine = () => Promise<CreateEditor>

const engines = new Map<EditorType, LoadEngine>()

/** Each editor registers its engine; an application loads no other. */
export function registerEngine(type: EditorType, load: LoadEngine): void {
  engines.set(type, load)
}

export function registeredEngine(type: EditorType): LoadEngine | undefined {
  return engines.get(type)
}
