import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { runFontSlots } from '../../../word/text/props/run-fonts'
import type { CShapeTextBody } from './shape-text-body'

/** Adds the names of the fonts that the first paragraph of a text gives to what is written there. */
export function collectFirstParagraphFonts(fonts: Set<string>, { content }: Pick<CShapeTextBody, 'content'>): void {
  const paragraph = content?.content[0]
  const given = isParagraph(paragraph) ? paragraph.pr.DefaultRunPr?.RFonts : undefined
  for (const slot of runFontSlots) {
    const name = given?.[slot]?.Name
    if (name) fonts.add(name)
  }
}
