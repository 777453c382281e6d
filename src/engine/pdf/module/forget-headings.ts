/*
 * Walks the outline tree from the catalog depth first and drops entries whose page is among the
 * deleted ones. Each level is listed in full, then its children are pruned, and only then are the
 * remaining siblings linked anew. A parent's count can therefore build on counts that its children
 * have already updated.
 */
import { type PDFDict, type PDFDocument, PDFName, PDFNumber, type PDFObject, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'
import { Destinations } from './destinations'

const key = (name: string): PDFName => PDFName.of(name)
const deepestLevel = 32

/** Removes headings of deleted pages from the outline of a file, unless there are remaining headings below them. */
export function forgetHeadings(raw: PDFDocument, gone: ReadonlySet<PDFRef>): void {
  const destinations = new Destinations(raw)
  // Shared by all levels, so a circular chain ends and an entry reached twice stays with the
  // parent that listed it first.
  const seen = new Set<PDFRef>()
  const find = (ref: PDFObject | undefined): PDFDict | undefined => {
    const entry = raw.context.lookup(ref)
    return isDictionary(entry) ? entry : undefined
  }
  const entriesOf = (parent: PDFDict): readonly PDFRef[] => {
    const entries: PDFRef[] = []
    for (
      let next = parent.get(key('First'));
      next instanceof PDFRef && !seen.has(next);
      next = find(next)?.get(key('Next'))
    ) {
      seen.add(next)
      entries.push(next)
    }
    return entries
  }
  /** Removes entries of deleted pages below `parent`. Returns whether any other entries are left. */
  const prune = (parent: PDFDict, depth: number): boolean => {
    const entries = entriesOf(parent)
    const keptEntries = entries.filter(ref => {
      const entry = find(ref)
      // Remaining children keep an entry even if its own page is gone. At the deepest level, only
      // its own page decides.
      if (entry && depth < deepestLevel && prune(entry, depth + 1)) return true
      const page = destinations.pageOf(entry)
      // Entries without a known page stay.
      return !page || !gone.has(page)
    })
    if (keptEntries.length < entries.length) link(parent, keptEntries)
    return keptEntries.length > 0
  }
  const link = (parent: PDFDict, keptEntries: readonly PDFRef[]): void => {
    put(parent, 'First', keptEntries[0])
    put(parent, 'Last', keptEntries.at(-1))
    // `countOf` reads the old count of `parent` for its sign before `put` replaces it.
    put(parent, 'Count', keptEntries.length > 0 ? countOf(parent, keptEntries.map(find)) : undefined)
    keptEntries.map(find).forEach((entry, index) => {
      put(entry, 'Prev', keptEntries[index - 1])
      put(entry, 'Next', keptEntries[index + 1])
    })
  }
  const outline = find(raw.catalog.get(key('Outlines')))
  if (outline) prune(outline, 0)
}

/**
 * An undefined value deletes the key, so the first sibling loses `Prev` and the last one `Next`.
 */
function put(entry: PDFDict | undefined, name: string, value: PDFObject | undefined): void {
  if (value) entry?.set(key(name), value)
  else entry?.delete(key(name))
}

const numberOf = (entry: PDFDict | undefined): number => {
  const count = entry?.lookup(key('Count'))
  return count instanceof PDFNumber ? count.asNumber() : 0
}

/** Returns the number of visible entries below an open entry, or its negative for a closed one. */
function countOf(parent: PDFDict, entries: readonly (PDFDict | undefined)[]): PDFNumber {
  // Closed entries count only themselves: children with counts 2, -4 and none give 3 + 2 = 5, or
  // -5 below a closed parent.
  const count = entries.reduce((sum, entry) => sum + 1 + Math.max(numberOf(entry), 0), 0)
  return PDFNumber.of(numberOf(parent) < 0 ? -count : count)
}
