import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { layoutPlaceOf, type LayoutPlace } from '../../text/fields/layout-places'
import type { OutlineDocument, OutlineHeading } from '../../text/numbering/outline-levels'
import { isContinuation, joinedParagraphs } from '../../text/paragraph/joined-paragraphs'
import { collectOutlineParagraphs, type OutlineParagraph } from '../../text/paragraph/outline-paragraphs'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { getMarkerText, getText } from '../../text/paragraph/paragraph-text'
import { onTextChanged } from '../../text/paragraph/text-listeners'
import type { CStyleCollection } from '../../text/styles/style-collection'
import { runAction } from '../actions'
import type { Document } from '../document'

const onlyText = { includeNumbering: false, paragraphSeparator: '', cellSeparator: '', rowSeparator: '' }

/** A heading of the main text, used for lists of headings. */
class DocumentHeading implements OutlineHeading<CParagraph> {
  readonly paragraph: CParagraph
  readonly level: number

  constructor({ paragraph, level }: OutlineParagraph) {
    this.paragraph = paragraph
    this.level = level
  }

  /** Text of the heading with its number. */
  get text(): string {
    const text = Array.from(joinedParagraphs(this.paragraph), paragraph => getText(paragraph, onlyText)).join('')
    return `${getMarkerText(this.paragraph).trim()} ${text}`.trim()
  }

  /** Position of the heading. Undefined if it isn't laid out yet. */
  get place(): LayoutPlace | undefined {
    const [first] = this.paragraph.content
    return first && layoutPlaceOf(first, this.paragraph)
  }
}

/** Headings of a document. After `follow` was called, only changed paragraphs are checked again. */
export class DocumentOutline implements OutlineDocument<CParagraph> {
  private readonly document: Document
  private isFollowed = false
  private readonly changed = new Set<CParagraph>()
  /** Headings by paragraph. Undefined for paragraphs that are not headings. */
  private known: ReadonlyMap<CParagraph, DocumentHeading | undefined> = new Map()
  private paragraphs: readonly CParagraph[] = []
  private found: readonly DocumentHeading[] = []

  constructor(document: Document) {
    this.document = document
  }

  /** Keeps the headings up to date for a list that remains on the screen. Returns a function that stops this. */
  follow(): () => void {
    const stop = onTextChanged(paragraph => this.changed.add(paragraph))
    this.isFollowed = true
    return () => {
      stop()
      this.isFollowed = false
      this.known = new Map()
    }
  }

  /** Headings in the order of the text. */
  get outline(): readonly DocumentHeading[] {
    const { changed, isFollowed, known } = this
    const { paragraphs } = this.document
    if (isFollowed && this.paragraphs === paragraphs && changed.size === 0) return this.found
    const headings = new Map(
      paragraphs.map(paragraph => {
        const isKnown = known.has(paragraph) && !changed.has(paragraph)
        return [paragraph, isKnown ? known.get(paragraph) : headingOf(paragraph)]
      }),
    )
    changed.clear()
    this.paragraphs = paragraphs
    this.found = [...headings.values()]
      .filter(heading => heading !== undefined)
      .filter(({ paragraph }) => !isContinuation(paragraph))
    if (isFollowed) this.known = headings
    return this.found
  }

  get styles(): CStyleCollection {
    return this.document.styles
  }

  areLocked(paragraphs: readonly CParagraph[]): boolean {
    return coEditing.isLocked(check => {
      for (const paragraph of paragraphs) paragraph.checkLock(check, LockCheckKind.CheckElementContent)
    })
  }

  runAction(description: number, change: () => void): void {
    runAction(this.document, description, change)
  }
}

function headingOf(paragraph: CParagraph): DocumentHeading | undefined {
  const found: OutlineParagraph[] = []
  collectOutlineParagraphs(paragraph, found, { levels: [1, 9], withoutDrawings: true })
  return found[0] && new DocumentHeading(found[0])
}
