/** For developers: slicers of a table, with #pivots those of pivot tables, with #styles one in each style, with a list of the fields that new ones can filter, and a form for those that are selected. */
import { installPlatform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setMetricsMode } from '../../engine/common/libfont/face-metrics'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/cell/editor/commands'
import '../../engine/cell/editor/pivot-commands'
import '../../engine/cell/editor/slicer-commands'
import { SpreadsheetEditor } from '../../engine/cell/editor/spreadsheet-editor'
import { element } from './page-element'
import { fillSalesReport } from './sample-pivots'
import { addPivotPanels, fillSlicedSales, fillSlicerStyles } from './sample-slicers'

installPlatform(pagePlatform)
setMetricsMode('plain')
const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const editor = new SpreadsheetEditor({ place: element('view') })
Object.assign(window, { Zyl: { editor }, ZylCommon: { g_inputContext: editor.textInput } })
const { workbook } = editor
workbook.history.withoutRecording(() => {
  workbook.sheets[0]!.name = 'Sales'
  if (location.hash === '#pivots') {
    fillSalesReport(workbook, workbook.sheets[0]!)
    addPivotPanels(workbook)
  } else if (location.hash === '#styles') fillSlicerStyles(workbook.sheets[0]!)
  else fillSlicedSales(workbook, workbook.sheets[0]!)
  workbook.activeSheetIndex = 0
})

function button(name: string, press: () => void): HTMLButtonElement {
  const created = document.createElement('button')
  created.textContent = name
  created.addEventListener('mousedown', event => event.preventDefault())
  created.addEventListener('click', press)
  return created
}

const texts = ['caption', 'style'] as const
const numbers = ['columnCount', 'rowHeight'] as const
const flags = ['showCaption', 'hidesNoData', 'marksNoData', 'noDataLast'] as const

function field(name: string, type: string, change: (input: HTMLInputElement) => void): HTMLInputElement {
  const input = document.createElement('input')
  Object.assign(input, { type, title: name, placeholder: name, size: 9 })
  input.addEventListener('change', () => change(input))
  return input
}

/** A button for each field, or a form for the selected slicers. */
function showCommands(): void {
  const properties = editor.zyl_getSlicerProperties()
  if (!properties) {
    const fields = editor.zyl_getSlicerFields()
    element('commands').replaceChildren(
      ...fields.map(name => button(`+ ${name}`, () => editor.zyl_insertSlicers([name]))),
      ...(fields.length > 0 ? [button('+ all', () => editor.zyl_insertSlicers(fields))] : []),
    )
    return
  }
  const set = editor.zyl_setSlicerProperties.bind(editor)
  element('commands').replaceChildren(
    ...texts.map(name => {
      const input = field(name, 'text', ({ value }) => set({ [name]: value }))
      input.value = properties[name] ?? ''
      return input
    }),
    ...numbers.map(name => {
      const input = field(name, 'number', ({ valueAsNumber }) => set({ [name]: valueAsNumber }))
      input.value = String(properties[name] ?? '')
      return input
    }),
    ...flags.map(name => {
      const input = field(name, 'checkbox', ({ checked }) => set({ [name]: checked }))
      input.checked = properties[name] ?? name === 'showCaption'
      return input
    }),
    button('A–Z', () => set({ sortOrder: 0 })),
    button('Z–A', () => set({ sortOrder: 1 })),
  )
}

function showTabs(): void {
  const tabs = Array.from({ length: editor.zyl_getWorksheetsCount() }, (_, index) =>
    button(editor.zyl_getWorksheetName(index), () => editor.zyl_showWorksheet(index)),
  )
  element('tabs').replaceChildren(...tabs)
}

editor.zyl_registerCallback('zyl_onSelectionNameChanged', text => {
  element<HTMLInputElement>('name').value = text
  showCommands()
})
editor.zyl_registerCallback('zyl_onActiveSheetChanged', showTabs)
editor.zyl_registerCallback('zyl_onSheetsChanged', showTabs)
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
  showTabs()
  showCommands()
  new ResizeObserver(() => editor.areaResized()).observe(element('view'))
  document.body.dataset['ready'] = 'true'
})
