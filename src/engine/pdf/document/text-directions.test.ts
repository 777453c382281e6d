/*
 * Draws small PDF pages in many directions and scripts, opens them in the editor, and checks that
 * a selection holds the expected letters and that blacking it out leaves the other text readable.
 * The table of directions gets its file and the places to press from one helper, while the later
 * tests write their own content and calculate places by hand. The usual path is to draw, save,
 * open, select, black out the quads of the selection and read the page again. Blacking out changes
 * the open document, so loops over words or letters open the saved bytes anew each time.
 */
import { degrees, type PDFContext, type PDFFont, type PDFPage, type PDFRef, StandardFonts } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { resetEngine } from '../../common/base/reset-engine'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { drawChinese, pdfOf } from '../module/pdf-files.test-model'
import { blackOut } from './redaction'

beforeEach(resetEngine)

/**
 * Words must differ from each other, since places are stored by word. No word may occur earlier
 * inside its own line either, because its offset is found with `indexOf`.
 */
const lines = ['ill fit jail', 'lid tilt fly', 'jig lift ilk']
const words = lines.flatMap(line => line.split(' '))
/**
 * Points between baselines, only a little more than the usual font size of 12, so a quad that is
 * too tall soon touches the next line.
 */
const distanceOfLines = 14
/**
 * Points. Must equal the height of the page from `pdfOf`, because places are measured down from
 * the top while PDF content counts up from the bottom.
 */
const pageHeight = 400

interface DrawnLines {
  /** First four numbers of the text matrix. */
  readonly matrix: readonly [a: number, b: number, c: number, d: number]
  /**
   * Font size in points, 12 if not given. A size below zero reverses the direction of the text as
   * well.
   */
  readonly size?: number
  /** Rotation of the page in degrees. */
  readonly turn?: number
  /** Content before the lines. */
  readonly before?: string
  /** Content after each line. */
  readonly between?: string
  readonly isHebrew?: boolean
  /** Whether there are only gaps between the words, no blanks. */
  readonly hasGaps?: boolean
}

/** Adds a font to a file. With `isHebrew`, its small Latin letters stand for Hebrew ones. */
function fontIn(context: PDFContext, isHebrew = false): PDFRef {
  // Maps the codes of a to z to the 26 characters from U+05D0 on, so a becomes U+05D0 and b
  // U+05D1. Digits and blanks are not in the range.
  const map = '1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfrange <61> <7a> <05d0> endbfrange'
  const hebrew = isHebrew && { ToUnicode: context.register(context.stream(map)) }
  return context.register(context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: 'Helvetica', ...hebrew }))
}

/**
 * In mm from the top left corner of the unrotated page, with y growing downwards.
 */
type Place = readonly [x: number, y: number]

interface WordPlaces {
  /** Place just before the word. */
  readonly start: Place
  /** Place on the first letter. */
  readonly letter: Place
  /** Place just after the word. */
  readonly end: Place
}

