import { decodePDFRawStream, PDFArray, type PDFDict, PDFName, PDFNumber, PDFRawStream, PDFRef } from '@cantoo/pdf-lib'
import { encodeBase64 } from '../../common/base/base64'
import type { AnnotationInfo } from '../annotations/annotation-info'
import { draftOf, fileKeys, propsOf, setValue } from '../annotations/annotation-keys'
import { CPdfAnnotationProps, CPdfBorder } from '../annotations/annotation-props'
import { displayOfFlags, otherFlags, readMeta, type AnnotationMeta } from '../annotations/annotation-record'
import { annotationForms, asName, asNumbers, rectOf, shownBoxOf, asText } from './annotation-values'
import { PdfAnnotationType, PdfBorderStyle } from './pdf-codes'
import type { RawObjects } from './raw-objects'
import { quadOfRect } from './redaction/mark-hits'
import type { PointRect } from './rendering-module'
import { innerQuadOf, pictureOf } from './stamp-picture'

const key = (name: string): PDFName => PDFName.of(name)

/** Annotation types by their subtype in the file. */
const types: ReadonlyMap<string, PdfAnnotationType> = new Map([
  ...Object.entries(PdfAnnotationType),
  ['3D', PdfAnnotationType.ThreeD],
])

/**
 * Returns the annotations of a file, without form fields and links. Annotations that are not separate objects can't be
 * changed, so they are left to the pages, which show them.
 */
export function readAnnotationInfos(objects: RawObjects): readonly AnnotationInfo[] {
  const boxes = objects.document.getPages().map(shownBoxOf)
  return objects.annotations.flatMap(({ page, objectNumber, dictionary, isDirect }) => {
    const box = boxes[page]
    return box && !isDirect ? (readAnnotation(dictionary, page, objectNumber, box) ?? []) : []
  })
}

function readAnnotation(
  dictionary: PDFDict,
  page: number,
  objectNumber: number,
  box: PointRect,
): AnnotationInfo | undefined {
  const type = types.get(asName(dictionary.lookup(key('Subtype'))) ?? '')
  const { Link, Widget } = PdfAnnotationType
  const rect = rectOf(dictionary.lookup(key('Rect')), box)
  if (type === undefined || type === Link || type === Widget || !rect) return undefined
  const flagBits = dictionary.lookup(key('F'))
  const flags = flagBits instanceof PDFNumber ? flagBits.asNumber() : 0
  const draft = draftOf(
    new CPdfAnnotationProps({ type, rect, display: displayOfFlags(flags), flags: otherFlags(flags) }),
  )
  const valuePlace = { context: dictionary.context, dictionary, box }
  for (const row of fileKeys(type)) {
    const value = dictionary.lookup(key(row.key!))
    const fieldValue = value && annotationForms[row.form].read(value, valuePlace)
    setValue(draft, row, row.field === 'utcTime' && typeof fieldValue === 'number' ? String(fieldValue) : fieldValue)
  }
  draft.props.border ??= oldBorder(dictionary)
  if (type === PdfAnnotationType.Stamp) draft.props.innerQuad = innerQuadOf(dictionary, box)
  // Without corners, highlights and redaction marks fill their rectangle. Lines in a high rectangle would hide its text.
  if ((type === PdfAnnotationType.Highlight || type === PdfAnnotationType.Redact) && !draft.props.quads?.length) {
    const [left, top, right, bottom] = rect
    draft.props.quads = [quadOfRect({ left, top, right, bottom })]
  }
  draft.comment.objectNumber = objectNumber
  const meta: Partial<AnnotationMeta> = metaOf(dictionary) ?? {}
  if (typeof meta.userId === 'string') draft.comment.userId = meta.userId
  const [parent, popup] = [dictionary.get(key('IRT')), dictionary.get(key('Popup'))]
  return {
    type,
    page,
    AP: { i: objectNumber },
    props: propsOf(draft),
    stored: storedDrawing(meta, rect),
    RefTo: parent instanceof PDFRef ? parent.objectNumber : undefined,
    hasPicture: pictureOf(dictionary) !== undefined,
    Popup: popup instanceof PDFRef ? popup.objectNumber : undefined,
    StateModel: asText(dictionary.lookup(key('StateModel'))),
    State: asText(dictionary.lookup(key('State'))),
  }
}

/**
 * Reads a border in the older format: two radii, the width, and optionally dashes. Returns undefined if there is none.
 */
function oldBorder(dictionary: PDFDict): Readonly<CPdfBorder> | undefined {
  const border = dictionary.lookup(key('Border'))
  const [width, dashes] = border instanceof PDFArray && border.size() > 2 ? [border.lookup(2), border.lookup(3)] : []
  if (!(width instanceof PDFNumber)) return undefined
  const dashLengths = asNumbers(dashes)
  const dashed = dashLengths?.length ? { style: PdfBorderStyle.Dashed, dashes: dashLengths } : {}
  return new CPdfBorder({ width: width.asNumber(), ...dashed }).share()
}

/** Key of the data that only this editor uses, as JSON text. */
export const metaKey = 'EditorMeta'

/** Key of the drawing that a stamp represents, as a stream. Older files have it in the data at `metaKey`. */
export const drawingKey = 'EditorDrawing'

function metaOf(dictionary: PDFDict): AnnotationMeta | undefined {
  const meta = readMeta(asText(dictionary.lookup(key(metaKey))) ?? '')
  const drawing = dictionary.lookup(key(drawingKey))
  if (!meta || !(drawing instanceof PDFRawStream)) return meta
  try {
    return { ...meta, stored: encodeBase64(decodePDFRawStream(drawing).decode()) }
  } catch {
    // The stamp still has its picture.
    return meta
  }
}

/** Largest distance between equal positions, in points. Other programs round them. */
const samePlace = 0.1

/**
 * Returns the drawing that is saved in a stamp. Undefined if there is none, or if another program has moved the stamp.
 */
function storedDrawing({ stored, rect: before }: Partial<AnnotationMeta>, rect: readonly number[]): string | undefined {
  const isThere = rect.every((length, side) => Math.abs(length - Number(before?.[side])) < samePlace)
  return typeof stored === 'string' && isThere ? stored : undefined
}
