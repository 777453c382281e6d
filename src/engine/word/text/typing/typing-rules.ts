import type { CParagraph } from '../paragraph/paragraph'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'

/** What somebody wants to remove. */
export interface RemovalRequest {
  /** Something else comes in its place. */
  readonly isForInput: boolean
  /** Something is selected. Otherwise what stands beside the cursor is meant. */
  readonly hasSelection: boolean
}

/** Who holds text and has a say in what is typed there, such as a content control. Runs and containers find it around them. */
export interface TypingRules {
  /** Only a text is shown that asks for another one: keyboards don't see it. */
  isPlaceholder(): boolean
  /** What comes in for these elements. Nothing: they are refused. */
  accept(elements: readonly CRunElement[]): readonly CRunElement[]
  /** It is about to come in where the cursor stands: what only asks for it goes. */
  beforeInput(paragraph: CParagraph): void
  afterInput(paragraph: CParagraph): void
  /** True: the rules have done what there is to do, and nothing else is removed. */
  remove(request: RemovalRequest): boolean
  /** `hasChanged`: there was something to remove. */
  afterRemoval(request: RemovalRequest, hasChanged: boolean, paragraph: CParagraph): void
}

export function typingRulesOf(run: CTextRun): TypingRules | undefined {
  return run.parent?.typingRules
}
