/*
 * Provides the commands for rows, columns and merged cells, and the buttons that start them. The
 * table of operations holds what a command does; the component holds when its button is offered
 * and which permission it needs, and the two are joined by the name of the operation. Each
 * operation fetches the spreadsheet anew and acts on the current selection. Row height and column
 * width are asked for in a dialog that repeats until the input is valid or the user gives up.
 */
import { observer } from 'mobx-react-lite'
import { c_oZylMergeOptions } from '../../../../../../engine/common/base/constants/merge-options'
import { c_oZylSelectionType } from '../../../../../../engine/common/base/constants/selection-type'
import { mergeCells } from '../../../../common/mobile/host-extension/cell-queries'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { readNumber } from '../../../../common/mobile/utils/number-text'
import { warn } from '../../../../common/mobile/view/warn'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeCellSettings } from '../../stores/cell-settings'
import { storeWorksheets } from '../../stores/worksheets'
import { SortFilterPage } from '../add/sort-filter-page'

/** Largest column width, in characters. */
const widestColumn = 255
/** Largest row height, in points. */
const highestRow = 409.5

/**
 * All operations take only the services, so a button can call any of them by name without knowing
 * what it does.
 */
type Operation = (services: ApplicationServices) => void

/** Commands for the selected rows, columns and cells. Sorting and filtering have a page of their own. */
export const cellOperations = {
  onAutofitColumnWidth: services => spreadsheetOf(services)?.zyl_autofitLines('columns'),
  onAutofitRowHeight: services => spreadsheetOf(services)?.zyl_autofitLines('rows'),
  // The dialog runs on after this function has returned; void marks that its promise is
  // deliberately not awaited.
  onSetRowHeight: services => void askSize(services, 'rows'),
  onSetColumnWidth: services => void askSize(services, 'columns'),
  // Merging goes through a helper that gets the translations and dialogs, whereas unmerging below
  // is a plain editor command.
  onMergeCells(services) {
    const editor = spreadsheetOf(services)
    if (editor) void mergeCells(editor, services.translation.t, services.dialogs)
  },
  // Merging with the option None takes merged cells apart.
  onUnmergeCells: services => spreadsheetOf(services)?.zyl_mergeCells(c_oZylMergeOptions.None),
  onInsertRowAbove: services => spreadsheetOf(services)?.zyl_insertLines('rows'),
  onInsertColumnLeft: services => spreadsheetOf(services)?.zyl_insertLines('columns'),
  onDeleteColumn: services => spreadsheetOf(services)?.zyl_deleteLines('columns'),
  onDeleteRow: services => spreadsheetOf(services)?.zyl_deleteLines('rows'),
  onShowRowColumn: services => setHidden(services, false),
  onHideRowColumn: services => setHidden(services, true),
  onWrapText: services => spreadsheetOf(services)?.zyl_setCellProperty('wrap', true),
  onUnwrapText: services => spreadsheetOf(services)?.zyl_setCellProperty('wrap', false),
} as const satisfies Readonly<Record<string, Operation>>

/**
 * Derived from the table, so an action that names an operation which doesn't exist fails to
 * compile.
 */
export type CellOperation = keyof typeof cellOperations

/** Hides or shows columns if whole columns are selected, and rows otherwise. */
function setHidden(services: ApplicationServices, isHidden: boolean): void {
  const editor = spreadsheetOf(services)
  // The selection is read at the tap, not when the button was rendered.
  const type = editor?.zyl_getCellInfo()?.zyl_getSelectionType()
  editor?.zyl_setLinesHidden(type === c_oZylSelectionType.RangeCol ? 'columns' : 'rows', isHidden)
}

/** Asks the user for a row height or column width and sets it. If the input is invalid, asks again. */
async function askSize(services: ApplicationServices, kind: 'rows' | 'columns'): Promise<void> {
  const { dialogs, translation } = services
  const editor = spreadsheetOf(services)
  if (!editor) return
  const text = (name: string) => translation.t(`View.Edit.${name}`)
  const isRows = kind === 'rows'
  const decimal = editor.zyl_getDecimalSeparator()
  // toString() writes a decimal point, which is replaced by the separator of the user: with a
  // comma, 14.25 is shown as "14,25". A number has at most one point, so replacing the first is
  // enough.
  const shown = (isRows ? editor.zyl_getRowHeight() : editor.zyl_getColumnWidth()).toString().replace('.', decimal)
  // Keeps the last input, so that after an error the dialog shows what was typed and not the old
  // size.
  let typed: string | undefined = shown
  // The loop ends in three ways: the user cancels, leaves the original text unchanged, or enters a
  // valid size.
  for (;;) {
    typed = await dialogs.askText({
      title: text(isRows ? 'textRowHeight' : 'textColumnWidth'),
      text: typed,
      cancelText: text('textCancel'),
      confirmText: text('textOk'),
    })
    // The comparison is with the text shown first, even in later rounds. Going back to it counts
    // as no change, and no size is set.
    if (typed === undefined || typed.trim() === shown) return
    const size = readNumber(typed, decimal)
    // The limits themselves are allowed: a row height of 409.5 is accepted and 410 is not. Text
    // that can't be read as a number gives undefined and leads to the same message as a size that
    // is too large.
    if (size !== undefined && size <= (isRows ? highestRow : widestColumn)) {
      return isRows ? editor.zyl_setRowHeight(size) : editor.zyl_setColumnWidth(size)
    }
    // Waits for the warning to finish before the loop opens the dialog again.
    await warn(services, text(isRows ? 'txtErrorRowHeight' : 'txtErrorColumnWidth'))
  }
}

