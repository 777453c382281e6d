/** Basis of developer pages that show a sheet with buttons around it. */
import { installPlatform } from '../../../engine/common/base/platform'
import { pagePlatform } from '../../../engine/common/editor/page-platform'
import { setMetricsMode } from '../../../engine/common/libfont/face-metrics'
import { setFontSettings } from '../../../engine/common/libfont/font-settings'
import '../../../engine/cell/editor/commands/commands'
import { SpreadsheetEditor } from '../../../engine/cell/editor/spreadsheet-editor'
import type { Workbook } from '../../../engine/cell/model/workbook'
import type { Worksheet } from '../../../engine/cell/model/worksheet'
import { element, keepsFocus, pageButton } from './page-element'

/**
 * Opens a workbook that `fill` writes. The page is marked as ready when the workbook is visible and `opened` has run.
 */
export function openSheetPage(
  fill: (workbook: Workbook, sheet: Worksheet) => void,
  opened?: (editor: SpreadsheetEditor) => void,
): SpreadsheetEditor {
  // The platform, metrics mode and font settings apply to the whole page and are set before the
  // editor is created.
  installPlatform(pagePlatform)
  setMetricsMode('plain')
  // The folder is resolved against the page, two levels up: a page at /debug/sheet/a.html gets
  // /assets/editor91/v104/fonts/cn/. The slash at the end matters, as names are appended directly.
  const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
  setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

  const editor = new SpreadsheetEditor({ parent: element('view') })
  Object.assign(window, { Zyl: { editor }, ZylCommon: { g_inputContext: editor.textInput } })
  const { workbook } = editor
  // The first content is written without history, so undo can't take it away. The index is set
  // after `fill`, which may have added or activated other sheets.
  workbook.history.withoutRecording(() => {
    fill(workbook, workbook.sheets[0]!)
    workbook.activeSheetIndex = 0
  })

  const name = element<HTMLInputElement>('name')
  // The name box works both ways. Setting `value` from code fires no `change` event, so the two
  // handlers don't call each other in a loop.
  editor.zyl_registerCallback('zyl_onSelectionNameChanged', text => (name.value = text))
  name.addEventListener('change', () => editor.zyl_setWorksheetRange(name.value))
  editor.zyl_registerCallback('zyl_onError', id => {
    element('message').textContent = `Error ${id}`
    element('message').hidden = false
    setTimeout(() => (element('message').hidden = true), 2000)
  })
  // The steps become the methods `zyl_undo` and `zyl_redo`.
  for (const step of ['undo', 'redo'] as const) keepsFocus(element(step), () => editor[`zyl_${step}`]())
  // This runs after the function has returned the editor. The ready mark comes last, so whoever
  // waits for it finds the cell input connected and `opened` done.
  void editor.documentOpened().then(() => {
    editor.zyl_setCellInput(element<HTMLTextAreaElement>('text'))
    opened?.(editor)
    // The observer also reports once when it starts, so the area is measured without a change of
    // size.
    new ResizeObserver(() => editor.areaResized()).observe(element('view'))
    document.body.dataset['ready'] = 'true'
  })
  return editor
}

/** Shows a button for each sheet at the bottom of the page. */
export function showSheetTabs(editor: SpreadsheetEditor): void {
  // Builds all tabs anew, so added, renamed and removed sheets need no separate handling.
  const show = (): void => {
    const tabs = Array.from({ length: editor.zyl_getWorksheetsCount() }, (_, index) => {
      const tab = pageButton(editor.zyl_getWorksheetName(index), () => editor.zyl_showWorksheet(index))
      tab.setAttribute('aria-current', String(index === editor.zyl_getActiveWorksheetIndex()))
      return tab
    })
    element('tabs').replaceChildren(...tabs)
  }
  editor.zyl_registerCallback('zyl_onActiveSheetChanged', show)
  editor.zyl_registerCallback('zyl_onSheetsChanged', show)
  // The callbacks cover later changes; this call shows the first tabs.
  show()
}
