/*
 * Checks selection, copying, reading order and search on PDF files that the tests make themselves.
 * Most tests draw text at known places, save and reopen the file, then tap or drag at positions
 * and compare the text that is selected. Glyph indexes and selections refer to lines in reading
 * order, so the order in which a test draws its texts is often part of what it checks. The search
 * test puts its own host around the opened file, to choose the current and the visible pages. Two
 * tests need no file: one orders plain positions, the other reads damaged bytes.
 */
import { degrees, type PDFFont, type PDFPage } from '@cantoo/pdf-lib'
import { expect, test } from 'vitest'
import { openFile, pdfOf } from '../module/pdf-files.test-model'
import { PageTextReader } from './page-text-reader'
import { PdfTextSearch } from './text-search'
import { beforeLine, behindLine } from './text-hits'
import { getOrderedSelection } from './text-selection'

/**
 * Size of a point in mm, about 0.353. The file takes mm from the top of the page, but pdf-lib
 * draws from the bottom. On these pages of 400 points, text drawn at 300 has its baseline 100
 * points from the top, so a tap at 97 is 3 points above it.
 */
const millimetres = 25.4 / 72

// The bar stands before the glyph that is tapped. In `Words|, and` this is glyph 5, the comma,
// which is selected alone, while a tap on a blank takes the word before it. Signs inside a number
// belong to it, but not the currency sign or the final full stop.
test.each([
  // Position of the taps in the text, and text that they select.
  ['Wo|rds, and more.', 'Words'],
  ['Words| and', 'Words'],
  ['Words|, and', ','],
  ['Words, a|nd', 'and'],
  ['the end|.', '.'],
  ['|one', 'one'],
  ['$24|,960.50.', '24,960.50'],
  ['Pay $24,960.5|0', '24,960.50'],
])('a double tap in %s selects "%s"', async (marked, expected) => {
  const line = marked.replace('|', '')
  const file = await openFile(await (await pdfOf({ lines: [line] })).save())
  const [text] = file.readText(0)
  const glyph = marked.indexOf('|')
  const x = 50 + text!.distanceTo(glyph) + text!.widthOf(glyph) / 2
  expect(file.selectWord(0, x * millimetres, 96 * millimetres)).toBe(true)
  expect(file.selectedText.text).toBe(expected)
  // Far below the only line, so nothing is within reach and no word is selected.
  expect(file.selectWord(0, x * millimetres, 300 * millimetres)).toBe(false)
})

test('there is no text in a wide gap between two words', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    page.drawText('Name: ', { x: 50, y: 300, size: 12, font })
    page.drawText('Date:', { x: 200, y: 300, size: 12, font })
  }
  const file = await openFile(await (await pdfOf({ draw })).save())
  // The first text has glyphs 0 to 5, so the D is glyph 6 of the same line. 198 is 2 points before
  // it, just within `reach`, but 95 is too far from the glyphs on both sides.
  const glyphs = [52, 86, 95, 198, 202].map(x => file.hitTestText(0, x * millimetres, 97 * millimetres).glyph)
  expect(glyphs).toEqual([0, 5, -1, 6, 6])
})

// The end of the drag is to the right of `short`, where the longer line can be nearer. In `gapAt`,
// that line only gives the column, and then height alone decides, which leads back to `short`.
test('a finger that leaves a short line at its end selects no text of the next line', async () => {
  const file = await openFile(await (await pdfOf({ lines: ['short', 'a much longer line'] })).save())
  file.startSelection(0, 50 * millimetres, 97 * millimetres)
  file.moveSelectionEnd(0, 90 * millimetres, 104 * millimetres)
  expect(file.selectedText.text).toBe('short')
})

test('a short line is selected to its end from beside it, also near a blank and below a heading over two columns', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    const texts = [
      ['A heading over both of the columns', 50, 300],
      [' ', 125, 278],
      ['a full line', 50, 285],
      ['end.', 50, 271],
      ['A full line', 50, 257],
      ['second', 180, 285],
      ['column', 180, 271],
    ] as const
    for (const [text, x, y] of texts) page.drawText(text, { x, y, size: 12, font })
  }
  const file = await openFile(await (await pdfOf({ draw })).save())
  const selectTo = (x: number, y: number) => {
    // Starts anew in `a full line` for each case, so no case depends on the one before.
    file.startSelection(0, 50 * millimetres, 113 * millimetres)
    file.moveSelectionEnd(0, x * millimetres, (400 - y) * millimetres)
    return file.selectedText.text
  }
  // The blank is drawn before `a full line`, so a drag that ended in it would select backwards.
  // The last point is beside `second`, and the selection includes all of the first column, because
  // that comes earlier in the file.
  expect([selectTo(95, 273), selectTo(95, 269), selectTo(120, 275), selectTo(290, 288)]).toEqual([
    'a full line\nend.',
    'a full line\nend.',
    'a full line\nend.',
    'a full line\nend.\nA full line\nsecond',
  ])
})

