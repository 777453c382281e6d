import { currentLocale, findLocaleByTag, setCurrentLocale } from '../../cell/format/numbers/locales'
import { runWithCode } from '../base/needs-code'
import '../binary/xlsy/registrations'
import { readForPaste } from '../binary/word/paste-reader'
import { lineHtml } from './cell-text-html'
import { cellsToHtml } from './cells-to-html'
import { cellsToText } from './cells-to-text'
import { copiedGrid } from './copied-grid'
import { drawingsToHtml } from './drawing-html'
import type { HtmlNode } from './html/html-node'
import { findSheetPayload } from './payloads'
import { readShapeText } from './shape-text-payload'
import { readSheetPayload } from './sheet-payload'
import { slidesToHtml, tablesAndPicturesToHtml } from './slide-html'
import { readSlides } from './slide-payload'
import { blocksToHtml } from './blocks-to-html'

/**
 * Converts content copied from another kind of document to the HTML that other programs would get. Returns undefined if
 * the payload can't be read.
 */
export async function payloadAsHtml(payload: string): Promise<HtmlNode | undefined> {
  const html = await runWithCode(() => htmlOfPayload(payload))
  if (!html) return undefined
  const { readHtml } = await import('./html/read-html')
  return readHtml(html)
}

function htmlOfPayload(payload: string): string | undefined {
  const { xls, doc } = findSheetPayload(payload)
  if (xls !== undefined) return htmlOfCells(xls)
  const text = doc === undefined ? readShapeText(payload) : readForPaste(doc)
  return text ? blocksToHtml(text.content) : htmlOfSlides(payload)
}

function htmlOfSlides(payload: string): string | undefined {
  const { presentation, isOfDrawings } = readSlides(payload) ?? {}
  if (!presentation) return undefined
  if (!isOfDrawings) return slidesToHtml(presentation.slides)
  return tablesAndPicturesToHtml(presentation.slides[0]?.drawings ?? [])
}

/** Largest length of a table's HTML, in characters. Texts and slides would need too much memory for longer tables. */
const longestTable = 250_000

/** Returns a paragraph for each line, in which tabs are kept. */
function linesToHtml(text = ''): string {
  const paragraphs = text.split('\r\n').map(line => `<p>${lineHtml(line) || '<br>'}</p>`)
  return `<div style="white-space:pre-wrap">${paragraphs.join('')}</div>`
}

function htmlOfCells(payload: string): string | undefined {
  const { sheet, range } = readSheetPayload(payload) ?? {}
  if (!sheet || !range) return undefined
  if (sheet.drawings.list.length > 0) return drawingsToHtml(sheet.drawings.list)
  // Cell texts are formatted in the language of the workbook from which they were copied.
  const before = currentLocale()
  const { language } = sheet.workbook.coreProps.props
  setCurrentLocale((language && findLocaleByTag(language)) || before)
  try {
    const grid = copiedGrid(sheet, [range])
    return cellsToHtml(grid, longestTable) ?? linesToHtml(cellsToText(grid))
  } finally {
    setCurrentLocale(before)
  }
}
