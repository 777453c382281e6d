/*
 * Draws pages from a seed, blacks out random marks, selected letters or the number of a scan, and
 * checks that the saved file has lost what was covered and kept what lies beside it. The expected
 * result is worked out from the same numbers that placed the content. The seed decides each
 * choice, so a failing case can be repeated, as long as the random calls keep their order.
 */
import { degrees, PDFDict, PDFDocument, PDFName, StandardFonts } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { addOutline, contentOf, drawChinese, pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

/** Grid of words, each with a coloured square beside it. Positions are in points of the page. */
const words = Array.from({ length: 40 }, (_, index) => ({
  word: `w${index + 10}x`,
  left: 20 + (index % 4) * 70,
  top: 30 + Math.floor(index / 4) * 35,
}))

interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/**
 * Edges count as inside, and y grows downwards. What is touched but not covered lies between the
 * two checks, and there the test accepts either result.
 */
const covers = (mark: Box, box: Box): boolean =>
  mark.left <= box.left && mark.right >= box.right && mark.top <= box.top && mark.bottom >= box.bottom
const touches = (mark: Box, box: Box): boolean =>
  mark.left <= box.right && mark.right >= box.left && mark.top <= box.bottom && mark.bottom >= box.top

/**
 * Creates a page where each word and its square are drawn directly, in a scaled coordinate system, or in a form. All
 * are red.
 */
async function fileOfPlaces(random: Random): Promise<PDFDocument> {
  const file = await pdfOf({ lines: [' '] })
  const { context } = file
  const { node } = file.getPage(0)
  const resources = node.Resources()!
  const [F] = resources.lookup(PDFName.of('Font'), PDFDict).values()
  const red = { FunctionType: 2, Domain: [0, 1], C0: [1, 1, 1], C1: [1, 0, 0], N: 1 }
  const sharedResources = { Font: { F: F! }, ColorSpace: { C: ['Separation', 'Red', 'DeviceRGB', red] } }
  const forms = context.obj({})
  const shown = words.map(({ word, left, top }) => {
    const color = random.below(2) === 0 ? '1 0 0 rg' : '/C cs 1 scn'
    // PDF measures from the lower edge and the grid from the upper one. For w10x with left 20 and
    // top 30, y is 360: the baseline is 40 points from the top, and the square spans 60 to 70
    // across and 30 to 40 down.
    const y = 400 - top - 10
    const content = `${color} BT /F 10 Tf ${left} ${y} Td (${word}) Tj ET ${left + 40} ${y} 10 10 re f`
    const form = {
      Type: 'XObject',
      Subtype: 'Form',
      BBox: [0, 0, 300, 400],
      Matrix: [1, 0, 0, 1, 5, 0],
      Resources: sharedResources,
    }
    const name = PDFName.of(word)
    // The three ways put a word at the same place: the scales 0.5 and 2 cancel out, and so do the
    // 5 points of the form's matrix and the -5 before Do. The functions delay the work, so a form
    // is registered only for a word that is drawn through one.
    const ways = [
      () => `q ${content} Q`,
      () => `q 0.5 0 0 0.5 0 0 cm 2 0 0 2 0 0 cm ${content} Q`,
      () => {
        forms.set(name, context.register(context.flateStream(content, form)))
        return `q 1 0 0 1 -5 0 cm /${word} Do Q`
      },
    ]
    return random.pick(...ways)()
  })
  node.set(PDFName.of('Resources'), context.obj({ ...sharedResources, XObject: forms }))
  node.set(PDFName.of('Contents'), context.register(context.flateStream(shown.join('\n'))))
  return file
}

test.each([1, 2, 3, 4, 5, 6])(
  'removes everything under random marks and keeps everything beside them (seed %i)',
  async seed => {
    const random = new Random(seed)
    const file = await fileOfPlaces(random)
    const editor = await openInEditor(new Uint8Array(await file.save()))
    const marks = Array.from({ length: 3 }, () => {
      const [left, top] = [random.below(250), random.below(350)]
      return { left, top, right: left + 20 + random.below(60), bottom: top + 10 + random.below(60) }
    })
    const quads = marks.map(({ left, top, right, bottom }) => [left, top, right, top, left, bottom, right, bottom])
    addRedactMarks(editor.document, [{ page: 0, quads }])
    expect(await editor.zyl_applyRedaction()).toBe(true)

    const saved = await editor.writeFile()
    const streams = await contentOf(saved)
    const again = await openInEditor(saved)
    const text = again.viewer.file!.readText(0).flatMap(line => line.text)
    const { data } = again.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
    // White paper fails the check for green, and a black mark fails the one for red.
    const isRedAt = (x: number, y: number) => data[4 * (y * 300 + x)]! > 200 && data[4 * (y * 300 + x) + 1]! < 50
    const wrong: string[] = []
    for (const { word, left, top } of words) {
      // Each word is less than 30 points wide and 10 points high.
      const letters = { left, top: top - 2, right: left + 30, bottom: top + 13 }
      const [x, y] = [left + 45, top + 5]
      const dot = { left: x - 1, top: y - 1, right: x + 1, bottom: y + 1 }
      const codes = Buffer.from(word).toString('hex').toUpperCase()
      // A word counts as present even if it can't be read on the page but is still in a stream, as
      // plain text or as codes, such as 77313078 for w10x.
      const isWord = text.some(line => line.includes(word)) || streams.includes(word) || streams.includes(codes)
      // A word that is left is wrong if a single mark covers its whole box, and a missing one is
      // wrong if no mark touches the box. A word under the edge of a mark, or covered only by two
      // marks together, may go either way.
      if (isWord ? marks.some(mark => covers(mark, letters)) : !marks.some(mark => touches(mark, letters))) {
        wrong.push(word)
      }
      if (isRedAt(x, y) ? marks.some(mark => covers(mark, dot)) : !marks.some(mark => touches(mark, dot))) {
        wrong.push(`square of ${word}`)
      }
    }
    expect(wrong).toEqual([])
  },
)

const { Helvetica, HelveticaOblique, TimesRoman, TimesRomanBoldItalic } = StandardFonts
const latin = 'Der fjord liegt jäh fern im Tal, jeder affig (jung) quer Île Äpfel Wjf'.split(' ')

/**
 * Returns five words. No word stands twice in a row, because a title can lose both if the selection reaches from one
 * into the other.
 */
function randomWords(random: Random): readonly string[] {
  const words: string[] = []
  while (words.length < 5) {
    const word = random.pick(...latin)
    if (word !== words.at(-1)) words.push(word)
  }
  return words
}

test.each(Array.from({ length: 20 }, (_, seed) => seed))(
  'removes exactly the selected letters from straight, slanted and Chinese text, and from titles (seed %i)',
  async seed => {
    const random = new Random(seed)
    const file = await pdfOf({ size: [600, 600] })
    const [page] = file.getPages()
    const chinese = ['你好世界这是秘密', '北京大学欢迎你们']
    chinese.forEach((line, index) => drawChinese(page!, line, 50, 550 - 16 * index))
    const font = await file.embedFont(random.pick(Helvetica, HelveticaOblique, TimesRoman, TimesRomanBoldItalic))
    const turn = random.pick(0, 0, 15, 90)
    const size = 8 + random.below(12)
    const [sine, cosine] = [Math.sin((turn * Math.PI) / 180), Math.cos((turn * Math.PI) / 180)]
    const others = Array.from({ length: 3 }, (_, index) => {
      const line = randomWords(random).join(' ')
      // The lines are stacked at right angles to their direction. With 90° and size 10 they start
      // at x 200, 212 and 224, at the same height.
      const [x, y] = [200 + sine * index * size * 1.2, 200 - cosine * index * size * 1.2]
      page!.drawText(line, { x, y, size, font, rotate: degrees(turn) })
      return line
    })
    const lines = [...chinese, ...others]
    addOutline(
      file,
      lines.map(line => [line]),
    )
    file.setTitle(random.pick(...lines))

    const editor = await openInEditor(new Uint8Array(await file.save()))
    const open = editor.viewer.file!
    const line = random.below(lines.length)
    const before = lines[line]!
    const from = random.below(before.length)
    const to = Math.min(from + 1 + random.below(6), before.length)
    const linePosition = { page: 0, line: open.readText(0).findIndex(({ text }) => text === before) }
    open.select({ start: { ...linePosition, glyph: from }, end: { ...linePosition, glyph: to } })
    expect(await editor.zyl_blackOutSelected()).toBe(true)
    // For 'im Tal,' with from 1 and to 4, the sign █ gives 'i█ █al,': blanks stay, and an empty
    // sign removes the letters instead.
    const cover = (text: string, sign: string) =>
      text === before ? text.slice(0, from) + text.slice(from, to).replaceAll(/\S/g, sign) + text.slice(to) : text
    // Removed letters can split a line or change its blanks, so only the sorted letters are
    // compared.
    const letters = (texts: readonly string[]) => texts.join('').replaceAll(/\s/g, '').split('').sort().join('')
    expect(letters(open.readText(0).map(({ text }) => text))).toBe(letters(lines.map(text => cover(text, ''))))
    expect(editor.zyl_getOutline().map(({ text }) => text)).toEqual(lines.map(text => cover(text, '█')))
    const saved = await editor.writeFile()
    const read = await PDFDocument.load(saved, { updateMetadata: false })
    expect(read.getTitle()).toBe(cover(file.getTitle()!, '█'))
    const content = (await contentOf(saved)).toUpperCase()
    const remaining = lines.map(text => cover(text, '')).join('\n')
    // Short words could turn up by chance, and a word that also stands in the remaining text may
    // rightly be found.
    const gone = before.split(' ').filter(word => word.length > 3 && !remaining.includes(word))
    // A letter can be stored as one byte or as two with the high one first, so T is searched for
    // as 54 and as 0054.
    const codesOf = (word: string) => [Buffer.from(word, 'latin1'), Buffer.from(word, 'utf16le').swap16()]
    const spellings = gone.flatMap(word => [word, ...codesOf(word).map(codes => codes.toString('hex'))])
    expect(spellings.filter(spelling => content.includes(spelling.toUpperCase()))).toEqual([])
  },
)

const secret = '4711908'

/** Parts in which programs write the recognised words of a scan. The last one is a single text with moved letters. */
const parts: readonly (RegExp | undefined)[] = [/\S/g, /[^]/g, /\S+/g, /\S+ ?/g, undefined]

test.each(Array.from({ length: 25 }, (_, seed) => seed))(
  'removes a recognised number of a scan, even if it is beside the visible one (seed %i)',
  async seed => {
    const random = new Random(seed)
    const file = await pdfOf({ size: [700, 400] })
    const font = await file.embedFont(Helvetica)
    const page = file.getPage(0)
    const [distance, spacing] = [random.pick(-8, 8), random.pick(1, 3, 5)]
    const widthOf = (text: string) => font.widthOfTextAtSize(text, 12) + spacing * text.length
    const before = `${randomWords(random).join(' ')} `
    const lines = [`${before}${secret} ${randomWords(random).join(' ')}`, randomWords(random).join(' ')]
    const part = parts[seed % parts.length]
    // TJ counts in thousandths of the font size, and positive numbers move back. With size 12, a
    // spacing of 3 points becomes -250.
    const thousandths = 1000 / 12
    const slope = random.pick(0, Math.PI / 20)
    const [sine, cosine] = [Math.sin(slope), Math.cos(slope)]
    const placeOf = (along: number, up: number) => [50 + along * cosine - up * sine, 250 + along * sine + up * cosine]
    const name = page.node.newFontDictionary('Scan', font.ref)
    const texts = lines.flatMap((line, row) => {
      // The hidden text is shifted by distance along the line, but the mark is placed without it.
      // So the mark is 8 points off the hidden number, to one side or the other.
      const move = (x: number) =>
        `${[cosine, sine, -sine, cosine, ...placeOf(distance + x, -18 * row)].map(value => value.toFixed(4)).join(' ')} Tm`
      const moved = (letter: string) =>
        letter === ' ' ? -widthOf(letter) * thousandths : `${font.encodeText(letter)} ${-spacing * thousandths}`
      if (!part) return `${move(0)} [${Array.from(line, moved).join(' ')}] TJ`
      return Array.from(
        line.matchAll(part),
        ({ 0: text, index }) => `${move(widthOf(line.slice(0, index)))} ${spacing} Tc ${font.encodeText(text)} Tj`,
      )
    })
    const content = file.context.stream(`BT ${name} 12 Tf 3 Tr ${texts.join(' ')} ET`)
    page.node.set(PDFName.of('Contents'), file.context.register(content))
    const editor = await openInEditor(await file.save())
    const [left, right] = [widthOf(before), widthOf(before + secret)]
    const corners = [placeOf(left, 10), placeOf(right, 10), placeOf(left, -3), placeOf(right, -3)]
    addRedactMarks(editor.document, [{ page: 0, quads: [corners.flatMap(([x = 0, y = 0]) => [x, 400 - y])] }])
    expect(await editor.zyl_applyRedaction()).toBe(true)
    const shown = editor.viewer.file!.readText(0).map(({ text }) => text)
    const rest = shown.join('').replaceAll(/\s/g, '')
    // The other words have no digits, so any digit left over belongs to the number.
    expect(rest.match(/\d/g)).toBeNull()
    expect(rest).toContain(lines[1]!.replaceAll(' ', ''))
  },
)
