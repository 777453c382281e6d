/*
 * Builds small PDF documents in memory, saves them, opens the bytes with the PDF module and
 * compares what it reads and draws with values worked out by hand. Pictures are checked by their
 * pixels or against a second drawing, not against stored image files. A picture is a flat array of
 * four bytes per pixel, red first, with rows from the top, whereas PDF positions count from the
 * bottom. On a page 400 points high, a PDF position y is therefore 400 - y points from the top.
 * The last two tests damage the files or make the module fail, and check that work can go on.
 */
import { degrees, PDFName, PDFNull, type PDFPage, type PDFRef, PDFString } from '@cantoo/pdf-lib'
import { describe, expect, test, vi } from 'vitest'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { PageHighlight } from '../../common/page/highlights'
import { Random } from '../../../../test/random'
import { turnOf } from '../document/page-transforms'
import { openPdfFile } from '../file/pdf-file'
import { boxesOfGlyphs } from '../file/text-selection'
import { CDrawingFile } from './drawing-file'
import { addLink, openFile, pdfOf, realModule, startRealModule } from './pdf-files.test-model'
import type { Pixels } from './rendering-module'

/**
 * Pixels per point in the pictures that `inkIn` measures. They must be drawn with this same
 * factor, or the millimetres computed from their pixels are wrong.
 */
const scale = 2

/**
 * Compares the dark pixels of a picture with a text rectangle. `unused` is how much longer the rectangle is than the
 * dark part, in whole mm.
 */
function inkIn({ data, width }: Pixels, { x, y, width: wide, height: high, direction = [1, 0] }: PageHighlight) {
  // Cosine and sine of the text direction, with y pointing down. Text without a direction runs to
  // the right.
  const [c, s] = direction
  let [inside, all, from, to] = [0, 0, Infinity, -Infinity]
  for (let index = 0; index < data.length / 4; index++) {
    // The red byte is enough to find black text on a white background.
    if (data[4 * index]! > 128) continue
    // Distance of the pixel from the corner of the rectangle in mm. For example, column 100 is 50
    // points or about 17.6 mm from the left edge of the picture.
    const [right, down] = [
      ((index % width) / scale) * millimetresPerPoint - x,
      (Math.floor(index / width) / scale) * millimetresPerPoint - y,
    ]
    // Turns the distance into the frame of the text, so that a slanted rectangle can be checked
    // like an upright one. For text that runs straight down, [0, 1], `along` is `down` and `below`
    // is `-right`.
    const [along, below] = [right * c + down * s, down * c - right * s]
    all++
    // The tolerance of 0.3 mm is about 1.7 pixels at this scale, which leaves room for smoothed
    // edges.
    if (along >= -0.3 && along <= wide + 0.3 && below >= -0.3 && below <= high + 0.3) inside++
    from = Math.min(from, along)
    to = Math.max(to, along)
  }
  // Without the minimum of 100 dark pixels, an empty picture would pass, because 0 of 0 pixels are
  // inside. Rounding down makes `unused` 0 only if the rectangle is as long as the ink or less
  // than 1 mm longer; one that is slightly too short gives -1.
  return { isAllInside: all > 100 && inside === all, unused: Math.floor(wide - (to - from)) }
}

describe('position of text and its picture', () => {
  test.each([0, 90, 180, 270, 30, 45, 200])(
    'the rectangle of a word turned by %i° covers exactly its pixels',
    async angle => {
      const file = await pdfOf({
        draw: (page, font) => page.drawText('Words', { x: 140, y: 200, size: 30, font, rotate: degrees(angle) }),
      })
      // The visible part doesn't start at the page origin, so text positions that ignore the crop
      // box would miss the pixels.
      file.getPage(0).setCropBox(20, 30, 250, 340)
      const opened = await openFile(await file.save())
      const [line] = opened.readText(0)
      expect(line?.text).toBe('Words')
      const pixels = opened.module.getPagePixmap(0, 250 * scale, 340 * scale, 0xffffff)!
      expect(inkIn(pixels, boxesOfGlyphs(line!, 0, 5)[0]!)).toEqual({ isAllInside: true, unused: 0 })
      // Without its first letter, the rectangle doesn't cover the whole word.
      expect(inkIn(pixels, boxesOfGlyphs(line!, 1, 5)[0]!).isAllInside).toBe(false)
    },
  )
})

