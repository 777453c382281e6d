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
  PDFName,
  type PDFPage,
  PDFRawStream,
  StandardFonts,
} from '@cantoo/pdf-lib'
import { type CPdfFile, openPdfFile } from '../file/pdf-file'
import { CDrawingFile, startModule } from './drawing-file'

const wasmFile = createRequire(import.meta.url).resolve('@embedpdf/pdfium/pdfium.wasm')
let started: Promise<WrappedPdfiumModule> | undefined

/** Starts the real module, once for all tests of a worker. */
export function realModule(): Promise<WrappedPdfiumModule> {
  return (started ??= startModule(new Uint8Array(readFileSync(wasmFile))))
}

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

/** Adds a link to a page. `target` is a web address or the page that the link leads to. */
export function addLink(page: PDFPage, rect: readonly number[], target: string | PDFPage): void {
  const { context } = page.doc
  const link = context.obj({
    Type: 'Annot',
    Subtype: 'Link',
    Rect: [...rect],
    ...(typeof target === 'string'
      ? { A: { S: 'URI', URI: context.obj(target) } }
      : { Dest: [target.ref, PDFName.of('XYZ'), 0, 300, 0] }),
  })
  const list = page.node.Annots() ?? PDFArray.withContext(context)
  list.push(context.register(link))
  page.node.set(PDFName.of('Annots'), list)
}

/** Returns everything in the file as text, with decompressed streams. */
export async function contentOf(bytes: Uint8Array): Promise<string> {
  const raw = await PDFDocument.load(bytes)
  return raw.context
    .enumerateIndirectObjects()
    .map(([, object]) => {
      if (!(object instanceof PDFRawStream)) return object.toString()
      const { contents, dict } = object
      const isPacked = dict.toString().includes('FlateDecode')
      return dict.toString() + arrayAsString(isPacked ? inflateSync(contents) : contents)
    })
    .join('\n')
}
