import type { CParagraph } from '../paragraph/paragraph'
import type { CTextRun } from './text-run'

/**
 * Counter that increases whenever a drawing enters or leaves a text, because the text inside the drawing comes or goes
 * too.
 */
export const drawingChanges = { count: 0 }

/** Returns the paragraphs inside the drawings of the run. */
export function drawnParagraphs({ elements, holdsDrawings }: CTextRun): readonly CParagraph[] {
  return holdsDrawings ? elements.flatMap(element => element.getParagraphs?.() ?? []) : []
}

/**
 * Returns the paragraph that contains the outermost drawing around the given paragraph, or the given one if it is in no
 * drawing.
 */
export function outermostParagraph(paragraph: CParagraph): CParagraph {
  const outer = paragraph.parent?.holder?.paragraph
  return outer ? outermostParagraph(outer) : paragraph
}
