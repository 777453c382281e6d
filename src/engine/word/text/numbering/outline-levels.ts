import { isLevel } from '../props/levels'
import type { CStyleCollection } from '../styles/style-collection'

/** A paragraph whose heading level can be changed. */
export interface HeadingParagraph {
  setParagraphStyle(styleId: string): void
}

export interface OutlineHeading<Paragraph extends HeadingParagraph = HeadingParagraph> {
  /** Paragraph of the heading, or undefined for an entry without one, such as the document's title. */
  readonly paragraph: Paragraph | undefined
  /** Heading level, 0 to 8. */
  readonly level: number
}

/** The parts of a document that are needed for changing heading levels. */
export interface OutlineDocument<Paragraph extends HeadingParagraph = HeadingParagraph> {
  readonly styles: CStyleCollection
  /** Headings in the order of the document. */
  readonly outline: readonly OutlineHeading<Paragraph>[]
  /** Whether another user has locked one of the paragraphs. */
  areLocked(paragraphs: readonly Paragraph[]): boolean
  /** Runs `change` as one action: one history point, followed by layout and notifications for the screens. */
  runAction(description: number, change: () => void): void
}

/** Description number of the action in the history. */
const ChangeOutlineLevelAction = 2500

/**
 * Moves a heading and its subheadings one level up or down. Subheadings at the lowest level stay there when the heading
 * is lowered. Nothing changes if another user has locked one of the paragraphs.
 */
export function changeOutlineLevel<Paragraph extends HeadingParagraph>(
  document: OutlineDocument<Paragraph>,
  index: number,
  direction: 'raise' | 'lower',
): void {
  const { outline, styles } = document
  const top = outline[index]
  const step = direction === 'raise' ? -1 : 1
  if (!top?.paragraph || !isLevel(top.level + step)) return

  const end = outline.findIndex(({ level }, i) => i > index && level <= top.level)
  const moved = outline
    .slice(index, end < 0 ? undefined : end)
    .flatMap(({ paragraph, level }) => (paragraph ? [{ paragraph, level: level + step }] : []))
  if (document.areLocked(moved.map(({ paragraph }) => paragraph))) return
  document.runAction(ChangeOutlineLevelAction, () => {
    for (const { paragraph, level } of moved) {
      if (isLevel(level)) paragraph.setParagraphStyle(styles.headingStyleId(level))
    }
  })
}
