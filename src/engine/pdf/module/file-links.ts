/** Reads where the links and the outline of a file lead. */
import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { ModuleHeap } from './module-heap'
import {
  mostLinks,
  pointOnPage,
  type PdfDestination,
  type PdfLink,
  type PdfOutlineEntry,
  type PointRect,
} from './rendering-module'

/** An open file in the module that reads it. */
export interface OpenFile {
  readonly module: WrappedPdfiumModule
  readonly heap: ModuleHeap
  readonly handle: number
  readonly pageCount: number
  /** Returns the visible part of a page in the page's own coordinates, with y upwards. */
  shownBox(page: number): PointRect
}

const ActionKind = { GoTo: 1, Address: 3 } as const
/**
 * Views that contain a position, by their number in the WebAssembly module, with the indexes of x and y in their list
 * of numbers. -1 means that the view has no such number.
 */
const namedPlaces: Readonly<Record<number, readonly [x: number, y: number]>> = {
  1: [0, 1],
  3: [-1, 0],
  4: [0, -1],
  5: [0, 3],
  7: [-1, 0],
  8: [0, -1],
}
const mostNumbers = 4

function readDestination(file: OpenFile, destination: number): PdfDestination | undefined {
  const { module, heap, handle, pageCount } = file
  const page = destination ? module.FPDFDest_GetDestPageIndex(handle, destination) : -1
  if (!(page >= 0 && page < pageCount)) return undefined
  return heap.using(4 * (mostNumbers + 1), at => {
    const view = module.FPDFDest_GetView(destination, at + 4 * mostNumbers, at)
    const count = heap.ints(at + 4 * mostNumbers, 1)[0]!
    const numbers = [...heap.floats(at, mostNumbers)].slice(0, count)
    const [atX = -1, atY = -1] = namedPlaces[view] ?? []
    const [hasX, hasY] = givenSides(file, destination)
    const [x, y] = [hasX ? numbers[atX] : undefined, hasY ? numbers[atY] : undefined]
    const point = pointOnPage(file.shownBox(page), { x: x ?? 0, y: y ?? 0 })
    return { page, x: x === undefined ? undefined : point.x, y: y === undefined ? undefined : point.y }
  })
}

/**
 * Returns whether a destination contains x and y. The WebAssembly module reports missing values as 0. Both results are
 * true for views that don't have the form "point and zoom".
 */
function givenSides({ module, heap }: OpenFile, destination: number): readonly [hasX: boolean, hasY: boolean] {
  return heap.using(24, at => {
    const [hasZoom, x, y, zoom] = [at + 8, at + 12, at + 16, at + 20]
    const isPoint = module.FPDFDest_GetLocationInPage(destination, at, at + 4, hasZoom, x, y, zoom)
    const [hasX = 0, hasY = 0] = heap.ints(at, 2)
    return [!isPoint || hasX !== 0, !isPoint || hasY !== 0]
  })
}

/** Returns the links of a loaded page that lead to an address or to a place in the same file. */
export function readLinks(file: OpenFile, page: number, pageHandle: number): readonly PdfLink[] {
  const { module, heap, handle } = file
  const box = file.shownBox(page)
  const links: PdfLink[] = []
  heap.using(24, at => {
    while (links.length < mostLinks && module.FPDFLink_Enumerate(pageHandle, at, at + 4)) {
      const link = heap.ints(at + 4, 1)[0]!
      if (!module.FPDFLink_GetAnnotRect(link, at + 8)) continue
      const [left = 0, top = 0, right = 0, bottom = 0] = heap.floats(at + 8, 4)
      const corner = pointOnPage(box, { x: Math.min(left, right), y: Math.max(top, bottom) })
      const opposite = pointOnPage(box, { x: Math.max(left, right), y: Math.min(top, bottom) })
      const action = module.FPDFLink_GetAction(link)
      const kind = action ? module.FPDFAction_GetType(action) : ActionKind.GoTo
      const address =
        kind === ActionKind.Address
          ? heap.readText((at, length) => module.FPDFAction_GetURIPath(handle, action, at, length), 'utf-8')
          : undefined
      const destination =
        kind === ActionKind.GoTo ? readDestination(file, module.FPDFLink_GetDest(handle, link)) : undefined
      if (!address && !destination) continue
      links.push({ left: corner.x, top: corner.y, right: opposite.x, bottom: opposite.y, address, destination })
    }
  })
  return links
}

const mostEntries = 20_000
const deepestLevel = 32

/** Returns the outline entries in reading order. In a circular outline, each entry is read only once. */
export function readOutline(file: OpenFile): readonly PdfOutlineEntry[] {
  const { module, heap, handle } = file
  const entries: PdfOutlineEntry[] = []
  const seen = new Set<number>()
  const readLevel = (parent: number, level: number): void => {
    let mark = module.FPDFBookmark_GetFirstChild(handle, parent)
    while (mark && !seen.has(mark) && entries.length < mostEntries) {
      seen.add(mark)
      const current = mark
      const title = heap.readText((at, length) => module.FPDFBookmark_GetTitle(current, at, length), 'utf-16le')
      entries.push({ title, level, destination: readDestination(file, module.FPDFBookmark_GetDest(handle, mark)) })
      if (level + 1 < deepestLevel) readLevel(mark, level + 1)
      mark = module.FPDFBookmark_GetNextSibling(handle, mark)
    }
  }
  readLevel(0, 0)
  return entries
}
