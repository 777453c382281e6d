/*
 * Checks how the markers of list paragraphs and the bullets of slides are counted, written as
 * text, measured and drawn. List tests build a small list with `createList`, pass it with a level,
 * numbers and text properties to the marker functions, and read the result as a string, a size or
 * drawing calls noted by `recordDrawing`. One test runs paragraphs through the counting class
 * first, while the others supply the numbers themselves. Slide tests start from a bullet
 * description and the properties of the first run instead of a list.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { codePointsOf } from '../../../common/base/code-points'
import { AutoNumberScheme, BulletType } from '../../../common/base/constants/drawing-codes'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { platform } from '../../../common/base/platform'
import { solidFillFromRgb } from '../../../common/drawing/format/fills'
import { zyl_CColor } from '../../../common/drawing/format/interface-colors'
import { imageLoader } from '../../../common/images/image-loader'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { listRef } from '../props/list-ref'
import { allFonts, fontNamed } from '../props/run-fonts'
import { CRunProps, VertAlign } from '../props/run-props'
import { CListDefinition, CListDefinitionProps } from './list-definition'
import { CListInstance, CListInstanceProps } from './list-instance'
import { CListLevel } from './list-level'
import {
  drawListMarker,
  listMarkerText,
  measureListMarker,
  writeListMarkerText,
  type CollectedFont,
} from './list-marker-drawing'
import { CListNumberingCalc } from './numbering-calc'
import { NumberingFormat } from './numbering-format'
import { CNumberingTable } from './numbering-table'
import { shapeMarker } from './shaped-marker'
import { autoNumberText, computeBulletRunProps, drawBullet, measureBullet } from './shape-bullets'

beforeAll(() => installTestFonts())

/**
 * Text properties of 20 points with the same font for all kinds of characters. `props` is spread
 * last, so a test can replace any of these values, even the fonts.
 */
const textOf = (font: string, props: Partial<CRunProps> = {}) =>
  new CRunProps({ RFonts: allFonts(font), FontFamily: fontNamed(font), FontSize: 20, ...props })

/**
 * The list refers to its definition only by id, so both have to be in the same table before the
 * levels can be found. The table isn't returned; a test that needs it reads `list.collection`.
 */
function createList(Levels: readonly Partial<CListLevel>[]): CListInstance {
  const definition = new CListDefinition(
    new CListDefinitionProps({ Levels: Levels.map(level => new CListLevel(level)) }),
  )
  const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
  const table = new CNumberingTable()
  table.add(definition)
  table.add(list)
  return list
}

/**
 * Returns the drawn characters and pictures with their positions and sizes. Glyph 0 is the box that is drawn for a
 * missing character.
 */
function recordDrawing(draw: (renderer: Parameters<typeof drawListMarker>[1]) => void): string[] {
  const drawn: string[] = []
  // `fillGlyph` isn't told the font size, so the size of the latest `setFontByName` call is kept
  // and written with the glyphs that follow it.
  let size = 0
  draw({
    setFontByName: (_name, points) => void (size = points),
    fillGlyph: (glyph, x, y, codePoints = []) =>
      drawn.push(`${glyph === 0 ? 'box' : String.fromCodePoint(...codePoints)} ${x.toFixed(1)},${y} ${size}pt`),
    drawImage: (image, x, y, width, height) =>
      drawn.push([image, x, y.toFixed(2), width.toFixed(2), height.toFixed(2)].join()),
  })
  return drawn
}

const { decimal, upperRoman } = NumberingFormat

// The count goes 1, then 1.1 and 1.2; the second paragraph of level 0 raises the first number to 2
// and resets level 1, so the last marker is 2.1 and not 2.3. In the third case, `IsLegal` on level
// 1 makes that level write the number of level 0 as 1 instead of I, while the markers of level 0
// itself stay Roman.
test.each([
  ['1 1.1 1.2 2 2.1', { Format: decimal }, {}],
  ['I I.1 I.2 II II.1', { Format: upperRoman }, {}],
  ['I 1.1 1.2 II 2.1', { Format: upperRoman }, { IsLegal: true }],
])('paragraphs of the levels 0, 1, 1, 0, 1 have the markers %s', (markers, first, second) => {
  const list = createList([
    { LvlText: [0], ...first },
    { LvlText: [0, '.', 1], Format: decimal, ...second },
  ])
  const calc = new CListNumberingCalc(list.collection!)
  const shown = [0, 1, 1, 0, 1].map(level => {
    // The same object is passed as the list before and after tracked changes. The calculator
    // compares the two by identity, so it counts the paragraph once for both.
    const numPr = listRef(list.id, level)
    const numbers = calc.processParagraph({
      numPr,
      numPrBefore: numPr,
      reviewInfo: undefined,
      isEmptySectionEnd: false,
    })
    return listMarkerText({ list, level, numbers: numbers?.current ?? [], props: textOf('Arial') })
  })
  expect(shown.join(' ')).toBe(markers)
})

