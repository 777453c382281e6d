import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { history } from '../../../common/base/history/history'
import type { RecalcParagraph, SharedSource } from '../../../common/base/history/recalc-data'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { CObjectCollection, collectionContent } from '../object-collection'
import type { CParagraphProps } from '../props/paragraph-props'
import { addDefaultStyle, isDefaultStyleName } from './default-styles'
import { StyleDFH } from './style-dfh'
import { CStyleDefaults, StyleType, type CStyleFormatting } from './style-props'
import { WordStyle } from './word-style'

/** Paragraph that is updated when its style changes. */
export interface StyledParagraph extends RecalcParagraph {
  /** The paragraph's own properties. */
  readonly pr: Readonly<CParagraphProps>
  /** Removes the list reference from the paragraph's own properties. */
  setNumPr(listId: null): void
}

/**
 * Returns the paragraphs that have one of the styles or contain text with one. Paragraphs without a style have the
 * default one.
 */
type FindStyledParagraphs = (styleIds: ReadonlySet<string | undefined>) => readonly StyledParagraph[]

/** Ids of styles by their names. */
interface StyleNames {
  readonly exact: ReadonlyMap<string, string>
  readonly anyCase: ReadonlyMap<string, string>
}

const content = collectionContent<WordStyle>(
  StyleDFH.StyleCollection,
  StyleDFH.CollectionAddStyles,
  StyleDFH.CollectionRemoveStyles,
  object => object instanceof WordStyle,
)

/** The styles of a document, or of the texts in a drawing. */
export class CStyleCollection extends CObjectCollection<WordStyle> implements SharedSource<WordStyle> {
  readonly classNumber = StyleDFH.StyleCollection
  /**
   * Default styles and default formatting. The record is shared: `styleDefaultFields` replaces it with a changed copy.
   */
  props: CStyleDefaults
  /** Results of `compileStyleProps` since the last change. */
  readonly compiled = new Map<unknown, Map<string | undefined, Readonly<CStyleFormatting>>>()
  /** Finds the paragraphs that use certain styles. Set by the document. */
  findParagraphs: FindStyledParagraphs = () => []
  private names: StyleNames | undefined

  constructor(props = new CStyleDefaults().setDefaults(), id?: string) {
    super(content, id)
    this.props = props.share()
  }

  /** Returns the id of the first style with that name. For built-in styles, upper and lower case don't matter. */
  findIdByName(name: string): string | undefined {
    const { exact, anyCase } = (this.names ??= this.collectNames())
    return exact.get(name) ?? (isDefaultStyleName(name) ? anyCase.get(name.toLowerCase()) : undefined)
  }

  private collectNames(): StyleNames {
    const exact = new Map<string, string>()
    const anyCase = new Map<string, string>()
    for (const { id, props } of this.items.toReversed()) {
      const { Name: name = '' } = props
      exact.set(name, id)
      anyCase.set(name.toLowerCase(), id)
    }
    return { exact, anyCase }
  }

  /**
   * Returns the id of the heading style for an outline level from 0 to 8. The style is added if the document lacks it.
   */
  headingStyleId(level: number): string {
    const name = `heading ${level + 1}`
    return this.findIdByName(name) ?? addDefaultStyle(this, name).id
  }

  /** Returns the style of text, paragraphs or tables that name no style. */
  defaultStyle(type: StyleType): WordStyle | undefined {
    const { Paragraph, Character, Table } = this.props
    return [Paragraph, Character, Table].map(id => this.get(id)).find(style => style?.type === type)
  }

  /**
   * Returns the style and those that it is based on, directly or indirectly. The chain ends at a style that is missing,
   * has a different type or is already in the chain.
   */
  chainOf(style: WordStyle | undefined): ReadonlySet<WordStyle> {
    const chain = new Set<WordStyle>()
    for (let next = style; next && next.type === style?.type && !chain.has(next); next = this.get(next.props.BasedOn)) {
      chain.add(next)
    }
    return chain
  }

  protected override markUsersOf(style: WordStyle): void {
    history.recalcData.addSource(this, style)
  }

  /** Marks paragraphs for layout that have one of the styles, or a style that is based on one. */
  markUsers(changed: ReadonlySet<WordStyle>): void {
    const ids = new Set<string | undefined>([...changed].map(({ id }) => id))
    const based = this.items.filter(style => [...this.chainOf(style)].some(({ props }) => ids.has(props.BasedOn)))
    const all = new Set([...ids, ...based.map(({ id }) => id)])
    for (const paragraph of this.findParagraphs(all)) paragraph.onContentChanged()
  }

  /** Called when the defaults have changed, which affects all styles. */
  onDefaultsChanged(): void {
    this.onChange()
    for (const style of this.items) this.markUsersOf(style)
  }

  override onChange(): void {
    super.onChange()
    this.compiled.clear()
    this.names = undefined
  }

  override writeRecord(stream: MemoryStream): void {
    this.props.write(stream)
    super.writeRecord(stream)
  }

  override readRecord(stream: BinaryStreamReader): void {
    this.props = new CStyleDefaults().read(stream).share()
    super.readRecord(stream)
  }
}

registerObjectClass(StyleDFH.StyleCollection, id => new CStyleCollection(undefined, id))
