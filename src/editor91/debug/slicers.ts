/**
 * Developer page for slicers. It has a button for each field that a new slicer can filter, and a form for the selected
 * slicers. With "#pivots" in its address it shows the slicers of pivot tables, and with "#styles" a slicer in each
 * style.
 */
import '../../engine/cell/editor/commands/pivot-commands'
import '../../engine/cell/editor/commands/slicer-commands'
import { element, pageButton } from './support/page-element'
import { fillSalesReport } from './sample-files/pivots'
import { addPivotPanels, fillSlicedSales, fillSlicerStyles } from './sample-files/slicers'
import { openSheetPage, showSheetTabs } from './support/sheet-page'

const editor = openSheetPage((workbook, sheet) => {
  sheet.name = 'Sales'
  if (location.hash === '#pivots') {
    fillSalesReport(workbook, sheet)
    addPivotPanels(workbook)
  } else if (location.hash === '#styles') fillSlicerStyles(sheet)
  else fillSlicedSales(workbook, sheet)
}, showTools)
editor.zyl_registerCallback('zyl_onConfirmAction', (question, answer) => answer?.(confirm(question)))

const texts = ['caption', 'style'] as const
const numbers = ['columnCount', 'rowHeight'] as const
const flags = ['showCaption', 'hidesNoData', 'marksNoData', 'noDataLast'] as const

function field(name: string, type: string, change: (input: HTMLInputElement) => void): HTMLInputElement {
  const input = document.createElement('input')
  Object.assign(input, { type, title: name, placeholder: name, size: 9 })
  input.addEventListener('change', () => change(input))
  return input
}

/** Shows a form for the selected slicers, or a button for each field if none is selected. */
function showCommands(): void {
  const properties = editor.zyl_getSlicerProperties()
  if (!properties) {
    const fields = editor.zyl_getSlicerFields()
    element('commands').replaceChildren(
      ...fields.map(name => pageButton(`+ ${name}`, () => editor.zyl_insertSlicers([name]))),
      ...(fields.length > 0 ? [pageButton('+ all', () => editor.zyl_insertSlicers(fields))] : []),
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
    pageButton('A–Z', () => set({ sortOrder: 0 })),
    pageButton('Z–A', () => set({ sortOrder: 1 })),
  )
}

function showTools(): void {
  showSheetTabs(editor)
  showCommands()
  editor.zyl_registerCallback('zyl_onSelectionNameChanged', showCommands)
}