test.each([0, 90, 180, 270] as const)(
  'part of a page turned by %i° looks the same whether it is drawn in steps or at once',
  async rotation => {
    const { module } = await openFile(await (await pdfOf({ lines: ['Several', 'lines', 'of text'] })).save())
    const matrix = turnOf({ width: 300, height: 400, rotation }).scale(2, 2).translate(-60, -120)
    const piece = { width: 500, height: 450, matrix, background: 0xffcc00 }
    const painting = module.startPainting(0, piece)!
    // `draw` returns false as long as the picture is unfinished, and the pixels must already be
    // available between the steps.
    while (!painting.draw(0)) expect(painting.pixels).toBeDefined()
    // A page can be drawn elsewhere while it is being drawn in steps.
    const { data } = module.getPagePiece(0, piece)!
    const differences = painting.pixels!.data.filter((value, index) => Math.abs(value - data[index]!) > 2)
    expect(differences).toHaveLength(0)
    // A picture of nothing but the background has only the three byte values 255, 204 and 0. More
    // than 10 show that text was drawn, so the comparison above isn't one of two empty pictures.
    expect(new Set(data).size).toBeGreaterThan(10)
    painting.close()
    // Closing the stepwise drawing must leave the page usable.
    expect(module.getPagePiece(0, piece)!.data).toEqual(data)
  },
)

test('pieces of a page match the picture of the whole page, also when turned', async () => {
  const opened = await openFile(await (await pdfOf({ lines: ['Several', 'lines'], turn: 90 })).save())
  const background = 0xffcc00
  const whole = opened.module.getPagePixmap(0, 600, 800, background)!
  // Fixes the byte order: 0xffcc00 becomes red 255, green 204, blue 0, and opaque.
  expect([...whole.data.slice(0, 4)]).toEqual([255, 204, 0, 255])
  const at = (pixels: Pixels, x: number, y: number) => pixels.data[4 * (y * pixels.width + x)]
  const piece = (matrix: Matrix2D) => opened.getPagePiece(0, { width: 150, height: 100, matrix, background })!
  // Both matrices enlarge twice, like the whole picture of 600 by 800 pixels. The first only
  // shifts, so pixel (0, 0) of the piece is (100, 180) of the whole. The second maps (x, y) to
  // (800 - 2y, 2x), so pixel (0, 0) of the piece is (0, 799) of the whole, its bottom left corner.
  const [upright, turned] = [piece(new Matrix2D(2, 0, 0, 2, -100, -180)), piece(new Matrix2D(0, 2, -2, 0, 800, 0))]
  let differences = 0
  for (let y = 0; y < 100; y++) {
    for (let x = 0; x < 150; x++) {
      if (at(upright, x, y) !== at(whole, x + 100, y + 180)) differences++
      // Smoothing of letters depends on their direction, so small differences are allowed.
      if (Math.abs(at(turned, x, y)! - at(whole, y, 799 - x)!) > 200) differences++
    }
  }
  expect(differences).toBe(0)
})

test('the page picture shows fields and annotations, and an annotation can be hidden, moved and enlarged', async () => {
  const file = await pdfOf({ turn: 90 })
  const [page] = file.getPages() as [PDFPage]
  const field = file.getForm().createCheckBox('agreed')
  field.addToPage(page, { x: 50, y: 300, width: 40, height: 40 })
  field.check()
  const { context } = file
  const look = context.register(
    context.flateStream('0 0 60 40 re f', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 60, 40] }),
  )
  // The rectangle is as large as the `BBox` of the appearance, so the black area fills it
  // unscaled. Its centre is (180, 120), which is row 280 from the top.
  const stamp = { Type: 'Annot', Subtype: 'Stamp', Rect: [150, 100, 210, 140], F: 4, AP: { N: look } }
  page.node.addAnnot(context.register(context.obj(stamp)))
  const { module } = await openFile(await file.save())
  // The check box was added first, so the stamp is the second annotation.
  const stampNumber = (page.node.Annots()!.get(1) as PDFRef).objectNumber

  const inkOf = () => {
    const { data } = module.getPagePixmap(0, 300, 400, 0xffffff)!
    const isDark = (x: number, y: number) => data[4 * (y * 300 + x)]! < 128
    const rows = Array.from({ length: 40 }, (_, y) => y)
    // The field covers rows 60 to 99. One dark pixel in column 70 is enough, so the exact shape of
    // the tick doesn't matter.
    return { field: rows.some(y => isDark(70, 60 + y)), stamp: isDark(180, 280) }
  }
  expect(inkOf()).toEqual({ field: true, stamp: true })
  module.showAnnotation(0, stampNumber, false)
  expect(inkOf()).toEqual({ field: true, stamp: false })
  // Twice as large, and 100 points further up.
  module.showAnnotation(0, stampNumber, true, new Matrix2D(2, 0, 0, 2, -150, -360))
  const { data } = module.getPagePixmap(0, 300, 400, 0xffffff)!
  const isDark = (x: number, y: number) => data[4 * (y * 300 + x)]! < 128
  // The matrix applies to positions counted from the top. The stamp at x 150 to 210 and y 260 to
  // 300 moves to x 150 to 270 and y 160 to 240. The points are just inside two opposite corners,
  // just left of the stamp, and at its old centre.
  expect([isDark(152, 162), isDark(268, 238), isDark(148, 200), isDark(180, 280)]).toEqual([true, true, false, false])
  // Without a matrix, the annotation returns to its original place and size.
  module.showAnnotation(0, stampNumber, true)
  expect(inkOf()).toEqual({ field: true, stamp: true })
})

