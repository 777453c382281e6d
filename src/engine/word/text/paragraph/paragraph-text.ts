import type { ParagraphItem } from '../item-contract'
import { listMarkerText } from '../numbering/list-marker-drawing'
import type { CRunProps } from '../props/run-props'
import type { TextOptions, TextRequest } from '../run/run-text'
import { compiledMarkProps, compiledProps, surroundingsOf } from './compiled-props'
import type { CParagraph } from './paragraph'

export interface ParagraphTextOptions extends TextOptions {
  /** Whether the text begins with the list marker. True if missing. */
  readonly includeNumbering?: boolean
}

/** Returns the paragraph as plain text, with the separator to the next paragraph at the end. */
export function getText(
  paragraph: CParagraph,
  { includeNumbering = true, ...options }: ParagraphTextOptions = {},
): string {
  const marker = includeNumbering ? getMarkerText(paragraph) : ''
  const request: TextRequest = { lineBreakText: '\r', ...options, text: marker }
  for (const item of paragraph.content) item.collectText(request)
  return request.text ?? ''
}

/** Returns the text of a single item. For an equation, this is the text with which it can be typed. */
export function textOfItem(item: ParagraphItem, options?: TextOptions): string {
  const request: TextRequest = { ...options, text: '' }
  item.collectText(request)
  return request.text ?? ''
}

/** Returns the list marker of a paragraph, or an empty string if it has none. */
export function getMarkerText(paragraph: CParagraph): string {
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  const numbers = paragraph.parent?.getNumbers?.(paragraph)
  if (!list || !numbers) return ''
  return listMarkerText({ list, level: reference?.Lvl ?? 0, numbers, props: getListMarkerTextPr(paragraph) })
}

/** Returns the text formatting of the list marker: that of the list level, on top of that of the paragraph's mark. */
export function getListMarkerTextPr(paragraph: CParagraph): CRunProps {
  const { theme, numbering } = surroundingsOf(paragraph)
  const props = compiledMarkProps(paragraph).copy()
  // The marker is not underlined just because the end of the paragraph is.
  props.Underline = compiledProps(paragraph).TextPr.Underline
  const reference = compiledProps(paragraph).ParaPr.NumPr ?? paragraph.pr.PrChange?.before.NumPr
  const level = numbering?.findList(reference)?.getLevel(reference?.Lvl ?? 0)
  if (!level) return props
  props.merge(level.TextPr)
  props.resolveThemeFonts(theme.props.fontScheme)
  props.FontFamily = props.RFonts.Latin ?? undefined
  return props
}
