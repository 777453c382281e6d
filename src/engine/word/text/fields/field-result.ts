import type { ParagraphItem } from '../item-contract'
import type { CParagraphProps } from '../props/paragraph-props'
import type { CRunProps } from '../props/run-props'
import { textElements } from '../run/run-content'
import { CTextRun } from '../run/text-run'

/** Content of one paragraph in the result of a field. */
export interface ResultParagraph {
  /** New items that don't belong to a paragraph yet. */
  readonly items: readonly ParagraphItem[]
  /** Properties of the paragraph. If missing, those of the paragraph with the field apply. */
  readonly pr?: Readonly<CParagraphProps>
}

/** Result of a field. Text gets the formatting that the field's switches define, other content has its own. */
export type FieldResult = string | readonly ResultParagraph[]

/** Creates a run that doesn't belong to a paragraph yet. */
export function createTextRun(text: string, pr?: Readonly<CRunProps>): CTextRun {
  const run = new CTextRun()
  if (pr) run.pr = pr
  run.fill(textElements(text))
  return run
}

/** Returns the text of a result, with spaces between its paragraphs. */
export function textOfResult(result: FieldResult): string {
  if (typeof result === 'string') return result
  const texts = result.map(({ items }) => {
    const request = { text: '' as string | undefined, lineBreakText: ' ' }
    for (const item of items) item.collectText(request)
    return request.text ?? ''
  })
  return texts.join(' ')
}
