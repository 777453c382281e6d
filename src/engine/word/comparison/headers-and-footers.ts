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
 * Which header or footer of the base belongs to which one of the second document: sections are paired in their order. One that
 * only the second has is made, without text; where only the base has one, the other text is empty.
 */
export function* pairHeadersAndFooters(
  base: Document,
  second: Document,
): Generator<readonly [base: CBlockContainer, second: CBlockContainer]> {
  const others = second.sections.entries
  for (const [index, { section }] of base.sections.entries.entries()) {
    const other = others[index]?.section
    if (!other) continue
    for (const { kind, side, slots } of sides) {
      for (const slot of headerFooterSlots) {
        const found = other[side][slot]
        let part = section[side][slot]
        if (!part && !found) continue
        if (!part) slots[slot].set(section, (part = new CHeaderFooterPart(base.headersFooters, kind)))
        yield [part.content, found?.content ?? outsideDocument(() => new CBlockContainer())]
      }
    }
  }
}
