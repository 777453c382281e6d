/**
 * How a paragraph becomes lines. `changed-text` finds what has changed and has it measured (`text-measuring`), together with
 * the places where lines may end (`break-opportunities`). `line-placement` puts lines down the page: those of the last layout
 * where nothing has changed, others are filled anew (`line-filling`, `range-filling`). While text is typed, `fast-range` does
 * the same for a few lines. Where each letter stands is computed when it is asked for (`range-geometry`).
 */

import { onResetEngine } from '../../../common/base/reset-engine'
import { compiledProps } from '../paragraph/compiled-props'
import type { ElementPlacement } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import { measureChanges } from './changed-text'
import { endInfoAt } from './field-state'
import { CParagraphPage, noEndInfo, RecalcResult } from './layout-records'
import { layOutItems } from './item-layout'
import { LayoutText } from './layout-text'
import { placeLines } from './line-placement'
import { moveLinesWithText, recordLines } from './line-records'
import { edgesKey, paragraphEdges, type ParagraphEdges } from './paragraph-spacing'
import { startInfoOf, withRecalcState, type CParagraphRecalcState, type LayoutMemory } from './recalc-state'

type LayoutListener = (paragraph: CParagraph) => void

const listeners = new Set<LayoutListener>()
onResetEngine(() => listeners.clear())

/** Who keeps something beside a paragraph hears when its layout has ended. Answers how to stop it. */
export function onParagraphLaidOut(listener: LayoutListener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/**
 * Lays out one page of a paragraph: page 0 first, then the next ones while the result asks for it. A paragraph that has
 * changed begins with page 0, or with the page of `firstChangedPage`. What the last layout has made of unchanged text is
 * taken over. `placement` is the box of that page.
 */
export function recalculatePage(paragraph: CParagraph, pageIndex: number, placement: ElementPlacement): RecalcResult {
  return withRecalcState(state => {
    if (pageIndex === 0) paragraph.placement = placement
    const memory = (paragraph.layoutMemory ??= createMemory())
    if (pageIndex === 0 || pageIndex !== memory.nextPage) beginLayout(paragraph, memory, pageIndex)
    const page = beginPage(paragraph, pageIndex, placement)
    state.text = memory.text
    state.resetForParagraph(paragraph, pageIndex)
    const edges = paragraphEdges(paragraph)
    memory.edges = edgesKey(edges)
    placeLines(state, memory, page, edges)
    endPage(state, memory, page, edges)
    return state.result
  })
}

/** Every paragraph has these until it is laid out again. */
const nothing: readonly never[] = []

export function createMemory(): LayoutMemory {
  return {
    text: new LayoutText({ content: [] }),
    fontsVersion: -1,
    props: undefined,
    hasFields: false,
    wasInField: false,
    startInfo: noEndInfo,
    edges: '',
    layoutNumber: 0,
    filledLines: { first: 0, last: -1 },
    nextPage: -1,
    changes: nothing,
    nextChange: 0,
    oldLines: nothing,
    nextOldLine: 0,
  }
}

let layoutCount = 0

/** Tells the layouts of all paragraphs apart. */
export function takeLayoutNumber(): number {
  return ++layoutCount
}

function beginLayout(paragraph: CParagraph, memory: LayoutMemory, pageIndex: number): void {
  const { cursor, lines, pages } = paragraph
  const { ParaPr: props } = compiledProps(paragraph)
  const text = new LayoutText(paragraph)
  layOutItems(paragraph, text)
  memory.startInfo = startInfoOf(paragraph)
  memory.changes = measureChanges(text, memory)
  moveLinesWithText(lines, memory.text, text)
  memory.text = text
  memory.layoutNumber = takeLayoutNumber()
  memory.nextChange = 0
  memory.oldLines = memory.props === props ? lines.slice() : []
  memory.props = props
  const firstLine = pageIndex === 0 ? 0 : (pages[pageIndex]?.firstLine ?? lines.length)
  memory.nextOldLine = firstLine
  lines.length = Math.min(firstLine, lines.length)
  cursor.line = cursor.range = -1
}

function beginPage(paragraph: CParagraph, pageIndex: number, placement: ElementPlacement): CParagraphPage {
  const { pages, lines } = paragraph
  pages.length = Math.min(pageIndex, pages.length)
  const page = new CParagraphPage()
  page.firstLine = lines.length
  page.lastLine = lines.length - 1
  const { x, y, xLimit, yLimit, page: number, column } = placement
  Object.assign(page, { x, y, xLimit, yLimit, column, page: number })
  pages.push(page)
  return page
}

function endPage(
  state: CParagraphRecalcState,
  memory: LayoutMemory,
  page: CParagraphPage,
  edges: ParagraphEdges,
): void {
  const { paragraph, pageIndex } = state
  const { lines, parent } = paragraph
  const last = lines[page.lastLine]
  const isFinished = (state.result & RecalcResult.Finished) !== 0
  const textBottom = page.y + (last?.bottom ?? 0)
  const bottom = isFinished ? textBottom + edges.bottomRoom + edges.spaceAfter : textBottom
  page.bounds = { left: page.x, top: page.y, right: page.xLimit, bottom }
  recordLines(paragraph, memory.text, page.firstLine)
  recalcPageEndInfo(paragraph, pageIndex)
  if (last?.endsWith === 'page') parent?.onPageBreak?.(paragraph, page.page)

  memory.nextPage = state.result === RecalcResult.NextPage ? pageIndex + 1 : -1
  if (!isFinished) return
  const request = parent?.recalcInfo
  if (request?.request?.paragraph === paragraph) request.request = undefined
  memory.changes = memory.oldLines = nothing
  paragraph.firstChangedLine = Infinity
  if (paragraph.sectPr) state.result |= RecalcResult.SectionEnds
  for (const listener of listeners) listener(paragraph)
}

/** Brings up to date what is open where a page of the paragraph ends. */
function recalcPageEndInfo(paragraph: CParagraph, pageIndex: number): void {
  const { pages, lines, layoutMemory: memory } = paragraph
  const page = pages[pageIndex]
  if (!page || !memory) return
  const last = lines[page.lastLine]?.ranges.at(-1)
  const end = { run: last?.endRun ?? 0, position: last?.end ?? 0 }
  page.endInfo = last
    ? endInfoAt(paragraph, memory.text, end, startInfoOf(paragraph), memory.hasFields)
    : memory.startInfo
}

/** The page with which layout can begin: the one that holds the line before the first changed one, which may take more now. */
export function firstChangedPage({ pages, firstChangedLine }: CParagraph): number {
  if (firstChangedLine === Infinity) return Math.max(pages.length - 1, 0)
  const line = Math.max(firstChangedLine - 1, 0)
  return Math.max(
    pages.findIndex(({ firstLine, lastLine }) => firstLine <= line && line <= lastLine),
    0,
  )
}
