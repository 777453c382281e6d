/** Developer page with the sample workbooks, their printed pages, and an editor for headers and footers. */

import { XlsyFileReader } from '../../engine/common/binary/xlsy/xlsy-file-reader'
import { installPlatform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setMetricsMode } from '../../engine/common/libfont/face-metrics'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/cell/editor/commands/commands'
import { SpreadsheetEditor } from '../../engine/cell/editor/spreadsheet-editor'
import { HeaderFooterRecord } from '../../engine/cell/model/page/header-footer-record'
import { PageHeaderFooterEditor } from '../../engine/cell/view/print/header-footer-editor'
import { headerFooterPresets, presetDisplayTexts } from '../../engine/cell/view/print/header-footer-presets'
import { calcPrintPages, drawPagePicture } from '../../engine/cell/view/print/print-pages'
import { sampleSheet } from './sample-files/sheet'
import { sampleWorkbooks } from './sample-files/workbooks'

/**
 * Shows a sample workbook in a spreadsheet editor and draws its printed pages as pictures. Opening
 * a workbook leads to applying the page options from the checkboxes, and that leads to printing,
 * so each step can also be started alone. A separate editor for headers and footers works on the
 * same view. While it is open it is kept in `texts`, and saving closes it and draws the pages
 * again.
 */
const element = <Kind extends HTMLElement>(id: string) => document.querySelector<Kind>(`#${id}`)!
const isChecked = (id: string): boolean => element<HTMLInputElement>(id).checked

const names = { user: 'Ines', title: 'R&D budget' }
/**
 * The codes &L, &C and &R start the left, centre and right sections. In "&A&R&D" the sheet name
 * therefore ends the centre section, and the date stands on the right. One record serves all
 * sheets.
 */
const header = new HeaderFooterRecord({
  oddHeader: '&L&"-,Bold"&F&C&14&K1F6F4A&A&R&D',
  oddFooter: '&LFirst line\nsecond line&C&8Page &P of &N&R&I&T',
}).share()

installPlatform(pagePlatform)
setMetricsMode('plain')
const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })
const editor = new SpreadsheetEditor({ parent: element('view') })
Object.assign(window, { Zyl: { editor } })

async function open(): Promise<void> {
  const name = element<HTMLSelectElement>('workbook').value
  // The grid is built in memory, while the other samples are read from bytes into a new workbook.
  if (name === 'grid') {
    editor.workbook = sampleSheet().workbook
  } else {
    editor.workbook = editor.createWorkbook()
    new XlsyFileReader().read(sampleWorkbooks[name]!(), editor.workbook)
  }
  // Set after reading, so this header replaces any that came with the file.
  for (const sheet of editor.workbook.sheets) sheet.headerFooter = header
  await editor.documentOpened()
  choose()
}

function choose(): void {
  const changes = editor.workbook.sheets.map(({ pageOptions, index }) => {
    // The changes are made on copies and reach the sheets only through the editor's call below.
    // The page setup is copied separately, so its original is not touched either.
    const options = pageOptions.copy()
    options.headings = isChecked('headings')
    // A width of 1 fits the sheet's columns onto one page, and 0 sets no such limit.
    options.pageSetup = Object.assign(options.pageSetup.copy(), { fitToWidth: isChecked('fitted') ? 1 : 0, scale: 100 })
    return [index, { options }] as const
  })
  // The map uses the sheet's index as its key, so all sheets change in a single call.
  editor.zyl_setPageOptions(new Map(changes))
  print()
}

function print(): void {
  const pages = calcPrintPages(editor.workbook, { kind: 'workbook' }, names.title)
  const container = element('pages')
  // A page 210 mm wide fills the container. With 630 CSS pixels and a device ratio of 2, this
  // gives 630 / 210 * 2 = 6 dots per millimetre.
  const dotsPerMillimetre = (container.clientWidth / 210) * devicePixelRatio
  container.replaceChildren(
    ...pages.pages.flatMap((_page, index) => drawPagePicture(pages, index, dotsPerMillimetre) ?? []),
  )
}

// Headers and footers

const sections = [...document.querySelectorAll<HTMLElement>('.band > div')]
/**
 * Undefined while no header editor is open. The listeners below then do nothing, because they use
 * optional calls.
 */
let texts: PageHeaderFooterEditor | undefined

function editTexts(): void {
  // A second click must not create another editor over the open one, and without a view there is
  // nothing to edit.
  if (texts || !editor.view) return
  element('texts').hidden = false
  texts = new PageHeaderFooterEditor(editor.view, sections)
  const facts = { sheet: texts.sheet, title: names.title }
  // The option values are positions in the list of presets. The change listener uses them as
  // indexes into headerFooterPresets, so both lists must have the same order.
  element('preset').replaceChildren(
    ...presetDisplayTexts(names, facts).map((text, index) => new Option(text, `${index}`)),
  )
}

sections.forEach((section, index) =>
  section.addEventListener('click', event => {
    // Turns window coordinates into a position inside the section: a click at 250 in a section
    // that starts at 200 gives 50.
    const { left, top } = section.getBoundingClientRect()
    texts?.editSection(index, { x: event.clientX - left, y: event.clientY - top })
  }),
)
element('edit').addEventListener('click', editTexts)
element('preset').addEventListener('change', () => {
  texts?.setPreset('Header', headerFooterPresets(names)[Number(element<HTMLSelectElement>('preset').value)]!)
})
for (const button of document.querySelectorAll<HTMLElement>('[data-field]')) {
  // Pressing the mouse on a button would normally take the focus away from the text being edited.
  button.addEventListener('mousedown', event => event.preventDefault())
  button.addEventListener('click', () => texts?.insertField(button.dataset['field'] as 'pageNumber' | 'tabName'))
}
element('picture').addEventListener('click', () => texts?.insertPicture())
element('save').addEventListener('click', () => {
  // Any result other than undefined means that the editor stays open, so the texts remain visible
  // and nothing is printed.
  if (texts?.close(true) !== undefined) return
  texts = undefined
  element('texts').hidden = true
  print()
})

// Apart from "grid", each name must be a key of sampleWorkbooks.
element('workbook').append(...['budget', 'customers', 'received', 'slicers', 'grid'].map(name => new Option(name)))
element('workbook').addEventListener('change', () => void open())
for (const id of ['fitted', 'headings']) element(id).addEventListener('change', choose)
void open()
