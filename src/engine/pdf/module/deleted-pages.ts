import {
  arrayAsString,
  decodePDFRawStream,
  PDFArray,
  PDFDict,
  type PDFDocument,
  PDFName,
  type PDFObject,
  type PDFPage,
  PDFRawStream,
  PDFRef,
} from '@cantoo/pdf-lib'
import { groupBy } from '../../common/base/groups'
import { lazy } from '../../common/base/lazy'
import { forgetHeadings } from './forget-headings'
import { removeFromForm } from './remove-from-form'
import { forgetSpokenTexts } from './spoken-texts'

const key = (name: string): PDFName => PDFName.of(name)

/**
 * Deletes pages that were removed from the page tree, and everything in the file that still refers to their content.
 * `keptPages` are the remaining pages.
 */
export function deletePages(raw: PDFDocument, gone: readonly PDFPage[], keptPages: readonly PDFPage[]): void {
  if (gone.length === 0) return
  for (const kind of ['XObject', 'Pattern']) forgetResources(raw, kind, gone, keptPages)
  // Copied pages can share their annotations, and a page can be listed twice.
  const keptRefs = new Set([...keptPages.map(({ ref }) => ref), ...keptPages.flatMap(annotationsOf)])
  const refs = new Set(gone.map(({ ref }) => ref).filter(ref => !keptRefs.has(ref)))
  forgetSpokenTexts(raw, refs)
  forgetHeadings(raw, refs)
  const annotations = gone.flatMap(annotationsOf).filter(ref => !keptRefs.has(ref))
  removeFromForm(raw, new Set(annotations.map(({ objectNumber }) => objectNumber)))
  for (const ref of [...annotations, ...refs]) raw.context.delete(ref)
}

const annotationsOf = ({ node }: PDFPage): readonly PDFRef[] =>
  (node.Annots()?.asArray() ?? []).filter(entry => entry instanceof PDFRef)

function resourcesOf({ node }: PDFPage, kind: string): PDFDict | undefined {
  const found = node.Resources()?.lookup(key(kind))
  return found instanceof PDFDict ? found : undefined
}

/**
 * Removes resources that only deleted pages used from the lists of the remaining pages, because pages can share such a
 * list.
 */
function forgetResources(
  raw: PDFDocument,
  kind: string,
  gone: readonly PDFPage[],
  keptPages: readonly PDFPage[],
): void {
  const shown = new Set<PDFObject>(gone.flatMap(page => resourcesOf(page, kind)?.values() ?? []))
  if (shown.size === 0) return
  const users = groupBy(keptPages, page => resourcesOf(page, kind))
  const usedByForms = lazy(() => namesIn(formsWithoutResources(raw)))
  for (const [list, pages] of users) {
    if (!list?.values().some(value => shown.has(value))) continue
    const used = [usedByForms(), namesIn(pages.flatMap(contentsOf))]
    for (const [name, value] of list.entries()) {
      if (shown.has(value) && used.every(names => names?.has(name) === false)) list.delete(name)
    }
  }
}

function contentsOf({ node }: PDFPage): readonly PDFObject[] {
  const contents = node.lookup(key('Contents'))
  if (!contents) return []
  return contents instanceof PDFArray ? contents.asArray().flatMap(part => node.context.lookup(part) ?? []) : [contents]
}

/** Returns the forms and patterns without resources of their own. They use those of the page that draws them. */
const formsWithoutResources = ({ context }: PDFDocument): readonly PDFObject[] =>
  context.enumerateIndirectObjects().flatMap(([, object]) => {
    if (!(object instanceof PDFRawStream) || object.dict.has(key('Resources'))) return []
    return object.dict.lookup(key('Subtype')) === key('Form') || object.dict.has(key('PatternType')) ? object : []
  })

const nameInContent = /\/([^\s\0()<>[\]{}/%]+)/g

/**
 * Returns all names in the content streams, including text that only looks like a name. Returns undefined if a stream
 * can't be read, because it may use any name.
 */
function namesIn(streams: readonly PDFObject[]): ReadonlySet<PDFName> | undefined {
  const names = new Set<string>()
  try {
    for (const stream of streams) {
      if (!(stream instanceof PDFRawStream)) continue
      const content = arrayAsString(decodePDFRawStream(stream).decode())
      for (const [, name = ''] of content.matchAll(nameInContent)) names.add(name)
    }
  } catch {
    return undefined
  }
  return new Set(Array.from(names, key))
}
