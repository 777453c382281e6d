import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { inflateSync } from 'node:zlib'
import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import {
  arrayAsString,
  degrees,
  PDFArray,
  PDFDocument,
  type PDFFont,
  PDFHexString,
  PDFName,
  type PDFObject,
  type PDFPage,
  PDFRawStream,
  PDFString,
  StandardFonts,
} from '@cantoo/pdf-lib'
import { type CPdfFile, openPdfFile } from '../file/pdf-file'
import { CDrawingFile, startModule } from './drawing-file'

const wasmFile = createRequire(import.meta.url).resolve('@embedpdf/pdfium/pdfium.wasm')
let started: Promise<WrappedPdfiumModule> | undefined

/** Starts another real module, for tests that make it crash. */
export const startRealModule = (): Promise<WrappedPdfiumModule> => startModule(new Uint8Array(readFileSync(wasmFile)))

/** Starts the real module, once for all tests of a worker. */
export const realModule = (): Promise<WrappedPdfiumModule> => (started ??= startRealModule())

export async function openFile(bytes: Uint8Array): Promise<CPdfFile> {
  return openPdfFile(new Uint8Array(bytes), new CDrawingFile(await realModule()))!
}

export interface TestPage {
  readonly turn?: number
  readonly size?: readonly [width: number, height: number]
  /** Lines of text in 12 points, 20 points apart. */
  readonly lines?: readonly string[]
  draw?(page: PDFPage, font: PDFFont): void
}

/**
 * Creates a file with these pages. The first line of text begins 50 points from the left and 100 points from the top.
 */
export async function pdfOf(...pages: readonly TestPage[]): Promise<PDFDocument> {
  const file = await PDFDocument.create({ updateMetadata: false })
  const font = await file.embedFont(StandardFonts.Helvetica)
  for (const { turn = 0, size: [width, height] = [300, 400], lines = [], draw } of pages) {
    const page = file.addPage([width, height])
    lines.forEach((line, index) => page.drawText(line, { x: 50, y: height - 100 - 20 * index, size: 12, font }))
    draw?.(page, font)
    page.setRotation(degrees(turn))
  }
  return file
}

const chinese = { BaseFont: 'STSong-Light', Ordering: 'GB1', Encoding: 'UniGB-UCS2-H' }

/**
 * Adds a line of Chinese or another language in 12 points, in a font that isn't embedded. `x` and `y` are in points
 * from the lower left.
 */
export function drawChinese(
  page: PDFPage,
  text: string,
  x: number,
  y: number,
  { BaseFont, Ordering, Encoding } = chinese,
): void {
  const { context } = page.doc
  const CIDSystemInfo = { Registry: PDFString.of('Adobe'), Ordering: PDFString.of(Ordering), Supplement: 2 }
  const letters = { Type: 'Font', Subtype: 'CIDFontType0', BaseFont, CIDSystemInfo }
  const font = { Type: 'Font', Subtype: 'Type0', BaseFont, Encoding, DescendantFonts: [letters] }
  const name = page.node.newFontDictionary('Song', context.register(context.obj(font)))
  const codes = Array.from(text, letter => letter.charCodeAt(0).toString(16).padStart(4, '0')).join('')
  page.node.addContentStream(context.register(context.stream(`BT ${name} 12 Tf ${x} ${y} Td <${codes}> Tj ET`)))
}

/** Adds a link to a page. `target` is a web address or the page that the link leads to. */
export function addLink(page: PDFPage, rect: readonly number[], target: string | PDFPage): void {
  const { context } = page.doc
  const link = context.obj({
    Type: 'Annot',
    Subtype: 'Link',
    Rect: [...rect],
    ...(typeof target === 'string'
      ? { A: { S: 'URI', URI: PDFString.of(target) } }
      : { Dest: [target.ref, PDFName.of('XYZ'), 0, 300, 0] }),
  })
  const list = page.node.Annots() ?? PDFArray.withContext(context)
  list.push(context.register(link))
  page.node.set(PDFName.of('Annots'), list)
}

/** Adds an outline. Each entry is a title with the destination that it leads to, if any. */
export function addOutline(
  { context, catalog }: PDFDocument,
  entries: readonly (readonly [string, PDFObject?])[],
): void {
  const refs = entries.map(() => context.nextRef())
  entries.forEach(([title, target], index) => {
    const next = refs[index + 1]
    const entry = { Title: PDFHexString.fromText(title), ...(target && { Dest: target }), ...(next && { Next: next }) }
    context.assign(refs[index]!, context.obj(entry))
  })
  const [First, Last] = [refs[0]!, refs.at(-1)!]
  catalog.set(PDFName.of('Outlines'), context.register(context.obj({ First, Last, Count: refs.length })))
}

const hexString = /<[\dA-F]+>/gi

/** Returns an object of a file as text. Its strings can be read, whatever their encoding. */
const readable = (object: PDFObject): string =>
  object
    .toString()
    .replace(hexString, string => PDFHexString.of(string.slice(1, -1)).decodeText())
    .replaceAll('\0', '')

/** Returns everything in the file as text, with decompressed streams. */
export async function contentOf(bytes: Uint8Array, password?: string): Promise<string> {
  const raw = await PDFDocument.load(bytes, { password })
  return raw.context
    .enumerateIndirectObjects()
    .map(([, object]) => {
      if (!(object instanceof PDFRawStream)) return readable(object)
      const { contents, dict } = object
      const isPacked = dict.toString().includes('FlateDecode')
      return readable(dict) + arrayAsString(isPacked ? inflateSync(contents) : contents)
    })
    .join('\n')
}
