/** Functions with which the app and the screens query a spreadsheet and merge its cells. */
import { c_oZylMergeOptions, type MergeOption } from '../../../../../engine/common/base/constants/merge-options'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { Dialogs } from '../ui/dialogs'

/** The part of the spreadsheet's command object that the extension object uses. */
export interface CellCommands {
  zyl_getWorksheetsCount(): number
  zyl_getWorksheetName(index: number): string
  zyl_getActiveWorksheetIndex(): number
  zyl_getCellInfo(): CellInfo | null | undefined
  /** Whether merging with this option would lose the contents of cells. */
  zyl_mergeCellsDataLost(option: MergeOption): boolean
  zyl_mergeCells(option: MergeOption): void
  zyl_isCellInputFocused(): boolean
  zyl_closeCellEditor(): void
  zyl_blurCellInput(): void
}

export interface CellInfo {
  zyl_getXfs(): { zyl_getWrapText(): boolean }
  zyl_getMerge(): MergeOption
  zyl_getLocked(): boolean
  zyl_getAutoFilterInfo(): { zyl_getIsAutoFilter(): boolean } | null | undefined
}

export function isCellEditor<Editor extends EditorBase>(editor: Editor | undefined): editor is Editor & CellCommands {
  return editor !== undefined && 'zyl_getCellInfo' in editor
}

/** Returns the names of the sheets and the index of the active one, as JSON text. */
export function sheetsInfo(editor: CellCommands): string {
  const sheetNames = Array.from({ length: editor.zyl_getWorksheetsCount() }, (_, i) => editor.zyl_getWorksheetName(i))
  return JSON.stringify({ sheetNames, activeSheetIndex: editor.zyl_getActiveWorksheetIndex() })
}

/**
 * Merges the selected cells. If this would lose contents, the user is asked first. Without `dialogs`, such cells are
 * not merged.
 */
export async function mergeCells(
  editor: CellCommands,
  translate: (key: string) => string,
  dialogs: Pick<Dialogs, 'ask'> | undefined,
): Promise<void> {
  const { Merge } = c_oZylMergeOptions
  if (editor.zyl_mergeCellsDataLost(Merge)) {
    // Lets the menu that contains the merge command close first.
    await new Promise(resolve => setTimeout(resolve))
    const answer = await dialogs?.ask({
      title: translate('ContextMenu.notcriticalErrorTitle'),
      text: translate('ContextMenu.warnMergeLostData'),
      answers: [{ text: translate('ContextMenu.menuCancel') }, { text: translate('ContextMenu.textOk') }],
    })
    if (answer !== 1) return
  }
  editor.zyl_mergeCells(Merge)
}
