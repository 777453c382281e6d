import { isTextRun } from '../cursor/content-pos'
import { selectedItems } from '../cursor/paragraph-selection'
import { typingPlace } from '../cursor/text-walk'
import type { ParagraphItem } from '../item-contract'
import { continuedProps, hasLetters, isInLink, isLetter, propsForTextAt } from '../paragraph/neighbour-props'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent, runsOf } from '../paragraph/paragraph-content'
import type { CRunProps } from '../props/run-props'
import type { TextStretch } from '../revisions/run-revisions'
import { runFormatting } from '../run/run-changes'
import { insertRunAt } from './run-for-typing'

/** Formatting for the text that replaces a removed one. */
export interface RemovedLook {
  readonly props: Readonly<CRunProps>
  /** Whether the text was in a link. Only text inside the same link looks like it. */
  readonly wasInLink: boolean
}

/** Returns the selected part of each run, without the paragraph's end mark. */
export function selectedParts(item: ParagraphItem | undefined): readonly TextStretch[] {
  const runs = !item ? [] : isTextRun(item) ? [item] : isItemParent(item) ? [...runsOf(item)] : []
  const selected = runs.filter(run => run.isSelected)
  return selected.map(run => {
    const [start, end] = run.getSelectedRange()
    return { run, position: start, count: Math.min(end, run.lastPosition) - start }
  })
}

/**
 * Returns the formatting of the first letter in a text that is about to be removed. If there are only drawings, notes
 * or the like, returns that of the text beside them or, without such text, of the paragraph mark. Undefined in
 * equations, and if there is nothing to remove.
 */
export function lookOf(stretches: readonly TextStretch[]): RemovedLook | undefined {
  const removed = stretches.filter(({ count }) => count > 0)
  const letters = removed.find(
    ({ run, position, count }) => hasLetters(run) && run.elements.slice(position, position + count).some(isLetter),
  )
  if (letters) return { props: continuedProps(letters.run), wasInLink: isInLink(letters.run) }
  const run = removed[0]?.run
  if (!run?.parent || run.math) return undefined
  const props = propsForTextAt(run.parent, run.parent.content.indexOf(run)) ?? run.paragraph?.markPr
  return props && { props, wasInLink: isInLink(run) }
}

export function lookOfSelection(paragraph: CParagraph): RemovedLook | undefined {
  const [first, last] = selectedItems(paragraph)
  return lookOf(paragraph.content.slice(first, last + 1).flatMap(selectedParts))
}

/** Lets the text that is typed next look like the removed one. */
export function continueLook(paragraph: CParagraph, { props, wasInLink }: RemovedLook): void {
  const place = typingPlace(paragraph)
  if (!place || place.run.math || place.run.pr.isEqual(props) || wasInLink !== isInLink(place.run)) return
  if (place.run.isEmpty()) runFormatting.set(place.run, props)
  else insertRunAt(paragraph, place, props)
}
