/** For developers: the spreadsheet editor with a small workbook, as fingers, keys and input methods use it. */

import { setMetricsMode } from '../../engine/common/libfont/face-metrics'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { installPlatform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import '../../engine/cell/editor/commands'
import { SpreadsheetEditor } from '../../engine/cell/editor/spreadsheet-editor'
import { CellRectangle } from '../../engine/cell/model/cell-rectangle'
import { mergeCells } from '../../engine/cell/model/range/range-merge'
import { applyFrozenCell } from '../../engine/cell/model/sheet-settings'
import { createWorksheet } from '../../engine/cell/model/book/workbook-sheets'

const element = <Kind extends HTMLElement>(id: string) => document.querySelector<Kind>(`#${id}`)!

const rows = [
  ['Budget', 'Planned', 'Spent', 'Left'],
  ...['Rent', 'Food', 'Travel', 'Books', 'Phone', 'Gifts', 'Sports', 'Rest'].map((name, i) => [
    ...[name, String(900 - 100 * i), String(850 - 95 * i)],
    `=B${i + 2}-C${i + 2}`,
  ]),
]

installPlatform(pagePlatform)
setMetricsMode('plain')
const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const editor = new SpreadsheetEditor({ place: element('view') })
Object.assign(window, { Zyl: { editor }, ZylCommon: { g_inputContext: editor.textInput } })

const { workbook } = editor
workbook.history.withoutRecording(() => {
  const sheet = workbook.sheets[0]!
  rows.forEach((row, r) => row.forEach((text, c) => sheet.getRangeByIndexes(r, c).setValueText(text)))
  sheet.getRangeByAddress('A11')!.setValueText('Two cells as one')
  mergeCells(sheet.getRangeByAddress('A11:B11')!)
  createWorksheet(workbook, 1, 'Notes')
  workbook.activeSheetIndex = 0
  if (location.hash === '#frozen') applyFrozenCell(sheet, new CellRectangle(1, 1))
})

editor.zyl_registerCallback('zyl_onSelectionNameChanged', text => (element<HTMLInputElement>('name').value = text))
editor.zyl_registerCallback('zyl_onSelectionMathChanged', ({ count, sum }) => {
  element('math').textContent = count > 1 ? `${count} cells, sum ${sum ?? '–'}` : ''
})
editor.zyl_registerCallback('zyl_onError', id => {
  element('message').textContent = `Error ${id}`
  element('message').hidden = false
  setTimeout(() => (element('message').hidden = true), 2000)
})
element('name').addEventListener('change', () => editor.zyl_setWorksheetRange(element<HTMLInputElement>('name').value))
for (const name of ['undo', 'redo'] as const) {
  element(name).addEventListener('click', () => editor[`zyl_${name}`]())
  // The text keeps the focus, and with it the keyboard.
  element(name).addEventListener('mousedown', event => event.preventDefault())
}

function showTabs(): void {
  element('tabs').replaceChildren(
    ...Array.from({ length: editor.zyl_getWorksheetsCount() }, (_, index) => {
      const tab = document.createElement('button')
      tab.textContent = editor.zyl_getWorksheetName(index)
      tab.setAttribute('aria-current', String(index === editor.zyl_getActiveWorksheetIndex()))
      tab.addEventListener('mousedown', event => event.preventDefault())
      tab.addEventListener('click', () => editor.zyl_showWorksheet(index))
      return tab
    }),
  )
}
editor.zyl_registerCallback('zyl_onActiveSheetChanged', showTabs)
editor.zyl_registerCallback('zyl_onSheetsChanged', showTabs)

void editor.documentOpened().then(() => {
  editor.zyl_setCellInput(element<HTMLTextAreaElement>('text'))
  showTabs()
  new ResizeObserver(() => editor.areaResized()).observe(element('view'))
  document.body.dataset['ready'] = 'true'
})
