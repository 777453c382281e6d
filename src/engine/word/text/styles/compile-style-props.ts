import type { CParagraphProps } from '../props/paragraph-props'
import type { CRunProps } from '../props/run-props'
import type { CStyleCollection } from './style-collection'
import { CStyleFormatting, formattingOf, StyleType } from './style-props'
import type { WordStyle } from './word-style'

/** Formatting that a table style or a shape gives to the text inside. */
export interface TextFormatting {
  readonly TextPr: Readonly<CRunProps>
  readonly ParaPr: Readonly<CParagraphProps>
}

/**
 * Returns the formatting of a style together with that of the styles it is based on. The formatting of paragraphs and
 * tables also includes the document's defaults. In tables and shapes, paragraphs have the formatting of the table or
 * shape instead of the defaults. If the style doesn't exist, the default style of the type is used. The result is
 * shared, so callers copy it before they change it.
 */
export function compileStyleProps(
  styles: CStyleCollection,
  styleId: string | undefined,
  type: StyleType,
  tableStyle?: TextFormatting | null,
  shapeStyle?: TextFormatting | null,
): Readonly<CStyleFormatting> {
  if (type !== StyleType.Paragraph || (!tableStyle && !shapeStyle)) return compiled(styles, styleId, type)
  const formatting = new CStyleFormatting()
  if (shapeStyle) {
    const { TextPr, ParaPr } = shapeStyle
    formatting.merge(new CStyleFormatting(tableStyle ? { TextPr } : { TextPr, ParaPr }))
  }
  if (tableStyle) formatting.merge(new CStyleFormatting({ TextPr: tableStyle.TextPr, ParaPr: tableStyle.ParaPr }))
  return formatting.merge(compiled(styles, styleId, withoutDefaults)).share()
}

/** Key for paragraph styles that are compiled without the document's defaults. */
const withoutDefaults = 0

function compiled(
  styles: CStyleCollection,
  styleId: string | undefined,
  kind: StyleType | typeof withoutDefaults,
): Readonly<CStyleFormatting> {
  let ofKind = styles.compiled.get(kind)
  const known = ofKind?.get(styleId)
  if (known) return known

  const type = kind === withoutDefaults ? StyleType.Paragraph : kind
  const formatting = baseOf(styles, kind)
  for (const style of [...styles.chainOf(findStyle(styles, styleId, type))].reverse()) {
    formatting.merge(formattingOf(style.props))
  }
  if (type === StyleType.Table) formatting.merge(formattingOf(formatting.Parts.wholeTable))
  if (!ofKind) styles.compiled.set(kind, (ofKind = new Map()))
  ofKind.set(styleId, formatting.share())
  return formatting
}

function baseOf({ props }: CStyleCollection, kind: StyleType | typeof withoutDefaults): CStyleFormatting {
  if (kind === StyleType.Table) return formattingOf(props)
  return new CStyleFormatting(kind === StyleType.Paragraph ? { TextPr: props.TextPr, ParaPr: props.ParaPr } : {})
}

export function findStyle(
  styles: CStyleCollection,
  styleId: string | undefined,
  type: StyleType,
): WordStyle | undefined {
  const style = styles.get(styleId)
  return style?.type === type ? style : styles.defaultStyle(type)
}
