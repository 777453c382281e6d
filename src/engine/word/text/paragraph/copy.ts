import type { ParagraphContainer, ParagraphItem } from '../item-contract'
import type { CParagraphProps } from '../props/paragraph-props'
import { copyWithoutChange } from '../props/review-info'
import { copyRunProps, type CopyOptions } from '../run/run-copy'
import { correctContent } from './content-correction'
import { CParagraph } from './paragraph'
import { endRunOf } from './paragraph-content'
import { selectedItems } from './paragraph-selection'

/** A new paragraph with copies of the items, or of what is selected of them. It ends no section. */
export function copyParagraph(
  paragraph: CParagraph,
  options: CopyOptions = {},
  parent?: ParagraphContainer,
): CParagraph {
  const { isInDocument, content, selection } = paragraph
  const copy = new CParagraph(parent, { isInDocument })
  copy.pr = copyProps(paragraph.pr, options)
  copy.markPr = copyRunProps(paragraph.markPr, options)
  const endRun = endRunOf(copy)
  if (endRun) {
    endRun.pr = copy.markPr
    if (options.withReviewInfo) endRun.reviewInfo = endRunOf(paragraph)?.reviewInfo
  }
  if (options.isSelectedOnly && !selection.isUsed) return copy

  const [first, last] = options.isSelectedOnly ? selectedItems(paragraph) : [0, content.length - 1]
  const items = content.slice(first, last + 1).flatMap((item, i) => {
    const isEdge = i === 0 || first + i === last
    const isSelectedOnly = options.isSelectedOnly === true && isEdge
    return (isCopied(item, options) ? item.copy({ ...options, isSelectedOnly }) : undefined) ?? []
  })
  copy.fill(items)
  correctContent(copy)
  return copy
}

function isCopied({ itemKind }: ParagraphItem, { withComments, withBookmarks, withReviewInfo }: CopyOptions): boolean {
  if (itemKind === 'commentMark') return withComments === true
  if (itemKind === 'bookmark') return withBookmarks === true
  return itemKind !== 'moveMark' || withReviewInfo === true
}

function copyProps(
  props: Readonly<CParagraphProps>,
  { styleIds, withReviewInfo }: CopyOptions,
): Readonly<CParagraphProps> {
  const copy = withReviewInfo ? props.copy() : copyWithoutChange(props)
  if (styleIds && props.PStyle !== undefined) copy.PStyle = styleIds.get(props.PStyle)
  return copy.share()
}
