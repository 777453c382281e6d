/** Clipboard payload for annotations. Their records follow a number that identifies the kind of content. */
import { decodeBase64, encodeBase64 } from '../../common/base/base64'
import { createGuid } from '../../common/base/guid'
import { MemoryStream } from '../../common/base/memory-stream'
import { PayloadPrefix } from '../../common/clipboard/payloads'
import type { Point } from '../../common/graphics/matrix-2d'
import { copyStep } from '../../common/drawing/control/commands/pasted-copies'
import { setMouseDownObject } from '../document/active-object'
import { doAction } from '../document/history-actions'
import { pageInMillimetres } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import { wayToPress } from '../drawings/insert-drawings'
import { movesToFreePlaces } from '../drawings/pasted-places'
import { boxAround, inPoints, placesOf } from '../drawings/places'
import { PdfAnnotationType } from '../module/pdf-codes'
import type { CPdfAnnotation } from './annotation'
import { AnnotationAction } from './annotation-dfh'
import { reviewStates, stateModels, type AnnotationInfo } from './annotation-info'
import { createAnnotationsFromInfos } from './annotation-loading'
import { CPdfAnnotationProps, type CPdfComment } from './annotation-props'
import { annotationsOf } from './comment-changes'
import { writeAnnotationRecord } from './annotation-record'
import { moveAnnotationTo } from './move-annotation'
import { selectAnnotations } from './select-annotations'
import { turnedAsShown, turnedOntoPage } from './turned-annotation'

const annotationsFollow = 0

/** Returns a payload that also contains the replies to the annotations. */
export function annotationsPayload(annotations: readonly CPdfAnnotation[]): string {
  const stream = new MemoryStream()
  stream.writeInt32(annotationsFollow)
  let written = 0
  const write = (info: Omit<AnnotationInfo, 'AP' | 'page'>): number => {
    writeAnnotationRecord(stream, { ...info, AP: { i: ++written }, page: 0 })
    // Length 0: the record has no appearance.
    stream.writeInt32(0)
    return written
  }
  for (const { type, page, props: ownProps } of annotations) {
    const props = page ? turnedAsShown(ownProps, page) : ownProps
    const RefTo = write({ type, props })
    const answer = (comment: Readonly<CPdfComment>, state: Partial<AnnotationInfo> = {}): void => {
      const { Text } = PdfAnnotationType
      const answerProps = new CPdfAnnotationProps({ type: Text, rect: props.rect, comment }).share()
      write({ type: Text, RefTo, props: answerProps, ...state })
    }
    const { replies = [], solved } = props.comment
    for (const reply of replies) answer(reply)
    if (solved) answer(props.comment, { StateModel: stateModels.review, State: reviewStates.solved })
  }
  return PayloadPrefix.pdf + encodeBase64(stream.getData())
}

/**
 * Returns new annotations for a page, which are not on it yet, or an empty list if the payload contains something else.
 * `body` is the payload without its prefix.
 */
export async function readPdfAnnotationsPayload(body: string, page: CPdfPage): Promise<readonly CPdfAnnotation[]> {
  const bytes = decodeBase64(body)
  if (
    !bytes ||
    bytes.length < 4 ||
    new DataView(bytes.buffer, bytes.byteOffset).getInt32(0, true) !== annotationsFollow
  ) {
    return []
  }
  const [{ readAnnotationsInfoFromBinary }, { registerAnnotationWriter }] = await Promise.all([
    import('../module/save-file'),
    import('../module/annotation-writer'),
  ])
  registerAnnotationWriter()
  const infos = readAnnotationsInfoFromBinary(bytes.subarray(4)) as readonly AnnotationInfo[]
  return createAnnotationsFromInfos(infos.map(info => asNew(info, page)))
}

/** Returns the annotation for a page, with a new name, because names must be unique in a file. */
function asNew(info: AnnotationInfo, page: CPdfPage): AnnotationInfo {
  const props = turnedOntoPage(info.props, page).copy()
  const comment = props.comment.copy()
  comment.guid = createGuid()
  props.comment = comment.share()
  return { ...info, props: props.share() }
}

/**
 * Adds annotations to a page in one undo step, and selects them. They are at the point of a long press, or else at the
 * position where they were copied, or slightly beside earlier copies. Returns false if there is nothing to add or the
 * action was refused.
 */
export function pasteAnnotations(
  document: CPdfDocument,
  page: CPdfPage,
  annotations: readonly CPdfAnnotation[],
): boolean {
  if (annotations.length === 0) return false
  setMouseDownObject(document, undefined)
  const isDone = doAction(document, AnnotationAction.Paste, () => {
    const others = annotationsOf(page)
    pageObjectLists.annotations.insert(page, page.objects.annotations.length, annotations)
    moveToFreePlaces(document, page, annotations, others)
    return true
  })
  if (!isDone) return false
  selectAnnotations(document, annotations)
  return true
}

/**
 * Moves new annotations to places where they cover none of the others. Text markup is not moved, because it belongs to
 * its text.
 */
function moveToFreePlaces(
  document: CPdfDocument,
  page: CPdfPage,
  annotations: readonly CPdfAnnotation[],
  others: readonly CPdfAnnotation[],
): void {
  const movable = annotations.filter(({ props }) => !props.quads)
  const rects = movable.map(({ rect }) => rect)
  const cornerAt = (index: number, { x, y }: Point): readonly [left: number, top: number] => [
    rects[index]!.left + inPoints(x),
    rects[index]!.top + inPoints(y),
  ]
  const isTaken = (moves: readonly Point[]): boolean =>
    moves.some((move, index) => {
      const [left, top] = cornerAt(index, move)
      return others.some(({ rect }) => Math.abs(rect.left - left) < 1 && Math.abs(rect.top - top) < 1)
    })
  const boxes = movable.map(({ bounds: { left, top, right, bottom } }) =>
    boxAround(placesOf([left, top, right, bottom])),
  )
  const way = wayToPress(document, boxes)
  const moves = movesToFreePlaces(boxes, { way, page: pageInMillimetres(page), step: copyStep, isTaken })
  for (const [index, move] of moves.entries()) moveAnnotationTo(movable[index]!, ...cornerAt(index, move))
}
