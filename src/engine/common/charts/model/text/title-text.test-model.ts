/*
 * Reads what a title shows, for tests: its rich text with one line for each paragraph, or the
 * default text if it has no rich text.
 */
import { paragraphsOf } from '../../../../word/blocks/container-selection'
import { getText } from '../../../../word/text/paragraph/paragraph-text'
import type { CChartTitle } from '../parts/title'
import { getDefaultText } from './title-text'

/** Returns the shown text of the title, without formatting. */
export function getTitleText(title: CChartTitle): string {
  const { content } = title.richText ?? {}
  if (!content) return getDefaultText(title)
  return paragraphsOf(content)
    .map(paragraph => getText(paragraph, { paragraphSeparator: '' }))
    .join('\n')
}
