/** Developer page with a presentation, as phones and tablets show it. The user can tap, type, drag, swipe and undo. */

import { installPlatform } from '../../engine/common/base/platform'
import { readPptyFile, writePptyFile } from '../../engine/common/binary/slide/ppty-file'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/slide/animation/pane/animation-pane'
import { PresentationEditor } from '../../engine/slide/editor/presentation-editor'
import '../../engine/slide/editor/registrations'
import { builtInThemes } from '../../engine/slide/model/built-in-themes'
import { PresetClass } from '../../engine/slide/model/timing/timing-codes'
import { joinShow, openReporter } from '../../engine/slide/show/reporter/reporter-window'
import { SlideEditorPage } from '../../engine/slide/view/slide-editor-page'
import '../../engine/slide/view/view-commands'
import { createAnimatedPresentation } from './sample-files/animations'
import { createLongPresentation, createSamplePresentation } from './sample-files/talk'
import { element } from './support/text-page'

// The platform and font settings are made first, so that they are in place when the editor and its
// page are created further down.
installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

/**
 * Only the presence of a parameter counts, so "?dark=0" turns the dark skin on as well. Parameters
 * can be combined, but "long" wins over "animations".
 */
const parameters = new URLSearchParams(location.search)
if (parameters.has('rtl')) element('place').dir = 'rtl'
const editor = new PresentationEditor()
// The long presentation is written and read again, as if it came from a file.
if (parameters.has('long')) readPptyFile(writePptyFile(createLongPresentation()), editor.presentation)
else
  editor.presentation = (parameters.has('animations') ? createAnimatedPresentation : createSamplePresentation)(editor)
/**
 * The view is created when the editor already has its presentation and the element its direction.
 */
const page = new SlideEditorPage(editor, element('place'))
/**
 * The written file is bytes; TextDecoder reads them as UTF-8, so that a console can show or
 * compare the result as a string.
 */
const save = (): string => new TextDecoder().decode(writePptyFile(editor.presentation))
Object.assign(window, { ZylCommon: { g_inputContext: page.textInput }, editor, save })
// The observer also reports when observation starts, not just at later changes, so the editor
// learns the first size of the area this way too.
new ResizeObserver(() => editor.areaResized()).observe(element('place'))
// The index counts from 0: index 0 of 5 slides is shown as "1 / 5".
editor.zyl_registerCallback('zyl_onCurrentPageChanged', (index, count) => {
  element('page').textContent = `${index + 1} / ${count}`
})
editor.zyl_registerCallback('zyl_onInternalFailure', cause => console.error(cause))

if (parameters.has('dark'))
  editor.zyl_setSkin({
    type: 'dark',
    'canvas-background': '#17191c',
    'canvas-page-border': '#33383e',
    'canvas-ruler-background': '#24272b',
    'canvas-ruler-margins-background': '#1c1f22',
    'canvas-ruler-mark': '#a9b2bc',
    'canvas-ruler-handle-border': '#a9b2bc',
    'canvas-high-contrast': '#fff',
  })

/**
 * These two variables keep state between presses of the buttons for themes and effects.
 */
let theme = 0
let hasEffects = false
/**
 * Each key is also the id of the button that runs the command, so a new entry needs an element
 * with that id in the page.
 */
const commands: Readonly<Record<string, () => void>> = {
  undo: () => editor.zyl_undo(),
  redo: () => editor.zyl_redo(),
  add: () => editor.AddSlide(),
  table: () => editor.zyl_addTable(3, 3),
  masters: () => editor.zyl_setMasterView(!editor.presentation.isMasterView),
  // The counter only grows, and the remainder brings it back into range. With 3 themes, presses
  // give 0, 1, 2, 0 and so on.
  theme: () => editor.zyl_setTheme(theme++ % builtInThemes.length),
  margins: () =>
    editor.zyl_setHeaderFooter({ hasSlideNumber: true, footer: 'Footer', dateTime: { type: 'datetime1' } }, true),
  show: () => void editor.zyl_startShow(),
  presenter: () => void openReporter(editor, 'slides.html?speaker'),
  // The selected object flies in from the left.
  fly: () => void editor.zyl_addAnimation(PresetClass.entr, 2, 8, undefined, false, true),
  // The assignment flips the flag and passes on its new value, so the first press shows the pane
  // and the second hides it.
  effects: () => page.showAnimationPane((hasEffects = !hasEffects)),
}
// A press on a button leaves the focus, and with it the keyboard, in the text.
document.querySelector('header')?.addEventListener('mousedown', event => event.preventDefault())
for (const [id, command] of Object.entries(commands)) element(id).addEventListener('click', command)

// The mark in the body is set only after the document has opened, so whatever waits for it finds
// an editor that can be used. Joining a show waits for the same moment.
void editor.documentOpened().then(() => {
  document.body.dataset.ready = 'true'
  // With this parameter, the page is the window that the button for presenters opens.
  if (parameters.has('speaker')) joinShow(editor)
})
