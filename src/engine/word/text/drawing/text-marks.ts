import { onResetEngine } from '../../../common/base/reset-engine'
import type { CDocColor } from '../props/doc-color'

/** What the document shows behind its text beside formatting. */
export interface TextMarks {
  showsComment(id: string): boolean
  /** The id of the comment that is open on the screen. */
  readonly currentComment: string | undefined
  readonly showsSearchResults: boolean
  readonly showsOtherChanges: boolean
  /** Only forms or comments can be changed: what can be filled in stands out. */
  readonly isRestricted: boolean
  /** Behind forms, where the document wants one of its own. */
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

/** The document says what it shows; until then nothing is marked. */
export function registerTextMarks(marks: () => TextMarks): void {
  source = marks
}

export function shownTextMarks(): TextMarks {
  return source()
}
