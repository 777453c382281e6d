/*
 * Changes the formatting of a paragraph's mark through recorded setters: `applyMarkProps` works
 * out the new properties, and `markFormatting` stores them on the paragraph and tells it that its
 * content changed.
 */
import { ofClass } from '../../../common/base/history/zyl-dfh'
import type { RunPropsRequest } from '../props/run-props'
import { recordedRunProps } from '../run/recorded-run-props'
import { RunDFH } from '../run/run-dfh'
import { changedRunProps } from '../run/run-formatting'
import { unscaledMarkProps } from './compiled-props'
import type { CParagraph } from './paragraph'
import { ParagraphDFH } from './paragraph-dfh'

/** Recorded setters for the formatting of a paragraph's mark. */
export const markFormatting = recordedRunProps<CParagraph>(RunDFH.MarkProps, {
  isTarget: ofClass(ParagraphDFH.Paragraph),
  get: paragraph => paragraph.markPr,
  put(paragraph, props) {
    paragraph.markPr = props
  },
  after: paragraph => paragraph.onContentChanged(),
})

/** Changes the formatting of the paragraph's mark. */
export function applyMarkProps(paragraph: CParagraph, request: RunPropsRequest): void {
  // The request is resolved against the current properties first, so the setter gets the resulting
  // properties, not the request.
  markFormatting.set(paragraph, changedRunProps(paragraph.markPr, request, unscaledMarkProps(paragraph)))
}