/**
 * Describes one button. A missing permission only disables it, whereas isOffered decides whether
 * it appears at all.
 */
interface Action {
  readonly operation: CellOperation
  readonly text: string
  /** Action that the sheet protection must allow, such as "InsertRows". */
  readonly needs: string
  /**
   * Counts as true if missing, so commands that suit every selection can omit it.
   */
  readonly isOffered?: boolean
}

/** Buttons with the commands for the selected cells, and one that opens the page for sorting and filtering. */
export const CellActions = observer(function CellActions() {
  const services = useServices()
  const pages = usePages()
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  const { format } = storeCellSettings
  // Reading the format ties the buttons to the selection: when it changes, the observer renders
  // again and asks for new cell info.
  const info = format && spreadsheetOf(services)?.zyl_getCellInfo()
  const merge = info?.zyl_getMerge()
  const selected = info?.zyl_getSelectionType()
  // Makes the same choice as setHidden(), columns for whole columns and rows otherwise. The two
  // have to agree, or the buttons would check the permission for other lines than they hide.
  const formatLines = selected === c_oZylSelectionType.RangeCol ? 'FormatColumns' : 'FormatRows'
  // Whole columns have cells in all rows, so deleting these rows would empty the sheet.
  const isSheet = selected === c_oZylSelectionType.RangeMax
  // With whole columns selected, only the column commands remain, and with whole rows only the row
  // commands. If the entire sheet is selected, neither are offered, while a range of cells gets
  // both.
  const hasRows = !isSheet && selected !== c_oZylSelectionType.RangeCol
  const hasColumns = !isSheet && selected !== c_oZylSelectionType.RangeRow
  const isMerged = merge === c_oZylMergeOptions.Merge
  // Merging needs more than one cell, none of them merged so far. Without cell info, merge is
  // undefined and neither merging nor unmerging is offered.
  const canMerge = merge === c_oZylMergeOptions.None && !info?.isOneCell
  // Each inner list becomes a block of rows of its own. The first changes the structure of the
  // sheet and depends on the selection, the second is about size and visibility and is shown in
  // full.
  const groups: readonly (readonly Action[])[] = [
    [
      { operation: 'onMergeCells', text: 'textMergeCells', needs: 'FormatCells', isOffered: canMerge },
      { operation: 'onUnmergeCells', text: 'textUnmergeCells', needs: 'FormatCells', isOffered: isMerged },
      { operation: 'onInsertRowAbove', text: 'textInsertRowAbove', needs: 'InsertRows', isOffered: hasRows },
      { operation: 'onInsertColumnLeft', text: 'textInsertColumnLeft', needs: 'InsertColumns', isOffered: hasColumns },
      { operation: 'onDeleteRow', text: 'textDeleteRow', needs: 'DeleteRows', isOffered: hasRows },
      { operation: 'onDeleteColumn', text: 'textDeleteColumn', needs: 'DeleteColumns', isOffered: hasColumns },
    ],
    [
      { operation: 'onHideRowColumn', text: 'textHide', needs: formatLines },
      { operation: 'onShowRowColumn', text: 'textShow', needs: formatLines },
      { operation: 'onSetRowHeight', text: 'textRowHeight', needs: 'FormatRows' },
      { operation: 'onSetColumnWidth', text: 'textColumnWidth', needs: 'FormatColumns' },
      { operation: 'onAutofitRowHeight', text: 'textAutofitRowHeight', needs: 'FormatRows' },
      { operation: 'onAutofitColumnWidth', text: 'textAutofitColumnWidth', needs: 'FormatColumns' },
    ],
  ]
  // Only a flag that is exactly true disables a button, so a permission without an entry in the
  // store leaves it usable.
  return (
    <>
      {groups.map((actions, index) => (
        <Rows key={index}>
          {actions
            .filter(({ isOffered = true }) => isOffered)
            .map(({ operation, text: name, needs }) => (
              <Row
                key={operation}
                title={text(name)}
                isDisabled={storeWorksheets.wsProps[needs] === true}
                onClick={() => cellOperations[operation](services)}
              />
            ))}
        </Rows>
      ))}
      <Rows>
        <Row
          title={text('textSortAndFilter')}
          opensPage
          isDisabled={storeWorksheets.wsProps['Sort'] === true}
          onClick={() => pages.open(<SortFilterPage />)}
        />
      </Rows>
    </>
  )
})
