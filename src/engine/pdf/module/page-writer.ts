import { degrees, type PDFDocument, type PDFPage, rgb } from '@cantoo/pdf-lib'
import { CPdfAnnotation } from '../annotations/annotation'
import { pdfColorToRgb } from '../annotations/pdf-colors'
import type { PdfPageObject } from '../document/page-object'
import type { CPdfPage } from '../document/pdf-page'
import { setPages, ungroupPages } from './page-tree'

/**
 * Gives the file the same pages as the document, in the same order. `shown` is the number of pages that the document
 * had when it was opened. A file can have more, if it says a wrong number itself. These stay at its end.
 */
export function writePages(raw: PDFDocument, pages: readonly CPdfPage[], shown: number): void {
  const before = ungroupPages(raw)
  const ordered = pages.map(({ entry, width, height, rotation, objects }) => {
    const known = entry.originIndex === undefined ? undefined : before[entry.originIndex]
    if (known) return known
    const added = raw.addPage([width, height])
    added.setRotation(degrees(rotation))
    drawAppliedMarks(added, objects.annotations)
    return added
  })
  setPages(raw, before, [...ordered, ...before.slice(shown)])
}

/**
 * Draws applied redaction marks into a new page, because they are no longer annotations. Pages from the file already
 * contain them.
 */
function drawAppliedMarks(page: PDFPage, objects: readonly PdfPageObject[]): void {
  for (const object of objects) {
    if (!(object instanceof CPdfAnnotation) || object.props.redactionId === undefined) continue
    const { r, g, b } = pdfColorToRgb(object.props.interiorColor)
    for (const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] of object.props.quads ?? []) {
      const path = `M ${x1} ${y1} L ${x2} ${y2} L ${x4} ${y4} L ${x3} ${y3} Z`
      page.drawSvgPath(path, { x: 0, y: page.getHeight(), color: rgb(r / 255, g / 255, b / 255) })
    }
  }
}
