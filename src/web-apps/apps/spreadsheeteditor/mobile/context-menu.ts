/** Context menu of cells and drawings, and the commands of its items. */
import type { SpreadsheetEditor } from '../../../../engine/cell/editor/spreadsheet-editor'
import { c_oZylHyperlinkType } from '../../../../engine/common/base/constants/hyperlink-type'
import { c_oZylMergeOptions } from '../../../../engine/common/base/constants/merge-options'
import { c_oZylSelectionType, type SelectionType } from '../../../../engine/common/base/constants/selection-type'
import { c_oZylUrlType } from '../../../../engine/common/base/constants/url-type'
import { openLink } from '../../../../engine/common/base/links'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import type { MenuItem } from '../../common/mobile/view/context-menu'
import { SelectionMenu } from '../../common/mobile/view/selection-menu'
import { warn } from '../../common/mobile/view/warn'
import { spreadsheetOf } from './controller/spreadsheet'
import { openAddPanel } from './screens/add/add-options'
import { cellOperations, type CellOperation } from './screens/edit/cell-actions'
import { storeWorksheets } from './stores/worksheets'

/** Extension of the context menu by the editing features. */
interface ContextMenuHooks {
  /** Runs the command of a menu item. Returns false if the controller has to run it instead. */
  handleMenuItemClick(controller: SheetContextMenuController, action: string): boolean
}

/**
 * Offers the menu items for the current selection and runs the chosen one. Items are built afresh
 * from the editor's state, and each carries a command name that comes back in onMenuItemClick. A
 * name in the item tables therefore has to match a case of the switch, a key of cellOperations, or
 * a command that the hooks handle.
 */
export class SheetContextMenuController extends SelectionMenu {
  private readonly hooks: ContextMenuHooks | undefined

  /**
   * Without hooks, this class handles each command itself.
   */
  constructor(services: ApplicationServices, hooks?: ContextMenuHooks) {
    super(services)
    this.hooks = hooks
  }

  /**
   * Returns an empty list as long as there is no editor or no information about the selection. The
   * order of the table below is the order in the menu.
   */
  protected override findItems(): readonly MenuItem[] {
    const { stores } = this.services
    const editor = spreadsheetOf(this.services)
    const info = editor?.zyl_getCellInfo()
    if (!editor || !info) return []
    const { RangeCells, RangeCol, RangeRow, RangeMax } = c_oZylSelectionType
    const { None, Merge } = c_oZylMergeOptions
    const type = info.zyl_getSelectionType()
    // After a disconnection, the items that change the workbook disappear, while opening links and
    // copying don't depend on this value.
    const mayEdit = stores.storeAppOptions.isEdit && !stores.users.isDisconnected
    const { wsProps } = storeWorksheets
    // Two different checks follow from mayEdit: mayChange asks whether the selection is locked,
    // while mayDo asks whether the protection of the sheet forbids one kind of action. Inserting,
    // deleting and hiding rows or columns use mayDo only.
    const mayChange = mayEdit && !info.zyl_getLocked()
    const hasLink = info.zyl_getHyperlink() !== undefined
    // Selection types above RangeMax aren't cell ranges, so none of the conditions below would fit
    // them.
    if (type > RangeMax) return this.drawingItems(editor, type, mayChange, hasLink)
    // An entry in wsProps is true if the action is forbidden, and a missing entry means that it is
    // allowed. With { InsertRows: true }, selected rows can still be deleted, but the item for
    // inserting rows is left out.
    const mayDo = (name: string): boolean => mayEdit && wsProps[name] !== true
    const areCells = type === RangeCells
    const areLines = type === RangeCol || type === RangeRow
    const isColumns = type === RangeCol
    // Each entry has the command, the key of its caption and the condition for offering it.
    // Merging needs more than one cell and no merged cells in the selection, so it is never
    // offered together with unmerging.
    const items: readonly (readonly [event: string, text: string, isOffered: boolean])[] = [
      ['openlink', 'menuOpenLink', hasLink],
      ['cut', 'menuCut', mayChange && editor.isCopyingAllowed],
      ['copy', 'menuCopy', editor.isCopyingAllowed],
      ['paste', 'menuPaste', mayChange],
      ['autofillCells', 'menuAutofill', mayChange && areCells && editor.zyl_canFillSelection()],
      ['onInsertRowAbove', 'menuInsertRows', type === RangeRow && mayDo('InsertRows')],
      ['onDeleteRow', 'menuDeleteRows', type === RangeRow && mayDo('DeleteRows')],
      ['onInsertColumnLeft', 'menuInsertColumns', isColumns && mayDo('InsertColumns')],
      ['onDeleteColumn', 'menuDeleteColumns', isColumns && mayDo('DeleteColumns')],
      ['onHideRowColumn', 'menuHide', areLines && mayDo(isColumns ? 'FormatColumns' : 'FormatRows')],
      ['onShowRowColumn', 'menuShow', areLines && mayDo(isColumns ? 'FormatColumns' : 'FormatRows')],
      ['refreshPivotTable', 'menuRefresh', mayChange && areCells && isInPivotTable(editor)],
      ['chooseFromList', 'menuChooseFromList', mayChange && areCells],
      ['clearCells', 'menuClear', mayChange],
      ['onMergeCells', 'menuMerge', mayChange && areCells && !info.isOneCell && info.zyl_getMerge() === None],
      ['onUnmergeCells', 'menuUnmerge', mayChange && info.zyl_getMerge() === Merge],
      ['freezePanes', editor.zyl_isPaneFrozen() ? 'menuUnfreezePanes' : 'menuFreezePanes', mayEdit],
    ]
    return items.filter(([, , isOffered]) => isOffered).map(([event, name]) => ({ event, caption: this.text(name) }))
  }

