import type { CParagraph } from '../paragraph/paragraph'
import { endsPart, isBreakAlone, RecalcResult } from './layout-records'
import { flowNeighbour, isParagraph } from './paragraph-spacing'
import type { CParagraphRecalcState } from './recalc-state'

/**
 * Whether the paragraph is in the main text of a document, outside of tables. Only there do page and column breaks
 * begin a new page or column.
 */
export function isInBody({ isInDocument, parent }: CParagraph): boolean {
  return (
    isInDocument &&
    parent?.isInShape() !== true &&
    parent?.isInNote() !== true &&
    parent?.getHeaderFooterKind() === undefined &&
    !isInTable(parent)
  )
}

function isInTable(parent: CParagraph['parent']): boolean {
  return parent?.isLastCellOfRow() !== undefined
}

/** Whether nothing is above this part of the paragraph in its column. */
export function isFirstInColumn(paragraph: CParagraph, partIndex: number): boolean {
  if (partIndex > 0) return true
  const { page = paragraph.placement.page, column = paragraph.placement.column } = paragraph.parts[0] ?? {}
  const before = flowNeighbour(paragraph, -1)
  if (!before) return true
  if (!isParagraph(before)) return before.placement.page + Math.max(before.getPartCount() - 1, 0) < page
  const last = before.parts.at(-1)
  if (!last) return before.placement.page < page || (before.placement.page === page && before.placement.column < column)
  return last.page < page || (last.page === page && last.column < column)
}

/** Whether the space before the paragraph is kept at the top of a page. */
export function checkPageBreakStart({
  paragraph,
  partIndex,
  page,
  props,
  followsOlderRules,
}: CParagraphRecalcState): boolean {
  if (partIndex <= 0) {
    const before = flowNeighbour(paragraph, -1)
    if (!before || !isParagraph(before) || before.sectPr || (before.parts.at(-1)?.page ?? page) >= page) return true
  } else if (hasLinesBefore(paragraph, partIndex)) {
    return !hasLinesBefore(paragraph, partIndex, { ignoresPageBreaks: true })
  }
  if (followsOlderRules && props.PageBreakBefore) return true
  if (!isInBody(paragraph)) return true
  return paragraph.parent?.isSectionStart?.(paragraph, page) ?? true
}

function hasLinesBefore({ parts, lines }: CParagraph, partIndex: number, { ignoresPageBreaks = false } = {}): boolean {
  return parts
    .slice(0, partIndex)
    .some(({ firstLine, lastLine }) =>
      lines.slice(firstLine, lastLine + 1).some(line => !ignoresPageBreaks || !isBreakAlone(line)),
    )
}

/** Ends the column before a line that has no room in it, and keeps lines together that belong together. */
export function endColumnAtLine(state: CParagraphRecalcState, line: number): void {
  const { paragraph, partIndex, props } = state
  const part = paragraph.parts[partIndex]
  if (!part) return
  const before = flowNeighbour(paragraph, -1)
  const isAlone = isFirstInColumn(paragraph, partIndex)
  const endsWithBreak = endsPart(paragraph.lines[line - 1])
  let end = line
  if (partIndex === 0 && before && !isAlone) {
    if (line === 1 && !endsWithBreak && props.WidowControl !== false && requestColumnEnd(paragraph, line - 1)) {
      state.result = RecalcResult.LayOutAgain
      return
    }
    const staysInTable = state.followsOlderRules && isInTable(paragraph.parent)
    if (props.KeepLines && !staysInTable) end = 0
  }
  part.lastLine = end - 1
  paragraph.lines.length = Math.max(end, 0)
  state.result = RecalcResult.NextColumn
}

/**
 * Requests that the column ends before a line when the paragraph is laid out again. Returns false if the container
 * takes no requests or another one is in force.
 */
function requestColumnEnd(paragraph: CParagraph, line: number): boolean {
  const info = paragraph.parent?.recalcInfo
  if (!info || !isInBody(paragraph) || !info.acceptsRequest()) return false
  info.request = { paragraph, line, isDone: false }
  return true
}

/** Requests that the previous line moves to the last column too if the paragraph's last line would be alone there. */
export function avoidWidow(state: CParagraphRecalcState): void {
  const { paragraph, partIndex, props } = state
  const part = paragraph.parts[partIndex]
  if (!part || partIndex === 0 || props.WidowControl === false || part.lastLine !== part.firstLine) return
  const lineBefore = part.firstLine - 1
  const endsWithBreak = endsPart(paragraph.lines[lineBefore])
  if (lineBefore < 0 || endsWithBreak) return
  // The request would be useless if the column before had only that line and nothing before the paragraph.
  if (lineBefore === paragraph.parts[partIndex - 1]?.firstLine && isFirstInColumn(paragraph, partIndex - 1)) return
  if (requestColumnEnd(paragraph, lineBefore)) state.result = RecalcResult.LayOutAgain
}

/**
 * Returns the index of the line before which the column has to end by request, or Infinity without a request. If a
 * single first line would be left, it moves to the next column too.
 */
export function requestedColumnEnd({ paragraph, partIndex }: CParagraphRecalcState): number {
  const request = paragraph.parent?.recalcInfo?.request
  if (request?.paragraph !== paragraph || request.isDone) return Infinity
  const leavesOne = request.line === 1 && partIndex === 0 && !isFirstInColumn(paragraph, 0)
  return leavesOne ? 0 : request.line
}
