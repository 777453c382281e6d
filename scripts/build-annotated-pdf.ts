/** Writes a sample PDF file with comments, marks and drawings for the debug page. */
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { degrees, PDFArray, PDFDocument, type PDFPage, PDFName, PDFString, rgb } from '@cantoo/pdf-lib'

const path = fileURLToPath(new URL('../src/editor91/debug/samples/pdfs/annotated.pdf', import.meta.url))

const lines = [
  'This agreement is made between the owner of the house and the tenant.',
  'The rent is 840 a month and is due on the third working day.',
  'Pets are allowed as long as nobody in the house complains.',
  'The tenant paints the walls every five years.',
  'Both sides can end the agreement at the end of any quarter.',
]
// Lengths in points
const lineHeight = 30
const firstLine = 740

type Values = Readonly<Record<string, unknown>>

/**
 * Keeps the library from writing the current time into the file's metadata. The annotations have a
 * constant date as well.
 */
const file = await PDFDocument.create({ updateMetadata: false })
const font = await file.embedFont('Helvetica')

/**
 * The rotation changes only how the page is shown. Text and annotations keep the coordinates of
 * the upright page, so the same numbers serve both turns.
 */
function addPage(turn: number): PDFPage {
  const page = file.addPage([595, 842])
  page.drawText('Tenancy agreement', { x: 60, y: 780, size: 22, font, color: rgb(0.2, 0.25, 0.4) })
  lines.forEach((text, index) => page.drawText(text, { x: 60, y: firstLine - lineHeight * index, size: 13, font }))
  page.setRotation(degrees(turn))
  return page
}

/** Adds an annotation to a page. Values in parentheses become texts, such as "(Who pays?)". */
function annotate(page: PDFPage, Subtype: string, Rect: readonly number[], rest: Values) {
  const { context } = file
  // Only the first character decides, and the last one is cut off unseen, so a text needs both
  // parentheses. Other strings become PDF names in `context.obj`: 'Comment' turns into /Comment.
  // Strings inside arrays are not looked at here and become names too.
  const texts = Object.entries(rest).map(([key, value]) => [
    key,
    typeof value === 'string' && value.startsWith('(') ? PDFString.of(value.slice(1, -1)) : value,
  ])
  const written = { T: PDFString.of('Ann Lee'), M: PDFString.of('D:20260302101500Z') }
  // The values of the caller come last, so they can replace the defaults, as the reply does with
  // its author `T`.
  const annotation = { Type: 'Annot', Subtype, Rect, F: 4, ...written, ...Object.fromEntries(texts) }
  const ref = context.register(context.obj(annotation as Parameters<typeof context.obj>[0]))
  // A new page has no list yet, so the first annotation creates it and later ones extend it.
  const list = page.node.Annots() ?? PDFArray.withContext(context)
  list.push(ref)
  page.node.set(PDFName.of('Annots'), list)
  return ref
}

/** Marks a part of a line, between two x coordinates. */
function markup(page: PDFPage, type: string, line: number, [from, to]: readonly [number, number], rest: Values): void {
  const [bottom, top] = [firstLine - lineHeight * line - 3, firstLine - lineHeight * line + 11]
  annotate(page, type, [from - 3, bottom - 1, to + 3, top + 1], {
    QuadPoints: [from, top, to, top, from, bottom, to, bottom],
    ...rest,
  })
}

/**
 * Registered once and used by the stamps of both pages. Its box of 120 by 40 has the size of their
 * rectangle, so the drawing isn't scaled.
 */
const stamp = file.context.register(
  file.context.flateStream('0.75 0.1 0.1 RG 3 w 2 2 116 36 re S BT 0.75 0.1 0.1 rg /F 20 Tf 24 13 Td (DRAFT) Tj ET', {
    Type: 'XObject',
    Subtype: 'Form',
    BBox: [0, 0, 120, 40],
    Resources: { Font: { F: font.ref } },
  }),
)

for (const turn of [0, 90]) {
  const page = addPage(turn)
  markup(page, 'Highlight', 1, [60, 210], { C: [1, 0.9, 0.2], Contents: '(Was 790 last year)' })
  markup(page, 'Underline', 2, [60, 180], { C: [0, 0.5, 0.2] })
  markup(page, 'StrikeOut', 3, [60, 330], { C: [0.8, 0, 0], Contents: '(Only when they need it)' })
  markup(page, 'Squiggly', 4, [230, 330], { C: [0.8, 0, 0.8] })
  // The reference is kept because the reply names it in `IRT`, so the note must be added first.
  const note = annotate(page, 'Text', [500, 730, 520, 750], {
    Name: 'Comment',
    C: [1, 0.8, 0.2],
    Contents: '(Who pays?)',
  })
  annotate(page, 'Text', [500, 730, 520, 750], { IRT: note, T: '(Bo Berg)', Contents: '(The tenant, I think)' })
  annotate(page, 'Square', [60, 480, 180, 560], { C: [0.1, 0.3, 0.8], IC: [0.85, 0.9, 1], BS: { W: 2 } })
  annotate(page, 'Circle', [200, 480, 320, 560], { C: [0.1, 0.5, 0.3], BS: { W: 3, S: 'D', D: [8, 4] } })
  // The rectangle leaves 10 points around the vertices, as the cloudy border bulges beyond them.
  annotate(page, 'Polygon', [340, 480, 540, 570], {
    Vertices: [350, 490, 440, 560, 530, 490],
    C: [0.6, 0.3, 0],
    BE: { S: 'C', I: 1 },
    BS: { W: 1 },
  })
  annotate(page, 'PolyLine', [55, 395, 200, 460], {
    Vertices: [60, 400, 100, 450, 140, 400, 195, 455],
    C: [0.3, 0.3, 0.3],
    LE: ['None', 'ClosedArrow'],
    BS: { W: 2 },
  })
  annotate(page, 'Line', [215, 395, 345, 460], {
    L: [220, 400, 340, 455],
    C: [0.8, 0.1, 0.1],
    LE: ['Circle', 'OpenArrow'],
    BS: { W: 2 },
  })
  // One stroke as a flat list of x and y in turn: even entries are x, odd ones y. The 60 numbers
  // make 30 points, from x 360 to 534, with y between 405 and 455.
  annotate(page, 'Ink', [355, 395, 545, 465], {
    InkList: [Array.from({ length: 60 }, (_, i) => (i % 2 === 0 ? 360 + 3 * i : 430 + 25 * Math.sin(i / 6)))],
    C: [0.1, 0.1, 0.7],
    BS: { W: 2 },
  })
  // `RD` takes 80 off the right side, so the text box ends at x 250. There the callout line `CL`
  // arrives from its tip at (320, 365) through the bend at (280, 330).
  annotate(page, 'FreeText', [60, 260, 330, 370], {
    Contents: '(Please add the size of the garden here.)',
    DA: '(0.1 0.2 0.5 rg /Helv 14 Tf)',
    C: [1, 1, 0.85],
    CL: [320, 365, 280, 330, 250, 310],
    RD: [0, 0, 80, 50],
    LE: 'OpenArrow',
    IT: 'FreeTextCallout',
    BS: { W: 1 },
  })
  // Only the stamp brings its own appearance. For the other annotations, a viewer has to draw the
  // shape from their values.
  annotate(page, 'Stamp', [380, 290, 500, 330], { AP: { N: stamp }, Name: 'Draft' })
}

writeFileSync(path, await file.save())
