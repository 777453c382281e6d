import { showsText } from '../annotations/annotation'
import { annotationFields, type CPdfComment } from '../annotations/annotation-props'
import { annotationsOf } from '../annotations/comment-changes'
import { plainTextOf } from '../annotations/rich-contents'
import type { CPdfPage } from './pdf-page'

/**
 * Hides blacked-out words in the comments of a page. `hide` returns a text without them. Texts that the page shows stay,
 * because people see them and can black them out. Must be called in an action.
 */
export function hideInComments(page: CPdfPage, hide: (text: string) => string): void {
  const cover = (comment: Readonly<CPdfComment>, isOnPage = false): Readonly<CPdfComment> => {
    const { text, subject, replies } = comment
    const covered = comment.copy()
    if (text !== undefined && !isOnPage) covered.text = hide(text)
    if (subject !== undefined) covered.subject = hide(subject)
    covered.replies = replies?.map(reply => cover(reply))
    return covered.share()
  }
  const numbers = new Set<number | undefined>(
    annotationsOf(page).flatMap(({ props }) => props.comment.objectNumber ?? []),
  )
  // Other pages can show the same marks, from which saving would write the words again.
  const marks = (page.document?.pages ?? [page])
    .flatMap(annotationsOf)
    .filter(mark => mark.page === page || numbers.has(mark.props.comment.objectNumber))
  for (const annotation of marks) {
    const { comment, richContents = [] } = annotation.props
    const isOnPage = showsText(annotation.props)
    annotationFields.comment.set(annotation, cover(comment, isOnPage))
    const formatted = plainTextOf(richContents)
    if (!isOnPage && hide(formatted) !== formatted) annotationFields.richContents.set(annotation, undefined)
  }
}
