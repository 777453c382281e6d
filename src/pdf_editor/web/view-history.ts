import { readStored, store } from './device-storage'

const STORAGE_NAME = 'pdf-view-history'
const MAX_DOCUMENTS = 20

/** Where the user was in a document. */
export interface ViewPlace {
  page: number
  /** 1 shows the page in its real size. */
  zoom: number
  /** What stands in the upper left corner, in the page's own units. */
  left: number
  top: number
}

type Entry = ViewPlace & { document: string }

/** The place in a document when it was last open, if it is among the last ones. */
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
