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

/** A field of either kind. */
export type TextField = CFieldCharGroup | CSimpleField

/** The run at the end of a field, whose place and language count for the whole. */
export function lastRunOf(field: TextField): CTextRun | undefined {
  return field instanceof CSimpleField ? [...runsOf(field)].at(-1) : field.end?.run
}

type FieldTexts = Pick<FieldDocument, 'paragraphs' | 'otherParagraphs'>

/** The fields of a document. It goes through the text only when fields or paragraphs have come or gone. */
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

  /** In reading order, the main text first, those in the texts of drawings too. */
  get fields(): readonly TextField[] {
    const version = fieldTextVersion()
    if (this.foundIn !== version) {
      this.foundIn = version
      this.sequences.clear()
      const { paragraphs, otherParagraphs } = this.document
      this.found = [...paragraphs, ...otherParagraphs].flatMap(({ content }) =>
        collectFields(content, { withDrawings: true }),
      )
    }
    return this.found
  }

  /** The numbers of one sequence, such as that of figures. Identifiers have no upper and lower case. */
  getSequence(identifier: string): SequenceList {
    const { fields } = this
    const key = identifier.toLowerCase()
    const known = this.sequences.get(key)
    if (known?.isCurrent()) return known
    const sequence = new SequenceList(this.document.paragraphs, fields, key)
    this.sequences.set(key, sequence)
    return sequence
  }

  /** The index of a paragraph in the main text; -1 elsewhere. */
  indexOf(paragraph: CParagraph): number {
    const { paragraphs } = this.document
    if (this.orderedParagraphs !== paragraphs) {
      this.orderedParagraphs = paragraphs
      this.orderOf = new Map(paragraphs.map((other, index) => [other, index]))
    }
    return this.orderOf.get(paragraph) ?? -1
  }

  /** Below 0 when the first stands before the other. Text in a drawing stands where the drawing is anchored. */
  compare(a: PlacedItem, b: PlacedItem): number {
    const [path, other] = [withHolders(a), withHolders(b)]
    for (const [level, item] of path.entries()) {
      const order = other[level] ? this.compareInText(item, other[level]) : 1
      if (order !== 0) return order
    }
    return path.length - other.length
  }

  /** Outside of the main text, only items in paragraphs beside each other are compared. */
  private compareInText(a: PlacedItem, b: PlacedItem): number {
    if (a.paragraph && b.paragraph && a.paragraph !== b.paragraph) {
      const order = this.indexOf(a.paragraph) - this.indexOf(b.paragraph)
      const areSiblings = a.paragraph.parent === b.paragraph.parent
      return order === 0 && areSiblings ? a.paragraph.index - b.paragraph.index : order
    }
    const [place, other] = [findItem(a), findItem(b)]
    return place && other ? place.compare(other) : 0
  }
}

type PlacedItem = ParagraphItem & { readonly paragraph: CParagraph | undefined }

/** The runs with the drawings in which an item stands, the outermost first, and the item itself. */
function withHolders(item: PlacedItem): readonly PlacedItem[] {
  const holder = item.paragraph?.parent?.holder
  return holder ? [...withHolders(holder), item] : [item]
}

/** The fields that begin in the items, in reading order; on request, also those in the texts of their drawings. */
export function collectFields(
  items: readonly ParagraphItem[],
  options: { readonly withDrawings?: boolean } = {},
): readonly TextField[] {
  return items.flatMap((item): readonly TextField[] => {
    if (isTextRun(item)) {
      const drawn = options.withDrawings ? drawnParagraphs(item) : []
      return [...collectFieldsOf(item.elements), ...drawn.flatMap(({ content }) => collectFields(content, options))]
    }
    const inner = isItemParent(item) ? collectFields(item.content, options) : []
    return item instanceof CSimpleField ? [item, ...inner] : inner
  })
}

/** Those that begin among the elements of a run. */
export function collectFieldsOf(elements: readonly CRunElement[]): readonly CFieldCharGroup[] {
  const begins = elements.filter(isFieldCharacter).filter(({ charKind }) => charKind === 'begin')
  return begins.flatMap(({ field }) => (field instanceof CFieldCharGroup ? [field] : []))
}