  /**
   * Builds the items for a selection that isn't a cell range, such as a shape or the text in it.
   * The caller has already combined the editing right and the lock in mayChange.
   */
  private drawingItems(
    editor: SpreadsheetEditor,
    type: SelectionType,
    mayChange: boolean,
    hasLink: boolean,
  ): readonly MenuItem[] {
    const { RangeShape, RangeShapeText, RangeChartText } = c_oZylSelectionType
    // While the user writes in a shape or chart, pasting is offered. Deleting is not, because that
    // command removes the selected drawings as a whole.
    const isWriting = type === RangeShapeText || type === RangeChartText
    // Copying needs both a selection that can be copied and the permission to copy. Cutting needs
    // the right to change the drawing as well.
    const mayCopy = editor.canCopy() && editor.isCopyingAllowed
    const items: readonly (readonly [event: string, text: string, isOffered: boolean])[] = [
      ['openlink', 'menuOpenLink', hasLink],
      ['cut', 'menuCut', mayChange && mayCopy],
      ['copy', 'menuCopy', mayCopy],
      ['paste', 'menuPaste', mayChange && isWriting],
      ['editDrawing', 'menuEdit', mayChange],
      ['writeInShape', 'menuText', mayChange && type === RangeShape],
      ['addShapeLink', 'menuAddLink', mayChange && editor.zyl_canAddShapeHyperlink()],
      ['deleteDrawing', 'menuDelete', mayChange && !isWriting],
    ]
    return items.filter(([, , isOffered]) => isOffered).map(([event, name]) => ({ event, caption: this.text(name) }))
  }

  /**
   * The hooks come first and can take over any command. Then cellOperations is searched, and only
   * the remaining names reach the switch. An unknown name does nothing.
   */
  override onMenuItemClick(action: string): void {
    if (this.hooks?.handleMenuItemClick(this, action)) return
    const editor = spreadsheetOf(this.services)
    if (!editor) return
    // Commands without a case below, such as 'onMergeCells', depend on this table unless a hook
    // runs them.
    if (action in cellOperations) return cellOperations[action as CellOperation](this.services)
    switch (action) {
      case 'cut':
        return void editor.zyl_Cut()
      case 'copy':
        return void editor.zyl_Copy()
      case 'paste':
        return void editor.zyl_Paste()
      case 'editDrawing':
        return this.services.mainPanels.openOptions('edit')
      case 'writeInShape':
        return editor.zyl_editShapeText()
      case 'addShapeLink':
        return openAddPanel(this.services, { panels: ['other'] })
      case 'deleteDrawing':
        return editor.zyl_removeSelectedDrawings()
      case 'openlink':
        return this.openCellLink()
      case 'autofillCells':
        return editor.zyl_fillHandleDone()
      case 'refreshPivotTable':
        return editor.zyl_refreshPivotTable()
      case 'chooseFromList':
        return editor.zyl_chooseFromColumn()
      case 'clearCells':
        return editor.zyl_emptyCells()
      case 'freezePanes':
        return editor.zyl_freezePane()
    }
  }

  /**
   * Opens the link of the selected cell. A link to cells of the workbook selects them, unless their sheet is hidden.
   * The store is updated only if the link leads to another sheet.
   */
  private openCellLink(): void {
    const editor = spreadsheetOf(this.services)
    const link = editor?.zyl_getCellInfo()?.zyl_getHyperlink()
    if (!editor || !link) return
    if (link.zyl_getType() !== c_oZylHyperlinkType.RangeLink) {
      return void this.openLink((link.zyl_getHyperlinkUrl() ?? '').replace(/\s/g, '%20'))
    }
    // This has to be read before the range is selected, because selecting it can activate another
    // sheet, and the comparison below would then find no difference.
    const before = editor.zyl_getActiveWorksheetIndex()
    const position = storeWorksheets.sheets.findIndex(({ name }) => name === link.zyl_getSheet())
    const sheet = storeWorksheets.sheets[position]
    editor.zyl_setWorksheetRange(link)
    // If no sheet has the name in the link, findIndex returns -1 and `sheet` is undefined, so the
    // store stays as it is.
    if (!sheet || sheet.hidden || sheet.index === before) return
    storeWorksheets.setActiveWorksheet(position)
    this.services.notifications.trigger('sheet:active', sheet.index)
  }

  /**
   * Opens an address. If it isn't a web or mail address, the user has to confirm first. Some addresses are refused even
   * then.
   */
  async openLink(address: string): Promise<void> {
    if (address === '') return
    const { Http, Email } = c_oZylUrlType
    const type = spreadsheetOf(this.services)?.zyl_getUrlType(address)
    if (type !== Http && type !== Email) {
      // The result is the position of the chosen answer: 0 is cancelling and 1 is going on. The
      // address is inserted by a function, because replaceAll would otherwise interpret character
      // sequences such as '$&' in it.
      const answer = await this.services.dialogs.ask({
        title: this.text('notcriticalErrorTitle'),
        text: this.text('txtWarnUrl').replaceAll('{0}', () => address),
        answers: [{ text: this.text('menuCancel'), isBold: true }, { text: this.text('textOk') }],
      })
      if (answer !== 1) return
    }
    // The result is false if the address was refused, and then the user gets a message.
    if (!openLink(address)) await warn(this.services, this.services.translation.t('Controller.Main.errorLinkAddress'))
  }
}

/**
 * Looks only at the active cell, not at the whole selection. The position is compared with
 * undefined, so that a row or column of 0 counts as well.
 */
function isInPivotTable({ workbook }: SpreadsheetEditor): boolean {
  const sheet = workbook.activeSheet
  const { row, column } = sheet?.selection.activeCell ?? {}
  return row !== undefined && column !== undefined && sheet?.getPivotTableAt(row, column) !== undefined
}
