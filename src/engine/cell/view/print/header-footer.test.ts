/*
 * Tests header and footer texts from parsing and editing to presets, page numbers and saved
 * pictures. The tests share one sheet and run in order: the first page number set in one of them
 * shows up in the preset list of the next.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { setTranslations } from '../../../common/base/translate'
import '../../../common/binary/xlsy/registrations'
import { XlsyFileReader } from '../../../common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { keepPictureData } from '../../../common/images/user-pictures'
import {
  findHeaderFooterPicture,
  HeaderFooterPicture,
  setHeaderFooterPicture,
} from '../../model/page/header-footer-pictures'
import { createWorkbook } from '../../model/book/workbook-opening'
import { headerFooterText, parseHeaderFooter, type SectionPlace } from '../../model/page/header-footer-text'
import { testWorkbook } from '../../model/workbook.test-model'
import { fieldValue } from './header-footer-fields'
import { headerFooterPresets, presetDisplayTexts } from './header-footer-presets'
import { portionsOfText, runsOfSection, sectionOfRuns } from './shown-header-text'

const sheet = testWorkbook({ Costs: [] }).sheets[0]!
const names = { user: 'Ines', title: 'R&D' }
const facts = { sheet, title: names.title, pageIndex: 2, sheetPageIndex: 2, pageCount: 9 }

test.each(['Page &P of &N', '&"-,Bold"R&&D&"-,Regular" &A', 'one\ntwo&K01-025 three', '&P+4 and &14&G', '&Kff0010red'])(
  'the header text %s is the same after it was edited and saved',
  text => {
    // `&L` puts the whole text into the left section, the only one that is edited here.
    const written = `&L${text}`
    const sections = parseHeaderFooter(written)
    // Converts the section to the editor's runs and back, as typing in the editor does, while the
    // other sections stay as parsed.
    const edited = { ...sections, left: sectionOfRuns(runsOfSection(sections.left)) }
    const again = parseHeaderFooter(headerFooterText(edited))
    // Fonts are left out here and compared separately below, through their plain objects.
    const valueOf = (place: SectionPlace, from = again) =>
      from[place].portions.map(({ kind, text: portionText, offset }) => [kind, portionText, offset])
    expect(valueOf('left')).toEqual(valueOf('left', sections))
    // Indexing the original portions is sound because the check above has already shown that both
    // lists have the same length.
    again.left.portions.forEach(({ font }, index) =>
      expect(font.toObject()).toEqual(sections.left.portions[index]!.font.toObject()),
    )
  },
)

test('page numbers begin with the first page number of the sheet', () => {
  const [page] = portionsOfText('&[Page]')
  // Without a first page number the index among all printed pages counts: 2 + 1 = 3.
  expect(fieldValue(page!, facts)).toBe('3')
  const options = sheet.pageOptions.copy()
  options.pageSetup = Object.assign(options.pageSetup.copy(), { useFirstPageNumber: true, firstPageNumber: 5 })
  sheet.pageOptions = options.share()
  // The two indexes differ on purpose. Counting within the sheet gives 2 + 5 = 7, whereas the
  // index 8 among all pages would give 9.
  expect(fieldValue(page!, { ...facts, pageIndex: 8 })).toBe('7')
})

test('presets use the words of the interface language, and their list shows "?" as number of pages', () => {
  installTestFonts()
  // "Page" is translated both as a plain word and as the name in the field code, so `&[Page]`
  // becomes `&[Seite]`.
  setTranslations(new Map(Object.entries({ Page: 'Seite', Pages: 'Seiten', 'Page %1 of %2': 'Seite %1 von %2' })))
  expect(headerFooterPresets(names)[2]).toEqual(['', 'Seite &[Seite] von &[Seiten]', ''])
  const texts = presetDisplayTexts(names, facts)
  // The list always describes the first page of the sheet, whose number is 0 + 5 = 5 since the
  // test above. Empty sections are skipped before joining, so the last text has no leading comma,
  // and a preset with no text at all reads "None".
  expect([texts[0], texts[2], texts[10]]).toEqual(['None', 'Seite 5 von ?', 'Seite 5, R&D'])
  expect(texts).toHaveLength(14)
})

test('header pictures are saved with their data and can be undone and redone', () => {
  const { workbook } = sheet
  const image = keepPictureData('data:image/png;base64,AAAA')!
  setHeaderFooterPicture(
    sheet,
    'oddHeader left',
    new HeaderFooterPicture({ section: 'oddHeader left', image, width: 9, height: 4 }),
  )
  const opened = createWorkbook(() => undefined)
  new XlsyFileReader().read(new XlsyFileWriter(workbook).write(), opened)
  // The image id is compared too, so reading the file must lead to the same id that the picture
  // data got at the start.
  expect(opened.sheets[0]!.headerFooterPictures.map(picture => picture.toObject())).toEqual([
    { section: 'oddHeader left', image, width: 9, height: 4 },
  ])
  // Setting the picture is the latest step in the history, so a single undo must remove it.
  workbook.history.undo()
  expect(sheet.headerFooterPictures).toEqual([])
  workbook.history.redo()
  expect(findHeaderFooterPicture(sheet, 'oddHeader left')?.image).toBe(image)
})
