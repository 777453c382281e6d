/*
 * Feeds small pieces of spreadsheet XML, or bare attribute maps, to the readers of style elements
 * and compares the results with records built by hand. Fonts and borders go through the real
 * parser by way of `parse`, which also checks that parsing succeeds. Colours and alignments are
 * read directly from attributes.
 */
import { expect, test } from 'vitest'
import { XmlSaxParser, type XmlRecord } from '../../common/base/package/xml-sax-parser'
import { CellAlignment, HorizontalAlign, VerticalAlign } from './cell-alignment'
import { BorderSide, BorderStyle, CellBorder } from './cell-border'
import { RgbColor, ThemeColor, type CellColor } from './cell-colors'
import { CellFont, CellUnderline, CellVertAlign, FontScheme } from './cell-font'
import { BorderElement, FontElement, readAlignmentAttributes, readColorAttributes } from './style-elements'

/**
 * The parser starts with a record for the document, so `root` passes the attributes of the
 * outermost element to `element` and returns it to receive the children. FontElement has no
 * readAttributes, hence the optional call.
 */
function parse(text: string, element: XmlRecord): void {
  const root: XmlRecord = {
    onStartNode(_name, attributes, unescape) {
      element.readAttributes?.(attributes, unescape)
      return element
    },
  }
  expect(new XmlSaxParser().parse(text, root)).toBe(true)
}

test('reads fonts', () => {
  const element = new FontElement()
  parse(
    '<font><b/><i val="0"/><u/><sz val="10.5"/><color theme="1" tint="-0.25"/><name val="A &amp; B"/><family val="2"/>' +
      '<scheme val="minor"/><vertAlign val="subscript"/><strike val="maybe"/></font>',
    element,
  )
  // "u" has no value and counts as single. The unusable value of "strike" leaves that field unset,
  // and "family" has no counterpart here.
  const expected = new CellFont({
    bold: true,
    italic: false,
    underline: CellUnderline.single,
    size: 10.5,
    color: new ThemeColor({ theme: 1, tint: -0.25 }),
    name: 'A & B',
    scheme: FontScheme.minor,
    vertAlign: CellVertAlign.subscript,
  })
  expect(element.font.isEqual(expected)).toBe(true)
})

test('reads borders', () => {
  const element = new BorderElement()
  parse(
    '<border diagonalUp="1"><left style="thin"><color rgb="FF00FF80"/></left><end style="hair"/><top/><inner/></border>',
    element,
  )
  // "left" fills the start side, "top" without attributes gives a side without values, and the
  // unknown "inner" is ignored.
  const expected = new CellBorder({
    start: new BorderSide({ style: BorderStyle.thin, color: new RgbColor({ rgb: 0x00ff80 }) }),
    end: new BorderSide({ style: BorderStyle.hair }),
    top: new BorderSide(),
    diagonalUp: true,
  })
  expect(element.border.isEqual(expected)).toBe(true)
})

test.each<[attributes: [string, string][], color: CellColor | undefined]>([
  [[['indexed', '10']], new RgbColor({ rgb: 0xff0000 })],
  [[['indexed', '64']], undefined],
  [[['rgb', '010203']], new RgbColor({ rgb: 0x010203 })],
  [[['rgb', 'red']], undefined],
  [[['auto', '1']], undefined],
])('reads a colour from %j', (attributes, color) => {
  // Comparing keys also covers the rows without a colour, where both sides are undefined.
  expect(readColorAttributes(() => new Map(attributes))?.getKey()).toBe(color?.getKey())
})

test('reads alignments', () => {
  const read = (...attributes: [string, string][]): CellAlignment | undefined =>
    readAlignmentAttributes(() => (attributes.length > 0 ? new Map(attributes) : undefined))
  expect(read()).toBeUndefined()
  const alignment = read(['horizontal', 'distributed'], ['vertical', 'top'], ['indent', '2'], ['wrapText', 'true'])!
  const expected = { horizontal: HorizontalAlign.justify, vertical: VerticalAlign.top, indent: 2, wrapText: true }
  expect(alignment.isEqual(new CellAlignment(expected))).toBe(true)
  // Unknown names leave their fields unset, so the result is an empty alignment, not undefined as
  // in the case without attributes.
  expect(read(['horizontal', 'general'], ['vertical', 'middle'])?.isEmpty()).toBe(true)
})
