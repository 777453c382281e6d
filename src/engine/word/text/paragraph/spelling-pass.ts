import { onResetEngine } from '../../../common/base/reset-engine'
import type { CParagraph } from './paragraph'

/** Looks through the words of a paragraph, in slices. */
export interface SpellingPass {
  /** Goes on where it had stopped. False: there is more to do. */
  continue(paragraph: CParagraph): boolean
}

let pass: SpellingPass | undefined
onResetEngine(() => registerSpelling(undefined))

/** Without a registered one, nothing counts as misspelt. */
export function registerSpelling(next: SpellingPass | undefined): void {
  pass = next
}

/** Checks some more words. True when the paragraph is through. */
export function continueSpellCheck(paragraph: CParagraph): boolean {
  return pass?.continue(paragraph) ?? true
}
