/**
 * Adding, removing and moving pages. All functions must be called in an action, after `leaveActiveObject`. Otherwise
 * the cursor would stay at its position, but on another page.
 */
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import { PdfFilePage } from '../file/pdf-file'
import type { ModulePage } from '../module/rendering-module'
import { PdfDFH } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'
import { CPdfPage } from './pdf-page'

const isPage = (object: RegisteredObject): object is CPdfPage => object instanceof CPdfPage

/** The pages of a document, with undo for changes. The views are updated at the end of the action. */
export const pageList = new RecordedList<CPdfDocument, CPdfPage>({
  addType: PdfDFH.AddPages,
  removeType: PdfDFH.RemovePages,
  isTarget: object => 'changedObjects' in object,
  items: ({ pages }) => pages,
  insert(document, position, pages) {
    insertAt(document.pages, position, pages)
    for (const page of pages) page.document = document
  },
  remove(document, position, count) {
    for (const page of document.pages.splice(position, count)) Object.assign(page, { document: undefined, index: -1 })
  },
  form: reference(isPage),
  accepts: ({ pages }, page) => !pages.includes(page),
  after: document => document.pagesMoved(),
})

const pointsPerInch = 72

/**
 * Properties of a new page. If the size is missing, the page is as large as the one before it, or as large as the first
 * page if it is inserted before that. By default, it isn't rotated.
 */
type NewPage = Partial<Pick<ModulePage, 'W' | 'H' | 'Dpi' | 'Rotate'>>

/** Inserts a blank page at `index`, or at the end if the index is negative. */
export function addPage(document: CPdfDocument, index = -1, info: NewPage = {}): CPdfPage {
  const { pages } = document
  const position = index < 0 ? pages.length : Math.min(index, pages.length)
  const { width, height } = pages[Math.max(position - 1, 0)] ?? sizeOfA4
  const { W = width, H = height, Dpi = pointsPerInch, Rotate = 0 } = info
  const page = objectRegistry.whileNotReading(() => new CPdfPage(new PdfFilePage({ W, H, Dpi, Rotate })))
  pageList.insert(document, position, [page])
  return page
}

const sizeOfA4 = { width: 595, height: 842 }

/**
 * Removes a page and returns it, or returns undefined if there is no such page or it is the only one. Undo also
 * restores the objects on the page.
 */
export function removePage(document: CPdfDocument, index: number): CPdfPage | undefined {
  if (document.pages.length <= 1 || !document.pages[index]) return undefined
  document.file?.clearSelection()
  return pageList.remove(document, index)[0]
}

/**
 * Moves pages together and keeps their order. The index `target` is then that of the last page that has moved towards
 * the end of the document, or of the first one if all have moved towards its beginning. Does nothing if one of the
 * pages doesn't exist.
 */
export function movePages(document: CPdfDocument, indices: readonly number[], target: number): void {
  const { length } = document.pages
  const isThere = (index: number): boolean => Number.isInteger(index) && index >= 0 && index < length
  if (indices.length === 0 || !isThere(target) || !indices.every(isThere)) return
  const move = (from: number, to: number): void => {
    const [page] = pageList.remove(document, from)
    if (page) pageList.insert(document, to, [page])
  }
  const sorted = [...new Set(indices)].sort((a, b) => a - b)
  const [before, behind] = [sorted.filter(index => index < target), sorted.filter(index => index > target)]
  before.toReversed().forEach((index, moved) => move(index, target - moved))
  const start = target + (before.length > 0 ? 1 : 0)
  behind.forEach((index, moved) => move(index, start + moved))
}
