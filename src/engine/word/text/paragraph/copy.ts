import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { copyItemsBetween } from '../containers/container-items'
import type { ParagraphContainer, ParagraphItem } from '../item-contract'
import type { CParagraphProps } from '../props/paragraph-props'
import { copyWithoutChange } from '../props/review-info'
import { copyRunProps, type CopyOptions } from '../run/run-copy'
import { isTextRun } from '../cursor/content-pos'
import { selectedItems } from '../cursor/paragraph-selection'
import { correctContent } from './content-correction'
import { CParagraph } from './paragraph'
import { endRunOf } from './paragraph-content'

/** Returns a new paragraph with copies of all items, or only of the selected ones. The copy does not end a section. */
export function copyParagraph(
  paragraph: CParagraph,
  options: CopyOptions = {},
  parent?: ParagraphContainer,
): CParagraph {
  const copy = new CParagraph(parent, { isInDocument: paragraph.isInDocument })
  copy.pr = copyProps(paragraph.pr, options)
  copy.markPr = copyRunProps(paragraph.markPr, options)
  const endRun = endRunOf(copy)
  if (endRun) {
    endRun.pr = copy.markPr
    if (options.withReviewInfo) endRun.reviewInfo = endRunOf(paragraph)?.reviewInfo
  }
  // Filling the copy is not a change of the document, so nothing is recorded for undo.
  runWithoutHistory(() => {
    copy.fill(copyItems(paragraph, options))
    correctContent(copy)
  })
  return copy
}

function copyItems(paragraph: CParagraph, options: CopyOptions): readonly ParagraphItem[] {
  const { content, selection } = paragraph
  const isPart = options.isSelectedOnly === true && !paragraph.applyToAll
  if (isPart && !selection.isUsed) return []
  const [first, last] = isPart ? selectedItems(paragraph) : [0, content.length - 1]
  const copies = copyItemsBetween(paragraph, first, last, { ...options, isSelectedOnly: isPart })
  if (!isPart || !options.withComments) return copies
  const marksBeside = (edge: number, step: -1 | 1): readonly ParagraphItem[] =>
    commentMarksBeside(content, edge, step).flatMap(mark => mark.copy(options) ?? [])
  return [...marksBeside(first, -1).toReversed(), ...copies, ...marksBeside(last, 1)]
}

/**
 * Returns the comment marks directly before or after the selection, depending on `step`. They are copied too, so that
 * copied text keeps its comment.
 */
function commentMarksBeside(content: readonly ParagraphItem[], edge: number, step: -1 | 1): readonly ParagraphItem[] {
  const item = content[edge]
  if (!item || !isTextRun(item)) return []
  const [start, end] = item.getSelectedRange()
  if (step < 0 ? start > 0 : end < item.elements.length) return []
  const marks: ParagraphItem[] = []
  for (let i = edge + step; content[i]?.isEmpty(); i += step) {
    if (content[i]!.itemKind === 'commentMark') marks.push(content[i]!)
  }
  return marks
}

function copyProps(
  props: Readonly<CParagraphProps>,
  { styleIds, withReviewInfo }: CopyOptions,
): Readonly<CParagraphProps> {
  // The same object keeps its compiled formatting, which all cells of a long table can share.
  if (props.PrChange === undefined && (!styleIds || props.PStyle === undefined)) return props
  const copy = withReviewInfo ? props.copy() : copyWithoutChange(props)
  if (!styleIds) return copy.share()
  const { PStyle, PrChange: change } = copy
  if (PStyle !== undefined) copy.PStyle = styleIds.get(PStyle)
  if (change) copy.PrChange = { before: copyProps(change.before, { styleIds }), info: change.info }
  return copy.share()
}
