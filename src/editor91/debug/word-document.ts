/** For developers: a long document on its pages. Tap, type, select over the end of a page, undo. */

import { installPlatform } from '../../engine/common/base/platform'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { TextInputArea } from '../../engine/common/input/text-input/text-input-area'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { getSelectionBounds } from '../../engine/word/blocks/container-selection'
import { hasSelection } from '../../engine/word/document/document-pointer'
import { currentText } from '../../engine/word/document/position-types'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import { Jc } from '../../engine/word/text/props/paragraph-props'
import { PageStack } from './page-stack'
import { fillReport } from './sample-report'
import { element } from './text-page'

installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const editor = new WordEditor()
const { document: text } = editor
const pages = Number(new URLSearchParams(location.search).get('pages') ?? 300)
objectRegistry.whileLoading(() => fillReport(text, pages))

const view = element('view')
const textInput = new TextInputArea(document, { caretId: 'caret', keyElement: view })
textInput.moveInto('view')
const stack = new PageStack(text)
const handles = [element('start'), element('end')] as const
stack.onPlaceChanged = () => {
  const bounds = hasSelection(text) ? getSelectionBounds(currentText(text)) : undefined
  handles.forEach((handle, i) => {
    handle.hidden = bounds === undefined
    const rect = i === 0 ? bounds?.start : bounds?.end
    if (rect) stack.placeBox(handle, { ...rect, y: rect.y + rect.height, height: 0, width: 0 })
  })
  textInput.move()
  textInput.refresh()
}
text.viewPort = stack

void editor.documentOpened().then(() => {
  textInput.setTarget(editor.input)
  document.body.dataset.ready = 'true'
  if (location.hash === '#previews') showPreviews()
})

view.addEventListener('mousedown', event => {
  editor.pointer.down(stack.toPage({ x: event.clientX, y: event.clientY }), {
    presses: event.detail,
    extend: event.shiftKey,
    isMouse: !matchMedia('(pointer: coarse)').matches,
  })
})
window.addEventListener('mousemove', event => {
  if (editor.pointer.isPressed) editor.pointer.move(stack.toPage({ x: event.clientX, y: event.clientY }))
})
window.addEventListener('mouseup', () => {
  if (!editor.pointer.isPressed) return
  editor.pointer.up()
  textInput.focusAsNeeded()
})
handles.forEach((handle, i) => {
  handle.addEventListener('pointerdown', event => {
    event.preventDefault()
    event.stopPropagation()
    handle.setPointerCapture(event.pointerId)
    editor.pointer.grabHandle(i === 0 ? 'start' : 'end')
  })
  handle.addEventListener('pointermove', event => {
    // The finger holds what hangs below the line.
    if (handle.hasPointerCapture(event.pointerId))
      editor.pointer.move(stack.toPage({ x: event.clientX, y: event.clientY - 16 }))
  })
  handle.addEventListener('pointerup', () => editor.pointer.up())
  handle.addEventListener('mousedown', event => event.stopPropagation())
})

const commands: Readonly<Record<string, () => void>> = {
  undo: () => editor.zyl_undo(),
  redo: () => editor.zyl_redo(),
  heading: () => editor.zyl_setParagraphStyle('heading 1'),
  center: () => editor.zyl_toggleAlignment(Jc.Center),
  table: () => editor.zyl_addTable(3, 2),
}
// The keyboard stays with the text.
document.querySelector('header')?.addEventListener('mousedown', event => event.preventDefault())
for (const [id, command] of Object.entries(commands)) {
  element(id).addEventListener('click', () => {
    editor.commitPendingInput()
    command()
  })
}

function showPreviews(): void {
  for (const { image, name } of editor.zyl_getTableStylesPreviews(true)) {
    const picture = new Image()
    picture.src = image
    picture.title = name
    document.querySelector('header')?.append(picture)
  }
}
