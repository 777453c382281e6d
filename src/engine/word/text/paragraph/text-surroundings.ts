import { objectRegistry } from '../../../common/base/object-registry'
import { onResetEngine } from '../../../common/base/reset-engine'
import type { CColorMapping } from '../../../common/drawing/format/color-mapping'
import type { ColorContext } from '../../../common/drawing/format/colors'
import { createDefaultTheme } from '../../../common/drawing/format/default-theme'
import type { CDrawingTheme } from '../../../common/drawing/format/theme'
import type { CMathSettings } from '../../math/math-settings'
import type { CNumberingTable } from '../numbering/numbering-table'
import { LineRule } from '../props/indent-spacing'
import type { CParagraphProps } from '../props/paragraph-props'
import type { CRunProps } from '../props/run-props'
import type { TextFormatting } from '../styles/compile-style-props'
import { CStyleCollection } from '../styles/style-collection'
import { compileParagraph, compileText, sharedRunProps, type CompiledParagraph } from './compile-formatting'

/** Formatting that a shape gives to its text. After a change, the text needs new surroundings. */
export interface ShapeTextStyles {
  /** Returns the styles of a level from 0 to 8, and the id of the style that its paragraphs have. */
  getLevelTextStyles(level: number): { readonly styles: CStyleCollection; readonly styleId: string } | undefined
  getDefaultRunProps(): Readonly<CRunProps> | undefined
}

interface Given {
  readonly styles: CStyleCollection
  readonly theme: CDrawingTheme
  /** Which colours of the theme a slide uses for text and background. */
  readonly mapping?: Readonly<CColorMapping> | undefined
  readonly numbering?: CNumberingTable
  readonly tableStyle?: TextFormatting
  readonly shape?: ShapeTextStyles
  readonly mathSettings?: (() => Readonly<CMathSettings> | undefined) | undefined
}

/**
 * The formatting that a text inherits. Texts with the same surroundings share one object, together with the formatting
 * that has been compiled for them. It is compiled again after styles, lists or the theme have changed.
 */
export class TextSurroundings {
  readonly styles: CStyleCollection
  readonly theme: CDrawingTheme
  readonly mapping: Readonly<CColorMapping> | undefined
  /** Context for the colours of text, tables and borders. */
  readonly colorContext: ColorContext
  /** Lists of a text document. Undefined in other documents. */
  readonly numbering: CNumberingTable | undefined
  /** Text formatting from the style of the table that contains the text. */
  readonly tableStyle: TextFormatting | undefined
  /** Formatting from the shape, chart or spreadsheet cell that contains the text. */
  readonly shape: ShapeTextStyles | undefined
  /**
   * Returns how the document shows its equations. It is called each time, because the document's settings are replaced
   * as a whole. If missing, the defaults apply.
   */
  readonly mathSettings: (() => Readonly<CMathSettings> | undefined) | undefined

  private changeCount = -1
  private paragraphs = new WeakMap<Readonly<CParagraphProps>, CompiledParagraph>()
  private texts = new WeakMap<Readonly<CRunProps>, WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>>()

  constructor({ styles, theme, mapping, numbering, tableStyle, shape, mathSettings }: Given) {
    this.styles = styles
    this.theme = theme
    this.mapping = mapping
    this.colorContext = { theme, mapping }
    this.numbering = numbering
    this.tableStyle = tableStyle
    this.shape = shape
    this.mathSettings = mathSettings
  }

  /**
   * The same surroundings without the reduction that makes text fit into its shape. Screens show the font sizes without
   * this reduction, and commands calculate new sizes from them.
   */
  get unscaled(): TextSurroundings {
    return this
  }

  /** Returns the formatting of paragraphs that have these properties of their own. */
  paragraph(ownProps: Readonly<CParagraphProps>): CompiledParagraph {
    this.forgetOutdated()
    let compiled = this.paragraphs.get(ownProps)
    if (!compiled) this.paragraphs.set(ownProps, (compiled = compileParagraph(this, ownProps)))
    return compiled
  }

