/*
 * Works out the number of a page from the section with which it begins. The section's first number
 * is counted forward from the nearest section at or before it that restarts numbering or already
 * has a stored number. Results are kept in the section entries, so later calls can begin from
 * them.
 */
import type { PageNumberInfo } from '../text/fields/field-document'
import type { SectionEntry, SectionsInfo } from './sections-info'

const noSection: PageNumberInfo = { firstPageNumber: 0, pageNumber: 0, sectionIndex: 0, hasNoSection: true }

/** Returns the page numbers of a page that begins with the given section. */
export function getPageNumberInfo(
  { entries }: SectionsInfo,
  page: number,
  sectionIndex: number | undefined,
): PageNumberInfo {
  const entry = entries[sectionIndex ?? -1]
  if (!entry || sectionIndex === undefined) return noSection
  const firstPageNumber = firstNumberOf(entries, sectionIndex)
  const firstPage = sectionIndex === 0 ? 0 : entry.firstPage
  return { firstPageNumber, pageNumber: firstPageNumber + Math.max(page - firstPage, 0), sectionIndex }
}

/** Whether a section continues the page numbers of the previous one. */
function continues({ section: { settings } }: SectionEntry): boolean {
  // A continuous section goes on counting even if it states a start number.
  return (settings.pgNumType.start ?? -1) < 0 || settings.type === 'continuous'
}

function firstNumberOf(entries: readonly SectionEntry[], index: number): number {
  let known = index
  while (known > 0 && entries[known]!.firstNumber === undefined && continues(entries[known]!)) known--
  let number = 1
  for (let i = known; i <= index; i++) {
    const entry = entries[i]!
    const { type, pgNumType } = entry.section.settings
    const { start = -1 } = pgNumType
    // Adds the pages between the two section starts: number 5 on page 2 leads to 9 on page 6. The
    // first section counts from page 0.
    if (i > known) number += Math.max(entry.firstPage - (i === 1 ? 0 : entries[i - 1]!.firstPage), 0)
    else number = start < 0 ? 1 : start
    const isEven = number % 2 === 0
    if ((type === 'oddPage' && isEven) || (type === 'evenPage' && !isEven)) number++
    // A number stored earlier wins over the one just counted.
    entry.firstNumber ??= number
    number = entry.firstNumber
  }
  return number
}
