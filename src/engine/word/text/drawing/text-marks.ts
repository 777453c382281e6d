import { onResetEngine } from '../../../common/base/reset-engine'
import type { CDocColor } from '../props/doc-color'

/** Marks that the document shows behind its text, in addition to the formatting. */
export interface TextMarks {
  showsComment(id: string): boolean
  /** Id of the comment that is open on the screen. */
  readonly currentComment: string | undefined
  readonly showsSearchResults: boolean
  readonly showsOtherChanges: boolean
  /** Whether only forms or comments can be changed. Forms then have a more noticeable colour. */
  readonly isRestricted: boolean
  /** Background colour of forms, if the document sets one. */
  readonly formColor?: Readonly<CDocColor> | undefined
}

export const noTextMarks: TextMarks = {
  showsComment: () => false,
  currentComment: undefined,
  showsSearchResults: false,
  showsOtherChanges: false,
  isRestricted: false,
}

let source = (): TextMarks => noTextMarks
onResetEngine(() => (source = () => noTextMarks))

/** Sets the function that returns the document's marks. Until then, nothing is marked. */
export function registerTextMarks(marks: () => TextMarks): void {
  source = marks
}

export function shownTextMarks(): TextMarks {
  return source()
}