test('a marker is as wide as its characters, and smaller in superscript', () => {
  // The text also asks for the number of level 1, but `numbers` has an entry for level 0 only. The
  // missing number adds nothing, so the marker is "(12)".
  const list = createList([{ Format: decimal, LvlText: ['(', 0, ')', 1] }])
  const marker = { list, level: 0, numbers: [12], props: textOf('Arial') }
  const measurer = new FontTextMeasurer()
  measurer.setFont({ name: 'Arial', size: 20, bold: false, italic: false })
  const width = Array.from('(12)').reduce((sum, sign) => sum + measurer.measureCodePoint(sign.charCodeAt(0)), 0)
  expect(measureListMarker(marker).width).toBeCloseTo(width)
  expect(measureListMarker(marker).ascent).toBeCloseTo(measurer.getAscent())
  // Superscript scales the text by 0.65: the width shrinks by this factor, and 20 points become
  // the 13 points noted for the four characters.
  const raised = { ...marker, props: textOf('Arial', { VertAlign: VertAlign.SuperScript }) }
  expect(measureListMarker(raised).width).toBeCloseTo(0.65 * width)
  expect(recordDrawing(renderer => drawListMarker(raised, renderer, 10, 5)).map(sign => sign.split(' ')[2])).toEqual(
    Array(4).fill('13pt'),
  )
})

// The font decides what a private-use code means: 0xf0a7 is a small square in Wingdings but an
// ordinary bullet in Arial. The code 0x6f is a plain letter and stays "o". The text of the marker
// has to agree with what is drawn.
test.each([
  ['Symbol', 0xf0b7, '•', '•'],
  ['Wingdings', 0xf0a7, '▪', '▪'],
  ['Wingdings', 0xf0d8, '➢', '➢'],
  ['Wingdings 2', 0xf097, '⦁', '⦁'],
  ['Wingdings 2', 0xf0a0, '🞍', '🞍'],
  ['Courier New', 0x6f, 'o', 'o'],
  // Unknown codes are drawn as an ordinary bullet.
  ['Wingdings', 0xf02b, '•', '•'],
  ['Arial', 0xf0a7, '•', '•'],
])('the bullet of %s with the code %i is drawn as %s', (font, code, drawn, text) => {
  const list = createList([{ LvlText: [String.fromCharCode(code)] }])
  const marker = { list, level: 0, numbers: [1], props: textOf(font) }
  expect(recordDrawing(renderer => drawListMarker(marker, renderer, 0, 0))).toEqual([`${drawn} 0.0,0 20pt`])
  expect(listMarkerText(marker)).toBe(text)
})

test.each(['Symbol', 'Wingdings', 'Wingdings 2', 'Wingdings 3', 'Webdings', 'Arial'])(
  'no private-use character of %s is drawn as an empty box',
  font => {
    // These are the 224 codes from U+F020 to U+F0FF, all in one marker.
    const codes = Array.from({ length: 0xe0 }, (_, i) => String.fromCharCode(0xf020 + i))
    const marker = { list: createList([{ LvlText: codes }]), level: 0, numbers: [], props: textOf(font) }
    const drawn = recordDrawing(renderer => drawListMarker(marker, renderer, 0, 0))
    expect(drawn.filter(sign => sign.startsWith('box'))).toEqual([])
    // Without this check, the test would also pass if nothing were drawn at all.
    expect(drawn.length).toBeGreaterThan(200)
  },
)

test('bullets of a symbol font are no higher than text, even if the substitute font is', () => {
  // The limit is 0.9 of the font size, here 18 points, converted to millimetres.
  const { ascent } = shapeMarker(textOf('Wingdings'), [{ text: '\uf0a7', isNumber: false }])
  expect(ascent).toBeCloseTo(0.9 * 20 * millimetresPerPoint)
})

