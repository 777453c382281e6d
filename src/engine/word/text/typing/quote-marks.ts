/*
 * Turns a numeric language code into quotation marks: the code gives a locale tag, which is looked
 * up in a table that is parsed on the first call and then kept. Languages without a matching row
 * get the English marks.
 */
import { findLocale } from '../../../cell/format/numbers/locales'
import { quoteMarkRows } from './quote-mark-rows'

interface QuotePair {
  readonly open: string
  readonly close: string
}

interface QuoteMarks {
  readonly double: QuotePair
  readonly single: QuotePair
}

const noBreakSpace = '\u00a0'
const english = marksFrom('“”‘’')

function marksFrom(marks: string): QuoteMarks {
  const [open = '', close = '', openSingle = '', closeSingle = ''] = marks
  return { double: { open, close }, single: { open: openSingle, close: closeSingle } }
}

let marksByTag: ReadonlyMap<string, QuoteMarks> | undefined

function readRows(): ReadonlyMap<string, QuoteMarks> {
  const rows = quoteMarkRows.trim().split('\n')
  return new Map(
    rows.flatMap(row => {
      const [marks = '', ...tags] = row.split(' ')
      return tags.map(tag => [tag, marksFrom(marks)] as const)
    }),
  )
}

/**
 * Returns the quotation marks of a language, such as 1033 for American English. French double quotes include a no-break
 * space.
 */
export function quoteMarksOf(language: number): QuoteMarks {
  const parts = findLocale(language)?.tag.split('-') ?? []
  marksByTag ??= readRows()
  // Drops subtags from the end until a row matches: de-AT is tried first, then de. A row for fr-CH
  // therefore wins over the one for fr.
  for (let count = parts.length; count > 0; count--) {
    const marks = marksByTag.get(parts.slice(0, count).join('-'))
    if (!marks) continue
    const { open, close } = marks.double
    // Only the first subtag is compared, so fr-CA and fr-CH get the no-break spaces too.
    const double = parts[0] === 'fr' ? { open: open + noBreakSpace, close: noBreakSpace + close } : marks.double
    return { ...marks, double }
  }
  return english
}
