/*
 * Puts annotations into PDF files and reads files back in two ways. `annotate` changes a pdf-lib
 * document in memory, so it must be saved before its bytes can go to the editor or to pdf.js. Both
 * readers work on copies, so one array of bytes can serve them in turn.
 */
import { PDFArray, type PDFDocument, PDFName, type PDFRef, PDFString } from '@cantoo/pdf-lib'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { CDrawingFile } from '../module/drawing-file'
import { realModule } from '../module/pdf-files.test-model'
import { PdfEditor } from '../editor/pdf-editor'
import '../editor/registrations'
import { annotationsOf } from './comment-changes'

/** Adds an annotation to the first page, as other programs write it. Returns its reference. */
export function annotate(file: PDFDocument, Subtype: string, rest: Record<string, unknown> = {}): PDFRef {
  const { context } = file
  const { node } = file.getPage(0)
  // `(Hello)` becomes the PDF string Hello, while a text without parentheses stays as it is and
  // `context.obj` turns it into a PDF name.
  const texts = Object.entries(rest).map(([name, value]) => [
    name,
    typeof value === 'string' && value.startsWith('(') ? PDFString.of(value.slice(1, -1)) : value,
  ])
  // `rest` comes last, so it can replace the default `Rect` and `F`.
  const annotation = { Type: 'Annot', Subtype, Rect: [50, 280, 100, 310], F: 4, ...Object.fromEntries(texts) }
  const ref = context.register(context.obj(annotation as Parameters<typeof context.obj>[0]))
  // A page without annotations has no list yet, so a new one is attached below.
  const list = node.Annots() ?? PDFArray.withContext(context)
  list.push(ref)
  node.set(PDFName.of('Annots'), list)
  return ref
}

export async function openInEditor(bytes: Uint8Array): Promise<PdfEditor> {
  const module = await realModule()
  const editor = new PdfEditor(async () => () => new CDrawingFile(module))
  editor.user = { id: 'u1', name: 'Ann Lee' }
  await editor.openBytes(new Uint8Array(bytes))
  return editor
}

export const allAnnotations = ({ document }: PdfEditor) => document.pages.flatMap(annotationsOf)

/**
 * The cast in `readByOtherLibrary` isn't checked at run time.
 */
interface ReadAnnotation {
  readonly id: string
  readonly subtype: string
  readonly annotationFlags: number
  readonly contentsObj: { readonly str: string }
  readonly titleObj: { readonly str: string }
  readonly color: Iterable<number>
  readonly inReplyTo?: string
  readonly borderStyle: { readonly width: number }
  readonly rect: readonly number[]
  readonly hasAppearance: boolean
  /** Formatted text, or null if the library can't read it. */
  readonly richText?: { readonly str: string } | null
}

/** Returns the annotations of a page as another library reads them. */
export async function readByOtherLibrary(bytes: Uint8Array, page = 1) {
  const loading = getDocument({ data: new Uint8Array(bytes), verbosity: 0 })
  // pdf.js counts pages from 1, unlike `getPage(0)` in `annotate`.
  const found = await (await (await loading.promise).getPage(page)).getAnnotations()
  await loading.destroy()
  return found as readonly ReadAnnotation[]
}
