import { compiledMarkProps } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import type { RunPropsRequest } from '../props/run-props'
import { recordedRunProps } from './recorded-run-props'
import { RunDFH } from './run-dfh'
import { changedRunProps } from './run-formatting'

/** Added to a paragraph like text, it formats the selection, or what is typed next. */
export class CTextPrItem {
  readonly request: RunPropsRequest

  constructor(request: RunPropsRequest) {
    this.request = request
  }
}

/** The recorded setters of the formatting of a paragraph's mark. */
export const markFormatting = recordedRunProps<CParagraph>(RunDFH.MarkProps, {
  get: paragraph => paragraph.markPr,
  put(paragraph, props) {
    paragraph.markPr = props
  },
  after: paragraph => paragraph.onContentChanged(),
})

/** Changes the formatting of the paragraph's mark. */
export function applyMarkProps(paragraph: CParagraph, request: RunPropsRequest): void {
  markFormatting.set(paragraph, changedRunProps(paragraph.markPr, request, compiledMarkProps(paragraph)))
}
