import { addElement } from '../../blocks/container-content'
import type { BlockElement } from '../../text/block-element'
import { FieldKind } from '../../text/fields/instruction-rows'
import { quoteArgument } from '../../text/fields/field-instruction'
import { updateField } from '../../text/fields/field-editing'
import { createTextRun } from '../../text/fields/field-result'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { insertContentItem } from '../../text/paragraph/paragraph-content'
import { setKeepNext } from '../../text/paragraph/paragraph-setters'
import { setParagraphStyle } from '../../text/paragraph/paragraph-style'
import { addDefaultStyle } from '../../text/styles/default-styles'
import type { Document } from '../document'
import { insertComplexField } from './insert-field'

export interface Caption {
  /** Word for the kind of elements that are numbered together, such as "Table". */
  readonly label: string
  /** Whether the label is shown before the number. */
  readonly isLabelShown: boolean
  /** Number format as it is named in fields, such as "ARABIC" or "ROMAN". */
  readonly format: string
  /** Text after the number. */
  readonly text: string
  /** Whether the caption is above the elements. */
  readonly isBefore: boolean
  /**
   * If set, the number begins again with each heading of this level (from 1), and the number of the heading comes
   * first.
   */
  readonly chapter?: { readonly level: number; readonly separator: string } | undefined
}

/**
 * Adds a caption to consecutive elements, and updates the numbers of later captions. Must be called inside an action.
 */
export function addCaption(
  document: Document,
  elements: readonly BlockElement[],
  caption: Caption,
): CParagraph | undefined {
  const [first, last] = [elements[0], elements.at(-1)]
  const container = containerOf(first?.parent)
  if (!first || !last || !container) return undefined
  const paragraph = container.createParagraph()
  addElement(container, caption.isBefore ? first.index : last.index + 1, paragraph)
  const { styles } = document
  setParagraphStyle(paragraph, styles.findIdByName('caption') ?? addDefaultStyle(styles, 'caption').id)
  if (caption.isBefore) setKeepNext(paragraph, true)
  write(paragraph, caption)
  updateNumbersBehind(document, paragraph, caption.label)
  return paragraph
}

function write(paragraph: CParagraph, { label, isLabelShown, format, text, chapter }: Caption): void {
  const add = (part: string): void => {
    if (part !== '') insertContentItem(paragraph, paragraph.content.length - 1, createTextRun(part))
  }
  if (isLabelShown) add(`${label} `)
  if (chapter) {
    insertComplexField(paragraph, `STYLEREF ${chapter.level} \\n`)
    add(chapter.separator)
  }
  const identifier = /\s/.test(label) ? quoteArgument(label) : label
  insertComplexField(paragraph, `SEQ ${identifier} \\* ${format}${chapter ? ` \\s ${chapter.level}` : ''}`)
  add(/^[\p{L}\p{N}]/u.test(text) ? ` ${text}` : text)
}

function updateNumbersBehind(document: Document, paragraph: CParagraph, label: string): void {
  const ofLabel = document.fields.fields.filter(
    ({ instruction: { kind, args } }) => kind === FieldKind.Seq && args[0]?.toLowerCase() === label.toLowerCase(),
  )
  const captionIndex = ofLabel.findIndex(field => field.paragraph === paragraph)
  for (const field of ofLabel.slice(captionIndex + 1)) updateField(field)
}
