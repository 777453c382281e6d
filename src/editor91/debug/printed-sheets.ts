/** For developers: the sample workbooks as they are printed. */

import { XlsyFileReader } from '../../engine/common/binary/xlsy/xlsy-file-reader'
import { installPlatform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setMetricsMode } from '../../engine/common/libfont/face-metrics'
import { loadFontList, noteTextChars } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/cell/model/registrations'
import { HeaderFooterRecord } from '../../engine/cell/model/page/header-footer-record'
import type { Workbook } from '../../engine/cell/model/workbook'
import { createWorkbook } from '../../engine/cell/model/workbook-opening'
import { calcPrintPages, drawPagePicture } from '../../engine/cell/view/print/print-pages'
import { sampleSheet } from './sample-sheet'
import { sampleWorkbooks } from './sample-workbooks'

const element = <Kind extends HTMLElement>(id: string) => document.querySelector<Kind>(`#${id}`)!

const { large: _large, ...small } = sampleWorkbooks
const workbooks: Readonly<Record<string, () => Workbook>> = {
  ...Object.fromEntries(Object.entries(small).map(([name, write]) => [name, () => openSample(write())])),
  grid: () => sampleSheet().workbook,
}

function openSample(bytes: Uint8Array): Workbook {
  const workbook = createWorkbook(() => undefined)
  new XlsyFileReader().read(bytes, workbook)
  return workbook
}

const header = new HeaderFooterRecord({
  oddHeader: '&L&"-,Bold"&F&C&14&K1F6F4A&A&R&D',
  oddFooter: '&LFirst line\nsecond line&C&8Page &P of &N&R&I&T',
}).share()

function show(): void {
  const workbook = workbooks[element<HTMLSelectElement>('workbook').value]!()
  for (const sheet of workbook.sheets) {
    sheet.headerFooter = header
    const options = sheet.pageOptions.copy()
    options.headings = element<HTMLInputElement>('headings').checked
    options.pageSetup = Object.assign(options.pageSetup.copy(), { fitToWidth: 1 })
    sheet.pageOptions = options.share()
    const properties = sheet.properties.copy()
    const fitToPage = element<HTMLInputElement>('fitted').checked
    properties.pageSetUpPr = Object.assign(properties.pageSetUpPr.copy(), { fitToPage })
    sheet.properties = properties
  }
  const print = calcPrintPages(workbook, { kind: 'workbook' }, 'R&D budget')
  const place = element('pages')
  const dotsPerMillimetre = (place.clientWidth / 210) * devicePixelRatio
  place.replaceChildren(
    ...print.pages.flatMap((_page, index) => drawPagePicture(print, index, dotsPerMillimetre) ?? []),
  )
}

installPlatform(pagePlatform)
setMetricsMode('plain')
const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: () => show() })
element('workbook').append(...Object.keys(workbooks).map(name => new Option(name)))
for (const id of ['workbook', 'fitted', 'headings']) element(id).addEventListener('change', show)
noteTextChars('مرحبا بالعالم 天地玄黄 😀')
loadFontList([{ name: 'Calibri' }, { name: 'Arial' }], show)