test('numbers use the font of their first character', () => {
  const list = createList([{ Format: NumberingFormat.chineseCounting, LvlText: [0, '、'] }])
  const RFonts = allFonts('Arial')
  RFonts.EastAsia = fontNamed('Times New Roman')
  const marker = { list, level: 0, numbers: [12], props: textOf('Arial', { RFonts }) }
  const asked = new Set<string>()
  // The real method is taken before the spy replaces it. If the mock looked it up on the
  // prototype, it would call itself without end.
  const { setFont } = FontTextMeasurer.prototype
  vi.spyOn(FontTextMeasurer.prototype, 'setFont').mockImplementation(function (this: FontTextMeasurer, font) {
    asked.add(font.name)
    setFont.call(this, font)
  })
  expect(listMarkerText(marker)).toBe('十二、')
  measureListMarker(marker)
  vi.restoreAllMocks()
  // The height of the marker comes from its Latin font.
  expect([...asked]).toEqual(['Times New Roman', 'Arial'])
})

test('a renderer that collects text gets the font file and the characters', () => {
  const list = createList([{ Format: decimal, LvlText: ['\uf0b7', 0] }])
  // One collector receives all three markers. `fontKey` and `font` hold the latest font, while
  // `fonts` gathers the different ones, so the second Arial marker adds no third entry but makes
  // Arial the current font again.
  const collector = {
    fontKey: '',
    font: undefined as CollectedFont | undefined,
    fonts: new Map<string, CollectedFont>(),
    text: '',
    addCharacter(character: string) {
      this.text += character
    },
  }
  for (const font of ['Arial', 'Symbol', 'Arial']) {
    writeListMarkerText({ list, level: 0, numbers: [4], props: textOf(font) }, collector)
  }
  expect(collector.text).toBe('•4'.repeat(3))
  expect([...collector.fonts.keys(), collector.fontKey]).toEqual(['000_pinwold_0', '007_pinwold_0', '000_pinwold_0'])
  expect(collector.font).toEqual({ name: 'Arial', fileId: '000', faceIndex: 0 })
})

// Letters are doubled after the 26th, so 28 is the second letter twice. The black circles end at
// 10, so 11 is written in plain digits. The East Asian scheme writes 21 digit by digit, without a
// sign for ten.
test.each([
  ['alphaLcParenBoth', 28, '(bb)'],
  ['romanUcParenR', 4, 'IV)'],
  ['arabicPeriod', 3, '3.'],
  ['arabicPlain', 3, '3'],
  ['arabic2Minus', 2, 'ب-'],
  ['circleNumWdBlackPlain', 10, '❿'],
  ['circleNumWdBlackPlain', 11, '11'],
  ['ea1JpnKorPeriod', 21, '二一.'],
] as const)('the numbering scheme %s writes %i as %s', (scheme, number, text) => {
  expect(autoNumberText(AutoNumberScheme[scheme], number)).toBe(text)
})

const { hebrew1 } = NumberingFormat

// The first column lists the characters in the order in which they are drawn, beginning at the
// left; an editor may show the Hebrew rows in a different order. From right to left, "12)" has its
// bracket at the left end, mirrored to "(", while the digits of 12 keep their order. Hebrew 11 is
// the sign for ten followed by the sign for one, so the one is drawn further left in either
// direction. A bracket is mirrored even if there is no number beside it.
test.each<[string, 'ltr' | 'rtl', Partial<CListLevel>, readonly number[]]>([
  ['(12', 'rtl', { LvlText: [0, ')'], Format: decimal }, [12]],
  ['(12)', 'rtl', { LvlText: ['(', 0, ')'], Format: decimal }, [12]],
  ['.12.12', 'rtl', { LvlText: [0, '.', 0, '.'], Format: decimal }, [12]],
  ['(אי', 'rtl', { LvlText: [0, ')'], Format: hebrew1 }, [11]],
  ['אי)', 'ltr', { LvlText: [0, ')'], Format: hebrew1 }, [11]],
  ['(', 'rtl', { LvlText: [')'] }, []],
])(
  'the marker %s is drawn from left to right in a paragraph of the direction %s',
  (shown, direction, level, numbers) => {
    const marker = { list: createList([level]), level: 0, numbers, props: textOf('Arial'), direction }
    const signs = recordDrawing(renderer => drawListMarker(marker, renderer, 0, 0)).map(sign => sign.split(' ')[0])
    expect(signs.join('')).toBe(shown)
  },
)