/** Returns a page with three lines, and places of each word in mm. */
async function drawLines({ matrix, size = 12, turn, before = '', between = '', isHebrew, hasGaps }: DrawnLines) {
  const file = await pdfOf({ turn })
  const { context } = file
  const helvetica = await file.embedFont(StandardFonts.Helvetica)
  // The sign of the size belongs to the scale, so that the direction is right if both matrix and
  // size are negative. With [-1, 0, 0, -1] and -12, the scale is -1, the cosine 1 and the width is
  // measured at -12 * -1 = 12: ordinary level text.
  const scale = Math.hypot(matrix[0], matrix[1]) * Math.sign(size)
  const [cosine, sine] = [matrix[0] / scale, matrix[1] / scale]
  const widthOf = (text: string) => helvetica.widthOfTextAtSize(text, size * scale)
  const places = new Map<string, WordPlaces>()
  const content = lines.map((line, index) => {
    const down = index * distanceOfLines
    // Moves each line at a right angle to the direction of the text. Level lines start at y 200,
    // 186 and 172; with upward text, y stays 200 and x becomes 150, 164 and 178.
    const [x, y] = [150 + down * sine, 200 - down * cosine]
    const placeAt = (distance: number): Place => [
      (x + distance * cosine) * millimetresPerPoint,
      (pageHeight - y - distance * sine) * millimetresPerPoint,
    ]
    for (const word of line.split(' ')) {
      const left = widthOf(line.slice(0, line.indexOf(word)))
      const right = left + widthOf(word)
      // Hebrew is read from the right, so its first letter is at the right end of the word and the
      // steps change sign. A step of 0.6 points stays well within the gap between words, which is
      // about 3.3 points at size 12.
      const [first, last, toText] = isHebrew ? [right, left, -0.6] : [left, right, 0.6]
      places.set(word, { start: placeAt(first - toText), letter: placeAt(first + toText), end: placeAt(last + toText) })
    }
    // In a TJ array, -278 moves on by 278 thousandths of the font size, exactly the width of a
    // blank in Helvetica. The places calculated from text with blanks therefore hold for gaps too.
    const shown = hasGaps ? `[(${line.replaceAll(' ', ') -278 (')})] TJ` : `(${line}) Tj`
    return `BT /F ${size} Tf ${matrix.join(' ')} ${x} ${y} Tm ${shown} ET ${between}`
  })
  const page = file.getPage(0)
  const name = page.node.newFontDictionary('F', fontIn(context, isHebrew))
  // The name of the font is known only after it was added to the page, so the content uses /F
  // until here, also in `before` and `between`.
  const stream = [before, ...content].join('\n').replaceAll('/F', String(name))
  page.node.addContentStream(context.register(context.stream(stream)))
  return { bytes: new Uint8Array(await file.save()), places }
}

/**
 * Returns the word in reading order. The letters are drawn from left to right, so the last one
 * drawn is read first: abc becomes the Hebrew letters for c, b, a.
 */
const toHebrew = (word: string): string =>
  Array.from(word, letter => String.fromCharCode(letter.charCodeAt(0) - 0x61 + 0x5d0))
    .reverse()
    .join('')

const level = [1, 0, 0, 1] as const
const upwards = [0, 1, -1, 0] as const
/**
 * A level blank far from the lines. It must not influence how the upward text around it is read.
 */
const blank = 'BT /F 12 Tf 250 50 Td ( ) Tj ET'

test.each<[string, DrawnLines]>([
  ['level text', { matrix: level }],
  ['narrow text', { matrix: [0.5, 0, 0, 1] }],
  ['text that leans to the right', { matrix: [1, 0, 0.3333, 1], hasGaps: true }],
  ['text that leans to the left', { matrix: [1, 0, -0.3333, 1] }],
  ['text on a rotated page, with a blank elsewhere', { matrix: upwards, turn: 90, between: blank }],
  ['leaning text on a rotated page', { matrix: [0, 1, -1, 0.3333], turn: 90, between: blank }],
  ['text along the edge, after a level line', { matrix: upwards, before: 'BT /F 12 Tf 20 20 Td (11) Tj ET' }],
  ['text with a font size below zero', { matrix: [-1, 0, 0, -1], size: -12 }],
  ['mirrored text', { matrix: [-1, 0, 0, 1] }],
  ['slanted text', { matrix: [0.174, 0.985, -0.985, 0.174], hasGaps: true }],
  ['slanted text in close lines', { matrix: [0.866, 0.5, -0.5, 0.866], size: 13.5 }],
  ['slanted text that leans', { matrix: [0.866, 0.5, -0.211, 1.033] }],
  ['Hebrew text', { matrix: level, isHebrew: true, hasGaps: true }],
  ['Hebrew text that leans to the right', { matrix: [1, 0, 0.3333, 1], isHebrew: true, hasGaps: true }],
  ['Hebrew text that leans to the left', { matrix: [1, 0, -0.3333, 1], isHebrew: true }],
  ['slanted Hebrew text', { matrix: [0.866, 0.5, -0.5, 0.866], isHebrew: true, hasGaps: true }],
])('each word of %s can be selected and blacked out', async (_name, drawn) => {
  const { bytes, places } = await drawLines(drawn)
  const shown = (word: string): string => (drawn.isHebrew ? toHebrew(word) : word)
  for (const word of words) {
    // A fresh document for each word, as the previous round has removed one.
    const editor = await openInEditor(bytes)
    const file = editor.viewer.file!
    const { start, letter, end } = places.get(word)!
    file.startSelection(0, ...start)
    file.moveSelectionEnd(0, ...end)
    // Must be read before `selectWord` replaces the selection. Dragging and picking a word are
    // checked separately this way, but only the quads of the picked word are blacked out.
    const dragged = file.selectedText.text
    file.selectWord(0, ...letter)
    expect([dragged, file.selectedText.text]).toEqual([shown(word), shown(word)])
    await blackOut(editor.document, file.selectionQuads)
    // Leaves out digits, so that the level 11 of one case doesn't count as a word. The order of
    // the lines is not checked here, hence the sorting.
    const remaining = file.readText(0).flatMap(({ text }) => text.match(/[^\s\d]+/g) ?? [])
    expect(remaining.sort()).toEqual(words.flatMap(other => (other === word ? [] : shown(other))).sort())
  }
})

