import type { CBlockContainer } from '../blocks/block-container'
import { addPart, createPart, type HeaderFooterKind } from '../document/commands/header-footer-commands'
import type { Document } from '../document/document'
import { outermostText } from '../document/document-texts'
import type { CHeaderFooterPart } from '../sections/header-footer-part'
import type { CSectionProps, HeaderFooterSlot } from '../sections/section-props'

interface Draft {
  readonly part: CHeaderFooterPart
  readonly section: CSectionProps
  readonly slot: HeaderFooterSlot
}

/**
 * Headers and footers that a script has asked for, although the document doesn't have them. They are added to the
 * document when the script changes them.
 */
export class HeaderDrafts {
  private drafts: readonly Draft[] = []

  textFor(document: Document, section: CSectionProps, kind: HeaderFooterKind, slot: HeaderFooterSlot): CBlockContainer {
    const known = this.drafts.find(
      draft => draft.section === section && draft.part.kind === kind && draft.slot === slot,
    )
    if (known) return known.part.content
    const part = createPart(document, kind)
    this.drafts = [...this.drafts, { part, section, slot }]
    return part.content
  }

  /** Adds the drafts that contain the given texts. Must be called inside an action. */
  keep(texts: readonly (CBlockContainer | undefined)[]): void {
    if (this.drafts.length === 0) return
    const changed = new Set(texts.map(outermostText))
    const isChanged = ({ part }: Draft): boolean => changed.has(part.content)
    const changedDrafts = this.drafts.filter(isChanged)
    this.drafts = this.drafts.filter(draft => !isChanged(draft))
    for (const { part, section, slot } of changedDrafts) addPart(section, slot, part)
  }
}
