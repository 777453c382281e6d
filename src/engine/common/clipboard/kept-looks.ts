/** Keeps the appearance of pasted text in documents with other styles. */
import { fieldsFor, type FieldRecord } from '../base/records/records'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { Document } from '../../word/document/document'
import type { BlockElement } from '../../word/text/block-element'
import { cellAround } from '../../word/document/formulas/table-references'
import { getSurroundings, surroundingsWithStyle } from '../../word/tables/table-formatting'
import { mirrored } from '../../word/text/paragraph/compile-formatting'
import { compiledRunProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { hasLetters } from '../../word/text/paragraph/neighbour-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CParagraphIndent } from '../../word/text/props/indent-spacing'
import { automaticBlack } from '../../word/text/props/doc-color'
import { bodyTextLevel } from '../../word/text/props/levels'
import { noList } from '../../word/text/props/list-ref'
import { CParagraphProps, Jc } from '../../word/text/props/paragraph-props'
import { CRunProps } from '../../word/text/props/run-props'
import { CShading } from '../../word/text/props/shading-border-measure'
import { differentStops } from '../../word/text/props/tab-stops'
import type { TextFormatting } from '../../word/text/styles/compile-style-props'
import { noFill } from '../drawing/format/fills'
import { CLineSpec } from '../drawing/format/lines'
import { withExplicitColors } from '../drawing/objects/explicit-formatting'

// Properties that are not set where the text was copied have their defaults there, but can be set in the target.
const paragraphDefaults = new CParagraphProps().setDefaults()
paragraphDefaults.ExtraParaValue = bodyTextLevel
const runDefaults = new CRunProps().setDefaults()
runDefaults.Shd = new CShading().setDefaults().share()
runDefaults.TextOutline = new CLineSpec({ fill: noFill() }).share()

/**
 * Adds direct formatting to the pasted text where the styles of `target` would change its appearance. The pasted
 * elements themselves are changed, because nothing else uses them.
 */
export function keepLooks(
  content: readonly BlockElement[],
  target: Document,
  styleIds: ReadonlyMap<string, string>,
): void {
  const moves = new Map<TextSurroundings, LookMove>()
  for (const paragraph of paragraphsOf({ content })) {
    const before = surroundingsOf(paragraph)
    let move = moves.get(before)
    if (!move) {
      const after = surroundingsInTarget(paragraph, target, styleIds)
      moves.set(before, (move = { before, after, styleIds, paragraphs: new Map() }))
    }
    keepParagraphLook(paragraph, move)
  }
}

/** Texts that move from the same surroundings to the target document. */
interface LookMove {
  readonly before: TextSurroundings
  readonly after: TextSurroundings
  /** Ids of the styles in the target, by those in the source. */
  readonly styleIds: ReadonlyMap<string, string>
  /**
   * Results by the properties of the pasted paragraphs. A long table has few different ones, and each needs to be
   * compiled only once.
   */
  readonly paragraphs: Map<Readonly<CParagraphProps>, KeptParagraph>
}

/** Properties with which paragraphs of the same formatting keep their appearance. */
interface KeptParagraph {
  readonly keptProps: Readonly<CParagraphProps>
  /** Properties without those that keep the appearance, and with the styles of the target. */
  readonly pasted: Readonly<CParagraphProps>
  /** Properties that runs keep, by their own ones. They apply to runs with the complete formatting `look`. */
  readonly runs: Map<
    Readonly<CRunProps>,
    { readonly look: Readonly<CRunProps>; readonly keptProps: Readonly<CRunProps> }
  >
}

/** Returns the formatting that a pasted paragraph inherits in the target document. */
function surroundingsInTarget(
  paragraph: CParagraph,
  { styles, theme, numbering }: Document,
  styleIds: ReadonlyMap<string, string>,
): TextSurroundings {
  const outside = new TextSurroundings({ styles, theme, numbering })
  const before = surroundingsOf(paragraph)
  if (!before.tableStyle) return outside
  const cell = cellAround(paragraph)
  // The target can have another table style of the same name.
  if (cell && getSurroundings(cell) === before) {
    return surroundingsWithStyle(cell, outside, styleIds.get(cell.table?.styleId ?? ''))
  }
  const ofShape = overDefaults(before.tableStyle, before.styles.props, styles.props)
  return new TextSurroundings({ styles, theme, numbering, tableStyle: ofShape })
}

/**
 * Replaces the document defaults in the text formatting of a shape, which are those of its document, by those of the
 * target.
 */
function overDefaults(
  { TextPr, ParaPr }: TextFormatting,
  sourceDefaults: TextFormatting,
  targetDefaults: TextFormatting,
): TextFormatting {
  return {
    TextPr: targetDefaults.TextPr.copy().merge(runDifference(TextPr, sourceDefaults.TextPr)).share(),
    ParaPr: targetDefaults.ParaPr.copy().merge(ParaPr.difference(sourceDefaults.ParaPr)).share(),
  }
}

function keepParagraphLook(paragraph: CParagraph, move: LookMove): void {
  const { before, after, styleIds, paragraphs } = move
  const looks = Array.from(runsOf(paragraph), compiledRunProps)
  let known = paragraphs.get(paragraph.pr)
  if (!known) paragraphs.set(paragraph.pr, (known = keptParagraph(paragraph, move)))
  const { keptProps, pasted, runs } = known
  paragraph.pr = keptProps
  let i = 0
  for (const run of runsOf(paragraph)) {
    const look = looks[i++]!
    // A run with only pictures has no look. Text that is typed beside them takes that of the text around it.
    if (run.holdsDrawings && !hasLetters(run)) continue
    let ofRun = runs.get(run.pr)
    if (ofRun?.look !== look) {
      const now = after.text(pasted, run.pr.copyWithStyleIds(styleIds).share())
      ofRun = { look, keptProps: keptRunProps(run.pr, { look, now, before, after }) }
      runs.set(run.pr, ofRun)
    }
    run.pr = ofRun.keptProps
  }
  const end = endRunOf(paragraph)
  if (end) paragraph.markPr = end.pr
}

function keptParagraph({ pr }: CParagraph, { before, after, styleIds }: LookMove): KeptParagraph {
  const sourceProps = paragraphDefaults.copy().merge(before.paragraph(pr).ParaPr)
  const there = pr.copy()
  there.PStyle = pr.PStyle === undefined ? undefined : styleIds.get(pr.PStyle)
  there.NumPr = undefined
  const pasted = there.share()
  const targetProps = paragraphDefaults.copy().merge(after.paragraph(pasted).ParaPr)
  const difference = sourceProps.difference(targetProps)
  difference.PStyle = difference.NumPr = undefined
  if (difference.Tabs) difference.Tabs = differentStops(sourceProps.Tabs ?? [], targetProps.Tabs ?? [])
  // The alignment is stored relative to the direction.
  if (difference.Bidi !== undefined || difference.Jc !== undefined)
    difference.Jc = sourceProps.Bidi ? mirrored(sourceProps.Jc ?? Jc.Left) : sourceProps.Jc
  // Indents and tabs of list items come from the levels of the list.
  if (pr.NumPr) Object.assign(difference, { Ind: new CParagraphIndent(), Tabs: undefined })
  // Headings and other paragraphs can be list items because of their style.
  if (pr.NumPr?.NumId === undefined && isListItem(sourceProps) !== isListItem(targetProps)) {
    const NumPr = isListItem(sourceProps) ? sourceProps.NumPr : noList
    Object.assign(difference, { NumPr, Ind: sourceProps.Ind })
  }
  return { keptProps: difference.hasAny() ? difference.merge(pr).share() : pr, pasted, runs: new Map() }
}

function isListItem({ NumPr }: Readonly<CParagraphProps>): boolean {
  return NumPr !== undefined && !NumPr.isNone
}

interface TextInTarget {
  /** Complete formatting of the text where it was copied. */
  readonly look: Readonly<CRunProps>
  /** Complete formatting that the text would have in the target. */
  readonly now: Readonly<CRunProps>
  readonly before: TextSurroundings
  readonly after: TextSurroundings
}

/** Returns the formatting with which pasted text keeps its appearance, also its fonts and its colours from the theme. */
function keptRunProps(runProps: Readonly<CRunProps>, { look, now, before, after }: TextInTarget): Readonly<CRunProps> {
  const { TextFill, Unifill, TextOutline } = look
  const fill = keptColors(TextFill ?? Unifill, before, after)
  const outline = keptColors(TextOutline, before, after)
  if (now === look && !fill && !outline) return runProps
  const difference = runDifference(runDefaults.copy().merge(look), runDefaults.copy().merge(now))
  const color = colorOf(look)
  if (!color.isEqual(colorOf(now))) difference.merge(color)
  const props = difference.copy().merge(runProps)
  // The fonts in `look` include the text's own ones.
  if (difference.RFonts.hasAny()) props.RFonts = difference.RFonts
  if (fill) props[TextFill ? 'TextFill' : 'Unifill'] = fill
  if (outline) props.TextOutline = outline
  return props.share()
}

/** Returns a fill or line with its colours in the source, or undefined if it has the same ones in the target. */
function keptColors<Record extends FieldRecord>(
  record: Record | undefined,
  before: TextSurroundings,
  after: TextSurroundings,
): Record | undefined {
  if (!record) return undefined
  const colors = withExplicitColors(record, before.colorContext)
  return colors.isEqual(withExplicitColors(record, after.colorContext)) ? undefined : colors
}

/** Returns all properties that make up the colour of text, because each of them hides those before it. */
function colorOf({ Color = automaticBlack, Unifill, TextFill }: Readonly<CRunProps>): CRunProps {
  return new CRunProps({ Color, Unifill, TextFill })
}

const runFields = fieldsFor(CRunProps, 'the difference of two texts').filter(({ name }) => name !== 'RStyle')

function runDifference(look: Readonly<CRunProps>, other: Readonly<CRunProps>): CRunProps {
  const changed = new CRunProps()
  for (const { kind, get, set } of runFields) {
    const [value, before] = [get(look), get(other)]
    const isSame = typeof value === 'object' && typeof before === 'object' && kind.isSame(value, before)
    if (value !== before && !isSame) set(changed, value)
  }
  return changed
}
