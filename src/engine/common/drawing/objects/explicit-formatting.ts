import type { ParagraphItem } from '../../../word/text/item-contract'
import { unscaledProps } from '../../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { isItemParent } from '../../../word/text/paragraph/paragraph-content'
import { noRunProps } from '../../../word/text/run/recorded-run-props'
import { CTextRun } from '../../../word/text/run/text-run'
import { CRunProps } from '../../../word/text/props/run-props'
import type { FieldRecord } from '../../base/records/records'
import { rgbColor, type CDrawingColor, type ColorContext } from '../format/colors'
import type { CFillSpec } from '../format/fills'
import { calculateColors, changeColors } from '../format/record-colors'
import { CDrawingTheme } from '../format/theme'

// Explicit formatting looks the same in every document: its colours are RGB values with alpha, and its fonts are named.

const opaque = 255
const wholeInFiles = 100_000

function explicitColor(color: Readonly<CDrawingColor>): Readonly<CDrawingColor> {
  const { RGBA: painted } = color
  if (!color.color || !painted) return color
  const { R, G, B, A } = painted
  const explicit = rgbColor(Math.round(R), Math.round(G), Math.round(B))
  if (A < opaque) explicit.addMod('alpha', Math.round((A / opaque) * wholeInFiles))
  return explicit.share()
}

/** Returns a copy of a fill or line in which theme colours are replaced by the painted colours. */
export function withExplicitColors<Record extends FieldRecord>(record: Record, context: ColorContext): Record {
  const explicit = calculateColors(record, context)
  changeColors(explicit, explicitColor)
  return explicit
}

function explicitRunProps(props: Readonly<CRunProps>, context: ColorContext | undefined): CRunProps {
  const explicit = props.copy()
  if (!context) return explicit
  const fill = (before: Readonly<CFillSpec> | undefined) => before && withExplicitColors(before, context)
  explicit.Unifill = fill(props.Unifill)
  explicit.TextFill = fill(props.TextFill)
  explicit.TextOutline = props.TextOutline && withExplicitColors(props.TextOutline, context)
  explicit.FontRef = props.FontRef && withExplicitColors(props.FontRef, context)
  if (context.theme instanceof CDrawingTheme) explicit.resolveThemeFonts(context.theme.props.fontScheme)
  return explicit
}

/**
 * Gives copied paragraphs explicit formatting that looks like that of their originals. Without a context, colours and
 * fonts still refer to the theme. Does nothing if the lists have different lengths.
 */
export function resolveParagraphFormatting(
  source: readonly CParagraph[],
  target: readonly CParagraph[],
  context: ColorContext | undefined,
): void {
  if (source.length !== target.length) return
  target.forEach((paragraph, index) => {
    // The copy calculates its own automatic font scale.
    const { ParaPr, TextPr } = unscaledProps(source[index]!)
    const props = ParaPr.copy()
    props.DefaultRunPr = explicitRunProps(TextPr, context).share()
    paragraph.pr = props.share()
    resolveItemFormatting(source[index]!.content, paragraph.content, context)
  })
}

/** Gives the items of a copied paragraph explicit formatting. Does nothing if the lists have different lengths. */
function resolveItemFormatting(
  source: readonly ParagraphItem[],
  target: readonly ParagraphItem[],
  context: ColorContext | undefined,
): void {
  if (source.length !== target.length) return
  target.forEach((item, index) => {
    const original = source[index]!
    if (item instanceof CTextRun) {
      if (item.pr !== noRunProps) item.pr = explicitRunProps(item.pr, context).share()
    } else if (isItemParent(item) && isItemParent(original)) {
      resolveItemFormatting(original.content, item.content, context)
    }
  })
}