test('a small word beside a large one can be blacked out without the text above it', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    page.drawText('Invoice ', { x: 50, y: 300, size: 30, font })
    page.drawText('4711', { x: 160, y: 300, size: 9, font })
    page.drawText('Thursday', { x: 160, y: 312, size: 9, font })
    page.drawText('See note ', { x: 50, y: 200, size: 12, font })
    page.drawText('1', { x: 103, y: 204, size: 7, font })
  }
  const editor = await openInEditor(await (await pdfOf({ draw })).save())
  const file = editor.viewer.file!
  // 98 points from the top is y 302, just above the baseline of 4711. Thursday is only 12 points
  // higher, so a quad as tall as the word of size 30 would reach it.
  file.selectWord(0, 165 * millimetresPerPoint, 98 * millimetresPerPoint)
  await blackOut(editor.document, file.selectionQuads)
  expect(file.readText(0).map(({ text }) => text.trim())).toEqual(['Invoice', 'Thursday', 'See note 1'])
})

test('marked text of a table is not higher if the cell beside it is centred', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    const cells = [
      ['Name', 50, 300],
      ['first line', 150, 306],
      ['second line', 150, 294],
    ] as const
    for (const [text, x, y] of cells) page.drawText(text, { x, y, size: 10, font })
  }
  const file = (await openInEditor(await (await pdfOf({ draw })).save())).viewer.file!
  file.selectWord(0, 152 * millimetresPerPoint, 91 * millimetresPerPoint)
  expect(file.selectedText.text).toBe('first')
  // The second and sixth numbers of a quad are the y of its first and third corners. The cells
  // beside Name are 6 points above and below its baseline; a quad that covered both baselines
  // would be too tall.
  const [, top = 0, , , , bottom = 0] = file.selectionQuads[0]!.quads[0]!
  expect(bottom - top).toBeLessThan(13)
})

test('a word of a round seal can be blacked out without the text inside the seal', async () => {
  const radius = 60
  const draw = (page: PDFPage, font: PDFFont) => {
    Array.from('ROUND HOUSE', (letter, index) => {
      // Letters go clockwise in steps of 9 degrees, from 160 for R to 70 for the last E. Each is
      // turned by 90 degrees less than its angle, so that it stands on the circle.
      const turn = 160 - 9 * index
      const [x, y] = [Math.cos, Math.sin].map(side => 200 + radius * side((turn * Math.PI) / 180))
      page.drawText(letter, { x, y, size: 12, font, rotate: degrees(turn - 90) })
    })
    page.drawText('inside', { x: 185, y: 200, size: 12, font })
  }
  const editor = await openInEditor(await (await pdfOf({ draw })).save())
  const file = editor.viewer.file!
  const [line] = file.readText(0)
  // R is turned by 70 degrees and its baseline runs steeply upwards, so the place to press is
  // further up than to the right of the start of the line.
  file.selectWord(0, (line!.metrics.x + 2) * millimetresPerPoint, (line!.metrics.y - 4) * millimetresPerPoint)
  expect(file.selectedText.text).toBe('ROUND')
  await blackOut(editor.document, file.selectionQuads)
  expect(file.readText(0).flatMap(({ text }) => text.match(/\w+/g) ?? [])).toEqual(['HOUSE', 'inside'])
})

