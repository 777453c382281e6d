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

/** What holds for a paragraph. In shapes, `level` asks for that of another level. */
export function compiledProps(paragraph: CParagraph, level?: number): CompiledParagraph {
  const surroundings = surroundingsOf(paragraph)
  if (level === undefined) return surroundings.paragraph(paragraph.pr)
  const props = paragraph.pr.copy()
  props.Lvl = level
  return surroundings.paragraph(props)
}

/** What holds for the text of a run. Runs that look the same have the same record. */
export function compiledRunProps(run: CTextRun): Readonly<CRunProps> {
  return compiledTextProps(run.paragraph, shownFormatting(run))
}

/** What holds for the paragraph mark. */
export function compiledMarkProps(paragraph: CParagraph): Readonly<CRunProps> {
  return compiledTextProps(paragraph, paragraph.markPr)
}

// The same where a shape shows its text smaller than it is: what screens say, and what other sizes are counted from

export function unscaledProps(paragraph: CParagraph): CompiledParagraph {
  return surroundingsOf(paragraph).unscaled.paragraph(paragraph.pr)
}

export function unscaledRunProps(run: CTextRun): Readonly<CRunProps> {
  return unscaledTextProps(run.paragraph, shownFormatting(run))
}

export function unscaledMarkProps(paragraph: CParagraph): Readonly<CRunProps> {
  return unscaledTextProps(paragraph, paragraph.markPr)
}

function unscaledTextProps(paragraph: CParagraph | undefined, own: Readonly<CRunProps>): Readonly<CRunProps> {
  return surroundingsOf(paragraph).unscaled.text(paragraph?.pr ?? noParagraphProps, own)
}

/**
 * What the run says itself. Entries of a contents table look as their levels say: other programs make links of them, in the
 * style of links.
 */
function shownFormatting({ paragraph, pr, isInContents }: CTextRun): Readonly<CRunProps> {
  if (!isInContents || pr.RStyle === undefined) return pr
  const { styles } = surroundingsOf(paragraph)
  return pr.RStyle === (styles.props.Hyperlink ?? styles.findIdByName('Hyperlink')) ? withoutStyle(pr) : pr
}

/** Kept by the records that have the style: what is compiled for a record is found by its identity. */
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

/** Of a paragraph without formatting of its own. */
export const noParagraphProps = new CParagraphProps().share()

/** What text with these properties would look like in the paragraph, or in one without formatting. */
export function compiledTextProps(paragraph: CParagraph | undefined, own: Readonly<CRunProps>): Readonly<CRunProps> {
  return surroundingsOf(paragraph).text(paragraph?.pr ?? noParagraphProps, own)
}