// Arabic letters change their shape with their neighbours. The letters are passed as three
// separate pieces and must give the same glyphs as the whole word, which fails if each piece is
// shaped alone.
test('Arabic letters in a marker are joined', () => {
  const measurer = new FontTextMeasurer()
  measurer.setFont({ name: 'Arial', size: 20, bold: false, italic: false })
  const word = measurer.shape(codePointsOf('باب')).clusters
  const pieces = Array.from('باب', text => ({ text, isNumber: false }))
  const { clusters } = shapeMarker(textOf('Arial'), pieces, { direction: 'rtl' })
  expect(clusters.map(({ grapheme }) => grapheme)).toEqual(word.map(({ grapheme }) => grapheme))
})

test('a number on a slide has its bracket on the left in text from right to left', () => {
  const bullet = { type: BulletType.number, scheme: AutoNumberScheme.arabicParenR }
  const shown = { bullet, number: 12, firstRun: textOf('Arial'), direction: 'rtl' } as const
  const signs = recordDrawing(renderer => drawBullet(shown, renderer, 0, 0)).map(sign => sign.split(' ')[0])
  expect(signs.join('')).toBe('(12')
})

// A size is either a factor or a number of points: 0.5 of the run's 20 points gives 10, while 12
// with `isFactor: false` stays 12. A bullet with its own colour drops the fill of the run, and a
// number without one keeps it.
test('a bullet has its own font, colour and size and is never bold or underlined, and a number can be bold', () => {
  const fill = solidFillFromRgb(1, 2, 3)
  const firstRun = textOf('Arial', { Bold: true, Underline: true, TextFill: fill })
  const look = { color: new zyl_CColor(9, 8, 7), font: 'Wingdings', size: { value: 0.5, isFactor: true } }
  const bullet = computeBulletRunProps({ type: BulletType.character, character: '§', ...look }, firstRun)
  expect(bullet.toObject()).toMatchObject({ Bold: false, FontSize: 10, RFonts: { Latin: { Name: 'Wingdings' } } })
  expect([bullet.Underline, bullet.TextFill, bullet.Unifill?.isEqual(fill)]).toEqual([undefined, undefined, false])
  // The last component of this colour is 0, so the colour isn't applied and the bullet keeps the
  // very fill object of the first run.
  const unseen = { type: BulletType.character, color: new zyl_CColor(0, 0, 0, 0) }
  expect(computeBulletRunProps(unseen, firstRun).TextFill).toBe(fill)
  const number = computeBulletRunProps({ type: BulletType.number, size: { value: 12, isFactor: false } }, firstRun)
  expect([number.Bold, number.FontSize, number.TextFill]).toEqual([true, 12, fill])
})

test('a picture bullet keeps the proportions of its picture', async () => {
  // The replaced loader supplies just the natural size, 10 by 20, which is enough to work out the
  // proportions.
  platform.loadPicture = async () => ({ naturalWidth: 10, naturalHeight: 20 }) as HTMLImageElement
  const pictureAddress = 'https://pictures.example/bullet.png'
  const shown = {
    bullet: { type: BulletType.picture, pictureAddress },
    number: 1,
    firstRun: textOf('Arial', { FontSize: 24 }),
  }
  // The size of the picture isn't known before it is loaded, so the bullet has no width until
  // then.
  expect(measureBullet(shown)).toBe(0)
  await new Promise<void>(resolve => imageLoader.load([pictureAddress], resolve))
  // The height is about 0.2473 × 24 = 5.94, and the width is half of it, 2.97, as the picture is
  // twice as high as it is wide. The picture stands on the given y of 10, so its top is at 10 −
  // 5.94 = 4.06.
  expect(measureBullet(shown)).toBeCloseTo((0.24731182795698922 * 10 * 24) / 20)
  expect(recordDrawing(renderer => drawBullet(shown, renderer, 3, 10))).toEqual([`${pictureAddress},3,4.06,2.97,5.94`])
})
