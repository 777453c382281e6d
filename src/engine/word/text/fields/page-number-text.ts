import type { CParagraph } from '../paragraph/paragraph'
import { currentDocument } from './field-document'
import { formatFieldNumber, formatFieldText, hasNumberFormat } from './result-formats'

/** Returns the number of a page as text. Without a number format in `formats`, it has the format of the section. */
export function pageNumberText(formats: readonly string[], paragraph: CParagraph | undefined, page: number): string {
  if (!hasNumberFormat(formats)) {
    return formatFieldText(paragraph?.parent?.getPageNumber?.(page) ?? String(page + 1), formats)
  }
  const info = currentDocument?.getPageNumberInfo(page)
  return formatFieldNumber(!info || info.hasNoSection ? page + 1 : info.pageNumber, formats)
}

export function pageCountText(formats: readonly string[], paragraph: CParagraph | undefined): string {
  return formatFieldNumber(paragraph?.parent?.getPageCount?.() ?? 1, formats)
}
