/** What the fields above and below a page say, and the codes that stand for them in the editor. */
import { onResetEngine } from '../../../common/base/reset-engine'
import { shortDateCode } from '../../format/numbers/format-codes'
import { textOfRuns } from '../../format/numbers/format-runs'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { localSerial, SerialDate } from '../../format/numbers/serial-date'
import type { HeaderFooterPortion, PortionKind } from '../../model/page/header-footer-text'
import type { Worksheet } from '../../model/worksheet'

/** Where a page is. */
export interface PageFacts {
  /** Among all printed pages, from 0. */
  readonly pageIndex: number
  /** Among the pages of its sheet, from 0. */
  readonly sheetPageIndex: number
  readonly pageCount: number | string
  readonly sheet: Worksheet
  /** Of the document; empty when it has none. */
  readonly title: string
}

/** Words of the interface, in its language. */
interface HeaderFooterWords {
  /** In codes, by the field. */
  readonly codes: Readonly<Partial<Record<PortionKind, string>>>
  readonly confidential: string
  readonly preparedBy: string
  readonly page: string
  /** "%1" and "%2" stand for the numbers. */
  readonly pageOf: string
  readonly none: string
}

const englishWords: HeaderFooterWords = {
  codes: {
    ...{ pageNumber: 'Page', pageCount: 'Pages', date: 'Date', time: 'Time' },
    ...{ picture: 'Picture', fileName: 'File', filePath: 'Path', tabName: 'Tab' },
  },
  confidential: 'Confidential',
  preparedBy: 'Prepared by ',
  page: 'Page',
  pageOf: 'Page %1 of %2',
  none: 'None',
}

let words = englishWords
onResetEngine(() => (words = englishWords))

export const headerFooterWords = (): HeaderFooterWords => words

/** Those that are not given stay as they are. */
export function setHeaderFooterWords(given: Partial<HeaderFooterWords>): void {
  words = { ...words, ...given, codes: { ...words.codes, ...given.codes } }
}

/** As the editor shows it; `text` is that of a portion which is no field. */
export function fieldCode(kind: PortionKind, text = ''): string {
  if (kind === 'text') return text
  return kind === 'lineBreak' ? '\n' : `&[${words.codes[kind] ?? ''}]`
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

/** A sheet with a first number of its own is counted from there; all others run on. */
function numberOfPage({ sheet, pageIndex, sheetPageIndex }: PageFacts): number {
  const { useFirstPageNumber, firstPageNumber } = sheet.pageOptions.pageSetup
  return useFirstPageNumber && firstPageNumber !== undefined ? sheetPageIndex + firstPageNumber : pageIndex + 1
}

function formattedNow(code: string): string {
  const now = SerialDate.fromSerial(localSerial())
  const minutes = now.hours * 60 + now.minutes
  return textOfRuns(NumberFormatCache.get(code).format(now.toSerial() + minutes / (24 * 60)))
}
