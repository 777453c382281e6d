import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { LockCheckKind, type LockCheck } from '../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../blocks/block-container'
import { meantElements, selectedDrawings } from '../blocks/container-selection'
import type { BlockElement } from '../text/block-element'
import type { Document } from './document'
import { currentText } from './position-types'

/** What a command changes besides the selection. */
export type LockedParts =
  | { readonly elements: readonly BlockElement[]; readonly kind: LockCheckKind }
  | { readonly headersFooters: true }

/** Whether somebody else holds what a command of that kind would change, or the document doesn't allow it. */
export function isSelectionLocked(document: Document, kind: LockCheckKind, parts?: LockedParts): boolean {
  const { editor } = document
  if (editor && !editor.permits('edit')) {
    editor.refuse()
    return true
  }
  return coEditing.isLocked(check => {
    if (kind !== LockCheckKind.CheckNone) checkText(currentText(document), check, kind)
    if (parts) checkParts(document, check, parts)
  })
}

/** The elements that a command is about. */
export function checkText(text: CBlockContainer, check: LockCheck, kind: LockCheckKind): void {
  const drawings = selectedDrawings(text)
  if (drawings) {
    drawings.checkLock(check, kind)
    return
  }
  const elements = text.selection.markers?.paragraphs ?? meantElements(text)
  // What is deleted over several elements is the content of all of them.
  const asked = elements.length > 1 && kind === LockCheckKind.CheckDelete ? LockCheckKind.CheckRemove : kind
  for (const element of elements) element.checkLock(check, asked)
}

function checkParts({ headersFooters, id }: Document, check: LockCheck, parts: LockedParts): void {
  if ('headersFooters' in parts) check.add(headersFooters.lock, `${id}.headers`)
  else for (const element of parts.elements) element.checkLock(check, parts.kind)
}
