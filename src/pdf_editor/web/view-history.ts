import { readStored, store } from './device-storage'

const STORAGE_NAME = 'pdf-view-history'
const MAX_DOCUMENTS = 20

/** The position in a document at which the user was reading. */
export interface ViewPlace {
  page: number
  /** Zoom factor. With 1, the page has its real size. */
  zoom: number
  /** Horizontal position at the left edge of the view, in the coordinates of the page. */
  left: number
  /** Vertical position at the top edge of the view, in the coordinates of the page. */
  top: number
}

type Entry = ViewPlace & { document: string }

/**
 * Returns the last position in a document. Returns undefined if the document isn't among those opened most recently.
 */
export function findViewPlace(document: string): ViewPlace | undefined {
  return readEntries().find(entry => entry.document === document)
}

export function rememberViewPlace(document: string, { page, zoom, left, top }: ViewPlace): void {
  const others = readEntries().filter(entry => entry.document !== document)
  store(STORAGE_NAME, [{ document, page, zoom, left, top }, ...others].slice(0, MAX_DOCUMENTS))
}

function readEntries(): Entry[] {
  const stored = readStored(STORAGE_NAME)
  return Array.isArray(stored) ? stored.filter(isEntry) : []
}

function isEntry(value: unknown): value is Entry {
  if (typeof value !== 'object' || !value) return false
  const { document, page, zoom, left, top } = value as Partial<Entry>
  return typeof document === 'string' && [page, zoom, left, top].every(Number.isFinite) && zoom! > 0
}
