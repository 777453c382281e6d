import type { ParagraphItem } from '../item-contract'
import type { CParagraphProps } from '../props/paragraph-props'
import type { CRunProps } from '../props/run-props'
import { textElements } from '../run/run-content'
import { CTextRun } from '../run/text-run'

/** A part of a result that goes over paragraphs, or the whole of one that does not. */
export interface ResultParagraph {
  /** They are new, and stand nowhere yet. */
  readonly items: readonly ParagraphItem[]
  /** Missing: those of the paragraph in which the field stands. */
  readonly pr?: Readonly<CParagraphProps>
}

/** Text gets the formatting that the field's switches ask for; other content has its own. */
export type FieldResult = string | readonly ResultParagraph[]

/** A new run that stands nowhere. */
export function createTextRun(text: string, pr?: Readonly<CRunProps>): CTextRun {
  const run = new CTextRun()
  if (pr) run.pr = pr
  run.fill(textElements(text))
  return run
}

/** Its paragraphs are parted by blanks. */
export function textOfResult(result: FieldResult): string {
  if (typeof result === 'string') return result
  const texts = result.map(({ items }) => {
    const request = { text: '' as string | undefined, lineBreakText: ' ' }
    for (const item of items) item.collectText(request)
    return request.text ?? ''
  })
  return texts.join(' ')
}
