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
import { forgetHeadings } from './forget-headings'
import { removeFromForm } from './remove-from-form'
import { forgetSpokenTexts } from './spoken-texts'

const key = (name: string): PDFName => PDFName.of(name)

/** Takes away pages that are in no list any more, and all that would still lead to what they showed. */
export function deletePages(raw: PDFDocument, gone: readonly PDFPage[], kept: readonly PDFPage[]): void {
  if (gone.length === 0) return
  for (const kind of ['XObject', 'Pattern']) forgetResources(raw, kind, gone, kept)
  const refs = new Set(gone.map(({ ref }) => ref))
  forgetSpokenTexts(raw, refs)
  forgetHeadings(raw, refs)
  const annotations = gone
    .flatMap(({ node }) => node.Annots()?.asArray() ?? [])
    .filter(entry => entry instanceof PDFRef)
  removeFromForm(raw, new Set(annotations.map(({ objectNumber }) => objectNumber)))
  for (const ref of [...annotations, ...refs]) raw.context.delete(ref)
}

function resourcesOf({ node }: PDFPage, kind: string): PDFDict | undefined {
  const found = node.Resources()?.lookup(key(kind))
  return found instanceof PDFDict ? found : undefined
}

/** Pages can share a list of pictures. What only deleted pages showed leaves it. */
function forgetResources(raw: PDFDocument, kind: string, gone: readonly PDFPage[], kept: readonly PDFPage[]): void {
  const shown = new Set<PDFObject>(gone.flatMap(page => resourcesOf(page, kind)?.values() ?? []))
  if (shown.size === 0) return
  const users = new Map<PDFDict, PDFPage[]>()
  for (const page of kept) {
    const list = resourcesOf(page, kind)
    if (list?.values().some(value => shown.has(value))) users.set(list, [...(users.get(list) ?? []), page])
  }
  if (users.size === 0) return
  const usedByForms = namesIn(formsWithoutResources(raw))
  for (const [list, pages] of users) {
    const used = namesIn(pages.flatMap(contentsOf))
    for (const [name, value] of list.entries()) {
      if (shown.has(value) && !used.has(name) && !usedByForms.has(name)) list.delete(name)
    }
  }
}

function contentsOf({ node }: PDFPage): readonly PDFObject[] {
  const contents = node.lookup(key('Contents'))
  if (!contents) return []
  return contents instanceof PDFArray ? contents.asArray().flatMap(part => node.context.lookup(part) ?? []) : [contents]
}

/** They draw with what their pages have. */
const formsWithoutResources = ({ context }: PDFDocument): readonly PDFObject[] =>
  context.enumerateIndirectObjects().flatMap(([, object]) => {
    if (!(object instanceof PDFRawStream) || object.dict.has(key('Resources'))) return []
    return object.dict.lookup(key('Subtype')) === key('Form') || object.dict.has(key('PatternType')) ? object : []
  })

const nameInContent = /\/([^\s\0()<>[\]{}/%]+)/g

/** Also what only looks like a name there. */
function namesIn(streams: readonly PDFObject[]): ReadonlySet<PDFName> {
  const names = new Set<string>()
  for (const stream of streams) {
    if (!(stream instanceof PDFRawStream)) continue
    for (const [, name = ''] of arrayAsString(decodePDFRawStream(stream).decode()).matchAll(nameInContent))
      names.add(name)
  }
  return new Set(Array.from(names, key))
}
