/** Pages on their way from one file to another. */
import { type PDFDict, type PDFDocument, PDFName, PDFPage, PDFPageLeaf } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'
import { Destinations } from './destinations'
import { detachFields, joinForm } from './merged-form'
import { ObjectCopier } from './object-copier'
import { appendPages, setPages, ungroupPages } from './page-tree'
import { loadRawFile } from './raw-objects'

type Bytes = Uint8Array<ArrayBuffer>

const write = async (raw: PDFDocument): Promise<Bytes> =>
  new Uint8Array(await raw.save({ updateFieldAppearances: false }))

const annotationsOf = (page: PDFPageLeaf): readonly PDFDict[] =>
  (page.Annots()?.asArray() ?? []).map(entry => page.context.lookup(entry)).filter(isDictionary)

/** What a file has beside its pages and its form stays behind. */
const takenAlong: ReadonlySet<string> = new Set(['Type', 'Pages', 'AcroForm'])

/** A file of these pages alone, without protection. Objects that nothing leads to are still in it. */
export async function extractPages(bytes: Bytes, password: string, indexes: readonly number[]): Promise<Bytes> {
  const raw = await loadRawFile(bytes, password)
  const { catalog, context } = raw
  const before = ungroupPages(raw)
  const pages = indexes.flatMap(index => before[index] ?? [])
  const destinations = new Destinations(raw)
  for (const link of pages.flatMap(({ node }) => annotationsOf(node))) destinations.spellOut(link)
  for (const name of catalog.keys()) if (!takenAlong.has(name.decodeText())) catalog.delete(name)
  delete context.trailerInfo.Info
  detachFields(raw)
  setPages(raw, before, pages)
  return write(raw)
}

/**
 * The first file with all pages of the second one behind its own, without protection. Its own objects keep their numbers, and with
 * `isAppended` all its bytes stay as they are.
 */
export async function mergePages(bytes: Bytes, password: string, added: Bytes, isAppended: boolean): Promise<Bytes> {
  const [raw, other] = [await loadRawFile(bytes, password, isAppended), await loadRawFile(added, '')]
  const copier = new ObjectCopier(other.context, raw.context)
  const others = ungroupPages(other)
  detachFields(other)
  for (const { node } of others) forgetGroups(node)
  const pages = others.flatMap(({ ref }) => {
    const copy = copier.copy(ref)
    const node = raw.context.lookup(copy)
    return node instanceof PDFPageLeaf ? PDFPage.of(node, copy, raw) : []
  })
  joinForm(raw, other, copier)
  appendPages(raw, pages)
  return write(raw)
}

/** Their numbers mean something else in another file. */
function forgetGroups(page: PDFPageLeaf): void {
  page.delete(PDFName.of('Parent'))
  page.delete(PDFName.of('StructParents'))
  for (const annotation of annotationsOf(page)) annotation.delete(PDFName.of('StructParent'))
}