test('a word after a tall bullet can be blacked out without the next line', async () => {
  const source = await pdfOf({})
  const { context } = source
  const { node } = source.getPage(0)
  const Encoding = { Type: 'Encoding', Differences: [1, 'bullet'] }
  const text = { Type: 'Font', Subtype: 'Type1', BaseFont: 'Helvetica' }
  // The box reaches 960 units below the baseline, or 11.5 points at size 12. The next baseline is
  // 12 points down, so a quad with the height of this box would cut into the letters of the next
  // line.
  const FontDescriptor = { Type: 'FontDescriptor', FontName: 'Signs', Flags: 4, FontBBox: [0, -960, 1000, 775] }
  const signs = { ...text, BaseFont: 'Signs', FirstChar: 1, LastChar: 1, Widths: [500], Encoding, FontDescriptor }
  const [T, S] = [text, signs].map(font => node.newFontDictionary('F', context.register(context.obj(font))))
  // `Td` counts from the start of the current line, not from the end of the text shown: first
  // begins at x 62, and next at 62, 288.
  const content = `BT ${S} 12 Tf 50 300 Td (\\001) Tj ${T} 12 Tf 12 0 Td (first) Tj 0 -12 Td (next) Tj ET`
  node.addContentStream(context.register(context.stream(content)))
  const editor = await openInEditor(await source.save())
  const file = editor.viewer.file!
  file.selectWord(0, 65 * millimetresPerPoint, 97 * millimetresPerPoint)
  await blackOut(editor.document, file.selectionQuads)
  expect(file.readText(0).map(line => line.text.trim())).toEqual(['•', 'next'])
})

test('a word can be blacked out without other lines if its font also contains very tall signs', async () => {
  const source = await pdfOf({})
  const { context } = source
  const { node } = source.getPage(0)
  // At size 12, this box reaches about 37 points up and 30 down, across both neighbouring lines.
  // Ascent and descent together make only 14 points, the distance of the lines.
  const FontBBox = [-1475, -2463, 2867, 3117]
  const FontDescriptor = { Type: 'FontDescriptor', FontName: 'Signs', Flags: 32, FontBBox, Ascent: 950, Descent: -222 }
  const font = context.obj({ Type: 'Font', Subtype: 'TrueType', BaseFont: 'Signs', FontDescriptor })
  const name = node.newFontDictionary('F', context.register(font))
  const content = `BT ${name} 12 Tf 14 TL 50 300 Td (above) Tj T* (name) Tj T* (below) Tj ET`
  node.addContentStream(context.register(context.stream(content)))
  const editor = await openInEditor(await source.save())
  const file = editor.viewer.file!
  file.selectWord(0, 55 * millimetresPerPoint, 110 * millimetresPerPoint)
  expect(file.selectedText.text).toBe('name')
  await blackOut(editor.document, file.selectionQuads)
  expect(file.readText(0).map(({ text }) => text.trim())).toEqual(['above', 'below'])
})

// The offsets continue where the previous glyphs end: 6.7 is the width of u at size 12, 20 that of
// "the " and 21.3 that of See. In the first case, the step of 6.7 goes up the page, because `Td`
// follows the text matrix.
test.each([
  ['letters that are drawn one by one along the edge', '0 1 -1 0 50 100 Tm (u) Tj 6.7 0 Td (p) Tj', 'up'],
  ['a ligature', '50 300 Td (the ) Tj /Span <</ActualText (ff)>> BDC 20 0 Td (x) Tj EMC 6 0 Td (ort) Tj', 'the ffort'],
  ['the raised number of a note', '50 300 Td (See) Tj /F 7 Tf 21.3 5 Td (1) Tj /F 12 Tf 3.9 -5 Td ( it) Tj', 'See1 it'],
])('%s and the letters beside it are one line', async (_name, content, text) => {
  const source = await pdfOf({})
  const { context } = source
  const { node } = source.getPage(0)
  const name = node.newFontDictionary('F', fontIn(context))
  // The level line comes first, so that upward text has to be recognised on a page that is mostly
  // level.
  const shown = `BT /F 12 Tf 50 350 Td (Most lines of the page are level.) Tj ET BT /F 12 Tf ${content} ET`
  node.addContentStream(context.register(context.stream(shown.replaceAll('/F', String(name)))))
  const file = (await openInEditor(await source.save())).viewer.file!
  expect(file.readText(0).map(line => line.text)).toEqual(['Most lines of the page are level.', text])
})