test('the picture for printing shows only annotations marked for printing', async () => {
  const file = await pdfOf({})
  const page = file.getPage(0)
  const { context } = file
  const look = context.register(
    context.flateStream('0 0 60 40 re f', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 60, 40] }),
  )
  const [print, noView] = [4, 32]
  for (const [index, F] of [print, 0, print | noView].entries()) {
    // The stamps are centred at x 50, 130 and 210, the columns that `inkOf` looks at.
    const Rect = [20 + 80 * index, 100, 80 + 80 * index, 140]
    page.node.addAnnot(context.register(context.obj({ Type: 'Annot', Subtype: 'Stamp', Rect, F, AP: { N: look } })))
  }
  const { module } = await openFile(await file.save())
  const inkOf = (isPrinted: boolean) => {
    const piece = { width: 300, height: 400, matrix: new Matrix2D(), background: 0xffffff, isPrinted }
    const { data } = module.getPagePiece(0, piece)!
    return [50, 130, 210].map(x => data[4 * (280 * 300 + x)]! < 128)
  }
  expect(inkOf(false)).toEqual([true, true, false])
  expect(inkOf(true)).toEqual([true, false, true])
  // The same applies to moved annotations.
  const notPrinted = (page.node.Annots()!.get(1) as PDFRef).objectNumber
  // A shift by 5 points keeps column 130 inside the stamp, which now covers 105 to 165, so the
  // same pixels can be checked.
  module.showAnnotation(0, notPrinted, true, new Matrix2D(1, 0, 0, 1, 5, 0))
  expect([inkOf(false), inkOf(true)]).toEqual([
    [true, true, false],
    [true, false, true],
  ])
})

test('a check box has one picture for on and one for off, also when they are read a second time', async () => {
  const document = await pdfOf({})
  const field = document.getForm().createCheckBox('agreed')
  field.addToPage(document.getPage(0), { x: 50, y: 300, width: 40, height: 40 })
  const file = await openFile(await document.save())
  const [{ objectNumber } = { objectNumber: 0 }] = (await file.readObjects())!.annotations
  const inkOf = (look?: object) => {
    const { data } = look as Pixels
    // Counts visible dark pixels by their alpha and blue bytes. Without the check of alpha, fully
    // transparent pixels with zero colour would count as dark.
    return data.filter((value, index) => index % 4 === 3 && value > 0 && data[index - 1]! < 128).length
  }
  for (let time = 0; time < 2; time++) {
    const { N = {} } = file.module.getAppearance(0, objectNumber, 40, 40)!
    const { Yes, Off } = N as { Yes?: object; Off?: object }
    expect(inkOf(Yes)).toBeGreaterThan(inkOf(Off) + 50)
  }
})

