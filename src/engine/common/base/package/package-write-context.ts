import type { DocumentKind } from '../../editor/document-io/format-of-bytes'

/** What the writers of a package's parts share. It travels as the `context` of the stream that they write into. */
export class CPackageWriteContext {
  readonly editorKind: DocumentKind
  /** Writes the drawings inside of other parts. */
  drawingWriter: object | undefined
  document: object | undefined
  spreadsheet: object | undefined

  constructor(editorKind: DocumentKind) {
    this.editorKind = editorKind
  }
}
