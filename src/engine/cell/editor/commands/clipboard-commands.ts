/** Commands for copying, cutting and pasting in spreadsheets. */
import { runWithCode } from '../../../common/base/needs-code'
import {
  ClipboardDataType,
  type ClipboardValues,
  CopiedData,
  type CopyCollector,
  pastedContent,
} from '../../../common/clipboard/clipboard-kinds'
import { copiedPictureAddresses } from '../../../common/clipboard/drawing-html'
import type { HtmlNode } from '../../../common/clipboard/html/html-node'
import { removeSelection } from '../../../common/drawing/control/text/text-commands'
import { getEditedText } from '../../../common/drawing/control/text/text-target'
import { clipboardOf, copyButtons, pasteButtons } from '../../../common/editor/clipboard/clipboards'
import { longestClip } from '../../../common/editor/clipboard/native-clipboard'
import { pasteOptionsOf } from '../../../common/editor/clipboard/paste-offers'
import {
  registerCommands,
  type CommandMethods,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { isSelectionUse } from '../../../word/blocks/container-selection'
import { functionSeams } from '../../formula/functions/function-seams'
import { deleteSpan } from '../../view/cell-editor/editor-text'
import { markedCells } from '../../view/clipboard/copy-marks'
import { isTextEdited } from '../../view/clipboard/edited-text'
import { copySheetSelection } from '../../view/clipboard/sheet-copy'
import { drawingObjectsOf } from '../../view/drawings/sheet-drawing-objects'
import { tellSelection } from '../../view/selection/change-selection'
import { scrollToShowActiveCell } from '../../view/selection/selection-scroll'
import { SpreadsheetEditor } from '../spreadsheet-editor'

interface NativeCopy {
  /** The selection as a payload, or undefined while text is edited. */
  readonly data: string | undefined
  readonly images: readonly (string | undefined)[]
}

const unrestricted = {
  canCopy(editor: SpreadsheetEditor): boolean {
    const { view } = editor
    const text = view && getEditedText(drawingObjectsOf(view).controller)
    return text ? isSelectionUse(text) : view !== undefined
  },

  fillCopyData(editor: SpreadsheetEditor, collector: CopyCollector, _kinds: number): void {
    if (!editor.view) return
    const { isCutting: isCut, handlesKeys: isOnPhone } = clipboardOf(editor)
    const source = { ...editor.referenceData, title: functionSeams.getDocumentTitle(editor.workbook) }
    copySheetSelection(editor.view, collector, { isCut, source, ...(isOnPhone && { longestHtml: longestClip }) })
  },

  takesLongText(_editor: SpreadsheetEditor): boolean {
    return true
  },

  /**
   * Returns the selection for hosts that copy by themselves. It consists of a payload and the addresses of selected
   * pictures. Returns false if nothing can be copied.
   */
  copyForNativeHost(editor: SpreadsheetEditor): NativeCopy | false {
    const { view } = editor
    if (!view || !editor.isCopyingAllowed) return false
    const copied = new CopiedData()
    unrestricted.fillCopyData(editor, copied, ClipboardDataType.Internal)
    return {
      data: isTextEdited(view) ? undefined : copied.internal,
      images: copiedPictureAddresses(drawingObjectsOf(view).controller.selectedDrawings),
    }
  },

  /** Loads the code for pasting ahead, so that the first paste takes no longer than the next ones. */
  loadPasteCode: (_editor: SpreadsheetEditor) =>
    Promise.all([import('../paste-content'), import('../paste-while-editing')]),

  /**
   * Ends the composition of text, which must happen before a clipboard command. The cell editor stays open, because its
   * text may be what is copied.
   */
  prepareClipboardCommand(editor: SpreadsheetEditor): void {
    editor.textInput?.endComposition()
  },

  /**
   * Returns a function that selects the same cells again. It does nothing if text is edited, either now or when it is
   * called, if a dialog asks for cells, or if the sheet was removed or hidden.
   */
  holdSelection(editor: SpreadsheetEditor): () => void {
    const { view } = editor
    if (!view || isTextEdited(view)) return () => {}
    const { workbook } = view
    const { model: sheet } = view.activeSheetView
    const heldSelection = sheet.selection.copy()
    return () => {
      const isRemoved = editor.view !== view || !workbook.sheets.includes(sheet) || sheet.isHidden
      if (isRemoved || isTextEdited(view) || view.dialogSelection) return
      const { ranges, activeCell } = sheet.selection
      if (workbook.activeSheet !== sheet) workbook.showSheet(sheet)
      else if (ranges === heldSelection.ranges && activeCell === heldSelection.activeCell) return
      Object.assign(sheet.selection, heldSelection)
      const { activeSheetView } = view
      tellSelection(activeSheetView, sheet.selection, {
        hasScrolled: scrollToShowActiveCell(activeSheetView),
        hasSettled: true,
      })
    }
  },
}

const clipboardEdits = {
  /** Removes what was cut. Cells are only removed when they are pasted. */
  completeCut(editor: SpreadsheetEditor): void {
    const { view } = editor
    if (!view) return
    const { cellEditor } = view
    if (cellEditor.isOpen) deleteSpan(cellEditor, cellEditor.selected.start, cellEditor.selected.end)
    else if (!markedCells(view)?.isCut) removeSelection(drawingObjectsOf(view).controller)
  },

  async pasteData<Kind extends ClipboardDataType>(
    editor: SpreadsheetEditor,
    kind: Kind,
    data: ClipboardValues[Kind],
    element?: HtmlNode,
    text?: string,
  ): Promise<void> {
    const { view } = editor
    // A dialog that asks for cells needs existing ones, so nothing is pasted.
    if (!view || (view.dialogSelection && !view.cellEditor.isOpen)) return
    pasteOptionsOf(editor).end()
    const content = pastedContent(kind, data, element, text)
    const selectAgain = editor.holdSelection()
    const [{ pasteContent }, { pasteWhileEditing }] = await editor.loadPasteCode()
    return runWithCode(() => {
      selectAgain()
      return isTextEdited(view)
        ? pasteWhileEditing(editor, view, content)
        : pasteContent(editor, view, content, selectAgain)
    })
  },
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'none', copyButtons)
registerCommands(SpreadsheetEditor, 'edit', clipboardEdits)
registerCommands(SpreadsheetEditor, 'edit', pasteButtons)
declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends
      CommandMethods<typeof unrestricted>,
      CommandMethods<typeof copyButtons>,
      RestrictedCommandMethods<typeof clipboardEdits>,
      RestrictedCommandMethods<typeof pasteButtons> {}
}
