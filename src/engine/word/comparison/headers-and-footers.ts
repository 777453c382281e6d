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
 * Which header or footer of the base belongs to which one of the second document, by what is shown on the pages: sections are paired in
 * their order, and those that the second document lacks count as parts of its last one. Where only the second has one of its own, the
 * base gets one that says what the pages have shown there so far; where only the base has one, the other text is empty.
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
