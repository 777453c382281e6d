/** Developer page with the previews of text art, fonts and chart designs from which users can choose. */
import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import '../../engine/common/charts/painters/all-painters'
import { beginChartStylesPreview } from '../../engine/common/charts/data/design-previews'
import { ChartType } from '../../engine/common/charts/model/types/chart-type'
import { createDefaultTheme } from '../../engine/common/drawing/format/default-theme'
import { type ImageBoxTable, loadImageBoxTable } from '../../engine/common/drawing/shape-text/image-box-table'
import {
  createTextArtPresetPreview,
  drawTextArtPreview,
  renderTextArtStylePreviews,
} from '../../engine/common/drawing/shape-text/text-art-preview'
import { getTextWarpPresetIndex, getTextWarpPresetName } from '../../engine/common/drawing/shape-text/text-warp-presets'
import { CTextSamplePreview } from '../../engine/common/drawing/shape-text/text-sample'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { loadFontsForText } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/word/text/registrations'
import { element } from './support/text-page'

// Fills four areas of the page with text art looks, text forms, font samples and chart designs.
// Everything is drawn by one function, which runs at once, again when the fonts have loaded, and
// whenever the font settings ask for a refresh. Each part replaces its earlier content, so drawing
// can be repeated. The platform and the fonts have to be set up before the first drawing.
installPlatform(pagePlatform)
const folder = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
// The function `show` is hoisted, but it reads the constant `types` declared further down, so it
// must not be called before the module has run that far.
setFontSettings({ registryFile: `${folder}AllFonts.js`, folder: `${folder}fonts/`, refreshView: show })
const colorContext = { theme: createDefaultTheme() }

function showLooks(): void {
  const owner: { imageBoxes?: ImageBoxTable } = {}
  loadImageBoxTable(owner)
  const pictures = renderTextArtStylePreviews(colorContext)
  // Only the first group of the table is shown.
  const [group] = owner.imageBoxes?.Data ?? []
  let top = 0
  // Y counts from the top of a row, and `top` adds up the heights of the rows before it. With rows
  // 50 high, a picture in the third row with Y = 5 is placed at 105px. At the end, `top` is the
  // height of all rows together.
  const images = (group?.Data ?? []).flatMap(({ H, Data }) => {
    const row = Data.map(({ Id, X, Y }) => {
      const image = Object.assign(new Image(), { src: pictures[Id], alt: `Look ${Id}` })
      Object.assign(image.style, { left: `${X}px`, top: `${top + Y}px` })
      return image
    })
    top += H
    return row
  })
  element('looks').style.height = `${top}px`
  element('looks').replaceChildren(...images)
}

function showForms(): void {
  const names = Array.from({ length: 41 }, (_, index) => getTextWarpPresetName(index))
  // Keeps a name only if it leads back to its own index. If several indexes give the same name, at
  // most one of them remains.
  const forms = names.filter((name, index) => getTextWarpPresetIndex(name) === index)
  element('forms').replaceChildren(
    ...forms.map(name =>
      Object.assign(drawTextArtPreview(createTextArtPresetPreview(name, colorContext), 0.15), { title: name }),
    ),
  )
}

function showFonts(): void {
  // Every second sample is bold, here Times New Roman and Calibri at indexes 1 and 3.
  const samples = ['Arial', 'Times New Roman', 'Courier New', 'Calibri', 'Cambria'].map((fontName, index) => {
    const canvas = document.createElement('canvas')
    sizeCanvas(canvas, 170, 36)
    const isBold = index % 2 === 1
    Object.assign(new CTextSamplePreview(canvas), { fontName, Text: fontName, fontSize: 14, isBold }).drawTextSample()
    return canvas
  })
  element('fonts').replaceChildren(...samples)
}

const types = element('type') as HTMLSelectElement
types.append(...Object.entries(ChartType).map(([name, type]) => new Option(name, String(type))))
types.value = String(ChartType.columnClustered)
types.addEventListener('change', showDesigns)

function showDesigns(): void {
  // Option values are strings, so the chosen one is compared as text to get the typed value back.
  // A line chart is used if nothing matches.
  const type = Object.values(ChartType).find(value => String(value) === types.value) ?? ChartType.line
  element('designs').replaceChildren()
  const previews = beginChartStylesPreview({ raise() {} }, type, { preferred: [3, 1], colorContext })
  // Draws one preview per timer turn, so the browser can show it and react to input before the
  // next one. The chain ends when no preview is left.
  const showNext = (): void => {
    const next = previews.nextChartStylePreview()
    if (!next) return
    const title = `Design ${next.index + 1}`
    element('designs').append(Object.assign(new Image(180), { src: next.picture, title }))
    setTimeout(showNext)
  }
  showNext()
}

function show(): void {
  showLooks()
  showForms()
  showFonts()
  showDesigns()
}

show()
// Repeats the drawing once the fonts are there, since the first pass may have run without them.
loadFontsForText('', show)
