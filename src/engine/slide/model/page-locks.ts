import { ObjectLock, type LockCheck } from '../../common/base/co-editing/object-lock'
import type { SlidePage } from './slide-page'

/** A part of a page that a user can lock: the whole page, or something on it other than drawings. */
export type PagePart = 'page' | 'layout' | 'background' | 'transition' | 'timing' | 'visibility' | 'footer'

const locks = new WeakMap<SlidePage, Map<PagePart, ObjectLock>>()

/** Returns the lock for a part of a page. */
export function lockOf(page: SlidePage, part: PagePart): ObjectLock {
  let ofPage = locks.get(page)
  if (!ofPage) locks.set(page, (ofPage = new Map()))
  let lock = ofPage.get(part)
  if (!lock) ofPage.set(part, (lock = new ObjectLock()))
  return lock
}

/** Asks for the lock of the same part of each page. */
export function checkPages(check: LockCheck, pages: Iterable<SlidePage>, part: PagePart): void {
  for (const page of pages) check.add(lockOf(page, part), part === 'page' ? page.id : `${page.id}/${part}`)
}
