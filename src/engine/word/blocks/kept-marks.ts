/*
 * Rescues marks from paragraphs that are about to go, by taking them out and inserting them into
 * the neighbouring paragraphs. The neighbours are found by position in the surrounding text, so
 * this has to run while the elements are still part of it.
 */
import type { BlockElement } from '../text/block-element'
import { insertAtPlace } from '../text/containers/item-rows'
import type { ParagraphItem } from '../text/item-contract'
import { keepSelection } from '../text/marks/place-marks'
import { marksReachingOut, removeMarks } from '../text/marks/reaching-marks'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import { paragraphsOf, textAround } from './container-selection'

/**
 * Moves marks out of elements that are about to be removed, if their bookmark or comment continues outside. Its text
 * then begins after these elements, or ends before them.
 */
export function keepReachingMarks(elements: readonly BlockElement[]): void {
  const leaving = paragraphsOf({ content: elements })
  const marks = marksReachingOut(leaving.flatMap(({ content }) => content))
  const container = containerOf(leaving[0]?.parent)
  if (marks.length === 0 || !container) return
  const paragraphs = paragraphsOf(textAround(container))
  // If the first leaving paragraph has index 0, this reads index -1 and gives undefined, which
  // means that no text comes before.
  const before = paragraphs[paragraphs.indexOf(leaving[0]!) - 1]
  const behind = paragraphs[paragraphs.indexOf(leaving.at(-1)!) + 1]
  removeMarks(marks)
  // With neighbours on both sides, a start mark goes behind and an end mark goes before. With only
  // one neighbour, both kinds go there.
  const isMovedBack = (mark: (typeof marks)[number]): boolean => !behind || (!mark.isStart && before !== undefined)
  insertAtEdge(before, 'end', marks.filter(isMovedBack))
  insertAtEdge(
    behind,
    'start',
    marks.filter(mark => !isMovedBack(mark)),
  )
}

function insertAtEdge(paragraph: CParagraph | undefined, edge: 'start' | 'end', marks: readonly ParagraphItem[]): void {
  const [first] = paragraph ? runsOf(paragraph) : []
  // Both edges insert at position 0, so at the end of a paragraph the marks come before the
  // content of its end run.
  const run = edge === 'start' ? first : paragraph && endRunOf(paragraph)
  if (paragraph && run && marks.length > 0) {
    keepSelection([paragraph], () => insertAtPlace({ run, position: 0 }, marks))
  }
}