test('a finger beside the last line selects no watermark, but a selection can begin in it', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    // The lines turn from top to bottom, as in the photo of a curved page.
    for (const [row, text] of ['one', 'two', 'three', 'four'].entries())
      page.drawText(text, { x: 50, y: 300 - 40 * row, size: 12, font, rotate: degrees(5 * row) })
    // At 45° this is slanted to all other lines, even to `four`, which differs from it by 30°.
    // `four` itself is turned by only 15° from `one`, less than the limit of 20°.
    page.drawText('DRAFT COPY', { x: 80, y: 120, size: 30, font, rotate: degrees(45) })
    page.drawText('sideways', { x: 280, y: 20, size: 12, font, rotate: degrees(90) })
  }
  const file = await openFile(await (await pdfOf({ draw })).save())
  const select = ([fromX, fromY]: readonly [number, number], [x, y]: readonly [number, number]) => {
    file.startSelection(0, fromX * millimetres, (400 - fromY) * millimetres)
    file.moveSelectionEnd(0, x * millimetres, (400 - y) * millimetres)
    return file.selectedText.text
  }
  const besideFour = [190, 180] as const
  // In the second case the drag begins in the watermark, so now the other lines are the slanted
  // ones and the end stays in it. In the third, `sideways` is at a right angle to `one` and
  // counts. The watermark is copied too, as it lies between them in the file.
  expect([select([50, 303], besideFour), select([75, 130], besideFour), select([50, 303], [278, 50])]).toEqual([
    'one\ntwo\nthree\nfour',
    'DRAFT C',
    'one\ntwo\nthree\nfour\nDRAFT COPY\nsidew',
  ])
})

test('a finger on a picture with a blank behind it selects the line above, but no text below', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    const texts = [
      ['above', 300],
      [' ', 220],
      ['below', 200],
    ] as const
    for (const [text, y] of texts) page.drawText(text, { x: 50, y, size: 12, font })
  }
  const file = await openFile(await (await pdfOf({ draw })).save())
  file.startSelection(0, 50 * millimetres, 97 * millimetres)
  // This is 230 points from the bottom, nearer to `below` than to `above`. The blank at 220 is
  // skipped when the column is chosen, but counts within it, so the selection ends there. That is
  // why the text is trimmed.
  file.moveSelectionEnd(0, 70 * millimetres, 170 * millimetres)
  expect(file.selectedText.text.trim()).toBe('above')
})

test('a tap on an entry over the blanks of a form selects the entry, and one below an accent the word', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    page.drawText('Name: ______________', { x: 50, y: 300, size: 12, font })
    page.drawText('Ann', { x: 100, y: 300, size: 12, font })
    page.drawText('Town: ______________', { x: 50, y: 280, size: 12, font })
    page.drawText('York', { x: 100, y: 282, size: 10, font })
    page.drawText('Uber', { x: 50, y: 260, size: 12, font })
    page.drawText('¨', { x: 52, y: 260, size: 12, font })
  }
  const file = await openFile(await (await pdfOf({ draw })).save())
  const wordAt = (x: number, y: number) => {
    file.selectWord(0, x * millimetres, (400 - y) * millimetres)
    return file.selectedText.text
  }
  // Where glyphs overlap, both are at distance 0 from the tap, and `nearestGlyph` prefers a letter
  // to an underscore or accent. The third tap is on the label, beside the blanks.
  const words = [wordAt(105, 304), wordAt(105, 286), wordAt(60, 304), wordAt(54, 264)]
  expect(words).toEqual(['Ann', 'York', 'Name', 'Uber'])
})

