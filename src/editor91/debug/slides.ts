/** For developers: the slides of a talk one below the other, or its master with the layouts. */

import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import { imageLoader } from '../../engine/common/images/image-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { PresentationEditor } from '../../engine/slide/editor/presentation-editor'
import '../../engine/slide/editor/registrations'
import { builtInThemes } from '../../engine/slide/model/built-in-themes'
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

element('masters').addEventListener('click', () => editor.zyl_setMasterView(!editor.presentation.isMasterView))
element('add').addEventListener('click', () => editor.AddSlide())
element('margins').addEventListener('click', () =>
  editor.zyl_setHeaderFooter({ hasSlideNumber: true, footer: 'Footer', dateTime: { type: 'datetime1' } }, true),
)
let theme = 0
element('theme').addEventListener('click', () => editor.zyl_setTheme(theme++ % builtInThemes.length))
element('undo').addEventListener('click', () => editor.zyl_undo())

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
