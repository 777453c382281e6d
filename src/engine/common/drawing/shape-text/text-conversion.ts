import { CBlockContainer } from '../../../word/blocks/block-container'
import type { BlockElement } from '../../../word/text/block-element'
import type { ParagraphContainer } from '../../../word/text/item-contract'
import { createTextRun } from '../../../word/text/fields/field-result'
import { findBullet } from '../../../word/text/layout/list-marker-layout'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { bulletText, computeBulletRunProps } from '../../../word/text/numbering/shape-bullets'
import { type CompiledParagraph, mirrored } from '../../../word/text/paragraph/compile-formatting'
import { surroundingsOf, unscaledProps } from '../../../word/text/paragraph/compiled-props'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { endRunOf } from '../../../word/text/paragraph/paragraph-content'
import { CParagraphBorders, type CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { noRunProps } from '../../../word/text/run/recorded-run-props'
import type { CTextRun } from '../../../word/text/run/text-run'
import { drawingColorOf } from '../../../word/text/drawing/text-colors'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { solidFillFromRgb } from '../format/fills'
import { CDrawingProps, drawingFields } from '../objects/drawing-props'
import { presetGeometry } from '../geometry/preset-geometries'
import { Shape } from '../objects/shape/shape'
import { applyTextXfrm, createShapeText } from '../objects/shape/shape-copy'
import { bulletOfList, keepListMarkers } from './list-bullets'
import { convertRunFormatting, copyInlineItems, runPropsForWordText, type InlineCopyOptions } from './run-conversion'
import { CShapeTextBody, CShapeTextBodyProps } from './shape-text-body'

// Shapes on sheets and slides store their text in a different form than shapes in text documents

/**
 * Returns a copy of a paragraph for the text of a shape on a sheet or slide. Any other element gives an empty
 * paragraph.
 */
export function convertParagraphToShapeText(
  element: BlockElement,
  parent?: ParagraphContainer,
  options?: InlineCopyOptions,
): CParagraph {
  const converted = new CParagraph(parent, { isInDocument: false })
  if (!isParagraph(element)) return converted
  converted.pr = propsForShape(element)
  fillWithItems(converted, markPropsForShape(element.markPr), copyInlineItems(element.content, options))
  return converted
}

/** Returns copies of successive paragraphs for the text of a shape on a sheet or slide. Lists keep their numbers. */
export function convertTextToShapeText(
  paragraphs: readonly CParagraph[],
  parent?: ParagraphContainer,
  options?: InlineCopyOptions,
): readonly CParagraph[] {
  const converted = paragraphs.map(paragraph => convertParagraphToShapeText(paragraph, parent, options))
  keepListMarkers(paragraphs, converted)
  return converted
}

/**
 * Converted paragraph properties by the compiled formatting of the paragraph. Paragraphs of the same appearance share
 * them, so that the layout compiles the formatting of a long table only once.
 */
const ofParagraphs = new WeakMap<CompiledParagraph, Readonly<CParagraphProps>>()

function propsForShape(paragraph: CParagraph): Readonly<CParagraphProps> {
  const compiled = unscaledProps(paragraph)
  let converted = ofParagraphs.get(compiled)
  if (!converted) {
    const props = paragraph.pr.copy()
    for (const name of wordOnly) props[name] = undefined
    props.Brd = new CParagraphBorders()
    Object.assign(props, placeOfStyles(paragraph), bulletOfList(paragraph))
    props.DefaultRunPr = textOfStyles(paragraph)
    ofParagraphs.set(compiled, (converted = props.share()))
  }
  return converted
}

const ofMarks = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

function markPropsForShape(markProps: Readonly<CRunProps>): Readonly<CRunProps> {
  let converted = ofMarks.get(markProps)
  if (!converted) {
    const props = markProps.copy()
    props.Unifill = props.TextFill ?? props.Unifill
    props.TextFill = props.RStyle = props.PrChange = undefined
    ofMarks.set(markProps, (converted = props.share()))
  }
  return converted
}

/**
 * Returns the fonts, sizes, bold and italics from the styles of the text document, which the shape doesn't have.
 * Colours are left to the shape, and so is everything else that no style states.
 */
function textOfStyles(paragraph: CParagraph): Readonly<CRunProps> {
  // Lines that don't belong to a document have no styles.
  if (!paragraph.parent) return noRunProps
  const { RFonts, FontSize, FontSizeCS, Bold, BoldCS, Italic, ItalicCS } = unscaledProps(paragraph).TextPr
  const text = new CRunProps({
    RFonts,
    FontSize,
    FontSizeCS,
    Bold: Bold || undefined,
    BoldCS: BoldCS || undefined,
    Italic: Italic || undefined,
    ItalicCS: ItalicCS || undefined,
  })
  text.resolveThemeFonts(surroundingsOf(paragraph).theme.props.fontScheme)
  return text.share()
}

/**
 * Returns the direction, the side and the indents of a document's paragraph, also those from its styles. Documents
 * store the side relative to the direction. The direction is always stated, because the shape can have the other one.
 */
function placeOfStyles(paragraph: CParagraph): Pick<CParagraphProps, 'Bidi' | 'Jc' | 'Ind'> {
  const { pr } = paragraph
  const { Bidi, Jc: side, Ind } = unscaledProps(paragraph).ParaPr
  return {
    Bidi: Bidi === true,
    Jc: Bidi || side !== Jc.Left ? side : pr.Jc,
    Ind: Ind.Left || Ind.Right || Ind.FirstLine ? Ind : pr.Ind,
  }
}

const wordOnly = [
  'ContextualSpacing',
  'KeepLines',
  'KeepNext',
  'PageBreakBefore',
  'Shd',
  'WidowControl',
  'Tabs',
  'NumPr',
  'PStyle',
  'FramePr',
  'PrChange',
] as const

function fillWithItems(paragraph: CParagraph, markPr: Readonly<CRunProps>, items: CParagraph['content']): void {
  paragraph.markPr = markPr
  const endRun = endRunOf(paragraph)
  if (endRun) endRun.pr = paragraph.markPr
  runWithoutHistory(() => paragraph.fill(items))
}

/** Returns the bullet of a shape's paragraph as text, because lists of text documents don't support such bullets. */
function bulletOf(paragraph: CParagraph): readonly CTextRun[] {
  const shown = findBullet(paragraph)
  const text = shown && bulletText(shown)
  return text ? [createTextRun(`${text}\t`, computeBulletRunProps(shown.bullet, shown.firstRun).share())] : []
}

/**
 * Returns a copy of a shape's paragraph for a text document. It includes the formatting from list styles, which the
 * document doesn't have.
 */
export function convertParagraphToWordText(element: CParagraph, parent?: ParagraphContainer): CParagraph {
  const converted = new CParagraph(parent, { isInDocument: true })
  const { ParaPr, TextPr } = unscaledProps(element)
  const props = element.pr.copy()
  for (const name of ['Lvl', 'Bullet', 'DefaultRunPr', 'LineSpacingReduction'] as const) props[name] = undefined
  props.Bidi = ParaPr.Bidi || undefined
  props.Jc = ParaPr.Bidi ? mirrored(ParaPr.Jc ?? Jc.Left) : ParaPr.Jc
  props.Ind = ParaPr.Ind
  props.Spacing = ParaPr.Spacing
  converted.pr = props.share()

  const { theme, colorContext } = surroundingsOf(element)
  const defaults = TextPr.copy()
  defaults.resolveThemeFonts(theme.props.fontScheme)
  const { FontRef: reference, Color: color } = defaults
  if (reference && !reference.color.isEmpty() && color?.Auto !== false && !defaults.Unifill && !defaults.TextFill) {
    const { R, G, B } = drawingColorOf(reference.color, colorContext)
    defaults.Unifill = solidFillFromRgb(Math.round(R), Math.round(G), Math.round(B))
  }
  defaults.FontRef = undefined
  const items = [...bulletOf(element), ...copyInlineItems(element.content)]
  convertRunFormatting(items, defaults)
  const markPr = defaults.copy().merge(element.markPr)
  fillWithItems(converted, (runPropsForWordText(markPr) ?? markPr).share(), items)
  return converted
}

/** Returns a copy of a shape for a text document, and marks the original as deleted. */
export function toWordShape(shape: Shape): Shape {
  applyTextXfrm(shape)
  const { nonVisual, spPr, style, signatureLine, txBody } = shape.props
  const outlined = spPr.copy()
  outlined.geometry ??= presetGeometry('rect')
  const props = new CDrawingProps({
    nonVisual,
    spPr: outlined,
    style,
    signatureLine,
    isWordShape: true,
    deleted: false,
  })
  const converted = new Shape()
  props.bodyPr = txBody?.props.bodyPr
  const { content } = txBody ?? {}
  if (content) {
    const text = new CBlockContainer(converted, { frame: { x: 0, y: 0, xLimit: 0, yLimit: 20_000 } })
    const paragraphs = content.content.flatMap(element =>
      isParagraph(element) ? [convertParagraphToWordText(element, text)] : [],
    )
    replaceContent(text, paragraphs)
    props.textBox = text
  }
  converted.props = props.share()
  converted.adoptText()
  drawingFields.deleted.set(shape, true)
  return converted
}

function replaceContent(text: CBlockContainer, paragraphs: readonly BlockElement[]): void {
  if (paragraphs.length === 0) return
  runWithoutHistory(() => {
    text.takeOut(0, text.content.length)
    text.putIn(0, paragraphs)
  })
}

/** Fills a new shape for a sheet or slide with a copy of a text document's shape. Returns `target`. */
export function fillFromWordShape(
  source: Shape,
  target: Shape,
  options: InlineCopyOptions & { readonly withSignatureLine?: boolean } = {},
): Shape {
  const { nonVisual, spPr, style, signatureLine, bodyPr, textBox } = source.props
  const props = new CDrawingProps({ nonVisual, spPr, style, deleted: false })
  if (options.withSignatureLine) props.signatureLine = signatureLine
  if (textBox) {
    const content = createShapeText(text => convertTextToShapeText(textBox.content.filter(isParagraph), text, options))
    props.txBody = new CShapeTextBody(new CShapeTextBodyProps({ content, ...(bodyPr && { bodyPr }) }))
  }
  target.props = props.share()
  target.adoptText()
  return target
}
