import type { ParagraphItem } from '../item-contract'
import { listMarkerText } from '../numbering/list-marker-drawing'
import type { CRunProps } from '../props/run-props'
import type { TextOptions, TextRequest } from '../run/run-text'
import { compiledMarkProps, compiledProps, surroundingsOf } from './compiled-props'
import type { CParagraph } from './paragraph'

export interface ParagraphTextOptions extends TextOptions {
  /** The marker of a list stands in front. */
  readonly includeNumbering?: boolean
}

/** The paragraph as plain text, with what separates it from the next one. */
export function getText(
  paragraph: CParagraph,
  { includeNumbering = true, ...options }: ParagraphTextOptions = {},
): string {
  const marker = includeNumbering ? getMarkerText(paragraph) : ''
  const request: TextRequest = { lineBreakText: '\r', ...options, text: marker }
  for (const item of paragraph.content) item.collectText(request)
  return request.text ?? ''
}

/** What an item alone adds to the text: for an equation, the way it is typed. */
export function textOfItem(item: ParagraphItem, options?: TextOptions): string {
  const request: TextRequest = { ...options, text: '' }
  item.collectText(request)
  return request.text ?? ''
}

/** The marker of a paragraph in a list; empty where it has none. */
export function getMarkerText(paragraph: CParagraph): string {
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  const numbers = paragraph.parent?.getNumbers?.(paragraph)
  if (!list || !numbers) return ''
  return listMarkerText({ list, level: reference?.Lvl ?? 0, numbers, props: getListMarkerTextPr(paragraph) })
}

/** What holds for the text of the list marker: the formatting of the paragraph's mark, and over it that of the list level. */
export function getListMarkerTextPr(paragraph: CParagraph): CRunProps {
  const { theme, numbering } = surroundingsOf(paragraph)
  const props = compiledMarkProps(paragraph).copy()
  // The line below the last word does not go on below the marker.
  props.Underline = compiledProps(paragraph).TextPr.Underline
  const reference = compiledProps(paragraph).ParaPr.NumPr ?? paragraph.pr.PrChange?.before.NumPr
  const level = numbering?.findList(reference)?.getLevel(reference?.Lvl ?? 0)
  if (!level) return props
  props.merge(level.TextPr)
  props.resolveThemeFonts(theme.props.fontScheme)
  props.FontFamily = props.RFonts.Latin ?? undefined
  return props
}
