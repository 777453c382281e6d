import type { MenuItem } from '../../common/mobile/view/context-menu'
import { SelectionMenu } from '../../common/mobile/view/selection-menu'
import { pdfEditorOf } from './controller/pdf-file'

/** The menu for selected text. */
export class PdfContextMenuController extends SelectionMenu {
  protected override findItems(): readonly MenuItem[] {
    const editor = pdfEditorOf(this.services)
    if (!editor) return []
    const copy = editor.canCopy() && editor.isCopyingAllowed ? [{ event: 'copy', caption: this.text('menuCopy') }] : []
    return [...copy, { event: 'selectall', caption: this.text('menuSelectAll') }]
  }

  override onMenuItemClick(event: string): void {
    const editor = pdfEditorOf(this.services)
    if (event === 'copy') void editor?.zyl_Copy()
    else editor?.zyl_selectAll()
  }
}
