/** For developers: pivot tables with buttons for what the app has no screen for. They are for the table at the active cell. */
import { installPlatform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setMetricsMode } from '../../engine/common/libfont/face-metrics'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/cell/editor/commands'
import '../../engine/cell/editor/pivot-commands'
import { SpreadsheetEditor } from '../../engine/cell/editor/spreadsheet-editor'
import { GroupBy } from '../../engine/cell/pivot/cache/cache-field'
import { PivotAxis } from '../../engine/cell/pivot/table/pivot-codes'
import { PivotTableStyleInfo } from '../../engine/cell/pivot/table/pivot-table'
import { fillSalesReport } from './sample-pivots'
import { element } from './text-page'

installPlatform(pagePlatform)
setMetricsMode('plain')
const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const editor = new SpreadsheetEditor({ place: element('view') })
Object.assign(window, { Zyl: { editor }, ZylCommon: { g_inputContext: editor.textInput } })
const { workbook } = editor
workbook.history.withoutRecording(() => {
  workbook.sheets[0]!.name = 'Sales'
  fillSalesReport(workbook, workbook.sheets[0]!)
  workbook.activeSheetIndex = 0
})

const ask = (question: string, proposal = ''): string => prompt(question, proposal) ?? ''

function withField(use: (field: number) => void): void {
  const { fieldNames = [] } = editor.zyl_getPivotInfo() ?? {}
  const name = ask(`One of ${fieldNames.join(', ')}`)
  const field = fieldNames.findIndex(each => each.toUpperCase() === name.toUpperCase())
  if (field >= 0) use(field)
}

const moveField = (axis: PivotAxis | undefined): void => withField(field => editor.zyl_movePivotField(field, axis))

const forms = {
  compact: { compact: true, outline: true },
  outline: { compact: false, outline: true },
  tabular: { compact: false, outline: false },
} as const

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

element('commands').append(
  ...Object.entries(commands).map(([name, command]) => {
    const button = document.createElement('button')
    button.textContent = name
    button.addEventListener('mousedown', event => event.preventDefault())
    button.addEventListener('click', command)
    return button
  }),
)

editor.zyl_registerCallback('zyl_onSelectionNameChanged', text => (element<HTMLInputElement>('name').value = text))
editor.zyl_registerCallback('zyl_onError', id => {
  element('message').textContent = `Error ${id}`
  element('message').hidden = false
  setTimeout(() => (element('message').hidden = true), 2000)
})
editor.zyl_registerCallback('zyl_onConfirmAction', (question, answer) => answer?.(confirm(question)))
element('name').addEventListener('change', () => editor.zyl_setWorksheetRange(element<HTMLInputElement>('name').value))
for (const name of ['undo', 'redo'] as const) {
  element(name).addEventListener('mousedown', event => event.preventDefault())
  element(name).addEventListener('click', () => editor[`zyl_${name}`]())
}

void editor.documentOpened().then(() => {
  editor.zyl_setCellInput(element<HTMLTextAreaElement>('text'))
  new ResizeObserver(() => editor.areaResized()).observe(element('view'))
  document.body.dataset['ready'] = 'true'
})
