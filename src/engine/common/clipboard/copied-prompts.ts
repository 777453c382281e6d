/** Copies the placeholder texts of content controls to the document into which the controls are pasted. */
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CContentControlSettings, ControlWithSettings } from '../../word/controls/control-settings'
import { type CDocPart, glossaryOf, isUsualPart, textOfItems } from '../../word/controls/doc-part-store'
import { controlsInParagraph } from '../../word/controls/form-list'
import type { Document } from '../../word/document/document'
import type { BlockElement } from '../../word/text/block-element'
import type { ParagraphItem } from '../../word/text/item-contract'
import { expectGlossary } from '../binary/word/glossary-table'

/**
 * Adds the placeholder texts that the controls in `elements` use to `target`. `elements` are copied from `source` and
 * aren't part of a document yet.
 */
export function copyPrompts(source: Document, target: Document, elements: readonly BlockElement[]): void {
  const names = new Map<string, string>()
  const copyPromptOf = (control: ControlWithSettings, items: readonly ParagraphItem[]): void => {
    const { placeholder: name, isPlaceholderShown } = control.settings
    if (name === undefined || isUsualPart(name)) return
    if (names.size === 0) expectGlossary(source)
    const prompt = glossaryOf(source).findDocPart(name)?.items ?? (isPlaceholderShown ? items : undefined)
    if (!names.has(name)) names.set(name, prompt ? nameIn(target, name, prompt) : name)
    if (names.get(name) !== name) rename(control, names.get(name))
  }
  for (const paragraph of paragraphsOf({ content: elements })) {
    for (const control of paragraph.controls) copyPromptOf(control, paragraph.content.slice(0, -1))
    for (const control of controlsInParagraph(paragraph)) copyPromptOf(control, control.content)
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

function rename(control: ControlWithSettings, name: string | undefined): void {
  const settings: CContentControlSettings = control.settings.copy()
  settings.placeholder = name
  control.settings = settings.share()
}
