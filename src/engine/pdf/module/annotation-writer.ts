/*
 * Turns annotation records into entries of a PDF file while it is being saved. Registering hands
 * the saving code one handler for the codes of `PdfAnnotationType`; the handler decodes a record
 * and brings the annotation's dictionary into line with it, adding a dictionary to the page if the
 * object doesn't exist yet. The values go through the table from `fileKeys`, which reading uses
 * too, so a change to that table affects both directions. Old texts are compared before the table
 * is written, and leftovers are removed afterwards.
 */
import { PDFArray, type PDFDict, type PDFDocument, PDFName, PDFNumber, type PDFRef } from '@cantoo/pdf-lib'
import { decodeBase64 } from '../../common/base/base64'
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { AnnotationInfo } from '../annotations/annotation-info'
import { draftOf, fileKeys, valueOf } from '../annotations/annotation-keys'
import { flagsOf, metaOfInfo, readAnnotationRecord } from '../annotations/annotation-record'
import { withBorderColor } from '../annotations/text-appearance'
import { annotationForms, asText, fileText, isDictionary, rectToFile, shownBoxOf } from './annotation-values'
import { drawingKey, metaKey } from './annotations-info'
import { cornersOfStamp } from '../annotations/moved-picture'
import { refOf } from './new-refs'
import { pagesOf } from './page-tree'
import { PdfAnnotationType } from './pdf-codes'
import { forgetPrivateEntries } from './private-entries'
import { addContent, findObject, registerRecordReader } from './save-file'
import { turnPicture } from './stamp-picture'

const key = (name: string): PDFName => PDFName.of(name)

/** Registers the code with which saving writes annotations. */
export function registerAnnotationWriter(): void {
  registerRecordReader(Object.values(PdfAnnotationType), {
    async apply(raw, record, appearance) {
      const info = readAnnotationRecord(record)
      if (info) await writeAnnotation(raw, info, appearance)
    },
    toInfo: (record: BinaryStreamReader) => readAnnotationRecord(record),
  })
}

/** Writes an annotation. If it exists in the file, it is changed there, so that unknown keys are kept. */
async function writeAnnotation(raw: PDFDocument, info: AnnotationInfo, appearance: Uint8Array): Promise<void> {
  const { type, page: index, AP, RefTo, StateModel, State, props } = info
  const page = pagesOf(raw)[index]
  // A page index that the file doesn't have leaves the file unchanged.
  if (!page) return
  const { context } = raw
  const box = shownBoxOf(page)
  const dictionary = findObject(raw, AP.i) ?? addAnnotation(raw, page.node, refOf(raw, AP.i), type)
  const set = (name: string, value: Parameters<PDFDict['set']>[1]): void => dictionary.set(key(name), value)

  set('Rect', rectToFile(context, props.rect ?? [], box))
  set('F', PDFNumber.of(flagsOf(props)))
  // This must be compared before the loop below replaces values. A missing text counts as empty,
  // so it equals an empty comment.
  const isTextNew = (asText(dictionary.lookup(key('Contents'))) ?? '') !== (props.comment.text ?? '')
  const otherTexts = ['RC', 'Subj'].map(key).filter(name => dictionary.has(name))
  const draft = draftOf(props)
  // Several rows can share a key. If an earlier row has written it, a later row without a value
  // must not delete it again.
  const written = new Set<string>()
  for (const row of fileKeys(type)) {
    const name = row.key!
    const value = valueOf(draft, row)
    if (value !== undefined) {
      set(name, annotationForms[row.form].write(value as never, { context, dictionary, box }))
      written.add(name)
    } else if (!written.has(name)) dictionary.delete(key(name))
  }
  // This comes after the loop, because it replaces the `DA` that the loop can have written.
  if (type === PdfAnnotationType.FreeText && props.strokeColor?.length) {
    set('DA', fileText(withBorderColor(props.defaultAppearance ?? '', props.strokeColor)))
  }
  const popup = dictionary.lookup(key('Popup'))
  const isRewritten = isTextNew || otherTexts.some(name => !dictionary.has(name))
  // `RC` and `Subj` count as changed if they were there before the loop and are gone now.
  if (isRewritten) for (const holder of [dictionary, popup].filter(isDictionary)) forgetPrivateEntries(holder)
  // The window of a comment can repeat its old texts. It shows those of the comment anyway.
  if (isDictionary(popup)) for (const name of ['Contents', 'RC', 'Subj']) popup.delete(key(name))
  // The old border would have priority over the new one.
  if (written.has('BS')) dictionary.delete(key('Border'))
  // The drawing is kept out of the JSON text and gets a compressed stream of its own.
  const { stored, ...meta } = metaOfInfo(info)
  set(metaKey, fileText(JSON.stringify(meta)))
  const drawing = stored === undefined ? undefined : decodeBase64(stored)
  if (drawing) set(drawingKey, context.register(context.flateStream(drawing)))
  else dictionary.delete(key(drawingKey))
  // Without a parent in the record, an `IRT` that the file already has stays as it is.
  if (RefTo !== undefined) {
    set('IRT', refOf(raw, RefTo))
    set('RT', key('R'))
  }
  if (StateModel !== undefined) {
    set('StateModel', fileText(StateModel))
    set('State', fileText(State ?? ''))
  }
  // The new appearance is a single picture, so `AS`, which chooses between several, has to go.
  // Without a new appearance, the old one stays, and that of a stamp is fitted to its corners.
  if (appearance.length > 0) {
    set('AP', context.obj({ N: await addContent(raw, appearance) }))
    dictionary.delete(key('AS'))
  } else if (type === PdfAnnotationType.Stamp) turnPicture(raw, dictionary, cornersOfStamp(props), box)
}

/** Adds a new annotation to a page and returns its dictionary. */
export function addAnnotation(raw: PDFDocument, page: PDFDict, ref: PDFRef, type: PdfAnnotationType): PDFDict {
  const { context } = raw
  const Subtype = Object.entries(PdfAnnotationType).find(([, code]) => code === type)?.[0] ?? 'Text'
  const dictionary = context.obj({ Type: 'Annot', Subtype })
  context.assign(ref, dictionary)
  const known = page.lookup(key('Annots'))
  const list = PDFArray.withContext(context)
  // The entries are copied to a new array, so that an array to which other objects refer stays
  // unchanged. This also covers pages without annotations.
  for (const entry of known instanceof PDFArray ? known.asArray() : []) list.push(entry)
  list.push(ref)
  page.set(key('Annots'), list)
  return dictionary
}
