import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { LockCheckKind, type LockCheck } from '../../common/base/co-editing/object-lock'
import { checkLock } from '../blocks/text-queries'
import type { CDocTableCell } from '../tables/table-cell'
import type { BlockElement } from '../text/block-element'
import { isInLockedControl } from './control-rights'
import type { Document } from './document'
import { areCellsInRangeMarks } from './range-rights'
import { selectedTexts } from './selected-texts'

/** Parts of the document that a command changes in addition to the selection. */
export type LockedParts =
  | { readonly elements: readonly BlockElement[]; readonly kind: LockCheckKind }
  /** Table cells that change as a whole, for example because their row is removed. */
  | { readonly cells: readonly CDocTableCell[] }
  | { readonly headersFooters: true }
  /** Settings of all sections. */
  | { readonly sections: true }

/**
 * Whether a command can't change the selection, because another user has locked it or the document doesn't allow it.
 */
export function isSelectionLocked(document: Document, kind: LockCheckKind, parts?: LockedParts): boolean {
  const { editor } = document
  // If only some ranges can be edited, nothing outside the selection can be changed, except for cells in such ranges.
  const isOutside =
    parts !== undefined &&
    editor?.isLimitedToRanges === true &&
    !('cells' in parts && areCellsInRangeMarks(document, parts.cells))
  if (editor && (isOutside || !editor.permits('edit', kind))) {
    editor.refuse()
    return true
  }
  return coEditing.isLocked(check => {
    if (kind !== LockCheckKind.CheckNone) for (const text of selectedTexts(document)) checkLock(text, check, kind)
    if (parts) checkParts(document, check, parts)
    if (isInLockedControl(document, kind)) check.refuse()
  })
}

function checkParts({ headersFooters, sections, id }: Document, check: LockCheck, parts: LockedParts): void {
  if ('headersFooters' in parts) check.add(headersFooters.lock, `${id}.headers`)
  else if ('sections' in parts) check.add(sections.lock, `${id}.sections`)
  else if ('elements' in parts) for (const element of parts.elements) element.checkLock(check, parts.kind)
}
