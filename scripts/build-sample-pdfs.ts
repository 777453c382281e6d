/** Writes the PDF files that the debug page offers. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import {
  degrees,
  PDFArray,
  PDFDocument,
  type PDFFont,
  PDFHexString,
  PDFName,
  type PDFPage,
  PDFString,
  rgb,
} from '@cantoo/pdf-lib'

const folder = fileURLToPath(new URL('../src/editor91/debug/samples/pdfs', import.meta.url))

/**
 * Width and height in points.
 */
const a4 = [595, 842] as const
const margin = 60
const titleColor = rgb(0.6, 0.3, 0.34)
const sentence = 'Who reads on a phone wants large letters, short lines and no waiting.'

interface Part {
  /**
   * The title is drawn as the heading of the page and also names its outline entry.
   */
  readonly title: string
  /**
   * Size before the rotation, in points. Without it the page is A4.
   */
  readonly size?: readonly [width: number, height: number]
  /** Clockwise rotation of the page, in degrees. */
  readonly turn?: number
  /**
   * Number of sentences below the title. Nothing checks that they fit, so a small page needs a
   * small number.
   */
  readonly lines: number
}

const parts: readonly Part[] = [
  { title: 'Reading', lines: 25 },
  { title: 'A wide page', size: [842, 595], lines: 15 },
  { title: 'A small card', size: [300, 200], lines: 1 },
  { title: 'Turned by a quarter', turn: 90, lines: 25 },
  { title: 'Upside down', turn: 180, lines: 25 },
  { title: 'Turned back', turn: 270, lines: 25 },
  { title: 'A poster', size: [1191, 842], lines: 30 },
]

/**
 * Each PDF needs its own font object, because an embedded font belongs to the document that
 * embedded it.
 */
async function newFile(): Promise<{ readonly file: PDFDocument; readonly font: PDFFont }> {
  // Without metadata, each run writes the same bytes.
  const file = await PDFDocument.create({ updateMetadata: false })
  return { file, font: await file.embedFont('Helvetica') }
}

/**
 * Adds a page with a title and numbered sentences. PDF coordinates start at the bottom left, so
 * `y` falls from line to line. The rotation only changes how viewers show the page: all positions
 * refer to the page before it is turned.
 */
function addPage(file: PDFDocument, font: PDFFont, { title, size = a4, turn = 0, lines }: Part): PDFPage {
  const page = file.addPage([...size])
  const top = size[1] - margin
  const maxWidth = size[0] - 2 * margin
  page.drawText(title, { x: margin, y: top, size: 20, font, color: titleColor })
  for (let line = 0; line < lines; line++) {
    // On an A4 page `top` is 782, so the first line is at 742 and the 32nd, at 742 - 22 * 31 = 60,
    // just reaches the bottom margin.
    const y = top - 40 - 22 * line
    page.drawText(`${line + 1}. ${sentence}`, { x: margin, y, size: 12, font, maxWidth, lineHeight: 18 })
  }
  page.setRotation(degrees(turn))
  return page
}

/**
 * Adds an invisible clickable area. `rect` holds left, bottom, right and top, and `target` is the
 * entry that says where the link leads: `Dest` for a page, `A` for an action.
 */
function addLink(page: PDFPage, rect: readonly number[], target: object): void {
  const { context } = page.doc
  // A second link on the page must join the existing list, or it would replace the first one.
  const list = page.node.Annots() ?? PDFArray.withContext(context)
  const link = { Type: 'Annot', Subtype: 'Link', Rect: [...rect], Border: [0, 0, 0], ...target }
  list.push(context.register(context.obj(link)))
  page.node.set(PDFName.of('Annots'), list)
}

/**
 * Adds one entry per title, and the entry at an index opens the page at that index. All pages must
 * therefore exist already, in the order of the titles, and there must be at least one title.
 */
function addOutline(file: PDFDocument, titles: readonly string[]): void {
  const { context } = file
  const outline = context.nextRef()
  // Entries refer to their neighbours and parent, so all references are reserved before any entry
  // is written.
  const entries = titles.map(() => context.nextRef())
  titles.forEach((title, index) => {
    // Beyond either end this is undefined, so the first entry gets no `Prev` and the last no
    // `Next`.
    const [before, behind] = [entries[index - 1], entries[index + 1]]
    const entry = context.obj({
      Title: PDFHexString.fromText(title),
      Parent: outline,
      Dest: [file.getPage(index).ref, 'Fit'],
      ...(before && { Prev: before }),
      ...(behind && { Next: behind }),
    })
    context.assign(entries[index]!, entry)
  })
  context.assign(
    outline,
    context.obj({ Type: 'Outlines', First: entries[0]!, Last: entries.at(-1)!, Count: entries.length }),
  )
  file.catalog.set(PDFName.of('Outlines'), outline)
}

/** Returns a PDF with pages of different sizes and rotations, an outline and links. */
async function writeGuide(): Promise<Uint8Array> {
  const { file, font } = await newFile()
  const pages = parts.map(part => addPage(file, font, part))
  const [first] = pages
  // Below the last sentence of the first page, which is at 742 - 22 * 24 = 214.
  const y = 120
  first!.drawText('Go to the small card', { x: margin, y, size: 14, font, color: titleColor })
  addLink(first!, [margin, y - 5, 220, y + 15], { Dest: [pages[2]!.ref, 'Fit'] })
  first!.drawText('Open a web page', { x: 300, y, size: 14, font, color: titleColor })
  addLink(first!, [300, y - 5, 440, y + 15], { A: { S: 'URI', URI: PDFString.of('https://example.com/') } })
  addOutline(
    file,
    parts.map(({ title }) => title),
  )
  return file.save()
}

/** Returns a PDF that opens with the password "open". */
async function writeProtected(): Promise<Uint8Array> {
  const { file, font } = await newFile()
  addPage(file, font, { title: 'Between us', lines: 10 })
  file.encrypt({ userPassword: 'open', ownerPassword: 'own', permissions: { printing: 'highResolution' } })
  return file.save()
}

async function writeLong(): Promise<Uint8Array> {
  const { file, font } = await newFile()
  for (let page = 1; page <= 1000; page++) addPage(file, font, { title: `Page ${page}`, lines: 32 })
  return file.save()
}

mkdirSync(folder, { recursive: true })
/**
 * The keys become the names of the files.
 */
const files = { guide: writeGuide, protected: writeProtected, long: writeLong }
for (const [name, write] of Object.entries(files)) writeFileSync(`${folder}/${name}.pdf`, await write())
