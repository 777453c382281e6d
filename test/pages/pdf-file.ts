/** Small PDF files for tests, and a check of how another program shows a file. */

import { createCanvas, type Image, loadImage } from '@napi-rs/canvas'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { vi } from 'vitest'
import { WAITING_LIMIT } from './waiting-limit'

interface PdfPage {
  text?: string
  /** Clockwise rotation of the page when it is shown, in degrees. */
  rotate?: number
  /** Text of an annotation on the page. */
  note?: string
  /** Whether the page has an empty field for red text, which lies partly under the page's menu. */
  hasField?: boolean
  /** Whether a large picture covers the middle of the page. */
  hasWatermark?: boolean
}

/**
 * Returns a PDF file with A4 pages.
 * @param script runs when the document opens, if scripts are allowed
 */
export function pdfFile(pages: readonly PdfPage[], script?: string): Buffer {
  const objects: string[] = []
  /** Adds an object to the file, and returns a reference to it. */
  const add = (object: string) => `${objects.push(object)} 0 R`
  const stream = (entries: string, content: string) =>
    add(`<< ${entries} /Length ${content.length} >>\nstream\n${content}\nendstream`)
  const action = script === undefined ? '' : `/OpenAction << /S /JavaScript /JS (${script}) >>`
  add(`<< /Type /Catalog /Pages 2 0 R /AcroForm 3 0 R ${action} >>`)
  const pageList = objects.push('')
  const fieldList = objects.push('')
  const fonts = `<< /Font << /F1 ${add('<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>')} >> >>`
  const resources = `/Resources ${fonts}`
  const fields: string[] = []
  const references = pages.map(({ text = '', rotate = 0, note, hasField = false, hasWatermark = false }) => {
    const content = stream('', `BT /F1 24 Tf 60 760 Td (${text}) Tj ET`)
    const annotations = note === undefined ? [] : [addNote(note)]
    if (hasField) annotations.push(addField())
    if (hasWatermark) annotations.push(addWatermark())
    return add(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Rotate ${rotate} ${resources} /Contents ${content} /Annots [${annotations.join(' ')}] >>`,
    )
  })
  objects[fieldList - 1] = `<< /Fields [${fields.join(' ')}] /DR ${fonts} >>`
  objects[pageList - 1] = `<< /Type /Pages /Count ${pages.length} /Kids [${references.join(' ')}] >>`

  function addNote(note: string): string {
    const kind = `/Type /XObject /Subtype /Form /BBox [0 0 200 30] ${resources}`
    const appearance = stream(kind, `BT /F1 20 Tf 2 8 Td (${note}) Tj ET`)
    return add(
      `<< /Type /Annot /Subtype /FreeText /Rect [60 600 260 630] /F 4 /DA (/F1 20 Tf 0 g) /Contents (${note}) /AP << /N ${appearance} >> >>`,
    )
  }

  function addWatermark(): string {
    const appearance = stream('/Type /XObject /Subtype /Form /BBox [0 0 500 500]', '0.9 g 0 0 500 500 re f')
    return add(`<< /Type /Annot /Subtype /Stamp /Rect [50 170 550 670] /F 4 /AP << /N ${appearance} >> >>`)
  }

  function addField(): string {
    const look = '/Rect [60 660 560 690] /F 4 /DA (/F1 16 Tf 1 0 0 rg)'
    const field = add(`<< /Type /Annot /Subtype /Widget /FT /Tx /T (field ${fields.length}) ${look} >>`)
    fields.push(field)
    return field
  }

  let file = '%PDF-1.7\n'
  const rows = objects.map((object, index) => {
    const row = `${String(file.length).padStart(10, '0')} 00000 n \n`
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    return row
  })
  const count = objects.length + 1
  const trailer = `trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`
  return Buffer.from(`${file}xref\n0 ${count}\n0000000000 65535 f \n${rows.join('')}${trailer}`, 'latin1')
}

/** Width of the area around the page that the other program needs for itself, in pixels. */
const FRAME = 10

/** Left, top, right and bottom, as fractions of the page's size. */
export type Box = readonly [number, number, number, number]

/** Returns the area of the page that contains all pixels in a colour, or undefined if there are none. */
type FindColor = (isInColor: (red: number, green: number, blue: number) => boolean) => Box | undefined

/**
 * Checks a page as the browser's own viewer shows it. The viewer shares no code with the library that `pdf_editor`
 * uses. It doesn't report when it has drawn everything, so `check` is called until it passes.
 */
export async function checkInOtherProgram(
  openPage: (address: string, options: BrowserContextOptions) => Promise<Page>,
  file: Buffer,
  { page, isLying: isLandscape = false }: { page: number; isLying?: boolean },
  check: (find: FindColor) => void,
): Promise<void> {
  const [width, height] = isLandscape ? [842, 595] : [595, 842]
  const viewport = { width, height }
  const viewer = await openPage('about:blank', { viewport, deviceScaleFactor: 1, isMobile: false, hasTouch: false })
  const address = 'http://other.test/saved.pdf'
  await viewer.route(address, route => route.fulfill({ body: file, contentType: 'application/pdf' }))
  await viewer.goto(`${address}#toolbar=0&navpanes=0&view=Fit&page=${page}`)
  const look = async () => check(colorFinder(await loadImage(await viewer.screenshot())))
  await vi.waitFor(look, { timeout: WAITING_LIMIT, interval: 100 })
}

function colorFinder(picture: Image): FindColor {
  const { width, height } = picture
  const context = createCanvas(width, height).getContext('2d')
  context.drawImage(picture, 0, 0)
  const pixels = context.getImageData(0, 0, width, height).data
  return isInColor => {
    let [left, top, right, bottom] = [width, height, -1, -1]
    for (let y = FRAME; y < height - FRAME; y++) {
      for (let x = FRAME; x < width - FRAME; x++) {
        const i = (y * width + x) * 4
        if (!isInColor(pixels[i]!, pixels[i + 1]!, pixels[i + 2]!)) continue
        left = Math.min(left, x)
        right = Math.max(right, x)
        top = Math.min(top, y)
        bottom = y
      }
    }
    return right < 0 ? undefined : [left / width, top / height, right / width, bottom / height]
  }
}
