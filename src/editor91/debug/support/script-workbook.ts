/*
 * Opens the bytes of a workbook in a new spreadsheet editor inside the container, and returns the
 * editor once opening has finished; a failure rejects the promise.
 */
import '../../../engine/cell/editor/commands/commands'
import '../../../engine/cell/editor/spreadsheet-editor.css'
import { SpreadsheetEditor } from '../../../engine/cell/editor/spreadsheet-editor'
import { openDocumentBytes } from '../../../engine/common/editor/document-io/open-document'

export async function openWorkbook(bytes: Uint8Array<ArrayBuffer>, container: HTMLElement): Promise<SpreadsheetEditor> {
  const editor = new SpreadsheetEditor({ parent: container })
  await openDocumentBytes(editor, bytes)
  return editor
}
