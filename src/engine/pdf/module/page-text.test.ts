/*
 * Checks the text lines that `readText` returns for a page, once against pdf.js and otherwise
 * against known strings. Apart from one sample agreement, the pages are built in memory, with
 * `drawText` or with hand-written text operators where letters need exact codes or gaps. The saved
 * bytes go through `openFile`, so reading runs in the real module, which is started once and
 * shared.
 */
import { readFileSync } from 'node:fs'
import { degrees, type PDFFont, type PDFPage, StandardFonts } from '@cantoo/pdf-lib'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { expect, test } from 'vitest'
import { openFile, pdfOf } from './pdf-files.test-model'

const agreement = new URL('../../../pdf_editor/web/samples/agreement.pdf', import.meta.url)

/**
 * Blanks and line breaks don't count in the comparison, only the letters and their order.
 */
const withoutBlanks = (text: string): string => text.replaceAll(/\s/g, '')

/** Returns the text of each page, as a different library reads it. */
async function textsOf(data: Uint8Array): Promise<readonly string[]> {
  const loading = getDocument({ data, verbosity: 0 })
  const file = await loading.promise
  const texts: string[] = []
  // pdf.js counts pages from 1, `readText` from 0.
  for (let number = 1; number <= file.numPages; number++) {
    const { items } = await (await file.getPage(number)).getTextContent()
    texts.push(withoutBlanks(items.map(item => ('str' in item ? item.str : '')).join('')))
  }
  await loading.destroy()
  return texts
}

test('another library reads the same text in the pages', async () => {
  const turned = await pdfOf(
    ...[0, 90, 180, 270].map(turn => ({ turn, lines: ['Müller & Söhne', '1. One', '2. Two'] })),
    { draw: (page, font) => page.drawText('Downhill', { x: 50, y: 300, size: 20, font, rotate: degrees(-40) }) },
  )
  for (const bytes of [readFileSync(agreement), await turned.save()]) {
    const file = await openFile(bytes)
    const read = file.pages.map((_page, index) =>
      withoutBlanks(
        file
          .readText(index)
          .map(line => line.text)
          .join(''),
      ),
    )
    // The copy turns the Buffer from `readFileSync` into a plain Uint8Array, because pdf.js
    // refuses a Buffer.
    expect(read).toEqual(await textsOf(new Uint8Array(bytes)))
    // Without this, two readers that both find nothing would agree.
    expect(read.every(text => text.length > 5)).toBe(true)
    file.close()
  }
})

test('a line that ends in a hyphen is read as a line of its own, at its own position', async () => {
  const lines = ['The agree-', 'ment about the pay-', 'ment of 4711 is se-', 'cret']
  const file = await openFile(await (await pdfOf({ lines })).save())
  const read = file.readText(0)
  // `pdfOf` measures from the bottom of a page 400 high, the metrics from the top: the third line
  // is drawn at 400 - 100 - 40 = 260 and read at 140.
  expect(read.map(({ text, metrics }) => [text, Math.round(metrics.y)])).toEqual(
    lines.map((line, index) => [line, 100 + 20 * index]),
  )
  // Lines are 20 points apart, so a taller one would reach into its neighbour.
  expect(read.every(({ metrics }) => metrics.ascent + metrics.descent < 20)).toBe(true)
})

test('a letter that is drawn twice to look bold is read once', async () => {
  const source = await pdfOf({ lines: [' '] })
  const page = source.getPage(0)
  const { context } = source
  const font = await source.embedFont(StandardFonts.Helvetica)
  // Each letter is drawn again a little further to the right.
  const letters = Array.from('Millennium hall', letter => {
    // At size 1000 the width is in the unit of TJ, whose numbers move the pen back. M is 833 wide:
    // 743 back puts the second M 90 after the first, and the last 90 bring the pen to 833, as if M
    // were drawn once.
    const width = font.widthOfTextAtSize(letter, 1000)
    return `(${letter}) ${width - 90} (${letter}) 90`
  })
  const name = page.node.newFontDictionary('F', font.ref)
  page.node.addContentStream(
    context.register(context.stream(`BT ${name} 12 Tf 50 200 Td [${letters.join(' ')}] TJ ET`)),
  )
  const file = await openFile(await source.save())
  expect(file.readText(0).map(({ text }) => text)).toContain('Millennium hall')
})

// Each row needs two pairs, because the map announces `2 beginbfchar`; some pairs just map a code
// to itself. In the first row x (78) becomes ff and y (79) becomes ffi, so "oyce stax" means
// "office staff".
test.each([
  ['ligatures are read as all of their letters', '<78> <fb00> <79> <fb03>', 'oyce stax', 'office staff'],
  ['hyphens that the file calls soft are read as hyphens', '<78> <0078> <79> <00ad>', 'wellyknown', 'well-known'],
  [
    'soft hyphens that are not drawn are left out',
    '<2e> <00ad> <20> <0020>',
    'soft) Tj FONT 0 Tf (.) Tj FONT 12 Tf (ware',
    'software',
  ],
])('%s', async (_name, letters, written, text) => {
  const source = await pdfOf({ lines: [' '] })
  const { context } = source
  const { node } = source.getPage(0)
  const map = `1 begincodespacerange <00> <ff> endcodespacerange 2 beginbfchar ${letters} endbfchar`
  const ToUnicode = context.register(context.stream(map))
  const font = context.register(context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: 'Helvetica', ToUnicode }))
  const name = node.newFontDictionary('F', font)
  // The third row closes its string itself to draw the dot at size 0, so FONT can occur several
  // times.
  const content = `BT FONT 12 Tf 50 200 Td (${written}) Tj ET`.replaceAll('FONT', String(name))
  node.addContentStream(context.register(context.stream(content)))
  const file = await openFile(await source.save())
  expect(file.readText(0).map(({ text }) => text)).toContain(text)
})

test('words with spaced letters are read without blanks inside, and with those between words', async () => {
  const source = await pdfOf({ lines: [' '] })
  const { node } = source.getPage(0)
  const name = node.newFontDictionary('F', (await source.embedFont(StandardFonts.Helvetica)).ref)
  // Tc adds 3 points after each letter and is 0 for the last letter of a word. Before "closed"
  // there is no blank character, only a gap of 400 / 1000 * 12 = 4.8 points, which must be read as
  // one.
  const content = '3 Tc (Hambur) Tj 0 Tc (g) Tj 3 Tc ( Por) Tj 0 Tc (t) Tj [-400 (clos) 1 (ed)] TJ'
  node.addContentStream(source.context.register(source.context.stream(`BT ${name} 12 Tf 50 200 Td ${content} ET`)))
  const file = await openFile(await source.save())
  expect(file.readText(0).map(({ text }) => text)).toContain('Hamburg Port closed')
})

test('words whose letters are written one by one, with wide gaps, are read whole, but not single letters in columns', async () => {
  const draw = (page: PDFPage, font: PDFFont) => {
    // The blanks are drawn as letters too, so words lie over 9 points apart and their letters only
    // 3. The digits are 20 points apart and stay separate.
    for (const [text, gap, y] of [
      ['Hamburg Port 24', 3, 300],
      ['123', 20, 250],
    ] as const) {
      let x = 50
      for (const letter of text) {
        page.drawText(letter, { x, y, size: 12, font })
        x += font.widthOfTextAtSize(letter, 12) + gap
      }
    }
  }
  const file = await openFile(await (await pdfOf({ draw })).save())
  expect(file.readText(0).map(({ text }) => text)).toEqual(['Hamburg Port 24', '1 2 3'])
})