test('selected Hebrew text begins on the right and ends on the left', async () => {
  const { bytes, places } = await drawLines({ matrix: level, isHebrew: true })
  const file = (await openInEditor(bytes)).viewer.file!
  // Read from the right, fit is the middle word of the first line and lid the last of the second,
  // so the selection spans two lines.
  const [first, last] = [places.get('fit')!, places.get('lid')!]
  file.startSelection(0, ...first.start)
  file.moveSelectionEnd(0, ...last.end)
  const { start, end } = file.selectionEnds!
  const distances = [start.edge.x - first.start[0], end.edge.x - last.end[0]]
  // Within 1 mm. Both words are more than 3 mm wide, so an edge on the wrong side of a word fails.
  expect(distances.map(distance => Math.abs(distance) < 1)).toEqual([true, true])
})

test('only selected letters are blacked out where Hebrew and Latin text meet', async () => {
  const source = await pdfOf({})
  const { context } = source
  const { node } = source.getPage(0)
  const name = node.newFontDictionary('F', fontIn(context, true))
  node.addContentStream(context.register(context.stream(`BT ${name} 12 Tf 50 300 Td (abc 4711 def) Tj ET`)))
  const editor = await openInEditor(await source.save())
  const file = editor.viewer.file!
  expect(file.readText(0)[0]!.text).toBe('fed 4711 cba'.replaceAll(/[a-f]/g, toHebrew))
  // The word on the right, and the first half of the number.
  file.select({ start: { page: 0, line: 0, glyph: 0 }, end: { page: 0, line: 0, glyph: 6 } })
  // Digits still run from left to right, so the page shows abc 47 11 def. The selected parts, def
  // and 47, lie on both sides of the unselected 11, and a single box around them would remove it
  // too.
  await blackOut(editor.document, file.selectionQuads)
  expect(file.readText(0).map(({ text }) => text.trim())).toEqual(['11 cba'.replaceAll(/[a-f]/g, toHebrew)])
})

test('each letter of vertical Chinese text can be selected and blacked out', async () => {
  const columns = ['你好世界', '北京大学']
  const source = await pdfOf({})
  const vertical = { BaseFont: 'STSong-Light', Ordering: 'GB1', Encoding: 'UniGB-UCS2-V' }
  columns.forEach((column, index) => drawChinese(source.getPage(0), column, 200 - 14 * index, 300, vertical))
  const bytes = new Uint8Array(await source.save())
  for (const [column, text] of columns.entries()) {
    for (const [row, letter] of Array.from(text).entries()) {
      const editor = await openInEditor(bytes)
      const file = editor.viewer.file!
      const x = (200 - 14 * column) * millimetresPerPoint
      // Baselines don't matter here: each letter takes 12 points down the column, which starts 100
      // points from the top. Dragging from 0.1 to 0.9 of a letter stays inside it; for the second
      // one, that is from 113.2 to 122.8.
      const y = (part: number) => (100 + 12 * (row + part)) * millimetresPerPoint
      file.startSelection(0, x, y(0.1))
      file.moveSelectionEnd(0, x, y(0.9))
      expect(file.selectedText.text).toBe(letter)
      await blackOut(editor.document, file.selectionQuads)
      const remaining = file.readText(0).map(line => line.text.trim())
      // Compared as sets, since the order of the columns doesn't matter here. All eight letters
      // differ, so `replace` shortens just one column.
      expect(new Set(remaining)).toEqual(new Set(columns.map(line => line.replace(letter, ''))))
    }
  }
})
