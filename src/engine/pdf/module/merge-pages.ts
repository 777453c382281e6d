/** Pages on their way from one file to another. */
import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import { PDFArray, PDFDict, PDFName, type PDFObject } from '@cantoo/pdf-lib'
import { fileText, nameOf, textOf } from './annotation-values'
import type { ModuleHeap } from './module-heap'
import { loadRawFile } from './raw-objects'

type Bytes = Uint8Array<ArrayBuffer>

interface MergingModule {
  readonly module: WrappedPdfiumModule
  readonly heap: ModuleHeap
  /** The file of that number as it would be written. */
  save(handle: number): Bytes
}

const key = (name: string): PDFName => PDFName.of(name)

/** What widgets take from the fields that they belong to. */
const inherited = ['FT', 'Ff', 'V', 'DV', 'DA', 'Q', 'MaxLen', 'Opt', 'I', 'TI', 'AA'] as const
const deepestField = 100

/** A page that leaves its file takes along only itself: fields that others belong to, and windows for remarks, stay behind. */
async function detachPages(bytes: Bytes, password: string): Promise<Bytes> {
  const raw = await loadRawFile(bytes, password)
  for (const { node } of raw.getPages()) {
    const list = node.Annots()
    if (!list) continue
    const kept = PDFArray.withContext(raw.context)
    for (const entry of list.asArray()) {
      const annotation = raw.context.lookup(entry)
      if (!(annotation instanceof PDFDict)) continue
      const subtype = nameOf(annotation.lookup(key('Subtype')))
      if (subtype === 'Popup') continue
      annotation.delete(key('Popup'))
      if (subtype === 'Widget') detachWidget(annotation)
      kept.push(entry)
    }
    node.set(key('Annots'), kept)
  }
  return new Uint8Array(await raw.save({ updateFieldAppearances: false }))
}

function detachWidget(widget: PDFDict): void {
  const names: string[] = []
  const values = new Map<PDFName, PDFObject>()
  let field: PDFObject | undefined = widget
  for (let level = 0; field instanceof PDFDict && level < deepestField; level++) {
    const name = textOf(field.lookup(key('T')))
    if (name !== undefined) names.unshift(name)
    for (const row of inherited) {
      const value = field.get(key(row))
      if (value && !values.has(key(row))) values.set(key(row), value)
    }
    field = field.lookup(key('Parent'))
  }
  for (const [row, value] of values) widget.set(row, value)
  widget.set(key('T'), fileText(names.join('.')))
  widget.delete(key('Parent'))
}

function withFile<Result>(
  { module, heap }: MergingModule,
  bytes: Bytes,
  password: string,
  use: (file: number) => Result,
): Result {
  const at = heap.store(bytes)
  const file = module.FPDF_LoadMemDocument(at, bytes.length, password)
  try {
    if (file === 0) throw new Error('The file with the pages can not be opened')
    return use(file)
  } finally {
    if (file !== 0) module.FPDF_CloseDocument(file)
    heap.free(at)
  }
}

function importPages({ module, heap }: MergingModule, target: number, source: number, pages: readonly number[]): void {
  const isDone = heap.using(4 * pages.length, at => {
    heap.ints(at, pages.length).set(pages)
    return module.FPDF_ImportPagesByIndex(target, source, at, pages.length, module.FPDF_GetPageCount(target))
  })
  if (!isDone) throw new Error('The pages could not be taken over')
}

/** A file of these pages alone, without protection. */
export async function extractPages(
  merging: MergingModule,
  bytes: Bytes,
  password: string,
  pages: readonly number[],
): Promise<Bytes> {
  const detached = await detachPages(bytes, password)
  return withFile(merging, detached, '', source => {
    const target = merging.module.FPDF_CreateNewDocument()
    try {
      importPages(merging, target, source, pages)
      return merging.save(target)
    } finally {
      merging.module.FPDF_CloseDocument(target)
    }
  })
}

/** The first file with all pages of the second one behind its own, without protection. */
export async function mergePages(merging: MergingModule, bytes: Bytes, password: string, added: Bytes): Promise<Bytes> {
  const { module } = merging
  const detached = await detachPages(added, '')
  return withFile(merging, detached, '', source =>
    withFile(merging, bytes, password, target => {
      importPages(merging, target, source, [...Array(module.FPDF_GetPageCount(source)).keys()])
      if (module.EPDF_IsEncrypted(target)) module.EPDF_RemoveEncryption(target)
      return merging.save(target)
    }),
  )
}
