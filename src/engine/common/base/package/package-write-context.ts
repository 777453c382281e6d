import type { DocumentKind } from '../../editor/document-io/format-of-bytes'

/** Data that all writers of a package's parts share. The stream that they write to has it as `context`. */
export class CPackageWriteContext {
  readonly editorKind: DocumentKind
  /** Writer for drawings inside other parts. */
  drawingWriter: object | undefined
  document: object | undefined
  spreadsheet: object | undefined

  constructor(editorKind: DocumentKind) {
    this.editorKind = editorKind
  }
}
