import type { CBlockContainer } from '../blocks/block-container'
import { removeElements } from '../blocks/container-content'
import { selectedRange } from '../blocks/container-selection'
import { BlockElementType } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { withoutEmptiedComments } from '../text/marks/comment-range'
import { correctContent } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { isEndMarkSelected } from '../text/cursor/paragraph-selection'
import { appendParagraph } from '../text/paragraph/split-join'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../text/props/review-info'
import { trackChanges } from '../text/props/track-changes-state'
import { acceptParagraphProps, rejectParagraphProps } from '../text/revisions/paragraph-revisions'
import type { ReviewRequest } from '../text/revisions/review-request'
import { c_oZylRevisionsChangeType } from '../text/revisions/revision'
import { runReviewInfo } from '../text/run/run-changes'

const { ParaAdd, ParaRem, ParaPr, RowsAdd, RowsRem, MoveMark } = c_oZylRevisionsChangeType
/** Kinds after which paragraphs or tables may be left that have gone. */
const ofElements: ReadonlySet<number> = new Set([ParaAdd, ParaRem, RowsAdd, RowsRem, MoveMark])

type Decision = 'accept' | 'reject'

/** Accepts the tracked changes that are selected, or all with `isWhole`. */
export function acceptRevisions(container: CBlockContainer, request: ReviewRequest = {}): void {
  reviewContent(container, 'accept', request)
}

/** The text becomes what it was before the changes. */
export function rejectRevisions(container: CBlockContainer, request: ReviewRequest = {}): void {
  reviewContent(container, 'reject', request)
}

function reviewContent(container: CBlockContainer, decision: Decision, request: ReviewRequest): void {
  const { content, selection } = container
  if (!request.isWhole && !selection.isUsed) return
  const [first, last] = request.isWhole ? [0, content.length - 1] : selectedRange(container)
  const paragraphs = content.slice(first, last + 1).filter(isParagraph)
  withoutEmptiedComments(paragraphs, () => reviewElements(container, [first, last], decision, request))
}

function reviewElements(
  container: CBlockContainer,
  [first, last]: readonly [first: number, last: number],
  decision: Decision,
  request: ReviewRequest,
): void {
  const { content } = container
  const { kind, isWhole = false } = request
  const lastElement = content[last]
  const isLastMarkMeant = isWhole || !isParagraph(lastElement) || isEndMarkSelected(lastElement)
  const elements = content.slice(first, last + 1)
  if (kind === undefined || kind === ParaPr) {
    for (const element of elements) {
      if (!isParagraph(element) || !element.pr.PrChange || !(isWhole || element.isSelectedAll())) continue
      if (decision === 'accept') acceptParagraphProps(element)
      else rejectParagraphProps(element)
    }
  }
  for (const element of elements) {
    if (decision === 'accept') element.acceptRevisions(request)
    else element.rejectRevisions(request)
  }
  if (kind !== undefined && !ofElements.has(kind)) return
  // From the end: what goes or merges does not move the others.
  for (let index = isLastMarkMeant ? last : last - 1; index >= first; index--) {
    const element = content[index]
    if (isParagraph(element)) reviewMark(container, element, decision, kind)
    else if (element && isLeftEmpty(element)) removeElements(container, index, 1, { corrects: false })
  }
}

/** A table without rows, or a control without text. */
function isLeftEmpty(element: CBlockContainer['content'][number]): boolean {
  const inner = element.getContainers()
  if (element.elementType === BlockElementType.Table) return inner.length === 0
  return inner.every(({ content }) => content.length === 0)
}

function reviewMark(
  container: CBlockContainer,
  paragraph: CParagraph,
  decision: Decision,
  kind: ReviewRequest['kind'],
): void {
  const run = endRunOf(paragraph)
  const info = run?.reviewInfo
  if (!run || !info || !isMarkMeant(info, kind)) return
  const isAdded = info.Type === ReviewType.Added
  // One that was added and then removed is still an addition when the removal is rejected.
  const isAddedAgain = decision === 'reject' && !isAdded && kind !== MoveMark && info.PrevType === ReviewType.Added
  const earlier = isAddedAgain ? (info.PrevInfo ?? new CReviewInfo({ Type: ReviewType.Added })) : undefined
  runReviewInfo.set(run, earlier)
  if (isAdded === (decision === 'reject')) removeOrMergeParagraph(container, paragraph.index)
}

function isMarkMeant({ Type, MoveType }: Readonly<CReviewInfo>, kind: ReviewRequest['kind']): boolean {
  if (Type === ReviewType.Common || Type === undefined) return false
  const isAdded = Type === ReviewType.Added
  if (kind === undefined || kind === (isAdded ? ParaAdd : ParaRem)) return true
  const { move } = trackChanges
  const isMoved = MoveType === (isAdded ? c_oZylRevisionsMove.MoveTo : c_oZylRevisionsMove.MoveFrom)
  return kind === MoveMark && isMoved && move !== undefined && move.isFrom === !isAdded
}

/** The mark of a paragraph has gone: the next one goes on in it. The last one goes when nothing is left in it. */
function removeOrMergeParagraph(container: CBlockContainer, index: number): void {
  const { content, owner } = container
  const [paragraph, next] = [content[index], content[index + 1]]
  if (!isParagraph(paragraph)) return
  if (!next) {
    if (!paragraph.isEmpty()) return
    // A content control without text goes too.
    const isOnlyInControl = content.length === 1 && owner?.containerKind === 'control'
    removeElements(container, index, 1, { corrects: !isOnlyInControl })
  } else if (isParagraph(next)) {
    // Text that stood there alone looks as before.
    appendParagraph(paragraph, next, { takesProps: paragraph.isEmpty() })
    removeElements(container, index + 1)
    correctContent(paragraph)
  } else if (paragraph.isEmpty()) {
    removeElements(container, index)
  }
}
