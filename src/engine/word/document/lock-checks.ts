import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { LockCheckKind, type LockCheck } from '../../common/base/co-editing/object-lock'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { checkLock } from '../blocks/text-queries'
import type { BlockElement } from '../text/block-element'
import type { CParagraphContentPos } from '../text/paragraph/content-pos'
import { selectionEnds } from '../text/paragraph/cursor-moves'
import type { CParagraph } from '../text/paragraph/paragraph'
import { getContentPos } from '../text/paragraph/paragraph-selection'
import { elementBefore, elementBehind, placeAt } from '../text/paragraph/text-walk'
import type { Document } from './document'
import { currentText } from './position-types'
import { shareRange } from './range-marks'
import { selectedTexts } from './selected-texts'

/** What a command changes besides the selection. */
export type LockedParts =
  | { readonly elements: readonly BlockElement[]; readonly kind: LockCheckKind }
  | { readonly headersFooters: true }
  /** The settings of all sections. */
  | { readonly sections: true }

/** Whether somebody else holds what a command of that kind would change, or the document doesn't allow it. */
export function isSelectionLocked(document: Document, kind: LockCheckKind, parts?: LockedParts): boolean {
  const { editor } = document
  if (editor && !editor.permits('edit', kind)) {
    editor.refuse()
    return true
  }
  return coEditing.isLocked(check => {
    if (kind !== LockCheckKind.CheckNone) for (const text of selectedTexts(document)) checkLock(text, check, kind)
    if (parts) checkParts(document, check, parts)
  })
}

function checkParts({ headersFooters, sections, id }: Document, check: LockCheck, parts: LockedParts): void {
  if ('headersFooters' in parts) check.add(headersFooters.lock, `${id}.headers`)
  else if ('sections' in parts) check.add(sections.lock, `${id}.sections`)
  else for (const element of parts.elements) element.checkLock(check, parts.kind)
}

/**
 * What is selected lies in a range that the user may edit although the document is restricted. At the edge of a range, nothing
 * beyond it can be removed.
 */
export function isSelectionInRangeMarks(document: Document, kind: LockCheckKind): boolean {
  const { rangeMarks } = document
  if (rangeMarks.all.size === 0) return false
  const text = currentText(document)
  if (isSelectionUse(text)) {
    const first = getCurrentParagraph(text, { inSelection: 'first' })
    const last = getCurrentParagraph(text, { inSelection: 'last' })
    const start = first && placeAt(first, selectionEdge(first, 'start'))
    const end = last && placeAt(last, selectionEdge(last, 'end'))
    return !!start && !!end && shareRange(rangeMarks.getRangesAt(start), rangeMarks.getRangesAt(end))
  }
  const paragraph = getCurrentParagraph(text)
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  if (!place) return false
  const ranges = rangeMarks.getRangesAt(place)
  if (ranges.size === 0) return false
  const beside =
    kind === LockCheckKind.CheckRemove
      ? elementBefore(place)
      : kind === LockCheckKind.CheckDelete
        ? elementBehind(place)
        : place
  return beside !== undefined && shareRange(ranges, rangeMarks.getRangesAt(beside))
}

function selectionEdge(paragraph: CParagraph, edge: 'start' | 'end'): CParagraphContentPos {
  const [start, end] = selectionEnds(paragraph)
  return edge === 'start' ? start : end
}
