import { selectedRange } from '../../blocks/container-selection'
import { sectionFields } from '../../sections/section-changes'
import type { CSectionProps } from '../../sections/section-props'
import { CLineNumbering } from '../../sections/section-settings'
import { DocPosType } from '../../text/block-element'
import type { Document } from '../document'

/** Sections that a command changes: the selected ones, those from the cursor on, or all. */
export type SectionScope = 'selection' | 'fromHere' | 'document'

function sectionsOf(document: Document, scope: SectionScope): readonly CSectionProps[] {
  const { sections, cursor, selection } = document
  const all = sections.entries.map(({ section }) => section)
  if (scope === 'document') return all
  if (cursor.type !== DocPosType.Content) return []
  const [first, last] = selection.isUsed ? selectedRange(document) : [cursor.index, cursor.index]
  return all.slice(sections.indexAt(first), scope === 'fromHere' ? undefined : sections.indexAt(last) + 1)
}

/**
 * Changes the line numbers of sections. Undefined fields remain unchanged. Without settings, the line numbers are
 * removed.
 */
export function applyLineNumbering(
  document: Document,
  scope: SectionScope,
  settings: Readonly<CLineNumbering> | undefined,
): void {
  for (const section of sectionsOf(document, scope)) {
    const before = section.settings.lnNumType
    if (!settings) {
      if (before) sectionFields.lnNumType.set(section, undefined)
      continue
    }
    const next = (before?.copy() ?? new CLineNumbering()).merge(settings)
    if (!next.countBy) next.countBy = 1
    if (!before || !next.isEqual(before)) sectionFields.lnNumType.set(section, next)
  }
}