test('a selection can include several lines and pages in either direction, and is copied line by line', async () => {
  const file = await openFile(await (await pdfOf({ lines: ['first <a>', 'second'] }, { lines: ['third'] }, {})).save())
  const at = (x: number, y: number) => [x * millimetres, y * millimetres] as const
  file.readText(0)
  // The drag goes from the second page back to the first, but the text is copied in reading order.
  file.startSelection(1, ...at(62, 98))
  file.moveSelectionEnd(0, ...at(66.5, 97))
  expect(file.selectedText).toEqual({
    html: '<p><span>t &lt;a&gt;</span></p><p><span>second</span></p><p><span>thi</span></p>',
    text: 't <a>\nsecond\nthi',
  })
  expect(file.selectionQuads.map(({ page, quads }) => [page, quads.length])).toEqual([
    [0, 2],
    [1, 1],
  ])
  file.moveSelectionEnd(1, ...at(0, 98))
  expect(file.selection?.end.glyph).toBe(beforeLine)
  // With `true`, the end in `third` is kept and only the other one moves, here behind the first
  // line. No letter of that line is selected, and the copied text has no empty line for it.
  file.startSelection(0, ...at(290, 98), true)
  expect(file.selectedText.text).toBe('second\nthi')
  // Points on the first and the second line, and on the first and the last letter of the third.
  const selected = [at(52, 97), at(52, 117)].map(point => file.isSelectedAt(0, ...point))
  expect([...selected, file.isSelectedAt(1, ...at(52, 97)), file.isSelectedAt(1, ...at(72, 97))]).toEqual([
    false,
    true,
    true,
    false,
  ])
  file.pages.forEach((_page, index) => file.readText(index))
  file.selectAll()
  // The third page is empty and adds no line break.
  expect(file.selectedText.text).toBe('first <a>\nsecond\nthird')
})

test('a selection over several lines is copied with its empty lines, but marks only letters', async () => {
  const file = await openFile(await (await pdfOf({ lines: ['one', ' ', 'two', 'three'] })).save())
  file.readText(0)
  // Ends before the first letter of `three`, so the copied text has neither that line nor a break
  // for it.
  file.select({ start: { page: 0, line: 0, glyph: 1 }, end: { page: 0, line: 3, glyph: beforeLine } })
  expect([file.selectedText.text, file.selectionQuads[0]!.quads.length]).toEqual(['ne\n \ntwo', 2])
})

test.each([0, 90])('a footer is read last, even if the file has it before the body; text turned by %s°', async turn => {
  const pageOf = (...texts: readonly (readonly [text: string, x: number, y: number])[]) => ({
    draw: (page: PDFPage, font: PDFFont) => {
      for (const [text, right, up] of texts) {
        // Turned text runs up the page, and its lines follow each other from left to right. The
        // title at height 290 gets x = 10, and a footer at 20 gets x = 280.
        const [x, y] = turn === 0 ? [right, up] : [300 - up, right]
        page.drawText(text, { x, y, size: 12, font, rotate: degrees(turn) })
      }
    },
  })
  const file = await openFile(
    await (
      await pdfOf(
        pageOf(['Title', 50, 290], ['Name', 50, 20], ['Page 1', 150, 20], ['one', 50, 250], ['two', 50, 235]),
        // Two columns, and a cell with two lines beside one that has its only line in the middle.
        pageOf(['one', 50, 250], ['two', 50, 200], ['three', 50, 150], ['four', 150, 250], ['five', 150, 200]),
        pageOf(['first', 50, 250], ['second', 50, 200], ['third', 150, 225]),
        pageOf(['Page 1', 110, 20], ['Long name', 60, 40], ['Title', 50, 290], ['one', 50, 250]),
      )
    ).save(),
  )
  const textsOn = (page: number) => file.readText(page).map(({ text }) => text)
  // On the second page, `one` is level with `four`, and on the third, `second` is in another
  // column than `third`, so both keep their order. The last page is written from the bottom up:
  // `Long name` is put behind the body, and then `Page 1`.
  expect([0, 1, 2, 3].map(textsOn)).toEqual([
    ['Title', 'one', 'two', 'Name Page 1'],
    ['one', 'two', 'three', 'four', 'five'],
    ['first', 'second', 'third'],
    ['Title', 'one', 'Long name', 'Page 1'],
  ])
})

