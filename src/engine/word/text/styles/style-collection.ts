import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { RecalcParagraph } from '../../../common/base/history/recalc-data'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { CFormatObjectBase } from '../../../common/drawing/format/format-object-base'
import type { CParagraphProps } from '../props/paragraph-props'
import { addDefaultStyle, isDefaultStyleName } from './default-styles'
import { styleList } from './style-changes'
import { StyleDFH } from './style-dfh'
import { CStyleDefaults, StyleType, type CStyleFormatting } from './style-props'
import type { WordStyle } from './word-style'

/** A paragraph, as changes of its style know it. */
export interface StyledParagraph extends RecalcParagraph {
  /** Its own properties. */
  readonly pr: Readonly<CParagraphProps>
  /** Takes the paragraph out of the list that it names itself. */
  setNumPr(listId: null): void
}

/** Answers the paragraphs with the style, or with text of the style. Those without one have the default style. */
export type FindStyledParagraphs = (styleId: string) => readonly StyledParagraph[]

/** Ids by name. */
interface StyleNames {
  readonly exact: ReadonlyMap<string, string>
  readonly anyCase: ReadonlyMap<string, string>
}

/** The styles of a document, or those of the texts of a drawing. `styleDefaultFields` changes its defaults. */
export class CStyleCollection extends CFormatObjectBase<CStyleDefaults> {
  readonly classNumber = StyleDFH.StyleCollection
  /** In the order in which they are saved. `add` and `remove` change it. */
  readonly styles: WordStyle[] = []
  /** Every change raises it, undo and redo included: what was computed from the styles holds while it stands. */
  changeCount = 0
  /** What `compileStyleProps` has compiled since the last change. */
  readonly compiled = new Map<unknown, Map<string | undefined, Readonly<CStyleFormatting>>>()
  /** A document registers itself here. */
  findParagraphs: FindStyledParagraphs = () => []
  private readonly byId = new Map<string, WordStyle>()
  private names: StyleNames | undefined

  constructor(props = new CStyleDefaults().setDefaults(), id?: string) {
    super(props, id)
  }

  get(styleId: string | undefined): WordStyle | undefined {
    return styleId === undefined ? undefined : this.byId.get(styleId)
  }

  /** The first style of that name. The names of built-in styles may differ in upper and lower case. */
  findIdByName(name: string): string | undefined {
    const { exact, anyCase } = (this.names ??= this.collectNames())
    return exact.get(name) ?? (isDefaultStyleName(name) ? anyCase.get(name.toLowerCase()) : undefined)
  }

  private collectNames(): StyleNames {
    const exact = new Map<string, string>()
    const anyCase = new Map<string, string>()
    for (const { id, props } of this.styles.toReversed()) {
      const { Name: name = '' } = props
      exact.set(name, id)
      anyCase.set(name.toLowerCase(), id)
    }
    return { exact, anyCase }
  }

  /** A style that stands in a collection already stays there. */
  add(style: WordStyle): void {
    if (!style.collection) styleList.insert(this, this.styles.length, [style])
  }

  remove(style: WordStyle): void {
    if (style.collection === this) styleList.remove(this, this.styles.indexOf(style))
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

  /** Paragraphs with a style that `changed` is or underlies compile their properties again; without it, all do. */
  refreshParagraphs(changed?: WordStyle): void {
    for (const style of this.styles) {
      if (changed && !this.chainOf(style).has(changed)) continue
      for (const paragraph of this.findParagraphs(style.id)) paragraph.refreshCompiledProps()
    }
  }

  refreshRecalcData(): void {
    this.refreshParagraphs()
  }

  /** Follows every change of the collection and its styles. */
  onChange(): void {
    this.changeCount++
    this.compiled.clear()
    this.names = undefined
  }

  /** Only for the changes of `styleList`, which record it. */
  putIn(position: number, added: readonly WordStyle[]): void {
    this.styles.splice(position, 0, ...added)
    for (const style of added) {
      this.byId.set(style.id, style)
      style.collection = this
    }
  }

  /** Only for the changes of `styleList`, which record it. */
  takeOut(position: number, count: number): void {
    for (const style of this.styles.splice(position, count)) {
      this.byId.delete(style.id)
      style.collection = undefined
    }
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    stream.writeInt32(this.styles.length)
    for (const style of this.styles) styleList.list.form.write(stream, style)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const style = styleList.list.form.read(stream)
      if (style && !style.collection) this.putIn(this.styles.length, [style])
    }
    this.onChange()
  }
}

registerObjectClass(StyleDFH.StyleCollection, id => new CStyleCollection(undefined, id))
