import { isLevel } from '../props/levels'
import type { CStyleCollection } from '../styles/style-collection'

/** A paragraph that can become a heading of another level. */
export interface HeadingParagraph {
  setParagraphStyle(styleId: string): void
}

export interface OutlineHeading<Paragraph extends HeadingParagraph = HeadingParagraph> {
  /** Undefined for an entry that stands for no paragraph, such as the document's title. */
  readonly paragraph: Paragraph | undefined
  /** 0 to 8. */
  readonly level: number
}

/** What changing levels asks of a document. */
export interface OutlineDocument<Paragraph extends HeadingParagraph = HeadingParagraph> {
  readonly styles: CStyleCollection
  /** The headings in their order. */
  readonly outline: readonly OutlineHeading<Paragraph>[]
  /** Somebody else holds one of the paragraphs. */
  areLocked(paragraphs: readonly Paragraph[]): boolean
  /** Runs `change` as one action: one history point, then layout and the news for the screens. */
  runAction(description: number, change: () => void): void
}

/** How the history knows the action. */
const ChangeOutlineLevelAction = 2500

/** Moves a heading, and with it the headings below it, one level up or down. */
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
