import type { CParagraph } from '../paragraph/paragraph'
import type { CTextRun } from './text-run'

/** Raised whenever a drawing comes into a text or leaves it: what its own text holds comes and goes with it. */
export const drawingChanges = { count: 0 }

/** The paragraphs in the drawings that stand in the run. */
export function drawnParagraphs({ elements, holdsDrawings }: CTextRun): readonly CParagraph[] {
  return holdsDrawings ? elements.flatMap(element => element.getParagraphs?.() ?? []) : []
}

/** Of a text in a drawing, the paragraph of the document's own text that holds the drawing. */
export function outermostParagraph(paragraph: CParagraph): CParagraph {
  const outer = paragraph.parent?.holder?.paragraph
  return outer ? outermostParagraph(outer) : paragraph
}
