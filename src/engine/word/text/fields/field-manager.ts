import { CSimpleField } from '../containers/simple-field'
import type { ParagraphItem } from '../item-contract'
import { isFieldCharacter } from '../layout/field-state'
import { findItem, isTextRun } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent, runsOf } from '../paragraph/paragraph-content'
import { drawnParagraphs } from '../run/drawn-texts'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import { CFieldCharGroup, fieldTextVersion } from './complex-field'
import type { FieldDocument } from './field-document'
import { SequenceList } from './sequence-list'

/** A field of either kind: one made of field characters, or a simple field. */
export type TextField = CFieldCharGroup | CSimpleField

/** Returns the run at the end of a field. Its place and its language apply to the whole field. */
export function lastRunOf(field: TextField): CTextRun | undefined {
  return field instanceof CSimpleField ? [...runsOf(field)].at(-1) : field.end?.run
}

type FieldTexts = Pick<FieldDocument, 'paragraphs' | 'otherParagraphs'>

/**
 * Finds the fields of a document. It searches the text again only if fields, drawings or paragraphs have been added or
 * removed.
 */
export class FieldManager {
  private readonly document: FieldTexts
  private found: readonly TextField[] = []
  private foundIn: object | undefined = undefined
  private readonly sequences = new Map<string, SequenceList>()
  private orderOf: ReadonlyMap<CParagraph, number> = new Map()
  private orderedParagraphs: readonly CParagraph[] | undefined = undefined

  constructor(document: FieldTexts) {
    this.document = document
  }

  /** All fields in reading order, beginning with the main text. They include those in the texts of drawings. */
  get fields(): readonly TextField[] {
    const version = fieldTextVersion()
    if (this.foundIn !== version) {
      this.foundIn = version
      this.sequences.clear()
      const { paragraphs, otherParagraphs } = this.document
      this.found = [...paragraphs, ...otherParagraphs].flatMap(({ content, mayHaveFields }) =>
        mayHaveFields ? collectFields(content, { withDrawings: true }) : [],
      )
    }
    return this.found
  }

  /** Returns the numbers of a sequence, such as that of figures. The identifier isn't case-sensitive. */
  getSequence(identifier: string): SequenceList {
    const { fields } = this
    const key = identifier.toLowerCase()
    const known = this.sequences.get(key)
    if (known?.isCurrent()) return known
    const sequence = new SequenceList(this.document.paragraphs, fields, key)
    this.sequences.set(key, sequence)
    return sequence
  }

  /** Returns the index of a paragraph in the main text, or -1 if it is elsewhere. */
  indexOf(paragraph: CParagraph): number {
    const { paragraphs } = this.document
    if (this.orderedParagraphs !== paragraphs) {
      this.orderedParagraphs = paragraphs
      this.orderOf = new Map(paragraphs.map((other, index) => [other, index]))
    }
    return this.orderOf.get(paragraph) ?? -1
  }

  /**
   * Returns a negative number if `a` comes before `b` in the document. Text in a drawing has the place at which the
   * drawing is anchored.
   */
  compare(a: PlacedItem, b: PlacedItem): number {
    const [path, other] = [withHolders(a), withHolders(b)]
    for (const [level, item] of path.entries()) {
      const order = other[level] ? this.compareInText(item, other[level]) : 1
      if (order !== 0) return order
    }
    return path.length - other.length
  }

  /** Compares two items of the same text. Outside the main text, their paragraphs need to have the same parent. */
  private compareInText(a: PlacedItem, b: PlacedItem): number {
    if (a.paragraph && b.paragraph && a.paragraph !== b.paragraph) {
      const order = this.indexOf(a.paragraph) - this.indexOf(b.paragraph)
      const areSiblings = a.paragraph.parent === b.paragraph.parent
      return order === 0 && areSiblings ? a.paragraph.index - b.paragraph.index : order
    }
    const [position, other] = [findItem(a), findItem(b)]
    return position && other ? position.compare(other) : 0
  }
}

type PlacedItem = ParagraphItem & { readonly paragraph: CParagraph | undefined }

/** Returns the runs with the drawings that contain an item, the outermost first, and the item itself at the end. */
function withHolders(item: PlacedItem): readonly PlacedItem[] {
  const holder = item.paragraph?.parent?.holder
  return holder ? [...withHolders(holder), item] : [item]
}

/**
 * Returns the fields that begin in the items, in reading order. With `withDrawings`, they include those in the texts of
 * drawings.
 */
export function collectFields(
  items: readonly ParagraphItem[],
  options: { readonly withDrawings?: boolean } = {},
): readonly TextField[] {
  return items.flatMap((item): readonly TextField[] => {
    if (isTextRun(item)) {
      const drawn = options.withDrawings ? drawnParagraphs(item) : []
      const ownFields = item.holdsFields ? collectFieldsOf(item.elements) : []
      return [...ownFields, ...drawn.flatMap(({ content }) => collectFields(content, options))]
    }
    const inner = isItemParent(item) ? collectFields(item.content, options) : []
    return item instanceof CSimpleField ? [item, ...inner] : inner
  })
}

/** Returns the fields that begin among the elements of a run. */
export function collectFieldsOf(elements: readonly CRunElement[]): readonly CFieldCharGroup[] {
  const begins = elements.filter(isFieldCharacter).filter(({ charKind }) => charKind === 'begin')
  return begins.flatMap(({ field }) => (field instanceof CFieldCharGroup ? [field] : []))
}
