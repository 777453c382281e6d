import { drawnParagraphs } from '../run/drawn-texts'
import { StyleType } from '../styles/style-props'
import { compiledProps, surroundingsOf } from './compiled-props'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'

interface OutlineOptions {
  /**
   * First and last heading level that is included, from 1 to 9. If missing, no paragraph is included because of its
   * level.
   */
  readonly levels?: readonly [first: number, last: number] | undefined
  /** Styles whose paragraphs are included too, with a heading level from 1 to 9. */
  readonly styles?: readonly { readonly name: string; readonly level?: number | undefined }[]
  readonly withEmpty?: boolean
  /** Whether text in drawings is left out. */
  readonly withoutDrawings?: boolean
}

export interface OutlineParagraph {
  readonly paragraph: CParagraph
  /** Heading level, from 0 on. */
  readonly level: number
}

/**
 * Adds the paragraph to `found` if it is a heading of the outline, and then the headings in its drawings. Drawings in a
 * paragraph that is included because of its style are left out. Without options, all levels are included.
 */
export function collectOutlineParagraphs(
  paragraph: CParagraph,
  found: OutlineParagraph[],
  options?: OutlineOptions,
): void {
  if (!options?.withEmpty && paragraph.isEmpty({ lineBreaks: true, fields: true, removed: true })) return
  const { outlineLevel: level } = compiledProps(paragraph).ParaPr
  const [first, last] = options ? (options.levels ?? [Infinity, -Infinity]) : [1, 9]
  if (level !== undefined && first - 1 <= level && level <= last - 1) {
    found.push({ paragraph, level })
  } else if (options?.styles) {
    const { styles } = surroundingsOf(paragraph)
    const { id } = styles.get(paragraph.pr.PStyle) ?? styles.defaultStyle(StyleType.Paragraph) ?? {}
    const entry = id === undefined ? undefined : options.styles.find(({ name }) => styles.findIdByName(name) === id)
    if (entry) {
      found.push({ paragraph, level: (entry.level ?? 1) - 1 })
      return
    }
  }
  if (options?.withoutDrawings) return
  for (const run of runsOf(paragraph)) {
    for (const inner of drawnParagraphs(run)) collectOutlineParagraphs(inner, found, options)
  }
}
