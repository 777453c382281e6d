import { BreakKind, RunElementKind, type ParagraphItem } from '../../../word/text/item-contract'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { CInlineContainer } from '../../../word/text/containers/inline-container'
import { docColor, shadingColor } from '../../../word/text/drawing/text-colors'
import type { CompiledParagraph } from '../../../word/text/paragraph/compile-formatting'
import { noParagraphProps, surroundingsOf } from '../../../word/text/paragraph/compiled-props'
import { CDocColor } from '../../../word/text/props/doc-color'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps, HighlightNone } from '../../../word/text/props/run-props'
import { CShading, ShdClear } from '../../../word/text/props/shading-border-measure'
import type { CRunElement } from '../../../word/text/run/run-element'
import { CRunBreak } from '../../../word/text/run/simple-elements'
import { CTextRun } from '../../../word/text/run/text-run'
import { compileStyleProps } from '../../../word/text/styles/compile-style-props'
import { StyleType } from '../../../word/text/styles/style-props'
import { c_oZylFill, DrawingColorKind, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { CColorModifierList } from '../format/color-modifiers'
import { type CDrawingColor, type ColorContext, rgbColor, schemeColor } from '../format/colors'
import { solidFill, solidFillFromRgb } from '../format/fills'

// Text in shapes and text in documents store the same formatting in different fields

// Conversion to text in shapes

const { Text, Space, Tab } = RunElementKind
const keptKinds: ReadonlySet<number> = new Set([Text, Space, Tab])

function isAllowedInShapes(element: CRunElement): boolean {
  return keptKinds.has(element.kind) || (element instanceof CRunBreak && element.breakKind === BreakKind.Line)
}

/** Returns the highlight that text of a document has in a shape, where it is stored in another field. */
export function highlightForShape(
  { Highlight: highlight = HighlightNone, Shd }: Readonly<CRunProps>,
  context: ColorContext,
): CDrawingColor | undefined {
  const color = highlight === HighlightNone ? shadingColor(Shd, context) : docColor(highlight)
  return color && rgbColor(color.R, color.G, color.B)
}

/**
 * Converts a run to text in a shape. If `isLink` is true, link formatting is set on the run itself, because shapes have
 * no character styles.
 */
function convertRunForShapeText(run: CTextRun, isLink = false): CTextRun {
  const converted = new CTextRun()
  converted.pr = isLink ? propsForShape(run, isLink) : sharedPropsForShape(run)
  converted.fill(run.elements.filter(isAllowedInShapes).map(element => element.copy()))
  return converted
}

/**
 * Converted run properties by the compiled formatting of the paragraph and the run's own properties. Runs of the same
 * appearance share them, so that the layout compiles the formatting of a long table only once.
 */
const ofParagraphs = new WeakMap<CompiledParagraph, WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>>()

function sharedPropsForShape(run: CTextRun): Readonly<CRunProps> {
  const { paragraph, pr } = run
  const around = surroundingsOf(paragraph).paragraph(paragraph?.pr ?? noParagraphProps)
  let ofRuns = ofParagraphs.get(around)
  if (!ofRuns) ofParagraphs.set(around, (ofRuns = new WeakMap()))
  let converted = ofRuns.get(pr)
  if (!converted) ofRuns.set(pr, (converted = propsForShape(run, false)))
  return converted
}

function propsForShape(run: CTextRun, isLink: boolean): Readonly<CRunProps> {
  const { styles, theme } = surroundingsOf(run.paragraph)
  const ofStyle = isLink ? undefined : compileStyleProps(styles, run.pr.RStyle, StyleType.Character).TextPr
  const props = ofStyle ? ofStyle.copy().merge(run.pr) : run.pr.copy()
  props.resolveThemeFonts(theme.props.fontScheme)
  props.RStyle = undefined
  props.PrChange = undefined
  props.HighlightColor = highlightForShape(run.pr, surroundingsOf(run.paragraph)) ?? props.HighlightColor
  props.Highlight = props.Shd = undefined
  if (isLink) {
    props.Unifill ??= solidFill(schemeColor(ThemeColorSlot.hlink))
    props.Underline = true
  }
  if (props.TextFill) {
    props.Unifill = props.TextFill
    props.TextFill = undefined
  }
  return props.share()
}

export interface InlineCopyOptions {
  /** Whether links are replaced by their text. */
  readonly flattenHyperlinks?: boolean
}

/**
 * Returns copies of paragraph items that are converted to text in shapes. Items that shapes can't contain are left out.
 */
export function copyInlineItems(
  items: readonly ParagraphItem[],
  options: InlineCopyOptions = {},
  isInLink = false,
): readonly ParagraphItem[] {
  return items.flatMap((item): ParagraphItem | readonly ParagraphItem[] => {
    if (item.hasOwnText) return item.copy({}) ?? []
    if (item instanceof CTextRun) return item.holdsEndMark() ? [] : [convertRunForShapeText(item, isInLink)]
    if (item instanceof CHyperlinkContainer && options.flattenHyperlinks) {
      return copyInlineItems(item.content, options)
    }
    if (item instanceof CInlineContainer) {
      const converted = copyInlineItems(item.content, options, isInLink || item.itemKind === 'hyperlink')
      const isKept = item.itemKind === 'hyperlink' || item.itemKind === 'contentControl'
      return isKept ? [item.createAlike().fill(converted)] : converted
    }
    return []
  })
}

// Conversion to text in documents

const equationFont = 'Cambria Math'

/** Returns the run properties that text documents use instead of `props`, or undefined if they are the same. */
export function runPropsForWordText(props: Readonly<CRunProps>, isMath = false): CRunProps | undefined {
  if (isMath) {
    const ofEquation = props.copy()
    ofEquation.RFonts = allFonts(equationFont)
    return ofEquation
  }
  const shaded = props.HighlightColor && withShading(props, props.HighlightColor)
  return withTextFill(shaded ?? props) ?? shaded
}

/** Replaces the highlight of a shape's text by a shading, because text documents have only a few highlights. */
function withShading(props: Readonly<CRunProps>, highlight: Readonly<CDrawingColor>): CRunProps {
  const converted = props.copy()
  converted.HighlightColor = undefined
  const { color, mods } = highlight
  const isPlain = color?.type === DrawingColorKind.rgb && !mods?.mods?.length
  converted.Shd = new CShading({
    Value: ShdClear,
    ...(isPlain
      ? { Fill: new CDocColor({ r: color.R, g: color.G, b: color.B, Auto: false }) }
      : { ThemeFill: solidFill(highlight) }),
  })
  return converted
}

/** Returns the properties with the text fill that text documents use, or undefined if it is the same. */
function withTextFill(props: Readonly<CRunProps>): CRunProps | undefined {
  const { Unifill: fill } = props
  if (!fill) return undefined
  const converted = props.copy()
  converted.Unifill = undefined
  const { fill: kind } = fill
  if (kind?.type === c_oZylFill.FILL_TYPE_PATTERN || kind?.type === c_oZylFill.FILL_TYPE_PICTURE) {
    converted.TextFill = solidFillFromRgb(0, 0, 0)
    return converted
  }
  const color = kind?.type === c_oZylFill.FILL_TYPE_SOLID ? kind.color : undefined
  if (color?.color?.type === DrawingColorKind.rgb && !color.mods?.mods?.length) {
    const { R: r, G: g, B: b } = color.color
    converted.Color = new CDocColor({ r, g, b, Auto: false })
    return converted
  }
  if (color?.color?.type === DrawingColorKind.scheme) {
    if (!color.mods?.mods?.length) return undefined
    const themed = color.copy()
    themed.mods = wordModifiers(color.mods)
    if (themed.mods) {
      converted.Unifill = solidFill(themed)
      return converted
    }
  }
  converted.TextFill = fill
  return converted
}

const wholeInFiles = 100_000

/**
 * Converts colour modifiers to the two that text documents support, which make theme colours lighter or darker. Returns
 * undefined if that isn't possible.
 */
function wordModifiers(list: Readonly<CColorModifierList>): CColorModifierList | undefined {
  const mods = list.mods ?? []
  if (mods.every(({ name }) => name === 'wordTint' || name === 'wordShade')) return list.copy()
  const [first, added, ...others] = mods
  if (first?.name !== 'lumMod' || others.length > 0) return undefined
  const { val: share = wholeInFiles } = first
  const value = Math.round((255 * share) / wholeInFiles)
  if (!added) return CColorModifierList.of(['wordShade', value])
  const isTint = added.name === 'lumOff' && (added.val ?? 0) + share === wholeInFiles
  return isTint ? CColorModifierList.of(['wordTint', value]) : undefined
}

/**
 * Converts the formatting of new items in a text document to the fields used there. `defaults` apply where an item has
 * no formatting of its own.
 */
export function convertRunFormatting(items: readonly ParagraphItem[], defaults?: Readonly<CRunProps>): void {
  for (const item of items) {
    if (item instanceof CTextRun) {
      const isMath = item.math !== undefined
      const ownProps = runPropsForWordText(item.pr, isMath) ?? item.pr.copy()
      const merged = defaults ? defaults.copy().merge(ownProps) : ownProps
      // Letters of equations are italic unless something else is stated.
      if (isMath) Object.assign(merged, { Bold: ownProps.Bold, Italic: ownProps.Italic })
      item.pr = ((defaults && !isMath && runPropsForWordText(merged)) || merged).share()
    } else if (item instanceof CInlineContainer) convertRunFormatting(item.content, defaults)
  }
}