  /**
   * Returns the formatting of text with the properties `ownProps` in paragraphs with the properties `ofParagraph`.
   * Equal results are the same object.
   */
  text(ofParagraph: Readonly<CParagraphProps>, ownProps: Readonly<CRunProps>): Readonly<CRunProps> {
    const { TextPr } = this.paragraph(ofParagraph)
    let ofParagraphs = this.texts.get(TextPr)
    if (!ofParagraphs) this.texts.set(TextPr, (ofParagraphs = new WeakMap()))
    let compiled = ofParagraphs.get(ownProps)
    if (!compiled) ofParagraphs.set(ownProps, (compiled = compileText(this, TextPr, ownProps)))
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

/** How much text is reduced to fit into its shape. */
export interface TextScale {
  /** Factor for the font size. */
  readonly size: number
  /** Reduction of line spacing, as a fraction of single spacing. */
  readonly lineReduction: number
  /** Factor for the indents of paragraphs, 1 if missing. */
  readonly indents?: number
}

/**
 * Surroundings of text that is shown smaller than its formatting says. Layout and drawing don't have to treat it
 * differently.
 */
export class ScaledSurroundings extends TextSurroundings {
  private readonly original: TextSurroundings
  private readonly scale: TextScale
  private readonly scaledParagraphs = new WeakMap<CompiledParagraph, CompiledParagraph>()
  private readonly scaledTexts = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

  constructor(unscaled: TextSurroundings, scale: TextScale) {
    super(unscaled)
    this.original = unscaled
    this.scale = scale
  }

  override get unscaled(): TextSurroundings {
    return this.original
  }

  override paragraph(ownProps: Readonly<CParagraphProps>): CompiledParagraph {
    const compiled = this.original.paragraph(ownProps)
    let scaled = this.scaledParagraphs.get(compiled)
    if (!scaled) {
      const { ParaPr, TextPr, styleTabs } = compiled
      scaled = { ParaPr: this.scaledSpacing(ParaPr), TextPr: this.scaledText(TextPr), styleTabs }
      this.scaledParagraphs.set(compiled, scaled)
    }
    return scaled
  }

  override text(ofParagraph: Readonly<CParagraphProps>, ownProps: Readonly<CRunProps>): Readonly<CRunProps> {
    return this.scaledText(this.original.text(ofParagraph, ownProps))
  }

  private scaledSpacing(props: Readonly<CParagraphProps>): Readonly<CParagraphProps> {
    const { size, lineReduction, indents = 1 } = this.scale
    const { Line = 1, LineRule: rule = LineRule.Auto, Before = 0, After = 0 } = props.Spacing
    const scaled = props.copy()
    const spacing = props.Spacing.copy()
    spacing.Line = rule === LineRule.Auto ? Math.max(Line - lineReduction, Line * smallestLine) : Line * size
    spacing.Before = Before * size
    spacing.After = After * size
    scaled.Spacing = spacing
    if (indents !== 1) {
      const { Left = 0, FirstLine = 0 } = props.Ind
      scaled.Ind = Object.assign(props.Ind.copy(), { Left: Left * indents, FirstLine: FirstLine * indents })
    }
    return scaled.share()
  }

  private scaledText(props: Readonly<CRunProps>): Readonly<CRunProps> {
    let scaled = this.scaledTexts.get(props)
    if (!scaled) {
      const { FontSize, FontSizeCS } = props
      const smaller = props.copy()
      smaller.FontSize = FontSize && FontSize * this.scale.size
      smaller.FontSizeCS = FontSizeCS && FontSizeCS * this.scale.size
      this.scaledTexts.set(props, (scaled = sharedRunProps(smaller)))
    }
    return scaled
  }
}

/** Smallest factor for the line spacing of a paragraph, so that a large reduction never leaves lines without height. */
const smallestLine = 0.5

let ofDocuments: TextSurroundings | undefined
let ofShapes: TextSurroundings | undefined

onResetEngine(() => {
  ofDocuments = ofShapes = undefined
})

/** Returns the surroundings of a text without a container, which contain only defaults. */
export function defaultSurroundings(isInDocument: boolean): TextSurroundings {
  if (isInDocument) return (ofDocuments ??= createDefaults())
  return (ofShapes ??= createDefaults({ getLevelTextStyles: () => undefined, getDefaultRunProps: () => undefined }))
}

/** Creates surroundings with the defaults. They belong to no document, so they take no id in it. */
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
