import { CBlockContainer } from '../blocks/block-container'
import type { Document } from '../document/document'
import { CHeaderFooterPart } from '../sections/header-footer-part'
import { footerSlots, headerSlots } from '../sections/section-changes'
import { headerFooterSlots } from '../sections/section-props'
import { outsideDocument } from './second-document'

const sides = [
  { kind: 'header', side: 'headerReference', slots: headerSlots },
  { kind: 'footer', side: 'footerReference', slots: footerSlots },
] as const

/**
 * Pairs the headers and footers of the base with those that the second document shows on the corresponding pages.
 * Sections are paired in order. Sections that the second document lacks are paired with its last one. If only the
 * second document has its own header in a place, the base gets a copy of the header that it has shown there so far. If
 * the second document shows none in a place, the header of the base is paired with an empty text.
 */
export function pairHeadersAndFooters(
  base: Document,
  second: Document,
): readonly (readonly [base: CBlockContainer, second: CBlockContainer])[] {
  const pairs: (readonly [CBlockContainer, CBlockContainer])[] = []
  const last = second.sections.count - 1
  for (const [index, { section }] of base.sections.entries.entries()) {
    const other = second.sections.entries[index]?.section
    for (const { kind, side, slots } of sides) {
      for (const slot of headerFooterSlots) {
        const found = second.sections.findPart(Math.min(index, last), side, slot)
        let part = section[side][slot]
        if (!part && !other?.[side][slot]) continue
        if (!part) {
          part = base.sections.findPart(index, side, slot)?.copy() ?? new CHeaderFooterPart(base.headersFooters, kind)
          slots[slot].set(section, part)
        }
        pairs.push([part.content, found?.content ?? outsideDocument(() => new CBlockContainer())])
      }
    }
  }
  return pairs
}
