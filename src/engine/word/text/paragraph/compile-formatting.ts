import { MemoryStream } from '../../../common/base/memory-stream'
import { onResetEngine } from '../../../common/base/reset-engine'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { LineRule } from '../props/indent-spacing'
import type { CTabStops } from '../props/tab-stops'
import { compileStyleProps, findStyle } from '../styles/compile-style-props'
import { StyleType } from '../styles/style-props'
import type { TextSurroundings } from './text-surroundings'

/** The formatting that applies to a paragraph: its own, on top of that of its list, its style and its surroundings. */
export interface CompiledParagraph {
  readonly ParaPr: Readonly<CParagraphProps>
  /** Formatting of text that has none of its own. References to fonts of the theme are not resolved yet. */
  readonly TextPr: Readonly<CRunProps>
  /** Tab stops that the paragraph would have without its own. */
  readonly styleTabs: CTabStops
}

export function compileParagraph(
  surroundings: TextSurroundings,
  ownProps: Readonly<CParagraphProps>,
): CompiledParagraph {
  const { shape, numbering } = surroundings
  const { ParaPr, TextPr } = shape ? underShapeText(surroundings, ownProps) : underDocumentText(surroundings, ownProps)
  const styleTabs = ParaPr.Tabs ?? []
  ParaPr.merge(ownProps)
  ParaPr.PrChange = undefined
  // Documents store the alignment relative to the reading direction of the paragraph.
  if (ParaPr.Bidi && numbering) ParaPr.Jc = mirrored(ParaPr.Jc ?? Jc.Left)
  return { ParaPr: ParaPr.share(), TextPr, styleTabs }
}

/** Swaps left and right alignment. In right-to-left text, "left" is stored for the right side. */
export function mirrored<Alignment extends Jc | undefined>(alignment: Alignment): Alignment | Jc {
  if (alignment === Jc.Left) return Jc.Right
  return alignment === Jc.Right ? Jc.Left : alignment
}

/** The formatting that a paragraph inherits. */
interface Under {
  /** A copy that can still be changed. */
  readonly ParaPr: CParagraphProps
  readonly TextPr: Readonly<CRunProps>
}

/**
 * Returns the formatting that a paragraph of a document inherits. The formatting of a list level is directly below that
 * of the record that names the list: the paragraph's own properties, or one of the styles.
 */
function underDocumentText(
  { styles, numbering, tableStyle }: TextSurroundings,
  ownProps: Readonly<CParagraphProps>,
): Under {
  const ofStyle = compileStyleProps(styles, ownProps.PStyle, StyleType.Paragraph, tableStyle)
  const ParaPr = ofStyle.ParaPr.copy()
  // The paragraph's own reference can consist of the level alone.
  const reference = new CParagraphProps({ NumPr: ParaPr.NumPr }).merge(
    new CParagraphProps({ NumPr: ownProps.NumPr }),
  ).NumPr
  const level = numbering?.findList(reference)?.getLevel(reference?.Lvl ?? 0)
  if (level) {
    ParaPr.merge(level.ParaPr)
    if (!ownProps.NumPr) {
      const chain = [...styles.chainOf(findStyle(styles, ownProps.PStyle, StyleType.Paragraph))]
      const naming = chain.findIndex(style => style.props.ParaPr.NumPr)
      for (const style of chain.slice(0, naming + 1).reverse()) ParaPr.merge(style.props.ParaPr)
    }
  }
  return { ParaPr, TextPr: ofStyle.TextPr }
}

function underShapeText({ shape, tableStyle }: TextSurroundings, ownProps: Readonly<CParagraphProps>): Under {
  const ofLevel = shape?.getLevelTextStyles(ownProps.Lvl ?? 0)
  const ofStyle = ofLevel && compileStyleProps(ofLevel.styles, ofLevel.styleId, StyleType.Paragraph)
  const ParaPr = ofStyle?.ParaPr.copy() ?? new CParagraphProps().setDefaults()
  const TextPr = ofStyle?.TextPr.copy() ?? new CRunProps().setDefaults()
  const ofShape = ofLevel && shape?.getDefaultRunProps()
  if (ofShape) TextPr.merge(ofShape)
  if (tableStyle) {
    // Table styles of slides set no other text properties, and the same ones for all languages.
    const { Bold, Italic, FontRef, Unifill } = tableStyle.TextPr
    TextPr.merge(new CRunProps({ Bold, BoldCS: Bold, Italic, ItalicCS: Italic, FontRef, Unifill }))
  }
  const { LineSpacingReduction: reduction } = ownProps
  const { Line, LineRule: rule } = ParaPr.Spacing
  if (reduction !== undefined && Line !== undefined && rule === LineRule.Auto) {
    const spacing = ParaPr.Spacing.copy()
    spacing.Line = Line - reduction
    ParaPr.Spacing = spacing
  }
  if (ownProps.DefaultRunPr) TextPr.merge(ownProps.DefaultRunPr)
  return { ParaPr, TextPr: sharedRunProps(TextPr) }
}

/**
 * Returns the formatting of text: its own, on top of that of its character style and its paragraph. Fonts of the theme
 * are resolved.
 */
export function compileText(
  { styles, theme }: TextSurroundings,
  ofParagraph: Readonly<CRunProps>,
  ownProps: Readonly<CRunProps>,
): Readonly<CRunProps> {
  const props = ofParagraph.copy()
  if (ownProps.RStyle !== undefined) props.merge(compileStyleProps(styles, ownProps.RStyle, StyleType.Character).TextPr)
  props.merge(ownProps)
  props.PrChange = undefined
  props.resolveThemeFonts(theme.props.fontScheme)
  return sharedRunProps(props)
}

/** Shared properties, by their bytes. */
const knownRunProps = new Map<string, Readonly<CRunProps>>()
onResetEngine(() => knownRunProps.clear())

const bytes = new MemoryStream()
const decoder = new TextDecoder('latin1')

/** Returns one shared object for all equal properties, so that layout can compare them by identity. */
export function sharedRunProps(props: CRunProps): Readonly<CRunProps> {
  bytes.seek(0)
  props.write(bytes)
  const key = decoder.decode(bytes.getData())
  let known = knownRunProps.get(key)
  if (!known) knownRunProps.set(key, (known = props.share()))
  return known
}
