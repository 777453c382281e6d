/** For developers: the slides of a talk one below the other, or its master with the layouts. */

import { ThemeColorSlot } from '../../engine/common/base/constants/drawing-codes'
import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { rgbColorOfNumber } from '../../engine/common/drawing/format/colors'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import { imageLoader } from '../../engine/common/images/image-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { PresentationEditor } from '../../engine/slide/editor/presentation-editor'
import { drawSlidePage } from '../../engine/slide/model/slide-drawing'
import type { SlidePage } from '../../engine/slide/model/slide-page'
import { createTalk } from './sample-talk'
import { element } from './text-page'

installPlatform(pagePlatform)
const editor = new PresentationEditor()
editor.presentation = createTalk(editor)
const pages = element('pages')
const margin = 12

function draw(page: SlidePage): HTMLCanvasElement {
  const { width: widthMm, height: heightMm } = page.size
  const canvas = document.createElement('canvas')
  const width = pages.clientWidth - 2 * margin
  sizeCanvas(canvas, width, (width * heightMm) / widthMm)
  const context = canvas.getContext('2d')
  if (context)
    drawSlidePage(new CanvasGraphics(context, { width: canvas.width, height: canvas.height, widthMm, heightMm }), page)
  return canvas
}

function show(): void {
  pages.replaceChildren(...editor.presentation.pages.map(draw))
}

element('masters').addEventListener('click', () => {
  editor.presentation.isMasterView = !editor.presentation.isMasterView
  show()
})

const accents = [0x4f81bd, 0xc0504d, 0x9bbb59]
element('theme').addEventListener('click', () => {
  const [first = 0] = accents.splice(0, 1)
  accents.push(first)
  editor.presentation.runAction(0, () => {
    for (const { theme } of editor.presentation.slideMasters) {
      theme?.setSlotColor(ThemeColorSlot.accent1, rgbColorOfNumber(accents[0] ?? 0))
    }
  })
  show()
})

const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })
editor.presentation.view = {
  notesWidth: 100,
  getViewPort: () => undefined,
  getDrawingView: () => undefined,
  pagesChanged: show,
  pageListChanged: show,
  currentPageChanged() {},
  selectedPagesChanged() {},
}
imageLoader.onLatePicture = show
void editor.documentOpened()