test('a held word stays selected when the finger is dragged in either direction', async () => {
  const file = await openFile(await (await pdfOf({ lines: ['one two three'] })).save())
  const [line] = file.readText(0)
  // Half a point into a glyph is in its left half, so the gap before it is meant. Dragging to
  // glyph 9, the h, therefore adds only the blank and the t.
  const placeOf = (glyph: number) => [(50 + line!.distanceTo(glyph) + 0.5) * millimetres, 96 * millimetres] as const
  file.selectWord(0, ...placeOf(5))
  const word = file.selection!
  const texts = [1, 6, 9, 4].map(glyph => {
    // Passes the word that was held, not the last selection, so that dragging back shrinks the
    // selection to the word again.
    file.extendSelection(word, 0, ...placeOf(glyph))
    return file.selectedText.text
  })
  expect(texts).toEqual(['ne two', 'two', 'two t', 'two'])
})

test('the end of a line is after its letters, but before the next line', () => {
  const position = (line: number, glyph: number) => ({ page: 0, line, glyph })
  const ordered = (start: ReturnType<typeof position>, end: typeof start) => getOrderedSelection({ start, end }).start
  // `behindLine` is -1, so comparing the plain numbers would put it before glyph 7.
  expect(ordered(position(0, behindLine), position(0, 7))).toEqual(position(0, 7))
  expect(ordered(position(0, behindLine), position(1, 0))).toEqual(position(0, behindLine))
  expect(ordered(position(0, 3), position(0, beforeLine))).toEqual(position(0, beforeLine))
})

test('reading a damaged text stream always ends', () => {
  const bytes = Uint8Array.from({ length: 200 }, (_, index) => (index * 37) & 0xff)
  // Cuts the same bytes at each length, starting with none, so the data can end in the middle of
  // any value.
  for (let length = 0; length < bytes.length; length++) {
    const { lines } = new PageTextReader(bytes.slice(0, length))
    expect(lines.length).toBeLessThan(20)
    for (const line of lines) expect(line.text.length).toBeLessThan(200)
  }
})

test('a search finds text across line breaks, and continues at the other end of the file', async () => {
  const pages = [{ lines: ['one two', 'two one'] }, { lines: ['half-', 'way'] }, { lines: ['One', 'twoone two'] }]
  const file = await openFile(await (await pdfOf(...pages)).save())
  const search = new PdfTextSearch({
    pageCount: 3,
    currentPage: 2,
    visiblePages: { first: 1, last: 2 },
    linesOf: page => file.linesOf(page),
    textsOn: () => [],
  })
  const find = (text: string, options = {}) => {
    search.begin({ text, ...options })
    // With no time limit, one call goes through all pages.
    search.searchFor(Infinity)
    return search.count
  }
  expect(find('one two')).toBe(0)
  file.pages.forEach((_page, index) => file.readText(index))
  // Without this, `begin` would take the next search for the one still running, and the pages
  // passed before their text was read would not be searched again.
  search.end()
  expect([find('one two'), find('two'), find('one', { wholeWords: true }), find('One', { matchCase: true })]).toEqual([
    3, 4, 3, 1,
  ])
  // The line break after `half-` adds no space, and the hyphen is only kept if the searched text
  // has one there.
  expect([find('half-way'), find('half- way'), find('halfway'), find('half way')]).toEqual([1, 0, 1, 0])
  const wholeWords = ['half', 'way', 'halfway', 'alfway'].map(text => find(text, { wholeWords: true }))
  expect(wholeWords).toEqual([1, 1, 1, 0])
  find('one two')
  const next = (forward: boolean) => {
    const { page, boxes } = search.selectNext(forward)!
    return [page, boxes.length]
  }
  // Begins on page 2, where the first place spans two lines and so has two boxes. Page 1 has none
  // and is passed over.
  expect([next(true), next(true), next(true), next(true), next(false)]).toEqual([
    [2, 2],
    [2, 1],
    [0, 1],
    [2, 2],
    [0, 1],
  ])
  // After the search bar was closed, the same search goes on from its last place, if that is still visible.
  search.end()
  // The last place was on page 0, which isn't visible, so the search begins anew on page 2. The
  // next time it was on page 2, and goes on from there.
  find('one two')
  expect(next(true)).toEqual([2, 2])
  search.end()
  find('one two')
  expect([next(true), next(true)]).toEqual([
    [2, 1],
    [0, 1],
  ])
  // Removing a mistyped letter doesn't go on to another place.
  expect(next(true)).toEqual([2, 2])
  find('one twos')
  find('one two')
  expect(next(true)).toEqual([2, 2])
})
