import { objectRegistry } from '../../../common/base/object-registry'
import { onResetEngine } from '../../../common/base/reset-engine'
import { createDefaultTheme } from '../../../common/drawing/format/default-theme'
import type { CDrawingTheme } from '../../../common/drawing/format/theme'
import type { CNumberingTable } from '../numbering/numbering-table'
import type { CParagraphProps } from '../props/paragraph-props'
import type { CRunProps } from '../props/run-props'
import type { TextFormatting } from '../styles/compile-style-props'
import { CStyleCollection } from '../styles/style-collection'
import { compileParagraph, compileText, type CompiledParagraph } from './compile-formatting'

/** What a shape gives to the text inside. Whoever changes it gives the text new surroundings. */
export interface ShapeTextStyles {
  /** The styles of a level from 0 to 8, and the one that its paragraphs have. */
  getLevelTextStyles(level: number): { readonly styles: CStyleCollection; readonly styleId: string } | undefined
  getDefaultRunProps(): Readonly<CRunProps> | undefined
}

interface Given {
  readonly styles: CStyleCollection
  readonly theme: CDrawingTheme
  readonly numbering?: CNumberingTable
  readonly tableStyle?: TextFormatting
  readonly shape?: ShapeTextStyles
}

/**
 * Where a text finds the formatting that it does not have itself. Texts that have the same around them share one, and
 * with it what has been compiled for them. That holds while the change counters of styles, lists and theme stand still.
 */
export class TextSurroundings {
  readonly styles: CStyleCollection
  readonly theme: CDrawingTheme
  /** Missing outside word-processing documents. */
  readonly numbering: CNumberingTable | undefined
  /** What the style of the table gives that the text stands in. */
  readonly tableStyle: TextFormatting | undefined
  /** Of text in shapes, charts and cells of a spreadsheet. */
  readonly shape: ShapeTextStyles | undefined

  private changeCount = -1
  private paragraphs = new WeakMap<Readonly<CParagraphProps>, CompiledParagraph>()
  private texts = new WeakMap<Readonly<CRunProps>, WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>>()

  constructor({ styles, theme, numbering, tableStyle, shape }: Given) {
    this.styles = styles
    this.theme = theme
    this.numbering = numbering
    this.tableStyle = tableStyle
    this.shape = shape
  }

  /** What holds for paragraphs with these properties of their own. */
  paragraph(own: Readonly<CParagraphProps>): CompiledParagraph {
    this.forgetOutdated()
    let compiled = this.paragraphs.get(own)
    if (!compiled) this.paragraphs.set(own, (compiled = compileParagraph(this, own)))
    return compiled
  }

  /** What holds for text with its own properties in such paragraphs. Where the result is equal, it is the same record. */
  text(ofParagraph: Readonly<CParagraphProps>, own: Readonly<CRunProps>): Readonly<CRunProps> {
    const { TextPr } = this.paragraph(ofParagraph)
    let ofParagraphs = this.texts.get(TextPr)
    if (!ofParagraphs) this.texts.set(TextPr, (ofParagraphs = new WeakMap()))
    let compiled = ofParagraphs.get(own)
    if (!compiled) ofParagraphs.set(own, (compiled = compileText(this, TextPr, own)))
    return compiled
  }

  private forgetOutdated(): void {
    const changeCount = this.styles.changeCount + this.theme.changeCount + (this.numbering?.changeCount ?? 0)
    if (changeCount === this.changeCount) return
    this.changeCount = changeCount
    this.paragraphs = new WeakMap()
    this.texts = new WeakMap()
  }
}

let ofDocuments: TextSurroundings | undefined
let ofShapes: TextSurroundings | undefined

onResetEngine(() => {
  ofDocuments = ofShapes = undefined
})

/** Of a text that stands nowhere: the defaults alone. */
export function defaultSurroundings(isInDocument: boolean): TextSurroundings {
  if (isInDocument) return (ofDocuments ??= createDefaults())
  return (ofShapes ??= createDefaults({ getLevelTextStyles: () => undefined, getDefaultRunProps: () => undefined }))
}

/** They belong to no document, so they take no id in it. */
function createDefaults(shape?: ShapeTextStyles): TextSurroundings {
  return objectRegistry.withoutRegistration(
    () =>
      new TextSurroundings({
        styles: new CStyleCollection(),
        theme: createDefaultTheme(),
        ...(shape && { shape }),
      }),
  )
}
