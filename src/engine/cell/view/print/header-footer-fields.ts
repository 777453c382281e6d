/** Values of the fields in headers and footers, and the codes that the editor shows for them. */
import { translate } from '../../../common/base/translate'
import { shortDateCode } from '../../format/numbers/format-codes'
import { textOfRuns } from '../../format/numbers/format-runs'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { localSerial, SerialDate } from '../../format/numbers/serial-date'
import type { HeaderFooterPortion, PortionKind } from '../../model/page/header-footer-text'
import type { Worksheet } from '../../model/worksheet'

/** Information about a page that its fields can show. */
export interface PageFacts {
  /** Index among all printed pages, from 0. */
  readonly pageIndex: number
  /** Index among the pages of its sheet, from 0. */
  readonly sheetPageIndex: number
  readonly pageCount: number | string
  readonly sheet: Worksheet
  /** Title of the document, or "" if it has none. */
  readonly title: string
}

/** English names of the fields in codes such as "&[Page]". */
const fieldNames: Readonly<Partial<Record<PortionKind, string>>> = {
  pageNumber: 'Page',
  pageCount: 'Pages',
  date: 'Date',
  time: 'Time',
  picture: 'Picture',
  fileName: 'File',
  filePath: 'Path',
  tabName: 'Tab',
}

/**
 * Returns the text that the editor shows for a portion. Fields are named in the language of the interface. `text` is
 * the text of a portion that isn't a field.
 */
export function fieldCode(kind: PortionKind, text = ''): string {
  if (kind === 'text') return text
  return kind === 'lineBreak' ? '\n' : `&[${translate(fieldNames[kind] ?? '')}]`
}

export function fieldValue({ kind, text = '', offset = 0 }: HeaderFooterPortion, facts: PageFacts): string {
  switch (kind) {
    case 'pageNumber':
      return String(numberOfPage(facts) + offset)
    case 'pageCount':
      return String(facts.pageCount)
    case 'tabName':
      return facts.sheet.name
    case 'fileName':
      return facts.title
    case 'date':
      return formattedNow(shortDateCode(currentLocale()))
    case 'time':
      return formattedNow('h:mm')
    case 'lineBreak':
      return '\n'
    case 'text':
      return text
    default:
      return ''
  }
}

/**
 * Returns the number of a page. If the sheet has a first page number, its pages are counted from there, otherwise
 * through all printed pages.
 */
function numberOfPage({ sheet, pageIndex, sheetPageIndex }: PageFacts): number {
  const { useFirstPageNumber, firstPageNumber } = sheet.pageOptions.pageSetup
  return useFirstPageNumber && firstPageNumber !== undefined ? sheetPageIndex + firstPageNumber : pageIndex + 1
}

function formattedNow(code: string): string {
  const now = SerialDate.fromSerial(localSerial())
  const minutes = now.hours * 60 + now.minutes
  return textOfRuns(NumberFormatCache.get(code).format(now.toSerial() + minutes / (24 * 60)))
}
