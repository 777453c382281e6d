import { MemoryStream } from '../../common/base/memory-stream'
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { ChangedObjects } from '../document/page-object'
import type { CPdfDocument } from '../document/pdf-document'
import { PdfContentWriter } from '../module/content-writer'
import { PdfAnnotationType } from '../module/pdf-codes'
import { packContent } from '../module/pdf-content'
import { CPdfAnnotation, isSameLook, keepsPicture } from './annotation'
import { reviewStates, stateModels, type AnnotationInfo } from './annotation-info'
import { CPdfAnnotationProps, type CPdfComment } from './annotation-props'
import { writeAnnotationRecord } from './annotation-record'
import { fileAnnotationsOf } from './file-annotations'

/** As other programs have it: they hide what only says in which state a comment is. */
const hiddenFlags = 0x1e

/** A record for each annotation and each answer that is another one than in the opened file. */
export function writeChangedAnnotations(document: CPdfDocument): ChangedObjects {
  const file = fileAnnotationsOf(document)
  const records: Uint8Array<ArrayBuffer>[] = []
  const kept = new Set<number>()
  const levels = new Map<number, number>()
  let isReordered = false
  let added = 0
  const numberOf = (known: number | undefined): number => {
    if (known === undefined) return --added
    kept.add(known)
    return known
  }
  const write = (info: AnnotationInfo, appearance?: Uint8Array): void => {
    const stream = new MemoryStream()
    writeAnnotationRecord(stream, info)
    stream.writeInt32(appearance?.length ?? 0)
    if (appearance) stream.writeBytes(appearance)
    records.push(stream.getData())
  }

  for (const page of document.pages) {
    for (const annotation of page.objects.annotations) {
      if (!(annotation instanceof CPdfAnnotation) || annotation.props.redactionId !== undefined) continue
      const { props, source, type } = annotation
      const { comment } = props
      const i = numberOf(comment.objectNumber)
      levels.set(i, annotation.level)
      isReordered ||= source !== undefined && source.level !== annotation.level
      const before = file.get(comment.objectNumber)
      const place = { page: page.index, AP: { i } }
      if (!before || !isSame(withoutAnswers(props), withoutAnswers(before.props))) {
        write({ ...place, type, RefTo: before?.RefTo, props }, appearanceOf(annotation))
      }
      const { replies = [] } = comment
      for (const reply of replies) {
        const known = file.get(reply.objectNumber)
        const answered = file.get(known?.RefTo)
        const isThere =
          answered?.StateModel !== undefined ||
          answered === before ||
          replies.some(({ objectNumber }) => objectNumber === answered?.AP.i)
        // Where the other answer is gone, it answers the comment.
        const RefTo = answered && isThere ? answered.AP.i : i
        const info = { ...place, AP: { i: numberOf(reply.objectNumber) }, type: PdfAnnotationType.Text, RefTo }
        if (known?.RefTo === RefTo && isSame(known.props.comment, reply)) continue
        write({ ...info, props: replyProps(reply, known?.props ?? props) })
      }
      if (comment.stateNumber !== undefined) kept.add(comment.stateNumber)
      if ((comment.solved ?? false) === (source?.props.comment.solved ?? false)) continue
      const State = comment.solved ? reviewStates.solved : reviewStates.open
      const state = { StateModel: stateModels.review, State }
      const AP = { i: numberOf(comment.stateNumber) }
      write({ ...place, ...state, AP, type: PdfAnnotationType.Text, RefTo: i, props: stateProps(props) })
    }
  }
  return { records, removed: file.without(kept, document.file?.module.getPages().length), levels, isReordered }
}

const isSame = <Record extends { isEqual(other: Record): boolean }>(one: Record, other: Record): boolean =>
  one === other || one.isEqual(other)

function withoutAnswers(props: Readonly<CPdfAnnotationProps>): CPdfAnnotationProps {
  const own = props.copy()
  const comment = own.comment.copy()
  comment.replies = comment.solved = comment.stateNumber = undefined
  own.comment = comment.share()
  return own
}

/** An answer stands where the comment stands. */
function replyProps(
  comment: Readonly<CPdfComment>,
  { rect, flags, display, icon }: Readonly<CPdfAnnotationProps>,
): Readonly<CPdfAnnotationProps> {
  return new CPdfAnnotationProps({ type: PdfAnnotationType.Text, rect, flags, display, icon, comment }).share()
}

function stateProps({ rect, comment }: Readonly<CPdfAnnotationProps>): Readonly<CPdfAnnotationProps> {
  const said = comment.copy()
  said.replies = said.guid = said.text = said.objectNumber = undefined
  return new CPdfAnnotationProps({
    type: PdfAnnotationType.Text,
    rect,
    flags: hiddenFlags,
    comment: said.share(),
  }).share()
}

/** Undefined where that of the file still holds, and for notes and stamps without one: each program has its own icons. */
function appearanceOf(annotation: CPdfAnnotation): Uint8Array<ArrayBuffer> | undefined {
  const { source, props, kind, type, rect } = annotation
  if (type === PdfAnnotationType.Text || type === PdfAnnotationType.Stamp) return undefined
  if (source && (isSameLook(props, source.props) || keepsPicture(annotation))) return undefined
  const { paint } = kind
  if (paint) return packAppearance(rect, writer => paint(annotation, writer, 1))
  return annotation.drawing && packAppearance(rect, writer => annotation.drawAnew(writer))
}

/** How other programs show it: what `paint` draws, in the annotation's rectangle. */
export function packAppearance(
  { left, top, right, bottom }: { left: number; top: number; right: number; bottom: number },
  paint: (writer: PdfContentWriter) => void,
): Uint8Array<ArrayBuffer> {
  const [width, height] = [right - left, bottom - top].map(length => length * millimetresPerPoint)
  const writer = new PdfContentWriter(width!, height!, { x: left * millimetresPerPoint, y: top * millimetresPerPoint })
  paint(writer)
  return packContent(writer.content)
}
