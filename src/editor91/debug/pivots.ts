/**
 * Developer page for pivot tables. Its buttons change the table at the active cell in ways that have no screen in the
 * app.
 */
import '../../engine/cell/editor/commands/pivot-commands'
import { GroupBy } from '../../engine/cell/pivot/cache/cache-field'
import { PivotAxis } from '../../engine/cell/pivot/table/pivot-codes'
import { PivotTableStyleInfo } from '../../engine/cell/pivot/table/pivot-table'
import { fillSalesReport } from './sample-files/pivots'
import { openSheetPage } from './support/sheet-page'
import { element, pageButton } from './support/page-element'

/**
 * Opens a sheet filled with a sales report and builds one button for each entry of a command
 * table. A command asks for the values it needs in prompts and then calls the editor, which holds
 * the pivot table, so this page keeps no state of its own. Commands for a field first turn the
 * typed name into the field's index.
 */
const editor = openSheetPage((workbook, sheet) => {
  sheet.name = 'Sales'
  fillSalesReport(workbook, sheet)
})
// The browser's dialog blocks, so the editor gets its answer before this callback returns. Some
// questions may come without an answer function.
editor.zyl_registerCallback('zyl_onConfirmAction', (question, answer) => answer?.(confirm(question)))

/**
 * A cancelled prompt becomes an empty string, so the calling command continues with that instead
 * of stopping.
 */
const ask = (question: string, proposal = ''): string => prompt(question, proposal) ?? ''

function withField(use: (field: number) => void): void {
  // Without pivot information the list of names is empty. The prompt still appears, but no name
  // can match and nothing is changed.
  const { fieldNames = [] } = editor.zyl_getPivotInfo() ?? {}
  const name = ask(`One of ${fieldNames.join(', ')}`)
  // Capitals are ignored, and the first match wins. With the names Region and Month, "month" gives
  // index 1, and an unknown name gives -1, which ends the command.
  const field = fieldNames.findIndex(each => each.toUpperCase() === name.toUpperCase())
  if (field >= 0) use(field)
}

/**
 * Undefined stands for no axis, as the Remove button uses it.
 */
const moveField = (axis: PivotAxis | undefined): void => withField(field => editor.zyl_movePivotField(field, axis))

/**
 * Each form sets both flags, so the result does not depend on the form that was chosen before.
 */
const forms = {
  compact: { compact: true, outline: true },
  outline: { compact: false, outline: true },
  tabular: { compact: false, outline: false },
} as const

/**
 * The keys are the button labels, and the buttons appear in the order of the entries.
 */
const commands: Readonly<Record<string, () => void>> = {
  'New table': () => editor.zyl_addPivotTable(ask('Data', 'Sales!A1:D37')),
  Refresh: () => editor.zyl_refreshPivotTable(),
  Details: () => editor.zyl_showPivotDetails(),
  'To rows': () => moveField(PivotAxis.axisRow),
  'To columns': () => moveField(PivotAxis.axisCol),
  'To filters': () => moveField(PivotAxis.axisPage),
  'To values': () => moveField(PivotAxis.axisValues),
  Remove: () => moveField(undefined),
  Compact: () => editor.zyl_applyPivotSettings(forms.compact),
  Outline: () => editor.zyl_applyPivotSettings(forms.outline),
  Tabular: () => editor.zyl_applyPivotSettings(forms.tabular),
  Fold: () => editor.zyl_foldPivotItem(),
  'Add details': () => withField(field => editor.zyl_addPivotDetailField(field)),
  'Group field': () => editor.zyl_groupPivotField(),
  'Group by years and months': () => editor.zyl_groupPivotField([GroupBy.months, GroupBy.years]),
  'Group items': () => editor.zyl_groupPivotItems(),
  Ungroup: () => editor.zyl_ungroupPivotItems(),
  'Add item': () => editor.zyl_addPivotItem(ask('Name'), ask('Formula', '=North+South')),
  'Change item': () => editor.zyl_changePivotItem(ask('Name'), ask('Formula')),
  'Remove item': () => editor.zyl_removePivotItem(ask('Name')),
  'No subtotals': () => editor.zyl_applyPivotFieldSettings({ defaultSubtotal: false }),
  Subtotals: () => editor.zyl_applyPivotFieldSettings({ defaultSubtotal: true }),
  Style: () => editor.zyl_applyPivotStyle(new PivotTableStyleInfo({ name: ask('Name', 'PivotStyleMedium2') })),
}

element('commands').append(...Object.entries(commands).map(([name, command]) => pageButton(name, command)))