test('links and outline entries lead to places on pages or to addresses', async () => {
  const file = await pdfOf({}, {})
  const [first, second] = file.getPages() as [PDFPage, PDFPage]
  first.setCropBox(10, 20, 200, 300)
  addLink(first, [60, 170, 110, 190], 'https://example.com/a%20b')
  addLink(first, [60, 120, 110, 140], second)
  const { context, catalog } = file
  // The references are reserved first, because the entries point to each other.
  const [outline, chapter, part] = [context.nextRef(), context.nextRef(), context.nextRef()]
  const entry = (title: string, rest: object) =>
    context.obj({ Title: PDFString.of(title), Parent: outline, Dest: [second.ref, PDFName.of('Fit')], ...rest })
  // The part refers back to its chapter, and its destination has no position on the page.
  const onPage = [second.ref, PDFName.of('XYZ'), PDFNull, PDFNull, PDFNull]
  // `Next` makes a loop from the part to its chapter. Reading the outline must end nevertheless
  // and list each entry once.
  context.assign(part, entry('Part', { Parent: chapter, Next: chapter, Dest: onPage }))
  context.assign(chapter, entry('Chapter', { First: part, Last: part, Count: 1 }))
  context.assign(outline, context.obj({ Type: 'Outlines', First: chapter, Last: chapter, Count: 1 }))
  catalog.set(PDFName.of('Outlines'), outline)
  const { module, outline: entries } = await openFile(await file.save())
  // Positions count from the top left corner of the crop box, whose upper edge is at 20 + 300 =
  // 320. The first link thus has left 60 - 10 = 50 and top 320 - 190 = 130.
  expect(module.getPageLinks(0)).toEqual([
    { left: 50, top: 130, right: 100, bottom: 150, address: 'https://example.com/a%20b', destination: undefined },
    { left: 50, top: 180, right: 100, bottom: 200, address: undefined, destination: { page: 1, x: 0, y: 100 } },
  ])
  expect(entries).toEqual([
    { title: 'Chapter', level: 0, destination: { page: 1 } },
    { title: 'Part', level: 1, destination: { page: 1 } },
  ])
  // Files whose only annotations are links open without the code for annotations.
  expect(await module.readObjects('')).toBeUndefined()
})

test('damaged files either open or are refused, and the module still works afterwards', async () => {
  // Without object streams, the objects stay outside compressed containers, so the damage also
  // hits their dictionaries directly.
  const bytes = await (await pdfOf({ lines: ['Text'] }, { lines: ['More'] })).save({ useObjectStreams: false })
  const module = await realModule()
  const random = new Random(7)
  // Beginnings of the file, from no bytes at all up to 59/60 of it.
  const files = Array.from({ length: 60 }, (_, i) => bytes.slice(0, Math.floor((bytes.length * i) / 60)))
  for (let copy = 0; copy < 300; copy++) {
    // A copy, because the undamaged bytes are opened again at the end.
    const damaged = bytes.slice()
    for (let count = 0; count < 8; count++) damaged[random.below(damaged.length)] = random.below(256)
    files.push(damaged)
  }
  let opened = 0
  for (const damaged of files) {
    const file = openPdfFile(new Uint8Array(damaged), new CDrawingFile(module))
    if (!file) continue
    opened++
    file.pages.forEach((_page, index) => {
      file.readText(index)
      file.module.getPageLinks(index)
      file.module.getPagePixmap(index, 30, 40, 0xffffff)
    })
    expect(file.outline).toBeDefined()
    file.close()
  }
  // Refusing all 360 files would also avoid errors, so a good part of them has to open.
  expect(opened).toBeGreaterThan(100)
  expect((await openFile(bytes)).readText(1)[0]?.text).toBe('More')
})

test('when reading a page crashes the module, a new one takes over the file without that page', async () => {
  const document = await pdfOf({ lines: ['One'] }, { lines: ['Two'] }, { lines: ['Three'] })
  // The password is entered only once below, so the new module must open the file without asking
  // for it again.
  document.encrypt({ userPassword: 'open', ownerPassword: 'open' })
  // Not the module of the other tests, because its copy below takes over the search for missing fonts.
  const healthy = await startRealModule()
  const fails = vi.fn(() => {
    throw new WebAssembly.RuntimeError('unreachable')
  })
  // The second argument supplies the module that takes over after the crash. The first differs
  // from it only in the function that fails.
  const file = openPdfFile(
    new Uint8Array(await document.save()),
    new CDrawingFile({ ...healthy, FPDFText_LoadPage: fails }, async () => healthy),
  )!
  file.openWithPassword('open')
  const read = () =>
    file.pages.map((_page, index) =>
      file
        .readText(index)
        .map(({ text }) => text)
        .join(),
    )
  expect(read()).toEqual(['', '', ''])
  // After the first crash, the other pages are returned empty without calling the broken module
  // again.
  expect(fails).toHaveBeenCalledTimes(1)
  // Don't await anything between the crash and this line, or the new module could be ready before
  // the viewer is there to be told.
  await new Promise<void>(fileRestarted => (file.viewer = { fileRestarted }))
  // The first page stays empty although the new module could read it, because it is the page that
  // caused the crash.
  expect(read()).toEqual(['', 'Two', 'Three'])
  file.close()
})
