/** Pages that come, go and change places. All of this runs inside of the caller's action. */
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import { PdfFilePage } from '../file/pdf-file'
import type { ModulePage } from '../module/rendering-module'
import { blurActiveObject } from './active-object'
import { PdfDFH } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'
import { CPdfPage } from './pdf-page'

const isPage = (object: RegisteredObject): object is CPdfPage => object instanceof CPdfPage

/** The pages of a document in their order. What shows them follows at the end of the action. */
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

/** What is not said of a new page is that of the one before it. */
type NewPage = Partial<Pick<ModulePage, 'W' | 'H' | 'Dpi' | 'Rotate'>>

/** A blank page, behind all others unless an index is given. */
export function addPage(document: CPdfDocument, index = -1, info: NewPage = {}): CPdfPage {
  const { pages } = document
  // The cursor would stay where it was, on another page.
  blurActiveObject(document)
  const position = index < 0 ? pages.length : Math.min(index, pages.length)
  const { width, height } = pages[Math.max(position - 1, 0)] ?? sizeOfA4
  const { W = width, H = height, Dpi = pointsPerInch, Rotate = 0 } = info
  const page = objectRegistry.whileNotReading(() => new CPdfPage(new PdfFilePage({ W, H, Dpi, Rotate })))
  pageList.insert(document, position, [page])
  return page
}

const sizeOfA4 = { width: 595, height: 842 }

/** Undefined for the last page that is left, which stays. What stands on the page comes back with it. */
export function removePage(document: CPdfDocument, index: number): CPdfPage | undefined {
  blurActiveObject(document)
  if (document.pages.length <= 1) return undefined
  document.file?.clearSelection()
  return pageList.remove(document, Number.isInteger(index) && index > 0 ? index : 0)[0]
}

/** Those from before the target end with the last of them there, those from behind it begin there. All keep their order. */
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
  blurActiveObject(document)
  before.toReversed().forEach((index, moved) => move(index, target - moved))
  const start = target + (before.length > 0 ? 1 : 0)
  behind.forEach((index, moved) => move(index, start + moved))
}
