import { addElement, addElements } from '../../blocks/container-content'
import { getCurrentParagraph, moveCursorToElement } from '../../blocks/container-cursor'
import { enterControls } from '../../blocks/element-controls'
import { splitAtCursor } from '../../blocks/enter-and-delete'
import { footerSlots, headerSlots, sectionFields } from '../../sections/section-changes'
import { CSectionProps, headerFooterSlots } from '../../sections/section-props'
import type { SectionType } from '../../sections/section-settings'
import type { SectionEntry } from '../../sections/sections-info'
import { Table } from '../../tables/table'
import { splitTable } from '../../tables/rows-and-columns'
import { DocPosType } from '../../text/block-element'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { paragraphSection } from '../../text/paragraph/paragraph-changes'
import type { Document } from '../document'
import { currentSection } from './current-section'

/** Ends the section at the cursor. `type` says how the section after it begins. Does nothing outside the body. */
export function insertSectionBreak(document: Document, type: SectionType): void {
  if (document.cursor.type !== DocPosType.Content) return
  document.removeSelection()
  const section = currentSection(document)
  const end = makePlaceForBreak(document)
  if (!end) return
  const ended = new CSectionProps(document)
  ended.settings = section.settings
  // A header can't belong to two sections. The section after the break inherits those of the section before it.
  for (const [side, slots] of [['headerReference', headerSlots] as const, ['footerReference', footerSlots] as const]) {
    for (const slot of headerFooterSlots) {
      const part = section[side][slot]
      if (!part) continue
      slots[slot].set(section, undefined)
      slots[slot].set(ended, part)
    }
  }
  sectionFields.type.set(section, type)
  const { pgNumType } = section.settings
  if ((pgNumType.start ?? -1) >= 0) {
    const numbering = pgNumType.copy()
    numbering.start = -1
    sectionFields.pgNumType.set(section, numbering)
  }
  paragraphSection.set(end, ended)
}

/** Splits the text at the cursor, which moves to the second part. Returns the paragraph that ends the section. */
function makePlaceForBreak(document: Document): CParagraph | undefined {
  const element = document.content[document.cursor.index]
  if (element instanceof Table) return splitAtTable(document, element)
  const paragraph = getCurrentParagraph(document)
  if (!isParagraph(element) || paragraph !== element) return undefined
  moveCursorToElement(document, splitAtCursor(document, element), 'start')
  return element
}

function splitAtTable(document: Document, table: Table): CParagraph {
  const end = document.createParagraph()
  const lower = splitTable(table, table.currentCell?.row?.index ?? 0)
  for (const added of [end, ...(lower ? [lower] : [])]) enterControls(added, table.controls)
  if (lower) addElements(document, table.index + 1, [end, lower])
  else addElement(document, table.index, end)
  moveCursorToElement(document, lower ?? table, 'start')
  return end
}

/**
 * Keeps the headers and footers of sections whose section breaks were deleted since `before`. The following section,
 * which had inherited them, takes them over.
 */
export function keepInheritedHeaders({ sections }: Document, before: readonly SectionEntry[]): void {
  if (before === sections.entries) return
  let heir: CSectionProps | undefined
  for (const { section } of before.toReversed()) {
    if (sections.indexOf(section) >= 0) {
      heir = section
      continue
    }
    if (!heir) continue
    for (const [side, slots] of [
      ['headerReference', headerSlots] as const,
      ['footerReference', footerSlots] as const,
    ]) {
      for (const slot of headerFooterSlots) {
        const part = section[side][slot]
        if (!part || heir[side][slot]) continue
        slots[slot].set(section, undefined)
        slots[slot].set(heir, part)
      }
    }
  }
}
