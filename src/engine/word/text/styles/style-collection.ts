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

/** A paragraph, as changes of its style know it. */
export interface StyledParagraph extends RecalcParagraph {
  /** Its own properties. */
  readonly pr: Readonly<CParagraphProps>
  /** Takes the paragraph out of the list that it names itself. */
  setNumPr(listId: null): void
}

/** Answers the paragraphs with one of the styles, or with text of one. Those without a style have the default one. */
type FindStyledParagraphs = (styleIds: ReadonlySet<string | undefined>) => readonly StyledParagraph[]

/** Ids by name. */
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

/** The styles of a document, or those of the texts of a drawing. */
export class CStyleCollection extends CObjectCollection<WordStyle> implements SharedSource<WordStyle> {
  readonly classNumber = StyleDFH.StyleCollection
  /** Shared: `styleDefaultFields` puts a changed copy here. */
  props: CStyleDefaults
  /** What `compileStyleProps` has compiled since the last change. */
  readonly compiled = new Map<unknown, Map<string | undefined, Readonly<CStyleFormatting>>>()
  /** A document registers itself here. */
  findParagraphs: FindStyledParagraphs = () => []
  private names: StyleNames | undefined

  constructor(props = new CStyleDefaults().setDefaults(), id?: string) {
    super(content, id)
    this.props = props.share()
  }

  /** The first style of that name. The names of built-in styles may differ in upper and lower case. */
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

  /** The style of headings of that outline level, 0 to 8. A document that lacks it gets it. */
  headingStyleId(level: number): string {
    const name = `heading ${level + 1}`
    return this.findIdByName(name) ?? addDefaultStyle(this, name).id
  }

  /** The style of what names none. */
  defaultStyle(type: StyleType): WordStyle | undefined {
    const { Paragraph, Character, Table } = this.props
    return [Paragraph, Character, Table].map(id => this.get(id)).find(style => style?.type === type)
  }

  /**
   * The style and those that it is based on, directly or not. A style that is missing, of another type or there already
   * ends the chain.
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

  /** Paragraphs with one of the styles, or with a style that is based on one, compile their properties again. */
  markUsers(changed: ReadonlySet<WordStyle>): void {
    const ids = new Set<string | undefined>([...changed].map(({ id }) => id))
    const based = this.items.filter(style => [...this.chainOf(style)].some(({ props }) => ids.has(props.BasedOn)))
    const all = new Set([...ids, ...based.map(({ id }) => id)])
    for (const paragraph of this.findParagraphs(all)) paragraph.refreshCompiledProps()
  }

  /** The defaults underlie every text. */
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
