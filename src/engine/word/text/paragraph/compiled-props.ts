import { CParagraphProps } from '../props/paragraph-props'
import type { CRunProps } from '../props/run-props'
import type { CTextRun } from '../run/text-run'
import type { CompiledParagraph } from './compile-formatting'
import type { CParagraph } from './paragraph'
import { defaultSurroundings, type TextSurroundings } from './text-surroundings'

export type { CompiledParagraph } from './compile-formatting'

export function surroundingsOf(paragraph: CParagraph | undefined): TextSurroundings {
  return paragraph?.parent?.surroundings ?? defaultSurroundings(paragraph?.isInDocument ?? true)
}

/** Returns the formatting that applies to a paragraph. In shapes, `level` selects the formatting of another level. */
export function compiledProps(paragraph: CParagraph, level?: number): CompiledParagraph {
  const surroundings = surroundingsOf(paragraph)
  if (level === undefined) return surroundings.paragraph(paragraph.pr)
  const props = paragraph.pr.copy()
  props.Lvl = level
  return surroundings.paragraph(props)
}

/** Returns the formatting that applies to the text of a run. Runs with equal formatting share one object. */
export function compiledRunProps(run: CTextRun): Readonly<CRunProps> {
  return compiledTextProps(run.paragraph, shownFormatting(run))
}

/** Returns the formatting that applies to the paragraph mark. */
export function compiledMarkProps(paragraph: CParagraph): Readonly<CRunProps> {
  return compiledTextProps(paragraph, paragraph.markPr)
}

// The following functions return formatting without the scale that a shape can apply to its text. Screens show these
// sizes, and other sizes are calculated from them.

export function unscaledProps(paragraph: CParagraph): CompiledParagraph {
  return surroundingsOf(paragraph).unscaled.paragraph(paragraph.pr)
}

export function unscaledRunProps(run: CTextRun): Readonly<CRunProps> {
  return unscaledTextProps(run.paragraph, shownFormatting(run))
}

export function unscaledMarkProps(paragraph: CParagraph): Readonly<CRunProps> {
  return unscaledTextProps(paragraph, paragraph.markPr)
}

export function unscaledTextProps(
  paragraph: CParagraph | undefined,
  ownProps: Readonly<CRunProps>,
): Readonly<CRunProps> {
  return surroundingsOf(paragraph).unscaled.text(paragraph?.pr ?? noParagraphProps, ownProps)
}

/**
 * Returns the run's own formatting. In a table of contents, the style for links is left out: other programs make the
 * entries links, but their formatting comes from their levels.
 */
function shownFormatting({ paragraph, pr, isInContents }: CTextRun): Readonly<CRunProps> {
  if (!isInContents || pr.RStyle === undefined) return pr
  const { styles } = surroundingsOf(paragraph)
  return pr.RStyle === (styles.props.Hyperlink ?? styles.findIdByName('Hyperlink')) ? withoutStyle(pr) : pr
}

/**
 * Copies without a style, by the properties with the style. They are kept, because compiled formatting is found by the
 * identity of the properties.
 */
const withoutStyles = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

function withoutStyle(pr: Readonly<CRunProps>): Readonly<CRunProps> {
  let plain = withoutStyles.get(pr)
  if (!plain) {
    const copy = pr.copy()
    copy.RStyle = undefined
    withoutStyles.set(pr, (plain = copy.share()))
  }
  return plain
}

/** Properties of a paragraph without formatting of its own. */
export const noParagraphProps = new CParagraphProps().share()

/** Returns the formatting that text with these properties would have in the paragraph, or in one without formatting. */
export function compiledTextProps(
  paragraph: CParagraph | undefined,
  ownProps: Readonly<CRunProps>,
): Readonly<CRunProps> {
  return surroundingsOf(paragraph).text(paragraph?.pr ?? noParagraphProps, ownProps)
}
