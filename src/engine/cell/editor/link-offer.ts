import { canUpdateLinks, linksToWorkbooks, noteLinkedRanges } from '../model/external/link-updates'
import type { SpreadsheetEditor } from './spreadsheet-editor'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when a workbook was opened whose links to other workbooks can be updated, and when formulas begin to read
     * cells of other workbooks that are not copied yet.
     */
    zyl_onNeedUpdateExternalReference: []
  }
}

/** Offers to update the links of each workbook that is opened for editing. */
export function offerLinkUpdates(editor: SpreadsheetEditor): void {
  editor.zyl_registerCallback('zyl_onDocumentContentReady', () => {
    if (linksToWorkbooks(editor.workbook).length === 0) return
    noteLinkedRanges(editor.workbook)
    if (canUpdateLinks() && editor.permits('edit')) editor.raise('zyl_onNeedUpdateExternalReference')
  })
}
