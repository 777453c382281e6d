import type { Direction } from '../item-contract'
import type { CRunElement } from '../run/run-element'
import { TextSearch } from '../run/run-search'
import type { CTextRun } from '../run/text-run'
import type { TextMatcher } from '../text-matcher'
import { CParagraphNearPos, type CParagraphContentPos } from '../cursor/content-pos'
import { selectionEnds } from '../cursor/cursor-moves'
import { getContentPos, getEndPos, getStartPos } from '../cursor/paragraph-selection'
import { areInOneText, elementBefore, elementBehind, placeAt } from '../cursor/text-walk'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'

/**
 * Searches for a text in the paragraph and in its drawings. Each paragraph keeps its own results, whose ids come from
 * `nextId`.
 */
export function searchInParagraph(
  paragraph: CParagraph,
  matcher: TextMatcher,
  nextId: (owner: CParagraph) => string,
): void {
  paragraph.clearSearchResults()
  const search = new TextSearch(matcher, ({ startRun, start, endRun, end }) => {
    paragraph.searchResults.set(nextId(paragraph), {
      start: new CParagraphNearPos(startRun, start),
      end: new CParagraphNearPos(endRun, end, { isEnd: true }),
    })
  })
  const searchInside = (element: CRunElement): void => {
    for (const inner of element.getParagraphs?.() ?? []) searchInParagraph(inner, matcher, nextId)
  }
  let last: CTextRun | undefined
  for (const run of runsOf(paragraph)) {
    if (last && !areInOneText(last, run)) search.end()
    last = run
    search.searchInRun(run, searchInside)
  }
  search.end()
}

/**
 * Returns the id of the next result in the direction of the search, which can be in a drawing. The search starts at the
 * cursor or the selection or, without `fromCursor`, at the start or end of the paragraph. Returns undefined if there is
 * no result.
 */
export function nextSearchResultId(
  paragraph: CParagraph,
  { forward, fromCursor }: { readonly forward: boolean; readonly fromCursor: boolean },
): string | undefined {
  if (paragraph.searchResults.size === 0 && !holdsTexts(paragraph)) return undefined
  const from = startOf(paragraph, forward, fromCursor)
  let nearest: { readonly id: string; readonly position: CParagraphContentPos } | undefined
  for (const [id, { start }] of paragraph.searchResults) {
    const position = start.getContentPos()
    if (!position) continue
    const isAhead = forward ? position.compare(from) >= 0 : position.compare(from) < 0
    const direction: Direction = forward ? 1 : -1
    if (isAhead && (!nearest || position.compare(nearest.position) === -direction)) nearest = { id, position }
  }
  return resultInDrawing(paragraph, from, nearest?.position, forward) ?? nearest?.id
}

/** Returns the id of the result that is selected, or undefined if something else or nothing is selected. */
export function selectedSearchResultId(paragraph: CParagraph): string | undefined {
  if (!paragraph.selection.isUsed) return undefined
  const [from, to] = selectionEnds(paragraph)
  for (const [id, { start, end }] of paragraph.searchResults)
    if (start.getContentPos()?.isEqual(from) && end.getContentPos()?.isEqual(to)) return id
  return undefined
}

/**
 * Whether the paragraph has elements that contain text, such as drawings. Most paragraphs have none and can be skipped.
 */
function holdsTexts(paragraph: CParagraph): boolean {
  for (const { elements } of runsOf(paragraph)) if (elements.some(element => element.getParagraphs)) return true
  return false
}

function startOf(paragraph: CParagraph, forward: boolean, fromCursor: boolean): CParagraphContentPos {
  if (!fromCursor) return forward ? getStartPos(paragraph) : getEndPos(paragraph)
  if (!paragraph.selection.isUsed) return getContentPos(paragraph)
  const [start, end] = selectionEnds(paragraph)
  return forward ? end : start
}

/** Returns the id of the next result in a drawing between two positions. */
function resultInDrawing(
  paragraph: CParagraph,
  from: CParagraphContentPos,
  to: CParagraphContentPos | undefined,
  forward: boolean,
): string | undefined {
  const start = placeAt(paragraph, from)
  const end = to && placeAt(paragraph, to)
  let next = start && (forward ? elementBehind(start) : elementBefore(start))
  while (next && !(next.run === end?.run && next.position === end.position)) {
    const paragraphs = next.element.getParagraphs?.() ?? []
    for (const inner of forward ? paragraphs : paragraphs.toReversed()) {
      const id = nextSearchResultId(inner, { forward, fromCursor: false })
      if (id !== undefined) return id
    }
    next = forward ? elementBehind({ run: next.run, position: next.position + 1 }) : elementBefore(next)
  }
  return undefined
}
