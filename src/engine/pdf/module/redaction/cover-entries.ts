import type { PDFDict, PDFDocument, PDFName, PDFObject } from '@cantoo/pdf-lib'
import { lazy } from '../../../common/base/lazy'
import { asText, fileText } from '../annotation-values'
import { hideCovered, type MarkedText, shownTextOf } from './covered-words'

/** Hides covered words in one entry of a dictionary. The arguments after its name are those of `hideCovered`. */
export function coverText(
  holder: PDFDict,
  name: PDFName,
  texts: readonly MarkedText[],
  readTarget?: () => readonly MarkedText[],
): void {
  const before = asText(holder.lookup(name))
  if (before === undefined) return
  const covered = hideCovered(before, texts, readTarget)
  if (covered !== before) holder.set(name, fileText(covered))
}

/** Hides covered words in an entry that describes a page or leads to it. Words that are left on this page stay. */
export type CoverLinked = (holder: PDFDict, name: PDFName, page: PDFObject | undefined) => void

/**
 * Returns a function that hides covered words in entries that belong to a page. `texts` are those of the marked pages.
 * `readPage` returns the text of any other page, and is called once at most for each.
 */
export function coverLinkedWith(
  raw: PDFDocument,
  texts: readonly MarkedText[],
  readPage: (index: number) => string,
): CoverLinked {
  const pages = new Map(
    raw.getPages().map(({ ref }, index) => {
      const marked = texts.filter(({ page }) => page === index)
      return [ref as PDFObject | undefined, { marked, shown: lazy(() => shownTextOf(index, readPage(index))) }]
    }),
  )
  return (holder, name, page) => {
    const { marked = [], shown } = pages.get(page) ?? {}
    coverText(holder, name, marked)
    coverText(holder, name, texts, () => (marked.length > 0 || !shown ? marked : [shown()]))
  }
}
