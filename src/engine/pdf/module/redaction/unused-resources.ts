import { type PDFDict, type PDFDocument, PDFName, type PDFObject } from '@cantoo/pdf-lib'
import { isDictionary } from '../annotation-values'
import { type ResourceHolder, resourceHolders } from './resource-holders'

/** Types of resources that can contain pictures or words. */
const kinds = ['XObject', 'Pattern', 'ExtGState', 'Font'] as const
const nameInContent = /\/([^\s\0()<>[\]{}/%]+)/g

/**
 * Removes resources of redacted pages from the lists of other pages that don't use them. Many programs write a single
 * list for all pages, so it still contains what a page has lost.
 */
export function forgetUnused(raw: PDFDocument, lost: ReadonlySet<PDFObject>): void {
  const usedNames = new Map<PDFDict, Set<PDFName>>()
  const usedAnywhere = new Set<PDFName>()
  for (const holder of resourceHolders(raw)) {
    const { resources } = holder
    if (!resources) for (const name of namesIn(holder)) usedAnywhere.add(name)
    for (const kind of resources ? kinds : []) {
      const list = resources?.lookup(PDFName.of(kind))
      if (!isDictionary(list)) continue
      const used = usedNames.get(list) ?? new Set()
      if (!usedNames.has(list) && !list.values().some(entry => lost.has(entry))) continue
      usedNames.set(list, used)
      for (const name of namesIn(holder)) used.add(name)
    }
  }
  for (const [list, used] of usedNames) {
    for (const [name, entry] of list.entries()) {
      if (lost.has(entry) && !used.has(name) && !usedAnywhere.has(name)) list.delete(name)
    }
  }
}

const namesIn = ({ contents }: ResourceHolder): readonly PDFName[] =>
  contents.flatMap(content => Array.from(content.matchAll(nameInContent), ([, name = '']) => PDFName.of(name)))
