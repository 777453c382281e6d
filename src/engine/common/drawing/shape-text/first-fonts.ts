import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { runFontSlots } from '../../../word/text/props/run-fonts'
import type { CShapeTextBody } from './shape-text-body'

/** Adds the font names from the default formatting of the first paragraph to `fonts`. */
export function collectFirstParagraphFonts(fonts: Set<string>, { content }: Pick<CShapeTextBody, 'content'>): void {
  const paragraph = content?.content[0]
  const runFonts = isParagraph(paragraph) ? paragraph.pr.DefaultRunPr?.RFonts : undefined
  for (const slot of runFontSlots) {
    const name = runFonts?.[slot]?.Name
    if (name) fonts.add(name)
  }
}
