/**
 * Developer page with charts in a text document or on slides, and with buttons for commands that have no screen in the
 * app.
 */
import '../../engine/cell/model/registrations'
import { createWorkbook } from '../../engine/cell/model/book/workbook-opening'
import { updateChartDataLink } from '../../engine/common/charts/data/linked-workbook'
import { installPlatform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/slide/editor/chart-commands'
import { PresentationEditor } from '../../engine/slide/editor/presentation-editor'
import '../../engine/slide/editor/registrations'
import { SlideEditorPage } from '../../engine/slide/view/slide-editor-page'
import '../../engine/slide/view/view-commands'
import { drawingsOf } from '../../engine/word/drawings/drawings-manager'
import '../../engine/word/editor/chart-commands'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import '../../engine/word/view/view-commands'
import { WordEditorPage } from '../../engine/word/view/word-editor-page'
import { changeChart, chartButtons } from './support/chart-buttons'
import { element, keepsFocus, pageButton } from './support/page-element'
import { harvestRows } from './sample-files/charts'
import { createSamplePresentation } from './sample-files/talk'

installPlatform(pagePlatform)
/**
 * The path is resolved against the address of the page, not of this module, so moving the page to
 * another folder depth would break the font addresses.
 */
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

/**
 * Returns the same three members as `openText`, so that the rest of the page works with either
 * editor. `controller` is a function, because the drawings are looked up at the time of a command.
 */
function openPresentation() {
  const editor = new PresentationEditor()
  editor.presentation = createSamplePresentation(editor)
  return { editor, page: new SlideEditorPage(editor, element('place')), controller: () => editor.drawings }
}

function openText() {
  const editor = new WordEditor()
  return { editor, page: new WordEditorPage(editor, element('place')), controller: () => drawingsOf(editor.document) }
}

/**
 * The parameter counts by its presence alone: `?slides` and `?slides=0` both open the
 * presentation.
 */
const { editor, page, controller } = new URLSearchParams(location.search).has('slides')
  ? openPresentation()
  : openText()
Object.assign(window, { ZylCommon: { g_inputContext: page.textInput }, editor })
new ResizeObserver(() => editor.areaResized()).observe(element('place'))
// The mark is set only once the document has opened. If opening fails, the page never gets it.
void editor.documentOpened().then(() => (document.body.dataset.ready = 'true'))

/** Updates the chart as if the app had found the workbook to which it is linked. */
function takeOverWorkbook(): void {
  const workbook = createWorkbook()
  const [sheet] = workbook.sheets
  // The rows go in from A1 on, with row and column counted from 0. Nothing is recorded, so the
  // history of this workbook has no steps for them.
  workbook.history.withoutRecording(() =>
    harvestRows.forEach((row, r) => row.forEach((text, c) => void sheet?.getRangeByIndexes(r, c).setValueText(text))),
  )
  // The workbook exists only in memory. The path is handed over as the name of the link, and no
  // file is fetched here.
  changeChart(controller(), chart => updateChartDataLink(chart, workbook, { path: 'Harvest.xlsx' }))
}

// The ids of the two elements are also the ends of the method names, so `undo` leads to
// `zyl_undo`. `as const` keeps the literal types that this lookup needs.
for (const step of ['undo', 'redo'] as const) keepsFocus(element(step), () => editor[`zyl_${step}`]())
element('commands').append(...chartButtons(editor, controller), pageButton('Numbers of its workbook', takeOverWorkbook))
