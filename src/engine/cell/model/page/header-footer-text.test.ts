/*
 * Checks reading and writing of header and footer codes in both directions. A table of raw texts
 * is parsed and shown as short descriptions of the sections, then written from the portions alone
 * and parsed again. The other tests cover source text that is kept for unedited sections, and the
 * codes of colours.
 */
import { expect, test } from 'vitest'
import { RgbColor, ThemeColor } from '../../format/cell-colors'
import { CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import {
  cellColorCode,
  headerFooterText,
  parseHeaderFooter,
  type HeaderFooterSection,
  type HeaderFooterSections,
} from './header-footer-text'

/** Describes the portions of a section, such as "Page |[pageNumber]{bold=true}". */
function describeSection({ portions }: HeaderFooterSection): string {
  return portions
    .map(({ kind, text, offset, font }) => {
      // The expected strings depend on `toObject` leaving out undefined fields, such as bold after
      // a second `&B`.
      const format = Object.entries(font.toObject()).map(([name, value]) => `${name}=${JSON.stringify(value)}`)
      return (text ?? `[${kind}${offset ?? ''}]`) + (format.length > 0 ? `{${format.join(' ')}}` : '')
    })
    .join('|')
}

/**
 * Drops `source` from the sections and from the whole. Otherwise `headerFooterText` would return
 * the text it was given, and nothing would be written from the portions.
 */
const edited = (sections: HeaderFooterSections): HeaderFooterSections => ({
  left: { portions: sections.left.portions },
  center: { portions: sections.center.portions },
  right: { portions: sections.right.portions },
})

// The cases with sizes show how a space is read. In `&12 34` it separates the size from digits and
// disappears, while in `&12 text` it belongs to the text. A size above 409, as in `&999999999x`,
// leaves the size undefined.
test.each([
  ['&L&D&CPage &P of &N&R&F', '[date]', 'Page |[pageNumber]| of |[pageCount]', '[fileName]'],
  ['middle&Lleft&Cmore', 'left', 'middlemore', ''],
  ['&C&P+1&R&P-12a', '', '[pageNumber1]', '[pageNumber-12]|a'],
  ['&L&&A&A&&', '&A|[tabName]|&', '', ''],
  ['&C&12 34', '', '34{size=12}', ''],
  ['&C&12text', '', 'text{size=12}', ''],
  ['&C&12 text', '', ' text{size=12}', ''],
  ['&L&Bb&Bn&I&Ui&I', 'b{bold=true}|n|i{italic=true underline="single"}', '', ''],
  ['&L&X2&X&Y3', '2{vertAlign="superscript"}|3{vertAlign="subscript"}', '', ''],
  ['&L&"Arial,Bold"a&"-,Regular"b', 'a{name="Arial" bold=true}|b{name="Arial"}', '', ''],
  ['&R&KFF000012', '', '', '12{color={"type":1,"rgb":16711680}}'],
  ['&R&K04-025x', '', '', 'x{color={"type":2,"theme":4,"tint":-0.25}}'],
  ['a\nb', '', 'a|[lineBreak]|b', ''],
  ['&L&O&Hx&Q', 'x', '', ''],
  ['&', '', '', ''],
  ['&C&"open', '', '', ''],
  ['&L&999999999x', 'x', '', ''],
])('reads %j, and reads the same after writing it', (text, left, center, right) => {
  const sections = parseHeaderFooter(text)
  const shown = [left, center, right]
  const describe = (all: HeaderFooterSections): string[] => [all.left, all.center, all.right].map(describeSection)
  expect(describe(sections)).toEqual(shown)
  expect(describe(parseHeaderFooter(headerFooterText(edited(sections))))).toEqual(shown)
})

test('Unedited text is written exactly as it was read, also next to an edited section', () => {
  // The second `&C` continues the centre and the last `&` is incomplete, so this order survives
  // just in the `source` of the whole text.
  expect(headerFooterText(parseHeaderFooter('first&Lleft&Cmore&'))).toBe('first&Lleft&Cmore&')
  const text = '&L&O&"Arial,-"x&C&P&R&Q'
  const sections = parseHeaderFooter(text)
  expect(headerFooterText(sections)).toBe(text)
  const font = new CellFont({ size: 12, underline: CellUnderline.double, vertAlign: CellVertAlign.subscript })
  const center = { portions: [{ kind: 'text' as const, text: '2 & 3', font }] }
  // The new centre has no `source`, so it is written from its portions, while left and right keep
  // unknown codes like `&O` and `&Q`. The space after `&12` prevents a size of 122, and the
  // ampersand in the text is doubled.
  expect(headerFooterText({ ...sections, center })).toBe('&L&O&"Arial,-"x&C&E&Y&12 2 && 3&R&Q')
})

test('Theme colours and RGB colours are written with six characters', () => {
  const codes = [
    new ThemeColor({ theme: 1, tint: -0.25 }),
    new ThemeColor({ theme: 1, tint: 0.5 }),
    new RgbColor({ rgb: 0xff0010 }),
    undefined,
  ].map(cellColorCode)
  expect(codes).toEqual(['01-025', '01+050', 'ff0010', '01+000'])
})
