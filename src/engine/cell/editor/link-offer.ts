import { canUpdateLinks } from '../model/external/link-updates'
import { ExternalReference } from '../model/external/external-reference'
import type { Workbook } from '../model/workbook'
import type { SpreadsheetEditor } from './spreadsheet-editor'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called when a workbook was opened whose links to other workbooks can be updated. */
    zyl_onNeedUpdateExternalReference: []
  }
}

/** Returns the links to other workbooks, without other kinds of links. */
export const linksToWorkbooks = ({ externalReferences }: Workbook): readonly ExternalReference[] =>
  externalReferences.filter(link => link instanceof ExternalReference)

/** Offers to update the links of each workbook that is opened for editing. */
export function offerLinkUpdates(editor: SpreadsheetEditor): void {
  editor.zyl_registerCallback('zyl_onDocumentContentReady', () => {
    const canUpdate = canUpdateLinks() && editor.permits('edit')
    if (canUpdate && linksToWorkbooks(editor.workbook).length > 0) editor.raise('zyl_onNeedUpdateExternalReference')
  })
}
