/*
 * Builds an annotation in memory whose comment carries the current user and time; callers then
 * insert it into a page's list themselves.
 */
import { createGuid } from '../../common/base/guid'
import type { CPdfDocument } from '../document/pdf-document'
import type { PdfAnnotationType } from '../module/pdf-codes'
import { CPdfAnnotation } from './annotation'
import { CPdfAnnotationProps, CPdfComment } from './annotation-props'

/** Creates an annotation of the current user, which is on no page yet. */
export function createAnnotation(
  { editor }: CPdfDocument,
  type: PdfAnnotationType,
  props: ConstructorParameters<typeof CPdfAnnotationProps>[0],
  comment: ConstructorParameters<typeof CPdfComment>[0] = {},
): CPdfAnnotation {
  const { id: userId = '', name: userName = '' } = editor?.user ?? {}
  const now = Date.now()
  // The caller's fields are spread last, so any that `addNote` passes replace these defaults.
  const written = new CPdfComment({
    guid: createGuid(),
    userId,
    userName,
    created: now,
    utcTime: String(now),
    ...comment,
  })
  // `comment` follows the spread, so a comment within `props` is dropped, whereas a `type` there
  // would win.
  return new CPdfAnnotation(new CPdfAnnotationProps({ type, ...props, comment: written.share() }).share())
}
