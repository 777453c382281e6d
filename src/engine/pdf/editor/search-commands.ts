import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { PdfSearchRequest } from '../file/text-search'
import { searchFile, showNextFound } from '../viewer/found-places'
import { PdfEditor } from './pdf-editor'

const searchCommands = {
  /**
   * Shows the next or the previous place with the text. Returns the number of places found so far. If it grows,
   * `zyl_onSearchCountChanged` is called.
   */
  zyl_findText(editor: PdfEditor, request: PdfSearchRequest, forward = true): number {
    const { viewer } = editor
    const { search } = viewer
    const isNew = search.begin(request)
    viewer.pagesView?.overlayChanged()
    if (!isNew || !forward) showNextFound(viewer, forward)
    // If the text is far away or missing, the search continues between frames.
    searchFile(viewer)
    return search.count
  },

  zyl_endFindText(editor: PdfEditor): void {
    const { viewer } = editor
    viewer.search.end()
    viewer.pagesView?.overlayChanged()
  },
}

registerCommands(PdfEditor, 'none', searchCommands)
declare module './pdf-editor' {
  interface PdfEditor extends CommandMethods<typeof searchCommands> {}
}
