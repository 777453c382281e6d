import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { LockCheckKind, type LockCheck } from '../../common/base/co-editing/object-lock'
import { checkLock } from '../blocks/text-queries'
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
    if (kind !== LockCheckKind.CheckNone) checkLock(currentText(document), check, kind)
    if (parts) checkParts(document, check, parts)
  })
}

function checkParts({ headersFooters, id }: Document, check: LockCheck, parts: LockedParts): void {
  if ('headersFooters' in parts) check.add(headersFooters.lock, `${id}.headers`)
  else for (const element of parts.elements) element.checkLock(check, parts.kind)
}
