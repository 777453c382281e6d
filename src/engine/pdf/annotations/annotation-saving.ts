import { MemoryStream } from '../../common/base/memory-stream'
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { ChangedObjects } from '../document/page-object'
import type { CPdfDocument } from '../document/pdf-document'
import { PdfContentWriter } from '../module/content-writer'
import { PdfAnnotationType, PdfDisplay } from '../module/pdf-codes'
import { packContent } from '../module/pdf-content'
import { CPdfAnnotation, isSameLook, keepsPicture } from './annotation'
import { reviewStates, stateModels, type AnnotationInfo } from './annotation-info'
import { CPdfAnnotationProps, type CPdfComment } from './annotation-props'
import { writeAnnotationRecord } from './annotation-record'
import { fileAnnotationsOf } from './file-annotations'

/**
 * Returns the changes since the file was opened: a record for each annotation and reply that is new or differs, and the
 * numbers of those that were removed.
 */
export function writeChangedAnnotations(document: CPdfDocument): ChangedObjects {
  const file = fileAnnotationsOf(document)
  const records: Uint8Array<ArrayBuffer>[] = []
  const keptNumbers = new Set<number>()
  const levels = new Map<number, number>()
  const writtenProps = new Map<number, CPdfAnnotationProps>()
  let isReordered = false
  let added = 0
  const numberOf = (known: number | undefined): number => {
    if (known === undefined) return --added
    keptNumbers.add(known)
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
      const commentNumber = numberOf(comment.objectNumber)
      levels.set(commentNumber, annotation.level)
      isReordered ||= source !== undefined && source.level !== annotation.level
      const before = file.get(comment.objectNumber)
      const commonInfo = { page: page.index, AP: { i: commentNumber } }
      const newProps = withoutAnswers(props)
      // Pages that share a mark also share its text, but only one of them may have moved it.
      const written = writtenProps.get(commentNumber)
      const isWritten =
        before &&
        isSameLook(props, before.props) &&
        written?.richContents === props.richContents &&
        written?.comment.isEqual(newProps.comment)
      if (!isWritten && !(before && isSame(newProps, withoutAnswers(before.props)))) {
        write({ ...commonInfo, type, RefTo: before?.RefTo, props }, appearanceOf(annotation))
        writtenProps.set(commentNumber, newProps)
      }
      const { replies = [] } = comment
      for (const reply of replies) {
        const known = file.get(reply.objectNumber)
        const answered = file.get(known?.RefTo)
        const isThere =
          answered?.StateModel !== undefined ||
          answered === before ||
          replies.some(({ objectNumber }) => objectNumber === answered?.AP.i)
        // If the other reply has been deleted, this one becomes a reply to the comment.
        const RefTo = answered && isThere ? answered.AP.i : commentNumber
        const info = { ...commonInfo, AP: { i: numberOf(reply.objectNumber) }, type: PdfAnnotationType.Text, RefTo }
        if (known?.RefTo === RefTo && isSame(known.props.comment, reply)) continue
        write({ ...info, props: replyProps(reply, known?.props ?? props) })
      }
      const { stateNumbers = [], solved = false } = comment
      for (const number of stateNumbers) keptNumbers.add(number)
      // Without its states, the comment in the file is no longer solved.
      const wasSolved = stateNumbers.length > 0 && source?.props.comment.solved === true
      if (solved === wasSolved) continue
      const State = solved ? reviewStates.solved : reviewStates.open
      const state = { StateModel: stateModels.review, State }
      const lastReview = stateNumbers.findLast(number => file.get(number)?.StateModel === stateModels.review)
      const AP = { i: numberOf(lastReview) }
      write({
        ...commonInfo,
        ...state,
        AP,
        type: PdfAnnotationType.Text,
        RefTo: commentNumber,
        props: stateProps(props),
      })
    }
  }
  return { records, removed: file.without(keptNumbers, document.file?.module.getPages().length), levels, isReordered }
}

const isSame = <Record extends { isEqual(other: Record): boolean }>(one: Record, other: Record): boolean =>
  one === other || one.isEqual(other)

function withoutAnswers(props: Readonly<CPdfAnnotationProps>): CPdfAnnotationProps {
  const copy = props.copy()
  const comment = copy.comment.copy()
  comment.replies = comment.solved = comment.stateNumbers = undefined
  copy.comment = comment.share()
  return copy
}

/** Returns the fields of a reply, which has the same position as its comment. */
function replyProps(
  comment: Readonly<CPdfComment>,
  { rect, flags, display, icon }: Readonly<CPdfAnnotationProps>,
): Readonly<CPdfAnnotationProps> {
  return new CPdfAnnotationProps({ type: PdfAnnotationType.Text, rect, flags, display, icon, comment }).share()
}

/**
 * Returns the fields of a reply that only changes the state of its comment. It is hidden, because other programs would
 * show it as a note.
 */
function stateProps({ rect, comment }: Readonly<CPdfAnnotationProps>): Readonly<CPdfAnnotationProps> {
  const said = comment.copy()
  said.replies = said.guid = said.text = said.objectNumber = undefined
  return new CPdfAnnotationProps({
    type: PdfAnnotationType.Text,
    rect,
    display: PdfDisplay.Hidden,
    comment: said.share(),
  }).share()
}

/**
 * Returns the picture that is saved for other programs.
 * Undefined if the picture in the file is still right. Notes and stamps get none, because each program has its own
 * icons.
 */
function appearanceOf(annotation: CPdfAnnotation): Uint8Array<ArrayBuffer> | undefined {
  const { source, props, kind, type, rect } = annotation
  if (type === PdfAnnotationType.Text || type === PdfAnnotationType.Stamp) return undefined
  if (source && (isSameLook(props, source.props) || keepsPicture(annotation))) return undefined
  const { paint } = kind
  if (paint) return packAppearance(rect, writer => paint(annotation, writer, 1))
  return annotation.drawing && packAppearance(rect, writer => annotation.drawFromFields(writer))
}

/** Returns a picture for other programs. `paint` draws it into the annotation's rectangle, which is in points. */
export function packAppearance(
  { left, top, right, bottom }: { left: number; top: number; right: number; bottom: number },
  paint: (writer: PdfContentWriter) => void,
): Uint8Array<ArrayBuffer> {
  const [width, height] = [right - left, bottom - top].map(length => length * millimetresPerPoint)
  const writer = new PdfContentWriter(width!, height!, { x: left * millimetresPerPoint, y: top * millimetresPerPoint })
  paint(writer)
  return packContent(writer.content)
}
