/** Pages on their way from one file to another. */
import { PDFDict, type PDFDocument, PDFName, PDFPage, PDFPageLeaf } from '@cantoo/pdf-lib'
import { detachFields, joinForm } from './merged-form'
import { ObjectCopier } from './object-copier'
import { setPages, ungroupPages } from './page-tree'
import { loadRawFile } from './raw-objects'

type Bytes = Uint8Array<ArrayBuffer>

const write = async (raw: PDFDocument): Promise<Bytes> =>
  new Uint8Array(await raw.save({ updateFieldAppearances: false }))

/** What a file has beside its pages and its form stays behind. */
const takenAlong: ReadonlySet<string> = new Set(['Type', 'Pages', 'AcroForm'])

/** A file of these pages alone, without protection. Objects that nothing leads to are still in it. */
export async function extractPages(bytes: Bytes, password: string, indexes: readonly number[]): Promise<Bytes> {
  const raw = await loadRawFile(bytes, password)
  const { catalog, context } = raw
  for (const name of catalog.keys()) if (!takenAlong.has(name.decodeText())) catalog.delete(name)
  delete context.trailerInfo.Info
  const before = ungroupPages(raw)
  detachFields(raw)
  setPages(
    raw,
    before,
    indexes.flatMap(index => before[index] ?? []),
  )
  return write(raw)
}

/** The first file with all pages of the second one behind its own, without protection. Its own objects keep their numbers. */
export async function mergePages(bytes: Bytes, password: string, added: Bytes): Promise<Bytes> {
  const [raw, other] = [await loadRawFile(bytes, password), await loadRawFile(added, '')]
  const copier = new ObjectCopier(other.context, raw.context)
  const before = ungroupPages(raw)
  const others = ungroupPages(other)
  detachFields(other)
  for (const { node } of others) forgetGroups(node)
  const pages = others.flatMap(({ ref }) => {
    const copy = copier.copy(ref)
    const node = raw.context.lookup(copy)
    return node instanceof PDFPageLeaf ? PDFPage.of(node, copy, raw) : []
  })
  joinForm(raw, other, copier)
  setPages(raw, before, [...before, ...pages])
  return write(raw)
}

/** Their numbers mean something else in another file. */
function forgetGroups(page: PDFPageLeaf): void {
  page.delete(PDFName.of('Parent'))
  page.delete(PDFName.of('StructParents'))
  for (const entry of page.Annots()?.asArray() ?? []) {
    const annotation = page.context.lookup(entry)
    if (annotation instanceof PDFDict) annotation.delete(PDFName.of('StructParent'))
  }
}
