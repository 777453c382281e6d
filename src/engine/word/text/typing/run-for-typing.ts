import { insertItems, partRun } from '../containers/item-rows'
import type { TextPlace } from '../cursor/text-walk'
import { moveCursorTo } from '../paragraph/content-correction'
import { propsForTyping } from '../paragraph/neighbour-props'
import type { CParagraph } from '../paragraph/paragraph'
import type { CRunProps } from '../props/run-props'
import { CTextRun } from '../run/text-run'

/** Inserts an empty run with this formatting, and moves the cursor into it. */
export function insertRunAt(paragraph: CParagraph, place: TextPlace, props: Readonly<CRunProps>): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = props
  const { parent } = place.run
  if (parent) insertItems(parent, partRun(place), [run])
  moveCursorTo(paragraph, { run, position: 0 })
  return run
}

/**
 * Moves the cursor to the place where text is typed, and returns the run there. It is a new one if the run at the place
 * has another formatting than the text, as beside the number of a note.
 */
export function moveToTypingRun(paragraph: CParagraph, place: TextPlace): CTextRun {
  const props = propsForTyping(place)
  const { pr } = place.run
  if (!props.isEqual(pr) || props.unread !== pr.unread) return insertRunAt(paragraph, place, props)
  moveCursorTo(paragraph, place)
  return place.run
}
