import type { CParagraph } from '../paragraph/paragraph'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'

/** A request to remove text. */
export interface RemovalRequest {
  /** Whether other content replaces the removed text. */
  readonly isForInput: boolean
  /** Whether something is selected. Otherwise the element beside the cursor is removed. */
  readonly hasSelection: boolean
}

/**
 * Rules of an object that controls the text inside it, such as a content control. Runs and containers get the rules
 * from the objects around them.
 */
export interface TypingRules {
  /** Whether only a placeholder is shown, which is hidden from keyboards. */
  isPlaceholder(): boolean
  /** Whether text can be typed. Otherwise, the user chooses something or changes nothing. */
  readonly acceptsText: boolean
  /** Whether links, fields, notes and other items can be inserted, and not only characters. */
  readonly acceptsItems: boolean
  /** Returns the elements to insert instead of the given ones. If there are none, the input is refused. */
  accept(elements: readonly CRunElement[]): readonly CRunElement[]
  /** Called before elements are inserted at the cursor. Removes the placeholder. */
  beforeInput(paragraph: CParagraph): void
  afterInput(paragraph: CParagraph): void
  /** Removes text in a special way. Returns true if nothing else has to be removed. */
  remove(request: RemovalRequest): boolean
  /** Called after a removal. `hasChanged` says whether there was anything to remove. */
  afterRemoval(request: RemovalRequest, hasChanged: boolean, paragraph: CParagraph): void
}

export function typingRulesOf(run: CTextRun): TypingRules | undefined {
  return run.parent?.typingRules
}
