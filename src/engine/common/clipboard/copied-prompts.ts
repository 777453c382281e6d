/** Copies the placeholder texts of content controls to the document into which the controls are pasted. */
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CContentControlSettings, ControlWithSettings } from '../../word/controls/control-settings'
import { type CDocPart, glossaryOf, textOfItems } from '../../word/controls/doc-part-store'
import { controlsInParagraph } from '../../word/controls/form-list'
import type { Document } from '../../word/document/document'
import type { BlockElement } from '../../word/text/block-element'
import type { ParagraphItem } from '../../word/text/item-contract'
import { expectGlossary, partsOfControls } from '../binary/word/glossary-table'

/**
 * Adds the placeholder texts that the controls in `elements` use to `target`. `elements` are copied from `source` and
 * aren't part of a document yet.
 */
export function copyPrompts(source: Document, target: Document, elements: readonly BlockElement[]): void {
  const paragraphs = paragraphsOf({ content: elements })
  expectGlossary(source)
  const names = new Map(
    partsOfControls(paragraphs, source).map(({ props: { name = '' }, items }) => [name, nameIn(target, name, items)]),
  )
  for (const control of paragraphs.flatMap(paragraph => [...paragraph.controls, ...controlsInParagraph(paragraph)])) {
    const { placeholder = '' } = control.settings
    const name = names.get(placeholder)
    if (name !== undefined && name !== placeholder) rename(control, name)
  }
}

/**
 * Returns the name of a placeholder text in `target`, and adds the text if it is missing. The name changes if `target`
 * has another text with the same name.
 */
function nameIn(target: Document, name: string, items: readonly ParagraphItem[]): string {
  const glossary = glossaryOf(target)
  const known: CDocPart | undefined = glossary.findDocPart(name)
  if (known && textOfItems(known.items) === textOfItems(items)) return name
  const copies = items.flatMap(item => item.copy({}) ?? [])
  return (known ? glossary.newDocPart(copies) : glossary.newDocPart(copies, name)).props.name ?? name
}

function rename(control: ControlWithSettings, name: string): void {
  const settings: CContentControlSettings = control.settings.copy()
  settings.placeholder = name
  control.settings = settings.share()
}
